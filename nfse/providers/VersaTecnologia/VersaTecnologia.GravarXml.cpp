#include "nfse/providers/VersaTecnologia/VersaTecnologia.h"

namespace {

// Every version wants these elements also when they are empty.
void ExigirElementos(TNFSeW_ABRASFv2 &w)
{
    w.NrOcorrValorPis = w.NrOcorrValorCofins = w.NrOcorrValorInss = w.NrOcorrValorIr = w.NrOcorrValorCsll = 1;
    w.NrOcorrValorIss = w.NrOcorrOutrasRet = w.NrOcorrDescIncond = w.NrOcorrDescCond = 1;
    w.NrOcorrRazaoSocialInterm = 1;
}

} // namespace

void TNFSeW_VersaTecnologia200::Configuracao()
{
    TNFSeW_ABRASFv2::Configuracao();
    ExigirElementos(*this);
    NrOcorrCodigoPaisServico = 1;
    AliquotaComoFracao();
}

void TNFSeW_VersaTecnologia201::Configuracao()
{
    TNFSeW_VersaTecnologia200::Configuracao();
    TagTomador = "TomadorServico";
    NrOcorrValorDeducoes = 1;
}

// The layout has one element for the tax, withheld or not.
TXmlNode TNFSeW_VersaTecnologia201::GerarValores()
{
    TValores &v = NFSe->Servico.Valores;
    if (v.ValorIss == 0 && v.ValorIssRetido > 0)
        v.ValorIss = v.ValorIssRetido;
    return TNFSeW_VersaTecnologia200::GerarValores();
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
}
