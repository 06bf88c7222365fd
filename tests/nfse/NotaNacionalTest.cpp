// DPS and NFS-e of the national layout: written, valid, read back, and as INI text.

#include "dfe/DFeArquivos.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/layouts/national/PadraoNacional.Formas.h"
#include "nfse/layouts/national/PadraoNacional.Provider.h"
#include "nfse/model/NFSeXProvedores.h"
#include "nfse/model/ServicoNacional.h"
#include "tests/apoio/Apoio.h"
#include "tests/apoio/ElementosDoSchema.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <functional>

using testing::AllOf;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace {

const std::string ChaveA = "35503082212345678000195000000000012326110000001234";
const std::string ChaveB = "35503082212345678000195000000000012426110000001242";
const std::string SchemaPublicado = PASTA_REFERENCIA "/schemas/nacional/1.01/DPS_v1.01.xsd";

const std::string SchemaNovo = PASTA_REFERENCIA "/schemas/nacional/2026-11/DPS_v1.01.xsd";

using TMudanca = std::function<void(TNFSe &)>;

void Endereco(TEndereco &e, const std::string &municipio, const std::string &cep)
{
    e.CodigoMunicipio = municipio;
    e.CodigoPais = 1058;
    e.CEP = cep;
    e.Endereco = "Rua das Figueiras";
    e.Numero = "100";
    e.Complemento = "Sala 2";
    e.Bairro = "Centro";
}

void EnderecoNoExterior(TEndereco &e)
{
    e.CodigoMunicipio = "9999999";
    e.CodigoPais = 2496; // United States
    e.CEP = "NY 10001";
    e.Endereco = "5th Avenue";
    e.Numero = "1";
    e.Bairro = "Manhattan";
    e.xMunicipio = "New York";
    e.UF = "NY";
}

void PessoaReforma(TDadosdaPessoa &p)
{
    p.CNPJCPF = "11222333000181";
    p.xNome = "Moinho Serra Azul";
    p.ender.endNac.cMun = 3304557;
    p.ender.endNac.CEP = "20040002";
    p.ender.xLgr = "Rua do Moinho";
    p.ender.nro = "7";
    p.ender.xBairro = "Centro";
    p.email = "contato@serraazul.example";
}

TDocDeducaoCollectionItem &Deducao(TNFSe &n)
{
    TDocDeducaoCollectionItem &d = n.Servico.Valores.DocDeducao.New();
    d.tpDedRed = drOutrasDeducoes;
    d.xDescOutDed = "Material de terceiros";
    d.dtEmiDoc = TDataHora::De(2026, 10, 1);
    d.vDedutivelRedutivel = 50.5;
    d.vDeducaoReducao = 40.25;
    return d;
}

TdocumentosCollectionItem &Reembolso(TNFSe &n)
{
    TdocumentosCollectionItem &d = n.IBSCBS.valores.gReeRepRes.documentos.New();
    d.dtEmiDoc = d.dtCompDoc = TDataHora::De(2026, 10, 2);
    d.tpReeRepRes = trr99;
    d.xTpReeRepRes = "Despesa adiantada";
    d.vlrReeRepRes = 12.34;
    return d;
}

void Reforma(TNFSe &n)
{
    n.IBSCBS.cIndOp = "030103";
    n.IBSCBS.valores.trib.gIBSCBS.CST = cst000;
    n.IBSCBS.valores.trib.gIBSCBS.cClassTrib = "000001";
}

// Everybody whom a DPS can name, with all that it says of them: at home, or abroad with or without a number.
void NomearTodos(TNFSe &n, const std::string &cpfCnpj, const std::string &nif)
{
    n.tpEmit = teTomador;
    n.cMotivoEmisTI = meObrigadoEmitir;
    n.cLocEmi = "3509502";
    TDocDeducaoCollectionItem &deducao = Deducao(n);
    deducao.nDoc = "Recibo 6";
    n.Intermediario.RazaoSocial = deducao.fornec.RazaoSocial = "Joana Prado";
    TIdentificacao &id = n.Prestador.IdentificacaoPrestador;
    id.CpfCnpj = cpfCnpj;
    id.Nif = nif;
    id.cNaoNIF = tnnNaoExigencia;
    id.CAEPF = "12345678901234";
    id.InscricaoMunicipal = "998877";
    n.Tomador.IdentificacaoTomador = n.Intermediario.Identificacao = deducao.fornec.Identificacao = id;
    n.Tomador.Contato = n.Intermediario.Contato = deducao.fornec.Contato = n.Prestador.Contato;

    Reforma(n);
    TdocumentosCollectionItem &reembolso = Reembolso(n);
    reembolso.docOutro = {"77", "Recibo"};
    PessoaReforma(n.IBSCBS.dest);
    n.IBSCBS.dest.CNPJCPF = cpfCnpj;
    n.IBSCBS.dest.NIF = nif;
    n.IBSCBS.dest.cNaoNIF = tnnNaoExigencia;
    n.IBSCBS.dest.fone = "1133334444";
    n.IBSCBS.dest.ender.xCpl = "Fundos";
    reembolso.fornec = n.IBSCBS.dest;

    TEndereco &endereco = n.Intermediario.Endereco;
    if (cpfCnpj.empty()) {
        EnderecoNoExterior(endereco);
        n.ConstrucaoCivil.Endereco = endereco;
        n.IBSCBS.dest.ender.endNac = {};
        n.IBSCBS.dest.ender.endExt = {2496, "10001", "New York", "NY"};
    } else {
        Endereco(endereco, "3550308", "01310100");
        n.Servico.Evento.xNome = "Feira";
        n.Servico.Evento.dtIni = n.Servico.Evento.dtFim = TDataHora::De(2026, 11, 10);
        n.Servico.Evento.Endereco = endereco;
        TenderImovel &imovel = n.IBSCBS.imovel.ender;
        imovel.CEP = "01310100";
        imovel.xLgr = "Rua das Figueiras";
        imovel.nro = "100";
        imovel.xCpl = "Sala 2";
        imovel.xBairro = "Centro";
    }
    n.Prestador.Endereco = n.Tomador.Endereco = deducao.fornec.Endereco = endereco;
}

// Sends invoices to a service that refuses each one for its form, so that it goes out in both.
class TEmissor {
public:
    TEmissor()
    {
        static const TLinhaDeProvedor tabela[] = {
            {proPadraoNacional, Qualquer, Qualquer, Criar<TNFSeProviderPadraoNacional>}};
        TNFSeXProviderManager::Registrar(tabela);
        TConfiguracoesNFSe &c = Componente.Configuracoes;
        c.Certificados.ArquivoPFX = Pasta.Gravar("a.pfx", Certificado.PFX(""));
        c.Arquivos.PathSalvar = Pasta.Caminho();
        c.Geral.Emitente.CNPJ = "12345678000195";
        c.Geral.LayoutNFSe = lnfsPadraoNacionalv101;
        c.WebServices.Ambiente = taProducao;
        c.WebServices.Params = "[PadraoNacional]\nProRecepcionar=http://127.0.0.1:9/\n";
        c.Geral.SetCodigoMunicipio(3550308);
        Componente.AoTransmitir = [this](const std::string &, const std::string &pedido) {
            Enviadas.push_back(Desempacotar(TJsonValor::Ler(pedido)["dpsXmlGZipB64"].Texto()));
            return R"({"erros":[{"Codigo":"E1235","Descricao":"finNFSe"}]})";
        };
    }
    // Why it stopped.
    std::string Emitir(const TNFSe &nota)
    {
        Enviadas.clear();
        Componente.NotasFiscais.Clear();
        Componente.NotasFiscais.New().NFSe = nota;
        try {
            Componente.Emitir("1");
        } catch (const EDFeException &e) {
            return e.what();
        }
        const TNFSeEventoCollection &erros = Componente.WebService.Emite.Erros;
        return erros.Count() == 0 ? "" : erros.Items[0].Descricao;
    }
    TSaidaPrograma Verificar(const std::string &dps) const
    {
        return Rodar({"xmlsec1", "--verify", "--id-attr:Id", NsNacional + std::string(":infDPS"), "--trusted-pem",
                      Pasta.Gravar("ac.pem", Certificado.Certificado()), Pasta.Gravar("dps.xml", dps)});
    }
    std::vector<std::string> Enviadas;

private:
    const TPastaTemporaria Pasta;
    const TCertificadoTeste Certificado{{.Nome = "EMPRESA", .Autoridade = true}};
    TNFSeX Componente;
};

struct TNacional : testing::Test {
    TNFSeX Componente;
    std::unique_ptr<TNFSeXProvider> Provedor;
    std::vector<std::string> Alertas;

    TNacional() { Configurar("12.345.678/0001-95"); }
    static void SetUpTestSuite() { UsarNumerosEstranhos(); }

    void Configurar(const std::string &cnpj)
    {
        TConfiguracoesNFSe &c = Componente.Configuracoes;
        c.WebServices.QuebradeLinha = ";";
        c.WebServices.Ambiente = taHomologacao;
        c.Geral.Emitente.CNPJ = cnpj;
        c.Geral.LayoutNFSe = lnfsPadraoNacionalv101;
        c.Geral.SetCodigoMunicipio(3550308);
        Provedor = Criar<TNFSeProviderPadraoNacional>(Componente);
    }

    static void Preencher(TNFSe &n)
    {
        n.verAplic = "NFSe-1.00";
        n.IdentificacaoRps.Numero = "123";
        n.IdentificacaoRps.Serie = "1";
        n.DataEmissao = TDataHora::De(2026, 11, 15, 10, 20, 30);
        n.Competencia = n.DataEmissao;
        n.Prestador.IdentificacaoPrestador.CpfCnpj = "12345678000195";
        n.Prestador.Contato.Telefone = "(11) 3333-4444";
        n.Prestador.Contato.Email = "notas@araucaria.example";
        n.Prestador.RazaoSocial = "Oficina Digital Araucaria";
        Endereco(n.Prestador.Endereco, "3550308", "01310-100");
        n.Prestador.Endereco.UF = "SP";
        n.Servico.ItemListaServico = "010501";
        n.Servico.Discriminacao = "Suporte mensal";
        n.Servico.CodigoMunicipio = "3550308";
        n.Servico.CodigoNBS = "115011000";
        n.Servico.Valores.ValorServicos = 1234.56;
        n.Tomador.IdentificacaoTomador.CpfCnpj = "11.222.333/0001-81";
        n.Tomador.RazaoSocial = "Padaria & Confeitaria";
        Endereco(n.Tomador.Endereco, "3509502", "13010-001");
    }

    std::string Gerar(TNFSe &nota)
    {
        std::string xml;
        Provedor->GerarXml(nota, xml, Alertas);
        return xml;
    }
    std::string Gerar(const TMudanca &mudar)
    {
        TNFSe nota;
        Preencher(nota);
        mudar(nota);
        return Gerar(nota);
    }
    TtpXML Ler(const std::string &xml, TNFSe &nota)
    {
        TtpXML tipo{};
        std::string texto;
        Provedor->LerXML(xml, nota, tipo, texto);
        return tipo;
    }
    static std::string Fixa(const std::string &nome) { return LerArquivo(PASTA_TESTES "/data/danfse/" + nome); }
};

} // namespace

