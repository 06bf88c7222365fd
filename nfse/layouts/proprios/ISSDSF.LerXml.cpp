#include "nfse/layouts/proprios/ISSDSF.h"
#include "dfe/DFeTexto.h"
#include "nfse/layouts/proprios/TributosRetidos.h"
#include "nfse/tables/CodigosMunicipios.h"

using namespace issdsf;

namespace {

// An unlisted code is the first of its table.
template <class T, std::size_t N> T Codigo(std::string_view texto, const TCodigo<T> (&tabela)[N])
{
    bool ok = false;
    return TextoParaEnumerado(ok, texto, tabela);
}

std::string CodigoIBGE(const std::string &codigoTOM)
{
    const std::string codigo = CodTOMToCodIBGE(codigoTOM);
    return codigo == "-1" ? "" : codigo; // not listed
}

TtpXML Tipo(const std::string &, TXmlNode raiz)
{
    return Filho(raiz, "NumeroNota") || Filho(raiz, "NumeroNFe") || Filho(raiz, "ChaveNFe") ? txmlNFSe : txmlRPS;
}

} // namespace

bool TNFSeR_ISSDSF::LerXml()
{
    return LerDocumento(
        Tipo, [this](TXmlNode raiz) { return LerXmlRps(raiz); }, [this](TXmlNode raiz) { return LerXmlNfse(raiz); });
}

bool TNFSeR_ISSDSF::LerXmlRps(TXmlNode ANode)
{
    TNFSe &n = *NFSe;
    LerPrestador(ANode);
    LerIdentificacaoRps(ANode);
    n.StatusRps = Texto(ANode, "SituacaoRPS") == "N" ? srNormal : srCancelado;
    n.RpsSubstituido.Serie = Texto(ANode, "SerieRPSSubstituido");
    n.RpsSubstituido.Numero = Texto(ANode, "NumeroRPSSubstituido");
    n.NfseSubstituida = Texto(ANode, "NumeroNFSeSubstituida");
    n.SeriePrestacao = Texto(ANode, "SeriePrestacao");
    LerTomador(ANode);
    n.Tomador.IdentificacaoTomador.DocEstrangeiro = Texto(ANode, "DocTomadorEstrangeiro");
    n.Tomador.Endereco.Bairro = Texto(ANode, "BairroTomador");
    n.TipoRecolhimento = Maiusculas(Texto(ANode, "TipoRecolhimento"));
    n.ConstrucaoCivil.Endereco.CodigoMunicipio = Texto(ANode, "InscricaoMunicipalObra");
    n.ConstrucaoCivil.CodigoObra = Texto(ANode, "ServicoObra");
    LerServico(ANode);
    if (n.Servico.CodigoMunicipio.empty()) // a service abroad
        n.Servico.CodigoMunicipio = CidadeNaoDita;
    n.Servico.Valores.IssRetido = n.TipoRecolhimento == "A" ? stNormal : stRetencao;
    n.OutrasInformacoes = RestaurarQuebras(Texto(ANode, "DescricaoRPS"));
    n.MotivoCancelamento = Texto(ANode, "MotCancelamento");
    n.Intermediario.Identificacao.CpfCnpj = Texto(ANode, "CPFCNPJIntermediario");
    LerDeducoes(ANode);
    LerItens(ANode);
    return true;
}

// Some cities return only a part of the invoice: what they leave out stays as it was sent.
bool TNFSeR_ISSDSF::LerXmlNfse(TXmlNode ANode)
{
    TNFSe &n = *NFSe;
    n.Numero = TextoDoFilho(ANode, {"NumeroNota", "NumeroNFe"});
    n.NumeroLote = Texto(ANode, "NumeroLote");
    n.CodigoVerificacao = TextoDoFilho(ANode, {"CodigoVerificacao", "CodigoVerificao"});
    LerIdentificacaoRps(ANode);
    n.DataEmissao = ObterConteudo(Filho(ANode, "DataProcessamento"), tcDatHor);
    if (n.DataEmissao.Vazia())
        n.DataEmissao = n.DataEmissaoRps;
    n.Competencia = n.DataEmissaoRps;
    if (const std::string situacao = Texto(ANode, "SituacaoRPS"); !situacao.empty())
        n.StatusRps = Codigo(situacao, CodigosSituacao);
    if (n.StatusRps == srCancelado)
        n.SituacaoNfse = snCancelado;
    if (!Texto(ANode, "RazaoSocialPrestador").empty())
        LerPrestador(ANode);
    if (n.InfID.ID.empty())
        n.InfID.ID = SoNumeros(n.IdentificacaoRps.Numero);
    LerSePreenchido(n.SeriePrestacao, ANode, "SeriePrestacao");
    if (!Texto(ANode, "RazaoSocialTomador").empty()) {
        LerTomador(ANode);
        LerSePreenchido(n.Tomador.Endereco.Bairro, ANode, "BairroTomador");
    }
    n.TipoRecolhimento = Maiusculas(Texto(ANode, "TipoRecolhimento"));
    if (!Texto(ANode, "CodigoAtividade").empty()) {
        LerServico(ANode);
        n.Servico.CodigoTributacaoMunicipio = n.Servico.CodigoCnae;
        n.Servico.Valores.IssRetido = Codigo(n.TipoRecolhimento, CodigosRecolhimento);
        DerivarRegime(ANode);
    }
    LerSePreenchido(n.OutrasInformacoes, ANode, "DescricaoRPS");
    n.OutrasInformacoes = RestaurarQuebras(n.OutrasInformacoes);
    LerSePreenchido(n.MotivoCancelamento, ANode, "MotCancelamento");
    LerSePreenchido(n.Intermediario.Identificacao.CpfCnpj, ANode, "CPFCNPJIntermediario");
    n.Link = RepararLink(Texto(ANode, "URLNotaFiscal"));
    LerDeducoes(ANode);
    LerItens(ANode);
    DerivarNatureza();
    DerivarValores();
    return true;
}

