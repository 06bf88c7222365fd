#include "nfse/layouts/abrasf/ABRASFv2.GravarXml.h"

#include "dfe/DFeBase.h"
#include "dfe/DFeTexto.h"

namespace {

int TamanhoDaData(TTipoCampo tipo) { return tipo == tcDatHor ? 19 : 10; }

} // namespace

void TNFSeW_ABRASFv2::Configuracao()
{
    TNFSeW_ABRASF::Configuracao();
    FormatoEmissao = FormatoCompetencia = tcDat;
}

void TNFSeW_ABRASFv2::DiscriminacaoAposCodigos()
{
    NrOcorrDiscriminacao_1 = NrOcorrCodigoMunic_1 = -1;
    NrOcorrDiscriminacao_2 = NrOcorrCodigoMunic_2 = 1;
}

void TNFSeW_ABRASFv2::AplicarVersao()
{
    const bool completa = VersaoNFSe == ve203 || VersaoNFSe == ve204;
    GerarTagNifTomador = completa;
    FGerarEnderecoExterior = VersaoNFSe == ve204;
    NrOcorrCodigoMunicInterm = completa ? 1 : -1;
}

bool TNFSeW_ABRASFv2::GerarXml()
{
    AplicarVersao();
    TXmlNode raiz = IniciarRps(GerarNSRps);
    raiz.AppendChild(GerarInfDeclaracaoPrestacaoServico());
    return true;
}

