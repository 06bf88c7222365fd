// Writer base, reader base, codes and the INI form of an invoice.

#include "dfe/DFeBase.h"
#include "dfe/DFeIni.h"
#include "nfse/model/NFSeXGravarXml.h"
#include "nfse/model/NFSeXLerXml.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

class TProvedor : public INFSeXProvider {
public:
    std::string HTTPGet(const std::string &) override { throw EDFeException("sem rede"); }
};

class TEscritor : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    bool GerarXml() override { return true; }
};

class TLeitor : public TNFSeRClass {
public:
    using TNFSeRClass::TNFSeRClass;
    bool LerXml() override
    {
        return LerDocumento([](const std::string &, TXmlNode raiz) { return Filho(raiz, "nfse") ? txmlNFSe : txmlRPS; },
                            [this](TXmlNode raiz) { return Ler(Filho(raiz, "rps")); },
                            [this](TXmlNode raiz) { return Ler(Filho(raiz, "nfse")); });
    }

private:
    bool Ler(TXmlNode no)
    {
        NFSe->Numero = ObterConteudo(Filho(no, "numero"), tcStr);
        NFSe->Servico.Discriminacao = RestaurarQuebras(ObterConteudo(Filho(no, "descricao"), tcStr).Texto());
        LerCodigo(NFSe->NaturezaOperacao, ObterConteudo(Filho(no, "natureza"), tcStr), StrToNaturezaOperacao);
        LerCodigo(NFSe->IdentificacaoRps.Tipo, ObterConteudo(Filho(no, "tipo"), tcStr), &INFSeXProvider::StrToTipoRPS);
        return true;
    }
};

struct TModelo : testing::Test {
    TProvedor Provedor;
    TNFSe NFSe;
    std::unique_ptr<TEscritor> Escritor = CriarConfigurado<TEscritor>(Provedor);
    std::unique_ptr<TLeitor> Leitor = CriarConfigurado<TLeitor>(Provedor);

    TModelo() { Escritor->NFSe = Leitor->NFSe = &NFSe; }

    static std::string Xml(TXmlNode no) { return no ? no.OuterXml() : std::string("nada"); }
};

} // namespace

