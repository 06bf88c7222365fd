#include "tests/apoio/provedores/Arvore.h"

#include "dfe/DFeIni.h"
#include "dfe/DFeJson.h"
#include "dfe/DFeTexto.h"
#include "dfe/XmlDocument.h"

#include <libxml/tree.h>

#include <algorithm>
#include <stdexcept>

// ---------------------------------------------------------------- values

namespace {

constexpr std::string_view Brancos = " \t\r\n";
constexpr std::string_view FimDeValor = " \t\r\n{}\"";
constexpr std::string_view Especiais = "\\\"\r\n\t", Escapes = "\\\"rnt";
constexpr std::size_t Largura = 120;

} // namespace

std::string Citar(std::string_view texto, bool sempre)
{
    if (!sempre && !texto.empty() && texto.find_first_of(FimDeValor) == std::string_view::npos)
        return std::string(texto);
    std::string valor = "\"";
    for (const char c : texto)
        if (const std::size_t i = Especiais.find(c); i != std::string_view::npos)
            valor += {'\\', Escapes[i]};
        else
            valor += c;
    return valor + '"';
}

std::string SemAspas(std::string_view valor)
{
    if (!valor.starts_with('"'))
        return std::string(valor);
    std::string texto;
    for (std::size_t i = 1; i + 1 < valor.size(); ++i)
        texto += valor[i] == '\\' ? Especiais.at(Escapes.find(valor[++i])) : valor[i];
    return texto;
}

bool ValorConfere(std::string_view esperado, std::string_view valor)
{
    const std::size_t coringa = esperado.find('*');
    if (coringa == std::string_view::npos)
        return esperado == valor;
    if (!valor.starts_with(esperado.substr(0, coringa)))
        return false;
    for (std::size_t i = coringa; i <= valor.size(); ++i)
        if (ValorConfere(esperado.substr(coringa + 1), valor.substr(i)))
            return true;
    return false;
}

// ---------------------------------------------------------------- the short form

namespace {

std::string_view Tirar(std::string_view &texto, std::size_t n)
{
    const std::string_view parte = texto.substr(0, n);
    texto.remove_prefix(parte.size());
    return parte;
}

bool Pular(std::string_view &texto, char c) { return texto.starts_with(c) && !Tirar(texto, 1).empty(); }

void PularBrancos(std::string_view &texto) { Tirar(texto, texto.find_first_not_of(Brancos)); }

// Pieces in quotes that follow one another are one value.
std::string LerValor(std::string_view &texto)
{
    if (!texto.starts_with('"'))
        return std::string(Tirar(texto, texto.find_first_of(FimDeValor)));
    std::string valor;
    for (; Pular(texto, '"'); PularBrancos(texto))
        while (!Pular(texto, '"')) {
            if (texto.empty())
                throw std::runtime_error("quotes are not closed: \"" + valor);
            valor += Tirar(texto, texto.starts_with('\\') ? 2 : 1);
        }
    return '"' + valor + '"';
}

TArvore LerNos(std::string_view &texto)
{
    TArvore nos;
    for (PularBrancos(texto); !texto.empty() && !texto.starts_with('}'); PularBrancos(texto)) {
        TNo no{std::string(Tirar(texto, std::min(texto.find_first_of(FimDeValor), texto.find('='))))};
        if (no.Nome.empty())
            throw std::runtime_error("a name is missing before " + std::string(texto.substr(0, 60)));
        no.Grupo = Pular(texto, '{');
        if (no.Grupo) {
            no.Filhos = LerNos(texto);
            if (!Pular(texto, '}'))
                throw std::runtime_error("the group " + no.Nome + " is not closed");
        } else
            no.Valor = Pular(texto, '=') ? LerValor(texto) : std::string(SoONome);
        nos.push_back(std::move(no));
    }
    return nos;
}

std::string NumaLinha(const TNo &no)
{
    if (!no.Grupo)
        return no.Valor == SoONome ? no.Nome : no.Nome + "=" + no.Valor;
    std::string filhos;
    for (const TNo &filho : no.Filhos)
        filhos += (filhos.empty() ? "" : " ") + NumaLinha(filho);
    return no.Nome + "{" + filhos + "}";
}

// Lines are filled; a group that is too long for one begins a line, and its children are indented.
void Escrever(const TArvore &nos, std::size_t recuo, std::string &saida)
{
    bool quebrar = false;
    for (const TNo &no : nos) {
        const std::string linha = NumaLinha(no);
        const std::size_t tamanho = QuantidadeDeCaracteres(linha) + 4; // braces may follow
        const std::size_t coluna = QuantidadeDeCaracteres(std::string_view(saida).substr(saida.rfind('\n') + 1));
        const bool longo = no.Grupo && recuo + tamanho > Largura;
        if (saida.size() > 1 && (quebrar || coluna + tamanho > Largura))
            saida += "\n" + std::string(recuo, ' ');
        else if (!saida.empty() && !saida.ends_with('{'))
            saida += ' ';
        quebrar = longo;
        if (!longo) {
            saida += linha;
            continue;
        }
        saida += no.Nome + "{";
        Escrever(no.Filhos, recuo + 2, saida);
        saida += '}';
    }
}

std::string Linhas(std::string inicio, const TArvore &nos)
{
    if (nos.empty())
        return {};
    Escrever(nos, inicio.empty() ? 0 : 2, inicio);
    return inicio + "\n";
}

} // namespace