TXmlNode TNFSeW_ABRASFv2::GerarInfDeclaracaoPrestacaoServico()
{
    const TNFSe &n = *NFSe;
    DefinirIDDeclaracao();
    TXmlNode no = CreateElement("InfDeclaracaoPrestacaoServico");
    if (const std::string uri = ObterNameSpaceDeclaracao(); !uri.empty())
        no.SetNamespace(uri);
    const std::string &identificador = FpAOwner->ConfigGeral.Identificador;
    if (!identificador.empty() && GerarIDDeclaracao)
        no.SetAttribute(identificador, n.InfID.ID);

    no.AppendChild(AddNode(tcStr, "#4", "Id", 1, 15, NrOcorrID, n.InfID.ID));
    if (!n.IdentificacaoRps.Numero.empty() && GerarTagRps)
        no.AppendChild(GerarRps());
    no.AppendChild(GerarListaServicos());
    const int tamanho = TamanhoDaData(FormatoCompetencia);
    no.AppendChild(AddNode(FormatoCompetencia, "#4", "Competencia", tamanho, tamanho, NrOcorrCompetencia, n.Competencia,
                           "Data e Hora de Emissão"));
    no.AppendChild(GerarServico());
    for (const TXmlNode grupo : GerarGruposAposServico())
        no.AppendChild(grupo);
    no.AppendChild(GerarPrestador());
    no.AppendChild(GerarTomador());
    no.AppendChild(GerarIntermediarioServico());
    no.AppendChild(GerarConstrucaoCivil());
    if (GerarAtividadeEventoAposConstrucaoCivil)
        no.AppendChild(GerarAtividadeEvento());

    no.AppendChild(AddNode(tcStr, "#6", "RegimeEspecialTributacao", 1, 2, NrOcorrRegimeEspecialTributacao,
                           FpAOwner->RegimeEspecialTributacaoToStr(n.RegimeEspecialTributacao),
                           "Regime Especial de Tributação do ISSQN"));
    no.AppendChild(AddNode(tcStr, "#7", "NaturezaOperacao", 1, 3, NrOcorrNaturezaOperacao,
                           NaturezaOperacaoToStr(n.NaturezaOperacao), "Indicador de Natureza de Operação"));
    no.AppendChild(AddNode(tcStr, "#7", "OptanteSimplesNacional", 1, 1, NrOcorrOptanteSimplesNacional,
                           FpAOwner->SimNaoToStr(n.OptanteSimplesNacional),
                           "Indicador do Optante pelo Simples Nacional"));
    no.AppendChild(AddNode(tcStr, "#8", "IncentivoFiscal", 1, 1, NrOcorrIncentCultural,
                           FpAOwner->SimNaoToStr(n.IncentivadorCultural), "Indicador de Incentivador Cultural"));
    if (GerarAtividadeEventoAposIncentivoFiscal)
        no.AppendChild(GerarAtividadeEvento());

    no.AppendChild(
        AddNode(tcStr, "#9", "PercentualCargaTributaria", 1, 5, NrOcorrPercCargaTrib, n.PercentualCargaTributaria));
    no.AppendChild(AddNode(tcStr, "#9", "ValorCargaTributaria", 1, 15, NrOcorrValorCargaTrib, n.ValorCargaTributaria));
    no.AppendChild(AddNode(tcStr, "#9", "PercentualCargaTributariaMunicipal", 1, 5, NrOcorrPercCargaTribMun,
                           n.PercentualCargaTributariaMunicipal));
    no.AppendChild(AddNode(tcStr, "#9", "ValorCargaTributariaMunicipal", 1, 15, NrOcorrValorCargaTribMun,
                           n.ValorCargaTributariaMunicipal));
    no.AppendChild(AddNode(tcStr, "#9", "PercentualCargaTributariaEstadual", 1, 5, NrOcorrPercCargaTribEst,
                           n.PercentualCargaTributariaEstadual));
    no.AppendChild(AddNode(tcStr, "#9", "ValorCargaTributariaEstadual", 1, 15, NrOcorrValorCargaTribEst,
                           n.ValorCargaTributariaEstadual));
    no.AppendChild(AddNode(tcStr, "#9", "OutrasInformacoes", 0, 255, NrOcorrOutrasInformacoes,
                           TrocarQuebras(n.OutrasInformacoes), "Outras Informações"));
    no.AppendChild(AddNode(tcStr, "#9", "InformacoesComplementares", 0, 2000, NrOcorrInformacoesComplemetares,
                           TrocarQuebras(n.InformacoesComplementares)));
    no.AppendChild(AddNode(tcInt, "#9", "TipoNota", 1, 3, NrOcorrTipoNota, n.TipoNota));
    no.AppendChild(AddNode(tcStr, "#9", "SiglaUF", 2, 2, NrOcorrSiglaUF, n.SiglaUF));
    no.AppendChild(AddNode(tcStr, "#9", "IdCidade", 7, 7, NrOcorrIdCidade,
                           n.Prestador.Endereco.CodigoMunicipio.empty() ? n.Servico.CodigoMunicipio
                                                                        : n.Prestador.Endereco.CodigoMunicipio,
                           "Código IBGE do município"));
    no.AppendChild(AddNode(tcInt, "#9", "EspecieDocumento", 1, 3, NrOcorrEspDoc, n.EspecieDocumento));
    no.AppendChild(AddNode(tcInt, "#9", "SerieTalonario", 1, 3, NrOcorrSerieTal, n.SerieTalonario));
    no.AppendChild(AddNode(tcInt, "#9", "FormaPagamento", 1, 3, NrOcorrFormaPag, n.FormaPagamento));
    no.AppendChild(AddNode(tcInt, "#9", "NumeroParcelas", 1, 3, NrOcorrNumParcelas, n.NumeroParcelas));
    no.AppendChild(AddNode(tcStr, "#9", "Producao", 1, 1, NrOcorrProducao,
                           FpAOwner->SimNaoToStr(Ambiente == taProducao ? snSim : snNao), "Identificação do Ambiente"));
    no.AppendChild(AddNode(tcDat, "#9", "DataPagamento", 10, 10, NrOcorrDataPagamento, n.DataPagamento));
    no.AppendChild(GerarValoresServico());
    no.AppendChild(GerarQuartos());
    if (GerarIBSCBSNaDeclaracao && TemIBSCBS(n.IBSCBS))
        no.AppendChild(GerarXMLIBSCBS(n.IBSCBS));
    return no;
}

// ---------------------------------------------------------------- RPS