void TNFSeR_ISSDSF::LerSePreenchido(std::string &campo, TXmlNode no, std::string_view nome) const
{
    if (std::string texto = Texto(no, nome); !texto.empty())
        campo = std::move(texto);
}

void TNFSeR_ISSDSF::LerIdentificacaoRps(TXmlNode no)
{
    NFSe->IdentificacaoRps = {Texto(no, "NumeroRPS"), Texto(no, "SerieRPS"), trRPS};
    NFSe->DataEmissaoRps = ObterConteudo(Filho(no, "DataEmissaoRPS"), tcDatHor);
}

void TNFSeR_ISSDSF::LerPrestador(TXmlNode no)
{
    TDadosPrestador &prestador = NFSe->Prestador;
    prestador.RazaoSocial = Texto(no, "RazaoSocialPrestador");
    prestador.IdentificacaoPrestador.InscricaoMunicipal = Texto(no, "InscricaoMunicipalPrestador");
    prestador.Contato.Telefone = Texto(no, "DDDPrestador") + Texto(no, "TelefonePrestador");
}

void TNFSeR_ISSDSF::LerTomador(TXmlNode no)
{
    TDadosTomador &tomador = NFSe->Tomador;
    TEndereco &endereco = tomador.Endereco;
    tomador.IdentificacaoTomador.InscricaoMunicipal = Texto(no, "InscricaoMunicipalTomador");
    tomador.IdentificacaoTomador.CpfCnpj = Texto(no, "CPFCNPJTomador");
    tomador.RazaoSocial = Texto(no, "RazaoSocialTomador");
    endereco.TipoLogradouro = Texto(no, "TipoLogradouroTomador");
    endereco.Endereco = Texto(no, "LogradouroTomador");
    endereco.Numero = Texto(no, "NumeroEnderecoTomador");
    endereco.Complemento = Texto(no, "ComplementoEnderecoTomador");
    endereco.TipoBairro = Texto(no, "TipoBairroTomador");
    if (const std::string cidade = Texto(no, "CidadeTomador"); !cidade.empty())
        endereco.CodigoMunicipio = CodigoIBGE(cidade);
    LerSePreenchido(endereco.xMunicipio, no, "CidadeTomadorDescricao");
    CompletarMunicipio(endereco);
    endereco.CEP = Texto(no, "CEPTomador");
    tomador.Contato.Email = Texto(no, "EmailTomador");
    tomador.Contato.Telefone = Texto(no, "DDDTomador") + Texto(no, "TelefoneTomador");
}

void TNFSeR_ISSDSF::LerServico(TXmlNode no)
{
    TDadosServico &servico = NFSe->Servico;
    servico.CodigoCnae = Texto(no, "CodigoAtividade");
    if (const std::string cidade = Texto(no, "MunicipioPrestacao"); !cidade.empty())
        servico.CodigoMunicipio = CodigoIBGE(cidade);
    LerSePreenchido(servico.MunicipioPrestacaoServico, no, "MunicipioPrestacaoDescricao");
    if (const std::string item = Texto(no, "CodigoServico"); !item.empty())
        servico.ItemListaServico = NormatizarItemListaServico(item);
    LerCodigo(servico.Operacao, Texto(no, "Operacao"), StrToOperacao);
    LerCodigo(servico.Tributacao, Texto(no, "Tributacao"), &INFSeXProvider::StrToTributacao);
    servico.Valores.Aliquota = Decimal(no, "AliquotaAtividade");
    for (const TTributoFederal &tributo : TributosFederais) {
        servico.Valores.*tributo.Valor = Decimal(no, std::string("Valor") + tributo.Nome);
        servico.Valores.*tributo.Aliquota = Decimal(no, std::string("Aliquota") + tributo.Nome);
    }
}

