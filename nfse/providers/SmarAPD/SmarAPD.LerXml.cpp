#include "nfse/providers/SmarAPD/SmarAPD.h"
#include "dfe/DFeTexto.h"

#include <algorithm>

namespace {

// A line of the letterhead, in characters that count from 1.
struct TLinha {
    std::string Texto;

    int Posicao(std::string_view marca) const // 0: not there
    {
        const std::size_t i = Texto.find(marca);
        return i == std::string::npos ? 0 : static_cast<int>(QuantidadeDeCaracteres(Texto.substr(0, i))) + 1;
    }
    std::string Parte(int inicio, int n) const
    {
        return n < 1 ? "" : Trecho(Texto, static_cast<std::size_t>(inicio), static_cast<std::size_t>(n));
    }
    std::string Resto(int inicio) const { return Parte(inicio, static_cast<int>(QuantidadeDeCaracteres(Texto)) - 1); }
};

// Takes the text after the last of these marks away, with the mark; "" where there is none.
std::string CortarDepoisDe(std::string &texto, std::string_view marca)
{
    const std::size_t posicao = texto.rfind(marca);
    if (posicao == std::string::npos)
        return {};
    std::string resto = Aparar(std::string_view(texto).substr(posicao + marca.size()));
    texto = Aparar(std::string_view(texto).substr(0, posicao));
    return resto;
}

TtpXML Tipo(const std::string &, TXmlNode raiz)
{
    return NoOuFilho(raiz, "nfdok") || NoOuFilho(raiz, "NewDataSet") ? txmlNFSe : txmlRPS;
}

} // namespace

TXmlNode smarapd::NotaFiscal(TXmlNode raiz)
{
    return Filho(NoOuFilho(FilhoOuProprio(raiz, "nfdok"), "NewDataSet"), "NOTA_FISCAL");
}

bool TNFSeR_SmarAPD::LerXml()
{
    return LerDocumento(
        Tipo, [this](TXmlNode raiz) { return LerXmlRps(raiz); }, [this](TXmlNode raiz) { return LerXmlNfse(raiz); });
}

// ---------------------------------------------------------------- issued invoice

bool TNFSeR_SmarAPD::LerXmlNfse(TXmlNode ANode)
{
    TNFSe &n = *NFSe;
    n.SituacaoNfse = snNormal;
    const TXmlNode nota = smarapd::NotaFiscal(ANode);
    if (!nota)
        return true;
    n.Numero = Texto(nota, "NumeroNota");
    n.CodigoVerificacao = Texto(nota, "ChaveValidacao");
    n.DataEmissaoRps = ObterConteudo(Filho(nota, "DataEmissao"), tcDat);
    n.Competencia = n.DataEmissao = n.dhRecebimento = n.DataEmissaoRps;
    LerCodigo(n.NaturezaOperacao, Texto(nota, "NaturezaOperacao"), StrToNaturezaOperacao);
    n.OutrasInformacoes = RestaurarQuebras(Texto(nota, "Observacao"));
    n.MotivoCancelamento = n.Intermediario.Identificacao.CpfCnpj = "";
    if (Texto(nota, "SituacaoNf") == "Cancelada") {
        n.SituacaoNfse = snCancelado;
        n.NfseCancelamento.DataHora = n.DataEmissao;
    }
    n.IdentificacaoRps.Numero = Texto(nota, "NumeroRps");
    n.IdentificacaoRps.Tipo = trRPS;
    n.InfID.ID = SoNumeros(n.Numero);
    LerTimbre(nota);
    LerCliente(nota);
    n.Servico.CodigoCnae = n.Servico.CodigoTributacaoMunicipio = Texto(nota, "CodigoAtividade");
    n.Servico.CodigoMunicipio.clear();
    LerItensNota(nota);
    LerValoresNota(nota);
    LerCampoLink();
    return true;
}

void TNFSeR_SmarAPD::LerTimbre(TXmlNode nota)
{
    TDadosPrestador &prestador = NFSe->Prestador;
    TEndereco &endereco = prestador.Endereco;
    prestador.RazaoSocial = Texto(nota, "TimbreContribuinteLinha1");

    std::string rua = Texto(nota, "TimbreContribuinteLinha2"); // street, number - district
    endereco.Bairro = CortarDepoisDe(rua, " - ");
    endereco.Numero = CortarDepoisDe(rua, ",");
    endereco.Endereco = rua;
    endereco.Complemento.clear();

    const TLinha cep{Texto(nota, "TimbreContribuinteLinha3")}; // postal code - city - state
    const TLinha cidade{cep.Resto(cep.Posicao("-") + 1)};
    endereco.xMunicipio = cidade.Parte(1, cidade.Posicao("-") - 1);
    endereco.UF = cidade.Resto(cidade.Posicao("-") + 1);

    const TLinha numeros{Texto(nota, "TimbreContribuinteLinha4")}; // a label of 21 characters comes first
    const int cnpj = numeros.Posicao("CPF/CNPJ:");
    prestador.IdentificacaoPrestador.InscricaoMunicipal = numeros.Parte(22, cnpj - 23);
    prestador.IdentificacaoPrestador.CpfCnpj = numeros.Resto(cnpj + 10);

    prestador.Contato.Email.clear();
    prestador.Contato.Telefone = Texto(nota, "TelefoneTomador"); // the issuer's, despite its name
}

