#include "nfse/providers/Centi/Centi.h"

#include "dfe/DFeTexto.h"

namespace {

// These may stand in "ValoresNfse" as well as in "Valores".
constexpr std::pair<const char *, double TValores::*> ValoresDosDoisGrupos[] = {
    {"ValorServicos", &TValores::ValorServicos},
    {"DescontoIncondicionado", &TValores::DescontoIncondicionado},
    {"DescontoCondicionado", &TValores::DescontoCondicionado},
};

} // namespace

void TNFSeR_Centi202::LerInfNfse(TXmlNode no)
{
    const TXmlNode inf = Filho(no, "InfNfse");
    TNFSe &n = *NFSe;
    // First, since the declaration has the last word on these.
    const std::string situacao = Texto(inf, "Status");
    LerCodigo(n.StatusRps, situacao, &INFSeXProvider::StrToStatusRPS);
    if (n.StatusRps == srCancelado || situacao == "3") // which confirms a cancellation too
        n.SituacaoNfse = snCancelado;
    TNFSeR_ABRASFv2::LerInfNfse(no);

    n.InfID.ID = n.infNFSe.ID;
    if (n.IdentificacaoRps.Numero.empty())
        n.IdentificacaoRps.Numero = Texto(inf, "IdentificacaoRps");
    if (const std::string optante = Texto(inf, "OptanteSimplesNacional"); !optante.empty())
        LerCodigo(n.OptanteSimplesNacional, optante, &INFSeXProvider::StrToSimNao);
    if (const std::string observacao = Texto(inf, "Observacao"); !observacao.empty())
        n.InformacoesComplementares = observacao;
    LerConstrucaoCivil(inf);
}

void TNFSeR_Centi202::LerValoresNfse(TXmlNode no)
{
    TNFSeR_ABRASFv2::LerValoresNfse(no);
    const TXmlNode grupo = Filho(no, "ValoresNfse");
    TValores &v = NFSe->Servico.Valores;
    v.Aliquota = NFSe->ValoresNfse.Aliquota = NFSe->infNFSe.valores.Aliquota = Decimal(grupo, "Aliquota");
    for (const auto &[nome, campo] : ValoresDosDoisGrupos)
        v.*campo = Decimal(grupo, nome);
}

void TNFSeR_Centi202::LerInfDeclaracaoPrestacaoServico(TXmlNode no)
{
    TNFSeR_ABRASFv2::LerInfDeclaracaoPrestacaoServico(no);
    const TXmlNode inf = NoOuFilho(no, "InfDeclaracaoPrestacaoServico"), prestador = Filho(inf, "Prestador");
    LerEnderecoPrestadorServico(prestador, "Endereco");
    LerContato(prestador, NFSe->Prestador.Contato);
    for (const TXmlNode onde : {inf, prestador})
        LerDadosObra(Filho(onde, "DadosObra"));
    LerCondicaoPagamento(Filho(inf, "CondicaoPagamento"));
    const TXmlNode imovel = Filho(inf, "DadosImovel");
    NFSe->IBSCBS.imovel.cCIB = Texto(imovel, "CibImovel");
    TenderImovel &e = NFSe->IBSCBS.imovel.ender;
    e.CEP = Texto(imovel, "CepImovel");
    e.xLgr = Texto(imovel, "LogradouroImovel");
    e.nro = Texto(imovel, "NumeroImovel");
    e.xBairro = Texto(imovel, "BairroImovel");
}

void TNFSeR_Centi202::LerDadosObra(TXmlNode no)
{
    if (!no)
        return;
    TDadosConstrucaoCivil &c = NFSe->ConstrucaoCivil;
    c.CodigoObra = Texto(no, "CnoObra");
    c.Endereco.CEP = Texto(no, "CepObra");
    c.Endereco.Endereco = Texto(no, "LogradouroObra");
    c.Endereco.Numero = Texto(no, "NumeroObra");
    c.Endereco.Bairro = Texto(no, "BairroObra");
    c.Endereco.Complemento = Texto(no, "ComplementoObra");
}

void TNFSeR_Centi202::LerCondicaoPagamento(TXmlNode no)
{
    if (!no)
        return;
    TCondicaoPagamento &c = NFSe->CondicaoPagamento;
    LerCodigo(c.Condicao, Texto(no, "Condicao"), &INFSeXProvider::StrToCondicaoPag);
    c.QtdParcela = Inteiro(no, "QuantidadeParcela");
    c.Parcelas.Clear();
    for (const TXmlNode parcela : Filhos(no, "Parcela")) {
        TParcelasCollectionItem &p = c.Parcelas.New();
        p.Parcela = Texto(parcela, "Parcela");
        p.Valor = Decimal(parcela, "Valor");
    }
}

void TNFSeR_Centi202::LerServico(TXmlNode no)
{
    const TXmlNode servico = Filho(no, "Servico");
    if (!servico)
        return;
    FLeuServico = true;
    TDadosServico &s = NFSe->Servico;
    // Only "InfNfse" tells of the withholding in the system's own codes.
    const TnfseSituacaoTributaria retido = s.Valores.IssRetido;
    TNFSeR_ABRASFv2::LerServico(no);
    s.Valores.IssRetido = retido;
    s.ItemListaServico = NormatizarItemListaServico(Texto(servico, "ItemListaServico"));
    s.xItemListaServico = ItemListaServicoDescricao(CortarCaracteres(s.ItemListaServico, 5));
}

void TNFSeR_Centi202::LerValores(TXmlNode no)
{
    TValores &v = NFSe->Servico.Valores;
    const TValores daNfse = v;
    TNFSeR_ABRASFv2::LerValores(no);
    for (const auto &[nome, campo] : ValoresDosDoisGrupos)
        if (v.*campo == 0)
            v.*campo = daNfse.*campo;
    const TXmlNode valores = Filho(no, "Valores");
    if (daNfse.Aliquota == 0)
        v.Aliquota = Decimal(valores, "Aliquota");
    if (v.ValorInss == 0)
        v.ValorInss = Decimal(valores, "VlINSS");
    v.tribFed.vRetCSLL = Decimal(valores, "VlRetCSLL");
}

// A withheld ISS stays in ValorIss too.
void TNFSeR_Centi202::DerivarValores()
{
    TValores &v = NFSe->Servico.Valores;
    if (v.ValorServicos == 0)
        v.ValorServicos = v.ValorLiquidoNfse;
    v.ValorIssRetido = v.IssRetido == stRetencao ? v.ValorIss : 0;
    TNFSeR_ABRASF::DerivarValores();
    DefinirIssNaoDevido();
    if (FLeuServico)
        v.ValorLiquidoNfse =
            Arredondar(v.ValorTotalNotaFiscal - v.RetencoesFederais - v.OutrasRetencoes - v.ValorIssRetido);
}
