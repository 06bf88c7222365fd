// The program's own schemas of the national layout against the published ones: both must judge every document alike,
// except for letters in CNPJ, identifiers and keys.

#include <libxml/parser.h>
#include <libxml/tree.h>
#include <libxml/xmlschemas.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "gtest/gtest.h"

namespace {

const std::string PastaPropria = PASTA_PROJETO "/data/schemas/PadraoNacional/1.01/";
const std::string PastaPublicada = PASTA_REFERENCIA "/schemas/nacional/";
const std::string PastaDocumentos = PASTA_TESTES "/data/nacional/";

using TDocumento = std::unique_ptr<xmlDoc, decltype(&xmlFreeDoc)>;

class TSchema {
public:
    explicit TSchema(const std::string &arquivo)
    {
        const std::unique_ptr<xmlSchemaParserCtxt, decltype(&xmlSchemaFreeParserCtxt)> leitor(
            xmlSchemaNewParserCtxt(arquivo.c_str()), &xmlSchemaFreeParserCtxt);
        schema.reset(xmlSchemaParse(leitor.get()));
        if (!schema)
            throw std::runtime_error("Schema does not compile: " + arquivo);
        validador.reset(xmlSchemaNewValidCtxt(schema.get()));
        xmlSchemaSetValidStructuredErrors(validador.get(), &TSchema::Guardar, this);
    }
    TSchema(const TSchema &) = delete;
    TSchema &operator=(const TSchema &) = delete;

    bool Aceita(const TDocumento &documento)
    {
        queixa.clear();
        return xmlSchemaValidateDoc(validador.get(), documento.get()) == 0;
    }
    std::string queixa;

private:
    static void Guardar(void *eu, xmlErrorPtr erro) { static_cast<TSchema *>(eu)->queixa += erro->message; }
    std::unique_ptr<xmlSchema, decltype(&xmlSchemaFree)> schema{nullptr, &xmlSchemaFree};
    std::unique_ptr<xmlSchemaValidCtxt, decltype(&xmlSchemaFreeValidCtxt)> validador{nullptr, &xmlSchemaFreeValidCtxt};
};

TDocumento Ler(const std::string &texto)
{
    return {xmlReadMemory(texto.data(), static_cast<int>(texto.size()), nullptr, nullptr, XML_PARSE_NOBLANKS),
            &xmlFreeDoc};
}

std::string LerArquivo(const std::string &nome)
{
    std::ifstream entrada(PastaDocumentos + nome, std::ios::binary);
    return {std::istreambuf_iterator<char>(entrada), {}};
}

/// Puts other text in the place of an element, which must be there.
std::string Trocar(std::string texto, std::string_view elemento, std::string_view novo, std::string_view depoisDe)
{
    const auto inicio = texto.find("<" + std::string(elemento) + ">", texto.find(depoisDe));
    const std::string fecho = "</" + std::string(elemento) + ">";
    const auto fim = texto.find(fecho, inicio);
    if (inicio == std::string::npos || fim == std::string::npos)
        throw std::runtime_error("Not in the document: " + std::string(elemento));
    return texto.replace(inicio, fim + fecho.size() - inicio, novo);
}

std::string_view Nome(const xmlNode *no) { return reinterpret_cast<const char *>(no->name); }

std::string Repetir(std::string_view texto, std::size_t vezes)
{
    std::string r;
    while (vezes-- > 0)
        r += texto;
    return r;
}

/// Values that lie on either side of every limit of the layout.
std::vector<std::string> Valores(const std::string &atual)
{
    std::vector<std::string> v{"",
                               " ",
                               "0",
                               "-1",
                               "-0",
                               "01",
                               "1.5",
                               "1.50",
                               "0.00",
                               "00.00",
                               "01.00",
                               "-1.00",
                               "1.000",
                               "10.00",
                               "100.00",
                               "1000.00",
                               ".50",
                               "A",
                               "a",
                               "AB",
                               "ab",
                               "A1",
                               "a b",
                               "a  b",
                               " ab",
                               "ab ",
                               "a\nb",
                               "a\tb",
                               "\n",
                               "\na",
                               "a-b",
                               "a&b",
                               "\xC3\xA7\xC3\xA3o",
                               "\xC3\xBF",
                               "\xE2\x82\xAC",
                               "2026-02-28",
                               "2026-02-29",
                               "2028-02-29",
                               "2026-04-31",
                               "2026-12-31",
                               "2026-13-01",
                               "2026-00-01",
                               "1999-01-01",
                               "2026-1-1",
                               "2026-12-31 ",
                               "2026-12-31-03:00",
                               "2026-12-31T23:59:59-03:00",
                               "2026-12-31T24:00:00-03:00",
                               "2026-12-31T23:59:59",
                               "2026-12-31T23:59:59Z",
                               "2026-12-31T23:59:59+12:00",
                               "2026-12-31T23:59:59-12:00",
                               "2026-12-31T23:59:59-03:30",
                               "2026-02-30T10:00:00-03:00",
                               "1.00 ",
                               "89999",
                               "90000",
                               "99999",
                               "00001",
                               "e101101",
                               "e101103",
                               "e305101"};
    for (const std::size_t n : {2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 20, 21, 30, 31, 44, 45, 50, 51, 59})
        v.push_back(Repetir("1", n));
    for (const std::size_t n : {8,  9,  10, 11, 12, 13,  14,  15,  16,  20,  21,  30,  31,  40,   41,  50,
                                51, 60, 61, 80, 81, 150, 151, 156, 157, 255, 256, 300, 301, 2000, 2001})
        v.push_back(Repetir("\xC3\xA9", n));
    v.push_back(Repetir("1", 15) + ".00");
    v.push_back(Repetir("1", 16) + ".00");
    // Every code of the same length.
    if (atual.size() == 1 || atual.size() == 2)
        for (int i = 0; i < (atual.size() == 1 ? 10 : 100); ++i)
            v.push_back(atual.size() == 2 && i < 10 ? "0" + std::to_string(i) : std::to_string(i));
    if (atual.size() <= 3)
        for (const char *codigo :
             {"000", "001", "009", "010", "036", "037", "099", "100", "101", "105", "106", "198", "199", "200", "999"})
            v.emplace_back(codigo);
    for (const char *troca : {" ", "x", "0"}) {
        v.push_back(atual + troca);
        v.push_back(troca + atual);
    }
    return v;
}

class TComparacao {
public:
    TComparacao(const std::string &proprio, const std::string &publicado)
        : Proprio(PastaPropria + proprio), Publicado(PastaPublicada + publicado)
    {
    }

