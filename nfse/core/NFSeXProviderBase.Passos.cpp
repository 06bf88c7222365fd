// The steps of an operation as the base has them, and those that the layouts share.

#include "nfse/core/NFSeXProviderBase.h"
#include "dfe/DFeArquivos.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXSchemas.h"

// ---------------------------------------------------------------- hooks

std::string TNFSeXProvider::ValorIdAssinatura(const std::string &xml, const std::string &elemento,
                                              const std::string &idAttr) const
{
    if (ConfigAssinar.IdSignatureValue.empty())
        return {};
    return " Id=\"" + ConfigAssinar.IdSignatureValue + ObterIdElemento(xml, elemento, idAttr) + "\"";
}

std::string TNFSeXProvider::AjustarRpsParaLote(const std::string &rps)
{
    const std::string conteudo = rps.substr(std::min(rps.size(), rps.find('>') + 1));
    if (rps.find("<Rps>") != std::string::npos || ConfigMsgDados.PrefixoTS.empty())
        return "<Rps>" + conteudo;
    return "<" + ConfigMsgDados.PrefixoTS + ":Rps>" + conteudo;
}

std::string TNFSeXProvider::AtributoId(const std::string &valor) const
{
    const std::string &nome = ConfigGeral.Identificador;
    return nome.empty() ? "" : " " + nome + "=\"" + ConverterEntidadesXml(valor, false) + "\"";
}

std::string TNFSeXProvider::AtributoIdLote(const std::string &numero) const
{
    return AtributoId(ConfigGeral.PrefixoIdLote + numero);
}

std::string TNFSeXProvider::AtributoIdCancelamento(const std::string &a, const std::string &b,
                                                   const std::string &c) const
{
    return AtributoId(ConfigGeral.PrefixoIdCancelamento + a + b + c);
}

std::string TNFSeXProvider::MontarCorpoEnvio(const std::string &xml, TMetodo) { return xml; }

std::string TNFSeXProvider::FormaDeEnvio(const std::string &rps) { return rps; }

void TNFSeXProvider::AjustarParams(TMetodo, TNFSeWebserviceResponse &, TNFSeParamsResponse &) {}

std::string TNFSeXProvider::LimparRps(const std::string &texto, const std::string &novaQuebra) const
{
    if (SemEspacosAoRedor(texto).empty() ||
        (texto.find('\r') == std::string::npos && texto.find('\n') == std::string::npos))
        return texto;
    return Trocar(Trocar(Trocar(texto, "\r\n", "\n"), "\r", "\n"), "\n", novaQuebra);
}

// ---------------------------------------------------------------- signing and schema

bool TNFSeXProvider::DeveAssinar(bool doProvedor) const
{
    switch (ConfigAssinar.Assinaturas) {
    case taAssinar:
        return true;
    case taNaoAssinar:
        return false;
    case taConfigProvedor:
        break;
    }
    return doProvedor;
}

bool TNFSeXProvider::AssinaRps(TmodoEnvio modo) const
{
    return DeveAssinar(modo == meUnitario ? ConfigAssinar.RpsGerarNFSe : ConfigAssinar.Rps);
}

std::string TNFSeXProvider::AssinarTexto(const std::string &xml, const TDocElement &D)
{
    // Without URI no element has an attribute of that name, and the reference covers the whole document.
    const std::string idAttr = ConfigAssinar.IncluirURI ? ConfigGeral.Identificador : "ID";
    return FAOwner.SSL.Assinar(xml, D.DocElemento, D.InfElemento, {}, {}, {}, idAttr,
                               ValorIdAssinatura(xml, D.DocElemento, idAttr));
}

void TNFSeXProvider::AssinarMensagem(TNFSeWebserviceResponse &Response, bool assinar, const TDocElement &D)
{
    if (!DeveAssinar(assinar) || Response.ArquivoEnvio.empty() || Method == "GET")
        return;
    try {
        Response.ArquivoEnvio = AssinarTexto(Response.ArquivoEnvio, D);
    } catch (const std::exception &e) {
        Response.Erros.New(X801, e.what());
    }
}

