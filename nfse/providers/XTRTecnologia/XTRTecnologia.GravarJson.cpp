#include "nfse/providers/XTRTecnologia/XTRTecnologia.h"

#include "dfe/DFeJson.h"
#include "dfe/DFeTexto.h"

namespace {

void GerarTomador(TJsonValor &json, const TDadosTomador &t)
{
    json.Definir("nome_tomador", t.RazaoSocial);
    json.Definir("tinscricao", t.IdentificacaoTomador.InscricaoMunicipal);
    json.Definir("tcnpjcpf", t.IdentificacaoTomador.CpfCnpj);
    json.Definir("tlogradouro", t.Endereco.Endereco);
    json.Definir("tnumero", t.Endereco.Numero);
    json.Definir("tcomplemento", t.Endereco.Complemento);
    json.Definir("tbairro", t.Endereco.Bairro);
    json.Definir("tcidade", t.Endereco.xMunicipio);
    json.Definir("tuf", t.Endereco.UF);
    json.Definir("tcep", TextoParaInteiro(SoNumeros(t.Endereco.CEP)));
    json.Definir("temail", t.Contato.Email);
    json.Definir("tfone", t.Contato.Telefone);
}

void GerarValores(TJsonValor &json, const TValores &v)
{
    json.Definir("valor_base", v.BaseCalculo);
    json.Definir("valor_desc", v.DescontoCondicionado);
    json.Definir("valor_desci", v.DescontoIncondicionado);
    json.Definir("aliquota_iss", v.Aliquota);
    json.Definir("valor_iss", v.ValorIss);
    json.Definir("valor_outros", v.ValorDeducoes);
    json.Definir("valor_inss", v.ValorInss);
    json.Definir("valor_ir", v.ValorIr);
    json.Definir("valor_pis", v.ValorPis);
    json.Definir("valor_cofins", v.ValorCofins);
    json.Definir("valor_csll", v.ValorCsll);
    json.Definir("valor_materiais", 0);
}

TJsonValor GerarItens(const TItemServicoCollection &itens)
{
    TJsonValor lista = TJsonValor::Lista();
    for (const TItemServicoCollectionItem &item : itens) {
        TJsonValor json;
        json.Definir("item", lista.Quantidade() + 1);
        json.Definir("descricao", item.Descricao);
        json.Definir("valor_total", item.ValorTotal);
        json.Definir("tributavel", item.Tributavel == snSim ? "S" : "N");
        lista.Adicionar(std::move(json));
    }
    return lista;
}

} // namespace

bool TNFSeW_XTRTecnologia::GerarXml()
{
    const TNFSe &n = *NFSe;
    const TDataHora competencia = n.Competencia.Vazia() ? n.DataEmissao : n.Competencia;
    TJsonValor json;
    json.Definir("userid", Usuario);
    json.Definir("token", ChaveAcesso);
    json.Definir("id", 0);
    json.Definir("nr_nota", 0);
    json.Definir("ano", competencia.Ano());
    json.Definir("mes", competencia.Mes());
    json.Definir("data_emissao", DataParaTexto(n.DataEmissao, "dd/mm/yyyy hh:nn:ss"));
    json.Definir("valor_nota", n.Servico.Valores.ValorServicos);
    json.Definir("obs", n.OutrasInformacoes);
    json.Definir("cod_issqn", SoNumeros(n.Servico.ItemListaServico));
    json.Definir("cod_cnae", n.Servico.CodigoCnae);
    json.Definir("modalidade", FpAOwner->TipoTributacaoRPSToStr(n.TipoTributacaoRPS));
    json.Definir("nrrps", TextoParaInteiro(n.IdentificacaoRps.Numero));
    json.Definir("nrnotasub", "");
    json.Definir("local", n.Servico.MunicipioPrestacaoServico);
    GerarTomador(json, n.Tomador);
    GerarValores(json, n.Servico.Valores);
    json.Definir("codigo_obra", n.ConstrucaoCivil.CodigoObra);
    json.Definir("nr_art", n.ConstrucaoCivil.Art);
    json.Definir("motivo_canc", "");
    json.Definir("itens", GerarItens(n.Servico.ItemServico));
    ConteudoTxt = {json.Json()};
    return true;
}
