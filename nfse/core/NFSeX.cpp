#include "nfse/core/NFSeX.h"

#include "dfe/DFeIni.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeXDANFSeClass.h"
#include "nfse/core/NFSeXProviderBase.h"
#include "nfse/core/NFSeXProviderManager.h"
#include "nfse/model/NFSeXTabelas.h"

#include <algorithm>
#include <chrono>
#include <thread>

// The settings that a provider reads when it is set up, some of them into the header of its messages.
struct TNFSeX::TImpressaoDigital {
    int Cidade;
    TnfseProvedor Provedor;
    TVersaoNFSe Versao;
    bool APIPropria;
    TLayoutNFSe Layout;
    TTipoAmbiente Ambiente;
    TAssinaturas Assinaturas;
    TEmitenteConfNFSe Emitente;

    explicit TImpressaoDigital(const TConfiguracoesNFSe &c)
        : Cidade(c.Geral.CodigoMunicipio()), Provedor(c.Geral.Provedor()), Versao(c.Geral.Versao()),
          APIPropria(c.Geral.APIPropria()), Layout(c.Geral.LayoutNFSe), Ambiente(c.WebServices.Ambiente),
          Assinaturas(c.Geral.Assinaturas), Emitente(c.Geral.Emitente)
    {
    }
    bool operator==(const TImpressaoDigital &) const = default;
};

TNFSeX::TNFSeX() : SSL(Configuracoes), NotasFiscais(*this)
{
    Configuracoes.Geral.TabelaDeCidades = [this]() -> const TIni & { return TabelaDeCidades(); };
    Configuracoes.Geral.AoSelecionarCidade = [this] { Provider(); };
}

TNFSeX::~TNFSeX() = default;

const TIni &TNFSeX::TabelaDeCidades()
{
    const std::string &texto = Configuracoes.WebServices.Params;
    if (texto.empty())
        return CidadesEServicos();
    if (!FTabela || FTextoDaTabela != texto) {
        FTextoDaTabela = texto;
        FTabela = std::make_unique<TIni>(texto);
    }
    return *FTabela;
}

TNFSeXProvider *TNFSeX::Provider()
{
    if (FEmOperacao > 0)
        return FProvider.get();
    TImpressaoDigital atual(Configuracoes);
    if (!FConfiguradoCom || !(*FConfiguradoCom == atual)) {
        // A login is good for the city and the company that it was made for.
        WebService.GerarToken.Clear();
        WebService.AbreSessao.Clear();
        FProvider.reset();
        FConfiguradoCom.reset(); // a set-up that fails is tried again
        FProvider = TNFSeXProviderManager::GetProvider(*this);
        FConfiguradoCom = std::make_unique<TImpressaoDigital>(std::move(atual));
        if (FProvider) {
            const TConfigGeral &geral = FProvider->ConfigGeral;
            Configuracoes.Geral.Autenticacao = geral.Autenticacao;
            Configuracoes.Geral.ServicosDisponibilizados = geral.ServicosDisponibilizados;
            Configuracoes.Geral.Particularidades = geral.Particularidades;
        }
    }
    return FProvider.get();
}

TNFSeXProvider &TNFSeX::ProvedorSelecionado()
{
    TNFSeXProvider *provedor = Provider();
    if (!provedor)
        throw ENFSeException(std::string(NenhumProvedorSelecionado));
    return *provedor;
}

void TNFSeX::SetStatus(TStatusComponenteNFSe status)
{
    if (status == FStatus)
        return;
    FStatus = status;
    try {
        if (AoMudarStatus)
            AoMudarStatus();
    } catch (const std::exception &e) {
        // Whoever shows the status must not cut off a sending that the service has perhaps accepted.
        FazerLog(e.what());
    }
}

void TNFSeX::FazerLog(const std::string &mensagem) const
{
    try {
        if (AoRegistrarLog)
            AoRegistrarLog(SemSegredos(mensagem));
    } catch (const std::exception &) {
        // A log that cannot be written, perhaps on the full disk that it tells of, stops nothing.
    }
}

void TNFSeX::GerarException(const std::string &mensagem) const
{
    const std::string texto = SemSegredos(mensagem);
    const bool tratada = AoRegistrarLog && AoRegistrarLog("ERRO: " + texto);
    if (!tratada)
        throw EDFeException(texto);
}

