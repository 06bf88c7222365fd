#include "nfse/providers/ISSNet/ISSNet.h"

#include "nfse/layouts/abrasf/ABRASFv1.h"
#include "nfse/model/ElementoXml.h"

namespace {

const std::string Ns = "http://www.issnetonline.com.br/webserviceabrasf/vsd/";

const std::string NameSpaceCanc = " xmlns:ts=\"" + Ns + "tipos_simples.xsd\" xmlns:tc=\"" + Ns +
                                  "tipos_complexos.xsd\" xmlns:p1=\"" + Ns + "servico_cancelar_nfse_envio.xsd\"";

class TNFSeW_ISSNet : public TNFSeW_ABRASFv1 {
public:
    using TNFSeW_ABRASFv1::TNFSeW_ABRASFv1;

    void Configuracao() override
    {
        TNFSeW_ABRASFv1::Configuracao();
        TagConstrucaoCivil = "ContrucaoCivil";
        const TNFSeXConfigParams &params = FpAOwner->ConfigGeral.Params;
        FormItemLServico =
            params.TemParametro("NaoFormatarItemServico") ? filsNaoSeAplica : filsSemFormatacaoSemZeroEsquerda;
        AliquotaComoFracao();
        TributosFederaisMesmoZerados();
        NrOcorrValorIss = NrOcorrAliquota = 1;
        PrefixoPadrao = "tc";
    }

protected:
    TXmlNode GerarPrestador() override
    {
        const TIdentificacao &id = NFSe->Prestador.IdentificacaoPrestador;
        TElementoXml no(*this, "Prestador", "#35");
        no.Grupo(GerarCPFCNPJ(id.CpfCnpj));
        no.Texto("InscricaoMunicipal", 15, 0, id.InscricaoMunicipal, "Inscrição Municipal");
        return no;
    }

    TXmlNode GerarCodigoMunicipioServico() override
    {
        return AddNode(tcStr, "#33", "MunicipioPrestacaoServico", 1, 7, 1, SoNumeros(NFSe->Servico.CodigoMunicipio),
                       "Código IBGE do município");
    }

    std::vector<TXmlNode> GerarMunicipioUFPaisTomador() override
    {
        const TEndereco &e = NFSe->Tomador.Endereco;
        return {AddNode(tcStr, "#43", "Cidade", 7, 7, 0, SoNumeros(e.CodigoMunicipio), "Código IBGE do município"),
                AddNode(tcStr, "#44", "Estado", 2, 2, 0, e.UF, "Sigla da UF")};
    }
};

using TNFSeR_ISSNet = TComLimpezaISSNet<TNFSeR_ABRASFv1>;

class TNFSeXWebserviceISSNet : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv1();
        o.NameSpace = "http://www.issnetonline.com.br/webservice/nfd";
        o.SoapAction = "{ns}";
        o.Corpo = R"(<{op} xmlns="{ns}"><xml>&lt;?xml version="1.0" encoding="UTF-8"?&gt;{msg:texto}</xml></{op}>)";
        o.Acao = "{acao}/{op}";
        o.Retorno = {"{op}Result", "{resposta}"};
        o.Linha(tmConsultarSituacao)->Op = "ConsultaSituacaoLoteRPS";
        o.Linha(tmConsultarNFSePorRps)->Op = "ConsultarNFSePorRPS";
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml,  RetirarEspacosEntreTags,
                     RetirarPrefixos,       LimparQuebrasDeLinha, EscaparEComercial};
        return o;
    }

    // A cancellation is signed as a bare "Pedido". Then it gets its root, and the declarations move there.
    std::string AjustarDados(TMetodo metodo, const std::string &msg) const override
    {
        return metodo == tmCancelarNFSe ? GrupoXml("p1:CancelarNfseEnvio", Reembrulhar(msg, "Pedido"), NameSpaceCanc)
                                        : msg;
    }
};

} // namespace

class TNFSeProviderISSNet
    : public TProviderCom<TNFSeProviderABRASFv1, TNFSeW_ISSNet, TNFSeR_ISSNet, TNFSeXWebserviceISSNet> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.Identificador.clear();
        ConfigMsgDados.PrefixoTS = "tc";
        ConfigMsgDados.XmlRps.xmlns = Ns + "tipos_complexos.xsd";
        ConfigAssinar.LoteRps = ConfigAssinar.CancelarNFSe = true;
        SetSchema("***");
        DefinirMensagens(Ns, {{tmRecepcionar, "servico_enviar_lote_rps_envio.xsd"},
                              {tmConsultarSituacao, "servico_consultar_situacao_lote_rps_envio.xsd"},
                              {tmConsultarLote, "servico_consultar_lote_rps_envio.xsd"},
                              {tmConsultarNFSePorRps, "servico_consultar_nfse_rps_envio.xsd"},
                              {tmConsultarNFSe, "servico_consultar_nfse_envio.xsd"},
                              {tmCancelarNFSe, "servico_cancelar_nfse_envio.xsd"}});
    }

protected:
    std::string BlocoPrestador(TMetodo metodo, const std::string &P2) const override
    {
        return metodo == tmCancelarNFSe ? TProviderCom::BlocoPrestador(metodo, P2)
                                        : TComMensagensABRASF::BlocoPrestador(metodo, P2);
    }

    void GerarMsgDadosCancelaNFSe(TNFSeCancelaNFSeResponse &Response, TNFSeParamsResponse &Params) override
    {
        Params.NameSpace2 = NameSpaceCanc;
        TProviderCom::GerarMsgDadosCancelaNFSe(Response, Params);
        Response.ArquivoEnvio = ConteudoDaRaiz(Response.ArquivoEnvio);
    }

    void ValidarSchema(TNFSeWebserviceResponse &Response, TMetodo metodo) override
    {
        if (metodo != tmCancelarNFSe) // which has no root yet
            TProviderCom::ValidarSchema(Response, metodo);
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderISSNet>(TNFSeX &);