TEST_F(TNacional, EscreveValidaELeCadaGrupo)
{
    const struct {
        std::string_view Nome;
        TMudanca Mudar;
        std::string_view SemLugar = {}; // named by the new form of the DPS, which cannot hold it
    } casos[] = {
        {"simples", [](TNFSe &) {}},
        {"sem tomador", [](TNFSe &n) { n.Tomador = {}; }},
        {"tomador pessoa física sem endereço",
         [](TNFSe &n) {
             n.Tomador.IdentificacaoTomador.CpfCnpj = "123.456.789-09";
             n.Tomador.Endereco = {};
         }},
        {"tomador no exterior",
         [](TNFSe &n) {
             n.Tomador.IdentificacaoTomador = {};
             n.Tomador.IdentificacaoTomador.Nif = "US-998877";
             EnderecoNoExterior(n.Tomador.Endereco);
             n.Servico.comExt = {mpTransfronteirico,
                                 vpSemVinculo,
                                 mapsNenhum,
                                 matsNenhum,
                                 mtVincDeclExport,
                                 220,
                                 1,
                                 200.5,
                                 "DI123",
                                 "RE456"};
             n.Servico.Valores.tribMun.tribISSQN = tiExportacao;
             n.Servico.Valores.tribMun.cPaisResult = 2496;
         },
         "a declaração de importação (DI) \"DI123\""},
        {"importação e exportação sem documento",
         [](TNFSe &n) {
             n.Servico.comExt.mdPrestacao = mpTransfronteirico;
             n.Servico.comExt.mecAFComexP = mapsNenhum;
             n.Servico.comExt.mecAFComexT = matsNenhum;
             n.Servico.comExt.movTempBens = mtNao;
             n.Servico.comExt.tpMoeda = 220;
             n.Servico.comExt.vServMoeda = 200.5;
         }},
        {"tomador no exterior dispensado de NIF, serviço no exterior",
         [](TNFSe &n) {
             n.Tomador.IdentificacaoTomador = {};
             n.Tomador.IdentificacaoTomador.cNaoNIF = tnnNaoExigencia;
             EnderecoNoExterior(n.Tomador.Endereco);
             n.Servico.CodigoMunicipio.clear();
             n.Servico.CodigoPais = 2496;
         }},
        {"emitida pelo tomador, com intermediário",
         [](TNFSe &n) {
             n.tpEmit = teTomador;
             n.cMotivoEmisTI = meObrigadoEmitir;
             n.cLocEmi = "3509502";
             n.Prestador.IdentificacaoPrestador.CAEPF = "12345678901234";
             n.Prestador.IdentificacaoPrestador.InscricaoMunicipal = "998877";
             n.RegimeEspecialTributacao = retNotarioRegistrador;
             n.Intermediario.Identificacao.CpfCnpj = "12345678909";
             n.Intermediario.RazaoSocial = "Joana Prado";
             n.Intermediario.Contato.Email = "joana@example.com";
             Endereco(n.Intermediario.Endereco, "4106902", "80010000");
         }},
        {"todos com CNPJ", [](TNFSe &n) { NomearTodos(n, "11222333000181", ""); }},
        {"todos com CPF", [](TNFSe &n) { NomearTodos(n, "12345678909", ""); }},
        {"todos no exterior", [](TNFSe &n) { NomearTodos(n, "", "US-998877"); }},
        {"todos no exterior, dispensados de NIF", [](TNFSe &n) { NomearTodos(n, "", ""); }},
        {"dedução em valor", [](TNFSe &n) { n.Servico.Valores.ValorDeducoes = 50; }},
        {"substituição",
         [](TNFSe &n) {
             n.subst.chSubstda = ChaveA;
             n.subst.cMotivo = cmOutros;
             n.subst.xMotivo = "Valor do servico corrigido";
         }},
        {"obra pelo código",
         [](TNFSe &n) {
             n.ConstrucaoCivil.CodigoObra = "OBRA-1";
             n.ConstrucaoCivil.inscImobFisc = "IMOB-7";
         }},
        {"obra pelo CIB", [](TNFSe &n) { n.ConstrucaoCivil.Cib = 4321; }},
        {"evento no exterior, obra no Brasil",
         [](TNFSe &n) {
             Endereco(n.ConstrucaoCivil.Endereco, "", "13010001");
             n.Servico.Evento.xNome = "Feira";
             n.Servico.Evento.dtIni = TDataHora::De(2026, 11, 10);
             n.Servico.Evento.dtFim = TDataHora::De(2026, 11, 12);
             EnderecoNoExterior(n.Servico.Evento.Endereco);
             n.Servico.Evento.Endereco.CodigoPais = 2496;
         }},
        {"evento pelo código, informações complementares",
         [](TNFSe &n) {
             n.Servico.Evento.xNome = "Feira";
             n.Servico.Evento.idAtvEvt = "EVT-9";
             n.Servico.Evento.dtIni = n.Servico.Evento.dtFim = TDataHora::De(2026, 11, 10);
             n.Servico.CodigoTributacaoMunicipio = "012";
             n.Servico.CodigoInterContr = "INT9";
             TinfoCompl &i = n.Servico.infoCompl;
             i.idDocTec = "ART-55";
             i.docRef = "Contrato 17";
             i.xPed = "PED-8";
             i.gItemPed.New().xItemPed = "1";
             i.gItemPed.New().xItemPed = "2";
             i.xInfComp = "Pagamento em 30 dias\r\nConforme proposta";
         }},
        {"descontos e percentual de dedução, Simples Nacional",
         [](TNFSe &n) {
             TValores &v = n.Servico.Valores;
             v.ValorRecebido = 1000;
             v.DescontoIncondicionado = 10.1;
             v.DescontoCondicionado = 20.2;
             v.AliquotaDeducoes = 12.5;
             v.ValorDeducoes = 50;
             n.OptanteSN = osnOptanteMEEPP;
             n.RegimeApuracaoSN = raFederaisSN;
             v.totTrib.pTotTribSN = 4.5;
         }},
        {"deduções por documento",
         [](TNFSe &n) {
             Deducao(n).chNFSe = ChaveA;
             Deducao(n).chNFe = std::string(44, '3');
             Deducao(n).NFSeMun = {"3550308", "000000000000012", "ABC123"};
             Deducao(n).NFNFS = {"0000012", "000000000000055", "A1"};
             Deducao(n).nDocFisc = "Cupom 5";
             TDocDeducaoCollectionItem &d = Deducao(n);
             d.nDoc = "Recibo 6";
             d.fornec.Identificacao.CpfCnpj = "11222333000181";
             d.fornec.RazaoSocial = "Fornecedor";
             d.fornec.Contato.Telefone = "1133334444";
             Endereco(d.fornec.Endereco, "3550308", "01310100");
         },
         "o município do documento fiscal de dedução 0000012"},
        {"deduções por documento nacional e recibo",
         [](TNFSe &n) {
             Deducao(n).chNFSe = ChaveA;
             Deducao(n).chNFe = std::string(44, '3');
             TDocDeducaoCollectionItem &d = Deducao(n);
             d.nDoc = "Recibo 6";
             d.fornec.Identificacao.CpfCnpj = "11222333000181";
             d.fornec.RazaoSocial = "Fornecedor";
         }},
        {"imunidade, ISS suspenso, benefício em valor, tributos em percentual",
         [](TNFSe &n) {
             TValores &v = n.Servico.Valores;
             v.tribMun.tribISSQN = tiImunidade;
             v.tribMun.tpImunidade = timLivros;
             v.tribMun.tpSusp = tsProcessoAdm;
             v.tribMun.nProcesso = std::string(30, '7');
             v.tribMun.nBM = "35503080100001";
             v.tribMun.vRedBCBM = 33.33;
             v.totTrib.pTotTribFed = 13.45;
             v.totTrib.pTotTribMun = 2.9;
         }},
        {"ISS retido, tributos federais",
         [](TNFSe &n) {
             TValores &v = n.Servico.Valores;
             v.tribMun.tpRetISSQN = trRetidoPeloTomador;
             v.tribMun.pAliq = 2.9;
             v.tribMun.nBM = "35503080100001";
             v.tribMun.pRedBCBM = 12.5;
             v.tribFed.CST = cst01;
             v.tribFed.tpRetPisCofins = trpiscofinsRetidocsllNaoRetido;
             v.tribFed.vBCPisCofins = 1234.56;
             v.tribFed.pAliqPis = 0.65;
             v.tribFed.pAliqCofins = 3;
             v.tribFed.vPis = 8.02;
             v.tribFed.vCofins = 37.04;
             v.tribFed.vRetCP = 110.01;
             v.tribFed.vRetIRRF = 18.52;
             v.tribFed.vRetCSLL = 12.35;
             v.totTrib.vTotTribFed = 166.05;
             v.totTrib.vTotTribEst = 0.01;
             v.totTrib.vTotTribMun = 35.8;
         }},
        {"MEI", [](TNFSe &n) { n.OptanteSN = osnOptanteMEI; }},
        {"IBS/CBS", Reforma},
        {"IBS/CBS com destinatário, imóvel e reembolsos",
         [](TNFSe &n) {
             Reforma(n);
             TIBSCBSDPS &i = n.IBSCBS;
             i.indFinal = ifSim;
             i.tpOper = togRecebimentoPagPosterior;
             i.tpEnteGov = tcgMunicipios;
             i.gRefNFSe.New().refNFSe = ChaveA;
             i.gRefNFSe.New().refNFSe = ChaveB;
             i.indDest = idTomadorAdquirenteIguais;
             PessoaReforma(i.dest);
             i.imovel.inscImobFisc = "IMOB-7";
             i.imovel.cCIB = "AB12CD34";
             Reembolso(n).dFeNacional = {tcdOutro, "Bilhete", ChaveA};
             Reembolso(n).docFiscalOutro = {3550308, "55", "Nota avulsa"};
             TdocumentosCollectionItem &d = Reembolso(n);
             d.docOutro = {"77", "Recibo"};
             d.fornec.CNPJCPF = "11222333000181";
             d.fornec.xNome = "Fornecedor";
             TgIBSCBS &g = i.valores.trib.gIBSCBS;
             g.cCredPres = cp02;
             g.gTribRegular = {cst200, "200001"};
             g.gDif = {10, 20.5, 30};
         }},
        {"IBS/CBS com imóvel no exterior",
         [](TNFSe &n) {
             Reforma(n);
             TenderImovel &e = n.IBSCBS.imovel.ender;
             e.endExt = {0, "10001", "New York", "NY"};
             e.xLgr = "5th Avenue";
             e.nro = "1";
             e.xBairro = "Manhattan";
         },
         "um imóvel no exterior"},
    };

    const bool comSchema = std::filesystem::exists(SchemaPublicado);
    const std::string pasta = PASTA_PROJETO "/data/schemas/PadraoNacional/1.01/";
    TElementosDoSchema elementos({pasta + "tipos.xsd", pasta + "DPS_v1.01.xsd"}, "InfDPS");
    TEmissor emissor;
    for (const auto &caso : casos) {
        SCOPED_TRACE(caso.Nome);
        const std::string xml = Gerar(caso.Mudar);
        EXPECT_THAT(Alertas, IsEmpty());
        elementos.Riscar(xml, "infDPS");
        std::string queixa;
        if (comSchema) {
            EXPECT_TRUE(Componente.SSL.Validar(xml, SchemaPublicado, queixa)) << queixa << "\n" << xml;
        }

        // Whatever was not read would be missing when it is written again.
        TNFSe lida, doIni;
        EXPECT_EQ(Ler(xml, lida), txmlRPS);
        EXPECT_EQ(Gerar(lida), xml);
        const std::string ini = Provedor->GerarIni(lida);
        EXPECT_THAT(ini, Not(HasSubstr("\n\n")));
        Provedor->LerIni(ini, doIni);
        EXPECT_EQ(Gerar(doIni), xml);

        // The same invoice in the other form of the DPS: valid there, and read as the same.
        try {
            const std::string nova = ConverterDPS(xml, TFormaDPS::Nova);
            EXPECT_EQ(caso.SemLugar, "");
            if (comSchema) {
                EXPECT_TRUE(Componente.SSL.Validar(nova, SchemaNovo, queixa)) << queixa << "\n" << nova;
            }
            TNFSe daNova;
            Ler(nova, daNova);
            EXPECT_EQ(Gerar(daNova), xml);
        } catch (const EDFeException &e) {
            EXPECT_NE(caso.SemLugar, "") << e.what();
            EXPECT_THAT(e.what(), HasSubstr(caso.SemLugar));
        }

        // What the service gets.
        TNFSe nota;
        Preencher(nota);
        caso.Mudar(nota);
        EXPECT_THAT(emissor.Emitir(nota), HasSubstr(caso.SemLugar.empty() ? "finNFSe" : caso.SemLugar));
        EXPECT_EQ(emissor.Enviadas.size(), caso.SemLugar.empty() ? 2u : 1u);
        for (const std::string &dps : emissor.Enviadas)
            EXPECT_EQ(emissor.Verificar(dps).Codigo, 0) << dps;
    }
    EXPECT_THAT(elementos.Faltam, ElementsAre("/chNFSeRej")); // invoices are rejected by an event
    if (!comSchema)
        GTEST_SKIP() << "Published schemas not found: documents were not validated.";
}

