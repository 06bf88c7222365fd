#include "dfe/DFeBase.h"
#include "dfe/DFeConversao.h"
#include "dfe/DFeTexto.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <ctime>

namespace {

// Follows the wire: what a service sees after decoding the element that carries a document as text.
std::string DecodificarComoServico(std::string texto)
{
    for (const auto &[de, para] : {std::pair{"&lt;", "<"}, {"&gt;", ">"}, {"&quot;", "\""}, {"&amp;", "&"}})
        texto = Trocar(texto, de, para);
    return texto;
}

} // namespace

TEST(Markup, DocumentSentAsTextArrivesAsItWas)
{
    for (const std::string_view documento : {
             "<Rps><Nome>Silva &amp; Filhos</Nome></Rps>",
             "<Rps><D>1 &lt; 2 &quot;x&quot; &#38; y</D></Rps>",
             "<Rps a=\"1\">simples</Rps>",
             "<Rps><D>um&#xD;&#xA;dois; digitado: &amp;lt; &amp;#xD;</D></Rps>",
         }) {
        SCOPED_TRACE(documento);
        const std::string enviado = EmbutirComoTexto(documento);
        EXPECT_EQ(enviado.find('<'), std::string::npos);
        EXPECT_EQ(DecodificarComoServico(enviado), documento);
    }
}

TEST(Markup, AnswersAreDecodedWithoutBreakingThem)
{
    struct TCaso {
        std::string_view Recebido, Esperado;
    };
    for (const TCaso &c : {
             TCaso{"&lt;a&gt;Jo&atilde;o&lt;/a&gt;", "<a>João</a>"},
             TCaso{"&lt;a&gt;Silva &amp;amp; Filhos&lt;/a&gt;", "<a>Silva &amp; Filhos</a>"},
             TCaso{"&lt;a&gt;1 &amp;lt; 2&lt;/a&gt;", "<a>1 &lt; 2</a>"},
             TCaso{"<?xml version=\"1.0\"?><a>Silva &amp; Filhos</a>",
                   "<?xml version=\"1.0\"?><a>Silva &amp; Filhos</a>"},
             TCaso{"<a>1 &lt; 2</a>", "<a>1 &lt; 2</a>"},
             TCaso{"&lt;a&gt;&lt;?xml version='1.0'?&gt;&lt;b/&gt;&lt;/a&gt;", "<a><?xml version='1.0'?><b/></a>"},
             TCaso{"sem referências", "sem referências"},
             TCaso{"<r><![CDATA[<a>Jo&atilde;o &lt;joao@x.br&gt;</a>]]></r>",
                   "<r><![CDATA[<a>João &lt;joao@x.br&gt;</a>]]></r>"},
             TCaso{"<r>&lt;a&gt;&lt;![CDATA[x &amp;lt; y]]&gt;&lt;/a&gt;</r>", "<r><a><![CDATA[x &lt; y]]></a></r>"},
             TCaso{"<r>&lt;a&gt;em &amp;lt;b&amp;gt;A&amp;lt;/b&amp;gt;&lt;/a&gt;</r>",
                   "<r><a>em &lt;b&gt;A&lt;/b&gt;</a></r>"},
             TCaso{"<r>&lt;a&gt;Jo&amp;atilde;o &amp;lt;j@x&amp;gt; &amp; B&lt;/a&gt;</r>",
                   "<r><a>João &lt;j@x&gt; &amp; B</a></r>"},
             TCaso{"<r>&lt;a&#xD;\nb='1'&gt;um&lt;br&gt;dois&lt;/a&gt;</r>", "<r><a b='1'>um;dois</a></r>"},
             TCaso{"<a b=\"&quot;\">&lt;j@x&gt;</a>", "<a b=\"&quot;\">&lt;j@x&gt;</a>"},
             TCaso{"{\"a\":\"A & B &quot; <c>\"}", "{\"a\":\"A & B &quot; <c>\"}"},
         }) {
        SCOPED_TRACE(c.Recebido);
        EXPECT_EQ(ConverterEntidadesXml(c.Recebido), c.Esperado);
    }
    EXPECT_EQ(ConverterEntidadesXml("<a b=\"c\">'&", false), "&lt;a b=&quot;c&quot;&gt;&#39;&amp;");
}

