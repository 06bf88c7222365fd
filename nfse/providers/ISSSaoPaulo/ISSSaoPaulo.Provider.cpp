#include "nfse/providers/ISSSaoPaulo/ISSSaoPaulo.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXProviderCom.h"
#include "nfse/core/NFSeXProviderProprio.h"

namespace {

const std::string NsServico = "http://www.prefeitura.sp.gov.br/nfe";
// Layout "2" is served here alone, whatever address an older city table still gives.
const std::string EnderecoLayout2 = "https://nfews.prefeitura.sp.gov.br/lotenfe.asmx";

constexpr TCodigo<TSituacaoLoteRps> CodigosSituacaoLote[] = {
    {sLoteProcessadoSucesso, "true", "Lote Processado com Sucesso"},
    {sLoteProcessadoErro, "false", "Lote Processado com Erro"}};

// Whole amounts go without their cents.
std::string Total(double valor) { return Trocar(DecimalParaTexto(valor), ".00", ""); }

std::string ValorAssinado(double valor) { return ZerosAEsquerda(SoNumeros(DecimalParaTexto(valor)), 15); }

} // namespace

class TNFSeXWebserviceISSSaoPaulo : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o;
        o.Corpo = "<nfe:{op}Request><nfe:VersaoSchema>{cab}</nfe:VersaoSchema><nfe:MensagemXML>{msg:texto}"
                  "</nfe:MensagemXML></nfe:{op}Request>";
        o.Acao = NsServico + "/ws/{op2}";
        o.Retorno = {"RetornoXML", "{resposta}"};
        o.Declaracoes = {"xmlns:nfe=\"" + NsServico + "\""};
        o.Reparos = {ConverterEntidadesXml, RetirarDeclaracoesXml};
        o.Linhas = {
            {tmRecepcionar, "EnvioLoteRPS", "RetornoEnvioLoteRPS", "envioLoteRPS"},
            {tmRecepcionarSincrono, "EnvioLoteRPS", "RetornoEnvioLoteRPS", "envioLoteRPS"},
            {tmTeste, "TesteEnvioLoteRPS", "RetornoEnvioLoteRPS", "testeenvio"},
            {tmGerar, "EnvioRPS", "RetornoEnvioRPS", "envioRPS"},
            {tmConsultarSituacao, "ConsultaInformacoesLote", "RetornoInformacoesLote", "consultaInformacoesLote"},
            {tmConsultarLote, "ConsultaLote", "RetornoConsulta", "consultaLote"},
            {tmConsultarNFSePorRps, "ConsultaNFe", "RetornoConsulta", "consultaNFe"},
            {tmConsultarNFSe, "ConsultaNFe", "RetornoConsulta", "consultaNFe"},
            {tmConsultarNFSeServicoPrestado, "ConsultaNFeEmitidas", "RetornoConsulta", "consultaNFeEmitidas"},
            {tmConsultarNFSeServicoTomado, "ConsultaNFeRecebidas", "RetornoConsulta", "consultaNFeRecebidas"},
            {tmCancelarNFSe, "CancelamentoNFe", "RetornoCancelamentoNFe", "cancelamentoNFe"},
        };
        return o;
    }
};

class TNFSeProviderISSSaoPaulo
    : public TProviderCom<TNFSeProviderProprio, TNFSeW_ISSSaoPaulo, TNFSeR_ISSSaoPaulo, TNFSeXWebserviceISSSaoPaulo> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TNFSeProviderProprio::Configuracao();
        ConfigGeral.Identificador.clear();
        ConfigGeral.QuebradeLinha = "|";
        ConfigGeral.ModoEnvio = meLoteAssincrono;

        TNFSeXServicosDispobilizados &s = ConfigGeral.ServicosDisponibilizados;
        s.EnviarLoteAssincrono = s.EnviarLoteSincrono = s.EnviarUnitario = s.TestarEnvio = true;
        s.ConsultarSituacao = s.ConsultarLote = s.ConsultarRps = s.ConsultarNfse = true;
        s.ConsultarServicoPrestado = s.ConsultarServicoTomado = s.CancelarNfse = true;

        TConfigAssinar &a = ConfigAssinar;
        a.LoteRps = a.LoteGerarNFSe = a.ConsultarSituacao = a.ConsultarLote = a.ConsultarNFSeRps = true;
        a.ConsultarNFSe = a.ConsultarNFSeServicoPrestado = a.ConsultarNFSeServicoTomado = a.CancelarNFSe = true;
        a.IncluirURI = false;
        a.AssinaturaAdicional = true;

        Codigos.Usar(CodigosSituacaoLote);
        SetXmlNameSpace(NsServico);
        AlteraVersao(ConfigGeral.Versao);
    }

    void AlteraVersao(TVersaoNFSe versao) override
    {
        ConfigGeral.Versao = versao;
        VersaoDFe = versao == ve200 ? "2" : "1";
        ConfigGeral.Particularidades.AtendeReformaTributaria = Layout2();
        ConfigurarSchemas();
        ConfigurarMsgDados();
    }
    bool SuportaVersao(TVersaoNFSe versao) const override { return versao == ve100 || versao == ve200; }

    std::string GetWebServiceURL(TMetodo metodo) const override
    {
        return Layout2() && FAOwner.Configuracoes.WebServices.Ambiente == taProducao
                   ? EnderecoLayout2
                   : TNFSeProviderProprio::GetWebServiceURL(metodo);
    }

