#include "dfe/DFeTexto.h"
#include "dfe/ValorProvisorio.h"
#include "nfse/core/NFSeX.h"
#include "nfse/layouts/abrasf/ComMensagensABRASF.h"
#include "nfse/layouts/national/PadraoNacional.Variantes.h"

namespace {

constexpr char NsFiorilli[] = "http://www.fiorilli.com.br/nfse-nacional";

} // namespace

class TNFSeXWebserviceFiorilliAPIPropria : public TNFSeXWebserviceNacionalSoap {
public:
    using TNFSeXWebserviceNacionalSoap::TNFSeXWebserviceNacionalSoap;

protected:
    TOperacoesWS Operacoes() const override
    {
        const std::string &inscricao = FPDFeOwner.Configuracoes.Geral.Emitente.InscMun;
        return ComNacionais(
            {.NameSpace = NsFiorilli,
             .SoapAction = "",
             .Corpo = "<fio:{op2}>{msg}</fio:{op2}>",
             .Acao = "{acao}{op}",
             .Declaracoes = {"xmlns:fio=\"{ns}\""},
             .Linhas = {{tmRecepcionar, "recepcionarLoteDps", {}, "RecepcionarLoteDpsEnvio"},
                        {tmRecepcionarSincrono, "recepcionarLoteDpsSincrono", {}, "RecepcionarLoteDpsSincronoEnvio"},
                        {tmGerar, "recepcionarDPS", {}, "RecepcionarDpsEnvio"},
                        {.Metodo = tmConsultarLote, .Op = "consultarLoteDps", .Corpo = "{msg}"},
                        {.Metodo = tmEnviarEvento,
                         .Op = "cancelarNFSe",
                         .Corpo = "<CancelarNFSeEnvio xmlns=\"{ns}\">" + Elemento("IM", inscricao) +
                                  "{msg}</CancelarNFSeEnvio>",
                         .Declaracoes = TDeclaracoesNS()}}});
    }
};

// 1.01 has the queries of single invoices too.
class TNFSeXWebserviceFiorilliAPIPropria101 : public TNFSeXWebserviceFiorilliAPIPropria {
public:
    using TNFSeXWebserviceFiorilliAPIPropria::TNFSeXWebserviceFiorilliAPIPropria;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = TNFSeXWebserviceFiorilliAPIPropria::Operacoes();
        for (const TMetodo metodo : {tmConsultarNFSePorRps, tmConsultarNFSePorChave})
            o.Linhas.insert(
                o.Linhas.begin(),
                {.Metodo = metodo, .Op = "consultarNfse", .Corpo = "{msg}", .Declaracoes = TDeclaracoesNS()});
        return o;
    }
};

class TNFSeW_FiorilliAPIPropria : public TNFSeW_PadraoNacional {
public:
    using TNFSeW_PadraoNacional::TNFSeW_PadraoNacional;

protected:
    TXmlNode GerarRaiz() override { return GerarElementoDPS(); }
    TDataHora DataHoraEmissao() const override
    {
        return NFSe->DataEmissao.Vazia() ? NFSe->DataEmissaoRps : NFSe->DataEmissao;
    }
    TXmlNode GerarXMLInfDPS() override
    {
        // 1.00 has a root of its own around the national content.
        TXmlNode no = TNFSeW_PadraoNacional::GerarXMLInfDPS();
        if (FpAOwner->ConfigMsgDados.LoteRps.xmlns != NsNacional)
            no.SetNamespace(NsNacional, PrefixoPadrao);
        return no;
    }
};

class TNFSeProviderFiorilliAPIPropria : public TProviderCom<TNFSeProviderNacionalXml, TNFSeW_FiorilliAPIPropria,
                                                            TNFSeR_PadraoNacional, TNFSeXWebserviceFiorilliAPIPropria> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        MimeType = "text/xml; charset=utf-8";
        TNFSeXServicosDispobilizados &servicos = ConfigGeral.ServicosDisponibilizados;
        servicos.EnviarLoteAssincrono = servicos.EnviarLoteSincrono = servicos.ConsultarLote = true;
        SetXmlNameSpace(NameSpaceDaCidade(NsFiorilli));
        ConfigMsgDados.XmlRps.xmlns = ConfigMsgDados.EnviarEvento.xmlns = NsNacional;
        ConfigMsgDados.TagsMensagem.Documento = {"IdDPS"};
        ConfigWebServices.VersaoAtrib = "1.01"; // of the events, in both versions
        ConfigAssinar.Rps = true;
        if (ConfigGeral.Params.ValorParametro("Assinar") == "NaoAssinar") {
            ConfigAssinar.Rps = ConfigAssinar.RpsGerarNFSe = false;
            ConfigAssinar.Assinaturas = taConfigProvedor;
        }
    }

