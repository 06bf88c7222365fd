#pragma once

// Enumerations of the invoice model and their codes.
//
// XToStr(value) gives the code, "" for a value without one. StrToX(ok, text) ignores case; an unlisted text
// gives the first value and ok = false. Where StrToX(text) exists too, it raises EDFeException instead.
// Enumerations whose codes differ between cities are converted by INFSeXProvider.

#include "dfe/DFeConversao.h"

#include <cstdint>
#include <string>
#include <string_view>

class TDataHora;

// --- Invoice

enum class TnfseSimNao { snSim, snNao };
using enum TnfseSimNao;

enum class TnfseSimNaoOpc { snoSim, snoNao, snoNenhum };
using enum TnfseSimNaoOpc;

enum class TStatusNFSe { snNormal, snCancelado, snSubstituido };
using enum TStatusNFSe;
std::string StatusNFSeToStr(TStatusNFSe valor);
TStatusNFSe StrToStatusNFSe(bool &ok, std::string_view texto);

enum class TStatusRPS { srNormal, srCancelado };
using enum TStatusRPS;

enum class TTipoRPS { trRPS, trNFConjugada, trCupom, trNone };
using enum TTipoRPS;

enum class TtpXML { txmlRPS, txmlNFSe, txmlEspelho };
using enum TtpXML;

enum class TnfseSituacaoTributaria {
    stRetencao,
    stNormal,
    stSubstituicao,
    stNenhum,
    stRetidoForaMunicipio,
    stDevidoForaMunicipioNaoRetido
};
using enum TnfseSituacaoTributaria;

enum class TnfseExigibilidadeISS {
    exiExigivel,
    exiNaoIncidencia,
    exiIsencao,
    exiExportacao,
    exiImunidade,
    exiSuspensaDecisaoJudicial,
    exiSuspensaProcessoAdministrativo,
    exiISSFixo
};
using enum TnfseExigibilidadeISS;

enum class TnfseResponsavelRetencao { rtTomador, rtPrestador, rtIntermediario, rtNenhum };
using enum TnfseResponsavelRetencao;

enum class TnfseRegimeEspecialTributacao {
    retNenhum,
    retMicroempresaMunicipal,
    retEstimativa,
    retSociedadeProfissionais,
    retCooperativa,
    retMicroempresarioIndividual,
    retMicroempresarioEmpresaPP,
    retLucroReal,
    retLucroPresumido,
    retSimplesNacional,
    retImune,
    retEmpresaIndividualRELI,
    retEmpresaPP,
    retMicroEmpresario,
    retOutros,
    retMovimentoMensal,
    retISSQNAutonomos,
    retISSQNSociedade,
    retNotarioRegistrador,
    retTribFaturamentoVariavel,
    retFixo,
    retIsencao,
    retExigibSuspensaJudicial,
    retExigibSuspensaAdm
};
using enum TnfseRegimeEspecialTributacao;

// The members are the codes of all cities together.
// clang-format off
enum class TnfseNaturezaOperacao {
    no0, no1, no2, no3, no4, no5, no6, no7, no8, no9, no10, no11, no12, no13, no14, no15, no17, no18, no50, no51,
    no52, no53, no54, no55, no56, no57, no58, no59, no60, no61, no62, no63, no64, no65, no66, no67, no68, no69, no70,
    no71, no72, no78, no79, no81, no91, no101, no102, no103, no104, no105, no106, no107, no108, no109, no110, no111,
    no112, no113, no114, no115, no116, no117, no118, no119, no121, no200, no201, no202, no203, no300, no301, no302,
    no304, no305, no400, no401, no501, no511, no512, no515, no521, no522, no539, no541, no549, no551, no601, no602,
    no603, no611, no612, no613, no615, no616, no621, no622, no701, no702, no704, no705, no711, no712, no901, no902,
    no911, no912, no921, no931, no951, no952, no971, no981, no991, noNenhum
};
// clang-format on
using enum TnfseNaturezaOperacao;
std::string NaturezaOperacaoToStr(TnfseNaturezaOperacao valor);
TnfseNaturezaOperacao StrToNaturezaOperacao(bool &ok, std::string_view texto);
TnfseNaturezaOperacao StrToNaturezaOperacao(std::string_view texto);

