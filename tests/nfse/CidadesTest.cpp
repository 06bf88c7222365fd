// The city table that the program carries. Requests are written and caught before they leave.

#include "dfe/DFeIni.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeXProviderBase.h"
#include "nfse/providers/Provedores.h"
#include "nfse/tables/CodigosMunicipios.h"
#include "tests/apoio/provedores/Ensaio.h"
#include "tests/apoio/provedores/NotaSimples.h"
#include "tests/apoio/provedores/Operacoes.h"
#include "tests/apoio/provedores/Respostas.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <filesystem>
#include <regex>
#include <set>

using testing::Contains;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::MatchesRegex;
using testing::Not;
using testing::StartsWith;

namespace {

constexpr TTipoAmbiente Ambientes[] = {taProducao, taHomologacao};

std::string Prefixo(TTipoAmbiente ambiente) { return ambiente == taProducao ? "Pro" : "Hom"; }

// The rows of a file of the reference data, without its head. Only a last field may hold commas.
std::vector<std::vector<std::string>> Referencia(const std::string &arquivo)
{
    std::vector<std::vector<std::string>> linhas;
    for (const std::string &linha : Dividir(LerTudo(PASTA_REFERENCIA "/data/" + arquivo), '\n'))
        if (!linha.empty())
            linhas.push_back(Dividir(Aparar(linha) + ",", ','));
    linhas.erase(linhas.begin());
    return linhas;
}

bool TemReferencia() { return std::filesystem::exists(PASTA_REFERENCIA "/data"); }

// Host and path: another scheme or port is not taken for another service.
std::string Servico(const std::string &endereco)
{
    static const std::regex partes(R"(^https?://([^/:]+)(:\d+)?)");
    return Minusculas(std::regex_replace(endereco, partes, "$1"));
}

std::string Host(const std::string &endereco) { return Dividir(Servico(endereco), '/').front(); }

struct TPedido {
    std::string Endereco, Acao, Corpo; // all empty when none was written
    std::string Erros;
};

class Cidades : public testing::Test {
protected:
    Cidades()
    {
        Componente.Configuracoes.WebServices.Params.clear(); // the program's table in place of the case's
        for (const std::string &secao : Tabela.Secoes()) {
            (SoNumeros(secao) == secao ? Codigos : Sistemas).push_back(secao);
            if (Tabela.ChaveExiste(secao, "Provedor"))
                ComSistema.push_back(secao);
        }
    }

    TNFSeXProvider &Selecionar(const std::string &cidade, TTipoAmbiente ambiente)
    {
        Componente.Configuracoes.WebServices.Ambiente = ambiente;
        Geral.SetCodigoMunicipio(std::stoi(cidade));
        return Componente.ProvedorSelecionado();
    }

    std::string Sistema() const { return Geral.xProvedor() + " " + VersaoNFSeToStr(Geral.Versao()); }

    // Where the operations of a city go, after all that the provider inherits or knows by itself.
    std::set<std::string> Enderecos(const std::string &cidade, TTipoAmbiente ambiente)
    {
        const TNFSeXProvider &provedor = Selecionar(cidade, ambiente);
        std::set<std::string> enderecos;
        for (const TInfoMetodo &info : InfoMetodos())
            enderecos.insert(provedor.GetWebServiceURL(info.Metodo));
        enderecos.erase("");
        return enderecos;
    }

    // Whether the city or its system names one; an operation that the national service serves does not count.
    bool TemEnderecoDeTeste(const std::string &cidade) const
    {
        return std::ranges::any_of(InfoMetodos(), [&](const TInfoMetodo &info) {
            const std::string chave = "Hom" + std::string(info.Chave);
            return Tabela.ChaveExiste(cidade, chave) || Tabela.ChaveExiste(Tabela.LerTexto(cidade, "Provedor"), chave);
        });
    }