TEST(Markup, RepairsBareCharacters)
{
    EXPECT_EQ(EscaparEComercial("<a>A & B &amp; C &#38; &#0;1 < 2 &lt; 3\x01<![CDATA[x & y < z]]></a>"),
              "<a>A &amp; B &amp; C &#38; 1 &lt; 2 &lt; 3<![CDATA[x & y < z]]></a>");
}

TEST(Markup, LineBreaksAndBlanks)
{
    EXPECT_EQ(RetirarEspacosEntreTags("<NFSe\r\nxmlns=\"x\">\r\n   <a> b c </a>\n</NFSe>"),
              "<NFSe xmlns=\"x\"><a>b c</a></NFSe>");
    EXPECT_EQ(LimparQuebrasDeLinha("<a\nb=\"1\">&#xD;\n\t<c>um<br>dois</c>&#13;</a>\r\n"),
              "<a b=\"1\"><c>um;dois</c></a>");
    for (const std::string_view valor :
         {"<a>Qtd 1\n200 horas</a>", "<a>1&#xD;\n2\t3 &amp;lt;j@x&amp;gt; &lt;</a>", "<a><![CDATA[1\r\n2 < 3]]></a>"}) {
        EXPECT_EQ(LimparQuebrasDeLinha(valor), valor);
        EXPECT_EQ(RetirarEspacosEntreTags(valor), valor);
    }
    EXPECT_EQ(RetirarCDATA("<r><![CDATA[<a>&lt;</a>]]><b><![CDATA[A & B <j@x>]]></b></r>"),
              "<r><a>&lt;</a><b>A &amp; B &lt;j@x&gt;</b></r>");
    EXPECT_EQ(RetirarPrefixos("<ns1:a x:y=\"1\"><tc:b/></ns1:a><zz:c/>"), "<a x:y=\"1\"><b/></a><zz:c/>");
}

TEST(Markup, Declarations)
{
    constexpr std::string_view Utf8 = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>";
    EXPECT_EQ(GarantirXmlUTF8("<?xml version='1.0' encoding='ISO-8859-1'?><a/>"), std::string(Utf8) + "<a/>");
    EXPECT_EQ(GarantirXmlUTF8("<?xml version='1.0' encoding='utf-8'?><a/>"),
              "<?xml version='1.0' encoding='utf-8'?><a/>");
    EXPECT_EQ(GarantirXmlUTF8("{\"a\":1}"), "{\"a\":1}");
    EXPECT_EQ(ConverterXmlParaUTF8("erro"), "erro");
    EXPECT_EQ(ApagarDeclaracaoXml("<?a?>1<?b?>2"), "1<?b?>2");
    EXPECT_EQ(ApagarDeclaracaoXml("<?a?>1<?b?>2", true), "12");
    EXPECT_EQ(RetirarDeclaracoesXml("<a><?xml version='1.0'?>1<![CDATA[<?xml ?>]]><?xml ?>2</a>"),
              "<a>1<![CDATA[<?xml ?>]]>2</a>");
}