TEST_F(TModelo, EscreveCadaTipoDeCampo)
{
    const TDataHora meiaNoite = TDataHora::De(2026, 3, 9);
    const TDataHora tarde = TDataHora::De(2026, 3, 9, 15, 4, 5);
    Escritor->Opcoes.FormatoAlerta = "%ID%/%TAG%: %MSG%%TAGNIVEL%";
    const struct {
        TTipoCampo Tipo;
        int Minimo, Maximo, Ocorrencias;
        TValorCampo Valor;
        std::string_view Xml, Alerta;
    } casos[] = {
        {tcStr, 1, 9, 1, " abc ", "<t>abc</t>", ""},
        {tcStr, 1, 9, -1, "abc", "nada", ""},
        {tcStr, 1, 9, 0, "  ", "nada", ""},
        {tcStr, 1, 9, 1, "", "<t/>", "#1/t: Nenhum valor informado"},
        {tcStr, 0, 9, 1, "", "<t/>", ""},
        {tcStr, 1, 9, 0, "→", "nada", ""}, // nothing that the document can hold
        {tcStr, 3, 9, 1, "ab", "<t>ab</t>", "#1/t: Tamanho menor que o mínimo permitido [ab]"},
        {tcStr, 3, 9, 1, "a", "<t>a</t>", ""},
        {tcStr, 1, 3, 1, "abcd", "<t>abcd</t>", "#1/t: Tamanho maior que o máximo permitido [abcd]"},
        {tcStr, 1, 3, 1, "a½", "<t>a1/2</t>", "#1/t: Tamanho maior que o máximo permitido [a½]"}, // longer once plain
        {tcStr, 1, 4, 1, "ação", "<t>acao</t>", ""}, // four characters, six bytes
        {tcStr, 1, 30, 1, "Silva & Filhos <ME>", "<t>Silva &amp; Filhos &lt;ME&gt;</t>", ""},
        {tcStr, 1, 9, 1, 0.00001, "<t>0.00001</t>", ""},
        {tcStr, 1, 9, 0, 0.0, "nada", ""},
        {tcEsp, 1, 9, 1, "12a", "<t>12a</t>", "#1/t: Conteúdo inválido [12a]"},
        {tcNumStr, 4, 9, 1, "12", "<t>0012</t>", ""},
        {tcInt, 7, 7, 1, 42, "<t>0000042</t>", ""},
        {tcInt, 1, 15, 1, 3000000000, "<t>3000000000</t>", ""},
        {tcInt, 1, 9, 1, "doze", "<t>0</t>", ""},
        {tcInt, 1, 9, 0, 0, "nada", ""},
        {tcDe2, 1, 15, 1, 0.0, "<t>0.00</t>", ""},
        {tcDe2, 1, 15, 0, 0.004, "nada", ""},
        {tcDe2, 1, 15, 1, -0.004, "<t>0.00</t>", ""},
        {tcDe2, 1, 15, 1, 1.005, "<t>1.01</t>", ""},
        {tcDe2, 1, 15, 1, 3 * 1.115, "<t>3.35</t>", ""},
        {tcDe2, 1, 4, 1, 10.5, "<t>10.50</t>", ""}, // the separator does not count
        {tcDe4, 1, 5, 1, 100.5, "<t>100.5000</t>", "#1/t: Tamanho maior que o máximo permitido [100.5000]"},
        {tcDe2, 1, 15, 1, "1,239", "<t>1.24</t>", "#1/t: Numero máximo de casas decimais permitidas 2 [1.24]"},
        {tcDe2, 1, 15, 1, "x", "<t>0.00</t>", ""},
        {tcDat, 10, 10, 1, tarde, "<t>2026-03-09</t>", ""},
        {tcDatVcto, 10, 10, 1, tarde, "<t>09/03/2026</t>", ""},
        {tcDatUSA, 10, 10, 1, tarde, "<t>03/09/2026</t>", ""},
        {tcDatHor, 19, 19, 1, tarde, "<t>2026-03-09T15:04:05</t>", ""},
        {tcDatHor, 19, 19, 0, TDataHora(), "nada", ""},
        {tcHor, 8, 8, 1, meiaNoite, "<t>00:00:00</t>", ""}, // midnight is a time
        {tcBool, 1, 5, 0, false, "<t>false</t>", ""},
    };
    for (const auto &c : casos) {
        SCOPED_TRACE(c.Xml);
        Escritor->ListaDeAlertas.clear();
        EXPECT_EQ(Xml(Escritor->AddNode(c.Tipo, " #1 ", "t", c.Minimo, c.Maximo, c.Ocorrencias, c.Valor)), c.Xml);
        if (c.Alerta.empty())
            EXPECT_THAT(Escritor->ListaDeAlertas, IsEmpty());
        else
            EXPECT_THAT(Escritor->ListaDeAlertas, ElementsAre(c.Alerta));
    }
}

TEST_F(TModelo, OpcoesMudamOTexto)
{
    Escritor->PrefixoPadrao = "ns4";
    EXPECT_EQ(Xml(Escritor->AddNode(tcStr, "#", "t", 1, 9, 1, "a", "", true, "xsi:type=xsd:string")),
              "<ns4:t xsi:type=\"xsd:string\">a</ns4:t>");
    Escritor->PrefixoPadrao.clear();
    Escritor->Opcoes.SuprimirDecimais = true;
    EXPECT_EQ(Xml(Escritor->AddNode(tcDe2, "#", "t", 1, 9, 1, 7.0)), "<t>7</t>");
    EXPECT_EQ(Xml(Escritor->AddNode(tcDe2, "#", "t", 1, 9, 1, 7.5)), "<t>7.50</t>");
    Escritor->Opcoes.SomenteValidar = true;
    EXPECT_FALSE(Escritor->AddNode(tcStr, "#", "t", 1, 1, 1, "abc"));
    EXPECT_EQ(Escritor->ListaDeAlertas.size(), 1u);
}

