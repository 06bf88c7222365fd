// What holds for every row of the provider table, with nothing to write per provider: see "The contract" in
// docs/provedores.md. One system: ContratoTest --gtest_filter='*/Betha*'

#include "dfe/DFeArquivos.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeXProviderBase.h"
#include "nfse/model/NFSeXProvedores.h"
#include "nfse/providers/Provedores.h"
#include "tests/apoio/provedores/Ensaio.h"
#include "tests/apoio/provedores/Linhas.h"
#include "tests/apoio/provedores/Operacoes.h"
#include "tests/apoio/provedores/Respostas.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <optional>
#include <regex>

namespace {

namespace fs = std::filesystem;
using TRespostas = std::vector<TRespostaDeTeste>;

// ---------------------------------------------------------------- one run of an operation

const std::string Sinais = "& <b> \"c\" 'd'";
// However a secret is escaped or encoded for an address, its mark shows.
const std::string Marca = "Zq7Xk1w", SenhaCurta = "Z~q7";
const std::string Usuario = "josé " + Sinais, Senha = "maçã " + Sinais + Marca;

struct TOpcoes {
    std::string Senha = ::Senha;
    bool Gravar = false;
    std::function<void(TNFSe &)> Mudar = {}; // each invoice
};

class TExecucao {
public:
    TExecucao(const TCaso &caso, TRespostas respostas, const TOpcoes &opcoes = {})
        : FEnsaio(ComCredenciais(caso, opcoes.Senha)), FSenha(opcoes.Senha)
    {
        TNFSeX &componente = FEnsaio.Componente;
        TConfiguracoesNFSe &c = componente.Configuracoes;
        c.WebServices.AguardarConsultaRet = c.WebServices.IntervaloTentativas = 0;
        c.WebServices.Tentativas = 1;
        c.Geral.ConsultaLoteAposEnvio = c.Geral.ConsultaAposCancelar = false;
        if (opcoes.Gravar) {
            c.Geral.Salvar = c.WebServices.Salvar = c.Arquivos.Salvar = true;
            c.Arquivos.PathGer = c.Arquivos.PathSalvar = FPasta.emplace().Caminho();
        }
        for (TNotaFiscal &nota : componente.NotasFiscais)
            nota.NFSe.Prestador.RazaoSocial = nota.NFSe.Tomador.RazaoSocial = nota.NFSe.Servico.Discriminacao =
                "Ávila " + Sinais;
        if (opcoes.Mudar)
            for (TNotaFiscal &nota : componente.NotasFiscais)
                opcoes.Mudar(nota.NFSe);
        componente.AoRegistrarLog = [this](const std::string &mensagem) { return FLog += mensagem + "\n", false; };
        try {
            Resposta = FEnsaio.Executar(std::move(respostas));
        } catch (const std::exception &e) {
            Excecao = e.what();
        }
        Pedidos = FEnsaio.Pedidos();
    }

    TNFSeWebserviceResponse Resposta;
    std::string Excecao;
    std::vector<TPedidoRecebido> Pedidos;

    std::string Mensagens() const
    {
        std::string texto = Excecao;
        for (const TNFSeEventoCollection *lista : {&Resposta.Erros, &Resposta.Alertas})
            for (const TNFSeEventoCollectionItem &m : *lista)
                texto += m.Codigo + " " + m.Descricao + " " + m.Correcao + "\n";
        return texto;
    }

    bool TemNotaEmitida()
    {
        return std::ranges::any_of(FEnsaio.Componente.NotasFiscais,
                                   [](const TNotaFiscal &nota) { return nota.TemXmlNfse() || nota.Confirmada; });
    }

    TNotasFiscais &Notas() { return FEnsaio.Componente.NotasFiscais; }

