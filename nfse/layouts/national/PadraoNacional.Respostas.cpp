// The answers of the national service: JSON whose members carry packed documents.

#include "dfe/DFeArquivos.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/layouts/national/PadraoNacional.Provider.h"

// ---------------------------------------------------------------- client and packing

namespace {

// Member of an object, case ignored: the systems differ in it.
const TJsonValor &Membro(const TJsonValor &objeto, std::string_view nome)
{
    for (const auto &[n, valor] : objeto.Membros())
        if (IgualSemCaixa(n, nome))
            return valor;
    return objeto[nome];
}

} // namespace

TOperacoesWS TNFSeXWebservicePadraoNacional::Operacoes() const
{
    // The national service has no batches and no situation; some cities add them in the same form.
    TOperacoesWS o = OperacoesNacionais();
    for (const TMetodo metodo : {tmConsultarSituacao, tmConsultarLote})
        o.Linhas.push_back({.Metodo = metodo, .Op = ""});
    return o;
}

std::string TNFSeXWebservicePadraoNacional::TratarXmlRetornado(const std::string &resposta) const
{
    return JsonOuErro(TNFSeXWebserviceRest::TratarXmlRetornado(resposta));
}

std::string TNFSeXWebservicePadraoNacional::Transmitir(const std::string &soapAction)
{
    std::string resposta = TNFSeXWebserviceRest::Transmitir(soapAction);
    // The distribution service limits how often a page may be asked for. A question can be repeated, a sending never.
    for (int espera = 3000; RespStatusCode == 429 && FPMethod == "GET" && espera <= 9000; espera += 3000) {
        FPDFeOwner.Aguardar(espera);
        resposta = TNFSeXWebserviceRest::Transmitir(soapAction);
    }
    return resposta;
}

std::string TrocarEscapesPorColchetes(const std::string &xml)
{
    if (xml.find("lt;") == std::string::npos && xml.find("gt;") == std::string::npos)
        return xml;
    return Trocar(Trocar(Trocar(Trocar(xml, "&amp;lt;", "["), "&amp;gt;", "]"), "&lt;", "["), "&gt;", "]");
}

std::string Empacotar(std::string_view membro, const std::string &xml)
{
    return "{\"" + std::string(membro) + "\":\"" + CodificarBase64(CompactarGZip(RemoverQuebras(xml))) + "\"}";
}

std::string Desempacotar(const std::string &membro)
{
    if (membro.empty() || membro.find('<') != std::string::npos)
        return membro;
    std::string bytes = DecodificarBase64(membro);
    // The event query packs its documents twice, or not, by the kind of question.
    for (int vez = 0; vez < 2 && !EhGZip(bytes) && bytes.find('<') == std::string::npos; ++vez)
        bytes = DecodificarBase64(bytes);
    const std::string xml = DeBytes(EhGZip(bytes) ? DescompactarGZip(bytes) : bytes);
    // Old documents are in ISO-8859-1, and the stored text must not go on saying so.
    return xml.starts_with("<?xml") ? GarantirXmlUTF8(xml) : xml;
}

// ---------------------------------------------------------------- shared steps

void TNFSeProviderPadraoNacional::LerRespostaNacional(TNFSeWebserviceResponse &Response,
                                                      const std::function<void(const TJsonValor &)> &leitura)
{
    LerRetornoJson(Response, [&](const TJsonValor &json) {
        ProcessarMensagemErrosJson(json, Response, "Erros");
        Response.Sucesso = Response.Erros.Count() == 0;
        Response.Data = Membro(json, "dataHoraProcessamento").DataHora();
        leitura(json);
    });
}