TXmlNode TNFSeW_ABRASFv2::GerarRps()
{
    DefinirIDRps();
    TXmlNode no = CreateElement("Rps");
    const std::string &identificador = FpAOwner->ConfigGeral.Identificador;
    if (!identificador.empty() && GerarIDRps)
        no.SetAttribute(identificador, NFSe->InfID.ID);
    if (NFSe->DataEmissaoRps.Vazia())
        NFSe->DataEmissaoRps = NFSe->DataEmissao;

    no.AppendChild(GerarIdentificacaoRps());
    const int tamanho = TamanhoDaData(FormatoEmissao);
    no.AppendChild(AddNode(FormatoEmissao, "#4", "DataEmissao", tamanho, tamanho, 1,
                           DataHoraNaUF(NFSe->DataEmissaoRps, SiglaUF(CodMunEmit / 100000)), "Data e Hora de Emissão"));
    no.AppendChild(GerarStatus());
    if (!NFSe->RpsSubstituido.Numero.empty())
        no.AppendChild(GerarRpsSubstituido());
    return no;
}

TXmlNode TNFSeW_ABRASFv2::GerarIdentificacaoRps()
{
    const TIdentificacaoRps &rps = NFSe->IdentificacaoRps;
    TXmlNode no = CreateElement("IdentificacaoRps");
    no.AppendChild(AddNode(tcStr, "#1", "Numero", 1, 15, 1, SoNumeros(rps.Numero), "Numero do RPS"));
    no.AppendChild(AddNode(tcStr, "#2", "Serie", 1, 5, NrOcorrSerieRPS, rps.Serie, "Serie do RPS"));
    no.AppendChild(GerarTipoRps());
    return no;
}

TXmlNode TNFSeW_ABRASFv2::GerarTipoRps()
{
    return AddNode(tcStr, "#3", "Tipo", 1, 1, NrOcorrTipoRPS, FpAOwner->TipoRPSToStr(NFSe->IdentificacaoRps.Tipo),
                   "Tipo do RPS");
}

TXmlNode TNFSeW_ABRASFv2::GerarStatus()
{
    return AddNode(tcStr, "#9", "Status", 1, 1, 1, FpAOwner->StatusRPSToStr(NFSe->StatusRps), "Indicador de Status");
}

// ---------------------------------------------------------------- service

