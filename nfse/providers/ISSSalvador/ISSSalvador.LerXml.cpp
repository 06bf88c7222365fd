#include "nfse/providers/ISSSalvador/ISSSalvador.h"

void TNFSeR_ISSSalvador::LerServico(TXmlNode no)
{
    TNFSeR_ABRASFv1::LerServico(no);
    // An RPS has the codes inside the service; an issued invoice may have them beside it.
    const auto codigo = [&](std::string_view nome) {
        const std::string dentro = Texto(Filho(no, "Servico"), nome);
        return dentro.empty() ? Texto(no, nome) : dentro;
    };
    TDadosServico &s = NFSe->Servico;
    s.CodigoNBS = codigo("NBS");
    s.cClassTrib = codigo("cClassTrib");
    s.INDOP = codigo("INDOP");
}