TNotaFiscal *TNFSeProviderPadraoNacional::LerNFSeRetornada(TNFSeWebserviceResponse &Response, const std::string &xml,
                                                           bool listaEsvaziada)
{
    if (xml.empty())
        return nullptr;
    const std::string leitura = TrocarEscapesPorColchetes(xml);
    TXmlDocument documento;
    documento.LoadFromXml(leitura);
    const TXmlNode infNFSe = NoOuFilho(documento.Root(), "infNFSe");
    const TXmlNode infDPS = Filho(Filho(infNFSe, "DPS"), "infDPS");
    const std::string numero = LerConteudoTipado(Filho(infNFSe, "nNFSe"), tcStr);
    const std::string chave = ExtrairChaveDoId(ConteudoAtributo(infNFSe.AttributeList().Find("Id")));
    // An invoice that was not issued may come as an empty one, or as the document that was sent.
    const bool numerada = NumeroInformado(numero), comChave = NumeroInformado(chave);
    if (Response.Erros.Count() > 0 ? !numerada || !comChave : !numerada && !comChave)
        return nullptr;
    Response.Data = LerConteudoTipado(Filho(infNFSe, "dhProc"), tcDatHor);
    Response.ArquivoRetorno = xml;
    if (Response.idNota.empty())
        Response.idNota = chave;

    TNotaFiscal &nota = GuardarNfseRetornada(Response, {.Xml = xml,
                                                        .NumeroNFSe = numero,
                                                        .NumeroRps = LerConteudoTipado(Filho(infDPS, "nDPS"), tcStr),
                                                        .SerieRps = LerConteudoTipado(Filho(infDPS, "serie"), tcStr),
                                                        .Leitura = leitura,
                                                        .Nova = listaEsvaziada,
                                                        .CodigoVerificacao = chave});
    // Also when the reader failed: without its key the invoice could be neither queried nor cancelled.
    if (nota.NFSe.infNFSe.ID.empty())
        nota.NFSe.infNFSe.ID = chave;
    if (auto *emite = dynamic_cast<TNFSeEmiteResponse *>(&Response))
        emite->NomeArq = nota.NomeArq;
    return &nota;
}

bool TNFSeProviderPadraoNacional::LerNFSeListada(TNFSeWebserviceResponse &Response, TXmlNode nfse, bool listaEsvaziada)
{
    if (Filho(nfse, "infNFSe").NodeList().Count() == 0)
        return false;
    Response.idNota.clear();
    return LerNFSeRetornada(Response, nfse.OuterXml(), listaEsvaziada) != nullptr;
}

void TNFSeProviderPadraoNacional::LerDocumentoDeEvento(TNFSeWebserviceResponse &Response, const std::string &xml)
{
    TXmlDocument documento;
    documento.LoadFromXml(TrocarEscapesPorColchetes(xml));
    const TXmlNode infEvento = NoOuFilho(documento.Root(), "infEvento");
    const TXmlNode infPedReg = Filho(Filho(infEvento, "pedRegEvento"), "infPedReg");
    std::string id = ExtrairChaveDoId(ConteudoAtributo(infEvento.AttributeList().Find("Id")));
    if (id.empty())
        id = ExtrairChaveDoId(ConteudoAtributo(infPedReg.AttributeList().Find("Id")));
    Response.nSeqEvento = LerConteudoTipado(Filho(infEvento, "nSeqEvento"), tcInt);
    Response.Data = LerConteudoTipado(Filho(infEvento, "dhProc"), tcDatHor);
    Response.idNota = LerConteudoTipado(Filho(infPedReg, "chNFSe"), tcStr).Texto();
    Response.idEvento = id;
    bool ok = false;
    const TtpEvento tipo = StrTotpEvento(ok, Trecho(id, 51, 6));
    Response.tpEvento = ok ? tipo : teNenhum;
}

void TNFSeProviderPadraoNacional::DefinirSituacao(TNFSeWebserviceResponse &Response)
{
    Response.SucessoCanc = Response.tpEvento == teCancelamento;
    Response.DescSituacao = Response.SucessoCanc ? "Nota Cancelada" : "";
}

void TNFSeProviderPadraoNacional::MarcarCancelamento(TNFSeWebserviceResponse &Response, const std::string &xml)
{
    Response.ArquivoRetorno = xml;
    DefinirSituacao(Response);
    // The service has the event: a full disk does not undo it.
    try {
        Response.PathNome = SalvarEvento(Response.idEvento + "-procEveNFSe", xml, Response.Data);
    } catch (const std::exception &e) {
        Response.Alertas.New("", std::string("O evento foi registrado, mas não pôde ser gravado: ") + e.what());
    }
}

// ---------------------------------------------------------------- emission and queries

void TNFSeProviderPadraoNacional::TratarRetornoEmitir(TNFSeEmiteResponse &Response)
{
    LerRespostaNacional(Response, [&](const TJsonValor &json) {
        if (Membro(json, "lote").EhLista()) {
            LerLote(Response, json);
            return;
        }
        Response.Protocolo = json["protocolo"].Texto();
        Response.idNota = json["idDPS"].Texto();
        if (Response.idNota.empty())
            Response.idNota = json["idDps"].Texto();
        ReceberNFSe(Response, json["chaveAcesso"].Texto(), json["nfseXmlGZipB64"].Texto());
    });
    DarPorAceito(Response);
}