TXmlNode TNFSeW_ABRASFv2::GerarServico()
{
    const TDadosServico &s = NFSe->Servico;
    TXmlNode no = CreateElement("Servico");
    no.AppendChild(GerarValores());
    if (!GerarTagServicos)
        return no;

    const auto discriminacao = [&](int ocorrencias, std::string_view id) {
        no.AppendChild(AddNode(tcStr, id, "Discriminacao", 1, 2000, ocorrencias, TrocarQuebras(s.Discriminacao),
                               "Discriminação do Serviço"));
    };
    const auto municipio = [&](int ocorrencias, std::string_view id) {
        no.AppendChild(AddNode(tcStr, id, "CodigoMunicipio", 1, 7, ocorrencias, SoNumeros(s.CodigoMunicipio),
                               "Código IBGE do município"));
    };
    const auto tributacao = [&](int ocorrencias) {
        no.AppendChild(AddNode(tcStr, "#31", "CodigoTributacaoMunicipio", 1, 20, ocorrencias,
                               s.CodigoTributacaoMunicipio, "Codigo de tributação pelo ISSQN do municipio"));
    };

    no.AppendChild(AddNode(tcStr, "#20", "IssRetido", 1, 1, NrOcorrIssRetido,
                           FpAOwner->SituacaoTributariaToStr(s.Valores.IssRetido), "Indicador de ISS Retido"));
    no.AppendChild(AddNode(tcStr, "#21", "ResponsavelRetencao", 1, 1, NrOcorrRespRetencao,
                           FpAOwner->ResponsavelRetencaoToStr(s.ResponsavelRetencao),
                           "Indicador de Responsável pela Retenção"));
    no.AppendChild(AddNode(tcStr, "#29", "ItemListaServico", 1, 8, NrOcorrItemListaServico,
                           FormatarItemServico(s.ItemListaServico, FormItemLServico),
                           "Código do Item da Lista Prestação de Serviços"));
    no.AppendChild(AddNode(tcStr, "#30", "CodigoCnae", 1, 9, NrOcorrCodigoCNAE, SoNumeros(s.CodigoCnae),
                           "Classificação Nacional de Atividades Econômicas"));
    tributacao(NrOcorrCodTribMun_1);
    no.AppendChild(AddNode(tcStr, "#32", "CodigoNbs", 1, 9, NrOcorrCodigoNBS, s.CodigoNBS, "Código IBGE do município"));
    discriminacao(NrOcorrDiscriminacao_1, "#32");
    municipio(NrOcorrCodigoMunic_1, "#33");
    tributacao(NrOcorrCodTribMun_2);
    no.AppendChild(
        AddNode(tcStr, "#31", "CodigoServicoNacional", 1, 20, NrOcorrCodigoServicoNacional, s.CodigoServicoNacional));
    discriminacao(NrOcorrDiscriminacao_2, "#33");
    municipio(NrOcorrCodigoMunic_2, "#34");
    no.AppendChild(GerarCodigoPaisServico());
    const std::string exigibilidade = FpAOwner->ExigibilidadeISSToStr(s.ExigibilidadeISS);
    if (NrOcorrExigibilidadeISS >= 0 && SoNumeros(exigibilidade) != exigibilidade)
        throw EDFeException("Código de exigibilidade do ISS que não é um número: " + exigibilidade);
    no.AppendChild(AddNode(tcInt, "#36", "ExigibilidadeISS", NrMinExigISS, NrMaxExigISS, NrOcorrExigibilidadeISS,
                           exigibilidade, "Indicador da Exigibilidade do ISS"));
    no.AppendChild(AddNode(tcInt, "#37", "IdentifNaoExigibilidade", 1, 4, NrOcorrIdentifNaoExigibilidade,
                           s.IdentifNaoExigibilidade, "Indicador da não Exigibilidade do ISS"));
    no.AppendChild(AddNode(tcStr, "#9", "OutrasInformacoes", 0, 255, NrOcorrOutrasInformacoes_2,
                           TrocarQuebras(NFSe->OutrasInformacoes), "Outras Informações"));
    no.AppendChild(AddNode(tcStr, "#40", "TpImunidade", 1, 1, NrOcorrTpImunidade,
                           tpImunidadeToStr(s.Valores.tribMun.tpImunidade)));
    no.AppendChild(AddNode(tcInt, "#37", "MunicipioIncidencia", 7, 7, NrOcorrMunIncid, s.MunicipioIncidencia,
                           "Municipio de Incidencia"));
    no.AppendChild(
        AddNode(tcStr, "#38", "NumeroProcesso", 1, 30, NrOcorrNumProcesso, s.NumeroProcesso, "Número do Processo"));
    no.AppendChild(
        AddNode(tcStr, "#39", "InfAdicional", 1, 255, NrOcorrInfAdicional, s.InfAdicional, "Informação Adicional"));
    no.AppendChild(GerarListaItensServico());
    return no;
}

TXmlNode TNFSeW_ABRASFv2::GerarCodigoPaisServico()
{
    const int pais = NFSe->Servico.CodigoPais;
    return AddNode(tcInt, "#35", "CodigoPais", 4, 4, NrOcorrCodigoPaisServico,
                   pais == 0 && NrOcorrCodigoPaisServico == 1 ? CodigoDoBrasil : pais, "Código do País");
}

