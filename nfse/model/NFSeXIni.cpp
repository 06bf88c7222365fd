// The INI form of an invoice. Each section's keys are listed once and serve the writer and the reader.

#include "dfe/DFeTexto.h"
#include "nfse/model/NFSeXGravarXml.h"
#include "nfse/model/NFSeXLerXml.h"
#include "nfse/model/SecaoIni.h"

using P = INFSeXProvider;

void TSecaoIni::Texto(std::initializer_list<std::string_view> chaves, std::string &campo)
{
    if (!Lendo()) {
        for (const std::string_view chave : chaves)
            Gravar(chave, campo);
        return;
    }
    std::string lido;
    for (const std::string_view chave : chaves)
        if (lido.empty())
            lido = FLer.LerTexto(FNome, chave);
    if (!lido.empty() || !FManter)
        campo = std::move(lido);
}

void TSecaoIni::Inteiro(std::string_view chave, int &campo)
{
    if (!Lendo())
        FGravar->GravarInteiro(FNome, chave, campo);
    else if (!Manter(chave))
        campo = static_cast<int>(FLer.LerInteiro(FNome, chave));
}

void TSecaoIni::Decimal(std::string_view chave, double &campo)
{
    if (!Lendo())
        Gravar(chave, NumeroParaTexto(campo, ",")); // rates have more than two decimals
    else if (!Manter(chave))
        campo = FLer.LerDecimal(FNome, chave);
}

void TSecaoIni::Data(std::string_view chave, TDataHora &campo)
{
    if (!Lendo())
        FGravar->GravarDataHora(FNome, chave, campo);
    else if (!Manter(chave))
        campo = FLer.LerDataHora(FNome, chave);
}

bool TSecaoIni::Ler(std::string_view chave, const char *padrao, std::string &texto) const
{
    if (Manter(chave))
        return false;
    const bool existe = FLer.ChaveExiste(FNome, chave);
    if (existe)
        texto = FLer.LerTexto(FNome, chave);
    else if (padrao)
        texto = padrao;
    return existe || padrao;
}

std::string SecaoNumerada(std::string_view nome, std::size_t indice, std::size_t casas)
{
    return std::string(nome) + ZerosAEsquerda(static_cast<std::int64_t>(indice) + 1, casas);
}

bool TemItemIni(const TIni &ini, const std::string &secao)
{
    if (!ini.SecaoExiste(secao))
        return false;
    const auto &chaves = ini.Chaves(secao);
    return chaves.empty() || !IgualSemCaixa(chaves.front().second, "FIM");
}