TEST_F(TNacional, EscreveOQueOServicoAceita)
{
    const struct {
        std::string_view Nome;
        TMudanca Mudar;
        testing::Matcher<const std::string &> Esperado;
    } casos[] = {
        {"identificador", [](TNFSe &) {}, HasSubstr("<infDPS Id=\"DPS355030821234567800019500001000000000000123\">")},
        {"competência e emissão", [](TNFSe &) {},
         AllOf(HasSubstr("<dhEmi>2026-11-15T10:20:30"), HasSubstr("<dCompet>2026-11-15</dCompet>"))},
        {"telefone e CEP formatados", [](TNFSe &) {},
         AllOf(HasSubstr("<fone>1133334444</fone>"), HasSubstr("<CEP>13010001</CEP>"))},
        {"telefone curto", [](TNFSe &n) { n.Prestador.Contato.Telefone = "190"; }, Not(HasSubstr("<fone>"))},
        {"prestador emite: sem nome e endereço", [](TNFSe &n) { n.Tomador = {}; },
         AllOf(Not(HasSubstr("<xNome>")), Not(HasSubstr("<end>")))},
        {"endereço vazio, com cidade",
         [](TNFSe &n) {
             n.Tomador.Endereco = {};
             n.Tomador.Endereco.CodigoMunicipio = "3550308";
         },
         AllOf(HasSubstr("<toma>"), Not(HasSubstr("<end>")))},
        {"endereço sem número", [](TNFSe &n) { n.Tomador.Endereco.Numero = " →"; }, HasSubstr("<nro>S/N</nro>")},
        {"tomador ausente de uma nota lida",
         [](TNFSe &n) {
             n.Tomador = {};
             n.Tomador.RazaoSocial = "Tomador Não Identificado";
         },
         Not(HasSubstr("<toma>"))},
        {"cidade de fora do país", [](TNFSe &n) { EnderecoNoExterior(n.Tomador.Endereco); },
         AllOf(HasSubstr("<cPais>US</cPais><cEndPost>NY 10001</cEndPost>"), Not(HasSubstr("9999999")))},
        {"evento no Brasil com UF",
         [](TNFSe &n) {
             n.Servico.Evento.xNome = "Feira";
             Endereco(n.Servico.Evento.Endereco, "", "13010001");
             n.Servico.Evento.Endereco.UF = "SP";
         },
         AllOf(HasSubstr("<end><CEP>13010001</CEP>"), Not(HasSubstr("<endExt>")))},
        {"quebras de linha do operador", [](TNFSe &n) { n.Servico.Discriminacao = "um;dois\r\ntrês"; },
         HasSubstr("<xDescServ>um\\ndois\\ntres</xDescServ>")},
        {"descontos não se trocam",
         [](TNFSe &n) {
             n.Servico.Valores.DescontoIncondicionado = 1.005;
             n.Servico.Valores.DescontoCondicionado = 2;
         },
         HasSubstr("<vDescIncond>1.01</vDescIncond><vDescCond>2.00</vDescCond>")},
        {"desconto e CSLL sem os seus vizinhos",
         [](TNFSe &n) {
             n.Servico.Valores.DescontoCondicionado = 2;
             n.Servico.Valores.tribFed = {};
             n.Servico.Valores.tribFed.vRetCSLL = 5;
         },
         AllOf(HasSubstr("<vDescCond>2.00<"), HasSubstr("<vRetCSLL>5.00<"))},
        {"percentual antes do valor da dedução",
         [](TNFSe &n) {
             n.Servico.Valores.AliquotaDeducoes = 10;
             n.Servico.Valores.ValorDeducoes = 50;
         },
         HasSubstr("<vDedRed><pDR>10.00</pDR></vDedRed>")},
        {"MEI sem tributos federais",
         [](TNFSe &n) {
             n.OptanteSN = osnOptanteMEI;
             n.Servico.Valores.tribFed.vRetIRRF = 5;
         },
         AllOf(Not(HasSubstr("<tribFed>")), HasSubstr("<totTrib><indTotTrib>0</indTotTrib></totTrib>"))},
    };
    for (const auto &caso : casos) {
        SCOPED_TRACE(caso.Nome);
        EXPECT_THAT(Gerar(caso.Mudar), caso.Esperado);
    }

    Configurar("12ABC34501DE35");
    EXPECT_THAT(Gerar([](TNFSe &) {}), HasSubstr("Id=\"DPS3550308212ABC34501DE3500001000000000000123\""));
    Configurar("123.456.789-09");
    EXPECT_THAT(Gerar([](TNFSe &) {}), HasSubstr("Id=\"DPS35503081000123456789090000100000"));

    Gerar([](TNFSe &n) {
        for (int i = 0; i < 100; ++i)
            n.Servico.infoCompl.gItemPed.New().xItemPed = "x";
    });
    ASSERT_EQ(Alertas.size(), 1u);
    EXPECT_THAT(Alertas.front(), HasSubstr("Número de ocorrências maior que o máximo permitido - Máximo 99"));
}

