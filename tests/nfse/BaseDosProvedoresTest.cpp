// What a provider gets from its base by a setting or a line in a table.

#include "dfe/DFeArquivos.h"
#include "nfse/core/NFSeXProviderProprio.h"
#include "nfse/layouts/abrasf/ABRASF.Operacoes.h"
#include "tests/nfse/ABRASFApoio.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using testing::HasSubstr;
using testing::Not;

namespace {

TOperacoesWS OperacoesDoTeste;
bool UsaXMLNameSpace = false;

class TCliente : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;
    TOperacoesWS Operacoes() const override { return OperacoesDoTeste; }
};

class TEscritor : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    bool GerarXml() override
    {
        TXmlNode nota = CreateElement("nota");
        Document.SetRoot(nota);
        nota.AppendChild(AddNode(tcStr, "#1", "rps", 1, 15, 1, NFSe->IdentificacaoRps.Numero));
        return true;
    }
};

// Like most readers, it also assigns what the document does not have.
class TLeitor : public TNFSeRClass {
public:
    using TNFSeRClass::TNFSeRClass;
    bool LerXml() override
    {
        Document.LoadFromXml(Arquivo);
        tpXML = txmlNFSe;
        const TXmlNode nota = Document.Root();
        NFSe->Numero = Texto(nota, "numero");
        NFSe->CodigoVerificacao = Texto(nota, "codigo");
        NFSe->IdentificacaoRps.Numero = Texto(nota, "rps");
        NFSe->IdentificacaoRps.Serie = Texto(nota, "serie");
        return true;
    }
};

class TProprio : public TProviderCom<TNFSeProviderProprio, TEscritor, TLeitor, TCliente> {
public:
    using TProviderCom::GuardarNfseRetornada;
    using TProviderCom::TProviderCom;
    using TProviderCom::Transmitir;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.ModoEnvio = meUnitario;
        ConfigGeral.ConsultaLote = ConfigGeral.ConsultaNFSe = ConfigSchemas.Validar = false;
        if (UsaXMLNameSpace)
            SetXmlNameSpace(XMLNameSpaceDaCidade());
    }

protected:
    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override { Response.NumeroNota = "77"; }
};

class BaseDosProvedores : public testing::Test {
protected:
    BaseDosProvedores()
    {
        static const TLinhaDeProvedor tabela[] = {{proBetha, Qualquer, Qualquer, Criar<TProprio>}};
        TNFSeXProviderManager::Registrar(tabela);
        OperacoesDoTeste = {.Linhas = {{tmGerar, "Gerar"}}};
        UsaXMLNameSpace = false;
    }

    TProprio &Usar(const std::string &cidade = {})
    {
        Componente = std::make_unique<TNFSeX>();
        Componente->AoTransmitir = [this](const std::string &acao, const std::string &envio) {
            Enviado = acao + " " + envio;
            return "<ok/>";
        };
        Enviado.clear();
        Componente->Configuracoes.WebServices.Params =
            "[3550308]\nProvedor=Betha\nHomRecepcionar=http://127.0.0.1:9/\nProNameSpace=urn:producao\n" + cidade;
        Componente->Configuracoes.Geral.SetCodigoMunicipio(3550308);
        TNFSe &nota = Componente->NotasFiscais.New().NFSe;
        nota.Numero = "5"; // the draft's own
        nota.IdentificacaoRps = {"12", "A1", trRPS};
        return dynamic_cast<TProprio &>(Componente->ProvedorSelecionado());
    }

    // Action and body that went out, or the error.
    std::string Emitir()
    {
        Componente->Emitir("1");
        const TNFSeEventoCollection &erros = Componente->WebService.Emite.Erros;
        EXPECT_EQ(Enviado.empty(), erros.Count() > 0);
        return erros.Count() > 0 ? erros.Items[0].Descricao : Enviado;
    }

    std::unique_ptr<TNFSeX> Componente;
    std::string Enviado;
};