namespace {

void Endereco(TSecaoIni &s, TEndereco &e)
{
    s.Texto("TipoLogradouro", e.TipoLogradouro);
    s.Texto("Logradouro", e.Endereco);
    s.Texto("Numero", e.Numero);
    s.Texto("Complemento", e.Complemento);
    s.Texto("PontoReferencia", e.PontoReferencia);
    s.Texto("TipoBairro", e.TipoBairro);
    s.Texto("Bairro", e.Bairro);
    s.Texto("CodigoMunicipio", e.CodigoMunicipio);
    s.Texto("xMunicipio", e.xMunicipio);
    s.Texto("UF", e.UF);
    s.Texto("CEP", e.CEP);
    s.Inteiro("CodigoPais", e.CodigoPais);
    s.Texto("xPais", e.xPais);
    s.Codigo("EnderecoInformado", e.EnderecoInformado, &P::SimNaoOpcToStr, &P::StrToSimNaoOpc);
}

void Contato(TSecaoIni &s, TContato &c)
{
    s.Texto("DDD", c.DDD);
    s.Texto("TipoTelefone", c.TipoTelefone);
    s.Texto("Telefone", c.Telefone);
    s.Texto("Email", c.Email);
    s.Texto("xSite", c.xSite);
}

void Identificacao(TSecaoIni &s, TIdentificacao &i)
{
    s.Texto("InscricaoMunicipal", i.InscricaoMunicipal);
    s.Texto("InscricaoEstadual", i.InscricaoEstadual);
    s.Texto("CAEPF", i.CAEPF);
    s.Texto("NIF", i.Nif);
    s.Texto("DocEstrangeiro", i.DocEstrangeiro);
    s.Codigo("cNaoNIF", i.cNaoNIF, NaoNIFToStr, StrToNaoNIF);
    s.Codigo("Tipo", i.Tipo, &P::TipoPessoaToStr, &P::StrToTipoPessoa);
}

void SecaoIdentificacaoNFSe(TSecaoIni &s, TNFSe &n)
{
    // Some cities want these before the invoice is issued.
    s.Texto("Numero", n.Numero);
    s.Texto("NumeroLote", n.NumeroLote);
    s.Texto("CodigoVerificacao", n.CodigoVerificacao);
    s.Texto("ChaveAcesso", n.ChaveAcesso);
    s.Texto("NfseSubstituida", n.NfseSubstituida);
    s.Decimal("ValorCredito", n.ValorCredito);
    s.Texto("Link", n.Link);
    if (n.tpXML != txmlRPS) {
        s.Texto("SeriePrestacao", n.SeriePrestacao);
        s.Codigo("StatusNFSe", n.SituacaoNfse, StatusNFSeToStr, StrToStatusNFSe);
        s.Texto("ID", n.infNFSe.ID);
        s.Texto("NfseSubstituidora", n.NfseSubstituidora);
        s.Texto("MotivoCancelamento", n.MotivoCancelamento);
        s.Data("DataEmissao", n.DataEmissao);
        s.Data("Competencia", n.Competencia);
        s.Data("dhRecebimento", n.dhRecebimento);
    }
    s.CodigoEstrito("LogradouLocalPrestacaoServico", n.LogradouroLocalPrestacaoServico,
                    LogradouroLocalPrestacaoServicoToStr, StrToLogradouroLocalPrestacaoServico);
    s.Texto("cLocEmi", n.cLocEmi);
    s.Texto("verAplic", n.verAplic);
}

void SecaoIdentificacaoRps(TSecaoIni &s, TNFSe &n)
{
    if (n.tpXML != txmlRPS) // "IdentificacaoNFSe" told dates and series too
        s.ManterAusentes();
    s.Texto("Numero", n.IdentificacaoRps.Numero);
    s.Texto("Serie", n.IdentificacaoRps.Serie);
    s.Codigo("Tipo", n.IdentificacaoRps.Tipo, &P::TipoRPSToStr, &P::StrToTipoRPS);
    s.Data("DataEmissao", n.DataEmissao);
    s.Data("DataEmissaoRps", n.DataEmissaoRps);
    s.Data("Competencia", n.Competencia);
    s.Data("DataPagamento", n.DataPagamento);
    s.Data("Vencimento", n.Vencimento);
    s.Codigo("Status", n.StatusRps, &P::StatusRPSToStr, &P::StrToStatusRPS);
    s.CodigoEstrito("NaturezaOperacao", n.NaturezaOperacao, NaturezaOperacaoToStr, StrToNaturezaOperacao);
    s.Texto("SeriePrestacao", n.SeriePrestacao);
    s.Inteiro("Situacao", n.Situacao);
    s.Decimal("PercentualCargaTributaria", n.PercentualCargaTributaria);
    s.Decimal("ValorCargaTributaria", n.ValorCargaTributaria);
    s.Decimal("PercentualCargaTributariaMunicipal", n.PercentualCargaTributariaMunicipal);
    s.Decimal("ValorCargaTributariaMunicipal", n.ValorCargaTributariaMunicipal);
    s.Decimal("PercentualCargaTributariaEstadual", n.PercentualCargaTributariaEstadual);
    s.Decimal("ValorCargaTributariaEstadual", n.ValorCargaTributariaEstadual);
    s.Texto("OutrasInformacoes", n.OutrasInformacoes);
    s.Texto("InformacoesComplementares", n.InformacoesComplementares);
    s.Texto("TipoRecolhimento", n.TipoRecolhimento);
    s.Inteiro("TipoNota", n.TipoNota);
    s.Texto("SiglaUF", n.SiglaUF);
    s.Inteiro("EspecieDocumento", n.EspecieDocumento);
    s.Inteiro("SerieTalonario", n.SerieTalonario);
    s.Inteiro("FormaPagamento", n.FormaPagamento);
    s.Inteiro("NumeroParcelas", n.NumeroParcelas);
    s.Texto("ModeloNFSe", n.ModeloNFSe);
    s.Texto("refNF", n.refNF);
    s.Inteiro("cNFSe", n.cNFSe);
    s.Inteiro("id_sis_legado", n.id_sis_legado);
    s.Texto("EqptoRecibo", n.EqptoRecibo);
    s.Data("DataFatoGerador", n.DataFatoGerador);
    s.Codigo("Producao", n.Producao, &P::SimNaoToStr, &P::StrToSimNao);
    s.Codigo("DeducaoMateriais", n.DeducaoMateriais, &P::SimNaoToStr, &P::StrToSimNao);
    s.Codigo("infAdicAT", n.infAdicAT, &P::SimNaoToStr, &P::StrToSimNao);
    s.Codigo("TipoTributacaoRPS", n.TipoTributacaoRPS, &P::TipoTributacaoRPSToStr, &P::StrToTipoTributacaoRPS);
    s.Codigo("SituacaoTrib", n.SituacaoTrib, &P::SituacaoTribToStr, &P::StrToSituacaoTrib);
    s.Codigo("RegRec", n.RegRec, RegRecToStr, StrToRegRec);
    s.Codigo("FrmRec", n.FrmRec, FrmRecToStr, StrToFrmRec);
    s.Codigo("TipoEmissao", n.TipoEmissao, TipoEmissaoToStr, StrToTipoEmissao);
    s.Codigo("EmpreitadaGlobal", n.EmpreitadaGlobal, EmpreitadaGlobalToStr, StrToEmpreitadaGlobal);
    s.Codigo("Canhoto", n.Canhoto, CanhotoToStr, StrToCanhoto);
    s.Codigo("DetalharServico", n.DetalharServico, &P::SimNaoOpcToStr, &P::StrToSimNaoOpc);
}

void SecaoRpsSubstituido(TSecaoIni &s, TNFSe &n)
{
    s.Texto("Numero", n.RpsSubstituido.Numero);
    s.Texto("Serie", n.RpsSubstituido.Serie);
    s.Codigo("Tipo", n.RpsSubstituido.Tipo, &P::TipoRPSToStr, &P::StrToTipoRPS);
}

void SecaoNFSeCancelamento(TSecaoIni &s, TNFSe &n)
{
    TPedidoCancelamento &pedido = n.NfseCancelamento.Pedido;
    s.Texto("NumeroNFSe", pedido.IdentificacaoNfse.Numero);
    s.Texto("CNPJ", pedido.IdentificacaoNfse.Cnpj);
    s.Texto("InscricaoMunicipal", pedido.IdentificacaoNfse.InscricaoMunicipal);
    s.Texto("CodigoMunicipio", pedido.IdentificacaoNfse.CodigoMunicipio);
    s.Texto("CodCancel", pedido.CodigoCancelamento);
    s.Data("DataHora", n.NfseCancelamento.DataHora);
    s.ManterAusentes(); // "IdentificacaoNFSe" may have told the reason
    s.Texto("MotivoCancelamento", n.MotivoCancelamento);
    s.Texto("JustificativaCancelamento", n.JustificativaCancelamento);
}

void SecaoPrestador(TSecaoIni &s, TNFSe &n)
{
    TDadosPrestador &p = n.Prestador;
    s.Texto("CNPJ", p.IdentificacaoPrestador.CpfCnpj);
    Identificacao(s, p.IdentificacaoPrestador);
    s.Texto("RazaoSocial", p.RazaoSocial);
    s.Texto("NomeFantasia", p.NomeFantasia);
    s.Texto("Anexo", p.Anexo);
    s.Texto("crc", p.crc);
    s.Texto("crc_estado", p.crc_estado);
    s.Data("DataInicioAtividade", p.DataInicioAtividade);
    s.Decimal("ValorReceitaBruta", p.ValorReceitaBruta);
    s.Codigo("Regime", n.RegimeEspecialTributacao, &P::RegimeEspecialTributacaoToStr,
             &P::StrToRegimeEspecialTributacao);
    s.Codigo("OptanteSN", n.OptanteSimplesNacional, &P::SimNaoToStr, &P::StrToSimNao);
    s.Codigo("OptanteMEISimei", n.OptanteMEISimei, &P::SimNaoToStr, &P::StrToSimNao);
    s.Data("DataOptanteSimplesNacional", n.DataOptanteSimplesNacional);
    s.Codigo("IncentivadorCultural", n.IncentivadorCultural, &P::SimNaoToStr, &P::StrToSimNao);
    s.Codigo("RegimeApuracaoSN", n.RegimeApuracaoSN, RegimeApuracaoSNToStr, StrToRegimeApuracaoSN);
    s.Codigo("opSimpNac", n.OptanteSN, OptanteSNToStr, StrToOptanteSN);
    Endereco(s, p.Endereco);
    Contato(s, p.Contato);
}

// Some readers take the provider from here, others from "Prestador".
void SecaoDadosPrestador(TSecaoIni &s, TNFSe &n)
{
    s.ManterAusentes();
    s.Codigo("OptanteSN", n.OptanteSimplesNacional, &P::SimNaoToStr, &P::StrToSimNao);
    s.Texto("RazaoSocial", n.Prestador.RazaoSocial);
    s.Texto("NomeFantasia", n.Prestador.NomeFantasia);
    s.Texto("CNPJ", n.Prestador.IdentificacaoPrestador.CpfCnpj);
    s.Texto("InscricaoMunicipal", n.Prestador.IdentificacaoPrestador.InscricaoMunicipal);
    Endereco(s, n.Prestador.Endereco);
    Contato(s, n.Prestador.Contato);
}

void SecaoTomador(TSecaoIni &s, TNFSe &n)
{
    TDadosTomador &t = n.Tomador;
    s.Texto("CNPJCPF", t.IdentificacaoTomador.CpfCnpj);
    Identificacao(s, t.IdentificacaoTomador);
    s.Texto("RazaoSocial", t.RazaoSocial);
    s.Texto("NomeFantasia", t.NomeFantasia);
    Endereco(s, t.Endereco);
    Contato(s, t.Contato);
    s.Codigo("AtualizaTomador", t.AtualizaTomador, &P::SimNaoToStr, &P::StrToSimNao);
    s.Codigo("TomadorExterior", t.TomadorExterior, &P::SimNaoToStr, &P::StrToSimNao);
    s.Codigo("TomadorSubstitutoTributario", t.TomadorSubstitutoTributario, &P::SimNaoToStr, &P::StrToSimNao);
}

void SecaoIntermediario(TSecaoIni &s, TNFSe &n)
{
    TDadosIntermediario &i = n.Intermediario;
    s.Texto("CNPJCPF", i.Identificacao.CpfCnpj);
    Identificacao(s, i.Identificacao);
    s.Texto("RazaoSocial", i.RazaoSocial);
    s.Texto("NomeFantasia", i.NomeFantasia);
    s.Codigo("ISSRetido", i.IssRetido, &P::SituacaoTributariaToStr, &P::StrToSituacaoTributaria);
    Endereco(s, i.Endereco);
    if (s.Lendo() || !i.CodigoMunicipio.empty()) // one key for both
        s.Texto("CodigoMunicipio", i.CodigoMunicipio);
    Contato(s, i.Contato);
}

void SecaoTransportadora(TSecaoIni &s, TDadosTransportadora &t)
{
    s.Texto("xNomeTrans", t.xNomeTrans);
    s.Texto("xCpfCnpjTrans", t.xCpfCnpjTrans);
    s.Texto("xInscEstTrans", t.xInscEstTrans);
    s.Texto("xPlacaTrans", t.xPlacaTrans);
    s.Texto("xEndTrans", t.xEndTrans);
    s.Texto("xMunTrans", t.xMunTrans);
    s.Texto("xUFTrans", t.xUFTrans);
    s.Texto("xPaisTrans", t.xPaisTrans);
    s.Inteiro("cMunTrans", t.cMunTrans);
    s.Inteiro("cPaisTrans", t.cPaisTrans);
    s.Codigo("vTipoFreteTrans", t.vTipoFreteTrans, FreteToStr, StrToFrete);
}

void SecaoConstrucaoCivil(TSecaoIni &s, TNFSe &n)
{
    s.Texto("CodigoObra", n.ConstrucaoCivil.CodigoObra);
    s.Texto("Art", n.ConstrucaoCivil.Art);
    s.Texto("inscImobFisc", n.ConstrucaoCivil.inscImobFisc);
    s.Texto("nCei", n.ConstrucaoCivil.nCei);
    s.Texto("nMatri", n.ConstrucaoCivil.nMatri);
    s.Texto("nProj", n.ConstrucaoCivil.nProj);
    s.Texto("nNumeroEncapsulamento", n.ConstrucaoCivil.nNumeroEncapsulamento);
    s.Inteiro("Tipo", n.ConstrucaoCivil.Tipo);
    s.Inteiro("infobrasopcao", n.ConstrucaoCivil.infobrasopcao);
    s.Data("DataInicio", n.ConstrucaoCivil.DataInicio);
    s.Texto("LocalConstrucao", n.ConstrucaoCivil.LocalConstrucao);
    s.Codigo("ReformaCivil", n.ConstrucaoCivil.ReformaCivil, &P::SimNaoToStr, &P::StrToSimNao);
    s.Inteiro("Cib", n.ConstrucaoCivil.Cib);
    Endereco(s, n.ConstrucaoCivil.Endereco);
}

void SecaoServico(TSecaoIni &s, TNFSe &n)
{
    TDadosServico &v = n.Servico;
    // Municipality and country stand once for the service and its address.
    TEndereco endereco = v.Endereco;
    if (!v.CodigoMunicipio.empty())
        endereco.CodigoMunicipio = v.CodigoMunicipio;
    if (v.CodigoPais != 0)
        endereco.CodigoPais = v.CodigoPais;
    if (!v.xPais.empty())
        endereco.xPais = v.xPais;
    Endereco(s, endereco);
    if (s.Lendo()) {
        v.CodigoMunicipio = endereco.CodigoMunicipio;
        v.CodigoPais = endereco.CodigoPais;
        v.xPais = endereco.xPais;
        v.Endereco = endereco;
    }

    s.Texto("ItemListaServico", v.ItemListaServico);
    s.Texto("xItemListaServico", v.xItemListaServico);
    s.Texto("CodigoCnae", v.CodigoCnae);
    s.Texto("CodigoAnexoSN", v.CodigoAnexoCnae);
    s.Texto("CodigoTributacaoMunicipio", v.CodigoTributacaoMunicipio);
    s.Texto("xCodigoTributacaoMunicipio", v.xCodigoTributacaoMunicipio);
    s.Texto("CodigoTributacaoNacional", v.CodigoTributacaoNacional);
    s.Texto({"CodigoServicoNacional", "cTribNac", "CodigoCTN"}, v.CodigoServicoNacional);
    s.Texto("CodigoNBS", v.CodigoNBS);
    s.Texto("cClassTrib", v.cClassTrib);
    s.Texto({"INDOP", "CIndOp"}, v.INDOP);
    s.Texto("xNBS", n.infNFSe.xNBS);
    s.Texto("CodigoNCM", v.CodigoNCM);
    s.Texto("CodigoInterContr", v.CodigoInterContr);
    s.Texto("CFPS", v.CFPS);
    s.Texto("Discriminacao", v.Discriminacao);
    s.Texto("Descricao", v.Descricao);
    s.Texto("InfAdicional", v.InfAdicional);
    s.Texto("NumeroProcesso", v.NumeroProcesso);
    s.Codigo("ResponsavelRetencao", v.ResponsavelRetencao, &P::ResponsavelRetencaoToStr, &P::StrToResponsavelRetencao);
    s.Codigo("ExigibilidadeISS", v.ExigibilidadeISS, &P::ExigibilidadeISSToStr, &P::StrToExigibilidadeISS);
    s.Texto("IdentifNaoExigibilidade", v.IdentifNaoExigibilidade);
    s.Codigo("Operacao", v.Operacao, OperacaoToStr, StrToOperacao);
    s.Codigo("Tributacao", v.Tributacao, &P::TributacaoToStr, &P::StrToTributacao);
    s.Codigo("TipoLancamento", v.TipoLancamento, TipoLancamentoToStr, StrToTipoLancamento);
    s.Inteiro("CodigoMunicipioLocalPrestacao", v.CodigoMunicipioLocalPrestacao);
    s.Texto("MunicipioPrestacaoServico", v.MunicipioPrestacaoServico);
    s.Inteiro("MunicipioIncidencia", v.MunicipioIncidencia);
    s.Texto("xMunicipioIncidencia", v.xMunicipioIncidencia);
    s.Texto("UFPrestacao", v.UFPrestacao);
    s.Codigo("LocalPrestacao", v.LocalPrestacao, LocalPrestacaoToStr, StrToLocalPrestacao);
    s.Decimal("ValorTotalRecebido", v.ValorTotalRecebido);
    s.Texto("xPed", v.xPed);
    s.Texto("nItemPed", v.nItemPed);
    s.Texto("xFormaPagamento", v.xFormaPagamento);
    s.Texto("FonteCargaTributaria", v.FonteCargaTributaria);
    s.Decimal("PercentualCargaTributaria", v.PercentualCargaTributaria);
    s.Decimal("ValorCargaTributaria", v.ValorCargaTributaria);
    int vias = v.PrestadoEmViasPublicas;
    s.Inteiro("PrestadoEmViasPublicas", vias);
    v.PrestadoEmViasPublicas = vias != 0;
}

void SecaoItem(TSecaoIni &s, TItemServicoCollectionItem &i)
{
    s.Texto("Descricao", i.Descricao);
    s.Texto("ItemListaServico", i.ItemListaServico);
    s.Texto("xItemListaServico", i.xItemListaServico);
    s.Texto("CodServico", i.CodServ);
    s.Texto("CodigoCnae", i.CodigoCnae);
    s.Texto("Unidade", i.Unidade);
    s.Decimal("Quantidade", i.Quantidade);
    s.Decimal("ValorUnitario", i.ValorUnitario);
    s.Decimal("ValorDeducoes", i.ValorDeducoes);
    s.Decimal("DescontoIncondicionado", i.DescontoIncondicionado);
    s.Decimal("BaseCalculo", i.BaseCalculo);
    s.Decimal("Aliquota", i.Aliquota);
    s.Decimal("ValorIss", i.ValorISS);
    s.Decimal("ValorTotal", i.ValorTotal);
    s.Codigo("Tributavel", i.Tributavel, &P::SimNaoToStr, &P::StrToSimNao);
    s.Decimal("AliqIBS", i.AliqIBS);
    s.Decimal("AliqCBS", i.AliqCBS);
    s.Texto("CodLCServ", i.CodLCServ);
    s.Texto("idCnae", i.idCnae);
    s.Texto("CodMunPrestacao", i.CodMunPrestacao);
    s.Texto("CodCNO", i.CodCNO);
    s.Texto("CodigoTributacaoMunicipio", i.CodigoTributacaoMunicipio);
    s.Texto("CodigoTributacaoNacional", i.CodigoTributacaoNacional);
    s.Texto("CodigoServicoNacional", i.CodigoServicoNacional);
    s.Texto("CodigoNBS", i.CodigoNBS);
    s.Texto("cClassTrib", i.cClassTrib);
    s.Texto("CFPS", i.CFPS);
    s.Texto("InfAdicional", i.InfAdicional);
    s.Texto("NumeroProcesso", i.NumeroProcesso);
    s.Texto("xFormaPagamento", i.xFormaPagamento);
    s.Inteiro("CodigoMunicipio", i.CodigoMunicipio);
    s.Inteiro("CodigoPais", i.CodigoPais);
    s.Inteiro("MunicipioIncidencia", i.MunicipioIncidencia);
    s.Texto("xMunicipioIncidencia", i.xMunicipioIncidencia);
    s.Inteiro("SituacaoTributaria", i.SituacaoTributaria);
    s.Decimal("ValorTributavel", i.ValorTributavel);
    s.Decimal("DescontoCondicionado", i.DescontoCondicionado);
    s.Decimal("OutrosDescontos", i.OutrosDescontos);
    s.Decimal("ValorISSRetido", i.ValorISSRetido);
    s.Decimal("ValorPIS", i.ValorPIS);
    s.Decimal("ValorBCPIS", i.ValorBCPIS);
    s.Decimal("AliqRetPIS", i.AliqRetPIS);
    s.Decimal("ValorCOFINS", i.ValorCOFINS);
    s.Decimal("ValorBCCOFINS", i.ValorBCCOFINS);
    s.Decimal("AliqRetCOFINS", i.AliqRetCOFINS);
    s.Decimal("ValorCSLL", i.ValorCSLL);
    s.Decimal("ValorBCCSLL", i.ValorBCCSLL);
    s.Decimal("AliqRetCSLL", i.AliqRetCSLL);
    s.Decimal("ValorINSS", i.ValorINSS);
    s.Decimal("ValorBCINSS", i.ValorBCINSS);
    s.Decimal("AliqRetINSS", i.AliqRetINSS);
    s.Decimal("ValorIRRF", i.ValorIRRF);
    s.Decimal("ValorBCRetIRRF", i.ValorBCRetIRRF);
    s.Decimal("AliqRetIRRF", i.AliqRetIRRF);
    s.Decimal("AliqReducao", i.AliqReducao);
    s.Decimal("ValorReducao", i.ValorReducao);
    s.Decimal("AliqISSST", i.AliqISSST);
    s.Decimal("ValorISSST", i.ValorISSST);
    s.Decimal("totalAproxTribServ", i.totalAproxTribServ);
    s.Decimal("OutrasRetencoes", i.OutrasRetencoes);
    s.Decimal("ValorRepasse", i.ValorRepasse);
    s.Decimal("ValorLiquidoNfse", i.ValorLiquidoNfse);
    s.Decimal("ValorTotalNotaFiscal", i.ValorTotalNotaFiscal);
    s.Codigo("TribMunPrestador", i.TribMunPrestador, &P::SimNaoToStr, &P::StrToSimNao);
    s.Codigo("TipoUnidade", i.TipoUnidade, UnidadeToStr, StrToUnidade);
    s.Codigo("ExigibilidadeISS", i.ExigibilidadeISS, &P::ExigibilidadeISSToStr, &P::StrToExigibilidadeISS);
    s.Codigo("ResponsavelRetencao", i.ResponsavelRetencao, &P::ResponsavelRetencaoToStr, &P::StrToResponsavelRetencao);
    s.Codigo("ISSRetido", i.IssRetido, &P::SituacaoTributariaToStr, &P::StrToSituacaoTributaria);
    s.Codigo("Operacao", i.Operacao, OperacaoToStr, StrToOperacao);
    s.Codigo("Tributacao", i.Tributacao, &P::TributacaoToStr, &P::StrToTributacao);
    s.Codigo("LocalPrestacao", i.LocalPrestacao, LocalPrestacaoToStr, StrToLocalPrestacao);
}

void SecaoDeducao(TSecaoIni &s, TDeducaoCollectionItem &d)
{
    s.Codigo("DeducaoPor", d.DeducaoPor, &P::DeducaoPorToStr, &P::StrToDeducaoPor);
    s.Codigo("TipoDeducao", d.TipoDeducao, &P::TipoDeducaoToStr, &P::StrToTipoDeducao);
    s.Texto("CpfCnpjReferencia", d.CpfCnpjReferencia);
    s.Texto("NumeroNFReferencia", d.NumeroNFReferencia);
    s.Decimal("ValorTotalReferencia", d.ValorTotalReferencia);
    s.Decimal("PercentualDeduzir", d.PercentualDeduzir);
    s.Decimal("ValorDeduzir", d.ValorDeduzir);
}

void SecaoImposto(TSecaoIni &s, TImpostoCollectionItem &i)
{
    s.Inteiro("Codigo", i.Codigo);
    s.Texto("Descricao", i.Descricao);
    s.Decimal("Aliquota", i.Aliquota);
    s.Decimal("Valor", i.Valor);
}

void SecaoDespesa(TSecaoIni &s, TDespesaCollectionItem &d)
{
    s.Texto("nItemDesp", d.nItemDesp);
    s.Texto("xDesp", d.xDesp);
    s.Data("dDesp", d.dDesp);
    s.Decimal("vDesp", d.vDesp);
}

void SecaoDadosDeducao(TSecaoIni &s, TDadosDeducao &d)
{
    s.Codigo("TipoDeducao", d.TipoDeducao, &P::TipoDeducaoToStr, &P::StrToTipoDeducao);
    s.Texto("CpfCnpj", d.CpfCnpj);
    s.Texto("NumeroNotaFiscalReferencia", d.NumeroNotaFiscalReferencia);
    s.Decimal("ValorTotalNotaFiscal", d.ValorTotalNotaFiscal);
    s.Decimal("PercentualADeduzir", d.PercentualADeduzir);
    s.Decimal("ValorADeduzir", d.ValorADeduzir);
}

void SecaoProfissionalParceiro(TSecaoIni &s, TDadosProfissionalParceiro &p)
{
    s.Texto("CpfCnpj", p.IdentificacaoParceiro.CpfCnpj);
    s.Texto("InscricaoMunicipal", p.IdentificacaoParceiro.InscricaoMunicipal);
    s.Texto("RazaoSocial", p.RazaoSocial);
    s.Decimal("PercentualProfissionalParceiro", p.PercentualProfissionalParceiro);
}

void SecaoValores(TSecaoIni &s, TNFSe &n)
{
    TValores &v = n.Servico.Valores;
    s.Decimal("ValorServicos", v.ValorServicos);
    s.Decimal("ValorDeducoes", v.ValorDeducoes);
    s.Texto("JustificativaDeducao", v.JustificativaDeducao);
    s.Decimal("ValorTotalRecebido", v.ValorTotalRecebido);
    s.Decimal("BaseCalculo", v.BaseCalculo);
    s.Decimal("BaseCalculoPisCofins", v.BaseCalculoPisCofins);
    s.Decimal("Aliquota", v.Aliquota);
    s.Codigo("ISSRetido", v.IssRetido, &P::SituacaoTributariaToStr, &P::StrToSituacaoTributaria);
    s.Decimal("ValorIss", v.ValorIss);
    s.Decimal("ValorIssRetido", v.ValorIssRetido);
    const struct {
        std::string_view Nome;
        double TValores::*Aliquota;
        TnfseSimNao TValores::*Retido;
        double TValores::*Valor;
    } tributos[] = {
        {"Pis", &TValores::AliquotaPis, &TValores::RetidoPis, &TValores::ValorPis},
        {"Cofins", &TValores::AliquotaCofins, &TValores::RetidoCofins, &TValores::ValorCofins},
        {"Inss", &TValores::AliquotaInss, &TValores::RetidoInss, &TValores::ValorInss},
        {"Ir", &TValores::AliquotaIr, &TValores::RetidoIr, &TValores::ValorIr},
        {"Csll", &TValores::AliquotaCsll, &TValores::RetidoCsll, &TValores::ValorCsll},
        {"Cpp", &TValores::AliquotaCpp, &TValores::RetidoCpp, &TValores::ValorCpp},
    };
    for (const auto &tributo : tributos) {
        const std::string nome(tributo.Nome);
        s.Decimal("Aliquota" + nome, v.*tributo.Aliquota);
        s.Codigo("Retido" + nome, v.*tributo.Retido, &P::SimNaoToStr, &P::StrToSimNao);
        s.Decimal("Valor" + nome, v.*tributo.Valor);
    }
    s.Decimal("RetencoesFederais", v.RetencoesFederais);
    s.Decimal("OutrasRetencoes", v.OutrasRetencoes);
    s.Decimal("valorOutrasRetencoes", v.valorOutrasRetencoes);
    s.Decimal("DescontoIncondicionado", v.DescontoIncondicionado);
    s.Decimal("DescontoCondicionado", v.DescontoCondicionado);
    s.Decimal("ValorLiquidoNfse", v.ValorLiquidoNfse);
    s.Decimal("ValorTotalTributos", v.ValorTotalTributos);
    s.Decimal("ValorTaxaTurismo", v.ValorTaxaTurismo);
    s.Decimal("QtdeDiaria", v.QtdeDiaria);
    s.Decimal("IrrfIndenizacao", v.IrrfIndenizacao);
    s.Codigo("CSTPis", v.CSTPis, CSTPisToStr, StrToCSTPis);
    s.Codigo("tpRetPisCofins", v.tpRetPisCofins, tpRetPisCofinsToStr, StrTotpRetPisCofins);
    s.Codigo("tribISSQN", v.tribMun.tribISSQN, tribISSQNToStr, StrTotribISSQN);
    s.Decimal("ValorRecebido", v.ValorRecebido);
    s.Decimal("AliquotaDeducoes", v.AliquotaDeducoes);
    s.Codigo("TipoDeducao", v.TipoDeducao, &P::TipoDeducaoToStr, &P::StrToTipoDeducao);
    s.Decimal("OutrosDescontos", v.OutrosDescontos);
    s.Texto("DescricaoOutrasRetencoes", v.DescricaoOutrasRetencoes);
    s.Decimal("AliquotaSN", v.AliquotaSN);
    s.Decimal("ValorTotalNotaFiscal", v.ValorTotalNotaFiscal);
    s.Decimal("totalAproxTrib", v.totalAproxTrib);
    s.Texto("dsImpostos", v.dsImpostos);
    s.Decimal("ValorRepasse", v.ValorRepasse);
    s.Decimal("ValorInicialCobrado", v.ValorInicialCobrado);
    s.Decimal("ValorFinalCobrado", v.ValorFinalCobrado);
    s.Decimal("ValorMulta", v.ValorMulta);
    s.Decimal("ValorJuros", v.ValorJuros);
    s.Decimal("ValorIPI", v.ValorIPI);
    s.Decimal("ValorDespesasNaoTributaveis", v.ValorDespesasNaoTributaveis);
    s.Texto("UnidadeServico", v.UnidadeServico);
}

void SecaoValoresNFSe(TSecaoIni &s, TNFSe &n)
{
    s.Decimal("BaseCalculo", n.ValoresNfse.BaseCalculo);
    s.Decimal("Aliquota", n.ValoresNfse.Aliquota);
    s.Decimal("ValorIss", n.ValoresNfse.ValorIss);
    s.Decimal("ValorLiquidoNfse", n.ValoresNfse.ValorLiquidoNfse);
}

void SecaotribMun(TSecaoIni &s, TNFSe &n)
{
    TtribMun &t = n.Servico.Valores.tribMun;
    s.Codigo("tribISSQN", t.tribISSQN, tribISSQNToStr, StrTotribISSQN, "1");
    s.Inteiro("cPaisResult", t.cPaisResult);
    s.Codigo("tpBM", t.tpBM, tpBMToStr, StrTotpBM);
    s.Texto("nBM", t.nBM);
    s.Decimal("vRedBCBM", t.vRedBCBM);
    s.Decimal("pRedBCBM", t.pRedBCBM);
    s.Codigo("tpSusp", t.tpSusp, tpSuspToStr, StrTotpSusp);
    s.Texto("nProcesso", t.nProcesso);
    s.Codigo("tpImunidade", t.tpImunidade, tpImunidadeToStr, StrTotpImunidade);
    s.Decimal("pAliq", t.pAliq);
    s.Codigo("tpRetISSQN", t.tpRetISSQN, tpRetISSQNToStr, StrTotpRetISSQN);
}

void SecaotribFederal(TSecaoIni &s, TNFSe &n)
{
    TtribFed &t = n.Servico.Valores.tribFed;
    s.Codigo("CST", t.CST, CSTToStr, StrToCST);
    s.Decimal("vBCPisCofins", t.vBCPisCofins);
    s.Decimal("pAliqPis", t.pAliqPis);
    s.Decimal("pAliqCofins", t.pAliqCofins);
    s.Decimal("vPis", t.vPis);
    s.Decimal("vCofins", t.vCofins);
    s.Codigo("tpRetPisCofins", t.tpRetPisCofins, tpRetPisCofinsToStr, StrTotpRetPisCofins);
    s.Decimal("vRetCP", t.vRetCP);
    s.Decimal("vRetIRRF", t.vRetIRRF);
    s.Decimal("vRetCSLL", t.vRetCSLL);
    s.Decimal("vBCPCP", t.vBCPCP);
    s.Decimal("vBCPIRRF", t.vBCPIRRF);
    s.Decimal("vBCCSLL", t.vBCCSLL);
}

void SecaototTrib(TSecaoIni &s, TNFSe &n)
{
    TtotTrib &t = n.Servico.Valores.totTrib;
    s.Codigo("indTotTrib", t.indTotTrib, indTotTribToStr, StrToindTotTrib, "1");
    s.Decimal("pTotTribSN", t.pTotTribSN);
    s.Decimal("vTotTribFed", t.vTotTribFed);
    s.Decimal("vTotTribEst", t.vTotTribEst);
    s.Decimal("vTotTribMun", t.vTotTribMun);
    s.Decimal("pTotTribFed", t.pTotTribFed);
    s.Decimal("pTotTribEst", t.pTotTribEst);
    s.Decimal("pTotTribMun", t.pTotTribMun);
}

void SecaoComercioExterior(TSecaoIni &s, TNFSe &n)
{
    TComExterior &c = n.Servico.comExt;
    s.Codigo("mdPrestacao", c.mdPrestacao, mdPrestacaoToStr, StrTomdPrestacao, "0");
    s.Codigo("vincPrest", c.vincPrest, vincPrestToStr, StrTovincPrest, "0");
    s.Inteiro("tpMoeda", c.tpMoeda);
    s.Decimal("vServMoeda", c.vServMoeda);
    s.Codigo("mecAFComexP", c.mecAFComexP, mecAFComexPToStr, StrTomecAFComexP, "00");
    s.Codigo("mecAFComexT", c.mecAFComexT, mecAFComexTToStr, StrTomecAFComexT, "00");
    s.Codigo("movTempBens", c.movTempBens, MovTempBensToStr, StrToMovTempBens, "0");
    s.Texto("nDI", c.nDI);
    s.Texto("nRE", c.nRE);
    s.Inteiro("mdic", c.mdic);
}

void SecaoEvento(TSecaoIni &s, TNFSe &n)
{
    TEvento &e = n.Servico.Evento;
    s.Texto("xNome", e.xNome);
    s.Data("dtIni", e.dtIni);
    s.Data("dtFim", e.dtFim);
    s.Texto("idAtvEvt", e.idAtvEvt);
    s.Inteiro("infoatividadeeventoopcao", e.infoatividadeeventoopcao);
    Endereco(s, e.Endereco);
}

void SecaoOrgaoGerador(TSecaoIni &s, TNFSe &n)
{
    s.Texto("CodigoMunicipio", n.OrgaoGerador.CodigoMunicipio);
    s.Texto("UF", n.OrgaoGerador.Uf);
}

void SecaoCondicaoPagamento(TSecaoIni &s, TNFSe &n)
{
    s.Inteiro("QtdParcela", n.CondicaoPagamento.QtdParcela);
    s.Codigo("Condicao", n.CondicaoPagamento.Condicao, &P::CondicaoPagToStr, &P::StrToCondicaoPag);
    s.Data("DataVencimento", n.CondicaoPagamento.DataVencimento);
    s.Texto("InstrucaoPagamento", n.CondicaoPagamento.InstrucaoPagamento);
    s.Inteiro("CodigoVencimento", n.CondicaoPagamento.CodigoVencimento);
}

void SecaoParcela(TSecaoIni &s, TParcelasCollectionItem &p)
{
    s.Texto("Parcela", p.Parcela);
    s.Texto("Condicao", p.Condicao);
    s.Data("DataVencimento", p.DataVencimento);
    s.Decimal("Valor", p.Valor);
}

void SecaoQuarto(TSecaoIni &s, TQuartoCollectionItem &q)
{
    s.Inteiro("CodigoInternoQuarto", q.CodigoInternoQuarto);
    s.Inteiro("QtdHospedes", q.QtdHospedes);
    s.Data("CheckIn", q.CheckIn);
    s.Inteiro("QtdDiarias", q.QtdDiarias);
    s.Decimal("ValorDiaria", q.ValorDiaria);
}

void SecaoEmail(TSecaoIni &s, TemailCollectionItem &e) { s.Texto("emailCC", e.emailCC); }

void SecaoGenerico(TSecaoIni &s, TGenericosCollectionItem &g)
{
    s.Texto("Titulo", g.Titulo);
    s.Texto("Descricao", g.Descricao);
}

// --- IBS and CBS

void Rua(TSecaoIni &s, auto &e)
{
    s.Texto("xLgr", e.xLgr);
    s.Texto("nro", e.nro);
    s.Texto("xCpl", e.xCpl);
    s.Texto("xBairro", e.xBairro);
    s.Texto("DescricaoMunicipio", e.DescricaoMunicipio);
}

void EnderecoExterior(TSecaoIni &s, TendExt &e)
{
    s.Inteiro("cPais", e.cPais);
    s.Texto("cEndPost", e.cEndPost);
    s.Texto("xCidade", e.xCidade);
    s.Texto("xEstProvReg", e.xEstProvReg);
}

void SecaoPessoa(TSecaoIni &s, TDadosdaPessoa &p)
{
    s.Texto("CNPJCPF", p.CNPJCPF);
    s.Texto("NIF", p.NIF);
    s.Codigo("cNaoNIF", p.cNaoNIF, NaoNIFToStr, StrToNaoNIF);
    s.Texto("xNome", p.xNome);
    s.Inteiro("cMun", p.ender.endNac.cMun);
    s.Texto("CEP", p.ender.endNac.CEP);
    if (s.Lendo() || p.ender.endNac.UF.empty()) // one key for both
        s.Texto("UF", p.ender.UF);
    if (s.Lendo() || !p.ender.endNac.UF.empty())
        s.Texto("UF", p.ender.endNac.UF);
    EnderecoExterior(s, p.ender.endExt);
    Rua(s, p.ender);
    s.Texto("fone", p.fone);
    s.Texto("email", p.email);
    s.Texto("IE", p.IE);
    s.Texto("IM", p.IM);
    s.Texto("xPais", p.xPais);
}

void SecaoImovel(TSecaoIni &s, TDadosimovel &i)
{
    s.Texto("inscImobFisc", i.inscImobFisc);
    s.Texto("cCIB", i.cCIB);
    s.Inteiro("cMun", i.ender.CodigoMunicipio);
    s.Texto("CEP", i.ender.CEP);
    s.Texto("UF", i.ender.UF);
    EnderecoExterior(s, i.ender.endExt);
    Rua(s, i.ender);
}

void SecaoIBSCBSDPS(TSecaoIni &s, TIBSCBSDPS &i)
{
    s.CodigoEstrito("finNFSe", i.finNFSe, finNFSeToStr, StrTofinNFSe, "0");
    s.CodigoEstrito("indFinal", i.indFinal, indFinalToStr, StrToindFinal, "1");
    s.Texto("cIndOp", i.cIndOp);
    s.CodigoEstrito("tpOper", i.tpOper, tpOperGovNFSeToStr, StrTotpOperGovNFSe);
    s.CodigoEstrito("tpEnteGov", i.tpEnteGov, EnteGovParaTexto, TextoParaEnteGov);
    s.CodigoEstrito("indDest", i.indDest, indDestToStr, StrToindDest, "0");
    s.CodigoEstrito("OperExterior", i.OperExterior, IndicadorParaTexto, TextoParaIndicador);
    s.Texto("OperUF", i.OperUF);
    s.Texto("OperxCidade", i.OperxCidade);
    s.CodigoEstrito("ConsumoPessoal", i.ConsumoPessoal, IndicadorParaTexto, TextoParaIndicador);
    s.CodigoEstrito("IndOpeOne", i.IndOpeOne, IndicadorParaTexto, TextoParaIndicador);
    s.Decimal("vlrReeRepRes", i.vlrReeRepRes);
    s.Codigo("IdLocalIncidencia", i.IdLocalIncidencia, IdLocalIncidenciaToStr, StrToIdLocalIncidencia);
}

void SecaoReferencia(TSecaoIni &s, TgRefNFSeCollectionItem &r) { s.Texto("refNFSe", r.refNFSe); }

void SecaoIBSCBSValores(TSecaoIni &s, Tvalorestrib &v)
{
    s.Decimal("IbsMunicipal", v.IbsMunicipal);
    s.Decimal("ValorIbsMunicipal", v.ValorIbsMunicipal);
    s.Decimal("IbsEstadual", v.IbsEstadual);
    s.Decimal("ValorIbsEstadual", v.ValorIbsEstadual);
    s.Decimal("Cbs", v.Cbs);
    s.Decimal("ValorCbs", v.ValorCbs);
}

void SecaoDocumento(TSecaoIni &s, TdocumentosCollectionItem &d)
{
    s.CodigoEstrito("tipoChaveDFe", d.dFeNacional.tipoChaveDFe, tipoChaveDFeToStr, StrTotipoChaveDFe);
    s.Texto("xTipoChaveDFe", d.dFeNacional.xTipoChaveDFe);
    s.Texto("chaveDFe", d.dFeNacional.chaveDFe);
    s.Inteiro("cMunDocFiscal", d.docFiscalOutro.cMunDocFiscal);
    s.Texto("nDocFiscal", d.docFiscalOutro.nDocFiscal);
    s.Texto("xDocFiscal", d.docFiscalOutro.xDocFiscal);
    s.Texto("nDoc", d.docOutro.nDoc);
    s.Texto("xDoc", d.docOutro.xDoc);
    s.Data("dtEmiDoc", d.dtEmiDoc);
    s.Data("dtCompDoc", d.dtCompDoc);
    s.CodigoEstrito("tpReeRepRes", d.tpReeRepRes, tpReeRepResToStr, StrTotpReeRepRes);
    s.Texto("xTpReeRepRes", d.xTpReeRepRes);
    s.Decimal("vlrReeRepRes", d.vlrReeRepRes);
}

void SecaoIBSCBSTrib(TSecaoIni &s, TgIBSCBS &g)
{
    s.CodigoEstrito("CST", g.CST, CSTIBSCBSParaTexto, TextoParaCSTIBSCBS);
    s.Texto("cClassTrib", g.cClassTrib);
    s.CodigoEstrito("cCredPres", g.cCredPres, CredPresParaTexto, TextoParaCredPres);
    s.CodigoEstrito("CSTReg", g.gTribRegular.CSTReg, CSTIBSCBSParaTexto, TextoParaCSTIBSCBS);
    s.Texto("cClassTribReg", g.gTribRegular.cClassTribReg);
    s.Decimal("pDifUF", g.gDif.pDifUF);
    s.Decimal("pDifMun", g.gDif.pDifMun);
    s.Decimal("pDifCBS", g.gDif.pDifCBS);
}

void SecaoIBSCBSNFSe(TSecaoIni &s, TIBSCBSNfse &i)
{
    s.Inteiro("cLocalidadeIncid", i.cLocalidadeIncid);
    s.Texto("xLocalidadeIncid", i.xLocalidadeIncid);
    s.Decimal("pRedutor", i.pRedutor);
}

void SecaoIBSCBSNFSeTotais(TSecaoIni &s, TIBSCBSNfse &i)
{
    s.Decimal("vBC", i.valores.vBC);
    s.Decimal("pIBSUF", i.valores.uf.pIBSUF);
    s.Decimal("pRedAliqUF", i.valores.uf.pRedAliqUF);
    s.Decimal("pAliqEfetUF", i.valores.uf.pAliqEfetUF);
    s.Decimal("pIBSMun", i.valores.mun.pIBSMun);
    s.Decimal("pRedAliqMun", i.valores.mun.pRedAliqMun);
    s.Decimal("pAliqEfetMun", i.valores.mun.pAliqEfetMun);
    s.Decimal("pCBS", i.valores.fed.pCBS);
    s.Decimal("pRedAliqCBS", i.valores.fed.pRedAliqCBS);
    s.Decimal("pAliqEfetCBS", i.valores.fed.pAliqEfetCBS);
    s.Decimal("vTotNF", i.totCIBS.vTotNF);
    s.Decimal("vIBSTot", i.totCIBS.gIBS.vIBSTot);
    s.Decimal("pCredPresIBS", i.totCIBS.gIBS.gIBSCredPres.pCredPresIBS);
    s.Decimal("vCredPresIBS", i.totCIBS.gIBS.gIBSCredPres.vCredPresIBS);
    s.Decimal("vDifUF", i.totCIBS.gIBS.gIBSUFTot.vDifUF);
    s.Decimal("vIBSUF", i.totCIBS.gIBS.gIBSUFTot.vIBSUF);
    s.Decimal("vDifMun", i.totCIBS.gIBS.gIBSMunTot.vDifMun);
    s.Decimal("vIBSMun", i.totCIBS.gIBS.gIBSMunTot.vIBSMun);
    s.Decimal("pCredPresCBS", i.totCIBS.gCBS.gCBSCredPres.pCredPresCBS);
    s.Decimal("vCredPresCBS", i.totCIBS.gCBS.gCBSCredPres.vCredPresCBS);
    s.Decimal("vDifCBS", i.totCIBS.gCBS.vDifCBS);
    s.Decimal("vCBS", i.totCIBS.gCBS.vCBS);
    TgTribRegularNFSe &regular = i.totCIBS.gTribRegular;
    s.Decimal("pAliqEfeRegIBSUF", regular.pAliqEfeRegIBSUF);
    s.Decimal("vTribRegIBSUF", regular.vTribRegIBSUF);
    s.Decimal("pAliqEfeRegIBSMun", regular.pAliqEfeRegIBSMun);
    s.Decimal("vTribRegIBSMun", regular.vTribRegIBSMun);
    s.Decimal("pAliqEfeRegCBS", regular.pAliqEfeRegCBS);
    s.Decimal("vTribRegCBS", regular.vTribRegCBS);
    s.Decimal("pIBSUFCompraGov", i.totCIBS.gTribCompraGov.pIBSUF);
    s.Decimal("pIBSMunCompraGov", i.totCIBS.gTribCompraGov.pIBSMun);
    s.Decimal("pCBSCompraGov", i.totCIBS.gTribCompraGov.pCBS);
}

void SecaoDocumentoDeducao(TSecaoIni &s, TDocDeducaoCollectionItem &d)
{
    s.Texto("chNFSe", d.chNFSe);
    s.Texto("chNFe", d.chNFe);
    s.Texto("nDocFisc", d.nDocFisc);
    s.Texto("nDoc", d.nDoc);
    s.Codigo("tpDedRed", d.tpDedRed, &P::tpDedRedToStr, &P::StrTotpDedRed, "1");
    s.Texto("xDescOutDed", d.xDescOutDed);
    s.Data("dtEmiDoc", d.dtEmiDoc);
    s.Decimal("vDedutivelRedutivel", d.vDedutivelRedutivel);
    s.Decimal("vDeducaoReducao", d.vDeducaoReducao);
    s.Texto("cMunNFSeMun", d.NFSeMun.cMunNFSeMun);
    s.Texto("nNFSeMun", d.NFSeMun.nNFSeMun);
    s.Texto("cVerifNFSeMun", d.NFSeMun.cVerifNFSeMun);
    s.Texto("nNFS", d.NFNFS.nNFS);
    s.Texto("modNFS", d.NFNFS.modNFS);
    s.Texto("serieNFS", d.NFNFS.serieNFS);
}

void SecaoFornecedor(TSecaoIni &s, TInfoPessoa &f)
{
    DocumentoDaPessoa(s, f.Identificacao.CpfCnpj);
    Identificacao(s, f.Identificacao);
    s.Texto("RazaoSocial", f.RazaoSocial);
    Endereco(s, f.Endereco);
    Contato(s, f.Contato);
}

constexpr std::string_view DocumentosDeducoes = "DocumentosDeducoes", Fornecedores = "DocumentosDeducoesFornecedor";

} // namespace

