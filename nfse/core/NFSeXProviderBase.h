#pragma once

#include "dfe/DFeJson.h"
#include "dfe/XmlDocument.h"
#include "nfse/core/NFSeXResponses.h"
#include "nfse/model/NFSeXClass.h"
#include "nfse/model/NFSeXParametros.h"
#include "nfse/model/NFSeXProviderInterface.h"

#include <functional>
#include <initializer_list>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

class TNFSeX;
class TNFSeXWebservice;
class TNotaFiscal;
class TNFSeWClass;
class TNFSeRClass;
struct TEmitenteConfNFSe;

// Base of every municipal system and of the national service. An operation runs prepare, sign, validate, send and read;
// a provider replaces single steps. Objects are made by CriarConfigurado, which runs Configuracao once.
class TNFSeXProvider : public INFSeXProvider {
public:
    explicit TNFSeXProvider(TNFSeX &componente);
    ~TNFSeXProvider() override;
    TNFSeXProvider(const TNFSeXProvider &) = delete;
    TNFSeXProvider &operator=(const TNFSeXProvider &) = delete;

    virtual void Configuracao();

    // ------------------------------------------------------------ public operations, each on its own response
    virtual void Emite();
    virtual void GeraLote();
    virtual void ConsultaSituacao();
    virtual void ConsultaLoteRps();
    virtual void ConsultaNFSeporRps();
    virtual void ConsultaNFSe();
    virtual void ConsultaLinkNFSe();
    virtual void CancelaNFSe();
    virtual void SubstituiNFSe();
    virtual void GerarToken();
    virtual void EnviarEvento();
    virtual void ConsultarEvento();
    virtual void ConsultarDFe();
    virtual void ConsultarParam();
    virtual void ConsultarSeqRps();
    virtual void ObterDANFSE();

    // A copy with all that the settings and the other fields of the invoice tell. It is what is written and sent.
    TNFSe NotaCompleta(const TNFSe &nota) const;
    // What the system wrote into that copy goes back to the caller's invoice.
    static void DevolverIdentificacao(TNFSe &nota, const TNFSe &completa);
    virtual void GerarXml(TNFSe &nota, std::string &xml, std::vector<std::string> &alertas);
    virtual void LerXML(const std::string &xml, TNFSe &nota, TtpXML &tipo, std::string &texto);
    virtual std::string GerarIni(TNFSe &nota);
    virtual void LerIni(const std::string &iniOuArquivo, TNFSe &nota);

    virtual void AlteraVersao(TVersaoNFSe) {}
    virtual bool SuportaVersao(TVersaoNFSe) const { return true; }

    virtual std::unique_ptr<TNFSeWClass> CriarEscritorXml(TNFSe &nota) = 0;
    virtual std::unique_ptr<TNFSeRClass> CriarLeitorXml(TNFSe &nota) = 0;
    // The caller owns the client for one request.
    virtual std::unique_ptr<TNFSeXWebservice> CriarClienteWeb(TMetodo metodo) = 0;

    // ------------------------------------------------------------ set-up helpers
    void SetXmlNameSpace(const std::string &ns);
    void SetSchema(const std::string &nome);
    void DefinirMensagem(TMetodo metodo, const std::string &ns, const std::string &schema);
    // Messages whose namespace is the stem followed by the name of their schema.
    void DefinirMensagens(const std::string &raiz, std::initializer_list<std::pair<TMetodo, std::string>> schemas);
    std::string GetCabecalho(const std::string &ns = {}) const;
    const TWebserviceInfo &InfoAmbiente() const; // addresses and namespaces of the configured environment
    virtual std::string GetWebServiceURL(TMetodo metodo) const;
    virtual std::string GetSchemaPath() const;

    // The value of the city table for the configured environment, else the published one; with neither they raise and
    // name the key.
    std::string NameSpaceDaCidade(std::optional<std::string_view> publicado = {}) const;
    std::string SoapActionDaCidade(std::optional<std::string_view> publicada = {}) const;
    // The same for Configuracao, which must not fail: it gives "", and it is the operations that name the key.
    std::string XMLNameSpaceDaCidade(std::optional<std::string_view> publicado = {});

    std::string HTTPGet(const std::string &url) override;

