#pragma once

// One invoice: what is declared (RPS, DPS) and, after issue, what the city answered.
// Texts and numbers start empty, dates at "none"; enumerations start at a value that states no fact.

#include "dfe/DFeConversao.h"
#include "dfe/DFeDataHora.h"
#include "nfse/model/NFSeXConversao.h"

#include <cstddef>
#include <deque>
#include <string>

[[noreturn]] void IndiceForaDaLista(std::size_t indice, std::size_t quantidade);

// List of an invoice. References from New stay valid while more items are added.
template <class T> class TColecao {
public:
    class TItens : public std::deque<T> {
    public:
        T &operator[](std::size_t i) { return *Verificar(this, i); }
        const T &operator[](std::size_t i) const { return *Verificar(this, i); }

    private:
        template <class L> static auto Verificar(L *lista, std::size_t i)
        {
            if (i >= lista->size())
                IndiceForaDaLista(i, lista->size());
            return &*(lista->begin() + static_cast<std::ptrdiff_t>(i));
        }
    };

    TItens Items;

    T &New() { return Items.emplace_back(); }
    std::size_t Count() const { return Items.size(); }
    void Clear() { Items.clear(); }

    auto begin() { return Items.begin(); }
    auto end() { return Items.end(); }
    auto begin() const { return Items.begin(); }
    auto end() const { return Items.end(); }
};

// --- People and places

struct TInfID {
    std::string ID;
};

struct TIdentificacaoRps {
    std::string Numero, Serie;
    TTipoRPS Tipo{};

    std::string NumeroESerie() const; // the figures of the number, then the series: what most Ids are made of
};

struct TSubstituicao {
    std::string chSubstda, xMotivo;
    TcMotivo cMotivo{};
};

struct TIdentificacaoOrgaoGerador {
    std::string CodigoMunicipio, Uf;
};

struct TIdentificacaoNfse {
    std::string Numero, Cnpj, InscricaoMunicipal, CodigoMunicipio;
};

struct TPedidoCancelamento {
    TInfID InfID;
    TIdentificacaoNfse IdentificacaoNfse;
    std::string CodigoCancelamento;
};

struct TConfirmacaoCancelamento {
    std::string ID;
    TInfID InfID;
    TPedidoCancelamento Pedido;
    bool Sucesso = false;
    TDataHora DataHora;
};

struct TIdentificacao {
    std::string CpfCnpj, InscricaoMunicipal, InscricaoEstadual, DocEstrangeiro, Nif, CAEPF;
    TNaoNIF cNaoNIF{};
    TTipoPessoa Tipo{};

    std::string &Cnpj() { return CpfCnpj; }
    const std::string &Cnpj() const { return CpfCnpj; }
};

struct TContato {
    std::string DDD, Telefone, TipoTelefone, Email, xSite;
};

struct TEndereco {
    TnfseSimNaoOpc EnderecoInformado = snoNenhum;
    std::string TipoLogradouro, Endereco, Numero, Complemento, PontoReferencia, TipoBairro, Bairro;
    std::string CodigoMunicipio; // IBGE, "9999999" abroad
    std::string xMunicipio;
    std::string UF; // "EX" abroad
    std::string CEP, xPais;
    int CodigoPais = 0; // central-bank number, 1058 Brazil
};

struct TDadosPrestador {
    TIdentificacao IdentificacaoPrestador;
    TEndereco Endereco;
    TContato Contato;
    std::string RazaoSocial, NomeFantasia, Anexo, crc, crc_estado;
    int cUF = 0;
    TDataHora DataInicioAtividade;
    double ValorReceitaBruta = 0;
};

struct TDadosTomador {
    TIdentificacao IdentificacaoTomador;
    TEndereco Endereco;
    TContato Contato;
    std::string RazaoSocial, NomeFantasia;
    TnfseSimNao AtualizaTomador = snNao, TomadorExterior = snNao, TomadorSubstitutoTributario = snNao;
};