TEST_F(BaseDosProvedores, NomesVemDaCidadeOuDoPublicado)
{
    const struct {
        std::optional<std::string> NameSpace, SoapAction;
        std::string Cidade, Comeco, Trecho;
    } casos[] = {
        {"urn:p", "urn:a", "", "urn:a#GERAR ",
         "xmlns:t=\"urn:p\"><soapenv:Header/><soapenv:Body><Gerar xmlns=\"urn:p\">"},
        {"urn:p", "urn:a", "HomNameSpace=urn:c\nHomSoapAction=urn:d", "urn:d#GERAR ", "<Gerar xmlns=\"urn:c\">"},
        {{}, "{ns}", "HomNameSpace=urn:c", "urn:c#GERAR ", "xmlns:t=\"urn:c\""},
        {"urn:p", "", "", "#GERAR ", ""},
        {{}, "urn:a", "", "Erro", "chave HomNameSpace da cidade 3550308"},
        {"urn:p", {}, "", "Erro", "chave HomSoapAction da cidade 3550308"},
    };
    OperacoesDoTeste.Corpo = "<{op} xmlns=\"{ns}\">{msg}</{op}>";
    OperacoesDoTeste.Acao = "{acao}#{OP}";
    OperacoesDoTeste.Declaracoes = {"xmlns:t=\"{ns}\""};
    for (const auto &c : casos) {
        OperacoesDoTeste.NameSpace = c.NameSpace;
        OperacoesDoTeste.SoapAction = c.SoapAction;
        Usar(c.Cidade);
        EXPECT_THAT(Emitir(), testing::AllOf(testing::StartsWith(c.Comeco), HasSubstr(c.Trecho)));
    }
}

TEST_F(BaseDosProvedores, SemONameSpaceDosDocumentosNadaSai)
{
    UsaXMLNameSpace = true;
    Usar();
    EXPECT_THAT(Emitir(), HasSubstr("chave HomXMLNameSpace da cidade 3550308"));
    EXPECT_EQ(Usar("HomXMLNameSpace=urn:x").ConfigMsgDados.XmlRps.xmlns, "urn:x");
    EXPECT_THAT(Emitir(), HasSubstr("<nota>"));
}

TEST_F(BaseDosProvedores, UmLayoutProprioEnviaODocumentoComoE)
{
    Usar();
    EXPECT_THAT(Emitir(), HasSubstr("<soapenv:Body><nota><rps>12</rps></nota></soapenv:Body>"));
}

TEST_F(BaseDosProvedores, EscolheOperacoes)
{
    const TOperacoesWS o = OperacoesABRASFv2().Somente({tmGerar, tmCancelarNFSe}).Sem({tmGerar, tmTeste});
    ASSERT_EQ(o.Linhas.size(), 1U);
    EXPECT_EQ(o.Linhas[0].Op, "CancelarNfse");
}

TEST_F(BaseDosProvedores, SoTrocaAFormaQueOCorpoTem)
{
    const std::string texto = OperacoesABRASFv2().Corpo, cdata = EmCDATA(texto);
    EXPECT_THAT(cdata, HasSubstr("{cab:cdata}"));
    EXPECT_THAT(cdata, HasSubstr("{msg:cdata}"));
    EXPECT_EQ(EmTexto(cdata), texto);
    EXPECT_THROW(EmCDATA(cdata), EDFeException);
    EXPECT_THROW(EmTexto("{msg}"), EDFeException);
}

TEST_F(BaseDosProvedores, SchemasPorCidadeEAmbiente)
{
    TProprio &provedor = Usar();
    const std::string pasta = provedor.GetSchemaPath();
    provedor.ConfigSchemas.PastaPorAmbiente = true;
    EXPECT_EQ(provedor.GetSchemaPath(), JuntarCaminho(pasta + "Homologacao", ""));
    provedor.ConfigSchemas.PastaPorCidade = true;
    EXPECT_EQ(provedor.GetSchemaPath(), JuntarCaminho(JuntarCaminho(pasta + "3550308", "Homologacao"), ""));
}

