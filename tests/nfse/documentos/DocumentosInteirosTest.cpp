// Every municipal system's documents, whole: what its writer makes of three invoices, what its reader fills, and its
// INI form. The expectations are files beside the system's cases; docs/provedores.md describes them.

#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeXProviderCom.h"
#include "nfse/core/NFSeXProviderProprio.h"
#include "nfse/layouts/abrasf/ABRASFv1.GravarXml.h"
#include "nfse/layouts/abrasf/ABRASFv1.LerXml.h"
#include "nfse/layouts/abrasf/ABRASFv1.Provider.h"
#include "nfse/layouts/abrasf/ABRASFv2.GravarXml.h"
#include "nfse/layouts/abrasf/ABRASFv2.LerXml.h"
#include "nfse/layouts/abrasf/ABRASFv2.Provider.h"
#include "nfse/model/NFSeXProvedores.h"
#include "nfse/providers/Provedores.h"
#include "tests/apoio/provedores/Ensaio.h"
#include "tests/apoio/provedores/NotaSimples.h"
#include "tests/nfse/documentos/Esperado.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <set>

namespace {

// ---------------------------------------------------------------- a system at work

class TSemServico : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;
    TOperacoesWS Operacoes() const override { return {}; }
};

class TSoIni : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    bool GerarXml() override { return false; }
};

// The bases stand in for a system that changes nothing.
const std::map<std::string, TCriadorDeProvedor> Bases = {
    {"Geral", Criar<TProviderCom<TNFSeProviderProprio, TSoIni, TNFSeRClass, TSemServico>>},
    {"ABRASF1", Criar<TProviderCom<TNFSeProviderABRASFv1, TNFSeW_ABRASFv1, TNFSeR_ABRASFv1, TSemServico>>},
    {"ABRASF2", Criar<TProviderCom<TNFSeProviderABRASFv2, TNFSeW_ABRASFv2, TNFSeR_ABRASFv2, TSemServico>>},
};

class TSistema {
public:
    explicit TSistema(const TCaso &ajustes) : FAjustes(ajustes), FEnsaio(Caso(ajustes))
    {
        FEnsaio.Componente.Configuracoes.WebServices.Params += LerTudo(PastaDosCasos() / "notas/cidades.ini");
        std::vector<TRespostaDeTeste> respostas;
        for (const std::string &corpo : ajustes.Valores("Resposta"))
            respostas.push_back({.Corpo = corpo});
        Bancada().Servico.Responder(std::move(respostas));
    }

    std::string Escrever(const std::string &tipo)
    {
        TNFSe nota = Provedor().NotaCompleta(Nota(tipo));
        std::string documento;
        std::vector<std::string> alertas;
        Provedor().GerarXml(nota, documento, alertas);
        return documento;
    }

    std::string EscreverIni()
    {
        TNFSe nota = Nota("Completa");
        return Provedor().GerarIni(nota);
    }

    TNFSe Ler()
    {
        const std::vector<TCaso::TChave> arquivos = FAjustes.Todas("Arquivo");
        if (arquivos.empty())
            throw std::runtime_error("\"Arquivo:\" has to name the document to read");
        const TCaso::TChave &arquivo = arquivos.back();
        const std::string documento = arquivo.Valor.starts_with('[') ? Escrever(TextoEntre(arquivo.Valor, "[", "]"))
                                                                     : LerTudo(arquivo.Pasta / arquivo.Valor);
        TNFSe nota;
        TtpXML tipo{};
        std::string texto;
        Provedor().LerXML(ComEntradas(documento, FormatoDe(documento)), nota, tipo, texto);
        return nota;
    }

    TNFSe LerIni()
    {
        TNFSe nota;
        Provedor().LerIni(ComEntradas(EscreverIni(), TFormato::Ini), nota);
        return nota;
    }

private:
    static TCaso Caso(const TCaso &ajustes)
    {
        TCaso caso;
        caso.Sistema = ajustes.Sistema;
        for (const char *campo : {"WSUser=usuario-ws", "WSSenha=senha-ws", "WSFraseSecr=frase-ws",
                                  "WSChaveAcesso=acesso-ws", "WSChaveAutoriz=autorizacao-ws"})
            caso.Acrescentar("Emitente", campo);
        for (const char *chave : {"Cidade", "Emitente", "Ambiente"})
            std::ranges::copy(ajustes.Todas(chave), std::back_inserter(caso.Chaves));

        Bancada(); // registers the systems when it is made
        TNFSeXProviderManager::Registrar(Provedores());
        if (const auto base = Bases.find(caso.Sistema); base != Bases.end()) {
            const TLinhaDeProvedor linha[] = {{proLexsom, Qualquer, Qualquer, base->second}};
            TNFSeXProviderManager::Registrar(linha);
            caso.Sistema = ProvedorToStr(proLexsom);
        }
        return caso;
    }