enum class TnfseCondicaoPagamento {
    cpAVista,
    cpNaApresentacao,
    cpAPrazo,
    cpCartaoCredito,
    cpCartaoDebito,
    cpDeposito,
    cpCheque,
    cpPIX
};
using enum TnfseCondicaoPagamento;

enum class TTipoPessoa { tpPFNaoIdentificada, tpPF, tpPJdoMunicipio, tpPJforaMunicipio, tpPJforaPais };
using enum TTipoPessoa;

enum class TSituacaoTrib {
    tsTributadaNoPrestador,
    tsTibutadaNoTomador,
    tsIsenta,
    tsImune,
    tsNaoTributada,
    tsFixo,
    tsOutroMunicipio
};
using enum TSituacaoTrib;

enum class TTributacao {
    ttIsentaISS,
    ttNaoIncidencianoMunic,
    ttImune,
    ttExigibilidadeSusp,
    ttNaoTributavel,
    ttTributavel,
    ttTributavelFixo,
    ttTributavelSN,
    ttMEI
};
using enum TTributacao;

enum class TTipoTributacaoRPS {
    ttTribnoMun,
    ttTribforaMun,
    ttTribnoMunIsento,
    ttTribforaMunIsento,
    ttTribnoMunImune,
    ttTribforaMunImune,
    ttTribnoMunSuspensa,
    ttTribforaMunSuspensa,
    ttExpServicos,
    ttSimplesNacional,
    ttRetidonoMun
};
using enum TTipoTributacaoRPS;

enum class TTipoDeducao {
    tdNenhum,
    tdMateriais,
    tdSubEmpreitada,
    tdValor,
    tdVeiculacao,
    tdPercentual,
    tdPercMateriais,
    tdIntermediacao,
    tdEquipamento,
    tdServicos,
    tdConstrucaoCivil,
    tdMercadorias,
    tdDeducaoVal,
    tdDecisJudicial,
    tdDeducaoIncentivoFiscal
};
using enum TTipoDeducao;

enum class TDeducaoPor { dpNenhum, dpPercentual, dpValor };
using enum TDeducaoPor;

enum class TtpDedRed {
    drAlimentacao,
    drMateriais,
    drProducaoExt,
    drReembolso,
    drRepasseConsorciado,
    drRepassePlanoSaude,
    drServicos,
    drSubEmpreitada,
    drProfissionalParceiro,
    drOutrasDeducoes
};
using enum TtpDedRed;

enum class TSituacaoLoteRps {
    sLoteNaoRecibo,
    sLoteNaoProcessado,
    sLoteProcessadoErro,
    sLoteProcessadoSucesso,
    sLoteProcessadoAviso,
    sLoteEmProcessamento,
    sLoteValidado,
    sLoteImportado
};
using enum TSituacaoLoteRps;

enum class TOperacao { toSemDeducao, toComDeducaoMateriais, toImuneIsenta, toDevolucaoSimplesRemessa, toIntermediacao };
using enum TOperacao;
std::string OperacaoToStr(TOperacao valor);
TOperacao StrToOperacao(bool &ok, std::string_view texto);

enum class TTipoLancamento {
    tlDevidoNoMunicPrestador,
    tlDevidoNoMunicTomador,
    tlSimplesNacional,
    tlIsentoImune,
    tlCancelado
};
using enum TTipoLancamento;
std::string TipoLancamentoToStr(TTipoLancamento valor);
TTipoLancamento StrToTipoLancamento(bool &ok, std::string_view texto);

enum class TRegRec {
    regNenhum,
    regMovimento,
    regCancelado,
    regIsento,
    regImune,
    regNaoIncidencia,
    regEstimativa,
    regSocLiberal,
    regSimplesNacional,
    regMEI
};
using enum TRegRec;
std::string RegRecToStr(TRegRec valor);
TRegRec StrToRegRec(bool &ok, std::string_view texto);

enum class TFrmRec {
    frmNenhum,
    frmNormal,
    frmRetidoNaFonte,
    frmSimplesNacional,
    frmFixoAnual,
    frmSemRecolhimento,
    frmDevidoOutroMunicipio,
    frmFixoMensal
};
using enum TFrmRec;
std::string FrmRecToStr(TFrmRec valor);
TFrmRec StrToFrmRec(bool &ok, std::string_view texto);

