#include "nfse/providers/NFSeBrasil/NFSeBrasil.h"

#include "dfe/DFeTexto.h"

namespace {

std::string SemCifrao(TXmlNode no, std::string_view nome) { return Aparar(Trocar(TextoDoFilho(no, nome), "R$", "")); }

// "R$ 1.500,50" and "1.500" have a thousands mark, "1.50" has a decimal point.
double Quantia(TXmlNode no, std::string_view nome)
{
    const std::string texto = SemCifrao(no, nome);
    const bool milhar = texto.size() > 4 && texto[texto.size() - 4] == '.';
    return TextoParaDecimal(milhar ? Trocar(texto, ".", "") : texto);
}

} // namespace

bool TNFSeR_NFSeBrasil::LerXmlNfse(TXmlNode raiz)
{
    return TNFSeR_ABRASFv1::LerXmlNfse(FilhoOuProprio(raiz, "CompNfse"));
}

void TNFSeR_NFSeBrasil::LerInfNfse(TXmlNode no)
{
    TNFSeR_ABRASFv1::LerInfNfse(no);
    const TXmlNode inf = Filho(no, "InfNfse");
    NFSe->ValorCredito = Quantia(inf, "ValorCredito");
    TIdentificacaoRps &rps = NFSe->IdentificacaoRps;
    rps.Numero = Texto(inf, "NumeroRps");
    rps.Serie = "1";
    rps.Tipo = trRPS;
}

TDataHora TNFSeR_NFSeBrasil::LerCompetencia(TXmlNode no)
{
    return TextoParaData(Trecho(Texto(no, "Competencia"), 1, 6), "yyyymm");
}

void TNFSeR_NFSeBrasil::LerServico(TXmlNode no)
{
    TNFSeR_ABRASFv1::LerServico(no);
    const TXmlNode grupo = Filho(no, "Servico");
    TDadosServico &s = NFSe->Servico;
    if (s.xItemListaServico.empty())
        s.xItemListaServico = Texto(grupo, "DescricaoItemListaServico");
    if (const std::string observacoes = Texto(grupo, "Observacoes"); !observacoes.empty())
        NFSe->OutrasInformacoes = RestaurarQuebras(observacoes);
    std::string uf;
    if (const int municipio = Inteiro(grupo, "MunicipioPrestacaoServico"); municipio > 0)
        s.MunicipioPrestacaoServico = ObterNomeMunicipioUF(municipio, uf);
}

void TNFSeR_NFSeBrasil::LerValores(TXmlNode no)
{
    if (!Emitida()) {
        TNFSeR_ABRASFv1::LerValores(no);
        return;
    }
    const TXmlNode grupo = Filho(no, "Valores");
    TValores &v = NFSe->Servico.Valores;
    v.ValorServicos = Quantia(grupo, "ValorServicos");
    v.ValorDeducoes = Quantia(grupo, "ValorDeducoes");
    v.ValorPis = Quantia(grupo, "ValorPIS");
    v.ValorCofins = Quantia(grupo, "ValorCOFINS");
    v.ValorInss = Quantia(grupo, "ValorINSS");
    v.ValorIr = Quantia(grupo, "ValorIR");
    v.ValorCsll = Quantia(grupo, "ValorCSLL");
    LerCodigo(v.IssRetido, Texto(grupo, "ISSRetido"), &INFSeXProvider::StrToSituacaoTributaria);
    v.ValorIss = Quantia(grupo, "ValorISS");
    v.OutrasRetencoes = Quantia(grupo, "OutrasRetencoes");
    v.BaseCalculo = Quantia(grupo, "BaseCalculo");
    v.Aliquota = TextoParaDecimal(SemCifrao(grupo, "AliquotaServicos"));                 // a rate has no thousands
    v.ValorLiquidoNfse = std::nearbyint(Quantia(grupo, "ValorLiquidoNFSe") * 1e4) / 1e4; // half to even
    v.ValorIssRetido = Quantia(grupo, "ValorISSRetido");
    v.DescontoCondicionado = Quantia(grupo, "ValorDescontoCondicionado");
    v.DescontoIncondicionado = Quantia(grupo, "ValorDescontoIncondicionado");
}

std::string TNFSeR_NFSeBrasil::LerCpfCnpj(TXmlNode no)
{
    const std::string numero = TNFSeR_ABRASFv1::LerCpfCnpj(no);
    return numero.empty() ? TextoDoFilho(no, {"CNPJ", "CpfCnpj"}) : numero;
}

void TNFSeR_NFSeBrasil::LerContato(TXmlNode no, TContato &contato)
{
    // An RPS has no group around the two.
    contato.Email = Texto(no, "Email");
    contato.Telefone = Texto(no, "Telefone");
    TNFSeR_ABRASFv1::LerContato(no, contato);
}

// The net value and the withheld ISS stay as the service gave them.
void TNFSeR_NFSeBrasil::DerivarValores() { TotalizarValores(NFSe->Servico.Valores); }