std::string TNFSeProviderPadraoNacional::ReceberNFSe(TNFSeEmiteResponse &Response, const std::string &chave,
                                                     const std::string &empacotada)
{
    Response.Link = Response.ChaveNotaNacional = chave;

    // From here on the invoice exists when there is a key, whatever becomes of its document.
    try {
        const std::string xml = Desempacotar(empacotada);
        if (LerNFSeRetornada(Response, xml))
            return xml;
    } catch (const std::exception &e) {
        if (chave.empty())
            throw;
        Response.Alertas.New("", std::string("O documento da NFS-e emitida não pôde ser lido: ") + e.what());
    }
    if (chave.empty()) {
        if (Response.Erros.Count() == 0 && Response.Protocolo.empty())
            Response.Erros.New(X203);
        return {};
    }
    Response.CodigoVerificacao = chave;
    Response.NumeroNota = Response.NumeroRps = Response.SerieRps = {}; // those of another one in the same batch
    try {
        FAOwner.ConsultarNFSePorChave(chave);
        const TNFSeConsultaNFSeResponse &consulta = FAOwner.WebService.ConsultaNFSe;
        Response.NumeroNota = consulta.NumeroNota;
        Response.NumeroRps = consulta.NumeroRps;
        Response.SerieRps = consulta.SerieRps;
        if (!consulta.Link.empty())
            Response.Link = consulta.Link;
        for (const TNFSeEventoCollectionItem &erro : consulta.Erros)
            Response.Alertas.New(erro.Codigo, erro.Descricao, erro.Correcao);
    } catch (const std::exception &e) {
        Response.Alertas.New("", e.what());
    }
    NovoResumo(Response);
    return {};
}

TNFSeResumoCollectionItem &TNFSeProviderPadraoNacional::ResumoDoItem(TNFSeWebserviceResponse &Response,
                                                                     std::size_t antes, const std::string &chave,
                                                                     const std::string &codigo, const std::string &xml)
{
    TNFSeResumoCollection &resumos = Response.Resumos;
    TNFSeResumoCollectionItem &resumo = resumos.Count() > antes ? resumos.Items.back() : resumos.New();
    if (resumo.Link.empty())
        resumo.Link = chave;
    if (!codigo.empty())
        resumo.CodigoVerificacao = codigo;
    resumo.XmlRetorno = xml;
    return resumo;
}

void TNFSeProviderPadraoNacional::LerLote(TNFSeWebserviceResponse &Response, const TJsonValor &json)
{
    auto *emissao = dynamic_cast<TNFSeEmiteResponse *>(&Response);
    auto *evento = dynamic_cast<TNFSeEnviarEventoResponse *>(&Response);
    const std::string protocolo = Membro(json, "protocolo").Texto();
    if (!protocolo.empty())
        Response.Protocolo = protocolo;

    for (const TJsonValor &item : Membro(json, "lote")) {
        const std::size_t erros = Response.Erros.Count(), resumos = Response.Resumos.Count();
        ProcessarMensagemErrosJson(item, Response, "Erros");
        const std::string id = item["id"].Texto(), chave = Membro(item, "chaveAcesso").Texto(),
                          documento = item["xmlGZipB64"].Texto();
        const bool nomeado = NumeroInformado(id) || NumeroInformado(chave);
        // A refused document does not keep the others from being recorded. One with a key is issued, whatever is said.
        const bool recusado =
            documento.empty() && Response.Erros.Count() > erros && !(emissao && NumeroInformado(chave));
        std::string xml;
        try {
            if (!recusado && documento.empty() && !nomeado)
                Response.Erros.New(evento ? X211 : X203); // it says nothing
            else if (!recusado && emissao)
                xml = ReceberNFSe(*emissao, chave, documento);
            else if (!recusado && evento)
                xml = ReceberEvento(*evento, documento, RecusaEmJson(item));
        } catch (const std::exception &e) {
            if (evento && nomeado) { // it is registered, whatever becomes of its document
                Response.Alertas.New("", std::string("O documento do evento não pôde ser lido: ") + e.what());
                ReceberEvento(*evento, {}, RecusaEmJson(item));
            } else {
                Response.Erros.New(X999, e.what());
            }
        }
        ResumoDoItem(Response, resumos, chave, item["codAutenticidade"].Texto(), xml).idNota = id;
    }
    if (Response.Resumos.Count() == 0 && Response.Erros.Count() == 0)
        Response.Erros.New(evento ? X211 : X203);
}

