#include "nfse/providers/Prescon/Prescon.h"

#include "dfe/DFeTexto.h"

bool TNFSeR_Prescon::LerXml()
{
    return LerDocumento([](const std::string &, TXmlNode) { return txmlNFSe; }, {},
                        [this](TXmlNode raiz) { return LerXmlNfse(raiz); });
}

TXmlNode TNFSeR_Prescon::Cabecalho(TXmlNode raiz) { return Filho(raiz, {"NfeCabecario", "NfeCabecalho"}); }

bool TNFSeR_Prescon::LerXmlNfse(TXmlNode raiz)
{
    const TXmlNode cabecalho = Cabecalho(raiz);
    if (!cabecalho)
        return true;
    NFSe->Numero = Texto(cabecalho, "numeroNota");
    NFSe->DataEmissao = NFSe->Competencia = TextoParaData(Texto(cabecalho, "dataEmissao"), "dd/mm/yyyy");
    NFSe->CodigoVerificacao = Texto(cabecalho, "codigoAutenticacao");
    if (Texto(cabecalho, "notacancelada") == "1")
        NFSe->SituacaoNfse = snCancelado;

    if (const TXmlNode no = Filho(raiz, "DadosPrestador")) {
        LerDadosPrestador(no);
        LerLocalServico(no);
    }
    if (const TXmlNode no = Filho(raiz, "DadosTomador"))
        LerDadosTomador(no);
    if (const TXmlNode no = Filho(raiz, "DetalhesServico"))
        LerDetalhesServico(no);
    if (const TXmlNode no = Filho(raiz, "Totais"))
        LerTotais(no);
    LerCampoLink();
    return true;
}

void TNFSeR_Prescon::LerEndereco(TXmlNode no, std::string_view rua, std::string_view cidade, TEndereco &endereco) const
{
    endereco.Endereco = Texto(no, rua);
    endereco.Numero = Texto(no, "numero");
    endereco.Complemento = Texto(no, "complemento");
    endereco.Bairro = Texto(no, "bairro");
    endereco.xMunicipio = Texto(no, cidade);
    endereco.UF = Texto(no, "uf");
    endereco.CEP = Texto(no, "cep");
}

void TNFSeR_Prescon::LerDadosPrestador(TXmlNode no)
{
    TDadosPrestador &p = NFSe->Prestador;
    p.RazaoSocial = p.NomeFantasia = Texto(no, "razaoSocial");
    p.IdentificacaoPrestador.CpfCnpj = Texto(no, "documento");
    p.IdentificacaoPrestador.InscricaoMunicipal = Texto(no, "im");
    LerEndereco(no, "endereco", "municipio", p.Endereco);
    p.Contato.Telefone = Texto(no, "tel");
}

void TNFSeR_Prescon::LerDadosTomador(TXmlNode no)
{
    TDadosTomador &t = NFSe->Tomador;
    t.RazaoSocial = t.NomeFantasia = Texto(no, "razaoSocial");
    t.IdentificacaoTomador.CpfCnpj = Texto(no, "documento");
    t.IdentificacaoTomador.InscricaoEstadual = Texto(no, "ie");
    LerEndereco(no, "logradouro", "cidade", t.Endereco);
    t.Contato.Email = Texto(no, "email");
}

void TNFSeR_Prescon::LerLocalServico(TXmlNode no)
{
    LerEndereco(no, "logradouro", "cidade", NFSe->ConstrucaoCivil.Endereco);
    NFSe->ConstrucaoCivil.Endereco.xPais = Texto(no, "pais");
}

void TNFSeR_Prescon::LerDetalhesServico(TXmlNode no)
{
    TDadosServico &servico = NFSe->Servico;
    servico.ItemListaServico = Texto(no, "codigo");
    servico.xItemListaServico = ItemListaServicoDescricao(servico.ItemListaServico);
    servico.Discriminacao = RestaurarQuebras(Texto(no, "descricao"));
    TValores &v = servico.Valores;
    v.ValorServicos = Decimal(no, "valorServico");
    v.Aliquota = TextoParaDecimal(Trocar(Texto(no, "aliquota"), "%", ""));
    v.ValorInss = Decimal(no, "inss");
    v.ValorIr = Decimal(no, "ir");
    v.ValorCsll = Decimal(no, "csll");
    v.ValorCofins = Decimal(no, "cofins");
    v.ValorPis = Decimal(no, "pispasep");
    v.RetencoesFederais = Arredondar(v.ValorInss + v.ValorIr + v.ValorCsll + v.ValorCofins + v.ValorPis);
    v.IssRetido = Texto(no, "issretido") == "0" ? stNormal : stRetencao;
    NFSe->OutrasInformacoes = RestaurarQuebras(Texto(no, "obs"));
}

void TNFSeR_Prescon::LerTotais(TXmlNode no)
{
    TValores &v = NFSe->Servico.Valores;
    v.DescontoCondicionado = Decimal(no, "descontoCondicional");
    v.DescontoIncondicionado = Decimal(no, "descontoIncondicional");
    v.ValorDeducoes = Decimal(no, "valorDeducao");
    v.BaseCalculo = Decimal(no, "BaseCalculo");
    v.ValorIss = Decimal(no, "valorIss");
    v.ValorLiquidoNfse = Decimal(no, "valorLiquidoNota");
    if (const double materiais = Decimal(no, "deducaoMaterial"); materiais > 0) {
        NFSe->Servico.Deducao.Clear(); // the invoice that was sent has it already
        TDeducaoCollectionItem &deducao = NFSe->Servico.Deducao.New();
        deducao.TipoDeducao = tdMateriais;
        deducao.ValorDeduzir = materiais;
    }
}