void TNFSeR_ISSDSF::LerDeducoes(TXmlNode no)
{
    const std::vector<TXmlNode> deducoes = Filhos(Filho(no, "Deducoes"), "Deducao");
    if (deducoes.empty())
        return;
    NFSe->Servico.Deducao.Clear();
    double total = 0;
    for (const TXmlNode filho : deducoes) {
        TDeducaoCollectionItem &deducao = NFSe->Servico.Deducao.New();
        LerCodigo(deducao.DeducaoPor, Texto(filho, "DeducaoPor"), &INFSeXProvider::StrToDeducaoPor);
        deducao.TipoDeducao = Codigo(Texto(filho, "TipoDeducao"), DeducoesUsuais);
        deducao.CpfCnpjReferencia = Texto(filho, "CPFCNPJReferencia");
        deducao.NumeroNFReferencia = Texto(filho, "NumeroNFReferencia");
        deducao.ValorTotalReferencia = Decimal(filho, "ValorTotalReferencia");
        deducao.PercentualDeduzir = Decimal(filho, "PercentualDeduzir");
        deducao.ValorDeduzir = Decimal(filho, "ValorDeduzir");
        total += deducao.ValorDeduzir;
    }
    NFSe->Servico.Valores.ValorDeducoes = Arredondar(total);
}

void TNFSeR_ISSDSF::LerItens(TXmlNode no)
{
    const std::vector<TXmlNode> itens = Filhos(Filho(no, "Itens"), "Item");
    if (itens.empty())
        return;
    NFSe->Servico.ItemServico.Clear();
    double total = 0;
    for (const TXmlNode filho : itens) {
        TItemServicoCollectionItem &item = NFSe->Servico.ItemServico.New();
        item.Descricao = RestaurarQuebras(Texto(filho, "DiscriminacaoServico"));
        item.Quantidade = Decimal(filho, "Quantidade");
        item.ValorUnitario = Decimal(filho, "ValorUnitario");
        item.ValorTotal = Decimal(filho, "ValorTotal");
        item.Tributavel = Codigo(Texto(filho, "Tributavel"), CodigosTributavel);
        total += item.ValorTotal;
    }
    NFSe->Servico.Valores.ValorServicos = Arredondar(total);
}

void TNFSeR_ISSDSF::DerivarRegime(TXmlNode no)
{
    const std::string tributacao = Maiusculas(Texto(no, "Tributacao"));
    NFSe->DeducaoMateriais = IgualSemCaixa(Texto(no, "Operacao"), "B") ? snSim : snNao;
    if (tributacao == "K")
        NFSe->NaturezaOperacao = no5;
    NFSe->OptanteSimplesNacional = tributacao == "H" ? snSim : snNao;
    NFSe->RegimeEspecialTributacao = tributacao == "M" ? retMicroempresarioIndividual : retNenhum;
}

void TNFSeR_ISSDSF::DerivarNatureza()
{
    const TDadosServico &servico = NFSe->Servico;
    // The document does not name the issuer's city: it is the one that issued it.
    const std::string &doPrestador = NFSe->Prestador.Endereco.CodigoMunicipio;
    const std::string &cidade = doPrestador.empty() ? FpAOwner->ConfigGeral.CodIBGE : doPrestador;
    if (servico.Operacao == toSemDeducao || servico.Operacao == toComDeducaoMateriais)
        NFSe->NaturezaOperacao = servico.CodigoMunicipio.empty() || servico.CodigoMunicipio == cidade ? no1 : no2;
    else if (servico.Operacao == toImuneIsenta && servico.Tributacao == ttIsentaISS)
        NFSe->NaturezaOperacao = no3;
    else if (servico.Operacao == toImuneIsenta && servico.Tributacao == ttImune)
        NFSe->NaturezaOperacao = no4;
}

void TNFSeR_ISSDSF::DerivarValores()
{
    TValores &valores = NFSe->Servico.Valores;
    if ((valores.ValorIssRetido == 0 || valores.ValorIss == 0) && valores.Aliquota > 0) {
        valores.ValorIss = Arredondar(valores.Aliquota / 100 * valores.ValorServicos);
        if (valores.IssRetido == stRetencao)
            valores.ValorIssRetido = valores.ValorIss;
    }
    TotalizarComLiquido(valores);
    valores.BaseCalculo = BaseDoIss(valores);
}