std::string TNFSeX::SemSegredos(const std::string &texto) const
{
    return FProvider ? FProvider->SemSegredos(texto) : texto;
}

// ---------------------------------------------------------------- operations

namespace {

// An empty response with the arguments of its operation, and the system that carries it out. The arguments may be
// fields of the former response, as when a query is repeated.
template <class T, class F> TNFSeXProvider &Iniciar(TNFSeX &componente, T &resposta, F preencher)
{
    TNFSeXProvider &provedor = componente.ProvedorSelecionado();
    T nova;
    preencher(nova);
    resposta = std::move(nova);
    return provedor;
}

} // namespace

void TNFSeX::Emitir(const std::string &numeroLote, TmodoEnvio modoEnvio, bool imprimir)
{
    TNFSeEmiteResponse &emite = WebService.Emite;
    TNFSeXProvider &provedor = Iniciar(*this, emite, [&](auto &r) {
        r.NumeroLote = numeroLote;
        r.ModoEnvio = modoEnvio;
    });
    provedor.Emite();
    provedor.OcultarNasMensagens(emite); // a system may log in around the common flow
    if (emite.Erros.Count() > 0)
        return;

    // The service has accepted: whatever fails from here on must not look like a refusal.
    try {
        if (AcompanharEmissao(provedor) && imprimir && DANFSE)
            NotasFiscais.Imprimir();
    } catch (const std::exception &e) {
        emite.Alertas.New("", SemSegredos(e.what()));
    }
}

void TNFSeX::GeraLote(const std::string &numeroLote, TmodoEnvio modoEnvio)
{
    Iniciar(*this, WebService.Emite, [&](auto &r) {
        r.NumeroLote = numeroLote;
        r.ModoEnvio = modoEnvio;
    }).GeraLote();
}

// Asks for the invoices of a batch that is processed later. False when the service refused it meanwhile.
bool TNFSeX::AcompanharEmissao(TNFSeXProvider &provedor)
{
    const TGeralConfNFSe &geral = Configuracoes.Geral;
    const TWebServicesConf &espera = Configuracoes.WebServices;
    const TNFSeEmiteResponse &emite = WebService.Emite;
    // A protocol in place of the invoices has to be followed in every mode.
    const bool semNotas = emite.Leitura.NotasRecebidas == 0;
    const bool assincrono = emite.ModoEnvio == meLoteAssincrono || geral.APIPropria() ||
                            (semNotas && !NumeroInformado(emite.NumeroNota) && NumeroInformado(emite.Protocolo));
    if (!geral.ConsultaLoteAposEnvio || !assincrono || (emite.Protocolo.empty() && emite.NumeroLote.empty()))
        return true;

    const bool consultaSituacao = provedor.ConfigGeral.ConsultaSitLote;
    if (consultaSituacao) {
        TNFSeConsultaSituacaoResponse &situacao = WebService.ConsultaSituacao;
        Aguardar(espera.AguardarConsultaRet);
        for (int tentativa = 1;; ++tentativa) {
            situacao.Clear();
            situacao.Protocolo = emite.Protocolo;
            situacao.NumeroLote = emite.NumeroLote;
            provedor.ConsultaSituacao();
            // An error does not end it: some services give one until they have registered the batch.
            const bool emitida = NumeroInformado(situacao.NumeroNota) || NumeroInformado(situacao.idNota);
            if (emitida || TextoParaInteiro(situacao.Situacao) > 2 || tentativa >= espera.Tentativas)
                break;
            Aguardar(std::max(1000, espera.IntervaloTentativas));
        }
    }
    if (!provedor.ConfigGeral.ConsultaLote)
        return !consultaSituacao || WebService.ConsultaSituacao.Erros.Count() == 0;

    TNFSeConsultaLoteRpsResponse &lote = WebService.ConsultaLoteRps;
    lote.Clear();
    lote.Protocolo = emite.Protocolo;
    if (provedor.ConfigMsgDados.UsarNumLoteConsLote)
        lote.NumeroLote = emite.NumeroLote;
    if (!consultaSituacao)
        Aguardar(espera.AguardarConsultaRet);
    provedor.ConsultaLoteRps();
    return lote.Erros.Count() == 0;
}