enum class TLocalPrestacao { lpMunicipio, lpForaMunicipio };
using enum TLocalPrestacao;
std::string LocalPrestacaoToStr(TLocalPrestacao valor);
TLocalPrestacao StrToLocalPrestacao(bool &ok, std::string_view texto);

enum class TLogradouroLocalPrestacaoServico { llpTomador, llpPrestador };
using enum TLogradouroLocalPrestacaoServico;
std::string LogradouroLocalPrestacaoServicoToStr(TLogradouroLocalPrestacaoServico valor);
TLogradouroLocalPrestacaoServico StrToLogradouroLocalPrestacaoServico(bool &ok, std::string_view texto);
TLogradouroLocalPrestacaoServico StrToLogradouroLocalPrestacaoServico(std::string_view texto);

enum class TUnidade { tuHora, tuQtde, tuMetroQuadrado, tuMetro, tuUnidadeMigrada5, tuMetroCubico, tuQuilo };
using enum TUnidade;
std::string UnidadeToStr(TUnidade valor);
TUnidade StrToUnidade(bool &ok, std::string_view texto);

enum class TnfseFrete { tfPrestador, tfTomador };
using enum TnfseFrete;
std::string FreteToStr(TnfseFrete valor);
TnfseFrete StrToFrete(bool &ok, std::string_view texto);

enum class TnfseCanhoto { tcNenhum, tcCabecalho, tcRodape };
using enum TnfseCanhoto;
std::string CanhotoToStr(TnfseCanhoto valor);
TnfseCanhoto StrToCanhoto(bool &ok, std::string_view texto);

enum class TEmpreitadaGlobal { EgConstrucaoCivil, EgOutros };
using enum TEmpreitadaGlobal;
std::string EmpreitadaGlobalToStr(TEmpreitadaGlobal valor);
TEmpreitadaGlobal StrToEmpreitadaGlobal(bool &ok, std::string_view texto);

enum class TTipoEmissao { teNormalNFSe, teContigenciaNFSe };
using enum TTipoEmissao;
std::string TipoEmissaoToStr(TTipoEmissao valor);
TTipoEmissao StrToTipoEmissao(bool &ok, std::string_view texto);

// --- National layout

enum class TtpEmit { tePrestador, teTomador, teIntermediario };
using enum TtpEmit;
std::string tpEmitToStr(TtpEmit valor);
TtpEmit StrTotpEmit(bool &ok, std::string_view texto);

enum class TcMotivoEmisTI { meNenhum, meImportacao, meObrigadoEmitir, meEmitidoPorRecusa, meEmitidoPorRejeitar };
using enum TcMotivoEmisTI;
std::string cMotivoEmisTIToStr(TcMotivoEmisTI valor);
TcMotivoEmisTI StrTocMotivoEmisTI(bool &ok, std::string_view texto);
TcMotivoEmisTI StrTocMotivoEmisTI(std::string_view texto);

enum class TcMotivo { cmDesenquadramento, cmEnquadramento, cmInclusao, cmExclusao, cmRejeicao, cmOutros };
using enum TcMotivo;
std::string cMotivoToStr(TcMotivo valor);
TcMotivo StrTocMotivo(bool &ok, std::string_view texto);

enum class TNaoNIF { tnnNaoInformado, tnnDispensado, tnnNaoExigencia };
using enum TNaoNIF;
std::string NaoNIFToStr(TNaoNIF valor);
TNaoNIF StrToNaoNIF(bool &ok, std::string_view texto);

enum class TOptanteSN { osnNaoOptante, osnOptanteMEI, osnOptanteMEEPP };
using enum TOptanteSN;
std::string OptanteSNToStr(TOptanteSN valor);
TOptanteSN StrToOptanteSN(bool &ok, std::string_view texto);

enum class TRegimeApuracaoSN { raFederaisMunicipalpeloSN, raFederaisSN, raFederaisMunicipalforaSN };
using enum TRegimeApuracaoSN;
std::string RegimeApuracaoSNToStr(TRegimeApuracaoSN valor);
TRegimeApuracaoSN StrToRegimeApuracaoSN(bool &ok, std::string_view texto);

enum class TtribISSQN { tiOperacaoTributavel, tiImunidade, tiExportacao, tiNaoIncidencia };
using enum TtribISSQN;
std::string tribISSQNToStr(TtribISSQN valor);
TtribISSQN StrTotribISSQN(bool &ok, std::string_view texto);

