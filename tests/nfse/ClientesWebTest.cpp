// A small provider for each client family: prepared, signed, sent to a real server and answered.

#include "dfe/DFeArquivos.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXProviderCom.h"
#include "nfse/core/NFSeXProviderProprio.h"
#include "nfse/model/NFSeXProvedores.h"
#include "tests/apoio/Apoio.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>

using testing::AllOf;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

namespace {

class TEscritor : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    bool GerarXml() override
    {
        TXmlNode rps = CreateElement("Rps");
        Document.SetRoot(rps);
        TXmlNode inf = rps.AddChild("InfRps");
        inf.SetAttribute("Id", "R" + NFSe->IdentificacaoRps.Numero);
        inf.AppendChild(AddNode(tcStr, "#1", "Numero", 1, 15, 1, NFSe->IdentificacaoRps.Numero));
        inf.AppendChild(AddNode(tcStr, "#2", "Tomador", 1, 100, 1, NFSe->Tomador.RazaoSocial));
        inf.AppendChild(AddNode(tcStr, "#3", "Cnpj", 14, 14, 0, CNPJEmitente));
        inf.AppendChild(AddNode(tcStr, "#4", "FraseSecreta", 4, 20, 0, FraseSecreta));
        return true;
    }
};

class TLeitor : public TNFSeRClass {
public:
    using TNFSeRClass::TNFSeRClass;
    bool LerXml() override
    {
        Document.LoadFromXml(Arquivo);
        tpXML = txmlNFSe;
        NFSe->Numero = ObterConteudo(Filho(Document.Root(), "Numero"), tcStr).Texto();
        return true;
    }
};

template <class TBase> class TCliente : public TBase {
public:
    using TBase::TBase;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o;
        o.Acao = "urn:teste/{op}";
        o.Linhas = {{.Metodo = tmRecepcionar, .Op = "EnviarLote", .Resposta = "EnviarLoteResposta"},
                    {.Metodo = tmGerarToken, .Op = "Entrar"}};
        if (this->TemEnvelopeSoap()) {
            o.Corpo = "<t:{op}><dados>{msg:texto}</dados><senha>{senha}</senha></t:{op}>";
            o.Retorno = {"retorno", "{resposta}"};
            o.Declaracoes = {"xmlns:t=\"urn:teste\""};
        }
        return o;
    }
    void DefinirCabecalhosHttp(THeaderReq &cabecalhos) const override
    {
        const TEmitenteConfNFSe &emitente = this->FPDFeOwner.Configuracoes.Geral.Emitente;
        cabecalhos.AddHeader("Authorization", AutorizacaoBasic(emitente.WSUser, emitente.WSSenha));
        cabecalhos.AddHeader("Resumo", this->Provedor().Segredo("0a1b2c3d4e"));
    }
    std::string TratarXmlRetornado(const std::string &resposta) const override
    {
        return ConverterEntidadesXml(TBase::TratarXmlRetornado(resposta));
    }
};

std::string TipoDoTeste;

template <class TBase> class TProvedor
    : public TProviderCom<TNFSeProviderProprio, TEscritor, TLeitor, TCliente<TBase>> {
public:
    using TPai = TProviderCom<TNFSeProviderProprio, TEscritor, TLeitor, TCliente<TBase>>;
    using TPai::TPai;
    void Configuracao() override
    {
        TPai::Configuracao();
        this->MimeType = TipoDoTeste;
        this->ConfigGeral.ModoEnvio = meLoteAssincrono;
        this->ConfigGeral.ConsultaLote = false;
        this->ConfigGeral.ServicosDisponibilizados.EnviarLoteAssincrono = true;
        this->ConfigAssinar.Rps = true;
        this->ConfigSchemas.Validar = false;
    }

protected:
    void GerarMsgDadosEmitir(TNFSeEmiteResponse &R, TNFSeParamsResponse &P) override
    {
        R.ArquivoEnvio = "<" + P.TagEnvio + "><LoteRps" + P.IdAttr + ">" + P.Xml + "</LoteRps></" + P.TagEnvio + ">";
    }
    void PrepararGerarToken(TNFSeGerarTokenResponse &R) override { R.ArquivoEnvio = "<Entrar/>"; }
    void TratarRetornoGerarToken(TNFSeGerarTokenResponse &R) override { R.Token = R.ArquivoRetorno; }
    void TratarRetornoEmitir(TNFSeEmiteResponse &R) override
    {
        this->LerResposta(
            R, [&](TXmlNode raiz) { R.Protocolo = LerConteudoTipado(Filho(raiz, "Protocolo"), tcStr).Texto(); });
    }
};