    // ------------------------------------------------------------ secrets
    // The issuer's credentials, the token and every "Authorization" are known. A system names a field of its own in
    // ConfigMsgDados.CamposSecretos, and a value that it derives or is given here: Segredo(hash) returns the hash.
    std::string Segredo(std::string valor) const;
    // A text for traces, logs and messages: passwords, keys and tokens replaced by "***".
    std::string SemSegredos(const std::string &texto) const;
    // A document that is saved to be read again: hidden by the names of its fields only.
    std::string DocumentoSemSegredos(const std::string &documento) const;
    // The text of a message of the service, which may hold the elements of the request.
    std::string TextoDaMensagem(TXmlNode no) const;
    void OcultarNasMensagens(TNFSeWebserviceResponse &Response) const; // of errors and alerts; their codes stay

    // ------------------------------------------------------------ files
    // Name of an invoice's files without its ending.
    std::string IdDoArquivo(const TNFSe &nota) const;
    void SalvarXmlRps(TNotaFiscal &nota);
    void SalvarXmlNfse(TNotaFiscal &nota);
    std::string SalvarXmlNfseNome(const std::string &nome, const std::string &texto);
    std::string SalvarPDFNfse(const std::string &nome, const std::string &bytes);
    std::string SalvarEvento(const std::string &nome, const std::string &texto, const TDataHora &data);
    std::string SalvarCancelamento(const std::string &nome, const std::string &texto);

    // Stores an issued document as it came. nota nullptr: a new invoice of the list. The invoice is read from leitura,
    // for systems whose documents must be repaired first.
    TNotaFiscal &CarregarXmlNfse(TNotaFiscal *nota, const std::string &xml, const std::string &leitura);
    TNotaFiscal &CarregarXmlNfse(TNotaFiscal *nota, const std::string &xml) { return CarregarXmlNfse(nota, xml, xml); }

    // Request line of the next call; reset when an operation starts.
    std::string Path;
    std::string Method = "POST";
    std::string MimeType = "text/xml";

    TNFSeX &FAOwner;

protected:
    virtual void CarregarParams();
    virtual std::string ValorIdAssinatura(const std::string &xml, const std::string &elemento,
                                          const std::string &idAttr) const;
    virtual void ValidarSchema(TNFSeWebserviceResponse &Response, TMetodo metodo);
    virtual std::string AjustarRpsParaLote(const std::string &rps);
    std::string AtributoId(const std::string &valor) const; // as the city names it, with a leading blank; or empty
    virtual std::string AtributoIdLote(const std::string &numero) const;
    virtual std::string AtributoIdCancelamento(const std::string &a, const std::string &b, const std::string &c) const;
    virtual std::string MontarCorpoEnvio(const std::string &xml, TMetodo metodo);

    // ------------------------------------------------------------ steps of the operations
    virtual void PrepararEmitir(TNFSeEmiteResponse &Response);
    virtual void GerarMsgDadosEmitir(TNFSeEmiteResponse &Response, TNFSeParamsResponse &Params);
    virtual void AssinarEmitir(TNFSeEmiteResponse &Response);
    virtual void TratarRetornoEmitir(TNFSeEmiteResponse &Response);

    virtual void PrepararConsultaSituacao(TNFSeConsultaSituacaoResponse &Response);
    virtual void GerarMsgDadosConsultaSituacao(TNFSeConsultaSituacaoResponse &Response, TNFSeParamsResponse &Params);
    virtual void AssinarConsultaSituacao(TNFSeConsultaSituacaoResponse &Response);
    virtual void TratarRetornoConsultaSituacao(TNFSeConsultaSituacaoResponse &Response);

