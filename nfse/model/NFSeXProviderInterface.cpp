#include "nfse/model/NFSeXProviderInterface.h"

namespace {

constexpr TCodigo<TnfseSimNao> CodigosSimNao[] = {{snSim, "1"}, {snNao, ""}, {snNao, "2"}}; // written as "2"

constexpr TCodigo<TnfseSimNaoOpc> CodigosSimNaoOpc[] = {{snoSim, "1"}, {snoNao, "0"}, {snoNenhum, ""}};

constexpr TCodigo<TStatusRPS> CodigosStatusRPS[] = {{srNormal, "1"}, {srCancelado, "2"}};

constexpr TCodigo<TTipoRPS> CodigosTipoRPS[] = {{trRPS, "1"}, {trNFConjugada, "2"}, {trCupom, "3"}, {trNone, "0"}};

constexpr TCodigo<TnfseSituacaoTributaria> CodigosSituacaoTributaria[] = {
    {stRetencao, "1"}, {stNormal, "2"}, {stSubstituicao, "3"}, {stNenhum, ""}};

constexpr TCodigo<TnfseExigibilidadeISS> CodigosExigibilidadeISS[] = {{exiExigivel, "1"},
                                                                      {exiNaoIncidencia, "2"},
                                                                      {exiIsencao, "3"},
                                                                      {exiExportacao, "4"},
                                                                      {exiImunidade, "5"},
                                                                      {exiSuspensaDecisaoJudicial, "6"},
                                                                      {exiSuspensaProcessoAdministrativo, "7"},
                                                                      {exiISSFixo, "8"}};

constexpr TCodigo<TnfseResponsavelRetencao> CodigosResponsavelRetencao[] = {
    {rtTomador, "1"}, {rtPrestador, ""}, {rtIntermediario, "2"}, {rtNenhum, ""}};

constexpr TCodigo<TnfseRegimeEspecialTributacao> CodigosRegimeEspecialTributacao[] = {
    {retNenhum, ""},
    {retMicroempresaMunicipal, "1"},
    {retEstimativa, "2"},
    {retSociedadeProfissionais, "3"},
    {retCooperativa, "4"},
    {retMicroempresarioIndividual, "5"},
    {retMicroempresarioEmpresaPP, "6"},
    {retLucroReal, "7"},
    {retLucroPresumido, "8"},
    {retSimplesNacional, "9"},
    {retImune, "10"},
    {retEmpresaIndividualRELI, "11"},
    {retEmpresaPP, "12"},
    {retMicroEmpresario, "13"},
    {retOutros, "14"}};

constexpr TCodigo<TnfseCondicaoPagamento> CodigosCondicaoPag[] = {
    {cpAVista, "1"},       {cpNaApresentacao, "4"}, {cpAPrazo, "2"}, {cpCartaoCredito, "6"},
    {cpCartaoDebito, "5"}, {cpDeposito, "3"},       {cpCheque, "7"}, {cpPIX, "8"}};

constexpr TCodigo<TTipoPessoa> CodigosTipoPessoa[] = {
    {tpPFNaoIdentificada, "1"}, {tpPF, "2"}, {tpPJdoMunicipio, "3"}, {tpPJforaMunicipio, "4"}, {tpPJforaPais, "5"}};

constexpr TCodigo<TSituacaoTrib> CodigosSituacaoTrib[] = {{tsTributadaNoPrestador, "tp"},
                                                          {tsTibutadaNoTomador, "tt"},
                                                          {tsIsenta, "is"},
                                                          {tsImune, "im"},
                                                          {tsNaoTributada, "nt"}};

constexpr TCodigo<TTributacao> CodigosTributacao[] = {
    {ttIsentaISS, "C"},         {ttNaoIncidencianoMunic, "E"}, {ttImune, "F"},
    {ttExigibilidadeSusp, "K"}, {ttNaoTributavel, "N"},        {ttTributavel, "T"},
    {ttTributavelFixo, "G"},    {ttTributavelSN, "H"},         {ttMEI, "M"}};

constexpr TCodigo<TTipoTributacaoRPS> CodigosTipoTributacaoRPS[] = {
    {ttTribnoMun, "T"},         {ttTribforaMun, "F"},         {ttTribnoMunIsento, "A"},
    {ttTribforaMunIsento, "B"}, {ttTribnoMunImune, "M"},      {ttTribforaMunImune, "N"},
    {ttTribnoMunSuspensa, "X"}, {ttTribforaMunSuspensa, "V"}, {ttExpServicos, "P"}};

constexpr TCodigo<TTipoDeducao> CodigosTipoDeducao[] = {
    {tdNenhum, "1"},     {tdMateriais, "2"},     {tdValor, "4"},        {tdVeiculacao, "6"},
    {tdPercentual, "3"}, {tdPercMateriais, "5"}, {tdIntermediacao, "7"}};

constexpr TCodigo<TDeducaoPor> CodigosDeducaoPor[] = {{dpNenhum, ""}, {dpPercentual, "Percentual"}, {dpValor, "Valor"}};

constexpr TCodigo<TtpDedRed> CodigosTpDedRed[] = {
    {drAlimentacao, "1"},          {drMateriais, "2"},         {drProducaoExt, "3"}, {drReembolso, "4"},
    {drRepasseConsorciado, "5"},   {drRepassePlanoSaude, "6"}, {drServicos, "7"},    {drSubEmpreitada, "8"},
    {drProfissionalParceiro, "9"}, {drOutrasDeducoes, "99"}};

constexpr TCodigo<TSituacaoLoteRps> CodigosSituacaoLoteRps[] = {
    {sLoteNaoRecibo, "1"}, {sLoteNaoProcessado, "2"}, {sLoteProcessadoErro, "3"}, {sLoteProcessadoSucesso, "4"}};

constexpr TCodigo<TnfseSimNao> DescricoesSimNao[] = {{snSim, "1 - Sim"}, {snNao, "2 - Não"}};

constexpr TCodigo<TnfseSituacaoTributaria> DescricoesSituacaoTributaria[] = {
    {stRetencao, "1 - Sim"}, {stNormal, "2 - Nao"}, {stSubstituicao, "3 - Substituicao"}};

constexpr TCodigo<TnfseResponsavelRetencao> DescricoesResponsavelRetencao[] = {
    {rtTomador, "1 - Tomador"}, {rtPrestador, "3 - Prestador"}, {rtIntermediario, "2 - Intermediário"}};

constexpr TCodigo<TnfseNaturezaOperacao> DescricoesNaturezaOperacao[] = {
    {no1, "1 - Tributação no município"},
    {no2, "2 - Tributação fora do município"},
    {no3, "3 - Isenção"},
    {no4, "4 - Imune"},
    {no5, "5 - Exigibilidade suspensa por decisão judicial"},
    {no6, "6 - Exigibilidade suspensa por procedimento administrativo"}};

constexpr TCodigo<TnfseRegimeEspecialTributacao> DescricoesRegimeEspecialTributacao[] = {
    {retMicroempresaMunicipal, "1 - Microempresa municipal"},
    {retEstimativa, "2 - Estimativa"},
    {retSociedadeProfissionais, "3 - Sociedade de profissionais"},
    {retCooperativa, "4 - Cooperativa"},
    {retMicroempresarioIndividual, "5 - Microempresário Individual (MEI)"},
    {retMicroempresarioEmpresaPP, "6 - Microempresário e Empresa de Pequeno Porte (ME EPP)"}};

constexpr TCodigo<TTributacao> DescricoesTributacao[] = {{ttIsentaISS, "C - Isenta de ISS"},
                                                         {ttNaoIncidencianoMunic, "E - Não Incidência no Município"},
                                                         {ttImune, "F - Imune"},
                                                         {ttExigibilidadeSusp, "K - Exigibilidade Susp.Dec.J/Proc.A"},
                                                         {ttNaoTributavel, "N - Não Tributável"},
                                                         {ttTributavel, "T - Tributável"},
                                                         {ttTributavelFixo, "G - Tributável Fixo"},
                                                         {ttTributavelSN, "H - Tributável S.N."},
                                                         {ttMEI, "M - Micro Empreendedor Individual(MEI)"}};

constexpr TCodigo<TSituacaoLoteRps> DescricoesSituacaoLoteRps[] = {
    {sLoteNaoRecibo, "Lote Não Recebido"},
    {sLoteNaoProcessado, "Lote Não Processado"},
    {sLoteProcessadoErro, "Lote Processado com Erro"},
    {sLoteProcessadoSucesso, "Lote Processado com Sucesso"},
    {sLoteProcessadoAviso, "Lote Processado com Aviso"},
    {sLoteEmProcessamento, "Lote em Processamento"},
    {sLoteValidado, "Lote Validado"},
    {sLoteImportado, "Lote Importado"}};

} // namespace

