#include "nfse/core/NFSeX.h"
#include "nfse/layouts/abrasf/ABRASFv1.h"
#include "nfse/model/ElementoXml.h"

namespace {

class TNFSeW_BHISS : public TNFSeW_ABRASFv1 {
public:
    using TNFSeW_ABRASFv1::TNFSeW_ABRASFv1;

    void Configuracao() override
    {
        TNFSeW_ABRASFv1::Configuracao();
        FormItemLServico = filsComFormatacaoSemZeroEsquerda;
        AliquotaComoFracao();
    }

protected:
    TXmlNode GerarIntermediarioServico() override
    {
        const TDadosIntermediario &i = NFSe->Intermediario;
        if (i.RazaoSocial.empty() && i.Identificacao.CpfCnpj.empty())
            return {};
        TElementoXml id(*this, "IdentificacaoIntermediario");
        if (!i.Identificacao.CpfCnpj.empty())
            id.Grupo(GerarCPFCNPJ(i.Identificacao.CpfCnpj));
        id.Texto("InscricaoMunicipal", 15, 0, i.Identificacao.InscricaoMunicipal, "Inscrição Municipal");
        TElementoXml no(*this, "IntermediarioServico");
        no.Grupo(id);
        no.Texto("RazaoSocial", 115, 1, i.RazaoSocial, "Razão social ou Nome");
        return no;
    }
};

// The service leaves the stray sequence "&>" in its documents; decoding has escaped it outside CDATA.
std::string RetirarSequenciaSolta(std::string_view texto) { return Trocar(Trocar(texto, "&amp;>", " "), "&>", " "); }

class TNFSeR_BHISS : public TNFSeR_ABRASFv1 {
public:
    using TNFSeR_ABRASFv1::TNFSeR_ABRASFv1;

    std::string NormatizarXml(const std::string &texto) const override
    {
        return RetirarSequenciaSolta(TNFSeR_ABRASFv1::NormatizarXml(texto));
    }
};

class TNFSeXWebserviceBHISS : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv1();
        o.Linhas.push_back({tmGerar, "GerarNfse", "GerarNfseResposta"});
        o.NameSpace = "http://ws.bhiss.pbh.gov.br";
        o.Corpo = "<ws:{op}Request><nfseCabecMsg>{cab:cdata}</nfseCabecMsg>"
                  "<nfseDadosMsg>{msg:cdata}</nfseDadosMsg></ws:{op}Request>";
        o.Acao = "{ns}/{op}";
        o.Declaracoes = {"xmlns:ws=\"{ns}\""};
        o.Retorno = {"outputXML", "{resposta}"};
        o.Reparos = {ConverterEntidadesXml, RetirarSequenciaSolta, LimparQuebrasDeLinha, RetirarDeclaracoesXml};
        TLinhaWS &consulta = *o.Linha(tmConsultarNFSe);
        consulta.Op = "ConsultarNfsePorFaixa";
        consulta.Resposta = "ConsultarNfseFaixaResposta";
        consulta.Acao = "{ns}/ConsultarNfse";
        return o;
    }
};

} // namespace

class TNFSeProviderBHISS
    : public TProviderCom<TNFSeProviderABRASFv1, TNFSeW_BHISS, TNFSeR_BHISS, TNFSeXWebserviceBHISS> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ModoDireto = meUnitario;
        LoteNoModoUnitario = true;
        ConfigGeral.QuebradeLinha = "|";
        ConfigGeral.NumMaxRpsGerar = 3;
        ConfigGeral.ServicosDisponibilizados.EnviarUnitario = true;
        ConfigAssinar.Rps = ConfigAssinar.LoteRps = ConfigAssinar.RpsGerarNFSe = ConfigAssinar.LoteGerarNFSe = true;
        ConfigAssinar.CancelarNFSe = true;
        SetXmlNameSpace(NS_ABRASF_XSD);
        ConfigMsgDados.ConsultarNFSe.DocElemento = "ConsultarNfseFaixaEnvio";
        ConfigMsgDados.GerarNFSe.InfElemento = "LoteRps";
        ConfigMsgDados.DadosCabecalho = GetCabecalho();
        ConfigWebServices.AtribVerLote = "versao";
    }

protected:
    // The two messages that the standard does not have take the registration without its punctuation.
    std::string BlocoPrestador(TMetodo metodo, const std::string &P2) const override
    {
        if (metodo != tmGerar && metodo != tmConsultarNFSe)
            return TProviderCom::BlocoPrestador(metodo, P2);
        const TEmitenteConfNFSe &emitente = Emitente();
        return Elemento("Cnpj", CnpjDoEmitente()) +
               Elemento("InscricaoMunicipal",
                        metodo == tmGerar ? SoLetrasENumeros(emitente.InscMun) : SoNumeros(emitente.InscMun));
    }

    // Invoices are asked for by a range of numbers only.
    void PrepararConsultaNFSe(TNFSeConsultaNFSeResponse &Response) override
    {
        const TInfConsultaNFSe &pedido = Response.InfConsultaNFSe;
        const std::string primeiro = SoNumeros(pedido.NumeroIniNFSe), ultimo = SoNumeros(pedido.NumeroFinNFSe);
        if (!Conferir(Response, {{pedido.tpConsulta != tcPorNumero && pedido.tpConsulta != tcPorFaixa, X001},
                                 {primeiro.empty(), X105}}))
            return;
        Response.Metodo = tmConsultarNFSe;
        TNFSeParamsResponse Params = NovosParams(tmConsultarNFSe, Response, ConfigMsgDados.ConsultarNFSe);
        Params.Xml =
            GrupoXml("Faixa", Elemento("NumeroNfseInicial", primeiro) + ElementoOpcional("NumeroNfseFinal", ultimo)) +
            Pagina(Response, Params);
        GerarMsgDadosConsultaNFSe(Response, Params);
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderBHISS>(TNFSeX &);