    void IncluirNota()
    {
        TNFSe &nota = Componente.NotasFiscais.New().NFSe;
        PreencherNotaSimples(nota);
        nota.IdentificacaoRps.Numero = std::to_string(Componente.NotasFiscais.Count());
        nota.NaturezaOperacao = no51; // some cities have codes of their own, from 50 on
        TItemServicoCollectionItem &item = nota.Servico.ItemServico.New();
        item.Descricao = "Telhado";
        item.Quantidade = 1;
        item.ValorUnitario = item.ValorTotal = nota.Servico.Valores.ValorServicos;
        // The invoice says the opposite: only the configuration may decide what is a test.
        nota.Producao = Componente.Configuracoes.WebServices.Ambiente == taProducao ? snNao : snSim;
    }

    // The request of an operation in the selected city. tpAmb is that of an event; 0: the configured one.
    TPedido Pedir(std::string_view operacao, int tpAmb = 0)
    {
        TNFSeXProvider &provedor = Componente.ProvedorSelecionado();
        provedor.ConfigSchemas.Validar = false; // the plain invoice is not made for every layout
        Componente.WebService.GerarToken.Token = "token-da-empresa";
        Componente.NotasFiscais.Clear();
        do
            IncluirNota();
        while (operacao != "EmitirUnitario" && operacao != "Substituir" &&
               Componente.NotasFiscais.Count() < provedor.ConfigGeral.NumMinRpsEnviar);

        TCaso caso;
        caso.Operacao = operacao;
        TEntradas entradas(caso.Acrescentar("Com", "CodServ=0702").Acrescentar("Com", "NumeroNFSeSubst=78"));
        entradas.Evento.tpAmb = tpAmb ? tpAmb : Componente.Configuracoes.WebServices.AmbienteCodigo();

        TPedido pedido;
        Componente.AoTransmitir = [&](const std::string &acao, const std::string &corpo) -> std::string {
            if (corpo.find("autenticarContribuinte") != std::string::npos) // the login of EL
                return EnvelopeSoap("<r><return>sessao-aberta</return></r>");
            if (pedido.Corpo.empty()) {
                pedido.Acao = acao;
                pedido.Corpo = corpo;
            }
            throw std::runtime_error("not sent");
        };
        try {
            const TNFSeWebserviceResponse &resposta = OperacaoChamada(operacao).Executar(Componente, entradas);
            if (!pedido.Corpo.empty())
                pedido.Endereco = resposta.ReqUrl;
            for (const TNFSeEventoCollectionItem &erro : resposta.Erros)
                pedido.Erros += erro.Descricao + "\n";
        } catch (const std::exception &e) {
            pedido.Erros = e.what();
        }
        return pedido;
    }

    const TIni &Tabela = CidadesEServicos();
    std::vector<std::string> Codigos, ComSistema, Sistemas;

private:
    static TCaso Empresa()
    {
        TCaso caso;
        caso.Sistema = SecaoPadraoNacional;
        for (const char *campo :
             {"WSUser=12345678909", "WSSenha=senha-da-empresa", "WSFraseSecr=frase-da-empresa",
              "WSChaveAcesso=chave-de-acesso", "WSChaveAutoriz=chave-de-autorizacao", "CNPJPrefeitura=46395000000139"})
            caso.Acrescentar("Emitente", campo);
        return caso;
    }

    TEnsaio FEnsaio{Empresa()};

protected:
    TNFSeX &Componente = FEnsaio.Componente;
    TGeralConfNFSe &Geral = Componente.Configuracoes.Geral;
};

} // namespace

// ---------------------------------------------------------------- the file

