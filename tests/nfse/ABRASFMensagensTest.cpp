// Messages and answers of ABRASF 1.00 and 2.0x: valid, signed, read, and a whole batch against a real server.

#include "nfse/core/NFSeXDANFSeClass.h"
#include "tests/apoio/Apoio.h"
#include "tests/nfse/ABRASFApoio.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>
#include <functional>

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

namespace {

std::string Envelope(const std::string &documento)
{
    return "<s:Envelope xmlns:s=\"http://schemas.xmlsoap.org/soap/envelope/\"><s:Body><r><outputXML>" +
           EmbutirComoTexto(documento) + "</outputXML></r></s:Body></s:Envelope>";
}

std::vector<std::string> Codigos(const TNFSeEventoCollection &mensagens)
{
    std::vector<std::string> codigos;
    for (const TNFSeEventoCollectionItem &m : mensagens)
        codigos.push_back(m.Codigo);
    return codigos;
}

using TResposta = const TNFSeWebserviceResponse &;

// An issued invoice of an answer.
struct TNota {
    std::string Numero, Rps = {}, Extra = {};
};
std::string CompNfse(const std::string &versao, const TNota &n)
{
    const std::string rps =
        n.Rps.empty() ? "" : "<IdentificacaoRps><Numero>" + n.Rps + "</Numero><Serie>A1</Serie></IdentificacaoRps>";
    const std::string cabeca = "<Numero>" + n.Numero + "</Numero><CodigoVerificacao>V" + n.Numero +
                               "</CodigoVerificacao><DataEmissao>2026-11-05T15:00:00</DataEmissao>";
    const std::string inf = versao == "1.00"
                                ? cabeca + rps
                                : cabeca + "<DeclaracaoPrestacaoServico><InfDeclaracaoPrestacaoServico><Rps>" + rps +
                                      "</Rps></InfDeclaracaoPrestacaoServico></DeclaracaoPrestacaoServico>";
    return "<CompNfse><Nfse><InfNfse Id=\"N" + n.Numero + "\">" + inf + "</InfNfse></Nfse>" + n.Extra + "</CompNfse>";
}

class ABRASFMensagens : public testing::Test {
protected:
    ABRASFMensagens()
    {
        Pasta.Gravar("pfx/1A2B3C4D.pfx", Certificado.PFX(""));
        TConfiguracoesNFSe &c = Componente.Configuracoes;
        c.Certificados.PastaCertificados = Pasta.Caminho() + "/pfx";
        c.Certificados.NumeroSerie = "1a2b3c4d";
        c.Arquivos.Salvar = true;
        c.Arquivos.PathSalvar = Pasta.Caminho() + "/salvos";
        c.Arquivos.PathGer = Pasta.Caminho() + "/logs";
        Componente.AoTransmitir = [this](const std::string &, const std::string &) {
            ++Envios;
            return Envelope(Resposta);
        };
    }

    void Usar(const std::string &versao, const abrasf::TCidade &cidade = {})
    {
        abrasf::Usar(Componente, versao, cidade);
        Notas({"12"});
    }
    void Notas(const std::vector<std::string> &numeros)
    {
        Componente.NotasFiscais.Clear();
        for (const std::string &numero : numeros)
            abrasf::Preencher(Componente.NotasFiscais.New().NFSe, numero);
    }

    // How many signatures the message holds; each is accepted by another program.
    int Assinaturas(const std::string &mensagem) const
    {
        const std::string arquivo = Pasta.Gravar("mensagem.xml", mensagem);
        const std::string autoridade = Pasta.Gravar("ac.pem", Certificado.Certificado());
        int quantas = 0;
        for (std::size_t i = mensagem.find("<Signature "); i != std::string::npos;
             i = mensagem.find("<Signature ", i + 1)) {
            std::vector<std::string> comando{
                "xmlsec1",  "--verify",     "--trusted-pem",
                autoridade, "--node-xpath", "(//*[local-name()='Signature'])[" + std::to_string(++quantas) + "]"};
            for (const char *nome : {"InfRps", "InfDeclaracaoPrestacaoServico", "LoteRps", "InfPedidoCancelamento"})
                comando.insert(comando.end(), {"--id-attr:Id", nome});
            comando.push_back(arquivo);
            const TSaidaPrograma saida = Rodar(comando);
            EXPECT_THAT(saida.Texto, HasSubstr("OK")) << mensagem;
            EXPECT_EQ(saida.Codigo, 0);
        }
        return quantas;
    }