    void ConferirSegredos() const
    {
        const TNFSeWebserviceResponse &r = Resposta;
        std::map<std::string, std::string> textos{
            {"errors and alerts", Mensagens()},
            {"log", FLog},
            {"details of the request", r.ReqUrl + "\n" + r.ReqHeaders + r.ReqContent + r.EnvelopeEnvio},
            {"details of the answer", r.RespHeaders + r.RespContent + r.EnvelopeRetorno}};
        if (FPasta)
            for (const auto &item : fs::recursive_directory_iterator(FPasta->Caminho()))
                if (item.is_regular_file() && item.path().parent_path().filename() != "Notas") // those stay whole
                    textos[item.path().filename().string()] = LerTudo(item.path().string());

        std::vector<std::string> segredos{Marca, SenhaCurta, AutorizacaoBasic(Usuario, FSenha).substr(6)};
        if (const std::string &token = FEnsaio.Componente.WebService.GerarToken.Token; token.size() >= 6)
            segredos.push_back(token);
        for (const auto &[onde, texto] : textos)
            for (const std::string &segredo : segredos)
                EXPECT_FALSE(ContemSemCaixa(texto, segredo))
                    << "the secret " << segredo << " stands in " << onde << "; is its field in CamposSecretos?\n"
                    << texto.substr(std::max<std::size_t>(Minusculas(texto).find(Minusculas(segredo)), 200) - 200, 300);
    }

private:
    static TCaso ComCredenciais(TCaso caso, const std::string &senha)
    {
        std::erase_if(caso.Chaves, [](const TCaso::TChave &c) { return c.Nome == "Acompanhar"; });
        for (const std::string &campo :
             {"RazSocial=Ávila " + Sinais, "WSUser=" + Usuario, "WSSenha=" + senha, "WSFraseSecr=pão " + Sinais + Marca,
              "WSChaveAcesso=a& <>\"'" + Marca, "WSChaveAutoriz=b& <>\"'" + Marca})
            caso.Acrescentar("Emitente", campo);
        return caso;
    }

