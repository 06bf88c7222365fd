#pragma once

#include "nfse/layouts/abrasf/ABRASF.LerXml.h"

// Reads an RPS or an issued invoice of the ABRASF 1.00 layout, or the INI form of either.
class TNFSeR_ABRASFv1 : public TNFSeR_ABRASF {
public:
    using TNFSeR_ABRASF::TNFSeR_ABRASF;

    bool LerIni() override;

protected:
    bool LerXmlNfse(TXmlNode raiz) override;
    bool LerXmlRps(TXmlNode raiz) override;

    // --- Single values, for cities with forms of their own. "no" is the parent.
    virtual TDataHora LerDataHoraCancelamento(TXmlNode no); // of Confirmacao
    virtual TDataHora LerDataHora(TXmlNode no);             // of InfConfirmacaoCancelamento
    virtual TDataHora LerDataEmissao(TXmlNode no);
    virtual TDataHora LerDataEmissaoRps(TXmlNode no);
    virtual TDataHora LerCompetencia(TXmlNode no);

    // --- Groups. Each takes the parent of its group.
    virtual void LerInfNfse(TXmlNode no);
    virtual void LerServico(TXmlNode no);
    virtual void LerValores(TXmlNode no);
    virtual void LerPrestadorServico(TXmlNode no);
    virtual void LerIdentificacaoPrestador(TXmlNode prestador); // the group itself
    virtual void LerTomadorServico(TXmlNode no);
    virtual void LerEndereco(TXmlNode no, TEndereco &endereco);
    virtual void LerIntermediarioServico(TXmlNode no);
    void LerNfseCancelamento(TXmlNode no) override;
    // A number longer than a CPF is a CNPJ: 14 characters.
    std::string LerCpfCnpj(TXmlNode no) override;

    // --- Hooks, called last for an RPS with its content
    virtual void LerCondicaoPagamento(TXmlNode) {}
    virtual void LerAtividadeEvento(TXmlNode) {}
    virtual void LerDestinatario(TXmlNode) {}

    // --- INI form
    void LerINISecaoPrestador(const TIni &ini) override;
};