std::string INFSeXProvider::SimNaoToStr(TnfseSimNao valor) const
{
    return EnumeradoParaTexto(valor, Codigos.Ou(CodigosSimNao));
}
TnfseSimNao INFSeXProvider::StrToSimNao(bool &ok, std::string_view texto) const
{
    return TextoParaEnumerado(ok, texto, Codigos.Ou(CodigosSimNao));
}

std::string INFSeXProvider::SimNaoOpcToStr(TnfseSimNaoOpc valor) const
{
    return EnumeradoParaTexto(valor, Codigos.Ou(CodigosSimNaoOpc));
}
TnfseSimNaoOpc INFSeXProvider::StrToSimNaoOpc(bool &ok, std::string_view texto) const
{
    return TextoParaEnumerado(ok, texto, Codigos.Ou(CodigosSimNaoOpc));
}

std::string INFSeXProvider::StatusRPSToStr(TStatusRPS valor) const
{
    return EnumeradoParaTexto(valor, Codigos.Ou(CodigosStatusRPS));
}
TStatusRPS INFSeXProvider::StrToStatusRPS(bool &ok, std::string_view texto) const
{
    return TextoParaEnumerado(ok, texto, Codigos.Ou(CodigosStatusRPS));
}

std::string INFSeXProvider::TipoRPSToStr(TTipoRPS valor) const
{
    return EnumeradoParaTexto(valor, Codigos.Ou(CodigosTipoRPS));
}
TTipoRPS INFSeXProvider::StrToTipoRPS(bool &ok, std::string_view texto) const
{
    return TextoParaEnumerado(ok, texto, Codigos.Ou(CodigosTipoRPS));
}

