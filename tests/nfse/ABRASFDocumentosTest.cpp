// RPS and invoices of ABRASF 1.00 and 2.0x: written, read back, and as INI text.

#include "tests/apoio/ElementosDoSchema.h"
#include "tests/nfse/ABRASFApoio.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <functional>

using testing::AllOf;
using testing::HasSubstr;
using testing::Not;

namespace {

using TMudanca = std::function<void(TNFSe &)>;

class ABRASFDocumentos : public testing::Test {
protected:
    TNFSeXProvider &Provedor(const std::string &versao)
    {
        abrasf::Usar(Componente, versao);
        return Componente.ProvedorSelecionado();
    }
    std::string Escrever(const std::string &versao, TNFSe nota)
    {
        std::string xml;
        std::vector<std::string> alertas;
        Provedor(versao).GerarXml(nota, xml, alertas);
        return xml;
    }
    std::string Escrever(const std::string &versao, const TMudanca &mudar)
    {
        TNFSe nota;
        abrasf::Preencher(nota);
        mudar(nota);
        return Escrever(versao, nota);
    }
    TNFSe Ler(const std::string &versao, const std::string &xml)
    {
        TNFSe nota;
        TtpXML tipo{};
        std::string texto;
        Provedor(versao).LerXML(xml, nota, tipo, texto);
        return nota;
    }

