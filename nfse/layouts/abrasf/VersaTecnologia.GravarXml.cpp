#include "nfse/layouts/abrasf/VersaTecnologia.h"

namespace {

// Every version wants these elements also when they are empty.
void ExigirElementos(TNFSeW_ABRASFv2 &w)
{
    w.NrOcorrValorIss = w.NrOcorrOutrasRet = w.NrOcorrDescIncond = w.NrOcorrDescCond = 1;
    w.NrOcorrRazaoSocialInterm = 1;
}

} // namespace

void TNFSeW_VersaTecnologia200::Configuracao()
{
    TNFSeW_ABRASFv2::Configuracao();
    ExigirElementos(*this);
    TributosFederaisMesmoZerados();
    NrOcorrCodigoPaisServico = 1;
    AliquotaComoFracao();
}

void VersaTecnologia::TEscritor204::Configuracao()
{
    TNFSeW_ABRASFv2::Configuracao();
    TagTomador = "TomadorServico";
    NrOcorrValTotTrib = NrOcorrIdentifNaoExigibilidade = 1;
    NrOcorrCodigoPaisServico = NrOcorrCodigoServicoNacional = -1;
    DivAliq100 = false;
    FormatoAliq = tcDe4;
    GerarIBSCBSNaDeclaracao = FpAOwner->ConfigGeral.Params.TemParametro(ParametroDaReforma);
}

// Whatever version the city table names.
void VersaTecnologia::TEscritor204::AplicarVersao()
{
    TNFSeW_ABRASFv2::AplicarVersao();
    GerarTagNifTomador = FGerarEnderecoExterior = true;
}

void TNFSeW_VersaTecnologia204::Configuracao()
{
    TEscritor204::Configuracao();
    ExigirElementos(*this);
    TributosFederaisMesmoZerados();
}
