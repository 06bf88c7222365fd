#include "nfse/model/NFSeXConversao.h"

#include "dfe/DFeTexto.h"
#include "nfse/model/NFSeXProvedores.h"

namespace {

constexpr TCodigo<TStatusNFSe> CodigosStatusNFSe[] = {{snNormal, "1"}, {snCancelado, "2"}, {snSubstituido, "3"}};

constexpr TCodigo<TnfseNaturezaOperacao> CodigosNaturezaOperacao[] = {
    {no0, "0"},     {no1, "1"},     {no2, "2"},     {no3, "3"},     {no4, "4"},     {no5, "5"},     {no6, "6"},
    {no7, "7"},     {no8, "8"},     {no9, "9"},     {no10, "10"},   {no11, "11"},   {no12, "12"},   {no13, "13"},
    {no14, "14"},   {no15, "15"},   {no17, "17"},   {no18, "18"},   {no50, "50"},   {no51, "51"},   {no52, "52"},
    {no53, "53"},   {no54, "54"},   {no55, "55"},   {no56, "56"},   {no57, "57"},   {no58, "58"},   {no59, "59"},
    {no60, "60"},   {no61, "61"},   {no62, "62"},   {no63, "63"},   {no64, "64"},   {no65, "65"},   {no66, "66"},
    {no67, "67"},   {no68, "68"},   {no69, "69"},   {no70, "70"},   {no71, "71"},   {no72, "72"},   {no78, "78"},
    {no79, "79"},   {no81, "81"},   {no91, "91"},   {no101, "101"}, {no102, "102"}, {no103, "103"}, {no104, "104"},
    {no105, "105"}, {no106, "106"}, {no107, "107"}, {no108, "108"}, {no109, "109"}, {no110, "110"}, {no111, "111"},
    {no112, "112"}, {no113, "113"}, {no114, "114"}, {no115, "115"}, {no116, "116"}, {no117, "117"}, {no118, "118"},
    {no119, "119"}, {no121, "121"}, {no200, "200"}, {no201, "201"}, {no202, "202"}, {no203, "203"}, {no300, "300"},
    {no301, "301"}, {no302, "302"}, {no304, "304"}, {no305, "305"}, {no400, "400"}, {no401, "401"}, {no501, "501"},
    {no511, "511"}, {no512, "512"}, {no515, "515"}, {no521, "521"}, {no522, "522"}, {no539, "539"}, {no541, "541"},
    {no549, "549"}, {no551, "551"}, {no601, "601"}, {no602, "602"}, {no603, "603"}, {no611, "611"}, {no612, "612"},
    {no613, "613"}, {no615, "615"}, {no616, "616"}, {no621, "621"}, {no622, "622"}, {no701, "701"}, {no702, "702"},
    {no704, "704"}, {no705, "705"}, {no711, "711"}, {no712, "712"}, {no901, "901"}, {no902, "902"}, {no911, "911"},
    {no912, "912"}, {no921, "921"}, {no931, "931"}, {no951, "951"}, {no952, "952"}, {no971, "971"}, {no981, "981"},
    {no991, "991"}, {noNenhum, ""}};

constexpr TCodigo<TOperacao> CodigosOperacao[] = {{toSemDeducao, "A"},
                                                  {toComDeducaoMateriais, "B"},
                                                  {toImuneIsenta, "C"},
                                                  {toDevolucaoSimplesRemessa, "D"},
                                                  {toIntermediacao, "J"}};

constexpr TCodigo<TTipoLancamento> CodigosTipoLancamento[] = {{tlDevidoNoMunicPrestador, "N"},
                                                              {tlDevidoNoMunicTomador, "T"},
                                                              {tlSimplesNacional, "P"},
                                                              {tlIsentoImune, "R"},
                                                              {tlCancelado, "C"}};

constexpr TCodigo<TRegRec> CodigosRegRec[] = {{regNenhum, ""},       {regMovimento, "00"},  {regCancelado, "02"},
                                              {regIsento, "03"},     {regImune, "04"},      {regNaoIncidencia, "07"},
                                              {regEstimativa, "08"}, {regSocLiberal, "09"}, {regSimplesNacional, "11"},
                                              {regMEI, "12"}};

constexpr TCodigo<TFrmRec> CodigosFrmRec[] = {
    {frmNenhum, ""},      {frmNormal, "00"},          {frmRetidoNaFonte, "01"},        {frmSimplesNacional, "03"},
    {frmFixoAnual, "04"}, {frmSemRecolhimento, "05"}, {frmDevidoOutroMunicipio, "06"}, {frmFixoMensal, "07"}};

constexpr TCodigo<TLocalPrestacao> CodigosLocalPrestacao[] = {{lpMunicipio, "1"}, {lpForaMunicipio, "2"}};

constexpr TCodigo<TLogradouroLocalPrestacaoServico> CodigosLogradouroLocalPrestacaoServico[] = {{llpTomador, "1"},
                                                                                                {llpPrestador, "2"}};

constexpr TCodigo<TUnidade> CodigosUnidade[] = {
    {tuHora, "1"},        {tuQtde, "2"}, {tuMetroQuadrado, "3"}, {tuMetro, "4"}, {tuUnidadeMigrada5, "5"},
    {tuMetroCubico, "6"}, {tuQuilo, "7"}};

constexpr TCodigo<TnfseFrete> CodigosFrete[] = {{tfPrestador, "0"}, {tfTomador, "1"}};

constexpr TCodigo<TnfseCanhoto> CodigosCanhoto[] = {{tcNenhum, "0"}, {tcCabecalho, "1"}, {tcRodape, "2"}};

constexpr TCodigo<TEmpreitadaGlobal> CodigosEmpreitadaGlobal[] = {{EgConstrucaoCivil, "1"}, {EgOutros, "2"}};

constexpr TCodigo<TTipoEmissao> CodigosTipoEmissao[] = {{teNormalNFSe, "N"}, {teContigenciaNFSe, "C"}};

constexpr TCodigo<TtpEmit> CodigosTpEmit[] = {{tePrestador, "1"}, {teTomador, "2"}, {teIntermediario, "3"}};

constexpr TCodigo<TcMotivoEmisTI> CodigosCMotivoEmisTI[] = {{meNenhum, ""},
                                                            {meImportacao, "1"},
                                                            {meObrigadoEmitir, "2"},
                                                            {meEmitidoPorRecusa, "3"},
                                                            {meEmitidoPorRejeitar, "4"}};

constexpr TCodigo<TcMotivo> CodigosCMotivo[] = {{cmDesenquadramento, "01"}, {cmEnquadramento, "02"}, {cmInclusao, "03"},
                                                {cmExclusao, "04"},         {cmRejeicao, "05"},      {cmOutros, "99"}};

constexpr TCodigo<TNaoNIF> CodigosNaoNIF[] = {{tnnNaoInformado, "0"}, {tnnDispensado, "1"}, {tnnNaoExigencia, "2"}};

constexpr TCodigo<TOptanteSN> CodigosOptanteSN[] = {{osnNaoOptante, "1"}, {osnOptanteMEI, "2"}, {osnOptanteMEEPP, "3"}};

constexpr TCodigo<TRegimeApuracaoSN> CodigosRegimeApuracaoSN[] = {
    {raFederaisMunicipalpeloSN, "1"}, {raFederaisSN, "2"}, {raFederaisMunicipalforaSN, "3"}};

constexpr TCodigo<TtribISSQN> CodigosTribISSQN[] = {
    {tiOperacaoTributavel, "1"}, {tiImunidade, "2"}, {tiExportacao, "3"}, {tiNaoIncidencia, "4"}};

constexpr TCodigo<TtpImunidade> CodigosTpImunidade[] = {
    {timNenhum, ""},  {timImunidade, "0"}, {timPatrimonio, "1"}, {timTemplos, "2"}, {timPatrimonioPartidos, "3"},
    {timLivros, "4"}, {timFonogramas, "5"}};

constexpr TCodigo<TtpSusp> CodigosTpSusp[] = {{tsNenhum, ""}, {tsDecisaoJudicial, "1"}, {tsProcessoAdm, "2"}};

constexpr TCodigo<TtpRetISSQN> CodigosTpRetISSQN[] = {
    {trNaoRetido, "1"}, {trRetidoPeloTomador, "2"}, {trRetidoPeloIntermediario, "3"}};

constexpr TCodigo<TtpBM> CodigosTpBM[] = {
    {tbIsencao, "1"}, {tbReducaoBCperc, "2"}, {tbReducaoBCvalor, "3"}, {tbAliquota, "4"}, {tbNenhum, ""}};

constexpr TCodigo<TCST> CodigosCST[] = {
    {cstVazio, ""}, {cst00, "00"}, {cst01, "01"}, {cst02, "02"}, {cst03, "03"}, {cst04, "04"}, {cst05, "05"},
    {cst06, "06"},  {cst07, "07"}, {cst08, "08"}, {cst09, "09"}, {cst49, "49"}, {cst50, "50"}, {cst51, "51"},
    {cst52, "52"},  {cst53, "53"}, {cst54, "54"}, {cst55, "55"}, {cst56, "56"}, {cst60, "60"}, {cst61, "61"},
    {cst62, "62"},  {cst63, "63"}, {cst64, "64"}, {cst65, "65"}, {cst66, "66"}, {cst67, "67"}, {cst70, "70"},
    {cst71, "71"},  {cst72, "72"}, {cst73, "73"}, {cst74, "74"}, {cst75, "75"}, {cst98, "98"}, {cst99, "99"}};

constexpr TCodigo<TCSTPis> CodigosCSTPis[] = {
    {cstPisVazio, ""}, {cstPis00, "00"}, {cstPis01, "01"}, {cstPis02, "02"}, {cstPis03, "03"}, {cstPis04, "04"},
    {cstPis05, "05"},  {cstPis06, "06"}, {cstPis07, "07"}, {cstPis08, "08"}, {cstPis09, "09"}, {cstPis49, "49"},
    {cstPis50, "50"},  {cstPis51, "51"}, {cstPis52, "52"}, {cstPis53, "53"}, {cstPis54, "54"}, {cstPis55, "55"},
    {cstPis56, "56"},  {cstPis60, "60"}, {cstPis61, "61"}, {cstPis62, "62"}, {cstPis63, "63"}, {cstPis64, "64"},
    {cstPis65, "65"},  {cstPis66, "66"}, {cstPis67, "67"}, {cstPis70, "70"}, {cstPis71, "71"}, {cstPis72, "72"},
    {cstPis73, "73"},  {cstPis74, "74"}, {cstPis75, "75"}, {cstPis98, "98"}, {cstPis99, "99"}};

constexpr TCodigo<TtpRetPisCofins> CodigosTpRetPisCofins[] = {{trpiscofinscsllNaoRetido, "0"},
                                                              {trpcRetido, "1"},
                                                              {trpcNaoRetido, "2"},
                                                              {trpiscofinscsllRetido, "3"},
                                                              {trpiscofinsRetidocsllNaoRetido, "4"},
                                                              {trPisRetidoCofinsCsllNaoRetido, "5"},
                                                              {trCofinsRetidoPisCsllNaoRetido, "6"},
                                                              {trCofinsCsllRetidoPisNaoRetido, "7"},
                                                              {trCsllRetidoPisCofinsNaoRetido, "8"},
                                                              {trPisCsllRetidoCofinsNaoRetido, "9"},
                                                              {trVazio, ""}};

constexpr TCodigo<TindTotTrib> CodigosIndTotTrib[] = {{indNao, "0"}, {indSim, "1"}};

constexpr TCodigo<TmdPrestacao> CodigosMdPrestacao[] = {{mpDesconhecido, "0"},    {mpTransfronteirico, "1"},
                                                        {mpConsumoBrasil, "2"},   {mpMovimentoTempPessoasFisicas, "3"},
                                                        {mpConsumoExterior, "4"}, {mpNenhum, ""}};

constexpr TCodigo<TvincPrest> CodigosVincPrest[] = {{vpSemVinculo, "0"}, {vpControlada, "1"},  {vpControladora, "2"},
                                                    {vpColigada, "3"},   {vpMatriz, "4"},      {vpFilial, "5"},
                                                    {vpOutro, "6"},      {vpDesconhecido, "9"}};

constexpr TCodigo<TmecAFComexP> CodigosMecAFComexP[] = {
    {mapsDesconhecido, "00"}, {mapsNenhum, "01"}, {mapsACC, "02"},        {mapsACE, "03"},        {mapsBNDESPos, "04"},
    {mapsBNDESPre, "05"},     {mapsFGE, "06"},    {mapsPROEXEqual, "07"}, {mapsPROEXFinanc, "08"}};

constexpr TCodigo<TmecAFComexT> CodigosMecAFComexT[] = {{matsDesconhecido, "00"},
                                                        {matsNenhum, "01"},
                                                        {matsAdmPublica, "02"},
                                                        {matsAlugueis, "03"},
                                                        {matsArredondamento, "04"},
                                                        {matsComissao, "05"},
                                                        {matsDespesas, "06"},
                                                        {matsEventosFIFASubsidiaria, "07"},
                                                        {matsEventosFIFA, "08"},
                                                        {matsFretes, "09"},
                                                        {matsMaterialAeronautico, "10"},
                                                        {matsPromocaoBens, "11"},
                                                        {matsPromocaoTuristicos, "12"},
                                                        {matsPromocaoBrasilExt, "13"},
                                                        {matsPromocaoServicoExt, "14"},
                                                        {matsRECINE, "15"},
                                                        {matsRECOPA, "16"},
                                                        {matsPatentes, "17"},
                                                        {matsREICOMP, "18"},
                                                        {matsREIDI, "19"},
                                                        {matsREPENEC, "20"},
                                                        {matsREPES, "21"},
                                                        {matsRETAERO, "22"},
                                                        {matsRETID, "23"},
                                                        {matsRoyalties, "24"},
                                                        {matsServicosAvaliacao, "25"},
                                                        {matsZPE, "26"}};

constexpr TCodigo<TMovTempBens> CodigosMovTempBens[] = {
    {mtDesconhecido, "0"}, {mtNao, "1"}, {mtVincDeclImport, "2"}, {mtVincDeclExport, "3"}};

constexpr TCodigo<Tcateg> CodigosCateg[] = {
    {cLocacao, "1"}, {cSubLocacao, "2"}, {cArrendamento, "3"}, {cDireitoPassagem, "4"}, {cPermissao, "5"}};

constexpr TCodigo<Tobjeto> CodigosObjeto[] = {{oFerrovia, "1"}, {oRodovia, "2"}, {oPostes, "3"},
                                              {oCabos, "4"},    {oDutos, "5"},   {oCondutos, "6"}};

constexpr TCodigo<TcategVeic> CodigosCategVeic[] = {
    {cvDesconhecido, "00"}, {cvCategoria01, "01"}, {cvCategoria02, "02"},  {cvCategoria03, "03"},
    {cvCategoria04, "04"},  {cvCategoria05, "05"}, {cvCategoria06, "06"},  {cvCategoria07, "07"},
    {cvCategoria08, "08"},  {cvCategoria09, "09"}, {cvVeiculoIsento, "10"}};

constexpr TCodigo<Trodagem> CodigosRodagem[] = {{trSimples, "1"}, {trDupla, "2"}};

constexpr TCodigo<TambGer> CodigosAmbGer[] = {{agPrefeitura, "1"}, {agSistemaNacional, "2"}};

constexpr TCodigo<TtpEmis> CodigosTpEmis[] = {{tePadraoNacional, "1"}, {teProprio, "2"}};

constexpr TCodigo<TprocEmi> CodigosProcEmi[] = {{peWebService, "1"}, {peWebFisco, "2"}, {peAppFisco, "3"}};

constexpr TCodigo<TtpEvento> CodigosTpEvento[] = {{teCancelamento, "e101101"},
                                                  {teCancelamentoSubstituicao, "e105102"},
                                                  {teAnaliseParaCancelamento, "e101103"},
                                                  {teCancelamentoDeferido, "e105104"},
                                                  {teCancelamentoIndeferido, "e105105"},
                                                  {teConfirmacaoPrestador, "e202201"},
                                                  {teConfirmacaoTomador, "e203202"},
                                                  {teConfirmacaoIntermediario, "e204203"},
                                                  {teConfirmacaoTacita, "e205204"},
                                                  {teRejeicaoPrestador, "e202205"},
                                                  {teRejeicaoTomador, "e203206"},
                                                  {teRejeicaoIntermediario, "e204207"},
                                                  {teAnulacaoRejeicao, "e205208"},
                                                  {teCancelamentoPorOficio, "e305101"},
                                                  {teBloqueioPorOficio, "e305102"},
                                                  {teDesbloqueioPorOficio, "e305103"},
                                                  {teNenhum, ""}};

constexpr TCodigo<TtpEvento> DescricoesTpEvento[] = {
    {teCancelamento, "Cancelamento de NFS-e"},
    {teCancelamentoSubstituicao, "Cancelamento de NFS-e por Substituição"},
    {teAnaliseParaCancelamento, "Solicitação de Análise Fiscal para Cancelamento de NFS-e"},
    {teCancelamentoDeferido, "Cancelamento de NFS-e Deferido por Análise Fiscal"},
    {teCancelamentoIndeferido, "Cancelamento de NFS-e Indeferido por Análise Fiscal"},
    {teConfirmacaoPrestador, "Manifestação de NFS-e - Confirmação do Prestador"},
    {teConfirmacaoTomador, "Manifestação de NFS-e - Confirmação do Tomador"},
    {teConfirmacaoIntermediario, "Manifestação de NFS-e - Confirmação do Intermediário"},
    {teConfirmacaoTacita, "Manifestação de NFS-e - Confirmação Tácita"},
    {teRejeicaoPrestador, "Manifestação de NFS-e - Rejeição do Prestador"},
    {teRejeicaoTomador, "Manifestação de NFS-e - Rejeição do Tomador"},
    {teRejeicaoIntermediario, "Manifestação de NFS-e - Rejeição do Intermediário"},
    {teAnulacaoRejeicao, "Manifestação de NFS-e - Anulação da Rejeição"},
    {teCancelamentoPorOficio, "Cancelamento de NFS-e por Ofício"},
    {teBloqueioPorOficio, "Bloqueio de NFS-e por Ofício"},
    {teDesbloqueioPorOficio, "Desbloqueio de NFS-e por Ofício"},
    {teNenhum, ""}};

constexpr TCodigo<TfinNFSe> CodigosFinNFSe[] = {{fnfsRegular, "0"}, {fnfsCredito, "1"}, {fnfsDebito, "2"}};

constexpr TCodigo<TindFinal> CodigosIndFinal[] = {{ifSim, "1"}, {ifNao, "0"}};

constexpr TCodigo<TindDest> CodigosIndDest[] = {{idTomadorAdquirenteDestinatarioIguais, "0"},
                                                {idTomadorAdquirenteIguais, "1"}};

constexpr TCodigo<TtpOperGovNFSe> CodigosTpOperGovNFSe[] = {{togNenhum, ""},
                                                            {togFornecimento, "1"},
                                                            {togRecebimentoPag, "2"},
                                                            {togFornecimentoRealizado, "3"},
                                                            {togRecebimentoPagPosterior, "4"},
                                                            {togFornecimentoRecebimento, "5"}};

constexpr TCodigo<TtpReeRepRes> CodigosTpReeRepRes[] = {
    {trr01, "01"}, {trr02, "02"}, {trr03, "03"}, {trr04, "04"}, {trr99, "99"}};

constexpr TCodigo<TtipoChaveDFe> CodigosTipoChaveDFe[] = {
    {tcdNFSe, "1"}, {tcdNFe, "2"}, {tcdCTe, "3"}, {tcdOutro, "9"}};

constexpr TCodigo<TIdLocalIncidencia> CodigosIdLocalIncidencia[] = {
    {liMunicipio, "0"},   {liMunicipioAdquirente, "1"}, {liLocalEntrega, "2"},       {liLocalPrestacao, "3"},
    {liLocalEvento, "4"}, {liLocalImovel, "5"},         {liLocalIncidenciaIBS, "6"}, {liViaExplorada, "7"}};

constexpr TCodigo<TVersaoNFSe> CodigosVersaoNFSe[] = {
    {ve100, "1.00"}, {ve101, "1.01"}, {ve102, "1.02"}, {ve103, "1.03"}, {ve200, "2.00"},
    {ve201, "2.01"}, {ve202, "2.02"}, {ve203, "2.03"}, {ve204, "2.04"}, {ve302, "3.02"}};

constexpr TCodigo<TnfseProvedor> CodigosProvedor[] = {
    {proPadraoNacional, "PadraoNacional"},
#define SISTEMA(nome) {pro##nome, #nome},
#include "nfse/model/Provedores.lista"
#undef SISTEMA
};

} // namespace

