#include "nfse/core/NFSeXProviderProprio.h"

#include "nfse/core/NFSeX.h"

void TNFSeProviderProprio::Configuracao()
{
    TNFSeXProvider::Configuracao();
    ConfigGeral.Layout = loProprio;
}

void TNFSeProviderProprio::PrepararSubstituiNFSe(TNFSeSubstituiNFSeResponse &Response)
{
    if (Response.PedCanc.empty()) {
        Response.Erros.New(X107);
        return;
    }
    const int quantidade = FAOwner.NotasFiscais.Count();
    if (quantidade == 0) {
        Response.Erros.New(X002);
        return;
    }
    if (quantidade > 1) {
        Response.Erros.New(CodigoLimiteExcedido,
                           "Conjunto de RPS transmitidos (máximo de 1 RPS) excedido. Quantidade atual: " +
                               std::to_string(quantidade));
        return;
    }

    TNotaFiscal &nota = FAOwner.NotasFiscais.Items(0);
    const TDocElement &D = ConfigMsgDados.SubstituirNFSe;
    TNFSeParamsResponse Params;
    Params.TagEnvio = D.DocElemento;
    PreencherNameSpaces(D, D.xmlns, Params);
    AjustarParams(tmSubstituirNFSe, Response, Params);
    Params.Xml = AjustarRpsParaLote(PrepararRps(nota, DeveAssinar(ConfigAssinar.RpsSubstituirNFSe)));
    if (Params.IdAttr.empty() && !ConfigGeral.Identificador.empty())
        Params.IdAttr = " " + ConfigGeral.Identificador + "=\"Sub_" + nota.NFSe.IdentificacaoRps.Numero + "\"";
    GerarMsgDadosSubstituiNFSe(Response, Params);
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