void DocumentoDaPessoa(TSecaoIni &s, std::string &documento)
{
    if (s.Lendo())
        s.Texto({"CNPJCPF", "CNPJ"}, documento);
    else
        s.Texto("CNPJCPF", documento);
}

void GravarDocumentosDeducoes(TIni &ini, const INFSeXProvider &provedor, TDocDeducaoCollection &lista)
{
    GravarListaIni(ini, provedor, DocumentosDeducoes, 3, SecaoDocumentoDeducao, lista);
    for (std::size_t i = 0; i < lista.Count(); ++i)
        GravarSecao(ini, provedor, SecaoNumerada(Fornecedores, i, 3), SecaoFornecedor, lista.Items[i].fornec);
}

void LerDocumentosDeducoes(const TIni &ini, const INFSeXProvider &provedor, TDocDeducaoCollection &lista)
{
    LerListaIni(ini, provedor, DocumentosDeducoes, 3, SecaoDocumentoDeducao, lista);
    for (std::size_t i = 0; i < lista.Count(); ++i)
        LerSecao(ini, provedor, SecaoNumerada(Fornecedores, i, 3), SecaoFornecedor, lista.Items[i].fornec);
}

std::string TNFSeWClass::GerarIni()
{
    TIni ini;
    ini.QuebradeLinha = MarcaDeQuebra(); // a real line break would end the value
    GerarINISecaoIdentificacaoNFSe(ini);
    GerarINISecaoIdentificacaoRps(ini);
    GerarINISecaoRpsSubstituido(ini);
    GerarINISecaoNFSeCancelamento(ini);
    GerarINISecaoPrestador(ini);
    GerarINISecaoDadosPrestador(ini);
    GerarINISecaoTomador(ini);
    GerarINISecaoIntermediario(ini);
    GerarINISecaoConstrucaoCivil(ini);
    GerarINISecaoServico(ini);
    GerarINISecaoItens(ini);
    GerarINISecaoValores(ini);
    GerarINISecaoValoresNFSe(ini);
    GerarINISecaotribMun(ini);
    GerarINISecaotribFederal(ini);
    GerarINISecaototTrib(ini);
    GerarINISecaoComercioExterior(ini);
    GerarINISecaoEvento(ini);
    GerarINISecaoOrgaoGerador(ini);
    GerarINISecaoCondicaoPagamento(ini);
    GerarINISecaoParcelas(ini);
    GerarINISecaoQuartos(ini);
    GerarINISecaoEmail(ini);
    GerarINISecaoGenericos(ini);
    GravarSecao(ini, *FpAOwner, "Transportadora", SecaoTransportadora, NFSe->Transportadora);
    GravarListaIni(ini, *FpAOwner, "Despesas", 3, SecaoDespesa, NFSe->Despesa);
    GravarListaIni(ini, *FpAOwner, "Deducoes", 3, SecaoDeducao, NFSe->Servico.Deducao);
    GravarListaIni(ini, *FpAOwner, "Impostos", 3, SecaoImposto, NFSe->Servico.Imposto);
    GravarDocumentosDeducoes(ini, *FpAOwner, NFSe->Servico.Valores.DocDeducao);
    if (const TIBSCBSDPS &reforma = NFSe->IBSCBS;
        TemIBSCBS(reforma) || !(reforma.cIndOp + reforma.valores.trib.gIBSCBS.cClassTrib).empty())
        GerarINIIBSCBSDPS(ini, reforma);
    // Some cities want the company's own reckoning before the invoice is issued.
    if (const TIBSCBSNfse &apurado = NFSe->infNFSe.IBSCBS;
        NFSe->tpXML != txmlRPS || apurado.cLocalidadeIncid != 0 || apurado.valores.vBC != 0)
        GerarINIIBSCBSNFSe(ini, apurado);
    return ini.Texto();
}

