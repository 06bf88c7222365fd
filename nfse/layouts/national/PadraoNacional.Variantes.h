#pragma once

#include "nfse/layouts/national/PadraoNacional.Provider.h"

// What several municipal systems on the national layout have in common. Each has a source of its own with the rest.

// Writes the whole NFS-e, with the DPS inside.
class TNFSeW_NFSeInteira : public TNFSeW_PadraoNacional {
public:
    using TNFSeW_PadraoNacional::TNFSeW_PadraoNacional;

protected:
    TXmlNode GerarRaiz() override { return GerarXmlNFSe(); }
};

// Reads that document back: not issued yet, although it looks so.
class TNFSeR_NFSeInteira : public TNFSeR_PadraoNacional {
public:
    using TNFSeR_PadraoNacional::TNFSeR_PadraoNacional;

protected:
    bool FoiEmitida(TXmlNode raiz) const override;
    bool LerXmlDps(TXmlNode raiz) override;
};

// An XML answer whose documents, escaped or in CDATA, became part of it.
std::string LimparRespostaXml(const std::string &resposta);

// The first text of an answer that denies or defers the request. Left out is the request itself, which may come back
// and whose reason can say anything.
std::string TextoQueNega(TXmlNode resposta);

// Client of the systems that take the national documents over SOAP. Its own operations have an envelope; the national
// queries go out as plain GETs.
class TNFSeXWebserviceNacionalSoap : public TNFSeXWebserviceMisto1 {
public:
    using TNFSeXWebserviceMisto1::TNFSeXWebserviceMisto1;

protected:
    std::string AjustarDados(TMetodo metodo, const std::string &msg) const override; // without its declaration
    std::string TratarXmlRetornado(const std::string &resposta) const override;
    TOperacoesWS ComNacionais(TOperacoesWS proprias) const;
    // Some services have an operation of its own for the event that cancels by another invoice.
    bool Substitui() const;
};

// Systems that take the national documents as XML and answer with a receipt in XML. Their receipts differ in nesting
// and in the case of names, so one reader serves all. Answers in JSON are read as the national ones.
class TNFSeProviderNacionalXml : public TNFSeProviderPadraoNacional {
public:
    using TNFSeProviderPadraoNacional::TNFSeProviderPadraoNacional;
    void Configuracao() override;

protected:
    std::string MontarCorpoEnvio(const std::string &xml, TMetodo metodo) override;
    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override;
    void TratarRetornoConsultaSituacao(TNFSeConsultaSituacaoResponse &Response) override;
    void TratarRetornoConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response) override;
    void TratarRetornoEnviarEvento(TNFSeEnviarEventoResponse &Response) override;

    void ProcessarMensagemErros(TXmlNode raiz, TNFSeWebserviceResponse &Response) override;
    bool VerificarAlerta(const std::string &codigo, const std::string &mensagem,
                         const std::string &correcao) const override;
    bool VerificarErro(const std::string &codigo, const std::string &mensagem,
                       const std::string &correcao) const override;

    // Reads the answer. semResposta: the error when it has no protocol, key or number; for a query a status or a date
    // is enough.
    void LerRecibo(TNFSeWebserviceResponse &Response, const TErroDoMotor &semResposta, bool consulta = false);

private:
    // Messages and fields of an element and of those below it; the documents among them are gathered.
    void LerCampos(TXmlNode no, TNFSeWebserviceResponse &Response, std::vector<TXmlNode> &documentos);
    // True when it is an issued invoice.
    bool LerDocumento(TXmlNode no, TNFSeWebserviceResponse &Response);
    void LerReciboDaConsulta(TNFSeWebserviceResponse &Response);
    // What the national repository answered to the city's system.
    void LerRepositorioNacional(TNFSeWebserviceResponse &Response, const std::string &resposta);
};