struct TDadosIntermediario {
    TIdentificacao Identificacao;
    TEndereco Endereco;
    TContato Contato;
    std::string RazaoSocial, NomeFantasia, CodigoMunicipio;
    TnfseSituacaoTributaria IssRetido = stNenhum;
};

struct TDadosPessoa {
    TIdentificacao Identificacao;
    std::string RazaoSocial, NomeFantasia;
    TEndereco Endereco;
    TContato Contato;
};

struct TInfoPessoa {
    TIdentificacao Identificacao;
    std::string RazaoSocial;
    TEndereco Endereco;
    TContato Contato;
};

struct TDadosTransportadora {
    std::string xNomeTrans, xCpfCnpjTrans, xInscEstTrans, xPlacaTrans, xEndTrans, xMunTrans, xUFTrans, xPaisTrans;
    int cMunTrans = 0, cPaisTrans = 0;
    TnfseFrete vTipoFreteTrans{};
};

struct TDadosConstrucaoCivil {
    std::string CodigoObra, Art, inscImobFisc, nCei, nMatri, nProj, nNumeroEncapsulamento, LocalConstrucao;
    int Cib = 0, Tipo = 0, infobrasopcao = 0;
    TDataHora DataInicio;
    TnfseSimNao ReformaCivil = snNao;
    TEndereco Endereco;
};

// --- Payment and other lists

struct TParcelasCollectionItem {
    std::string Condicao, Parcela;
    TDataHora DataVencimento;
    double Valor = 0;
};
using TParcelasCollection = TColecao<TParcelasCollectionItem>;

struct TCondicaoPagamento {
    TnfseCondicaoPagamento Condicao{};
    int QtdParcela = 0, CodigoVencimento = 0;
    TDataHora DataCriacao, DataVencimento;
    std::string InstrucaoPagamento;
    TParcelasCollection Parcelas;
};

struct TValoresNfse {
    double BaseCalculo = 0, Aliquota = 0, ValorIss = 0, ValorLiquidoNfse = 0, vCalcDR = 0, vCalcBM = 0, vTotalRet = 0;
    std::string tpBM;
};

struct TQuartoCollectionItem {
    int CodigoInternoQuarto = 0, QtdHospedes = 0, QtdDiarias = 0;
    TDataHora CheckIn;
    double ValorDiaria = 0;
};
using TQuartoCollection = TColecao<TQuartoCollectionItem>;

struct TDespesaCollectionItem {
    std::string nItemDesp, xDesp;
    TDataHora dDesp;
    double vDesp = 0;
};
using TDespesaCollection = TColecao<TDespesaCollectionItem>;

struct TGenericosCollectionItem {
    std::string Titulo, Descricao;
};
using TGenericosCollection = TColecao<TGenericosCollectionItem>;

struct TemailCollectionItem {
    std::string emailCC;
};
using TemailCollection = TColecao<TemailCollectionItem>;

// --- Service: values and taxes

struct TtribMun {
    TtribISSQN tribISSQN{};
    TtpImunidade tpImunidade{};
    TtpRetISSQN tpRetISSQN{};
    TtpSusp tpSusp{};
    TtpBM tpBM = tbNenhum;
    int cPaisResult = 0; // central-bank number
    std::string nBM, nProcesso;
    double vRedBCBM = 0, pRedBCBM = 0, pAliq = 0;
};

struct TtribFed {
    TCST CST{};
    TtpRetPisCofins tpRetPisCofins = trVazio;
    double vBCPisCofins = 0, pAliqPis = 0, pAliqCofins = 0, vPis = 0, vCofins = 0;
    double vRetCP = 0, vRetIRRF = 0, vRetCSLL = 0, vBCPCP = 0, vBCPIRRF = 0, vBCCSLL = 0;
};