constexpr char Envelope[] = "<soap:Envelope xmlns:soap=\"http://schemas.xmlsoap.org/soap/envelope/\"><soap:Body>"
                            "<resposta><retorno>%s</retorno></resposta></soap:Body></soap:Envelope>";
constexpr char Aceito[] = "<EnviarLoteResposta><Protocolo>P-7 &amp; Cia</Protocolo></EnviarLoteResposta>";

class ClientesWeb : public testing::Test {
public:
    ClientesWeb() : Servidor(IniciarServidor(Pasta)) { Pasta.Gravar("pfx/1A2B3C4D.pfx", Certificado.PFX("")); }

    // A new component whose city has a provider on that client family.
    template <class TBase> void Usar()
    {
        static const TLinhaDeProvedor tabela[] = {{proBetha, Qualquer, Qualquer, Criar<TProvedor<TBase>>}};
        TNFSeXProviderManager::Registrar(tabela);
        Componente = std::make_unique<TNFSeX>();
        TConfiguracoesNFSe &c = Componente->Configuracoes;
        c.Certificados.PastaCertificados = Pasta.Caminho() + "/pfx";
        c.Certificados.NumeroSerie = "1a2b3c4d";
        c.Geral.Emitente.WSUser = "usuario";
        c.Geral.Emitente.WSSenha = "se\"nha<9";
        c.Arquivos.PathGer = Pasta.Caminho() + "/logs";
        c.Geral.Salvar = c.WebServices.Salvar = true;
        c.WebServices.Params = "[3550308]\nNome=São Paulo\nUF=SP\nProvedor=Betha\nHomRecepcionar=http://127.0.0.1:" +
                               std::to_string(Servidor->Porta()) + "/arquivo/resposta\n";
        c.Geral.SetCodigoMunicipio(3550308);
        Componente->AoRegistrarLog = [this](const std::string &linha) {
            Log += linha;
            return false;
        };
    }

    const TNFSeEmiteResponse &Emitir(const std::string &resposta)
    {
        Pasta.Gravar("resposta", resposta);
        Componente->NotasFiscais.Clear();
        TNFSe &nota = Componente->NotasFiscais.New().NFSe;
        nota.IdentificacaoRps.Numero = "12";
        nota.Tomador.RazaoSocial = "SILVA & FILHOS";
        Componente->Emitir("5");
        return Componente->WebService.Emite;
    }

    // All that a person may come to read of an operation.
    std::string Rastro(const TNFSeWebserviceResponse &R) const
    {
        std::string texto = Log + R.EnvelopeEnvio + R.EnvelopeRetorno + R.ReqHeaders;
        for (const TNFSeEventoCollection *mensagens : {&R.Erros, &R.Alertas})
            for (const TNFSeEventoCollectionItem &m : *mensagens)
                texto += m.Descricao + m.Correcao;
        for (const auto &arquivo : std::filesystem::directory_iterator(Pasta.Caminho() + "/logs"))
            texto += LerTudo(arquivo.path().string());
        return texto;
    }

    struct TPedido {
        std::string Tipo, Acao, Corpo;
        bool TemAcao = false;
    };
    TPedido Pedido() const
    {
        const TJsonValor json = TJsonValor::Ler(LerTudo(Pasta.Caminho() + "/resposta.json"));
        const TJsonValor &cabecalhos = json["cabecalhos"];
        return {cabecalhos["content-type"].Texto(), cabecalhos["soapaction"].Texto(),
                DecodificarBase64(json["corpo"].Texto()), cabecalhos.Tem("soapaction")};
    }

    // The signed document as the service gets it after decoding its text once.
    void ConferirAssinatura(std::string rps) const
    {
        const TSaidaPrograma saida =
            Rodar({"xmlsec1", "--verify", "--id-attr:Id", "InfRps", "--trusted-pem",
                   Pasta.Gravar("ac.pem", Certificado.Certificado()), Pasta.Gravar("rps.xml", rps)});
        EXPECT_THAT(saida.Texto, HasSubstr("OK")) << rps;
    }

