#include "nfse/providers/ISSIntel/ISSIntel.h"

void TNFSeR_ISSIntel::LerServico(TXmlNode no)
{
    TNFSeR_ABRASFv1::LerServico(no);
    NFSe->Servico.CodigoServicoNacional = Texto(Filho(no, "Servico"), "CodigoServicoNacional");
    // Neither belongs to this system's layout.
    NFSe->InformacoesComplementares.clear();
    NFSe->Servico.ItemServico.Clear();
}