TXmlNode TNFSeW_ABRASFv2::GerarValores()
{
    const TValores &v = NFSe->Servico.Valores;
    TXmlNode no = CreateElement("Valores");
    const auto valor = [&](std::string_view id, std::string_view tag, int ocorrencias, double numero,
                           std::string_view descricao) {
        no.AppendChild(AddNode(tcDe2, id, tag, 1, 15, ocorrencias, numero, descricao));
    };
    const auto aliquota = [&](std::string_view tag, int ocorrencias, double numero) {
        no.AppendChild(AddNode(FormatoAliq, "#15", tag, 1, 15, ocorrencias, numero, "Alíquota"));
    };
    const auto retido = [&](std::string_view tag, int ocorrencias, TnfseSimNao simNao) {
        no.AppendChild(AddNode(tcStr, "#15", tag, 1, 1, ocorrencias, FpAOwner->SimNaoToStr(simNao), "Valor do PIS"));
    };

    valor("#13", "BaseCalculoCRS", NrOcorrBaseCalcCRS, v.BaseCalculo, "");
    valor("#13", "IrrfIndenizacao", NrOcorrIrrfInd, v.IrrfIndenizacao, "");
    valor("#13", "ValorServicos", 1, v.ValorServicos, "Valor do Serviço");
    valor("#14", "ValorDeducoes", NrOcorrValorDeducoes, v.ValorDeducoes, "Valor das deduções para ISSQN");
    aliquota("AliquotaPis", NrOcorrAliquotaPis, v.AliquotaPis);
    retido("RetidoPis", NrOcorrRetidoPis, v.RetidoPis);
    valor("#15", "ValorPis", NrOcorrValorPis, v.ValorPis, "Valor do PIS");
    aliquota("AliquotaCofins", NrOcorrAliquotaCofins, v.AliquotaCofins);
    retido("RetidoCofins", NrOcorrRetidoCofins, v.RetidoCofins);
    valor("#16", "ValorCofins", NrOcorrValorCofins, v.ValorCofins, "Valor do COFINS");
    aliquota("AliquotaInss", NrOcorrAliquotaInss, v.AliquotaInss);
    retido("RetidoInss", NrOcorrRetidoInss, v.RetidoInss);
    valor("#17", "ValorInss", NrOcorrValorInss, v.ValorInss, "Valor do INSS");
    aliquota("AliquotaIr", NrOcorrAliquotaIr, v.AliquotaIr);
    retido("RetidoIr", NrOcorrRetidoIr, v.RetidoIr);
    valor("#18", "ValorIr", NrOcorrValorIr, v.ValorIr, "Valor do IR");
    aliquota("AliquotaCsll", NrOcorrAliquotaCsll, v.AliquotaCsll);
    retido("RetidoCsll", NrOcorrRetidoCsll, v.RetidoCsll);
    valor("#19", "ValorCsll", NrOcorrValorCsll, v.ValorCsll, "Valor do CSLL");
    aliquota("AliquotaCpp", NrOcorrAliquotaCpp, v.AliquotaCpp);
    retido("RetidoCpp", NrOcorrRetidoCpp, v.RetidoCpp);
    valor("#19", "ValorCpp", NrOcorrValorCpp, v.ValorCpp, "Valor do CSLL");
    valor("#23", "OutrasRetencoes", NrOcorrOutrasRet, v.OutrasRetencoes, "Valor de Outras Retenções");
    valor("#23", "ValTotTributos", NrOcorrValTotTrib, v.ValorTotalTributos, "");
    valor("#21", "ValorIss", NrOcorrValorIss, v.ValorIss, "Valor do Imposto sobre Serviço");
    valor("#21", "ValorTTS", NrOcorrValorTTS, v.ValorTaxaTurismo, "Valor Taxa Turismo");
    valor("#21", "QuantDiarias", NrOcorrQuantDiarias, v.QtdeDiaria, "Quantidade Diaria");
    no.AppendChild(AddNode(FormatoAliq, "#25", "Aliquota", 1, 5, NrOcorrAliquota,
                           NormatizarAliquota(v.Aliquota, DivAliq100), "Alíquota"));
    valor("#27", "DescontoIncondicionado", NrOcorrDescIncond, v.DescontoIncondicionado,
          "Valor Desconto Incondicionado");
    valor("#28", "DescontoCondicionado", NrOcorrDescCond, v.DescontoCondicionado, "Valor Desconto Condicionado");
    return no;
}

// ---------------------------------------------------------------- parties