// A typed line break and the operator's mark for one must both arrive as the provider's mark.
TEST_F(TModelo, QuebrasDeLinhaViramAMarcaDoProvedor)
{
    Provedor.ConfigGeral.QuebradeLinha = "\\s\\n";
    Escritor->Opcoes.QuebraLinha = ";";
    EXPECT_EQ(Xml(Escritor->AddNode(tcStr, "#", "t", 1, 99, 1, Escritor->TrocarQuebras("um;dois\r\ntres"))),
              "<t>um\\s\\ndois\\s\\ntres</t>");
    Leitor->Configuracao();
    EXPECT_EQ(Leitor->RestaurarQuebras("um\\s\\ndois"), "um\r\ndois");
}

TEST_F(TModelo, EscreveCNPJouCPF)
{
    Escritor->Opcoes.FormatoAlerta = "%TAG%";
    const struct {
        std::string_view Numero, Xml;
        std::vector<std::string> Alertas;
    } casos[] = {
        {"11.444.777/0001-61", "<CNPJ>11444777000161</CNPJ>", {}},
        {"12.abc.345/01de-35", "<CNPJ>12ABC34501DE35</CNPJ>", {}},
        {"11444777000162", "<CNPJ>11444777000162</CNPJ>", {"CNPJ"}},
        {"529.982.247-25", "<CPF>52998224725</CPF>", {}},
        {"11111111111", "<CPF>11111111111</CPF>", {"CPF"}},
        {"2998224725", "<CPF>02998224725</CPF>", {"CNPJ-CPF", "CPF"}},
        {"", "<CNPJ/>", {}}, // no invented number
    };
    for (const auto &c : casos) {
        SCOPED_TRACE(c.Numero);
        Escritor->ListaDeAlertas.clear();
        EXPECT_EQ(Xml(Escritor->AddNodeCNPJCPF("#1", "#2", c.Numero)), c.Xml);
        EXPECT_EQ(Escritor->ListaDeAlertas, c.Alertas);
    }
    EXPECT_FALSE(Escritor->AddNodeCNPJCPF("#1", "#2", "", false));
}

TEST_F(TModelo, FormataItemDeServico)
{
    const struct {
        TFormatoItemListaServico Formato;
        std::string_view Codigo, Esperado;
    } casos[] = {
        {filsComFormatacao, "107", "01.07"},
        {filsComFormatacaoSemZeroEsquerda, "01.07", "1.07"},
        {filsSemFormatacao, "01.07", "0107"},
        {filsSemFormatacaoSemZeroEsquerda, "14.01", "1401"},
        {filsComFormatacao, "01.07.01", "01.07"},
        {filsNaoSeAplica, "1.07/x", "1.07/x"},
        {filsComFormatacao, "", ""},
    };
    for (const auto &c : casos)
        EXPECT_EQ(Escritor->FormatarItemServico(c.Codigo, c.Formato), c.Esperado) << c.Codigo;
    EXPECT_EQ(Escritor->NormatizarAliquota(1), 1);
}