enum class TtpImunidade {
    timNenhum,
    timImunidade,
    timPatrimonio,
    timTemplos,
    timPatrimonioPartidos,
    timLivros,
    timFonogramas
};
using enum TtpImunidade;
std::string tpImunidadeToStr(TtpImunidade valor);
TtpImunidade StrTotpImunidade(bool &ok, std::string_view texto);

enum class TtpSusp { tsNenhum, tsDecisaoJudicial, tsProcessoAdm };
using enum TtpSusp;
std::string tpSuspToStr(TtpSusp valor);
TtpSusp StrTotpSusp(bool &ok, std::string_view texto);

enum class TtpRetISSQN { trNaoRetido, trRetidoPeloTomador, trRetidoPeloIntermediario };
using enum TtpRetISSQN;
std::string tpRetISSQNToStr(TtpRetISSQN valor);
TtpRetISSQN StrTotpRetISSQN(bool &ok, std::string_view texto);

enum class TtpBM { tbIsencao, tbReducaoBCperc, tbReducaoBCvalor, tbAliquota, tbNenhum };
using enum TtpBM;
std::string tpBMToStr(TtpBM valor);
TtpBM StrTotpBM(bool &ok, std::string_view texto);

enum class TCST {
    cstVazio,
    cst00,
    cst01,
    cst02,
    cst03,
    cst04,
    cst05,
    cst06,
    cst07,
    cst08,
    cst09,
    cst49,
    cst50,
    cst51,
    cst52,
    cst53,
    cst54,
    cst55,
    cst56,
    cst60,
    cst61,
    cst62,
    cst63,
    cst64,
    cst65,
    cst66,
    cst67,
    cst70,
    cst71,
    cst72,
    cst73,
    cst74,
    cst75,
    cst98,
    cst99
};
using enum TCST;
std::string CSTToStr(TCST valor);
TCST StrToCST(bool &ok, std::string_view texto);

enum class TCSTPis {
    cstPisVazio,
    cstPis00,
    cstPis01,
    cstPis02,
    cstPis03,
    cstPis04,
    cstPis05,
    cstPis06,
    cstPis07,
    cstPis08,
    cstPis09,
    cstPis49,
    cstPis50,
    cstPis51,
    cstPis52,
    cstPis53,
    cstPis54,
    cstPis55,
    cstPis56,
    cstPis60,
    cstPis61,
    cstPis62,
    cstPis63,
    cstPis64,
    cstPis65,
    cstPis66,
    cstPis67,
    cstPis70,
    cstPis71,
    cstPis72,
    cstPis73,
    cstPis74,
    cstPis75,
    cstPis98,
    cstPis99
};
using enum TCSTPis;
std::string CSTPisToStr(TCSTPis valor);
TCSTPis StrToCSTPis(bool &ok, std::string_view texto);

enum class TtpRetPisCofins {
    trpiscofinscsllNaoRetido,
    trpcRetido,
    trpcNaoRetido,
    trpiscofinscsllRetido,
    trpiscofinsRetidocsllNaoRetido,
    trPisRetidoCofinsCsllNaoRetido,
    trCofinsRetidoPisCsllNaoRetido,
    trCofinsCsllRetidoPisNaoRetido,
    trCsllRetidoPisCofinsNaoRetido,
    trPisCsllRetidoCofinsNaoRetido,
    trVazio
};
using enum TtpRetPisCofins;
std::string tpRetPisCofinsToStr(TtpRetPisCofins valor);
TtpRetPisCofins StrTotpRetPisCofins(bool &ok, std::string_view texto);

enum class TindTotTrib { indNao, indSim };
using enum TindTotTrib;
std::string indTotTribToStr(TindTotTrib valor);
TindTotTrib StrToindTotTrib(bool &ok, std::string_view texto);

enum class TmdPrestacao {
    mpDesconhecido,
    mpTransfronteirico,
    mpConsumoBrasil,
    mpMovimentoTempPessoasFisicas,
    mpConsumoExterior,
    mpNenhum
};
using enum TmdPrestacao;
std::string mdPrestacaoToStr(TmdPrestacao valor);
TmdPrestacao StrTomdPrestacao(bool &ok, std::string_view texto);