TEST_F(TNacional, OPresenteNaoPassaDoRelogioDoServico)
{
    EXPECT_EQ(HoraParaOServico(TDataHora::De(2026, 11, 15, 10, 20, 30), "SP"), TDataHora::De(2026, 11, 15, 10, 18, 30));
    EXPECT_EQ(HoraParaOServico(TDataHora::De(2026, 11, 15, 0, 1, 5), "SP"), TDataHora::De(2026, 11, 15));

    const TDataHora agora = TDataHora::Agora();
    const std::string xml = Gerar([&](TNFSe &n) {
        n.DataEmissao = n.Competencia = agora;
        n.verAplic.clear();
    });
    EXPECT_THAT(xml, HasSubstr("<dhEmi>" + DataHoraComFuso(HoraParaOServico(agora, "SP"), "SP") +
                               "</dhEmi><verAplic>NFSeX-1.00</verAplic>"));
}

TEST_F(TNacional, CompetenciaNaoPassaDaEmissao)
{
    // On a machine that is ahead of the state's time it is tomorrow already.
    const TFusoHorario anterior = FusoHorarioAtual();
    DefinirFusoHorario({fusoPorUF, {}});
    const std::string xml = Gerar([](TNFSe &n) {
        n.Prestador.Endereco.UF = "AC";
        n.DataEmissao = n.Competencia = TDataHora::De(2026, 11, 16, 0, 30);
    });
    DefinirFusoHorario(anterior);
    EXPECT_THAT(xml, HasSubstr("-05:00</dhEmi>"));
    EXPECT_EQ(TextoEntre(xml, "<dCompet>", "</dCompet>"), TextoEntre(xml, "<dhEmi>", "T"));
}

