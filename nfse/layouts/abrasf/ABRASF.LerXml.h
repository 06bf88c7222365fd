#pragma once

#include "nfse/model/NFSeXLerXml.h"

// Where the content of an issued invoice stands below the given element: "Nfse" in it, in its "tcCompNfse" or in its
// "item". Nothing when there is none.
TXmlNode AcharNfse(TXmlNode compNfse);
// When the city cancelled an invoice, read from the group "NfseCancelamento" or the confirmation itself; 0 when it did
// not. The date alone decides: some cities repeat nothing else.
TDataHora DataDoCancelamentoABRASF(TXmlNode grupo, TTipoCampo formato);

// What the readers of the two ABRASF generations share. A missing group leaves its fields empty, an unlisted code
// leaves its field as it is: an issued invoice is always read.
class TNFSeR_ABRASF : public TNFSeRClass {
public:
    using TNFSeRClass::TNFSeRClass;

    // The invoice is emptied first.
    bool LerXml() override;

protected:
    virtual bool LerXmlNfse(TXmlNode raiz) = 0;
    virtual bool LerXmlRps(TXmlNode raiz) = 0;

    // Each takes the parent of its group.
    virtual void LerNfseCancelamento(TXmlNode no);
    virtual void LerNfseSubstituicao(TXmlNode no);
    virtual void LerOrgaoGerador(TXmlNode no);
    virtual void LerConstrucaoCivil(TXmlNode no);
    virtual void LerContato(TXmlNode no, TContato &contato);
    virtual void LerIdentificacaoRps(TXmlNode identificacao, TIdentificacaoRps &rps); // the group itself
    // The group "CpfCnpj", or "Cnpj" and "Cpf" without it.
    virtual std::string LerCpfCnpj(TXmlNode no);

    std::string Texto(TXmlNode no, std::string_view nome) const { return ObterConteudo(Filho(no, nome), tcStr); }
    double Decimal(TXmlNode no, std::string_view nome) const { return ObterConteudo(Filho(no, nome), tcDe2); }
    int Inteiro(TXmlNode no, std::string_view nome) const { return ObterConteudo(Filho(no, nome), tcInt); }
    // The first name that holds a text.
    std::string PrimeiroTexto(TXmlNode no, std::initializer_list<std::string_view> nomes) const;
    std::string CidadeEUF(std::string_view codigoIBGE) const; // "Campinas/SP", empty for an unlisted code

    // --- INI form: the sections whose keys are not read as in the general form
    void LerINISecaoIdentificacaoNFSe(const TIni &ini) override;
    void LerINISecaoIdentificacaoRps(const TIni &ini) override;
    void LerINISecaoServico(const TIni &ini) override;
    void LerINISecaoItens(const TIni &ini) override;
};
