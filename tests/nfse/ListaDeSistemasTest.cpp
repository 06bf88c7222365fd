// The list that opens docs/provedores.md, made of the provider table and the city table. What a system needs is found
// by trying it against the service on loopback. With NFSE_REESCREVER set the list is written anew.

#include "dfe/DFeArquivos.h"
#include "dfe/DFeIni.h"
#include "dfe/DFeTexto.h"
#include "nfse/layouts/abrasf/ABRASFv1.Provider.h"
#include "nfse/providers/Provedores.h"
#include "tests/apoio/provedores/Ensaio.h"
#include "tests/apoio/provedores/Operacoes.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <regex>
#include <set>

namespace {

using TTextos = std::vector<std::string>;
using TOferta = TNFSeXServicosDispobilizados;

std::string Juntar(const TTextos &partes, const std::string &separador = ", ")
{
    std::string texto;
    for (const std::string &parte : partes)
        texto += (texto.empty() ? "" : separador) + parte;
    return texto;
}

// ---------------------------------------------------------------- the city table

struct TSistema {
    std::string Nome;
    bool Nacional;
    std::string Versao;

    bool operator==(const TSistema &) const = default;
    bool operator<(const TSistema &outro) const
    {
        return std::tuple(Minusculas(Nome), Nacional, Versao) <
               std::tuple(Minusculas(outro.Nome), outro.Nacional, outro.Versao);
    }
};

const TIni &Tabela() { return CidadesEServicos(); }

TGeralConfNFSe Selecionar(const TIni &tabela, const std::string &cidade)
{
    TGeralConfNFSe geral;
    geral.TabelaDeCidades = [&]() -> const TIni & { return tabela; };
    geral.SetCodigoMunicipio(std::stoi(cidade));
    geral.TabelaDeCidades = nullptr;
    return geral;
}

TSistema SistemaDe(const TGeralConfNFSe &geral)
{
    return {ProvedorToStr(geral.Provedor()), geral.APIPropria(), VersaoNFSeToStr(geral.Versao())};
}

TGeralConfNFSe CidadeCom(const std::string &provedor, const std::string &versao, const std::string &params)
{
    return Selecionar(TIni("[1]\nProvedor=" + provedor + "\nVersao=" + versao + "\nParams=" + params), "1");
}

// What a city gets that names nothing but its system.
TSistema SistemaDaSecao(const std::string &provedor)
{
    return SistemaDe(CidadeCom(provedor, Tabela().LerTexto(provedor, "Versao"), Tabela().LerTexto(provedor, "Params")));
}

const TLinhaDeProvedor *LinhaDe(const TSistema &s)
{
    return TNFSeXProviderManager::LinhaDaCidade(CidadeCom(s.Nome, s.Versao, s.Nacional ? "APIPropria:" : ""));
}

bool Atende(const TLinhaDeProvedor &linha, const TSistema &sistema)
{
    const TLinhaDeProvedor *achada = LinhaDe(sistema);
    return achada && achada->Versao == linha.Versao && achada->APIPropria == linha.APIPropria;
}

// With the codes of their cities. A row for any version stands with those that the city table gives it, else with
// that of its cases.
std::map<TSistema, TTextos> Sistemas()
{
    std::map<TSistema, TTextos> sistemas;
    for (const std::string &secao : Tabela().Secoes())
        if (Tabela().ChaveExiste(secao, "Provedor"))
            sistemas[SistemaDe(Selecionar(Tabela(), secao))].push_back(secao);
    std::erase_if(sistemas, [](const auto &sistema) { return !LinhaDe(sistema.first); });

    const TTextos casos = ArquivosDeCasos();
    for (const TLinhaDeProvedor &linha : Provedores()) {
        const std::string nome = ProvedorToStr(linha.Provedor);
        const bool nacional = linha.APIPropria.value_or(false);
        TTextos versoes{linha.Versao ? VersaoNFSeToStr(*linha.Versao)
                        : nacional   ? "1.01"
                                     : SistemaDaSecao(nome).Versao};
        for (const std::string &arquivo : casos)
            if (arquivo.starts_with(nome + "/"))
                versoes.push_back(std::filesystem::path(arquivo).filename().string().substr(0, 4));
        const auto daLinha = [&](const auto &sistema) {
            return sistema.first.Nome == nome && Atende(linha, sistema.first);
        };
        for (const std::string &versao : versoes)
            if (const TSistema sistema{nome, nacional, versao};
                Atende(linha, sistema) && std::ranges::none_of(sistemas, daLinha))
                sistemas[sistema];
        EXPECT_TRUE(std::ranges::any_of(sistemas, daLinha)) << "no version is known for a row of " << nome;
    }
    return sistemas;
}

bool TemEnderecosPorOperacao(const std::string &secao)
{
    const std::string principal = Tabela().LerTexto(secao, "ProRecepcionar");
    return std::ranges::any_of(InfoMetodos(), [&](const TInfoMetodo &metodo) {
        const std::string endereco = Tabela().LerTexto(secao, "Pro" + std::string(metodo.Chave));
        return metodo.Endereco && !endereco.empty() && endereco != principal;
    });
}

// ---------------------------------------------------------------- trying a system

// What the issuer gives. A system needs it when it says so, or when its emission carries the value.
const struct {
    std::string Nome, Campo, Valor;
    bool TNFSeXAutenticacao::*Declarada;
} Credenciais[] = {{"login", "WSSenha", "ASenhaDoEmitente", &TNFSeXAutenticacao::RequerLogin},
                   {"key", "WSChaveAcesso", "AChaveDeAcesso00", &TNFSeXAutenticacao::RequerChaveAcesso},
                   {"auth", "WSChaveAutoriz", "AChaveAutorizada", &TNFSeXAutenticacao::RequerChaveAutorizacao},
                   {"phrase", "WSFraseSecr", "AFraseDoEmitente", &TNFSeXAutenticacao::RequerFraseSecreta},
                   {"hall", "CNPJPrefeitura", "46395000000139", nullptr}};

// What the plain invoice lacks, and some systems want.
const std::string Natureza = "NaturezaOperacao=no51";
const std::string Numero = "Numero=77";

// A city of that system with the namespaces and parameters of these sections, the later one first.
TCaso CasoDe(const TSistema &sistema, const TTextos &secoes, const std::string &params)
{
    TCaso caso;
    caso.Sistema = sistema.Nome;
    caso.Acrescentar("Cidade", "Versao=" + sistema.Versao).Acrescentar("Cidade", "Params=" + params);
    for (const std::string &secao : secoes)
        for (const auto &[chave, valor] : Tabela().Chaves(secao))
            if (chave.ends_with("NameSpace") || chave.ends_with("SoapAction"))
                caso.Acrescentar("Cidade", std::string(chave) + "=" + std::string(valor));
    caso.Acrescentar("Emitente", "WSUser=usuario");
    for (const auto &credencial : Credenciais)
        caso.Acrescentar("Emitente", credencial.Campo + "=" + credencial.Valor);
    return caso.Acrescentar("Dado", Natureza).Acrescentar("Dado", Numero);
}

// The errors of an operation that the service does not answer.
std::string Tentar(TEnsaio &ensaio)
{
    TNFSeXProvider &provedor = ensaio.Componente.ProvedorSelecionado();
    provedor.ConfigSchemas.Validar = provedor.ConfigGeral.UseCertificateHTTP = false;
    provedor.ConfigAssinar.Assinaturas = taNaoAssinar;
    provedor.ConfigGeral.NumMinRpsEnviar = 1;
    std::string erros;
    try {
        for (const TNFSeEventoCollectionItem &erro : ensaio.Executar({{"", 503}}).Erros)
            erros += erro.Descricao + "\n";
    } catch (const std::exception &e) {
        erros = e.what();
    }
    return erros;
}

// The keys and parameters that the offered operations ask for; the case is given each of them.
std::set<std::string> Completar(TCaso &caso, bool producao)
{
    static const std::regex Falta(R"((a chave|o parâmetro) (\w+) da cidade)");
    caso.Acrescentar("Ambiente", producao ? "producao" : "homologacao");
    const TOferta oferta = TEnsaio(caso).Componente.Configuracoes.Geral.ServicosDisponibilizados;
    std::set<std::string> faltas;
    for (const TOperacaoDeTeste &operacao : Operacoes())
        while (operacao.Oferta && oferta.*operacao.Oferta) {
            caso.Operacao = operacao.Nome;
            TEnsaio ensaio(caso);
            ensaio.Componente.AoTransmitir = [](const std::string &, const std::string &) { return std::string(); };
            const std::string erros = Tentar(ensaio);
            std::smatch falta;
            if (!std::regex_search(erros, falta, Falta))
                break;
            const bool chave = falta[1] == "a chave";
            const std::string nome = falta[2];
            if (!faltas.insert(chave ? nome : "Params=" + nome + ":").second)
                throw std::runtime_error(caso.Sistema + " still asks for " + nome);
            const auto params = std::ranges::find_if(
                caso.Chaves, [](const TCaso::TChave &c) { return c.Valor.starts_with("Params="); });
            if (chave)
                caso.Acrescentar("Cidade", nome + "=http://servico.example/");
            else
                params->Valor += "|" + nome + ":1";
        }
    return faltas;
}

// A key that both environments want stands once, without "Pro" and "Hom".
TTextos Faltas(TCaso &caso, bool comTeste = true)
{
    std::set<std::string> faltas = Completar(caso, true);
    if (comTeste)
        faltas.merge(Completar(caso, false));
    TTextos nomes;
    for (const std::string &falta : faltas) {
        const std::string nome = falta.substr(3);
        if (!faltas.contains("Pro" + nome) || !faltas.contains("Hom" + nome))
            nomes.push_back("`" + falta + "`");
        else if (falta.starts_with("Pro"))
            nomes.push_back("`" + nome + "`");
    }
    return nomes;
}

// ---------------------------------------------------------------- the cells

std::string Leiaute(const TNFSeXProvider &provedor)
{
    if (provedor.ConfigGeral.Layout == loABRASF)
        return dynamic_cast<const TNFSeProviderABRASFv1 *>(&provedor) ? "ABRASF 1" : "ABRASF 2";
    return provedor.ConfigGeral.Layout == loProprio ? "own" : "national";
}

TPedidoRecebido Emitir(const TCaso &emissao)
{
    TEnsaio ensaio(emissao);
    if (const std::string erros = Tentar(ensaio); ensaio.Pedidos().empty())
        throw std::runtime_error(emissao.Sistema + " sends no invoice: " + erros);
    return ensaio.Pedidos().back();
}

bool EnviaSem(TCaso emissao, const std::string &dado)
{
    std::erase_if(emissao.Chaves, [&](const TCaso::TChave &c) { return c.Valor == dado; });
    TEnsaio ensaio(emissao);
    Tentar(ensaio);
    return !ensaio.Pedidos().empty();
}

std::string Exigencias(const TCaso &emissao, const TNFSeXAutenticacao &declaradas, const TPedidoRecebido &pedido)
{
    std::string enviado = pedido.Caminho + pedido.Texto();
    for (const auto &[nome, valor] : pedido.Cabecalhos)
        enviado += valor.starts_with("Basic ") ? DecodificarBase64(valor.substr(6)) : valor;
    TTextos nomes{declaradas.RequerCertificado ? "cert" : ""};
    for (const auto &c : Credenciais)
        if ((c.Declarada && declaradas.*c.Declarada) || ContemSemCaixa(SoLetrasENumeros(enviado), c.Valor))
            nomes.push_back(c.Nome);
    if (!EnviaSem(emissao, Natureza))
        nomes.push_back("nature");
    if (!EnviaSem(emissao, Numero))
        nomes.push_back("number");
    return Juntar(nomes, " ");
}

std::string Transporte(const TPedidoRecebido &pedido, const TConfigGeral &geral)
{
    const std::string corpo = Aparar(pedido.Texto()), tipo = pedido.Cabecalho("content-type");
    if (ContemSemCaixa(corpo, "schemas.xmlsoap.org/soap/envelope"))
        return "SOAP 1.1";
    if (ContemSemCaixa(corpo, "www.w3.org/2003/05/soap-envelope"))
        return "SOAP 1.2";
    if (corpo.starts_with('<'))
        return "XML";
    if (TextoEhJson(corpo) || geral.FormatoArqEnvio == tfaJson) // the request may be a look-up without body
        return "JSON";
    return tipo.starts_with("multipart/") || ContemSemCaixa(tipo, "urlencoded") ? "form" : "HTTP";
}

std::string Emissao(const TConfigGeral &geral)
{
    const std::tuple<std::string, bool TOferta::*, TmodoEnvio> modos[] = {
        {"one", &TOferta::EnviarUnitario, meUnitario},
        {"sync", &TOferta::EnviarLoteSincrono, meLoteSincrono},
        {"async", &TOferta::EnviarLoteAssincrono, meLoteAssincrono},
        {"test", &TOferta::TestarEnvio, meTeste}};
    TTextos nomes;
    for (const auto &[nome, oferecido, modo] : modos)
        if (modo == (geral.ModoEnvio == meAutomatico ? meUnitario : geral.ModoEnvio))
            nomes.push_back("**" + nome + "**");
        else if (geral.ServicosDisponibilizados.*oferecido)
            nomes.push_back(nome);
    if (geral.NumMinRpsEnviar > 1)
        nomes.push_back("(" + std::to_string(geral.NumMinRpsEnviar) + "+)");
    return Juntar(nomes, " ");
}

const std::pair<const char *, bool TOferta::*> Consultas[] = {
    {"S", &TOferta::ConsultarSituacao},      {"B", &TOferta::ConsultarLote},
    {"R", &TOferta::ConsultarRps},           {"N", &TOferta::ConsultarNfse},
    {"G", &TOferta::ConsultarFaixaNfse},     {"P", &TOferta::ConsultarServicoPrestado},
    {"T", &TOferta::ConsultarServicoTomado}, {"K", &TOferta::ConsultarNfseChave},
    {"L", &TOferta::ConsultarLinkNfse},      {"Q", &TOferta::ConsultarSeqRps},
    {"E", &TOferta::ConsultarEvento},        {"D", &TOferta::ConsultarDFe},
    {"M", &TOferta::ConsultarParam}};

const std::pair<const char *, bool TOferta::*> Outras[] = {{"cancel", &TOferta::CancelarNfse},
                                                           {"replace", &TOferta::SubstituirNfse},
                                                           {"event", &TOferta::EnviarEvento},
                                                           {"PDF", &TOferta::ObterDANFSE},
                                                           {"token", &TOferta::GerarToken}};

TTextos Marcados(const auto &nomes, const TOferta &oferta)
{
    TTextos marcados;
    for (const auto &[nome, campo] : nomes)
        if (oferta.*campo)
            marcados.push_back(nome);
    return marcados;
}

std::string LinhaDaLista(const TSistema &sistema, const TTextos &cidades)
{
    // The section of a system speaks of one of its services.
    const TSistema daSecao = SistemaDaSecao(sistema.Nome);
    const bool herda = daSecao == sistema;
    TCaso caso = herda ? CasoDe(sistema, {sistema.Nome}, Tabela().LerTexto(sistema.Nome, "Params"))
                       : CasoDe(sistema, {}, sistema.Nacional ? "APIPropria:" : "");
    TTextos informar;
    if (!herda || Tabela().LerTexto(sistema.Nome, "ProRecepcionar").empty())
        informar.push_back(std::ranges::any_of(cidades, TemEnderecosPorOperacao) ? "addresses" : "address");
    if (sistema.Nacional != daSecao.Nacional)
        informar.push_back(sistema.Nacional ? "`Params=APIPropria:`" : "`Params=*`");
    std::ranges::copy(Faltas(caso), std::back_inserter(informar));

    caso.Operacao = "Emitir";
    // Only production gets all credentials, but its address may stand in the code, out of reach.
    TPedidoRecebido pedido = Emitir(caso.Acrescentar("Ambiente", "producao"));
    if (pedido.Metodo == "CONNECT")
        pedido = Emitir(caso.Acrescentar("Ambiente", "homologacao"));
    TEnsaio ensaio(caso);
    const TConfigGeral &geral = ensaio.Componente.ProvedorSelecionado().ConfigGeral;

    std::string linha = "|";
    for (const std::string &celula :
         {sistema.Nome, sistema.Versao, Leiaute(ensaio.Componente.ProvedorSelecionado()), Transporte(pedido, geral),
          Exigencias(caso, geral.Autenticacao, pedido), Emissao(geral),
          Juntar(Marcados(Consultas, geral.ServicosDisponibilizados), ""),
          Juntar(Marcados(Outras, geral.ServicosDisponibilizados), " "),
          sistema.Nome == SecaoPadraoNacional ? "all" : std::to_string(cidades.size()), Juntar(informar)})
        linha += celula.empty() ? " |" : " " + celula + " |";
    return linha + "\n";
}

// A line for each set of keys that cities of the system lack, in the environments that have an address.
std::string CidadesIncompletas(const TSistema &sistema, const TTextos &cidades)
{
    const std::string params = sistema.Nacional ? "APIPropria:" : "";
    if (TCaso vazio = CasoDe(sistema, {}, params); cidades.empty() || Faltas(vazio).empty())
        return {};
    std::map<std::string, TTextos> porFalta;
    for (const std::string &cidade : cidades) {
        TNFSeX componente;
        componente.Configuracoes.Geral.SetCodigoMunicipio(std::stoi(cidade));
        const TGeralConfNFSe &geral = componente.Configuracoes.Geral;
        const bool comTeste = std::ranges::any_of(InfoMetodos(), [&](const TInfoMetodo &metodo) {
            return !componente.Provider()->ConfigWebServices.Homologacao.Endereco(metodo.Metodo).empty();
        });
        TCaso caso = CasoDe(sistema, {sistema.Nome, cidade}, ParametrosDaCidade(Tabela(), cidade, sistema.Nome));
        if (const TTextos faltas = Faltas(caso, comTeste); !faltas.empty())
            porFalta[Juntar(faltas)].push_back(geral.xMunicipio() + "/" + geral.xUF());
    }
    std::string linhas;
    for (const auto &[faltas, nomes] : porFalta)
        linhas += "| " + sistema.Nome + " " + sistema.Versao + " | " + Juntar(nomes) + " | " + faltas + " |\n";
    return linhas;
}

std::string Lista()
{
    std::string lista =
        "| System | Version | Layout | Transport | Needs | Issues | Queries | Also | Cities | A new city enters |\n"
        "|---|---|---|---|---|---|---|---|--:|---|\n";
    std::string incompletas;
    for (const auto &[sistema, cidades] : Sistemas()) {
        lista += LinhaDaLista(sistema, cidades);
        incompletas += CidadesIncompletas(sistema, cidades);
    }
    if (!incompletas.empty())
        lista += "\nThese cities are in the table without a value that their system needs; the city hall knows it.\n\n"
                 "| System | Cities | To enter |\n|---|---|---|\n" +
                 incompletas;
    return lista;
}

TEST(ListaDeSistemas, EstaEmDia)
{
    const std::string arquivo = PASTA_PROJETO "/docs/provedores.md";
    const std::string inicio = "<!-- Written by the target lista_de_sistemas -->\n", fim = "<!-- End of the list -->\n";
    const std::string pagina = LerTudo(arquivo), escrita = TextoEntre(pagina, inicio, fim);
    ASSERT_FALSE(escrita.empty()) << "the page has lost the marks around its list";

    Bancada();
    const std::string lista = "\n" + Lista() + "\n";
    if (std::getenv("NFSE_REESCREVER"))
        GravarArquivo(arquivo, Trocar(pagina, inicio + escrita, inicio + lista));
    else
        EXPECT_EQ(escrita, lista) << "write it anew: cmake --build --preset dev --target lista_de_sistemas";
}

} // namespace
