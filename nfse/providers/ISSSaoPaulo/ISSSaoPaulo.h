#pragma once

#include "nfse/model/NFSeXGravarXml.h"
#include "nfse/model/NFSeXLerXml.h"

// The city's own flat RPS. Layout "1" is version 1.00; layout "2" is version 2.00, with IBS and CBS.
class TNFSeW_ISSSaoPaulo : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    void Configuracao() override;
    bool GerarXml() override;
    TXmlNode GerarXMLIBSCBS(const TIBSCBSDPS &IBSCBS) override;
    TXmlNode GerarXMLImovel(const TDadosimovel &imovel) override;
    std::vector<TXmlNode> GerarXMLDocumentos(const TdocumentosCollection &documentos) override;
    TXmlNode GerarXMLfornec(const TDadosdaPessoa &fornec) override;
    std::string NomeIBSCBS(std::string_view nome) const override;

private:
    bool FNoFornecedor = false;
    TXmlNode GerarChaveRPS();
    TXmlNode GerarCPFCNPJTomador();
    TXmlNode GerarCPFCNPJIntermediario();
    TXmlNode GerarEnderecoTomador();
};

class TNFSeR_ISSSaoPaulo : public TNFSeRClass {
public:
    using TNFSeRClass::TNFSeRClass;
    bool LerXml() override;
    bool LerXmlNfse(TXmlNode ANode);
    bool LerXmlRps(TXmlNode ANode);
    void LerXMLDocumentos(TXmlNode no, TdocumentosCollection &documentos) override;
    void LerXMLfornec(TXmlNode no, TDadosdaPessoa &fornec) override;
    void LerXMLgTribRegular(TXmlNode no, TgTribRegular &gTribRegular) override;
    std::string NomeIBSCBS(std::string_view nome) const override;

private:
    bool FNoFornecedor = false;
    void LerComum(TXmlNode no);
    void LerValoresDoServico(TXmlNode no);
    void LerChaveNFe(TXmlNode no);
    void LerChaveRPS(TXmlNode no);
    void LerCPFCNPJTomador(TXmlNode no);
    void LerEndereco(TXmlNode no, TEndereco &endereco);
    void LerRetornoComplementarIBSCBS(TXmlNode no);
};

namespace saopaulo {

// Municipal registration: layout "1" wants eight figures.
std::string Inscricao(std::string_view inscricao, bool layout2);
// The amount that layout "2" charges: written in the RPS and signed.
double ValorCobrado(const TValores &valores);
// What is not stated is not withheld: the signed text has a place for it.
bool Retido(TnfseSituacaoTributaria iss);
// The recipient's missing NIF has another name here than a supplier's.
std::string NomeIBSCBS(std::string_view nome, bool doFornecedor);

} // namespace saopaulo
