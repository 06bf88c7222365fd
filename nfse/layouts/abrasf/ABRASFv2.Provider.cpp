#include "nfse/layouts/abrasf/ABRASFv2.Provider.h"

#include "dfe/DFeBase.h"
#include "dfe/DFeTexto.h"

void TNFSeProviderABRASFv2::Configuracao()
{
    TComMensagensABRASF::Configuracao();
    FpFormatoDataRecebimento = FpFormatoDataEmissao = FpFormatoDataHora = tcDatHor;

    ConfigGeral.Layout = loABRASF;
    ConfigGeral.ModoEnvio = meLoteSincrono;
    ConfigGeral.ConsultaPorFaixa = true;
    TNFSeXServicosDispobilizados &servicos = ConfigGeral.ServicosDisponibilizados;
    servicos.EnviarLoteAssincrono = servicos.EnviarLoteSincrono = servicos.EnviarUnitario = true;
    servicos.ConsultarLote = servicos.ConsultarRps = servicos.ConsultarFaixaNfse = true;
    servicos.ConsultarServicoPrestado = servicos.ConsultarServicoTomado = true;
    servicos.CancelarNfse = servicos.SubstituirNfse = true;

    SetXmlNameSpace(NS_ABRASF_XSD);
    DefinirVersao("2.00");
    ConfigWebServices.AtribVerLote = "versao";
    ConfigMsgDados.XmlRps.InfElemento = "InfDeclaracaoPrestacaoServico";
}

void TNFSeProviderABRASFv2::PrepararConsultaSituacao(TNFSeConsultaSituacaoResponse &)
{
    NaoImplementado("Preparar Consulta Situacao");
}

void TNFSeProviderABRASFv2::GerarMsgDadosConsultaSituacao(TNFSeConsultaSituacaoResponse &, TNFSeParamsResponse &)
{
    throw EDFeException(Formatar(ServicoNaoImplementado, {"Gerar MSG Dados Consulta Situacao"}));
}

void TNFSeProviderABRASFv2::TratarRetornoConsultaSituacao(TNFSeConsultaSituacaoResponse &)
{
    throw EDFeException(Formatar(ServicoNaoImplementado, {"Tratar Retorno Consulta Situacao"}));
}