    TPastaTemporaria Pasta;
    TCertificadoTeste Certificado{{.Nome = "EMPRESA TESTE", .Autoridade = true}};
    std::unique_ptr<TServidor> Servidor;
    std::unique_ptr<TNFSeX> Componente;
    std::string Log;
};

std::string DentroDoSoap(const std::string &documento) { return Trocar(Envelope, "%s", EmbutirComoTexto(documento)); }

TEST_F(ClientesWeb, CadaFamiliaEnviaNaSuaForma)
{
    struct TCaso {
        const char *Nome;
        void (ClientesWeb::*Usar)();
        std::string Tipo;                       // content type that the provider asks for
        std::string TipoEnviado, Acao, Comecos; // what the server gets
        bool Soap;
    };
    const std::string soap11 = "<soapenv:Envelope xmlns:soapenv=\"http://schemas.xmlsoap.org/soap/envelope/\" "
                               "xmlns:t=\"urn:teste\"><soapenv:Header/><soapenv:Body><t:EnviarLote><dados>&lt;";
    const std::string soap12 =
        Trocar(soap11, "http://schemas.xmlsoap.org/soap/envelope/", "http://www.w3.org/2003/05/soap-envelope");
    const std::string acao = "urn:teste/EnviarLote", json = "application/json", mensagem = "<EnviarLoteRpsEnvio>";
    for (const TCaso &c : {
             TCaso{"Soap11", &ClientesWeb::Usar<TNFSeXWebserviceSoap11>, "text/xml", "text/xml", acao, soap11, true},
             TCaso{"Soap12", &ClientesWeb::Usar<TNFSeXWebserviceSoap12>, "text/xml",
                   "application/soap+xml;action=\"" + acao + "\"", "", soap12, true},
             TCaso{"NoSoap", &ClientesWeb::Usar<TNFSeXWebserviceNoSoap>, "text/xml", "text/xml", acao, mensagem, false},
             TCaso{"Rest", &ClientesWeb::Usar<TNFSeXWebserviceRest>, "application/xml", "application/xml", "", mensagem,
                   false},
             TCaso{"Rest2", &ClientesWeb::Usar<TNFSeXWebserviceRest2>, "text/xml", json, "", "{\"xml\": \"<Enviar",
                   false},
             TCaso{"Multi1", &ClientesWeb::Usar<TNFSeXWebserviceMulti1>, "text/xml",
                   "multipart/form-data; boundary=", acao, "--", false},
             TCaso{"Multi2", &ClientesWeb::Usar<TNFSeXWebserviceMulti2>, "text/xml",
                   "multipart/form-data; boundary=", acao, "------=_Part_3_", false},
             TCaso{"Misto1", &ClientesWeb::Usar<TNFSeXWebserviceMisto1>, "text/xml", "text/xml", acao, soap11, true},
             TCaso{"Misto3", &ClientesWeb::Usar<TNFSeXWebserviceMisto3>, json, json, acao, mensagem, false},
             TCaso{"Misto4", &ClientesWeb::Usar<TNFSeXWebserviceMisto4>, json, json, acao, mensagem, false},
         }) {
        SCOPED_TRACE(c.Nome);
        TipoDoTeste = c.Tipo;
        (this->*c.Usar)();
        const TNFSeEmiteResponse &emite = Emitir(c.Soap ? DentroDoSoap(Aceito) : Aceito);
        ASSERT_EQ(emite.Erros.Count(), 0U) << emite.Erros.Items[0].Descricao;
        EXPECT_TRUE(emite.Sucesso);
        EXPECT_EQ(emite.Protocolo, "P-7 & Cia");

        const TPedido pedido = Pedido();
        EXPECT_THAT(pedido.Tipo, StartsWith(c.TipoEnviado));
        EXPECT_EQ(pedido.Acao, c.Acao);
        EXPECT_THAT(pedido.Corpo, StartsWith(c.Comecos));

        // What arrives is the document as it was signed, "&" in the name included.
        std::string rps = pedido.Corpo;
        if (c.Soap)
            rps = Trocar(RestaurarEscapes(rps), "&amp;amp;", "&amp;");
        else if (c.TipoEnviado == json && pedido.Corpo.front() == '{')
            rps = TJsonValor::Ler(rps)["xml"].Texto();
        rps = "<Rps" + TextoEntre(rps, "<Rps", "</Rps>") + "</Rps>";
        EXPECT_THAT(rps, HasSubstr("SILVA &amp; FILHOS"));
        ConferirAssinatura(rps);
    }
}

