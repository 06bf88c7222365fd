#include "dfe/ValorProvisorio.h"
#include "nfse/layouts/abrasf/ConsultaDeLink.h"
#include "nfse/layouts/national/PadraoNacional.ABRASF.h"

class TNFSeXWebserviceISSNetAPIPropria : public TNFSeXWebserviceNacionalSoap {
public:
    using TNFSeXWebserviceNacionalSoap::TNFSeXWebserviceNacionalSoap;

protected:
    TOperacoesWS Operacoes() const override
    {
        return ComNacionais(
            {.NameSpace = NsNacional,
             .SoapAction = "{ns}/",
             .Corpo = "<nfse:{op}><nfseCabecMsg>{cab}</nfseCabecMsg><nfseDadosMsg>{msg}</nfseDadosMsg></nfse:{op}>",
             .Acao = "{acao}{op}",
             .Retorno = {"{resposta}"},
             .Declaracoes = {"xmlns:nfse=\"{ns}\""},
             .Linhas = {
                 {tmRecepcionar, "RecepcionarLoteDps", "EnviarLoteDpsResposta"},
                 {tmRecepcionarSincrono, "RecepcionarLoteDpsSincrono", "EnviarLoteDpsSincronoResposta"},
                 {tmGerar, "GerarNfse", "GerarNfseResposta"},
                 {tmConsultarLote, "ConsultarLoteDps", "ConsultarLoteDpsResposta"},
                 {tmConsultarNFSePorRps, "ConsultarNfseDps", "ConsultarNfseDpsResposta"},
                 {tmConsultarNFSePorFaixa, "ConsultarNfsePorFaixa", "ConsultarNfsePorFaixaResposta"},
                 {tmConsultarNFSeServicoPrestado, "ConsultarNfseServicoPrestado",
                  "ConsultarNfseServicoPrestadoResposta"},
                 {tmConsultarNFSeServicoTomado, "ConsultarNfseServicoTomado", "ConsultarNfseServicoTomadoResposta"},
                 {tmConsultarLinkNFSe, "ConsultarUrlNfse", "ConsultarUrlNfseResposta"},
                 {tmEnviarEvento, "CancelarNfse", "CancelarNfseResposta"}}});
    }
    // The documents inside are markup already: they stay as the city signed them.
    std::string TratarXmlRetornado(const std::string &resposta) const override
    {
        return TrocarSemCaixa(TNFSeXWebserviceMisto1::TratarXmlRetornado(resposta), "<br>", " ");
    }
};

class TNFSeW_ISSNetAPIPropria : public TNFSeW_PadraoNacional {
public:
    using TNFSeW_PadraoNacional::TNFSeW_PadraoNacional;

protected:
    TXmlNode GerarRaiz() override { return GerarElementoDPS(); }
    TXmlNode GerarXMLPrestador() override
    {
        const TIdentificacao &prestador = NFSe->Prestador.IdentificacaoPrestador;
        TXmlNode no = CreateElement("prest");
        no.AppendChild(AddNodeCNPJCPF("#1", "#1", prestador.CpfCnpj));
        no.AppendChild(AddNode(tcStr, "#1", "CAEPF", 1, 14, 0, prestador.CAEPF));
        no.AppendChild(AddNode(tcStr, "#1", "IM", 1, 15, 0, prestador.InscricaoMunicipal));
        no.AppendChild(GerarXMLRegimeTributacao());
        return no;
    }
    TXmlNode GerarCodigoTributacaoMunicipal() override
    {
        return AddNode(tcInt, "#1", "cTribMun", 1, 10, 1, TextoParaInteiro(NFSe->Servico.CodigoTributacaoMunicipio));
    }
    // Places are always told by their address, never by a register's code.
    TXmlNode GerarXMLObra() override
    {
        const TDadosConstrucaoCivil &obra = NFSe->ConstrucaoCivil;
        return GerarLugar("obra", obra.inscImobFisc, obra.Endereco);
    }
    TXmlNode GerarXMLAtividadeEvento() override
    {
        const TValorProvisorio<std::string> semCodigo(NFSe->Servico.Evento.idAtvEvt, "");
        return TNFSeW_PadraoNacional::GerarXMLAtividadeEvento();
    }
    TXmlNode GerarXMLEnderecoEvento() override { return GerarEnderecoCompleto(NFSe->Servico.Evento.Endereco); }
    TXmlNode GerarXMLImovel(const TDadosimovel &imovel) override
    {
        const TenderImovel &ender = imovel.ender;
        if (ender.CEP.empty() && ender.endExt.cEndPost.empty())
            return {};
        TEndereco endereco;
        endereco.Endereco = ender.xLgr;
        endereco.Numero = ender.nro;
        endereco.Complemento = ender.xCpl;
        endereco.Bairro = ender.xBairro;
        endereco.CodigoMunicipio = std::to_string(ender.CodigoMunicipio);
        endereco.CodigoPais = ender.endExt.cPais;
        const bool exterior = FicaNoExterior(endereco);
        endereco.CEP = exterior ? ender.endExt.cEndPost : ender.CEP;
        endereco.xMunicipio = ender.endExt.xCidade;
        endereco.UF = ender.endExt.xEstProvReg;
        return GerarLugar("imovel", imovel.inscImobFisc, endereco);
    }

private:
    TXmlNode GerarLugar(std::string_view nome, const std::string &inscImobFisc, const TEndereco &endereco)
    {
        TXmlNode no = CreateElement(nome);
        no.AppendChild(AddNode(tcStr, "#1", "inscImobFisc", 1, 30, 0, inscImobFisc));
        no.AppendChild(GerarEnderecoCompleto(endereco));
        return no;
    }
    TXmlNode GerarEnderecoCompleto(const TEndereco &endereco)
    {
        return GerarEndereco(endereco, FicaNoExterior(endereco) ? GerarEnderecoExterior(endereco, true)
                                                                : GerarEnderecoNacional(endereco));
    }
};