    TNFSeX Componente;
};

const struct {
    const char *Nome;
    TMudanca Mudar;
} Variantes[] = {
    {"completa", [](TNFSe &) {}},
    {"sem retenção",
     [](TNFSe &n) {
         n.Servico.Valores.IssRetido = stNormal;
         n.Servico.ResponsavelRetencao = rtNenhum;
     }},
    {"só o serviço",
     [](TNFSe &n) {
         n.Tomador = {};
         n.Intermediario = {};
         n.ConstrucaoCivil = {};
         n.RpsSubstituido = {};
         n.RegimeEspecialTributacao = retNenhum;
     }},
    {"tomador sem estado",
     [](TNFSe &n) {
         n.Tomador.Endereco.UF.clear();
         n.Tomador.IdentificacaoTomador.CpfCnpj = "12345678909";
     }},
    {"tomador no exterior",
     [](TNFSe &n) {
         n.Tomador.IdentificacaoTomador = {};
         n.Tomador.IdentificacaoTomador.Nif = "NIF 77";
         n.Tomador.Endereco.CodigoMunicipio = "9999999";
         n.Tomador.Endereco.UF = "EX";
         n.Tomador.Endereco.CodigoPais = 2496;
     }},
    {"um por cento", [](TNFSe &n) { n.Servico.Valores.Aliquota = 1; }},
    {"todos os valores",
     [](TNFSe &n) {
         n.Prestador.IdentificacaoPrestador.CpfCnpj = "12345678909";
         n.Intermediario.Identificacao.CpfCnpj = "11222333000181";
         n.Intermediario.Identificacao.InscricaoMunicipal = "5544";
         n.Servico.CodigoPais = 1058;
         n.Servico.NumeroProcesso = "2026-77";
         n.Servico.CodigoNBS = "101011100";
         TValores &v = n.Servico.Valores;
         v.BaseCalculo = 1400.5;
         v.ValorCofins = 45.02;
         v.ValorInss = 165.06;
         v.ValorIr = 22.51;
         v.ValorCsll = 15.01;
         v.OutrasRetencoes = 1.02;
         v.ValorIssRetido = 70.03;
         v.DescontoIncondicionado = 3.03;
         v.ValorLiquidoNfse = 1159.05;
     }},
    {"sem item da lista", [](TNFSe &n) { n.Servico.ItemListaServico.clear(); }},
};

// An RPS may be loaded and sent again: nothing in it may change by that.
TEST_F(ABRASFDocumentos, RpsLidoVoltaIgual)
{
    for (const char *versao : {"1.00", "2.01", "2.02", "2.04"})
        for (const auto &v : Variantes) {
            SCOPED_TRACE(std::string(versao) + ", " + v.Nome);
            const std::string xml = Escrever(versao, v.Mudar);
            EXPECT_EQ(Escrever(versao, Ler(versao, xml)), xml);
        }
}

// Layout 1.00 has no code for it: the tax would be worked out anew.
TEST_F(ABRASFDocumentos, ExportacaoLidaContinuaSemIss)
{
    const std::string xml = Escrever("1.00", [](TNFSe &n) {
        n.NaturezaOperacao = no1;
        n.Servico.Valores.IssRetido = stNormal;
        n.Servico.Valores.ValorIss = 0;
    });
    EXPECT_EQ(Provedor("1.00").NotaCompleta(Ler("1.00", xml)).Servico.Valores.ValorIss, 0);
}

TEST_F(ABRASFDocumentos, EscreveTudoOQueOSchemaConhece)
{
    const std::string pasta = PASTA_REFERENCIA "/schemas/";
    if (!std::filesystem::exists(pasta))
        GTEST_SKIP() << "published schemas not found in " << pasta;
    const struct {
        const char *Versao, *Schema, *Tipo, *Elemento;
        std::vector<std::string> DasCidades; // groups that only some cities' own classes write
    } casos[] = {
        {"1.00", "municipais/NATALENSE/nfse.xsd", "tcInfRps", "InfRps", {}},
        {"2.01", "abrasf/2.01/nfse_v2_01.xsd", "tcInfDeclaracaoPrestacaoServico", "InfDeclaracaoPrestacaoServico", {}},
        {"2.02", "abrasf/2.02/nfse_v2_02.xsd", "tcInfDeclaracaoPrestacaoServico", "InfDeclaracaoPrestacaoServico", {}},
        {"2.04",
         "abrasf/2.04/nfse_v2-04.xsd",
         "tcInfDeclaracaoPrestacaoServico",
         "InfDeclaracaoPrestacaoServico",
         {"/Deducao", "/Evento", "/InformacoesComplementares", "/Servico/IdentifNaoExigibilidade",
          "/Servico/Valores/ValTotTributos"}},
    };
    for (const auto &c : casos) {
        SCOPED_TRACE(c.Versao);
        TElementosDoSchema elementos({pasta + c.Schema}, c.Tipo);
        for (const auto &v : Variantes)
            elementos.Riscar(Escrever(c.Versao, v.Mudar), c.Elemento);
        for (const std::string &grupo : c.DasCidades)
            EXPECT_GT(std::erase_if(elementos.Faltam, [&](const auto &e) { return e.starts_with(grupo); }), 0u);
        EXPECT_THAT(elementos.Faltam, testing::IsEmpty());
    }
}

TEST_F(ABRASFDocumentos, IniLidoDaOMesmoDocumento)
{
    for (const char *versao : {"1.00", "2.02", "2.04"})
        for (const auto &v : Variantes) {
            SCOPED_TRACE(std::string(versao) + ", " + v.Nome);
            TNFSe nota, lida;
            abrasf::Preencher(nota);
            v.Mudar(nota);
            TNFSeXProvider &provedor = Provedor(versao);
            const std::string ini = provedor.GerarIni(nota);
            provedor.LerIni(ini, lida);
            EXPECT_EQ(Escrever(versao, lida), Escrever(versao, nota));
        }
}

TEST_F(ABRASFDocumentos, GruposSegundoOsDados)
{
    const auto semTomador = [](TNFSe &n) { n.Tomador = {}; };
    const auto exterior = [](TNFSe &n) {
        n.Tomador.Endereco.UF = "EX";
        n.Tomador.Endereco.CodigoPais = 1064;
        n.Tomador.IdentificacaoTomador.Nif = "N1";
    };
    const struct {
        const char *Nome, *Versao;
        TMudanca Mudar;
        testing::Matcher<std::string> Documento;
    } casos[] = {
        {"sem tomador", "2.02", semTomador, Not(HasSubstr("<Tomador"))},
        {"só o e-mail do tomador", "2.02",
         [](TNFSe &n) {
             n.Tomador = {};
             n.Tomador.Contato.Email = "a@b.example";
         },
         HasSubstr("<Tomador><Contato><Email>a@b.example</Email></Contato></Tomador>")},
        {"exterior em 2.04", "2.04", exterior,
         AllOf(HasSubstr("<NifTomador>N1</NifTomador><RazaoSocial>"),
               HasSubstr("<EnderecoExterior><CodigoPais>1064</CodigoPais>"), Not(HasSubstr("<Endereco>")))},
        {"exterior em 2.02", "2.02", exterior,
         AllOf(HasSubstr("<Endereco><Endereco>"), Not(HasSubstr("NifTomador")), Not(HasSubstr("Exterior")))},
        // A country that nobody filled in is Brazil.
        {"país não informado", "2.04", [](TNFSe &n) { n.Tomador.Endereco.CodigoPais = 0; },
         AllOf(HasSubstr("<Cep>13010002</Cep>"), Not(HasSubstr("EnderecoExterior")))},
        {"só a ART", "2.02", [](TNFSe &n) { n.ConstrucaoCivil.CodigoObra.clear(); },
         HasSubstr("<ConstrucaoCivil><Art>ART-9</Art></ConstrucaoCivil>")},
        {"só a ART em 1.00", "1.00", [](TNFSe &n) { n.ConstrucaoCivil.CodigoObra.clear(); },
         Not(HasSubstr("ConstrucaoCivil"))},
        {"identificadores", "2.02", [](TNFSe &) {},
         AllOf(HasSubstr("<InfDeclaracaoPrestacaoServico Id=\"Dec_12A1\">"), HasSubstr("<Rps><IdentificacaoRps>"))},
        {"quebra de linha", "2.02", [](TNFSe &) {}, HasSubstr("Reforma do moinho;Primeira etapa: telhado")},
        {"quebra de linha em 1.00", "1.00", [](TNFSe &n) { n.Servico.Discriminacao = "Um\r\ndois"; },
         HasSubstr("<Discriminacao>Um;dois</Discriminacao>")},
    };
    for (const auto &c : casos) {
        SCOPED_TRACE(c.Nome);
        EXPECT_THAT(Escrever(c.Versao, c.Mudar), c.Documento);
    }
}

TEST_F(ABRASFDocumentos, LeNotaEmitida2x)
{
    const TNFSe n = Ler("2.02", R"(<ns2:CompNfse xmlns:ns2="http://www.abrasf.org.br/nfse.xsd"><ns2:Nfse versao="2.02">
<ns2:InfNfse Id="NFSe_345"><ns2:Numero>345</ns2:Numero><ns2:CodigoVerificacao>AB-9</ns2:CodigoVerificacao>
<ns2:DataEmissao>2026-11-05T15:01:02-03:00</ns2:DataEmissao>
<ns2:OutrasInformacoes>Veja em https://nfse.example/345 agora</ns2:OutrasInformacoes>
<ns2:ValoresNfse><ns2:BaseCalculo>1400.00</ns2:BaseCalculo><ns2:Aliquota>0.05</ns2:Aliquota>
<ns2:ValorIss>70.00</ns2:ValorIss><ns2:ValorLiquidoNfse>1500.00</ns2:ValorLiquidoNfse></ns2:ValoresNfse>
<ns2:PrestadorServico><ns2:IdentificacaoPrestador><ns2:CpfCnpj><ns2:Cnpj>12345678000195</ns2:Cnpj></ns2:CpfCnpj>
</ns2:IdentificacaoPrestador><ns2:RazaoSocial>Obras Boa &amp;amp; Bela</ns2:RazaoSocial>
<ns2:Endereco><ns2:CodigoMunicipio>3509502</ns2:CodigoMunicipio></ns2:Endereco></ns2:PrestadorServico>
<ns2:DeclaracaoPrestacaoServico><ns2:InfDeclaracaoPrestacaoServico>
<ns2:Rps><ns2:IdentificacaoRps><ns2:Numero>12</ns2:Numero><ns2:Serie>A1</ns2:Serie><ns2:Tipo>1</ns2:Tipo>
</ns2:IdentificacaoRps><ns2:DataEmissao>2026-11-05</ns2:DataEmissao><ns2:Status>1</ns2:Status></ns2:Rps>
<ns2:Competencia>2026-11-01</ns2:Competencia><ns2:Servico><ns2:Valores><ns2:ValorServicos>1500.00</ns2:ValorServicos>
<ns2:ValorPis>10.00</ns2:ValorPis></ns2:Valores><ns2:IssRetido>1</ns2:IssRetido>
<ns2:CodigoTributacaoMunicipio>07.02</ns2:CodigoTributacaoMunicipio><ns2:Discriminacao>Um;dois</ns2:Discriminacao>
<ns2:CodigoMunicipio>3550308</ns2:CodigoMunicipio><ns2:ExigibilidadeISS>77</ns2:ExigibilidadeISS></ns2:Servico>
<ns2:Tomador><ns2:RazaoSocial>Moinho</ns2:RazaoSocial></ns2:Tomador>
<ns2:NaturezaOperacao>código novo</ns2:NaturezaOperacao>
</ns2:InfDeclaracaoPrestacaoServico></ns2:DeclaracaoPrestacaoServico></ns2:InfNfse></ns2:Nfse>
<ns2:NfseCancelamento><ns2:Confirmacao Id="C1"><ns2:Pedido><ns2:InfPedidoCancelamento>
<ns2:CodigoCancelamento>2</ns2:CodigoCancelamento></ns2:InfPedidoCancelamento></ns2:Pedido>
<ns2:DataHora>2026-11-06T09:00:00</ns2:DataHora></ns2:Confirmacao></ns2:NfseCancelamento></ns2:CompNfse>)");

    const TValores &v = n.Servico.Valores;
    EXPECT_EQ(n.tpXML, txmlNFSe);
    EXPECT_EQ(n.Numero, "345");
    EXPECT_EQ(n.infNFSe.ID, "NFSe_345");
    EXPECT_EQ(n.DataEmissao, TDataHora::De(2026, 11, 5, 15, 1, 2));
    EXPECT_EQ(n.Link, "https://nfse.example/345");
    EXPECT_EQ(n.IdentificacaoRps.Numero + n.IdentificacaoRps.Serie, "12A1");
    EXPECT_EQ(n.Prestador.RazaoSocial, "Obras Boa & Bela");
    EXPECT_EQ(n.Prestador.Endereco.xMunicipio + n.Prestador.Endereco.UF, "CampinasSP");
    EXPECT_EQ(n.Servico.ItemListaServico, "07.02");
    EXPECT_EQ(n.Servico.Discriminacao, "Um\r\ndois");
    EXPECT_EQ(n.Servico.MunicipioPrestacaoServico, "São Paulo/SP");
    EXPECT_DOUBLE_EQ(v.Aliquota, 5);
    EXPECT_DOUBLE_EQ(v.ValorIss, 0); // withheld
    EXPECT_DOUBLE_EQ(v.ValorIssRetido, 70);
    EXPECT_DOUBLE_EQ(v.ValorLiquidoNfse, 1420);
    EXPECT_EQ(n.SituacaoNfse, snCancelado);
    EXPECT_EQ(n.NfseCancelamento.DataHora, TDataHora::De(2026, 11, 6, 9, 0, 0));
    EXPECT_EQ(n.NfseCancelamento.Pedido.CodigoCancelamento, "2");
}

// Several services of one invoice: their sum, and the ISS withheld once.
TEST_F(ABRASFDocumentos, NotaDeduzidaNaoFazDoRpsUmaNota)
{
    const std::string deducao = "<Deducao><IdentificacaoDocumentoDeducao><IdentificacaoNfse><NumeroNfse>9</NumeroNfse>"
                                "</IdentificacaoNfse></IdentificacaoDocumentoDeducao></Deducao>";
    const TNFSe lida = Ler("2.04", InserirNoElemento(Escrever("2.04", [](TNFSe &) {}), "InfDeclaracaoPrestacaoServico",
                                                     deducao + deducao, true));
    EXPECT_EQ(lida.tpXML, txmlRPS);
    EXPECT_EQ(lida.Servico.Valores.ValorServicos, 1500.5);
}

TEST_F(ABRASFDocumentos, SomaAListaDeServicos)
{
    const auto servico = [](const std::string &valor, const std::string &iss) {
        return "<Servico><Valores><ValorServicos>" + valor + "</ValorServicos><ValorIss>" + iss +
               "</ValorIss></Valores><IssRetido>1</IssRetido><ItemListaServico>7.02</ItemListaServico>"
               "<Discriminacao>S" +
               valor + "</Discriminacao></Servico>";
    };
    const TNFSe n = Ler("2.02", "<Nfse><InfNfse><Numero>1</Numero><DeclaracaoPrestacaoServico><ListaServicos>" +
                                    servico("100.10", "5.01") + servico("200.20", "10.01") +
                                    "</ListaServicos></DeclaracaoPrestacaoServico></InfNfse></Nfse>");
    EXPECT_EQ(n.Servico.ItemServico.Count(), 2u);
    EXPECT_DOUBLE_EQ(n.Servico.Valores.ValorServicos, 300.3);
    EXPECT_DOUBLE_EQ(n.Servico.Valores.ValorIssRetido, 15.02);
    EXPECT_DOUBLE_EQ(n.Servico.Valores.ValorLiquidoNfse, 285.28);
}

TEST_F(ABRASFDocumentos, LeNotaEmitida1x)
{
    const std::string conteudo =
        "<Numero>77</Numero><DataEmissao>2026-11-05T15:01:02</DataEmissao>"
        "<IdentificacaoRps><Numero>12</Numero><Serie>A1</Serie></IdentificacaoRps>"
        "<LinkVisualizacaoNfse>https://nfse.example/?a=1&amp;amp;b=2</LinkVisualizacaoNfse>"
        "<Servico><Valores><ValorServicos>1000</ValorServicos><ValorPis>10</ValorPis><IssRetido>1</IssRetido>"
        "<ValorIss>50</ValorIss></Valores><CodigoMunicipio>3509502</CodigoMunicipio></Servico>"
        "<PrestadorServico><IdentificacaoPrestador><Cnpj>2345678000195</Cnpj></IdentificacaoPrestador>"
        "</PrestadorServico>";
    for (const std::string &nfse : {"<InfNfse>" + conteudo + "</InfNfse>",
                                    // the content beside the identification
                                    "<IdentificacaoNfse><Numero>77</Numero></IdentificacaoNfse>" + conteudo}) {
        SCOPED_TRACE(nfse);
        const TNFSe n =
            Ler("1.00", "<CompNfse><tcCompNfse><Nfse>" + nfse +
                            "</Nfse><NfseCancelamento><Confirmacao><DataHoraCancelamento>2026-11-06T09:00:00"
                            "</DataHoraCancelamento></Confirmacao></NfseCancelamento></tcCompNfse></CompNfse>");
        EXPECT_EQ(n.Numero, "77");
        EXPECT_EQ(n.Prestador.IdentificacaoPrestador.CpfCnpj, "02345678000195");
        EXPECT_EQ(n.Servico.MunicipioPrestacaoServico, "Campinas/SP");
        EXPECT_DOUBLE_EQ(n.Servico.Valores.ValorIss, 50);
        EXPECT_DOUBLE_EQ(n.Servico.Valores.ValorIssRetido, 50);
        EXPECT_DOUBLE_EQ(n.Servico.Valores.ValorLiquidoNfse, 940);
        EXPECT_EQ(n.SituacaoNfse, snCancelado);
    }
}

TEST_F(ABRASFDocumentos, SituacaoDaNotaEmitida)
{
    const std::string nota = "<CompNfse><Nfse><InfNfse><Numero>1</Numero></InfNfse></Nfse>";
    const struct {
        std::string Grupo;
        TStatusNFSe Situacao;
    } casos[] = {
        {"", snNormal},
        {"<NfseCancelamento><Confirmacao><Pedido/></Confirmacao></NfseCancelamento>", snNormal},
        {"<NfseCancelamento><Confirmacao><InfConfirmacaoCancelamento><Sucesso>false</Sucesso>"
         "<DataHora>2026-11-06T09:00:00</DataHora></InfConfirmacaoCancelamento></Confirmacao></NfseCancelamento>",
         snNormal},
        {"<NfseCancelamento><ConfirmacaoCancelamento><DataHora>2026-11-06T09:00:00</DataHora>"
         "</ConfirmacaoCancelamento></NfseCancelamento>",
         snCancelado},
        {"<NfseSubstituicao><SubstituicaoNfse><NfseSubstituidora>2</NfseSubstituidora></SubstituicaoNfse>"
         "</NfseSubstituicao>",
         snSubstituido},
    };
    for (const char *versao : {"1.00", "2.02"})
        for (const auto &c : casos) {
            SCOPED_TRACE(std::string(versao) + " " + c.Grupo);
            EXPECT_EQ(Ler(versao, nota + c.Grupo + "</CompNfse>").SituacaoNfse, c.Situacao);
        }
}

TEST_F(ABRASFDocumentos, IniComChavesAntigasOuAusentes)
{
    TNFSeXProvider &provedor = Provedor("2.02");
    TNFSe n;
    n.IdentificacaoRps.Numero = "5";
    provedor.LerIni("[IdentificacaoNFSe]\nTipoXML=NFSe\nNumero=9\n[Tomador]\nRazaoSocial=Moinho\n"
                    "[Itens001]\nDescricao=Um\n[Itens003]\nDescricao=Três\n",
                    n);
    EXPECT_EQ(n.tpXML, txmlNFSe);
    EXPECT_EQ(n.Numero, "9");
    EXPECT_EQ(n.IdentificacaoRps.Numero, "");
    EXPECT_EQ(n.Tomador.AtualizaTomador, snSim);
    EXPECT_EQ(n.Tomador.TomadorExterior, snNao);
    EXPECT_EQ(n.Servico.ItemServico.Count(), 1u);
}

} // namespace