void TNFSeWClass::GerarINISecaoIdentificacaoNFSe(TIni &ini)
{
    ini.GravarTexto("IdentificacaoNFSe", "TipoXML", NFSe->tpXML == txmlRPS ? "RPS" : "NFSE");
    GravarSecao(ini, *FpAOwner, "IdentificacaoNFSe", SecaoIdentificacaoNFSe, *NFSe);
}

void TNFSeWClass::GerarINISecaoDadosPrestador(TIni &ini)
{
    if (NFSe->tpXML != txmlRPS)
        GravarSecao(ini, *FpAOwner, "DadosPrestador", SecaoDadosPrestador, *NFSe);
}

void TNFSeWClass::GerarINISecaoValoresNFSe(TIni &ini)
{
    if (NFSe->tpXML != txmlRPS)
        GravarSecao(ini, *FpAOwner, "ValoresNFSe", SecaoValoresNFSe, *NFSe);
}

void TNFSeWClass::GerarINISecaoItens(TIni &ini)
{
    TItemServicoCollection &itens = NFSe->Servico.ItemServico;
    for (std::size_t i = 0; i < itens.Count(); ++i) {
        TItemServicoCollectionItem &item = itens.Items[i];
        GravarSecao(ini, *FpAOwner, SecaoNumerada("Itens", i, 3), SecaoItem, item);
        const TDadosDeducao &deducao = item.DadosDeducao;
        if (!deducao.CpfCnpj.empty() || deducao.ValorADeduzir != 0 || deducao.PercentualADeduzir != 0)
            GravarSecao(ini, *FpAOwner, SecaoNumerada("DadosDeducao", i, 3), SecaoDadosDeducao, item.DadosDeducao);
        if (!item.DadosProfissionalParceiro.IdentificacaoParceiro.CpfCnpj.empty())
            GravarSecao(ini, *FpAOwner, SecaoNumerada("DadosProssionalParceiro", i, 3), SecaoProfissionalParceiro,
                        item.DadosProfissionalParceiro);
    }
}