TEST_F(BaseDosProvedores, ARespostaCompletaODocumento)
{
    const struct {
        std::string Documento, SerieRps, Guardado;
    } casos[] = {
        {"<n><rps>12</rps></n>", "", "77 V1 http://nota 12/A1"},
        {"<n><numero>2026/77</numero><codigo>V2</codigo><rps>012</rps><serie>NF</serie></n>", "A1",
         "2026/77 V2 http://nota 12/A1"},
        {"<n><rps>12</rps><serie>B</serie></n>", "B", "77 V1 http://nota 12/B"}, // must not pass for the RPS of A1
        {"<n>", "", "77 V1 http://nota 12/A1"},
    };
    for (const auto &c : casos) {
        TNFSeConsultaLoteRpsResponse resposta;
        const TNFSe &n = Usar()
                             .GuardarNfseRetornada(resposta, {.Xml = c.Documento,
                                                              .NumeroNFSe = "77",
                                                              .NumeroRps = "12",
                                                              .SerieRps = c.SerieRps,
                                                              .CodigoVerificacao = "V1",
                                                              .Link = "http://nota"})
                             .NFSe;
        EXPECT_EQ(n.Numero + " " + n.CodigoVerificacao + " " + n.Link + " " + n.IdentificacaoRps.Numero + "/" +
                      n.IdentificacaoRps.Serie,
                  c.Guardado);
    }
}

TEST_F(BaseDosProvedores, UmPedidoAvulsoNaoDeixaOComponenteOcupado)
{
    TProprio &provedor = Usar();
    TNFSeEmiteResponse resposta;
    provedor.Transmitir(resposta, tmGerar, "<a/>", "");
    EXPECT_EQ(Componente->Status(), stNFSeIdle);
    EXPECT_THROW(provedor.Transmitir(resposta, tmCancelarNFSe, "<a/>", ""), EDFeException);
    EXPECT_EQ(Componente->Status(), stNFSeIdle);
}

class ABRASF2 : public testing::Test {
protected:
    ABRASF2()
    {
        abrasf::Usar(Componente, "2.04");
        abrasf::Preencher(Nota);
    }
    std::string Escrever(bool comIBSCBS)
    {
        const auto escritor = CriarConfigurado<TNFSeW_ABRASFv2>(Componente.ProvedorSelecionado());
        escritor->NFSe = &Nota;
        escritor->GerarIBSCBSNaDeclaracao = comIBSCBS;
        escritor->GerarXml();
        return escritor->Document.Xml();
    }
    TNFSe Ler(const std::string &xml)
    {
        TNFSe lida;
        TtpXML tipo{};
        std::string texto;
        Componente.ProvedorSelecionado().LerXML(xml, lida, tipo, texto);
        return lida;
    }

    TNFSeX Componente;
    TNFSe Nota;
};

TEST_F(ABRASF2, IBSCBSFechaADeclaracao)
{
    EXPECT_THAT(Escrever(true), Not(HasSubstr("IBSCBS")));
    Nota.IBSCBS.valores.trib.gIBSCBS.CST = cst200;
    EXPECT_THAT(Escrever(false), Not(HasSubstr("IBSCBS")));
    EXPECT_THAT(Escrever(true), HasSubstr("</IBSCBS></InfDeclaracaoPrestacaoServico>"));
    EXPECT_EQ(Ler(Escrever(true)).IBSCBS.valores.trib.gIBSCBS.CST, cst200);
}

TEST_F(ABRASF2, SoUmPaisEstrangeiroFazOTomadorDoExterior)
{
    for (const auto &[pais, uf] : {std::pair{"2496", "EX"}, {"1058", "SP"}, {"", "SP"}}) {
        const std::string exterior = GrupoXml("EnderecoExterior", Elemento("CodigoPais", pais));
        EXPECT_EQ(Ler(Trocar(Escrever(false), "</Tomador>", exterior + "</Tomador>")).Tomador.Endereco.UF, uf) << pais;
    }
}

} // namespace