TEST(Elements, OfADocumentHeldAsText)
{
    constexpr std::string_view Xml =
        "<?xml version=\"1.0\"?><e:Envio xmlns:e=\"u\"><Numero>9</Numero><Num><Num a=\">\">1</Num></Num><V/></e:Envio>";
    EXPECT_EQ(ConteudoDoElemento(Xml, "Num"), "<Num a=\">\">1");
    EXPECT_EQ(ConteudoDoElemento(Xml, "Numero", true), "<Numero>9</Numero>");
    EXPECT_EQ(ConteudoDoElemento(Xml, "NUMERO", false, false, true), "9");
    EXPECT_EQ(ConteudoDoElemento(Xml, "Envio"), "");
    EXPECT_EQ(ConteudoDoElemento(Xml, "Envio", false, true).substr(0, 8), "<Numero>");
    EXPECT_EQ(ConteudoDaRaiz(Xml).substr(0, 8), "<Numero>");
    EXPECT_EQ(Reembrulhar(Xml, "Num", "x=\"1\""), "<Num x=\"1\"><Num a=\">\">1</Num></Num>");
    EXPECT_EQ(Reembrulhar("<a/>", "b"), "<a/>");
    EXPECT_EQ(InserirNoElemento("<a><b/>1</a>", "b", "2"), "<a><b>2</b>1</a>");
    EXPECT_EQ(InserirNoElemento("<x:a t='1'>1</x:a>", "a", "2", true), "<x:a t='1'>12</x:a>");
    EXPECT_EQ(RemoverElemento("<a><b>1</b>2<b>3</b></a>", "b"), "<a>2<b>3</b></a>");
    EXPECT_EQ(TextoEntre("a[b]c", "[", "]"), "b");
    EXPECT_EQ(TextoEntre("a[b", "[", "]"), "");
}

TEST(Elements, Identifier)
{
    EXPECT_EQ(ObterIdElemento("<a Id=\"1\"><infDPSx Id=\"2\"/><infDPS versao=\"1\" Id=\"DPS3\">", "infDPS"), "DPS3");
    EXPECT_EQ(ObterIdElemento("<a>", "infDPS"), "");
    EXPECT_EQ(ObterIdElemento("<a><b>QQ==</b></a>", "a", ""), "");
    EXPECT_THROW(ObterIdElemento("<a Id='1'>", "a"), EDFeException);
}

TEST(Secrets, AreHiddenWhereverTheyStand)
{
    struct TCaso {
        std::string_view Texto, Esperado;
    };
    for (const TCaso &c : {
             TCaso{"<Senha>abc</Senha><Nome>x</Nome>", "<Senha>***</Senha><Nome>x</Nome>"},
             TCaso{"<w:senha a='1'>a</w:senha>", "<w:senha a='1'>***</w:senha>"},
             TCaso{"&lt;senha&gt;abc&lt;/senha&gt;1", "&lt;senha&gt;***&lt;/senha&gt;1"},
             TCaso{"<senha/><b>1</b>", "<senha/><b>1</b>"},
             TCaso{"<a password=\"abc\" b=\"1\"/>", "<a password=\"***\" b=\"1\"/>"},
             TCaso{"{\"token\" : \"a\\\"b\",\"n\":1}", "{\"token\" : \"***\",\"n\":1}"},
             TCaso{"{\\\"senha\\\":\\\"abc\\\",\\\"n\\\":1}", "{\\\"senha\\\":\\\"***\\\",\\\"n\\\":1}"},
             TCaso{"{\"ApiKey\":123}", "{\"ApiKey\":***}"},
             TCaso{"https://x/y?access_token=ab%20c&n=1", "https://x/y?access_token=***&n=1"},
             TCaso{"Host: x\r\nAuthorization: Basic YWJj\r\nAccept: y", "Host: x\r\nAuthorization: ***\r\nAccept: y"},
             TCaso{"E15 senha: usuário inválido", "E15 senha: usuário inválido"},
             TCaso{"<chaveMun>abc</chaveMun>", "<chaveMun>***</chaveMun>"},
             TCaso{"hash segredo&amp;1 e segredo%261", "hash *** e ***"},
             TCaso{"SEGREDO&amp;amp;1, segredo\\u00261, segredo&#38;1, segredo 1", "***, ***, ***, segredo 1"},
             TCaso{"a\\\"\\u00e7\\u00e3o <7 a&quot;&ccedil;&#227;o &lt;7 a%22%C3%A7%C3%A3o+%3C7.", "*** *** ***."},
             TCaso{"RPS 12345 de 12345678000195", "RPS 12345 de 12345678000195"},
             TCaso{"Element 'Senha': '12345' is short; RPS 12345", "Element 'Senha': '***' is short; RPS 12345"},
             TCaso{"Token: expirado", "Token: expirado"},
             TCaso{"Falta <senha> no pedido", "Falta <senha> no pedido"},
             TCaso{"Recebido: <senha>ab", "Recebido: <senha>***"},
             TCaso{"&lt;senha>a&lt;/senha>&gt;", "&lt;senha>***&lt;/senha>&gt;"},
             TCaso{"\\u003cw:senha\\u003ea\\u003c\\/w:senha\\u003e1",
                   "\\u003cw:senha\\u003e***\\u003c\\/w:senha\\u003e1"},
             TCaso{"form-data; name=\"senha\"\r\n\r\na b\r\n--B", "form-data; name=\"senha\"\r\n\r\n***\r\n--B"},
             TCaso{"form-data; name=\\\"senha\\\"\\r\\n\\r\\nab\\r\\n--B", "form-data; name=\\\"senha\\\"***--B"},
             TCaso{"<in_token><Ws_000_out_token>a</Ws_000_out_token></in_token>",
                   "<in_token><Ws_000_out_token>***</Ws_000_out_token></in_token>"},
             TCaso{"codigoCidade: 77\r\n", "codigoCidade: ***\r\n"},
             TCaso{"<chaveSeguranca>ABC123</chaveSeguranca>", "<chaveSeguranca>ABC123</chaveSeguranca>"},
         }) {
        SCOPED_TRACE(c.Texto);
        EXPECT_EQ(OcultarSegredos(c.Texto, {"ChaveMun"}, {"segredo&1", "12345", " a\"ção <7 "}), c.Esperado);
    }
}