TEST_F(Cidades, EstaoTodasUmaVez)
{
    std::set<std::string> vistas;
    for (const std::string &linha : Dividir(LerTudo(PASTA_PROJETO "/data/NFSeXServicos.ini"), '\n')) {
        if (linha.starts_with('[')) {
            EXPECT_TRUE(vistas.insert(linha).second) << linha << " is there twice";
        }
    }
    for (const std::string &codigo : Codigos) {
        EXPECT_THAT(CodIBGEToCodTOM(std::stoi(codigo)), Not(IsEmpty())) << codigo;
        EXPECT_THAT(Tabela.LerTexto(codigo, "Nome"), Not(IsEmpty())) << codigo;
        EXPECT_THAT(Tabela.LerTexto(codigo, "UF"), MatchesRegex("[A-Z][A-Z]")) << codigo;
    }
    EXPECT_EQ(Codigos.size(), 5571u);
}

TEST_F(Cidades, NomeiamProvedoresEVersoesQueExistem)
{
    bool ok = false;
    for (const std::string &provedor : Sistemas) {
        StrToProvedor(ok, provedor);
        EXPECT_TRUE(ok) << provedor;
    }
    for (const std::string &secao : Tabela.Secoes()) {
        if (Tabela.ChaveExiste(secao, "Versao")) {
            StrToVersaoNFSe(ok, Tabela.LerTexto(secao, "Versao"));
            EXPECT_TRUE(ok) << secao;
        }
        // Exactly as written: the name is also a folder of schemas.
        const std::string provedor = Tabela.LerTexto(secao, "Provedor");
        if (!provedor.empty()) {
            EXPECT_EQ(std::count(Sistemas.begin(), Sistemas.end(), provedor), 1) << secao << ' ' << provedor;
        }
    }
}

TEST_F(Cidades, TemEnderecosQueServem)
{
    // A misspelt key would silently send the operation to another address.
    const std::regex chave(
        "Nome|UF|Provedor|Versao|Params|"
        "(Pro|Hom)(Recepcionar|RecepcionarSincrono|GerarNFSe|TesteEnvio|Consultar(Situacao|Lote|NFSeRps|"
        "NFSe|NFSePorChave|NFSePorFaixa|NFSeServicoPrestado|NFSeServicoTomado|LinkNFSe|Evento|DFe|Param|"
        "SeqRps)|CancelarNFSe|SubstituirNFSe|GerarToken|EnviarEvento|ObterDANFSE|AbrirSessao|"
        "FecharSessao|LinkURL|NameSpace|XMLNameSpace|SoapAction)");
    const std::regex endereco(R"(https?://[\w-]+(\.[\w-]+)+(:\d+)?(/[!-~]*)?)");
    const std::regex doProprioComputador(R"(//(localhost|127\.|10\.|192\.168\.|169\.254\.|172\.(1[6-9]|2\d|3[01])\.))");
    const std::regex deTeste("hom|hml|test|demo|trein|simula|piloto|producaorestrita", std::regex::icase);

    for (const std::string &secao : Tabela.Secoes()) {
        for (const auto &[nome, valor] : Tabela.Chaves(secao)) {
            SCOPED_TRACE(testing::Message() << secao << ' ' << nome << '=' << valor);
            const std::string texto(valor), nomeDaChave(nome);
            EXPECT_TRUE(std::regex_match(nomeDaChave, chave));
            if (texto.empty() || !(nome.starts_with("Pro") || nome.starts_with("Hom")) || nome == "Provedor" ||
                nome.ends_with("NameSpace") || nome.ends_with("SoapAction"))
                continue;
            EXPECT_TRUE(std::regex_match(texto, endereco));
            EXPECT_FALSE(std::regex_search(texto, doProprioComputador));
            if (nome.starts_with("Pro")) {
                EXPECT_FALSE(std::regex_search(texto, deTeste)) << "an invoice would only seem to be issued";
            }
        }
    }
}

// ---------------------------------------------------------------- the requests