    /// Changes every element below no in every way that a faulty program might, and back.
    void Percorrer(const TDocumento &documento, xmlNode *no)
    {
        // The namespace of an element is no attribute here, so it stays.
        std::vector<std::pair<std::string, std::string>> atributos;
        for (xmlAttr *a = no->properties; a; a = a->next)
            atributos.emplace_back(reinterpret_cast<const char *>(a->name), Texto(reinterpret_cast<xmlNode *>(a)));
        for (const auto &[nome, atual] : atributos) {
            const auto *chave = reinterpret_cast<const xmlChar *>(nome.c_str());
            for (const std::string &valor : Valores(atual)) {
                xmlSetProp(no, chave, reinterpret_cast<const xmlChar *>(valor.c_str()));
                Comparar(documento, std::string(Nome(no)) + "/@" + nome + " = " + valor);
            }
            xmlUnsetProp(no, chave);
            Comparar(documento, std::string(Nome(no)) + " without @" + nome);
            xmlSetProp(no, chave, reinterpret_cast<const xmlChar *>(atual.c_str()));
        }
        if (!xmlFirstElementChild(no)) {
            const std::string atual = Texto(no);
            for (const std::string &valor : Valores(atual)) {
                xmlNodeSetContent(no, nullptr);
                xmlNodeAddContent(no, reinterpret_cast<const xmlChar *>(valor.c_str()));
                Comparar(documento, std::string(Nome(no)) + " = " + valor);
            }
            xmlNodeSetContent(no, nullptr);
            xmlNodeAddContent(no, reinterpret_cast<const xmlChar *>(atual.c_str()));
        }
        for (xmlNode *filho = xmlFirstElementChild(no), *proximo = nullptr; filho; filho = proximo) {
            proximo = xmlNextElementSibling(filho);
            Percorrer(documento, filho);
            const std::string nome(Nome(filho));

            xmlNode *copia = xmlAddNextSibling(filho, xmlCopyNode(filho, 1));
            Comparar(documento, nome + " twice");
            Apagar(copia);

            copia = xmlAddNextSibling(filho, xmlNewNode(no->ns, reinterpret_cast<const xmlChar *>("estranho")));
            Comparar(documento, "stranger after " + nome);
            Apagar(copia);

            if (proximo) {
                xmlUnlinkNode(filho);
                xmlAddNextSibling(proximo, filho);
                Comparar(documento, nome + " after " + std::string(Nome(proximo)));
                xmlUnlinkNode(filho);
                xmlAddPrevSibling(proximo, filho);
            }

            xmlNode *lugar = xmlAddNextSibling(filho, xmlNewComment(nullptr));
            xmlUnlinkNode(filho);
            Comparar(documento, "without " + nome);
            xmlReplaceNode(lugar, filho);
            xmlFreeNode(lugar);
        }
    }