std::string StatusNFSeToStr(TStatusNFSe valor) { return EnumeradoParaTexto(valor, CodigosStatusNFSe); }
TStatusNFSe StrToStatusNFSe(bool &ok, std::string_view texto)
{
    return TextoParaEnumerado(ok, texto, CodigosStatusNFSe);
}

std::string NaturezaOperacaoToStr(TnfseNaturezaOperacao valor)
{
    return EnumeradoParaTexto(valor, CodigosNaturezaOperacao);
}
TnfseNaturezaOperacao StrToNaturezaOperacao(bool &ok, std::string_view texto)
{
    return TextoParaEnumerado(ok, texto, CodigosNaturezaOperacao);
}
TnfseNaturezaOperacao StrToNaturezaOperacao(std::string_view texto)
{
    return TextoParaEnumeradoEstrito(texto, CodigosNaturezaOperacao, "TnfseNaturezaOperacao");
}

std::string OperacaoToStr(TOperacao valor) { return EnumeradoParaTexto(valor, CodigosOperacao); }
TOperacao StrToOperacao(bool &ok, std::string_view texto) { return TextoParaEnumerado(ok, texto, CodigosOperacao); }

std::string TipoLancamentoToStr(TTipoLancamento valor) { return EnumeradoParaTexto(valor, CodigosTipoLancamento); }
TTipoLancamento StrToTipoLancamento(bool &ok, std::string_view texto)
{
    return TextoParaEnumerado(ok, texto, CodigosTipoLancamento);
}

