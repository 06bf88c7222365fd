#include "dfe/DFeSSL.h"
#include "tests/apoio/Apoio.h"

#include <gmock/gmock.h>

using testing::AllOf;
using testing::HasSubstr;

namespace {

const std::string Declaracao = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>";

// One certificate for all tests of this program.
struct TAmbiente {
    TPastaTemporaria Pasta;
    TCertificadoTeste Autoridade{{.Nome = "Autoridade de Teste", .Autoridade = true}};
    TCertificadoTeste Empresa{{.Nome = "EMPRESA DE TESTE:12345678000195"}, &Autoridade};
    std::string RaizPem = Pasta.Gravar("raiz.pem", Autoridade.Certificado());
    std::string ArquivoPFX = Pasta.Gravar("empresa.pfx", Empresa.PFX("segredo"));
};

const TAmbiente &Ambiente()
{
    static const TAmbiente ambiente;
    return ambiente;
}

class Assinatura : public testing::Test {
protected:
    Assinatura()
    {
        Configuracoes.Certificados.ArquivoPFX = Ambiente().ArquivoPFX;
        Configuracoes.Certificados.Senha = "segredo";
    }

    // An independent implementation has the last word. Identifiers are attributes of the signed element.
    TSaidaPrograma Verificar(const std::string &xml, const std::string &elementoComId, const std::string &atributo)
    {
        const std::string arquivo = Pasta.Gravar("assinado.xml", xml);
        return Rodar({"xmlsec1", "--verify", "--id-attr:" + atributo, elementoComId, "--trusted-pem",
                      Ambiente().RaizPem, arquivo});
    }

