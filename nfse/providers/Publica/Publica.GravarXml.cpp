#include "nfse/providers/Publica/Publica.h"

#include "dfe/DFeTexto.h"
#include "nfse/model/ElementoXml.h"

void TNFSeW_Publica::Configuracao()
{
    TNFSeW_ABRASFv1::Configuracao();
    AliquotaComoFracao();
    NrOcorrCodigoCnae = NrOcorrCodTribMun = NrOcorrRegimeEspecialTributacao = -1;
    NrOcorrInformacoesComplemetares = NrOcorrCodigoPaisTomador = 0;
}

// ---------------------------------------------------------------- service

TXmlNode TNFSeW_Publica::GerarServico()
{
    const TDadosServico &s = NFSe->Servico;
    TElementoXml no(*this, TNFSeW_ABRASFv1::GerarServico());
    no.Campo(tcInt, "CodigoMunicipioLocalPrestacao", 7, 7, 0, s.CodigoMunicipioLocalPrestacao);
    no.Campo(tcInt, "CodigoPais", 4, 4, 0, NFSe->Prestador.Endereco.CodigoPais, "Código do País");
    no.Texto("cNBS", 10, 0, s.CodigoNBS);
    no.Grupo(GerarComercioExterior()); // and once more at the end of the RPS
    return no;
}

TXmlNode TNFSeW_Publica::GerarValores()
{
    TElementoXml no(*this, TNFSeW_ABRASFv1::GerarValores());
    no.Texto("UnidadeServico", 5, 0, NFSe->Servico.Valores.UnidadeServico);
    no.Grupo(GerarTributosFederais());
    no.Grupo(GerarTributacaoMunicipal());
    return no;
}

// What is withheld opens the group, but has no element in it.
TXmlNode TNFSeW_Publica::GerarTributosFederais()
{
    const TtribFed &t = NFSe->Servico.Valores.tribFed;
    if (t.vRetCP <= 0 && t.vRetIRRF <= 0 && t.vRetCSLL <= 0 && t.CST == cstVazio)
        return {};
    TElementoXml no(*this, "TributosFederais");
    if (t.CST != cstVazio)
        no.Grupo(GerarPisCofins());
    return no;
}

TXmlNode TNFSeW_Publica::GerarPisCofins()
{
    const TtribFed &t = NFSe->Servico.Valores.tribFed;
    TElementoXml no(*this, "PisCofins");
    no.Campo(tcStr, "CST", 2, 2, 1, CSTToStr(t.CST));
    const int aliquotas = t.CST == cst04 || t.CST == cst06 ? 1 : 0;
    if (t.vBCPisCofins > 0 || t.pAliqPis > 0 || t.pAliqCofins > 0 || t.vPis > 0 || t.vCofins > 0 || aliquotas == 1) {
        no.Valor("ValorBaseCalculoPisCofins", 0, t.vBCPisCofins);
        no.Campo(tcDe2, "PercentualAliquotaPis", 1, 5, aliquotas, t.pAliqPis);
        no.Campo(tcDe2, "PercentualAliquotaCofins", 1, 5, aliquotas, t.pAliqCofins);
        no.Texto("TipoRetencaoPisCofins", 1, 0, tpRetPisCofinsToStr(t.tpRetPisCofins));
    }
    return no;
}

TXmlNode TNFSeW_Publica::GerarTributacaoMunicipal()
{
    const TtribMun &t = NFSe->Servico.Valores.tribMun;
    if (t.tribISSQN != tiImunidade)
        return {};
    TElementoXml no(*this, "tribMun");
    no.Texto("tpImunidade", 1, 0, tpImunidadeToStr(t.tpImunidade));
    return no;
}

// The national group, with the currency by its ISO number.
TXmlNode TNFSeW_Publica::GerarComercioExterior()
{
    const int moeda = NFSe->Servico.comExt.tpMoeda;
    if (moeda <= 0)
        return {};
    const TXmlNode no = GerarXMLComercioExterior();
    Filho(no, "tpMoeda").SetContent(ZerosAEsquerda(CodigoMoedaToCodigoISO(moeda), 3));
    return no;
}

// ---------------------------------------------------------------- places

TXmlNode TNFSeW_Publica::GerarEnderecoTomador()
{
    TXmlNode no = TNFSeW_ABRASFv1::GerarEnderecoTomador();
    if (!no)
        return {};
    no.AppendChild(Filho(no, "CodigoPais")); // moves behind the postal code
    no.AppendChild(AddNode(tcStr, "#46", "Municipio", 1, 60, 0, NFSe->Tomador.Endereco.xMunicipio, "Município"));
    return no;
}

TXmlNode TNFSeW_Publica::GerarImovel()
{
    const TDadosimovel &imovel = NFSe->IBSCBS.imovel;
    const TXmlNode endereco = GerarEnderecoImovel();
    if (imovel.cCIB.empty() && !endereco)
        return {};
    TElementoXml no(*this, "Imovel");
    no.Texto("TipoImovel", 1, 0, imovel.ender.endExt.cEndPost.empty() ? "1" : "2");
    no.Texto("InscImob", 30, 0, imovel.inscImobFisc);
    no.Texto("CIB", 8, 0, imovel.cCIB);
    no.Grupo(endereco);
    return no;
}

