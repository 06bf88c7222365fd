#include "tests/apoio/provedores/NotaSimples.h"

void PreencherNotaSimples(TNFSe &n)
{
    n.IdentificacaoRps.Numero = "12";
    n.IdentificacaoRps.Serie = "1";
    n.DataEmissao = n.DataEmissaoRps = TDataHora::De(2026, 11, 5, 14, 30, 0);
    n.Competencia = TDataHora::De(2026, 11, 1);
    n.NaturezaOperacao = no1;
    n.OptanteSimplesNacional = snNao;
    TDadosPrestador &p = n.Prestador;
    p.IdentificacaoPrestador.CpfCnpj = "12345678000195";
    p.IdentificacaoPrestador.InscricaoMunicipal = "456789";
    p.RazaoSocial = "Construções Ávila & Filhos";
    p.Endereco.CodigoMunicipio = "3550308";
    p.Endereco.UF = "SP";

    TDadosTomador &t = n.Tomador;
    t.IdentificacaoTomador.CpfCnpj = "11222333000181";
    t.RazaoSocial = "Moinho Serra Azul & Cia";
    t.Endereco.Endereco = "Rua do Moinho";
    t.Endereco.Numero = "7";
    t.Endereco.Bairro = "Centro";
    t.Endereco.CodigoMunicipio = "3509502";
    t.Endereco.xMunicipio = "Campinas";
    t.Endereco.UF = "SP";
    t.Endereco.CEP = "13010-002";
    t.Endereco.CodigoPais = 1058;
    t.Contato.Telefone = "(19) 3333-4444";
    t.Contato.Email = "contato@serraazul.example";

    TDadosServico &s = n.Servico;
    s.ItemListaServico = "07.02";
    s.CodigoCnae = "4120-4/00";
    s.CodigoTributacaoMunicipio = "70201";
    s.CodigoTributacaoNacional = "070202";
    s.Discriminacao = "Reforma do moinho|Primeira etapa: telhado";
    s.CodigoMunicipio = "3550308";
    s.MunicipioIncidencia = 3550308;
    s.ExigibilidadeISS = exiExigivel;
    TValores &v = s.Valores;
    v.ValorServicos = v.BaseCalculo = v.ValorLiquidoNfse = 1500.5;
    v.ValorIss = 75.03;
    v.Aliquota = 5;
    v.IssRetido = stNormal;
}

void PreencherReforma(TIBSCBSDPS &d, bool exterior)
{
    d.cIndOp = "030101";
    d.valores.trib.gIBSCBS.CST = cst000;
    d.valores.trib.gIBSCBS.cClassTrib = "000001";
    d.valores.IbsMunicipal = 0.1;
    d.valores.ValorIbsMunicipal = 1.5;
    d.dest.xNome = "Moinho Velho";
    d.dest.ender.xLgr = d.imovel.ender.xLgr = "Rua da Serra";
    d.dest.ender.nro = d.imovel.ender.nro = "9";
    d.dest.ender.xBairro = d.imovel.ender.xBairro = "Centro";
    d.imovel.cCIB = "A1B2C3D4";
    if (exterior) {
        d.dest.ender.endExt = d.imovel.ender.endExt = {2496, "10001", "New York", "NY"};
        return;
    }
    d.dest.CNPJCPF = "11222333000181";
    d.dest.ender.endNac.cMun = 3509502;
    d.dest.ender.endNac.CEP = d.imovel.ender.CEP = "13010002";
}
