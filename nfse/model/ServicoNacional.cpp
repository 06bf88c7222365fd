#include "nfse/model/ServicoNacional.h"

#include <algorithm>

TDataHora HoraParaOServico(TDataHora hora, std::string_view uf)
{
    const TDataHora la = DataHoraNaUF(hora, uf);
    return hora.SomarSegundos(-std::min(120, (la.Hora() * 60 + la.Minuto()) * 60 + la.Segundo()));
}

TDataHora PresenteParaOServico(TDataHora hora, std::string_view uf)
{
    const TDataHora agora = TDataHora::Agora();
    const bool presente = hora > agora.SomarSegundos(-60) && hora < agora.SomarSegundos(60);
    return presente ? HoraParaOServico(hora, uf) : hora;
}