    TEnsaio FEnsaio;
    std::string FSenha, FLog;
    std::optional<TPastaTemporaria> FPasta;
};

// ---------------------------------------------------------------- requests

void ConferirTexto(const std::string &texto);

void ConferirValores(TXmlNode no)
{
    if (no.NodeList().Count() == 0)
        ConferirTexto(Aparar(no.Content()));
    EXPECT_NE(no.LocalName(), "b") << "a value went out as markup: " << no.Parent().OuterXml();
    for (const TXmlNode filho : no.NodeList())
        ConferirValores(filho);
}

void ConferirValores(const TJsonValor &json)
{
    if (json.EhTexto())
        ConferirTexto(json.Texto());
    for (const TJsonValor &item : json)
        ConferirValores(item);
    for (const auto &[nome, valor] : json.Membros())
        ConferirValores(valor);
}

// A document is well-formed, and so is each that it holds as text; a value is escaped no more than once for each.
void ConferirTexto(const std::string &texto)
{
    if (texto.starts_with("H4sI")) { // gzip in Base64
        ConferirTexto(DeBytes(DescompactarGZip(DecodificarBase64(texto))));
    } else if (texto.starts_with('<')) {
        ASSERT_TRUE(XmlBemFormado(texto)) << texto;
        TXmlDocument documento;
        documento.LoadFromXml("<a>" + texto + "</a>");
        ConferirValores(documento.Root());
    } else if (texto.starts_with('{') || texto.starts_with("[{")) {
        TJsonValor json;
        ASSERT_TRUE(TJsonValor::TentarLer(texto, json)) << texto;
        ConferirValores(json);
    } else {
        EXPECT_EQ(texto.find("&amp; "), std::string::npos) << "escaped twice: " << texto;
    }
}

void ConferirPedido(const TPedidoRecebido &pedido)
{
    const std::string corpo = pedido.Texto(), tipo = pedido.Cabecalho("content-type");
    EXPECT_EQ(pedido.Caminho.find_first_of("<>\""), std::string::npos) << pedido.Caminho;
    if (tipo.starts_with("multipart/")) {
        for (std::size_t i = 0; (i = corpo.find("\r\n\r\n", i)) != std::string::npos; i += 4)
            ConferirTexto(corpo.substr(i + 4, corpo.find("\r\n--", i + 2) - i - 4));
    } else if (tipo.find("urlencoded") != std::string::npos && !corpo.starts_with('<') && !corpo.starts_with('{')) {
        EXPECT_EQ(corpo.find("& <"), std::string::npos) << "a field of the form is not encoded: " << corpo;
    } else {
        ConferirTexto(Aparar(corpo));
    }
}

// ---------------------------------------------------------------- answers

// The elements of an answer with nothing in them.
std::string Esqueleto(TXmlNode no)
{
    std::string filhos;
    for (const TXmlNode filho : no.NodeList())
        filhos += Esqueleto(filho);
    const std::string nome(no.LocalName());
    if (nome == "Envelope")
        return EnvelopeSoap(ConteudoDoElemento(filhos, "Body"));
    return "<" + nome + ">" + filhos + "</" + nome + ">";
}

TJsonValor Esqueleto(const TJsonValor &json)
{
    TJsonValor vazio = json.EhLista() ? TJsonValor::Lista() : TJsonValor();
    for (const TJsonValor &item : json)
        vazio.Adicionar(Esqueleto(item));
    for (const auto &[nome, valor] : json.Membros())
        vazio.Definir(nome, Esqueleto(valor));
    return vazio;
}

std::string FalhaSoap(const std::string &texto)
{
    return EnvelopeSoap("<s:Fault><faultcode>s:Server</faultcode>" + Elemento("faultstring", texto) + "</s:Fault>");
}

// boa: what the service answers when all is well; empty when no case says.
std::map<std::string, TRespostaDeTeste> RespostasQueNadaConfirmam(const std::string &boa)
{
    const std::string pagina = "<html><head><title>Aviso</title></head><body><p>Em manutenção</p></body></html>";
    const std::string problema = R"({"type":"about:blank","title":"Falha","status":500})";
    std::string vazia = EnvelopeSoap("<Response><return/></Response>");
    if (TXmlDocument documento; boa.starts_with('<') && XmlBemFormado(boa)) {
        documento.LoadFromXml("<a>" + boa + "</a>");
        if (!Aparar(documento.Root().Content()).empty())
            vazia = Esqueleto(documento.Root().NodeList()[0]);
    } else if (TJsonValor json; TJsonValor::TentarLer(boa, json) && (json.EhObjeto() || json.EhLista())) {
        vazia = Esqueleto(json).Json();
    }
    return {
        {"nothing", {""}},
        {"a page", {pagina, 200, "text/html"}},
        {"a page with 500", {pagina, 500, "text/html"}},
        {"a SOAP fault", {FalhaSoap("Erro interno"), 500, "text/xml"}},
        {"unrelated XML", {"<previsao><cidade>Santos</cidade><graus>31</graus></previsao>"}},
        {"an empty body", {EnvelopeSoap("")}},
        {"an empty result", {vazia}},
        {"{}", {"{}"}},
        {"[]", {"[]"}},
        {"plain text", {"Tente de novo mais tarde", 200, "text/plain"}},
        {"truncated XML", {EnvelopeSoap("<Response><return>&lt;Resposta&gt;&lt;ListaNfse&gt;").substr(0, 120)}},
        {"truncated JSON", {R"({"tipoAmbiente":2,"versaoAplic)"}},
        {"401", {"", 401}},
        {"JSON with 401", {R"({"error":"invalid_client"})", 401, "application/json"}},
        {"JSON with 500", {problema, 500, "application/json"}},
        {"a dropped connection", {.Derrubar = true}},
    };
}

// A good answer with that text in the place of each of its values, also in a document that it holds escaped.
std::string ComValoresTrocados(const std::string &boa, const std::string &texto)
{
    static const std::regex DoXml(R"((>|&gt;)(?!\s*(<|&lt;))(?:[^<>&]|&(?!lt;|gt;)){1,500}(?=</|&lt;/))"),
        DoJson(R"re(("\w+" ?: ?)("[^"]{0,500}"|[\w.]+))re");
    const bool json = boa.starts_with('{') || boa.starts_with('[');
    const std::string trocada = json ? std::regex_replace(boa, DoJson, "$01" + TextoJson(texto))
                                     : std::regex_replace(boa, DoXml, "$01" + texto);
    // A national invoice has its key in an attribute.
    static const std::regex Chave(R"(NFS\d{50})");
    return trocada == boa ? texto : std::regex_replace(trocada, Chave, "");
}

// Refusals that quote the request.
TRespostas Ecos(const TPedidoRecebido &pedido)
{
    std::string eco = "Pedido inválido: " + pedido.Metodo + " " + pedido.Caminho + "\r\n";
    for (const auto &[nome, valor] : pedido.Cabecalhos)
        eco += nome + ": " + DeBytes(valor) + "\r\n";
    eco += "\r\n" + pedido.Texto();
    return {{eco, 400, "text/plain"},
            {FalhaSoap(eco), 500, "text/xml"},
            {R"({"erros":[{"codigo":"E1","descricao":)" + TextoJson(eco) + "}]}", 400, "application/json"}};
}

// ---------------------------------------------------------------- every row

class TContrato : public testing::TestWithParam<std::size_t> {
protected:
    static const TLinhaDeProvedor &Linha() { return Provedores()[GetParam()]; }

    // The first case of the operation that is accepted, else the first that sends anything.
    static std::optional<TCaso> CasoDe(const TArquivoDeCasos &casos, std::string_view operacao)
    {
        std::optional<TCaso> recusado;
        for (const TCaso &caso : casos.Casos) {
            if (caso.Operacao != operacao || !caso.Tem("Resposta"))
                continue;
            if (TExecucao(caso, RespostasDoCaso(caso)).Resposta.Sucesso)
                return caso;
            if (!recusado)
                recusado = caso;
        }
        return recusado;
    }

    // propria: which of the answers is that of the operation itself.
    static void ConferirRecusasEmPalavras(const TCaso &caso, const TRespostas &boas, std::size_t propria)
    {
        for (const char *recusa : {"Erro: RPS 12 invalido", "Nota 77 nao foi cancelada com sucesso", "0", "-1"}) {
            TRespostas respostas = boas;
            respostas[propria].Corpo = ComValoresTrocados(boas[propria].Corpo, recusa);
            TExecucao e(caso, respostas);
            EXPECT_FALSE(e.Resposta.Sucesso || e.Resposta.SucessoCanc) << respostas[propria].Corpo;
            EXPECT_FALSE(caso.Antes.empty() && e.TemNotaEmitida()) << respostas[propria].Corpo;
        }
    }

    // The answer says of each returned invoice what the list has of it; in place of a link it may have the key.
    static void ConferirResumos(TExecucao &e)
    {
        const TNFSeWebserviceResponse &r = e.Resposta;
        for (const TNFSeResumoCollectionItem &resumo : r.Resumos) {
            const auto aResumida = [&](const TNotaFiscal &nota) {
                const TNFSe &n = nota.NFSe;
                return std::tie(resumo.NumeroNota, resumo.CodigoVerificacao, resumo.NumeroRps, resumo.SerieRps) ==
                           std::tie(n.Numero, n.CodigoVerificacao, n.IdentificacaoRps.Numero,
                                    n.IdentificacaoRps.Serie) &&
                       (resumo.Link == n.Link || n.Link.empty());
            };
            EXPECT_TRUE(std::ranges::any_of(e.Notas(), aResumida))
                << resumo.NumeroNota << " " << resumo.CodigoVerificacao << " " << resumo.Link << " RPS "
                << resumo.NumeroRps << "/" << resumo.SerieRps;
        }
        EXPECT_TRUE(std::ranges::any_of(r.Resumos, [&](const auto &i) { return i.NumeroNota == r.NumeroNota; }))
            << r.NumeroNota;
    }

    // An invoice without items is refused or goes out with its description and amount.
    static void ConferirNotaEnviada(const TCaso &caso, const TRespostas &boas)
    {
        const auto semItens = [&](const char *descricao, double valor) {
            const auto mudar = [&](TNFSe &nota) {
                nota.Servico.ItemServico.Clear();
                nota.Servico.Discriminacao = descricao;
                TValores &v = nota.Servico.Valores;
                v.ValorServicos = v.BaseCalculo = v.ValorLiquidoNfse = valor;
            };
            TExecucao e(caso, boas, {.Mudar = mudar});
            return e.Resposta.Sucesso ? e.Notas().Items(0).XmlRps : "";
        };
        // Compared, and not searched: some systems encipher their values.
        if (const std::string rps = semItens("Telhado", 4321); !rps.empty()) {
            EXPECT_NE(rps, semItens("Parede", 4321)) << "the description does not go out";
            // A substitution there keeps the amount of the old invoice: the layout has no place for another.
            if (Linha().Provedor != proSoftPlan || caso.Operacao != "Substituir") {
                EXPECT_NE(rps, semItens("Telhado", 8765)) << "the amount does not go out";
            }
        }
    }

    // On the national layout what a system does not offer says so, and sends nothing. Only a batch or a number may be
    // taken by another of its operations.
    static void ConferirQueNaoExiste(TCaso caso, std::string_view operacao)
    {
        if (operacao.starts_with("Emitir") || operacao == "PorNumero")
            return;
        caso.Operacao = operacao;
        const TExecucao e(caso, {{"{}"}});
        EXPECT_TRUE(e.Pedidos.empty()) << e.Pedidos[0].Metodo << " " << e.Pedidos[0].Caminho;
        EXPECT_TRUE(e.Mensagens().find("não implementado para este provedor") != std::string::npos) << e.Mensagens();
    }

    static void Conferir(const TCaso &caso)
    {
        const TRespostas boas = RespostasDoCaso(caso);
        TExecucao normal(caso, boas, {.Gravar = true});
        std::size_t anteriores = 0; // requests before the operation's own
        for (const TCaso &passo : caso.Primeiro)
            anteriores += passo.Todas("Resposta").size();
        if (normal.Pedidos.size() <= anteriores || normal.Pedidos.back().Metodo == "CONNECT") {
            ADD_FAILURE() << "the operation is offered, but its request does not reach the service\n"
                          << normal.Mensagens();
            return;
        }
        for (const TPedidoRecebido &pedido : normal.Pedidos)
            ConferirPedido(pedido);
        normal.ConferirSegredos();
        const TExecucao curta(caso, boas, {.Senha = SenhaCurta, .Gravar = true});
        curta.ConferirSegredos();

        const bool emite = caso.Operacao.starts_with("Emitir"), envia = emite || caso.Operacao == "Substituir";
        if (normal.Resposta.Sucesso && (envia || caso.Operacao == "Cancelar" || caso.Operacao == "EnviarEvento"))
            ConferirRecusasEmPalavras(caso, boas, anteriores + caso.Todas("Resposta").size() - 1);
        if (normal.Resposta.Sucesso &&
            (normal.Resposta.Leitura.NotasRecebidas > 0 || (emite && NumeroInformado(normal.Resposta.NumeroNota))))
            ConferirResumos(normal);
        if (normal.Resposta.Sucesso && envia)
            ConferirNotaEnviada(caso, boas);
        if (emite) {
            EXPECT_EQ(normal.Notas().Count(), TextoParaInteiro(caso.Valor("Notas"), 1)) << "a twin, or an invoice lost";
        }

        // Each request in turn goes wrong, those before it, such as a login, having been answered.
        const std::size_t etapas = std::min(normal.Pedidos.size(), std::max<std::size_t>(boas.size(), 1));
        for (std::size_t etapa = 0; etapa < etapas; ++etapa) {
            SCOPED_TRACE("request " + std::to_string(etapa + 1));
            const auto com = [&](const TRespostaDeTeste &ruim) {
                TRespostas respostas(boas.begin(), boas.begin() + static_cast<std::ptrdiff_t>(etapa));
                respostas.push_back(ruim);
                return respostas;
            };
            // What follows the result, such as a logout, must not undo it.
            const bool concluida = etapa > anteriores && TExecucao(caso, com({.Derrubar = true})).Resposta.Sucesso;
            for (const auto &[nome, ruim] : RespostasQueNadaConfirmam(boas.empty() ? "" : boas[etapa].Corpo)) {
                SCOPED_TRACE("answered with " + nome);
                TExecucao e(caso, com(ruim));
                EXPECT_EQ(e.Excecao, "");
                EXPECT_GT(e.Pedidos.size(), etapa);
                EXPECT_EQ(e.Resposta.Sucesso, concluida) << e.Mensagens();
                EXPECT_EQ(e.Resposta.Erros.Count() == 0, e.Resposta.Sucesso);
                if (etapa <= anteriores && caso.Antes.empty()) {
                    EXPECT_FALSE(e.TemNotaEmitida());
                    EXPECT_FALSE(e.Resposta.SucessoCanc);
                }
                e.ConferirSegredos();
            }
            for (const TRespostaDeTeste &eco : Ecos(normal.Pedidos[etapa])) {
                SCOPED_TRACE("quoted back as " + eco.Tipo);
                TExecucao(caso, com(eco), {.Gravar = true}).ConferirSegredos();
            }
            if (etapa < curta.Pedidos.size()) {
                SCOPED_TRACE("quoted back with a short password");
                TExecucao(caso, com(Ecos(curta.Pedidos[etapa])[1]), {.Senha = SenhaCurta, .Gravar = true})
                    .ConferirSegredos();
            }
        }
    }
};

TEST_P(TContrato, Vale)
{
    const std::optional<TArquivoDeCasos> casos = CasosDaLinha(Linha());
    ASSERT_TRUE(casos) << "no cases are about this row";

    // That they leave out nothing that the system offers is asked where they run.
    const TConfigGeral geral = TEnsaio(casos->Comum).Componente.Provider()->ConfigGeral;
    int conferidas = 0;
    for (const TOperacaoDeTeste &operacao : Operacoes()) {
        SCOPED_TRACE(operacao.Nome);
        if (geral.Layout == loPadraoNacional && operacao.Oferta && !(geral.ServicosDisponibilizados.*operacao.Oferta)) {
            ConferirQueNaoExiste(casos->Comum, operacao.Nome);
            continue;
        }
        if (const std::optional<TCaso> caso = CasoDe(*casos, operacao.Nome)) {
            Conferir(*caso);
            ++conferidas;
        }
    }
    EXPECT_GT(conferidas, 0);
}

INSTANTIATE_TEST_SUITE_P(Linhas, TContrato, testing::Range<std::size_t>(0, Provedores().size()),
                         [](const auto &caso) { return NomeDaLinha(Provedores()[caso.param]); });

} // namespace