void TNFSeX::Aguardar(int ms) const
{
    using TRelogio = std::chrono::steady_clock;
    const auto fim = TRelogio::now() + std::chrono::milliseconds(ms);
    while (TRelogio::now() < fim) {
        if (SSL.AoEsperar)
            SSL.AoEsperar();
        std::this_thread::sleep_for(
            std::min<TRelogio::duration>(std::chrono::milliseconds(50), std::max(fim - TRelogio::now(), {})));
    }
}

void TNFSeX::ConsultarSituacao(const std::string &protocolo, const std::string &numeroLote)
{
    Iniciar(*this, WebService.ConsultaSituacao, [&](auto &r) {
        r.Protocolo = protocolo;
        r.NumeroLote = numeroLote;
    }).ConsultaSituacao();
}

void TNFSeX::ConsultarLoteRps(const std::string &protocolo, const std::string &numeroLote)
{
    Iniciar(*this, WebService.ConsultaLoteRps, [&](auto &r) {
        r.Protocolo = protocolo;
        r.NumeroLote = numeroLote;
    }).ConsultaLoteRps();
}

void TNFSeX::ConsultarNFSePorRps(const std::string &numero, const std::string &serie, const std::string &numeroLote,
                                 const std::string &cnpjCpfTomador, const std::string &codigoVerificacao,
                                 const std::string &tipo)
{
    Iniciar(*this, WebService.ConsultaNFSeporRps, [&](auto &r) {
        r.NumeroRps = numero;
        r.SerieRps = serie;
        r.NumeroLote = numeroLote;
        r.CNPJCPFTomador = cnpjCpfTomador;
        r.CodigoVerificacao = codigoVerificacao;
        r.TipoRps = tipo;
    }).ConsultaNFSeporRps();
}

void TNFSeX::ConsultarNFSePorRps(const TInfConsultaNFSe &pedido)
{
    Iniciar(*this, WebService.ConsultaNFSeporRps, [&](auto &r) {
        r.InfConsultaNFSe = pedido;
        r.NumeroRps = pedido.NumeroRps;
    }).ConsultaNFSeporRps();
}

void TNFSeX::ConsultarDPSPorChave(const std::string &chave)
{
    Iniciar(*this, WebService.ConsultaNFSeporRps, [&](auto &r) { r.NumeroRps = r.idRps = chave; }).ConsultaNFSeporRps();
}

void TNFSeX::ConsultarNFSe(const TInfConsultaNFSe &pedido)
{
    Iniciar(*this, WebService.ConsultaNFSe, [&](auto &r) { r.InfConsultaNFSe = pedido; }).ConsultaNFSe();
}

void TNFSeX::ConsultarNFSePorChave(const std::string &chave)
{
    TInfConsultaNFSe pedido;
    pedido.tpConsulta = tcPorChave;
    pedido.ChaveNFSe = chave;
    ConsultarNFSe(pedido);
}

void TNFSeX::ConsultarLinkNFSe(const TInfConsultaLinkNFSe &pedido)
{
    Iniciar(*this, WebService.ConsultaLinkNFSe, [&](auto &r) { r.InfConsultaLinkNFSe = pedido; }).ConsultaLinkNFSe();
}

void TNFSeX::CancelarNFSe(const TInfCancelamento &pedido)
{
    TNFSeXProvider &provedor = ProvedorSelecionado();
    TInfCancelamento copia = pedido;
    if (copia.CodMunicipio == 0)
        copia.CodMunicipio = Configuracoes.Geral.CodigoMunicipio();
    TNFSeCancelaNFSeResponse &cancela = WebService.CancelaNFSe;
    cancela.Clear();
    cancela.InfCancelamento = copia;
    provedor.CancelaNFSe();
    if (cancela.Erros.Count() > 0 || !Configuracoes.Geral.ConsultaAposCancelar || !provedor.ConfigGeral.ConsultaNFSe)
        return;

    TInfConsultaNFSe consulta;
    consulta.NumeroIniNFSe = consulta.NumeroFinNFSe = copia.NumeroNFSe;
    consulta.SerieNFSe = copia.SerieNFSe;
    consulta.ChaveNFSe = copia.ChaveNFSe;
    if (copia.NumeroNFSe.empty())
        consulta.tpConsulta = tcPorChave;
    else if (provedor.ConfigGeral.ConsultaPorFaixa)
        consulta.tpConsulta = tcPorFaixa;
    try {
        ConsultarNFSe(consulta);
    } catch (const std::exception &e) {
        // The invoice is cancelled, whatever its query says.
        cancela.Alertas.New("", SemSegredos(e.what()));
    }
}

