#include "nfse/providers/Centi/Centi.h"

#include "dfe/DFeTexto.h"
#include "nfse/model/ElementoXml.h"

void TNFSeW_Centi202::Configuracao()
{
    TNFSeW_ABRASFv2::Configuracao();
    FormatoEmissao = FormatoCompetencia = tcDatHor;
    FormatoAliq = tcDe2;
    FormItemLServico = FpAOwner->ConfigGeral.Params.TemParametro("NaoFormatarItemServico")
                           ? filsSemFormatacao
                           : filsSemFormatacaoSemZeroEsquerda;
    NrOcorrAliquota = 1;
    NrOcorrCompetencia = NrOcorrRazaoSocialPrest = NrOcorrInscEstTomador_2 = 0;
    NrOcorrDescCond = -1;
    GerarIDDeclaracao = false;
    GerarIDRps = true;
}

TXmlNode TNFSeW_Centi202::GerarInfDeclaracaoPrestacaoServico()
{
    TElementoXml no(*this, TNFSeW_ABRASFv2::GerarInfDeclaracaoPrestacaoServico());
    if (NFSe->CondicaoPagamento.Parcelas.Count() > 0)
        no.Grupo(GerarCondicaoPagamento());
    if (!NFSe->ConstrucaoCivil.CodigoObra.empty())
        no.Grupo(GerarDadosObra());
    if (!NFSe->IBSCBS.imovel.cCIB.empty())
        no.Grupo(GerarDadosImovel());
    return no;
}

TXmlNode TNFSeW_Centi202::GerarServico()
{
    const TDadosServico &s = NFSe->Servico;
    TElementoXml no(*this, "Servico");
    no.Grupo(GerarValores());
    no.Texto("ItemListaServico", 8, 0, FormatarItemServico(s.ItemListaServico, FormItemLServico));
    no.Campo(tcNumStr, "CodigoNbs", 9, 12, 0, s.CodigoNBS);
    no.Campo(tcStr, "CodigoINDOP", 6, 6, 0, s.INDOP);
    no.Campo(tcStr, "CodigoClassTrib", 6, 6, 0, s.cClassTrib);
    no.Texto("CodigoTributacaoMunicipio", 20, 1, s.CodigoTributacaoMunicipio);
    no.Texto("Discriminacao", 2000, 1, TrocarQuebras(s.Discriminacao));
    no.Texto("CodigoMunicipio", 7, 1, SoNumeros(s.CodigoMunicipio));
    no.Grupo(GerarCodigoPaisServico());
    no.Campo(tcInt, "MunicipioIncidencia", 7, 7, 0, s.MunicipioIncidencia);
    no.Texto("NumeroProcesso", 30, 0, s.NumeroProcesso);
    return no;
}

TXmlNode TNFSeW_Centi202::GerarValores()
{
    const TValores &v = NFSe->Servico.Valores;
    const TtribFed &tribFed = v.tribFed;
    const bool semPisCofins =
        tribFed.CST == cstVazio || tribFed.CST == cst00 || tribFed.CST == cst08 || tribFed.CST == cst09;
    NrOcorrValorInss = semPisCofins ? 0 : -1; // else it stands with them, under another name
    TElementoXml no(*this, TNFSeW_ABRASFv2::GerarValores());
    if (semPisCofins)
        return no;
    no.Campo(tcStr, "CstPisCofins", 2, 2, 0, CSTToStr(tribFed.CST));
    no.Texto("TpRetPisCofins", 1, 0, tpRetPisCofinsToStr(tribFed.tpRetPisCofins));
    no.Valor("VlBcPisCofins", 0, tribFed.vBCPisCofins);
    no.Valor("PAliqPis", 0, tribFed.pAliqPis);
    no.Valor("PAliqCofins", 0, tribFed.pAliqCofins);
    no.Valor("VlRetCSLL", 0, tribFed.vRetCSLL);
    no.Valor("VlINSS", 0, v.ValorInss);
    return no;
}

TXmlNode TNFSeW_Centi202::GerarPrestador()
{
    TXmlNode no = TNFSeW_ABRASFv2::GerarPrestador();
    if (!NFSe->ConstrucaoCivil.Endereco.CEP.empty())
        no.InsertAfter(GerarDadosObra(), Filho(no, "CpfCnpj"));
    return no;
}

TXmlNode TNFSeW_Centi202::GerarCondicaoPagamento()
{
    const TCondicaoPagamento &c = NFSe->CondicaoPagamento;
    TElementoXml no(*this, "CondicaoPagamento");
    no.Texto("Condicao", 1, 1, FpAOwner->CondicaoPagToStr(c.Condicao));
    no.Campo(tcInt, "QuantidadeParcela", 1, 3, 1, c.QtdParcela);
    for (const TParcelasCollectionItem &item : c.Parcelas) {
        TElementoXml parcela(*this, "Parcela");
        parcela.Texto("Parcela", 3, 1, item.Parcela);
        parcela.Campo(tcDe2, "Valor", 1, 18, 1, item.Valor);
        no.Grupo(parcela);
    }
    VerificarOcorrencias("#1", "Parcela", c.Parcelas.Count(), 10);
    return no;
}

TXmlNode TNFSeW_Centi202::GerarDadosObra()
{
    const TDadosConstrucaoCivil &c = NFSe->ConstrucaoCivil;
    TElementoXml no(*this, "DadosObra");
    no.Texto("CnoObra", 125, 0, c.CodigoObra);
    no.Campo(tcStr, "CepObra", 8, 8, 1, SoNumeros(c.Endereco.CEP));
    no.Texto("LogradouroObra", 125, 1, c.Endereco.Endereco);
    no.Texto("NumeroObra", 10, 1, c.Endereco.Numero);
    no.Texto("BairroObra", 60, 1, c.Endereco.Bairro);
    no.Texto("ComplementoObra", 60, 0, c.Endereco.Complemento);
    return no;
}

TXmlNode TNFSeW_Centi202::GerarDadosImovel()
{
    const TDadosimovel &imovel = NFSe->IBSCBS.imovel;
    TElementoXml no(*this, "DadosImovel");
    no.Texto("CibImovel", 8, 0, imovel.cCIB);
    no.Texto("CepImovel", 8, 0, SoNumeros(imovel.ender.CEP));
    no.Texto("LogradouroImovel", 255, 0, imovel.ender.xLgr);
    no.Texto("NumeroImovel", 60, 0, imovel.ender.nro);
    no.Texto("BairroImovel", 60, 0, imovel.ender.xBairro);
    return no;
}