TEST_F(TModelo, ItensVaoParaADescricaoEVoltam)
{
    NFSe.Servico.Discriminacao = "livre";
    NFSe.Servico.Valores.ValorServicos = 10;
    Escritor->ConsolidarItens();
    EXPECT_EQ(NFSe.Servico.Discriminacao, "livre"); // without items nothing changes
    EXPECT_EQ(NFSe.Servico.Valores.ValorServicos, 10);

    auto &a = NFSe.Servico.ItemServico.New();
    auto &b = NFSe.Servico.ItemServico.New();
    a.Descricao = "Curso \"A\" [turma=1] {x}";
    a.ValorTotal = 0.1;
    a.Aliquota = 2.125;
    a.ValorINSS = 11;
    a.ValorIRRF = 1.5;
    b.Descricao = "Prova";
    b.ValorTotal = 0.2;
    b.Quantidade = 3;
    for (const TFormatoDiscriminacao formato : {fdTabulado, fdJson}) {
        SCOPED_TRACE(static_cast<int>(formato));
        Escritor->FormDiscriminacao = formato;
        Escritor->ConsolidarItens();
        EXPECT_EQ(NFSe.Servico.Valores.ValorServicos, 0.3);
        EXPECT_EQ(NFSe.Servico.Valores.ValorInss, 11);

        TNFSe lida;
        lida.Servico.ItemServico.New();
        Leitor->NFSe = &lida;
        Leitor->LerItensDaDiscriminacao(NFSe.Servico.Discriminacao);
        ASSERT_EQ(lida.Servico.ItemServico.Count(), 2u);
        EXPECT_EQ(lida.DetalharServico, snoSim);
        EXPECT_EQ(lida.Servico.ItemServico.Items[0].Descricao,
                  formato == fdJson ? a.Descricao : "Curso \"A\" (turma=1) (x)");
        EXPECT_EQ(lida.Servico.ItemServico.Items[0].Aliquota, 2.125);
        EXPECT_EQ(lida.Servico.ItemServico.Items[1].Quantidade, 3);
    }

    Leitor->NFSe = &NFSe;
    for (const std::string texto : {"Projeto [fase 2] {interno}", "Horas [[10]] {x}", "[{\"outro\":1}]", "[{\"a\":"}) {
        Leitor->LerItensDaDiscriminacao(texto);
        EXPECT_EQ(NFSe.Servico.ItemServico.Count(), 2u) << texto;
        EXPECT_EQ(NFSe.DetalharServico, snoNao) << texto;
    }
}

TEST_F(TModelo, LeDocumentoPelaEstrutura)
{
    NFSe.NaturezaOperacao = no2;
    Leitor->Arquivo = "<r><nfse><numero>7</numero><descricao>rps;&lt;/rps&gt;</descricao>"
                      "<natureza>77777</natureza><tipo>3</tipo></nfse></r>";
    ASSERT_TRUE(Leitor->LerXml());
    EXPECT_EQ(NFSe.tpXML, txmlNFSe);
    EXPECT_EQ(NFSe.Numero, "7");
    EXPECT_EQ(NFSe.Servico.Discriminacao, "rps\r\n</rps>");
    EXPECT_EQ(NFSe.NaturezaOperacao, no2); // an unknown code must not lose an issued invoice
    EXPECT_EQ(NFSe.IdentificacaoRps.Tipo, trCupom);

    for (const std::string texto : {"", "  "}) {
        Leitor->Arquivo = texto;
        EXPECT_THROW(Leitor->LerXml(), EDFeException);
    }
}

TEST_F(TModelo, ReconheceNFSe)
{
    EXPECT_TRUE(Leitor->EhNFSe("<Nfse><InfNfse>1</InfNfse></Nfse>"));
    EXPECT_TRUE(Leitor->EhNFSe("<a><ns3:IdentificacaoNfse></ns3:IdentificacaoNfse></a>"));
    EXPECT_FALSE(Leitor->EhNFSe("<Rps><x>InfNfse></x><OutraInfNfse></OutraInfNfse></Rps>"));
}

TEST_F(TModelo, NormatizaCodigosLidos)
{
    EXPECT_EQ(Leitor->NormatizarItemListaServico("107"), "01.07");
    EXPECT_EQ(Leitor->NormatizarItemListaServico("02919"), "29.19");
    EXPECT_EQ(Leitor->NormatizarItemListaServico("010701"), "010701");
    EXPECT_EQ(Leitor->NormatizarCodigoMunicipio("35123"), "3500123");
    EXPECT_EQ(Leitor->NormatizarCodigoMunicipio("3550308"), "3550308");
    EXPECT_THAT(Leitor->ItemListaServicoDescricao("1.07"), HasSubstr("Suporte técnico"));
    EXPECT_EQ(Leitor->ItemListaServicoDescricao("99.99.99"), "");
}