void TNFSeX::SubstituirNFSe(const TInfCancelamento &pedido)
{
    TNFSeXProvider &provedor = ProvedorSelecionado();
    TInfCancelamento copia = pedido;
    if (copia.CodMunicipio == 0)
        copia.CodMunicipio = Configuracoes.Geral.CodigoMunicipio();
    WebService.SubstituiNFSe.Clear();
    WebService.SubstituiNFSe.InfCancelamento = copia;
    provedor.SubstituiNFSe();
}

void TNFSeX::GerarToken()
{
    TNFSeXProvider &provedor = ProvedorSelecionado();
    WebService.GerarToken.Clear();
    provedor.GerarToken();
}

void TNFSeX::EnviarEvento(const TInfEvento &evento)
{
    Iniciar(*this, WebService.EnviarEvento, [&](auto &r) { r.InfEvento = evento; }).EnviarEvento();
}

void TNFSeX::ConsultarEvento(const std::string &chave, TtpEvento tipo, int sequencia)
{
    Iniciar(*this, WebService.ConsultarEvento, [&](auto &r) {
        r.ChaveNFSe = chave;
        r.tpEvento = tipo;
        r.nSeqEvento = sequencia;
    }).ConsultarEvento();
}

void TNFSeX::ConsultarDFe(std::int64_t nsu)
{
    Iniciar(*this, WebService.ConsultarDFe, [&](auto &r) { r.NSU = nsu; }).ConsultarDFe();
}

void TNFSeX::ConsultarParam(TParamMunic tipo, int codigoMunicipio, const std::string &codigoServico,
                            const TDataHora &competencia, const std::string &numeroBeneficio)
{
    Iniciar(*this, WebService.ConsultarParam, [&](auto &r) {
        r.tpParamMunic = tipo;
        r.CodigoMunicipio = codigoMunicipio;
        r.CodigoServico = codigoServico;
        r.Competencia = competencia;
        r.NumeroBeneficio = numeroBeneficio;
    }).ConsultarParam();
}

void TNFSeX::ConsultarSeqRps(const std::string &codigoCidade, const std::string &inscricaoMunicipal,
                             const std::string &cnpjCpf)
{
    Iniciar(*this, WebService.ConsultarSeqRps, [&](auto &r) {
        r.CodCid = codigoCidade;
        r.IMPrestador = inscricaoMunicipal;
        r.CPFCNPJRemetente = cnpjCpf;
    }).ConsultarSeqRps();
}

void TNFSeX::ObterDANFSE(const std::string &chave)
{
    Iniciar(*this, WebService.ObterDANFSE, [&](auto &r) { r.ChaveNFSe = chave; }).ObterDANFSE();
}

std::string TNFSeX::LinkNFSe(const std::string &numero, const std::string &codigoVerificacao,
                             const std::string &chaveAcesso, double valorServico, const std::string &id)
{
    const TGeralConfNFSe &geral = Configuracoes.Geral;
    const std::string link = ProvedorSelecionado().InfoAmbiente().LinkURL;
    return ExpandirLink(link, {{"NumeroNFSe", numero},
                               {"CodVerif", codigoVerificacao},
                               {"ChaveAcesso", chaveAcesso},
                               {"ValorServico", DecimalParaTexto(valorServico)},
                               {"ID", id},
                               {"Cnpj", SoLetrasENumeros(geral.Emitente.CNPJ, true)},
                               {"InscMunic", geral.Emitente.InscMun},
                               {"xMunicipio", geral.xMunicipio()}});
}

std::string TNFSeX::GerarIntegridade(const std::string &texto) const
{
    std::string dados;
    for (const char c : texto)
        if (c >= 33 && c <= 126)
            dados += c;
    dados += ParaAnsi(Configuracoes.Geral.Emitente.WSChaveAcesso);
    return SSL.CalcHash(dados, dgstSHA512, outHexa);
}