std::string RegRecToStr(TRegRec valor) { return EnumeradoParaTexto(valor, CodigosRegRec); }
TRegRec StrToRegRec(bool &ok, std::string_view texto) { return TextoParaEnumerado(ok, texto, CodigosRegRec); }

std::string FrmRecToStr(TFrmRec valor) { return EnumeradoParaTexto(valor, CodigosFrmRec); }
TFrmRec StrToFrmRec(bool &ok, std::string_view texto) { return TextoParaEnumerado(ok, texto, CodigosFrmRec); }

std::string LocalPrestacaoToStr(TLocalPrestacao valor) { return EnumeradoParaTexto(valor, CodigosLocalPrestacao); }
TLocalPrestacao StrToLocalPrestacao(bool &ok, std::string_view texto)
{
    return TextoParaEnumerado(ok, texto, CodigosLocalPrestacao);
}

std::string LogradouroLocalPrestacaoServicoToStr(TLogradouroLocalPrestacaoServico valor)
{
    return EnumeradoParaTexto(valor, CodigosLogradouroLocalPrestacaoServico);
}
TLogradouroLocalPrestacaoServico StrToLogradouroLocalPrestacaoServico(bool &ok, std::string_view texto)
{
    return TextoParaEnumerado(ok, texto, CodigosLogradouroLocalPrestacaoServico);
}
TLogradouroLocalPrestacaoServico StrToLogradouroLocalPrestacaoServico(std::string_view texto)
{
    return TextoParaEnumeradoEstrito(texto, CodigosLogradouroLocalPrestacaoServico, "TLogradouroLocalPrestacaoServico");
}