TEST_F(TModelo, CompletaLinkEMunicipio)
{
    const TIni municipios("[3550308]\nNome=São Paulo\nUF=SP\n[Betha]\nNome=x\n");
    Leitor->IniParams = &municipios;
    TEndereco endereco;
    endereco.CodigoMunicipio = "3550308";
    Leitor->CompletarMunicipio(endereco);
    EXPECT_EQ(endereco.xMunicipio + "/" + endereco.UF, "São Paulo/SP");
    endereco.CodigoMunicipio = "9999999";
    Leitor->CompletarMunicipio(endereco);
    EXPECT_EQ(endereco.xMunicipio, "São Paulo");

    Leitor->Ambiente = taProducao;
    Provedor.ConfigWebServices.Producao.LinkURL = "https://x.test/?n=%NumeroNFSe%&c=%CodVerif%&z=%20";
    NFSe.Numero = "12";
    NFSe.CodigoVerificacao = "A B&c";
    Leitor->LerCampoLink();
    EXPECT_EQ(NFSe.Link, "https://x.test/?n=12&c=A%20B%26c&z=%20");
    NFSe.Link.clear();
    NFSe.OutrasInformacoes = "Consulte https://y.test/12 hoje";
    Leitor->LerCampoLink();
    EXPECT_EQ(NFSe.Link, "https://y.test/12");
}

TEST_F(TModelo, ReformaTributariaVaiEVolta)
{
    TIBSCBSDPS &g = NFSe.IBSCBS;
    EXPECT_FALSE(TNFSeWClass::TemIBSCBS(g));
    g.cIndOp = "030103";
    g.tpEnteGov = tcgEstados;
    g.gRefNFSe.New().refNFSe = std::string(50, '1');
    g.dest.xNome = "Cliente Exemplo";
    g.dest.NIF = "X1";
    g.dest.ender.endExt = {2496, "90210", "Los Angeles", "CA"};
    g.dest.ender.xLgr = "Main St";
    g.imovel.ender.endExt.cEndPost = "1000";
    auto &documento = g.valores.gReeRepRes.documentos.New();
    documento.docOutro = {"55", "Recibo"};
    documento.dtEmiDoc = TDataHora::De(2026, 1, 2);
    documento.vlrReeRepRes = 10.5;
    g.valores.trib.gIBSCBS = {cst200, "200001", cp03, {cst000, "000001"}, {1, 0, 2.5}};
    EXPECT_TRUE(TNFSeWClass::TemIBSCBS(g));

    Escritor->TagIBSCBS = Leitor->TagIBSCBS = "IbsCbs";
    const std::string xml = Xml(Escritor->GerarXMLIBSCBS(g));
    EXPECT_THAT(xml, HasSubstr("<cPais>US</cPais>"));
    TXmlDocument documentoXml;
    documentoXml.LoadFromXml(xml);
    TIBSCBSDPS lido;
    lido.gRefNFSe.New();
    Leitor->LerXMLIBSCBSDPS(documentoXml.Root(), lido);
    EXPECT_EQ(Xml(Escritor->GerarXMLIBSCBS(lido)), xml);
    EXPECT_EQ(lido.valores.gReeRepRes.documentos.Items[0].dtEmiDoc, documento.dtEmiDoc);
    EXPECT_EQ(lido.valores.trib.gIBSCBS.gTribRegular.cClassTribReg, "000001");
    EXPECT_EQ(lido.dest.ender.endExt.cPais, 2496);
}

