#include "nfse/providers/Tinus/Tinus203.h"

#include "nfse/core/NFSeX.h"
#include "nfse/layouts/abrasf/ABRASF.LerXml.h"
#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeXWebserviceTinus203 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = SoOferecidas(OperacoesABRASFv2(), Provedor());
        o.Corpo = "{msg}";
        o.Acao = std::string(NS_ABRASF) + "/WSNFSE203.Service2.nfseSOAP.{op2}";
        o.Linha(tmRecepcionar)->Declaracoes = TDeclaracoesNS();
        return o;
    }
};

// The RPS that a national invoice was made of is named in its DPS, or as ABRASF does it.
void LerRpsDeOrigem(TXmlNode infNFSe, TNFSeWebserviceResponse &Response)
{
    TXmlNode declaracao;
    for (const char *grupo : {"DPS", "DeclaracaoPrestacaoServico", "Rps"})
        for (const char *nome : {"infDPS", "InfDeclaracaoPrestacaoServico"})
            if (!declaracao)
                declaracao = Filho(Filho(infNFSe, grupo), nome);
    Response.NumeroRps = TextoDoFilho(declaracao, "nDPS");
    Response.SerieRps = TextoDoFilho(declaracao, "serie");
    if (const TXmlNode rps = Filho(declaracao, "Rps"); rps && Response.NumeroRps.empty()) {
        Response.Status = LerConteudoTipado(Filho(rps, "Status"), tcInt);
        Response.NumeroRps = TextoDoFilho(Filho(rps, "IdentificacaoRps"), "Numero");
        Response.SerieRps = TextoDoFilho(Filho(rps, "IdentificacaoRps"), "Serie");
    }
}

} // namespace

class TNFSeProviderTinus203
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_Tinus203, TNFSeR_Tinus203, TNFSeXWebserviceTinus203> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.QuebradeLinha = "\\s\\n";
        ConfigGeral.ServicosDisponibilizados = {.EnviarLoteAssincrono = true,
                                                .EnviarLoteSincrono = true,
                                                .EnviarUnitario = true,
                                                .ConsultarLote = true,
                                                .ConsultarRps = true,
                                                .CancelarNfse = true};
        ConfigAssinar.EmissaoECancelamento();
        DefinirVersao("2.03");
        ConfigSchemas.Validar = false;
    }

protected:
    // The city passes the cancellation on to the national repository.
    void GerarMsgDadosCancelaNFSe(TNFSeCancelaNFSeResponse &Response, TNFSeParamsResponse &Params) override
    {
        const TInfCancelamento &pedido = Response.InfCancelamento;
        Params.Motivo = Elemento("ADNChave", pedido.ChaveNFSe) + Elemento("ADNCodMotivo", pedido.CodCancelamento) +
                        Elemento("ADNMotivo", pedido.MotCancelamento) + Params.Motivo;
        TProviderCom::GerarMsgDadosCancelaNFSe(Response, Params);
    }

    // The batch's situation is what the service says, also when invoices come with it.
    void TratarRetornoConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response) override
    {
        TProviderCom::TratarRetornoConsultaLoteRps(Response);
        if (Response.Resumos.Count() > 0)
            LerRetornoXml(Response, [&](TXmlNode raiz) {
                Response.Situacao = TextoDoFilho(RaizDaResposta(raiz), {"Situacao", "SituacaoLoteRps"});
            });
    }

    // The invoices are national ones inside the elements of ABRASF.
    bool CarregarNFSeRetornoLote(TXmlNode compNfse, TNFSeWebserviceResponse &Response, bool listaEsvaziada) override
    {
        const TXmlNode inf = Filho(FilhoOuProprio(compNfse, "Nfse"), "infNFSe");
        const std::string numero = TextoDoFilho(inf, "nNFSe"), chave = ExtrairChaveDoId(IdDoElemento(inf));
        if (!NumeroInformado(numero) && !NumeroInformado(chave))
            return TProviderCom::CarregarNFSeRetornoLote(compNfse, Response, listaEsvaziada);

        Response.Data = LerConteudoTipado(Filho(inf, "dhProc"), FpFormatoDataEmissao);
        Response.Status = LerConteudoTipado(Filho(inf, "cStat"), tcInt);
        LerRpsDeOrigem(inf, Response);
        GuardarNfseRetornada(Response, {.Xml = compNfse.OuterXml(),
                                        .NumeroNFSe = numero,
                                        .NumeroRps = Response.NumeroRps,
                                        .SerieRps = Response.SerieRps,
                                        .Nova = listaEsvaziada,
                                        .CodigoVerificacao = chave});
        TNFSeResumoCollectionItem &resumo = Response.Resumos.Items.back();
        resumo.ChaveDFe = chave;
        resumo.XmlRetorno = Filho(compNfse, "Nfse") ? compNfse.InnerXml() : compNfse.OuterXml();
        return true;
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderTinus203>(TNFSeX &);
