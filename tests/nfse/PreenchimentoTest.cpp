// An invoice filled in any natural way says the same in every city: what leaves is compared with what leaves of the
// invoice that has everything filled, for every row of the provider table, with nothing to write per provider.
// One system: PreenchimentoTest --gtest_filter='*/Betha*'

#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeXProviderBase.h"
#include "nfse/model/NFSeXProvedores.h"
#include "nfse/providers/Provedores.h"
#include "tests/apoio/provedores/CamposDaNota.h"
#include "tests/apoio/provedores/Ensaio.h"
#include "tests/apoio/provedores/Linhas.h"
#include "tests/apoio/provedores/Respostas.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>

namespace {

using TTextos = std::vector<std::string>;

// ---------------------------------------------------------------- the ways

// Something that an invoice says, and where it may stand.
struct TFato {
    std::string Nome;
    TTextos Dizeres;          // each of them says it all
    std::string Decorre = {}; // what follows from it
    std::string Base = {};    // of both invoices
};

const TFato Fatos[] = {
    {"ISS retido",
     {"Servico.Valores.IssRetido=stRetencao", "Servico.Valores.ValorIssRetido=75.03",
      "Servico.Valores.tribMun.tpRetISSQN=trRetidoPeloTomador", "SituacaoTrib=tsTibutadaNoTomador",
      "TipoRecolhimento=R", "Servico.ResponsavelRetencao=rtTomador", "Servico.ItemServico#1.IssRetido=stRetencao",
      "Servico.ItemServico#1.ValorISSRetido=75.03", "Servico.ItemServico#1.ResponsavelRetencao=rtTomador"},
     "Servico.Valores.ValorLiquidoNfse=1425.47 Servico.ItemServico#1.ValorLiquidoNfse=1425.47"},
    {"isento",
     {"Servico.ExigibilidadeISS=exiIsencao", "NaturezaOperacao=no3", "Servico.Tributacao=ttIsentaISS",
      "SituacaoTrib=tsIsenta", "TipoTributacaoRPS=ttTribnoMunIsento",
      "Servico.ItemServico#1.ExigibilidadeISS=exiIsencao", "Servico.ItemServico#1.Tributacao=ttIsentaISS"},
     "Servico.Valores.ValorIss= Servico.ItemServico#1.ValorISS= Servico.Valores.tribMun.tpBM=tbIsencao",
     "Servico.Valores.tribMun.nBM=35503080100001"},
    {"imune",
     {"Servico.ExigibilidadeISS=exiImunidade", "NaturezaOperacao=no4", "Servico.Valores.tribMun.tribISSQN=tiImunidade",
      "Servico.Tributacao=ttImune", "SituacaoTrib=tsImune", "TipoTributacaoRPS=ttTribnoMunImune",
      "Servico.ItemServico#1.ExigibilidadeISS=exiImunidade", "Servico.ItemServico#1.Tributacao=ttImune"},
     "Servico.Valores.ValorIss= Servico.ItemServico#1.ValorISS="},
    {"suspenso",
     {"Servico.ExigibilidadeISS=exiSuspensaDecisaoJudicial", "NaturezaOperacao=no5",
      "Servico.Valores.tribMun.tpSusp=tsDecisaoJudicial", "Servico.Tributacao=ttExigibilidadeSusp",
      "TipoTributacaoRPS=ttTribnoMunSuspensa", "Servico.ItemServico#1.ExigibilidadeISS=exiSuspensaDecisaoJudicial",
      "Servico.ItemServico#1.Tributacao=ttExigibilidadeSusp"},
     "Servico.Valores.ValorIss= Servico.ItemServico#1.ValorISS= SituacaoTrib=tsNaoTributada",
     "Servico.NumeroProcesso=000012345620268260100000000001 "
     "Servico.Valores.tribMun.nProcesso=000012345620268260100000000001 "
     "Servico.ItemServico#1.NumeroProcesso=000012345620268260100000000001"},
    {"processo",
     {"Servico.NumeroProcesso=000012345620268260100000000001",
      "Servico.Valores.tribMun.nProcesso=000012345620268260100000000001",
      "Servico.ItemServico#1.NumeroProcesso=000012345620268260100000000001"},
     "",
     "Servico.ExigibilidadeISS=exiSuspensaProcessoAdministrativo Servico.Valores.ValorIss= "
     "Servico.ItemServico#1.ValorISS="},
    {"exportado",
     {"Servico.ExigibilidadeISS=exiExportacao", "Servico.Valores.tribMun.tribISSQN=tiExportacao",
      "TipoTributacaoRPS=ttExpServicos", "Servico.ItemServico#1.ExigibilidadeISS=exiExportacao"},
     "Servico.Valores.ValorIss= Servico.ItemServico#1.ValorISS= SituacaoTrib=tsNaoTributada "
     "Servico.Tributacao=ttNaoTributavel Servico.ItemServico#1.Tributacao=ttNaoTributavel"},
    {"sem incidência",
     {"Servico.ExigibilidadeISS=exiNaoIncidencia", "Servico.Valores.tribMun.tribISSQN=tiNaoIncidencia",
      "Servico.Tributacao=ttNaoIncidencianoMunic", "Servico.ItemServico#1.ExigibilidadeISS=exiNaoIncidencia",
      "Servico.ItemServico#1.Tributacao=ttNaoIncidencianoMunic"},
     "Servico.Valores.ValorIss= Servico.ItemServico#1.ValorISS= SituacaoTrib=tsNaoTributada"},
    {"Simples Nacional", {"OptanteSimplesNacional=snSim", "OptanteSN=osnOptanteMEEPP"}},
    {"MEI", {"OptanteMEISimei=snSim", "OptanteSN=osnOptanteMEI"}, "OptanteSimplesNacional=snSim"},
    {"uma data",
     {"DataEmissao=2026-11-05T14:30:00", "DataEmissaoRps=2026-11-05T14:30:00", "Competencia=2026-11-05T14:30:00"}},
    {"descrição",
     {"Servico.Discriminacao=Telhado", "Servico.Descricao=Telhado", "Servico.ItemServico#1.Descricao=Telhado"}},
    {"código do serviço",
     {"Servico.ItemListaServico=07.02", "Servico.ItemServico#1.ItemListaServico=07.02",
      "Servico.ItemServico#1.CodLCServ=07.02"}},
    {"CNAE", {"Servico.CodigoCnae=4120400", "Servico.ItemServico#1.CodigoCnae=4120400"}},
    {"NBS", {"Servico.CodigoNBS=101011100", "Servico.ItemServico#1.CodigoNBS=101011100"}},
    {"código municipal",
     {"Servico.CodigoTributacaoMunicipio=702", "Servico.ItemServico#1.CodigoTributacaoMunicipio=702"}},
    {"código nacional",
     {"Servico.CodigoTributacaoNacional=070202", "Servico.ItemServico#1.CodigoTributacaoNacional=070202"}},
    {"códigos do IBS e da CBS",
     {"IBSCBS{cIndOp=030101 valores.trib.gIBSCBS{CST=cst000 cClassTrib=000001}}",
      "Servico{INDOP=030101 cClassTrib=000001}"}},
    {"alíquota", {"Servico.Valores.Aliquota=5", "Servico.ItemServico#1.Aliquota=5"}},
    {"um valor",
     {"Servico.Valores.ValorServicos=1500.5", "Servico.ItemServico#1.ValorTotal=1500.5",
      "Servico.ItemServico#1.ValorUnitario=1500.5"},
     "Servico.Valores{BaseCalculo=1500.5 ValorIss=75.03 ValorLiquidoNfse=1500.5} "
     "Servico.ItemServico#1{Quantidade=1 BaseCalculo=1500.5 ValorISS=75.03 ValorLiquidoNfse=1500.5}"},
    {"quantidade",
     {"Servico.ItemServico#1{Quantidade=4 ValorUnitario=375.125}",
      "Servico.ItemServico#1{Quantidade=4 ValorTotal=1500.5}",
      "Servico.ItemServico#1{ValorUnitario=375.125 ValorTotal=1500.5}", "Servico.ItemServico#1.Quantidade=4"},
     "Servico.Valores{BaseCalculo=1500.5 ValorIss=75.03 ValorLiquidoNfse=1500.5}"},
    {"desconto incondicionado",
     {"Servico.Valores.DescontoIncondicionado=100.5", "Servico.ItemServico#1.DescontoIncondicionado=100.5"},
     "Servico.Valores{BaseCalculo=1400 ValorIss=70 ValorLiquidoNfse=1400} "
     "Servico.ItemServico#1{BaseCalculo=1400 ValorISS=70 ValorLiquidoNfse=1400}"},
    {"deduções",
     {"Servico.Valores.ValorDeducoes=100.5", "Servico.ItemServico#1.ValorDeducoes=100.5"},
     "Servico.Valores{BaseCalculo=1400 ValorIss=70} Servico.ItemServico#1{BaseCalculo=1400 ValorISS=70}"},
    {"INSS retido",
     {"Servico.Valores.ValorInss=165.06", "Servico.Valores.tribFed.vRetCP=165.06",
      "Servico.ItemServico#1.ValorINSS=165.06"},
     "Servico.Valores{RetidoInss=snSim RetencoesFederais=165.06 ValorLiquidoNfse=1335.44} "
     "Servico.ItemServico#1{RetencoesFederais=165.06 ValorLiquidoNfse=1335.44}"},
    {"IR retido",
     {"Servico.Valores.ValorIr=22.51", "Servico.Valores.tribFed.vRetIRRF=22.51",
      "Servico.ItemServico#1.ValorIRRF=22.51"},
     "Servico.Valores{RetidoIr=snSim RetencoesFederais=22.51 ValorLiquidoNfse=1477.99} "
     "Servico.ItemServico#1{RetencoesFederais=22.51 ValorLiquidoNfse=1477.99}"},
    {"PIS, COFINS e CSLL retidos",
     {"Servico.Valores{ValorPis=9.75 ValorCofins=45.02 ValorCsll=15.01}",
      "Servico.Valores.tribFed{vPis=9.75 vCofins=45.02 vRetCSLL=69.78 tpRetPisCofins=trpiscofinscsllRetido}",
      "Servico.ItemServico#1{ValorPIS=9.75 ValorCOFINS=45.02 ValorCSLL=15.01}"},
     "Servico.Valores{RetidoPis=snSim RetidoCofins=snSim RetidoCsll=snSim RetencoesFederais=69.78 "
     "ValorLiquidoNfse=1430.72 AliquotaPis=0.65 AliquotaCofins=3 AliquotaCsll=1 BaseCalculoPisCofins=1500.5 "
     "CSTPis=cstPis01 tpRetPisCofins=trpiscofinscsllRetido "
     "tribFed{CST=cst01 vBCPisCofins=1500.5 pAliqPis=0.65 pAliqCofins=3}} "
     "Servico.ItemServico#1{RetencoesFederais=69.78 ValorLiquidoNfse=1430.72}"},
    {"tomador no exterior",
     {"Tomador.Endereco.CodigoPais=2496", "Tomador.Endereco{CodigoMunicipio=9999999 CodigoPais=2496}",
      "Tomador.Endereco{UF=EX CodigoPais=2496}"},
     "Tomador{TomadorExterior=snSim IdentificacaoTomador.Tipo=tpPJforaPais Endereco.xPais=US}",
     "Tomador{IdentificacaoTomador{CpfCnpj= InscricaoMunicipal= Nif=US-987} "
     "Endereco{xMunicipio=\"New York\" CEP=NY-10001}}"},
};

// As a caller types it in.
const std::string Enxuta =
    "IdentificacaoRps{Numero=0012 Serie=1} DataEmissao=2026-11-05T14:30:00 "
    "Tomador{IdentificacaoTomador{CpfCnpj=11.222.333/0001-81 InscricaoMunicipal=112233} RazaoSocial=\"Moinho Azul\" "
    "Endereco{Endereco=\"Rua do Moinho\" Numero=7 Complemento=Fundos Bairro=Centro CodigoMunicipio=3509502 "
    "CEP=13010-002} Contato{Telefone=\"(19) 3333-4444\" Email=contato@moinho.example}} "
    "Servico{ItemListaServico=07.02 CodigoCnae=4120-4/00 CodigoTributacaoMunicipio=702 "
    "CodigoTributacaoNacional=070202 CodigoNBS=1.0101.11.00 Discriminacao=Telhado "
    "Valores{ValorServicos=1500.5 Aliquota=5}}";

const struct {
    std::string Nome, Digitado, Completo; // changes to that one, and to the complete one
} Notas[] = {
    {"o essencial", "", ""},
    {"pessoa física", "Tomador.IdentificacaoTomador{CpfCnpj=529.982.247-25 InscricaoMunicipal=}",
     "Tomador.IdentificacaoTomador{CpfCnpj=52998224725 InscricaoMunicipal= Tipo=tpPF}"},
    {"sem tomador", "Tomador=", "Tomador="},
    {"ISS retido", "Servico.Valores.IssRetido=stRetencao",
     "SituacaoTrib=tsTibutadaNoTomador TipoRecolhimento=R "
     "Servico{ResponsavelRetencao=rtTomador "
     "Valores{IssRetido=stRetencao ValorIssRetido=75.03 tribMun.tpRetISSQN=trRetidoPeloTomador "
     "ValorLiquidoNfse=1425.47} "
     "ItemServico#1{IssRetido=stRetencao ValorISSRetido=75.03 ResponsavelRetencao=rtTomador "
     "ValorLiquidoNfse=1425.47}}"},
    {"dois itens",
     "Servico{Discriminacao= Valores.ValorServicos= ItemServico#1{Descricao=Telhado ValorTotal=1000.5} "
     "ItemServico#2{Descricao=Calhas Quantidade=2 ValorUnitario=250}}",
     "Servico{Discriminacao=Telhado|Calhas Descricao=Telhado|Calhas "
     "ItemServico#1{ValorUnitario=1000.5 ValorTotal=1000.5 BaseCalculo=1000.5 ValorISS=50.03 ValorLiquidoNfse=1000.5} "
     "ItemServico#2{Descricao=Calhas Unidade=UN Quantidade=2 ValorUnitario=250 ValorTotal=500 BaseCalculo=500 "
     "Aliquota=5 ValorISS=25 ValorLiquidoNfse=500 IssRetido=stNormal ItemListaServico=07.02 CodLCServ=07.02 "
     "CodigoCnae=4120400 CodigoTributacaoMunicipio=702 CodigoTributacaoNacional=070202 CodigoNBS=101011100 "
     "CodMunPrestacao={cidade} MunicipioIncidencia={cidade}}}"},
};

// What a system wants and only the caller knows.
const std::map<TnfseProvedor, std::string> SoQuemEmiteSabe = {
    // Codes to look up in the city's catalogues, and a place of service that is not the taker's.
    {proAspec, "IBSCBS{cIndOp=030101 valores.trib.gIBSCBS.cClassTrib=000001} "
               "LogradouroLocalPrestacaoServico=llpPrestador"},
    {proPrescon, "Numero=77"},              // the company asks for the next number
    {proSmarAPD, "NaturezaOperacao=no511"}, // a code of the city
    {proThema, "NaturezaOperacao=no51"},    // likewise
};

// Invoices that are saved and opened again: of a file in "notas", with changes.
const struct {
    std::string Nome, Nota, Dizeres;
} Salvas[] = {
    {"tudo retido", "usual",
     "SituacaoTrib=tsTibutadaNoTomador TipoRecolhimento=R "
     "IBSCBS{cIndOp=030101 valores.trib.gIBSCBS{CST=cst000 cClassTrib=000001}} "
     "Servico{ResponsavelRetencao=rtTomador INDOP=030101 cClassTrib=000001 "
     "Valores{IssRetido=stRetencao ValorIssRetido=75.03 ValorPis=9.75 ValorCofins=45.02 ValorCsll=15.01 "
     "ValorInss=165.06 ValorIr=22.51 ValorLiquidoNfse=} "
     "ItemServico#1{IssRetido= ValorLiquidoNfse=}}"},
    {"imune", "usual",
     "Servico{ExigibilidadeISS=exiImunidade Valores.ValorIss= ItemServico#1.ValorISS=} NaturezaOperacao="},
    {"isenta", "usual",
     "Servico{ExigibilidadeISS=exiIsencao Valores{ValorIss= tribMun{tpBM=tbIsencao nBM=35503080100001}} "
     "ItemServico#1.ValorISS=} NaturezaOperacao="},
    {"suspensa", "usual",
     "Servico{ExigibilidadeISS=exiSuspensaDecisaoJudicial NumeroProcesso=000012345620268260100000000001 "
     "Valores.ValorIss= ItemServico#1.ValorISS=} NaturezaOperacao="},
    {"exportada", "usual",
     "Servico{ExigibilidadeISS=exiExportacao CodigoMunicipio=9999999 CodigoPais=2496 MunicipioIncidencia= "
     "MunicipioPrestacaoServico= UFPrestacao= "
     "comExt{mdPrestacao=mpTransfronteirico tpMoeda=220 vServMoeda=300} Valores.ValorIss= "
     "ItemServico#1{ValorISS= CodMunPrestacao= MunicipioIncidencia=}} NaturezaOperacao="},
    {"tomador no exterior", "usual",
     "Tomador{TomadorExterior=snSim IdentificacaoTomador{CpfCnpj= InscricaoMunicipal= Nif=US-987 Tipo=} "
     "Endereco{CodigoMunicipio=9999999 UF=EX CodigoPais=2496 xPais= xMunicipio=\"New York\" CEP=NY-10001}}"},
    {"sem tomador", "usual", "Tomador="},
    {"desconto", "usual",
     "Servico{Valores{DescontoIncondicionado=100.5 BaseCalculo= ValorIss= ValorLiquidoNfse=} "
     "ItemServico#1{BaseCalculo= ValorISS= ValorLiquidoNfse=}}"},
    {"dedução", "usual",
     "Servico{Valores{ValorDeducoes=50.5 BaseCalculo= ValorIss= ValorLiquidoNfse=} "
     "ItemServico#1{BaseCalculo= ValorISS= ValorLiquidoNfse=}}"},
    // Without what some systems refuse or have no code for, and with federal taxes that do not contradict each other.
    {"completa", "completa",
     "NfseSubstituida= Servico{Deducao#2.TipoDeducao=tdMateriais comExt{nDI= nRE=} "
     "Valores{DescontoIncondicionado= ValorIssRetido=304.51 ValorLiquidoNfse= RetidoPis=snSim RetidoCofins=snSim "
     "RetidoCsll=snSim "
     "ValorPis=64.02 "
     "ValorCofins=292.95 ValorCsll=100.25 tpRetPisCofins=trpiscofinscsllRetido AliquotaPis=0.66 AliquotaCofins=3.02 "
     "BaseCalculoPisCofins=9700.22 CSTPis=cstPis02 ValorInss=1100.23 ValorIr=150.24 tribFed.vRetCSLL=457.22} "
     "ItemServico#1.DescontoIncondicionado= ItemServico#2.DescontoIncondicionado=}"},
};

// What a system does not take, or never says in its documents.
const struct {
    std::vector<TnfseProvedor> Quem;
    std::string Dizeres;
} NaoSeGuarda[] = {
    {{proFacundo, proFGMaiss, proPriMax, proSam, proWebFisco}, "Servico.ItemServico#2="}, // one item to an invoice
    // What the service answers has no keys in the national INI form of a DPS.
    {{proCitta, proDBSeller, proDigifred, proSilTecnologia}, "infNFSe= OutrasInformacoes="},
    {{proSystemPro}, "IdentificacaoRps="}, // its documents do not name the RPS
    // The head of the batch says it, the RPS does not.
    {{proConam, proCTA, proEquiplano}, "OptanteSimplesNacional= OptanteSN="},
    {{proConam}, "DataEmissaoRps= Servico{ExigibilidadeISS= Valores.tribMun.tpSusp=}"},
    {{proCTA}, "Prestador.IdentificacaoPrestador.InscricaoEstadual="},
    {{proISSDSF, proISSCampinas, proSiat}, "DataEmissao="}, // the batch has it; the RPS has a date of its own
};

// ---------------------------------------------------------------- what leaves

struct TSaida {
    std::string Rps, Mensagem, Erros, Alertas;
};

void Definir(TNFSe &nota, const std::string &campos, bool limpar = false)
{
    for (TCampo &campo : CamposDaArvore(LerArvore(campos))) {
        if (limpar)
            campo.Valor.clear();
        DefinirCampo(nota, campo);
    }
}

class TSistema {
public:
    explicit TSistema(const TLinhaDeProvedor &linha) : FProvedor(linha.Provedor)
    {
        const TArquivoDeCasos casos = CasosDaLinha(linha).value();
        FCaso = casos.Comum;
        FCaso.Operacao = "Emitir";
        const auto emissao = std::ranges::find_if(casos.Casos, [](const TCaso &caso) {
            return caso.Operacao.starts_with("Emitir") && caso.Nome == caso.Operacao && caso.Tem("Resposta");
        });
        if (emissao != casos.Casos.end()) {
            FCaso = *emissao;
            FRespostas = RespostasDoCaso(FCaso);
        }
        std::erase_if(FCaso.Chaves, [](const TCaso::TChave &c) {
            return c.Nome == "Nota" || c.Nome == "Dado" || c.Nome == "Ini" || c.Nome == "Notas" || c.Nome == "Reforma";
        });
        FCaso.Acrescentar("Cidade", "Nome=Serra Azul").Acrescentar("Cidade", "UF=SP");
        for (const char *campo :
             {"InscMun=456789", "RazSocial=Telhados Serra", "NomeFantasia=Serra Obras",
              "InscricaoEstadual=111222333444", "Endereco=Rua das Obras", "Numero=100", "Complemento=Sala 2",
              "Bairro=Paulista", "CEP=01310-100", "Telefone=(11) 3000-1000", "Email=contato@serra.example"})
            FCaso.Acrescentar("Emitente", campo);
    }

