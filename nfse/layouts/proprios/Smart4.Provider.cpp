#include "nfse/layouts/proprios/Smart4.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"

namespace smart4 {

TOperacoesWS TCliente::OperacaoUnica(const std::string &elemento) const
{
    const std::string senha = ParaAnsi(FPDFeOwner.Configuracoes.Geral.Emitente.WSSenha);
    const std::string resumo = Provedor().Segredo(TDFeSSL::Resumo(senha, dgstMD5, outHexa));
    TOperacoesWS o;
    o.Corpo =
        GrupoXml("nfse:" + elemento, "<nfse:Operacao>{op}</nfse:Operacao><nfse:Usuario>{usuario}</nfse:Usuario>" +
                                         Elemento("nfse:Senha", resumo) + "<nfse:Webxml>{msg:texto}</nfse:Webxml>");
    o.Declaracoes = {"xmlns:nfse=\"{ns}\""};
    o.Reparos = {ConverterEntidadesXml, RetirarCDATA, ApagarDeclaracaoXml, LimparQuebrasDeLinha};
    return o;
}

void TProvedor::Configuracao()
{
    TNFSeProviderProprio::Configuracao();
    ConfigGeral.UseCertificateHTTP = ConfigGeral.Autenticacao.RequerCertificado = false;
    ConfigGeral.Autenticacao.RequerLogin = true;
    ConfigGeral.DetalharServico = ConfigGeral.Particularidades.PermiteMaisDeUmServico = true;
    ConfigGeral.QuebradeLinha = "\r\n";
    ConfigGeral.ConsultaNFSe = false; // the query after a cancellation would not name the batch
    ConfigGeral.ServicosDisponibilizados.ConsultarLote = ConfigGeral.ServicosDisponibilizados.CancelarNfse = true;
    ConfigMsgDados.UsarNumLoteConsLote = true;
    ConfigSchemas.Validar = false;
}

// ---------------------------------------------------------------- requests

std::string TProvedor::Inscricao() const { return Emitente().InscMun; }

std::string TProvedor::PedidoDoLote(const std::string &lote, const std::string &outrosCampos) const
{
    return GrupoXml(
        "NFSE", GrupoXml("IDENTIFICACAO", Elemento("INSCRICAO", Inscricao()) + Elemento("LOTE", lote) + outrosCampos));
}

// A batch belongs to the month of its first RPS.
void TProvedor::GerarMsgDadosEmitir(TNFSeEmiteResponse &Response, TNFSeParamsResponse &Params)
{
    const TDataHora emissao = FAOwner.NotasFiscais.Items(0).NFSe.DataEmissao;
    if (!ConferirItensPorUnidade(Response) || !Conferir(Response, {{emissao.Vazia(), X122}}))
        return;
    const std::string identificacao = ElementoData("MESCOMP", emissao, "mm") +
                                      ElementoData("ANOCOMP", emissao, "yyyy") + Elemento("INSCRICAO", Inscricao()) +
                                      Elemento("VERSAO", "1.00");
    Response.ArquivoEnvio = GrupoXml("NFSE", GrupoXml("IDENTIFICACAO", identificacao) + GrupoXml("NOTAS", Params.Xml));
}

void TProvedor::PrepararConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response)
{
    if (Conferir(Response, {{Response.NumeroLote.empty(), X111}}))
        Response.ArquivoEnvio = PedidoDoLote(Response.NumeroLote);
}

// ---------------------------------------------------------------- answers

// At any depth: one that is overlooked would pass for a protocol or a confirmation.
void TProvedor::LerInconsistencias(TXmlNode no, TNFSeWebserviceResponse &Response) const
{
    if (no.LocalName() == "INCONSISTENCIA") {
        for (const TXmlNode erro : FilhosOuProprio(no, "ERRO"))
            Response.Erros.New("", TextoDaMensagem(erro));
        return;
    }
    if (no.LocalName() == "ERRO" && !Aparar(no.Content()).empty()) {
        Response.Erros.New("", TextoDaMensagem(no));
        return;
    }
    for (const TXmlNode filho : no.NodeList())
        LerInconsistencias(filho, Response);
}

void TProvedor::TratarRetornoEmitir(TNFSeEmiteResponse &Response)
{
    LerRetornoXml(Response, [&](TXmlNode raiz) {
        GuardarNotas(raiz, Response);
        if (Response.Erros.Count() > 0 || Response.Leitura.NotasRecebidas > 0)
            return;
        // The form of a protocol is not known, but words alone are none, nor is what speaks of an RPS or refuses.
        const TXmlNode resposta = Filho(raiz, "Mensagem");
        const std::string mensagem = Filho(Filho(resposta, "NFSE"), "NOTA") ? "" : TextoDaMensagem(resposta);
        if (NumeroInformado(mensagem) && NumeroInformado(SoNumeros(mensagem)) && !ContemSemCaixa(mensagem, "RPS "))
            Response.Protocolo = mensagem;
        else
            Response.Erros.New(X203.Codigo, X203.Descricao, mensagem);
    });
}

void TProvedor::LerNotas(TNFSeWebserviceResponse &Response)
{
    LerRetornoXml(Response, [&](TXmlNode raiz) { GuardarNotas(raiz, Response); });
}

void TProvedor::GuardarNotas(TXmlNode raiz, TNFSeWebserviceResponse &Response)
{
    LerInconsistencias(raiz, Response);
    for (const TXmlNode nota : Filhos(Filho(Filho(raiz, "Mensagem"), "NFSE"), "NOTA"))
        if (const std::string numero = TextoDoFilho(nota, "COD"); NumeroInformado(numero))
            GuardarNfseRetornada(Response, {nota.OuterXml(), numero, TextoDoFilho(nota, "SEQUENCIA")});
}

// The service has no flag: it confirms with the invoice, with a bare protocol or in words.
void TProvedor::TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response)
{
    LerRetornoXml(Response, [&](TXmlNode raiz) {
        LerInconsistencias(raiz, Response);
        if (Response.Erros.Count() > 0)
            return;
        const TXmlNode mensagem = FilhoOuProprio(raiz, "Mensagem");
        const std::string texto = TextoDaMensagem(mensagem);
        const bool protocolo = NumeroInformado(texto) && texto == SoNumeros(texto);
        const std::string numero = TextoDoFilho(Filho(Filho(mensagem, "NFSE"), "NOTA"), "COD");
        if (protocolo || NumeroInformado(numero) || DizQueCancelou(texto))
            DarPorConfirmado(Response);
        else
            Response.Erros.New(X204.Codigo, X204.Descricao, texto);
    });
}

} // namespace smart4
