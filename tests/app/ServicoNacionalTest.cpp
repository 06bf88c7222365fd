// The whole road of an invoice through the national service, against the stand-in.

#include "dfe/DFeArquivos.h"
#include "dfe/DFeJson.h"
#include "nfse/layouts/national/PadraoNacional.Formas.h"
#include "tests/apoio/EmpresaTeste.h"

#include <QApplication>
#include <QProcess>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

using testing::HasSubstr;
using testing::StartsWith;

namespace {

class ServicoNacional : public testing::Test {
protected:
    ServicoNacional() { Configurar(); }

    void Configurar()
    {
        Componente = std::make_unique<TNFSeX>();
        TConfiguracoesNFSe &c = Componente->Configuracoes;
        c.Certificados.ArquivoPFX = Servico.Pfx;
        c.Certificados.PastaCertificados = Servico.Pasta.Caminho();
        c.Geral.Emitente.CNPJ = "11.222.333/0001-81";
        c.WebServices.Ambiente = taHomologacao;
        c.WebServices.UF = "SP";
        c.WebServices.QuebradeLinha = ";";
        c.WebServices.TimeOut = 20000;
        c.Arquivos.Salvar = true;
        c.Arquivos.PathSalvar = Servico.Pasta.Caminho() + "/notas";
        c.Arquivos.ArquivoEstado = Servico.Pasta.Caminho() + "/servicos.ini";
        c.Geral.LayoutNFSe = lnfsPadraoNacionalv101;
        c.Geral.SetCodigoMunicipio(3550308);
        Impressor.PathPDF = Servico.Pasta.Caminho() + "/pdf/";
    }

    // The DPS as the service would take it, under that number.
    TNotaFiscal &NovaNota(const std::string &numero)
    {
        Componente->NotasFiscais.Clear();
        TNotaFiscal &nota = Componente->NotasFiscais.New();
        TNFSe &n = nota.NFSe;
        n.verAplic = "NFSe-1.00";
        n.IdentificacaoRps.Numero = numero;
        n.IdentificacaoRps.Serie = "1";
        n.DataEmissao = n.Competencia = TDataHora::Agora().SomarSegundos(-120);
        n.OptanteSN = osnOptanteMEEPP;
        n.Prestador.IdentificacaoPrestador.CpfCnpj = "11222333000181";
        n.Prestador.Endereco.CodigoMunicipio = "3550308";
        n.Prestador.Endereco.UF = "SP";
        n.Servico.ItemListaServico = "170101";
        n.Servico.CodigoNBS = "114011100";
        n.Servico.Discriminacao = "Consultoria;Treinamento";
        n.Servico.CodigoMunicipio = "3550308";
        n.Servico.Valores.ValorServicos = 1500.10;
        n.Servico.Valores.totTrib.pTotTribSN = 6;
        return nota;
    }

    const TNFSeEmiteResponse &Emitir()
    {
        Componente->Emitir("1", meUnitario, false);
        return Componente->WebService.Emite;
    }

