// The reduced INI form. Aspec writes and reads it; Bauhaus reads it, with a few other keys.

#include "nfse/layouts/proprios/DadosNota.h"

#include "dfe/DFeTexto.h"
#include "nfse/model/SecaoIni.h"

namespace {

using P = INFSeXProvider;

struct TNota {
    TNFSe &n;
    bool Bauhaus = false;
    bool Emitida = n.tpXML != txmlRPS;
};

void SecaoIdentificacaoNFSe(TSecaoIni &s, TNota &nota)
{
    auto &[n, bauhaus, emitida] = nota;
    if (!emitida)
        return;
    s.Texto("Numero", n.Numero);
    s.Texto("CodigoVerificacao", n.CodigoVerificacao);
    s.Texto("Link", n.Link);
    s.Decimal("ValorCredito", n.ValorCredito);
    s.Codigo("StatusNFSe", n.SituacaoNfse, StatusNFSeToStr, StrToStatusNFSe);
    if (bauhaus)
        s.Texto("SeriePrestacao", n.SeriePrestacao);
}

void SecaoNFSeCancelamento(TSecaoIni &s, TNota &nota)
{
    if (nota.Emitida && (s.Lendo() || !nota.n.MotivoCancelamento.empty()))
        s.Texto("MotivoCancelamento", nota.n.MotivoCancelamento);
}

void SecaoPrestador(TSecaoIni &s, TNota &nota)
{
    if (nota.Emitida)
        return;
    TIdentificacao &prestador = nota.n.Prestador.IdentificacaoPrestador;
    if (nota.Bauhaus)
        s.Texto("InscricaoMunicipal", prestador.InscricaoMunicipal);
    else
        s.Texto("CNPJ", prestador.CpfCnpj);
}

void SecaoDadosPrestador(TSecaoIni &s, TNota &nota)
{
    if (!nota.Emitida)
        return;
    TDadosPrestador &p = nota.n.Prestador;
    s.Texto("RazaoSocial", p.RazaoSocial);
    s.Texto("NomeFantasia", p.NomeFantasia);
    s.Texto("CNPJ", p.IdentificacaoPrestador.CpfCnpj);
    s.Texto("InscricaoMunicipal", p.IdentificacaoPrestador.InscricaoMunicipal);
    s.Texto("Logradouro", p.Endereco.Endereco);
    s.Texto("Numero", p.Endereco.Numero);
    s.Texto("Complemento", p.Endereco.Complemento);
    s.Texto("Bairro", p.Endereco.Bairro);
    s.Texto("CodigoMunicipio", p.Endereco.CodigoMunicipio);
    s.Texto("xMunicipio", p.Endereco.xMunicipio);
    s.Texto("UF", p.Endereco.UF);
    s.Texto("CEP", p.Endereco.CEP);
    s.Texto("Telefone", p.Contato.Telefone);
    s.Texto("Email", p.Contato.Email);
}

void SecaoTomador(TSecaoIni &s, TNota &nota)
{
    TDadosTomador &t = nota.n.Tomador;
    if (nota.Bauhaus)
        s.Codigo("Tipo", t.IdentificacaoTomador.Tipo, &P::TipoPessoaToStr, &P::StrToTipoPessoa, "1");
    s.Texto("CNPJCPF", t.IdentificacaoTomador.CpfCnpj);
    s.Texto("InscricaoMunicipal", t.IdentificacaoTomador.InscricaoMunicipal);
    if (!nota.Bauhaus)
        s.Texto("InscricaoEstadual", t.IdentificacaoTomador.InscricaoEstadual);
    s.Texto("RazaoSocial", t.RazaoSocial);
    s.Texto("NomeFantasia", t.NomeFantasia);
    s.Texto("CodigoMunicipio", t.Endereco.CodigoMunicipio);
    s.Texto("Bairro", t.Endereco.Bairro);
    s.Texto("Logradouro", t.Endereco.Endereco);
    s.Texto("Numero", t.Endereco.Numero);
    s.Texto("Complemento", t.Endereco.Complemento);
    s.Inteiro("CodigoPais", t.Endereco.CodigoPais);
    if (nota.Bauhaus)
        s.Texto("CEP", t.Endereco.CEP);
    s.Texto("Telefone", t.Contato.Telefone);
    s.Texto("Email", t.Contato.Email);
}

void SecaoIdentificacaoRps(TSecaoIni &s, TNota &nota)
{
    auto &[n, bauhaus, emitida] = nota;
    const bool comNatureza = bauhaus || emitida;
    if (s.Lendo()) { // what a missing key stands for
        n.IdentificacaoRps.Numero = n.IdentificacaoRps.Serie = "0";
        if (comNatureza)
            n.NaturezaOperacao = no0;
    }
    s.ManterAusentes();
    s.Texto("Numero", n.IdentificacaoRps.Numero);
    s.Texto("Serie", n.IdentificacaoRps.Serie);
    if (bauhaus)
        s.Data("DataEmissao", n.DataEmissaoRps);
    s.Data("DataEmissaoRps", n.DataEmissaoRps);
    if (bauhaus)
        n.DataEmissao = n.DataEmissaoRps;
    if (comNatureza)
        s.CodigoEstrito("NaturezaOperacao", n.NaturezaOperacao, NaturezaOperacaoToStr, StrToNaturezaOperacao);
    if (!emitida)
        return;
    s.Texto("SeriePrestacao", n.SeriePrestacao);
    s.Texto("OutrasInformacoes", n.OutrasInformacoes);
    if (bauhaus)
        s.Data("DataEmissao", n.DataEmissao);
    s.Data("Competencia", n.Competencia);
}

void SecaoServico(TSecaoIni &s, TNota &nota)
{
    TDadosServico &servico = nota.n.Servico;
    s.Texto("ItemListaServico", servico.ItemListaServico);
    s.Texto("xItemListaServico", servico.xItemListaServico);
    if (!nota.Bauhaus)
        s.Texto("Discriminacao", servico.Discriminacao);
    s.Texto("CodigoTributacaoMunicipio", servico.CodigoTributacaoMunicipio);
    s.Texto("CodigoCnae", servico.CodigoCnae);
    if (nota.Bauhaus || nota.Emitida)
        s.Texto("CodigoMunicipio", servico.CodigoMunicipio);
}

void SecaoItem(TSecaoIni &s, TItemServicoCollectionItem &item)
{
    s.Texto("Descricao", item.Descricao);
    s.Texto("Unidade", item.Unidade);
    s.Decimal("Quantidade", item.Quantidade);
    s.Decimal("ValorUnitario", item.ValorUnitario);
}

void SecaoValores(TSecaoIni &s, TNota &nota)
{
    TValores &v = nota.n.Servico.Valores;
    if (s.Lendo())
        v.IssRetido = stNormal; // nothing said: not withheld
    s.Decimal("Aliquota", v.Aliquota);
    s.Codigo("ISSRetido", v.IssRetido, &P::SituacaoTributariaToStr, &P::StrToSituacaoTributaria);
    s.Decimal("ValorServicos", v.ValorServicos);
    s.Decimal("ValorDeducoes", v.ValorDeducoes);
    s.Decimal("DescontoCondicionado", v.DescontoCondicionado);
    s.Decimal("DescontoIncondicionado", v.DescontoIncondicionado);
    s.Decimal("BaseCalculo", v.BaseCalculo);
    s.Decimal("ValorCofins", v.ValorCofins);
    s.Decimal("ValorCsll", v.ValorCsll);
    s.Decimal("ValorInss", v.ValorInss);
    s.Decimal("ValorIr", v.ValorIr);
    s.Decimal("ValorPis", v.ValorPis);
    if (!nota.Emitida)
        return;
    s.Decimal("OutrasRetencoes", v.OutrasRetencoes);
    s.Decimal("ValorIss", v.ValorIss);
    s.Decimal("ValorTotalTributos", v.ValorTotalTributos);
}

constexpr std::pair<const char *, void (*)(TSecaoIni &, TNota &)> Secoes[] = {
    {"IdentificacaoNFSe", SecaoIdentificacaoNFSe},
    {"NFSeCancelamento", SecaoNFSeCancelamento},
    {"Prestador", SecaoPrestador},
    {"DadosPrestador", SecaoDadosPrestador},
    {"Tomador", SecaoTomador},
    {"IdentificacaoRps", SecaoIdentificacaoRps},
    {"Servico", SecaoServico},
    {"Valores", SecaoValores},
};

} // namespace