    TPastaTemporaria Pasta;
    TCertificadoTeste Certificado{{.Nome = "EMPRESA TESTE", .Autoridade = true}};
    TNFSeX Componente;
    std::string Resposta = "<Resposta/>";
    int Envios = 0;
};

TEST_F(ABRASFMensagens, SaoValidasEAssinadas)
{
    TInfCancelamento cancelamento;
    cancelamento.NumeroNFSe = "345";
    cancelamento.CodCancelamento = "2";
    const auto consulta = [](TtpConsulta tipo, const char *inicial, const char *ultimo) {
        TInfConsultaNFSe c;
        c.tpConsulta = tipo;
        c.NumeroIniNFSe = inicial;
        c.NumeroFinNFSe = ultimo;
        if (tipo == tcServicoPrestado || tipo == tcServicoTomado || tipo == tcPorPeriodo) {
            c.DataInicial = TDataHora::De(2026, 11, 1);
            c.DataFinal = TDataHora::De(2026, 11, 30);
            c.CNPJTomador = "11.222.333/0001-81";
            c.IMTomador = "998877";
        }
        return c;
    };
    using R = TWebServiceRespostas;
    const struct {
        const char *Nome;
        std::function<void(TNFSeX &)> Pedir;
        std::function<TResposta(const R &)> Onde;
        int Assinaturas1, Assinaturas2; // in 1.00, where -1 says that it has no such message, and in 2.0x
    } mensagens[] = {
        {"lote", [](TNFSeX &c) { c.Emitir("5", meLoteAssincrono); }, [](const R &r) -> TResposta { return r.Emite; }, 3,
         3},
        {"lote síncrono", [](TNFSeX &c) { c.Emitir("5", meLoteSincrono); },
         [](const R &r) -> TResposta { return r.Emite; }, -1, 3},
        {"teste", [](TNFSeX &c) { c.Emitir("5", meTeste); }, [](const R &r) -> TResposta { return r.Emite; }, -1, 3},
        {"uma nota",
         [](TNFSeX &c) {
             c.NotasFiscais.Clear();
             abrasf::Preencher(c.NotasFiscais.New().NFSe);
             c.Emitir("5", meUnitario);
         },
         [](const R &r) -> TResposta { return r.Emite; }, -1, 1},
        {"situação", [](TNFSeX &c) { c.ConsultarSituacao("P-1"); },
         [](const R &r) -> TResposta { return r.ConsultaSituacao; }, 0, -1},
        {"consulta de lote", [](TNFSeX &c) { c.ConsultarLoteRps("P-1"); },
         [](const R &r) -> TResposta { return r.ConsultaLoteRps; }, 0, 0},
        {"por RPS", [](TNFSeX &c) { c.ConsultarNFSePorRps("12", "A1", "", "", "", "1"); },
         [](const R &r) -> TResposta { return r.ConsultaNFSeporRps; }, 0, 0},
        {"por número", [&](TNFSeX &c) { c.ConsultarNFSe(consulta(tcPorNumero, "345", "")); },
         [](const R &r) -> TResposta { return r.ConsultaNFSe; }, 0, 0},
        {"por faixa", [&](TNFSeX &c) { c.ConsultarNFSe(consulta(tcPorFaixa, "345", "350")); },
         [](const R &r) -> TResposta { return r.ConsultaNFSe; }, -1, 0},
        {"por período", [&](TNFSeX &c) { c.ConsultarNFSe(consulta(tcPorPeriodo, "345", "350")); },
         [](const R &r) -> TResposta { return r.ConsultaNFSe; }, 0, 0},
        {"serviços prestados", [&](TNFSeX &c) { c.ConsultarNFSe(consulta(tcServicoPrestado, "", "")); },
         [](const R &r) -> TResposta { return r.ConsultaNFSe; }, -1, 0},
        {"serviços tomados", [&](TNFSeX &c) { c.ConsultarNFSe(consulta(tcServicoTomado, "", "")); },
         [](const R &r) -> TResposta { return r.ConsultaNFSe; }, -1, 0},
        {"cancelamento", [&](TNFSeX &c) { c.CancelarNFSe(cancelamento); },
         [](const R &r) -> TResposta { return r.CancelaNFSe; }, 1, 1},
        {"substituição",
         [&](TNFSeX &c) {
             c.NotasFiscais.Clear();
             abrasf::Preencher(c.NotasFiscais.New().NFSe);
             c.SubstituirNFSe(cancelamento);
         },
         [](const R &r) -> TResposta { return r.SubstituiNFSe; }, -1, 2},
    };
    const struct {
        const char *Versao, *Pasta, *Schema;
    } versoes[] = {
        {"1.00", "municipais/NATALENSE", "nfse.xsd"},
        {"2.01", "abrasf/2.01", "nfse_v2_01.xsd"},
        {"2.02", "abrasf/2.02", "nfse_v2_02.xsd"},
        {"2.04", "abrasf/2.04", "nfse_v2-04.xsd"},
    };
    const bool comSchemas = std::filesystem::exists(PASTA_REFERENCIA "/schemas/abrasf");
    for (const auto &v : versoes) {
        Componente.Configuracoes.Geral.MontarPathSchema = false;
        Componente.Configuracoes.Arquivos.PathSchemas = std::string(PASTA_REFERENCIA "/schemas/") + v.Pasta;
        Usar(v.Versao, {.Assinar = true, .Schema = comSchemas ? v.Schema : ""});
        for (const auto &m : mensagens) {
            const int esperadas = std::string_view(v.Versao) == "1.00" ? m.Assinaturas1 : m.Assinaturas2;
            if (esperadas < 0)
                continue;
            SCOPED_TRACE(std::string(v.Versao) + ", " + m.Nome);
            Notas({"12", "13"});
            if (std::string_view(v.Versao) != "1.00") { // its schema knows no country
                TDadosTomador &tomador = Componente.NotasFiscais.Items(1).NFSe.Tomador;
                tomador.IdentificacaoTomador = {};
                tomador.IdentificacaoTomador.Nif = "NIF-77";
                tomador.Endereco.CodigoMunicipio = "9999999";
                tomador.Endereco.UF = "EX";
                tomador.Endereco.CodigoPais = 2496;
            }
            Envios = 0;
            m.Pedir(Componente);
            const TNFSeWebserviceResponse &r = m.Onde(Componente.WebService);
            EXPECT_EQ(Envios, 1);
            EXPECT_THAT(Codigos(r.Alertas), IsEmpty()) << r.Alertas.Items[0].Descricao;
            if (Envios == 0)
                ADD_FAILURE() << r.Erros.Items[0].Descricao << "\n" << r.ArquivoEnvio;
            else
                EXPECT_EQ(Assinaturas(r.ArquivoEnvio), esperadas);
            std::string queixa;
            if (comSchemas) {
                EXPECT_TRUE(Componente.SSL.Validar(
                    r.ArquivoEnvio, Componente.Configuracoes.Arquivos.PathSchemas + "/" + v.Schema, queixa))
                    << queixa;
            }
        }
    }
    if (!comSchemas)
        GTEST_SKIP() << "published schemas not found in " PASTA_REFERENCIA ": messages were not validated";
}

TEST_F(ABRASFMensagens, QuebraEmReferenciasChegaComoFoiAssinada)
{
    std::string recebida;
    Componente.AoTransmitir = [&](const std::string &, const std::string &envelope) {
        TXmlDocument mensagem;
        mensagem.LoadFromXml(ConteudoDoElemento(envelope, "nfseDadosMsg", true));
        recebida = mensagem.Root().Content();
        return Envelope(Resposta);
    };
    for (const auto &[marca, escrita] : {std::pair{"&#xD;&#xA;", "&#xD;&#xA;"},
                                         {"&#xd;", "&#xd;"},
                                         {"&lt;br&gt;", "&lt;br&gt;"},
                                         {"&lt;br&gt", "&lt;br&amp;gt"}}) {
        SCOPED_TRACE(marca);
        Usar("2.02", {.Assinar = true});
        Componente.ProvedorSelecionado().ConfigGeral.QuebradeLinha = marca;
        Componente.NotasFiscais.Items(0).NFSe.Servico.Discriminacao = "um|dois";
        Componente.Emitir("5", meLoteAssincrono);
        EXPECT_THAT(recebida, HasSubstr(std::string(">um") + escrita + "dois<"));
        EXPECT_EQ(Assinaturas(recebida), 2);

        Componente.NotasFiscais.LoadFromString(Componente.NotasFiscais.Items(0).XmlRps);
        EXPECT_EQ(Componente.NotasFiscais.Items(1).NFSe.Servico.Discriminacao, "um\r\ndois");
    }
}

// Prefixes, namespaces and identifiers follow the city's settings alone.
TEST_F(ABRASFMensagens, TomamAFormaDaCidade)
{
    const std::string ns1 = NS_ABRASF_V1_XSD, ns2 = NS_ABRASF_XSD;
    const struct {
        const char *Nome, *Versao;
        abrasf::TCidade Cidade;
        TmodoEnvio Modo;
        std::string Inicio;
    } casos[] = {
        {"2.02",
         "2.02",
         {},
         meLoteAssincrono,
         "<EnviarLoteRpsEnvio xmlns=\"" + ns2 +
             "\"><LoteRps Id=\"Lote_5\" versao=\"2.00\"><NumeroLote>5</NumeroLote>"
             "<CpfCnpj><Cnpj>12345678000195</Cnpj></CpfCnpj>"},
        {"prefixo na mensagem",
         "2.02",
         {.Prefixo = "e"},
         meLoteSincrono,
         "<e:EnviarLoteRpsSincronoEnvio xmlns:e=\"" + ns2 + "\"><e:LoteRps Id=\"Lote_5\" versao=\"2.00\"><NumeroLote>"},
        {"prefixo nos tipos",
         "2.02",
         {.PrefixoTS = "t"},
         meLoteAssincrono,
         "<EnviarLoteRpsEnvio xmlns=\"" + ns2 +
             "\"><LoteRps Id=\"Lote_5\" versao=\"2.00\"><t:NumeroLote>5</t:NumeroLote>"
             "<t:CpfCnpj><t:Cnpj>"},
        {"sem identificador",
         "1.00",
         {.SemId = true},
         meLoteAssincrono,
         "<EnviarLoteRpsEnvio xmlns=\"" + ns1 + "\"><LoteRps><NumeroLote>5</NumeroLote><Cnpj>12345678000195</Cnpj>"},
        {"uma nota em 1.00",
         "1.00",
         {.Direta = true},
         meUnitario,
         "<GerarNfseEnvio xmlns=\"" + ns1 + "\"><Rps><InfRps Id=\"Rps_12A1\">"},
        {"lote direto em 1.00",
         "1.00",
         {.Direta = true},
         meLoteSincrono,
         "<EnviarLoteRpsSincronoEnvio xmlns=\"" + ns1 + "\"><LoteRps Id=\"Lote_5\"><NumeroLote>5</NumeroLote>"},
    };
    for (const auto &c : casos) {
        SCOPED_TRACE(c.Nome);
        Usar(c.Versao, c.Cidade);
        Resposta =
            "<GerarNfseResposta><ListaNfse>" + CompNfse(c.Versao, {"345", "12"}) + "</ListaNfse></GerarNfseResposta>";
        Componente.Emitir("5", c.Modo);
        EXPECT_THAT(Componente.WebService.Emite.ArquivoEnvio, StartsWith(c.Inicio));
        EXPECT_EQ(Componente.NotasFiscais.Items(0).NFSe.Numero, "345");
    }
}

TEST_F(ABRASFMensagens, PedidoIncompletoNaoSai)
{
    const struct {
        const char *Nome, *Versao;
        std::function<void(TNFSeX &)> Pedir;
        std::function<TResposta(const TWebServiceRespostas &)> Onde;
        std::vector<std::string> Erros;
    } casos[] = {
        {"sem lote nem notas",
         "2.02",
         [](TNFSeX &c) {
             c.NotasFiscais.Clear();
             c.Emitir("", meLoteSincrono);
         },
         [](const auto &r) -> TResposta { return r.Emite; },
         {"X111", "X002", "X005"}},
        {"modo que 1.00 não tem",
         "1.00",
         [](TNFSeX &c) { c.Emitir("", meLoteSincrono); },
         [](const auto &r) -> TResposta { return r.Emite; },
         {"X001", "X111"}},
        {"faixa sem número",
         "2.02",
         [](TNFSeX &c) { c.ConsultarNFSe({}); },
         [](const auto &r) -> TResposta { return r.ConsultaNFSe; },
         {"X105"}},
        {"por chave",
         "2.02",
         [](TNFSeX &c) { c.ConsultarNFSePorChave("1"); },
         [](const auto &r) -> TResposta { return r.ConsultaNFSe; },
         {"X001"}},
        {"por RPS sem número",
         "1.00",
         [](TNFSeX &c) { c.ConsultarNFSePorRps("", ""); },
         [](const auto &r) -> TResposta { return r.ConsultaNFSeporRps; },
         {"X102"}},
        {"cancelamento sem nada",
         "2.02",
         [](TNFSeX &c) { c.CancelarNFSe({}); },
         [](const auto &r) -> TResposta { return r.CancelaNFSe; },
         {"X108"}},
    };
    for (const auto &c : casos) {
        SCOPED_TRACE(c.Nome);
        Usar(c.Versao);
        c.Pedir(Componente);
        EXPECT_EQ(Codigos(c.Onde(Componente.WebService).Erros), c.Erros);
    }
    EXPECT_EQ(Envios, 0);
    Usar("2.02");
    EXPECT_THROW(Componente.ConsultarSituacao("P-1"), EDFeException);
    Usar("1.00");
    TInfCancelamento pedido;
    pedido.NumeroNFSe = pedido.CodCancelamento = "1";
    EXPECT_THROW(Componente.SubstituirNFSe(pedido), EDFeException);
}

TEST_F(ABRASFMensagens, LeRespostaDaEmissao)
{
    const std::string aviso = "<MensagemRetorno><Codigo>L000</Codigo><Mensagem>Recebido</Mensagem></MensagemRetorno>";
    const std::string erro = "<MensagemRetorno><Codigo>E10</Codigo><Mensagem>RPS repetido</Mensagem>"
                             "<Correcao>Mude</Correcao></MensagemRetorno>";
    const auto lista = [](const std::string &notas) { return "<ListaNfse>" + notas + "</ListaNfse>"; };
    const auto mensagens = [](const std::string &m) {
        return "<ListaMensagemRetorno>" + m + "</ListaMensagemRetorno>";
    };
    const std::string nota12 = CompNfse("2.02", {"345", "12"}), nota13 = CompNfse("2.02", {"346", "13"});
    const std::string semInf = "<CompNfse><Nfse/></CompNfse>";

    const struct {
        const char *Nome, *Versao;
        TmodoEnvio Modo;
        std::string Resposta;
        std::vector<std::string> Erros, Alertas, Emitidas; // NFS-e number of each RPS sent, in their order
    } casos[] = {
        {"protocolo", "2.02", meLoteAssincrono, "<Protocolo>P-1</Protocolo>", {}, {}, {"", ""}},
        {"nada", "2.02", meLoteAssincrono, "", {"X203"}, {}, {"", ""}},
        {"nada em 1.00", "1.00", meLoteAssincrono, "", {"X203"}, {}, {"", ""}},
        {"só um aviso", "2.02", meLoteAssincrono, mensagens(aviso), {"X203"}, {"L000"}, {"", ""}},
        {"data de recebimento",
         "1.00",
         meLoteAssincrono,
         "<DataRecebimento>2026-11-05</DataRecebimento>",
         {},
         {},
         {"", ""}},
        {"campos zerados",
         "1.00",
         meLoteAssincrono,
         "<NumeroLote>0</NumeroLote><DataRecebimento>0001-01-01T00:00:00</DataRecebimento><Protocolo>0</Protocolo>",
         {"X203"},
         {},
         {"", ""}},
        {"aviso e erro", "2.02", meLoteAssincrono, mensagens(aviso + erro), {"E10"}, {"L000"}, {"", ""}},
        {"tudo é erro em 1.00",
         "1.00",
         meLoteAssincrono,
         mensagens(aviso + erro + erro),
         {"L000", "E10"},
         {},
         {"", ""}},
        {"mensagem sem lista", "2.02", meLoteAssincrono, erro, {"E10"}, {}, {"", ""}},
        {"alertas à parte",
         "2.02",
         meLoteAssincrono,
         "<NumeroLote>5</NumeroLote><ListaMensagemAlertaRetorno>" + erro + "</ListaMensagemAlertaRetorno>",
         {},
         {"E10"},
         {"", ""}},
        {"duas notas", "2.02", meLoteSincrono, lista(nota12 + nota13), {}, {}, {"345", "346"}},
        {"na ordem trocada", "2.02", meLoteSincrono, lista(nota13 + nota12), {}, {}, {"345", "346"}},
        {"uma incompleta no meio",
         "2.02",
         meLoteSincrono,
         lista(semInf + nota12 + semInf + nota13),
         {},
         {},
         {"345", "346"}},
        // Issued with a remark: as an error it would be sent again.
        {"todas com observação",
         "2.02",
         meLoteSincrono,
         mensagens(erro) + lista(nota12 + nota13),
         {},
         {"E10"},
         {"345", "346"}},
        {"uma recusada", "2.02", meLoteSincrono, mensagens(erro) + lista(nota12), {"E10"}, {}, {"345", ""}},
        {"só erros", "2.02", meLoteSincrono, mensagens(erro), {"E10", "X202"}, {}, {"", ""}},
        {"nota zerada",
         "2.02",
         meLoteSincrono,
         mensagens(erro) + lista("<CompNfse><Nfse><InfNfse><Numero>0</Numero></InfNfse></Nfse></CompNfse>"),
         {"E10", "X203"},
         {},
         {"", ""}},
        {"lista vazia", "2.02", meLoteSincrono, "<ListaNfse/>", {"X203"}, {}, {"", ""}},
    };
    for (const auto &c : casos) {
        SCOPED_TRACE(c.Nome);
        Usar(c.Versao);
        Notas({"12", "13"});
        Resposta = "<EnviarLoteRpsResposta>" + c.Resposta + "</EnviarLoteRpsResposta>";
        Componente.Emitir("5", c.Modo);
        const TNFSeEmiteResponse &r = Componente.WebService.Emite;
        EXPECT_EQ(Codigos(r.Erros), c.Erros);
        EXPECT_EQ(Codigos(r.Alertas), c.Alertas);
        EXPECT_EQ(r.Sucesso, c.Erros.empty());
        std::vector<std::string> emitidas;
        for (const TNotaFiscal &nota : Componente.NotasFiscais)
            emitidas.push_back(nota.TemXmlNfse() ? nota.NFSe.Numero : "");
        EXPECT_EQ(emitidas, c.Emitidas);
    }
}

TEST_F(ABRASFMensagens, RpsRecusadoContinuaRecusado)
{
    const auto sobre = [](const std::string &rps) {
        return "<IdentificacaoRps><Numero>" + rps + "</Numero><Serie>A1</Serie></IdentificacaoRps>";
    };
    const struct {
        std::vector<std::string> Lista;
        std::string Rps; // that the error names; the answer holds the invoice of 12
        bool Aceito;
    } casos[] = {
        {{"12", "13"}, sobre("13"), false}, {{"12", "13"}, "", false},   {{}, "", false},
        {{"12"}, sobre("13"), false},       {{"12"}, sobre("12"), true}, {{"12"}, "", true},
    };
    for (const char *versao : {"1.00", "2.02"})
        for (const auto &c : casos) {
            SCOPED_TRACE(versao + testing::PrintToString(c.Lista) + c.Rps);
            Usar(versao);
            Notas(c.Lista);
            Resposta = "<ConsultarLoteRpsResposta><ListaNfse>" + CompNfse(versao, {"345", "12"}) +
                       "</ListaNfse><ListaMensagemRetornoLote><MensagemRetorno>" + c.Rps +
                       "<Codigo>E10</Codigo><Mensagem>Alíquota</Mensagem></MensagemRetorno></ListaMensagemRetornoLote>"
                       "</ConsultarLoteRpsResposta>";
            for (std::size_t vezes = c.Lista.empty() ? 1 : 2; vezes > 0; --vezes) {
                Componente.ConsultarLoteRps("P-1");
                const TNFSeConsultaLoteRpsResponse &r = Componente.WebService.ConsultaLoteRps;
                EXPECT_EQ(r.Sucesso, c.Aceito);
                EXPECT_THAT(Codigos(c.Aceito ? r.Alertas : r.Erros), ElementsAre("E10"));
                EXPECT_TRUE(Componente.NotasFiscais.Items(0).TemXmlNfse());
            }
        }
}

// What the answers to later operations do to the invoices of the list.
TEST_F(ABRASFMensagens, ConsultaPorRpsGuardaOsRascunhos)
{
    for (const char *versao : {"1.00", "2.02"}) {
        SCOPED_TRACE(versao);
        Usar(versao);
        Notas({"12", "2026/15"});
        TNotaFiscal &rascunho = Componente.NotasFiscais.Items(0);
        const auto consultar = [&](const std::string &rps, const std::string &resposta) {
            Resposta = "<ConsultarNfseRpsResposta>" + resposta + "</ConsultarNfseRpsResposta>";
            Componente.ConsultarNFSePorRps(rps, "A1");
            EXPECT_EQ(Componente.NotasFiscais.Count(), 2);
            return Componente.WebService.ConsultaNFSeporRps.Sucesso;
        };
        const std::string aviso = "<ListaMensagemRetorno><MensagemRetorno><Codigo>E10</Codigo><Mensagem>Sem e-mail"
                                  "</Mensagem></MensagemRetorno></ListaMensagemRetorno>";
        EXPECT_FALSE(consultar("12", aviso));
        EXPECT_FALSE(rascunho.TemXmlNfse());
        // Issued with a remark; the answer names no RPS, and so the one that was asked for counts.
        EXPECT_TRUE(consultar("12", CompNfse(versao, {"345", "0"}) + aviso));
        EXPECT_EQ(rascunho.NFSe.Numero, "345");
        EXPECT_EQ(rascunho.NFSe.IdentificacaoRps.Numero, "12");
        EXPECT_TRUE(consultar("2026/15", CompNfse(versao, {"346", "202615"})));
        EXPECT_EQ(Componente.NotasFiscais.Items(1).NFSe.Numero, "346");
        EXPECT_EQ(Componente.NotasFiscais.Items(1).NFSe.IdentificacaoRps.Numero, "2026/15");
    }
}

TEST_F(ABRASFMensagens, NotaCanceladaFicaCancelada)
{
    for (const char *versao : {"1.00", "2.02"}) {
        SCOPED_TRACE(versao);
        Usar(versao);
        TNotaFiscal &nota = Componente.NotasFiscais.Items(0);
        const auto consultar = [&] {
            Resposta = "<ConsultarNfseRpsResposta>" + CompNfse(versao, {"345", "12"}) + "</ConsultarNfseRpsResposta>";
            Componente.ConsultarNFSePorRps("12", "A1");
        };
        consultar();
        EXPECT_EQ(nota.NFSe.SituacaoNfse, snNormal);
        const std::string documento = nota.XmlNfse();
        Resposta = "<CancelarNfseResposta><RetCancelamento><NfseCancelamento><Confirmacao><DataHora>2026-11-06T09:00:00"
                   "</DataHora></Confirmacao></NfseCancelamento></RetCancelamento></CancelarNfseResposta>";
        TInfCancelamento pedido;
        pedido.NumeroNFSe = "345";
        pedido.CodCancelamento = "2";
        Componente.CancelarNFSe(pedido);
        EXPECT_EQ(nota.NFSe.SituacaoNfse, snCancelado);
        EXPECT_EQ(nota.XmlNfse(), documento);
        consultar(); // the service may be late to say so
        EXPECT_EQ(nota.NFSe.SituacaoNfse, snCancelado);
    }
}

TEST_F(ABRASFMensagens, LoteDeTesteNadaEmite)
{
    Usar("2.02");
    Resposta = "<EnviarLoteRpsResposta><NumeroLote>5</NumeroLote><ListaNfse>" + CompNfse("2.02", {"345", "12"}) +
               "</ListaNfse></EnviarLoteRpsResposta>";
    for (const auto &[modo, emitida] : {std::pair{meTeste, false}, {meLoteAssincrono, true}}) {
        Componente.Emitir("5", modo);
        EXPECT_TRUE(Componente.WebService.Emite.Sucesso);
        EXPECT_EQ(Componente.NotasFiscais.Items(0).TemXmlNfse(), emitida);
        EXPECT_EQ(Componente.NotasFiscais.Items(0).NFSe.Numero, emitida ? "345" : "");
    }
}

TEST_F(ABRASFMensagens, RecusaSemCodigoDizPorque)
{
    Usar("2.02");
    Resposta =
        "<GerarNfseResposta><Situacao>3</Situacao><Motivo>Prestador sem<br/>cadastro</Motivo></GerarNfseResposta>";
    Componente.Emitir("5", meUnitario);
    const TNFSeEventoCollection &erros = Componente.WebService.Emite.Erros;
    ASSERT_EQ(erros.Count(), 1U);
    EXPECT_THAT(erros.Items[0].Correcao, testing::HasSubstr("Prestador sem cadastro"));
    EXPECT_EQ(Componente.NotasFiscais.Items(0).NFSe.NumeroLote, "5");
    Componente.Emitir("6", meUnitario);
    EXPECT_EQ(Componente.NotasFiscais.Items(0).NFSe.NumeroLote, "6");
}

TEST_F(ABRASFMensagens, DataZeradaNaoCancelaANota)
{
    for (const char *versao : {"1.00", "2.02"})
        for (const std::string data : {"0001-01-01T00:00:00", "1900-01-01T00:00:00"}) {
            SCOPED_TRACE(versao + data);
            Usar(versao);
            const std::string grupo =
                "<NfseCancelamento><Confirmacao><DataHora>" + data + "</DataHora></Confirmacao></NfseCancelamento>";
            Resposta = "<CancelarNfseResposta><RetCancelamento>" + grupo +
                       "</RetCancelamento><ListaMensagemRetorno><MensagemRetorno><Codigo>E79</Codigo><Mensagem>Fora do "
                       "prazo</Mensagem></MensagemRetorno></ListaMensagemRetorno></CancelarNfseResposta>";
            TInfCancelamento pedido;
            pedido.NumeroNFSe = "345";
            pedido.CodCancelamento = "2";
            Componente.CancelarNFSe(pedido);
            EXPECT_THAT(Codigos(Componente.WebService.CancelaNFSe.Erros), ElementsAre("E79", "X204"));

            Resposta =
                "<ConsultarNfseRpsResposta>" + CompNfse(versao, {"345", "12", grupo}) + "</ConsultarNfseRpsResposta>";
            Componente.ConsultarNFSePorRps("12", "A1");
            EXPECT_TRUE(Componente.WebService.ConsultaNFSeporRps.Sucesso);
            EXPECT_FALSE(Componente.WebService.ConsultaNFSeporRps.SucessoCanc);
            EXPECT_EQ(Componente.NotasFiscais.Items(0).NFSe.SituacaoNfse, snNormal);
        }
}

TEST_F(ABRASFMensagens, RespostaEmQualquerEmbalagem)
{
    const std::string nota = Trocar(CompNfse("2.02", {"345", "12"}), "</InfNfse>",
                                    "<TomadorServico><RazaoSocial>Silva &amp; Filhos</RazaoSocial></TomadorServico>"
                                    "<OutrasInformacoes>de 3 a &lt; 5 &lt;joao@x.br&gt;</OutrasInformacoes></InfNfse>");
    const std::string documento = "<?xml version=\"1.0\" encoding=\"UTF-8\"?><GerarNfseResposta><ListaNfse>" + nota +
                                  "</ListaNfse></GerarNfseResposta>";
    const std::string escapado = EmbutirComoTexto(documento);
    const std::pair<const char *, std::string> formas[] = {
        {"direto", documento},
        {"texto", escapado},
        {"texto escapado duas vezes", EmbutirComoTexto(escapado)},
        {"texto com referências numéricas", Trocar(Trocar(escapado, "&lt;", "&#60;"), "&gt;", "&#x3E;")},
        {"CDATA", EnvolverEmCDATA(documento)},
        {"CDATA com texto escapado", EnvolverEmCDATA(escapado)},
        {"E comercial solto", EmbutirComoTexto(Trocar(documento, "&amp;", "&"))},
        {"linhas", "\r\n  " + Trocar(escapado, "&gt;&lt;", "&gt;\r\n  &lt;") + "\r\n"},
    };
    for (const auto &[nome, texto] : formas) {
        SCOPED_TRACE(nome);
        Componente.AoTransmitir = [&resposta = texto](const std::string &, const std::string &) {
            return Trocar(Envelope(""), "<outputXML>", "<outputXML>" + resposta);
        };
        Usar("2.02");
        Componente.Emitir("5", meUnitario);
        EXPECT_THAT(Codigos(Componente.WebService.Emite.Erros), IsEmpty());
        ASSERT_EQ(Componente.NotasFiscais.Count(), 1);
        const TNFSe &lida = Componente.NotasFiscais.Items(0).NFSe;
        EXPECT_EQ(lida.Numero, "345");
        EXPECT_EQ(lida.Tomador.RazaoSocial, "Silva & Filhos");
        EXPECT_EQ(lida.OutrasInformacoes, "de 3 a < 5 <joao@x.br>");
    }
}

TEST_F(ABRASFMensagens, NotaSemRpsGuardaODoEnvio)
{
    for (const char *versao : {"1.00", "2.02"}) {
        SCOPED_TRACE(versao);
        Usar(versao, {.Direta = true});
        Resposta = "<GerarNfseResposta><ListaNfse>" + CompNfse(versao, {"345"}) + "</ListaNfse></GerarNfseResposta>";
        Componente.Emitir("5", meUnitario);
        ASSERT_EQ(Componente.NotasFiscais.Count(), 1);
        const TNotaFiscal *nota = Componente.NotasFiscais.FindByRps("12", "A1");
        ASSERT_TRUE(nota);
        EXPECT_EQ(nota->NFSe.Numero, "345");
    }
}

TEST_F(ABRASFMensagens, SchemaAusenteNaoEscondeARecusa)
{
    for (const char *versao : {"1.00", "2.02"}) {
        SCOPED_TRACE(versao);
        Usar(versao, {.Schema = "ausente.xsd"});
        Resposta = "<EnviarLoteRpsResposta/>";
        Componente.Emitir("5", meLoteAssincrono);
        const TNFSeEmiteResponse &r = Componente.WebService.Emite;
        EXPECT_EQ(r.Alertas.Count(), 1U);
        EXPECT_THAT(Codigos(r.Erros), ElementsAre("X203"));
    }
}

TEST_F(ABRASFMensagens, DocumentoContraOSchemaNaoSai)
{
    Pasta.Gravar("outro.xsd",
                 "<xs:schema xmlns:xs=\"http://www.w3.org/2001/XMLSchema\"><xs:element name=\"outro\"/></xs:schema>");
    Componente.Configuracoes.Geral.MontarPathSchema = false;
    Componente.Configuracoes.Arquivos.PathSchemas = Pasta.Caminho();
    Usar("2.02", {.Schema = "outro.xsd"});
    Componente.Emitir("5", meLoteAssincrono);
    EXPECT_THAT(Codigos(Componente.WebService.Emite.Erros), ElementsAre("X800"));
    EXPECT_EQ(Envios, 0);
}

TEST_F(ABRASFMensagens, TextoSoltoNaoPassaPorResposta)
{
    const auto conferir = [](const TNFSeWebserviceResponse &r) {
        EXPECT_FALSE(r.Sucesso);
        ASSERT_EQ(r.Erros.Count(), 1U);
        EXPECT_EQ(r.Erros.Items[0].Descricao, "Erro de Conexão: Servidor ocupado");
    };
    Resposta = "Servidor ocupado";
    Usar("1.00");
    Componente.ConsultarSituacao("P-1");
    conferir(Componente.WebService.ConsultaSituacao);
    Usar("2.02");
    Componente.Emitir("5", meLoteAssincrono);
    conferir(Componente.WebService.Emite);
}

TEST_F(ABRASFMensagens, ConsultaTrazCanceladasESubstituidas)
{
    const std::string cancelada =
        "<NfseCancelamento><Confirmacao><DataHora>2026-11-06T09:00:00</DataHora></Confirmacao>"
        "</NfseCancelamento>";
    const std::string substituida = "<NfseSubstituicao><SubstituicaoNfse><NfseSubstituidora>9</NfseSubstituidora>"
                                    "</SubstituicaoNfse></NfseSubstituicao>";
    for (const char *versao : {"1.00", "2.02"}) {
        SCOPED_TRACE(versao);
        Usar(versao);
        Resposta = "<ConsultarNfseResposta><ListaNfse>" + CompNfse(versao, {"1", "", cancelada}) +
                   CompNfse(versao, {"2", "12", substituida}) + CompNfse(versao, {"3"}) +
                   "</ListaNfse></ConsultarNfseResposta>";
        TInfConsultaNFSe pedido;
        pedido.NumeroIniNFSe = "1";
        Componente.ConsultarNFSe(pedido);
        const TNFSeConsultaNFSeResponse &r = Componente.WebService.ConsultaNFSe;
        EXPECT_TRUE(r.Sucesso);
        std::vector<std::string> situacoes;
        for (const TNFSeResumoCollectionItem &resumo : r.Resumos)
            situacoes.push_back(resumo.NumeroNota + " " + resumo.DescSituacao);
        EXPECT_THAT(situacoes, ElementsAre("1 Nota Cancelada", "2 Nota Substituida", "3 "));
        EXPECT_EQ(Componente.NotasFiscais.Count(), 3);
        EXPECT_TRUE(r.DataCanc.Vazia()); // of the last one
    }
}

TEST_F(ABRASFMensagens, CancelaSegundoAData)
{
    const std::string data = "<DataHora>2026-11-06T09:00:00</DataHora>";
    const auto conf = [](const std::string &conteudo) {
        return "<RetCancelamento><NfseCancelamento><Confirmacao>" + conteudo +
               "</Confirmacao></NfseCancelamento></RetCancelamento>";
    };
    const struct {
        std::string Resposta;
        std::vector<std::string> Erros;
    } casos[] = {
        {conf("<Pedido><InfPedidoCancelamento Id=\"Canc_9\"><CodigoCancelamento>2</CodigoCancelamento>"
              "</InfPedidoCancelamento></Pedido>" +
              data),
         {}},
        {conf(data), {}}, // the request is not repeated
        {conf("<InfConfirmacaoCancelamento><Sucesso>true</Sucesso>" + data + "</InfConfirmacaoCancelamento>"), {}},
        {"<Cancelamento><Confirmacao><DataHoraCancelamento>2026-11-06T09:00:00</DataHoraCancelamento></Confirmacao>"
         "</Cancelamento>",
         {}},
        {conf("<InfConfirmacaoCancelamento><Sucesso>false</Sucesso>" + data + "</InfConfirmacaoCancelamento>"),
         {"X204"}},
        {conf(""), {"X204"}},
        {"<Outra/>", {"X209"}},
        {"<ListaMensagemRetorno><MensagemRetorno><Codigo>E79</Codigo><Mensagem>Já cancelada</Mensagem>"
         "</MensagemRetorno></ListaMensagemRetorno>",
         {"E79", "X209"}},
    };
    TInfCancelamento pedido;
    pedido.NumeroNFSe = "345";
    pedido.CodCancelamento = "2";
    for (const char *versao : {"1.00", "2.02"})
        for (const auto &c : casos) {
            SCOPED_TRACE(std::string(versao) + " " + c.Resposta);
            Usar(versao);
            Resposta = "<CancelarNfseResposta>" + c.Resposta + "</CancelarNfseResposta>";
            Componente.CancelarNFSe(pedido);
            const TNFSeCancelaNFSeResponse &r = Componente.WebService.CancelaNFSe;
            EXPECT_EQ(Codigos(r.Erros), c.Erros);
            EXPECT_EQ(r.RetCancelamento.Situacao, c.Erros.empty() ? "Cancelado" : "");
            if (!c.Erros.empty())
                continue;
            const std::string comprovante = LerTudo(r.PathNome);
            EXPECT_THAT(comprovante, AllOf(HasSubstr("<Numero>345</Numero>"), HasSubstr("2026-11-06T09:00:00")));
            EXPECT_TRUE(XmlBemFormado(comprovante));
        }
}

TEST_F(ABRASFMensagens, SubstituicaoGuardaAsDuasNotas)
{
    Usar("2.02");
    TInfCancelamento pedido;
    pedido.NumeroNFSe = "345";
    pedido.CodCancelamento = "2";
    for (const char *rps : {"12", ""}) { // the answer may name the new RPS or not
        SCOPED_TRACE(rps);
        Notas({"12"});
        Resposta = "<SubstituirNfseResposta><RetSubstituicao><NfseSubstituida>" + CompNfse("2.02", {"345", "7"}) +
                   "</NfseSubstituida><NfseSubstituidora>" + CompNfse("2.02", {"346", rps}) +
                   "</NfseSubstituidora></RetSubstituicao></SubstituirNfseResposta>";
        Componente.SubstituirNFSe(pedido);
        const TNFSeSubstituiNFSeResponse &r = Componente.WebService.SubstituiNFSe;
        EXPECT_TRUE(r.Sucesso);
        EXPECT_EQ(r.NumNotaSubstituida + ">" + r.NumNotaSubstituidora, "345>346");
        ASSERT_EQ(Componente.NotasFiscais.Count(), 2);
        EXPECT_EQ(Componente.NotasFiscais.Items(0).NFSe.Numero, "346");
    }
}

// ---------------------------------------------------------------- a whole batch against a server

class ABRASFLote : public ABRASFMensagens {
protected:
    ABRASFLote() : Servidor(IniciarServidor(Pasta))
    {
        Componente.AoTransmitir = nullptr;
        TConfiguracoesNFSe &c = Componente.Configuracoes;
        c.Geral.ConsultaLoteAposEnvio = true;
        c.WebServices.AguardarConsultaRet = 60;
        c.WebServices.IntervaloTentativas = 10;
        c.WebServices.Tentativas = 3;
        const std::string raiz = "http://127.0.0.1:" + std::to_string(Servidor->Porta()) + "/arquivo/";
        abrasf::Usar(Componente, "1.00", {.Assinar = true},
                     raiz + "emitir\nHomConsultarSituacao=" + raiz + "situacao\nHomConsultarLote=" + raiz +
                         "lote\nHomCancelarNFSe=" + raiz + "cancelar");
        Notas({"12", "13"});
        Responder("emitir", "<EnviarLoteRpsResposta><NumeroLote>5</NumeroLote><Protocolo>P-1</Protocolo>"
                            "</EnviarLoteRpsResposta>");
        Situacao("4");
        Responder("lote", "<ConsultarLoteRpsResposta><ListaNfse>" + CompNfse("1.00", {"345", "12"}) +
                              CompNfse("1.00", {"346", "13"}) + "</ListaNfse></ConsultarLoteRpsResposta>");
    }
    void Responder(const std::string &operacao, const std::string &documento)
    {
        Pasta.Gravar(operacao, Envelope(documento));
    }
    void Situacao(const std::string &codigo)
    {
        Responder("situacao", "<ConsultarSituacaoLoteRpsResposta><NumeroLote>5</NumeroLote><Situacao>" + codigo +
                                  "</Situacao></ConsultarSituacaoLoteRpsResposta>");
    }
    bool Pedida(const std::string &operacao) const
    {
        return std::filesystem::exists(Pasta.Caminho() + "/" + operacao + ".json");
    }
    std::vector<std::string> Numeros()
    {
        std::vector<std::string> numeros;
        for (const TNotaFiscal &nota : Componente.NotasFiscais)
            numeros.push_back(nota.TemXmlNfse() ? nota.NFSe.Numero : "");
        return numeros;
    }

