#include "nfse/providers/eISS/eISS.h"

#include "dfe/DFeJson.h"
#include "dfe/DFeTexto.h"

namespace {

TJsonValor GerarEndereco(const TEndereco &e)
{
    TJsonValor json;
    json.Definir("Logradouro", e.Endereco);
    json.Definir("Numero", e.Numero);
    json.Definir("Complemento", e.Complemento);
    json.Definir("Bairro", e.Bairro);
    json.Definir("Cep", TextoParaInteiro(SoNumeros(e.CEP)));
    json.Definir("Cidade", e.xMunicipio);
    json.Definir("Estado", e.UF);
    json.Definir("Pais", e.xPais);
    return json;
}

TJsonValor GerarTomador(const TDadosTomador &t)
{
    const TIdentificacao &id = t.IdentificacaoTomador;
    const char *tipo = id.Tipo == tpPF ? "1" : id.Tipo == tpPJforaPais ? "3" : "2";
    TJsonValor json;
    json.Definir("Ccm", id.InscricaoMunicipal);
    json.Definir("Documento", TJsonValor().Definir("Tipo", tipo).Definir("Valor", id.CpfCnpj));
    json.Definir("Nome", t.RazaoSocial);
    json.Definir("RgIe", id.InscricaoEstadual);
    json.Definir("Telefone", t.Contato.Telefone);
    json.Definir("Email", t.Contato.Email);
    json.Definir("Endereco", GerarEndereco(t.Endereco));
    return json;
}

TJsonValor GerarItens(const TItemServicoCollection &itens)
{
    TJsonValor lista = TJsonValor::Lista();
    for (const TItemServicoCollectionItem &item : itens) {
        TJsonValor json;
        json.Definir("Quantidade", item.Quantidade);
        json.Definir("ValorUnitario", item.ValorUnitario);
        json.Definir("Descricao", item.Descricao);
        lista.Adicionar(std::move(json));
    }
    return lista;
}

} // namespace

bool TNFSeW_eISS::GerarXml()
{
    const TNFSe &n = *NFSe;
    TJsonValor json;
    json.Definir("MesPrestacao", n.DataEmissao.Mes());
    json.Definir("AnoPrestacao", n.DataEmissao.Ano());
    json.Definir("CodigoServico", n.Servico.ItemListaServico);
    json.Definir("CodigoIbgeMunicipioPrestacao", TextoParaInteiro(n.Prestador.Endereco.CodigoMunicipio));
    json.Definir("Vencimento", DataParaTexto(n.DataEmissao, "dd/mm/yyyy"));
    json.Definir("ForaDoMunicipio", n.Prestador.Endereco.CodigoMunicipio != n.Tomador.Endereco.CodigoMunicipio);
    for (const auto &[nome, campo] : eiss::Valores)
        json.Definir(nome, n.Servico.Valores.*campo);
    json.Definir("Tributacao", FpAOwner->TributacaoToStr(n.Servico.Tributacao));
    json.Definir("PercentualIbpt", 0);
    json.Definir("Observacoes", n.OutrasInformacoes);
    json.Definir("PaisPrestacao", n.Servico.CodigoPais);
    json.Definir("CodigoArt", n.ConstrucaoCivil.Art);
    json.Definir("MatriculaCei", n.ConstrucaoCivil.nCei);
    json.Definir("Correlacao", n.IdentificacaoRps.Numero);
    json.Definir("Tomador", GerarTomador(n.Tomador));
    json.Definir("TomadorPais", n.Tomador.Endereco.xPais);
    json.Definir("Itens", GerarItens(n.Servico.ItemServico));
    ConteudoTxt = {RemoverAcentos(TJsonValor().Definir("NotaFiscal", std::move(json)).Json())};
    return true;
}