void TNFSeWClass::GerarINISecaoParcelas(TIni &ini)
{
    GravarListaIni(ini, *FpAOwner, "Parcelas", 2, SecaoParcela, NFSe->CondicaoPagamento.Parcelas);
}

void TNFSeWClass::GerarINISecaoQuartos(TIni &ini)
{
    GravarListaIni(ini, *FpAOwner, "Quartos", 3, SecaoQuarto, NFSe->Quartos);
}

void TNFSeWClass::GerarINISecaoEmail(TIni &ini) { GravarListaIni(ini, *FpAOwner, "Email", 1, SecaoEmail, NFSe->email); }

void TNFSeWClass::GerarINISecaoGenericos(TIni &ini)
{
    GravarListaIni(ini, *FpAOwner, "Genericos", 1, SecaoGenerico, NFSe->Genericos);
}

void TNFSeWClass::GerarINIIBSCBSDPS(TIni &ini, const TIBSCBSDPS &IBSCBS)
{
    TIBSCBSDPS dados = IBSCBS;
    GravarSecao(ini, *FpAOwner, "IBSCBSDPS", SecaoIBSCBSDPS, dados);
    GravarListaIni(ini, *FpAOwner, "IBSCBSRef", 2, SecaoReferencia, dados.gRefNFSe);
    GravarSecao(ini, *FpAOwner, "IBSCBSDest", SecaoPessoa, dados.dest);
    GravarSecao(ini, *FpAOwner, "IBSCBSImovel", SecaoImovel, dados.imovel);
    GravarSecao(ini, *FpAOwner, "IBSCBSValores", SecaoIBSCBSValores, dados.valores);
    TdocumentosCollection &documentos = dados.valores.gReeRepRes.documentos;
    for (std::size_t i = 0; i < documentos.Count(); ++i) {
        GravarSecao(ini, *FpAOwner, SecaoNumerada("IBSCBSDocumentos", i, 3), SecaoDocumento, documentos.Items[i]);
        if (!documentos.Items[i].fornec.xNome.empty())
            GravarSecao(ini, *FpAOwner, SecaoNumerada("IBSCBSDocumentosFornec", i, 3), SecaoPessoa,
                        documentos.Items[i].fornec);
    }
    GravarSecao(ini, *FpAOwner, "IBSCBSTrib", SecaoIBSCBSTrib, dados.valores.trib.gIBSCBS);
}

