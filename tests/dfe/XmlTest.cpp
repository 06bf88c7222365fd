#include "dfe/DFeBase.h"
#include "dfe/DFeTexto.h"
#include "dfe/XmlDocument.h"

#include <gtest/gtest.h>

TEST(Xml, TakesWhatServicesSend)
{
    for (const std::string_view texto : {
             "\xEF\xBB\xBF<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<a><b>São</b></a>",
             "  \r\n<a><?xml version='1.0'?><b>São</b></a>",
             "<?xml version=\"1.0\" encoding=\"iso-8859-1\"?><ns2:a><ns2:b xsi:nil=\"false\">São</ns2:b></ns2:a>",
             "<a xmlns=\"u\"><b>S\xE3o</b></a>",
             "<!DOCTYPE a><a><b><![CDATA[São]]></b></a>",
         }) {
        SCOPED_TRACE(texto);
        TXmlDocument documento;
        documento.LoadFromXml(texto);
        EXPECT_EQ(documento.Root().LocalName(), "a");
        EXPECT_EQ(Filho(documento.Root(), "b").Content(), "São");
    }
}

TEST(Xml, RefusesWhatIsNoDocument)
{
    TXmlDocument documento("antes");
    std::string fundo = "x";
    for (int nivel = 0; nivel < 2000; ++nivel)
        fundo = "<a>" + fundo + "</a>";
    for (const std::string_view texto :
         {"", "erro", "<a><b></a>", "<a>A & B</a>", "<?xml version=\"1.0\"?>", "<?xml ", fundo.c_str()}) {
        SCOPED_TRACE(texto);
        EXPECT_THROW(documento.LoadFromXml(texto), EXmlException);
        EXPECT_FALSE(documento.Root());
    }
}

TEST(Xml, ReadsNothingFromOutside)
{
    TXmlDocument documento;
    EXPECT_THROW(documento.LoadFromXml("<!DOCTYPE a [<!ENTITY f SYSTEM \"file:///etc/passwd\">]><a>&f;</a>"),
                 EXmlException);
    std::string bomba = "<!DOCTYPE a [<!ENTITY b0 \"xxxxxxxxxx\">";
    for (int i = 1; i < 12; ++i)
        bomba += "<!ENTITY b" + std::to_string(i) + " \"" +
                 Trocar("..........", ".", "&b" + std::to_string(i - 1) + ";") + "\">";
    EXPECT_THROW(documento.LoadFromXml(bomba + "]><a>&b11;</a>"), EXmlException);
}

TEST(Xml, AnInvoiceCutOutOfItsAnswerStandsAlone)
{
    TXmlDocument documento;
    documento.LoadFromXml(
        "<s:E xmlns:s=\"soap\" xmlns:x=\"xsi\" xmlns=\"nfse\" xmlns:n=\"nao\"><s:B><N é=\"ç&quot;\">\n"
        "<I x:t=\"1\">ã &amp; b</I></N></s:B></s:E>");
    const TXmlNode nota = Filho(Filho(documento.Root(), "B"), "N");
    const std::string cortada = nota.OuterXml();
    EXPECT_EQ(cortada.find("soap"), std::string::npos);
    EXPECT_EQ(cortada.find("nao"), std::string::npos);
    TXmlDocument sozinha;
    sozinha.LoadFromXml(cortada);
    EXPECT_EQ(sozinha.Xml(), cortada);
    EXPECT_NE(cortada.find("xmlns=\"nfse\""), std::string::npos);
    EXPECT_NE(cortada.find("xmlns:x=\"xsi\""), std::string::npos);
    EXPECT_NE(cortada.find("é=\"ç&quot;\""), std::string::npos);
    EXPECT_NE(cortada.find(">ã &amp; b</I></N>"), std::string::npos);
    EXPECT_EQ(Filho(Filho(documento.Root(), "B"), "N").InnerXml(),
              "\n<I xmlns=\"nfse\" xmlns:x=\"xsi\" x:t=\"1\">ã &amp; b</I>");
}

TEST(Xml, Builds)
{
    TXmlDocument documento("DPS", "", "http://nfse");
    TXmlNode raiz = documento.Root();
    raiz.SetAttribute("versao", "1.01");
    raiz.SetAttribute("versao", "1.00");
    raiz.SetAttribute("xsi:type", "x\"y");
    raiz.AddChild("b").SetContent("A & B <\x01> &amp;");
    raiz.AddChild("c").SetContent("<![CDATA[<x/>]]>");
    TXmlNode d = documento.CreateElement("d");
    documento.CreateElement("nunca usado").SetContent("x");
    raiz.AppendChild(d);
    raiz.AppendChild({});
    raiz.InsertBefore(d, Filho(raiz, "c"));
    raiz.InsertBefore(documento.CreateElement("a"), {});
    EXPECT_EQ(documento.Xml(), "<DPS xmlns=\"http://nfse\" versao=\"1.00\" xsi:type=\"x&quot;y\"><a/>"
                               "<b>A &amp; B &lt;&gt; &amp;amp;</b><d/><c><![CDATA[<x/>]]></c></DPS>");
    EXPECT_EQ(Filho(raiz, "d").OuterXml(), "<d xmlns=\"http://nfse\"/>");
    EXPECT_THROW(d.AppendChild(raiz), EXmlException);
    EXPECT_THROW(TXmlNode().AddChild("x"), EXmlException);
    EXPECT_THROW(d.SetNamespace(" "), EXmlException);
    EXPECT_THROW(raiz.SetNamespace("outro"), EXmlException);
    EXPECT_THROW(raiz.SetAttribute("a b", "1"), EXmlException);
}

