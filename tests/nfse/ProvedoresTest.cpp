// Every municipal system against a real server: what goes out, and what is understood of the answer.
//
// A system's cases are files in tests/data/provedores/<system>/, so a new one needs no line here. "<name>.casos" is an
// INI text. [Cidade] holds the city's keys of the city table; addresses are filled in. [Emitente] may hold WSUser,
// WSSenha, WSFraseSecr, WSChaveAcesso, WSChaveAutoriz. Any other section is a case, named by its operation and, after a
// colon, what it shows. Its keys, all but Entendido optional:
//
//   Ambiente   "producao"; else it is the test environment
//   Nota       INI file with what the invoice has other than the standard one
//   Reforma    "sim" gives the invoice IBS and CBS, a recipient and a property; "exterior" both of them abroad
//   Linha      method and path below the service's address, such as "POST /lote"
//   Cabecalho  HTTP header, such as "soapaction: urn:Enviar"; once per header
//   Pedido     part of the request, documents held as text opened; several are sought in their order
//   Sem        text that the request must not hold
//   Assinado   element that is signed, one key per signature: each must hold in the message. "InfRps@Rps": in the text
//              of the element "Rps", for systems that take what was signed in another place. "*": the whole message
//   Campo      "element: text": the element holds the RSA signature (SHA-1) of that text
//   Schema     published schema, below schemas/municipais, of the message
//   MaisNovo   element that is newer than that schema
//   NaoRelido  element of the emitted document that the system does not read back
//   Resposta   text or name of a file beside this one; "soap:" in front puts an envelope around it, {file},
//              {texto:file} and {cdata:file} stand for a file as it is, escaped and in CDATA; the folders ABRASF1 and
//              ABRASF2 have answers that many systems give. Without this key nothing may be sent
//   Entendido  what the response says: errors, alerts, invoice, protocol, situation
//   Nota.Lida  "section.key=value": what the INI form of the list's first invoice says afterwards

#include "nfse/providers/Provedores.h"
#include "dfe/DFeArquivos.h"
#include "dfe/DFeIni.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXProviderBase.h"
#include "nfse/core/NFSeXProviderManager.h"
#include "tests/apoio/provedores/Ensaio.h"
#include "tests/apoio/provedores/Respostas.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <libxml/tree.h>

#include <algorithm>
#include <filesystem>

using testing::HasSubstr;
using testing::Not;

namespace {

// What a response says, in one line.
std::string Entendido(const TNFSeWebserviceResponse &r)
{
    std::string texto;
    const auto incluir = [&](const std::string &nome, const std::string &valor) {
        if (!valor.empty())
            texto += (texto.empty() ? "" : "; ") + nome + (nome.empty() ? "" : " ") + valor;
    };
    const auto mensagem = [](const TNFSeEventoCollectionItem &item) {
        return item.Codigo + ": " + item.Descricao + (item.Correcao.empty() ? "" : " / " + item.Correcao);
    };
    for (const TNFSeEventoCollectionItem &erro : r.Erros)
        incluir("erro", mensagem(erro));
    EXPECT_EQ(r.Sucesso, r.Erros.Count() == 0);
    for (const TNFSeEventoCollectionItem &alerta : r.Alertas)
        if (!alerta.Codigo.empty())
            incluir("alerta", mensagem(alerta));
    for (const TNFSeResumoCollectionItem &resumo : r.Resumos)
        incluir("nota", resumo.NumeroNota + (resumo.NumeroRps.empty() ? "" : " do RPS " + resumo.NumeroRps) +
                            (resumo.CodigoVerificacao.empty() ? "" : " código " + resumo.CodigoVerificacao));
    if (r.Resumos.Count() == 0)
        incluir("nota", r.NumeroNota);
    incluir("protocolo", r.Protocolo);
    incluir("situação", r.Situacao);
    const auto *cancela = dynamic_cast<const TNFSeCancelaNFSeResponse *>(&r);
    incluir("", r.SucessoCanc || (cancela && !cancela->RetCancelamento.DataHora.Vazia()) ? "cancelada" : "");
    return texto;
}

// ---------------------------------------------------------------- requests and answers

std::size_t Ocorrencias(const std::string &texto, const std::string &parte)
{
    std::size_t quantas = 0;
    for (std::size_t i = texto.find(parte); i != std::string::npos; i = texto.find(parte, i + 1))
        ++quantas;
    return quantas;
}

// xmlsec1 has to be told which attributes are identifiers.
void IncluirIds(TXmlNode no, std::vector<std::string> &comando)
{
    const xmlNode *elemento = no.Ponteiro();
    for (const char *atributo : {"Id", "id", "ID"})
        if (no.AttributeList().Find(atributo)) {
            comando.push_back("--id-attr:" + std::string(atributo));
            const std::string ns = elemento->ns ? reinterpret_cast<const char *>(elemento->ns->href) : "";
            comando.push_back((ns.empty() ? "" : ns + ":") + std::string(no.LocalName()));
        }
    for (const TXmlNode filho : no.NodeList())
        IncluirIds(filho, comando);
}

// ---------------------------------------------------------------- test

class TProvedores : public testing::TestWithParam<std::string> {
protected:
    // elemento: "InfRps", or "InfRps@Rps" for the signature as it stands in the text of "Rps".
    void ConferirAssinatura(const std::string &mensagem, const std::string &elemento) const
    {
        const std::size_t arroba = elemento.find('@');
        const std::string nome = elemento.substr(0, arroba);
        const std::string texto =
            arroba == std::string::npos
                ? mensagem
                : ConteudoDoElemento(ApagarDeclaracaoXml(mensagem), elemento.substr(arroba + 1), true, true);
        TXmlDocument documento;
        documento.LoadFromXml(texto);

        std::string uri;
        if (nome != "*") {
            const std::string abertura = ConteudoDoElemento(texto, nome, true, true);
            for (const char *atributo : {"Id", "id", "ID"})
                if (uri.empty())
                    uri = ObterIdElemento(abertura.substr(0, abertura.find('>') + 1), "", atributo);
            ASSERT_FALSE(uri.empty()) << nome << "\n" << texto;
            uri = "#" + uri;
        }
        std::vector<std::string> comando{"xmlsec1", "--verify", "--trusted-pem", Bancada().Pasta.Caminho() + "/ac.pem"};
        IncluirIds(documento.Root(), comando);
        comando.insert(comando.end(), {"--node-xpath", "//*[local-name()='Signature'][.//*[@URI='" + uri + "']]"});
        comando.push_back(Bancada().Pasta.Gravar("assinado.xml", texto));
        EXPECT_THAT(Rodar(comando).Texto, HasSubstr("OK")) << elemento << "\n" << texto;
    }