void TNFSeProviderPadraoNacional::TratarRetornoConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response)
{
    LerRespostaNacional(Response, [&](const TJsonValor &json) { Response.idNota = json["chaveAcesso"].Texto(); });
}

void TNFSeProviderPadraoNacional::TratarRetornoConsultaNFSeporChave(TNFSeConsultaNFSeResponse &Response)
{
    if (Response.InfConsultaNFSe.tpRetorno == trPDF && TextoEhPDF(Response.ArquivoRetorno)) {
        Response.PathNome = SalvarPDFNfse(Response.InfConsultaNFSe.ChaveNFSe, Response.ArquivoRetorno);
        return;
    }
    LerRespostaNacional(Response, [&](const TJsonValor &json) {
        LerNFSeRetornada(Response, Desempacotar(json["nfseXmlGZipB64"].Texto()));
    });
}

// ---------------------------------------------------------------- events and distribution

void TNFSeProviderPadraoNacional::TratarRetornoEnviarEvento(TNFSeEnviarEventoResponse &Response)
{
    LerRespostaNacional(Response, [&](const TJsonValor &json) {
        if (Membro(json, "lote").EhLista()) {
            LerLote(Response, json);
            return;
        }
        const std::string evento = json["eventoXmlGZipB64"].Texto();
        if (!evento.empty() || !Response.Data.Vazia())
            ReceberEvento(Response, evento, RecusaEmJson(json));
    });
}

std::string TNFSeProviderPadraoNacional::ReceberEvento(TNFSeEnviarEventoResponse &Response,
                                                       const std::string &empacotado, const std::string &recusa)
{
    const std::string xml = Desempacotar(empacotado);
    if (!xml.empty()) {
        LerDocumentoDeEvento(Response, xml);
        MarcarCancelamento(Response, xml);
        if (NumeroInformado(Response.idEvento) && !Response.Data.Vazia())
            DarPorAceito(Response); // registered, whatever else is said of it
        return xml;
    }
    if (!recusa.empty())
        DarPorRecusado(Response, recusa);
    if (Response.Erros.Count() > 0)
        return {};
    const TpedRegEvento &pedido = Response.InfEvento.pedRegEvento;
    if (!ModeloDeEvento(pedido).RespostaSemDocumento) {
        Response.Erros.New(X211);
        return {};
    }
    Response.tpEvento = pedido.tpEvento;
    Response.idNota = pedido.chNFSe;
    DefinirSituacao(Response);
    return {};
}

void TNFSeProviderPadraoNacional::LerEventoListado(TNFSeWebserviceResponse &Response, const std::string &empacotado,
                                                   TNFSeResumoCollectionItem &resumo, const TDataHora &listadoEm)
{
    try {
        const std::string xml = Desempacotar(empacotado);
        if (xml.empty()) {
            Response.Erros.New(X211);
            return;
        }
        LerDocumentoDeEvento(Response, xml);
        if (Response.Data.Vazia())
            Response.Data = listadoEm;
        MarcarCancelamento(Response, xml);
        resumo.XmlRetorno = xml;
        resumo.idEvento = Response.idEvento;
        resumo.idNota = Response.idNota;
        resumo.tpEvento = Response.tpEvento;
        resumo.nSeqEvento = Response.nSeqEvento;
        resumo.Data = Response.Data;
        resumo.NomeArq = Response.PathNome;
    } catch (const std::exception &e) {
        Response.Erros.New(X999, e.what());
    }
}

std::string TNFSeProviderPadraoNacional::DescricaoDoEvento(const std::string &codigo)
{
    bool ok = false;
    const TtpEvento tipo = StrTotpEvento(ok, codigo);
    return "Evento de " + (ok ? tpEventoDescricao(tipo) : codigo);
}

bool TNFSeProviderPadraoNacional::NenhumEvento(TNFSeConsultarEventoResponse &Response)
{
    // A page with that status is a wrong address.
    TJsonValor json;
    if (Response.RespStatusCode != 404 || !TJsonValor::TentarLer(Response.RespContent, json) || !json.EhObjeto() ||
        json["eventos"].Quantidade() > 0)
        return false;
    DarPorVazio(Response);
    return true;
}