    virtual void PrepararConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response);
    virtual void GerarMsgDadosConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response, TNFSeParamsResponse &Params);
    virtual void AssinarConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response);
    virtual void TratarRetornoConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response);

    virtual void PrepararConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response);
    virtual void GerarMsgDadosConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response,
                                                 TNFSeParamsResponse &Params);
    virtual void AssinarConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response);
    virtual void TratarRetornoConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response);

    virtual void PrepararConsultaNFSe(TNFSeConsultaNFSeResponse &Response);
    virtual void GerarMsgDadosConsultaNFSe(TNFSeConsultaNFSeResponse &Response, TNFSeParamsResponse &Params);
    virtual void AssinarConsultaNFSe(TNFSeConsultaNFSeResponse &Response);
    virtual void TratarRetornoConsultaNFSe(TNFSeConsultaNFSeResponse &Response);

    virtual void PrepararConsultaLinkNFSe(TNFSeConsultaLinkNFSeResponse &Response);
    virtual void GerarMsgDadosConsultaLinkNFSe(TNFSeConsultaLinkNFSeResponse &Response, TNFSeParamsResponse &Params);
    virtual void AssinarConsultaLinkNFSe(TNFSeConsultaLinkNFSeResponse &Response);
    virtual void TratarRetornoConsultaLinkNFSe(TNFSeConsultaLinkNFSeResponse &Response);

    virtual void PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response);
    virtual void GerarMsgDadosCancelaNFSe(TNFSeCancelaNFSeResponse &Response, TNFSeParamsResponse &Params);
    virtual void AssinarCancelaNFSe(TNFSeCancelaNFSeResponse &Response);
    virtual void TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response);

    virtual void PrepararSubstituiNFSe(TNFSeSubstituiNFSeResponse &Response);
    virtual void GerarMsgDadosSubstituiNFSe(TNFSeSubstituiNFSeResponse &Response, TNFSeParamsResponse &Params);
    virtual void AssinarSubstituiNFSe(TNFSeSubstituiNFSeResponse &Response);
    virtual void TratarRetornoSubstituiNFSe(TNFSeSubstituiNFSeResponse &Response);

    virtual void PrepararGerarToken(TNFSeGerarTokenResponse &Response);
    virtual void GerarMsgDadosGerarToken(TNFSeGerarTokenResponse &Response, TNFSeParamsResponse &Params);
    virtual void AssinarGerarToken(TNFSeGerarTokenResponse &Response);
    virtual void TratarRetornoGerarToken(TNFSeGerarTokenResponse &Response);

    virtual void PrepararEnviarEvento(TNFSeEnviarEventoResponse &Response);
    virtual void GerarMsgDadosEnviarEvento(TNFSeEnviarEventoResponse &Response, TNFSeParamsResponse &Params);
    virtual void AssinarEnviarEvento(TNFSeEnviarEventoResponse &Response);
    virtual void TratarRetornoEnviarEvento(TNFSeEnviarEventoResponse &Response);

    virtual void PrepararConsultarEvento(TNFSeConsultarEventoResponse &Response);
    virtual void GerarMsgDadosConsultarEvento(TNFSeConsultarEventoResponse &Response, TNFSeParamsResponse &Params);
    virtual void AssinarConsultarEvento(TNFSeConsultarEventoResponse &Response);
    virtual void TratarRetornoConsultarEvento(TNFSeConsultarEventoResponse &Response);

    virtual void PrepararConsultarDFe(TNFSeConsultarDFeResponse &Response);
    virtual void GerarMsgDadosConsultarDFe(TNFSeConsultarDFeResponse &Response, TNFSeParamsResponse &Params);
    virtual void AssinarConsultarDFe(TNFSeConsultarDFeResponse &Response);
    virtual void TratarRetornoConsultarDFe(TNFSeConsultarDFeResponse &Response);

    virtual void PrepararConsultarParam(TNFSeConsultarParamResponse &Response);
    virtual void GerarMsgDadosConsultarParam(TNFSeConsultarParamResponse &Response, TNFSeParamsResponse &Params);
    virtual void AssinarConsultarParam(TNFSeConsultarParamResponse &Response);
    virtual void TratarRetornoConsultarParam(TNFSeConsultarParamResponse &Response);

    virtual void PrepararConsultarSeqRps(TNFSeConsultarSeqRpsResponse &Response);
    virtual void GerarMsgDadosConsultarSeqRps(TNFSeConsultarSeqRpsResponse &Response, TNFSeParamsResponse &Params);
    virtual void AssinarConsultarSeqRps(TNFSeConsultarSeqRpsResponse &Response);
    virtual void TratarRetornoConsultarSeqRps(TNFSeConsultarSeqRpsResponse &Response);

    virtual void PrepararObterDANFSE(TNFSeObterDANFSEResponse &Response);
    virtual void GerarMsgDadosObterDANFSE(TNFSeObterDANFSEResponse &Response, TNFSeParamsResponse &Params);
    virtual void AssinarObterDANFSE(TNFSeObterDANFSEResponse &Response);
    virtual void TratarRetornoObterDANFSE(TNFSeObterDANFSEResponse &Response);

    // ------------------------------------------------------------ the NFS-e query by kind
    virtual void PrepararConsultaNFSeporNumero(TNFSeConsultaNFSeResponse &Response);
    virtual void GerarMsgDadosConsultaNFSeporNumero(TNFSeConsultaNFSeResponse &Response, TNFSeParamsResponse &Params);
    virtual void AssinarConsultaNFSeporNumero(TNFSeConsultaNFSeResponse &Response);
    virtual void TratarRetornoConsultaNFSeporNumero(TNFSeConsultaNFSeResponse &Response);

    virtual void PrepararConsultaNFSeporFaixa(TNFSeConsultaNFSeResponse &Response);
    virtual void GerarMsgDadosConsultaNFSeporFaixa(TNFSeConsultaNFSeResponse &Response, TNFSeParamsResponse &Params);
    virtual void AssinarConsultaNFSeporFaixa(TNFSeConsultaNFSeResponse &Response);
    virtual void TratarRetornoConsultaNFSeporFaixa(TNFSeConsultaNFSeResponse &Response);

    virtual void PrepararConsultaNFSeServicoPrestado(TNFSeConsultaNFSeResponse &Response);
    virtual void GerarMsgDadosConsultaNFSeServicoPrestado(TNFSeConsultaNFSeResponse &Response,
                                                          TNFSeParamsResponse &Params);
    virtual void AssinarConsultaNFSeServicoPrestado(TNFSeConsultaNFSeResponse &Response);
    virtual void TratarRetornoConsultaNFSeServicoPrestado(TNFSeConsultaNFSeResponse &Response);

    virtual void PrepararConsultaNFSeServicoTomado(TNFSeConsultaNFSeResponse &Response);
    virtual void GerarMsgDadosConsultaNFSeServicoTomado(TNFSeConsultaNFSeResponse &Response,
                                                        TNFSeParamsResponse &Params);
    virtual void AssinarConsultaNFSeServicoTomado(TNFSeConsultaNFSeResponse &Response);
    virtual void TratarRetornoConsultaNFSeServicoTomado(TNFSeConsultaNFSeResponse &Response);

    virtual void PrepararConsultaNFSeporChave(TNFSeConsultaNFSeResponse &Response);
    virtual void GerarMsgDadosConsultaNFSeporChave(TNFSeConsultaNFSeResponse &Response, TNFSeParamsResponse &Params);
    virtual void AssinarConsultaNFSeporChave(TNFSeConsultaNFSeResponse &Response);
    virtual void TratarRetornoConsultaNFSeporChave(TNFSeConsultaNFSeResponse &Response);

    virtual void PrepararConsultaNFSeporCodigoVerificacao(TNFSeConsultaNFSeResponse &Response);

    // ------------------------------------------------------------ sending
    // One request of an operation: client, call and the copy of what went over the wire. Returns the answer.
    virtual std::string Transmitir(TNFSeWebserviceResponse &Response, TMetodo metodo, const std::string &mensagem,
                                   const std::string &prefixo);

    // Puts the set-up objects and the request line back when it goes out of scope.
    class PreservarConfiguracao {
    public:
        explicit PreservarConfiguracao(TNFSeXProvider &provedor);
        ~PreservarConfiguracao();
        PreservarConfiguracao(const PreservarConfiguracao &) = delete;
        PreservarConfiguracao &operator=(const PreservarConfiguracao &) = delete;

    private:
        struct TGuardado;
        TNFSeXProvider &FProvedor;
        std::unique_ptr<TGuardado> FGuardado;
    };

    // ------------------------------------------------------------ shared steps of emission and substitution
    // False when there is no invoice or more than Response.MaxRps. documento: "RPS", in the national layout "DPS".
    bool ConferirQuantidade(TNFSeEmiteResponse &Response, std::string_view documento = "RPS");
    // For layouts that carry the amount in the items alone: false when an invoice has none.
    bool ConferirItens(TNFSeWebserviceResponse &Response);
    // For those that know quantity and unit value alone: false also when an item has nothing but its total.
    bool ConferirItensPorUnidade(TNFSeWebserviceResponse &Response);
    std::string PrepararRps(TNotaFiscal &nota, bool assinar);
    // The written document as the service wants it now, before it is signed.
    virtual std::string FormaDeEnvio(const std::string &rps);
    std::string MontarListaRps(bool assinar);
    // Start-tag texts of the batch that are still empty.
    void CompletarParamsDoLote(const TNFSeEmiteResponse &Response, TNFSeParamsResponse &Params) const;
    // The substitution of one invoice, as every layout that has it prepares it.
    void PrepararSubstituicao(TNFSeSubstituiNFSeResponse &Response);
    virtual void PreencherNameSpaces(const TDocElement &D, const std::string &nsComparacao,
                                     TNFSeParamsResponse &Params);
    virtual void AjustarParams(TMetodo metodo, TNFSeWebserviceResponse &Response, TNFSeParamsResponse &Params);
    virtual std::string LimparRps(const std::string &texto, const std::string &novaQuebra = {}) const;
    // Whether the single documents of an emission are signed.
    bool AssinaRps(TmodoEnvio modo) const;

    // What a request needs, in the order asked for: the first thing missing becomes the error, and the result false.
    static bool Conferir(TNFSeWebserviceResponse &Response,
                         std::initializer_list<std::pair<bool, const TErroDoMotor &>> faltas);
    // A parameter of the city table that a request cannot do without; when it is empty, an error names it.
    std::string ParametroObrigatorio(TNFSeWebserviceResponse &Response, std::string_view nome) const;
    // False, with the error, when the issuer has no user or no password.
    bool ConferirLogin(TNFSeWebserviceResponse &Response) const;

    // Signs ArquivoEnvio by the names of a message element; a failure becomes X801.
    void AssinarMensagem(TNFSeWebserviceResponse &Response, bool assinar, const TDocElement &D);
    std::string AssinarTexto(const std::string &xml, const TDocElement &D);
    bool DeveAssinar(bool doProvedor) const;
    const TEmitenteConfNFSe &Emitente() const;
    std::string CnpjDoEmitente() const; // or its CPF, without punctuation

    std::string GetCpfCnpj(const std::string &numero, const std::string &prefixo = {}, std::string_view cnpj = "Cnpj",
                           std::string_view cpf = "Cpf") const;
    std::string GetInscMunic(const std::string &inscricao, const std::string &prefixo = {}) const;

    // ------------------------------------------------------------ shared steps of the answers
    // The frame of an answer step: messages are collected, then it is read. One of bare text raises: it is a refusal.
    void LerResposta(TNFSeWebserviceResponse &Response, const std::function<void(TXmlNode raiz)> &leitura);
    // Where an answer is read from, for systems that leave something around it.
    virtual TXmlNode RaizDaResposta(TXmlNode raiz) const { return raiz; }
    // The answer as it came, without its messages. What is no document raises too.
    void LerRetornoXml(TNFSeWebserviceResponse &Response, const std::function<void(TXmlNode raiz)> &leitura);
    void LerRetornoJson(TNFSeWebserviceResponse &Response, const std::function<void(const TJsonValor &raiz)> &leitura);
    virtual void ProcessarMensagemErros(TXmlNode raiz, TNFSeWebserviceResponse &Response);
    void LerMensagens(TXmlNode lista, TNFSeWebserviceResponse &Response, const std::string &tagMensagem,
                      bool somenteAlertas = false);
    virtual void ProcessarMensagemErrosJson(const TJsonValor &objeto, TNFSeWebserviceResponse &Response,
                                            const std::string &lista = "erros");
    virtual bool VerificarAlerta(const std::string &codigo, const std::string &mensagem,
                                 const std::string &correcao) const;
    virtual bool VerificarErro(const std::string &codigo, const std::string &mensagem,
                               const std::string &correcao) const;
    // What a returned invoice says of its cancellation.
    virtual void ProcessarConfirmacaoCancelamento(TXmlNode raiz, TNFSeWebserviceResponse &Response);
    // The batch's situation in words; one with errors has failed.
    void DescreverSituacao(TNFSeWebserviceResponse &Response) const;
    // The words alone: "" without a code, and an unlisted one counts as the table's first.
    std::string DescricaoDaSituacao(const std::string &codigo) const;
    // An operation succeeds only with its result in the response. For a system that confirms in another way: the
    // answer step has seen that confirmation. It counts neither beside an error nor with a status of 300 or more.
    static void DarPorConfirmado(TNFSeWebserviceResponse &Response);
    // The service has said that there is nothing to return: a success without results, its messages alerts.
    static void DarPorVazio(TNFSeWebserviceResponse &Response);
    // For a refusal that comes as a status: the flow counts errors only.
    static void DarPorRecusado(TNFSeWebserviceResponse &Response, const std::string &texto);
    // For invoices issued with a remark, which would else be sent again: the errors read so far become alerts, provided
    // that every invoice that was sent now has its NFS-e (to other queries one is enough) and no error names an RPS
    // that has none.
    void DarPorAceito(TNFSeWebserviceResponse &Response);
    static TNFSeResumoCollectionItem &NovoResumo(TNFSeWebserviceResponse &Response);

    // Finds the invoice that a returned document belongs to and stores the document in it. A failure of reader or file
    // becomes an alert: nothing issued is lost.
    struct TNfseRetornada {
        std::string Xml;
        std::string NumeroNFSe;
        std::string NumeroRps = {};
        std::string SerieRps = {};
        std::string Leitura = {}; // repaired text to read from; empty: Xml
        bool Nova = false;        // the list was emptied first: invoices of several issuers may share their numbers
        // Like NumeroNFSe, for documents that do not have them.
        std::string CodigoVerificacao = {};
        std::string Link = {};
        TNotaFiscal *Nota = nullptr; // of the list, where the system tells its invoices apart in a way of its own
    };
    TNotaFiscal &GuardarNfseRetornada(TNFSeWebserviceResponse &Response, const TNfseRetornada &nfse);
    // For an answer that has only numbers: montar makes the document of the draft that they belong to, whose RPS is
    // written first when it has none. Without such a draft nothing is stored, and an issued document stays as it is.
    void GuardarNfseMontada(TNFSeWebserviceResponse &Response, TNfseRetornada nfse,
                            const std::function<std::string(const TNotaFiscal &rascunho)> &montar);
    // The invoice of the list that the numbers of an answer belong to; nullptr when it is a new one.
    TNotaFiscal *NotaDaResposta(TNFSeWebserviceResponse &Response, const TNfseRetornada &nfse);

    // Raises "Serviço %s não implementado para este provedor." after setting the status to idle.
    [[noreturn]] void NaoImplementado(std::string_view passo) const;

    // The client in its standard form: the operation's address and Path, Method and MimeType.
    template <class T> std::unique_ptr<TNFSeXWebservice> CriarCliente(TMetodo metodo)
    {
        return std::make_unique<T>(FAOwner, metodo, EnderecoObrigatorio(metodo) + Path,
                                   Method.empty() ? "POST" : Method, MimeType);
    }
    std::string EnderecoObrigatorio(TMetodo metodo) const; // raises when the city gives none

    std::string DefaultNameSpaceURI;

