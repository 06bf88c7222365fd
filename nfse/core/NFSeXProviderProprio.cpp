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

void TNFSeProviderProprio::PrepararConsultaNFSe(TNFSeConsultaNFSeResponse &Response)
{
    switch (Response.InfConsultaNFSe.tpConsulta) {
    case tcPorNumero:
        Response.Metodo = tmConsultarNFSe;
        PrepararConsultaNFSeporNumero(Response);
        break;
    case tcPorFaixa:
    case tcPorPeriodo:
        Response.Metodo = tmConsultarNFSePorFaixa;
        PrepararConsultaNFSeporFaixa(Response);
        break;
    case tcServicoPrestado:
        Response.Metodo = tmConsultarNFSeServicoPrestado;
        PrepararConsultaNFSeServicoPrestado(Response);
        break;
    case tcServicoTomado:
        Response.Metodo = tmConsultarNFSeServicoTomado;
        PrepararConsultaNFSeServicoTomado(Response);
        break;
    case tcPorChave:
        Response.Metodo = tmConsultarNFSePorChave;
        PrepararConsultaNFSeporChave(Response);
        break;
    case tcPorCodigoVerificacao:
        Response.Metodo = tmConsultarNFSe;
        PrepararConsultaNFSeporCodigoVerificacao(Response);
        break;
    }
}

void TNFSeProviderProprio::AssinarConsultaNFSe(TNFSeConsultaNFSeResponse &Response)
{
    switch (Response.InfConsultaNFSe.tpConsulta) {
    case tcPorNumero:
        AssinarConsultaNFSeporNumero(Response);
        break;
    case tcPorFaixa:
    case tcPorPeriodo:
        AssinarConsultaNFSeporFaixa(Response);
        break;
    case tcServicoPrestado:
        AssinarConsultaNFSeServicoPrestado(Response);
        break;
    case tcServicoTomado:
        AssinarConsultaNFSeServicoTomado(Response);
        break;
    case tcPorChave:
        AssinarConsultaNFSeporChave(Response);
        break;
    case tcPorCodigoVerificacao:
        break;
    }
}

void TNFSeProviderProprio::TratarRetornoConsultaNFSe(TNFSeConsultaNFSeResponse &Response)
{
    switch (Response.InfConsultaNFSe.tpConsulta) {
    case tcPorNumero:
    case tcPorCodigoVerificacao:
        TratarRetornoConsultaNFSeporNumero(Response);
        break;
    case tcPorFaixa:
    case tcPorPeriodo:
        TratarRetornoConsultaNFSeporFaixa(Response);
        break;
    case tcServicoPrestado:
        TratarRetornoConsultaNFSeServicoPrestado(Response);
        break;
    case tcServicoTomado:
        TratarRetornoConsultaNFSeServicoTomado(Response);
        break;
    case tcPorChave:
        TratarRetornoConsultaNFSeporChave(Response);
        break;
    }
}