std::string INFSeXProvider::SituacaoTributariaToStr(TnfseSituacaoTributaria valor) const
{
    return EnumeradoParaTexto(valor, Codigos.Ou(CodigosSituacaoTributaria));
}
TnfseSituacaoTributaria INFSeXProvider::StrToSituacaoTributaria(bool &ok, std::string_view texto) const
{
    return TextoParaEnumerado(ok, texto, Codigos.Ou(CodigosSituacaoTributaria));
}

std::string INFSeXProvider::ExigibilidadeISSToStr(TnfseExigibilidadeISS valor) const
{
    return EnumeradoParaTexto(valor, Codigos.Ou(CodigosExigibilidadeISS));
}
TnfseExigibilidadeISS INFSeXProvider::StrToExigibilidadeISS(bool &ok, std::string_view texto) const
{
    return TextoParaEnumerado(ok, texto, Codigos.Ou(CodigosExigibilidadeISS));
}

std::string INFSeXProvider::ResponsavelRetencaoToStr(TnfseResponsavelRetencao valor) const
{
    return EnumeradoParaTexto(valor, Codigos.Ou(CodigosResponsavelRetencao));
}
TnfseResponsavelRetencao INFSeXProvider::StrToResponsavelRetencao(bool &ok, std::string_view texto) const
{
    return TextoParaEnumerado(ok, texto, Codigos.Ou(CodigosResponsavelRetencao));
}

std::string INFSeXProvider::RegimeEspecialTributacaoToStr(TnfseRegimeEspecialTributacao valor) const
{
    return EnumeradoParaTexto(valor, Codigos.Ou(CodigosRegimeEspecialTributacao));
}
TnfseRegimeEspecialTributacao INFSeXProvider::StrToRegimeEspecialTributacao(bool &ok, std::string_view texto) const
{
    return TextoParaEnumerado(ok, texto, Codigos.Ou(CodigosRegimeEspecialTributacao));
}

std::string INFSeXProvider::CondicaoPagToStr(TnfseCondicaoPagamento valor) const
{
    return EnumeradoParaTexto(valor, Codigos.Ou(CodigosCondicaoPag));
}
TnfseCondicaoPagamento INFSeXProvider::StrToCondicaoPag(bool &ok, std::string_view texto) const
{
    return TextoParaEnumerado(ok, texto, Codigos.Ou(CodigosCondicaoPag));
}

std::string INFSeXProvider::TipoPessoaToStr(TTipoPessoa valor) const
{
    return EnumeradoParaTexto(valor, Codigos.Ou(CodigosTipoPessoa));
}
TTipoPessoa INFSeXProvider::StrToTipoPessoa(bool &ok, std::string_view texto) const
{
    return TextoParaEnumerado(ok, texto, Codigos.Ou(CodigosTipoPessoa));
}

std::string INFSeXProvider::SituacaoTribToStr(TSituacaoTrib valor) const
{
    return EnumeradoParaTexto(valor, Codigos.Ou(CodigosSituacaoTrib));
}
TSituacaoTrib INFSeXProvider::StrToSituacaoTrib(bool &ok, std::string_view texto) const
{
    return TextoParaEnumerado(ok, texto, Codigos.Ou(CodigosSituacaoTrib));
}