TEST_F(Cidades, TodoSistemaTemClasseESecao)
{
    std::size_t sistemas = 0;
    for (std::string nome; !(nome = ProvedorToStr(static_cast<TnfseProvedor>(sistemas + 1))).empty(); ++sistemas) {
        // The section's own version and parameters must do for a city that gives none.
        Componente.Configuracoes.WebServices.Params = "[3550308]\nProvedor=" + nome +
                                                      "\nVersao=" + Tabela.LerTexto(nome, "Versao", "?") +
                                                      "\nParams=" + Tabela.LerTexto(nome, "Params");
        EXPECT_NO_THROW(Selecionar("3550308", taProducao)) << nome;
    }
    EXPECT_EQ(Sistemas.size(), sistemas);
}

TEST_F(Cidades, EscrevemAEmissaoOuDizemOQueFalta)
{
    // What is not published: for no city of these systems, and for Aimorés.
    const std::map<std::string, std::string> faltas{{"Equiplano", "parâmetro CodigoCidade"},
                                                    {"Governa", "parâmetro VersaoArquivo"},
                                                    {"fintelISS", "XMLNameSpace"},
                                                    {"3101102", "XMLNameSpace"}};
    // Their services take an empty SOAPAction.
    const std::set<std::string> semAcao{"DBSeller", "Desenvolve",    "DSF",
                                        "EL",       "EloTech",       "Ginfes",
                                        "Infisc",   "ISSCampinas",   "ISSDigital",
                                        "ISSDSF",   "ISSFortaleza",  "ISSNatal",
                                        "Libre",    "MetropolisWeb", "ModernizacaoPublica",
                                        "Publica",  "Sigep",         "SilTecnologia",
                                        "SmarAPD",  "SpeedGov",      "SystemPro"};
    const std::regex semNamespace(R"(xmlns:\w+=(""|&quot;&quot;)|\{(ns|acao)\})");

    for (const std::string &cidade : ComSistema)
        for (const TTipoAmbiente ambiente : Ambientes) {
            SCOPED_TRACE(cidade + " " + Prefixo(ambiente) + " " + Tabela.LerTexto(cidade, "Provedor"));
            const TNFSeXProvider &provedor = Selecionar(cidade, ambiente);
            const bool temTeste = !provedor.GetWebServiceURL(tmTeste).empty();
            const bool soTeste = temTeste && provedor.GetWebServiceURL(tmRecepcionar).empty();
            const TPedido pedido = Pedir(soTeste ? "TestarEnvio" : "Emitir");

            if (const auto falta = faltas.find(faltas.contains(cidade) ? cidade : Geral.xProvedor());
                falta != faltas.end()) {
                EXPECT_THAT(pedido.Corpo, IsEmpty());
                EXPECT_THAT(pedido.Erros, HasSubstr(falta->second + " da cidade " + cidade));
            } else if (ambiente == taHomologacao && !TemEnderecoDeTeste(cidade)) {
                EXPECT_THAT(pedido.Corpo, IsEmpty());
            } else {
                EXPECT_THAT(pedido.Endereco, StartsWith("http")) << pedido.Erros;
                EXPECT_FALSE(std::regex_search(pedido.Corpo, semNamespace)) << pedido.Corpo;
                EXPECT_THAT(pedido.Acao, Not(testing::ContainsRegex("^[#/]|[{]")));
                if (pedido.Acao.empty() && pedido.Corpo.find(":Envelope") != std::string::npos) {
                    EXPECT_THAT(semAcao, Contains(Geral.xProvedor()));
                }
            }
        }
}

TEST_F(Cidades, RecebemEmPorCentoAAliquotaQueAsOutrasRecebemComoFracao)
{
    for (const char *cidade : {"2408003"}) {
        Selecionar(cidade, taProducao);
        EXPECT_THAT(Pedir("Emitir").Corpo, testing::ContainsRegex("Aliquota(>|&gt;)5[.]0000")) << cidade;
    }
}

