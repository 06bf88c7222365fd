#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/layouts/abrasf/ABRASF.Identificadores.h"
#include "nfse/layouts/abrasf/ComMensagensABRASF.h"
#include "nfse/layouts/national/PadraoNacional.ABRASF.h"

class TNFSeXWebserviceModernizacaoPublicaAPIPropria : public TNFSeXWebserviceNacionalSoap {
public:
    using TNFSeXWebserviceNacionalSoap::TNFSeXWebserviceNacionalSoap;

protected:
    TOperacoesWS Operacoes() const override
    {
        return ComNacionais({.NameSpace = NS_DEFAULTNAMESPACE,
                             .Corpo = "<def:{op}><Nfsecabecmsg>{cab:texto}</Nfsecabecmsg>"
                                      "<Nfsedadosmsg>{msg:texto}</Nfsedadosmsg></def:{op}>",
                             .Retorno = {"{op}Return", "{resposta}"},
                             .Declaracoes = {"xmlns:def=\"{ns}\""},
                             .Linhas = {{tmConsultarNFSePorRps, "ConsultarNfsePorRps", "ConsultarNfseRpsResposta"}}});
    }
    void DefinirCabecalhosHttp(THeaderReq &cabecalhos) const override
    {
        const TEmitenteConfNFSe &emitente = FPDFeOwner.Configuracoes.Geral.Emitente;
        cabecalhos.AddHeader("Authorization", AutorizacaoBasic(emitente.WSUser, emitente.WSSenha));
    }
};

// The national documents unpacked, and the query by RPS of ABRASF 2.
class TNFSeProviderModernizacaoPublicaAPIPropria
    : public TProviderCom<TNFSeProviderPadraoNacional, TNFSeW_PadraoNacional, TNFSeR_NacionalOuABRASF,
                          TNFSeXWebserviceModernizacaoPublicaAPIPropria> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.Autenticacao.RequerLogin = true;
        ConfigMsgDados.MensagemDaLista = "Erro";
    }

    void ConsultaNFSeporRps() override
    {
        const PreservarConfiguracao preservar(*this);
        MimeType = "text/xml; charset=utf-8";
        ConfigGeral.FormatoArqEnvio = ConfigGeral.FormatoArqRetorno = tfaXml;
        ConfigGeral.FormatoArqEnvioSoap = ConfigGeral.FormatoArqRetornoSoap = tfaXml;
        ConfigWebServices.VersaoDados = ConfigWebServices.VersaoAtrib = "3.02";
        ConfigMsgDados.XmlRps.xmlns.clear();
        ConfigMsgDados.DadosCabecalho = GetCabecalho();
        TProviderCom::ConsultaNFSeporRps();
    }

protected:
    std::string MontarCorpoEnvio(const std::string &xml, TMetodo) override { return RemoverQuebras(xml); }

    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override
    {
        LerRespostaNacional(Response, [&](const TJsonValor &json) {
            const std::string chave = json["chave_acesso"].Texto();
            ReceberNFSe(Response, chave.empty() ? json["chaveAcesso"].Texto() : chave, json["xml"].Texto());
        });
        DarPorAceito(Response);
    }
    void ProcessarMensagemErrosJson(const TJsonValor &objeto, TNFSeWebserviceResponse &Response,
                                    const std::string &lista) override
    {
        TProviderCom::ProcessarMensagemErrosJson(objeto, Response, lista);
        for (const char *nome : {"erros", "erro"})
            if (objeto[nome].EhTexto() && !objeto[nome].Texto().empty())
                Response.Erros.New(objeto[nome].Texto(), objeto["mensagem"].Texto()); // a code alone
        if (objeto["sucesso"].Texto() == "false" && Response.Erros.Count() == 0)
            Response.Erros.New("E9999", objeto["mensagem"].Texto());
    }

    void PrepararConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override
    {
        SepararIdDPS(Response);
        if (Response.NumeroRps.empty()) {
            Response.Erros.New(X102);
            return;
        }
        if (Response.TipoRps.empty())
            Response.TipoRps = "1";
        const TEmitenteConfNFSe &emitente = Emitente();
        Response.ArquivoEnvio = GrupoXml(
            ConfigMsgDados.ConsultarNFSeRps.DocElemento,
            GrupoXml("IdentificacaoRps", Elemento("Numero", Response.NumeroRps) + Elemento("Serie", Response.SerieRps) +
                                             Elemento("Tipo", Response.TipoRps)) +
                GrupoXml("Prestador", GrupoXml("CpfCnpj", GetCpfCnpj(emitente.CNPJ)) + GetInscMunic(emitente.InscMun)));
    }
    void TratarRetornoConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            const TXmlNode comp = Filho(FilhoOuProprio(raiz, "ListaNfse"), "CompNfse");
            const TXmlNode inf = Filho(Filho(comp, "Nfse"), "InfNfse");
            if (!inf) {
                Response.Erros.New(X203);
                return;
            }
            Response.Data = LerConteudoTipado(Filho(inf, "DataEmissao"), tcDatHor);
            const TXmlNode declaracao = Filho(inf, {"DeclaracaoPrestacaoServico", "Rps"});
            const TXmlNode rps = Filho(Filho(declaracao, "InfDeclaracaoPrestacaoServico"), "Rps");
            Response.Status = LerConteudoTipado(Filho(rps, "Status"), tcInt);
            GuardarNfseRetornada(Response, {.Xml = comp.OuterXml(),
                                            .NumeroNFSe = LerConteudoTipado(Filho(inf, "Numero"), tcStr),
                                            .NumeroRps = Response.NumeroRps,
                                            .SerieRps = Response.SerieRps});
        });
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderModernizacaoPublicaAPIPropria>(TNFSeX &);
