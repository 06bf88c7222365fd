#include "nfse/providers/eISS/eISS.h"

bool TNFSeR_eISS::LerJsonRps(const TJsonValor &json)
{
    const TJsonValor &nota = json["NotaFiscal"];
    if (!nota.EhObjeto())
        return TLeitor::LerJsonRps(json);
    TNFSe &n = *NFSe;
    n.IdentificacaoRps.Numero = nota["Correlacao"].Texto();
    n.DataEmissao = TextoParaData(nota["Vencimento"].Texto());
    n.OutrasInformacoes = nota["Observacoes"].Texto();
    n.Prestador.Endereco.CodigoMunicipio = nota["CodigoIbgeMunicipioPrestacao"].Texto();
    n.ConstrucaoCivil.Art = nota["CodigoArt"].Texto();
    n.ConstrucaoCivil.nCei = nota["MatriculaCei"].Texto();
    n.Servico.ItemListaServico = nota["CodigoServico"].Texto();
    n.Servico.xItemListaServico = ItemListaServicoDescricao(n.Servico.ItemListaServico);
    n.Servico.CodigoPais = nota["PaisPrestacao"].Inteiro();
    LerCodigo(n.Servico.Tributacao, nota["Tributacao"].Texto(), &INFSeXProvider::StrToTributacao);
    for (const auto &[nome, campo] : eiss::Valores)
        n.Servico.Valores.*campo = nota[nome].Decimal();
    LerTomador(nota["Tomador"]);
    if (!nota["ForaDoMunicipio"].Logico()) // the city itself is known by its name only
        n.Tomador.Endereco.CodigoMunicipio = n.Prestador.Endereco.CodigoMunicipio;
    LerServicos(nota["Itens"]);
    return true;
}

void TNFSeR_eISS::LerTomador(const TJsonValor &json)
{
    TDadosTomador &t = NFSe->Tomador;
    const TJsonValor &documento = json["Documento"], &endereco = json["Endereco"];
    t.IdentificacaoTomador.InscricaoMunicipal = json["Ccm"].Texto();
    t.IdentificacaoTomador.InscricaoEstadual = json["RgIe"].Texto();
    t.IdentificacaoTomador.CpfCnpj = documento["Valor"].Texto();
    if (documento["Tipo"].Texto() == "3")
        t.IdentificacaoTomador.Tipo = tpPJforaPais;
    t.RazaoSocial = json["Nome"].Texto();
    LerContato(json, t.Contato);
    LerEndereco(endereco, t.Endereco);
    t.Endereco.xMunicipio = endereco["Cidade"].Texto();
    t.Endereco.UF = endereco["Estado"].Texto();
    t.Endereco.xPais = endereco["Pais"].Texto();
}
