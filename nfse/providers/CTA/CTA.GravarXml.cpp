#include "nfse/providers/CTA/CTA.h"
#include "dfe/DFeTexto.h"
#include "nfse/model/ElementoXml.h"

namespace {

constexpr TCodigo<TTipoPessoa> TiposDeTomador[] = {
    {tpPJdoMunicipio, "1"}, {tpPJforaMunicipio, "1"}, {tpPJforaPais, "1"}, {tpPF, "2"}};

} // namespace

bool TNFSeW_CTA200::GerarXml()
{
    TElementoXml raiz(*this, "Rps");
    Document.SetRoot(raiz);
    raiz.Grupo(GerarIdentificacaoRps());
    FpValorTotalDosServicos = 0;
    for (std::size_t i = 0; i < MaximoDeItens; ++i)
        raiz.Grupo(GerarServico(i));
    VerificarOcorrencias("#1", "Servico", NFSe->Servico.ItemServico.Count(), MaximoDeItens);
    raiz.Grupo(GerarValores());
    raiz.Grupo(GerarInformacoes());
    raiz.Grupo(GerarValoresRetencoes());
    raiz.Texto("Observacoes", 190, 1, NFSe->OutrasInformacoes);
    raiz.Grupo(GerarTomador());
    raiz.Grupo(GerarEndereco());
    return true;
}

TXmlNode TNFSeW_CTA200::GerarIdentificacaoRps()
{
    const TNFSe &n = *NFSe;
    constexpr std::string_view Emissao = "Data e Hora de Emissão";
    TElementoXml no(*this, "IdentificacaoRps", "#2");
    no.Grupo(AddNode(tcStr, "#1", "Numero", 1, 15, 1, SoNumeros(n.IdentificacaoRps.Numero), "Numero do RPS"));
    no.Campo(tcDatHor, "DataDeEmissao", 19, 19, 1, n.DataEmissaoRps, Emissao);
    no.Campo(tcStr, "Competencia", 7, 7, 1, DataParaTexto(n.Competencia, "mm-yyyy"), Emissao);
    no.Campo(tcStr, "LocalDaPrestacao", 7, 7, 1, n.Servico.CodigoMunicipio, Emissao);
    no.Campo(tcInt, "LocalDoRecolhimento", 7, 7, 1, n.Servico.MunicipioIncidencia, Emissao);
    no.Campo(tcStr, "CodigoDaObra", 6, 6, 1, n.ConstrucaoCivil.CodigoObra, Emissao);
    no.Grupo(
        AddNode(tcStr, "#3", "TipoDeTributacao", 1, 1, 1, FpAOwner->TipoTributacaoRPSToStr(TributacaoOuRetencao())));
    return no;
}

TXmlNode TNFSeW_CTA200::GerarServico(std::size_t indice)
{
    const TItemServicoCollection &itens = NFSe->Servico.ItemServico;
    const TItemServicoCollectionItem item = indice < itens.Count() ? itens.Items[indice] : TItemServicoCollectionItem();
    const double total = Arredondar(item.Quantidade * item.ValorUnitario);
    const auto [quantidade, valorUnitario] = ctaconsult::QuantidadeInteira(item, total);
    FpValorTotalDosServicos += total;

    TElementoXml no(*this, "Servico" + std::to_string(indice + 1));
    no.Campo(tcInt, "QuantidadeDoItem", 1, 10, 1, quantidade);
    no.Texto("DescritivoDoItem", 60, 1, item.Descricao);
    no.Valor("ValorUnitarioDoItem", 1, valorUnitario);
    no.Valor("ValorTotalDoItem", 1, total);
    return no;
}

TXmlNode TNFSeW_CTA200::GerarValores()
{
    const TValores &v = NFSe->Servico.Valores;
    const double carga = v.ValorLiquidoNfse > 0 ? v.ValorTotalTributos / v.ValorLiquidoNfse * 100 : 0;
    constexpr std::string_view Imposto = "Valor do Imposto sobre Serviço";
    TElementoXml no(*this, "Valores");
    no.Valor("ValorTotalDosServicos", 1, FpValorTotalDosServicos);
    no.Valor("ValorDeducoes", 1, v.ValorDeducoes);
    no.Valor("DescontoIncondicionado", 1, v.DescontoIncondicionado, "Valor Desconto Incondicionado");
    no.Valor("DescontoCondicionado", 1, v.DescontoCondicionado, "Valor Desconto Condicionado");
    no.Valor("BaseDeCalculoDoISS", 1, v.BaseCalculo);
    no.Campo(tcDe2, "Aliquota", 1, 5, 1, v.Aliquota, "Alíquota");
    no.Valor("ValorIss", 1, v.ValorIss, Imposto);
    no.Valor("ValorLiquidoNota", 1, v.ValorLiquidoNfse, Imposto);
    no.Valor("CargaTributariaTotal", 1, carga, Imposto);
    no.Valor("ValorCargaTributariaTotal", 1, v.ValorTotalTributos, Imposto);
    return no;
}