struct TtotTrib {
    TindTotTrib indTotTrib{};
    double pTotTribSN = 0, vTotTribFed = 0, vTotTribEst = 0, vTotTribMun = 0;
    double pTotTribFed = 0, pTotTribEst = 0, pTotTribMun = 0;
};

struct TNFSeMun {
    std::string cMunNFSeMun, nNFSeMun, cVerifNFSeMun;
};

struct TNFNFS {
    std::string nNFS, modNFS, serieNFS;
};

struct TDocDeducaoCollectionItem {
    std::string chNFSe, chNFe, nDocFisc, nDoc, xDescOutDed;
    TNFSeMun NFSeMun;
    TNFNFS NFNFS;
    TtpDedRed tpDedRed{};
    TDataHora dtEmiDoc;
    double vDedutivelRedutivel = 0, vDeducaoReducao = 0;
    TInfoPessoa fornec;
};
using TDocDeducaoCollection = TColecao<TDocDeducaoCollectionItem>;

struct TValores {
    double ValorServicos = 0, ValorRecebido = 0, ValorTotalRecebido = 0, ValorDeducoes = 0, AliquotaDeducoes = 0;
    double DescontoCondicionado = 0, DescontoIncondicionado = 0, OutrosDescontos = 0;
    double BaseCalculo = 0, BaseCalculoPisCofins = 0;
    double Aliquota = 0, AliquotaSN = 0, AliquotaPis = 0, AliquotaCofins = 0, AliquotaInss = 0, AliquotaIr = 0;
    double AliquotaCsll = 0, AliquotaCpp = 0;
    double ValorPis = 0, ValorCofins = 0, ValorInss = 0, ValorIr = 0, ValorCsll = 0, ValorCpp = 0;
    double OutrasRetencoes = 0;
    double valorOutrasRetencoes = 0; // a field of its own, beside OutrasRetencoes
    double RetencoesFederais = 0, ValorIss = 0, ValorIssRetido = 0, ValorLiquidoNfse = 0, ValorTotalNotaFiscal = 0;
    double ValorTotalTributos = 0, totalAproxTrib = 0, ValorRepasse = 0, ValorTaxaTurismo = 0, QtdeDiaria = 0;
    double IrrfIndenizacao = 0, ValorInicialCobrado = 0, ValorFinalCobrado = 0, ValorMulta = 0, ValorJuros = 0;
    double ValorIPI = 0, ValorDespesasNaoTributaveis = 0;
    std::string JustificativaDeducao, DescricaoOutrasRetencoes, dsImpostos, UnidadeServico;
    TnfseSituacaoTributaria IssRetido = stNenhum;
    TnfseSimNao RetidoPis = snNao, RetidoCofins = snNao, RetidoInss = snNao, RetidoIr = snNao, RetidoCsll = snNao;
    TnfseSimNao RetidoCpp = snNao;
    TCSTPis CSTPis{};
    TtpRetPisCofins tpRetPisCofins = trVazio;
    TTipoDeducao TipoDeducao{};
    TtribMun tribMun;
    TtribFed tribFed;
    TtotTrib totTrib;
    TDocDeducaoCollection DocDeducao;
};

// --- Service

struct TEvento {
    std::string xNome, idAtvEvt;
    TDataHora dtIni, dtFim;
    int infoatividadeeventoopcao = 0;
    TEndereco Endereco;
};

struct TComExterior {
    TmdPrestacao mdPrestacao = mpNenhum;
    TvincPrest vincPrest{};
    TmecAFComexP mecAFComexP{};
    TmecAFComexT mecAFComexT{};
    TMovTempBens movTempBens{};
    int tpMoeda = 0, mdic = 0;
    double vServMoeda = 0;
    std::string nDI, nRE;
};

struct TLocacao {
    Tcateg categ{};
    Tobjeto objeto{};
    std::string extensao;
    int nPostes = 0;
};

struct TExplRod {
    TcategVeic categVeic{};
    Trodagem rodagem{};
    int nEixos = 0;
    std::string sentido, placa, codAcessoPed, codContrato;
};

