#include "nfse/providers/ISSCambe/ISSCambe.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXProviderCom.h"
#include "nfse/core/NFSeXProviderProprio.h"

namespace {

constexpr TCodigo<TTipoPessoa> CodigosTipoPessoa[] = {
    {tpPJdoMunicipio, "1"}, {tpPJforaMunicipio, "2"}, {tpPF, "3"}, {tpPFNaoIdentificada, "4"}, {tpPJforaPais, "5"}};

constexpr TCodigo<TSituacaoTrib> CodigosSituacaoTrib[] = {
    {tsTributadaNoPrestador, "1"}, {tsFixo, "2"},   {tsTibutadaNoTomador, "3"},
    {tsOutroMunicipio, "4"},       {tsIsenta, "5"}, {tsImune, "5"},
    {tsNaoTributada, "6"}};

class TNFSeXWebserviceISSCambe : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o;
        o.Corpo = GrupoXml("{op}Request", "{msg}", " xmlns=\"" + Provedor().ConfigMsgDados.XmlRps.xmlns + "\"");
        o.Reparos = {ConverterEntidadesXml, RetirarPrefixos};
        o.Linhas = {{tmGerar, "GeracaoNFSe"}, {tmConsultarNFSePorFaixa, "ConsultarNFSe"}};
        return o;
    }

    std::string CabecalhoSoap(const std::string &) const override
    {
        const TEmitenteConfNFSe &emitente = FPDFeOwner.Configuracoes.Geral.Emitente;
        return GrupoXml("auth:authentication",
                        Elemento("auth:username", emitente.WSUser) + Elemento("auth:password", emitente.WSSenha) +
                            Elemento("auth:CNPJ", SoLetrasENumeros(emitente.CNPJ, true)),
                        " xmlns:auth=\"" + Provedor().NameSpaceDaCidade() + "\"");
    }
};

} // namespace

class TNFSeProviderISSCambe
    : public TProviderCom<TNFSeProviderProprio, TNFSeW_ISSCambe, TNFSeR_ISSCambe, TNFSeXWebserviceISSCambe> {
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
        ConfigGeral.ServicosDisponibilizados = {.EnviarUnitario = true, .ConsultarFaixaNfse = true};

        Codigos.Usar(CodigosTipoPessoa);
        Codigos.Usar(CodigosSituacaoTrib);
        SetXmlNameSpace(XMLNameSpaceDaCidade());
        SetSchema("nfse-cambe-schema-v1_0.xsd");
        ConfigSchemas.Validar = false;
    }

protected:
    void PrepararConsultaNFSeporFaixa(TNFSeConsultaNFSeResponse &Response) override
    {
        const TInfConsultaNFSe &pedido = Response.InfConsultaNFSe;
        const std::string tipo = Elemento("tipoFaixa", "1");
        std::string faixa;
        if (pedido.tpConsulta == tcPorFaixa) {
            if (!Conferir(Response, {{pedido.NumeroIniNFSe.empty(), X105}, {pedido.NumeroFinNFSe.empty(), X106}}))
                return;
            faixa = GrupoXml("faixaNumero", Elemento("numeroInicial", pedido.NumeroIniNFSe) +
                                                Elemento("numeroFinal", pedido.NumeroFinNFSe) + tipo);
        } else if (!pedido.DataInicial.Vazia() && !pedido.DataFinal.Vazia()) {
            faixa = GrupoXml("faixaData", ElementoData("dataInicial", pedido.DataInicial) +
                                              ElementoData("dataFinal", pedido.DataFinal) + tipo);
        }
        const std::string inscricao = SoNumeros(Emitente().InscMun);
        Response.ArquivoEnvio =
            Elemento("servicosTomados", "2") + faixa + GrupoXml("dadosPrestador", Elemento("prestadorCMC", inscricao));
    }

    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override { LerNotas(Response, true); }
    void TratarRetornoConsultaNFSeporFaixa(TNFSeConsultaNFSeResponse &Response) override { LerNotas(Response, false); }

    bool VerificarErro(const std::string &, const std::string &mensagem, const std::string &) const override
    {
        return !mensagem.empty();
    }

private:
    // Each invoice is kept as the answer would be with it alone.
    void LerNotas(TNFSeWebserviceResponse &Response, bool emissao)
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            for (const TXmlNode dados : Filhos(Filho(raiz, "ListaDadosNFSeInfo"), "DadosNFSe")) {
                const std::string numero =
                    TextoDoFilho(Filho(Filho(Filho(dados, "EspelhoXML"), "NFSe"), "identificacaoNFSe"), "numero");
                if (!NumeroInformado(numero))
                    continue;
                const std::string xml =
                    GrupoXml(std::string(raiz.LocalName()), GrupoXml("ListaDadosNFSeInfo", dados.OuterXml()));
                GuardarNfseRetornada(
                    Response,
                    {.Xml = xml, .NumeroNFSe = numero, .Nova = emissao && Response.Leitura.NotasRecebidas > 0});
            }
        });
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderISSCambe>(TNFSeX &);
