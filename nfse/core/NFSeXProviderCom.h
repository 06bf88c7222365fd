#pragma once

#include "nfse/core/NFSeXProviderBase.h"
#include "nfse/core/NFSeXProviderManager.h"
#include "nfse/core/NFSeXWebserviceBase.h"
#include "nfse/model/NFSeXGravarXml.h"
#include "nfse/model/NFSeXLerXml.h"

// A provider that makes its writer, reader and client in the standard form.
template <class TBase, class TEscritor, class TLeitor, class TCliente> class TProviderCom : public TBase {
public:
    using TBase::TBase;

    std::unique_ptr<TNFSeWClass> CriarEscritorXml(TNFSe &nota) override
    {
        auto escritor = CriarConfigurado<TEscritor>(*this);
        escritor->NFSe = &nota;
        return escritor;
    }

    std::unique_ptr<TNFSeRClass> CriarLeitorXml(TNFSe &nota) override
    {
        auto leitor = CriarConfigurado<TLeitor>(*this);
        leitor->NFSe = &nota;
        return leitor;
    }

    std::unique_ptr<TNFSeXWebservice> CriarClienteWeb(TMetodo metodo) override
    {
        return this->template CriarCliente<TCliente>(metodo);
    }
};

template <class T> std::unique_ptr<TNFSeXProvider> Criar(TNFSeX &componente) { return CriarConfigurado<T>(componente); }