TEST_F(ClientesWeb, SenhasNaoFicamNosArquivos)
{
    TipoDoTeste = "text/xml";
    Usar<TNFSeXWebserviceSoap11>();
    const TNFSeEmiteResponse &emite = Emitir(DentroDoSoap(Aceito));
    EXPECT_THAT(Pedido().Corpo, HasSubstr("<senha>se\"nha&lt;9</senha>"));
    EXPECT_THAT(LerTudo(Pasta.Caminho() + "/logs/5-env-lot-soap.xml"), HasSubstr("<senha>***</senha>"));
    EXPECT_THAT(emite.EnvelopeEnvio, HasSubstr("<senha>***</senha>"));
}

TEST_F(ClientesWeb, ServicoQueCitaOPedidoNaoRevelaASenha)
{
    TipoDoTeste = "text/xml";
    const auto falha = [](const std::string &texto) {
        return Trocar(DentroDoSoap(""), "<resposta><retorno></retorno></resposta>",
                      "<soap:Fault>" + Elemento("faultstring", texto) + "</soap:Fault>");
    };
    const auto recusa = [](const std::string &texto) { return ListaDeMensagem(texto, "0a1b2c3d4e"); };
    for (const auto usar : {&ClientesWeb::Usar<TNFSeXWebserviceSoap11>, &ClientesWeb::Usar<TNFSeXWebserviceMulti1>,
                            &ClientesWeb::Usar<TNFSeXWebserviceRest2>})
        for (const std::string senha : {"q~Zk", "q~Zk&<\"ção"}) {
            (this->*usar)();
            Componente->Configuracoes.Geral.Emitente.WSSenha = senha;
            Emitir(Aceito);
            const std::string pedido = Pedido().Corpo, login = AutorizacaoBasic("usuario", senha).substr(6);
            const std::string citado = "Login " + login + " recusado: " + pedido;
            for (const std::string &resposta : {falha(pedido), falha(citado), recusa(pedido), recusa(citado), citado}) {
                SCOPED_TRACE(resposta);
                const TNFSeEmiteResponse &emite = Emitir(resposta);
                EXPECT_THAT(Rastro(emite), AllOf(Not(HasSubstr("q~Zk")), Not(HasSubstr(login))));
            }
        }

    // A value that the system derived; the code of an error is never touched.
    const TNFSeEmiteResponse &emite = Emitir(recusa("Resumo 0a1b2c3d4e errado"));
    ASSERT_EQ(emite.Erros.Count(), 1U);
    EXPECT_EQ(emite.Erros.Items[0].Descricao, "Resumo *** errado");
    EXPECT_EQ(emite.Erros.Items[0].Codigo, "0a1b2c3d4e");
}

TEST_F(ClientesWeb, TokenFicaOcultoENaoPassaAOutraEmpresa)
{
    TipoDoTeste = "text/xml";
    Usar<TNFSeXWebserviceRest>();
    const TNFSeGerarTokenResponse &token = Componente->WebService.GerarToken;
    Pasta.Gravar("resposta", "eyJhbGciOi");
    Componente->GerarToken();
    EXPECT_THAT(Rastro(token), Not(HasSubstr("eyJhbGciOi")));
    EXPECT_THAT(Rastro(Emitir(ListaDeMensagem("eyJhbGciOi expirou", "E1"))),
                AllOf(HasSubstr("*** expirou"), Not(HasSubstr("eyJhbGciOi"))));
    EXPECT_EQ(token.Token, "eyJhbGciOi");

    Componente->Configuracoes.Geral.Emitente.CNPJ = "11222333000181";
    Emitir(Aceito);
    EXPECT_EQ(token.Token, "");
}