TEST(Secrets, OfADocumentLeaveItsDataAlone)
{
    for (const std::string_view documento : {
             "<Rps token=\"%s\"><CodigoCidade>77</CodigoCidade><FraseSecreta>%s</FraseSecreta><D>nova senha=\"x\"\n"
             "Token: 2\n&lt;senha&gt;y&lt;/senha&gt;</D><E><![CDATA[a pass=1]]></E></Rps>",
             R"({"tokenRPS":"%s","d":"senha=1 \"token\":\"2\" <senha>3</senha>","Key": "%s"})",
         })
        EXPECT_EQ(OcultarCamposSecretos(Trocar(documento, "%s", "abc"), {"Key"}), Trocar(documento, "%s", "***"));
}

TEST(Text, CountsCharactersNotBytes)
{
    EXPECT_EQ(QuantidadeDeCaracteres("ação"), 4u);
    EXPECT_EQ(CortarCaracteres("ação", 3), "açã");
    EXPECT_EQ(UltimosCaracteres("ação", 3), "ção");
    EXPECT_EQ(UltimosCaracteres("ação", 5), "ação");
    EXPECT_EQ(DividirEmPartes("ação é", 4), (std::vector<std::string>{"ação", " é"}));
    EXPECT_EQ(DividirEmPartes("", 4), std::vector<std::string>{""});
    EXPECT_EQ(CompletarADireita("ção", 5), "ção  ");
    EXPECT_EQ(CompletarADireita("ação", 2), "aç");
    EXPECT_EQ(CompletarAEsquerda("é", 3, '*'), "**é");
    EXPECT_EQ(ZerosAEsquerda(" 12 ", 4), "0012");
    EXPECT_EQ(ZerosAEsquerda("12345", 4), "1234");
    EXPECT_EQ(Trecho("São Paulo SP", 5, 6), "Paulo");
    EXPECT_EQ(Trecho("São", 9, 2), "");
}