    // A document read from a file must go out again as it came.
    static void ConferirReleitura(TNFSeXProvider &provedor, const std::string &rps,
                                  const std::vector<std::string> &naoRelidos)
    {
        const auto comparavel = [&](const std::string &xml) {
            std::string texto = RemoverElemento(ApagarDeclaracaoXml(xml), "Signature");
            for (const std::string &nome : naoRelidos)
                texto = RemoverElemento(texto, nome);
            return texto;
        };
        TNFSe lida;
        TtpXML tipo{};
        std::string texto, reescrita;
        std::vector<std::string> alertas;
        provedor.LerXML(rps, lida, tipo, texto);
        provedor.GerarXml(lida, reescrita, alertas);
        EXPECT_EQ(comparavel(reescrita), comparavel(rps));
    }

    void ConferirCampo(const std::string &mensagem, const std::string &campo) const
    {
        const std::size_t doisPontos = campo.find(": ");
        const std::string assinatura = ConteudoDoElemento(mensagem, campo.substr(0, doisPontos));
        const std::string chave = Bancada().Pasta.Caminho() + "/publica.pem";
        Rodar({"openssl", "x509", "-in", Bancada().Pasta.Caminho() + "/ac.pem", "-pubkey", "-noout", "-out", chave});
        const TSaidaPrograma saida = Rodar({"openssl", "dgst", "-sha1", "-verify", chave, "-signature",
                                            Bancada().Pasta.Gravar("assinatura", DecodificarBase64(assinatura)),
                                            Bancada().Pasta.Gravar("campo", campo.substr(doisPontos + 2))});
        EXPECT_THAT(saida.Texto, HasSubstr("Verified OK")) << campo << "\n" << mensagem;
    }

    // Valid but for elements that the schema, years old, does not know yet.
    void ConferirSchema(const TNFSeX &componente, std::string mensagem, const std::string &schema,
                        const std::vector<std::string> &maisNovos) const
    {
        const std::string pasta = PASTA_REFERENCIA "/schemas/municipais/", arquivo = pasta + schema;
        if (!std::filesystem::exists(pasta)) {
            SemSchemas = true;
            return;
        }
        for (const std::string &nome : maisNovos)
            for (std::string antes; antes != mensagem;) {
                antes = mensagem;
                mensagem = RemoverElemento(mensagem, nome);
            }
        std::string erros;
        EXPECT_TRUE(componente.SSL.Validar(mensagem, arquivo, erros)) << schema << ": " << erros << "\n" << mensagem;
    }

