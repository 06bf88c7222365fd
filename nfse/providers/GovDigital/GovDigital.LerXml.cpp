#include "nfse/providers/GovDigital/GovDigital.h"

#include "dfe/DFeIni.h"
#include "dfe/DFeTexto.h"

void TNFSeR_GovDigital201::LerINISecaoComercioExterior(const TIni &ini)
{
    constexpr std::string_view Secao = "ComercioExterior";
    if (!ini.SecaoExiste(Secao))
        return;
    TNFSeR_ABRASFv2::LerINISecaoComercioExterior(ini);
    // These two may lack their leading zero.
    TComExterior &c = NFSe->Servico.comExt;
    LerCodigo(c.mecAFComexP, ZerosAEsquerda(ini.LerInteiro(Secao, "mecAFComexP"), 2), StrTomecAFComexP);
    LerCodigo(c.mecAFComexT, ZerosAEsquerda(ini.LerInteiro(Secao, "mecAFComexT"), 2), StrTomecAFComexT);
}

void TNFSeR_GovDigital201::LerINISecaoEvento(const TIni &ini)
{
    if (!ini.SecaoExiste("Evento"))
        return;
    TNFSeR_ABRASFv2::LerINISecaoEvento(ini);
    TEvento &evento = NFSe->Servico.Evento;
    evento.xNome = ini.LerTexto("Evento", "RazaoSocial", evento.xNome);
    for (TDataHora *data : {&evento.dtIni, &evento.dtFim})
        if (data->Vazia())
            *data = TDataHora::Agora();
}