void TNFSeWClass::GerarINIIBSCBSNFSe(TIni &ini, const TIBSCBSNfse &IBSCBS)
{
    TIBSCBSNfse dados = IBSCBS;
    GravarSecao(ini, *FpAOwner, "IBSCBSNFSE", SecaoIBSCBSNFSe, dados);
    GravarSecao(ini, *FpAOwner, "IBSCBSNFSETotais", SecaoIBSCBSNFSeTotais, dados);
}

bool TNFSeRClass::LerIni()
{
    TIni ini;
    CarregarIniTextoOuArquivo(Arquivo, ini);
    LerINISecaoIdentificacaoNFSe(ini);
    LerINISecaoIdentificacaoRps(ini);
    LerINISecaoRpsSubstituido(ini);
    LerINISecaoNFSeCancelamento(ini);
    LerINISecaoPrestador(ini);
    LerINISecaoDadosPrestador(ini);
    LerINISecaoTomador(ini);
    LerINISecaoIntermediario(ini);
    LerINISecaoConstrucaoCivil(ini);
    LerINISecaoServico(ini);
    LerINISecaoItens(ini);
    LerINISecaoValores(ini);
    LerINISecaoValoresNFSe(ini);
    LerINISecaotribMun(ini);
    LerINISecaotribFederal(ini);
    LerINISecaototTrib(ini);
    LerINISecaoComercioExterior(ini);
    LerINISecaoEvento(ini);
    LerINISecaoOrgaoGerador(ini);
    LerINISecaoCondicaoPagamento(ini);
    LerINISecaoParcelas(ini);
    LerINISecaoQuartos(ini);
    LerINISecaoEmail(ini);
    LerINISecaoGenericos(ini);
    LerSecao(ini, *FpAOwner, "Transportadora", SecaoTransportadora, NFSe->Transportadora);
    LerListaIni(ini, *FpAOwner, "Despesas", 3, SecaoDespesa, NFSe->Despesa);
    LerListaIni(ini, *FpAOwner, "Deducoes", 3, SecaoDeducao, NFSe->Servico.Deducao);
    LerListaIni(ini, *FpAOwner, "Impostos", 3, SecaoImposto, NFSe->Servico.Imposto);
    LerDocumentosDeducoes(ini, *FpAOwner, NFSe->Servico.Valores.DocDeducao);
    LerINIIBSCBSDPS(ini, NFSe->IBSCBS);
    LerINIIBSCBSNFSe(ini, NFSe->infNFSe.IBSCBS);
    return true;
}

