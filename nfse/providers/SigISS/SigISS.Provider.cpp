#include "nfse/providers/SigISS/SigISS.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXProviderCom.h"
#include "nfse/core/NFSeXProviderProprio.h"

namespace {

constexpr char NsSigISS[] = "urn:sigiss_ws";
constexpr char NsSigISS103[] = "http://iss.londrina.pr.gov.br/ws/v1_03";

// The types of the answer's elements, whose prefixes only the envelope declares.
std::string NormalizarRetorno(std::string_view resposta)
{
    std::string texto(resposta);
    for (const char *atributo :
         {R"( xmlns:ns1="urn:sigiss_ws")", R"( xsi:type="tns:tcDadosNota")", R"( xsi:type="tns:tcRetornoNota")",
          R"( xsi:type="xsd:int")", R"( xsi:type="xsd:string")",
          R"( xsi:type="SOAP-ENC:Array" SOAP-ENC:arrayType="tns:tcEstruturaDescricaoErros[1]")",
          R"( xsi:type="tns:tcEstruturaDescricaoErros")"})
        texto = Trocar(texto, atributo, "");
    return texto;
}

class TNFSeXWebserviceSigISS : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o;
        o.Linhas = {
            {tmGerar, "GerarNota"}, {tmConsultarNFSe, "ConsultarNotaPrestador"}, {tmCancelarNFSe, "CancelarNota"}};
        o.SoapAction = NsSigISS;
        o.Acao = "{acao}#{op}";
        o.Declaracoes = DeclaracoesXsiXsd();
        o.Declaracoes.push_back("xmlns:urn=\"{acao}\"");
        o.Reparos = {ConverterEntidadesXml, NormalizarRetorno,       RetirarPrefixos,
                     RetirarDeclaracoesXml, RetirarEspacosEntreTags, EscaparEComercial};
        return o;
    }
};

class TNFSeXWebserviceSigISS103 : public TNFSeXWebserviceSigISS {
public:
    using TNFSeXWebserviceSigISS::TNFSeXWebserviceSigISS;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = TNFSeXWebserviceSigISS::Operacoes();
        o.SoapAction = NsSigISS103;
        o.Linha(tmConsultarNFSe)->Op = "ConsultarNfseServicoPrestado";
        return o;
    }
};

std::string Mensagem(const std::string &raiz, const std::string &ns, const std::string &conteudo)
{
    return GrupoXml(raiz, conteudo, " xmlns=\"" + ns + "\"");
}

} // namespace

class TNFSeProviderSigISS
    : public TProviderCom<TNFSeProviderProprio, TNFSeW_SigISS, TNFSeR_SigISS, TNFSeXWebserviceSigISS> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TNFSeProviderProprio::Configuracao();
        ConfigGeral.QuebradeLinha = "|";
        ConfigGeral.ModoEnvio = meUnitario;
        ConfigGeral.NumMaxRpsEnviar = 1;
        ConfigGeral.UseCertificateHTTP = false;
        ConfigGeral.Autenticacao.RequerLogin = true;
        TNFSeXServicosDispobilizados &s = ConfigGeral.ServicosDisponibilizados;
        s.EnviarUnitario = s.ConsultarNfse = s.CancelarNfse = true;
        SetXmlNameSpace(NsSigISS);
        ConfigSchemas.Validar = false;
    }

protected:
    // ------------------------------------------------------------ requests

    std::string Credenciais(bool comUsuario = false) const
    {
        const TEmitenteConfNFSe &emitente = Emitente();
        return Elemento("ccm", Aparar(emitente.InscMun)) + Elemento("cnpj", Aparar(emitente.CNPJ)) +
               (comUsuario ? Elemento("cpf", Aparar(emitente.WSUser)) : "") +
               Elemento("senha", Aparar(emitente.WSSenha));
    }

    void PrepararConsultaNFSeporNumero(TNFSeConsultaNFSeResponse &Response) override
    {
        const std::string &numero = Response.InfConsultaNFSe.NumeroIniNFSe;
        if (Conferir(Response, {{numero.empty(), X108}}))
            Response.ArquivoEnvio = Mensagem("ConsultarNotaPrestador", NsSigISS,
                                             GrupoXml("DadosPrestador", Credenciais()) + Elemento("Nota", numero));
    }

    void PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        const TInfCancelamento &pedido = Response.InfCancelamento;
        if (!Conferir(Response, {{pedido.NumeroNFSe.empty(), X108},
                                 {pedido.CodCancelamento.empty(), X109},
                                 {pedido.MotCancelamento.empty(), X110}}))
            return;
        const std::string nota = Elemento("nota", pedido.NumeroNFSe) + Elemento("cMotivo", pedido.CodCancelamento) +
                                 Elemento("xMotivo", pedido.MotCancelamento) + Elemento("email", pedido.email);
        Response.ArquivoEnvio = Mensagem("CancelarNota", NsSigISS, GruposDoCancelamento(nota));
    }

    virtual std::string GruposDoCancelamento(const std::string &nota) const
    {
        return GrupoXml("DadosCancelaNota", Credenciais() + nota);
    }

    // ------------------------------------------------------------ answers

    // The list of errors also holds the remarks of a success.
    void ProcessarMensagemErros(TXmlNode raiz, TNFSeWebserviceResponse &Response) override
    {
        const TXmlNode lista = Filho(raiz, {"DescricaoErros", "Mensagens"});
        const std::string resultado = TextoDoFilho(Filho(raiz, "RetornoNota"), "Resultado");
        const bool recusado = !resultado.empty() && resultado != "1";
        for (const TXmlNode no : Filhos(lista ? lista : raiz, "item")) {
            const std::string codigo = TextoDoFilho(no, "id"), erro = TextoDaMensagem(Filho(no, "DescricaoErro")),
                              processo = TextoDaMensagem(Filho(no, "DescricaoProcesso"));
            const std::string texto = processo + " " + erro;
            const bool boaNoticia = !DizRecusa(texto) && (resultado == "1" || ContemSemCaixa(texto, "sucesso") ||
                                                          ContemSemCaixa(texto, "sem erro"));
            const bool alerta = !recusado && (boaNoticia || codigo.starts_with('A'));
            if (!(processo + erro).empty())
                (alerta ? Response.Alertas : Response.Erros)
                    .New(codigo, processo.empty() ? erro : processo, processo.empty() ? "" : erro);
        }
    }

    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            const TXmlNode retorno = Filho(raiz, "RetornoNota");
            LerResultado(retorno, Response);
            Response.Protocolo = Response.CodigoVerificacao = TextoDoFilho(retorno, "autenticidade");
        });
    }

    void TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        LerResposta(Response,
                    [&](TXmlNode raiz) { Response.SucessoCanc = LerResultado(Filho(raiz, "RetornoNota"), Response); });
    }

    void TratarRetornoConsultaNFSeporNumero(TNFSeConsultaNFSeResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            const TXmlNode nota = Filho(raiz, "DadosNota");
            Response.Situacao = TextoDoFilho(nota, "StatusNFe");
            Response.Protocolo = TextoDoFilho(nota, "autenticidade");
            GuardarSeEmitida({raiz.OuterXml(), TextoDoFilho(nota, "nota"), TextoDoFilho(nota, "num_rps")}, Response);
        });
    }

    // A refused query comes with the elements of an invoice too.
    void GuardarSeEmitida(const TNfseRetornada &nfse, TNFSeWebserviceResponse &Response)
    {
        if (NumeroInformado(nfse.NumeroNFSe))
            GuardarNfseRetornada(Response, nfse);
    }