TArvore LerArvore(std::string_view texto)
{
    TArvore arvore = LerNos(texto);
    if (!texto.empty())
        throw std::runtime_error("one brace too many before " + std::string(texto.substr(1, 60)));
    return arvore;
}

std::string EscreverArvore(const TArvore &arvore) { return Linhas("", arvore); }

// ---------------------------------------------------------------- documents

namespace {

std::string Texto(const xmlChar *texto) { return texto ? reinterpret_cast<const char *>(texto) : ""; }

std::string Prefixo(const std::string &nome) { return nome.substr(0, nome.find(':') + 1); }

// A name shows its prefix only where that is not the parent's.
TNo DoXml(TXmlNode elemento, const std::string &prefixoDoPai)
{
    const std::string prefixo = Prefixo(elemento.Name());
    TNo no{(prefixo == prefixoDoPai ? "" : prefixo.empty() ? ":" : prefixo) + std::string(elemento.LocalName())};
    for (const xmlNs *ns = elemento.Ponteiro()->nsDef; ns; ns = ns->next)
        no.Filhos.push_back({ns->prefix ? "@xmlns:" + Texto(ns->prefix) : "@xmlns", Citar(Texto(ns->href))});
    const TXMLAttributeList atributos = elemento.AttributeList();
    for (std::size_t i = 0; i < atributos.Count(); ++i)
        no.Filhos.push_back({"@" + atributos[i].Name(), Citar(atributos[i].Content())});

    std::string texto;
    for (xmlNode *filho = elemento.Ponteiro()->children; filho; filho = filho->next)
        if (filho->type == XML_ELEMENT_NODE)
            no.Filhos.push_back(DoXml(TXmlNode(filho), prefixo));
        else if (filho->type == XML_CDATA_SECTION_NODE)
            texto += "<![CDATA[" + Texto(filho->content) + "]]>";
        else if (filho->type == XML_TEXT_NODE)
            texto += Texto(filho->content);
    no.Grupo = !no.Filhos.empty();
    if (!no.Grupo)
        no.Valor = Citar(texto);
    else if (!SemEspacosAoRedor(texto).empty())
        no.Filhos.push_back({".", Citar(texto)});
    return no;
}

std::string ParaXml(const TNo &no, const std::string &prefixoDoPai)
{
    const std::string texto = SemAspas(no.Valor);
    std::string atributos, conteudo = texto.starts_with("<![CDATA[") ? texto : ValorXml(texto);
    if (no.Nome == ".")
        return conteudo;
    const std::string nome = no.Nome.starts_with(':')   ? no.Nome.substr(1)
                             : Prefixo(no.Nome).empty() ? prefixoDoPai + no.Nome
                                                        : no.Nome;
    for (const TNo &filho : no.Filhos)
        if (filho.Nome.starts_with('@'))
            atributos += " " + filho.Nome.substr(1) + "=\"" + ValorXml(SemAspas(filho.Valor)) + "\"";
        else
            conteudo += ParaXml(filho, Prefixo(nome));
    return GrupoXml(nome, conteudo, atributos);
}

TNo DoJson(const std::string &nome, const TJsonValor &valor)
{
    TNo no{Trocar(nome, " ", "%20") + (valor.EhLista() ? "[]" : "")};
    no.Grupo = valor.EhLista() || valor.EhObjeto();
    if (!no.Grupo)
        no.Valor = valor.EhTexto() ? Citar(valor.Texto(), true) : valor.Json();
    for (const TJsonValor &item : valor)
        no.Filhos.push_back(DoJson("item", item));
    for (const auto &[membro, conteudo] : valor.Membros())
        no.Filhos.push_back(DoJson(membro, conteudo));
    return no;
}

TJsonValor ParaJson(const TNo &no)
{
    if (!no.Grupo)
        return no.Valor.starts_with('"') ? TJsonValor(SemAspas(no.Valor)) : TJsonValor::Ler(no.Valor);
    TJsonValor valor = no.Nome.ends_with("[]") ? TJsonValor::Lista() : TJsonValor::Objeto();
    for (const TNo &filho : no.Filhos)
        if (valor.EhLista())
            valor.Adicionar(ParaJson(filho));
        else
            valor.Definir(Trocar(Trocar(filho.Nome, "[]", ""), "%20", " "), ParaJson(filho));
    return valor;
}

} // namespace