void TNFSeXProvider::ValidarSchema(TNFSeWebserviceResponse &Response, TMetodo metodo)
{
    if (!ConfigSchemas.Validar || Response.ArquivoEnvio.empty() || Method == "GET")
        return;
    const std::string &nome = ConfigSchemas.Nome(metodo);
    if (nome == "***") {
        Response.Erros.New(X001);
        return;
    }

    const TConfiguracoesNFSe &c = FAOwner.Configuracoes;
    const std::string arquivo =
        JuntarCaminho(c.Geral.MontarPathSchema ? GetSchemaPath() : c.Arquivos.PathSchemas, nome);
    std::string mensagem;
    TSituacaoSchema situacao = ssAusente;
    bool valido = FAOwner.SSL.Validar(Response.ArquivoEnvio, arquivo, mensagem, &situacao);
    if (situacao == ssAusente) {
        const std::string pasta = c.Geral.APIPropria() ? std::string(SecaoPadraoNacional) : c.Geral.xProvedor();
        std::string semSchema;
        valido =
            FAOwner.SSL.Validar(Response.ArquivoEnvio, pasta + "/" + VersaoNFSeToStr(ConfigGeral.Versao) + "/" + nome,
                                semSchema, &situacao, SchemaDoPrograma);
        if (situacao == ssUsado)
            mensagem = semSchema;
    }
    if (situacao == ssUsado) {
        if (!valido)
            Response.Erros.New(X800, mensagem);
        return;
    }
    // The service validates too: a schema that the user has not placed does not keep him from sending.
    Response.Alertas.New("", mensagem);
}

// ---------------------------------------------------------------- emission and substitution

bool TNFSeXProvider::ConferirQuantidade(TNFSeEmiteResponse &Response, std::string_view documento)
{
    const int quantidade = FAOwner.NotasFiscais.Count();
    if (quantidade == 0)
        Response.Erros.New(X002);
    if (quantidade > Response.MaxRps)
        Response.Erros.New(
            CodigoLimiteExcedido,
            Formatar("Conjunto de %s transmitidos (máximo de %s %s) excedido. Quantidade atual: %s",
                     {documento, std::to_string(Response.MaxRps), documento, std::to_string(quantidade)}));
    return Response.Erros.Count() == 0;
}

bool TNFSeXProvider::ConferirItens(TNFSeWebserviceResponse &Response)
{
    for (const TNotaFiscal &nota : FAOwner.NotasFiscais)
        if (nota.NFSe.Servico.ItemServico.Count() == 0) {
            const std::string &rps = nota.NFSe.IdentificacaoRps.Numero;
            Response.Erros.New(X800, "o RPS " + rps + " não tem itens de serviço, que este provedor exige.").NumeroRps =
                rps;
            return false;
        }
    return true;
}

bool TNFSeXProvider::ConferirItensPorUnidade(TNFSeWebserviceResponse &Response)
{
    for (const TNotaFiscal &nota : FAOwner.NotasFiscais)
        for (const TItemServicoCollectionItem &item : nota.NFSe.Servico.ItemServico)
            if (item.ValorTotal != 0 && item.Quantidade * item.ValorUnitario == 0) {
                const std::string &rps = nota.NFSe.IdentificacaoRps.Numero;
                Response.Erros.New(X800, "um item do RPS " + rps + " não tem quantidade ou valor unitário.").NumeroRps =
                    rps;
                return false;
            }
    return ConferirItens(Response);
}

std::string TNFSeXProvider::PrepararRps(TNotaFiscal &nota, bool assinar)
{
    GerarXml(nota.NFSe, nota.XmlRps, nota.Alertas); // the list is complete while a message is prepared
    nota.XmlRps = FormaDeEnvio(LimparRps(GarantirXmlUTF8(nota.XmlRps)));
    if (assinar)
        nota.XmlRps = AssinarTexto(nota.XmlRps, ConfigMsgDados.XmlRps);
    SalvarXmlRps(nota);
    return nota.XmlRps.starts_with('<') ? ApagarDeclaracaoXml(nota.XmlRps) : nota.XmlRps;
}

std::string TNFSeXProvider::MontarListaRps(bool assinar)
{
    std::string lista;
    for (TNotaFiscal &nota : FAOwner.NotasFiscais)
        lista += AjustarRpsParaLote(PrepararRps(nota, assinar));
    return LimparRps(lista);
}