TEST_F(Cidades, ComEnderecosPorOperacaoNaoMandamOutraAoDoLote)
{
    for (const std::string &cidade : ComSistema)
        for (const TTipoAmbiente ambiente : Ambientes) {
            const std::string doLote = Tabela.LerTexto(cidade, Prefixo(ambiente) + "Recepcionar");
            const bool porOperacao =
                Tabela.ChaveExiste(cidade, "ProConsultarNFSeRps") || Tabela.ChaveExiste(cidade, "ProCancelarNFSe");
            if (!porOperacao || doLote.empty())
                continue;
            const TNFSeXServicosDispobilizados &ofertas =
                Selecionar(cidade, ambiente).ConfigGeral.ServicosDisponibilizados;
            for (const TOperacaoDeTeste &operacao : Operacoes()) {
                const std::string chave = Prefixo(ambiente) + std::string(InfoMetodo(operacao.Metodo).Chave);
                if (operacao.Oferta && ofertas.*operacao.Oferta && !Tabela.ChaveExiste(cidade, chave)) {
                    EXPECT_THAT(Pedir(operacao.Nome).Endereco, Not(StartsWith(doLote)))
                        << cidade << " " << Sistema() << " lacks " << chave;
                }
            }
        }
}

TEST_F(Cidades, SoLevamUmTesteAProducaoSeOPedidoDizQueETeste)
{
    // What tells the service that a request is a test.
    const std::map<std::string, std::string> marcas{
        {"Betha 1.01", "tpAmb>2<"},
        {"DataSmart 2.02", "<Prefeitura>BANCO_DEMONSTRACAO<"},
        {"eGoverneISS 1.00", "Homologacao>true<"},
        {"EloTech 2.03", "Homologa>true<"},
        {"IPM 1.01", "<nfse_teste>1<"},
        {"IPM 2.04", "<EnvioTeste>1<"},
        {"ISSDigital 2.00", "&lt;Producao&gt;2&lt;"},
        {"ISSDSF 1.00", "testeEnviar"},
        {"ISSSaoPaulo 2.00", "TesteEnvioLoteRPS"},
    };

    std::set<std::string> deProducao;
    for (const std::string &cidade : ComSistema)
        for (const std::string &endereco : Enderecos(cidade, taProducao))
            deProducao.insert(Servico(endereco));
    const auto ehDeProducao = [&](const std::string &endereco) { return deProducao.contains(Servico(endereco)); };

    std::set<std::string> vistos;
    for (const std::string &cidade : ComSistema) {
        std::set<std::string> comuns = Enderecos(cidade, taHomologacao);
        std::erase_if(comuns, std::not_fn(ehDeProducao));
        if (comuns.empty())
            continue;
        SCOPED_TRACE(cidade + " " + Sistema());
        const auto marca = marcas.find(Sistema());
        ASSERT_NE(marca, marcas.end()) << "a test would reach " << *comuns.begin();

        // Also what the system does not announce: a caller can still ask for it.
        for (const TOperacaoDeTeste &operacao : Operacoes()) {
            SCOPED_TRACE(operacao.Nome);
            const TNFSeXProvider &provedor = Selecionar(cidade, taHomologacao);
            const TPedido teste = Pedir(operacao.Nome);
            if (operacao.Oferta && provedor.ConfigGeral.ServicosDisponibilizados.*operacao.Oferta &&
                comuns.contains(provedor.GetWebServiceURL(operacao.Metodo))) {
                EXPECT_THAT(teste.Corpo, Not(IsEmpty())) << "no request to judge: " << teste.Erros;
            }
            if (std::ranges::none_of(comuns, [&](const std::string &e) { return teste.Endereco.starts_with(e); }))
                continue;
            vistos.insert(marca->first);
            EXPECT_THAT(teste.Corpo, HasSubstr(marca->second));
            // A mark in the new RPS says nothing about the cancellation beside it.
            if (operacao.Metodo == tmSubstituirNFSe) {
                EXPECT_THAT(
                    Trocar(teste.Corpo,
                           TextoEntre(teste.Corpo, "InfDeclaracaoPrestacaoServico ", "/InfDeclaracaoPrestacaoServico"),
                           ""),
                    HasSubstr(marca->second));
            }
            Selecionar(cidade, taProducao);
            const TPedido real = Pedir(operacao.Metodo == tmTeste ? "Emitir" : operacao.Nome);
            EXPECT_THAT(real.Corpo, Not(IsEmpty())) << real.Erros;
            EXPECT_THAT(real.Corpo, Not(HasSubstr(marca->second)));
        }
    }
    EXPECT_EQ(vistos.size(), marcas.size());
}

