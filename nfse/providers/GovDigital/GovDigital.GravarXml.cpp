#include "nfse/providers/GovDigital/GovDigital.h"

#include "dfe/DFeTexto.h"
#include "nfse/model/ElementoXml.h"

namespace {

std::string PrimeiroCodigo(const std::string &proprio, const std::string &federal, const std::string &padrao)
{
    return !proprio.empty() ? proprio : !federal.empty() ? federal : padrao;
}

} // namespace

// ---------------------------------------------------------------- 2.00

void TNFSeW_GovDigital200::Configuracao()
{
    TNFSeW_ABRASFv2::Configuracao();
    NrOcorrCodigoNBS = -1; // stands further on
    AliquotaComoFracao();
}

TXmlNode TNFSeW_GovDigital200::GerarServico()
{
    const TDadosServico &s = NFSe->Servico;
    TElementoXml no(*this, TNFSeW_ABRASFv2::GerarServico(), "#32");
    const bool noBrasil = s.CodigoPais == CodigoDoBrasil;
    int local = s.CodigoMunicipioLocalPrestacao;
    if (noBrasil && local == 0)
        local = static_cast<int>(TextoParaInteiro(s.CodigoMunicipio));
    no.Campo(tcInt, "MunicipioPrestacao", 7, 7, noBrasil ? 1 : 0, local);
    no.Grupo(AddNode(tcInt, "#41", "PaisPrestacao", 4, 4, 0, s.CodigoPais));
    no.Texto("CodigoNBS", 9, 0, s.CodigoNBS);
    no.Campo(tcStr, "CIndOp", 6, 6, 0, s.INDOP);
    if (NoExterior(s.CodigoPais, s.UFPrestacao))
        return no;

    // A class that stands alone goes as the regular one.
    const std::string &regular = NFSe->IBSCBS.valores.trib.gIBSCBS.gTribRegular.cClassTribReg;
    no.Campo(tcStr, "CClassTribReg", 6, 6, 0, regular.empty() ? s.cClassTrib : regular);
    if (!regular.empty())
        no.Campo(tcStr, "CClassTrib", 6, 6, 0, s.cClassTrib);
    return no;
}

TXmlNode TNFSeW_GovDigital200::GerarValores()
{
    const TValores &v = NFSe->Servico.Valores;
    TElementoXml no(*this, TNFSeW_ABRASFv2::GerarValores());
    if (v.ValorPis <= 0 && v.ValorCofins <= 0)
        return no;
    const std::string cst = PrimeiroCodigo(CSTPisToStr(v.CSTPis), CSTToStr(v.tribFed.CST), "01");
    no.Campo(tcStr, "CST", 2, 2, 1, cst);
    if (cst != "00" && cst != "08" && cst != "09")
        no.Texto(
            "TpRetPisCofins", 1, 1,
            PrimeiroCodigo(tpRetPisCofinsToStr(v.tpRetPisCofins), tpRetPisCofinsToStr(v.tribFed.tpRetPisCofins), "1"));
    return no;
}

// ---------------------------------------------------------------- 2.01

TXmlNode TNFSeW_GovDigital201::GerarInfDeclaracaoPrestacaoServico()
{
    TElementoXml no(*this, TNFSeW_GovDigital200::GerarInfDeclaracaoPrestacaoServico());
    no.Grupo(GerarComercioExterior());
    no.Grupo(GerarAtividadeEvento());
    return no;
}

TXmlNode TNFSeW_GovDigital201::GerarServico()
{
    NrOcorrTpImunidade = NFSe->Servico.ExigibilidadeISS == exiImunidade ? 0 : -1;
    TElementoXml no(*this, TNFSeW_GovDigital200::GerarServico());
    no.Grupo(GerarXMLImovel(NFSe->IBSCBS.imovel));
    no.Texto("TpOper", 1, 0, tpOperGovNFSeToStr(NFSe->IBSCBS.tpOper));
    return no;
}

TXmlNode TNFSeW_GovDigital201::GerarValores()
{
    TElementoXml no(*this, TNFSeW_GovDigital200::GerarValores());
    no.Campo(tcDe2, "AliquotaPisProprio", 1, 4, 0, NFSe->Servico.Valores.AliquotaPis);
    no.Campo(tcDe2, "AliquotaCofinsProprio", 1, 4, 0, NFSe->Servico.Valores.AliquotaCofins);
    return no;
}

TXmlNode TNFSeW_GovDigital201::GerarComercioExterior()
{
    const TComExterior &c = NFSe->Servico.comExt;
    if (c.tpMoeda < 1)
        return {};
    TElementoXml no(*this, "ComExt");
    no.Texto("MdPrestacao", 1, 1, mdPrestacaoToStr(c.mdPrestacao));
    no.Texto("VincPrest", 1, 1, vincPrestToStr(c.vincPrest));
    no.Campo(tcInt, "TpMoeda", 3, 3, 1, c.tpMoeda);
    no.Valor("VServMoeda", 1, c.vServMoeda);
    no.Campo(tcStr, "MecAFComexP", 2, 2, 1, mecAFComexPToStr(c.mecAFComexP));
    no.Campo(tcStr, "MecAFComexT", 2, 2, 1, mecAFComexTToStr(c.mecAFComexT));
    no.Texto("MovTempBens", 1, 1, MovTempBensToStr(c.movTempBens));
    no.Campo(tcInt, "Mdic", 1, 1, 1, c.mdic);
    return no;
}