enum class TvincPrest {
    vpSemVinculo,
    vpControlada,
    vpControladora,
    vpColigada,
    vpMatriz,
    vpFilial,
    vpOutro,
    vpDesconhecido
};
using enum TvincPrest;
std::string vincPrestToStr(TvincPrest valor);
TvincPrest StrTovincPrest(bool &ok, std::string_view texto);

enum class TmecAFComexP {
    mapsDesconhecido,
    mapsNenhum,
    mapsACC,
    mapsACE,
    mapsBNDESPos,
    mapsBNDESPre,
    mapsFGE,
    mapsPROEXEqual,
    mapsPROEXFinanc
};
using enum TmecAFComexP;
std::string mecAFComexPToStr(TmecAFComexP valor);
TmecAFComexP StrTomecAFComexP(bool &ok, std::string_view texto);

enum class TmecAFComexT {
    matsDesconhecido,
    matsNenhum,
    matsAdmPublica,
    matsAlugueis,
    matsArredondamento,
    matsComissao,
    matsDespesas,
    matsEventosFIFASubsidiaria,
    matsEventosFIFA,
    matsFretes,
    matsMaterialAeronautico,
    matsPromocaoBens,
    matsPromocaoTuristicos,
    matsPromocaoBrasilExt,
    matsPromocaoServicoExt,
    matsRECINE,
    matsRECOPA,
    matsPatentes,
    matsREICOMP,
    matsREIDI,
    matsREPENEC,
    matsREPES,
    matsRETAERO,
    matsRETID,
    matsRoyalties,
    matsServicosAvaliacao,
    matsZPE
};
using enum TmecAFComexT;
std::string mecAFComexTToStr(TmecAFComexT valor);
TmecAFComexT StrTomecAFComexT(bool &ok, std::string_view texto);

enum class TMovTempBens { mtDesconhecido, mtNao, mtVincDeclImport, mtVincDeclExport };
using enum TMovTempBens;
std::string MovTempBensToStr(TMovTempBens valor);
TMovTempBens StrToMovTempBens(bool &ok, std::string_view texto);

enum class Tcateg { cLocacao, cSubLocacao, cArrendamento, cDireitoPassagem, cPermissao };
using enum Tcateg;
std::string categToStr(Tcateg valor);
Tcateg StrTocateg(bool &ok, std::string_view texto);

enum class Tobjeto { oFerrovia, oRodovia, oPostes, oCabos, oDutos, oCondutos };
using enum Tobjeto;
std::string objetoToStr(Tobjeto valor);
Tobjeto StrToobjeto(bool &ok, std::string_view texto);

enum class TcategVeic {
    cvDesconhecido,
    cvCategoria01,
    cvCategoria02,
    cvCategoria03,
    cvCategoria04,
    cvCategoria05,
    cvCategoria06,
    cvCategoria07,
    cvCategoria08,
    cvCategoria09,
    cvVeiculoIsento
};
using enum TcategVeic;
std::string categVeicToStr(TcategVeic valor);
TcategVeic StrTocategVeic(bool &ok, std::string_view texto);

enum class Trodagem { trSimples, trDupla };
using enum Trodagem;
std::string rodagemToStr(Trodagem valor);
Trodagem StrTorodagem(bool &ok, std::string_view texto);

enum class TambGer { agPrefeitura, agSistemaNacional };
using enum TambGer;
std::string ambGerToStr(TambGer valor);
TambGer StrToambGer(bool &ok, std::string_view texto);

enum class TtpEmis { tePadraoNacional, teProprio };
using enum TtpEmis;
std::string tpEmisToStr(TtpEmis valor);
TtpEmis StrTotpEmis(bool &ok, std::string_view texto);

enum class TprocEmi { peWebService, peWebFisco, peAppFisco };
using enum TprocEmi;
std::string procEmiToStr(TprocEmi valor);
TprocEmi StrToprocEmi(bool &ok, std::string_view texto);