protected:
    // ------------------------------------------------------------ requests

    void PrepararEmitir(TNFSeEmiteResponse &Response) override
    {
        if (!ConferirQuantidade(Response))
            return;
        TDataHora inicio, fim;
        double servicos = 0, deducoes = 0;
        for (TNotaFiscal &nota : FAOwner.NotasFiscais) {
            GerarAssinaturaRps(nota);
            const TDataHora &emissao = nota.NFSe.DataEmissao;
            inicio = inicio.Vazia() ? emissao : std::min(inicio, emissao);
            fim = std::max(fim, emissao);
            servicos += nota.NFSe.Servico.Valores.ValorServicos;
            deducoes += nota.NFSe.Servico.Valores.ValorDeducoes;
        }
        const std::string lista = MontarListaRps(AssinaRps(Response.ModoEnvio));
        if (Response.ModoEnvio == meUnitario) {
            Response.ArquivoEnvio = Pedido(ConfigMsgDados.GerarNFSe, "", lista);
            return;
        }
        TNotasFiscais &notas = FAOwner.NotasFiscais;
        std::string campos = Elemento("transacao", notas.Items(0).NFSe.Transacao == snSim ? "true" : "false") +
                             ElementoData("dtInicio", inicio) + ElementoData("dtFim", fim) +
                             Elemento("QtdRPS", std::to_string(notas.Count()));
        if (!Layout2())
            campos += Elemento("ValorTotalServicos", Total(servicos)) + Elemento("ValorTotalDeducoes", Total(deducoes));
        Response.ArquivoEnvio = Pedido(ConfigMsgDados.LoteRps, campos, lista);
    }
    std::string AjustarRpsParaLote(const std::string &rps) override { return Reembrulhar(rps, "RPS", "xmlns=\"\""); }

    void PrepararConsultaSituacao(TNFSeConsultaSituacaoResponse &Response) override
    {
        if (Conferir(Response, {{Response.NumeroLote.empty(), X111}}))
            Response.ArquivoEnvio =
                Pedido(ConfigMsgDados.ConsultarSituacao,
                       Elemento("NumeroLote", Response.NumeroLote) + Elemento("InscricaoPrestador", Inscricao()));
    }

    void PrepararConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response) override
    {
        if (Conferir(Response, {{Response.NumeroLote.empty(), X111}}))
            Response.ArquivoEnvio = Pedido(ConfigMsgDados.ConsultarLote, Elemento("NumeroLote", Response.NumeroLote));
    }

    void PrepararConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override
    {
        if (Conferir(Response, {{Response.NumeroRps.empty(), X102}, {Response.SerieRps.empty(), X103}}))
            Response.ArquivoEnvio =
                Pedido(ConfigMsgDados.ConsultarNFSeRps, "",
                       Detalhe(GrupoXml("ChaveRPS", Elemento("InscricaoPrestador", Inscricao()) +
                                                        Elemento("SerieRPS", Response.SerieRps) +
                                                        Elemento("NumeroRPS", Response.NumeroRps))));
    }

    void PrepararConsultaNFSe(TNFSeConsultaNFSeResponse &Response) override
    {
        // The city has no query by range, period or key: the first number is asked for.
        TtpConsulta &tipo = Response.InfConsultaNFSe.tpConsulta;
        if (tipo == tcPorFaixa || tipo == tcPorPeriodo || tipo == tcPorChave)
            tipo = tcPorNumero;
        TNFSeProviderProprio::PrepararConsultaNFSe(Response);
    }

    void PrepararConsultaNFSeporNumero(TNFSeConsultaNFSeResponse &Response) override
    {
        const std::string &numero = Response.InfConsultaNFSe.NumeroIniNFSe;
        if (Conferir(Response, {{numero.empty(), X108}}))
            Response.ArquivoEnvio = Pedido(ConfigMsgDados.ConsultarNFSe, "", Detalhe(ChaveNFe(numero)));
    }

    void PrepararConsultaNFSeServicoPrestado(TNFSeConsultaNFSeResponse &Response) override
    {
        const TInfConsultaNFSe &pedido = Response.InfConsultaNFSe;
        PrepararConsultaPorPeriodo(Response, ConfigMsgDados.ConsultarNFSeServicoPrestado, pedido.CNPJPrestador,
                                   pedido.IMPrestador, X137);
    }

    void PrepararConsultaNFSeServicoTomado(TNFSeConsultaNFSeResponse &Response) override
    {
        const TInfConsultaNFSe &pedido = Response.InfConsultaNFSe;
        PrepararConsultaPorPeriodo(Response, ConfigMsgDados.ConsultarNFSeServicoTomado, pedido.CNPJTomador,
                                   pedido.IMTomador, X127);
    }

    void PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        const std::string numero = SoNumeros(Response.InfCancelamento.NumeroNFSe);
        if (!Conferir(Response, {{numero.empty(), X108}}))
            return;
        const std::string assinatura =
            AssinarCampos(ZerosAEsquerda(SoNumeros(Emitente().InscMun), 8) + ZerosAEsquerda(numero, 12));
        Response.ArquivoEnvio = Pedido(ConfigMsgDados.CancelarNFSe, Elemento("transacao", "false"),
                                       Detalhe(ChaveNFe(numero) + Elemento("AssinaturaCancelamento", assinatura)));
    }

    // ------------------------------------------------------------ answers

    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            Response.NumeroLote = NumeroLote(raiz);
            const std::vector<TXmlNode> emitidas = Filhos(raiz, "ChaveNFeRPS");
            for (const TXmlNode no : emitidas)
                IncluirResumo(no, Response);
            if (!emitidas.empty())
                Response.ChaveNotaNacional = LerChaves(emitidas.front(), Response);
            DarPorAceito(Response);
            if (emitidas.empty() || static_cast<int>(emitidas.size()) < FAOwner.NotasFiscais.Count())
                ConferirSucesso(Response, Response.ModoEnvio == meTeste || !Response.NumeroLote.empty());
        });
    }

    void TratarRetornoConsultaSituacao(TNFSeConsultaSituacaoResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            Response.NumeroLote = NumeroLote(raiz);
            ConferirSucesso(Response);
            bool ok = false;
            const TSituacaoLoteRps situacao = StrToSituacaoLoteRps(ok, Response.Situacao);
            Response.DescSituacao = ok ? SituacaoLoteRpsToDescr(situacao) : "";
        });
    }

    void TratarRetornoConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response) override { LerNotas(Response); }
    void TratarRetornoConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override { LerNotas(Response); }
    void TratarRetornoConsultaNFSe(TNFSeConsultaNFSeResponse &Response) override
    {
        LerNotas(Response, Response.Metodo == tmConsultarNFSeServicoTomado);
    }
    void TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode) { ConferirSucesso(Response); });
    }

    void ProcessarMensagemErros(TXmlNode raiz, TNFSeWebserviceResponse &Response) override
    {
        const auto ler = [&](const std::string &tag, TNFSeEventoCollection &mensagens) {
            for (const TXmlNode no : Filhos(raiz, tag)) {
                const std::string descricao = TextoDoFilho(no, "Descricao");
                if (descricao.empty() && &mensagens == &Response.Alertas)
                    continue;
                const TXmlNode rps = Filho(no, "ChaveRPS");
                mensagens
                    .New(TextoDoFilho(no, "Codigo"), descricao,
                         rps ? "Numero/Série Rps: " + TextoDoFilho(rps, "NumeroRPS") + "/" +
                                   TextoDoFilho(rps, "SerieRPS")
                             : "")
                    .NumeroRps = TextoDoFilho(rps, "NumeroRPS");
            }
        };
        ler("Erro", Response.Erros);
        ler("Alerta", Response.Alertas);
        Response.Situacao = TextoDoFilho(Filho(raiz, "Cabecalho"), "Sucesso");
    }

