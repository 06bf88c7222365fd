#pragma once

#include "nfse/core/NFSeXErros.h"
#include "nfse/core/NFSeXProviderCom.h"
#include "nfse/core/NFSeXProviderProprio.h"
#include "nfse/layouts/national/PadraoNacional.GravarXml.h"
#include "nfse/layouts/national/PadraoNacional.LerXml.h"

enum class TFormaDPS;

inline constexpr char NsNacional[] = "http://www.sped.fazenda.gov.br/nfse";

// Client of the national REST service. An answer that is no JSON becomes one with the error "E9999".
class TNFSeXWebservicePadraoNacional : public TNFSeXWebserviceRest {
public:
    using TNFSeXWebserviceRest::TNFSeXWebserviceRest;

protected:
    TOperacoesWS Operacoes() const override;
    std::string TratarXmlRetornado(const std::string &resposta) const override;
    std::string Transmitir(const std::string &soapAction) override;
};

// Escaped angle brackets inside a text would become markup for some services' documents: they are read as "[" and "]".
std::string TrocarEscapesPorColchetes(const std::string &xml);
// A document out of a JSON member: plain, or packed with gzip and Base64, once or several times.
std::string Desempacotar(const std::string &membro);
// The one-member JSON object that carries a packed document.
std::string Empacotar(std::string_view membro, const std::string &xml);

// What the municipal systems change in an event request.
struct TModeloDeEvento {
    std::string Prefixo = {};          // of the elements, with its colon
    std::string SufixoId = {};         // behind key and event code in the Id
    std::string nPedRegEvento = {};    // text of the element; empty: none
    bool ComMotivo = true;             // writes the reason
    bool RejeicaoEmInfRej = false;     // with the element "infRej" around it
    TErroDoMotor SemChave = X118;      // what a request without the invoice's key gives
    bool RespostaSemDocumento = false; // the service confirms an event without giving it back

    // For services that want the registered event, "evento", around the request.
    std::string nDFSe = {};             // the element with the invoice's number, whole; empty: no envelope
    std::string Versao = {};            // empty: that of the request
    std::string SufixoIdEvento = "001"; // as SufixoId
    std::string ambGer = "1", nSeqEvento = "001";
    bool PedidoComXmlns = true; // the request inside repeats the namespace
    bool IdDoEvento = false;    // file and operation are named after the event, not after its request
};

// The national service. The municipal systems that took over its layout derive from this class.
class TNFSeProviderPadraoNacional : public TProviderCom<TNFSeProviderProprio, TNFSeW_PadraoNacional,
                                                        TNFSeR_PadraoNacional, TNFSeXWebservicePadraoNacional> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override;

    // A refusal for the form of the document sends the same DPS once more in the other form.
    void Emite() override;
    void EnviarEvento() override;
    void LerXML(const std::string &xml, TNFSe &nota, TtpXML &tipo, std::string &texto) override;
    std::string GerarIni(TNFSe &nota) override;

    std::string Chave;            // NFS-e key of the event being sent
    int FpTipoConsultaEvento = 0; // 1 all events of a key, 2 those of a type, 3 a single one

