#pragma once

#include "nfse/layouts/abrasf/ABRASF.GravarXml.h"

// Writes an invoice as the RPS of the ABRASF 1.00 layout. A city changes settings in its Configuracao, replaces single
// groups or fills hooks. A group that is absent gives nothing, and appending nothing changes nothing.
class TNFSeW_ABRASFv1 : public TNFSeW_ABRASF {
public:
    using TNFSeW_ABRASF::TNFSeW_ABRASF;

    bool GerarXml() override;

    // --- Occurrence of each element: -1 never, 0 when filled, 1 always
    int NrOcorrOptanteSN = 1, NrOcorrIncentCult = 1, NrOcorrStatus = 1, NrOcorrNaturezaOperacao = 1;

    int NrOcorrOutrasRet = 0, NrOcorrAliquota = 0, NrOcorrValorIss = 0, NrOcorrBaseCalc = 0, NrOcorrDescIncond = 0,
        NrOcorrDescCond = 0;
    int NrOcorrValLiq = 0, NrOcorrCodigoCnae = 0, NrOcorrCodTribMun = 0, NrOcorrMunIncid = 0;
    int NrOcorrRazaoSocialInterm = 0, NrOcorrValorDeducoes = 0, NrOcorrRegimeEspecialTributacao = 0;
    int NrOcorrValorISSRetido_1 = 0; // before OutrasRetencoes; _2 after ValorLiquidoNfse

    int NrOcorrRespRetencao = -1, NrOcorrIdCidade = -1, NrOcorrValorISSRetido_2 = -1, NrOcorrValorTotalRecebido = -1;
    int NrOcorrOutrasInformacoes = -1, NrOcorrInformacoesComplemetares = -1;
    int NrOcorrCodigoPaisTomador = -1;

    std::string TagConstrucaoCivil = "ConstrucaoCivil"; // many published schemas have "ContrucaoCivil"
    bool AliquotaNoSimplesNacional = false;             // the rate of a company in the Simples is always written
    bool GerarTagTomadorMesmoVazia = false;
    bool GerarAtividadeEventoAposConstrucaoCivil = false, GerarAtividadeEventoAposIncentivoFiscal = false;

protected:
    // For Configuracao: the withheld ISS stands after the net value.
    void ValorIssRetidoAposLiquido();

    virtual TXmlNode GerarInfRps();
    virtual TXmlNode GerarIdentificacaoRps();
    virtual TXmlNode GerarServico();
    virtual TXmlNode GerarValores();
    virtual TXmlNode GerarPrestador();
    virtual TXmlNode GerarTomador();
    TXmlNode GerarIdentificacaoTomador() override;
    virtual TXmlNode GerarEnderecoTomador();
    virtual TXmlNode GerarIntermediarioServico();
    virtual TXmlNode GerarConstrucaoCivil();
    virtual TXmlNode GerarCodigoMunicipioServico();
    virtual std::vector<TXmlNode> GerarMunicipioUFPaisTomador();

    // --- Hooks, called at these places
    virtual std::vector<TXmlNode> GerarItensServico() { return {}; } // last in Servico
    virtual TXmlNode GerarImovel() { return {}; }                    // after the intermediary
    virtual TXmlNode GerarCondicaoPagamento() { return {}; }         // before ConstrucaoCivil
    virtual TXmlNode GerarAtividadeEvento() { return {}; }           // after ConstrucaoCivil, by its switch
    virtual TXmlNode GerarComercioExterior() { return {}; }          // last in InfRps
    // Called by the city's own groups only
    virtual TXmlNode GerarEnderecoAtividadeEvento(const TEndereco &) { return {}; }
    virtual std::vector<TXmlNode> GerarParcelas() { return {}; }
    virtual TXmlNode GerarDestinatario() { return {}; }
};
