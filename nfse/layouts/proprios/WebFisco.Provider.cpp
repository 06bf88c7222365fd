#include "nfse/layouts/proprios/WebFisco.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"

namespace {

std::string Parametro(std::string_view nome, std::string_view valor)
{
    return Elemento(nome, valor, "xsi:type=\"xsd:string\"");
}

std::string PorNumeroDaNota(std::string_view numero) { return Parametro("ctr", numero) + Parametro("tipo", "1"); }
std::string PorNumeroDoRps(std::string_view numero) { return Parametro("ctr", numero) + Parametro("tipo", "2"); }

} // namespace

namespace webfisco {

TOperacoesWS TCliente::Operacoes() const
{
    const bool producao = FPDFeOwner.Configuracoes.WebServices.Ambiente == taProducao;
    TOperacoesWS o;
    o.Linhas = {{tmGerar, producao ? "wsnfeenvia.php/EnvNfe" : "wsnfe_teste_homologacao.php/EnvNfe"},
                {tmConsultarNFSePorRps, "wsnfeconsultaxml.php/ConsultaNfe"},
                {tmConsultarNFSe, "wsnfeconsultaxml.php/ConsultaNfe"},
                {tmCancelarNFSe, "wsnfecancela.php/CancelaNfe"}};
    o.SoapAction = ObterBaseSoapAction();
    o.Acao = "{acao}{op}";
    o.Declaracoes = DeclaracoesXsiXsd();
    o.Retorno = {"return", "item"};
    return o;
}

void TProvedor::Configuracao()
{
    TNFSeProviderProprio::Configuracao();
    ConfigGeral.Identificador.clear();
    ConfigGeral.ModoEnvio = meUnitario;
    ConfigGeral.UseCertificateHTTP = false;
    ConfigGeral.DetalharServico = true;
    ConfigGeral.Autenticacao.RequerLogin = true;
    ConfigGeral.Particularidades.PermiteMaisDeUmServico = true;
    TNFSeXServicosDispobilizados &s = ConfigGeral.ServicosDisponibilizados;
    s.EnviarUnitario = s.ConsultarNfse = s.ConsultarRps = s.CancelarNfse = true;
    SetXmlNameSpace("");
    ConfigSchemas.Validar = false;
}

void TProvedor101::Configuracao()
{
    TProvedor::Configuracao();
    ConfigGeral.Particularidades.PermiteMaisDeUmServico = false;
    ConfigGeral.Particularidades.AtendeReformaTributaria = true;
}

// ---------------------------------------------------------------- requests

std::string TProvedor::Excesso(const TNFSe &nota) const
{
    if (nota.Servico.ItemServico.Count() > TNFSeW_WebFisco::MaxItens)
        return "O provedor aceita no máximo " + std::to_string(TNFSeW_WebFisco::MaxItens) + " itens por nota.";
    if (nota.CondicaoPagamento.Parcelas.Count() > TNFSeW_WebFisco::MaxParcelas)
        return "O provedor aceita no máximo " + std::to_string(TNFSeW_WebFisco::MaxParcelas) + " parcelas por nota.";
    return {};
}

std::string TProvedor101::Excesso(const TNFSe &nota) const
{
    return nota.Servico.ItemServico.Count() > 1 ? "O provedor aceita um só item por nota." : "";
}

void TProvedor::PrepararEmitir(TNFSeEmiteResponse &Response)
{
    // The description and the code of the service go out in the items alone.
    ConferirItens(Response);
    for (const TNotaFiscal &nota : FAOwner.NotasFiscais)
        if (const std::string excesso = Excesso(nota.NFSe); !excesso.empty())
            Response.Erros.New(X800, excesso);
    TNFSeProviderProprio::PrepararEmitir(Response);
}

void TProvedor::PrepararConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response)
{
    if (Conferir(Response, {{Response.NumeroRps.empty(), X102}}))
        MontarPedido(Response, "ConsultaNfe", PorNumeroDoRps(Response.NumeroRps));
}

void TProvedor::PrepararConsultaNFSeporNumero(TNFSeConsultaNFSeResponse &Response)
{
    const std::string &numero = Response.InfConsultaNFSe.NumeroIniNFSe;
    if (Conferir(Response, {{numero.empty(), X108}}))
        MontarPedido(Response, "ConsultaNfe", PorNumeroDaNota(numero));
}