std::string INFSeXProvider::TributacaoToStr(TTributacao valor) const
{
    return EnumeradoParaTexto(valor, Codigos.Ou(CodigosTributacao));
}
TTributacao INFSeXProvider::StrToTributacao(bool &ok, std::string_view texto) const
{
    return TextoParaEnumerado(ok, texto, Codigos.Ou(CodigosTributacao));
}

std::string INFSeXProvider::TipoTributacaoRPSToStr(TTipoTributacaoRPS valor) const
{
    return EnumeradoParaTexto(valor, Codigos.Ou(CodigosTipoTributacaoRPS));
}
TTipoTributacaoRPS INFSeXProvider::StrToTipoTributacaoRPS(bool &ok, std::string_view texto) const
{
    return TextoParaEnumerado(ok, texto, Codigos.Ou(CodigosTipoTributacaoRPS));
}

std::string INFSeXProvider::TipoDeducaoToStr(TTipoDeducao valor) const
{
    return EnumeradoParaTexto(valor, Codigos.Ou(CodigosTipoDeducao));
}
TTipoDeducao INFSeXProvider::StrToTipoDeducao(bool &ok, std::string_view texto) const
{
    return TextoParaEnumerado(ok, texto, Codigos.Ou(CodigosTipoDeducao));
}

std::string INFSeXProvider::DeducaoPorToStr(TDeducaoPor valor) const
{
    return EnumeradoParaTexto(valor, Codigos.Ou(CodigosDeducaoPor));
}
TDeducaoPor INFSeXProvider::StrToDeducaoPor(bool &ok, std::string_view texto) const
{
    return TextoParaEnumerado(ok, texto, Codigos.Ou(CodigosDeducaoPor));
}

std::string INFSeXProvider::tpDedRedToStr(TtpDedRed valor) const
{
    return EnumeradoParaTexto(valor, Codigos.Ou(CodigosTpDedRed));
}
TtpDedRed INFSeXProvider::StrTotpDedRed(bool &ok, std::string_view texto) const
{
    return TextoParaEnumerado(ok, texto, Codigos.Ou(CodigosTpDedRed));
}

std::string INFSeXProvider::SituacaoLoteRpsToStr(TSituacaoLoteRps valor) const
{
    return EnumeradoParaTexto(valor, Codigos.Ou(CodigosSituacaoLoteRps));
}
TSituacaoLoteRps INFSeXProvider::StrToSituacaoLoteRps(bool &ok, std::string_view texto) const
{
    return TextoParaEnumerado(ok, texto, Codigos.Ou(CodigosSituacaoLoteRps));
}

std::string INFSeXProvider::SimNaoDescricao(TnfseSimNao valor) const
{
    return Codigos.Descricao(valor).value_or(EnumeradoParaTexto(valor, DescricoesSimNao));
}

std::string INFSeXProvider::SituacaoTributariaDescricao(TnfseSituacaoTributaria valor) const
{
    return Codigos.Descricao(valor).value_or(EnumeradoParaTexto(valor, DescricoesSituacaoTributaria));
}

std::string INFSeXProvider::ResponsavelRetencaoDescricao(TnfseResponsavelRetencao valor) const
{
    return Codigos.Descricao(valor).value_or(EnumeradoParaTexto(valor, DescricoesResponsavelRetencao));
}

std::string INFSeXProvider::NaturezaOperacaoDescricao(TnfseNaturezaOperacao valor) const
{
    std::string descricao = EnumeradoParaTexto(valor, Codigos.DescricoesDaNatureza);
    if (descricao.empty())
        descricao = EnumeradoParaTexto(valor, DescricoesNaturezaOperacao);
    return descricao.empty() ? ::NaturezaOperacaoToStr(valor) : descricao;
}

std::string INFSeXProvider::RegimeEspecialTributacaoDescricao(TnfseRegimeEspecialTributacao valor) const
{
    const std::string descricao = EnumeradoParaTexto(valor, DescricoesRegimeEspecialTributacao);
    return Codigos.Descricao(valor).value_or(descricao.empty() ? RegimeEspecialTributacaoToStr(valor) : descricao);
}

std::string INFSeXProvider::TributacaoDescricao(TTributacao valor) const
{
    return Codigos.Descricao(valor).value_or(EnumeradoParaTexto(valor, DescricoesTributacao));
}

std::string INFSeXProvider::SituacaoLoteRpsToDescr(TSituacaoLoteRps valor) const
{
    return Codigos.Descricao(valor).value_or(EnumeradoParaTexto(valor, DescricoesSituacaoLoteRps));
}
