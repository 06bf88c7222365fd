#include "tests/nfse/documentos/Esperado.h"

#include "dfe/DFeTexto.h"
#include "tests/apoio/Apoio.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

namespace fs = std::filesystem;

// ---------------------------------------------------------------- files

namespace {

constexpr std::string_view Tipos[] = {"Minima", "Simples", "Completa", "Lida", "Ini", "IniLida"};
constexpr std::string_view Ajustes[] = {"Base", "Cidade",  "Emitente", "Ambiente", "Resposta",
                                        "Nota", "Arquivo", "Entrada",  "Atributo"};

// Without comments; an indented line goes on with the one before.
std::vector<std::string> LerLinhas(const fs::path &arquivo)
{
    if (!fs::exists(arquivo))
        throw std::runtime_error("there is no " + arquivo.string());
    std::vector<std::string> linhas;
    for (const std::string &linha : Dividir(LerTudo(arquivo.string()), '\n')) {
        const std::string texto = Aparar(linha);
        if (texto.empty() || texto.starts_with(';'))
            continue;
        if (linha.starts_with(' ') && !linhas.empty())
            linhas.back() += " " + texto;
        else
            linhas.push_back(texto);
    }
    return linhas;
}

std::string Juntar(const std::vector<std::string> &linhas)
{
    std::string texto;
    for (const std::string &linha : linhas)
        texto += linha + "\n";
    return texto;
}

// The first section has no name: it is what stands before the others.
std::vector<TSecao> LerSecoes(const std::string &arquivo)
{
    const fs::path caminho = PastaDosCasos() / arquivo;
    std::vector<TSecao> secoes(1);
    for (const std::string &linha : LerLinhas(caminho)) {
        const std::string chave = linha.substr(0, linha.find(':'));
        if (linha.starts_with('[')) {
            const std::string nome = TextoEntre(linha, "[", "]");
            if (!std::ranges::count(Tipos, nome.substr(0, nome.find(':'))) ||
                std::ranges::count(secoes, nome, &TSecao::Nome))
                throw std::runtime_error(arquivo + ": unknown or repeated section " + linha);
            secoes.push_back({nome});
        } else if (chave != linha && std::ranges::count(Ajustes, chave) && (chave != "Base" || secoes.size() == 1)) {
            secoes.back().Ajustes.push_back({chave, Aparar(linha.substr(chave.size() + 1)), caminho.parent_path()});
        } else if (secoes.size() > 1) {
            secoes.back().Linhas.push_back(linha);
        } else {
            throw std::runtime_error(arquivo + ": unknown setting " + linha);
        }
    }
    return secoes;
}

void Acrescentar(TEsperado &esperado, const std::vector<TSecao> &secoes, const std::string &nome)
{
    if (!nome.empty())
        esperado.Herdadas.push_back(std::exchange(esperado.Linhas, {}));
    if (const auto secao = std::ranges::find(secoes, nome, &TSecao::Nome); secao != secoes.end()) {
        std::ranges::copy(secao->Ajustes, std::back_inserter(esperado.Ajustes.Chaves));
        if (!nome.empty())
            esperado.Linhas = secao->Linhas;
    }
}

TEsperado LerEsperado(const std::string &arquivo, const std::string &tipo)
{
    const std::vector<TSecao> secoes = LerSecoes(arquivo);
    TEsperado esperado;
    if (const auto base = std::ranges::find(secoes[0].Ajustes, "Base", &TCaso::TChave::Nome);
        base != secoes[0].Ajustes.end())
        esperado = LerEsperado(base->Valor + ".documentos", tipo);
    esperado.Nome = esperado.Tipo = tipo;
    esperado.Ajustes.Sistema = fs::path(arquivo).parent_path().string();
    const std::string nome = fs::path(arquivo).stem().string();
    esperado.Ajustes.Acrescentar("Cidade", "Versao=" + nome.substr(0, nome.find('-')));
    Acrescentar(esperado, secoes, "");
    Acrescentar(esperado, secoes, tipo);
    return esperado;
}

} // namespace

std::vector<std::string> ArquivosDeDocumentos()
{
    std::vector<std::string> arquivos;
    for (const auto &item : fs::recursive_directory_iterator(PastaDosCasos()))
        if (item.path().extension() == ".documentos")
            arquivos.push_back(item.path().lexically_relative(PastaDosCasos()).generic_string());
    std::ranges::sort(arquivos);
    return arquivos;
}

std::vector<TEsperado> LerEsperados(const std::string &arquivo)
{
    std::vector<TEsperado> esperados;
    for (const std::string_view tipo : Tipos)
        esperados.push_back(LerEsperado(arquivo, std::string(tipo)));
    const std::vector<TSecao> secoes = LerSecoes(arquivo);
    for (const TSecao &secao : secoes)
        if (const std::size_t doisPontos = secao.Nome.find(':'); doisPontos != std::string::npos) {
            TEsperado &variante = esperados.emplace_back(LerEsperado(arquivo, secao.Nome.substr(0, doisPontos)));
            variante.Nome = secao.Nome;
            Acrescentar(variante, secoes, secao.Nome);
        }
    return esperados;
}

// ---------------------------------------------------------------- invoices

TCampos CamposDoArquivo(const fs::path &pasta, const std::string &nome)
{
    const fs::path proprio = pasta / (nome + ".nota");
    const fs::path arquivo = fs::exists(proprio) ? proprio : PastaDosCasos() / "notas" / proprio.filename();
    return CamposDaArvore(LerArvore(Juntar(LerLinhas(arquivo))));
}

