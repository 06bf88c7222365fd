#include "dfe/DFeSSL.h"
#include "tests/apoio/Apoio.h"

#include <chrono>
#include <stdexcept>

#include <gmock/gmock.h>

using testing::AllOf;
using testing::Contains;
using testing::HasSubstr;
using testing::Pair;
using testing::StrCaseEq;

namespace {

struct TPki {
    TCertificadoTeste Autoridade{{.Nome = "AC da Prefeitura", .Autoridade = true}};
    TCertificadoTeste Servidor{{.Nome = "servidor", .Servidor = "127.0.0.1"}, &Autoridade};
    TCertificadoTeste OutroNome{{.Nome = "servidor", .Servidor = "nfse.exemplo"}, &Autoridade};
    TCertificadoTeste Vencido{{.Nome = "servidor", .Servidor = "127.0.0.1", .DiasAteVencer = -1}, &Autoridade};
    TCertificadoTeste Cliente{{.Nome = "EMPRESA:12345678000195", .NumeroSerie = "BEEF01"}, &Autoridade};
    TCertificadoTeste Intermediaria{{.Nome = "AC das Empresas", .Autoridade = true}, &Autoridade};
    TCertificadoTeste ClienteDaIntermediaria{{.Nome = "FILIAL:12345678000276"}, &Intermediaria};
    TCertificadoTeste Estranho{{.Nome = "ESTRANHO", .NumeroSerie = "BAD1"}};
};

const TPki &Pki()
{
    static const TPki pki;
    return pki;
}

class Http : public testing::Test {
protected:
    Http()
    {
        Pasta.Gravar("certificados/ac.crt", Pki().Autoridade.Certificado());
        Pedido.PastaCertificados = Pasta.Caminho() + "/certificados";
        Pedido.TimeOut = 10000;
    }

    void Servir(const TOpcoesServidor &opcoes = {})
    {
        Servidor = IniciarServidor(Pasta, opcoes);
        Base = (opcoes.Certificado ? "https://127.0.0.1:" : "http://127.0.0.1:") + std::to_string(Servidor->Porta());
    }

    THttpResposta Enviar(const std::string &caminho)
    {
        Pedido.URL = caminho.find(':') == std::string::npos ? Base + caminho : caminho;
        return THttp::Enviar(Pedido);
    }

    std::string Falha(const std::string &caminho)
    {
        try {
            return "status " + std::to_string(Enviar(caminho).Status);
        } catch (const EDFeExceptionTimeOut &e) {
            return std::string("tempo: ") + e.what();
        } catch (const EHttpFalha &e) {
            return e.what();
        }
    }

    void UsarCertificado(const TCertificadoTeste &certificado)
    {
        Pedido.Certificado = TDFeCertificado::AbrirPFX(certificado.PFX(""), "", "x.pfx");
    }

