#include "nfse/providers/Tinus/Tinus203.h"

#include "dfe/DFeIni.h"
#include "nfse/layouts/abrasf/ABRASF.LerXml.h"

// What became of a national invoice stands beside it, in the groups of ABRASF.
bool TNFSeR_Tinus203::LerXmlNfse(TXmlNode raiz)
{
    TXmlNode grupo = Filho(raiz, "NfseCancelamento");
    if (!grupo)
        grupo = Filho(raiz, "CancelamentoNfse");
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

// Here an RPS too carries the IBS and CBS of the issued invoice.
bool TNFSeR_Tinus203::LerIni()
{
    const bool lido = TNFSeR_NacionalOuABRASF::LerIni();
    if (tpXML == txmlRPS) {
        TIni ini;
        CarregarIniTextoOuArquivo(Arquivo, ini);
        LerINIIBSCBSNFSe(ini, NFSe->infNFSe.IBSCBS);
    }
    return lido;
}