TXmlNode TNFSeW_Publica::GerarEnderecoImovel()
{
    const TenderImovel &e = NFSe->IBSCBS.imovel.ender;
    if (e.CEP.empty() && e.endExt.cEndPost.empty())
        return {};
    TElementoXml no(*this, "Endereco");
    no.Campo(tcStr, "Cep", 8, 8, 0, SoNumeros(e.CEP));
    no.Texto("Logradouro", 255, 0, e.xLgr);
    no.Texto("Numero", 60, 0, e.nro);
    no.Texto("Bairro", 60, 0, e.xBairro);
    no.Texto("Complemento", 156, 0, e.xCpl);
    no.Campo(tcInt, "CodigoPais", 4, 4, 0, e.endExt.cPais);
    no.Campo(tcStr, "Uf", 2, 2, 0, e.UF);
    no.Texto("DescricaoMunicipio", 100, 0, e.DescricaoMunicipio);
    no.Campo(tcInt, "CodigoMunicipio", 7, 7, 0, e.CodigoMunicipio);
    return no;
}

// Works of type 1 are known by their address, those of type 2 by their code.
TXmlNode TNFSeW_Publica::GerarConstrucaoCivil()
{
    const TDadosConstrucaoCivil &c = NFSe->ConstrucaoCivil;
    if (c.Tipo != 1 && c.Tipo != 2)
        return {};
    TXmlNode no = CreateElement("ConstrucaoCivil");
    no.AppendChild(AddNode(tcInt, "#51", "TipoIdentificacaoObra", 1, 1, 1, c.Tipo, "Tipo Identificação Obra"));
    if (c.Tipo == 2)
        no.AppendChild(AddNode(tcStr, "#52", "CodigoObra", 1, 15, 0, Aparar(c.CodigoObra), "Código da Obra"));
    no.AppendChild(AddNode(tcStr, "#53", "Art", 1, 15, 0, Aparar(c.Art), "Arte"));
    if (c.Tipo == 1)
        no.AppendChild(GerarEnderecoObra());
    no.AppendChild(AddNode(tcStr, "#53", "Endereco", 1, 100, 0, Aparar(c.Endereco.Endereco), "Endereço da obra"));
    no.AppendChild(AddNode(tcStr, "#54", "Cib", 1, 60, 0, Aparar(c.inscImobFisc), "Inscricao imobiliária da obra"));
    return no;
}

TXmlNode TNFSeW_Publica::GerarEnderecoObra()
{
    const TEndereco &e = NFSe->ConstrucaoCivil.Endereco;
    if (Aparar(e.CEP).empty() && Aparar(e.Endereco).empty())
        return {};
    TXmlNode no = CreateElement("EnderecoCompleto");
    no.AppendChild(AddNode(tcStr, "#60", "Cep", 8, 8, 1, SoNumeros(e.CEP), "Cep do endereço da obra"));
    no.AppendChild(AddNode(tcStr, "#61", "Logradouro", 1, 125, 1, e.Endereco, "Endereço da obra"));
    no.AppendChild(AddNode(tcStr, "#62", "Numero", 1, 10, 1, e.Numero, "Número do endereço da obra"));
    no.AppendChild(AddNode(tcStr, "#63", "Bairro", 1, 60, 1, e.Bairro, "Bairro do endereço da obra"));
    no.AppendChild(AddNode(tcStr, "#64", "CodigoMunicipio", 1, 7, 1, e.CodigoMunicipio, "Código do município da obra"));
    no.AppendChild(AddNode(tcStr, "#65", "Complemento", 0, 60, 0, e.Complemento, "Complemento do endereço da obra"));
    no.AppendChild(AddNode(tcStr, "#66", "Uf", 2, 2, 1, e.UF, "UF do endereço da obra"));
    no.AppendChild(AddNode(tcInt, "#67", "CodigoPais", 4, 4, 0, e.CodigoPais, "Código do País"));
    return no;
}

// ---------------------------------------------------------------- payment

TXmlNode TNFSeW_Publica::GerarCondicaoPagamento()
{
    if (NFSe->CondicaoPagamento.Parcelas.Count() == 0)
        return {};
    TXmlNode no = CreateElement("CondicaoPagamento");
    for (const TXmlNode parcela : GerarParcelas())
        no.AppendChild(parcela);
    return no;
}

std::vector<TXmlNode> TNFSeW_Publica::GerarParcelas()
{
    std::vector<TXmlNode> parcelas;
    for (const TParcelasCollectionItem &p : NFSe->CondicaoPagamento.Parcelas) {
        // An instalment holds its condition as a code; one without a listed code is paid as the invoice is.
        TnfseCondicaoPagamento condicao = NFSe->CondicaoPagamento.Condicao;
        bool listada = false;
        if (const auto propria = FpAOwner->StrToCondicaoPag(listada, p.Condicao); listada)
            condicao = propria;
        TXmlNode no = CreateElement("Parcelas");
        no.AppendChild(
            AddNode(tcStr, "#53", "Condicao", 1, 15, 1, FpAOwner->CondicaoPagToStr(condicao), "Forma de Pagamento"));
        no.AppendChild(AddNode(tcStr, "#54", "Parcela", 1, 3, 1, p.Parcela, "Numero da Parcela"));
        no.AppendChild(AddNode(tcDe2, "#55", "Valor", 1, 18, 1, p.Valor, "Valor da Parcela"));
        no.AppendChild(AddNode(tcDat, "#56", "DataVencimento", 10, 10, 1, p.DataVencimento, "Data de vencimento"));
        parcelas.push_back(no);
    }
    VerificarOcorrencias("#54", "Parcelas", parcelas.size(), 10);
    return parcelas;
}