TXmlNode TNFSeW_ABRASFv2::GerarPrestador()
{
    const TDadosPrestador &p = NFSe->Prestador;
    TXmlNode no = CreateElement("Prestador");
    no.AppendChild(GerarCPFCNPJ(p.IdentificacaoPrestador.CpfCnpj));
    no.AppendChild(
        AddNode(tcStr, "#48", "RazaoSocial", 1, 115, NrOcorrRazaoSocialPrest, p.RazaoSocial, "Razão social ou Nome"));
    no.AppendChild(AddNode(tcStr, "#35", "InscricaoMunicipal", 1, 15, 0, p.IdentificacaoPrestador.InscricaoMunicipal,
                           "Inscrição Municipal"));
    no.AppendChild(AddCredencial("#35", "Token", 255, NrOcorrToken, ChaveAutoriz, "Chave de segurança"));
    no.AppendChild(AddCredencial("#36", "Senha", 255, NrOcorrSenha, Senha, "Senha"));
    no.AppendChild(AddCredencial("#37", "FraseSecreta", 255, NrOcorrFraseSecreta, FraseSecreta, "Frase Secreta"));
    return no;
}

TXmlNode TNFSeW_ABRASFv2::GerarTomador()
{
    const TDadosTomador &t = NFSe->Tomador;
    const TIdentificacao &id = t.IdentificacaoTomador;
    if (TomadorVazio())
        return {};

    TXmlNode no = CreateElement(TagTomador);
    if (!id.CpfCnpj.empty() || !id.InscricaoMunicipal.empty())
        no.AppendChild(GerarIdentificacaoTomador());
    if (GerarTagNifTomador && t.Endereco.UF == "EX" && !id.Nif.empty())
        no.AppendChild(AddNode(tcStr, "#38", "NifTomador", 1, 40, 1, id.Nif));
    no.AppendChild(AddNode(tcStr, "#38", "RazaoSocial", 1, 115, 0, t.RazaoSocial, "Razão social ou Nome"));
    no.AppendChild(FGerarEnderecoExterior && TomadorNoExterior() ? GerarEnderecoExterior() : GerarEnderecoTomador());
    no.AppendChild(GerarContatoTomador());
    no.AppendChild(AddNode(tcStr, "#38", "InscricaoEstadual", 1, 20, NrOcorrInscEstTomador_2, id.InscricaoEstadual,
                           "Inscrição Estadual"));
    no.AppendChild(AddNode(tcStr, "#", "AtualizaTomador", 1, 1, NrOcorrAtualizaTomador,
                           FpAOwner->SimNaoToStr(t.AtualizaTomador), "****"));
    no.AppendChild(AddNode(tcStr, "#", "TomadorExterior", 1, 1, NrOcorrTomadorExterior,
                           FpAOwner->SimNaoToStr(t.TomadorExterior), "****"));
    return no;
}

TXmlNode TNFSeW_ABRASFv2::GerarEnderecoExterior()
{
    const TEndereco &e = NFSe->Tomador.Endereco;
    if (e.Endereco.empty())
        return {};
    TXmlNode no = CreateElement("EnderecoExterior");
    no.AppendChild(GerarCodigoPaisEnderecoExterior());
    no.AppendChild(AddNode(tcStr, "#39", "EnderecoCompletoExterior", 1, 255, 0, e.Endereco, "Logradouro"));
    return no;
}

TXmlNode TNFSeW_ABRASFv2::GerarCodigoPaisEnderecoExterior()
{
    return AddNode(tcInt, "#38", "CodigoPais", 4, 4, 0, NFSe->Tomador.Endereco.CodigoPais, "Código do País");
}