protected:
    void ValidarSchema(TNFSeWebserviceResponse &Response, TMetodo metodo) override;
    std::string MontarCorpoEnvio(const std::string &xml, TMetodo metodo) override;
    std::string FormaDeEnvio(const std::string &rps) override;

    void PrepararEmitir(TNFSeEmiteResponse &Response) override;
    void GerarMsgDadosEmitir(TNFSeEmiteResponse &Response, TNFSeParamsResponse &Params) override;
    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override;
    void PrepararConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override;
    void TratarRetornoConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override;
    void PrepararEnviarEvento(TNFSeEnviarEventoResponse &Response) override;
    void TratarRetornoEnviarEvento(TNFSeEnviarEventoResponse &Response) override;
    void PrepararConsultarEvento(TNFSeConsultarEventoResponse &Response) override;
    void TratarRetornoConsultarEvento(TNFSeConsultarEventoResponse &Response) override;
    void PrepararConsultarDFe(TNFSeConsultarDFeResponse &Response) override;
    void TratarRetornoConsultarDFe(TNFSeConsultarDFeResponse &Response) override;
    void PrepararConsultarParam(TNFSeConsultarParamResponse &Response) override;
    void TratarRetornoConsultarParam(TNFSeConsultarParamResponse &Response) override;
    void PrepararObterDANFSE(TNFSeObterDANFSEResponse &Response) override;
    void PrepararConsultaNFSeporChave(TNFSeConsultaNFSeResponse &Response) override;
    void TratarRetornoConsultaNFSeporChave(TNFSeConsultaNFSeResponse &Response) override;

    // The national service and the cities that check a DPS as it does; the others keep the old form.
    bool UsaFormas() const;

    // The body for services that take several documents at once: an array of packed ones.
    std::string EmpacotarLote(std::string_view membro, const std::string &xml, TMetodo metodo) const;

    // What names a DPS of the configured company.
    std::string IdDaDPS(const std::string &serie, const std::string &numero);
    // For services that are asked by number and series: a DPS key has both in it.
    static void SepararIdDPS(TNFSeConsultaNFSeporRpsResponse &Response);
    // A query whose whole request is the path and the key at its end; without a key only the error.
    void DefinirConsulta(TNFSeWebserviceResponse &Response, const std::string &caminho, const std::string &chave,
                         const TErroDoMotor &semChave);
    void DefinirConsulta(TNFSeWebserviceResponse &Response, const std::string &caminho);

    // ------------------------------------------------------------ steps of an event request
    // For services that take the whole NFS-e and the event around its request: both are what is signed.
    void AssinarNFSeEEvento();
    // The registered event with the invoice's number, as some cities' systems want it.
    static TModeloDeEvento EventoComNumero(const TpedRegEvento &pedido);
    virtual TModeloDeEvento ModeloDeEvento(const TpedRegEvento &pedido) const;
    // What stands before the event's own group.
    virtual std::string DadosDoPedido(const TpedRegEvento &pedido, const TModeloDeEvento &modelo) const;
    static std::string NumeroDaChave(const std::string &chave); // the invoice's number out of its key
    std::string AutorDoEvento(const std::string &prefixo = {}) const;
    std::string DataHoraDoEvento(const TDataHora &data) const;
    std::string MotivoDoEvento(const TpedRegEvento &pedido, const TModeloDeEvento &modelo) const;
    // The unsigned request; fills the event's ID.
    std::string GerarPedRegEvento(TpedRegEvento &pedido, const TModeloDeEvento &modelo = {}) const;
    std::string EnvolverEvento(TpedRegEvento &pedido, const std::string &pedRegEvento,
                               const TModeloDeEvento &modelo) const;
    // Keeps the request as what is sent, and its file.
    void GuardarPedidoEvento(TNFSeEnviarEventoResponse &Response, const std::string &xml);

    // ------------------------------------------------------------ steps of the answers
    // Parses the answer, collects its messages, then reads; what the reading raises becomes X999 in the flow.
    void LerRespostaNacional(TNFSeWebserviceResponse &Response, const std::function<void(const TJsonValor &)> &leitura);
    // An issued invoice goes into the list; nothing when the text holds none.
    TNotaFiscal *LerNFSeRetornada(TNFSeWebserviceResponse &Response, const std::string &xml,
                                  bool listaEsvaziada = false);
    // The same for one of several in an answer.
    bool LerNFSeListada(TNFSeWebserviceResponse &Response, TXmlNode nfse, bool listaEsvaziada = false);
    // What an emission gave: the invoice's key and its document, which is fetched by the key when it is missing.
    // Returns the document as it came out of its packing; empty without one that can be read.
    std::string ReceberNFSe(TNFSeEmiteResponse &Response, const std::string &chave, const std::string &empacotada);
    // recusa: what the answer says against the event, which decides when it has no document.
    std::string ReceberEvento(TNFSeEnviarEventoResponse &Response, const std::string &empacotado,
                              const std::string &recusa = {});
    // The summary of an element of the answer, xml being its document. Of an invoice that was kept there is one
    // already: antes is how many there were before.
    static TNFSeResumoCollectionItem &ResumoDoItem(TNFSeWebserviceResponse &Response, std::size_t antes,
                                                   const std::string &chave, const std::string &codigo,
                                                   const std::string &xml);
    // For services that answer an emission or an event with a list, an element for each document sent.
    void LerLote(TNFSeWebserviceResponse &Response, const TJsonValor &json);
    void GuardarNfseDistribuida(TNFSeWebserviceResponse &Response, const std::string &xml);
    void LerDocumentoDeEvento(TNFSeWebserviceResponse &Response, const std::string &xml);
    void MarcarCancelamento(TNFSeWebserviceResponse &Response, const std::string &xml);
    // Whether the invoice is cancelled, by the event's kind.
    static void DefinirSituacao(TNFSeWebserviceResponse &Response);
    static std::string DescricaoDoEvento(const std::string &codigo);
    // True, and a success without results, when the answer to an event query says that there is none.
    static bool NenhumEvento(TNFSeConsultarEventoResponse &Response);
    void LerEventoListado(TNFSeWebserviceResponse &Response, const std::string &empacotado,
                          TNFSeResumoCollectionItem &resumo,
                          const TDataHora &listadoEm = {}); // the date, when the document has none

private:
    static std::string CodigoDoServico(const std::string &codigo);
    TFormaDPS FForma{};
};