    // The text may name the configured city.
    std::string ComCidade(const std::string &texto) const
    {
        const TGeralConfNFSe geral = TEnsaio(FCaso).Componente.Configuracoes.Geral;
        return Trocar(Trocar(Trocar(texto, "{cidade}", std::to_string(geral.CodigoMunicipio())), "{nome}",
                             Citar(geral.xMunicipio())),
                      "{uf}", geral.xUF());
    }

    TNFSe Nota(const std::string &arquivo) const
    {
        std::string texto;
        for (const std::string &linha :
             Dividir(LerTudo((PastaDosCasos() / "notas" / (arquivo + ".nota")).string()), '\n'))
            if (!SemEspacosAoRedor(linha).starts_with(';'))
                texto += linha + "\n";
        TNFSe nota;
        Definir(nota, ComCidade(texto));
        DizerOQueFalta(nota);
        return nota;
    }

    void DizerOQueFalta(TNFSe &nota) const
    {
        if (SoQuemEmiteSabe.contains(FProvedor))
            Definir(nota, SoQuemEmiteSabe.at(FProvedor));
    }

    bool Cifra() const { return FProvedor == proISSMap; }

    TSaida Emitir(const TNFSe &nota) const
    {
        TEnsaio ensaio(FCaso);
        TNFSeXProvider &provedor = ensaio.Componente.ProvedorSelecionado();
        provedor.ConfigSchemas.Validar = provedor.ConfigGeral.UseCertificateHTTP = false;
        provedor.ConfigAssinar.Assinaturas = taNaoAssinar;
        provedor.ConfigGeral.NumMinRpsEnviar = 1;
        TNotaFiscal &daLista = ensaio.Componente.NotasFiscais.Items(0);
        daLista.NFSe = nota;
        std::size_t pedidos = 0;
        TSaida saida;
        ensaio.Componente.AoTransmitir = [&](const std::string &, const std::string &) {
            if (saida.Rps.empty() && ensaio.Componente.NotasFiscais.Count() > 0)
                saida.Rps = ensaio.Componente.NotasFiscais.Items(0).XmlRps;
            return pedidos < FRespostas.size() ? FRespostas[pedidos++].Corpo : std::string();
        };
        try {
            const TNFSeWebserviceResponse &resposta = ensaio.Executar(FRespostas);
            if (FProvedor != proISSBarueri) // each file has a number of its own
                saida.Mensagem = resposta.ArquivoEnvio;
            const auto juntar = [](const TNFSeEventoCollection &lista) {
                std::string texto;
                for (const TNFSeEventoCollectionItem &m : lista)
                    texto += m.Codigo + " " + m.Descricao + "\n";
                return texto;
            };
            saida.Alertas = juntar(resposta.Alertas);
            if (saida.Rps.empty()) // else it is the answer that is refused
                saida.Erros = juntar(resposta.Erros);
        } catch (const std::exception &e) {
            saida.Erros = e.what();
        }
        return saida;
    }

