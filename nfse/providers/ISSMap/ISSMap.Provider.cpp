#include "nfse/providers/ISSMap/ISSMap.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXProviderCom.h"

extern const std::string_view DadosRetornosISSMap; // a line per reply code, with its text

namespace {

std::string ObterDescricaoErro(std::int64_t codigo)
{
    const std::string descricao =
        Aparar(TextoEntre("\n" + std::string(DadosRetornosISSMap), "\n" + std::to_string(codigo) + " ", "\n"));
    return descricao.empty() ? "Código de erro não catalogado" : descricao;
}

class TNFSeXWebserviceISSMap : public TNFSeXWebserviceNoSoap {
public:
    using TNFSeXWebserviceNoSoap::TNFSeXWebserviceNoSoap;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o;
        o.Linhas = {{tmGerar}, {tmConsultarNFSePorRps}, {tmConsultarLinkNFSe}, {tmCancelarNFSe}};
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml, LimparQuebrasDeLinha};
        return o;
    }
};

} // namespace

class TNFSeProviderISSMap
    : public TProviderCom<TNFSeProviderProprio, TNFSeW_ISSMap, TNFSeR_ISSMap, TNFSeXWebserviceISSMap> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TNFSeProviderProprio::Configuracao();
        MimeType = "application/xml";
        ConfigGeral.ModoEnvio = meUnitario;
        ConfigGeral.UseCertificateHTTP = ConfigGeral.ConsultaNFSe = false;
        ConfigGeral.Autenticacao = {
            .RequerCertificado = false, .RequerLogin = true, .RequerChaveAcesso = true, .RequerChaveAutorizacao = true};
        TNFSeXServicosDispobilizados &s = ConfigGeral.ServicosDisponibilizados;
        s.EnviarUnitario = s.ConsultarRps = s.ConsultarLinkNfse = s.CancelarNfse = true;
        ConfigMsgDados.CamposSecretos = {"Key"};
        ConfigSchemas.Validar = false;
    }

    std::unique_ptr<TNFSeRClass> CriarLeitorXml(TNFSe &nota) override
    {
        auto leitor = CriarConfigurado<TNFSeR_ISSMap>(*this);
        leitor->NFSe = &nota;
        leitor->ChaveAutoriz = Emitente().WSChaveAutoriz;
        return leitor;
    }

protected:
    void PrepararEmitir(TNFSeEmiteResponse &Response) override
    {
        if (!ConferirQuantidade(Response, "DPS"))
            return;
        DefinirPedido(Response, "POST", ConfigGeral.Ambiente == taHomologacao ? "/teste/enviar/" : "/novo/enviar/");
        Response.ArquivoEnvio = GarantirXmlUTF8(MontarListaRps(false));
    }

    void PrepararConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override
    {
        if (Conferir(Response, {{Response.NumeroRps.empty(), X102}, {Response.CNPJCPFTomador.empty(), X127}}))
            DefinirPedido(Response, "GET", "/consulta/",
                          {CnpjDoEmitente(), SoLetrasENumeros(Response.CNPJCPFTomador, true), Response.NumeroRps});
    }

    void PrepararConsultaLinkNFSe(TNFSeConsultaLinkNFSeResponse &Response) override
    {
        const std::int64_t rps = Response.InfConsultaLinkNFSe.NumeroRps;
        if (Conferir(Response, {{rps == 0, X102}}))
            DefinirPedido(Response, "GET", "/QRCode/", {CnpjDoEmitente(), std::to_string(rps)});
    }

    void PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        const TInfCancelamento &pedido = Response.InfCancelamento;
        if (!Conferir(Response, {{pedido.NumeroRps == 0, X102},
                                 {pedido.CNPJCPFTomador.empty(), X127},
                                 {pedido.MotCancelamento.empty(), X110}}))
            return;
        const TEmitenteConfNFSe &emitente = Emitente();
        const auto cifrado = [&](const char *nome, const std::string &valor) {
            return Elemento(nome, issmap::CriptografarTexto(valor, emitente.WSChaveAutoriz));
        };
        std::string carta = cifrado("cpf_cnpj_pre", CnpjDoEmitente());
        carta += cifrado("cpf_cnpj_tom", SoLetrasENumeros(pedido.CNPJCPFTomador, true));
        carta += Elemento("Key", emitente.WSChaveAcesso);
        carta += cifrado("motivoCancelamento", pedido.MotCancelamento);
        carta += cifrado("num_RPS", std::to_string(pedido.NumeroRps));
        carta += cifrado("pass", emitente.WSSenha);
        Response.ArquivoEnvio = GrupoXml("cartaCancelamento", carta);
        DefinirPedido(Response, "POST", "/cancela/");
    }

    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override { LerCodigo(Response); }
    void TratarRetornoConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override { LerCodigo(Response); }
    void TratarRetornoConsultaLinkNFSe(TNFSeConsultaLinkNFSeResponse &Response) override { LerCodigo(Response); }
    void TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override { LerCodigo(Response); }

private:
    // Every path goes on with the city's number in this system, then with what is asked for.
    void DefinirPedido(TNFSeWebserviceResponse &Response, const char *metodo, const std::string &servico,
                       std::initializer_list<std::string> chaves = {})
    {
        Method = metodo;
        Path = servico + ParametroObrigatorio(Response, "CodigoCidade");
        for (const std::string &chave : chaves)
            Path += "/" + CodificarUrl(chave);
    }

    // An answer has its code and nothing else to read.
    void LerCodigo(TNFSeWebserviceResponse &Response)
    {
        LerRetornoXml(Response, [&](TXmlNode raiz) {
            const std::string codigo = TextoDoFilho(raiz, "codigo");
            if (codigo == "100")
                DarPorConfirmado(Response);
            else if (!codigo.empty())
                Response.Erros.New(codigo, ObterDescricaoErro(TextoParaInteiro(codigo)));
        });
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderISSMap>(TNFSeX &);