private:
    // The status decides, whatever the list of errors holds.
    bool LerResultado(TXmlNode retorno, TNFSeWebserviceResponse &Response)
    {
        if (!retorno)
            return false;
        Response.Situacao = TextoDoFilho(retorno, "Resultado");
        Response.NumeroNota = TextoDoFilho(retorno, "Nota");
        Response.Link = sigiss::LinkImpressao(retorno);
        if (Response.Situacao.empty()) // no verdict: the number tells, or the words
            return DizQueCancelou(TextoDaMensagem(retorno));
        if (Response.Situacao != "1") {
            DarPorRecusado(Response, "O provedor recusou o pedido.");
            return false;
        }
        DarPorAceito(Response);
        return true;
    }
};

class TNFSeProviderSigISS101 : public TNFSeProviderSigISS {
public:
    using TNFSeProviderSigISS::TNFSeProviderSigISS;

protected:
    std::string GruposDoCancelamento(const std::string &nota) const override
    {
        return GrupoXml("DadosPrestador", Credenciais()) + GrupoXml("DescricaoCancelaNota", nota);
    }
};

class TNFSeProviderSigISS103
    : public TProviderCom<TNFSeProviderSigISS, TNFSeW_SigISS103, TNFSeR_SigISS, TNFSeXWebserviceSigISS103> {
public:
    using TProviderCom::TProviderCom;

protected:
    void PrepararConsultaNFSeporNumero(TNFSeConsultaNFSeResponse &Response) override
    {
        const std::string &numero = Response.InfConsultaNFSe.NumeroIniNFSe;
        if (Conferir(Response, {{numero.empty(), X108}}) && ConferirLogin(Response))
            Response.ArquivoEnvio = Mensagem(
                "ConsultarNfseServicoPrestado", NameSpaceDaCidade(NsSigISS103),
                GrupoXml("ConsultarNfseServicoPrestadoEnvio", Credenciais(true) + Elemento("numero_nfse", numero)));
    }

    void PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        const TInfCancelamento &pedido = Response.InfCancelamento;
        if (!Conferir(Response, {{pedido.NumeroNFSe.empty(), X108}, {pedido.CodCancelamento.empty(), X109}}))
            return;
        const std::string nota = Elemento("nota", pedido.NumeroNFSe) +
                                 Elemento("cod_cancelamento", pedido.CodCancelamento) + Elemento("email", pedido.email);
        Response.ArquivoEnvio = Mensagem("CancelarNota", NameSpaceDaCidade(NsSigISS103),
                                         GrupoXml("DescricaoCancelaNota", Credenciais(true) + nota));
    }

    void TratarRetornoConsultaNFSeporNumero(TNFSeConsultaNFSeResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            const TXmlNode espelho = Filho(Filho(raiz, "RetornoNota"), "EspelhoNfse");
            const TXmlNode identificacao = Filho(Filho(espelho, "Nfse"), "IdentificacaoNfse");
            Response.Protocolo = TextoDoFilho(identificacao, "CodigoVerificacao");
            Response.Situacao = TextoDoFilho(identificacao, "StatusNfse");
            if (const TXmlNode dados = Filho(Filho(espelho, "Nfse"), "DadosNfse"))
                GuardarSeEmitida(
                    {espelho.OuterXml(), TextoDoFilho(identificacao, "Numero"), TextoDoFilho(dados, "RpsNumero")},
                    Response);
        });
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderSigISS>(TNFSeX &);
template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderSigISS101>(TNFSeX &);
template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderSigISS103>(TNFSeX &);