    std::unique_ptr<TServidor> Servidor;
};

TEST_F(ABRASFLote, EnviadoConsultadoECancelado)
{
    Componente.Emitir("5");
    EXPECT_TRUE(Componente.WebService.Emite.Sucesso);
    EXPECT_EQ(Componente.WebService.ConsultaSituacao.DescSituacao, "Lote Processado com Sucesso");
    EXPECT_THAT(Numeros(), ElementsAre("345", "346"));
    for (const TNotaFiscal &nota : Componente.NotasFiscais)
        EXPECT_TRUE(std::filesystem::exists(nota.NomeArq));

    // The same answer once more adds nothing.
    Componente.ConsultarLoteRps("P-1");
    EXPECT_THAT(Numeros(), ElementsAre("345", "346"));

    Responder("cancelar", "<CancelarNfseResposta><Cancelamento><Confirmacao><DataHora>2026-11-06T09:00:00</DataHora>"
                          "</Confirmacao></Cancelamento></CancelarNfseResposta>");
    TInfCancelamento pedido;
    pedido.NumeroNFSe = "345";
    pedido.CodCancelamento = "2";
    Componente.CancelarNFSe(pedido);
    EXPECT_TRUE(Componente.WebService.CancelaNFSe.Sucesso);
}

TEST_F(ABRASFLote, EsperaOProcessamento)
{
    Situacao("2");
    int esperas = 0;
    // The service is done while the program waits between two questions.
    Componente.SSL.AoEsperar = [&] {
        if (Pedida("situacao") && !Pedida("lote") && ++esperas > 5)
            Situacao("4");
    };
    Componente.Emitir("5");
    EXPECT_GT(esperas, 5);
    EXPECT_EQ(Componente.WebService.ConsultaSituacao.Situacao, "4");
    EXPECT_THAT(Numeros(), ElementsAre("345", "346"));
}

TEST_F(ABRASFLote, DesisteDepoisDasTentativas)
{
    using TRelogio = std::chrono::steady_clock;
    Situacao("2");
    Responder("lote", "<ConsultarLoteRpsResposta><ListaMensagemRetorno><MensagemRetorno><Codigo>E4</Codigo>"
                      "<Mensagem>Em processamento</Mensagem></MensagemRetorno></ListaMensagemRetorno>"
                      "</ConsultarLoteRpsResposta>");
    TConfiguracoesNFSe &c = Componente.Configuracoes;
    c.WebServices.AguardarConsultaRet = 300;
    c.WebServices.IntervaloTentativas = 1100;
    c.WebServices.Tentativas = 2;
    std::vector<TRelogio::time_point> perguntas;
    TRelogio::time_point envio;
    Componente.AoMudarStatus = [&] {
        if (Componente.Status() == stNFSeRecepcao)
            envio = TRelogio::now();
        else if (Componente.Status() == stNFSeConsultaSituacao)
            perguntas.push_back(TRelogio::now());
    };
    Componente.Emitir("5");
    ASSERT_EQ(perguntas.size(), 2u);
    EXPECT_GE(perguntas[0] - envio, std::chrono::milliseconds(300));
    EXPECT_GE(perguntas[1] - perguntas[0], std::chrono::milliseconds(1100));
    // The service has the batch: nothing may make the operator send it again.
    EXPECT_TRUE(Componente.WebService.Emite.Sucesso);
    EXPECT_EQ(Componente.WebService.Emite.Protocolo, "P-1");
    EXPECT_THAT(Codigos(Componente.WebService.ConsultaLoteRps.Erros), testing::Contains("E4"));
    EXPECT_THAT(Numeros(), ElementsAre("", ""));
}

// As an error it would have the invoices sent again.
TEST_F(ABRASFLote, ImpressoraSemPapelNaoDesfazOEnvio)
{
    struct TSemPapel : TNFSeXDANFSeClass {
        void ImprimirDANFSe(TNotaFiscal &) override { throw EDFeException("Sem papel."); }
        std::string ImprimirDANFSePDF(TNotaFiscal &) override { return {}; }
    } impressor;
    Componente.DANFSE = &impressor;
    Componente.Emitir("5");
    const TNFSeEmiteResponse &emite = Componente.WebService.Emite;
    EXPECT_TRUE(emite.Sucesso);
    EXPECT_EQ(emite.Erros.Count(), 0U);
    ASSERT_EQ(emite.Alertas.Count(), 1U);
    EXPECT_EQ(emite.Alertas.Items[0].Descricao, "Sem papel.");
    EXPECT_THAT(Numeros(), ElementsAre("345", "346"));
}

TEST_F(ABRASFLote, RespostaQuebradaNaoDesfazOEnvio)
{
    Pasta.Gravar("lote", Envelope("<ConsultarLoteRpsResposta><ListaNfse><CompNfse>").substr(0, 150));
    Componente.Emitir("5");
    EXPECT_TRUE(Componente.WebService.Emite.Sucesso); // accepted: its protocol asks for the rest later
    EXPECT_EQ(Componente.WebService.Emite.Protocolo, "P-1");
    EXPECT_THAT(Codigos(Componente.WebService.ConsultaLoteRps.Erros), ElementsAre("X999"));
    EXPECT_THAT(Numeros(), ElementsAre("", ""));

    Responder("lote", "<ConsultarLoteRpsResposta><ListaNfse>" + CompNfse("1.00", {"346", "13"}) + "<CompNfse/>" +
                          CompNfse("1.00", {"345", "12"}) + "</ListaNfse></ConsultarLoteRpsResposta>");
    Componente.ConsultarLoteRps(Componente.WebService.Emite.Protocolo);
    EXPECT_THAT(Numeros(), ElementsAre("345", "346"));
}

} // namespace