TFormato FormatoDe(std::string_view documento)
{
    if (SemEspacosAoRedor(documento).starts_with('<'))
        return TFormato::Xml;
    TJsonValor json;
    return TJsonValor::TentarLer(documento, json) && (json.EhObjeto() || json.EhLista()) ? TFormato::Json
                                                                                         : TFormato::Texto;
}

TArvore ArvoreDoDocumento(const std::string &documento, TFormato formato)
{
    TArvore arvore;
    if (formato == TFormato::Xml) {
        TXmlDocument xml;
        xml.LoadFromXml(documento);
        arvore.push_back(DoXml(xml.Root(), ""));
    } else if (formato == TFormato::Json) {
        arvore.push_back(DoJson("json", TJsonValor::Ler(documento)));
    } else if (formato == TFormato::Ini) {
        const TIni ini(documento);
        for (const std::string &secao : ini.Secoes()) {
            arvore.push_back({secao, "", true});
            for (const auto &[chave, valor] : ini.Chaves(secao))
                arvore.back().Filhos.push_back({std::string(chave), Citar(valor)});
        }
    } else {
        for (std::string_view resto = documento; !resto.empty(); Tirar(resto, 2))
            arvore.push_back({"linha", Citar(Tirar(resto, resto.find("\r\n")), true)});
    }
    return arvore;
}

std::string DocumentoDaArvore(const TArvore &arvore, TFormato formato)
{
    std::string documento;
    for (const TNo &no : arvore)
        if (formato == TFormato::Xml) {
            documento += ParaXml(no, "");
        } else if (formato == TFormato::Json) {
            documento += ParaJson(no).Json();
        } else if (formato == TFormato::Ini) {
            documento += "[" + no.Nome + "]\n";
            for (const TNo &chave : no.Filhos)
                documento += chave.Nome + "=" + SemAspas(chave.Valor) + "\n";
        } else {
            documento += SemAspas(no.Valor) + "\r\n";
        }
    return documento;
}

// ---------------------------------------------------------------- differences

namespace {

// Marks the nodes of a tree and names them by the end of their path.
class TCaminhos {
public:
    explicit TCaminhos(TArvore &arvore) { Marcar(arvore, ""); }

    int Marca(const std::string &caminho) const
    {
        const std::vector<int> marcas = Procurar(caminho);
        if (marcas.size() == 1)
            return marcas[0];
        std::string erro = caminho + (marcas.empty() ? " is not in the base document" : " may be any of:");
        for (const int marca : marcas)
            erro += " " + Curto(marca);
        throw std::runtime_error(erro);
    }