void TNFSeR_SmarAPD::LerCliente(TXmlNode nota)
{
    TDadosTomador &tomador = NFSe->Tomador;
    TEndereco &endereco = tomador.Endereco;
    tomador.RazaoSocial = Texto(nota, "ClienteNomeRazaoSocial");
    tomador.IdentificacaoTomador.InscricaoMunicipal = Texto(nota, "ClienteInscricaoMunicipal");
    tomador.IdentificacaoTomador.CpfCnpj = Texto(nota, "ClienteCNPJCPF");
    endereco.TipoLogradouro = endereco.Complemento = endereco.TipoBairro = "";
    endereco.Endereco = Texto(nota, "ClienteEndereco");
    endereco.Numero = Texto(nota, "ClienteNumeroLogradouro");
    endereco.Bairro = Texto(nota, "ClienteBairro");
    endereco.CodigoMunicipio = "0";
    endereco.xMunicipio = Texto(nota, "ClienteCidade");
    endereco.UF = Texto(nota, "ClienteUF");
    endereco.CEP = Texto(nota, "ClienteCEP");
    tomador.Contato.Email = Texto(nota, "ClienteEmail");
    tomador.Contato.Telefone = Texto(nota, "ClienteFone");
}

void TNFSeR_SmarAPD::LerItensNota(TXmlNode nota)
{
    TDadosServico &servico = NFSe->Servico;
    servico.ItemServico.Clear();
    servico.Discriminacao.clear();
    double total = 0;
    for (const TXmlNode no : Filhos(nota, "ITENS")) {
        TItemServicoCollectionItem &item = servico.ItemServico.New();
        item.Quantidade = Decimal(no, "Quantidade");
        item.ItemListaServico = Texto(no, "CodigoAtividade");
        item.xItemListaServico = ItemListaServicoDescricao(item.ItemListaServico);
        item.Descricao = RestaurarQuebras(Texto(no, "Servico"));
        item.ValorUnitario = Decimal(no, "ValorUnitario");
        item.ValorTotal = Decimal(no, "ValorTotal");
        item.Aliquota = Decimal(no, "Aliquota");
        servico.Discriminacao += (servico.Discriminacao.empty() ? "" : "\r\n") + item.Descricao;
        total += item.ValorTotal;
    }
    servico.Valores.ValorServicos = Arredondar(total);
}

void TNFSeR_SmarAPD::LerValoresNota(TXmlNode nota)
{
    TValores &v = NFSe->Servico.Valores;
    const std::vector<TXmlNode> itens = Filhos(nota, "ITENS");
    const TXmlNode decisivo = itens.empty() ? nota : itens.back();
    v.Aliquota = Decimal(decisivo, "Aliquota");
    v.IssRetido = Texto(decisivo, "ImpostoRetido") == "true" ? stRetencao : stNormal;
    // The amount counts as soon as the invoice or any of its items is withheld.
    const auto retido = [this](TXmlNode no) { return Texto(no, "ImpostoRetido") == "true"; };
    v.ValorIssRetido = retido(nota) || std::ranges::any_of(itens, retido) ? Decimal(nota, "ISSQNCliente") : 0;
    for (const smarapd::TTributoFederal &tributo : smarapd::TributosFederais)
        v.*tributo.Valor = Decimal(nota, tributo.NaNota);
    v.AliquotaPis = v.AliquotaCofins = v.AliquotaInss = v.AliquotaIr = v.AliquotaCsll = 0;

    v.ValorIss = Arredondar(v.ValorServicos * v.Aliquota / 100);
    v.BaseCalculo = BaseDoIss(v);
    TotalizarComLiquido(v);
}

// ---------------------------------------------------------------- RPS