void TNFSeProviderPadraoNacional::TratarRetornoConsultarEvento(TNFSeConsultarEventoResponse &Response)
{
    LerRespostaNacional(Response, [&](const TJsonValor &json) {
        if (NenhumEvento(Response))
            return;
        for (const TJsonValor &evento : json["eventos"]) {
            TNFSeResumoCollectionItem &resumo = Response.Resumos.New();
            resumo.ChaveDFe = evento["chaveAcesso"].Texto();
            resumo.TipoEvento = evento["tipoEvento"].Texto();
            resumo.TipoDoc = DescricaoDoEvento(resumo.TipoEvento);
            LerEventoListado(Response, evento["arquivoXml"].Texto(), resumo);
        }
        // The published description has a single event here.
        const std::string unico = json["eventoXmlGZipB64"].Texto();
        if (!unico.empty())
            LerEventoListado(Response, unico, Response.Resumos.New());
    });
}

namespace {

// "NENHUM_DOCUMENTO_LOCALIZADO" comes in more than one spelling.
bool MesmaSituacao(const std::string &a, std::string_view b)
{
    return SoLetrasENumeros(a, true) == SoLetrasENumeros(b, true);
}

} // namespace

void TNFSeProviderPadraoNacional::TratarRetornoConsultarDFe(TNFSeConsultarDFeResponse &Response)
{
    LerRespostaNacional(Response, [&](const TJsonValor &json) {
        Response.Data = json["DataHoraProcessamento"].DataHora();
        Response.Situacao = json["StatusProcessamento"].Texto();
        if (MesmaSituacao(Response.Situacao, "REJEICAO"))
            DarPorRecusado(Response, Response.Situacao);
        if (MesmaSituacao(Response.Situacao, "NENHUM_DOCUMENTO_LOCALIZADO") &&
            (Response.RespStatusCode < 300 || Response.RespStatusCode == 404))
            DarPorVazio(Response);
        if (!MesmaSituacao(Response.Situacao, "DOCUMENTOS_LOCALIZADOS"))
            return;
        for (const TJsonValor &item : json["LoteDFe"]) {
            TNFSeResumoCollectionItem &resumo = Response.Resumos.New();
            resumo.NSU = item["NSU"].Inteiro64();
            resumo.ChaveDFe = item["ChaveAcesso"].Texto();
            resumo.TipoDoc = item["TipoDocumento"].Texto();
            resumo.TipoEvento = item["TipoEvento"].Texto();
            try {
                const std::string xml = Desempacotar(item["ArquivoXml"].Texto());
                resumo.XmlRetorno = xml;
                if (xml.empty()) {
                    Response.Erros.New(X203);
                } else if (resumo.TipoDoc == "NFSE") {
                    GuardarNfseDistribuida(Response, xml);
                } else {
                    LerDocumentoDeEvento(Response, xml);
                    // An event bears its invoice's key; the NSU tells several apart.
                    Response.PathNome = SalvarEvento(
                        Response.idEvento + "-" + std::to_string(resumo.NSU) + "-procEveNFSe", xml, Response.Data);
                    resumo.nSeqEvento = Response.nSeqEvento;
                    resumo.Data = Response.Data;
                    resumo.idEvento = Response.idEvento;
                    resumo.tpEvento = Response.tpEvento;
                    resumo.idNota = Response.idNota;
                    resumo.NomeArq = Response.PathNome;
                }
            } catch (const std::exception &e) {
                Response.Erros.New(X999, e.what());
            }
        }
    });
}

void TNFSeProviderPadraoNacional::GuardarNfseDistribuida(TNFSeWebserviceResponse &Response, const std::string &xml)
{
    const std::string leitura = TrocarEscapesPorColchetes(xml);
    TXmlDocument documento;
    documento.LoadFromXml(leitura);
    const TXmlNode infDPS = Filho(Filho(NoOuFilho(documento.Root(), "infNFSe"), "DPS"), "infDPS");
    const TXmlNode prest = Filho(infDPS, "prest");
    std::string emissor = LerConteudoTipado(Filho(prest, "CNPJ"), tcStr);
    if (emissor.empty())
        emissor = LerConteudoTipado(Filho(prest, "CPF"), tcStr).Texto();
    // Invoices of many issuers come together: the number alone would mix them up.
    TNotaFiscal *nota = FAOwner.NotasFiscais.FindByCnpjCpfSerieRps(
        emissor, LerConteudoTipado(Filho(infDPS, "serie"), tcStr), LerConteudoTipado(Filho(infDPS, "nDPS"), tcStr));
    TNotaFiscal &guardada = CarregarXmlNfse(nota, xml, leitura);
    try {
        SalvarXmlNfse(guardada);
    } catch (const std::exception &e) {
        Response.Alertas.New("", e.what());
    }
}

