#pragma once

#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeXErros.h"
#include "nfse/core/NFSeXProviderBase.h"

// For municipal systems whose printed invoices come from the national service. It asks for the certificate, not for the
// city's login.
template <class TBase> class TComDanfseNacional : public TBase {
public:
    using TBase::TBase;

protected:
    void PrepararObterDANFSE(TNFSeObterDANFSEResponse &Response) override
    {
        Response.Metodo = tmObterDANFSE;
        if (!this->Conferir(Response, {{Response.ChaveNFSe.empty(), X118}}))
            return;
        this->Method = "GET";
        this->MimeType = "application/json";
        Response.ArquivoEnvio = this->Path = "/danfse/" + CodificarUrl(Response.ChaveNFSe);
    }

    std::string Transmitir(TNFSeWebserviceResponse &Response, TMetodo metodo, const std::string &mensagem,
                           const std::string &prefixo) override
    {
        const typename TBase::PreservarConfiguracao guarda(*this);
        if (metodo == tmObterDANFSE) {
            this->ConfigGeral.UseCertificateHTTP = true;
            this->ConfigGeral.UseAuthorizationHeader = false;
            this->ConfigGeral.FormatoArqEnvioSoap = tfaJson;
        }
        return TBase::Transmitir(Response, metodo, mensagem, prefixo);
    }
};
