#include "tests/apoio/provedores/Casos.h"

#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeXProviderBase.h"
#include "tests/apoio/provedores/Ensaio.h"
#include "tests/apoio/provedores/Operacoes.h"

#include <algorithm>
#include <set>

namespace fs = std::filesystem;

bool TCaso::Tem(std::string_view chave) const { return !Todas(chave).empty(); }

std::string TCaso::Valor(std::string_view chave) const
{
    const std::vector<TChave> todas = Todas(chave);
    return todas.empty() ? "" : todas.back().Valor;
}

std::vector<std::string> TCaso::Valores(std::string_view chave) const
{
    std::vector<std::string> valores;
    for (const TChave &c : Todas(chave))
        valores.push_back(c.Valor);
    return valores;
}

std::vector<TCaso::TChave> TCaso::Todas(std::string_view chave) const
{
    std::vector<TChave> todas;
    std::ranges::copy_if(Chaves, std::back_inserter(todas), [&](const TChave &c) { return c.Nome == chave; });
    return todas;
}

std::vector<TCaso::TChave> TCaso::Campos(std::string_view chave) const
{
    std::vector<TChave> campos;
    for (const TChave &c : Todas(chave)) {
        const std::size_t igual = c.Valor.find('=');
        if (igual == std::string::npos)
            throw std::runtime_error(c.Origem + ": " + c.Nome + " takes field=value");
        const std::string campo = c.Valor.substr(0, igual);
        std::erase_if(campos, [&](const TChave &anterior) { return anterior.Nome == campo; });
        campos.push_back({campo, c.Valor.substr(igual + 1), c.Pasta, c.Origem});
    }
    return campos;
}

TCaso &TCaso::Acrescentar(std::string chave, std::string valor)
{
    Chaves.push_back({std::move(chave), std::move(valor), PastaDosCasos() / Sistema});
    return *this;
}

fs::path PastaDosCasos() { return PASTA_DOS_CASOS; }

std::vector<std::string> ArquivosDeCasos()
{
    std::vector<std::string> arquivos;
    for (const auto &item : fs::recursive_directory_iterator(PastaDosCasos()))
        if (item.path().extension() == ".casos")
            arquivos.push_back(item.path().lexically_relative(PastaDosCasos()).generic_string());
    std::ranges::sort(arquivos);
    return arquivos;
}

namespace {

using TNomes = std::set<std::string_view>;

// A section adds to what it inherits of these keys; it replaces what it inherits of the others.
const TNomes Somadas{"Cidade", "Emitente", "Com",      "Nota",      "Dado",     "Dado.Lido", "Ini",  "Pedido",
                     "Sem",    "Bruto",    "Capturar", "Cabecalho", "MaisNovo", "NaoRelido", "Lido", "Nota.Lida"};
const TNomes Trocadas{"Original", "Emenda",     "Modelo",   "Modo",     "Omitir",     "Ambiente",  "Notas",
                      "Reforma",  "Acompanhar", "Antes",    "Primeiro", "Depois",     "Linha",     "Soap",
                      "Acao",     "Declara",    "Corpo",    "Embutido", "BemFormado", "Reescrita", "Abrir",
                      "Raiz",     "Assinado",   "Campo",    "Schema",   "Releitura",  "Resposta",  "Envelope",
                      "Retorno",  "Reparos",    "Entendido"};
// What [Operation] expects of its own example, and [Operation: another] does not inherit.
const TNomes DoExemplo{"Pedido", "Sem", "Bruto", "Campo", "Lido", "Nota.Lida", "Dado.Lido", "Omitir"};

struct TSecao {
    std::string Nome;
    std::vector<TCaso::TChave> Chaves = {};