    std::string Curto(int marca) const
    {
        const std::string &inteiro = FCaminhos[static_cast<std::size_t>(marca)];
        for (std::size_t barra = inteiro.size(); barra > 0;) {
            barra = inteiro.rfind('/', barra - 1);
            if (Procurar(inteiro.substr(barra + 1)).size() == 1)
                return inteiro.substr(barra + 1);
        }
        return inteiro;
    }

private:
    void Marcar(TArvore &nos, const std::string &pai)
    {
        for (auto no = nos.begin(); no != nos.end(); ++no) {
            const auto homonimo = [&](const TNo &outro) { return outro.Nome == no->Nome; };
            std::string caminho = pai + "/" + no->Nome;
            if (std::ranges::count_if(nos, homonimo) > 1)
                caminho += "#" + std::to_string(std::count_if(nos.begin(), no, homonimo) + 1);
            no->Marca = static_cast<int>(FCaminhos.size());
            FCaminhos.push_back(caminho);
            Marcar(no->Filhos, caminho);
        }
    }

    std::vector<int> Procurar(const std::string &caminho) const
    {
        const bool daRaiz = caminho.starts_with('/');
        const std::string fim = "/" + caminho;
        std::vector<int> marcas;
        for (std::size_t i = 1; i < FCaminhos.size(); ++i)
            if (daRaiz ? FCaminhos[i] == caminho : FCaminhos[i].ends_with(fim))
                marcas.push_back(static_cast<int>(i));
        return marcas;
    }

    std::vector<std::string> FCaminhos{""}; // by mark; 0 is the document, and any added node
};

struct TLugar {
    TArvore *Irmaos = nullptr;
    TArvore::iterator No = {};
};

TLugar Procurar(TArvore &nos, int marca)
{
    for (auto no = nos.begin(); no != nos.end(); ++no)
        if (const TLugar lugar = no->Marca == marca ? TLugar{&nos, no} : Procurar(no->Filhos, marca); lugar.Irmaos)
            return lugar;
    return {};
}

// Groups of different names that hold mostly the same.
bool Renomeado(const TNo &a, const TNo &b)
{
    const auto comuns = std::ranges::count_if(a.Filhos, [&](const TNo &filho) {
        return std::ranges::find(b.Filhos, filho.Nome, &TNo::Nome) != b.Filhos.end();
    });
    return comuns > 0 && 2 * static_cast<std::size_t>(comuns) >= std::max(a.Filhos.size(), b.Filhos.size());
}

int Semelhanca(const TNo &a, const TNo &b)
{
    if (a.Grupo != b.Grupo)
        return 0;
    if (a.Nome != b.Nome)
        return Renomeado(a, b) ? 1 : 0;
    return NumaLinha(a) == NumaLinha(b) ? 4 : 3;
}

// For each node of the second list its partner in the first, or none: the best match that keeps the order.
std::vector<const TNo *> Parear(const TArvore &de, const TArvore &para)
{
    std::vector pontos(de.size() + 1, std::vector<int>(para.size() + 1));
    for (std::size_t i = de.size(); i-- > 0;)
        for (std::size_t j = para.size(); j-- > 0;)
            pontos[i][j] =
                std::max({pontos[i + 1][j], pontos[i][j + 1], pontos[i + 1][j + 1] + Semelhanca(de[i], para[j])});
    std::vector<const TNo *> pares(para.size());
    for (std::size_t i = 0, j = 0; i < de.size() && j < para.size();)
        if (const int par = Semelhanca(de[i], para[j]); par > 0 && pontos[i][j] == pontos[i + 1][j + 1] + par)
            pares[j++] = &de[i++];
        else if (pontos[i][j] == pontos[i + 1][j])
            ++i;
        else
            ++j;
    return pares;
}

struct TComparacao {
    const TCaminhos &Caminhos;
    TArvore Retirados = {}, Mudados = {};
    std::string Movidos = {}, Incluidos = {};

    TNo Nome(const TNo &no, const std::string &fim = {}) const
    {
        return {Caminhos.Curto(no.Marca) + fim, std::string(SoONome)};
    }