TEST_F(TNacional, LeNotaEmitida)
{
    TNFSe n;
    // The invoice that was sent: lists and remarks must not be added up.
    n.OutrasInformacoes = "rascunho";
    n.Servico.infoCompl.gItemPed.New().xItemPed = "rascunho";
    ASSERT_EQ(Ler(Fixa("completa.xml"), n), txmlNFSe);

    EXPECT_EQ(n.Numero, "123");
    EXPECT_EQ(n.CodigoVerificacao, "35503082211222333000181000000000012326110123456789");
    EXPECT_EQ(n.InfID.ID, "355030821122233300018100001000000000000456");
    EXPECT_EQ(n.IdentificacaoRps.Numero, "456");
    EXPECT_EQ(n.DataEmissao, TDataHora::De(2026, 11, 15, 10, 2, 31));
    EXPECT_EQ(n.DataEmissaoRps, TDataHora::De(2026, 11, 15, 10));
    EXPECT_EQ(n.Competencia, TDataHora::De(2026, 11, 14));
    EXPECT_EQ(n.Producao, snSim);
    EXPECT_EQ(n.infNFSe.UFLocEmi, "SP");
    EXPECT_EQ(n.infNFSe.tpEmis, tePadraoNacional);
    EXPECT_EQ(n.NfseSubstituida, "0000000000099");
    EXPECT_EQ(n.OutrasInformacoes,
              "Imposto recolhido no município da prestação.\r\nChave da NFSe Substituida: "
              "35503082211222333000181000000000009926100123456780\r\nPagamento em 30 dias;Conforme proposta 88");

    EXPECT_EQ(n.Prestador.RazaoSocial, "Oficina Digital Araucária Ltda");
    EXPECT_EQ(n.Prestador.Endereco.xMunicipio, "São Paulo");
    EXPECT_EQ(n.Prestador.Contato.Email, "notas@araucaria.example");
    EXPECT_EQ(n.OptanteSN, osnOptanteMEEPP);
    EXPECT_EQ(n.RegimeEspecialTributacao, retSociedadeProfissionais);
    EXPECT_EQ(n.Tomador.RazaoSocial, "Padaria & Confeitaria Três Irmãs Ltda");
    EXPECT_EQ(n.Tomador.Endereco.xMunicipio, "Campinas");
    EXPECT_EQ(n.Tomador.Endereco.UF, "SP");
    EXPECT_EQ(n.Intermediario.Identificacao.CpfCnpj, "12345678909");

    EXPECT_EQ(n.Servico.MunicipioPrestacaoServico, "Campinas/SP");
    EXPECT_EQ(n.Servico.xItemListaServico, "Assessoria e consultoria em informática.");
    EXPECT_EQ(n.Servico.infoCompl.gItemPed.Count(), 2u);
    const TValores &v = n.Servico.Valores;
    EXPECT_EQ(v.ValorServicos, 1234999.99);
    EXPECT_EQ(v.DescontoIncondicionado, 132.1);
    EXPECT_EQ(v.ValorDeducoes, 100);
    EXPECT_EQ(v.BaseCalculo, 1234567.89);
    EXPECT_EQ(v.Aliquota, 2.9);
    EXPECT_EQ(v.IssRetido, stRetencao);
    EXPECT_EQ(v.ValorIssRetido, 35802.47);
    EXPECT_EQ(v.RetencoesFederais, 40123.46);
    EXPECT_EQ(v.ValorLiquidoNfse, 1158691.96);
    EXPECT_EQ(v.ValorTotalNotaFiscal, 1234867.84);
    EXPECT_EQ(v.ValorPis, 8024.69);
    EXPECT_EQ(v.ValorInss, 11000.01);
    EXPECT_EQ(n.infNFSe.IBSCBS.totCIBS.gIBS.gIBSUFTot.vIBSUF, 460.03);
    EXPECT_EQ(n.IBSCBS.dest.xNome, "Moinho Serra Azul S.A.");

    // The same invoice through its INI text.
    TNFSe doIni;
    const std::string ini = Provedor->GerarIni(n);
    Provedor->LerIni(ini, doIni);
    EXPECT_EQ(doIni.tpXML, txmlNFSe);
    EXPECT_EQ(Provedor->GerarIni(doIni), ini);
    EXPECT_EQ(Gerar(doIni), Gerar(n));
    EXPECT_EQ(doIni.Numero, n.Numero);
    EXPECT_EQ(doIni.Servico.Valores.RetencoesFederais, v.RetencoesFederais);
    EXPECT_EQ(doIni.Servico.Valores.ValorIssRetido, v.ValorIssRetido);
    EXPECT_EQ(doIni.Servico.Valores.ValorTotalNotaFiscal, v.ValorTotalNotaFiscal);
}