void TNFSeXProvider::PreencherNameSpaces(const TDocElement &D, const std::string &nsComparacao,
                                         TNFSeParamsResponse &Params)
{
    const TConfigMsgDados &m = ConfigMsgDados;
    if (!D.xmlns.empty()) {
        if (m.Prefixo.empty()) {
            Params.NameSpace = " xmlns=\"" + D.xmlns + "\"";
        } else {
            Params.NameSpace = " xmlns:" + m.Prefixo + "=\"" + D.xmlns + "\"";
            Params.Prefixo = m.Prefixo + ":";
        }
    }
    const std::string &nsRps = m.XmlRps.xmlns;
    if (!nsRps.empty() && nsRps != nsComparacao && !(m.Prefixo.empty() && m.PrefixoTS.empty())) {
        if (m.PrefixoTS.empty()) {
            Params.NameSpace += " xmlns=\"" + nsRps + "\"";
        } else {
            Params.NameSpace += " xmlns:" + m.PrefixoTS + "=\"" + nsRps + "\"";
            Params.Prefixo2 = m.PrefixoTS + ":";
        }
    } else if (!m.PrefixoTS.empty()) {
        Params.Prefixo2 = m.PrefixoTS + ":";
    }
    if (!m.OutrosNameSpaces.empty())
        Params.NameSpace += " " + Aparar(m.OutrosNameSpaces);
}

void TNFSeXProvider::CompletarParamsDoLote(const TNFSeEmiteResponse &Response, TNFSeParamsResponse &Params) const
{
    if (Params.NameSpace2.empty() && ConfigMsgDados.GerarNSLoteRps)
        Params.NameSpace2 = Params.NameSpace;
    if (Params.Versao.empty() && !ConfigWebServices.AtribVerLote.empty())
        Params.Versao = " " + ConfigWebServices.AtribVerLote + "=\"" + ConfigWebServices.VersaoDados + "\"";
    if (Params.IdAttr.empty())
        Params.IdAttr = AtributoIdLote(Response.NumeroLote);
}

void TNFSeXProvider::PrepararEmitir(TNFSeEmiteResponse &Response)
{
    if (Response.NumeroLote.empty())
        Response.Erros.New(X111);
    ConferirQuantidade(Response);
    const int quantidade = FAOwner.NotasFiscais.Count();
    if (quantidade < Response.MinRps && Response.ModoEnvio != meUnitario)
        Response.Erros.New(CodigoMinimoNaoAtingido,
                           Formatar("Conjunto de RPS transmitidos (mínimo de %s RPS). Quantidade atual: %s",
                                    {std::to_string(Response.MinRps), std::to_string(quantidade)}));
    if (Response.Erros.Count() > 0)
        return;

    for (TNotaFiscal &nota : FAOwner.NotasFiscais)
        nota.NFSe.NumeroLote = Response.NumeroLote; // also of one that was refused in an earlier batch

    const TConfigMsgDados &m = ConfigMsgDados;
    TMetodo metodo = tmRecepcionar;
    const TDocElement *D = &m.LoteRps;
    if (Response.ModoEnvio == meLoteSincrono) {
        metodo = tmRecepcionarSincrono;
        D = &m.LoteRpsSincrono;
    } else if (Response.ModoEnvio == meUnitario) {
        metodo = tmGerar;
        D = &m.GerarNFSe;
    } else if (Response.ModoEnvio == meTeste) {
        metodo = tmTeste;
    }

    TNFSeParamsResponse Params;
    Params.TagEnvio = D->DocElemento;
    PreencherNameSpaces(*D, m.LoteRps.xmlns, Params);
    AjustarParams(metodo, Response, Params);
    Params.Xml = MontarListaRps(AssinaRps(Response.ModoEnvio));
    CompletarParamsDoLote(Response, Params);
    GerarMsgDadosEmitir(Response, Params);
}

void TNFSeXProvider::PrepararSubstituicao(TNFSeSubstituiNFSeResponse &Response)
{
    if (Response.PedCanc.empty()) {
        Response.Erros.New(X107);
        return;
    }
    const int quantidade = FAOwner.NotasFiscais.Count();
    if (quantidade == 0) {
        Response.Erros.New(X002);
        return;
    }
    if (quantidade > 1) {
        Response.Erros.New(CodigoLimiteExcedido,
                           "Conjunto de RPS transmitidos (máximo de 1 RPS) excedido. Quantidade atual: " +
                               std::to_string(quantidade));
        return;
    }

    TNotaFiscal &nota = FAOwner.NotasFiscais.Items(0);
    const TDocElement &D = ConfigMsgDados.SubstituirNFSe;
    TNFSeParamsResponse Params;
    Params.TagEnvio = D.DocElemento;
    PreencherNameSpaces(D, D.xmlns, Params);
    AjustarParams(tmSubstituirNFSe, Response, Params);
    Params.Xml = AjustarRpsParaLote(PrepararRps(nota, DeveAssinar(ConfigAssinar.RpsSubstituirNFSe)));
    if (Params.IdAttr.empty())
        Params.IdAttr = AtributoId("Sub_" + SoNumeros(nota.NFSe.IdentificacaoRps.Numero));
    GerarMsgDadosSubstituiNFSe(Response, Params);
}