TEST_F(TModelo, IniGuardaANota)
{
    NFSe.tpXML = txmlNFSe;
    NFSe.Numero = "202600000000123";
    NFSe.NaturezaOperacao = no101;
    NFSe.DataEmissao = TDataHora::De(2026, 12, 1, 8, 30, 15);
    NFSe.Competencia = TDataHora::De(2026, 12, 1);
    NFSe.SituacaoNfse = snCancelado;
    NFSe.LogradouroLocalPrestacaoServico = llpPrestador;
    NFSe.RegimeEspecialTributacao = retCooperativa;
    NFSe.OptanteSN = osnOptanteMEEPP;
    NFSe.Prestador.IdentificacaoPrestador.CpfCnpj = "11444777000161";
    NFSe.Prestador.Contato.Email = "a@exemplo.test";
    NFSe.Tomador.RazaoSocial = "Silva = Filhos; [ME]";
    NFSe.OutrasInformacoes = "uma\r\nduas";
    NFSe.Tomador.Endereco.UF = "EX";
    NFSe.Tomador.TomadorExterior = snSim;
    NFSe.Servico.CodigoMunicipio = "3550308";
    NFSe.Servico.CodigoServicoNacional = "010701";
    NFSe.Servico.Valores.Aliquota = 2.0125;
    NFSe.Servico.Valores.ValorServicos = 1234567.89;
    NFSe.Servico.Valores.IssRetido = stRetencao;
    NFSe.Servico.Valores.RetidoPis = snSim;
    NFSe.Servico.Valores.OutrasRetencoes = 1;
    NFSe.Servico.Valores.valorOutrasRetencoes = 2;
    NFSe.Servico.Valores.tribFed.CST = cst08;
    NFSe.Servico.comExt.mecAFComexT = matsZPE;
    for (int i = 0; i < 11; ++i)
        NFSe.Servico.ItemServico.New().Descricao = "Item " + std::to_string(i);
    NFSe.Servico.ItemServico.Items[10].DadosDeducao.CpfCnpj = "52998224725";
    NFSe.CondicaoPagamento.Parcelas.New().Parcela = "1";
    NFSe.Quartos.New().QtdHospedes = 2;
    NFSe.email.New().emailCC = "b@exemplo.test";
    NFSe.Genericos.New().Titulo = "Pedido";
    NFSe.IBSCBS.valores.trib.gIBSCBS.CST = cst410;
    auto &documento = NFSe.IBSCBS.valores.gReeRepRes.documentos.New();
    documento.fornec.xNome = "Fornecedor";
    NFSe.infNFSe.IBSCBS.totCIBS.gCBS.vCBS = 0.9;
    NFSe.infNFSe.IBSCBS.totCIBS.gTribCompraGov.pCBS = 0.7;

    const std::string ini = Escritor->GerarIni();
    TNFSe lida;
    lida.Quartos.New();
    Leitor->NFSe = Escritor->NFSe = &lida;
    Leitor->Arquivo = ini;
    ASSERT_TRUE(Leitor->LerIni());
    EXPECT_EQ(Escritor->GerarIni(), ini);

    EXPECT_EQ(lida.DataEmissao, NFSe.DataEmissao);
    EXPECT_EQ(lida.Tomador.RazaoSocial, NFSe.Tomador.RazaoSocial);
    EXPECT_EQ(lida.OutrasInformacoes, NFSe.OutrasInformacoes);
    EXPECT_EQ(lida.Servico.Valores.Aliquota, 2.0125);
    EXPECT_EQ(lida.Servico.Valores.OutrasRetencoes, 1);
    EXPECT_EQ(lida.Servico.Valores.valorOutrasRetencoes, 2);
    EXPECT_EQ(lida.infNFSe.IBSCBS.totCIBS.gTribCompraGov.pCBS, 0.7);
    EXPECT_EQ(lida.Servico.ItemServico.Count(), 11u);
    EXPECT_EQ(lida.Servico.ItemServico.Items[10].DadosDeducao.CpfCnpj, "52998224725");
    EXPECT_EQ(lida.IBSCBS.valores.gReeRepRes.documentos.Items[0].fornec.xNome, "Fornecedor");
}

TEST_F(TModelo, IniIncompletoNaoInventa)
{
    Leitor->Arquivo = "[IdentificacaoNFSe]\nTipoXML=RPS\n[Valores]\nValorServicos=10,5\n"
                      "[Itens001]\nDescricao=a\n[Itens003]\nDescricao=c\n";
    ASSERT_TRUE(Leitor->LerIni());
    EXPECT_EQ(NFSe.Servico.Valores.ValorServicos, 10.5);
    EXPECT_EQ(NFSe.Servico.Valores.IssRetido, stNormal); // not withheld unless the text says so
    EXPECT_EQ(NFSe.Servico.ItemServico.Count(), 1u);
    EXPECT_EQ(NFSe.OptanteSimplesNacional, snNao);

    Leitor->Arquivo = "[IdentificacaoRps]\nNaturezaOperacao=77777\n";
    EXPECT_THROW(Leitor->LerIni(), EDFeException);
}

