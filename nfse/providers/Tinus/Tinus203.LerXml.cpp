#include "nfse/providers/Tinus/Tinus203.h"

#include "dfe/DFeIni.h"
#include "nfse/layouts/abrasf/ABRASF.LerXml.h"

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

// Files in the national form are read too; only the general one tells what an RPS is.
bool TNFSeR_Tinus203::LerIni()
{
    TIni ini;
    CarregarIniTextoOuArquivo(Arquivo, ini);
    if (!ini.ChaveExiste("IdentificacaoRps", "Tipo"))
        return TNFSeR_NacionalOuABRASF::LerIni();
    const auto geral = CriarConfigurado<TNFSeRClass>(*FpAOwner);
    geral->NFSe = NFSe;
    geral->Arquivo = Arquivo;
    geral->LerIni();
    tpXML = NFSe->tpXML;
    return true;
}
