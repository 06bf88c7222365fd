#include "nfse/providers/Tinus/Tinus203.h"

#include "dfe/DFeIni.h"
#include "nfse/layouts/abrasf/ABRASF.LerXml.h"
#include "nfse/model/SecaoIni.h"

namespace {

using P = INFSeXProvider;

// The writer's INI form is the general one. These are its keys for what an RPS or invoice must not lose and the
// national form has under other names or not at all. One without a value leaves its field as it was read.

void SecaoIdentificacaoNFSe(TSecaoIni &s, TNFSe &n)
{
    s.ManterAusentes();
    s.Texto("Numero", n.Numero);
    s.Texto("CodigoVerificacao", n.CodigoVerificacao);
    s.Codigo("StatusNFSe", n.SituacaoNfse, StatusNFSeToStr, StrToStatusNFSe);
}

void SecaoIdentificacaoRps(TSecaoIni &s, TNFSe &n)
{
    s.ManterAusentes();
    s.Codigo("Tipo", n.IdentificacaoRps.Tipo, &P::TipoRPSToStr, &P::StrToTipoRPS);
    s.Codigo("Status", n.StatusRps, &P::StatusRPSToStr, &P::StrToStatusRPS);
}

void SecaoPrestador(TSecaoIni &s, TNFSe &n)
{
    s.ManterAusentes();
    s.Codigo("OptanteSN", n.OptanteSimplesNacional, &P::SimNaoToStr, &P::StrToSimNao);
    s.Codigo("IncentivadorCultural", n.IncentivadorCultural, &P::SimNaoToStr, &P::StrToSimNao);
}

void SecaoServico(TSecaoIni &s, TDadosServico &v)
{
    s.ManterAusentes();
    s.Codigo("ResponsavelRetencao", v.ResponsavelRetencao, &P::ResponsavelRetencaoToStr, &P::StrToResponsavelRetencao);
    s.Texto("CodigoCnae", v.CodigoCnae);
    s.Texto("CodigoServicoNacional", v.CodigoServicoNacional);
    s.Codigo("ExigibilidadeISS", v.ExigibilidadeISS, &P::ExigibilidadeISSToStr, &P::StrToExigibilidadeISS);
    s.Inteiro("MunicipioIncidencia", v.MunicipioIncidencia);
    s.Texto("NumeroProcesso", v.NumeroProcesso);
}

void SecaoValores(TSecaoIni &s, TValores &v)
{
    s.ManterAusentes();
    s.Decimal("ValorPis", v.ValorPis);
    s.Decimal("ValorCofins", v.ValorCofins);
    s.Decimal("ValorInss", v.ValorInss);
    s.Decimal("ValorIr", v.ValorIr);
    s.Decimal("ValorCsll", v.ValorCsll);
    s.Decimal("OutrasRetencoes", v.OutrasRetencoes);
    s.Decimal("ValorTotalTributos", v.ValorTotalTributos);
    s.Decimal("ValorIss", v.ValorIss);
    s.Decimal("Aliquota", v.Aliquota);
    s.Decimal("ValorIssRetido", v.ValorIssRetido);
    s.Decimal("ValorLiquidoNfse", v.ValorLiquidoNfse);
    s.Codigo("ISSRetido", v.IssRetido, &P::SituacaoTributariaToStr, &P::StrToSituacaoTributaria);
}

} // namespace

// What became of a national invoice stands beside it, in the groups of ABRASF.
bool TNFSeR_Tinus203::LerXmlNfse(TXmlNode raiz)
{
    const TXmlNode grupo = Filho(raiz, {"NfseCancelamento", "CancelamentoNfse"});
    TConfirmacaoCancelamento &cancelamento = NFSe->NfseCancelamento;
    cancelamento.DataHora = DataDoCancelamentoABRASF(grupo, FpAOwner->FpFormatoDataHora);
    cancelamento.Sucesso = !cancelamento.DataHora.Vazia();
    if (cancelamento.Sucesso)
        NFSe->SituacaoNfse = snCancelado;
    NFSe->NfseSubstituidora = Texto(Filho(Filho(raiz, "NfseSubstituicao"), "SubstituicaoNfse"), "NfseSubstituidora");
    if (!NFSe->NfseSubstituidora.empty())
        NFSe->SituacaoNfse = snSubstituido;
    return TNFSeR_NacionalOuABRASF::LerXmlNfse(raiz);
}

bool TNFSeR_Tinus203::LerIni()
{
    const bool lido = TNFSeR_NacionalOuABRASF::LerIni();
    TIni ini;
    CarregarIniTextoOuArquivo(Arquivo, ini);
    if (tpXML == txmlRPS) // here it too carries the IBS and CBS of the issued invoice
        LerINIIBSCBSNFSe(ini, NFSe->infNFSe.IBSCBS);
    else
        LerSecao(ini, *FpAOwner, "IdentificacaoNFSe", SecaoIdentificacaoNFSe, *NFSe);
    LerSecao(ini, *FpAOwner, "IdentificacaoRps", SecaoIdentificacaoRps, *NFSe);
    LerINISecaoRpsSubstituido(ini);
    LerSecao(ini, *FpAOwner, "Prestador", SecaoPrestador, *NFSe);
    LerSecao(ini, *FpAOwner, "Servico", SecaoServico, NFSe->Servico);
    LerSecao(ini, *FpAOwner, "Valores", SecaoValores, NFSe->Servico.Valores);
    NFSe->Intermediario.CodigoMunicipio = ini.LerTexto("Intermediario", "CodigoMunicipio");
    NFSe->ConstrucaoCivil.Art = ini.LerTexto("ConstrucaoCivil", "Art");
    return lido;
}
