// Every municipal system against a real server: what goes out, and what is understood of the answer. The cases are
// files in tests/data/provedores/<system>/, so a new one needs no line here; docs/provedores.md has their keys.

#include "nfse/providers/Provedores.h"
#include "dfe/DFeArquivos.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeXProviderBase.h"
#include "nfse/model/NFSeXProvedores.h"
#include "tests/apoio/provedores/Conferencia.h"
#include "tests/apoio/provedores/Ensaio.h"
#include "tests/apoio/provedores/Operacoes.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <set>
#include <typeindex>

namespace {

std::type_index Classe(const TNFSeXProvider &provedor) { return typeid(provedor); }

std::vector<TArquivoDeCasos> ArquivosDoSistema(TnfseProvedor sistema)
{
    std::vector<TArquivoDeCasos> arquivos;
    for (const std::string &arquivo : ArquivosDeCasos())
        if (bool ok = false; StrToProvedor(ok, arquivo.substr(0, arquivo.find('/'))) == sistema && ok)
            arquivos.push_back(LerCasos(arquivo));
    return arquivos;
}

// Each operation that a provider offers succeeds in a case, and emission and cancellation are refused in one. The
// files of one class count together.
void ConferirCobertura(const TCaso &comum)
{
    TEnsaio ensaio(comum);
    const TNFSeXProvider &provedor = ensaio.Componente.ProvedorSelecionado();
    const TGeralConfNFSe &geral = ensaio.Componente.Configuracoes.Geral;
    std::set<std::string> aceitas, recusadas;
    for (const TArquivoDeCasos &arquivo : ArquivosDoSistema(geral.Provedor()))
        if (Classe(TEnsaio(arquivo.Comum).Componente.ProvedorSelecionado()) == Classe(provedor))
            for (const TCaso &caso : arquivo.Casos)
                if (const std::string entendido = caso.Valor("Entendido"); caso.Tem("Resposta"))
                    (entendido.starts_with("erro") ? recusadas : aceitas).insert(caso.Operacao);

    // Some systems have one query, which takes other criteria than the number.
    for (const char *consulta : {"PorFaixa", "PorPeriodo", "PorCodigo", "PorChave"})
        if (aceitas.contains(consulta))
            aceitas.insert("PorNumero");
    if (aceitas.contains("PorRpsComFiltro") || aceitas.contains("DpsPorChave"))
        aceitas.insert("PorRps");
    const TNFSeXServicosDispobilizados &oferta = provedor.ConfigGeral.ServicosDisponibilizados;
    for (const TOperacaoDeTeste &operacao : Operacoes())
        if (operacao.Oferta && oferta.*operacao.Oferta && !aceitas.contains(std::string(operacao.Nome)))
            ADD_FAILURE() << operacao.Nome << " is offered, and no case shows it succeed";
    if (std::ranges::none_of(recusadas, [](const std::string &nome) { return nome.starts_with("Emitir"); }))
        ADD_FAILURE() << "no case shows a refused emission";
    // The national layout cancels by an event.
    if ((oferta.CancelarNfse && !recusadas.contains("Cancelar")) ||
        (oferta.EnviarEvento && !recusadas.contains("EnviarEvento")))
        ADD_FAILURE() << "no case shows a refused cancellation";
}

class TCasos : public testing::TestWithParam<std::string> {};

TEST_P(TCasos, FalaComOServico)
{
    const TArquivoDeCasos arquivo = LerCasos(GetParam());
    for (const TCaso &caso : arquivo.Casos)
        Conferir(caso);
    ConferirCobertura(arquivo.Comum);
    if (!HaSchemasPublicados() && !HasFailure())
        GTEST_SKIP() << "published schemas not found in " PASTA_REFERENCIA "; everything else holds";
}

INSTANTIATE_TEST_SUITE_P(Sistemas, TCasos, testing::ValuesIn(ArquivosDeCasos()),
                         [](const auto &caso) { return NomeDeTeste(caso.param); });

// Cases do not see files.
TEST(Bauhaus, GravaOXmlCompactadoAoLadoDoJson)
{
    TCaso caso = LerCasos("Bauhaus/1.00.casos").Comum;
    caso.Operacao = "PorRps";
    TEnsaio ensaio(caso);
    const TPastaTemporaria pasta;
    ensaio.Componente.Configuracoes.Arquivos.Salvar = true;
    ensaio.Componente.Configuracoes.Arquivos.PathSalvar = pasta.Caminho();
    const std::string xml = CodificarBase64(CompactarGZip("<a><ComplNfse> <Numero>77</Numero></ComplNfse></a>"));
    const std::string json = R"({"DadosNfse":{"NumeroNfse":77,"Rps":{"Numero":12},"XmlCompactado":")" + xml + "\"}}";

    ASSERT_TRUE(ensaio.Executar({{json}}).Sucesso);
    const std::string arquivo = ensaio.Componente.NotasFiscais.Items(0).NomeArq;
    EXPECT_EQ(LerTudo(arquivo), json);
    EXPECT_EQ(LerTudo(Trocar(arquivo, "-nfse.json", "-nfse.xml")), "<ComplNfse><Numero>77</Numero></ComplNfse>");
}

// Nor do they load one.
TEST(Coplan, NoLayoutNacionalLeTambemORpsDeABRASF)
{
    TEnsaio ensaio(LerCasos("Coplan/1.01-nacional.casos").Comum);
    TNotasFiscais &notas = ensaio.Componente.NotasFiscais;
    notas.Clear();
    ASSERT_TRUE(notas.LoadFromString("<Rps><InfDeclaracaoPrestacaoServico><Rps><IdentificacaoRps><Numero>123</Numero>"
                                     "<Serie>1</Serie></IdentificacaoRps></Rps></InfDeclaracaoPrestacaoServico></Rps>",
                                     false));
    EXPECT_EQ(notas.Items(0).NFSe.IdentificacaoRps.Numero, "123");
}

TEST(TabelaDeProvedores, CadaLinhaTemCasos)
{
    for (const TLinhaDeProvedor &linha : Provedores()) {
        const auto daLinha = [&](const TArquivoDeCasos &arquivo) {
            TEnsaio ensaio(arquivo.Comum);
            const TVersaoNFSe versao = ensaio.Componente.Configuracoes.Geral.Versao();
            return linha.Versao.value_or(versao) == versao &&
                   Classe(*linha.Criar(ensaio.Componente)) == Classe(ensaio.Componente.ProvedorSelecionado());
        };
        EXPECT_TRUE(std::ranges::any_of(ArquivosDoSistema(linha.Provedor), daLinha))
            << "no cases for " << ProvedorToStr(linha.Provedor) << " "
            << (linha.Versao ? VersaoNFSeToStr(*linha.Versao) : "");
    }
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

TEST(TabelaDeCidades, ColatinaRecebeAAliquotaEmPorCento)
{
    TNFSeXProviderManager::Registrar(Provedores());
    TNFSeX componente;
    componente.Configuracoes.Geral.SetCodigoMunicipio(3201506);
    TNotaFiscal &nota = componente.NotasFiscais.New();
    nota.NFSe.Servico.ItemServico.New().Aliquota = 5;
    EXPECT_TRUE(nota.GerarXML().find("<Aliquota>5.0000<") != std::string::npos) << nota.XmlRps;
}

} // namespace
