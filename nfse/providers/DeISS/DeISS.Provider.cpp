#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeW_DeISS203 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        FormatoAliq = tcDe2;
        TributosFederaisMesmoZerados();
        NrOcorrValorDeducoes = NrOcorrOutrasRet = NrOcorrValTotTrib = NrOcorrDescIncond = NrOcorrDescCond = 1;
        NrOcorrCodigoPaisTomador = 1;
    }
    bool GerarXml() override
    {
        const TDadosServico &s = NFSe->Servico;
        // An RPS that was read from a file has no address of the issuer.
        const std::string &doPrestador = NFSe->Prestador.Endereco.CodigoMunicipio;
        const std::int64_t cidade = doPrestador.empty() ? CodMunEmit : TextoParaInteiro(doPrestador);
        const bool devidoNaCidade = s.Valores.IssRetido != stRetencao && cidade == s.MunicipioIncidencia;
        NrOcorrValorIss = !devidoNaCidade && NFSe->Tomador.TomadorSubstitutoTributario == snNao ? 1 : -1;
        return TNFSeW_ABRASFv2::GerarXml();
    }
};

class TNFSeR_DeISS203 : public TNFSeR_ABRASFv2 {
public:
    using TNFSeR_ABRASFv2::TNFSeR_ABRASFv2;

protected:
    void DerivarValores() override
    {
        TNFSeR_ABRASFv2::DerivarValores();
        const TDadosServico &s = NFSe->Servico;
        const bool devidoNaCidade =
            s.Valores.IssRetido != stRetencao && std::to_string(s.MunicipioIncidencia) == FpAOwner->ConfigGeral.CodIBGE;
        // Elsewhere only the ISS of a taker who pays it in the place of others is left out.
        if (!Emitida() && !devidoNaCidade && !FTemIss)
            NFSe->Tomador.TomadorSubstitutoTributario = snSim;
    }
    void LerValores(TXmlNode no) override
    {
        TNFSeR_ABRASFv2::LerValores(no);
        FTemIss = bool(Filho(Filho(no, "Valores"), "ValorIss"));
    }

private:
    bool FTemIss = false;
};

class TNFSeXWebserviceDeISS203 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv2ComPrefixo("tns");
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml};
        return o;
    }
};

} // namespace

class TNFSeProviderDeISS203
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_DeISS203, TNFSeR_DeISS203, TNFSeXWebserviceDeISS203> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.ConsultaPorFaixaPreencherNumNfseFinal = true;
        ConfigAssinar.EmissaoECancelamento().RpsSubstituirNFSe = ConfigAssinar.SubstituirNFSe = true;
        DefinirVersao("2.03");
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderDeISS203>(TNFSeX &);
