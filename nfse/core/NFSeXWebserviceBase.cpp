#include "nfse/core/NFSeXWebserviceBase.h"

#include "dfe/DFeArquivos.h"
#include "dfe/DFeTexto.h"
#include "dfe/XmlDocument.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXErros.h"
#include "nfse/core/NFSeXProviderBase.h"

#include <algorithm>
#include <array>

namespace {

struct TValorDeModelo {
    std::string_view Nome;
    std::string Valor;
};

// Fills {name} in one pass: what is inserted is not searched again.
template <class TLista> std::string PreencherModelo(std::string_view modelo, const TLista &valores)
{
    std::size_t tamanho = modelo.size() + 256;
    for (const TValorDeModelo &v : valores)
        tamanho += v.Valor.size();
    std::string resultado;
    resultado.reserve(tamanho);
    for (std::size_t i = 0; i < modelo.size();) {
        if (modelo[i] == '{') {
            const std::size_t fim = modelo.find('}', i);
            if (fim != std::string_view::npos) {
                const std::string_view nome = modelo.substr(i + 1, fim - i - 1);
                bool achou = false;
                for (const TValorDeModelo &v : valores)
                    if (v.Nome == nome) {
                        resultado += v.Valor;
                        achou = true;
                        break;
                    }
                if (achou) {
                    i = fim + 1;
                    continue;
                }
            }
        }
        resultado += modelo[i++];
    }
    return resultado;
}

// The first figures of a document, enough to hold its declaration.
bool DeclaraUtf8(std::string_view texto)
{
    const std::string inicio = Minusculas(texto.substr(0, 50));
    const std::size_t p = inicio.find("encoding");
    return p != std::string::npos && inicio.find("utf-8", p) != std::string::npos;
}

// The charset that an answer names in its content type.
std::string CharsetDe(const TCabecalhosHttp &cabecalhos)
{
    for (const auto &[nome, valor] : cabecalhos) {
        if (!IgualSemCaixa(nome, "Content-Type"))
            continue;
        const std::size_t p = Minusculas(valor).find("charset=");
        if (p == std::string::npos)
            continue;
        std::string charset = valor.substr(p + 8);
        charset = charset.substr(0, charset.find(';'));
        return Trocar(Aparar(charset), "\"", "");
    }
    return {};
}

std::string TextoDaFalha(const TNFSeXProvider &provedor, TXmlNode falha)
{
    const TXmlNode codigo = Filho(falha, "faultcode");
    const TXmlNode texto = Filho(falha, "faultstring");
    if (codigo || texto) {
        const std::string c = provedor.TextoDaMensagem(codigo);
        const std::string t = provedor.TextoDaMensagem(texto);
        const std::string detalhe = provedor.TextoDaMensagem(Filho(falha, "detail"));
        return (c.empty() ? "999" : c) + " - " + (t.empty() ? "Erro Desconhecido." : t) +
               (detalhe.empty() || detalhe == t ? "" : " - " + detalhe);
    }
    std::string juntos;
    for (const char *nome : {"Code", "Reason", "Detail"}) {
        const std::string t = provedor.TextoDaMensagem(Filho(falha, nome));
        if (t.empty())
            continue;
        if (!juntos.empty())
            juntos += " - ";
        juntos += t;
    }
    return juntos.empty() ? "999 - Erro Desconhecido." : juntos;
}

} // namespace

