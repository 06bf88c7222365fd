#include "nfse/providers/Thema/Thema.h"

void TNFSeW_Thema::Configuracao()
{
    TNFSeW_ABRASFv1::Configuracao();
    TributosFederaisMesmoZerados();
    NrOcorrValorIss = NrOcorrAliquota = 1;
    AliquotaComoFracao();
}

TXmlNode TNFSeW_Thema::GerarConstrucaoCivil()
{
    const TXmlNode padrao = TNFSeW_ABRASFv1::GerarConstrucaoCivil();
    if (!padrao)
        return {};
    TXmlNode no = CreateElement("ContrucaoCivil");
    no.AppendChild(Filho(padrao, "CodigoObra"));
    no.AppendChild(Filho(padrao, "Art"));
    return no;
}
