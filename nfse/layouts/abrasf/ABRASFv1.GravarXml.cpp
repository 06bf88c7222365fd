#include "nfse/layouts/abrasf/ABRASFv1.GravarXml.h"

#include "dfe/DFeTexto.h"

void TNFSeW_ABRASFv1::ValorIssRetidoAposLiquido()
{
    NrOcorrValorISSRetido_1 = -1;
    NrOcorrValorISSRetido_2 = 0;
}

bool TNFSeW_ABRASFv1::GerarXml()
{
    TXmlNode raiz = IniciarRps(true);
    raiz.AppendChild(GerarInfRps());
    return true;
}

TXmlNode TNFSeW_ABRASFv1::GerarInfRps()
{
    const TNFSe &n = *NFSe;
    DefinirIDRps();
    TXmlNode no = CreateElement("InfRps");
    if (const std::string &identificador = FpAOwner->ConfigGeral.Identificador; !identificador.empty())
        no.SetAttribute(identificador, n.InfID.ID);

    no.AppendChild(GerarIdentificacaoRps());
    const int tamanho = FormatoEmissao == tcDat ? 10 : 19;
    no.AppendChild(
        AddNode(FormatoEmissao, "#4", "DataEmissao", tamanho, tamanho, 1, n.DataEmissao, "Data e Hora de Emissão"));
    no.AppendChild(AddNode(tcStr, "#5", "NaturezaOperacao", 1, 3, NrOcorrNaturezaOperacao,
                           NaturezaOperacaoToStr(n.NaturezaOperacao), "Indicador de Natureza de Operação"));
    if (n.RegimeEspecialTributacao != retNenhum)
        no.AppendChild(AddNode(tcStr, "#6", "RegimeEspecialTributacao", 1, 2, NrOcorrRegimeEspecialTributacao,
                               FpAOwner->RegimeEspecialTributacaoToStr(n.RegimeEspecialTributacao),
                               "Regime Especial de Tributação do ISSQN"));
    no.AppendChild(AddNode(tcStr, "#7", "OptanteSimplesNacional", 1, 1, NrOcorrOptanteSN,
                           FpAOwner->SimNaoToStr(n.OptanteSimplesNacional),
                           "Indicador do Optante pelo Simples Nacional"));
    no.AppendChild(AddNode(tcStr, "#8", "IncentivadorCultural", 1, 1, NrOcorrIncentCult,
                           FpAOwner->SimNaoToStr(n.IncentivadorCultural), "Indicador de Incentivador Cultural"));
    no.AppendChild(AddNode(tcStr, "#9", "Status", 1, 1, NrOcorrStatus, FpAOwner->StatusRPSToStr(n.StatusRps),
                           "Indicador de Status"));
    no.AppendChild(AddNode(tcStr, "#11", "OutrasInformacoes", 1, 255, NrOcorrOutrasInformacoes,
                           TrocarQuebras(n.OutrasInformacoes), "Outras Informações"));
    if (!n.RpsSubstituido.Numero.empty())
        no.AppendChild(GerarRpsSubstituido());
    no.AppendChild(GerarServico());
    no.AppendChild(GerarPrestador());
    no.AppendChild(GerarTomador());
    no.AppendChild(GerarIntermediarioServico());
    no.AppendChild(GerarImovel());
    no.AppendChild(GerarCondicaoPagamento());
    no.AppendChild(GerarConstrucaoCivil());
    if (GerarAtividadeEventoAposConstrucaoCivil)
        no.AppendChild(GerarAtividadeEvento());
    no.AppendChild(GerarComercioExterior());
    return no;
}

TXmlNode TNFSeW_ABRASFv1::GerarIdentificacaoRps()
{
    const TIdentificacaoRps &rps = NFSe->IdentificacaoRps;
    TXmlNode no = CreateElement("IdentificacaoRps");
    no.AppendChild(AddNode(tcStr, "#1", "Numero", 1, 15, 1, SoNumeros(rps.Numero), "Numero do RPS"));
    no.AppendChild(AddNode(tcStr, "#2", "Serie", 1, 5, 1, rps.Serie, "Serie do RPS"));
    no.AppendChild(AddNode(tcStr, "#3", "Tipo", 1, 1, 1, FpAOwner->TipoRPSToStr(rps.Tipo), "Tipo do RPS"));
    return no;
}

// ---------------------------------------------------------------- service

