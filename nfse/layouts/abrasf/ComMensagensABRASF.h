#pragma once

#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeXProviderBase.h"

// The message set of ABRASF on top of any provider base: the ABRASF providers stand on it, and the systems that wrap a
// national document into ABRASF messages.
//
// A city changes settings, or one step:
// - AjustarParams for what the start tags carry, BlocoPrestador or GrupoPrestador for how the issuer is named;
// - a GerarMsgDados... for a message of another form; a Preparar... is replaced together with its GerarMsgDados...;
// - answers are searched on several levels and by several names, so most need no change.
//
// The bodies are in ComMensagensABRASF.Corpo.h. One source file per base includes it and instantiates the class; the
// headers declare that as the last line here does.
template <class TBase> class TComMensagensABRASF : public TBase {
public:
    using TBase::ConfigAssinar;
    using TBase::ConfigGeral;
    using TBase::ConfigMsgDados;
    using TBase::ConfigWebServices;
    using TBase::FAOwner;
    using TBase::FpFormatoDataEmissao;
    using TBase::FpFormatoDataHora;
    using TBase::TBase;

protected:
    // ------------------------------------------------------------ settings
    std::string SiglaDocumento = "Rps"; // "Dps" where the batch holds national documents
    TTipoCampo FpFormatoDataRecebimento = tcDatHor;
    // 2.x: the content of a cancellation declares the namespace of its message again.
    bool NameSpaceNoPedido = true;
    // A cancellation names the configured city, whichever its request has.
    bool CancelarNaCidadeConfigurada = false;

    // The version of the messages and of their header, which is made anew in the namespace set so far. atributo: the
    // header's "versao", where that is another.
    void DefinirVersao(const std::string &versao, const std::string &atributo = {});

    // ------------------------------------------------------------ pieces of the messages
    // How the issuer is named in every message.
    virtual std::string BlocoPrestador(TMetodo metodo, const std::string &P2) const;
    // The element "Prestador" or "Consulente" around it.
    virtual std::string GrupoPrestador(TMetodo metodo, const std::string &tag, const TNFSeParamsResponse &Params) const;
    // CPF or CNPJ and registration of another party.
    virtual std::string BlocoPessoa(const std::string &cpfCnpj, const std::string &inscricao,
                                    const std::string &P2) const;
    void PreencherNameSpaces(const TDocElement &D, const std::string &nsComparacao,
                             TNFSeParamsResponse &Params) override;
    // Root name, prefixes and namespaces of a message, passed through AjustarParams.
    TNFSeParamsResponse NovosParams(TMetodo metodo, TNFSeWebserviceResponse &Response, const TDocElement &D);
    // The root of a query around its content, with IdAttr and NameSpace.
    static std::string Raiz(const TNFSeParamsResponse &Params, const std::string &conteudo);
    // A direct child of the root, with NameSpace2.
    static std::string FilhoDaRaiz(const TNFSeParamsResponse &Params, const std::string &tag,
                                   const std::string &conteudo);
    // "LoteRps" with everything in it.
    std::string GerarLote(const TNFSeEmiteResponse &Response, const TNFSeParamsResponse &Params) const;
    static std::string Pagina(const TNFSeConsultaNFSeResponse &Response, const TNFSeParamsResponse &Params);
    // Number, period and parties that an invoice query asks for.
    std::string CriteriosDaConsulta(const TInfConsultaNFSe &pedido, const TNFSeParamsResponse &Params,
                                    bool comPrestador) const;

    // ------------------------------------------------------------ pieces of the answers
    // Below the envelopes that some cities leave around an answer.
    TXmlNode RaizDaResposta(TXmlNode raiz) const override;
    // The returned invoices: the elements "CompNfse", or else "Nfse", of "ListaNfse" or of the element itself.
    virtual std::vector<TXmlNode> ListarCompNfse(TXmlNode no) const;
    // Reads all of them and gives their number; an incomplete one does not hide the others. None: X203, without
    // "ListaNfse" the other error. listaEsvaziada: the component's list was emptied first, so each is new to it.
    virtual int LerListaNfse(TXmlNode no, TNFSeWebserviceResponse &Response, bool listaEsvaziada = false,
                             const TErroDoMotor &semLista = X202);
    // One returned invoice: into response, summary and list. False when the element holds none.
    virtual bool CarregarNFSeRetornoLote(TXmlNode compNfse, TNFSeWebserviceResponse &Response,
                                         bool listaEsvaziada = false);
    bool CarregarNFSeRetornoConsulta(TXmlNode compNfse, TNFSeWebserviceResponse &Response)
    {
        return CarregarNFSeRetornoLote(compNfse, Response, true);
    }
    // Number of an invoice that a substitution gives back.
    virtual std::string LerNumeroNfseSubstituicao(TXmlNode grupo, TNFSeSubstituiNFSeResponse &Response);
    virtual TDataHora DataDoCancelamento(TXmlNode grupo) const;
    void ProcessarConfirmacaoCancelamento(TXmlNode compNfse, TNFSeWebserviceResponse &Response) override;
    virtual void ProcessarConfirmacaoSubstituicao(TXmlNode compNfse, TNFSeWebserviceResponse &Response);
    void ProcessarMensagemErros(TXmlNode raiz, TNFSeWebserviceResponse &Response) override;
    bool VerificarAlerta(const std::string &codigo, const std::string &mensagem,
                         const std::string &correcao) const override;
    bool VerificarErro(const std::string &codigo, const std::string &mensagem,
                       const std::string &correcao) const override;
    // The element of a cancellation's answer that is kept together with the request.
    virtual std::string TagDaConfirmacao() const { return "DataHora"; }
    // The city has cancelled the invoice: a disk that is full becomes an alert.
    void GuardarComprovante(TNFSeWebserviceResponse &Response, const std::string &id, const std::string &xml);

    // ------------------------------------------------------------ steps
    void PrepararEmitir(TNFSeEmiteResponse &Response) override;
    void GerarMsgDadosEmitir(TNFSeEmiteResponse &Response, TNFSeParamsResponse &Params) override;
    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override;

    void PrepararConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response) override;
    void GerarMsgDadosConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response, TNFSeParamsResponse &Params) override;
    void TratarRetornoConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response) override;

    void PrepararConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override;
    void GerarMsgDadosConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response,
                                         TNFSeParamsResponse &Params) override;
    void TratarRetornoConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override;

    void PrepararConsultaNFSe(TNFSeConsultaNFSeResponse &Response) override;
    void GerarMsgDadosConsultaNFSe(TNFSeConsultaNFSeResponse &Response, TNFSeParamsResponse &Params) override;
    void AssinarConsultaNFSe(TNFSeConsultaNFSeResponse &Response) override;
    void TratarRetornoConsultaNFSe(TNFSeConsultaNFSeResponse &Response) override;

    void PrepararConsultaNFSeporFaixa(TNFSeConsultaNFSeResponse &Response) override;
    void GerarMsgDadosConsultaNFSeporFaixa(TNFSeConsultaNFSeResponse &Response, TNFSeParamsResponse &Params) override;
    void TratarRetornoConsultaNFSeporFaixa(TNFSeConsultaNFSeResponse &Response) override;

    void PrepararConsultaNFSeServicoPrestado(TNFSeConsultaNFSeResponse &Response) override;
    void GerarMsgDadosConsultaNFSeServicoPrestado(TNFSeConsultaNFSeResponse &Response,
                                                  TNFSeParamsResponse &Params) override;
    void TratarRetornoConsultaNFSeServicoPrestado(TNFSeConsultaNFSeResponse &Response) override;

    void PrepararConsultaNFSeServicoTomado(TNFSeConsultaNFSeResponse &Response) override;
    void GerarMsgDadosConsultaNFSeServicoTomado(TNFSeConsultaNFSeResponse &Response,
                                                TNFSeParamsResponse &Params) override;
    void TratarRetornoConsultaNFSeServicoTomado(TNFSeConsultaNFSeResponse &Response) override;

    void PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override;
    void GerarMsgDadosCancelaNFSe(TNFSeCancelaNFSeResponse &Response, TNFSeParamsResponse &Params) override;
    void TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override;

    void PrepararSubstituiNFSe(TNFSeSubstituiNFSeResponse &Response) override;
    void GerarMsgDadosSubstituiNFSe(TNFSeSubstituiNFSeResponse &Response, TNFSeParamsResponse &Params) override;
    void TratarRetornoSubstituiNFSe(TNFSeSubstituiNFSeResponse &Response) override;

private:
    void LerMensagensDaLista(TXmlNode lista, TNFSeWebserviceResponse &Response);
    void SalvarComprovante(TNFSeCancelaNFSeResponse &Response);
    void TratarRetornoComLista(TNFSeConsultaNFSeResponse &Response);
};

extern template class TComMensagensABRASF<TNFSeXProvider>;