    TNFSeXProvider &Provedor() { return FEnsaio.Componente.ProvedorSelecionado(); }

    TNFSe Nota(const std::string &tipo) const
    {
        TNFSe nota;
        if (tipo == "Simples")
            PreencherNotaSimples(nota);
        else
            for (const TCampo &campo : CamposDoArquivo({}, Minusculas(tipo)))
                DefinirCampo(nota, campo);
        PreencherNota(nota, FAjustes);
        return nota;
    }

    // A change belongs to the document named last before it.
    std::string ComEntradas(const std::string &documento, TFormato formato) const
    {
        std::string mudado = documento;
        const auto arquivo =
            std::ranges::find(FAjustes.Chaves.rbegin(), FAjustes.Chaves.rend(), "Arquivo", &TCaso::TChave::Nome);
        for (auto ajuste = arquivo.base(); ajuste != FAjustes.Chaves.end(); ++ajuste)
            if (ajuste->Nome == "Entrada")
                mudado =
                    DocumentoDaArvore(AplicarMudancas(ArvoreDoDocumento(mudado, formato), {ajuste->Valor}), formato);
        return mudado;
    }

    TCaso FAjustes;
    TEnsaio FEnsaio;
};

// The general INI form is what all others are told from.
TSistema Geral()
{
    TCaso ajustes;
    ajustes.Sistema = "Geral";
    return TSistema(ajustes);
}

// What a writer or reader raises takes the place of its result.
template <class F> auto OuExcecao(F passo) -> decltype(passo())
{
    try {
        return passo();
    } catch (const EDFeException &e) {
        return {{"Excecao", Citar(e.what())}};
    }
}

std::string Comparar(const TEsperado &esperado)
{
    static const TArvore iniGeral = ArvoreDoDocumento(Geral().EscreverIni(), TFormato::Ini);
    static const TCampos iniGeralLida = CamposDaNota(Geral().LerIni());

    TSistema sistema(esperado.Ajustes);
    if (esperado.Tipo == "Lida")
        return CompararCampos(esperado, {}, OuExcecao([&] { return CamposDaNota(sistema.Ler()); }));
    if (esperado.Tipo == "Ini")
        return CompararDocumento(esperado, iniGeral, ArvoreDoDocumento(sistema.EscreverIni(), TFormato::Ini));
    if (esperado.Tipo == "IniLida")
        return CompararCampos(esperado, iniGeralLida, OuExcecao([&] { return CamposDaNota(sistema.LerIni()); }));
    return CompararDocumento(esperado, {}, OuExcecao([&] {
                                 const std::string documento = sistema.Escrever(esperado.Tipo);
                                 return ArvoreDoDocumento(documento, FormatoDe(documento));
                             }));
}

// ---------------------------------------------------------------- the systems

class TDocumentos : public testing::TestWithParam<std::string> {};

TEST_P(TDocumentos, SaoOsEsperados)
{
    std::set<std::string> falhas;
    for (const TEsperado &esperado : LerEsperados(GetParam())) {
        if (falhas.contains(esperado.Tipo)) // a variant is told from its section
            continue;
        std::string falha;
        try {
            falha = Comparar(esperado);
        } catch (const std::exception &e) {
            falha = e.what();
        }
        if (falha.empty())
            continue;
        falhas.insert(esperado.Nome);
        ADD_FAILURE() << GetParam() << " [" << esperado.Nome << "]\n" << falha;
    }
}

INSTANTIATE_TEST_SUITE_P(Sistemas, TDocumentos, testing::ValuesIn(ArquivosDeDocumentos()),
                         [](const auto &caso) { return NomeDeTeste(caso.param); });