TEST(Text, Cleaning)
{
    EXPECT_EQ(RemoverAcentos("Ação Ñ Ø ß × ÷ →\tJose\xCC\x81"), "Acao N 0 B x /   Jose");
    EXPECT_EQ(RemoverAcentos("100 m² – 2ª parcela, 1½ dia ou ½, nº 3: € 5 “à vista” d’água, Škoda, 10²"),
              "100 m2 - 2a parcela, 1 1/2 dia ou 1/2, no 3: EUR 5 'a vista' d'agua, Skoda, 10 2");
    EXPECT_EQ(LimparTexto(true, " a   b\r\nc\rd ", false, "|"), "a b|c|d");
    EXPECT_EQ(LimparTexto(false, "a  b\r\nc", false, "\n"), "a  b\nc");
    EXPECT_EQ(RemoverQuebras("a\r\nb\n "), "ab ");
    EXPECT_EQ(RemoverQuebras("\r\n"), "\r\n");
    EXPECT_EQ(SoLetrasENumeros("12.abc-É/9", true), "12ABC9");
    EXPECT_TRUE(IgualSemCaixa("NÃO", "não"));
    EXPECT_FALSE(IgualSemCaixa("×", "÷"));
    EXPECT_EQ(NomeDeArquivoSeguro("../../etc/São Paulo:1.xml"), "etcSaoPaulo1.xml");
    EXPECT_EQ(Dividir("a,,b", ','), (std::vector<std::string>{"a", "", "b"}));
    EXPECT_EQ(Formatar("%s de %s", {"%s", "b"}), "%s de b");
}

TEST(Numbers, RoundHalfAwayFromZeroAsPeopleDo)
{
    struct TCaso {
        double Valor;
        int Casas;
        double Esperado;
    };
    for (const TCaso &c : {TCaso{1.005, 2, 1.01},
                           {3 * 1.115, 2, 3.35},
                           {-1.005, 2, -1.01},
                           {0.005, 2, 0.01},
                           {0.0049, 2, 0},
                           {999.995, 2, 1000},
                           {0.5, 0, 1},
                           {0.04, 0, 0},
                           {123456789012.345, 2, 123456789012.35},
                           {1e300, 2, 1e300}}) {
        SCOPED_TRACE(c.Valor);
        EXPECT_EQ(Arredondar(c.Valor, c.Casas), c.Esperado);
    }
    EXPECT_EQ(DecimalParaTexto(1234567.005), "1234567.01");
    EXPECT_EQ(DecimalParaTexto(-0.001), "0.00");
    EXPECT_EQ(DecimalParaTexto(0.5, "#.00", ","), ",50");
    EXPECT_EQ(DecimalParaTexto(2.125, "0.00##"), "2.125");
    EXPECT_EQ(DecimalParaTexto(7, "000"), "007");
    EXPECT_EQ(NumeroParaTexto(100), "100");
    EXPECT_EQ(NumeroParaTexto(0.00001), "0.00001");
    EXPECT_EQ(NumeroParaTexto(0.1 + 0.2), "0.3");
    EXPECT_EQ(NumeroParaTexto(-12345678901234.5), "-12345678901234.5");
}

TEST(Numbers, TolerantReading)
{
    for (const auto &[texto, esperado] : {std::pair{"1.234,56", 1234.56},
                                          {"1,234.56", 1234.56},
                                          {"10,5", 10.5},
                                          {" -2 ", -2.0},
                                          {"1.5", 1.5},
                                          {"", 7.0},
                                          {"abc", 7.0},
                                          {"R$ 1", 7.0},
                                          {"1-2", 7.0}}) {
        SCOPED_TRACE(texto);
        EXPECT_EQ(TextoParaDecimal(texto, 7), esperado);
    }
    EXPECT_EQ(TextoParaInteiro("000123456789012"), 123456789012);
    EXPECT_EQ(TextoParaInteiro("12a", -1), -1);
    EXPECT_EQ(TextoParaInteiro("99999999999999999999", -1), -1);
}