    void Comparar(const TArvore &de, const TArvore &para, int pai)
    {
        std::vector<const TNo *> pares = Parear(de, para);
        const auto semPar = [&](const TNo &no) { return std::ranges::find(pares, &no) == pares.end(); };
        std::string depoisDe = Caminhos.Curto(pai) + "/";
        TArvore novos;
        for (std::size_t j = 0; j < para.size(); ++j) {
            const TNo &no = para[j];
            for (const TNo &antigo : de)
                if (!pares[j] && antigo.Nome == no.Nome && antigo.Grupo == no.Grupo && semPar(antigo)) {
                    pares[j] = &antigo;
                    Movidos += Linhas("> " + depoisDe + ":", {Nome(antigo)});
                }
            if (!pares[j]) {
                novos.push_back(no);
                continue;
            }
            Incluidos += Linhas("+ " + depoisDe + ":", novos);
            novos.clear();
            const TNo &par = *pares[j];
            depoisDe = Caminhos.Curto(par.Marca);
            if (par.Nome != no.Nome)
                Mudados.push_back(Nome(par, ">" + no.Nome));
            if (no.Grupo)
                Comparar(par.Filhos, no.Filhos, par.Marca);
            else if (!ValorConfere(par.Valor, no.Valor))
                Mudados.push_back({depoisDe, no.Valor});
        }
        Incluidos += Linhas("+ " + depoisDe + ":", novos);
        for (const TNo &antigo : de)
            if (semPar(antigo))
                Retirados.push_back(Nome(antigo));
    }
};

} // namespace

bool EhMudanca(std::string_view linha) { return linha.size() > 1 && linha.find_first_of("-~+>") == 0; }

TArvore AplicarMudancas(TArvore arvore, const std::vector<std::string> &mudancas)
{
    const TCaminhos caminhos(arvore);
    const auto lugar = [&](const std::string &caminho) {
        const TLugar achado = Procurar(arvore, caminhos.Marca(caminho));
        if (!achado.Irmaos)
            throw std::runtime_error(caminho + " is taken out twice");
        return achado;
    };
    const auto retirar = [&](const std::string &caminho) {
        const auto [irmaos, no] = lugar(caminho);
        TNo retirado = std::move(*no);
        irmaos->erase(no);
        return retirado;
    };

    TArvore retirados; // at the end: until then others may be put after them
    for (const std::string &linha : mudancas) {
        if (!EhMudanca(linha))
            throw std::runtime_error("a change begins with -, ~, + or >: " + linha);
        TArvore nos = LerArvore(linha.substr(1));
        if (linha[0] == '-') {
            retirados.insert(retirados.end(), nos.begin(), nos.end());
        } else if (linha[0] == '~') {
            for (const TNo &mudado : nos) {
                const std::size_t seta = mudado.Nome.find('>');
                TNo &no = *lugar(mudado.Nome.substr(0, seta)).No;
                if (seta != std::string::npos)
                    no.Nome = mudado.Nome.substr(seta + 1);
                if (mudado.Valor != SoONome)
                    no = {no.Nome, mudado.Valor, mudado.Grupo, mudado.Filhos, no.Marca};
            }
        } else {
            if (nos.empty() || !nos[0].Nome.ends_with(':'))
                throw std::runtime_error("the place and a colon are missing: " + linha);
            const std::string onde = nos[0].Nome.substr(0, nos[0].Nome.size() - 1);
            nos.erase(nos.begin());
            if (linha[0] == '>')
                for (TNo &no : nos)
                    no = retirar(no.Nome);
            if (onde.ends_with('/')) {
                TArvore &filhos = onde == "/" ? arvore : lugar(onde.substr(0, onde.size() - 1)).No->Filhos;
                filhos.insert(filhos.begin(), nos.begin(), nos.end());
            } else {
                const auto [irmaos, no] = lugar(onde);
                irmaos->insert(no + 1, nos.begin(), nos.end());
            }
        }
    }
    for (const TNo &no : retirados)
        retirar(no.Nome);
    return arvore;
}

std::string Mudancas(TArvore de, const TArvore &para)
{
    const TCaminhos caminhos(de);
    TComparacao c{caminhos};
    c.Comparar(de, para, 0);
    return Linhas("-", c.Retirados) + Linhas("~", c.Mudados) + c.Movidos + c.Incluidos;
}
