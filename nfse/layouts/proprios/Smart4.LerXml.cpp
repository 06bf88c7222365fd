#include "nfse/layouts/proprios/Smart4.h"
#include "dfe/DFeTexto.h"
#include "nfse/layouts/proprios/TributosRetidos.h"

namespace smart4 {

namespace {

// The NOTA stands alone, below the root or in its list.
TXmlNode Nota(TXmlNode raiz)
{
    const TXmlNode nota = Filho(FilhoOuProprio(raiz, "NOTAS"), "NOTA");
    return nota ? nota : raiz;
}

// Only an issued invoice has a number and names the provider.
TtpXML Tipo(const std::string &, TXmlNode raiz)
{
    return Filho(Nota(raiz), "COD") || Filho(Nota(raiz), "PRESTCPFCNPJ") ? txmlNFSe : txmlRPS;
}

} // namespace

bool TLeitor::LerXml()
{
    return LerDocumento(
        Tipo, [this](TXmlNode raiz) { return LerXmlRps(Nota(raiz)); },
        [this](TXmlNode raiz) { return LerXmlNfse(Nota(raiz)); });
}

// What the service has not filled comes as its separators alone.
TDataHora TLeitor::DataEHora(TXmlNode nota, std::string_view data, std::string_view hora, TDataHora padrao) const
{
    const std::string horario = Texto(nota, hora);
    return TextoParaData(Texto(nota, data) + (SoNumeros(horario).empty() ? "" : " " + horario), "dd/mm/yyyy hh:nn:ss",
                         padrao);
}

void TLeitor::LerTributosFederais(TXmlNode no)
{
    TValores &valores = NFSe->Servico.Valores;
    for (const auto &[nome, valor] : TributosFederais) {
        valores.*valor = Decimal(no, nome);
        if (Texto(no, std::string("RET") + nome) == "S")
            valores.*MarcaDeRetencao(valor) = snSim;
    }
}

// ---------------------------------------------------------------- the issued invoice

bool TLeitor::LerXmlNfse(TXmlNode nota)
{
    LerCancelamento(nota);
    NFSe->Link = RepararLink(Texto(nota, "LINK"));
    NFSe->NumeroLote = Texto(nota, "LOTE");
    NFSe->InfID.ID = NFSe->Numero = Texto(nota, "COD");
    NFSe->Situacao = Inteiro(nota, "SITCOD");
    NFSe->IdentificacaoRps.Numero = Texto(nota, "SEQUENCIA");
    NFSe->CodigoVerificacao = Texto(nota, "RPS");
    if (const int mes = Inteiro(nota, "MESCOMP"), ano = Inteiro(nota, "ANOCOMP"); mes > 0 && ano > 0)
        NFSe->Competencia = TDataHora::De(ano, mes, 1);
    NFSe->DataEmissao = DataEHora(nota, "DATA", "HORA", NFSe->DataEmissao);
    NFSe->OptanteSimplesNacional = Texto(nota, "PRESTSUPERSIMP") == "S" ? snSim : snNao;
    NFSe->OutrasInformacoes = RestaurarQuebras(Texto(nota, "OBSSERVICO"));

    TDadosServico &servico = NFSe->Servico;
    servico.ItemListaServico = Texto(nota, "ATIVCOD");
    servico.xItemListaServico = Texto(nota, "ATIVDESC");
    servico.CodigoMunicipio = Texto(nota, "TOMMUNICIPIOCOD");
    servico.MunicipioIncidencia = Inteiro(nota, "TOMMUNICIPIOCOD");
    LerValores(nota);

    TDadosPrestador &prestador = NFSe->Prestador;
    prestador.RazaoSocial = prestador.NomeFantasia = Texto(nota, "PRESTNOMERAZAO");
    prestador.IdentificacaoPrestador.CpfCnpj = Texto(nota, "PRESTCPFCNPJ");
    prestador.IdentificacaoPrestador.InscricaoMunicipal = InscricaoDoPrestador(nota);
    LerEndereco(nota, "PREST", prestador.Endereco);

    TDadosTomador &tomador = NFSe->Tomador;
    tomador.RazaoSocial = Texto(nota, "TOMNOMERAZAO");
    tomador.IdentificacaoTomador.CpfCnpj = Texto(nota, "TOMCPFCNPJ");
    tomador.IdentificacaoTomador.InscricaoMunicipal = Texto(nota, "TOMINSCRICAOMUN");
    LerEndereco(nota, "TOM", tomador.Endereco);

    LerServicosDaNfse(Filho(nota, "SERVICOS"));
    Totalizar();
    return true;
}

std::string TLeitor::InscricaoDoPrestador(TXmlNode nota) const { return Texto(nota, "PRESTCODMOBILIARIO"); }

TDataHora TLeitor::DataDoCancelamento(TXmlNode nota) const { return DataEHora(nota, "DATACANCEL", "HORACANCEL"); }

void TLeitor::LerCancelamento(TXmlNode nota)
{
    if (const TDataHora data = DataDoCancelamento(nota); !data.Vazia())
        NFSe->NfseCancelamento.DataHora = data;
    NFSe->MotivoCancelamento = Texto(nota, "MOTIVOCANCEL");
    NFSe->JustificativaCancelamento = Texto(nota, "JUSTCANCEL");
    DefinirCancelamento();
}

void TLeitor::DefinirCancelamento()
{
    TConfirmacaoCancelamento &cancelamento = NFSe->NfseCancelamento;
    cancelamento.Sucesso =
        !cancelamento.DataHora.Vazia() || !Aparar(NFSe->MotivoCancelamento + NFSe->JustificativaCancelamento).empty();
    if (cancelamento.Sucesso)
        NFSe->SituacaoNfse = snCancelado;
}

void TLeitor::LerValores(TXmlNode nota)
{
    TValores &valores = NFSe->Servico.Valores;
    if (const std::string retido = Texto(nota, "RETIDO"); retido == "S" || retido == "N")
        valores.IssRetido = retido == "S" ? stRetencao : stNormal;
    valores.BaseCalculo = Decimal(nota, "BASECALC");
    valores.ValorServicos = Decimal(nota, "VALORTOTALSERVICOS");
    valores.ValorIss = Decimal(nota, "IMPOSTO");
    valores.ValorDeducoes = Decimal(nota, "DEDUCAO");
    valores.valorOutrasRetencoes = valores.ValorIssRetido = Decimal(nota, "RETENCAO");
    LerTributosFederais(nota);
    double outras = 0;
    for (const char *nome : {"ICMS", "IOF", "CIDE", "OUTROSTRIBUTOS", "OUTRASRETENCOES", "IPI"})
        outras += Decimal(nota, nome);
    valores.OutrasRetencoes = Arredondar(outras);
    valores.Aliquota = ObterConteudo(Filho(nota, "ALIQUOTA"), tcDe4);
}

void TLeitor::LerEndereco(TXmlNode nota, const std::string &prefixo, TEndereco &endereco) const
{
    const auto texto = [&](const char *nome) { return Texto(nota, prefixo + nome); };
    endereco.Endereco = texto("PREFIXODESC") + " " + texto("LOGDESC");
    endereco.Numero = texto("NUMERO");
    endereco.Bairro = texto("BAIRRODESC");
    endereco.CodigoMunicipio = texto("MUNICIPIOCOD");
    endereco.xMunicipio = texto("MUNICIPIODESC");
    endereco.UF = texto("MUNICIPIOUF");
    endereco.CEP = texto("CEP");
}

void TLeitor::LerServicosDaNfse(TXmlNode servicos)
{
    if (!servicos)
        return;
    NFSe->Servico.ItemServico.Clear();
    for (const TXmlNode no : Filhos(servicos, "SERVICO")) {
        TItemServicoCollectionItem &item = NFSe->Servico.ItemServico.New();
        item.CodServ = Texto(no, "CODIGO");
        item.Descricao = RestaurarQuebras(Texto(no, "DESCRICAO"));
        item.Quantidade = Decimal(no, "QUANTIDADE");
        item.ValorUnitario = Decimal(no, "VALOR");
        item.DescontoIncondicionado = Decimal(no, "DESCONTO");
        item.ValorTotal = Arredondar(item.Quantidade * item.ValorUnitario);
    }
}

// The federal taxes do not lower this layout's net value.
void TLeitor::Totalizar()
{
    TValores &valores = NFSe->Servico.Valores;
    TotalizarValores(valores);
    valores.ValorLiquidoNfse =
        Arredondar(valores.ValorTotalNotaFiscal - valores.ValorDeducoes - valores.ValorIssRetido);
}

// ---------------------------------------------------------------- the RPS

bool TLeitor::LerXmlRps(TXmlNode nota)
{
    NFSe->NumeroLote = Texto(nota, "LOTE");
    // Smart4 has another name for the number, and groups.
    NFSe->IdentificacaoRps.Numero = TextoDoFilho(nota, {"SEQUENCIA", "RPS"});
    NFSe->DataEmissao = DataEHora(nota, "DATAEMISSAO", "HORAEMISSAO");
    NFSe->Situacao = Inteiro(nota, "SITUACAO");
    NFSe->Servico.CodigoCnae = Texto(nota, "ATIVIDADE");
    LerLocal(nota);
    NFSe->Servico.Discriminacao = RestaurarQuebras(Texto(nota, "OBSERVACAO"));

    TValores &valores = NFSe->Servico.Valores;
    valores.IssRetido = Texto(nota, "RETIDO") == "S" ? stRetencao : stNormal;
    valores.Aliquota = Decimal(nota, "ALIQUOTAAPLICADA");
    valores.ValorDeducoes = Decimal(nota, "DEDUCAO");
    valores.valorOutrasRetencoes = Decimal(nota, "IMPOSTO");
    valores.ValorIssRetido = Decimal(nota, "RETENCAO");
    LerTributosFederais(FilhoOuProprio(nota, "IMPOSTOS"));
    LerTomadorDoRps(FilhoOuProprio(nota, "TOMADOR"));
    NFSe->Vencimento = ObterConteudo(Filho(nota, "DATAVENCIMENTO"), tcDatVcto);
    LerServicosDoRps(Filho(nota, "SERVICOS"));
    return true;
}

void TLeitor::LerLocal(TXmlNode nota)
{
    TDadosServico &servico = NFSe->Servico;
    const std::string &propria = FpAOwner->ConfigGeral.CodIBGE;
    const bool fora = Texto(nota, "LOCAL") == "F";
    servico.LocalPrestacao = fora ? lpForaMunicipio : lpMunicipio;
    servico.UFPrestacao = Texto(nota, "UFFORA");
    const std::string incidencia = fora ? Texto(nota, "MUNICIPIOFORA") : propria;
    servico.MunicipioIncidencia = static_cast<int>(TextoParaInteiro(incidencia));
    servico.CodigoMunicipio = fora && incidencia == propria ? CidadeNaoDita : propria;
}

void TLeitor::LerTomadorDoRps(TXmlNode no)
{
    TDadosTomador &tomador = NFSe->Tomador;
    tomador.IdentificacaoTomador.CpfCnpj = Texto(no, "CPFCNPJ");
    tomador.IdentificacaoTomador.InscricaoEstadual = Texto(no, "RGIE");
    tomador.RazaoSocial = Texto(no, "NOMERAZAO");
    tomador.NomeFantasia = Texto(no, "NOMEFANTASIA");
    for (const TCampoDoEndereco &campo : EnderecoDoTomador)
        tomador.Endereco.*campo.Valor = Texto(no, campo.Nome);
    tomador.Contato.Email = Texto(no, "EMAIL");
}

void TLeitor::LerServicosDoRps(TXmlNode servicos)
{
    if (!servicos)
        return;
    NFSe->Servico.ItemServico.Clear();
    for (const TXmlNode no : Filhos(servicos, "SERVICO")) {
        const std::string prefixo = Filho(no, "SERVDESCRICAO") ? "SERV" : ""; // as Smart4 writes them
        TItemServicoCollectionItem &item = NFSe->Servico.ItemServico.New();
        item.Descricao = RestaurarQuebras(Texto(no, prefixo + "DESCRICAO"));
        item.ValorUnitario = Decimal(no, prefixo + "VALORUNIT");
        item.Quantidade = ObterConteudo(Filho(no, prefixo + "QUANTIDADE"), tcDe4);
        item.ValorTotal = Arredondar(item.ValorUnitario * item.Quantidade);
        item.DescontoIncondicionado = Decimal(no, "DESCONTO");
    }
}

} // namespace smart4