struct TgItemPedCollectionItem {
    std::string xItemPed;
};
using TgItemPedCollection = TColecao<TgItemPedCollectionItem>;

struct TinfoCompl {
    std::string idDocTec, docRef, xPed, xInfComp;
    TgItemPedCollection gItemPed;
};

struct TDeducaoCollectionItem {
    TDeducaoPor DeducaoPor{};
    TTipoDeducao TipoDeducao{};
    std::string CpfCnpjReferencia, NumeroNFReferencia;
    double ValorTotalReferencia = 0, PercentualDeduzir = 0, ValorDeduzir = 0;
};
using TDeducaoCollection = TColecao<TDeducaoCollectionItem>;

struct TImpostoCollectionItem {
    int Codigo = 0;
    std::string Descricao;
    double Aliquota = 0, Valor = 0;
};
using TImpostoCollection = TColecao<TImpostoCollectionItem>;

struct TDadosDeducao {
    TTipoDeducao TipoDeducao{};
    std::string CpfCnpj, NumeroNotaFiscalReferencia;
    double ValorTotalNotaFiscal = 0, PercentualADeduzir = 0, ValorADeduzir = 0;
};

struct TDadosProfissionalParceiro {
    TIdentificacao IdentificacaoParceiro;
    std::string RazaoSocial;
    double PercentualProfissionalParceiro = 0;
};

struct TItemServicoCollectionItem {
    std::string CodServ, CodLCServ, ItemListaServico, xItemListaServico, Descricao, Unidade, xJustDeducao;
    std::string CodigoCnae, idCnae, CodMunPrestacao, CodCNO, CodigoTributacaoMunicipio, CodigoTributacaoNacional;
    std::string CodigoServicoNacional, CodigoNBS, cClassTrib, xMunicipioIncidencia, InfAdicional, NumeroProcesso;
    std::string CFPS, xFormaPagamento;
    int SituacaoTributaria = 0, CodigoMunicipio = 0, CodigoPais = 0, MunicipioIncidencia = 0;
    double Quantidade = 0, ValorUnitario = 0, ValorTotal = 0, BaseCalculo = 0, ValorTributavel = 0, ValorDeducoes = 0;
    double DescontoCondicionado = 0, DescontoIncondicionado = 0, OutrosDescontos = 0;
    double Aliquota = 0, ValorISS = 0, ValorISSRetido = 0;
    double ValorCSLL = 0, ValorPIS = 0, ValorCOFINS = 0, ValorINSS = 0, ValorIRRF = 0;
    double AliqReducao = 0, ValorReducao = 0, ValorBCINSS = 0, AliqRetINSS = 0, ValorBCRetIRRF = 0, AliqRetIRRF = 0;
    double ValorBCCOFINS = 0, AliqRetCOFINS = 0, ValorBCCSLL = 0, AliqRetCSLL = 0, ValorBCPIS = 0, AliqRetPIS = 0;
    double AliqISSST = 0, ValorISSST = 0, totalAproxTribServ = 0, AliqIBS = 0, AliqCBS = 0;
    double OutrasRetencoes = 0, RetencoesFederais = 0, ValorRepasse = 0, ValorLiquidoNfse = 0, ValorTotalNotaFiscal = 0;
    TnfseSimNao Tributavel = snSim, TribMunPrestador = snSim;
    TUnidade TipoUnidade = tuQtde;
    TnfseExigibilidadeISS ExigibilidadeISS{};
    TnfseResponsavelRetencao ResponsavelRetencao = rtNenhum;
    TnfseSituacaoTributaria IssRetido = stNenhum;
    TOperacao Operacao{};
    TTributacao Tributacao = ttTributavel;
    TLocalPrestacao LocalPrestacao{};
    TEndereco Endereco;
    TDadosDeducao DadosDeducao;
    TDadosProfissionalParceiro DadosProfissionalParceiro;
};
using TItemServicoCollection = TColecao<TItemServicoCollectionItem>;

