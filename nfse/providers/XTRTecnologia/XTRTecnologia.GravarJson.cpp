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
    for (const auto &[nome, campo] : xtr::Valores)
        json.Definir(nome, n.Servico.Valores.*campo);
    json.Definir("valor_materiais", 0);
    json.Definir("codigo_obra", n.ConstrucaoCivil.CodigoObra);
    json.Definir("nr_art", n.ConstrucaoCivil.Art);
    json.Definir("motivo_canc", "");
    json.Definir("itens", GerarItens(n.Servico.ItemServico));
    ConteudoTxt = {json.Json()};
    return true;
}
