#pragma once

#include "nfse/model/NFSeXLerXml.h"

// The element that holds an invoice's "Nfse" and the groups beside it: the given one, its "tcCompNfse" or its "item".
TXmlNode AcharCompNfse(TXmlNode no);
// The element that tells what became of an invoice: in AcharCompNfse or, in some cities, beside it.
TXmlNode AcharDestino(TXmlNode no, std::initializer_list<std::string_view> nomes);
// Where a city confirms a cancellation: in the group "NfseCancelamento" or the group itself.
TXmlNode AcharConfirmacao(TXmlNode grupo);
// When the city cancelled the invoice; 0 when it did not. The date alone decides: some cities repeat nothing else.
TDataHora DataDoCancelamentoABRASF(TXmlNode grupo, TTipoCampo formato);
// The Id attribute, whatever its case.
std::string IdDoElemento(TXmlNode no);

// What the readers of the two ABRASF generations share. A missing group leaves its fields empty, an unlisted code
// leaves its field as it is: an issued invoice is always read.
class TNFSeR_ABRASF : public TNFSeRClass {
public:
    using TNFSeRClass::TNFSeRClass;

    // The invoice is emptied first.
    bool LerXml() override;

protected:
    virtual bool LerXmlNfse(TXmlNode raiz);
    virtual bool LerXmlRps(TXmlNode raiz) = 0;
    // The content of an issued invoice; takes the parent of "InfNfse".
    virtual void LerInfNfse(TXmlNode no) = 0;

    // Each takes the parent of its group or value.
    virtual TDataHora LerCompetencia(TXmlNode no) { return Data(no, "Competencia"); }
    virtual void LerNfseCancelamento(TXmlNode no);
    virtual void LerNfseSubstituicao(TXmlNode no);
    virtual void LerOrgaoGerador(TXmlNode no);
    virtual void LerConstrucaoCivil(TXmlNode no);
    virtual void LerAtividadeEvento(TXmlNode no);
    virtual void LerContato(TXmlNode no, TContato &contato);

    // --- These take the group itself.
    void LerCodigosDoServico(TXmlNode servico); // those of the nation, which the systems add to ABRASF
    void LerCodigosIBSCBS(TXmlNode servico, TXmlNode grupo);
    // What is declared, what the city works out, or both: some systems want the latter in the RPS too.
    void LerIBSCBS(TXmlNode grupo);
    void LerPisCofins(TXmlNode no); // where they stand differs from system to system
    void LerRegime(TXmlNode no);    // of the company, with the nature of the operation
    void LerIdentificacaoRps(TXmlNode identificacao, TIdentificacaoRps &rps);
    // From the group "CpfCnpj", or the number without it.
    virtual std::string LerCpfCnpj(TXmlNode no);

    // What the document does not carry itself. Fields that are written to an RPS change in issued invoices only, so
    // that an RPS read from a file goes out as it came.
    virtual void DerivarValores();
    void LimitarValorLiquido(); // to what the amounts leave, also where the city gives none
    virtual void CompletarEndereco(TEndereco &endereco) const;
    bool Emitida() const { return NFSe->tpXML != txmlRPS; }

    TDataHora Data(TXmlNode no, std::string_view nome) const;   // in the provider's FpFormatoDataEmissao
    std::string Nome(TXmlNode no, std::string_view nome) const; // some cities escape names twice
    void LerEnderecoSemPais(TXmlNode grupo, TEndereco &endereco);
    std::string CidadeEUF(std::string_view codigoIBGE) const; // "Campinas/SP", empty for an unlisted code

    // --- INI form: the sections that are not read as in the general form
    void LerINISecaoIdentificacaoNFSe(const TIni &ini) override;
    void LerINISecaoIdentificacaoRps(const TIni &ini) override;
    void LerINISecaoServico(const TIni &ini) override;
    void LerINISecaoItens(const TIni &ini) override;

private:
    std::string MarcarQuebras(std::string_view texto) const;
};