struct TDadosServico {
    std::string ItemListaServico, xItemListaServico, CodigoCnae, CodigoAnexoCnae, CodigoTributacaoMunicipio;
    std::string xCodigoTributacaoMunicipio, CodigoTributacaoNacional, CodigoServicoNacional, CodigoNBS, CodigoNCM;
    std::string CodigoInterContr, cClassTrib, INDOP, CFPS, Discriminacao, Descricao, InfAdicional, NumeroProcesso;
    std::string IdentifNaoExigibilidade, CodigoMunicipio, MunicipioPrestacaoServico, xMunicipioIncidencia;
    std::string UFPrestacao, xPais, FonteCargaTributaria, xFormaPagamento, xPed, nItemPed;
    int CodigoPais = 0, MunicipioIncidencia = 0, CodigoMunicipioLocalPrestacao = 0;
    double ValorTotalRecebido = 0, PercentualCargaTributaria = 0, ValorCargaTributaria = 0;
    bool PrestadoEmViasPublicas = false;
    TnfseExigibilidadeISS ExigibilidadeISS{};
    TnfseResponsavelRetencao ResponsavelRetencao = rtNenhum;
    TOperacao Operacao{};
    TTributacao Tributacao = ttTributavel;
    TTipoLancamento TipoLancamento{};
    TLocalPrestacao LocalPrestacao{};
    TValores Valores;
    TEndereco Endereco;
    TEvento Evento;
    TComExterior comExt;
    TLocacao Locacao;
    TExplRod ExplRod;
    TinfoCompl infoCompl;
    TItemServicoCollection ItemServico;
    TDeducaoCollection Deducao;
    TImpostoCollection Imposto;
};

// --- IBS and CBS as declared

struct TendNac {
    int cMun = 0;
    std::string CEP, UF;
};

struct TendExt {
    int cPais = 0; // central-bank number
    std::string cEndPost, xCidade, xEstProvReg;
};

struct Tender {
    TendNac endNac;
    TendExt endExt;
    std::string xLgr, nro, xCpl, xBairro, UF, DescricaoMunicipio;
};

struct TDadosdaPessoa {
    std::string CNPJCPF, NIF, xNome, fone, email, IE, IM, xPais;
    TNaoNIF cNaoNIF{};
    Tender ender;
};

struct TenderImovel {
    std::string CEP, xLgr, nro, xCpl, xBairro, UF, DescricaoMunicipio;
    int CodigoMunicipio = 0;
    TendExt endExt;
};

struct TDadosimovel {
    std::string inscImobFisc, cCIB;
    TenderImovel ender;
};

struct TdFeNacional {
    TtipoChaveDFe tipoChaveDFe{};
    std::string xTipoChaveDFe, chaveDFe;
};

struct TdocFiscalOutro {
    int cMunDocFiscal = 0;
    std::string nDocFiscal, xDocFiscal;
};

struct TdocOutro {
    std::string nDoc, xDoc;
};

struct TdocumentosCollectionItem {
    TdFeNacional dFeNacional;
    TdocFiscalOutro docFiscalOutro;
    TdocOutro docOutro;
    TDadosdaPessoa fornec;
    TDataHora dtEmiDoc, dtCompDoc;
    TtpReeRepRes tpReeRepRes{};
    std::string xTpReeRepRes;
    double vlrReeRepRes = 0;
};
using TdocumentosCollection = TColecao<TdocumentosCollectionItem>;

struct TgReeRepRes {
    TdocumentosCollection documentos;
};

struct TgTribRegular {
    TCSTIBSCBS CSTReg{};
    std::string cClassTribReg;
};

struct TgDif {
    double pDifUF = 0, pDifMun = 0, pDifCBS = 0;
};

struct TgIBSCBS {
    TCSTIBSCBS CST{};
    std::string cClassTrib;
    TcCredPres cCredPres{};
    TgTribRegular gTribRegular;
    TgDif gDif;
};