bool TNFSeR_SmarAPD::LerXmlRps(TXmlNode ANode)
{
    TNFSe &n = *NFSe;
    TValores &valores = n.Servico.Valores;
    if (const std::string numero = Texto(ANode, "numeronfd"); TextoParaInteiro(numero) > 0)
        n.Numero = numero;
    if (Texto(ANode, "tributadonomunicipio") == "false")
        n.TipoTributacaoRPS = ttTribforaMun;
    n.IdentificacaoRps.Serie = Texto(ANode, "codseriedocumento");
    n.IdentificacaoRps.Numero = Texto(ANode, "numerort");
    n.DataEmissaoRps = ObterConteudo(Filho(ANode, "dataemissaort"), tcDatVcto);
    const std::string mes = Texto(ANode, "fatorgerador");
    n.Competencia = TextoParaData(mes.size() == 6 ? "01/" + mes.substr(0, 2) + "/" + mes.substr(2) : mes, "dd/mm/yyyy");
    LerCodigo(n.NaturezaOperacao, Texto(ANode, "codnaturezaoperacao"), StrToNaturezaOperacao);
    n.Prestador.IdentificacaoPrestador.InscricaoMunicipal = Texto(ANode, "inscricaomunicipalemissor");
    n.DataEmissao = ObterConteudo(Filho(ANode, "dataemissao"), tcDatVcto);
    LerTomador(ANode);
    n.OutrasInformacoes = RestaurarQuebras(Texto(ANode, "observacao"));
    LerTbFatura(Filho(ANode, "tbfatura"));
    LerTbServico(Filho(ANode, "tbservico"));
    n.Transportadora.xNomeTrans = Texto(ANode, "razaotransportadora");
    n.Transportadora.xCpfCnpjTrans = Texto(ANode, "cpfcnpjtransportadora");
    n.Transportadora.xEndTrans = Texto(ANode, "enderecotransportadora");
    for (const smarapd::TTributoFederal &tributo : smarapd::TributosFederais)
        valores.*tributo.Valor = Decimal(ANode, tributo.NoRps);
    valores.JustificativaDeducao = Texto(ANode, "descdeducoesconstrucao");
    valores.ValorDeducoes = Decimal(ANode, "totaldeducoesconstrucao");
    return true;
}

void TNFSeR_SmarAPD::LerTomador(TXmlNode nfd)
{
    TDadosTomador &tomador = NFSe->Tomador;
    TEndereco &endereco = tomador.Endereco;
    tomador.RazaoSocial = Texto(nfd, "razaotomador");
    tomador.NomeFantasia = Texto(nfd, "nomefantasiatomador");
    tomador.IdentificacaoTomador.CpfCnpj = Texto(nfd, "cpfcnpjtomador");
    tomador.IdentificacaoTomador.InscricaoEstadual = Texto(nfd, "inscricaoestadualtomador");
    tomador.IdentificacaoTomador.InscricaoMunicipal = Texto(nfd, "inscricaomunicipaltomador");
    endereco.CodigoMunicipio = Texto(nfd, "tppessoa") == "O" ? smarapd::CidadeNoExterior : "0";
    endereco.Endereco = Texto(nfd, "enderecotomador");
    endereco.Numero = Texto(nfd, "numeroendereco");
    endereco.xMunicipio = Texto(nfd, "cidadetomador");
    endereco.UF = Texto(nfd, "estadotomador");
    endereco.xPais = Texto(nfd, "paistomador");
    endereco.CEP = Texto(nfd, "ceptomador");
    endereco.Bairro = Texto(nfd, "bairrotomador");
    tomador.Contato.Telefone = Texto(nfd, "fonetomador");
    tomador.Contato.Email = Texto(nfd, "emailtomador");
}

void TNFSeR_SmarAPD::LerTbFatura(TXmlNode no)
{
    if (!no)
        return;
    NFSe->CondicaoPagamento.Parcelas.Clear();
    for (const TXmlNode fatura : Filhos(no, "fatura")) {
        TParcelasCollectionItem &parcela = NFSe->CondicaoPagamento.Parcelas.New();
        parcela.Parcela = Texto(fatura, "numfatura");
        parcela.DataVencimento = ObterConteudo(Filho(fatura, "vencimentofatura"), tcDatVcto);
        parcela.Valor = Decimal(fatura, "valorfatura");
    }
}

void TNFSeR_SmarAPD::LerTbServico(TXmlNode no)
{
    if (!no)
        return;
    NFSe->Servico.ItemServico.Clear();
    for (const TXmlNode servico : Filhos(no, "servico")) {
        TItemServicoCollectionItem &item = NFSe->Servico.ItemServico.New();
        item.Quantidade = Decimal(servico, "quantidade");
        item.Descricao = RestaurarQuebras(Texto(servico, "descricao"));
        item.CodServ = Texto(servico, "codatividade");
        item.ValorUnitario = Decimal(servico, "valorunitario");
        item.Aliquota = Decimal(servico, "aliquota");
        item.ValorTotal = Arredondar(item.Quantidade * item.ValorUnitario);
        NFSe->Servico.Valores.IssRetido = Texto(servico, "impostoretido") == "true" ? stRetencao : stNormal;
    }
}