TEST_F(TNacional, LeTodaNotaEmitida)
{
    const std::string completa = Fixa("completa.xml");
    const auto trocar = [&](std::string_view de, std::string_view para) {
        EXPECT_NE(completa.find(de), std::string::npos) << de;
        TNFSe n;
        EXPECT_EQ(Ler(Trocar(completa, de, para), n), txmlNFSe);
        EXPECT_EQ(n.Numero, "123");
        return n;
    };
    // Codes that no list has end nothing.
    trocar("<tpEmit>1</tpEmit>", "<tpEmit>8</tpEmit><cMotivoEmisTI>77</cMotivoEmisTI>");
    EXPECT_EQ(trocar("<CST>200</CST>", "<CST>999</CST>").IBSCBS.valores.trib.gIBSCBS.cClassTrib, "200052");
    EXPECT_TRUE(trocar("2026-11-14", "ontem").Competencia.Vazia());

    // Without the total of the service the federal taxes are summed; the ISS is no part of them.
    const std::string total = "<vTotalRet>75925.93</vTotalRet>";
    EXPECT_EQ(trocar(total, "").Servico.Valores.RetencoesFederais, 74580.26);
    const struct {
        std::string_view Codigo;
        double Retencoes;
    } retencoes[] = {
        {"0", 29518.53}, {"2", 41864.21}, {"3", 86925.94}, {"5", 37543.22}, {"6", 66555.57},
        {"7", 78901.25}, {"8", 41864.21}, {"9", 41864.21}}; // the element of the CSLL holds all that is withheld
    for (const auto &[codigo, valor] : retencoes) {
        SCOPED_TRACE(codigo);
        TNFSe n;
        Ler(Trocar(Trocar(completa, total, ""), "<tpRetPisCofins>4<", "<tpRetPisCofins>" + std::string(codigo) + "<"),
            n);
        EXPECT_EQ(n.Servico.Valores.RetencoesFederais, valor);
        TNFSe doIni;
        Provedor->LerIni(Provedor->GerarIni(n), doIni);
        EXPECT_EQ(doIni.Servico.Valores.RetencoesFederais, valor);
    }

    const TNFSe comLetras = trocar("NFS35503082211222333000181", "NFS355030822112ABC330001D1");
    EXPECT_THAT(comLetras.CodigoVerificacao, testing::StartsWith("355030822112ABC330001D1"));
    EXPECT_EQ(trocar("oficina digital;", "oficina<br>").Servico.Discriminacao,
              "Configuração de oficina;Suporte mensal, 40 horas");
    EXPECT_EQ(trocar("oficina digital;", "oficina\n").Servico.Discriminacao,
              "Configuração de oficina\nSuporte mensal, 40 horas");
    EXPECT_EQ(trocar("oficina digital;", "oficina\\n").Servico.Discriminacao,
              "Configuração de oficina\r\nSuporte mensal, 40 horas");
}