TEST(Bytes, BecomeTextByTheirOwnEncoding)
{
    struct TCaso {
        std::string_view Bytes, Charset, Esperado;
    };
    for (const TCaso &c : {
             TCaso{"\xEF\xBB\xBF"
                   "a",
                   "", "a"},
             TCaso{"S\xE3o", "", "São"},
             TCaso{"\x93"
                   "a\x94",
                   "iso-8859-1", "“a”"},
             TCaso{"<?xml version='1.0' encoding='iso-8859-1'?><a>S\xE3o</a>", "utf-8",
                   "<?xml version='1.0' encoding='iso-8859-1'?><a>São</a>"},
             TCaso{"<?xml version='1.0' encoding='iso-8859-1'?><a>São</a>", "",
                   "<?xml version='1.0' encoding='iso-8859-1'?><a>São</a>"},
             TCaso{"<?xml version='1.0' encoding='iso-8859-15'?><a>\xA4</a>", "",
                   "<?xml version='1.0' encoding='iso-8859-15'?><a>€</a>"},
             TCaso{std::string_view("\xFF\xFE"
                                    "S\0\xE3\0o\0",
                                    8),
                   "", "São"},
             TCaso{"%PDF-1.4\xE3", "", "%PDF-1.4\xE3"},
         }) {
        SCOPED_TRACE(c.Esperado);
        EXPECT_EQ(DeBytes(c.Bytes, c.Charset), c.Esperado);
    }
    EXPECT_EQ(ParaBytes("<?xml version='1.0' encoding='iso-8859-1'?><a>São €</a>"),
              "<?xml version='1.0' encoding='iso-8859-1'?><a>S\xE3o &#8364;</a>");
    EXPECT_EQ(ParaBytes("<a>São</a>"), "<a>São</a>");
    EXPECT_EQ(ParaAnsi("é € 日"), "\xE9 \x80 ?");
    EXPECT_FALSE(Utf8Valido("aaaaaaaaaaa\xC3"));
    EXPECT_FALSE(Utf8Valido("\xC0\x80"));
    EXPECT_EQ(CodificarUrl("a é/~"), "a%20%C3%A9%2F~");
    EXPECT_EQ(AutorizacaoBasic("João", ""), "Basic Sm/jbzo=");
}

TEST(Dates, Read)
{
    struct TCaso {
        std::string_view Texto, Formato, Esperado;
    };
    for (const TCaso &c : {
             TCaso{"2024-05-31T10:20:30.1234567-03:00", "", "2024-05-31 10:20:30.123"},
             TCaso{"31/05/2024 10:20", "", "2024-05-31 10:20:00.000"},
             TCaso{"20240531", "", "2024-05-31 00:00:00.000"},
             TCaso{"31.05.2024", "DD/MM/YYYY", "2024-05-31 00:00:00.000"},
             TCaso{"05/31/2024", "MM/DD/YYYY", "2024-05-31 00:00:00.000"},
             TCaso{"2024-05-31-03:00", "YYYY-MM-DD", "2024-05-31 00:00:00.000"},
             TCaso{"2024-05-31Z", "", "2024-05-31 00:00:00.000"},
             TCaso{"05/2024", "MM/YYYY", "2024-05-01 00:00:00.000"},
             TCaso{"30/02/2024", "", ""},
             TCaso{"0000-00-00", "", ""},
             TCaso{"ontem", "", ""},
             TCaso{"2024-05-31T25:00", "", ""},
         }) {
        SCOPED_TRACE(c.Texto);
        EXPECT_EQ(DataParaTexto(TextoParaData(c.Texto, c.Formato), "yyyy-mm-dd hh:nn:ss.zzz"), c.Esperado);
    }
    EXPECT_EQ(TextoParaData("x", "", TDataHora::De(2024, 1, 1)).Ano(), 2024);
}

TEST(Dates, WriteAndCount)
{
    const TDataHora data = TDataHora::De(2024, 2, 28, 23, 59, 58, 7);
    EXPECT_EQ(DataParaTexto(data, "DD/MM/YYYY hh:mm:ss"), "28/02/2024 23:59:58");
    EXPECT_EQ(DataParaTexto(data, "yymmddThhmmss"), "240228T235958");
    EXPECT_EQ(DataParaTexto({}, "dd/mm/yyyy"), "");
    EXPECT_EQ(data.SomarDias(2).Mes(), 3);
    EXPECT_EQ(data.SomarSegundos(2), TDataHora::De(2024, 2, 29, 0, 0, 0, 7));
    EXPECT_EQ(data.SomenteData(), TDataHora::De(2024, 2, 28));
    EXPECT_EQ(TDataHora::De(2024, 12, 31).DiaDoAno(), 366);
    EXPECT_TRUE(TDataHora::De(2023, 2, 29).Vazia());
    EXPECT_LT(TDataHora::De(1850, 1, 1), data);
    EXPECT_EQ(TDataHora::De(1850, 1, 1, 13).Hora(), 13);
}