void TProvedor::PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response)
{
    const TInfCancelamento &pedido = Response.InfCancelamento;
    const bool porRps = pedido.NumeroRps != 0;
    if (!Conferir(Response, {{pedido.NumeroNFSe.empty() && !porRps, X134}, {pedido.MotCancelamento.empty(), X110}}))
        return;
    const std::string nota =
        porRps ? PorNumeroDoRps(std::to_string(pedido.NumeroRps)) : PorNumeroDaNota(pedido.NumeroNFSe);
    MontarPedido(Response, "CancelaNfe", nota + Parametro("obs", pedido.MotCancelamento));
}

void TProvedor::MontarPedido(TNFSeWebserviceResponse &Response, const std::string &raiz, const std::string &parametros)
{
    const TGeralConfNFSe &geral = FAOwner.Configuracoes.Geral;
    const TEmitenteConfNFSe &emitente = geral.Emitente;
    if (Conferir(Response, {{emitente.CNPJ.empty(), X130},
                            {emitente.WSUser.empty(), X119},
                            {emitente.WSSenha.empty(), X120},
                            {geral.CNPJPrefeitura.empty(), X133}}))
        Response.ArquivoEnvio = GrupoXml(
            raiz, Parametro("usuario", Aparar(emitente.WSUser)) + Parametro("pass", Aparar(emitente.WSSenha)) +
                      Parametro("prf", geral.CNPJPrefeitura) + Parametro("usr", Aparar(emitente.CNPJ)) + parametros);
}

// ---------------------------------------------------------------- answers

bool TProvedor::LerSituacao(TXmlNode raiz, TNFSeWebserviceResponse &Response) const
{
    Response.Situacao = TextoDoFilho(raiz, "okk");
    if (Response.Situacao == "OK")
        return true;
    LerRecusa(raiz, Response);
    return false;
}

// The reason stands in "okk"; an answer without it is the reason itself.
void TProvedor::LerRecusa(TXmlNode raiz, TNFSeWebserviceResponse &Response) const
{
    for (const TXmlNode no : FilhosOuProprio(raiz, "okk")) {
        const std::string texto = TextoDaMensagem(TextoDoFilho(no, "Descricao").empty() ? no : Filho(no, "Descricao"));
        if (!texto.empty())
            Response.Erros.New(TextoDoFilho(no, "Codigo"), texto);
    }
}

// The service only says "OK": the number comes with a query.
void TProvedor::TratarRetornoEmitir(TNFSeEmiteResponse &Response)
{
    LerRetornoXml(Response, [&](TXmlNode raiz) {
        if (LerSituacao(raiz, Response))
            DarPorConfirmado(Response);
    });
}

void TProvedor::TratarRetornoConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) { LerConsulta(Response); }

void TProvedor::TratarRetornoConsultaNFSeporNumero(TNFSeConsultaNFSeResponse &Response) { LerConsulta(Response); }

void TProvedor::LerConsulta(TNFSeWebserviceResponse &Response)
{
    LerRetornoXml(Response, [&](TXmlNode raiz) {
        LerSituacao(raiz, Response);
        const std::string numero = TextoDoFilho(raiz, "nfenumero");
        if (!NumeroInformado(numero))
            return;
        Response.Data = DataDaNota(raiz);
        if (IgualSemCaixa(TextoDoFilho(raiz, "nfestatus"), "SIM"))
            Response.DescSituacao = "NFSe Cancelada";
        GuardarNfseRetornada(Response, {raiz.OuterXml(), numero, TextoDoFilho(raiz, "nfenumerorps")});
    });
}

// A cancellation is confirmed with the address of the cancelled invoice.
void TProvedor::TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response)
{
    LerRetornoXml(Response, [&](TXmlNode raiz) {
        TRetCancelamento &retorno = Response.RetCancelamento;
        retorno.MsgCanc = TextoDoFilho(raiz, "okk");
        const std::string link = RepararLink(retorno.MsgCanc);
        Response.SucessoCanc = link.starts_with("https") || link.starts_with("http:") || link.starts_with("www.");
        retorno.Sucesso = Response.SucessoCanc ? "SIM" : "NÃO";
        if (Response.SucessoCanc)
            retorno.Link = link;
        else
            LerRecusa(raiz, Response);
    });
}

} // namespace webfisco