// ---------------------------------------------------------------- municipal parameters

namespace {

std::string Data(const TJsonValor &valor)
{
    const TDataHora data = valor.DataHora();
    return DataParaTexto(data, data == data.SomenteData() ? "dd/mm/yyyy" : "dd/mm/yyyy hh:nn:ss");
}

void LerHistoricoParam(const TJsonValor &objeto, std::vector<std::string> &linhas)
{
    for (const TJsonValor &item : objeto["historico"]) {
        linhas.push_back("Data Inicial: " + Data(item["dataInicioVigencia"]));
        linhas.push_back("Data Final: " + Data(item["dataFimVigencia"]));
    }
}

void LerConvenio(const TJsonValor &convenio, std::vector<std::string> &linhas)
{
    for (const auto &[texto, membro] : {std::pair{"Aderente ao Ambiente Nacional: ", "aderenteAmbienteNacional"},
                                        std::pair{"Aderente ao Emissor Nacional: ", "aderenteEmissorNacional"},
                                        std::pair{"Aderente ao MAN: ", "aderenteMAN"}}) {
        const std::string valor = convenio[membro].Texto();
        linhas.push_back(texto + valor + (valor == "1" ? " - Sim" : " - Não"));
    }
    linhas.push_back("orig Cad: " + convenio["origCad"].Texto());
    linhas.push_back("Permite Aproveitameto de Créditos: " + convenio["permiteAproveitametoDeCreditos"].Texto());
}

void LerRetencoes(const TJsonValor &retencoes, std::vector<std::string> &linhas)
{
    const TJsonValor &artigoSexto = retencoes["artigoSexto"];
    if (artigoSexto.EhObjeto()) {
        linhas.push_back("Habilitado: " + artigoSexto["habilitado"].Texto());
        LerHistoricoParam(artigoSexto, linhas);
    }
    for (const TJsonValor &item : retencoes["retencoesMunicipais"]) {
        linhas.push_back("Descrição: " + item["descricao"].Texto());
        linhas.push_back("Data Inicial: " + Data(item["dataInicioVigencia"]));
        linhas.push_back("Data Final: " + Data(item["dataFimVigencia"]));
        for (const TJsonValor &servico : item["servicos"]) {
            linhas.push_back("Código: " + servico["codigoCompleto"].Texto());
            LerHistoricoParam(servico, linhas);
        }
    }
    for (const TJsonValor &item : retencoes["respTrib"]) {
        linhas.push_back("Tipo Inscrição: " + item["tpInsc"].Texto());
        linhas.push_back("Inscrição: " + item["insc"].Texto());
        LerHistoricoParam(item, linhas);
    }
}

} // namespace

void TNFSeProviderPadraoNacional::TratarRetornoConsultarParam(TNFSeConsultarParamResponse &Response)
{
    LerRespostaNacional(Response, [&](const TJsonValor &json) {
        std::vector<std::string> &linhas = Response.Parametros;
        Response.Data = json["dataHoraProcessamento"].DataHoraDiaPrimeiro();
        linhas.clear();
        for (const TJsonValor &item : json["aliquotas"][CodigoDoServico(Response.CodigoServico)]) {
            if (item["Aliq"].Texto().empty())
                continue;
            linhas.push_back("Insidencia: " + item["Incidencia"].Texto());
            linhas.push_back("Alíquota: " + item["Aliq"].Texto());
            linhas.push_back("Data Inicial: " + Data(item["DtIni"]));
            linhas.push_back("Data Final: " + Data(item["DtFim"]));
        }
        if (json["parametrosConvenio"].EhObjeto())
            LerConvenio(json["parametrosConvenio"], linhas);
        if (json["retencoes"].EhObjeto())
            LerRetencoes(json["retencoes"], linhas);
        const std::string mensagem = json["mensagem"].Texto();
        if (!mensagem.empty() && Response.RespStatusCode >= 300)
            DarPorRecusado(Response, mensagem);
        if (!mensagem.empty() || !linhas.empty())
            linhas.insert(linhas.begin(), "Mensagem: " + mensagem);
    });
}
