#include "nfse/layouts/abrasf/ABRASFv2.h"
#include "nfse/model/ElementoXml.h"

namespace {

// A synchronous batch may be answered under the root of the other.
std::string NomearLoteSincrono(std::string_view resposta)
{
    if (resposta.find("RecepcionarLoteRpsSincronoResult") == std::string_view::npos)
        return std::string(resposta);
    return Trocar(resposta, "EnviarLoteRpsResposta", "RecepcionarLoteRpsSincrono");
}

// ---------------------------------------------------------------- 2.03

class TNFSeW_Etherium203 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        FormItemLServico = filsComFormatacao;
        FormatoAliq = tcDe2;
    }
};

class TNFSeXWebserviceEtherium203 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = SoOferecidas(OperacoesABRASFv2(), Provedor());
        o.NameSpace = NS_TEMPURI;
        o.Corpo = "<{op}><nfseCabecMsg>{cab:texto}</nfseCabecMsg><nfseDadosMsg>{msg:texto}</nfseDadosMsg></{op}>";
        o.Acao = "{ns}{op}";
        o.Declaracoes = {"xmlns=\"{ns}\""};
        o.Retorno = {"{op}Result", "{resposta}"};
        o.Linha(tmRecepcionarSincrono)->Resposta = "RecepcionarLoteRpsSincrono";
        o.Linha(tmConsultarNFSePorFaixa)->Resposta = "ConsultarNfsePorFaixa";
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml, NomearLoteSincrono};
        return o;
    }
};

} // namespace

class TNFSeProviderEtherium203
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_Etherium203, TNFSeR_ABRASFv2, TNFSeXWebserviceEtherium203> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        FpFormatoDataRecebimento = FpFormatoDataEmissao = FpFormatoDataHora = tcDatUSA;
        ConfigGeral.ServicosDisponibilizados.ConsultarServicoPrestado = false;
        ConfigGeral.ServicosDisponibilizados.ConsultarServicoTomado = false;
        ConfigAssinar.EmissaoECancelamento().RpsSubstituirNFSe = true;
        DefinirVersao("2.03");
        ConfigMsgDados.DadosCabecalho = GetCabecalho(NS_TEMPURI);
    }
};

// ---------------------------------------------------------------- 2.04

namespace {

class TNFSeW_Etherium204 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        FormatoAliq = tcDe2;
        NrOcorrInformacoesComplemetares = 0;
        NrOcorrCepTomador = NrOcorrAliquota = 1;
        NrOcorrCodigoPaisTomador = NrOcorrCodigoNBS = -1;
        TagTomador = "TomadorServico";
    }

protected:
    TXmlNode GerarInfDeclaracaoPrestacaoServico() override
    {
        TElementoXml no(*this, TNFSeW_ABRASFv2::GerarInfDeclaracaoPrestacaoServico());
        no.Grupo(GerarXMLIBSCBSNFSe(NFSe->infNFSe.IBSCBS));
        return no;
    }

    TXmlNode GerarServico() override
    {
        TElementoXml no(*this, TNFSeW_ABRASFv2::GerarServico());
        no.Texto("cNBS", 9, 1, NFSe->Servico.CodigoNBS);
        return no;
    }
};

class TNFSeXWebserviceEtherium204 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv2();
        o.Corpo = "<ws:{op}><xml>{msg:texto}</xml></ws:{op}>";
        o.Acao = "{ns}#{op}";
        o.Declaracoes = {"xmlns:ws=\"{ns}\""};
        o.Retorno = {"{op}Result", "{resposta}"};
        o.Linha(tmConsultarNFSePorFaixa)->Op = "ConsultarNfseFaixa";
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml, LimparQuebrasDeLinha};
        return o;
    }
};

} // namespace

class TNFSeProviderEtherium204
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_Etherium204, TNFSeR_ABRASFv2, TNFSeXWebserviceEtherium204> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.CancPreencherMotivo = ConfigGeral.ConsultaPorFaixaPreencherNumNfseFinal = true;
        ConfigAssinar.EmissaoECancelamento().SubstituirNFSe = true;
        DefinirVersao("2.04");
        ConfigMsgDados.GerarPrestadorLoteRps = true;
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderEtherium203>(TNFSeX &);
template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderEtherium204>(TNFSeX &);