void PreencherNota(TNFSe &nota, const TCaso &ajustes)
{
    for (const TCaso::TChave &ajuste : ajustes.Todas("Nota"))
        for (const TCampo &item : CamposDaArvore(LerArvore(ajuste.Valor)))
            for (const TCampo &campo :
                 item.Valor == SoONome ? CamposDoArquivo(ajuste.Pasta, item.Caminho) : TCampos{item})
                DefinirCampo(nota, campo);
}

// ---------------------------------------------------------------- comparing

namespace {

std::string Relato(const TEsperado &esperado, const std::string &diferenca, const std::string &secao)
{
    return (diferenca == secao ? "" : "What came differs from what is expected by:\n" + diferenca + "\n") +
           "If what came is right, the section reads (after its settings):\n[" + esperado.Nome + "]\n" + secao;
}

// An attribute that every element with a text has is not repeated in each: one without it shows as name{.=text}.
void OmitirAtributo(TArvore &arvore, const TNo &atributo)
{
    for (TNo &no : arvore) {
        TArvore &filhos = no.Filhos;
        if (!no.Grupo && !SemAspas(no.Valor).empty())
            no = {no.Nome, "", true, {{".", no.Valor}}};
        else if (filhos.size() == 2 && filhos[0].Nome == atributo.Nome && filhos[0].Valor == atributo.Valor &&
                 filhos[1].Nome == ".")
            no = {no.Nome, filhos[1].Valor};
        else
            OmitirAtributo(filhos, atributo);
    }
}

TArvore Aplicar(TArvore base, const std::vector<std::string> &linhas)
{
    return linhas.empty() || EhMudanca(linhas[0]) ? AplicarMudancas(std::move(base), linhas)
                                                  : LerArvore(Juntar(linhas));
}

TCampos Aplicar(TCampos campos, const std::vector<std::string> &linhas)
{
    for (const TCampo &novo : CamposDaArvore(LerArvore(Juntar(linhas)))) {
        const auto antigos = std::erase_if(campos, [&](const TCampo &c) { return DentroDe(c.Caminho, novo.Caminho); });
        if (!novo.Valor.empty())
            campos.push_back(novo);
        else if (antigos == 0)
            throw std::runtime_error(novo.Caminho + " is not filled in the base");
    }
    return campos;
}

// What has to be said of the filled fields "de" to get all the fields "para".
std::string Mudancas(const TCampos &de, const TCampos &para)
{
    TCampos mudados;
    const auto vazio = [&](const std::string &grupo) {
        return std::ranges::none_of(para, [&](const TCampo &c) { return !c.Inicial && DentroDe(c.Caminho, grupo); });
    };
    for (const TCampo &campo : para) {
        const auto antigo = std::ranges::find(de, campo.Caminho, &TCampo::Caminho);
        if (!campo.Inicial && (antigo == de.end() || !ValorConfere(antigo->Valor, campo.Valor)))
            mudados.push_back(campo);
    }
    for (const TCampo &antigo : de) {
        const auto campo = std::ranges::find(para, antigo.Caminho, &TCampo::Caminho);
        if (campo != para.end() && (!campo->Inicial || ValorConfere(antigo.Valor, campo->Valor)))
            continue;
        std::string grupo; // the largest one that is left empty
        for (std::size_t fim = 0; fim != std::string::npos && (grupo.empty() || !vazio(grupo));) {
            fim = antigo.Caminho.find_first_of(".#", fim + 1);
            grupo = antigo.Caminho.substr(0, fim);
        }
        if (!std::ranges::count(mudados, grupo, &TCampo::Caminho))
            mudados.push_back({grupo, ""});
    }
    return EscreverArvore(ArvoreDosCampos(mudados));
}

// Lines that cannot be applied are a difference too.
template <class T> std::string Diferenca(const T &base, const std::vector<std::string> &linhas, const T &obtido)
{
    try {
        return Mudancas(Aplicar(base, linhas), obtido);
    } catch (const std::runtime_error &e) {
        return e.what() + std::string("\n");
    }
}

} // namespace

std::string CompararDocumento(const TEsperado &esperado, TArvore base, TArvore documento)
{
    if (esperado.Tipo != "Ini")
        for (const std::string &atributo : esperado.Ajustes.Valores("Atributo"))
            OmitirAtributo(documento, LerArvore("@" + atributo).at(0));
    for (const std::vector<std::string> &linhas : esperado.Herdadas)
        base = Aplicar(std::move(base), linhas);
    const std::string diferenca = Diferenca(base, esperado.Linhas, documento);
    if (diferenca.empty())
        return {};
    const std::string inteiro = EscreverArvore(documento), mudancas = Mudancas(base, documento);
    const bool quaseTudo = 4 * mudancas.size() > 3 * inteiro.size();
    return Relato(esperado, base.empty() && esperado.Linhas.empty() ? inteiro : diferenca,
                  quaseTudo ? inteiro : mudancas);
}

std::string CompararCampos(const TEsperado &esperado, TCampos base, const TCampos &campos)
{
    std::erase_if(base, [](const TCampo &campo) { return campo.Inicial; });
    for (const std::vector<std::string> &linhas : esperado.Herdadas)
        base = Aplicar(std::move(base), linhas);
    const std::string diferenca = Diferenca(base, esperado.Linhas, campos);
    return diferenca.empty() ? "" : Relato(esperado, diferenca, Mudancas(base, campos));
}
