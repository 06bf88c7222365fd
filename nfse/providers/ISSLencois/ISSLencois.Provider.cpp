#include "nfse/providers/ISSLencois/ISSLencois.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXProviderCom.h"
#include "nfse/core/NFSeXProviderProprio.h"

namespace {

// Each is a namespace and the file of its schema.
const std::string Geracao = "NotaFiscal-Geracao.xsd", Cancelamento = "NotaFiscal-Cancelamento.xsd";

std::string RetirarNameSpace(std::string_view texto) { return Trocar(texto, " xmlns=\"" + Geracao + "\"", ""); }

class TNFSeXWebserviceISSLencois : public TNFSeXWebserviceSoap12 {
public:
    using TNFSeXWebserviceSoap12::TNFSeXWebserviceSoap12;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o;
        o.Corpo = "<apl2:{op}>" + Elemento("apl2:{op2}", FPDFeOwner.Configuracoes.Geral.Emitente.InscMun) +
                  "<apl2:validacao>{senha}</apl2:validacao><apl2:xml>{msg:texto}</apl2:xml></apl2:{op}>";
        o.Acao = "{ns}{op}";
        o.Retorno = {"{op}Result"};
        o.Declaracoes = {"xmlns:apl2=\"{ns}\""};
        o.Reparos = {ConverterEntidadesXml,   RetirarCDATA,         RetirarDeclaracoesXml,
                     RetirarEspacosEntreTags, LimparQuebrasDeLinha, RetirarNameSpace};
        o.Linhas = {
            {.Metodo = tmGerar, .Op = "GerarNotaFiscal", .Op2 = "inscricaoMunicipal"},
            {.Metodo = tmCancelarNFSe, .Op = "CancelarNotaFiscal", .Op2 = "inscricao"},
        };
        return o;
    }
};

} // namespace

class TNFSeProviderISSLencois
    : public TProviderCom<TNFSeProviderProprio, TNFSeW_ISSLencois, TNFSeR_ISSLencois, TNFSeXWebserviceISSLencois> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TNFSeProviderProprio::Configuracao();
        ConfigGeral.Identificador.clear();
        ConfigGeral.UseCertificateHTTP = false;
        ConfigGeral.ModoEnvio = meUnitario;
        ConfigGeral.ConsultaNFSe = false;
        ConfigGeral.Autenticacao = {.RequerCertificado = false, .RequerLogin = true};
        ConfigGeral.ServicosDisponibilizados = {.EnviarUnitario = true, .CancelarNfse = true};

        SetXmlNameSpace(Geracao);
        SetSchema("***");
        DefinirMensagens("", {{tmGerar, Geracao}, {tmCancelarNFSe, Cancelamento}});
    }