TEST(Documentos, TodoProvedorTemSeuArquivo)
{
    const std::vector<std::string> arquivos = ArquivosDeDocumentos();
    const auto nacional = [](const TLinhaDeProvedor &l) { return l.APIPropria.value_or(false); };
    for (const TLinhaDeProvedor &linha : Provedores()) {
        const auto serve = [&](const std::filesystem::path &arquivo) {
            const std::vector<std::string> nome = Dividir(arquivo.stem().string(), '-');
            bool ok = false;
            const TVersaoNFSe versao = StrToVersaoNFSe(ok, nome[0]);
            const bool temLinhaPropria = std::ranges::any_of(Provedores(), [&](const TLinhaDeProvedor &outra) {
                return outra.Provedor == linha.Provedor && outra.Versao == versao && nacional(outra) == nacional(linha);
            });
            return arquivo.parent_path() == ProvedorToStr(linha.Provedor) &&
                   (nome.back() == "nacional") == nacional(linha) &&
                   (linha.Versao ? linha.Versao == versao : !temLinhaPropria);
        };
        EXPECT_TRUE(std::ranges::any_of(arquivos, serve))
            << "missing: tests/data/provedores/" << ProvedorToStr(linha.Provedor) << "/"
            << (linha.Versao ? VersaoNFSeToStr(*linha.Versao) : "<version>") << (nacional(linha) ? "-nacional" : "")
            << ".documentos";
    }
}

// ---------------------------------------------------------------- the bench itself

// Else a writer could drop a field, or take one for another, unnoticed.
TEST(NotaCompleta, TemTodoCampoECadaQuantiaUmaVezSo)
{
    const TCampos ditos = CamposDoArquivo({}, "completa");
    TNFSe nota;
    std::map<std::string, std::string> quantias;
    for (const TCampo &campo : ditos) {
        DefinirCampo(nota, campo);
        if (campo.Valor.find_first_not_of("0123456789.") != std::string::npos ||
            campo.Valor.find('.') == std::string::npos)
            continue;
        const auto [outro, nova] = quantias.emplace(campo.Valor, campo.Caminho);
        EXPECT_TRUE(nova) << campo.Caminho << " and " << outro->second;
    }
    for (const TCampo &campo : CamposDaNota(nota))
        EXPECT_TRUE(
            campo.Caminho.find("#2") != std::string::npos ||
            std::ranges::any_of(ditos, [&](const TCampo &dito) { return DentroDe(campo.Caminho, dito.Caminho); }))
            << campo.Caminho;
}

TEST(Arvore, ADiferencaAplicadaDaOOutroDocumento)
{
    const struct {
        std::string De, Para, Mudancas;
    } casos[] = {
        {"<a><b>1</b><c>2</c></a>", "<a><c>2</c><b>1</b></a>", "> c: b\n"},
        {"<a><b>1</b><c/></a>", "<a x=\"1\"><B>1</B><c>d &amp; e</c></a>", "- b\n~ c=\"d & e\"\n+ a/: @x=1 B=1\n"},
        {"<a><b><a>1</a></b></a>", "<p:a xmlns:p=\"urn:p\"><p:c><a>1</a></p:c></p:a>",
         "- /a\n+ /: p:a{@xmlns:p=urn:p c{:a=1}}\n"},
        {"<a><b><c>1</c></b><b><c>2</c></b></a>", "<a><d><c>1</c></d><b><c><![CDATA[2]]></c></b></a>",
         "~ b#1>d b#2/c=<![CDATA[2]]>\n"},
        {R"({"a":1.50,"b":[{"c":"1"},2]})", R"({"a":"1.50","b":[{"c":"1"}],"d e":null})",
         "- item#2\n~ a=\"1.50\"\n+ b[]: d%20e=null\n"},
        {"1 a\r\n2 \"b\"\r\n", "1 a\r\n2  \"b\"\r\n", "~ linha#2=\"2  \\\"b\\\"\"\n"},
    };
    for (const auto &caso : casos) {
        const TFormato formato = FormatoDe(caso.De);
        const TArvore de = LerArvore(EscreverArvore(ArvoreDoDocumento(caso.De, formato)));
        EXPECT_EQ(Mudancas(de, ArvoreDoDocumento(caso.Para, formato)), caso.Mudancas);
        const TArvore para = AplicarMudancas(de, Dividir(Aparar(caso.Mudancas), '\n'));
        EXPECT_EQ(DocumentoDaArvore(para, formato), caso.Para);
    }
    EXPECT_EQ(Mudancas(LerArvore(R"(a="x " "*:*" b=1*)"), LerArvore(R"(a="x 14:30" b=21)")), "~ b=21\n");
    EXPECT_THROW(AplicarMudancas(LerArvore("a{c=1} b{c=2}"), {"- c"}), std::runtime_error);
}

} // namespace