struct Ttrib {
    TgIBSCBS gIBSCBS;
};

struct Tvalorestrib {
    double IbsEstadual = 0, IbsMunicipal = 0, Cbs = 0, ValorIbsEstadual = 0, ValorIbsMunicipal = 0, ValorCbs = 0;
    TgReeRepRes gReeRepRes;
    Ttrib trib;
};

struct TgRefNFSeCollectionItem {
    std::string refNFSe;
};
using TgRefNFSeCollection = TColecao<TgRefNFSeCollectionItem>;

struct TIBSCBSDPS {
    TfinNFSe finNFSe{};
    TindFinal indFinal = ifNao;
    TtpOperGovNFSe tpOper{};
    TtpEnteGov tpEnteGov{};
    TindDest indDest{};
    TIdLocalIncidencia IdLocalIncidencia{};
    TIndicador OperExterior = tiNao, ConsumoPessoal = tiNao, IndOpeOne = tiNao;
    std::string cIndOp, OperUF, OperxCidade;
    double vlrReeRepRes = 0;
    TgRefNFSeCollection gRefNFSe;
    TDadosdaPessoa dest;
    TDadosimovel imovel;
    Tvalorestrib valores;
};

// --- IBS and CBS as answered

struct Tuf {
    double pIBSUF = 0, pRedAliqUF = 0, pAliqEfetUF = 0;
};

struct Tmun {
    double pIBSMun = 0, pRedAliqMun = 0, pAliqEfetMun = 0;
};

struct Tfed {
    double pCBS = 0, pRedAliqCBS = 0, pAliqEfetCBS = 0;
};

struct TvaloresIBSCBS {
    double vBC = 0;
    Tuf uf;
    Tmun mun;
    Tfed fed;
};

struct TgIBSCredPres {
    double pCredPresIBS = 0, vCredPresIBS = 0;
};

struct TgIBSUFTot {
    double vDifUF = 0, vIBSUF = 0;
};

struct TgIBSMunTot {
    double vDifMun = 0, vIBSMun = 0;
};

struct TgIBS {
    double vIBSTot = 0;
    TgIBSCredPres gIBSCredPres;
    TgIBSUFTot gIBSUFTot;
    TgIBSMunTot gIBSMunTot;
};

struct TgCBSCredPres {
    double pCredPresCBS = 0, vCredPresCBS = 0;
};

struct TgCBS {
    TgCBSCredPres gCBSCredPres;
    double vDifCBS = 0, vCBS = 0;
};

struct TgTribRegularNFSe {
    double pAliqEfeRegIBSUF = 0, vTribRegIBSUF = 0, pAliqEfeRegIBSMun = 0, vTribRegIBSMun = 0;
    double pAliqEfeRegCBS = 0, vTribRegCBS = 0;
};

struct TgTribCompraGov {
    double pIBSUF = 0, pIBSMun = 0, pCBS = 0;
};

struct TtotCIBS {
    double vTotNF = 0;
    TgIBS gIBS;
    TgCBS gCBS;
    TgTribRegularNFSe gTribRegular;
    TgTribCompraGov gTribCompraGov;
};

struct TIBSCBSNfse {
    int cLocalidadeIncid = 0;
    std::string xLocalidadeIncid, UFLocalidadeIncid;
    double pRedutor = 0;
    TvaloresIBSCBS valores;
    TtotCIBS totCIBS;
};

// --- The issued invoice of the national layout

struct TinfNFSe {
    std::string ID, xLocEmi, xLocPrestacao, nNFSe, xLocIncid, xTribNac, xTribMun, xNBS, verAplic, nDFSe, UFLocEmi;
    int cLocIncid = 0, cStat = 0;
    TambGer ambGer{};
    TtpEmis tpEmis{};
    TprocEmi procEmi{};
    TDataHora dhProc;
    TDadosPessoa emit;
    TValoresNfse valores;
    TIBSCBSNfse IBSCBS;
};