    void TirarOQueNaoSeGuarda(TNFSe &nota) const
    {
        for (const auto &[quem, dizeres] : NaoSeGuarda)
            if (std::ranges::find(quem, FProvedor) != quem.end())
                Definir(nota, dizeres);
    }

    TNFSe Aberta(const std::string &texto) const
    {
        TEnsaio ensaio(FCaso);
        TNFSe nota;
        TtpXML tipo{};
        std::string lido;
        ensaio.Componente.ProvedorSelecionado().LerXML(texto, nota, tipo, lido);
        return nota;
    }

    void Abrir(const std::string &texto) const { TEnsaio(FCaso).Componente.NotasFiscais.LoadFromString(texto); }

    TNFSe AbertaDoIni(TNFSe nota) const
    {
        TEnsaio ensaio(FCaso);
        TNFSeXProvider &provedor = ensaio.Componente.ProvedorSelecionado();
        TNFSe lida;
        provedor.LerIni(provedor.GerarIni(nota), lida);
        return lida;
    }

private:
    TnfseProvedor FProvedor;
    TCaso FCaso;
    std::vector<TRespostaDeTeste> FRespostas;
};

TArvore Arvore(const std::string &documento) { return ArvoreDoDocumento(documento, FormatoDe(documento)); }

std::string Diferencas(const TSaida &natural, const TSaida &completa)
{
    if (natural.Rps != completa.Rps)
        return Mudancas(Arvore(completa.Rps), Arvore(natural.Rps));
    if (natural.Mensagem != completa.Mensagem)
        return Mudancas(Arvore(completa.Mensagem), Arvore(natural.Mensagem));
    return {};
}

class TPreenchimento : public testing::TestWithParam<std::size_t> {};

TEST_P(TPreenchimento, DizOMesmo)
{
    const TSistema sistema(Provedores()[GetParam()]);
    const TNFSe usual = sistema.Nota("usual");
    const TSaida base = sistema.Emitir(usual);
    ASSERT_EQ(base.Erros, "") << "the complete invoice is refused";
    ASSERT_NE(base.Rps, "");
    const auto comparar = [&](const TNFSe &natural, const TNFSe &completa) {
        const TSaida saida = sistema.Emitir(natural);
        if (saida.Erros.starts_with("X800")) // it names what is missing
            return std::string();
        const TSaida esperada = sistema.Emitir(completa);
        return saida.Erros == esperada.Erros ? Diferencas(saida, esperada) : saida.Erros;
    };
    const auto conferir = [&](const std::string &nome, const TNFSe &natural, const TNFSe &completa) {
        if (comparar(natural, completa).empty())
            return;
        // Some documents hold the time of their writing.
        if (const std::string diferencas = comparar(natural, completa); !diferencas.empty())
            ADD_FAILURE() << nome << "\n" << diferencas;
    };
    for (const auto &[nome, digitado, completo] : Notas) {
        TNFSe natural, completa = usual;
        Definir(natural, Enxuta);
        Definir(natural, digitado);
        sistema.DizerOQueFalta(natural);
        Definir(completa, sistema.ComCidade(completo));
        conferir(nome, natural, completa);
    }
    for (const TFato &fato : Fatos) {
        TNFSe completa = usual;
        Definir(completa, fato.Base);
        TNFSe vazia = completa;
        for (const std::string &dizer : fato.Dizeres) {
            Definir(completa, dizer);
            Definir(vazia, dizer, true);
        }
        Definir(completa, fato.Decorre);
        Definir(vazia, fato.Decorre, true);
        for (const std::string &dizer : fato.Dizeres) {
            TNFSe natural = vazia;
            Definir(natural, dizer);
            conferir(fato.Nome + ": " + dizer, natural, completa);
        }
    }
}

// Else more ISS would be due than the company owes, or a tax would be paid twice.
TEST_P(TPreenchimento, NadaSeCala)
{
    const TSistema sistema(Provedores()[GetParam()]);
    TNFSe nota = sistema.Nota("usual");
    // The discount itself leaves, or the base or the ISS that is left; the net value is another one.
    Definir(nota,
            "Servico{Valores{DescontoIncondicionado=157.31 ValorIr=22.51 BaseCalculo= ValorIss= ValorLiquidoNfse=} "
            "ItemServico#1{BaseCalculo= ValorISS= ValorLiquidoNfse=}}");
    const TSaida desconto = sistema.Emitir(nota);
    const std::string numeros = SoNumeros(desconto.Rps + desconto.Mensagem);
    EXPECT_TRUE(sistema.Cifra() || desconto.Erros.starts_with("X800") || numeros.find("15731") != std::string::npos ||
                numeros.find("134319") != std::string::npos || numeros.find("6716") != std::string::npos)
        << "the discount does not go out\n"
        << desconto.Rps;

    // Of an ISS that is not due the reason leaves, not only the missing rate.
    const std::string semAliquota = "Servico{Valores.Aliquota= ItemServico#1.Aliquota=}";
    for (const auto &[dizer, base] : {std::pair("Servico.Valores.IssRetido=stRetencao", std::string()),
                                      std::pair("Servico.Valores.ValorInss=165.06", std::string()),
                                      std::pair("Servico.ExigibilidadeISS=exiImunidade", semAliquota),
                                      std::pair("Servico.ExigibilidadeISS=exiExportacao", semAliquota),
                                      std::pair("Servico.ExigibilidadeISS=exiNaoIncidencia", semAliquota)}) {
        TNFSe com = sistema.Nota("usual");
        Definir(com, "Servico{Valores{IssRetido= ValorIss= ValorLiquidoNfse=} "
                     "ItemServico#1{IssRetido= ValorISS= ValorLiquidoNfse=}} NaturezaOperacao= TipoRecolhimento=");
        Definir(com, base);
        sistema.DizerOQueFalta(com);
        if (!base.empty() && com.NaturezaOperacao != noNenhum) // the city's code says it
            continue;
        const TSaida sem = sistema.Emitir(com);
        Definir(com, dizer);
        const TSaida saida = sistema.Emitir(com);
        EXPECT_TRUE(saida.Erros.starts_with("X800") || saida.Alertas.find("não leva") != std::string::npos ||
                    saida.Rps != sem.Rps || saida.Mensagem != sem.Mensagem)
            << dizer << " does not go out";
    }
}

// By way of its own text and of the INI form.
TEST_P(TPreenchimento, SalvaEAbertaDizOMesmo)
{
    const TSistema sistema(Provedores()[GetParam()]);
    for (const auto &[nome, arquivo, dizeres] : Salvas) {
        TNFSe nota = sistema.Nota(arquivo);
        Definir(nota, dizeres);
        sistema.DizerOQueFalta(nota);
        sistema.TirarOQueNaoSeGuarda(nota);
        const TSaida saida = sistema.Emitir(nota);
        if (saida.Erros.starts_with("X800"))
            continue;
        ASSERT_EQ(saida.Erros, "") << nome;
        for (const auto &[forma, aberta] :
             {std::pair("XML", sistema.Aberta(saida.Rps)), std::pair("INI", sistema.AbertaDoIni(nota))}) {
            // The second time counts: some documents hold the time of their writing.
            std::string perdas;
            for (int vez = 0; vez < 2 && (vez == 0 || !perdas.empty()); ++vez) {
                const TSaida outra = sistema.Emitir(aberta);
                perdas = outra.Erros.empty() ? Diferencas(outra, sistema.Emitir(nota)) : outra.Erros;
            }
            EXPECT_TRUE(perdas.empty()) << nome << ", " << forma << "\n" << perdas;
        }
    }
}

// Else an empty invoice would go out.
TEST_P(TPreenchimento, TextoAlheioERecusado)
{
    const TSistema sistema(Provedores()[GetParam()]);
    for (const char *texto : {"<outro><valor>1</valor></outro>", "{\"outro\":1}"})
        EXPECT_THROW(sistema.Abrir(texto), std::exception) << texto;
}

INSTANTIATE_TEST_SUITE_P(Linhas, TPreenchimento, testing::Range<std::size_t>(0, Provedores().size()),
                         [](const auto &caso) { return NomeDaLinha(Provedores()[caso.param]); });

TEST(Preenchimento, QuemChamaFicaComASuaNota)
{
    TCaso caso;
    caso.Sistema = "Betha";
    TEnsaio ensaio(caso.Acrescentar("Cidade", "Versao=1.00"));
    ensaio.Componente.ProvedorSelecionado().ConfigSchemas.Validar = false;
    TNFSe &nota = ensaio.Componente.NotasFiscais.Items(0).NFSe;
    nota = TNFSe();
    Definir(nota, Enxuta);
    const TCampos antes = CamposDaNota(nota);
    ensaio.Componente.GeraLote("5");
    ASSERT_TRUE(ensaio.Componente.WebService.Emite.Sucesso);

    TNFSe esperada;
    Definir(esperada, Enxuta + " NumeroLote=5 InfID.ID=" + nota.InfID.ID);
    EXPECT_NE(nota.InfID.ID, "");
    const TCampos depois = CamposDaNota(nota), certos = CamposDaNota(esperada);
    ASSERT_EQ(depois.size(), antes.size());
    for (std::size_t i = 0; i < depois.size(); ++i)
        EXPECT_EQ(depois[i].Valor, certos[i].Valor) << depois[i].Caminho;
}

} // namespace