TXmlNode TNFSeW_CTA200::GerarInformacoes()
{
    const TDadosServico &s = NFSe->Servico;
    TElementoXml no(*this, "Informacoes");
    no.Texto("IssRetido", 1, 1, FpAOwner->SituacaoTributariaToStr(s.Valores.IssRetido), "Indicador de ISS Retido");
    no.Texto("ResponsavelRecolhimento", 1, 1, FpAOwner->ResponsavelRetencaoToStr(s.ResponsavelRetencao),
             "Indicador de Responsável pela Retenção");
    no.Texto("ItemListaServico", 8, NrOcorrItemListaServico, FormatarItemServico(s.ItemListaServico, FormItemLServico),
             "Código do Item da Lista Prestação de Serviços");
    no.Texto("ClassificacaoCNAE", 9, 1, SoNumeros(s.CodigoCnae), "Classificação Nacional de Atividades Econômicas");
    no.Grupo(AddNode(tcStr, "#31", "CodigoTributacaoMunicipio", 1, 20, 1, s.CodigoTributacaoMunicipio,
                     "Codigo de tributação pelo ISSQN do municipio"));
    return no;
}

TXmlNode TNFSeW_CTA200::GerarValoresRetencoes()
{
    const TValores &v = NFSe->Servico.Valores;
    TElementoXml no(*this, "ValoresRetencoes");
    no.Valor("AliquotaPIS", 1, v.AliquotaPis, "Alíquota");
    no.Valor("ValorPIS", 1, v.ValorPis, "Valor do PIS");
    no.Valor("AliquotaCOFINS", 1, v.AliquotaCofins, "Alíquota");
    no.Valor("ValorCOFINS", 1, v.ValorCofins, "Valor do COFINS");
    no.Valor("AliquotaCSLL", 1, v.AliquotaCsll, "Alíquota");
    no.Valor("ValorCSLL", 1, v.ValorCsll, "Valor do CSLL");
    no.Valor("BaseCalculoINSS", 1, v.BaseCalculo);
    no.Valor("AliquotaINSS", 1, v.AliquotaInss, "Alíquota");
    no.Valor("ValorINSS", 1, v.ValorInss, "Valor do INSS");
    no.Valor("AliquotaIR", 1, v.AliquotaIr, "Alíquota");
    no.Valor("ValorIR", 1, v.ValorIr, "Valor do IR");
    return no;
}

TXmlNode TNFSeW_CTA200::GerarTomador()
{
    const TIdentificacao &identificacao = NFSe->Tomador.IdentificacaoTomador;
    TElementoXml no(*this, "Tomador");
    no.Texto("Tipo", 1, 1, EnumeradoParaTexto(identificacao.Tipo, TiposDeTomador));
    no.Texto("CpfCnpj", 14, 1, identificacao.CpfCnpj);
    no.Texto("InscricaoMunicipal", 15, 1, identificacao.InscricaoMunicipal, "Inscrição Municipal");
    no.Texto("InscricaoEstadual", 20, 1, identificacao.InscricaoEstadual, "Inscrição Estadual");
    no.Texto("RazaoSocial", 115, 0, NFSe->Tomador.RazaoSocial, "Razão social ou Nome");
    return no;
}

TXmlNode TNFSeW_CTA200::GerarEndereco()
{
    const TEndereco &e = NFSe->Tomador.Endereco;
    const TContato &contato = NFSe->Tomador.Contato;
    TElementoXml no(*this, "Endereco");
    no.Texto("TipoLogradouro", 50, 1, e.TipoLogradouro, "Logradouro");
    no.Texto("Logradouro", 125, 1, e.Endereco, "Logradouro");
    no.Texto("Numero", 10, 1, e.Numero, "Número do Logradouro");
    no.Texto("Complemento", 60, 1, e.Complemento, "Complemento");
    no.Texto("Bairro", 60, 1, e.Bairro, "Bairro");
    no.Campo(tcStr, "CodigoMunicipio", 7, 7, 1, SoNumeros(e.CodigoMunicipio), "Código IBGE do município");
    no.Campo(tcStr, "Uf", 2, 2, 1, e.UF, "Sigla da UF");
    no.Campo(tcInt, "CodigoPais", 4, 4, 1, e.CodigoPais, "Código do País");
    no.Campo(tcStr, "Cep", 8, 8, 1, SoNumeros(e.CEP), "CEP");
    no.Texto("TelefoneContatoTomador", 11, 1, SoNumeros(contato.Telefone), "Telefone");
    no.Texto("EmailTomador", 80, 1, contato.Email, "Endereço de E-mail");
    return no;
}