TEST_F(TNacional, DistingueOsDocumentos)
{
    TNFSe n;
    const std::string dps = Gerar([](TNFSe &nota) { nota.Servico.Discriminacao = "Ver NFSe anterior </infNFSe>"; });
    EXPECT_EQ(Ler(dps, n), txmlRPS);
    EXPECT_EQ(n.IdentificacaoRps.Numero, "123");
    EXPECT_EQ(Ler("<outro><a>1</a></outro>", n), txmlRPS);
    EXPECT_EQ(n.IdentificacaoRps.Numero, "123"); // nothing read, nothing lost
    EXPECT_THROW(Ler("", n), std::exception);
}

TEST_F(TNacional, DesempacotaComoVier)
{
    const std::string xml = "<?xml version=\"1.0\" encoding=\"UTF-8\"?><a>São</a>";
    const std::string latim = "<?xml version=\"1.0\" encoding=\"ISO-8859-1\"?><a>S\xE3o</a>";
    for (const std::string &documento : {xml, latim}) {
        const std::string uma = CodificarBase64(CompactarGZip(documento));
        EXPECT_EQ(Desempacotar(uma), xml);
        EXPECT_EQ(Desempacotar(CodificarBase64(uma)), xml);
    }
    EXPECT_EQ(Desempacotar(xml), xml);
}

