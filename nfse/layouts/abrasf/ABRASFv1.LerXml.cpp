#include "nfse/layouts/abrasf/ABRASFv1.LerXml.h"

#include "dfe/DFeTexto.h"

using P = INFSeXProvider;

std::string TNFSeR_ABRASFv1::LerCpfCnpj(TXmlNode no)
{
    const std::string numero = TNFSeR_ABRASF::LerCpfCnpj(no);
    return QuantidadeDeCaracteres(numero) > 11 ? CortarCaracteres(ZerosAEsquerda(numero, 14), 14) : numero;
}

// ---------------------------------------------------------------- issued invoice

void TNFSeR_ABRASFv1::LerInfNfse(TXmlNode no)
{
    const TXmlNode inf = Filho(no, {"InfNfse", "IdentificacaoNfse"});
    TNFSe &n = *NFSe;
    if (inf) {
        n.infNFSe.ID = IdDoElemento(inf);
        n.Numero = Texto(inf, "Numero");
        for (const char *nome : {"LinkVisualizacaoNfse", "LinkPdf"})
            if (n.Link.empty())
                n.Link = Nome(inf, nome);
        n.CodigoVerificacao = Texto(inf, "CodigoVerificacao");
        n.DataEmissao = Data(inf, "DataEmissao");
        LerIdentificacaoRps(Filho(inf, "IdentificacaoRps"), n.IdentificacaoRps);
        LerDadosDaNota(inf);
    }
    // Some layouts leave the content beside the identification.
    if (n.Prestador.IdentificacaoPrestador.CpfCnpj.empty() && (Filho(no, "PrestadorServico") || Filho(no, "Servico")))
        LerDadosDaNota(no);
    DerivarValores();
}

void TNFSeR_ABRASFv1::LerDadosDaNota(TXmlNode no)
{
    TNFSe &n = *NFSe;
    n.DataEmissaoRps = Data(no, "DataEmissaoRps");
    LerRegime(no);
    n.Competencia = LerCompetencia(no);
    n.NfseSubstituida = Texto(no, "NfseSubstituida");
    n.OutrasInformacoes = RestaurarQuebras(Texto(no, "OutrasInformacoes"));
    LerServico(no);
    n.ValorCredito = Decimal(no, "ValorCredito");
    LerPrestadorServico(no);
    LerTomadorServico(no);
    LerIntermediarioServico(no);
    LerOrgaoGerador(no);
    LerConstrucaoCivil(no);
}

// ---------------------------------------------------------------- RPS

bool TNFSeR_ABRASFv1::LerXmlRps(TXmlNode raiz)
{
    const TXmlNode inf = Filho(raiz, "InfRps");
    if (!inf)
        return true;
    TNFSe &n = *NFSe;
    LerIdentificacaoRps(Filho(inf, "IdentificacaoRps"), n.IdentificacaoRps);
    n.DataEmissao = Data(inf, "DataEmissao");
    LerRegime(inf);
    LerCodigo(n.StatusRps, Texto(inf, "Status"), &P::StrToStatusRPS);
    n.OutrasInformacoes = RestaurarQuebras(Texto(inf, "OutrasInformacoes"));
    LerIdentificacaoRps(Filho(inf, "RpsSubstituido"), n.RpsSubstituido);
    LerServico(inf);
    LerIdentificacaoPrestador(Filho(inf, "Prestador"));
    LerTomadorServico(inf);
    LerIntermediarioServico(inf);
    LerConstrucaoCivil(inf);
    LerCondicaoPagamento(inf);
    LerAtividadeEvento(inf);
    LerDestinatario(inf);
    DerivarValores();
    DefinirIssNaoDevido(); // the nature of the operation has no code for an export
    return true;
}

// ---------------------------------------------------------------- parties

void TNFSeR_ABRASFv1::LerIdentificacaoPrestador(TXmlNode prestador)
{
    if (!prestador)
        return;
    const TXmlNode no = FilhoOuProprio(prestador, "IdentificacaoPrestador");
    NFSe->Prestador.IdentificacaoPrestador.CpfCnpj = LerCpfCnpj(no);
    NFSe->Prestador.IdentificacaoPrestador.InscricaoMunicipal = Texto(no, "InscricaoMunicipal");
}

void TNFSeR_ABRASFv1::LerPrestadorServico(TXmlNode no)
{
    const TXmlNode prestador = Filho(no, "PrestadorServico");
    if (!prestador)
        return;
    LerIdentificacaoPrestador(prestador);
    TDadosPrestador &p = NFSe->Prestador;
    p.RazaoSocial = Nome(prestador, "RazaoSocial");
    p.NomeFantasia = Texto(prestador, "NomeFantasia");
    LerEndereco(prestador, p.Endereco);
    LerContato(prestador, p.Contato);
}