TXmlNode TNFSeW_ABRASFv2::GerarEnderecoTomador()
{
    const TEndereco &e = NFSe->Tomador.Endereco;
    if (EnderecoDoTomadorVazio())
        return {};

    TXmlNode no = CreateElement("Endereco");
    const std::string municipio = SoNumeros(e.CodigoMunicipio);
    no.AppendChild(AddNode(tcStr, "#39", "Endereco", 1, 125, NrOcorrEndereco, e.Endereco, "Logradouro"));
    no.AppendChild(
        AddNode(tcStr, "#39", "TipoLogradouro", 1, 50, NrOcorrTipoLogradouro, e.TipoLogradouro, "Logradouro"));
    no.AppendChild(AddNode(tcStr, "#39", "Logradouro", 1, 125, NrOcorrLogradouro, e.Endereco, "Logradouro"));
    no.AppendChild(AddNode(tcStr, "#40", "Numero", 1, 10, 0, e.Numero, "Número do Logradouro"));
    no.AppendChild(AddNode(tcStr, "#41", "Complemento", 1, 60, NrOcorrComplTomador, e.Complemento, "Complemento"));
    no.AppendChild(AddNode(tcStr, "#42", "Bairro", 1, 60, 0, e.Bairro, "Bairro"));
    no.AppendChild(AddNode(tcStr, "#45", "Cep", 8, 8, NrOcorrCepTomador_2, SoNumeros(e.CEP), "CEP"));
    no.AppendChild(AddNode(tcStr, "#43", "CodigoMunicipio", 7, 7, 0, municipio, "Código IBGE do município"));
    if (NrOcorrCidadeNome >= 0) {
        std::string uf;
        no.AppendChild(
            AddNode(tcStr, "#46", "CidadeNome", 1, 50, NrOcorrCidadeNome, ObterNomeMunicipioUF(municipio, uf)));
    }
    if (VersaoNFSe != ve203 || e.UF != "EX") // the schemas of that version list the states of Brazil alone
        no.AppendChild(AddNode(tcStr, "#44", "Uf", 2, 2, NrOcorrUFTomador, e.UF, "Sigla da UF"));
    if (municipio == "9999999" || NrOcorrCodigoPaisTomador == 1)
        no.AppendChild(GerarCodigoPaisTomador());
    no.AppendChild(AddNode(tcStr, "#45", "Cep", 8, 8, NrOcorrCepTomador, SoNumeros(e.CEP), "CEP"));
    return no;
}

TXmlNode TNFSeW_ABRASFv2::GerarCodigoPaisTomador()
{
    return AddNode(tcInt, "#44", "CodigoPais", 4, 4, NrOcorrCodigoPaisTomador, NFSe->Tomador.Endereco.CodigoPais,
                   "Código do País");
}

TXmlNode TNFSeW_ABRASFv2::GerarIntermediarioServico()
{
    const TDadosIntermediario &i = NFSe->Intermediario;
    if (i.RazaoSocial.empty() && i.Identificacao.CpfCnpj.empty() && !GerarIntermediarioMesmoVazio)
        return {};
    TXmlNode no = CreateElement(TagIntermediario);
    no.AppendChild(GerarIdentificacaoIntermediarioServico());
    no.AppendChild(
        AddNode(tcStr, "#48", "RazaoSocial", 1, 115, NrOcorrRazaoSocialInterm, i.RazaoSocial, "Razão social ou Nome"));
    no.AppendChild(AddNode(tcStr, "#49", "CodigoMunicipio", 7, 7, NrOcorrCodigoMunicInterm, i.CodigoMunicipio,
                           "Código IBGE do município"));
    return no;
}

TXmlNode TNFSeW_ABRASFv2::GerarIdentificacaoIntermediarioServico()
{
    const TIdentificacao &id = NFSe->Intermediario.Identificacao;
    if (id.CpfCnpj.empty() && !GerarIntermediarioMesmoVazio)
        return {};
    TXmlNode no = CreateElement("IdentificacaoIntermediario");
    no.AppendChild(GerarCPFCNPJ(id.CpfCnpj));
    no.AppendChild(AddNode(tcStr, "#50", "InscricaoMunicipal", 1, 15, NrOcorrInscEstInter, id.InscricaoMunicipal,
                           "Inscrição Municipal"));
    return no;
}

TXmlNode TNFSeW_ABRASFv2::GerarConstrucaoCivil()
{
    const TDadosConstrucaoCivil &c = NFSe->ConstrucaoCivil;
    if (c.CodigoObra.empty() && c.Art.empty())
        return {};
    TXmlNode no = CreateElement("ConstrucaoCivil");
    no.AppendChild(AddNode(tcStr, "#51", "CodigoObra", 1, 15, 0, c.CodigoObra, "Código da Obra"));
    no.AppendChild(AddNode(tcStr, "#52", "Art", 1, 15, 0, c.Art, "Arte"));
    return no;
}