std::string UnidadeToStr(TUnidade valor) { return EnumeradoParaTexto(valor, CodigosUnidade); }
TUnidade StrToUnidade(bool &ok, std::string_view texto) { return TextoParaEnumerado(ok, texto, CodigosUnidade); }

std::string FreteToStr(TnfseFrete valor) { return EnumeradoParaTexto(valor, CodigosFrete); }
TnfseFrete StrToFrete(bool &ok, std::string_view texto) { return TextoParaEnumerado(ok, texto, CodigosFrete); }

std::string CanhotoToStr(TnfseCanhoto valor) { return EnumeradoParaTexto(valor, CodigosCanhoto); }
TnfseCanhoto StrToCanhoto(bool &ok, std::string_view texto) { return TextoParaEnumerado(ok, texto, CodigosCanhoto); }

std::string EmpreitadaGlobalToStr(TEmpreitadaGlobal valor)
{
    return EnumeradoParaTexto(valor, CodigosEmpreitadaGlobal);
}
TEmpreitadaGlobal StrToEmpreitadaGlobal(bool &ok, std::string_view texto)
{
    return TextoParaEnumerado(ok, texto, CodigosEmpreitadaGlobal);
}

std::string TipoEmissaoToStr(TTipoEmissao valor) { return EnumeradoParaTexto(valor, CodigosTipoEmissao); }
TTipoEmissao StrToTipoEmissao(bool &ok, std::string_view texto)
{
    return TextoParaEnumerado(ok, texto, CodigosTipoEmissao);
}

