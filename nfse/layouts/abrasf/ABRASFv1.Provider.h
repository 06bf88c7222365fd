#pragma once

#include "nfse/layouts/abrasf/ABRASF.Identificadores.h"
#include "nfse/layouts/abrasf/ComMensagensABRASF.h"

#include <optional>

// Base of the systems that speak ABRASF 1.00: a batch is sent, its situation asked for, then its invoices. A city
// derives through TProviderCom, which adds its writer, reader and client.
class TNFSeProviderABRASFv1 : public TComMensagensABRASF<TNFSeXProvider> {
public:
    using TComMensagensABRASF::TComMensagensABRASF;
    void Configuracao() override;

protected:
    // The mode, meUnitario or meLoteSincrono, in which a city also emits in one call.
    std::optional<TmodoEnvio> ModoDireto;
    bool LoteNoModoUnitario = false;

    // For cities that emit in one call. D names the message; lote: the root stands around a batch, else it is
    // "GerarNfseEnvio" around the documents. TratarRetornoEmitir reads the returned invoices in every mode but
    // meLoteAssincrono.
    void PrepararEmissaoDireta(TNFSeEmiteResponse &Response, const TDocElement &D, bool lote);

    std::string BlocoPrestador(TMetodo metodo, const std::string &P2) const override;
    std::string TagDaConfirmacao() const override { return "InfConfirmacaoCancelamento"; }
    int LerListaNfse(TXmlNode no, TNFSeWebserviceResponse &Response, bool listaEsvaziada = false,
                     const TErroDoMotor &semLista = X202) override;
    // Every message is an error, and none is told twice.
    void ProcessarMensagemErros(TXmlNode raiz, TNFSeWebserviceResponse &Response) override;
    bool VerificarAlerta(const std::string &codigo, const std::string &mensagem,
                         const std::string &correcao) const override;
    bool VerificarErro(const std::string &codigo, const std::string &mensagem,
                       const std::string &correcao) const override;

    void PrepararEmitir(TNFSeEmiteResponse &Response) override;

    void PrepararConsultaSituacao(TNFSeConsultaSituacaoResponse &Response) override;
    void GerarMsgDadosConsultaSituacao(TNFSeConsultaSituacaoResponse &Response, TNFSeParamsResponse &Params) override;
    void TratarRetornoConsultaSituacao(TNFSeConsultaSituacaoResponse &Response) override;
    void LerSituacao(TXmlNode no, TNFSeConsultaSituacaoResponse &Response);

    void TratarRetornoConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response) override;

    void PrepararConsultaNFSe(TNFSeConsultaNFSeResponse &Response) override;
    void GerarMsgDadosConsultaNFSe(TNFSeConsultaNFSeResponse &Response, TNFSeParamsResponse &Params) override;
    void AssinarConsultaNFSe(TNFSeConsultaNFSeResponse &Response) override;
    void TratarRetornoConsultaNFSe(TNFSeConsultaNFSeResponse &Response) override;

    void GerarMsgDadosCancelaNFSe(TNFSeCancelaNFSeResponse &Response, TNFSeParamsResponse &Params) override;
    void PrepararSubstituiNFSe(TNFSeSubstituiNFSeResponse &Response) override;
};