    TServicoNacional Servico;
    std::unique_ptr<TNFSeX> Componente;
    TNFSeXDANFSeRL Impressor;
};

TEST_F(ServicoNacional, EmiteConsultaCancelaEImprime)
{
    const TNotaFiscal &nota = NovaNota("7");
    const TNFSeEmiteResponse &emite = Emitir();
    ASSERT_EQ(emite.Erros.Count(), 0U) << emite.Erros.Items[0].Descricao << emite.Erros.Items[0].Correcao;
    const std::string chave = nota.NFSe.infNFSe.ID;
    ASSERT_EQ(chave.size(), 50U);
    EXPECT_EQ(emite.ChaveNotaNacional, chave);
    EXPECT_EQ(nota.NFSe.Numero, emite.NumeroNota);
    EXPECT_TRUE(ArquivoExiste(nota.NomeArq));
    const std::string pdf = Impressor.ImprimirDANFSePDF(Componente->NotasFiscais.Items(0));
    EXPECT_THAT(pdf, HasSubstr(chave));
    QProcess leitor;
    leitor.start("pdftotext", {QString::fromStdString(pdf), "-"});
    if (leitor.waitForFinished()) {
        // The service's mark of a line break must not show.
        EXPECT_THAT(leitor.readAllStandardOutput().toStdString(), HasSubstr("\nConsultoria\nTreinamento\n"));
    }
    const std::string dps = "DPS" + nota.NFSe.InfID.ID;

    Componente->ConsultarDPSPorChave(dps);
    EXPECT_EQ(Componente->WebService.ConsultaNFSeporRps.idNota, chave);

    Componente->NotasFiscais.Clear();
    Componente->ConsultarNFSePorChave(chave);
    ASSERT_EQ(Componente->NotasFiscais.Count(), 1);
    EXPECT_DOUBLE_EQ(Componente->NotasFiscais.Items(0).NFSe.Servico.Valores.ValorServicos, 1500.10);

    TInfEvento cancelamento;
    cancelamento.pedRegEvento.tpAmb = 2;
    cancelamento.pedRegEvento.verAplic = "NFSe-1.00";
    cancelamento.pedRegEvento.dhEvento = TDataHora::Agora().SomarSegundos(-60);
    cancelamento.pedRegEvento.chNFSe = chave;
    cancelamento.pedRegEvento.tpEvento = teCancelamento;
    cancelamento.pedRegEvento.cMotivo = 1;
    cancelamento.pedRegEvento.xMotivo = "Valor digitado errado & tomador trocado";
    Componente->EnviarEvento(cancelamento);
    const TNFSeEnviarEventoResponse &evento = Componente->WebService.EnviarEvento;
    ASSERT_EQ(evento.Erros.Count(), 0U) << evento.Erros.Items[0].Descricao << evento.Erros.Items[0].Correcao;
    EXPECT_TRUE(evento.SucessoCanc);

    // The service answers only the question for one event.
    Componente->ConsultarEvento(chave, teCancelamento, 1);
    const TNFSeConsultarEventoResponse &consulta = Componente->WebService.ConsultarEvento;
    ASSERT_EQ(consulta.Resumos.Count(), 1U);
    EXPECT_EQ(consulta.Resumos.Items[0].tpEvento, teCancelamento);
    EXPECT_TRUE(consulta.SucessoCanc);

    // Distribution: the invoice and its event.
    Componente->ConsultarDFe(0);
    EXPECT_EQ(Componente->WebService.ConsultarDFe.Resumos.Count(), 2U);
    Componente->ConsultarParam(pmConvenio, 3550308);
    EXPECT_THAT(Componente->WebService.ConsultarParam.Parametros,
                testing::Contains(StartsWith("Aderente ao Ambiente Nacional: ")));
    Componente->ObterDANFSE(chave);
    EXPECT_FALSE(Componente->WebService.ObterDANFSE.Sucesso);
}

TEST_F(ServicoNacional, NotaRegistradaComAConexaoPerdidaEAchada)
{
    const TNotaFiscal &nota = NovaNota("8");
    Emitir();
    const TNotaFiscal &outra = NovaNota("9");
    Servico.Controlar(R"({"ordens":[{"acao":"derrubar","quando":"depois","operacao":"emissao"}]})");
    const TNFSeEmiteResponse &emite = Emitir();
    EXPECT_FALSE(emite.Sucesso);
    ASSERT_GE(emite.Erros.Count(), 1U);
    EXPECT_EQ(emite.Erros.Items[0].Codigo, "X999");
    EXPECT_FALSE(outra.TemXmlNfse());

    Componente->ConsultarDPSPorChave(outra.NFSe.InfID.ID);
    const std::string chave = Componente->WebService.ConsultaNFSeporRps.idNota;
    ASSERT_EQ(chave.size(), 50U);
    Componente->ConsultarNFSePorChave(chave);
    EXPECT_EQ(outra.NFSe.infNFSe.ID, chave);
    EXPECT_EQ(Servico.Notas(), 2);
    EXPECT_EQ(&nota, &outra); // the list holds the one invoice
}

TEST_F(ServicoNacional, RecusasDizemOMotivo)
{
    struct TCaso {
        const char *Nome, *Ordem, *Codigo, *Texto;
    };
    for (
        const TCaso &c : {
            TCaso{
                "dois erros",
                R"({"acao":"rejeitar","erros":[{"codigo":"E0312","descricao":"Serviço"},{"codigo":"E0037","descricao":"x"}]})",
                "E0312", "Serviço"},
            TCaso{"html", R"({"acao":"responder","status":500,"corpo":"<html>Fora do ar</html>","quando":"antes"})",
                  "E9999", "Fora do ar"},
        }) {
        SCOPED_TRACE(c.Nome);
        NovaNota("20");
        Servico.Controlar(std::string(R"({"ordens":[)") + c.Ordem + "]}");
        const TNFSeEmiteResponse &emite = Emitir();
        EXPECT_FALSE(emite.Sucesso);
        ASSERT_GE(emite.Erros.Count(), 1U);
        EXPECT_EQ(emite.Erros.Items[0].Codigo, c.Codigo);
        EXPECT_THAT(emite.Erros.Items[0].Descricao, HasSubstr(c.Texto));
    }
    EXPECT_EQ(Servico.Notas(), 0);
}

TEST_F(ServicoNacional, AprendeAFormaDaDPS)
{
    const auto requisicoes = [&] { return TJsonValor::Ler(Servico.Controlar({}))["requisicoes"]["emissao"].Inteiro(); };
    int numero = 30;
    for (const char *forma : {"antiga", "nova"}) {
        SCOPED_TRACE(forma);
        Servico.Controlar(std::string(R"({"forma":")") + forma + "\"}");
        NovaNota(std::to_string(++numero));
        EXPECT_EQ(Emitir().Erros.Count(), 0U);

        // The next one goes out in the right form at once, also after a restart.
        Configurar();
        const int antes = requisicoes();
        const TNotaFiscal &nota = NovaNota(std::to_string(++numero));
        EXPECT_EQ(Emitir().Erros.Count(), 0U);
        EXPECT_EQ(requisicoes(), antes + 1);
        EXPECT_DOUBLE_EQ(nota.NFSe.Servico.Valores.ValorServicos, 1500.10);
        EXPECT_EQ(nota.NFSe.IdentificacaoRps.Numero, std::to_string(numero));
    }
    EXPECT_EQ(Servico.Notas(), 4);
}

} // namespace

int main(int argc, char **argv)
{
    const QApplication programa(argc, argv); // the printer measures texts
    testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}
