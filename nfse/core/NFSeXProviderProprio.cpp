#include "nfse/core/NFSeXProviderProprio.h"

#include "nfse/core/NFSeX.h"

void TNFSeProviderProprio::Configuracao()
{
    TNFSeXProvider::Configuracao();
    ConfigGeral.Layout = loProprio;
}

void TNFSeProviderProprio::GerarMsgDadosEmitir(TNFSeEmiteResponse &Response, TNFSeParamsResponse &Params)
{
    Response.ArquivoEnvio = Params.Xml;
}

void TNFSeProviderProprio::PrepararSubstituiNFSe(TNFSeSubstituiNFSeResponse &Response)
{
    PrepararSubstituicao(Response);
}

struct TNFSeProviderProprio::TConsulta {
    using TPasso = void (TNFSeProviderProprio::*)(TNFSeConsultaNFSeResponse &);
    TMetodo Metodo;
    TPasso Preparar, Assinar, TratarRetorno;
};

TNFSeProviderProprio::TConsulta TNFSeProviderProprio::PassosDaConsulta(TtpConsulta tipo)
{
    using T = TNFSeProviderProprio;
    switch (tipo) {
    case tcPorFaixa:
    case tcPorPeriodo:
        return {tmConsultarNFSePorFaixa, &T::PrepararConsultaNFSeporFaixa, &T::AssinarConsultaNFSeporFaixa,
                &T::TratarRetornoConsultaNFSeporFaixa};
    case tcServicoPrestado:
        return {tmConsultarNFSeServicoPrestado, &T::PrepararConsultaNFSeServicoPrestado,
                &T::AssinarConsultaNFSeServicoPrestado, &T::TratarRetornoConsultaNFSeServicoPrestado};
    case tcServicoTomado:
        return {tmConsultarNFSeServicoTomado, &T::PrepararConsultaNFSeServicoTomado,
                &T::AssinarConsultaNFSeServicoTomado, &T::TratarRetornoConsultaNFSeServicoTomado};
    case tcPorChave:
        return {tmConsultarNFSePorChave, &T::PrepararConsultaNFSeporChave, &T::AssinarConsultaNFSeporChave,
                &T::TratarRetornoConsultaNFSeporChave};
    case tcPorNumero:
    case tcPorCodigoVerificacao:
        break;
    }
    return {tmConsultarNFSe,
            tipo == tcPorNumero ? &T::PrepararConsultaNFSeporNumero : &T::PrepararConsultaNFSeporCodigoVerificacao,
            &T::AssinarConsultaNFSeporNumero, &T::TratarRetornoConsultaNFSeporNumero};
}

void TNFSeProviderProprio::PrepararConsultaNFSe(TNFSeConsultaNFSeResponse &Response)
{
    const TConsulta passos = PassosDaConsulta(Response.InfConsultaNFSe.tpConsulta);
    Response.Metodo = passos.Metodo;
    (this->*passos.Preparar)(Response);
}

void TNFSeProviderProprio::AssinarConsultaNFSe(TNFSeConsultaNFSeResponse &Response)
{
    (this->*PassosDaConsulta(Response.InfConsultaNFSe.tpConsulta).Assinar)(Response);
}

void TNFSeProviderProprio::TratarRetornoConsultaNFSe(TNFSeConsultaNFSeResponse &Response)
{
    (this->*PassosDaConsulta(Response.InfConsultaNFSe.tpConsulta).TratarRetorno)(Response);
}
