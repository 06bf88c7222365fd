#pragma once

#include "nfse/layouts/abrasf/ABRASFv2.h"

// The ABRASF 2.0x of VersaTecnologia. TaxTecnologia shares the client and nearly all of the version 2.04.
namespace VersaTecnologia {

// A city with this parameter has gone over to the standard's own namespace and schema, with IBS and CBS.
inline constexpr char ParametroDaReforma[] = "GerarGrupoIBSCBS";

class TEscritor204 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override;

protected:
    void AplicarVersao() override;
};

} // namespace VersaTecnologia

class TNFSeW_VersaTecnologia200 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override;
};

class TNFSeW_VersaTecnologia204 : public VersaTecnologia::TEscritor204 {
public:
    using TEscritor204::TEscritor204;
    void Configuracao() override;
};

class TNFSeXWebserviceVersaTecnologia200 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override;
};

class TNFSeProviderVersaTecnologia200 : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_VersaTecnologia200,
                                                            TNFSeR_ABRASFv2, TNFSeXWebserviceVersaTecnologia200> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override;

protected:
    void UsarVersao(const std::string &versao);
    // From 2.01 on each city has a schema and a namespace of its own.
    void UsarSchemaDaCidade();
    virtual std::string NameSpaceDosDocumentos();
};

class TNFSeProviderVersaTecnologia204 : public TProviderCom<TNFSeProviderVersaTecnologia200, TNFSeW_VersaTecnologia204,
                                                            TNFSeR_ABRASFv2, TNFSeXWebserviceVersaTecnologia200> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override;

protected:
    void GerarMsgDadosCancelaNFSe(TNFSeCancelaNFSeResponse &Response, TNFSeParamsResponse &Params) override;
};