void TNFSeR_ABRASFv1::LerTomadorServico(TXmlNode no)
{
    const TXmlNode grupo = Filho(no, {"TomadorServico", "Tomador"});
    if (!grupo)
        return;
    TDadosTomador &t = NFSe->Tomador;
    const TXmlNode id = Filho(grupo, "IdentificacaoTomador");
    t.IdentificacaoTomador.CpfCnpj = LerCpfCnpj(id);
    t.IdentificacaoTomador.InscricaoMunicipal = Texto(id, "InscricaoMunicipal");
    t.IdentificacaoTomador.InscricaoEstadual = Texto(id, "InscricaoEstadual");
    t.IdentificacaoTomador.Nif = Texto(id, "Nif");
    t.RazaoSocial = Nome(grupo, "RazaoSocial");
    LerEndereco(grupo, t.Endereco);
    LerContato(grupo, t.Contato);
}

void TNFSeR_ABRASFv1::LerEndereco(TXmlNode no, TEndereco &endereco)
{
    const TXmlNode grupo = Filho(no, "Endereco");
    if (!grupo)
        return;
    LerEnderecoSemPais(grupo, endereco);
    endereco.CodigoPais = Inteiro(grupo, "CodigoPais");
    CompletarEndereco(endereco);
}

void TNFSeR_ABRASFv1::LerIntermediarioServico(TXmlNode no)
{
    const TXmlNode grupo = Filho(no, "IntermediarioServico");
    if (!grupo)
        return;
    TDadosIntermediario &i = NFSe->Intermediario;
    i.RazaoSocial = Nome(grupo, "RazaoSocial");
    const TXmlNode id = FilhoOuProprio(grupo, "IdentificacaoIntermediario");
    i.Identificacao.CpfCnpj = LerCpfCnpj(id);
    i.Identificacao.InscricaoMunicipal = Texto(id, "InscricaoMunicipal");
}

// ---------------------------------------------------------------- service

void TNFSeR_ABRASFv1::LerServico(TXmlNode no)
{
    const TXmlNode grupo = Filho(no, "Servico");
    if (!grupo)
        return;
    TDadosServico &s = NFSe->Servico;
    LerValores(grupo);
    s.ItemListaServico = NormatizarItemListaServico(Texto(grupo, "ItemListaServico"));
    s.xItemListaServico = ItemListaServicoDescricao(s.ItemListaServico);
    s.CodigoCnae = Texto(grupo, "CodigoCnae");
    s.CodigoTributacaoMunicipio = Texto(grupo, "CodigoTributacaoMunicipio");
    LerCodigosDoServico(grupo);
    s.Discriminacao = RestaurarQuebras(Texto(grupo, "Discriminacao"));
    s.CodigoMunicipio = Texto(grupo, "CodigoMunicipio");
    if (s.CodigoMunicipio.empty())
        s.CodigoMunicipio = Texto(grupo, "MunicipioPrestacaoServico");
    s.MunicipioIncidencia = static_cast<int>(TextoParaInteiro(s.CodigoMunicipio));
    s.MunicipioPrestacaoServico = s.xMunicipioIncidencia = CidadeEUF(s.CodigoMunicipio);
    NFSe->InformacoesComplementares = RestaurarQuebras(Texto(grupo, "InformacoesComplementares"));
    for (const TXmlNode no1 : Filhos(grupo, "ItensServico")) {
        TItemServicoCollectionItem &item = s.ItemServico.New();
        item.Descricao = Texto(no1, "Descricao");
        item.Quantidade = Decimal(no1, "Quantidade");
        item.ValorUnitario = Decimal(no1, "ValorUnitario");
    }
}

void TNFSeR_ABRASFv1::LerValores(TXmlNode no)
{
    const TXmlNode grupo = Filho(no, "Valores");
    if (!grupo)
        return;
    TValores &v = NFSe->Servico.Valores;
    v.ValorServicos = Decimal(grupo, "ValorServicos");
    v.ValorDeducoes = Decimal(grupo, "ValorDeducoes");
    v.ValorTotalRecebido = Decimal(grupo, "ValorTotalRecebido");
    v.ValorPis = Decimal(grupo, "ValorPis");
    v.ValorCofins = Decimal(grupo, "ValorCofins");
    v.ValorInss = Decimal(grupo, "ValorInss");
    v.ValorIr = Decimal(grupo, "ValorIr");
    v.ValorCsll = Decimal(grupo, "ValorCsll");
    LerCodigo(v.IssRetido, Texto(grupo, "IssRetido"), &P::StrToSituacaoTributaria);
    v.ValorIss = Decimal(grupo, "ValorIss");
    v.OutrasRetencoes = Decimal(grupo, "OutrasRetencoes");
    v.BaseCalculo = Decimal(grupo, "BaseCalculo");
    v.Aliquota = NormatizarAliquota(Decimal(grupo, "Aliquota"));
    v.ValorLiquidoNfse = Decimal(grupo, "ValorLiquidoNfse");
    v.ValorIssRetido = Decimal(grupo, "ValorIssRetido");
    v.DescontoCondicionado = Decimal(grupo, "DescontoCondicionado");
    v.DescontoIncondicionado = Decimal(grupo, "DescontoIncondicionado");
    LerPisCofins(grupo);
}

void TNFSeR_ABRASFv1::DerivarValores()
{
    TNFSeR_ABRASF::DerivarValores();
    if (!Emitida())
        return;
    TValores &v = NFSe->Servico.Valores;
    if (v.ValorIssRetido == 0 && v.IssRetido == stRetencao)
        v.ValorIssRetido = v.ValorIss;
    LimitarValorLiquido();
}
