#pragma once

#include "nfse/layouts/abrasf/ABRASF.LerXml.h"

// Reads an RPS or an issued invoice of the ABRASF 1.00 layout, or the INI form of either.
class TNFSeR_ABRASFv1 : public TNFSeR_ABRASF {
public:
    using TNFSeR_ABRASF::TNFSeR_ABRASF;

protected:
    bool LerXmlRps(TXmlNode raiz) override;

    // --- Groups. Each takes the parent of its group.
    void LerInfNfse(TXmlNode no) override;
    virtual void LerServico(TXmlNode no);
    virtual void LerValores(TXmlNode no);
    virtual void LerPrestadorServico(TXmlNode no);
    virtual void LerTomadorServico(TXmlNode no);
    virtual void LerEndereco(TXmlNode no, TEndereco &endereco);
    virtual void LerIntermediarioServico(TXmlNode no);
    virtual void LerIdentificacaoPrestador(TXmlNode prestador); // the group itself

    // --- Hooks, called last for an RPS with its "InfRps"
    virtual void LerCondicaoPagamento(TXmlNode) {}
    virtual void LerDestinatario(TXmlNode) {}

    // A number longer than a CPF is a CNPJ: 14 characters.
    std::string LerCpfCnpj(TXmlNode no) override;
    void DerivarValores() override;

private:
    void LerDadosDaNota(TXmlNode no);
};