TEST_F(Cidades, NaoMandamEventoDoOutroAmbienteAoEnderecoComum)
{
    for (const TTipoAmbiente ambiente : Ambientes) {
        Selecionar("3101607", ambiente); // Alfenas, served by Betha
        const TPedido pedido = Pedir("EnviarEvento", ambiente == taProducao ? 2 : 1);
        EXPECT_THAT(pedido.Corpo, IsEmpty());
        EXPECT_THAT(pedido.Erros, HasSubstr("tpAmb"));
    }
}

TEST_F(Cidades, DeGovDigitalRecebemAAliquotaEmPorcento)
{
    Selecionar("3102605", taHomologacao); // Andradas
    EXPECT_THAT(Pedir("EmitirUnitario").Corpo, HasSubstr("Aliquota&gt;5.0000&lt;"));
}

// ---------------------------------------------------------------- the reference data

TEST_F(Cidades, TemOsNomesOficiais)
{
    if (!TemReferencia())
        GTEST_SKIP() << "no reference data in " PASTA_REFERENCIA;
    for (const std::vector<std::string> &linha : Referencia("municipios.csv")) {
        const std::string &ibge = linha[0], &tom = linha[1], &uf = linha[2], &nome = linha[3];
        EXPECT_EQ(Tabela.LerTexto(ibge, "Nome"), nome);
        EXPECT_EQ(Tabela.LerTexto(ibge, "UF"), uf);
        EXPECT_EQ(CodTOMToCodIBGE(tom), ibge);
    }
}

TEST_F(Cidades, TemOsSistemasPublicados)
{
    if (!TemReferencia())
        GTEST_SKIP() << "no reference data in " PASTA_REFERENCIA;
    std::vector<std::string> publicadas;
    for (const std::vector<std::string> &linha : Referencia("cidades_por_sistema.csv")) {
        const std::string &cidade = linha[0], &params = linha[5], &servico = linha[6];
        if (linha[7] != "sim")
            continue;
        SCOPED_TRACE(cidade);
        publicadas.push_back(cidade);
        Selecionar(cidade, taProducao);
        // The schema of Manaus has no namespace, and only 1.01 writes none.
        EXPECT_EQ(Sistema(), linha[3] + " " + (cidade == "1302603" ? "1.01" : linha[4]));
        EXPECT_EQ(TNFSeXProviderManager::LinhaDaCidade(Geral)->APIPropria.value_or(false),
                  servico.ends_with("_NACIONAL"));
        EXPECT_EQ(Tabela.LerTexto(cidade, "Params"), params);
        for (const std::string &chave : Dividir(linha[9], ' ')) {
            const std::size_t igual = chave.find('=');
            if (igual != std::string::npos) {
                EXPECT_EQ(Tabela.LerTexto(cidade, chave.substr(0, igual)), chave.substr(igual + 1));
            }
        }
    }
    EXPECT_THAT(ComSistema, testing::UnorderedElementsAreArray(publicadas));
}