    void Comparar(const TDocumento &documento, const std::string &mudanca)
    {
        const bool proprio = Proprio.Aceita(documento);
        const bool publicado = Publicado.Aceita(documento);
        ++(publicado ? Aceitos : Recusados);
        if (proprio == publicado)
            return;
        ADD_FAILURE() << mudanca.substr(0, 200) << "\nown schema: " << (proprio ? "accepted" : Proprio.queixa)
                      << "\npublished schema: " << (publicado ? "accepted" : Publicado.queixa);
    }

    TSchema Proprio, Publicado;
    int Aceitos = 0, Recusados = 0;

private:
    static std::string Texto(xmlNode *no)
    {
        const std::unique_ptr<xmlChar, decltype(xmlFree)> texto(xmlNodeGetContent(no), xmlFree);
        return reinterpret_cast<const char *>(texto.get());
    }
    static void Apagar(xmlNode *no)
    {
        xmlUnlinkNode(no);
        xmlFreeNode(no);
    }
};

struct TAlternativa {
    std::string_view Elemento, DepoisDe, Novo; // Novo takes the place of the first Elemento after DepoisDe
};

constexpr std::string_view Chave = "35503082211222333000181000000000000226127408919819";

const std::vector<TAlternativa> AlternativasDPS{
    {"CNPJ", "<prest>", "<CPF>12345678909</CPF>"},
    {"CNPJ", "<prest>", "<NIF>1</NIF>"},
    {"CNPJ", "<prest>", "<cNaoNIF>1</cNaoNIF>"},
    {"endNac", "<prest>",
     "<endExt><cPais>PT</cPais><cEndPost>1</cEndPost><xCidade>Porto</xCidade><xEstProvReg>Norte</xEstProvReg></"
     "endExt>"},
    {"cLocPrestacao", "", "<cPaisPrestacao>PT</cPaisPrestacao>"},
    {"end", "<obra>", "<cObra>1</cObra>"},
    {"end", "<obra>", "<cCIB>12345678</cCIB>"},
    {"end", "<atvEvento>", "<idAtvEvt>1</idAtvEvt>"},
    {"end", "<imovel>", "<cCIB>12345678</cCIB>"},
    {"vRedBCBM", "", "<pRedBCBM>10.00</pRedBCBM>"},
    {"pTotTrib", "",
     "<vTotTrib><vTotTribFed>1.00</vTotTribFed><vTotTribEst>0.00</vTotTribEst><vTotTribMun>0.00</vTotTribMun></"
     "vTotTrib>"},
    {"pTotTrib", "", "<indTotTrib>0</indTotTrib>"},
    {"pTotTrib", "", "<pTotTribSN>4.50</pTotTribSN>"},
    {"dFeNacional", "",
     "<docFiscalOutro><cMunDocFiscal>3550308</cMunDocFiscal><nDocFiscal>1</nDocFiscal><xDocFiscal>Nota</xDocFiscal></"
     "docFiscalOutro>"},
    {"dFeNacional", "", "<docOutro><nDoc>1</nDoc><xDoc>Recibo</xDoc></docOutro>"},
};

const std::vector<TAlternativa> AlternativasAntigas{
    {"documentos", "<vDedRed>", "<pDR>10.00</pDR>"},
    {"documentos", "<vDedRed>", "<vDR>10.00</vDR>"},
    {"chNFSe", "<docDedRed>", "<chNFe>35261211222333000181550010000000011000000010</chNFe>"},
    {"chNFSe", "<docDedRed>",
     "<NFSeMun><cMunNFSeMun>3550308</cMunNFSeMun><nNFSeMun>123456789012345</nNFSeMun><cVerifNFSeMun>a1B</"
     "cVerifNFSeMun></NFSeMun>"},
    {"chNFSe", "<docDedRed>",
     "<NFNFS><nNFS>1234567</nNFS><modNFS>123456789012345</modNFS><serieNFS>A1</serieNFS></NFNFS>"},
    {"chNFSe", "<docDedRed>", "<nDocFisc>1</nDocFisc>"},
    {"chNFSe", "<docDedRed>", "<nDoc>1</nDoc>"},
};

const std::vector<TAlternativa> AlternativasNovas{
    {"vAjusteBCISSQN", "", "<pAjusteBCISSQN>10.00</pAjusteBCISSQN>"},
};

std::vector<TAlternativa> AlternativasEvento()
{
    static std::vector<std::string> textos;
    const std::string motivo = "<xMotivo>Motivo com quinze letras</xMotivo>",
                      agente = "<CPFAgTrib>12345678909</CPFAgTrib>", processo = "<nProcAdm>1</nProcAdm>",
                      evento(Repetir("1", 59)), rejeicao = "<cMotivo>1</cMotivo>" + motivo;
    const auto por = [](std::string_view codigo, std::string_view descricao, const std::string &resto) {
        const std::string nome = "e" + std::string(codigo);
        textos.push_back("<" + nome + "><xDesc>" + std::string(descricao) + "</xDesc>" + resto + "</" + nome + ">");
    };
    textos.clear();
    por("105102", "Cancelamento de NFS-e por Substituição",
        "<cMotivo>01</cMotivo>" + motivo + "<chSubstituta>" + std::string(Chave) + "</chSubstituta>");
    por("101103", "Solicitação de Análise Fiscal para Cancelamento de NFS-e", "<cMotivo>1</cMotivo>" + motivo);
    por("105104", "Cancelamento de NFS-e Deferido por Análise Fiscal", agente + processo + rejeicao);
    por("105105", "Cancelamento de NFS-e Indeferido por Análise Fiscal", agente + processo + rejeicao);
    por("202201", "Manifestação de NFS-e - Confirmação do Prestador", "");
    por("203202", "Manifestação de NFS-e - Confirmação do Tomador", "");
    por("204203", "Manifestação de NFS-e - Confirmação do Intermediário", "");
    por("205204", "Manifestação de NFS-e - Confirmação Tácita", "");
    por("202205", "Manifestação de NFS-e - Rejeição do Prestador", rejeicao);
    por("203206", "Manifestação de NFS-e - Rejeição do Tomador", rejeicao);
    por("204207", "Manifestação de NFS-e - Rejeição do Intermediário", rejeicao);
    por("205208", "Manifestação de NFS-e - Anulação da Rejeição",
        agente + "<idEvManifRej>" + evento + "</idEvManifRej>" + motivo);
    por("305101", "Cancelamento de NFS-e por Ofício",
        agente + processo + "<xProcAdm>Motivo com quinze letras</xProcAdm>");
    por("305102", "Bloqueio de NFS-e por Ofício", agente + "<codEvento>e101101</codEvento>" + motivo);
    por("305103", "Desbloqueio de NFS-e por Ofício", agente + "<idBloqOfic>" + evento + "</idBloqOfic>");
    std::vector<TAlternativa> r{{"CNPJAutor", "", "<CPFAutor>12345678909</CPFAutor>"}};
    for (const std::string &texto : textos)
        r.push_back({"e101101", "", texto});
    return r;
}

xmlNode *Achar(xmlNode *no, std::string_view nome)
{
    if (Nome(no) == nome)
        return no;
    for (xmlNode *filho = xmlFirstElementChild(no); filho; filho = xmlNextElementSibling(filho))
        if (xmlNode *achado = Achar(filho, nome))
            return achado;
    return nullptr;
}

void CompararTudo(const std::string &proprio, const std::string &publicado, const std::string &arquivo,
                  const std::vector<std::vector<TAlternativa>> &alternativas,
                  const std::vector<std::pair<const char *, int>> &limites)
{
    if (!std::filesystem::exists(PastaPublicada))
        GTEST_SKIP() << "The published schemas are not here.";
    TComparacao c(proprio, publicado);
    const std::string texto = LerArquivo(arquivo);
    const TDocumento base = Ler(texto);
    ASSERT_TRUE(c.Publicado.Aceita(base)) << c.Publicado.queixa;
    ASSERT_TRUE(c.Proprio.Aceita(base)) << c.Proprio.queixa;
    c.Percorrer(base, xmlDocGetRootElement(base.get()));
    ASSERT_TRUE(c.Publicado.Aceita(base)) << "A change was not taken back: " << c.Publicado.queixa;

    for (const auto &lista : alternativas) {
        for (const TAlternativa &a : lista) {
            SCOPED_TRACE(a.Novo);
            const TDocumento outro = Ler(Trocar(texto, a.Elemento, a.Novo, a.DepoisDe));
            ASSERT_TRUE(c.Publicado.Aceita(outro)) << c.Publicado.queixa;
            c.Percorrer(outro, Achar(xmlDocGetRootElement(outro.get()), a.Novo.substr(1, a.Novo.find('>') - 1)));
        }
    }
    for (const auto &[nome, limite] : limites) {
        const TDocumento muitos = Ler(texto);
        xmlNode *no = Achar(xmlDocGetRootElement(muitos.get()), nome);
        for (int i = 1; i < limite; ++i)
            xmlAddNextSibling(no, xmlCopyNode(no, 1));
        EXPECT_TRUE(c.Proprio.Aceita(muitos)) << nome << ": " << c.Proprio.queixa;
        c.Comparar(muitos, nome);
        xmlAddNextSibling(no, xmlCopyNode(no, 1));
        EXPECT_FALSE(c.Proprio.Aceita(muitos)) << nome;
        c.Comparar(muitos, nome);
    }
    EXPECT_GT(c.Aceitos, 500);
    EXPECT_GT(c.Recusados, 1000);
}

TEST(SchemasNacionais, JulgamADPSComoOsPublicados)
{
    CompararTudo("DPS_v1.01.xsd", "1.01/DPS_v1.01.xsd", "DPS.xml", {AlternativasDPS, AlternativasAntigas},
                 {{"xItemPed", 99}, {"refNFSe", 99}, {"docDedRed", 1000}});
}

TEST(SchemasNacionais, JulgamADPSNovaComoOsPublicados)
{
    CompararTudo("DPS_v1.01-2026-11.xsd", "2026-11/DPS_v1.01.xsd", "DPS-2026-11.xml",
                 {AlternativasDPS, AlternativasNovas},
                 {{"xItemPed", 99},
                  {"refNFSe", 99},
                  {"docAjusteBC", 1000},
                  {"gUnidImob", 99},
                  {"gAjusteBCLocImoveis", 1000},
                  {"bensMoveis", 1000},
                  {"gCobranca", 20},
                  {"gDetCobranca", 20},
                  {"gDesconto", 10}});
}

TEST(SchemasNacionais, JulgamOPedidoDeEventoComoOsPublicados)
{
    CompararTudo("pedRegEvento_v1.01.xsd", "1.01/pedRegEvento_v1.01.xsd", "pedRegEvento.xml", {AlternativasEvento()},
                 {});
}

TEST(SchemasNacionais, AceitamLetrasEmCNPJIdentificadoresEChaves)
{
    for (const auto &[schema, arquivo] : {std::pair{"DPS_v1.01.xsd", "DPS.xml"},
                                          {"DPS_v1.01-2026-11.xsd", "DPS-2026-11.xml"},
                                          {"pedRegEvento_v1.01.xsd", "pedRegEvento.xml"}}) {
        SCOPED_TRACE(schema);
        TSchema proprio(PastaPropria + schema);
        for (const auto &[cnpj, aceito] : {std::pair<std::string_view, bool>{"12ABC34501DE35", true},
                                           {"12abc34501de35", false},
                                           {"12ABC34501DE350", false}}) {
            constexpr std::string_view Numerico = "11222333000181";
            std::string texto = LerArquivo(arquivo);
            // The registration of individuals stays numeric.
            for (auto p = texto.find(Numerico); p != std::string::npos; p = texto.find(Numerico, p + 1))
                if (!texto.substr(0, p).ends_with("<CAEPF>"))
                    texto.replace(p, Numerico.size(), cnpj);
            EXPECT_EQ(proprio.Aceita(Ler(texto)), aceito) << cnpj << proprio.queixa;
            // Each of them is looked at, not only the first.
            for (const char *nome : {"CNPJ", "'Id'", "chNFSe"})
                EXPECT_EQ(proprio.queixa.find(nome) == std::string::npos, aceito) << cnpj << " in " << nome;
        }
    }
}

} // namespace
