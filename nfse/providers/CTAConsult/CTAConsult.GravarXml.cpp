#include "nfse/providers/CTAConsult/CTAConsult.h"
#include "dfe/DFeTexto.h"
#include "nfse/layouts/proprios/CTAConsult.h"
#include "nfse/model/ElementoXml.h"
#include "nfse/tables/CodigosMunicipios.h"

bool TNFSeW_CTAConsult::GerarXml()
{
    TElementoXml raiz(*this, "nfse");
    Document.SetRoot(raiz);
    raiz.Grupo(GerarPrestador());
    raiz.Grupo(GerarTomador());
    raiz.Grupo(GerarIntermediador());
    raiz.Grupo(GerarAtividadeExecutada());
    raiz.Grupo(GerarDeducoes());
    raiz.Grupo(GerarDetalhamentoNota());
    return true;
}

template <class TPessoa> void TNFSeW_CTAConsult::GerarPessoa(TElementoXml &no, const TIdentificacao &identificacao,
                                                             const TPessoa &pessoa, int ocorrencias)
{
    const bool fisica = identificacao.CpfCnpj.size() < 14;
    no.Texto("tipoPessoa", 1, 1, fisica ? "1" : "2");
    if (fisica)
        no.Campo(tcStr, "cpf", 11, 11, 1, identificacao.CpfCnpj);
    else
        no.Campo(tcStr, "cnpj", 14, 14, 1, identificacao.CpfCnpj);
    no.Texto("inscricaoMunicipal", 16, ocorrencias, identificacao.InscricaoMunicipal);
    no.Texto("razaoSocial", 60, 1, pessoa.RazaoSocial);
    no.Grupo(GerarEndereco(pessoa.Endereco));
    no.Texto("email", 100, ocorrencias, pessoa.Contato.Email);
    no.Texto("telefoneDdd", 2, ocorrencias, pessoa.Contato.DDD);
    no.Texto("telefoneNumero", 10, ocorrencias, pessoa.Contato.Telefone);
}

TXmlNode TNFSeW_CTAConsult::GerarPrestador()
{
    TElementoXml no(*this, "prestador");
    GerarPessoa(no, NFSe->Prestador.IdentificacaoPrestador, NFSe->Prestador, 1);
    return no;
}

TXmlNode TNFSeW_CTAConsult::GerarTomador()
{
    const TDadosTomador &t = NFSe->Tomador;
    const bool identificado = !t.IdentificacaoTomador.CpfCnpj.empty();
    TElementoXml no(*this, "tomador");
    no.Texto("tomadorIdentificado", 1, 1, identificado ? "1" : "2");
    if (identificado) {
        GerarPessoa(no, t.IdentificacaoTomador, t, 0);
        no.Texto("apelido", 60, 0, t.NomeFantasia);
    }
    return no;
}

TXmlNode TNFSeW_CTAConsult::GerarIntermediador()
{
    if (NFSe->Intermediario.Identificacao.CpfCnpj.empty())
        return {};
    TElementoXml no(*this, "intermediador");
    GerarPessoa(no, NFSe->Intermediario.Identificacao, NFSe->Intermediario, 1);
    return no;
}

// "codigoMunipio" and "valotTotalNota" are the service's spelling.
TXmlNode TNFSeW_CTAConsult::GerarEndereco(const TEndereco &endereco)
{
    TElementoXml no(*this, "endereco");
    no.Texto("logradouro", 60, 1, endereco.Endereco + ", " + endereco.Numero);
    no.Texto("complemento", 60, 1, endereco.Complemento);
    no.Texto("bairro", 60, 1, endereco.Bairro);
    no.Texto("cep", 8, 1, endereco.CEP);
    no.Texto("codigoMunipio", 5, 1, CodIBGEToCodTOM(endereco.CodigoMunicipio));
    no.Texto("descricaoMunicipio", 60, 1, endereco.xMunicipio);
    no.Campo(tcStr, "codigoEstado", 2, 2, 1, endereco.UF);
    no.Campo(tcStr, "descricaoEstado", 2, 2, 1, endereco.UF);
    return no;
}

