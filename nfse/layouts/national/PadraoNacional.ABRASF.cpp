#include "nfse/layouts/national/PadraoNacional.ABRASF.h"

#include "nfse/layouts/abrasf/ABRASFv2.LerXml.h"
#include "nfse/layouts/abrasf/ComMensagensABRASF.Corpo.h"

template class TComMensagensABRASF<TNFSeProviderNacionalXml>;

void TNFSeProviderNacionalABRASF::Configuracao()
{
    TComMensagensABRASF::Configuracao();
    SiglaDocumento = "Dps";
    TNFSeXServicosDispobilizados &servicos = ConfigGeral.ServicosDisponibilizados;
    servicos.EnviarLoteSincrono = servicos.ConsultarLote = servicos.ConsultarFaixaNfse = true;
    servicos.ConsultarServicoPrestado = servicos.ConsultarServicoTomado = true;
    TConfigMsgDados &m = ConfigMsgDados;
    m.GerarPrestadorLoteRps = true;
    m.LoteRps.InfElemento = m.LoteRpsSincrono.InfElemento = "LoteDps";
    m.LoteRpsSincrono.DocElemento = "EnviarLoteDpsSincronoEnvio";
    m.ConsultarLote.DocElemento = "ConsultarLoteDpsEnvio";
    m.ConsultarNFSeRps.DocElemento = "ConsultarNfseDpsEnvio";
}

void TNFSeProviderNacionalABRASF::PrepararConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response)
{
    SepararIdDPS(Response);
    TComMensagensABRASF::PrepararConsultaNFSeporRps(Response);
}

bool TNFSeProviderNacionalABRASF::CarregarNFSeRetornoLote(TXmlNode compNfse, TNFSeWebserviceResponse &Response,
                                                          bool listaEsvaziada)
{
    const TXmlNode nfse = Filho(compNfse, "NFSe");
    return nfse ? LerNFSeListada(Response, nfse, listaEsvaziada)
                : TComMensagensABRASF::CarregarNFSeRetornoLote(compNfse, Response, listaEsvaziada);
}

bool TNFSeR_NacionalOuABRASF::LerXml()
{
    for (const char *nacional : {"infNFSe", "infDPS"})
        if (!ConteudoDoElemento(Arquivo, nacional, true, true).empty())
            return TNFSeR_PadraoNacional::LerXml();
    const auto leitor = CriarConfigurado<TNFSeR_ABRASFv2>(*FpAOwner);
    leitor->Arquivo = Arquivo;
    leitor->NFSe = NFSe;
    leitor->Provedor = Provedor;
    leitor->Ambiente = Ambiente;
    leitor->IniParams = IniParams;
    const bool lido = leitor->LerXml();
    tpXML = leitor->tpXML;
    return lido;
}