void TNFSeRClass::LerINISecaoIdentificacaoNFSe(const TIni &ini)
{
    FpTipoXML = ini.LerTexto("IdentificacaoNFSe", "TipoXML");
    tpXML = NFSe->tpXML = FpTipoXML == "NFSE" ? txmlNFSe : txmlRPS;
    LerSecao(ini, *FpAOwner, "IdentificacaoNFSe", SecaoIdentificacaoNFSe, *NFSe);
}

void TNFSeRClass::LerINISecaoIdentificacaoRps(const TIni &ini)
{
    if (LerSecao(ini, *FpAOwner, "IdentificacaoRps", SecaoIdentificacaoRps, *NFSe))
        NFSe->OutrasInformacoes = RestaurarQuebras(NFSe->OutrasInformacoes);
}

void TNFSeRClass::LerINISecaoDadosPrestador(const TIni &ini)
{
    LerSecao(ini, *FpAOwner, "DadosPrestador", SecaoDadosPrestador, *NFSe);
}

void TNFSeRClass::LerINISecaoValores(const TIni &ini)
{
    if (LerSecao(ini, *FpAOwner, "Valores", SecaoValores, *NFSe) && ini.LerTexto("Valores", "ISSRetido", "0") == "0")
        NFSe->Servico.Valores.IssRetido = stNormal; // nothing said: not withheld
}

void TNFSeRClass::LerINISecaoValoresNFSe(const TIni &ini)
{
    LerSecao(ini, *FpAOwner, "ValoresNFSe", SecaoValoresNFSe, *NFSe);
}

void TNFSeRClass::LerINISecaotribMun(const TIni &ini)
{
    TtribISSQN &tributacao = NFSe->Servico.Valores.tribMun.tribISSQN;
    const TtribISSQN deValores = tributacao;
    LerSecao(ini, *FpAOwner, "tribMun", SecaotribMun, *NFSe);
    if (!ini.ChaveExiste("tribMun", "tribISSQN") && ini.ChaveExiste("Valores", "tribISSQN"))
        tributacao = deValores;
}