TEST_F(Cidades, MandamCadaOperacaoAoEnderecoPublicado)
{
    if (!TemReferencia())
        GTEST_SKIP() << "no reference data in " PASTA_REFERENCIA;
    // The operation that a published name stands for; before it the systems that mean another, or none of ours.
    const std::map<std::string, std::string> operacoes{
        {"Agili RecepcionarLoteRps", "EmitirAssincrono"},
        {"Agili GerarNfse", "EmitirUnitario"},
        {"Agili ConsultarNfse", "PorFaixa"},
        {"Giap ConsultarNfse", "PorRps"},
        {"HM2 ConsultarNfse", "Prestados"},
        {"SmarAPD ConsultarNfse", "Lote"},
        {"SmarAPD ConsultarSituacaoLoteRps", ""},
        {"Tecnos ConsultarNfse", "Prestados"},
        {"Tecnos ConsultarSituacaoLoteRps", "PorFaixa"},
        {"Tecnos ConsultaSequenciaLoteNotaRPS", ""},
        {"RecepcionarLoteRps", "Emitir"},
        {"GerarNfse", "Emitir"},
        {"ConsultarSituacaoLoteRps", "Situacao"},
        {"ConsultarLoteRps", "Lote"},
        {"ConsultarNfsePorRps", "PorRps"},
        {"ConsultarNfse", "PorNumero"},
        {"ConsultarURLNfse", "Link"},
        {"CancelarNfse", "Cancelar"},
        {"SubstituirNfse", "Substituir"},
    };
    const std::pair<const char *, const char *> correcoes[] = {
        {"atende.net/pg=", "atende.net/?pg="},         // a misprint
        {"wsnfeconsulta.php", "wsnfeconsultaxml.php"}, // the query that answers with the invoice
    };
    // Their test addresses look like production's: on its host in Professor Jamil, under its name in Cáceres.
    const std::set<std::string> semTeste{"5218391", "5102504"};

    std::set<std::string> servicos;
    for (const std::vector<std::string> &linha : Referencia("cidades_por_sistema.csv"))
        if (linha[7] == "sim")
            servicos.insert(linha[0] + linha[6]);

    std::map<std::pair<std::string, TTipoAmbiente>, std::set<std::string>> hosts;
    for (const std::vector<std::string> &linha : Referencia("enderecos_municipais.csv")) {
        const std::string &cidade = linha[0], &nome = linha[3];
        const TTipoAmbiente ambiente = linha[2] == "Pro" ? taProducao : taHomologacao;
        if (!servicos.contains(cidade + linha[1]) || (ambiente == taHomologacao && semTeste.contains(cidade)))
            continue;
        std::string endereco = linha[4];
        for (const auto &[errado, certo] : correcoes)
            endereco = Trocar(endereco, errado, certo);
        SCOPED_TRACE(cidade + " " + linha[2] + " " + nome);
        hosts[{cidade, ambiente}].insert(Host(endereco));

        const bool comum = ambiente == taHomologacao && Enderecos(cidade, taProducao).contains(endereco);
        const std::set<std::string> enderecos = Enderecos(cidade, ambiente);
        if (nome != "*") {
            const std::string doSistema = Geral.xProvedor() + " " + nome;
            if (const std::string &operacao = operacoes.at(operacoes.contains(doSistema) ? doSistema : nome);
                !operacao.empty()) {
                const TPedido pedido = Pedir(operacao);
                EXPECT_THAT(pedido.Endereco, StartsWith(endereco)) << Sistema() << " " << pedido.Erros;
            }
        } else if (!comum) {
            EXPECT_THAT(enderecos, Contains(endereco));
        }
    }

    // No other host comes in by way of a system's section, but the national service's of that environment.
    for (const std::string &cidade : ComSistema)
        for (const TTipoAmbiente ambiente : Ambientes) {
            std::set<std::string> &conhecidos = hosts[{cidade, ambiente}];
            for (const char *chave : {"Recepcionar", "ObterDANFSE"})
                conhecidos.insert(Host(Tabela.LerTexto(SecaoPadraoNacional, Prefixo(ambiente) + chave)));
            for (const std::string &endereco : Enderecos(cidade, ambiente))
                EXPECT_THAT(conhecidos, Contains(Host(endereco))) << cidade << " " << Prefixo(ambiente);
        }
}
