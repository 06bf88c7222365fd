#include "nfse/providers/SigISSWeb/SigISSWeb.h"
#include "nfse/model/ElementoXml.h"

using namespace sigissweb;

namespace {

void GerarCampos(TElementoXml &no, const TCampos &campos)
{
    for (const TCampo &campo : campos)
        no.Campo(tcStr, campo.Nome, campo.Minimo, campo.Maximo, campo.Ocorrencias, campo.Valor);
}

const char *Exterior(int codigoPais, std::string_view uf)
{
    return TNFSeWClass::NoExterior(codigoPais, uf) ? "1" : "0";
}

const char *Pessoa(std::string_view documento) { return documento.size() == 14 ? "J" : "F"; }

} // namespace

bool TNFSeW_SigISSWeb::GerarXml()
{
    Opcoes.DecimalChar = ",";
    const TNFSe &n = *NFSe;
    TElementoXml no(*this, "notafiscal");
    Document.SetRoot(no);
    no.Campo(tcStr, "cnpj_cpf_prestador", 11, 14, 1, n.Prestador.IdentificacaoPrestador.CpfCnpj);
    GerarTomador(no);
    GerarServico(no);
    no.Texto("sistema_gerador", 60, 1, n.verAplic);
    no.Texto("serie_rps", 10, 1, n.IdentificacaoRps.Serie);
    no.Texto("rps", 10, 1, n.IdentificacaoRps.Numero);
    no.Texto("codigo_nbs", 12, 1, n.Servico.CodigoNBS);
    no.Texto("exterior_prestacao_servico", 1, 1, Exterior(n.Servico.CodigoPais, n.Servico.UFPrestacao));
    no.Texto("pais_local_prest", 60, 1, n.Servico.xPais);
    no.Texto("cidade_local_prest", 60, 1, n.Servico.MunicipioPrestacaoServico);
    no.Campo(tcStr, "uf_local_prest", 2, 2, 1, n.Servico.UFPrestacao);
    GerarConstrucaoCivil(no);
    GerarIntermediario(no);
    GerarIBSCBS(no);
    GerarDestinatario(no);
    return true;
}

void TNFSeW_SigISSWeb::GerarTomador(TElementoXml &no)
{
    const TIdentificacao &i = NFSe->Tomador.IdentificacaoTomador;
    no.Texto("exterior_dest", 1, 1, i.Nif.empty() ? "0" : "1");
    no.Campo(tcStr, "cnpj_cpf_destinatario", 11, 14, 1, i.Nif.empty() ? i.CpfCnpj : i.Nif);
    no.Texto("pessoa_destinatario", 1, 1, i.Tipo == tpPF ? "F" : "J");
    GerarCampos(no, CamposDoTomador(NFSe->Tomador));
}

void TNFSeW_SigISSWeb::GerarServico(TElementoXml &no)
{
    const TDadosServico &s = NFSe->Servico;
    const TValores &v = s.Valores;
    no.Valor("valor_nf", 1, v.ValorServicos);
    no.Valor("deducao", 1, v.ValorDeducoes);
    no.Valor("valor_servico", 1, v.IssRetido == stRetencao ? v.ValorServicos - v.ValorDeducoes : v.ValorLiquidoNfse);
    no.Campo(tcDatVcto, "data_emissao", 10, 10, 1, NFSe->DataEmissao);
    no.Texto("forma_de_pagamento", 100, 1, s.xFormaPagamento);
    no.Texto("descricao", 100, 1, TrocarQuebras(s.Discriminacao));
    no.Texto("id_codigo_servico", 5, 1, FormatarItemServico(s.ItemListaServico, FormItemLServico));
    no.Texto("cancelada", 1, 1, "N");
    no.Texto("iss_retido", 1, 1, EnumeradoParaTexto(v.IssRetido, CodigosIssRetido));
    no.Valor("aliq_iss", 1, v.Aliquota);
    no.Valor("valor_iss", 1, v.ValorIss);
    for (const TTributo &tributo : Tributos) {
        const std::string nome = tributo.Nome;
        no.Valor("bc_" + nome, 1, v.*tributo.Valor > 0 ? v.BaseCalculo : 0);
        no.Valor("aliq_" + nome, 1, v.*tributo.Aliquota);
        no.Valor("valor_" + nome, 1, v.*tributo.Valor);
    }
}