TDeclaracoesNS DeclaracoesXsiXsd()
{
    return {R"(xmlns:xsi="http://www.w3.org/2001/XMLSchema-instance")",
            R"(xmlns:xsd="http://www.w3.org/2001/XMLSchema")"};
}

TOperacoesWS OperacoesNacionais()
{
    TOperacoesWS o;
    for (const TMetodo metodo : {tmGerar, tmConsultarNFSePorRps, tmConsultarNFSePorChave, tmEnviarEvento,
                                 tmConsultarEvento, tmConsultarDFe, tmConsultarParam, tmObterDANFSE})
        o.Linhas.push_back({.Metodo = metodo,
                            .Op = "",
                            .Corpo = "{msg}",
                            .Acao = "",
                            .Retorno = TTagsRetorno(),
                            .Declaracoes = TDeclaracoesNS()});
    return o;
}

const TLinhaWS *TOperacoesWS::Linha(TMetodo metodo) const
{
    for (const TLinhaWS &linha : Linhas)
        if (linha.Metodo == metodo)
            return &linha;
    return nullptr;
}

TOperacoesWS TOperacoesWS::Somente(std::initializer_list<TMetodo> metodos) const
{
    TOperacoesWS o = *this;
    std::erase_if(o.Linhas, [&](const TLinhaWS &linha) { return std::ranges::count(metodos, linha.Metodo) == 0; });
    return o;
}

TOperacoesWS TOperacoesWS::Sem(std::initializer_list<TMetodo> metodos) const
{
    TOperacoesWS o = *this;
    std::erase_if(o.Linhas, [&](const TLinhaWS &linha) { return std::ranges::count(metodos, linha.Metodo) > 0; });
    return o;
}

TNFSeXWebservice::TNFSeXWebservice(TNFSeX &componente, TMetodo metodo, std::string url, std::string metodoHttp,
                                   std::string mimeType)
    : Metodo(metodo), FPURL(std::move(url)), FPMethod(std::move(metodoHttp)), FPMimeType(std::move(mimeType)),
      FPDFeOwner(componente)
{
}

TNFSeXWebservice::~TNFSeXWebservice() = default;

// ---------------------------------------------------------------- named operations

std::string TNFSeXWebservice::Chamar(TMetodo metodo, const std::string &cabecalho, const std::string &msg)
{
    switch (metodo) {
    case tmRecepcionar:
        return Recepcionar(cabecalho, msg);
    case tmRecepcionarSincrono:
        return RecepcionarSincrono(cabecalho, msg);
    case tmGerar:
        return GerarNFSe(cabecalho, msg);
    case tmTeste:
        return TesteEnvio(cabecalho, msg);
    case tmConsultarSituacao:
        return ConsultarSituacao(cabecalho, msg);
    case tmConsultarLote:
        return ConsultarLote(cabecalho, msg);
    case tmConsultarNFSePorRps:
        return ConsultarNFSePorRps(cabecalho, msg);
    case tmConsultarNFSe:
        return ConsultarNFSe(cabecalho, msg);
    case tmConsultarNFSePorChave:
        return ConsultarNFSePorChave(cabecalho, msg);
    case tmConsultarNFSePorFaixa:
        return ConsultarNFSePorFaixa(cabecalho, msg);
    case tmConsultarNFSeServicoPrestado:
        return ConsultarNFSeServicoPrestado(cabecalho, msg);
    case tmConsultarNFSeServicoTomado:
        return ConsultarNFSeServicoTomado(cabecalho, msg);
    case tmConsultarLinkNFSe:
        return ConsultarLinkNFSe(cabecalho, msg);
    case tmCancelarNFSe:
        return Cancelar(cabecalho, msg);
    case tmSubstituirNFSe:
        return SubstituirNFSe(cabecalho, msg);
    case tmGerarToken:
        return GerarToken(cabecalho, msg);
    case tmEnviarEvento:
        return EnviarEvento(cabecalho, msg);
    case tmConsultarEvento:
        return ConsultarEvento(cabecalho, msg);
    case tmConsultarDFe:
        return ConsultarDFe(cabecalho, msg);
    case tmConsultarParam:
        return ConsultarParam(cabecalho, msg);
    case tmConsultarSeqRps:
        return ConsultarSeqRps(cabecalho, msg);
    case tmObterDANFSE:
        return ObterDANFSE(cabecalho, msg);
    case tmAbrirSessao:
        return AbrirSessao(cabecalho, msg);
    case tmFecharSessao:
        return FecharSessao(cabecalho, msg);
    case tmGerarLote:
    case tmTodos:
        break;
    }
    return Operacao(metodo, cabecalho, msg);
}

std::string TNFSeXWebservice::Recepcionar(const std::string &cabecalho, const std::string &msg)
{
    return Operacao(tmRecepcionar, cabecalho, msg);
}
std::string TNFSeXWebservice::RecepcionarSincrono(const std::string &cabecalho, const std::string &msg)
{
    return Operacao(tmRecepcionarSincrono, cabecalho, msg);
}
std::string TNFSeXWebservice::GerarNFSe(const std::string &cabecalho, const std::string &msg)
{
    return Operacao(tmGerar, cabecalho, msg);
}
std::string TNFSeXWebservice::TesteEnvio(const std::string &cabecalho, const std::string &msg)
{
    return Operacao(tmTeste, cabecalho, msg);
}
std::string TNFSeXWebservice::ConsultarSituacao(const std::string &cabecalho, const std::string &msg)
{
    return Operacao(tmConsultarSituacao, cabecalho, msg);
}
std::string TNFSeXWebservice::ConsultarLote(const std::string &cabecalho, const std::string &msg)
{
    return Operacao(tmConsultarLote, cabecalho, msg);
}
std::string TNFSeXWebservice::ConsultarNFSePorRps(const std::string &cabecalho, const std::string &msg)
{
    return Operacao(tmConsultarNFSePorRps, cabecalho, msg);
}
std::string TNFSeXWebservice::ConsultarNFSe(const std::string &cabecalho, const std::string &msg)
{
    return Operacao(tmConsultarNFSe, cabecalho, msg);
}
std::string TNFSeXWebservice::ConsultarNFSePorChave(const std::string &cabecalho, const std::string &msg)
{
    return Operacao(tmConsultarNFSePorChave, cabecalho, msg);
}
std::string TNFSeXWebservice::ConsultarNFSePorFaixa(const std::string &cabecalho, const std::string &msg)
{
    return Operacao(tmConsultarNFSePorFaixa, cabecalho, msg);
}
std::string TNFSeXWebservice::ConsultarNFSeServicoPrestado(const std::string &cabecalho, const std::string &msg)
{
    return Operacao(tmConsultarNFSeServicoPrestado, cabecalho, msg);
}
std::string TNFSeXWebservice::ConsultarNFSeServicoTomado(const std::string &cabecalho, const std::string &msg)
{
    return Operacao(tmConsultarNFSeServicoTomado, cabecalho, msg);
}
std::string TNFSeXWebservice::ConsultarLinkNFSe(const std::string &cabecalho, const std::string &msg)
{
    return Operacao(tmConsultarLinkNFSe, cabecalho, msg);
}
std::string TNFSeXWebservice::Cancelar(const std::string &cabecalho, const std::string &msg)
{
    return Operacao(tmCancelarNFSe, cabecalho, msg);
}
std::string TNFSeXWebservice::SubstituirNFSe(const std::string &cabecalho, const std::string &msg)
{
    return Operacao(tmSubstituirNFSe, cabecalho, msg);
}
std::string TNFSeXWebservice::GerarToken(const std::string &cabecalho, const std::string &msg)
{
    return Operacao(tmGerarToken, cabecalho, msg);
}
std::string TNFSeXWebservice::EnviarEvento(const std::string &cabecalho, const std::string &msg)
{
    return Operacao(tmEnviarEvento, cabecalho, msg);
}
std::string TNFSeXWebservice::ConsultarEvento(const std::string &cabecalho, const std::string &msg)
{
    return Operacao(tmConsultarEvento, cabecalho, msg);
}
std::string TNFSeXWebservice::ConsultarDFe(const std::string &cabecalho, const std::string &msg)
{
    return Operacao(tmConsultarDFe, cabecalho, msg);
}
std::string TNFSeXWebservice::ConsultarParam(const std::string &cabecalho, const std::string &msg)
{
    return Operacao(tmConsultarParam, cabecalho, msg);
}
std::string TNFSeXWebservice::ConsultarSeqRps(const std::string &cabecalho, const std::string &msg)
{
    return Operacao(tmConsultarSeqRps, cabecalho, msg);
}
std::string TNFSeXWebservice::ObterDANFSE(const std::string &cabecalho, const std::string &msg)
{
    return Operacao(tmObterDANFSE, cabecalho, msg);
}
std::string TNFSeXWebservice::AbrirSessao(const std::string &cabecalho, const std::string &msg)
{
    return Operacao(tmAbrirSessao, cabecalho, msg);
}
std::string TNFSeXWebservice::FecharSessao(const std::string &cabecalho, const std::string &msg)
{
    return Operacao(tmFecharSessao, cabecalho, msg);
}

std::string TNFSeXWebservice::Operacao(TMetodo metodo, const std::string &cabecalho, const std::string &msg)
{
    const TOperacoesWS tabela = Operacoes();
    const TLinhaWS *linha = tabela.Linha(metodo);
    if (!linha)
        throw EDFeException(Formatar(ServicoNaoImplementado, {InfoMetodo(metodo).Descricao}));
    TLinhaWS completa = *linha;
    if (!completa.Corpo)
        completa.Corpo = tabela.Corpo;
    if (!completa.Acao)
        completa.Acao = tabela.Acao;
    if (!completa.Retorno)
        completa.Retorno = tabela.Retorno;
    if (!completa.Declaracoes)
        completa.Declaracoes = tabela.Declaracoes;

    // A key is missed only by an operation that uses it.
    const auto completar = [&](std::string &texto) {
        if (texto.find("{acao}") != std::string::npos)
            texto = Trocar(texto, "{acao}", Provedor().SoapActionDaCidade(tabela.SoapAction));
        if (texto.find("{ns}") != std::string::npos)
            texto = Trocar(texto, "{ns}", Provedor().NameSpaceDaCidade(tabela.NameSpace));
    };
    completar(*completa.Corpo);
    completar(*completa.Acao);
    std::ranges::for_each(*completa.Declaracoes, completar);
    return Enviar(completa, cabecalho, msg);
}

TOperacoesWS TNFSeXWebservice::Operacoes() const { return {}; }

std::string TNFSeXWebservice::Enviar(const TLinhaWS &linha, const std::string &cabecalho, const std::string &msg)
{
    FPMsgOrig = msg;
    const std::string dados = AjustarDados(linha.Metodo, msg);
    const TEmitenteConfNFSe &emitente = FPDFeOwner.Configuracoes.Geral.Emitente;

    const std::array<TValorDeModelo, 4> nomes{
        {{"op", linha.Op}, {"OP", Maiusculas(linha.Op)}, {"op2", linha.Op2}, {"resposta", linha.Resposta}}};
    const std::string &modelo = *linha.Corpo;
    std::vector<TValorDeModelo> valores(nomes.begin(), nomes.end());
    const auto incluir = [&](std::string_view nome, auto &&valor) {
        if (modelo.find("{" + std::string(nome) + "}") != std::string::npos)
            valores.push_back({nome, valor()});
    };
    incluir("msg", [&] { return dados; });
    incluir("msg:texto", [&] { return EmbutirComoTexto(dados); });
    incluir("msg:cdata", [&] { return EnvolverEmCDATA(dados); });
    incluir("cab", [&] { return cabecalho; });
    incluir("cab:texto", [&] { return EmbutirComoTexto(cabecalho); });
    incluir("cab:cdata", [&] { return EnvolverEmCDATA(cabecalho); });
    incluir("usuario", [&] { return ValorXml(emitente.WSUser); });
    incluir("senha", [&] { return ValorXml(emitente.WSSenha); });
    incluir("frase", [&] { return ValorXml(emitente.WSFraseSecr); });
    incluir("chave", [&] { return ValorXml(emitente.WSChaveAcesso); });
    incluir("autorizacao", [&] { return ValorXml(emitente.WSChaveAutoriz); });

    TTagsRetorno retorno;
    for (const std::string &tag : *linha.Retorno)
        retorno.push_back(PreencherModelo(tag, nomes));
    TDeclaracoesNS declaracoes;
    for (const std::string &declaracao : *linha.Declaracoes)
        declaracoes.push_back(PreencherModelo(declaracao, nomes));

    return Executar(PreencherModelo(*linha.Acao, nomes), PreencherModelo(modelo, valores), CabecalhoSoap(cabecalho),
                    retorno, declaracoes);
}

std::string TNFSeXWebservice::AjustarDados(TMetodo, const std::string &msg) const { return msg; }

std::string TNFSeXWebservice::CabecalhoSoap(const std::string &) const { return {}; }

// ---------------------------------------------------------------- one call

std::string TNFSeXWebservice::Executar(const std::string &soapAction, const std::string &mensagem,
                                       const TTagsRetorno &retorno, const TDeclaracoesNS &declaracoes)
{
    return Executar(soapAction, mensagem, {}, retorno, declaracoes);
}

std::string TNFSeXWebservice::Executar(const std::string &soapAction, const std::string &mensagem,
                                       const std::string &cabecalhoSoap, const TTagsRetorno &retorno,
                                       const TDeclaracoesNS &declaracoes)
{
    FPEnvio = DefinirMsgEnvio(mensagem, soapAction, cabecalhoSoap, declaracoes);
    SalvarEnvio();
    VerificarCertificado();
    FPRetorno = Transmitir(soapAction);
    if (FPRetorno.empty())
        GerarException(RespStatusCode >= 300 ? "Erro HTTP: " + std::to_string(RespStatusCode)
                                             : std::string(X201.Descricao));
    SalvarRetornoWebService();
    LevantarExcecaoHttp(FPRetorno, RespStatusCode);

    HtmlRetorno = RestaurarEscapes(ConteudoDoElemento(FPRetorno, "codigo_html", true));

    const std::string tratada = TextoEhPDF(FPRetorno) ? FPRetorno : TratarXmlRetornado(FPRetorno);
    const std::string resultado = ExtrairRetorno(tratada, retorno);
    SalvarRetornoDadosMsg(resultado);
    return resultado;
}

std::string TNFSeXWebservice::ExtrairRetorno(const std::string &resposta, const TTagsRetorno &retorno) const
{
    if (resposta.empty() || TextoEhPDF(resposta) || TextoEhJson(resposta) || !TemMarcacaoXml(resposta))
        return resposta;

    TXmlDocument documento;
    std::string texto = resposta;
    try {
        documento.LoadFromXml(texto);
    } catch (const EXmlException &) {
        texto = EscaparEComercial(resposta);
        try {
            documento.LoadFromXml(texto);
        } catch (const EXmlException &) {
            if (retorno.empty())
                return texto;
            throw;
        }
    }

    const TXmlNode raiz = documento.Root();
    if (TemEnvelopeSoap()) {
        const TXmlNode falha = NoOuFilho(raiz, "Fault");
        if (falha)
            GerarException(TextoDaFalha(Provedor(), falha));
        if (Minusculas(raiz.LocalName()) == "html")
            GerarException(TextoDoErroHttp(0, RespStatusCode));
    }
    if (retorno.empty())
        return texto;

    TXmlNode no = raiz;
    bool chegou = true;
    if (raiz.LocalName() != "a") {
        // The tag that names the root stands for it, and those before it for what was around the document.
        // Not so when the first tag is its child: some services use one name for both.
        const auto daRaiz =
            Filho(raiz, retorno[0]) ? retorno.end() : std::find(retorno.begin(), retorno.end(), raiz.LocalName());
        for (auto tag = daRaiz == retorno.end() ? retorno.begin() : daRaiz + 1; chegou && tag != retorno.end(); ++tag)
            if (const TXmlNode filho = tag->empty() ? TXmlNode() : Filho(no, *tag))
                no = filho;
            else
                chegou = false;
    }
    if (!UseOuterXml)
        return no.Content();
    // The document may still be a text: in CDATA, or escaped once more than usual, and below an element of another
    // name.
    TXmlNode fundo = no;
    while (!chegou && fundo.NodeList().Count() == 1)
        fundo = fundo.NodeList()[0];
    if (fundo.NodeList().Count() == 0) {
        const std::string dentro = Aparar(fundo.Content());
        if (dentro.starts_with('<') && (XmlBemFormado(dentro) || XmlBemFormado(EscaparEComercial(dentro))))
            return TNFSeXWebservice::ExtrairRetorno(dentro, retorno);
    }
    return no.OuterXml();
}

std::string TNFSeXWebservice::TratarXmlRetornado(const std::string &resposta) const
{
    std::string texto = ExtrairCorpo(resposta);
    for (const TReparo reparo : Operacoes().Reparos)
        texto = reparo(texto);
    return texto;
}

std::string TNFSeXWebservice::ExtrairCorpo(const std::string &resposta) const { return resposta; }

void TNFSeXWebservice::DefinirCabecalhosHttp(THeaderReq &cabecalhos) const
{
    if (Provedor().ConfigGeral.UseAuthorizationHeader)
        cabecalhos.AddHeader("Authorization", FPDFeOwner.Configuracoes.Geral.Emitente.WSChaveAutoriz);
}

std::optional<std::string> TNFSeXWebservice::CabecalhoSoapAction(const std::string &) const { return {}; }

void TNFSeXWebservice::VerificarCertificado() const
{
    if (Provedor().ConfigGeral.UseCertificateHTTP && FPDFeOwner.SSL.TemCertificado())
        FPDFeOwner.SSL.VerificarValidade();
}

std::string TNFSeXWebservice::Transmitir(const std::string &soapAction)
{
    if (FPDFeOwner.AoTransmitir) {
        RespStatusCode = 200;
        return FPDFeOwner.AoTransmitir(soapAction, FPEnvio);
    }

    TDFeSSLHttpClass http(FPDFeOwner.SSL);
    http.URL = FPURL;
    http.Method = FPMethod;
    http.MimeType = FPMimeType;
    http.UseCertificate = Provedor().ConfigGeral.UseCertificateHTTP && FPDFeOwner.SSL.TemCertificado();
    if (const auto acao = CabecalhoSoapAction(soapAction))
        http.HeaderReq.AddHeader("SOAPAction", *acao);
    DefinirCabecalhosHttp(http.HeaderReq);
    for (const auto &[nome, valor] : http.HeaderReq.Linhas)
        if (IgualSemCaixa(nome, "Authorization"))
            Provedor().Segredo(valor.substr(valor.find(' ') + 1)); // without "Basic" or "Bearer"
    if (FPMethod == "POST")
        http.DataReq = CorpoEmBytes();
    const auto copiar = [](const TCabecalhosHttp &linhas) {
        std::string texto;
        for (const auto &[nome, valor] : linhas)
            texto += nome + ": " + valor + "\r\n";
        return texto;
    };
    ReqHeaders = copiar(http.HeaderReq.Linhas);

    try {
        http.Execute();
    } catch (const EDFeException &e) {
        InternalErrorCode = http.InternalErrorCode;
        const std::string texto = TextoDoErroHttp(InternalErrorCode, http.HTTPResultCode) + "\r\n" + e.what();
        if (dynamic_cast<const EDFeExceptionTimeOut *>(&e))
            throw EDFeExceptionTimeOut(texto);
        GerarException(texto);
    }
    RespHeaders = copiar(http.HeaderResp);
    RespStatusCode = http.HTTPResultCode;
    RespTime = http.RespTime;
    return TextoEhPDF(http.DataResp) ? http.DataResp : DeBytes(http.DataResp, CharsetDe(http.HeaderResp));
}

std::string TNFSeXWebservice::CorpoEmBytes() const { return ParaBytes(FPEnvio); }

void TNFSeXWebservice::LevantarExcecaoHttp(const std::string &resposta, int status) const
{
    if (!DeclaraUtf8(resposta) || status == 200 || status == 201 || status == 202)
        return;
    const std::string corpo = ConteudoDoElemento(resposta, "Fault", true, true);
    if (corpo.empty())
        return;
    TXmlDocument documento;
    try {
        documento.LoadFromXml(corpo);
    } catch (const EXmlException &) {
        return;
    }
    GerarException(TextoDaFalha(Provedor(), documento.Root()));
}

std::string TNFSeXWebservice::TextoDoErroHttp(int erroInterno, int status) const
{
    return "Erro Interno: " + std::to_string(erroInterno) + "\r\nErro HTTP: " + std::to_string(status) +
           "\r\nURL: " + FPURL.substr(0, FPURL.find('?'));
}

void TNFSeXWebservice::FazerLog(const std::string &mensagem) const { FPDFeOwner.FazerLog(mensagem); }

void TNFSeXWebservice::GerarException(const std::string &mensagem) const
{
    FazerLog("ERRO: " + mensagem);
    throw EDFeException(mensagem);
}

// ---------------------------------------------------------------- saved files

std::string TNFSeXWebservice::PrefixoDoArquivo() const
{
    return Prefixo.empty() ? DataParaTexto(TDataHora::Agora(), "yyyymmddhhnnss") : NomeDeArquivoSeguro(Prefixo);
}

std::string TNFSeXWebservice::NomeDoArquivo() const
{
    return PrefixoDoArquivo() + "-" + std::string(InfoMetodo(Metodo).ArquivoEnvio) + ".xml";
}

void TNFSeXWebservice::Salvar(const std::string &parte, const std::string &texto, TFormatoArq formato) const
{
    const std::string &pasta = FPDFeOwner.Configuracoes.Arquivos.PathGer;
    if (pasta.empty() || texto.empty())
        return;
    try {
        GravarArquivo(JuntarCaminho(pasta, PrefixoDoArquivo() + "-" + parte + ExtensaoDoFormato(formato)),
                      Provedor().SemSegredos(texto));
    } catch (const std::exception &e) {
        // A full disk must not stop an invoice: the file is only a trace.
        FazerLog(e.what());
    }
}

std::string TNFSeXWebservice::RetornoVisivel(const std::string &resposta) const
{
    const bool login = Metodo == tmGerarToken || Metodo == tmAbrirSessao;
    return login && RespStatusCode < 300 && !resposta.empty() ? "***" : resposta;
}

void TNFSeXWebservice::SalvarEnvio() const
{
    const TConfigGeral &geral = Provedor().ConfigGeral;
    const std::string parte(InfoMetodo(Metodo).ArquivoEnvio);
    if (FPDFeOwner.Configuracoes.Geral.Salvar)
        Salvar(parte, FPMsgOrig, geral.FormatoArqEnvio);
    if (FPDFeOwner.Configuracoes.WebServices.Salvar)
        Salvar(parte + "-soap", FPEnvio, geral.FormatoArqEnvioSoap);
}

void TNFSeXWebservice::SalvarRetornoWebService() const
{
    if (FPDFeOwner.Configuracoes.WebServices.Salvar)
        Salvar(std::string(InfoMetodo(Metodo).ArquivoRetorno) + "-soap", RetornoVisivel(FPRetorno),
               Provedor().ConfigGeral.FormatoArqRetornoSoap);
}

void TNFSeXWebservice::SalvarRetornoDadosMsg(const std::string &resultado) const
{
    if (FPDFeOwner.Configuracoes.Geral.Salvar)
        Salvar(std::string(InfoMetodo(Metodo).ArquivoRetorno), RetornoVisivel(resultado),
               Provedor().ConfigGeral.FormatoArqRetorno);
}

// ---------------------------------------------------------------- helpers of the clients

std::string TNFSeXWebservice::BaseURL() const
{
    const std::size_t host = FPURL.find("//");
    if (host == std::string::npos)
        return FPURL;
    return FPURL.substr(0, FPURL.find('/', host + 2));
}

std::string TNFSeXWebservice::ConverterParaXml(const std::string &texto, bool escaparEComercial, bool utf8) const
{
    const std::string resultado = ConverterEntidadesXml(texto, true, utf8);
    return escaparEComercial ? EscaparEComercial(resultado) : resultado;
}

TNFSeXProvider &TNFSeXWebservice::Provedor() const { return FPDFeOwner.ProvedorSelecionado(); }