std::string tpEmitToStr(TtpEmit valor) { return EnumeradoParaTexto(valor, CodigosTpEmit); }
TtpEmit StrTotpEmit(bool &ok, std::string_view texto) { return TextoParaEnumerado(ok, texto, CodigosTpEmit); }

std::string cMotivoEmisTIToStr(TcMotivoEmisTI valor) { return EnumeradoParaTexto(valor, CodigosCMotivoEmisTI); }
TcMotivoEmisTI StrTocMotivoEmisTI(bool &ok, std::string_view texto)
{
    return TextoParaEnumerado(ok, texto, CodigosCMotivoEmisTI);
}
TcMotivoEmisTI StrTocMotivoEmisTI(std::string_view texto)
{
    return TextoParaEnumeradoEstrito(texto, CodigosCMotivoEmisTI, "TcMotivoEmisTI");
}

std::string cMotivoToStr(TcMotivo valor) { return EnumeradoParaTexto(valor, CodigosCMotivo); }
TcMotivo StrTocMotivo(bool &ok, std::string_view texto) { return TextoParaEnumerado(ok, texto, CodigosCMotivo); }

std::string NaoNIFToStr(TNaoNIF valor) { return EnumeradoParaTexto(valor, CodigosNaoNIF); }
TNaoNIF StrToNaoNIF(bool &ok, std::string_view texto) { return TextoParaEnumerado(ok, texto, CodigosNaoNIF); }

