#pragma once

#include "nfse/model/NFSeXLerXml.h"

// Reads a national DPS, an issued NFS-e with the DPS inside, or the INI form of either.
// A missing group leaves its fields empty, an unlisted code leaves its field as it is.
class TNFSeR_PadraoNacional : public TNFSeRClass {
public:
    using TNFSeRClass::TNFSeRClass;

    bool LerXml() override;
    bool LerIni() override;

protected:
    // Where the content of an issued invoice stands, or nothing.
    static TXmlNode AcharInfNFSe(TXmlNode raiz);

    virtual bool FoiEmitida(TXmlNode raiz) const { return bool(AcharInfNFSe(raiz)); }
    virtual bool LerXmlNfse(TXmlNode raiz);
    virtual bool LerXmlDps(TXmlNode raiz);

    // Each takes the parent of its group.
    virtual void LerXMLNFSe(TXmlNode no);
    virtual void LerXMLEmitente(TXmlNode no);
    virtual void LerXMLEnderecoEmitente(TXmlNode no);
    virtual void LerXMLValoresNFSe(TXmlNode no);
    virtual void LerXMLDPS(TXmlNode no);
    virtual void LerXMLInfDPS(TXmlNode no);
    virtual void LerXMLSubstituicao(TXmlNode no);
    virtual void LerXMLPrestador(TXmlNode no);
    virtual void LerXMLRegimeTributacao(TXmlNode no);
    virtual void LerXMLTomador(TXmlNode no);
    virtual void LerXMLIntermediario(TXmlNode no);
    virtual void LerXMLServico(TXmlNode no);
    virtual void LerXMLLocalPrestacao(TXmlNode no);
    virtual void LerXMLCodigoServico(TXmlNode no);
    virtual void LerXMLLocacao(TXmlNode no);
    virtual void LerXMLObra(TXmlNode no);
    virtual void LerXMLAtividadeEvento(TXmlNode no);
    virtual void LerXMLExploracaoRodoviaria(TXmlNode no);
    virtual void LerXMLInformacoesComplementares(TXmlNode no);
    virtual void LerXMLValoresDPS(TXmlNode no);
    virtual void LerXMLDeducaoReducao(TXmlNode no);
    virtual void LerXMLDocDeducao(TXmlNode docDedRed, TDocDeducaoCollectionItem &item);
    virtual void LerXMLFornecedor(TXmlNode no, TInfoPessoa &fornec);
    void LerXMLTributacaoFederal(TXmlNode no) override;

    // What the document does not carry itself.
    virtual void DerivarValores();
    double SomarRetencoesFederais() const; // by who withholds PIS, COFINS and CSLL

    // --- Pieces that groups share; "no" is the element that holds the fields
    std::string LerId(TXmlNode no, std::string_view prefixo) const; // without "NFS" or "DPS"
    void LerIdentificacao(TXmlNode no, TIdentificacao &identificacao);
    void LerContato(TXmlNode no, TContato &contato);
    void LerEndereco(TXmlNode no, TEndereco &endereco); // the child "end"
    void LerLogradouro(TXmlNode no, TEndereco &endereco);
    void CopiarEmitente(TDadosPrestador &para);
    void CopiarTributosFederais(); // into the values of the service
    void AcrescentarInformacao(const std::string &texto);

    // --- INI form in steps, for layouts with an order of their own
    void LerIniNFSe(const TIni &ini); // the sections of an issued invoice alone
    void LerIniRps(const TIni &ini);  // those that both shapes have, IBS/CBS included
    void DerivarValoresIni();

    void LerINISecaoIdentificacaoNFSe(const TIni &ini) override;
    void LerINISecaoIdentificacaoRps(const TIni &ini) override;
    void LerINISecaoPrestador(const TIni &ini) override;
    void LerINISecaoTomador(const TIni &ini) override;
    void LerINISecaoIntermediario(const TIni &ini) override;
    void LerINISecaoConstrucaoCivil(const TIni &ini) override;
    void LerINISecaoServico(const TIni &ini) override;
    void LerINISecaoValores(const TIni &ini) override;
    void LerINISecaoValoresNFSe(const TIni &ini) override;
    void LerINISecaoEvento(const TIni &ini) override;
    void LerINISecaotribMun(const TIni &ini) override;
    void LerINISecaotribFederal(const TIni &ini) override;
    virtual void LerINISecaoEmitente(const TIni &ini);
    virtual void LerINISecaoNFSeSubstituicao(const TIni &ini);
    virtual void LerINISecaoLocacaoSubLocacao(const TIni &ini);
    virtual void LerINISecaoRodoviaria(const TIni &ini);
    virtual void LerINISecaoInformacoesComplementares(const TIni &ini);
    virtual void LerINISecaogItemPed(const TIni &ini);
    virtual void LerINISecaoDocumentosDeducoes(const TIni &ini);

private:
    void DefinirUFDeEmissao();
};