TXmlNode TNFSeW_ABRASFv1::GerarServico()
{
    const TDadosServico &s = NFSe->Servico;
    TXmlNode no = CreateElement("Servico");
    no.AppendChild(GerarValores());
    no.AppendChild(AddNode(tcStr, "#29", "ItemListaServico", 1, 5, NrOcorrItemListaServico,
                           FormatarItemServico(s.ItemListaServico, FormItemLServico),
                           "Código do Item da Lista Prestação de Serviços"));
    no.AppendChild(AddNode(tcStr, "#30", "CodigoCnae", 1, 7, NrOcorrCodigoCnae, SoNumeros(s.CodigoCnae),
                           "Classificação Nacional de Atividades Econômicas"));
    no.AppendChild(AddNode(tcStr, "#31", "CodigoTributacaoMunicipio", 1, 20, NrOcorrCodTribMun,
                           s.CodigoTributacaoMunicipio, "Codigo de tributação pelo ISSQN do municipio"));
    no.AppendChild(
        AddNode(tcStr, "#32", "Discriminacao", 1, 2000, 1, TrocarQuebras(s.Discriminacao), "Discriminação do Serviço"));
    no.AppendChild(AddNode(tcStr, "#", "InformacoesComplementares", 1, 255, NrOcorrInformacoesComplemetares,
                           TrocarQuebras(NFSe->InformacoesComplementares)));
    no.AppendChild(GerarCodigoMunicipioServico());
    for (const TXmlNode item : GerarItensServico())
        no.AppendChild(item);
    return no;
}

TXmlNode TNFSeW_ABRASFv1::GerarCodigoMunicipioServico()
{
    return AddNode(tcStr, "#33", "CodigoMunicipio", 1, 7, 1, SoNumeros(NFSe->Servico.CodigoMunicipio),
                   "Código IBGE do município");
}

TXmlNode TNFSeW_ABRASFv1::GerarValores()
{
    const TValores &v = NFSe->Servico.Valores;
    TXmlNode no = CreateElement("Valores");
    const auto valor = [&](std::string_view id, std::string_view tag, int ocorrencias, double numero,
                           std::string_view descricao) {
        no.AppendChild(AddNode(tcDe2, id, tag, 1, 15, ocorrencias, numero, descricao));
    };

    valor("#13", "ValorServicos", 1, v.ValorServicos, "Valor do Serviço");
    valor("#14", "ValorDeducoes", NrOcorrValorDeducoes, v.ValorDeducoes, "Valor das deduções para ISSQN");
    valor("#14", "ValorTotalRecebido", NrOcorrValorTotalRecebido, v.ValorTotalRecebido, "Valor Total Recebido");
    valor("#15", "ValorPis", NrOcorrValorPis, v.ValorPis, "Valor do PIS");
    valor("#16", "ValorCofins", NrOcorrValorCofins, v.ValorCofins, "Valor do COFINS");
    valor("#17", "ValorInss", NrOcorrValorInss, v.ValorInss, "Valor do INSS");
    valor("#18", "ValorIr", NrOcorrValorIr, v.ValorIr, "Valor do IR");
    valor("#19", "ValorCsll", NrOcorrValorCsll, v.ValorCsll, "Valor do CSLL");
    no.AppendChild(AddNode(tcStr, "#20", "IssRetido", 1, 1, 1, FpAOwner->SituacaoTributariaToStr(v.IssRetido),
                           "Indicador de ISS Retido"));
    valor("#21", "ValorIss", NrOcorrValorIss, v.ValorIss, "Valor do Imposto sobre Serviço");
    valor("#22", "ValorIssRetido", NrOcorrValorISSRetido_1, v.ValorIssRetido, "Valor Liquido da NFS-e");
    valor("#23", "OutrasRetencoes", NrOcorrOutrasRet, v.OutrasRetencoes, "Valor de Outras Retenções");
    valor("#24", "BaseCalculo", NrOcorrBaseCalc, v.BaseCalculo, "Valor da Base de Cálculo do ISSQN");
    const bool comAliquota = AliquotaNoSimplesNacional && NFSe->OptanteSimplesNacional == snSim;
    no.AppendChild(AddNode(FormatoAliq, "#25", "Aliquota", 1, 5, comAliquota ? 1 : NrOcorrAliquota,
                           NormatizarAliquota(v.Aliquota, DivAliq100), "Alíquota"));
    valor("#26", "ValorLiquidoNfse", NrOcorrValLiq, v.ValorLiquidoNfse, "Valor Liquido da NFS-e");
    valor("#22", "ValorIssRetido", NrOcorrValorISSRetido_2, v.ValorIssRetido, "Valor Liquido da NFS-e");
    valor("#27", "DescontoIncondicionado", NrOcorrDescIncond, v.DescontoIncondicionado,
          "Valor Desconto Incondicionado");
    valor("#28", "DescontoCondicionado", NrOcorrDescCond, v.DescontoCondicionado, "Valor Desconto Condicionado");
    return no;
}

// ---------------------------------------------------------------- parties