std::string OptanteSNToStr(TOptanteSN valor) { return EnumeradoParaTexto(valor, CodigosOptanteSN); }
TOptanteSN StrToOptanteSN(bool &ok, std::string_view texto) { return TextoParaEnumerado(ok, texto, CodigosOptanteSN); }

std::string RegimeApuracaoSNToStr(TRegimeApuracaoSN valor)
{
    return EnumeradoParaTexto(valor, CodigosRegimeApuracaoSN);
}
TRegimeApuracaoSN StrToRegimeApuracaoSN(bool &ok, std::string_view texto)
{
    return TextoParaEnumerado(ok, texto, CodigosRegimeApuracaoSN);
}

std::string tribISSQNToStr(TtribISSQN valor) { return EnumeradoParaTexto(valor, CodigosTribISSQN); }
TtribISSQN StrTotribISSQN(bool &ok, std::string_view texto) { return TextoParaEnumerado(ok, texto, CodigosTribISSQN); }

std::string tpImunidadeToStr(TtpImunidade valor) { return EnumeradoParaTexto(valor, CodigosTpImunidade); }
TtpImunidade StrTotpImunidade(bool &ok, std::string_view texto)
{
    return TextoParaEnumerado(ok, texto, CodigosTpImunidade);
}

std::string tpSuspToStr(TtpSusp valor) { return EnumeradoParaTexto(valor, CodigosTpSusp); }
TtpSusp StrTotpSusp(bool &ok, std::string_view texto) { return TextoParaEnumerado(ok, texto, CodigosTpSusp); }

