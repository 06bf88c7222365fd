#pragma once

#include "nfse/layouts/abrasf/ABRASF.GravarXml.h"

// Writes an invoice as the RPS of the ABRASF 2.0x layouts. A city changes settings in its Configuracao, replaces single
// groups or fills hooks. A group that is absent gives nothing, and appending nothing changes nothing.
class TNFSeW_ABRASFv2 : public TNFSeW_ABRASF {
public:
    using TNFSeW_ABRASF::TNFSeW_ABRASF;

    void Configuracao() override;
    bool GerarXml() override;

    // --- Occurrence of each element: -1 never, 0 when filled, 1 always. Pairs place one element in either of two
    // spots.
    int NrOcorrIssRetido = 1, NrOcorrOptanteSimplesNacional = 1, NrOcorrIncentCultural = 1, NrOcorrCompetencia = 1;
    int NrOcorrSerieRPS = 1, NrOcorrTipoRPS = 1, NrOcorrDiscriminacao_1 = 1, NrOcorrExigibilidadeISS = 1;
    int NrOcorrCodigoMunic_1 = 1;

    int NrOcorrRazaoSocialInterm = 0, NrOcorrValorDeducoes = 0, NrOcorrRegimeEspecialTributacao = 0;
    int NrOcorrValorIss = 0, NrOcorrAliquota = 0, NrOcorrDescIncond = 0, NrOcorrDescCond = 0, NrOcorrMunIncid = 0;
    int NrOcorrInscEstInter = 0, NrOcorrOutrasRet = 0, NrOcorrCodigoCNAE = 0, NrOcorrEndereco = 0;
    int NrOcorrCodigoPaisTomador = 0, NrOcorrUFTomador = 0, NrOcorrCepTomador = 0, NrOcorrCodTribMun_1 = 0;
    int NrOcorrNumProcesso = 0, NrOcorrCodigoPaisServico = 0, NrOcorrRespRetencao = 0;
    int NrOcorrCodigoNBS = 0, NrOcorrCodigoServicoNacional = 0;

    int NrOcorrTpImunidade = -1, NrOcorrCodTribMun_2 = -1, NrOcorrDiscriminacao_2 = -1, NrOcorrNaturezaOperacao = -1;
    int NrOcorrIdCidade = -1, NrOcorrValorTotalRecebido = -1;
    int NrOcorrInscEstTomador_2 = -1; // after the contact, not in the identification
    int NrOcorrOutrasInformacoes = -1, NrOcorrOutrasInformacoes_2 = -1;
    int NrOcorrTipoNota = -1, NrOcorrSiglaUF = -1, NrOcorrEspDoc = -1, NrOcorrSerieTal = -1, NrOcorrFormaPag = -1;
    int NrOcorrNumParcelas = -1, NrOcorrBaseCalcCRS = -1, NrOcorrIrrfInd = -1, NrOcorrRazaoSocialPrest = -1;
    int NrOcorrPercCargaTrib = -1, NrOcorrValorCargaTrib = -1, NrOcorrPercCargaTribMun = -1;
    int NrOcorrValorCargaTribMun = -1, NrOcorrPercCargaTribEst = -1, NrOcorrValorCargaTribEst = -1;
    int NrOcorrInformacoesComplemetares = -1, NrOcorrValTotTrib = -1, NrOcorrTipoLogradouro = -1;
    int NrOcorrLogradouro = -1, NrOcorrProducao = -1;
    int NrOcorrAtualizaTomador = -1, NrOcorrCepTomador_2 = -1, NrOcorrTomadorExterior = -1, NrOcorrCodigoMunic_2 = -1;
    int NrOcorrCodigoMunicInterm = -1, NrOcorrID = -1, NrOcorrToken = -1, NrOcorrSenha = -1, NrOcorrFraseSecreta = -1;
    int NrOcorrAliquotaPis = -1, NrOcorrRetidoPis = -1, NrOcorrAliquotaCofins = -1, NrOcorrRetidoCofins = -1;
    int NrOcorrAliquotaInss = -1, NrOcorrRetidoInss = -1, NrOcorrAliquotaIr = -1, NrOcorrRetidoIr = -1;
    int NrOcorrAliquotaCsll = -1, NrOcorrRetidoCsll = -1, NrOcorrAliquotaCpp = -1, NrOcorrRetidoCpp = -1;
    int NrOcorrValorCpp = -1, NrOcorrValorTTS = -1, NrOcorrQuantDiarias = -1, NrOcorrDataPagamento = -1;
    int NrOcorrInfAdicional = -1, NrOcorrCidadeNome = -1, NrOcorrIdentifNaoExigibilidade = -1;

    // --- Switches and names
    bool GerarTagServicos = true; // false: the service holds its values only
    bool GerarIDDeclaracao = true, GerarTagRps = true;
    bool GerarTagNifTomador = false, FGerarEnderecoExterior = false; // set from the layout version: AplicarVersao
    bool GerarAtividadeEventoAposConstrucaoCivil = false, GerarAtividadeEventoAposIncentivoFiscal = false;
    bool GerarIBSCBSNaDeclaracao = false; // as its last element, when the invoice has such data
    bool GerarIntermediarioMesmoVazio = false;
    std::string TagTomador = "Tomador", TagIntermediario = "Intermediario";

protected:
    // For Configuracao: description and city take their second place, behind the codes of the service.
    void DiscriminacaoAposCodigos();

    // What depends on VersaoNFSe, decided anew for each document.
    virtual void AplicarVersao();

    virtual std::string ObterNameSpaceDeclaracao() const { return {}; }
    virtual TXmlNode GerarInfDeclaracaoPrestacaoServico();
    virtual TXmlNode GerarRps();
    virtual TXmlNode GerarIdentificacaoRps();
    virtual TXmlNode GerarServico();
    virtual TXmlNode GerarValores();
    virtual TXmlNode GerarPrestador();
    virtual TXmlNode GerarTomador();
    virtual TXmlNode GerarEnderecoTomador();
    virtual TXmlNode GerarIntermediarioServico();
    virtual TXmlNode GerarIdentificacaoIntermediarioServico();
    virtual TXmlNode GerarConstrucaoCivil();
    virtual TXmlNode GerarStatus();
    virtual TXmlNode GerarTipoRps();
    virtual TXmlNode GerarEnderecoExterior();
    virtual TXmlNode GerarCodigoPaisServico();
    virtual TXmlNode GerarCodigoPaisTomador();
    virtual TXmlNode GerarCodigoPaisEnderecoExterior();

    // --- Hooks, called at these places
    virtual TXmlNode GerarAtividadeEvento() { return {}; }                // by the two switches above
    virtual TXmlNode GerarListaServicos() { return {}; }                  // after the inner Rps
    virtual std::vector<TXmlNode> GerarGruposAposServico() { return {}; } // after Servico
    virtual TXmlNode GerarListaItensServico() { return {}; }              // last in Servico
    virtual TXmlNode GerarValoresServico() { return {}; }                 // after DataPagamento
    virtual TXmlNode GerarQuartos() { return {}; }                        // last in the declaration
    // Called by the city's own groups only
    virtual TXmlNode GerarEnderecoEvento(const TEndereco &) { return {}; }
    virtual TXmlNode GerarEnderecoExteriorEvento(const TEndereco &) { return {}; }
    virtual TXmlNode GerarValoresItem(const TItemServicoCollectionItem &) { return {}; }
    virtual std::vector<TXmlNode> GerarItensServico() { return {}; }
    virtual std::vector<TXmlNode> GerarQuarto() { return {}; }
};
