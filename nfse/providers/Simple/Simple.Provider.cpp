#include "nfse/providers/Simple/Simple.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXProviderCom.h"
#include "nfse/core/NFSeXProviderProprio.h"
#include "nfse/layouts/proprios/LinhasDeTexto.h"

namespace {

constexpr TCodigo<TTipoTributacaoRPS> CodigosTipoTributacaoRPS[] = {{ttTribnoMun, "N"},       {ttSimplesNacional, "S"},
                                                                    {ttTribnoMunIsento, "I"}, {ttRetidonoMun, "R"},
                                                                    {ttTribforaMun, "P"},     {ttExpServicos, "T"}};

std::string SituacaoDoRegistro(TXmlNode registro) { return TextoDoFilho(registro, {"sRetorno", "sRetornoCanc"}); }

bool Aceita(const std::string &situacao)
{
    return DizQueCancelou(situacao) || (ContemSemCaixa(situacao, "Atualizad") && !DizRecusa(situacao));
}

class TNFSeXWebserviceSimple : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        const std::string credenciais = Elemento("iCMC", FPDFeOwner.Configuracoes.Geral.Emitente.InscMun) +
                                        "<sLogin>{usuario}</sLogin><sSenha>{senha}</sSenha>";
        const auto corpo = [](const std::string &conteudo) {
            return GrupoXml("tem:{op}", conteudo, " xmlns:tem=\"{ns}\"");
        };
        TOperacoesWS o;
        o.NameSpace = "http://tempuri.org";
        o.Corpo = corpo(credenciais + "{msg}");
        o.Retorno = {"{op}Result"};
        o.Reparos = {RetirarEspacosEntreTags, LimparQuebrasDeLinha, RetirarPrefixos};
        o.Linhas = {{.Metodo = tmRecepcionarSincrono, .Op = "LeRPSeGravaNota", .Corpo = corpo("{msg}" + credenciais)},
                    {tmConsultarNFSePorRps, "ConsultaNotaporRPS"},
                    {tmConsultarNFSe, "ConsultaNota"},
                    {tmConsultarNFSePorFaixa, "ListarNotas"},
                    {.Metodo = tmCancelarNFSe, .Op = "CancelarNota", .Corpo = corpo("{msg}" + credenciais)}};
        return o;
    }
};

} // namespace

class TNFSeProviderSimple
    : public TProviderCom<TNFSeProviderProprio, TNFSeW_Simple, TNFSeR_Simple, TNFSeXWebserviceSimple> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TNFSeProviderProprio::Configuracao();
        ConfigGeral.ModoEnvio = meLoteSincrono;
        ConfigGeral.UseCertificateHTTP = ConfigGeral.Autenticacao.RequerCertificado = false;
        ConfigGeral.Autenticacao.RequerLogin = true;
        ConfigGeral.DetalharServico = ConfigGeral.Particularidades.PermiteMaisDeUmServico = true;
        ConfigGeral.Particularidades.PermiteTagOutrasInformacoes = true;
        TNFSeXServicosDispobilizados &s = ConfigGeral.ServicosDisponibilizados;
        s.EnviarLoteSincrono = s.ConsultarRps = s.ConsultarNfse = s.ConsultarFaixaNfse = s.CancelarNfse = true;
        Codigos.Usar(CodigosTipoTributacaoRPS);
        ConfigSchemas.Validar = false;
    }