TXmlNode TNFSeW_GovDigital201::GerarConstrucaoCivil()
{
    const TXmlNode padrao = TNFSeW_GovDigital200::GerarConstrucaoCivil();
    if (!padrao)
        return {};
    const TDadosConstrucaoCivil &c = NFSe->ConstrucaoCivil;
    TElementoXml no(*this, padrao, "#54");
    no.Texto("InscImobFisc", 30, 0, c.inscImobFisc);
    no.Texto("IdObra", 15, 0, c.CodigoObra);
    no.Campo(tcInt, "CCIB", 8, 8, 0, c.Cib);
    if (!c.Endereco.Endereco.empty())
        no.Grupo(GerarEnderecoObra(c.Endereco));
    return no;
}

TXmlNode TNFSeW_GovDigital201::GerarEnderecoObra(const TEndereco &e)
{
    TElementoXml no(*this, "Endereco", "#53");
    no.Texto("Endereco", 125, 0, e.Endereco);
    no.Texto("Numero", 10, 0, e.Numero);
    no.Texto("Complemento", 80, 0, e.Complemento);
    no.Texto("Bairro", 60, 0, e.Bairro);
    no.Texto("CodigoMunicipio", 7, 0, e.CodigoMunicipio);
    no.Campo(tcStr, "Uf", 2, 2, 0, e.UF);
    no.Campo(tcInt, "CodigoPais", 4, 4, 1, e.CodigoPais);
    no.Texto("Cep", 8, 0, SoNumeros(e.CEP));
    return no;
}

TXmlNode TNFSeW_GovDigital201::GerarAtividadeEvento()
{
    const TEvento &evento = NFSe->Servico.Evento;
    if (evento.xNome.empty())
        return {};
    TElementoXml no(*this, "AtvEvento");
    no.Texto("Nome", 255, 1, evento.xNome);
    no.Campo(tcDat, "DataInicio", 10, 10, 1, evento.dtIni);
    no.Campo(tcDat, "DataFim", 10, 10, 1, evento.dtFim);
    if (evento.idAtvEvt.empty())
        no.Grupo(GerarEnderecoEvento(evento.Endereco));
    else
        no.Texto("IdAtvEv", 30, 1, evento.idAtvEvt);
    return no;
}

TXmlNode TNFSeW_GovDigital201::GerarEnderecoEvento(const TEndereco &e)
{
    TElementoXml no(*this, "Endereco");
    no.Texto("Endereco", 255, 1, e.Endereco);
    no.Texto("Numero", 60, 1, e.Numero);
    no.Texto("Complemento", 60, 0, e.Complemento);
    no.Texto("Bairro", 60, 1, e.Bairro);
    no.Texto("CodigoMunicipio", 7, 1, e.CodigoMunicipio);
    no.Texto("Uf", 60, 1, e.UF);
    no.Texto("CodigoPais", 4, 1, e.CodigoPais);
    if (NoExterior(e.CodigoPais, e.UF))
        no.Grupo(GerarEnderecoExteriorEvento(e));
    else
        no.Campo(tcStr, "Cep", 8, 8, 1, SoNumeros(e.CEP));
    return no;
}

TXmlNode TNFSeW_GovDigital201::GerarEnderecoExteriorEvento(const TEndereco &e)
{
    return GerarXMLEnderecoExteriorImovel({.cEndPost = e.CEP, .xCidade = e.xMunicipio, .xEstProvReg = e.UF});
}

TXmlNode TNFSeW_GovDigital201::GerarXMLImovel(const TDadosimovel &imovel)
{
    if (imovel.cCIB.empty() && imovel.ender.CEP.empty() && imovel.ender.endExt.cEndPost.empty())
        return {};
    TElementoXml no(*this, "Imovel");
    if (imovel.cCIB.empty())
        no.Grupo(GerarXMLEnderecoImovel(imovel.ender));
    else
        no.Texto("CCIB", 8, 1, imovel.cCIB);
    return no;
}

TXmlNode TNFSeW_GovDigital201::GerarXMLEnderecoImovel(const TenderImovel &ender)
{
    const TendExt &exterior = ender.endExt;
    TElementoXml no(*this, "Endereco");
    no.Texto("Endereco", 255, 1, ender.xLgr);
    no.Texto("Numero", 60, 1, ender.nro);
    no.Texto("Complemento", 156, 0, ender.xCpl);
    no.Texto("Bairro", 60, 1, ender.xBairro);
    if (!exterior.cEndPost.empty() && !exterior.xCidade.empty() && !exterior.xEstProvReg.empty()) {
        no.Grupo(GerarXMLEnderecoExteriorImovel(exterior));
        return no;
    }
    no.Campo(tcInt, "CodigoMunicipio", 7, 7, 0, ender.CodigoMunicipio);
    no.Texto("Uf", 2, 0, ender.UF);
    no.Campo(tcInt, "CodigoPais", 4, 4, 1, exterior.cPais);
    no.Texto("Cep", 8, 0, SoNumeros(ender.CEP));
    return no;
}

TXmlNode TNFSeW_GovDigital201::GerarXMLEnderecoExteriorImovel(const TendExt &endExt)
{
    TElementoXml no(*this, "EndExt");
    no.Texto("CodigoEndPost", 11, 1, endExt.cEndPost);
    no.Texto("CidadeExterior", 60, 1, endExt.xCidade);
    no.Texto("EstProvRegExterior", 60, 1, endExt.xEstProvReg);
    return no;
}
