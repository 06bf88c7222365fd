// Where the readers of single municipal systems depart from their bases.

#include "dfe/DFeArquivos.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXProviderBase.h"
#include "nfse/providers/Provedores.h"

#include <gtest/gtest.h>

#include <filesystem>

namespace {

class LeitoresMunicipais : public testing::Test {
protected:
    TNFSeXProvider &Usar(const std::string &sistema, const std::string &versao)
    {
        TNFSeXProviderManager::Registrar(Provedores());
        TConfiguracoesNFSe &c = Componente.Configuracoes;
        c.Geral.Emitente.WSUser = "oficina";
        c.Geral.Emitente.WSSenha = "segredo";
        c.WebServices.Params = "[3550308]\nNome=São Paulo\nUF=SP\nProvedor=" + sistema + "\nVersao=" + versao +
                               "\nHomRecepcionar=http://127.0.0.1:9/\n";
        c.Geral.SetCodigoMunicipio(3550308);
        return Componente.ProvedorSelecionado();
    }

    TNFSeX Componente;
};

TEST_F(LeitoresMunicipais, GinfesAchaALocalidadeEORedutorNosDoisNiveis)
{
    const std::string campos = "<cLocalidadeIncid>3550308</cLocalidadeIncid><pRedutor>12.50</pRedutor>";
    for (const std::string &grupo : {campos + "<valores/>", "<valores>" + campos + "</valores>"}) {
        TNFSe nota;
        TtpXML tipo{};
        std::string texto;
        Usar("Ginfes", "1.00")
            .LerXML("<Rps><InfRps><Servico><Valores><IBSCBS>" + grupo + "</IBSCBS></Valores></Servico></InfRps></Rps>",
                    nota, tipo, texto);
        EXPECT_EQ(nota.infNFSe.IBSCBS.cLocalidadeIncid, 3550308) << grupo;
        EXPECT_EQ(nota.infNFSe.IBSCBS.pRedutor, 12.5) << grupo;
    }
}

TEST_F(LeitoresMunicipais, ISSGoianiaAchaAsCidadesNaListaAoLadoDoPrograma)
{
    const std::string lista = JuntarCaminho(PastaDoPrograma(), "CidadesISSGoiania.txt");
    GravarArquivo(lista, "0253001;Outra;XX\r\n025300; Goiânia ;GO\r\n009200;Brasília;DF\r\n");
    TNFSe nota;
    TtpXML tipo{};
    std::string texto;
    Usar("ISSGoiania", "2.00")
        .LerXML("<Nfse><InfNfse><Prestador><Endereco><CodigoMunicipio>0025300</CodigoMunicipio></Endereco></Prestador>"
                "<Tomador><Endereco><CodigoMunicipio>0009200</CodigoMunicipio><Uf>MG</Uf></Endereco></Tomador>"
                "</InfNfse></Nfse>",
                nota, tipo, texto);
    std::filesystem::remove(lista);
    EXPECT_EQ(nota.Prestador.Endereco.xMunicipio + "/" + nota.Prestador.Endereco.UF, "Goiânia/GO");
    EXPECT_EQ(nota.Tomador.Endereco.xMunicipio + "/" + nota.Tomador.Endereco.UF, "Brasília/MG");
}

TEST_F(LeitoresMunicipais, TecnosLeOIni)
{
    TNFSe nota;
    Usar("Tecnos", "2.01")
        .LerIni("[Servico]\nxPed=P9\nResponsavelRetencao=2\nInfAdicional=do arquivo\n[ConstrucaoCivil]\nArt=A1\n",
                nota);
    EXPECT_EQ(nota.Servico.xPed, "P9");
    EXPECT_EQ(nota.Servico.ResponsavelRetencao, rtTomador);
    EXPECT_EQ(nota.Servico.InfAdicional, "do arquivo");
    EXPECT_EQ(nota.ConstrucaoCivil.Art, "A1");
    EXPECT_EQ(nota.ConstrucaoCivil.Endereco.Numero, "0");
}

TEST_F(LeitoresMunicipais, SoOQueFoiRetidoDiminuiOLiquidoDaNotaEmitida)
{
    const struct {
        const char *Sistema, *Versao, *Tributos;
        double Retido;
    } casos[] = {
        {"ISSIntel", "1.00", "<ValorPis>9.75</ValorPis><ValorCofins>45.02</ValorCofins>", 54.77},
        {"ISSIntel", "1.00",
         "<ValorPis>9.75</ValorPis><ValorCofins>45.02</ValorCofins><TpRetPisCofins>2</TpRetPisCofins>", 0},
        {"DBSeller", "2.04",
         "<ValorPis>9.75</ValorPis><ValorCofins>45.02</ValorCofins><TpRetPisCofins>2</TpRetPisCofins>", 0},
        // The last element holds the three contributions together.
        {"Giss", "2.04",
         "<trib><tribFed><piscofins><CST>01</CST><tpRetPisCofins>1</tpRetPisCofins><vPis>9.75</vPis>"
         "<vCofins>45.02</vCofins></piscofins><vRetCSLL>69.78</vRetCSLL></tribFed></trib>",
         69.78},
    };
    for (const auto &caso : casos) {
        TNFSe nota;
        TtpXML tipo{};
        std::string texto;
        Usar(caso.Sistema, caso.Versao)
            .LerXML("<CompNfse><Nfse><InfNfse><Numero>77</Numero><Servico><Valores><ValorServicos>1500.50"
                    "</ValorServicos>" +
                        std::string(caso.Tributos) + "</Valores></Servico></InfNfse></Nfse></CompNfse>",
                    nota, tipo, texto);
        const TValores &v = nota.Servico.Valores;
        EXPECT_DOUBLE_EQ(v.RetencoesFederais, caso.Retido) << caso.Sistema << caso.Tributos;
        EXPECT_DOUBLE_EQ(v.ValorLiquidoNfse, 1500.5 - caso.Retido) << caso.Sistema << caso.Tributos;
    }
}

TEST_F(LeitoresMunicipais, IPMSoAceitaONumeroSimplesNaConsulta)
{
    Usar("IPM", "1.00");
    Componente.AoTransmitir = [](const std::string &, const std::string &) {
        return "<nfse><nf><numero>77</numero><valor_total>10,00</valor_total></nf></nfse>";
    };
    TNotaFiscal &nota = Componente.NotasFiscais.New();
    nota.NFSe.IdentificacaoRps = {"12", "1", trRPS};
    Componente.Emitir("1");
    EXPECT_FALSE(Componente.WebService.Emite.Sucesso);
    EXPECT_FALSE(nota.TemXmlNfse());

    Componente.ConsultarNFSePorRps("12", "1");
    EXPECT_TRUE(Componente.WebService.ConsultaNFSeporRps.Sucesso);
    ASSERT_EQ(Componente.NotasFiscais.Count(), 1);
    EXPECT_EQ(Componente.NotasFiscais.Items(0).NFSe.Numero, "77");
}

} // namespace