void TNFSeXProvider::AssinarEmitir(TNFSeEmiteResponse &Response)
{
    const TNFSeXServicosDispobilizados &servicos = ConfigGeral.ServicosDisponibilizados;
    switch (Response.ModoEnvio) {
    case meTeste:
        if (servicos.TestarEnvio)
            AssinarMensagem(Response, ConfigAssinar.LoteRps, ConfigMsgDados.LoteRps);
        break;
    case meLoteSincrono:
        if (servicos.EnviarLoteSincrono)
            AssinarMensagem(Response, ConfigAssinar.LoteRps, ConfigMsgDados.LoteRpsSincrono);
        break;
    case meLoteAssincrono:
        if (servicos.EnviarLoteAssincrono)
            AssinarMensagem(Response, ConfigAssinar.LoteRps, ConfigMsgDados.LoteRps);
        break;
    case meUnitario:
        if (servicos.EnviarUnitario)
            AssinarMensagem(Response, ConfigAssinar.LoteGerarNFSe, ConfigMsgDados.GerarNFSe);
        break;
    case meAutomatico:
        break;
    }
}

bool TNFSeXProvider::Conferir(TNFSeWebserviceResponse &Response,
                              std::initializer_list<std::pair<bool, const TErroDoMotor &>> faltas)
{
    for (const auto &[falta, erro] : faltas)
        if (falta) {
            Response.Erros.New(erro);
            return false;
        }
    return true;
}

// ---------------------------------------------------------------- steps that a layout or provider brings

// A builder with a name of its own is missed as such by a provider that brings only the preparation.
#define PASSOS(operacao, resposta, nome, flag, nomeMontar)                                                             \
    void TNFSeXProvider::Preparar##operacao(resposta &) { NaoImplementado(nome); }                                     \
    void TNFSeXProvider::GerarMsgDados##operacao(resposta &, TNFSeParamsResponse &)                                    \
    {                                                                                                                  \
        if (*nomeMontar)                                                                                               \
            NaoImplementado(nomeMontar);                                                                               \
    }                                                                                                                  \
    void TNFSeXProvider::Assinar##operacao(resposta &Response)                                                         \
    {                                                                                                                  \
        AssinarMensagem(Response, ConfigAssinar.flag, ConfigMsgDados.flag);                                            \
    }                                                                                                                  \
    void TNFSeXProvider::TratarRetorno##operacao(resposta &) {}

PASSOS(ConsultaSituacao, TNFSeConsultaSituacaoResponse, "Consulta Situação", ConsultarSituacao, "")
PASSOS(ConsultaLoteRps, TNFSeConsultaLoteRpsResponse, "Consulta Lote RPS", ConsultarLote, "")
PASSOS(ConsultaNFSeporRps, TNFSeConsultaNFSeporRpsResponse, "ConsultaNFSe Por RPS", ConsultarNFSeRps, "")
PASSOS(ConsultaNFSeporNumero, TNFSeConsultaNFSeResponse, "Preparar Consulta NFSe por Numero", ConsultarNFSe, "")
PASSOS(ConsultaNFSeporFaixa, TNFSeConsultaNFSeResponse, "Preparar Consulta NFSe por Faixa", ConsultarNFSePorFaixa, "")
PASSOS(ConsultaNFSeServicoPrestado, TNFSeConsultaNFSeResponse, "Preparar Consulta NFSe Servico Prestado",
       ConsultarNFSeServicoPrestado, "")
PASSOS(ConsultaNFSeServicoTomado, TNFSeConsultaNFSeResponse, "Preparar Consulta NFSe Servico Tomado",
       ConsultarNFSeServicoTomado, "")
PASSOS(ConsultaNFSeporChave, TNFSeConsultaNFSeResponse, "Prepara Consulta NFSe por Chave", ConsultarNFSePorChave, "")
PASSOS(ConsultaLinkNFSe, TNFSeConsultaLinkNFSeResponse, "Preparar Consulta Link NFSe", ConsultarLinkNFSe, "")
PASSOS(CancelaNFSe, TNFSeCancelaNFSeResponse, "Preparar Cancela NFSe", CancelarNFSe, "")
PASSOS(GerarToken, TNFSeGerarTokenResponse, "Preparar Gerar Token", GerarToken, "Gerar Msg Dados Gerar Token")
PASSOS(EnviarEvento, TNFSeEnviarEventoResponse, "Preparar Enviar Evento", EnviarEvento, "Gerar MSG Dados Enviar Evento")
PASSOS(ConsultarEvento, TNFSeConsultarEventoResponse, "Preparar Consultar Evento", ConsultarEvento,
       "Gerar MSG Dados Consultar Evento")