TEST_F(TNacional, LeIniDeOutrosProgramas)
{
    TNFSe n;
    Provedor->LerIni("[IdentificacaoNFSe]\nTipoXML=nfse\n[IdentificacaoRps]\nDataEmissao=15/11/2026 10:20:30\n"
                     "[Prestador]\nCNPJ=12345678000195\nRegime=1\n[ComercioExterior]\ntpMoeda=220\n[totTrib]\n"
                     "pTotTribSN=4,5\n[DocumentosDeducoes001]\nnDoc=1\n[DocumentosDeducoes003]\nnDoc=3\n",
                     n);
    EXPECT_EQ(n.tpXML, txmlRPS);
    EXPECT_EQ(n.IdentificacaoRps.Numero, "0");
    EXPECT_EQ(n.verAplic, "NFSeX-1.00");
    EXPECT_EQ(n.DataEmissao, TDataHora::De(2026, 11, 15, 10, 20, 30));
    EXPECT_EQ(n.DataEmissaoRps, n.DataEmissao);
    EXPECT_EQ(n.Prestador.IdentificacaoPrestador.CpfCnpj, "12345678000195");
    EXPECT_EQ(n.OptanteSN, osnOptanteMEI);
    EXPECT_EQ(n.RegimeEspecialTributacao, retCooperativa);
    EXPECT_EQ(n.Servico.comExt.movTempBens, mtDesconhecido);
    EXPECT_EQ(n.Servico.Valores.totTrib.pTotTribSN, 4.5);
    EXPECT_EQ(n.Servico.Valores.totTrib.indTotTrib, indSim);
    EXPECT_EQ(n.Servico.Valores.DocDeducao.Count(), 1u);

    EXPECT_THROW(Provedor->LerIni("[IdentificacaoRps]\ncMotivoEmisTI=77\n", n), std::exception);
}

TEST_F(TNacional, EscreveANotaInteira)
{
    class TEscritor : public TNFSeW_PadraoNacional {
    public:
        using TNFSeW_PadraoNacional::TNFSeW_PadraoNacional;
        TXmlNode GerarRaiz() override { return GerarXmlNFSe(); }
    };
    TNFSe nota;
    Preencher(nota);
    nota.DataEmissaoRps = TDataHora();
    nota.DataEmissao = TDataHora::De(2025, 3, 10, 8);
    nota.Servico.Valores.tribMun.tpBM = tbIsencao;
    nota.OutrasInformacoes = "Isenta";
    auto escritor = CriarConfigurado<TEscritor>(*Provedor);
    escritor->NFSe = &nota;
    escritor->CodMunEmit = 3550308;
    escritor->CNPJEmitente = "12345678000199";
    escritor->VersaoNFSe = ve101;
    escritor->IniParams = &Componente.TabelaDeCidades();
    ASSERT_TRUE(escritor->GerarXml());
    const std::string xml = escritor->Document.Xml();
    EXPECT_THAT(xml, HasSubstr("<infNFSe Id=\"NFS35503081212345678000199000000000012325030000001237\">"
                               "<xLocEmi>Sao Paulo</xLocEmi>"));
    EXPECT_THAT(xml, HasSubstr("<valores><tpBM>1</tpBM><vLiq>"));
    EXPECT_THAT(xml, HasSubstr("</valores><xOutInf>Isenta</xOutInf><DPS "));
    EXPECT_THAT(xml, EndsWith("</infDPS></DPS></infNFSe></NFSe>"));

    TNFSe lida;
    EXPECT_EQ(Ler(xml, lida), txmlNFSe);
    EXPECT_EQ(lida.Prestador.RazaoSocial, nota.Prestador.RazaoSocial);
    EXPECT_EQ(lida.Tomador.RazaoSocial, nota.Tomador.RazaoSocial);
}