    TPastaTemporaria Pasta;
    std::unique_ptr<TServidor> Servidor;
    std::string Base;
    THttpPedido Pedido;
};

TEST_F(Http, QualquerVerboComCorpoECabecalhos)
{
    Servir();
    struct TCaso {
        const char *Metodo, *Corpo, *Tamanho;
    };
    for (const TCaso &c : {TCaso{"GET", "", nullptr}, TCaso{"POST", "<a/>", "4"}, TCaso{"POST", "", "0"},
                           TCaso{"PUT", "<a/>", "4"}, TCaso{"MKCOL", "", nullptr}, TCaso{"MOVE", "", nullptr},
                           TCaso{"DELETE", "", nullptr}, TCaso{"PROPFIND", "<a/>", "4"}}) {
        SCOPED_TRACE(c.Metodo);
        Pedido.Metodo = c.Metodo;
        Pedido.Corpo = c.Corpo;
        Pedido.TipoConteudo = "text/xml; charset=utf-8";
        Pedido.Cabecalhos = {{"Destination", "/novo\r\nInjetado: 1"}, {"SOAPAction", ""}};
        Pedido.Usuario = "ana";
        Pedido.Senha = "x:y";
        const THttpResposta r = Enviar("/pasta com espaço/a.xml?b=1");
        EXPECT_EQ(r.Status, 200);
        EXPECT_THAT(r.Cabecalhos, Contains(Pair(StrCaseEq("Content-Type"), "application/octet-stream")));
        EXPECT_THAT(r.Corpo,
                    AllOf(HasSubstr("\"metodo\": \"" + std::string(c.Metodo) + "\""),
                          HasSubstr("/pasta%20com%20espa%c3%a7o/a.xml?b=1"),
                          HasSubstr("\"corpo\": \"" + std::string(*c.Corpo ? "PGEvPg==" : "") + "\""),
                          HasSubstr("\"content-type\": \"text/xml; charset=utf-8\""),
                          HasSubstr("\"destination\": \"/novoInjetado: 1\""), HasSubstr("\"soapaction\": \"\""),
                          HasSubstr("\"authorization\": \"Basic YW5hOng6eQ==\"")));
        if (c.Tamanho) {
            EXPECT_THAT(r.Corpo, HasSubstr("\"content-length\": \"" + std::string(c.Tamanho) + "\""));
        }
        EXPECT_THAT(r.Corpo, testing::Not(HasSubstr("expect")));
    }
}

TEST_F(Http, QualquerStatusEResposta)
{
    Servir();
    EXPECT_EQ(Enviar("/status/500").Corpo, "<html><body>Erro</body></html>");
    EXPECT_EQ(Enviar("/gzip").Corpo, "compactado");
    EXPECT_EQ(Enviar("/ir/status/404").Status, 404);
    Pedido.Metodo = "POST";
    EXPECT_EQ(Enviar("/ir/eco").Status, 302) << "an invoice does not follow";
}

TEST_F(Http, PedidoQueCaiNaoERepetido)
{
    Servir();
    Pedido.Metodo = "POST";
    Pedido.Corpo = "nota";
    EXPECT_THAT(Falha("/cai"), AllOf(HasSubstr("127.0.0.1"), HasSubstr("interrompeu a conexão")));
    Pedido.Metodo = "GET";
    Pedido.Corpo.clear();
    EXPECT_EQ(Enviar("/pedidos").Corpo, "1");
}

TEST_F(Http, TempoEsgotadoEncerraOPedido)
{
    Servir();
    Pedido.TimeOut = 300;
    Pedido.URL = Base + "/lento";
    int esperas = 0;
    const auto inicio = std::chrono::steady_clock::now();
    EXPECT_THROW(THttp::Enviar(Pedido, [&] { ++esperas; }), EDFeExceptionTimeOut);
    EXPECT_LT(std::chrono::steady_clock::now() - inicio, std::chrono::seconds(3));
    EXPECT_GE(esperas, 2);
    EXPECT_THAT(Falha("/lento"), HasSubstr("tempo: O servidor 127.0.0.1 não respondeu em 300 ms"));

    EXPECT_THROW(THttp::Enviar(Pedido, [] { throw std::logic_error("fechado"); }), std::logic_error);
}

TEST_F(Http, EnderecosQueNaoServem)
{
    for (const char *url : {"", "nfse.exemplo/ws", "http://", "http://a b/", "ftp://127.0.0.1/", "file:///etc/hostname",
                            "http://127.0.0.1:99999/"}) {
        SCOPED_TRACE(url);
        EXPECT_THAT(Falha(url), HasSubstr("Endereço de servidor inválido"));
    }
    EXPECT_THAT(Falha("ftp://ana:segredo@h/x?token=segredo"), testing::Not(HasSubstr("segredo")));
    EXPECT_THAT(Falha("http://servidor.invalid/"), HasSubstr("servidor.invalid não foi encontrado"));
    EXPECT_THAT(Falha("http://127.0.0.1:" + std::to_string(PortaLivre())), HasSubstr("não aceita conexões"));
}

TEST_F(Http, PeloProxyConfigurado)
{
    Servir();
    Pedido.Proxy = {"127.0.0.1", Servidor->Porta(), "", ""};
    EXPECT_THAT(Enviar("").Corpo, HasSubstr("\"caminho\": \"" + Base));
    EXPECT_THAT(Falha("http://nfse.invalid/"), HasSubstr("status 200"));
    EXPECT_THAT(Falha("https://nfse.invalid/"), HasSubstr("proxy não permitiu a conexão com o servidor nfse.invalid"));
    Pedido.Proxy.Porta = PortaLivre();
    EXPECT_THAT(Falha("http://nfse.invalid/"), HasSubstr("proxy 127.0.0.1 não aceita conexões"));
}

TEST_F(Http, ServidorQueExigeCertificado)
{
    Servir({.Certificado = &Pki().Servidor, .AutoridadeDosClientes = &Pki().Autoridade});
    EXPECT_THAT(Falha("/eco"), HasSubstr("um certificado digital, e nenhum foi apresentado"));
    UsarCertificado(Pki().Estranho);
    EXPECT_THAT(Falha("/eco"), AllOf(HasSubstr("recus"), HasSubstr("o certificado digital de número de série BAD1")));
    UsarCertificado(Pki().Cliente);
    EXPECT_THAT(Enviar("/eco").Corpo, AllOf(HasSubstr("EMPRESA:12345678000195"), HasSubstr("TLSv1.3")));
    UsarCertificado(Pki().ClienteDaIntermediaria); // the server knows the root alone
    EXPECT_THAT(Enviar("/eco").Corpo, HasSubstr("FILIAL:12345678000276"));
}

TEST_F(Http, ServidorEmQueNaoSeConfia)
{
    Servir({.Certificado = &Pki().Servidor});
    EXPECT_EQ(Enviar("/eco").Status, 200);
    Pedido.PastaCertificados = Pasta.Caminho() + "/vazia";
    EXPECT_THAT(Falha("/eco"), AllOf(HasSubstr("127.0.0.1 não é confiável"), HasSubstr("/vazia")));
    Pedido.PastaCertificados = Pasta.Caminho() + "/certificados";

    Servir({.Certificado = &Pki().OutroNome});
    EXPECT_THAT(Falha("/eco"), HasSubstr("pertence a outro endereço"));
    Servir({.Certificado = &Pki().Vencido});
    EXPECT_THAT(Falha("/eco"), HasSubstr("fora da validade"));
}

TEST_F(Http, TLSAntigoSoQuandoEscolhido)
{
    Servir({.Certificado = &Pki().Servidor, .VersaoTLS = "1.0"});
    for (const TSSLType tipo : {LT_all, LT_SSLv2, LT_SSLv3, LT_TLSv1_2}) {
        Pedido.SSLType = tipo;
        EXPECT_THAT(Falha("/eco"), HasSubstr("conexão segura")) << int(tipo);
    }
    Pedido.SSLType = LT_TLSv1;
    EXPECT_THAT(Enviar("/eco").Corpo, HasSubstr("\"tls\": \"TLSv1\""));
}

TEST_F(Http, FachadaUsaAsConfiguracoesEEnviaUmPorVez)
{
    Servir({.Certificado = &Pki().Servidor, .AutoridadeDosClientes = &Pki().Autoridade});
    Pasta.Gravar("certificados/beef01.pfx", Pki().Cliente.PFX(""));
    TConfiguracoes configuracoes;
    configuracoes.Certificados.PastaCertificados = Pedido.PastaCertificados;
    configuracoes.Certificados.NumeroSerie = "BEEF01";
    TDFeSSL ssl(configuracoes);
    TDFeSSLHttpClass http(ssl);
    http.URL = Base + "/eco";
    http.MimeType = "text/xml";
    http.SoapAction = "urn:enviar";
    http.DataReq = "<a/>";
    http.HeaderReq.AddHeader("Authorization", "chave");
    http.Execute();
    EXPECT_EQ(http.HTTPResultCode, 200);
    EXPECT_THAT(http.DataResp, AllOf(HasSubstr("EMPRESA:12345678000195"), HasSubstr("\"authorization\": \"chave\""),
                                     HasSubstr(R"("soapaction": "\"urn:enviar\"")")));

    http.UseCertificate = false;
    EXPECT_THROW(http.Execute(), EHttpFalha);
    EXPECT_NE(http.InternalErrorCode, 0);
    EXPECT_EQ(http.DataResp, "");

    // A window event during the wait must not start a second request from within the first.
    http.UseCertificate = true;
    http.URL = Base + "/lento";
    configuracoes.WebServices.TimeOut = 300;
    std::string aninhado;
    ssl.AoEsperar = [&] {
        try {
            ssl.HTTPGet(Base + "/eco");
        } catch (const EDFeException &e) {
            aninhado = e.what();
        }
    };
    EXPECT_THROW(http.Execute(), EDFeExceptionTimeOut);
    EXPECT_EQ(http.InternalErrorCode, ErroTimeOut);
    EXPECT_THAT(aninhado, HasSubstr("em andamento"));
}

TEST_F(Http, GetSimples)
{
    Servir();
    TConfiguracoes configuracoes;
    TDFeSSL ssl(configuracoes);
    EXPECT_EQ(ssl.HTTPGet(Base + "/gzip"), "compactado");
    try {
        ssl.HTTPGet(Base + "/status/404?token=segredo");
        ADD_FAILURE() << "an error page is no document";
    } catch (const EWinReqResp &e) {
        EXPECT_THAT(e.what(), AllOf(HasSubstr("404"), testing::Not(HasSubstr("segredo"))));
    }
}

} // namespace
