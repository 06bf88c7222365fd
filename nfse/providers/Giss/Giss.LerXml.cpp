#include "nfse/providers/Giss/Giss.h"

#include "dfe/DFeIni.h"
#include "nfse/model/NFSeXCompletar.h"

int TNFSeR_Giss204::LerCodigoPaisServico(TXmlNode no) { return CodigoISOToCodigoPais(Inteiro(no, "CodigoPais")); }
int TNFSeR_Giss204::LerCodigoPaisTomador(TXmlNode no) { return LerCodigoPaisServico(no); }

void TNFSeR_Giss204::LerInfNfse(TXmlNode no)
{
    TNFSeR_ABRASFv2::LerInfNfse(no);
    // The key in the national system stands beside the invoice, and takes the place of the city's code.
    const TXmlNode comp = no.LocalName() == "Nfse" && no.Parent() ? no.Parent() : no;
    if (const std::string chave = Texto(comp, "ChaveNotaNacional"); !chave.empty())
        NFSe->CodigoVerificacao = chave;
}

void TNFSeR_Giss204::LerValores(TXmlNode no)
{
    TNFSeR_ABRASFv2::LerValores(no);
    const TXmlNode grupo = Filho(no, "Valores");
    if (const TXmlNode trib = Filho(grupo, "trib")) {
        LerXMLTributacaoMunicipal(trib);
        LerXMLTributacaoFederal(trib);
        LerXMLTotalTributos(trib);
    }
    LerIBSCBS(Filho(grupo, "IBSCBS"));
}

void TNFSeR_Giss204::LerXMLTributacaoFederal(TXmlNode no)
{
    TNFSeR_ABRASFv2::LerXMLTributacaoFederal(no);
    if (!Emitida()) // an RPS has both sets of amounts, and must go out again as it came
        return;
    TValores &v = NFSe->Servico.Valores;
    const TtribFed &t = v.tribFed;
    if (Filho(Filho(no, "tribFed"), "piscofins")) {
        v.ValorPis = t.vPis;
        v.ValorCofins = t.vCofins;
    }
    if (t.vRetIRRF > 0)
        v.ValorIr = t.vRetIRRF;
    if (t.vRetCSLL > 0)
        v.ValorCsll = CsllRetida(t);
    if (t.vRetCP > 0)
        v.ValorInss = t.vRetCP;
}

// "vPis" and "vCofins" are owed, withheld or not: they count only where the code says so, and must not lower the net
// value that the city has worked out.
void TNFSeR_Giss204::DerivarValores()
{
    TNFSeR_ABRASFv2::DerivarValores();
    TValores &v = NFSe->Servico.Valores;
    if (!Emitida() || v.tribFed.vPis + v.tribFed.vCofins == 0)
        return;
    const TContribuicoesRetidas retidas = ContribuicoesRetidas(v.tribFed.tpRetPisCofins, v.ValorCsll != 0);
    v.RetencoesFederais = Arredondar(v.RetencoesFederais - (retidas.Pis ? 0 : v.ValorPis) -
                                     (retidas.Cofins ? 0 : v.ValorCofins) - (retidas.Csll ? 0 : v.ValorCsll));
    if (const double liquido = NFSe->ValoresNfse.ValorLiquidoNfse; liquido > 0)
        v.ValorLiquidoNfse = liquido;
}

void TNFSeR_Giss204::LerINISecaototTrib(const TIni &ini)
{
    TNFSeR_ABRASFv2::LerINISecaototTrib(ini);
    if (ini.SecaoExiste("totTrib") && ini.LerTexto("totTrib", "indTotTrib").empty())
        NFSe->Servico.Valores.totTrib.indTotTrib = indNao;
}
