#include "nfse/providers/Bauhaus/Bauhaus.h"

#include "dfe/DFeTexto.h"
#include "nfse/layouts/proprios/DadosNota.h"
#include "nfse/model/NFSeXTabelas.h"

namespace {

TJsonValor GerarAtividade(const TDadosServico &servico)
{
    TJsonValor json;
    json.Definir("Codigo", TextoParaInteiro(servico.CodigoTributacaoMunicipio));
    json.Definir("CodigoCnae", servico.CodigoCnae);
    json.Definir("CodigoLc116", servico.ItemListaServico);
    return json;
}

TJsonValor GerarEndereco(const TEndereco &endereco)
{
    TJsonValor json;
    json.Definir("Logradouro", endereco.Endereco);
    json.Definir("Numero", endereco.Numero);
    json.Definir("Complemento", endereco.Complemento);
    json.Definir("Bairro", endereco.Bairro);
    json.Definir("Municipio", TextoParaInteiro(endereco.CodigoMunicipio));
    json.Definir("Cep", TextoParaInteiro(SoNumeros(endereco.CEP)));
    return json;
}

TJsonValor GerarTomador(const TDadosTomador &t)
{
    TJsonValor json;
    json.Definir("TipoPessoa", LetraDoTipoDePessoa(t.IdentificacaoTomador.Tipo));
    json.Definir("NrDocumento", t.IdentificacaoTomador.CpfCnpj);
    json.Definir("RazaoSocial", t.RazaoSocial);
    json.Definir("Endereco", GerarEndereco(t.Endereco));
    json.Definir("Contato", TJsonValor().Definir("Telefone", t.Contato.Telefone).Definir("Email", t.Contato.Email));
    return json;
}

TJsonValor GerarRps(const TNFSe &n)
{
    TJsonValor json;
    json.Definir("Numero", TextoParaInteiro(n.IdentificacaoRps.Numero));
    json.Definir("Serie", TextoParaInteiro(n.IdentificacaoRps.Serie));
    json.Definir("Tipo", 1);
    json.Definir("DataEmissao", DataParaTexto(n.DataEmissao, "yyyy-mm-dd"));
    return json;
}

TJsonValor GerarServicos(const TItemServicoCollection &itens)
{
    TJsonValor lista = TJsonValor::Lista();
    for (const TItemServicoCollectionItem &item : itens) {
        TJsonValor json;
        json.Definir("Unidade", item.Unidade);
        json.Definir("Quantidade", item.Quantidade);
        json.Definir("Descricao", item.Descricao);
        json.Definir("ValorUnitario", item.ValorUnitario);
        lista.Adicionar(std::move(json));
    }
    return lista;
}

TJsonValor GerarValores(const TNFSe &n)
{
    const TValores &v = n.Servico.Valores;
    TJsonValor json;
    for (const auto &[nome, campo] : dadosnota::ValoresDoLayout) {
        json.Definir(nome, v.*campo);
        if (campo == &TValores::ValorDeducoes)
            json.Definir("ValorOutrasDeducoes", 0);
    }
    json.Definir("ValorLiquidoNota", v.ValorLiquidoNfse);
    json.Definir("ValorTotalTributos", v.ValorTotalTributos);
    json.Definir("ValorCredito", n.ValorCredito);
    json.Definir("ValorTotalNota", v.ValorLiquidoNfse);
    return json;
}

} // namespace

bool TNFSeW_Bauhaus::GerarXml()
{
    const TNFSe &n = *NFSe;
    const std::string inscricao = SoNumeros(n.Prestador.IdentificacaoPrestador.InscricaoMunicipal);
    TJsonValor json;
    json.Definir("MunicipioPrestacao", TextoParaInteiro(n.Servico.CodigoMunicipio));
    json.Definir("NaturezaOperacao", TextoParaInteiro(NaturezaOperacaoToStr(n.NaturezaOperacao)));
    json.Definir("IssRetido", n.Servico.Valores.IssRetido == stRetencao ? "S" : "N");
    json.Definir("Observacoes", n.OutrasInformacoes);
    json.Definir("Atividade", GerarAtividade(n.Servico));
    json.Definir("Prestador", TJsonValor().Definir("InscricaoMunicipal", inscricao));
    json.Definir("Tomador", GerarTomador(n.Tomador));
    json.Definir("Rps", GerarRps(n));
    json.Definir("Servicos", GerarServicos(n.Servico.ItemServico));
    json.Definir("Valores", GerarValores(n));
    ConteudoTxt = {TJsonValor().Definir("DadosNota", std::move(json)).Json()};
    return true;
}
