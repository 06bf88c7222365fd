#include "nfse/providers/CTA/CTA.h"
#include "dfe/DFeTexto.h"

void TNFSeR_CTA200::LerRps(TXmlNode raiz)
{
    TNFSe &n = *NFSe;
    TDadosServico &s = n.Servico;
    const TXmlNode identificacao = Filho(raiz, "IdentificacaoRps"), informacoes = Filho(raiz, "Informacoes");
    const std::string tributacao = Texto(identificacao, "TipoDeTributacao");
    n.IdentificacaoRps.Numero = Texto(identificacao, "Numero");
    n.DataEmissao = n.DataEmissaoRps = ObterConteudo(Filho(identificacao, "DataDeEmissao"), tcDatHor);
    n.Competencia = TextoParaData("01-" + Texto(identificacao, "Competencia"));
    n.ConstrucaoCivil.CodigoObra = Texto(identificacao, "CodigoDaObra");
    n.OutrasInformacoes = RestaurarQuebras(Texto(raiz, "Observacoes"));
    s.CodigoMunicipio = Texto(identificacao, "LocalDaPrestacao");
    s.MunicipioIncidencia = Inteiro(identificacao, "LocalDoRecolhimento");
    s.ItemListaServico = Texto(informacoes, "ItemListaServico");
    s.xItemListaServico = ItemListaServicoDescricao(s.ItemListaServico);
    s.CodigoCnae = Texto(informacoes, "ClassificacaoCNAE");
    s.CodigoTributacaoMunicipio = Texto(informacoes, "CodigoTributacaoMunicipio");
    LerCodigo(s.Valores.IssRetido, Texto(informacoes, "IssRetido"), &INFSeXProvider::StrToSituacaoTributaria);
    LerCodigo(s.ResponsavelRetencao, Texto(informacoes, "ResponsavelRecolhimento"),
              &INFSeXProvider::StrToResponsavelRetencao);
    LerServicos(raiz);
    LerValores(raiz);
    LerTomador(raiz);
    if (tributacao.empty()) // only an export has no code
        n.TipoTributacaoRPS = ttExpServicos;
    else
        LerCodigo(n.TipoTributacaoRPS, tributacao, &INFSeXProvider::StrToTipoTributacaoRPS);
    DefinirIssNaoDevido();
}

void TNFSeR_CTA200::LerNfse(TXmlNode nfse)
{
    NFSe->Numero = Texto(nfse, "NumeroNFSe");
    NFSe->IdentificacaoRps.Numero = Texto(Filho(nfse, "IdentificacaoRps"), "Numero");
    NFSe->CodigoVerificacao = Texto(nfse, "CodigoVerificacao");
    NFSe->DataEmissao = TextoParaData(Texto(nfse, "DataEmissaoNFSe"));
    NFSe->Link = RepararLink(Texto(nfse, "LinkNFSe"));
}

void TNFSeR_CTA200::LerServicos(TXmlNode raiz)
{
    for (std::size_t i = 1; i <= TNFSeW_CTA200::MaximoDeItens; ++i) {
        const TXmlNode no = Filho(raiz, "Servico" + std::to_string(i));
        if (Inteiro(no, "QuantidadeDoItem") == 0) // all five are always there
            break;
        TItemServicoCollectionItem &item = NFSe->Servico.ItemServico.New();
        item.Descricao = RestaurarQuebras(Texto(no, "DescritivoDoItem"));
        item.Quantidade = Inteiro(no, "QuantidadeDoItem");
        item.ValorTotal = Decimal(no, "ValorTotalDoItem");
        item.ValorUnitario = item.ValorTotal / item.Quantidade; // the one that is sent is rounded
    }
}

void TNFSeR_CTA200::LerValores(TXmlNode raiz)
{
    TValores &v = NFSe->Servico.Valores;
    const TXmlNode valores = Filho(raiz, "Valores"), retencoes = Filho(raiz, "ValoresRetencoes");
    v.ValorServicos = Decimal(valores, "ValorTotalDosServicos");
    v.ValorDeducoes = Decimal(valores, "ValorDeducoes");
    v.DescontoIncondicionado = Decimal(valores, "DescontoIncondicionado");
    v.DescontoCondicionado = Decimal(valores, "DescontoCondicionado");
    v.BaseCalculo = Decimal(valores, "BaseDeCalculoDoISS");
    v.Aliquota = Decimal(valores, "Aliquota");
    v.ValorIss = Decimal(valores, "ValorIss");
    v.ValorLiquidoNfse = Decimal(valores, "ValorLiquidoNota");
    v.ValorTotalTributos = Decimal(valores, "ValorCargaTributariaTotal");
    v.AliquotaPis = Decimal(retencoes, "AliquotaPIS");
    v.ValorPis = Decimal(retencoes, "ValorPIS");
    v.AliquotaCofins = Decimal(retencoes, "AliquotaCOFINS");
    v.ValorCofins = Decimal(retencoes, "ValorCOFINS");
    v.AliquotaCsll = Decimal(retencoes, "AliquotaCSLL");
    v.ValorCsll = Decimal(retencoes, "ValorCSLL");
    v.AliquotaInss = Decimal(retencoes, "AliquotaINSS");
    v.ValorInss = Decimal(retencoes, "ValorINSS");
    v.AliquotaIr = Decimal(retencoes, "AliquotaIR");
    v.ValorIr = Decimal(retencoes, "ValorIR");
}

void TNFSeR_CTA200::LerTomador(TXmlNode raiz)
{
    TDadosTomador &t = NFSe->Tomador;
    const TXmlNode tomador = Filho(raiz, "Tomador"), endereco = Filho(raiz, "Endereco");
    t.IdentificacaoTomador.CpfCnpj = Texto(tomador, "CpfCnpj");
    t.IdentificacaoTomador.InscricaoMunicipal = Texto(tomador, "InscricaoMunicipal");
    t.IdentificacaoTomador.InscricaoEstadual = Texto(tomador, "InscricaoEstadual");
    t.RazaoSocial = Texto(tomador, "RazaoSocial");
    t.Endereco.TipoLogradouro = Texto(endereco, "TipoLogradouro");
    t.Endereco.Endereco = Texto(endereco, "Logradouro");
    t.Endereco.Numero = Texto(endereco, "Numero");
    t.Endereco.Complemento = Texto(endereco, "Complemento");
    t.Endereco.Bairro = Texto(endereco, "Bairro");
    t.Endereco.CodigoMunicipio = Texto(endereco, "CodigoMunicipio");
    t.Endereco.UF = Texto(endereco, "Uf");
    t.Endereco.CodigoPais = Inteiro(endereco, "CodigoPais");
    t.Endereco.CEP = Texto(endereco, "Cep");
    CompletarMunicipio(t.Endereco);
    t.Contato.Telefone = Texto(endereco, "TelefoneContatoTomador");
    t.Contato.Email = Texto(endereco, "EmailTomador");
}
