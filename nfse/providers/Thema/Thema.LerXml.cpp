#include "nfse/providers/Thema/Thema.h"

void TNFSeR_Thema::LerConstrucaoCivil(TXmlNode no)
{
    const TXmlNode obra = Filho(no, "ContrucaoCivil");
    NFSe->ConstrucaoCivil.CodigoObra = Texto(obra, "CodigoObra");
    NFSe->ConstrucaoCivil.Art = Texto(obra, "Art");
}