std::string tpRetISSQNToStr(TtpRetISSQN valor) { return EnumeradoParaTexto(valor, CodigosTpRetISSQN); }
TtpRetISSQN StrTotpRetISSQN(bool &ok, std::string_view texto)
{
    return TextoParaEnumerado(ok, texto, CodigosTpRetISSQN);
}

std::string tpBMToStr(TtpBM valor) { return EnumeradoParaTexto(valor, CodigosTpBM); }
TtpBM StrTotpBM(bool &ok, std::string_view texto) { return TextoParaEnumerado(ok, texto, CodigosTpBM); }

std::string CSTToStr(TCST valor) { return EnumeradoParaTexto(valor, CodigosCST); }
TCST StrToCST(bool &ok, std::string_view texto) { return TextoParaEnumerado(ok, texto, CodigosCST); }

std::string CSTPisToStr(TCSTPis valor) { return EnumeradoParaTexto(valor, CodigosCSTPis); }
TCSTPis StrToCSTPis(bool &ok, std::string_view texto) { return TextoParaEnumerado(ok, texto, CodigosCSTPis); }

std::string tpRetPisCofinsToStr(TtpRetPisCofins valor) { return EnumeradoParaTexto(valor, CodigosTpRetPisCofins); }
TtpRetPisCofins StrTotpRetPisCofins(bool &ok, std::string_view texto)
{
    return TextoParaEnumerado(ok, texto, CodigosTpRetPisCofins);
}

std::string indTotTribToStr(TindTotTrib valor) { return EnumeradoParaTexto(valor, CodigosIndTotTrib); }
TindTotTrib StrToindTotTrib(bool &ok, std::string_view texto)
{
    return TextoParaEnumerado(ok, texto, CodigosIndTotTrib);
}

std::string mdPrestacaoToStr(TmdPrestacao valor) { return EnumeradoParaTexto(valor, CodigosMdPrestacao); }
TmdPrestacao StrTomdPrestacao(bool &ok, std::string_view texto)
{
    return TextoParaEnumerado(ok, texto, CodigosMdPrestacao);
}

std::string vincPrestToStr(TvincPrest valor) { return EnumeradoParaTexto(valor, CodigosVincPrest); }
TvincPrest StrTovincPrest(bool &ok, std::string_view texto) { return TextoParaEnumerado(ok, texto, CodigosVincPrest); }

std::string mecAFComexPToStr(TmecAFComexP valor) { return EnumeradoParaTexto(valor, CodigosMecAFComexP); }
TmecAFComexP StrTomecAFComexP(bool &ok, std::string_view texto)
{
    return TextoParaEnumerado(ok, texto, CodigosMecAFComexP);
}

std::string mecAFComexTToStr(TmecAFComexT valor) { return EnumeradoParaTexto(valor, CodigosMecAFComexT); }
TmecAFComexT StrTomecAFComexT(bool &ok, std::string_view texto)
{
    return TextoParaEnumerado(ok, texto, CodigosMecAFComexT);
}

std::string MovTempBensToStr(TMovTempBens valor) { return EnumeradoParaTexto(valor, CodigosMovTempBens); }
TMovTempBens StrToMovTempBens(bool &ok, std::string_view texto)
{
    return TextoParaEnumerado(ok, texto, CodigosMovTempBens);
}

std::string categToStr(Tcateg valor) { return EnumeradoParaTexto(valor, CodigosCateg); }
Tcateg StrTocateg(bool &ok, std::string_view texto) { return TextoParaEnumerado(ok, texto, CodigosCateg); }

std::string objetoToStr(Tobjeto valor) { return EnumeradoParaTexto(valor, CodigosObjeto); }
Tobjeto StrToobjeto(bool &ok, std::string_view texto) { return TextoParaEnumerado(ok, texto, CodigosObjeto); }

std::string categVeicToStr(TcategVeic valor) { return EnumeradoParaTexto(valor, CodigosCategVeic); }
TcategVeic StrTocategVeic(bool &ok, std::string_view texto) { return TextoParaEnumerado(ok, texto, CodigosCategVeic); }

std::string rodagemToStr(Trodagem valor) { return EnumeradoParaTexto(valor, CodigosRodagem); }
Trodagem StrTorodagem(bool &ok, std::string_view texto) { return TextoParaEnumerado(ok, texto, CodigosRodagem); }

std::string ambGerToStr(TambGer valor) { return EnumeradoParaTexto(valor, CodigosAmbGer); }
TambGer StrToambGer(bool &ok, std::string_view texto) { return TextoParaEnumerado(ok, texto, CodigosAmbGer); }

std::string tpEmisToStr(TtpEmis valor) { return EnumeradoParaTexto(valor, CodigosTpEmis); }
TtpEmis StrTotpEmis(bool &ok, std::string_view texto) { return TextoParaEnumerado(ok, texto, CodigosTpEmis); }