TEST_F(ClientesWeb, RpsGravadoPerdeSoOsSegredos)
{
    TipoDoTeste = "text/xml";
    Usar<TNFSeXWebserviceRest>();
    TConfiguracoesNFSe &c = Componente->Configuracoes;
    c.Geral.Emitente.CNPJ = "12345678000195";
    c.Geral.Emitente.WSSenha = "123456";
    c.Geral.Emitente.WSFraseSecr = "q~Z"; // too short: the writer complains
    c.Arquivos.Salvar = true;
    c.Arquivos.PathSalvar = Pasta.Caminho() + "/salvos";
    Emitir(Aceito);
    const TNotaFiscal &nota = Componente->NotasFiscais.Items(0);
    EXPECT_THAT(Pedido().Corpo, HasSubstr("<Cnpj>12345678000195</Cnpj><FraseSecreta>q~Z<"));
    EXPECT_THAT(nota.Alertas, testing::ElementsAre(Not(HasSubstr("q~Z"))));
    Componente->NotasFiscais.New().XmlRps = "<Rps/>";
    Componente->NotasFiscais.GravarXML(Pasta.Caminho() + "/copia.xml");
    EXPECT_EQ(LerTudo(Pasta.Caminho() + "/copia-2.xml"), "<Rps/>");
    for (const std::string &arquivo : {nota.NomeArqRps, Pasta.Caminho() + "/copia.xml"})
        EXPECT_EQ(LerTudo(arquivo), Trocar(nota.XmlRps, "q~Z", "***"));

    Componente->GeraLote("6");
    EXPECT_THAT(LerTudo(Componente->WebService.Emite.NomeArq), HasSubstr("<FraseSecreta>q~Z<"));
}

TEST_F(ClientesWeb, AvisosDoProgramaNaoPerdemOEnvio)
{
    TipoDoTeste = "text/xml";
    Usar<TNFSeXWebserviceSoap11>();
    Emitir(DentroDoSoap(Aceito));
    // What shows the status or writes the log may fail after the service has accepted.
    Componente->AoMudarStatus = [] { throw EDFeException("janela fechada"); };
    Componente->AoRegistrarLog = [](const std::string &) -> bool { throw EDFeException("disco cheio"); };
    // Sent again with the number that the former answer holds.
    Componente->Emitir(Componente->WebService.Emite.NumeroLote);
    EXPECT_TRUE(Componente->WebService.Emite.Sucesso);
    EXPECT_EQ(Componente->WebService.Emite.NumeroLote, "5");
    EXPECT_EQ(Componente->WebService.Emite.Protocolo, "P-7 & Cia");
}

TEST_F(ClientesWeb, CaminhoDaRespostaPassaPorDocumentosEmTexto)
{
    class TAberto : public TNFSeXWebserviceSoap11 {
    public:
        using TNFSeXWebserviceSoap11::ExtrairRetorno;
        using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;
    };
    Usar<TNFSeXWebserviceSoap11>();
    const TAberto cliente(*Componente, tmGerar, "", "POST", "text/xml");
    const std::string dentro = "<lote><nota><n>1</n></nota></lote>";
    for (const std::string &texto : {dentro, EnvolverEmCDATA(dentro), EmbutirComoTexto(dentro)})
        EXPECT_EQ(cliente.ExtrairRetorno("<r><return>" + texto + "</return></r>", {"return", "lote", "nota"}),
                  "<nota><n>1</n></nota>");
}

TEST_F(ClientesWeb, JsonChegaComoVeio)
{
    TipoDoTeste = "application/json";
    Usar<TNFSeXWebserviceRest>();
    const std::string json = R"({"descricao":"A & B, 1 < 2 <joao@x.br>"})";
    EXPECT_EQ(Emitir(json).ArquivoRetorno, json);
}

TEST_F(ClientesWeb, FalhaDoServicoNaoPassaPorSucesso)
{
    struct TCaso {
        const char *Nome;
        std::string Resposta, Codigo, Texto;
    };
    TipoDoTeste = "text/xml";
    Usar<TNFSeXWebserviceSoap11>();
    for (const TCaso &c : {
             TCaso{"fault",
                   Trocar(DentroDoSoap(""), "<resposta><retorno></retorno></resposta>",
                          "<soap:Fault><faultcode>soap:Server</faultcode><faultstring>Fora do ar</faultstring>"
                          "</soap:Fault>"),
                   "X999", "Erro de Conexão: soap:Server - Fora do ar"},
             TCaso{"html", "<html><body>Manutenção</body></html>", "X999", "Erro HTTP: 200"},
             TCaso{"vazio", "", "X999", "WebService retornou um XML vazio."},
             TCaso{"recusa",
                   DentroDoSoap("<EnviarLoteResposta><ListaMensagemRetorno><MensagemRetorno><Codigo>E10</Codigo>"
                                "<Mensagem>RPS repetido</Mensagem></MensagemRetorno></ListaMensagemRetorno>"
                                "</EnviarLoteResposta>"),
                   "E10", "RPS repetido"},
         }) {
        SCOPED_TRACE(c.Nome);
        const TNFSeEmiteResponse &emite = Emitir(c.Resposta);
        EXPECT_FALSE(emite.Sucesso);
        ASSERT_EQ(emite.Erros.Count(), 1U);
        EXPECT_EQ(emite.Erros.Items[0].Codigo, c.Codigo);
        EXPECT_THAT(emite.Erros.Items[0].Descricao, HasSubstr(c.Texto));
        EXPECT_EQ(Componente->Status(), stNFSeIdle);
    }
}

