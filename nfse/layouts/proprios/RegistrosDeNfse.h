#pragma once

#include "nfse/core/NFSeXProviderBase.h"

#include <string>
#include <vector>

// The answers of IPM, CTA and NFOnline: an issued invoice is a record with the groups "nf" and "rps".
namespace registros {

// Messages whose code may hold their text. The codes 00000 and 00001 are alerts.
void ProcessarMensagemErros(TXmlNode raiz, TNFSeWebserviceResponse &Response, const std::string &tagLista,
                            const std::string &tagMensagem);

// Those that stand in the element itself and those of a list, as which a plain answer comes.
void LerMensagens(TXmlNode no, TNFSeWebserviceResponse &Response);

// Fills the response with the data of an issued invoice; false when the element speaks of none. Only in the answer to a
// query does a plain "numero" count: a refused request may come back with its own.
bool LerDados(TXmlNode no, TXmlNode rps, TNFSeWebserviceResponse &Response, bool consulta = false);

} // namespace registros

// A provider whose answers hold the data of one invoice, or a record "nfse" for each.
template <class TBase> class TComRegistrosDeNfse : public TBase {
public:
    using TBase::TBase;

protected:
    void LerRegistros(TXmlNode raiz, TNFSeWebserviceResponse &Response)
    {
        const std::vector<TXmlNode> notas = Filhos(raiz, "nfse");
        const auto numerada = [](TXmlNode dados) { return NumeroInformado(TextoDoFilho(dados, "numero_nfse")); };
        if (notas.empty() && numerada(raiz)) {
            registros::LerDados(raiz, {}, Response);
            this->NovoResumo(Response);
        }
        const bool recusaExplicada = Response.Erros.Count() > 0;
        for (const TXmlNode nfse : notas) {
            const TXmlNode dados = Filho(nfse, "nf"), rps = Filho(nfse, "rps");
            if (!numerada(dados)) { // the other records must not make it look issued
                if (!recusaExplicada)
                    Response.Erros.New(X203).NumeroRps = TextoDoFilho(rps, "nro_recibo_provisorio");
                continue;
            }
            Response.NumeroRps = Response.SerieRps = "";
            registros::LerDados(dados, rps, Response);
            this->GuardarNfseRetornada(Response, {.Xml = nfse.OuterXml(),
                                                  .NumeroNFSe = Response.NumeroNota,
                                                  .NumeroRps = Response.NumeroRps,
                                                  .SerieRps = Response.SerieRps,
                                                  .CodigoVerificacao = Response.CodigoVerificacao,
                                                  .Link = Response.Link});
        }
    }
};