TEST_F(TModelo, IniComUmDadoEmDuasSecoesNaoOPerde)
{
    Leitor->Arquivo = "[IdentificacaoNFSe]\nTipoXML=NFSE\nDataEmissao=01/12/2026 08:30:15\nCompetencia=30/11/2026\n"
                      "[IdentificacaoRps]\nNumero=7\n[Prestador]\nCNPJ=11444777000161\n"
                      "[DadosPrestador]\nRazaoSocial=Empresa\n[Valores]\ntribISSQN=2\n[tribMun]\ntpImunidade=3\n";
    ASSERT_TRUE(Leitor->LerIni());
    EXPECT_EQ(NFSe.DataEmissao, TDataHora::De(2026, 12, 1, 8, 30, 15));
    EXPECT_EQ(NFSe.Competencia, TDataHora::De(2026, 11, 30));
    EXPECT_EQ(NFSe.Prestador.IdentificacaoPrestador.CpfCnpj, "11444777000161");
    EXPECT_EQ(NFSe.Prestador.RazaoSocial, "Empresa");
    EXPECT_EQ(tribISSQNToStr(NFSe.Servico.Valores.tribMun.tribISSQN), "2");
}

TEST_F(TModelo, CodigosNosDoisSentidos)
{
    bool ok = false;
    EXPECT_EQ(StrToTipoLancamento(ok, "p"), tlSimplesNacional);
    EXPECT_TRUE(ok);
    EXPECT_EQ(StrToTipoLancamento(ok, "?"), tlDevidoNoMunicPrestador);
    EXPECT_FALSE(ok);
    EXPECT_EQ(StrToNaturezaOperacao(""), noNenhum);
    EXPECT_EQ(NaturezaOperacaoToStr(StrToNaturezaOperacao("991")), "991");
    try {
        StrTofinNFSe("9");
        ADD_FAILURE();
    } catch (const EDFeException &e) {
        EXPECT_STREQ(e.what(), "Valor string inválido para TfinNFSe: 9");
    }
    EXPECT_EQ(StrToindFinal(" "), ifNao);
    EXPECT_EQ(StrTotpEvento(ok, "E101101"), teCancelamento);
    EXPECT_EQ(StrTotpEvento(ok, "305102"), teBloqueioPorOficio);
    EXPECT_TRUE(ok);
    EXPECT_EQ(StrTotpEvento(ok, ""), teCancelamento);
    EXPECT_FALSE(ok);
    EXPECT_EQ(ProvedorToStr(StrToProvedor(ok, "FINTELISS")), "fintelISS");

    EXPECT_EQ(Provedor.SimNaoToStr(snNao), "2");
    EXPECT_EQ(Provedor.StrToSimNao(ok, ""), snNao);
    EXPECT_TRUE(ok);
    EXPECT_EQ(Provedor.StrToResponsavelRetencao(ok, ""), rtPrestador);
    EXPECT_EQ(Provedor.RegimeEspecialTributacaoDescricao(retOutros), "14");
    EXPECT_EQ(CodigoPaisToSiglaISO2(1058), "BR");
    EXPECT_EQ(SiglaISO2ToCodigoPais("br"), 1058);
    EXPECT_EQ(CodigoPaisToCodigoISO(1058), 76);
    EXPECT_EQ(CodigoPaisToSiglaISO2(0), "");
    EXPECT_EQ(CodigoMoedaToCodigoISO(220), 840);
    EXPECT_EQ(CodigoMoedaToCodigoISO(1058), 0);
}

