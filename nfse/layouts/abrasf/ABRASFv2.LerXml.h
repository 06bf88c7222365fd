#pragma once

#include "nfse/layouts/abrasf/ABRASF.LerXml.h"

// Reads an RPS or an issued invoice of the ABRASF 2.0x layouts, or the INI form of either.
class TNFSeR_ABRASFv2 : public TNFSeR_ABRASF {
public:
    using TNFSeR_ABRASF::TNFSeR_ABRASF;

    bool LerIni() override;

protected:
    bool LerXmlNfse(TXmlNode raiz) override;
    bool LerXmlRps(TXmlNode raiz) override;

    // --- Single values, for cities with forms of their own. "no" is the parent.
    virtual TDataHora LerDataHoraConfirmacao(TXmlNode no);    // of Confirmacao
    virtual TDataHora LerDataHoraInfConfirmacao(TXmlNode no); // of InfConfirmacaoCancelamento
    virtual TDataHora LerDataEmissao(TXmlNode no);
    virtual TDataHora LerDataEmissaoRps(TXmlNode no);
    virtual TDataHora LerCompetencia(TXmlNode no);
    virtual int LerCodigoPaisServico(TXmlNode no);
    virtual int LerCodigoPaisTomador(TXmlNode no);

    // --- Groups. Each takes the parent of its group.
    virtual void LerInfNfse(TXmlNode no);
    virtual void LerValoresNfse(TXmlNode no);
    virtual void LerPrestadorServico(TXmlNode no);
    virtual void LerIdentificacaoPrestador(TXmlNode prestador); // the group itself
    virtual void LerEnderecoPrestadorServico(TXmlNode no, std::string_view nome);
    virtual void LerInfDeclaracaoPrestacaoServico(TXmlNode no);
    virtual void LerRps(TXmlNode no);
    virtual void LerListaServicos(TXmlNode no);
    virtual void LerItensListaServicos(TXmlNode servico); // one of the list
    virtual void LerServico(TXmlNode no);
    virtual void LerValores(TXmlNode no);
    virtual void LerTomadorServico(TXmlNode no);
    virtual void LerEnderecoTomador(TXmlNode no);
    virtual void LerIntermediarioServico(TXmlNode no);
    void LerNfseCancelamento(TXmlNode no) override;

    // Withheld ISS and totals that the document does not carry itself; for issued invoices only.
    virtual void DerivarValores();

    // --- INI form
    void LerINISecaoTomador(const TIni &ini) override;
    virtual void LerINISecaoDadosDeducao(const TIni &ini, TItemServicoCollectionItem &item, int indice);
    virtual void LerINIComplementoItens(const TIni &) {} // after the last item
    void LerINISecaoItens(const TIni &ini) override;
    void LerINISecaoServico(const TIni &ini) override;
};
