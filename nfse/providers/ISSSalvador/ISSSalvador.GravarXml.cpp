#include "nfse/providers/ISSSalvador/ISSSalvador.h"

#include "dfe/DFeTexto.h"
#include "nfse/model/ElementoXml.h"

void TNFSeW_ISSSalvador::Configuracao()
{
    TNFSeW_ABRASFv1::Configuracao();
    TagConstrucaoCivil = "ContrucaoCivil";
    FormItemLServico = filsSemFormatacao;
    DivAliq100 = true;
    Opcoes.SuprimirDecimais = true;
    NrOcorrValorDeducoes = NrOcorrValorPis = NrOcorrValorCofins = NrOcorrValorIr = NrOcorrValorCsll = 1;
    NrOcorrValorISSRetido_1 = NrOcorrOutrasRet = NrOcorrDescIncond = NrOcorrDescCond = 1;
}

void TNFSeW_ISSSalvador::DefinirIDRps() { NFSe->InfID.ID = "rps" + SoNumeros(NFSe->IdentificacaoRps.Numero); }

TXmlNode TNFSeW_ISSSalvador::GerarServico()
{
    const TDadosServico &s = NFSe->Servico;
    TElementoXml no(*this, TNFSeW_ABRASFv1::GerarServico());
    no.Texto("NBS", 9, 0, s.CodigoNBS);
    no.Texto("cClassTrib", 6, 0, s.cClassTrib);
    no.Texto("INDOP", 6, 0, s.INDOP);
    return no;
}
