#include "nfse/providers/Giss/Giss.h"

#include "nfse/layouts/abrasf/Deducoes.h"

// ---------------------------------------------------------------- deductions

TXmlNode TNFSeW_Giss204::GerarDeducao(const TDocDeducaoCollectionItem &documento)
{
    TElementoXml no(*this, "Deducao");
    no.Texto("TipoDeducao", 2, 1, FpAOwner->tpDedRedToStr(documento.tpDedRed));
    no.Texto("DescricaoDeducao", 150, 0, documento.xDescOutDed);
    no.Grupo(GerarIdentificacaoDocumentoDeducao(*this, documento));
    no.Grupo(GerarDadosFornecedor(*this, documento.fornec, 4));
    no.Campo(tcDat, "DataEmissao", 10, 10, 1, documento.dtEmiDoc);
    no.Valor("ValorDedutivel", 1, documento.vDedutivelRedutivel);
    no.Valor("ValorUtilizadoDeducao", 1, documento.vDeducaoReducao);
    return no;
}

// ---------------------------------------------------------------- declaration

void TNFSeW_Giss204::Configuracao()
{
    TNFSeW_ABRASFv2::Configuracao();
    NrOcorrValTotTrib = NrOcorrInformacoesComplemetares = NrOcorrIdentifNaoExigibilidade = 0;
    NrOcorrCodigoPaisTomador = NrOcorrcCredPres = NrOcorrCodigoServicoNacional = -1;
    GerarDest = FGerarImovel = GerarTribRegular = GerargDif = false;
    GerarAtividadeEventoAposIncentivoFiscal = true;
    TagTomador = "TomadorServico";
}

TXmlNode TNFSeW_Giss204::GerarInfDeclaracaoPrestacaoServico()
{
    TXmlNode no = TNFSeW_ABRASFv2::GerarInfDeclaracaoPrestacaoServico();
    for (const TDocDeducaoCollectionItem &documento : NFSe->Servico.Valores.DocDeducao)
        no.AppendChild(GerarDeducao(documento));
    return no;
}

TXmlNode TNFSeW_Giss204::GerarServico()
{
    TXmlNode no = TNFSeW_ABRASFv2::GerarServico();
    if (NFSe->Servico.comExt.vServMoeda > 0)
        no.AppendChild(GerarXMLComercioExterior());
    return no;
}

TXmlNode TNFSeW_Giss204::GerarAtividadeEvento()
{
    const TEvento &evento = NFSe->Servico.Evento;
    if (evento.idAtvEvt.empty() && evento.xNome.empty())
        return {};
    TElementoXml no(*this, "Evento");
    no.Texto("IdentificacaoEvento", 30, 0, evento.idAtvEvt);
    no.Texto("DescricaoEvento", 255, 0, evento.xNome);
    return no;
}

// ---------------------------------------------------------------- taxes

TXmlNode TNFSeW_Giss204::GerarValores()
{
    TXmlNode no = TNFSeW_ABRASFv2::GerarValores();
    if (NFSe->Servico.Valores.tribFed.CST != cstVazio || NFSe->IBSCBS.valores.trib.gIBSCBS.CST != cstNenhum) {
        TElementoXml trib(*this, "trib");
        trib.Grupo(GerarXMLTributacaoFederal());
        trib.Grupo(GerarXMLTotalTributos());
        no.AppendChild(trib);
    }
    if (TemIBSCBS(NFSe->IBSCBS))
        no.AppendChild(GerarXMLIBSCBS(NFSe->IBSCBS));
    return no;
}

TXmlNode TNFSeW_Giss204::GerarXMLTributacaoFederal()
{
    TXmlNode no = CreateElement("tribFed");
    if (NFSe->Servico.Valores.tribFed.CST != cstVazio)
        no.AppendChild(GerarXMLPisCofins());
    return no;
}

TXmlNode TNFSeW_Giss204::GerarXMLTotalTributos()
{
    if (NFSe->Servico.Valores.totTrib.indTotTrib != indNao)
        return TComTributosNacionais::GerarXMLTotalTributos();
    TElementoXml no(*this, "totTrib");
    no.Texto("indTotTrib", 1, 1, indTotTribToStr(indNao));
    return no;
}

// ---------------------------------------------------------------- abroad

TXmlNode TNFSeW_Giss204::GerarEnderecoExterior()
{
    const TEndereco &e = NFSe->Tomador.Endereco;
    const TXmlNode grupo = TNFSeW_ABRASFv2::GerarEnderecoExterior();
    if (!grupo || e.CEP.empty())
        return grupo;
    TElementoXml no(*this, grupo);
    no.Texto("cEndPost", 11, 1, e.CEP);
    no.Texto("xCidade", 60, 1, e.xMunicipio);
    no.Texto("xEstProvReg", 60, 1, e.UF);
    return no;
}

TXmlNode TNFSeW_Giss204::GerarCodigoPais(std::string_view id, int codigoPais)
{
    return AddNode(tcInt, id, "CodigoPais", 4, 4, 0, CodigoPaisToCodigoISO(codigoPais), "Código do País");
}

TXmlNode TNFSeW_Giss204::GerarCodigoPaisServico() { return GerarCodigoPais("#35", NFSe->Servico.CodigoPais); }

TXmlNode TNFSeW_Giss204::GerarCodigoPaisEnderecoExterior()
{
    return GerarCodigoPais("#38", NFSe->Tomador.Endereco.CodigoPais);
}