// --- The invoice

class TNFSe {
public:
    std::string Numero; // after issue the number of the NFS-e
    std::string CodigoVerificacao, ChaveAcesso, NfseSubstituida, NfseSubstituidora, NumeroLote, Link;
    std::string OutrasInformacoes, InformacoesComplementares, TipoRecolhimento, SeriePrestacao, ModeloNFSe, refNF;
    std::string IdentificacaoRemessa, Assinatura, NomeArq, MotivoCancelamento, JustificativaCancelamento;
    std::string CodigoCancelamento, verAplic, cLocEmi, SiglaUF, DescricaoCodigoTributacaoMunicipio, EqptoRecibo;
    int Situacao = 0, cNFSe = 0, id_sis_legado = 0, TipoNota = 0, EspecieDocumento = 0, SerieTalonario = 0;
    int FormaPagamento = 0, NumeroParcelas = 0, QtdReg30 = 0, QtdReg40 = 0, QtdReg50 = 0;
    double ValorCredito = 0, ValReg30 = 0, PercentualCargaTributaria = 0, ValorCargaTributaria = 0;
    double PercentualCargaTributariaMunicipal = 0, ValorCargaTributariaMunicipal = 0;
    double PercentualCargaTributariaEstadual = 0, ValorCargaTributariaEstadual = 0;
    TDataHora DataEmissao, DataEmissaoRps, Competencia, DataPagamento, DataFatoGerador, dhRecebimento, Vencimento;
    TDataHora DataOptanteSimplesNacional;
    TnfseSimNao OptanteSimplesNacional = snNao, OptanteMEISimei = snNao, IncentivadorCultural = snNao;
    TnfseSimNao Producao = snNao, DeducaoMateriais = snNao, Transacao = snSim, infAdicAT = snNao;
    TtpXML tpXML{};
    TStatusRPS StatusRps{};
    TStatusNFSe SituacaoNfse{};
    TnfseNaturezaOperacao NaturezaOperacao = noNenhum;
    TnfseRegimeEspecialTributacao RegimeEspecialTributacao{};
    TOptanteSN OptanteSN{};
    TRegimeApuracaoSN RegimeApuracaoSN{};
    TtpEmit tpEmit{};
    TcMotivoEmisTI cMotivoEmisTI{};
    TTipoTributacaoRPS TipoTributacaoRPS{};
    TSituacaoTrib SituacaoTrib{};
    TRegRec RegRec{};
    TFrmRec FrmRec{};
    TTipoEmissao TipoEmissao{};
    TEmpreitadaGlobal EmpreitadaGlobal = EgOutros;
    TnfseCanhoto Canhoto{};
    TLogradouroLocalPrestacaoServico LogradouroLocalPrestacaoServico{};
    TnfseSimNaoOpc DetalharServico = snoNenhum; // whether the items are printed one by one

    TInfID InfID;
    TIdentificacaoRps IdentificacaoRps, RpsSubstituido;
    TSubstituicao subst;
    TIdentificacaoOrgaoGerador OrgaoGerador;
    TValoresNfse ValoresNfse;
    TDadosPrestador Prestador, Emitente;
    TDadosTomador Tomador;
    TDadosIntermediario Intermediario;
    TDadosTransportadora Transportadora;
    TDadosServico Servico;
    TDadosConstrucaoCivil ConstrucaoCivil;
    TCondicaoPagamento CondicaoPagamento;
    TConfirmacaoCancelamento NfseCancelamento;
    TQuartoCollection Quartos;
    TDespesaCollection Despesa;
    TGenericosCollection Genericos;
    TemailCollection email;
    TIBSCBSDPS IBSCBS;
    TinfNFSe infNFSe;

    void SetInformacoesComplementares(const std::string &valor) { InformacoesComplementares = valor; }
    void Clear();
};