std::string dadosnota::GerarIniReduzido(const INFSeXProvider &provedor, TNFSe copia)
{
    copia.Competencia = copia.Competencia.Vazia() ? TDataHora::Hoje() : copia.Competencia.SomenteData();
    TNota nota{copia};

    TIni ini;
    ini.QuebradeLinha = provedor.ConfigGeral.QuebradeLinha;
    ini.GravarTexto("IdentificacaoNFSe", "TipoXML", nota.Emitida ? "NFSE" : "RPS");
    for (const auto &[nome, secao] : Secoes)
        GravarSecao(ini, provedor, nome, secao, nota);
    return Trocar(ini.Texto(), "\n\n", "\n");
}

bool dadosnota::TLeitor::LerIniReduzido(TFormaIni forma)
{
    TIni ini;
    CarregarIniTextoOuArquivo(Arquivo, ini);
    FpTipoXML = ini.LerTexto("IdentificacaoNFSe", "TipoXML");
    tpXML = NFSe->tpXML = FpTipoXML == "NFSE" ? txmlNFSe : txmlRPS;

    TNota nota{*NFSe, forma == TFormaIni::deBauhaus};
    for (const auto &[nome, secao] : Secoes)
        LerSecao(ini, *FpAOwner, nome, secao, nota);
    TDadosServico &servico = NFSe->Servico;
    if (nota.Bauhaus && !nota.Emitida)
        LerListaIni(ini, *FpAOwner, "Itens", 3, SecaoItem, servico.ItemServico);

    NFSe->OutrasInformacoes = RestaurarQuebras(NFSe->OutrasInformacoes);
    servico.Discriminacao = RestaurarQuebras(servico.Discriminacao);
    for (TItemServicoCollectionItem &item : servico.ItemServico)
        item.Descricao = RestaurarQuebras(item.Descricao);
    TotalizarComLiquido(servico.Valores);
    return true;
}
