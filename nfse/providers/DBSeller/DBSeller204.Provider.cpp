#include "nfse/providers/DBSeller/DBSeller204.h"

#include "nfse/core/NFSeX.h"
#include "nfse/layouts/abrasf/ABRASFv2.h"
#include "nfse/providers/DBSeller/DBSeller.Nacional.h"

namespace {

constexpr TCodigo<TtpDedRed> CodigosDeducao[] = {
    {drMateriais, "1"},          {drSubEmpreitada, "2"},     {drServicos, "3"},
    {drProducaoExt, "4"},        {drAlimentacao, "5"},       {drReembolso, "6"},
    {drRepasseConsorciado, "7"}, {drRepassePlanoSaude, "8"}, {drOutrasDeducoes, "99"},
};

class TNFSeXWebserviceDBSeller204 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesDBSeller(BaseURL(), Provedor().ConfigGeral.Ambiente);
        o.Linhas = SoOferecidas(OperacoesABRASFv2(), Provedor()).Linhas;
        o.Corpo = "<e:{op}><xml>{msg:texto}</xml></e:{op}>";
        for (const TMetodo metodo : {tmConsultarNFSePorFaixa, tmConsultarNFSeServicoTomado, tmSubstituirNFSe})
            o.Linha(metodo)->Retorno = TTagsRetorno{"return"};
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml, RetirarPrefixos};
        return o;
    }
};

} // namespace

class TNFSeProviderDBSeller204
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_DBSeller204, TNFSeR_DBSeller204, TNFSeXWebserviceDBSeller204> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.Identificador.clear();
        ConfigGeral.ConsultaPorFaixaPreencherNumNfseFinal = true;
        ConfigGeral.ModoEnvio = meLoteAssincrono;
        ConfigGeral.ServicosDisponibilizados.EnviarLoteSincrono = false;
        ConfigGeral.ServicosDisponibilizados.EnviarUnitario = false;
        Codigos.Usar(CodigosDeducao);
        DefinirVersao("2.04");
        ConfigMsgDados.GerarPrestadorLoteRps = true;
        ConfigMsgDados.ConsultarNFSeRps.xmlns.clear();
        ConfigAssinar.LoteRps = true;
        ConfigSchemas.Validar = false;
    }

protected:
    // Two queries still name the issuer as ABRASF 1.00 does.
    std::string BlocoPrestador(TMetodo metodo, const std::string &P2) const override
    {
        if (metodo != tmConsultarLote && metodo != tmConsultarNFSePorRps)
            return TProviderCom::BlocoPrestador(metodo, P2);
        return Elemento(P2 + "Cnpj", CnpjDoEmitente()) + GetInscMunic(Emitente().InscMun, P2);
    }

    void GerarMsgDadosConsultaNFSeServicoPrestado(TNFSeConsultaNFSeResponse &Response,
                                                  TNFSeParamsResponse &Params) override
    {
        const std::string prestador = GrupoPrestador(tmConsultarNFSeServicoPrestado, "Prestador", Params);
        Response.ArquivoEnvio = Raiz(Params, GrupoXml("ConsultarNfseEnvio", prestador + Params.Xml));
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderDBSeller204>(TNFSeX &);