void TNFSeW_SigISSWeb::GerarConstrucaoCivil(TElementoXml &no)
{
    TDadosConstrucaoCivil &obra = NFSe->ConstrucaoCivil;
    if (obra.Endereco.Endereco.empty())
        return;
    GerarCampos(no, CamposDaObra(obra));
    no.Texto("exterior_obra", 1, 1, Exterior(obra.Endereco.CodigoPais, obra.Endereco.UF));
    no.Texto("cidade_exterior_obra", 60, 1, "");
    no.Texto("estado_regiao_exterior_obra", 60, 1, "");
}

void TNFSeW_SigISSWeb::GerarIntermediario(TElementoXml &no)
{
    TDadosIntermediario &i = NFSe->Intermediario;
    if (i.Identificacao.CpfCnpj.empty())
        return;
    no.Texto("cnpj_cpf_intermediario", 14, 1, i.Identificacao.CpfCnpj);
    no.Texto("pessoa_intermediario", 1, 1, Pessoa(i.Identificacao.CpfCnpj));
    no.Texto("exterior_intermediario", 1, 1, Exterior(i.Endereco.CodigoPais, i.Endereco.UF));
    GerarCampos(no, CamposDoIntermediario(i));
}

void TNFSeW_SigISSWeb::GerarIBSCBS(TElementoXml &no)
{
    const TIBSCBSDPS &d = NFSe->IBSCBS;
    const std::string &classificacao = d.valores.trib.gIBSCBS.cClassTrib;
    if (d.dest.xNome.empty() && classificacao.empty())
        return;
    const bool retido = NFSe->Servico.Valores.tribFed.tpRetPisCofins == trpcRetido;
    no.Campo(tcStr, "c_classtrib", 6, 6, 1, classificacao);
    no.Campo(tcStr, "ind_op", 6, 6, 1, d.cIndOp);
    no.Texto("exterior_op", 1, 1, IndicadorParaTexto(d.OperExterior));
    no.Campo(tcStr, "uf_local_op", 2, 2, 1, d.OperUF);
    no.Campo(tcStr, "n_retencao_piscofins", 2, 2, 1, retido ? "0" : "1");
    no.Texto("cidade_local_op", 60, 1, d.OperxCidade);
    no.Texto("consumo_pessoal", 1, 1, IndicadorParaTexto(d.ConsumoPessoal));
}

void TNFSeW_SigISSWeb::GerarDestinatario(TElementoXml &no)
{
    const TDadosdaPessoa &dest = NFSe->IBSCBS.dest;
    if (dest.xNome.empty())
        return;
    std::string uf;
    const std::string cidade = ObterNomeMunicipioUF(dest.ender.endNac.cMun, uf);
    no.Texto("pessoa_destinatario_cbsibs", 1, 1, Pessoa(dest.CNPJCPF));
    no.Texto("cnpj_cpf_destinatario_cbsibs", 14, 1, dest.CNPJCPF);
    no.Texto("ie_destinatario_cbsibs", 14, 1, dest.IE);
    no.Texto("im_destinatario_cbsibs", 14, 1, dest.IM);
    no.Texto("razao_social_destinatario_cbsibs", 60, 1, dest.xNome);
    no.Texto("endereco_destinatario_cbsibs", 60, 1, dest.ender.xLgr);
    no.Texto("numero_ende_destinatario_cbsibs", 60, 1, dest.ender.nro);
    no.Texto("complemento_ende_destinatario_cbsibs", 60, 1, dest.ender.xCpl);
    no.Texto("bairro_destinatario_cbsibs", 60, 1, dest.ender.xBairro);
    no.Texto("cep_destinatario_cbsibs", 60, 1, dest.ender.endNac.CEP);
    no.Texto("cidade_destinatario_cbsibs", 60, 1, cidade);
    no.Texto("uf_destinatario_cbsibs", 60, 1, uf);
    no.Texto("pais_destinatario_cbsibs", 60, 1, dest.xPais);
    no.Texto("email_destinatario_cbsibs", 60, 1, dest.email);
}