protected:
    void PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        const TInfCancelamento &pedido = Response.InfCancelamento;
        const std::string semPAS = std::string(X102.Descricao) + " - PAS";
        if (!Conferir(Response, {{pedido.NumeroNFSe.empty(), X108},
                                 {pedido.NumeroRps == 0, TErroDoMotor{X102.Codigo, semPAS}},
                                 {pedido.DataEmissaoNFSe.Vazia(), X122},
                                 {pedido.MotCancelamento.empty(), X110},
                                 {pedido.CodCancelamento.empty(), X109},
                                 {pedido.CodVerificacao.empty(), X117}}))
            return;
        std::string nota = Elemento("Versao", TNFSeW_ISSLencois::VersaoDoLayout);
        nota += Elemento("InscricaoMunicipal", Aparar(Emitente().InscMun));
        nota += GrupoXml("PASNF", Elemento("Numero", std::to_string(pedido.NumeroRps)) +
                                      ElementoData("Data", pedido.DataEmissaoNFSe));
        nota += Elemento("NotaNumero", pedido.NumeroNFSe);
        nota += Elemento("CodigoValidacao", pedido.CodVerificacao);
        nota += Elemento("DescricaoCancelamento", pedido.MotCancelamento);
        nota += Elemento("CodigoCancelamento", pedido.CodCancelamento);
        Response.ArquivoEnvio = GrupoXml("Nota", nota, " xmlns=\"" + ConfigMsgDados.CancelarNFSe.xmlns + "\"");
    }

    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            const TXmlNode no = AcharNota(raiz, Response);
            if (!no)
                return;
            // The PAS bears the draft's own number, which need not be that of its RPS; the one draft is meant anyway.
            const std::string pas = TextoDoFilho(Filho(no, "PAS"), "Numero");
            const TNFSe &nota =
                GuardarNfseRetornada(Response, {.Xml = no.OuterXml(),
                                                .NumeroNFSe = TextoDoFilho(no, "Numero"),
                                                .NumeroRps = FAOwner.NotasFiscais.FindByRps(pas) ? pas : "",
                                                .Link = Response.Link})
                    .NFSe;
            Response.NumeroLote = nota.NumeroLote;
            Response.Data = nota.DataEmissao;
            Response.DataCanc = nota.NfseCancelamento.DataHora;
        });
    }

    void TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            const TXmlNode no = AcharNota(raiz, Response);
            if (!no)
                return;
            Response.CodigoVerificacao = TextoDoFilho(no, "CodigoValidacao");
            Response.NumeroNota = Response.RetCancelamento.NumeroNota = TextoDoFilho(no, "Numero");
            const TXmlNode cancelamento = Filho(no, "Cancelamento");
            if (!cancelamento)
                Response.Erros.New(X209);
            if (!TNotasFiscais::MesmoNumero(Response.NumeroNota, Response.InfCancelamento.NumeroNFSe))
                return;
            LerPASDoCancelamento(Filho(cancelamento, "PAS"), Response);

            const std::string xml = no.OuterXml();
            TNotaFiscal *emitida = NotaDaResposta(Response, {xml, Response.NumeroNota});
            const std::string serie = emitida ? emitida->NFSe.IdentificacaoRps.Serie : ""; // a PAS has none
            TNFSe &nota = CarregarXmlNfse(emitida, xml).NFSe;
            nota.IdentificacaoRps.Serie = serie;
            Response.SucessoCanc =
                Response.Erros.Count() == 0 && (nota.SituacaoNfse == snCancelado || nota.NfseCancelamento.Sucesso);
        });
    }

    void ProcessarMensagemErros(TXmlNode raiz, TNFSeWebserviceResponse &Response) override
    {
        for (const TXmlNode erro : Filhos(FilhoOuProprio(raiz, "Erros"), "Erro")) {
            const TXmlNode descricao = Filho(erro, "Descricao");
            const std::string texto = TextoDaMensagem(Aparar(descricao.Content()).empty() ? erro : descricao);
            if (!texto.empty())
                Response.Erros.New(TextoDoFilho(erro, "Codigo"), texto, TextoDaMensagem(Filho(erro, "AvisoTecnico")));
        }
    }

private:
    // The numbered invoice of an answer, whose link goes into the response.
    static TXmlNode AcharNota(TXmlNode raiz, TNFSeWebserviceResponse &Response)
    {
        const TXmlNode retorno = Filho(raiz, "Retorno"), nota = Filho(retorno, "Nota");
        Response.Link = TextoDoFilho(retorno, "url");
        if (NumeroInformado(TextoDoFilho(nota, "Numero")))
            return nota;
        if (Response.Erros.Count() == 0)
            Response.Erros.New(retorno ? X203 : X201);
        return {};
    }

    static void LerPASDoCancelamento(TXmlNode pas, TNFSeCancelaNFSeResponse &Response)
    {
        TRetCancelamento &retorno = Response.RetCancelamento;
        Response.Data = Response.DataCanc = LerConteudoTipado(Filho(pas, "DataGeracao"), tcDat).DataHora();
        retorno.DataHora = LerConteudoTipado(Filho(pas, "DataProcessamento"), tcDatHor);
        if (Response.DataCanc.Vazia() && retorno.DataHora.Vazia())
            return;
        retorno.Situacao = "Nota Cancelada";
        retorno.Sucesso = retorno.MsgCanc = "NFS-e Cancelada com Sucesso";
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderISSLencois>(TNFSeX &);