void TNFSeRClass::LerINISecaoItens(const TIni &ini)
{
    TItemServicoCollection &itens = NFSe->Servico.ItemServico;
    LerListaIni(ini, *FpAOwner, "Itens", 3, SecaoItem, itens);
    for (std::size_t i = 0; i < itens.Count(); ++i) {
        LerSecao(ini, *FpAOwner, SecaoNumerada("DadosDeducao", i, 3), SecaoDadosDeducao, itens.Items[i].DadosDeducao);
        LerSecao(ini, *FpAOwner, SecaoNumerada("DadosProssionalParceiro", i, 3), SecaoProfissionalParceiro,
                 itens.Items[i].DadosProfissionalParceiro);
    }
}

void TNFSeRClass::LerINISecaoParcelas(const TIni &ini)
{
    LerListaIni(ini, *FpAOwner, "Parcelas", 2, SecaoParcela, NFSe->CondicaoPagamento.Parcelas);
}

void TNFSeRClass::LerINISecaoQuartos(const TIni &ini)
{
    LerListaIni(ini, *FpAOwner, "Quartos", 3, SecaoQuarto, NFSe->Quartos);
}

void TNFSeRClass::LerINISecaoEmail(const TIni &ini)
{
    LerListaIni(ini, *FpAOwner, "Email", 1, SecaoEmail, NFSe->email);
}

void TNFSeRClass::LerINISecaoGenericos(const TIni &ini)
{
    LerListaIni(ini, *FpAOwner, "Genericos", 1, SecaoGenerico, NFSe->Genericos);
}

void TNFSeRClass::LerINIIBSCBSDPS(const TIni &ini, TIBSCBSDPS &IBSCBS)
{
    if (!LerSecao(ini, *FpAOwner, "IBSCBSDPS", SecaoIBSCBSDPS, IBSCBS))
        return;
    LerListaIni(ini, *FpAOwner, "IBSCBSRef", 2, SecaoReferencia, IBSCBS.gRefNFSe);
    LerSecao(ini, *FpAOwner, "IBSCBSDest", SecaoPessoa, IBSCBS.dest);
    LerSecao(ini, *FpAOwner, "IBSCBSImovel", SecaoImovel, IBSCBS.imovel);
    LerINIValores(ini, IBSCBS.valores);
}

void TNFSeRClass::LerINIValores(const TIni &ini, Tvalorestrib &valores)
{
    LerSecao(ini, *FpAOwner, "IBSCBSValores", SecaoIBSCBSValores, valores);
    TdocumentosCollection &documentos = valores.gReeRepRes.documentos;
    LerListaIni(ini, *FpAOwner, "IBSCBSDocumentos", 3, SecaoDocumento, documentos);
    for (std::size_t i = 0; i < documentos.Count(); ++i)
        LerSecao(ini, *FpAOwner, SecaoNumerada("IBSCBSDocumentosFornec", i, 3), SecaoPessoa,
                 documentos.Items[i].fornec);
    LerSecao(ini, *FpAOwner, "IBSCBSTrib", SecaoIBSCBSTrib, valores.trib.gIBSCBS);
}

void TNFSeRClass::LerINIIBSCBSNFSe(const TIni &ini, TIBSCBSNfse &IBSCBS)
{
    LerSecao(ini, *FpAOwner, "IBSCBSNFSE", SecaoIBSCBSNFSe, IBSCBS);
    LerSecao(ini, *FpAOwner, "IBSCBSNFSETotais", SecaoIBSCBSNFSeTotais, IBSCBS);
}

// --- Sections that are written and read as they are

void TNFSeWClass::GerarINISecaoIdentificacaoRps(TIni &ini)
{
    GravarSecao(ini, *FpAOwner, "IdentificacaoRps", SecaoIdentificacaoRps, *NFSe);
}
void TNFSeWClass::GerarINISecaoRpsSubstituido(TIni &ini)
{
    GravarSecao(ini, *FpAOwner, "RpsSubstituido", SecaoRpsSubstituido, *NFSe);
}
void TNFSeWClass::GerarINISecaoNFSeCancelamento(TIni &ini)
{
    GravarSecao(ini, *FpAOwner, "NFSeCancelamento", SecaoNFSeCancelamento, *NFSe);
}
void TNFSeWClass::GerarINISecaoPrestador(TIni &ini) { GravarSecao(ini, *FpAOwner, "Prestador", SecaoPrestador, *NFSe); }
void TNFSeWClass::GerarINISecaoTomador(TIni &ini) { GravarSecao(ini, *FpAOwner, "Tomador", SecaoTomador, *NFSe); }
void TNFSeWClass::GerarINISecaoIntermediario(TIni &ini)
{
    GravarSecao(ini, *FpAOwner, "Intermediario", SecaoIntermediario, *NFSe);
}
void TNFSeWClass::GerarINISecaoConstrucaoCivil(TIni &ini)
{
    GravarSecao(ini, *FpAOwner, "ConstrucaoCivil", SecaoConstrucaoCivil, *NFSe);
}
void TNFSeWClass::GerarINISecaoServico(TIni &ini) { GravarSecao(ini, *FpAOwner, "Servico", SecaoServico, *NFSe); }
void TNFSeWClass::GerarINISecaotribMun(TIni &ini) { GravarSecao(ini, *FpAOwner, "tribMun", SecaotribMun, *NFSe); }
void TNFSeWClass::GerarINISecaotribFederal(TIni &ini)
{
    GravarSecao(ini, *FpAOwner, "tribFederal", SecaotribFederal, *NFSe);
}
void TNFSeWClass::GerarINISecaototTrib(TIni &ini) { GravarSecao(ini, *FpAOwner, "totTrib", SecaototTrib, *NFSe); }
void TNFSeWClass::GerarINISecaoComercioExterior(TIni &ini)
{
    GravarSecao(ini, *FpAOwner, "ComercioExterior", SecaoComercioExterior, *NFSe);
}
void TNFSeWClass::GerarINISecaoEvento(TIni &ini) { GravarSecao(ini, *FpAOwner, "Evento", SecaoEvento, *NFSe); }
void TNFSeWClass::GerarINISecaoOrgaoGerador(TIni &ini)
{
    GravarSecao(ini, *FpAOwner, "OrgaoGerador", SecaoOrgaoGerador, *NFSe);
}
void TNFSeWClass::GerarINISecaoCondicaoPagamento(TIni &ini)
{
    GravarSecao(ini, *FpAOwner, "CondicaoPagamento", SecaoCondicaoPagamento, *NFSe);
}
void TNFSeWClass::GerarINISecaoValores(TIni &ini) { GravarSecao(ini, *FpAOwner, "Valores", SecaoValores, *NFSe); }

void TNFSeRClass::LerINISecaoRpsSubstituido(const TIni &ini)
{
    LerSecao(ini, *FpAOwner, "RpsSubstituido", SecaoRpsSubstituido, *NFSe);
}
void TNFSeRClass::LerINISecaoNFSeCancelamento(const TIni &ini)
{
    LerSecao(ini, *FpAOwner, "NFSeCancelamento", SecaoNFSeCancelamento, *NFSe);
}
void TNFSeRClass::LerINISecaoPrestador(const TIni &ini)
{
    LerSecao(ini, *FpAOwner, "Prestador", SecaoPrestador, *NFSe);
}
void TNFSeRClass::LerINISecaoTomador(const TIni &ini) { LerSecao(ini, *FpAOwner, "Tomador", SecaoTomador, *NFSe); }
void TNFSeRClass::LerINISecaoIntermediario(const TIni &ini)
{
    LerSecao(ini, *FpAOwner, "Intermediario", SecaoIntermediario, *NFSe);
}
void TNFSeRClass::LerINISecaoConstrucaoCivil(const TIni &ini)
{
    LerSecao(ini, *FpAOwner, "ConstrucaoCivil", SecaoConstrucaoCivil, *NFSe);
}
void TNFSeRClass::LerINISecaoServico(const TIni &ini) { LerSecao(ini, *FpAOwner, "Servico", SecaoServico, *NFSe); }
void TNFSeRClass::LerINISecaotribFederal(const TIni &ini)
{
    LerSecao(ini, *FpAOwner, "tribFederal", SecaotribFederal, *NFSe);
}
void TNFSeRClass::LerINISecaototTrib(const TIni &ini) { LerSecao(ini, *FpAOwner, "totTrib", SecaototTrib, *NFSe); }
void TNFSeRClass::LerINISecaoComercioExterior(const TIni &ini)
{
    LerSecao(ini, *FpAOwner, "ComercioExterior", SecaoComercioExterior, *NFSe);
}
void TNFSeRClass::LerINISecaoEvento(const TIni &ini) { LerSecao(ini, *FpAOwner, "Evento", SecaoEvento, *NFSe); }
void TNFSeRClass::LerINISecaoOrgaoGerador(const TIni &ini)
{
    LerSecao(ini, *FpAOwner, "OrgaoGerador", SecaoOrgaoGerador, *NFSe);
}
void TNFSeRClass::LerINISecaoCondicaoPagamento(const TIni &ini)
{
    LerSecao(ini, *FpAOwner, "CondicaoPagamento", SecaoCondicaoPagamento, *NFSe);
}
