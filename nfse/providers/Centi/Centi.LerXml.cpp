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
    const TXmlNode prestador = Filho(NoOuFilho(no, "InfDeclaracaoPrestacaoServico"), "Prestador");
    LerEnderecoPrestadorServico(prestador, "Endereco");
    LerContato(prestador, NFSe->Prestador.Contato);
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
    if (daNfse.Aliquota == 0)
        v.Aliquota = Decimal(Filho(no, "Valores"), "Aliquota");
}

// A withheld ISS stays in ValorIss too.
void TNFSeR_Centi202::DerivarValores()
{
    TValores &v = NFSe->Servico.Valores;
    if (v.ValorServicos == 0)
        v.ValorServicos = v.ValorLiquidoNfse;
    v.ValorIssRetido = v.IssRetido == stRetencao ? v.ValorIss : 0;
    TNFSeR_ABRASF::DerivarValores();
    if (FLeuServico)
        v.ValorLiquidoNfse =
            Arredondar(v.ValorTotalNotaFiscal - v.RetencoesFederais - v.OutrasRetencoes - v.ValorIssRetido);
}