protected:
    void PrepararEmitir(TNFSeEmiteResponse &Response) override
    {
        // The signature of 1.00 must not depend on the root's own namespace.
        TSSLC14NMode &modo = FAOwner.SSL.SSLC14NMode;
        const TValorProvisorio forma(modo, ConfigGeral.Versao == ve100 ? cmC14N_EXCLUSIVE : modo);
        TProviderCom::PrepararEmitir(Response);
    }
    void GerarMsgDadosEmitir(TNFSeEmiteResponse &Response, TNFSeParamsResponse &Params) override
    {
        TProviderCom::GerarMsgDadosEmitir(Response, Params);
        if (Response.ModoEnvio == meUnitario)
            return;
        const TEmitenteConfNFSe &emitente = Emitente();
        Response.ArquivoEnvio = GrupoXml(
            "nfse:LoteDps",
            Elemento("nfse:NumeroLote", Response.NumeroLote) +
                Elemento("nfse:CNPJ", SoLetrasENumeros(emitente.CNPJ, true)) + Elemento("nfse:IM", emitente.InscMun) +
                Elemento("nfse:QuantidadeDps", std::to_string(FAOwner.NotasFiscais.Count())) +
                GrupoXml("nfse:ListaDps", ApagarDeclaracaoXml(Response.ArquivoEnvio, true)),
            " xmlns:nfse=\"" + NameSpaceDaCidade(NsFiorilli) + "\"");
    }

    // A query around its criteria.
    std::string Consulta(const char *nome, const std::string &criterios) const
    {
        return GrupoXml(nome, criterios, " xmlns:fio=\"" + NameSpaceDaCidade(NsFiorilli) + "\"");
    }
    std::string Inscricao() const { return Elemento("fio:IM", Emitente().InscMun); }
    std::string IdentificacaoDoEmitente() const
    {
        return GetCpfCnpj(Emitente().CNPJ, "fio:", "CNPJ", "CPF") + Inscricao();
    }
    void PrepararConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response) override
    {
        if (Response.Protocolo.empty())
            Response.Erros.New(X101);
        else
            Response.ArquivoEnvio = Consulta("fio:ConsultarLoteDpsEnvio",
                                             IdentificacaoDoEmitente() + Elemento("fio:Protocolo", Response.Protocolo));
    }

    void LerLista(TNFSeWebserviceResponse &Response)
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            Response.Situacao = LerConteudoTipado(Filho(raiz, "Situacao"), tcStr).Texto();
            const TXmlNode lista = Filho(raiz, {"ListaNfse", "ListaNFSe"});
            for (const TXmlNode nfse : Filhos(lista, "NFSe"))
                if (LerNFSeListada(Response, nfse))
                    Response.Situacao = "4";
            if (Response.Resumos.Count() == 0 && Response.Erros.Count() == 0)
                Response.Erros.New(lista ? X203 : X202);
        });
        DarPorAceito(Response);
    }
    void TratarRetornoConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response) override { LerLista(Response); }
    void TratarRetornoEnviarEvento(TNFSeEnviarEventoResponse &Response) override
    {
        LerRetornoXml(Response, [&](TXmlNode raiz) {
            ProcessarMensagemErros(raiz, Response);
            // The service publishes no form of this answer: its name is all there is to go by, and that no text in it
            // says no.
            if (raiz.LocalName().starts_with("CancelarNFSe") && !Aparar(raiz.Content()).empty() &&
                TextoQueNega(raiz).empty())
                ReceberEvento(Response, {});
        });
    }
    TModeloDeEvento ModeloDeEvento(const TpedRegEvento &) const override { return {.RespostaSemDocumento = true}; }
};

class TNFSeProviderFiorilliAPIPropria101
    : public TProviderCom<TNFSeProviderFiorilliAPIPropria, TNFSeW_FiorilliAPIPropria, TNFSeR_PadraoNacional,
                          TNFSeXWebserviceFiorilliAPIPropria101> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigMsgDados.LoteRps.xmlns = NsNacional; // of the DPS's root
    }

protected:
    void PrepararConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override
    {
        if (Response.idRps.empty() && Response.NumeroRps.empty()) {
            Response.Erros.New(X126);
            return;
        }
        std::string criterios = Inscricao() + Elemento("fio:IdDPS", Response.idRps);
        if (Response.idRps.empty()) {
            criterios = IdentificacaoDoEmitente() + Elemento("fio:NumeroDPS", Response.NumeroRps);
            if (!Response.SerieRps.empty())
                criterios += Elemento("fio:SerieDPS", Response.SerieRps);
        }
        Response.ArquivoEnvio = Consulta("fio:ConsultarNfseEnvio", criterios);
    }
    void PrepararConsultaNFSeporChave(TNFSeConsultaNFSeResponse &Response) override
    {
        const std::string &chave = Response.InfConsultaNFSe.ChaveNFSe;
        Response.Metodo = tmConsultarNFSePorChave;
        if (chave.empty())
            Response.Erros.New(X118);
        else
            Response.ArquivoEnvio = Consulta("fio:ConsultarNfseEnvio", Inscricao() + Elemento("fio:ChaveNFSe", chave));
    }
    void TratarRetornoConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override { LerLista(Response); }
    void TratarRetornoConsultaNFSeporChave(TNFSeConsultaNFSeResponse &Response) override { LerLista(Response); }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderFiorilliAPIPropria>(TNFSeX &);
template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderFiorilliAPIPropria101>(TNFSeX &);