    std::string Operacao() const { return Nome.substr(0, Nome.find(':')); }
    bool EhGrupo() const { return Nome == "Todos" || Operacao().find_first_of("*,") != std::string::npos; }
    bool Abrange(const std::string &operacao) const
    {
        return std::ranges::any_of(Dividir(Trocar(Nome, " ", ""), ','), [&](const std::string &nome) {
            return nome.ends_with('*') ? operacao.starts_with(nome.substr(0, nome.size() - 1)) : nome == operacao;
        });
    }
};
using TSecoes = std::vector<TSecao>;

// [Cidade] and [Emitente] become keys of [Todos], which is the first section.
TSecoes LerSecoes(const fs::path &arquivo)
{
    TSecoes secoes{{"Todos"}};
    std::string atual;
    int numero = 0;
    for (const std::string &bruta : Dividir(LerTudo(arquivo.string()), '\n')) {
        const std::string origem =
            arquivo.lexically_relative(PastaDosCasos()).generic_string() + ":" + std::to_string(++numero);
        const std::string linha = Aparar(bruta);
        if (linha.empty() || linha.starts_with(';'))
            continue;
        if (linha.starts_with('[') && linha.ends_with(']')) {
            atual = linha.substr(1, linha.size() - 2);
            if (atual == "Todos" || atual == "Cidade" || atual == "Emitente")
                continue;
            if (std::ranges::count(secoes, atual, &TSecao::Nome) > 0)
                throw std::runtime_error(origem + ": " + linha + " stands twice");
            secoes.push_back({atual});
            continue;
        }
        const bool campo = atual == "Cidade" || atual == "Emitente";
        const std::size_t igual = linha.find('=');
        const std::string nome = campo ? atual : linha.substr(0, igual);
        if (atual.empty() || igual == std::string::npos ||
            !(Somadas.contains(nome) || Trocadas.contains(nome) || nome.starts_with('{')))
            throw std::runtime_error(origem + ": there is no key " + nome);
        (campo || atual == "Todos" ? secoes.front() : secoes.back())
            .Chaves.push_back({nome, campo ? linha : linha.substr(igual + 1), arquivo.parent_path(), origem});
    }
    return secoes;
}

void Herdar(TCaso &caso, const TSecao &secao, const TNomes &menos = {})
{
    std::set<std::string> vistas;
    for (const TCaso::TChave &c : secao.Chaves) {
        if (menos.contains(c.Nome))
            continue;
        const bool primeira = vistas.insert(c.Nome).second;
        if (c.Valor == "-" || (primeira && !Somadas.contains(c.Nome)))
            std::erase_if(caso.Chaves, [&](const TCaso::TChave &herdada) { return herdada.Nome == c.Nome; });
        // "Retorno=-" has to stay: without that key the root of the answer is expected.
        if (c.Valor != "-" || c.Nome == "Retorno")
            caso.Chaves.push_back(c);
        if (primeira && c.Nome == "Pedido") // each section's parts have an order of their own
            caso.Chaves.insert(caso.Chaves.end() - (c.Valor != "-"), {"Pedido", ""});
    }
}

// A file behind the models that it builds on.
class TLeitura {
public:
    explicit TLeitura(const std::string &arquivo)
    {
        Comum.Sistema = fs::path(arquivo).parent_path().string();
        Incluir(PastaDosCasos() / arquivo);
        for (const TSecoes &secoes : FArquivos)
            Herdar(Comum, secoes.front());

        TEnsaio ensaio(Comum);
        const TConfigGeral &geral = ensaio.Componente.ProvedorSelecionado().ConfigGeral;
        FOferta = geral.ServicosDisponibilizados;
        FEmissao = geral.ModoEnvio == meLoteAssincrono ? "EmitirAssincrono"
                   : geral.ModoEnvio == meLoteSincrono ? "EmitirSincrono"
                                                       : "EmitirUnitario";
        if (Comum.Tem("Modo") && "Emitir" + Comum.Valor("Modo") != FEmissao)
            throw std::runtime_error(Comum.Todas("Modo").back().Origem + ": the provider's own mode is " + FEmissao);
    }

    TCaso Comum;

    std::vector<TCaso> Casos() const
    {
        std::vector<TCaso> casos;
        std::set<std::string> vistos;
        for (const TSecoes &secoes : FArquivos)
            for (const TSecao &secao : secoes) {
                if (secao.EhGrupo() || secao.Operacao() == "Passo")
                    continue;
                const std::string nome = Pleno(secao.Nome);
                const auto oferta = OperacaoChamada(TSecao{nome}.Operacao()).Oferta;
                const bool doModelo = &secoes != &FArquivos.back();
                if ((doModelo && oferta && !(FOferta.*oferta)) || !vistos.insert(nome).second)
                    continue;
                if (TCaso caso = Montar(nome, true); !caso.Tem("Omitir"))
                    casos.push_back(std::move(caso));
            }
        return casos;
    }

private:
    void Incluir(const fs::path &arquivo)
    {
        TSecoes secoes = LerSecoes(arquivo.lexically_normal());
        for (const TCaso::TChave &c : secoes.front().Chaves)
            if (c.Nome == "Modelo")
                Incluir(c.Pasta / c.Valor);
        FArquivos.push_back(std::move(secoes));
    }

    std::string Pleno(const std::string &nome) const
    {
        return TSecao{nome}.Operacao() == "Emitir" ? FEmissao + nome.substr(6) : nome;
    }

    TCaso Montar(const std::string &nome, bool comOutros) const
    {
        TCaso caso;
        caso.Sistema = Comum.Sistema;
        caso.Nome = nome;
        caso.Operacao = TSecao{nome}.Operacao();
        const bool variante = nome != caso.Operacao;
        bool existe = false;
        for (const TSecoes &secoes : FArquivos) {
            Herdar(caso, secoes.front());
            for (const TSecao &secao : secoes)
                if (secao.EhGrupo() && secao.Abrange(caso.Operacao))
                    Herdar(caso, secao);
            for (const TSecao &secao : secoes)
                if (Pleno(secao.Nome) == caso.Operacao)
                    Herdar(caso, secao, variante ? DoExemplo : TNomes());
        }
        for (const TSecoes &secoes : FArquivos)
            for (const TSecao &secao : secoes)
                if (Pleno(secao.Nome) == nome) {
                    existe = true;
                    if (variante)
                        Herdar(caso, secao);
                }
        if (!existe)
            throw std::runtime_error("there is no section [" + nome + "]");
        if (!comOutros)
            return caso;

        for (const std::string &outro : caso.Valores("Antes"))
            if (Pleno(outro) != nome) // [Todos] may name it
                caso.Antes.push_back(Montar(Pleno(outro), true));
        for (const std::string &outro : caso.Valores("Primeiro"))
            caso.Primeiro.push_back(Montar(Pleno(outro), false));
        for (const std::string &outro : caso.Valores("Depois"))
            caso.Depois.push_back(Montar(Pleno(outro), false));
        return caso;
    }

    std::vector<TSecoes> FArquivos;
    TNFSeXServicosDispobilizados FOferta;
    std::string FEmissao;
};

} // namespace

TArquivoDeCasos LerCasos(const std::string &arquivo)
{
    const TLeitura leitura(arquivo);
    return {leitura.Comum, leitura.Casos()};
}

std::string NomeDeTeste(const std::string &arquivo)
{
    std::string nome = fs::path(arquivo).replace_extension().string();
    std::ranges::replace_if(
        nome, [](unsigned char c) { return !std::isalnum(c); }, '_');
    return nome;
}