std::string procEmiToStr(TprocEmi valor) { return EnumeradoParaTexto(valor, CodigosProcEmi); }
TprocEmi StrToprocEmi(bool &ok, std::string_view texto) { return TextoParaEnumerado(ok, texto, CodigosProcEmi); }

std::string tpEventoToStr(TtpEvento valor) { return EnumeradoParaTexto(valor, CodigosTpEvento); }
TtpEvento StrTotpEvento(bool &ok, std::string_view texto)
{
    return TextoParaEnumerado(ok, "e" + SoNumeros(texto), CodigosTpEvento);
}

std::string tpEventoDescricao(TtpEvento valor) { return EnumeradoParaTexto(valor, DescricoesTpEvento); }

std::string finNFSeToStr(TfinNFSe valor) { return EnumeradoParaTexto(valor, CodigosFinNFSe); }
TfinNFSe StrTofinNFSe(bool &ok, std::string_view texto) { return TextoParaEnumerado(ok, texto, CodigosFinNFSe); }
TfinNFSe StrTofinNFSe(std::string_view texto) { return TextoParaEnumeradoEstrito(texto, CodigosFinNFSe, "TfinNFSe"); }

std::string indFinalToStr(TindFinal valor) { return EnumeradoParaTexto(valor, CodigosIndFinal); }
TindFinal StrToindFinal(bool &ok, std::string_view texto)
{
    return TextoParaEnumerado(ok, SemEspacosAoRedor(texto).empty() ? "0" : texto, CodigosIndFinal);
}
TindFinal StrToindFinal(std::string_view texto)
{
    return SemEspacosAoRedor(texto).empty() ? ifNao : TextoParaEnumeradoEstrito(texto, CodigosIndFinal, "TindFinal");
}

std::string indDestToStr(TindDest valor) { return EnumeradoParaTexto(valor, CodigosIndDest); }
TindDest StrToindDest(bool &ok, std::string_view texto) { return TextoParaEnumerado(ok, texto, CodigosIndDest); }
TindDest StrToindDest(std::string_view texto) { return TextoParaEnumeradoEstrito(texto, CodigosIndDest, "TindDest"); }

std::string tpOperGovNFSeToStr(TtpOperGovNFSe valor) { return EnumeradoParaTexto(valor, CodigosTpOperGovNFSe); }
TtpOperGovNFSe StrTotpOperGovNFSe(bool &ok, std::string_view texto)
{
    return TextoParaEnumerado(ok, texto, CodigosTpOperGovNFSe);
}
TtpOperGovNFSe StrTotpOperGovNFSe(std::string_view texto)
{
    return TextoParaEnumeradoEstrito(texto, CodigosTpOperGovNFSe, "TtpOperGovNFSe");
}

std::string tpReeRepResToStr(TtpReeRepRes valor) { return EnumeradoParaTexto(valor, CodigosTpReeRepRes); }
TtpReeRepRes StrTotpReeRepRes(bool &ok, std::string_view texto)
{
    return TextoParaEnumerado(ok, texto, CodigosTpReeRepRes);
}
TtpReeRepRes StrTotpReeRepRes(std::string_view texto)
{
    return TextoParaEnumeradoEstrito(texto, CodigosTpReeRepRes, "TtpReeRepRes");
}

std::string tipoChaveDFeToStr(TtipoChaveDFe valor) { return EnumeradoParaTexto(valor, CodigosTipoChaveDFe); }
TtipoChaveDFe StrTotipoChaveDFe(bool &ok, std::string_view texto)
{
    return TextoParaEnumerado(ok, texto, CodigosTipoChaveDFe);
}
TtipoChaveDFe StrTotipoChaveDFe(std::string_view texto)
{
    return TextoParaEnumeradoEstrito(texto, CodigosTipoChaveDFe, "TtipoChaveDFe");
}

std::string IdLocalIncidenciaToStr(TIdLocalIncidencia valor)
{
    return EnumeradoParaTexto(valor, CodigosIdLocalIncidencia);
}
TIdLocalIncidencia StrToIdLocalIncidencia(bool &ok, std::string_view texto)
{
    return TextoParaEnumerado(ok, texto, CodigosIdLocalIncidencia);
}

std::string VersaoNFSeToStr(TVersaoNFSe valor) { return EnumeradoParaTexto(valor, CodigosVersaoNFSe); }
TVersaoNFSe StrToVersaoNFSe(bool &ok, std::string_view texto)
{
    return TextoParaEnumerado(ok, texto, CodigosVersaoNFSe);
}

std::string ProvedorToStr(TnfseProvedor valor) { return EnumeradoParaTexto(valor, CodigosProvedor); }
TnfseProvedor StrToProvedor(bool &ok, std::string_view texto) { return TextoParaEnumerado(ok, texto, CodigosProvedor); }