class TNFSeR_ISSNetAPIPropria : public TNFSeR_PadraoNacional {
public:
    using TNFSeR_PadraoNacional::TNFSeR_PadraoNacional;
    // Descriptions come with the line breaks of a web page.
    std::string NormatizarXml(const std::string &texto) const override
    {
        return TrocarSemCaixa(TrocarSemCaixa(texto, "<br>", " "), "<br/>", " ");
    }

protected:
    void LerXMLEnderecoImovel(TXmlNode no, TenderImovel &ender) override
    {
        TNFSeR_PadraoNacional::LerXMLEnderecoImovel(no, ender);
        if (const TXmlNode nacional = Filho(no, "endNac")) {
            ender.CodigoMunicipio = LerConteudoTipado(Filho(nacional, "cMun"), tcInt);
            ender.CEP = TextoDoFilho(nacional, "CEP");
        }
        if (const std::string pais = TextoDoFilho(Filho(no, "endExt"), "cPais"); !pais.empty())
            ender.endExt.cPais = SiglaISO2ToCodigoPais(pais);
    }
};

class TNFSeProviderISSNetAPIPropria
    : public TComConsultaDeLink<TProviderCom<TNFSeProviderNacionalABRASF, TNFSeW_ISSNetAPIPropria,
                                             TNFSeR_ISSNetAPIPropria, TNFSeXWebserviceISSNetAPIPropria>> {
public:
    using TComConsultaDeLink::TComConsultaDeLink;
    void Configuracao() override
    {
        TComConsultaDeLink::Configuracao();
        TNFSeXServicosDispobilizados &servicos = ConfigGeral.ServicosDisponibilizados;
        servicos.EnviarLoteAssincrono = servicos.ConsultarLinkNfse = true;
        ConfigMsgDados.LoteRps.DocElemento = "EnviarLoteDpsEnvio";
        ConfigMsgDados.ConsultarLinkNFSe.DocElemento = "ConsultarUrlNfseEnvio";
        ConfigAssinar.Rps = ConfigAssinar.LoteRps = true;
        SetSchema("schema_v101-ISSNet.xsd");
    }

protected:
    std::string BlocoPessoa(const std::string &cpfCnpj, const std::string &inscricao,
                            const std::string &) const override
    {
        return GetCpfCnpj(cpfCnpj, {}, "CNPJ", "CPF") + ElementoOpcional("IM", inscricao);
    }
    std::string AjustarRpsParaLote(const std::string &rps) override
    {
        return GrupoXml("DPS", ConteudoDoElemento(rps, "DPS", false, true, true), " versao=\"1.01\"");
    }
    void GerarMsgDadosConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response,
                                         TNFSeParamsResponse &Params) override
    {
        Response.ArquivoEnvio = Raiz(Params, GrupoXml("IdentificacaoDps", Elemento("NumDPS", Response.NumeroRps) +
                                                                              Elemento("SerieDPS", Response.SerieRps)) +
                                                 GrupoPrestador(tmConsultarNFSePorRps, "Prestador", Params));
    }
    // There is no query by a single number, and invoices are cancelled by an event.
    void PrepararConsultaNFSe(TNFSeConsultaNFSeResponse &Response) override
    {
        TNFSeProviderProprio::PrepararConsultaNFSe(Response);
    }
    void PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        TNFSeProviderPadraoNacional::PrepararCancelaNFSe(Response);
    }
    void PrepararEnviarEvento(TNFSeEnviarEventoResponse &Response) override
    {
        TpedRegEvento &pedido = Response.InfEvento.pedRegEvento;
        if (pedido.chNFSe.empty())
            Response.Erros.New(X004);
        else
            GuardarPedidoEvento(Response,
                                GrupoXml("CancelarNfseEnvio", GerarPedRegEvento(pedido, {.PedidoComXmlns = false}),
                                         " xmlns=\"" + ConfigMsgDados.EnviarEvento.xmlns + "\""));
    }
    int LerListaNfse(TXmlNode no, TNFSeWebserviceResponse &Response, bool listaEsvaziada,
                     const TErroDoMotor &semLista) override
    {
        // A refused emission has said why.
        const bool recusada = Response.Erros.Count() > 0 && dynamic_cast<TNFSeEmiteResponse *>(&Response);
        return recusada && !Filho(no, "ListaNfse")
                   ? 0
                   : TComConsultaDeLink::LerListaNfse(no, Response, listaEsvaziada, semLista);
    }
    void TratarRetornoEnviarEvento(TNFSeEnviarEventoResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            const TXmlNode evento = Filho(raiz, "Evento");
            if (!evento) {
                Response.Erros.New(X211);
                return;
            }
            LerDocumentoDeEvento(Response, evento.OuterXml());
            Response.NumeroNota = LerConteudoTipado(Filho(Filho(evento, "infEvento"), "nDFe"), tcStr).Texto();
            Response.DataCanc = Response.Data;
            if (Response.DataCanc.Vazia()) {
                Response.Erros.New(X204);
                return;
            }
            if (Response.tpEvento == teNenhum)
                Response.tpEvento = Response.InfEvento.pedRegEvento.tpEvento;
            DefinirSituacao(Response);
            if (Response.SucessoCanc || Response.tpEvento == teCancelamentoSubstituicao)
                Response.Situacao = "Cancelado";
            GuardarComprovante(Response, Response.idEvento, raiz.OuterXml());
            DarPorAceito(Response); // registered, whatever else is said of it
        });
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderISSNetAPIPropria>(TNFSeX &);