    void Conferir(const TCaso &caso)
    {
        TEnsaio ensaio(caso);
        TNFSeX &componente = ensaio.Componente;
        const bool envia = caso.Tem("Resposta");
        std::string entendido;
        const TNFSeWebserviceResponse *r = nullptr;
        try {
            r = &ensaio.Executar(RespostasDoCaso(caso));
            entendido = Entendido(*r);
        } catch (const std::exception &e) {
            entendido = "exceção " + std::string(e.what());
        }
        EXPECT_EQ(entendido, caso.Valor("Entendido"));
        if (const std::vector<std::string> lidas = caso.Valores("Nota.Lida"); !lidas.empty()) {
            const TIni lida(componente.ProvedorSelecionado().GerarIni(componente.NotasFiscais.Items(0).NFSe));
            for (const std::string &campo : lidas) {
                const std::size_t ponto = campo.find('.'), igual = campo.find('=');
                EXPECT_EQ(lida.LerTexto(campo.substr(0, ponto), campo.substr(ponto + 1, igual - ponto - 1)),
                          campo.substr(igual + 1))
                    << campo;
            }
        }
        ASSERT_EQ(!ensaio.Pedidos().empty(), envia) << (r ? r->ArquivoEnvio : "");
        if (!envia)
            return;

        const TPedidoRecebido pedido = ensaio.Pedidos().back();
        const std::string linha = pedido.Metodo + " " + pedido.Caminho;
        for (const std::string &valor : caso.Valores("Linha"))
            EXPECT_EQ(linha, valor);
        for (const std::string &valor : caso.Valores("Cabecalho")) {
            const std::size_t doisPontos = valor.find(':');
            const std::string cabecalho = valor.substr(0, doisPontos);
            EXPECT_TRUE(pedido.Cabecalhos.contains(cabecalho)) << cabecalho;
            EXPECT_EQ(pedido.Cabecalho(cabecalho), Aparar(valor.substr(doisPontos + 1)));
        }
        const std::string corpo = RestaurarEscapes(RetirarCDATA(pedido.Corpo));
        std::size_t desde = 0;
        for (const std::string &parte : caso.Valores("Pedido")) {
            const std::size_t onde = corpo.find(parte, desde);
            EXPECT_NE(onde, std::string::npos) << parte << "\n" << corpo;
            desde = onde == std::string::npos ? desde : onde + parte.size();
        }
        for (const std::string &parte : caso.Valores("Sem"))
            EXPECT_THAT(corpo, Not(HasSubstr(parte)));
        if (caso.Operacao.starts_with("Emitir"))
            ConferirReleitura(*componente.Provider(), componente.NotasFiscais.Items(0).XmlRps,
                              caso.Valores("NaoRelido"));
        const std::vector<std::string> assinados = caso.Valores("Assinado");
        EXPECT_EQ(Ocorrencias(corpo, "<SignatureValue"), assinados.size()) << corpo;
        for (const std::string &elemento : assinados)
            ConferirAssinatura(r->ArquivoEnvio, elemento);
        for (const std::string &campo : caso.Valores("Campo"))
            ConferirCampo(r->ArquivoEnvio, campo);
        for (const std::string &schema : caso.Valores("Schema"))
            ConferirSchema(componente, r->ArquivoEnvio, schema, caso.Valores("MaisNovo"));
    }

    mutable bool SemSchemas = false;
};

TEST_P(TProvedores, FalaComOServico)
{
    for (const TCaso &caso : LerCasos(GetParam()).Casos) {
        SCOPED_TRACE(GetParam() + " [" + caso.Nome + "]");
        Conferir(caso);
    }
    if (SemSchemas && !HasFailure())
        GTEST_SKIP() << "published schemas not found in " PASTA_REFERENCIA "; everything else holds";
}

// A city may give some addresses only: a missing main one must not hide them.
TEST(TabelaDeCidades, SaoPauloSoTemLoteDeTesteForaDaProducao)
{
    TNFSeXProviderManager::Registrar(Provedores());
    TNFSeX componente;
    componente.Configuracoes.Geral.SetCodigoMunicipio(3550308);
    componente.Configuracoes.WebServices.Ambiente = taHomologacao;
    EXPECT_FALSE(componente.ProvedorSelecionado().GetWebServiceURL(tmTeste).empty());
    EXPECT_TRUE(componente.ProvedorSelecionado().GetWebServiceURL(tmRecepcionar).empty());
}

INSTANTIATE_TEST_SUITE_P(Sistemas, TProvedores, testing::ValuesIn(ArquivosDeCasos()),
                         [](const auto &caso) { return NomeDeTeste(caso.param); });

} // namespace
