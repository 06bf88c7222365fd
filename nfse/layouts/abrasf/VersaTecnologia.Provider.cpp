#include "nfse/layouts/abrasf/VersaTecnologia.h"

#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"

namespace {

constexpr TCodigo<TnfseResponsavelRetencao> CodigosResponsavel[] = {
    {rtTomador, "1", "1 - Tomador"}, {rtPrestador, "2", "2 - Prestador"}, {rtNenhum, ""}};

} // namespace

TOperacoesWS TNFSeXWebserviceVersaTecnologia200::Operacoes() const
{
    TOperacoesWS o = OperacoesABRASFv2ComPrefixo("ns1");
    o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml};
    return o;
}

void TNFSeProviderVersaTecnologia200::Configuracao()
{
    TProviderCom::Configuracao();
    ConfigGeral.UseCertificateHTTP = false;
    ConfigAssinar.EmissaoECancelamento();
    Codigos.Usar(CodigosResponsavel);
}

void TNFSeProviderVersaTecnologia200::UsarVersao(const std::string &versao)
{
    DefinirVersao(versao, SoNumeros(versao)); // the header's attribute has no point
}

void TNFSeProviderVersaTecnologia200::UsarSchemaDaCidade()
{
    SetXmlNameSpace(NameSpaceDosDocumentos());
    SetSchema("nfse_v" + ConfigWebServices.VersaoAtrib + ".xsd");
    ConfigSchemas.PastaPorCidade = true;
}

// The test service takes the documents of production.
std::string TNFSeProviderVersaTecnologia200::NameSpaceDosDocumentos()
{
    const std::string &producao = ConfigWebServices.Producao.XMLNameSpace;
    return producao.empty() ? XMLNameSpaceDaCidade() : producao;
}

void TNFSeProviderVersaTecnologia204::Configuracao()
{
    TProviderCom::Configuracao();
    UsarVersao("2.04");
    ConfigAssinar.CancelarNFSe = false;
    ConfigMsgDados.GerarPrestadorLoteRps = true;
    NameSpaceNoPedido = false;
    CancelarNaCidadeConfigurada = true;
    const bool reforma = ConfigGeral.Params.TemParametro(VersaTecnologia::ParametroDaReforma);
    if (!reforma)
        UsarSchemaDaCidade();
    ConfigMsgDados.DadosCabecalho = GetCabecalho(reforma ? NS_ABRASF_XSD : InfoAmbiente().XMLNameSpace);
}

void TNFSeProviderVersaTecnologia204::GerarMsgDadosCancelaNFSe(TNFSeCancelaNFSeResponse &Response,
                                                               TNFSeParamsResponse &Params)
{
    Params.IdAttr.clear(); // it is not signed
    TProviderCom::GerarMsgDadosCancelaNFSe(Response, Params);
}