PASSOS(ConsultarDFe, TNFSeConsultarDFeResponse, "Preparar Consultar DFe", ConsultarDFe, "Gerar MSG Dados Consultar DFe")
PASSOS(ConsultarParam, TNFSeConsultarParamResponse, "Preparar Consultar Param", ConsultarParam,
       "Gerar MSG Dados Consultar Param")
PASSOS(ConsultarSeqRps, TNFSeConsultarSeqRpsResponse, "Preparar Consultar Seq RPS", ConsultarSeqRps,
       "Gerar MSG Dados Consultar Seq RPS")

#undef PASSOS

void TNFSeXProvider::GerarMsgDadosEmitir(TNFSeEmiteResponse &, TNFSeParamsResponse &) {}
void TNFSeXProvider::TratarRetornoEmitir(TNFSeEmiteResponse &) {}

void TNFSeXProvider::PrepararConsultaNFSe(TNFSeConsultaNFSeResponse &Response) { Response.Erros.New(X001); }
void TNFSeXProvider::GerarMsgDadosConsultaNFSe(TNFSeConsultaNFSeResponse &, TNFSeParamsResponse &) {}
void TNFSeXProvider::AssinarConsultaNFSe(TNFSeConsultaNFSeResponse &Response)
{
    AssinarMensagem(Response, ConfigAssinar.ConsultarNFSe, ConfigMsgDados.ConsultarNFSe);
}
void TNFSeXProvider::TratarRetornoConsultaNFSe(TNFSeConsultaNFSeResponse &) {}

void TNFSeXProvider::PrepararConsultaNFSeporCodigoVerificacao(TNFSeConsultaNFSeResponse &Response)
{
    Response.Erros.New(X001);
}

void TNFSeXProvider::PrepararSubstituiNFSe(TNFSeSubstituiNFSeResponse &) { NaoImplementado("Preparar Substitui NFSe"); }
void TNFSeXProvider::GerarMsgDadosSubstituiNFSe(TNFSeSubstituiNFSeResponse &, TNFSeParamsResponse &)
{
    NaoImplementado("Gerar MSG Dados Substitui NFSe");
}
void TNFSeXProvider::AssinarSubstituiNFSe(TNFSeSubstituiNFSeResponse &Response)
{
    AssinarMensagem(Response, ConfigAssinar.SubstituirNFSe, ConfigMsgDados.SubstituirNFSe);
}
void TNFSeXProvider::TratarRetornoSubstituiNFSe(TNFSeSubstituiNFSeResponse &) {}

void TNFSeXProvider::PrepararObterDANFSE(TNFSeObterDANFSEResponse &) { NaoImplementado("Preparar Obter Danfse"); }
void TNFSeXProvider::GerarMsgDadosObterDANFSE(TNFSeObterDANFSEResponse &, TNFSeParamsResponse &)
{
    NaoImplementado("Gerar MSG Dados Obter Danfse");
}
void TNFSeXProvider::AssinarObterDANFSE(TNFSeObterDANFSEResponse &Response)
{
    AssinarMensagem(Response, ConfigAssinar.ObterDANFSE, ConfigMsgDados.ObterDANFSE);
}

const TEmitenteConfNFSe &TNFSeXProvider::Emitente() const { return FAOwner.Configuracoes.Geral.Emitente; }

std::string TNFSeXProvider::CnpjDoEmitente() const { return SoLetrasENumeros(Emitente().CNPJ, true); }

bool TNFSeXProvider::ConferirLogin(TNFSeWebserviceResponse &Response) const
{
    return Conferir(Response, {{Emitente().WSUser.empty(), X119}, {Emitente().WSSenha.empty(), X120}});
}

std::string TNFSeXProvider::GetCpfCnpj(const std::string &numero, const std::string &prefixo, std::string_view cnpj,
                                       std::string_view cpf) const
{
    const std::string documento = SoLetrasENumeros(numero, true);
    if (documento.empty())
        return {};
    return Elemento(prefixo + std::string(documento.size() == 14 ? cnpj : cpf), documento);
}

std::string TNFSeXProvider::GetInscMunic(const std::string &inscricao, const std::string &prefixo) const
{
    return ElementoOpcional(prefixo + "InscricaoMunicipal", inscricao);
}