    TPastaTemporaria Pasta;
    TConfiguracoes Configuracoes;
    TDFeSSL SSL{Configuracoes};
};

struct TForma {
    const char *Nome;
    const char *Xml;
    const char *DocElemento;
    const char *InfElemento;
    const char *Atributo;
    const char *Referencia;
    const char *Depois;           // what follows the signature
    const char *Assinado;         // a part of what is signed
    const char *ComId = "infDPS"; // the element that the verifier looks for
};

const TForma Formas[] = {
    {"elemento interno",
     "<DPS xmlns=\"http://www.sped.fazenda.gov.br/nfse\" versao=\"1.01\"><infDPS Id=\"DPS1\"><xNome>Silva &amp; "
     "Filhos, São João</xNome><vazio/></infDPS></DPS>",
     "DPS", "infDPS", "Id", "URI=\"#DPS1\"", "</DPS>", "São", "http://www.sped.fazenda.gov.br/nfse:infDPS"},
    {"raiz com identificador", "<Lote xmlns=\"urn:lote\" Id=\"L1\">\r\n  <Rps>1</Rps>\n</Lote>\n<!-- fim -->\n", "Lote",
     "", "Id", "URI=\"#L1\"", "</Lote>\n<!-- fim -->\n", "1</Rps>", "urn:lote:Lote"},
    {"documento inteiro", "<Consulta xmlns=\"urn:c\"><Numero>7</Numero></Consulta>", "Consulta", "", "ID", "URI=\"\"",
     "</Consulta>", "7<"},
    {"prefixos e contexto herdado",
     "<e:Envio xmlns:z=\"urn:z\" xmlns:e=\"urn:e\" xmlns:a=\"urn:a\" xml:lang=\"pt\" z:x='1'><e:Pedido>"
     "<e:Inf Id='I1' a:k=\"&lt;&#10;&gt;\"><![CDATA[a < b & c]]></e:Inf></e:Pedido><e:Resto/></e:Envio>",
     "outro:Pedido", "x:Inf", "Id", "URI=\"#I1\"", "</e:Pedido><e:Resto/></e:Envio>", "a <", "urn:e:Inf"},
    {"dentro de outro", "<Envio xmlns=\"urn:p\"><Pedido><Inf Id=\"P\">x</Inf></Pedido></Envio>", "Pedido", "Inf", "Id",
     "URI=\"#P\"", "</Pedido></Envio>", "x</Inf>", "urn:p:Inf"},
    {"elemento sem conteúdo", "<doc><vazio Id=\"V\" n=\"1\" /></doc>", "vazio", "vazio", "Id", "URI=\"#V\"",
     "</vazio></doc>", "1\"", "vazio"},
};

TEST_F(Assinatura, VerificaComOutroProgramaERecusaAlteracao)
{
    const std::pair<TSSLDgst, const char *> digests[] = {
        {dgstSHA1, "#rsa-sha1\""}, {dgstSHA256, "#rsa-sha256\""}, {dgstSHA512, "#rsa-sha512\""}};
    const std::pair<TSSLC14NMode, const char *> modos[] = {
        {cmC14N_INCLUSIVE, "CanonicalizationMethod Algorithm=\"http://www.w3.org/TR/2001/REC-xml-c14n-20010315\""},
        {cmC14N_EXCLUSIVE, "CanonicalizationMethod Algorithm=\"http://www.w3.org/2001/10/xml-exc-c14n#\""}};
    for (const TForma &forma : Formas) {
        for (const auto &[digest, algoritmo] : digests) {
            for (const auto &[modo, canonica] : modos) {
                SCOPED_TRACE(testing::Message() << forma.Nome << ", digest " << int(digest) << ", modo " << int(modo));
                SSL.DigestAssinatura = digest;
                SSL.SSLC14NMode = modo;
                const std::string xml = Declaracao + forma.Xml;
                std::string assinado =
                    SSL.Assinar(xml, forma.DocElemento, forma.InfElemento, "", "", "", forma.Atributo, "");
                const TSaidaPrograma saida = Verificar(assinado, forma.ComId, forma.Atributo);
                EXPECT_EQ(saida.Codigo, 0) << saida.Texto << assinado;
                EXPECT_THAT(assinado, AllOf(HasSubstr(forma.Referencia), HasSubstr(algoritmo), HasSubstr(canonica)));
                EXPECT_TRUE(assinado.ends_with(std::string("</Signature>") + forma.Depois)) << assinado;

                assinado[assinado.find(forma.Assinado)] = 'y';
                const TSaidaPrograma recusa = Verificar(assinado, forma.ComId, forma.Atributo);
                EXPECT_NE(recusa.Codigo, 0) << assinado;
                EXPECT_THAT(recusa.Texto, HasSubstr("(ok/all): 0/1")) << "refused for something else";
            }
        }
    }
}

TEST_F(Assinatura, MudaSoOLugarDaAssinatura)
{
    const std::string antes = Declaracao + "\r\n<a:Doc  xmlns:a='urn:a' ><Doc Id = 'x'>é&#233;<b></b></Doc>\n";
    const std::string assinado = SSL.Assinar(antes + "</a:Doc >\n", "Doc", "Doc", "", "", "", "Id", "Id=\"Ass1\"");
    const std::string inicio =
        antes + "<Signature xmlns=\"http://www.w3.org/2000/09/xmldsig#\" Id=\"Ass1\"><SignedInfo>";
    EXPECT_EQ(assinado.substr(0, inicio.size()), inicio);
    EXPECT_TRUE(assinado.ends_with("</Signature></a:Doc >\n"));
    EXPECT_THAT(assinado, HasSubstr("URI=\"#x\"")); // the inner element of the same name
    EXPECT_EQ(assinado.find('\n', inicio.size()), assinado.size() - 1);
}

TEST_F(Assinatura, IdentificadorSoComNomeExato)
{
    EXPECT_THAT(SSL.Assinar("<d><i Id=\"1\"/></d>", "d", "i", "", "", "", "ID"), HasSubstr("Reference URI=\"\""));
}

TEST_F(Assinatura, FalhasDizemACausa)
{
    const auto falha = [&](const std::string &xml, const std::string &doc) {
        try {
            SSL.Assinar(xml, doc, "");
        } catch (const EDFeException &e) {
            return std::string(e.what());
        }
        return std::string();
    };
    EXPECT_THAT(falha("<a><b></a>", "a"), HasSubstr("não é um XML válido"));
    EXPECT_THAT(falha("", "a"), HasSubstr("não é um XML válido"));
    EXPECT_THAT(falha("<!DOCTYPE a [<!ENTITY e SYSTEM \"file:///etc/hostname\">]><a>&e;</a>", "a"),
                HasSubstr("forma canônica ("));
    EXPECT_THAT(falha("<a/>", "Lote"), HasSubstr("\"Lote\" não existe"));
}

TEST_F(Assinatura, EventoQueAlteraOTextoDevolveSemAssinar)
{
    SSL.AntesDeAssinar = [](std::string &xml, const std::string &doc, const std::string &) {
        if (doc == "a") {
            xml = "<outro/>";
        }
    };
    EXPECT_EQ(SSL.Assinar("<a/>", "a", ""), "<outro/>");
    EXPECT_THAT(SSL.Assinar("<b/>", "b", ""), HasSubstr("<b><Signature "));
}

TEST_F(Assinatura, Resumos)
{
    struct TCaso {
        TSSLDgst Digest;
        TSSLHashOutput Saida;
        const char *Esperado;
    };
    for (const TCaso &c : {
             TCaso{dgstMD5, outHexa, "900150983cd24fb0d6963f7d28e17f72"},
             TCaso{dgstSHA1, outHexa, "a9993e364706816aba3e25717850c26c9cd0d89d"},
             TCaso{dgstSHA1, outBase64, "qZk+NkcGgWq6PiVxeFDCbJzQ2J0="},
             TCaso{dgstSHA256, outHexa, "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad"},
         }) {
        EXPECT_EQ(SSL.CalcHash("abc", c.Digest, c.Saida), c.Esperado);
    }
    EXPECT_EQ(SSL.CalcHash("abc", dgstSHA512, outBinary).size(), 64u);
}

TEST_F(Assinatura, ResumoAssinadoConfereComAChavePublica)
{
    const std::string assinatura = Pasta.Gravar("sig", SSL.CalcHash("1234NF", dgstSHA1, outBinary, true));
    const std::string dados = Pasta.Gravar("dados", "1234NF");
    const std::string certificado = Pasta.Gravar("c.pem", Ambiente().Empresa.Certificado());
    const std::string publica =
        Pasta.Gravar("p.pem", Rodar({"openssl", "x509", "-in", certificado, "-noout", "-pubkey"}).Texto);
    const TSaidaPrograma saida =
        Rodar({"openssl", "dgst", "-sha1", "-verify", publica, "-signature", assinatura, dados});
    EXPECT_EQ(saida.Codigo, 0) << saida.Texto;
}

TEST(Cifra, AESPeloTamanhoDaChave)
{
    // FIPS-197, appendix C
    const std::string claro("\x00\x11\x22\x33\x44\x55\x66\x77\x88\x99\xaa\xbb\xcc\xdd\xee\xff", 16);
    std::string chave;
    for (char c = 0; c < 32; ++c) {
        chave += c;
    }
    const auto primeiro = [&](size_t n) {
        return int(static_cast<unsigned char>(TDFeSSL::CifrarAES(claro, chave.substr(0, n))[0]));
    };
    EXPECT_EQ(primeiro(16), 0x69);
    EXPECT_EQ(primeiro(24), 0xdd);
    EXPECT_EQ(primeiro(32), 0x8e);
    EXPECT_EQ(TDFeSSL::DecifrarAES(TDFeSSL::CifrarAES(claro, chave), chave), claro);
    EXPECT_EQ(TDFeSSL::CifrarAES("", "k"), "");
    EXPECT_EQ(TDFeSSL::CifrarAES("12345678901234567", "k").size(), 32u);
    EXPECT_EQ(TDFeSSL::CifrarAES("a", "k"), TDFeSSL::CifrarAES(std::string("a\0\0", 3), std::string("k\0", 2)));
}

} // namespace