protected:
    // ------------------------------------------------------------ requests

    void GerarMsgDadosEmitir(TNFSeEmiteResponse &Response, TNFSeParamsResponse &Params) override
    {
        if (!ConferirItens(Response)) // service, rate and description stand nowhere else
            return;
        for (const TNotaFiscal &nota : FAOwner.NotasFiscais)
            if (DividirEmLinhas(nota.NFSe.OutrasInformacoes, simple::CaracteresPorObservacao).size() >
                simple::LinhasDeObservacao)
                Response.Erros.New(
                    X800, Formatar("as outras informações do RPS %s passam de %s linhas de %s caracteres.",
                                   {nota.NFSe.IdentificacaoRps.Numero, std::to_string(simple::LinhasDeObservacao),
                                    std::to_string(simple::CaracteresPorObservacao)}));
        Response.ArquivoEnvio = GrupoXml("tNota", Params.Xml);
    }

    void PrepararConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override
    {
        const TDataHora recibo = Response.InfConsultaNFSe.DataRecibo;
        if (Conferir(Response, {{Response.NumeroRps.empty(), X102}, {recibo.Vazia(), X136}}))
            Response.ArquivoEnvio = Elemento("iRPS", Response.NumeroRps) + ElementoDoEmitente("sCPFCNPJ") +
                                    ElementoData("dDataRecibo", recibo);
    }

    void PrepararConsultaNFSeporNumero(TNFSeConsultaNFSeResponse &Response) override
    {
        const std::string &numero = Response.InfConsultaNFSe.NumeroIniNFSe;
        if (Conferir(Response, {{numero.empty(), X108}}))
            Response.ArquivoEnvio = Elemento("iNota", numero) + ElementoDoEmitente("sCPFCNPJ");
    }

    // The range is one of dates.
    void PrepararConsultaNFSeporFaixa(TNFSeConsultaNFSeResponse &Response) override
    {
        const TInfConsultaNFSe &pedido = Response.InfConsultaNFSe;
        if (Conferir(Response, {{pedido.DataInicial.Vazia(), X115}, {pedido.DataFinal.Vazia(), X116}}))
            Response.ArquivoEnvio = ElementoData("dDataInicial", pedido.DataInicial) +
                                    ElementoData("dDataFinal", pedido.DataFinal) + ElementoDoEmitente("sCPFCNPJ");
    }

    void PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        const TInfCancelamento &pedido = Response.InfCancelamento;
        if (!Conferir(Response, {{pedido.NumeroNFSe.empty(), X108},
                                 {pedido.SerieNFSe.empty(), X112},
                                 {pedido.MotCancelamento.empty(), X110}}))
            return;
        std::string campos = Elemento("sRetornoCanc", "");
        campos += ElementoDoEmitente("sContribuinteCanc");
        campos += Elemento("iNotaCanc", pedido.NumeroNFSe);
        campos += Elemento("sSerieCanc", pedido.SerieNFSe);
        campos += ElementoData("dDataCancelamento", TDataHora::Hoje());
        campos += Elemento("sMotivoCanc", pedido.MotCancelamento);
        Response.ArquivoEnvio = GrupoXml("tCancelamentoNota", GrupoXml("CancelamentoNota", campos));
    }

    // ------------------------------------------------------------ answers

    // What was sent has no number: here it is always that of an issued invoice.
    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override
    {
        LerNotas(Response, true);
        DarPorAceito(Response);
    }
    void TratarRetornoConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override { LerNotas(Response); }
    void TratarRetornoConsultaNFSe(TNFSeConsultaNFSeResponse &Response) override { LerNotas(Response); }

    void TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        LerRetornoXml(Response, [&](TXmlNode raiz) {
            for (const TXmlNode registro : LerSituacoes(raiz, Response))
                if (Aceita(SituacaoDoRegistro(registro)))
                    DarPorConfirmado(Response);
        });
    }

private:
    std::string ElementoDoEmitente(std::string_view nome) const { return Elemento(nome, CnpjDoEmitente()); }

    // The records of an answer; each one that was not accepted is an error.
    static std::vector<TXmlNode> LerSituacoes(TXmlNode raiz, TNFSeWebserviceResponse &Response)
    {
        const std::vector<TXmlNode> registros = Filhos(raiz, Filho(raiz, "Nota") ? "Nota" : "CancelamentoNota");
        for (const TXmlNode registro : registros)
            if (const std::string situacao = SituacaoDoRegistro(registro); !Aceita(situacao)) {
                Response.Erros.New("", situacao.empty() ? "O serviço não informou a situação da nota." : situacao)
                    .NumeroRps = TextoDoFilho(registro, "iRecibo");
                DarPorRecusado(Response, situacao); // also when it repeats a number
            }
        return registros;
    }

    void LerNotas(TNFSeWebserviceResponse &Response, bool numeroBasta = false)
    {
        LerRetornoXml(Response, [&](TXmlNode raiz) {
            for (const TXmlNode nota : LerSituacoes(raiz, Response)) {
                // A refusal comes as a Nota too, perhaps with the number that was asked for.
                const std::string situacao = SituacaoDoRegistro(nota), numero = TextoDoFilho(nota, "iNota");
                if (NumeroInformado(numero) && (numeroBasta || situacao.empty() || Aceita(situacao)))
                    GuardarNfseRetornada(Response, {nota.OuterXml(), numero, TextoDoFilho(nota, "iRecibo")});
            }
        });
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderSimple>(TNFSeX &);