private:
    struct TFluxo;
    class TGuardaDoEstado;
    class TNotasCompletas;
    void ExecutarFluxo(TNFSeWebserviceResponse &Response, const TFluxo &fluxo);
    bool PrepararEnvio(TNFSeWebserviceResponse &Response, const TFluxo &fluxo);
    void AceitarNotas(TNFSeWebserviceResponse &Response);
    void ExigirResultado(TNFSeWebserviceResponse &Response, TMetodo metodo) const;
    void AnotarNaLista(TNFSeWebserviceResponse &Response);
    void MarcarCancelada(const TNFSeCancelaNFSeResponse &Response);
    // soDaSerie: no invoice of another series.
    TNotaFiscal *NotaDoRps(const std::string &numero, const std::string &serie, const std::string &numeroNFSe,
                           bool soDaSerie);
    void ConferirNotas(TNFSeWebserviceResponse &Response) const;
    bool TodasEmitidas(const TNFSeWebserviceResponse &Response) const;
    TFluxo FluxoDaEmissao();
    void ConfigurarEscritor(TNFSeWClass &escritor) const;
    std::string GravarDocumento(const std::string &arquivo, const std::string &texto, TFormatoArq formato) const;
    // The name, with series and issuer in it when its file holds another document: numbers and series are joined there
    // without a mark, and issuers share them.
    std::string NomeSemOutroDocumento(const std::string &arquivo, const TNFSe &nota, TFormatoArq formato);
    std::string FaltaNaTabela(std::string_view chave) const;
    std::string DaCidade(const std::string &valor, std::optional<std::string_view> publicado,
                         std::string_view chave) const;

    bool FSemXMLNameSpace = false;
    mutable std::vector<std::string> FSegredos; // the latest last
};