#ifndef _WIN32
TEST(Dates, TheInstantStaysInEveryZone)
{
    ASSERT_EQ(setenv("TZ", "<-03>3", 1), 0);
    tzset();
    const TDataHora data = TDataHora::De(2024, 5, 31, 0, 30);
    EXPECT_EQ(DataHoraComFuso(data, "AC"), "2024-05-31T00:30:00-03:00");
    EXPECT_EQ(DataHoraComFuso(data, "AC", true), "2024-05-30T22:30:00-05:00");
    EXPECT_EQ(DataHoraComFuso(data, "", true), "2024-05-31T00:30:00-03:00");
    DefinirFusoHorario({fusoPorUF, ""});
    EXPECT_EQ(DataHoraNaUF(data, "MT"), TDataHora::De(2024, 5, 30, 23, 30));
    DefinirFusoHorario({fusoFixo, "+01:00"});
    EXPECT_EQ(DataHoraComFuso(data, "SP"), "2024-05-31T04:30:00+01:00");
    DefinirFusoHorario({});
    EXPECT_EQ(DataHoraComFuso(TDataHora::De(2018, 12, 1, 12), "SP", true), "2018-12-01T13:00:00-02:00");
    EXPECT_EQ(DataHoraComFuso(TDataHora::De(2018, 12, 1, 12), "BA", true), "2018-12-01T12:00:00-03:00");
    EXPECT_EQ(DataHoraComFuso(TDataHora::De(2019, 12, 1, 12), "SP", true), "2019-12-01T12:00:00-03:00");
}
#endif

TEST(Codes, CitiesStatesAndCheckFigures)
{
    for (const auto &[codigo, esperado] : {std::pair{"3550308", "3550308"},
                                           {"355030", "3550308"},
                                           {"9999999", "9999999"},
                                           {"220191", "2201919"},
                                           {"5203960", "5203962"},
                                           {"3500001", "Codigo Invalido"},
                                           {"9950308", "Codigo Invalido"},
                                           {"35503", "Codigo Invalido"},
                                           {"", "Codigo Invalido"}})
        EXPECT_EQ(AjustarDigitoCodigoMunicipio(codigo), esperado) << codigo;
    EXPECT_EQ(SiglaUF(35), "SP");
    EXPECT_EQ(SiglaUF(91), "DF");
    EXPECT_EQ(SiglaUF(99), "");
    EXPECT_EQ(CodigoUF("df"), 53);
    EXPECT_EQ(DigitoModulo11("261533"), 9);
    EXPECT_EQ(ExtrairChaveDoId("N1Fe3523"), "3523");
}

TEST(Codes, Tables)
{
    enum class TCor { Azul, Verde };
    constexpr TCodigo<TCor> Cores[] = {{TCor::Azul, "A"}, {TCor::Verde, "Não"}, {TCor::Verde, "V"}};
    bool ok = false;
    EXPECT_EQ(TextoParaEnumerado(ok, "NÃO", Cores), TCor::Verde);
    EXPECT_TRUE(ok);
    EXPECT_EQ(TextoParaEnumerado(ok, "x", Cores), TCor::Azul);
    EXPECT_FALSE(ok);
    EXPECT_EQ(EnumeradoParaTexto(TCor::Verde, Cores), "V");
    try {
        TextoParaCSTIBSCBS("999");
        FAIL();
    } catch (const EDFeException &e) {
        EXPECT_STREQ(e.what(), "Valor string inválido para TCSTIBSCBS: 999");
    }
}