enum class TtpEvento {
    teCancelamento,
    teCancelamentoSubstituicao,
    teAnaliseParaCancelamento,
    teCancelamentoDeferido,
    teCancelamentoIndeferido,
    teConfirmacaoPrestador,
    teConfirmacaoTomador,
    teConfirmacaoIntermediario,
    teConfirmacaoTacita,
    teRejeicaoPrestador,
    teRejeicaoTomador,
    teRejeicaoIntermediario,
    teAnulacaoRejeicao,
    teCancelamentoPorOficio,
    teBloqueioPorOficio,
    teDesbloqueioPorOficio,
    teNenhum
};
using enum TtpEvento;
std::string tpEventoToStr(TtpEvento valor);
TtpEvento StrTotpEvento(bool &ok, std::string_view texto);
std::string tpEventoDescricao(TtpEvento valor);

// --- IBS and CBS

enum class TfinNFSe { fnfsRegular, fnfsCredito, fnfsDebito };
using enum TfinNFSe;
std::string finNFSeToStr(TfinNFSe valor);
TfinNFSe StrTofinNFSe(bool &ok, std::string_view texto);
TfinNFSe StrTofinNFSe(std::string_view texto);

// A blank text is read as `ifNao`.
enum class TindFinal { ifSim, ifNao };
using enum TindFinal;
std::string indFinalToStr(TindFinal valor);
TindFinal StrToindFinal(bool &ok, std::string_view texto);
TindFinal StrToindFinal(std::string_view texto);

enum class TindDest { idTomadorAdquirenteDestinatarioIguais, idTomadorAdquirenteIguais };
using enum TindDest;
std::string indDestToStr(TindDest valor);
TindDest StrToindDest(bool &ok, std::string_view texto);
TindDest StrToindDest(std::string_view texto);

enum class TtpOperGovNFSe {
    togNenhum,
    togFornecimento,
    togRecebimentoPag,
    togFornecimentoRealizado,
    togRecebimentoPagPosterior,
    togFornecimentoRecebimento
};
using enum TtpOperGovNFSe;
std::string tpOperGovNFSeToStr(TtpOperGovNFSe valor);
TtpOperGovNFSe StrTotpOperGovNFSe(bool &ok, std::string_view texto);
TtpOperGovNFSe StrTotpOperGovNFSe(std::string_view texto);

enum class TtpReeRepRes { trr01, trr02, trr03, trr04, trr99 };
using enum TtpReeRepRes;
std::string tpReeRepResToStr(TtpReeRepRes valor);
TtpReeRepRes StrTotpReeRepRes(bool &ok, std::string_view texto);
TtpReeRepRes StrTotpReeRepRes(std::string_view texto);

enum class TtipoChaveDFe { tcdNFSe, tcdNFe, tcdCTe, tcdOutro };
using enum TtipoChaveDFe;
std::string tipoChaveDFeToStr(TtipoChaveDFe valor);
TtipoChaveDFe StrTotipoChaveDFe(bool &ok, std::string_view texto);
TtipoChaveDFe StrTotipoChaveDFe(std::string_view texto);

enum class TIdLocalIncidencia {
    liMunicipio,
    liMunicipioAdquirente,
    liLocalEntrega,
    liLocalPrestacao,
    liLocalEvento,
    liLocalImovel,
    liLocalIncidenciaIBS,
    liViaExplorada
};
using enum TIdLocalIncidencia;
std::string IdLocalIncidenciaToStr(TIdLocalIncidencia valor);
TIdLocalIncidencia StrToIdLocalIncidencia(bool &ok, std::string_view texto);

// --- Engine settings

enum class TVersaoNFSe { ve100, ve101, ve102, ve103, ve200, ve201, ve202, ve203, ve204, ve302 };
using enum TVersaoNFSe;
std::string VersaoNFSeToStr(TVersaoNFSe valor);
TVersaoNFSe StrToVersaoNFSe(bool &ok, std::string_view texto);

enum class TLayout { loABRASF, loProprio, loPadraoNacional };
using enum TLayout;

enum class TLayoutNFSe { lnfsProvedor, lnfsPadraoNacionalv101 };
using enum TLayoutNFSe;

enum class TTipoDANFSE { tpPadraoNacional };
using enum TTipoDANFSE;

enum class TmodoEnvio { meAutomatico, meLoteAssincrono, meLoteSincrono, meUnitario, meTeste };
using enum TmodoEnvio;

enum class TtpConsulta {
    tcPorNumero,
    tcPorFaixa,
    tcPorPeriodo,
    tcServicoPrestado,
    tcServicoTomado,
    tcPorCodigoVerificacao,
    tcPorChave
};
using enum TtpConsulta;

