#pragma once

#include "nfse/layouts/abrasf/ABRASF.LerXml.h"

// Reads an RPS or an issued invoice of the ABRASF 2.0x layouts, or the INI form of either.
class TNFSeR_ABRASFv2 : public TNFSeR_ABRASF {
public:
    using TNFSeR_ABRASF::TNFSeR_ABRASF;

protected:
    bool LerXmlRps(TXmlNode raiz) override;

    // --- Single values, for cities with forms of their own. "no" is the parent.
    virtual TDataHora LerDataEmissaoRps(TXmlNode no);
    virtual int LerCodigoPaisServico(TXmlNode no);
    virtual int LerCodigoPaisTomador(TXmlNode no);

    // --- Groups. Each takes the parent of its group.
    void LerInfNfse(TXmlNode no) override;
    virtual void LerValoresNfse(TXmlNode no);
    virtual void LerPrestadorServico(TXmlNode no);
    virtual void LerEnderecoPrestadorServico(TXmlNode no, std::string_view nome);
    virtual void LerInfDeclaracaoPrestacaoServico(TXmlNode no);
    virtual void LerRps(TXmlNode no);
    virtual void LerListaServicos(TXmlNode no);
    virtual void LerServico(TXmlNode no);
    virtual void LerValores(TXmlNode no);
    virtual void LerTomador(TXmlNode no);
    virtual void LerEnderecoTomador(TXmlNode no);
    virtual void LerIntermediarioServico(TXmlNode no);
    // These two take the group itself.
    virtual void LerIdentificacaoPrestador(TXmlNode prestador);
    virtual void LerItensListaServicos(TXmlNode servico); // one of the list

    void DerivarValores() override;

    // --- INI form
    void LerINISecaoTomador(const TIni &ini) override;
    void LerINISecaoServico(const TIni &ini) override;
    void LerINISecaotribFederal(const TIni &ini) override;

private:
    void LerDadosDoTalonario(TXmlNode no); // and the tax burden
    void LerExigibilidade(TXmlNode servico);
    void LerDeducoes(TXmlNode no);
};