TXmlNode TNFSeW_CTAConsult::GerarAtividadeExecutada()
{
    const TDadosServico &s = NFSe->Servico;
    TElementoXml local(*this, "localPrestacao");
    local.Campo(tcStr, "codigoEstado", 2, 2, 1, s.UFPrestacao);
    local.Campo(tcStr, "descricaoEstado", 2, 2, 1, s.UFPrestacao);
    local.Texto("codigoMunipio", 5, 1, CodIBGEToCodTOM(s.CodigoMunicipio));
    local.Texto("descricaoMunicipio", 60, 1, s.MunicipioPrestacaoServico);

    TElementoXml no(*this, "atividadeExecutada");
    no.Texto("codigoServico", 5, 1, SoNumeros(s.ItemListaServico));
    no.Texto("descricaoServico", 100, 1, TrocarQuebras(s.Discriminacao));
    no.Texto("codigoAtividade", 20, 1, s.CodigoCnae);
    no.Texto("descricaoAtividade", 100, 1, s.Descricao);
    no.Grupo(local);
    no.Texto("tipoTributacao", 1, 1, FpAOwner->TributacaoToStr(s.Tributacao));
    no.Texto("tipoRecolhimento", 1, 1, NFSe->TipoRecolhimento);
    no.Campo(tcDe4, "aliquota", 1, 7, 1, s.Valores.Aliquota);
    return no;
}

TXmlNode TNFSeW_CTAConsult::GerarDeducoes()
{
    TElementoXml no(*this, "deducoes");
    no.Texto("tipo", 1, 1, FpAOwner->TipoDeducaoToStr(NFSe->Servico.Valores.TipoDeducao));
    return no;
}

TXmlNode TNFSeW_CTAConsult::GerarDetalhamentoNota()
{
    TElementoXml no(*this, "detalhamentoNota");
    no.Texto("descricaoNota", 256, 1, TrocarQuebras(NFSe->Servico.Discriminacao));
    no.Grupo(GerarItensServico());
    no.Grupo(GerarTotais());
    no.Grupo(GerarImpostosFederais());
    return no;
}

TXmlNode TNFSeW_CTAConsult::GerarItensServico()
{
    TElementoXml lista(*this, "itensServico");
    int numero = 0;
    for (const TItemServicoCollectionItem &item : NFSe->Servico.ItemServico) {
        const auto [quantidade, valorUnitario] = ctaconsult::QuantidadeInteira(item, item.ValorTotal);
        TElementoXml no(*this, CriarNumerado("item", ++numero));
        no.Texto("tributavel", 5, 1, FpAOwner->SimNaoToStr(item.Tributavel));
        no.Texto("descricao", 60, 1, item.Descricao);
        no.Campo(tcInt, "quantidade", 1, 4, 1, quantidade);
        no.Valor("valorUnitario", 1, valorUnitario);
        no.Valor("valorTotal", 1, item.ValorTotal);
        lista.Grupo(no);
    }
    VerificarOcorrencias("#", "item", NFSe->Servico.ItemServico.Count(), 99);
    return lista;
}

TXmlNode TNFSeW_CTAConsult::GerarTotais()
{
    const TValores &v = NFSe->Servico.Valores;
    TElementoXml no(*this, "totais");
    no.Valor("valotTotalNota", 1, v.ValorLiquidoNfse);
    no.Valor("valorTotalServico", 1, v.ValorServicos);
    no.Valor("valorTotalDeducao", 1, v.ValorDeducoes);
    no.Valor("valorTotalISS", 1, v.ValorIss);
    no.Valor("valorReducaoBC", 1, v.ValorDeducoes);
    return no;
}

TXmlNode TNFSeW_CTAConsult::GerarImpostosFederais()
{
    const TImpostoCollection &impostos = NFSe->Servico.Imposto;
    if (impostos.Count() == 0)
        return {};
    TElementoXml lista(*this, "impostosFederais");
    int numero = 0;
    for (const TImpostoCollectionItem &imposto : impostos) {
        TElementoXml no(*this, CriarNumerado("imposto", ++numero));
        no.Campo(tcInt, "codigoImposto", 1, 4, 1, imposto.Codigo);
        no.Texto("descricaoImposto", 60, 1, imposto.Descricao);
        no.Campo(tcDe4, "aliquota", 1, 8, 1, imposto.Aliquota);
        no.Valor("valorImposto", 1, imposto.Valor);
        lista.Grupo(no);
    }
    VerificarOcorrencias("#", "imposto", impostos.Count(), 99);
    return lista;
}

TXmlNode TNFSeW_CTAConsult::CriarNumerado(std::string_view nome, int numero)
{
    TXmlNode no = CreateElement(nome);
    no.SetAttribute("nItem", std::to_string(numero));
    return no;
}