enum class TtpPeriodo { tpEmissao, tpCompetencia };
using enum TtpPeriodo;

enum class TtpRetorno { trXml, trPDF };
using enum TtpRetorno;

enum class TFormatoArq { tfaXml, tfaJson, tfaTxt };
using enum TFormatoArq;

enum class TParamMunic { pmAliquota, pmHistoricoAliquota, pmConvenio, pmRegimesEspeciais, pmRetencoes, pmBeneficios };
using enum TParamMunic;

enum class TFormatoItemListaServico {
    filsComFormatacao,
    filsSemFormatacao,
    filsComFormatacaoSemZeroEsquerda,
    filsSemFormatacaoSemZeroEsquerda,
    filsNaoSeAplica
};
using enum TFormatoItemListaServico;

enum class TFormatoDiscriminacao { fdNenhum, fdConsolidado, fdTabulado, fdJson };
using enum TFormatoDiscriminacao;

enum class TAssinaturas { taConfigProvedor, taAssinar, taNaoAssinar };
using enum TAssinaturas;

enum class TMetodo {
    tmRecepcionar,
    tmConsultarSituacao,
    tmConsultarLote,
    tmConsultarNFSePorRps,
    tmConsultarNFSe,
    tmConsultarNFSePorFaixa,
    tmConsultarNFSeServicoPrestado,
    tmConsultarNFSeServicoTomado,
    tmCancelarNFSe,
    tmGerar,
    tmGerarLote,
    tmRecepcionarSincrono,
    tmSubstituirNFSe,
    tmAbrirSessao,
    tmFecharSessao,
    tmTeste,
    tmTodos,
    tmGerarToken,
    tmEnviarEvento,
    tmConsultarEvento,
    tmConsultarDFe,
    tmConsultarParam,
    tmConsultarSeqRps,
    tmConsultarLinkNFSe,
    tmConsultarNFSePorChave,
    tmObterDANFSE
};
using enum TMetodo;

enum class TStatusComponenteNFSe {
    stNFSeIdle,
    stNFSeRecepcao,
    stNFSeConsultaSituacao,
    stNFSeConsulta,
    stNFSeCancelamento,
    stNFSeSubstituicao,
    stNFSeImprimir,
    stNFSeEmail,
    stNFSeAbrirSessao,
    stNFSeFecharSessao,
    stNFSeAguardaProcesso,
    stNFSeEnvioWebService,
    stNFSeGerarToken,
    stNFSeConsultarEvento,
    stNFSeConsultarDFe,
    stNFSeConsultarParam,
    stNFSeConsultarSeqRps,
    stNFSeConsultarLinkNFSe,
    stNFSEObterDANFSE
};
using enum TStatusComponenteNFSe;

// The systems that issue invoices. Their values are in NFSeXProvedores.h, so that a new one builds few files again.
enum class TnfseProvedor : int;
std::string ProvedorToStr(TnfseProvedor valor);
TnfseProvedor StrToProvedor(bool &ok, std::string_view texto);

// --- Countries, keys, descriptions

inline constexpr int CodigoDoBrasil = 1058; // its central-bank number

// Central-bank country number (1058), ISO 3166 letters (BR) and number (76). Unlisted: "" or 0.
std::string CodigoPaisToSiglaISO2(int codigo);
int SiglaISO2ToCodigoPais(std::string_view sigla);
int CodigoPaisToCodigoISO(int codigo);
int CodigoISOToCodigoPais(int codigo);
// Central-bank currency number (220) to that of ISO 4217 (840). Unlisted: 0.
int CodigoMoedaToCodigoISO(int codigo);

// State, YYMM, CNPJ, model and number of an invoice in one row of figures.
std::string MontarChaveNFSe(int uf, std::string_view cnpj, int modelo, std::int64_t numero, const TDataHora &data);

// By their check figures. A CNPJ may hold letters.
bool CNPJValido(std::string_view cnpj);
bool CPFValido(std::string_view cpf);

std::string PastaDoPrograma(); // where the running program lies

// Description of a service in "TabServicos.txt" beside the program; "" without file or line.
std::string ObterDescricaoServico(std::string_view codigo);

// First element of that local name, with or without its tags; "" when absent.
std::string ExtrairConteudoTag(std::string_view texto, std::string_view tag, bool manterTags = false,
                               bool permitirPrefixo = false);