private:
    bool Layout2() const { return VersaoDFe == "2"; }
    std::string Inscricao() const { return saopaulo::Inscricao(Emitente().InscMun, Layout2()); }

    void ConfigurarSchemas()
    {
        TConfigSchemas &s = ConfigSchemas;
        const auto nome = [this](const std::string &base) { return base + "_v0" + VersaoDFe + ".xsd"; };
        s.Teste = s.Recepcionar = s.RecepcionarSincrono = nome("PedidoEnvioLoteRPS");
        s.GerarNFSe = nome("PedidoEnvioRPS");
        s.ConsultarSituacao = nome("PedidoInformacoesLote");
        s.ConsultarLote = nome("PedidoConsultaLote");
        s.ConsultarNFSeRps = s.ConsultarNFSe = nome("PedidoConsultaNFe");
        s.ConsultarNFSeServicoPrestado = s.ConsultarNFSeServicoTomado = nome("PedidoConsultaNFePeriodo");
        s.CancelarNFSe = nome("PedidoCancelamentoNFe");
    }

    void ConfigurarMsgDados()
    {
        TConfigMsgDados &m = ConfigMsgDados;
        m.UsarNumLoteConsLote = m.GerarNSLoteRps = true;
        m.DadosCabecalho = VersaoDFe;
        const auto definir = [](TDocElement &D, const char *documento, const char *inf = "") {
            D.DocElemento = documento;
            D.InfElemento = inf;
        };
        definir(m.LoteRps, "PedidoEnvioLoteRPS", "RPS");
        definir(m.LoteRpsSincrono, "PedidoEnvioLoteRPS", "RPS");
        definir(m.GerarNFSe, "PedidoEnvioRPS");
        definir(m.ConsultarSituacao, "PedidoInformacoesLote");
        definir(m.ConsultarLote, "PedidoConsultaLote");
        definir(m.ConsultarNFSeRps, "PedidoConsultaNFe");
        definir(m.ConsultarNFSe, "PedidoConsultaNFe");
        definir(m.ConsultarNFSeServicoPrestado, "PedidoConsultaNFePeriodo");
        definir(m.ConsultarNFSeServicoTomado, "PedidoConsultaNFePeriodo");
        definir(m.CancelarNFSe, "PedidoCancelamentoNFe");
    }

    std::string Pedido(const TDocElement &D, const std::string &campos, const std::string &corpo = {}) const
    {
        const std::string remetente = GetCpfCnpj(Emitente().CNPJ, "", "CNPJ", "CPF");
        const std::string cabecalho = GrupoXml("Cabecalho", GrupoXml("CPFCNPJRemetente", remetente) + campos,
                                               " xmlns=\"\" Versao=\"" + VersaoDFe + "\"");
        return GrupoXml(D.DocElemento, cabecalho + corpo, D.xmlns.empty() ? "" : " xmlns=\"" + D.xmlns + "\"");
    }
    static std::string Detalhe(const std::string &conteudo) { return GrupoXml("Detalhe", conteudo, " xmlns=\"\""); }
    std::string ChaveNFe(const std::string &numero) const
    {
        return GrupoXml("ChaveNFe", Elemento("InscricaoPrestador", Inscricao()) + Elemento("NumeroNFe", numero));
    }

    void PrepararConsultaPorPeriodo(TNFSeConsultaNFSeResponse &Response, const TDocElement &D, const std::string &cnpj,
                                    const std::string &inscricao, const TErroDoMotor &semCnpj) const
    {
        const TInfConsultaNFSe &pedido = Response.InfConsultaNFSe;
        if (!Conferir(Response,
                      {{cnpj.empty(), semCnpj}, {pedido.DataInicial.Vazia(), X115}, {pedido.DataFinal.Vazia(), X116}}))
            return;
        const std::string registro = saopaulo::Inscricao(inscricao, Layout2());
        Response.ArquivoEnvio = Pedido(
            D, GrupoXml("CPFCNPJ", GetCpfCnpj(cnpj, "", "CNPJ", "CPF")) + ElementoOpcional("Inscricao", registro) +
                   ElementoData("dtInicio", pedido.DataInicial) + ElementoData("dtFim", pedido.DataFinal) +
                   Elemento("NumeroPagina", std::to_string(std::max(1, pedido.Pagina))));
    }

    // ------------------------------------------------------------ signatures of single fields

    std::string AssinarCampos(const std::string &campos) const
    {
        return FAOwner.SSL.CalcHash(ParaAnsi(campos), dgstSHA1, outBase64, true);
    }

    void GerarAssinaturaRps(TNotaFiscal &nota) const
    {
        const TNFSe &n = nota.NFSe;
        const TValores &valores = n.Servico.Valores;
        const auto retido = [](TnfseSituacaoTributaria iss) { return saopaulo::Retido(iss) ? "S" : "N"; };
        const auto pessoa = [](const std::string &cpfCnpj) {
            const std::string documento = SoLetrasENumeros(cpfCnpj, true);
            const std::size_t tamanho = documento.size();
            const char *indicador = tamanho == 0 ? "3" : tamanho <= 11 ? "1" : tamanho <= 14 ? "2" : "";
            return indicador + ZerosAEsquerda(documento, 14);
        };
        std::string campos =
            ZerosAEsquerda(SoNumeros(n.Prestador.IdentificacaoPrestador.InscricaoMunicipal), Layout2() ? 12 : 8) +
            CompletarADireita(Aparar(n.IdentificacaoRps.Serie), 5) + ZerosAEsquerda(n.IdentificacaoRps.Numero, 12) +
            DataParaTexto(n.DataEmissao, "yyyymmdd") + TipoTributacaoRPSToStr(n.TipoTributacaoRPS) +
            (n.StatusRps == srNormal ? "N" : "C") + retido(valores.IssRetido) +
            ValorAssinado(Layout2() ? saopaulo::ValorCobrado(valores) : valores.ValorServicos) +
            ValorAssinado(valores.ValorDeducoes) + ZerosAEsquerda(SoNumeros(n.Servico.ItemListaServico), 5) +
            pessoa(n.Tomador.IdentificacaoTomador.CpfCnpj);
        const TDadosIntermediario &intermediario = n.Intermediario;
        if (!SoLetrasENumeros(intermediario.Identificacao.CpfCnpj).empty()) {
            campos += pessoa(intermediario.Identificacao.CpfCnpj) + retido(intermediario.IssRetido);
            if (Layout2())
                campos += Aparar(intermediario.Identificacao.Nif);
        }
        nota.NFSe.Assinatura = AssinarCampos(campos);
    }

    // ------------------------------------------------------------ reading

    // Numbers of an issued invoice and of its RPS; returns the key of the national service.
    template <class T> static std::string LerChaves(TXmlNode no, T &destino)
    {
        const TXmlNode rps = Filho(no, "ChaveRPS"), nfe = Filho(no, "ChaveNFe");
        destino.SerieRps = TextoDoFilho(rps, "SerieRPS");
        destino.NumeroRps = TextoDoFilho(rps, "NumeroRPS");
        destino.NumeroNota = TextoDoFilho(nfe, "NumeroNFe");
        destino.CodigoVerificacao = TextoDoFilho(nfe, "CodigoVerificacao");
        return TextoDoFilho(nfe, "ChaveNotaNacional");
    }
    static const TNFSeResumoCollectionItem &IncluirResumo(TXmlNode no, TNFSeWebserviceResponse &Response)
    {
        TNFSeResumoCollectionItem &resumo = Response.Resumos.New();
        resumo.ChaveDFe = LerChaves(no, resumo);
        return resumo;
    }

    static std::string NumeroLote(TXmlNode raiz)
    {
        return TextoDoFilho(Filho(Filho(raiz, "Cabecalho"), "InformacoesLote"), "NumeroLote");
    }

    // soConfirma: the answer has no other result than its "Sucesso".
    static void ConferirSucesso(TNFSeWebserviceResponse &Response, bool soConfirma = true)
    {
        if (!IgualSemCaixa(Response.Situacao, "true") && Response.Situacao != "1")
            DarPorRecusado(Response, "O serviço não confirmou o pedido.");
        else if (soConfirma)
            DarPorConfirmado(Response);
    }

    void LerNotas(TNFSeWebserviceResponse &Response, bool deOutros = false)
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            const std::vector<TXmlNode> notas = Filhos(raiz, "NFe");
            if (notas.empty())
                Response.Erros.New(X203);
            for (const TXmlNode no : notas) {
                const TNFSeResumoCollectionItem &resumo = IncluirResumo(no, Response);
                if (!NumeroInformado(resumo.NumeroNota))
                    continue;
                // Invoices of other companies bear the same numbers as one's own.
                if (deOutros)
                    GuardarNfseRetornada(Response, {no.OuterXml(), ""});
                else
                    GuardarNfseRetornada(Response,
                                         {no.OuterXml(), resumo.NumeroNota, resumo.NumeroRps, resumo.SerieRps});
            }
        });
    }

    std::string VersaoDFe; // "1" or "2"
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderISSSaoPaulo>(TNFSeX &);