TXmlNode TNFSeW_ABRASFv1::GerarPrestador()
{
    const TIdentificacao &id = NFSe->Prestador.IdentificacaoPrestador;
    TXmlNode no = CreateElement("Prestador");
    no.AppendChild(GerarCNPJ(id.CpfCnpj));
    no.AppendChild(AddNode(tcStr, "#35", "InscricaoMunicipal", 1, 15, 0, id.InscricaoMunicipal, "Inscrição Municipal"));
    return no;
}

TXmlNode TNFSeW_ABRASFv1::GerarTomador()
{
    const TDadosTomador &t = NFSe->Tomador;
    const TIdentificacao &id = t.IdentificacaoTomador;
    if (TomadorVazio())
        return GerarTagTomadorMesmoVazia ? CreateElement("Tomador") : TXmlNode();

    TXmlNode no = CreateElement("Tomador");
    if (!id.CpfCnpj.empty() || !id.InscricaoMunicipal.empty())
        no.AppendChild(GerarIdentificacaoTomador());
    no.AppendChild(AddNode(tcStr, "#38", "RazaoSocial", 1, 115, 0, t.RazaoSocial, "Razão social ou Nome"));
    no.AppendChild(GerarEnderecoTomador());
    no.AppendChild(GerarContatoTomador());
    return no;
}

TXmlNode TNFSeW_ABRASFv1::GerarIdentificacaoTomador()
{
    TXmlNode no = TNFSeW_ABRASF::GerarIdentificacaoTomador();
    no.AppendChild(AddNode(tcStr, "#39", "Nif", 1, 40, 0, NFSe->Tomador.IdentificacaoTomador.Nif, "NIF"));
    return no;
}

TXmlNode TNFSeW_ABRASFv1::GerarEnderecoTomador()
{
    const TEndereco &e = NFSe->Tomador.Endereco;
    if (EnderecoDoTomadorVazio())
        return {};
    TXmlNode no = CreateElement("Endereco");
    no.AppendChild(AddNode(tcStr, "#39", "Endereco", 1, 125, 0, e.Endereco, "Logradouro"));
    no.AppendChild(AddNode(tcStr, "#40", "Numero", 1, 10, 0, e.Numero, "Número do Logradouro"));
    no.AppendChild(AddNode(tcStr, "#41", "Complemento", 1, 60, NrOcorrComplTomador, e.Complemento, "Complemento"));
    no.AppendChild(AddNode(tcStr, "#42", "Bairro", 1, 60, 0, e.Bairro, "Bairro"));
    for (const TXmlNode parte : GerarMunicipioUFPaisTomador())
        no.AppendChild(parte);
    no.AppendChild(AddNode(tcStr, "#45", "Cep", 8, 8, 0, SoNumeros(e.CEP), "CEP"));
    return no;
}

std::vector<TXmlNode> TNFSeW_ABRASFv1::GerarMunicipioUFPaisTomador()
{
    const TEndereco &e = NFSe->Tomador.Endereco;
    const std::string municipio = SoNumeros(e.CodigoMunicipio);
    std::vector<TXmlNode> partes(3);
    partes[0] = AddNode(tcStr, "#43", "CodigoMunicipio", 7, 7, 0, municipio, "Código IBGE do município");
    partes[1] = AddNode(tcStr, "#44", "Uf", 2, 2, 0, e.UF, "Sigla da UF");
    if (municipio == "9999999" || NrOcorrCodigoPaisTomador == 1)
        partes[2] = AddNode(tcInt, "#45", "CodigoPais", 4, 4, NrOcorrCodigoPaisTomador, e.CodigoPais, "Código do País");
    return partes;
}

TXmlNode TNFSeW_ABRASFv1::GerarIntermediarioServico()
{
    const TDadosIntermediario &i = NFSe->Intermediario;
    if (i.RazaoSocial.empty() && i.Identificacao.CpfCnpj.empty())
        return {};
    TXmlNode no = CreateElement("IntermediarioServico");
    no.AppendChild(AddNode(tcStr, "#48", "RazaoSocial", 1, 115, 1, i.RazaoSocial, "Razão social ou Nome"));
    no.AppendChild(GerarCPFCNPJ(i.Identificacao.CpfCnpj));
    no.AppendChild(AddNode(tcStr, "#50", "InscricaoMunicipal", 1, 15, 0, i.Identificacao.InscricaoMunicipal,
                           "Inscrição Municipal"));
    return no;
}

TXmlNode TNFSeW_ABRASFv1::GerarConstrucaoCivil()
{
    const TDadosConstrucaoCivil &c = NFSe->ConstrucaoCivil;
    if (c.CodigoObra.empty())
        return {};
    TXmlNode no = CreateElement(TagConstrucaoCivil);
    no.AppendChild(AddNode(tcStr, "#51", "CodigoObra", 1, 15, 1, c.CodigoObra, "Código da Obra"));
    no.AppendChild(AddNode(tcStr, "#52", "Art", 1, 15, 1, c.Art, "Arte"));
    return no;
}