TEST_F(ClientesWeb, OperacaoSemEnderecoOuSemPassoDizQual)
{
    TipoDoTeste = "text/xml";
    Usar<TNFSeXWebserviceSoap11>();
    Componente->Configuracoes.WebServices.Ambiente = taProducao;
    Componente->Configuracoes.Geral.SetCodigoMunicipio(3550308);
    EXPECT_THAT(Emitir(Aceito).Erros.Items[0].Descricao, HasSubstr("Não informado a URL de Produção"));

    try {
        Componente->ConsultarSituacao("1");
        FAIL();
    } catch (const EDFeException &e) {
        EXPECT_STREQ(e.what(), "Serviço Consulta Situação não implementado para este provedor.");
    }
    EXPECT_EQ(Componente->Status(), stNFSeIdle);
}

TEST_F(ClientesWeb, NotaDevolvidaVaiParaORpsCerto)
{
    class TAberto : public TProvedor<TNFSeXWebserviceSoap11> {
    public:
        using TProvedor::GuardarNfseRetornada;
        using TProvedor::TNfseRetornada;
        using TProvedor::TProvedor;
    };
    Usar<TNFSeXWebserviceSoap11>();
    TAberto provedor(*Componente);
    TNFSeConsultaLoteRpsResponse R;
    for (const char *serie : {"A", "B"}) {
        TNFSe &nota = Componente->NotasFiscais.New().NFSe;
        nota.IdentificacaoRps.Numero = "7";
        nota.IdentificacaoRps.Serie = serie;
        nota.Numero = "7"; // a draft's own number is no NFS-e number
    }
    const auto guardar = [&](const char *numero, const char *rps, const char *serie) {
        const std::string xml = "<Nfse><Numero>" + std::string(numero) + "</Numero></Nfse>";
        const TNotaFiscal *nota =
            &provedor.GuardarNfseRetornada(R, {.Xml = xml, .NumeroNFSe = numero, .NumeroRps = rps, .SerieRps = serie});
        int i = 0;
        while (&Componente->NotasFiscais.Items(i) != nota)
            ++i;
        return i;
    };
    EXPECT_EQ(guardar("900", "007", "B"), 1);
    EXPECT_EQ(guardar("901", "7", "A"), 0);
    EXPECT_EQ(guardar("900", "", ""), 1);   // again, without its RPS
    EXPECT_EQ(guardar("7", "", ""), 2);     // another program's
    EXPECT_EQ(guardar("950", "7", "B"), 3); // that RPS has its invoice already

    // An issued invoice that cannot be read is kept by its number.
    const TNotaFiscal &quebrada = provedor.GuardarNfseRetornada(R, {.Xml = "<Nfse><Num", .NumeroNFSe = "960"});
    EXPECT_EQ(quebrada.NFSe.Numero, "960");
    EXPECT_THAT(quebrada.XmlNfse(), HasSubstr("<Nfse><Num"));
    EXPECT_EQ(R.Erros.Count(), 0U);
    EXPECT_GE(R.Alertas.Count(), 1U);

    // Each keeps its own file.
    Componente->Configuracoes.Arquivos.NomeLongoNFSe = true;
    TNFSe quinze, dezesseis;
    quinze.Numero = "2026/15";
    dezesseis.Numero = "2026/16";
    EXPECT_NE(provedor.IdDoArquivo(quinze), provedor.IdDoArquivo(dezesseis));
}

} // namespace