TEST_F(TModelo, CodigosPropriosSubstituemOsPadroes)
{
    static constexpr TCodigo<TnfseSimNao> simNao[] = {{snNao, "0"}, {snNao, "N"}, {snSim, "S"}};
    static constexpr TCodigo<TnfseRegimeEspecialTributacao> regimes[] = {{retCooperativa, "1", "1 - Cooperativa"}};
    static constexpr TCodigo<TnfseNaturezaOperacao> naturezas[] = {{no1, "1 - Exigível"}};
    Provedor.Codigos.Usar(simNao);
    Provedor.Codigos.Usar(regimes);
    Provedor.Codigos.DescricoesDaNatureza = naturezas;

    bool ok = false;
    EXPECT_EQ(Provedor.SimNaoToStr(snNao), "N");
    EXPECT_EQ(Provedor.StrToSimNao(ok, "s"), snSim);
    Provedor.StrToSimNao(ok, "1");
    EXPECT_FALSE(ok);
    EXPECT_EQ(Provedor.SimNaoDescricao(snSim), "1 - Sim");
    EXPECT_EQ(Provedor.RegimeEspecialTributacaoDescricao(retCooperativa), "1 - Cooperativa");
    EXPECT_EQ(Provedor.RegimeEspecialTributacaoDescricao(retMicroempresaMunicipal), "");
    EXPECT_EQ(Provedor.NaturezaOperacaoDescricao(no1), "1 - Exigível");
    EXPECT_EQ(Provedor.NaturezaOperacaoDescricao(no3), "3 - Isenção");
}

TEST(Parametros, SeparaNomeEValor)
{
    const TNFSeXConfigParams p("Link:https://x.test:8080/a|Dividir100:|Solto|link=outro|Cidades:Rio,Niterói");
    EXPECT_EQ(p.ValorParametro("LINK"), "https://x.test:8080/a"); // the city's entry stands first
    EXPECT_TRUE(p.TemParametro(" dividir100 "));
    EXPECT_FALSE(p.TemParametro("Solto"));
    EXPECT_FALSE(p.TemParametro(""));
    EXPECT_TRUE(p.ParamTemValor("Cidades", "NITERÓI"));
}

TEST(Parametros, AchaOsAjustesDeUmaOperacao)
{
    TWebserviceInfo info;
    info.ConsultarNFSeRps = "https://x.test/rps";
    EXPECT_EQ(info.Endereco(tmConsultarNFSePorRps), info.ConsultarNFSeRps);
    EXPECT_EQ(info.Endereco(tmTodos), "");
    TConfigMsgDados mensagens;
    mensagens.SetXmlNameSpace("urn:x");
    EXPECT_EQ(mensagens.XmlRps.xmlns, "urn:x");
    EXPECT_EQ(mensagens.ObterDANFSE.xmlns, "urn:x");
    EXPECT_EQ(&mensagens.Elemento(tmTeste), &mensagens.LoteRps);
}

TEST(Texto, ExtraiElementoInteiro)
{
    const std::string_view xml = "<a><PedidoCancelamento>x</PedidoCancelamento><Pedido id=\"1\">"
                                 "<Pedido>dentro</Pedido></Pedido><n:Rps>r</n:Rps><Vazio/></a>";
    EXPECT_EQ(ExtrairConteudoTag(xml, "Pedido"), "<Pedido>dentro</Pedido>");
    EXPECT_EQ(ExtrairConteudoTag(xml, "Rps"), "");
    EXPECT_EQ(ExtrairConteudoTag(xml, "Rps", true, true), "<n:Rps>r</n:Rps>");
    EXPECT_EQ(ExtrairConteudoTag(xml, "Vazio", true), "<Vazio/>");
    EXPECT_EQ(MontarChaveNFSe(35, "11.444.777/0001-61", 56, 123, TDataHora::De(2026, 2, 3)), "35"
                                                                                             "2602"
                                                                                             "11444777000161"
                                                                                             "56"
                                                                                             "000000000000123");
}

TEST(Lista, ItensTemAcessoConferido)
{
    TItemServicoCollection lista;
    TItemServicoCollectionItem &primeiro = lista.New();
    for (int i = 0; i < 100; ++i)
        lista.New();
    primeiro.Descricao = "ainda válido";
    EXPECT_EQ(lista.Items[0].Descricao, "ainda válido");
    EXPECT_THROW(lista.Items[101].Descricao.clear(), EDFeException);
}