TEST(Xml, MovedElementsKeepTheirNamespace)
{
    TXmlDocument origem, destino("Lote", "l", "lote");
    origem.LoadFromXml("<r xmlns=\"nfse\" xmlns:p=\"pre\"><Rps><p:Id/></Rps><x/></r>");
    TXmlNode rps = Filho(origem.Root(), "Rps");
    destino.Root().AppendChild(rps);
    EXPECT_EQ(destino.Xml(), "<l:Lote xmlns:l=\"lote\"><Rps xmlns=\"nfse\" xmlns:p=\"pre\"><p:Id/></Rps></l:Lote>");
    EXPECT_EQ(origem.Xml(), "<r xmlns=\"nfse\" xmlns:p=\"pre\"><x/></r>");
    origem.SetRoot(Filho(origem.Root(), "x"));
    EXPECT_EQ(origem.Xml(), "<x xmlns=\"nfse\"/>");
    origem.Clear();
    rps.SetContent("1");
    EXPECT_EQ(Filho(destino.Root(), "Rps").Content(), "1");
}

TEST(Xml, Lists)
{
    TXmlDocument documento;
    documento.LoadFromXml("<a n:k=\" 1 \" xmlns:n=\"u\"> <n:b>1</n:b> <c/> <b>2</b> </a>");
    const TXMLNodeList filhos = documento.Root().NodeList();
    EXPECT_EQ(filhos.Count(), 3u);
    EXPECT_EQ(filhos[2].Content(), "2");
    EXPECT_THROW(filhos[3], EXmlException);
    EXPECT_EQ(filhos.Find("b").Content(), "2");
    EXPECT_EQ(filhos.FindAnyNs("b").Content(), "1");
    EXPECT_EQ(filhos.FindAllAnyNs("b").size(), 2u);
    EXPECT_FALSE(filhos.FindAnyNs("B"));
    EXPECT_EQ(ConteudoAtributo(documento.Root().AttributeList().Find("n:k")), "1");
    EXPECT_EQ(ConteudoAtributo(documento.Root().AttributeList().Find("x")), "");
    EXPECT_FALSE(Filho(Filho(Filho({}, "x"), "y"), "z"));
    EXPECT_EQ(NoOuFilho(documento.Root(), "a"), documento.Root());
    EXPECT_EQ(NoOuFilho(documento.Root(), "c").Name(), "c");
}

TEST(TypedReading, ByKind)
{
    TXmlDocument documento;
    const auto ler = [&](std::string_view texto, TTipoCampo tipo) {
        documento.LoadFromXml(Elemento("v", texto));
        return LerConteudoTipado(documento.Root(), tipo);
    };
    std::string texto = ler("  a b ", tcStr);
    EXPECT_EQ(texto, "a b");
    std::int64_t inteiro = ler("123.456.789.012-34", tcInt);
    EXPECT_EQ(inteiro, 12345678901234);
    double valor = ler("1.234,56", tcDe2);
    EXPECT_EQ(valor, 1234.56);
    EXPECT_TRUE(ler("True", tcBool).Logico());
    EXPECT_FALSE(ler("sim", tcBool).Logico());

    struct TCaso {
        std::string_view Texto;
        TTipoCampo Tipo;
        TDataHora Esperado;
    };
    const TDataHora dia = TDataHora::De(2024, 5, 31);
    for (const TCaso &c : {
             TCaso{"2024-05-31", tcDat, dia},
             TCaso{"2024/05/31 10:20:30", tcDatHor, TDataHora::De(2024, 5, 31, 10, 20, 30)},
             TCaso{"202405", tcDat, TDataHora::De(2024, 5, 1)},
             TCaso{"20240531", tcDatCFe, dia},
             TCaso{"20240531102030", tcDatHorCFe, TDataHora::De(2024, 5, 31, 10, 20, 30)},
             TCaso{"31-05-2024", tcDatVcto, dia},
             TCaso{"2024-05-31T00:00:00", tcDatVcto, dia},
             TCaso{"05/31/2024", tcDatUSA, dia},
             TCaso{"31052024", tcDatBol, dia},
             TCaso{"10:20:30", tcHor, TDataHora::DeHora(10, 20, 30)},
             TCaso{"102030", tcHorCFe, TDataHora::DeHora(10, 20, 30)},
             TCaso{"0000-00-00", tcDat, {}},
             TCaso{"31/05/2024", tcDat, {}},
             TCaso{"", tcDat, {}},
         }) {
        SCOPED_TRACE(c.Texto);
        const TDataHora lida = ler(c.Texto, c.Tipo);
        EXPECT_EQ(lida, c.Esperado);
    }

    documento.LoadFromXml("<v>12345</v>");
    documento.Root().SetFloatIsIntString(true);
    EXPECT_EQ(LerConteudoTipado(documento.Root(), tcDe2).Decimal(), 123.45);
    EXPECT_EQ(LerConteudoTipado({}, tcInt).Inteiro(), 0);
    EXPECT_EQ(LerConteudoTipado({}, tcStr), "");
    EXPECT_THROW(LerConteudoTipado(documento.Root(), static_cast<TTipoCampo>(99)), EXmlException);
}
