#include "dfe/DFeConversao.h"

#include "dfe/DFeBase.h"
#include "dfe/DFeTexto.h"

namespace {

constexpr TCodigo<TIndicador> CodigosIndicador[] = {
    {tiSim, "1"},
    {tiNao, "0"},
};

constexpr TCodigo<TtpEnteGov> CodigosEnteGov[] = {
    {tcgNenhum, ""},           {tcgUniao, "1"},      {tcgEstados, "2"},
    {tcgDistritoFederal, "3"}, {tcgMunicipios, "4"}, {tcgConsorcioPublico, "5"},
    {tcgComiteGestorIBS, "6"},
};

constexpr TCodigo<TCSTIBSCBS> CodigosCSTIBSCBS[] = {
    {cstNenhum, ""}, {cst000, "000"}, {cst010, "010"}, {cst011, "011"}, {cst200, "200"},
    {cst220, "220"}, {cst221, "221"}, {cst222, "222"}, {cst400, "400"}, {cst410, "410"},
    {cst510, "510"}, {cst515, "515"}, {cst550, "550"}, {cst620, "620"}, {cst800, "800"},
    {cst810, "810"}, {cst811, "811"}, {cst820, "820"}, {cst830, "830"},
};

constexpr TCodigo<TcCredPres> CodigosCredPres[] = {
    {cpNenhum, ""}, {cp01, "01"}, {cp02, "02"}, {cp03, "03"}, {cp04, "04"}, {cp05, "05"}, {cp06, "06"},
    {cp07, "07"},   {cp08, "08"}, {cp09, "09"}, {cp10, "10"}, {cp11, "11"}, {cp12, "12"}, {cp13, "13"},
};

} // namespace

bool MesmoCodigo(std::string_view a, std::string_view b) { return IgualSemCaixa(a, b); }

void ErroDeCodigo(std::string_view tipo, std::string_view texto)
{
    throw EDFeException(Formatar("Valor string inválido para %s: %s", {tipo, texto}));
}

std::string IndicadorParaTexto(TIndicador valor) { return EnumeradoParaTexto(valor, CodigosIndicador); }
TIndicador TextoParaIndicador(std::string_view texto)
{
    return TextoParaEnumeradoEstrito(texto, CodigosIndicador, "TIndicador");
}
TIndicador TextoParaIndicador(bool &ok, std::string_view texto)
{
    return TextoParaEnumerado(ok, texto, CodigosIndicador);
}

std::string EnteGovParaTexto(TtpEnteGov valor) { return EnumeradoParaTexto(valor, CodigosEnteGov); }
TtpEnteGov TextoParaEnteGov(std::string_view texto)
{
    return TextoParaEnumeradoEstrito(texto, CodigosEnteGov, "TtpEnteGov");
}
TtpEnteGov TextoParaEnteGov(bool &ok, std::string_view texto) { return TextoParaEnumerado(ok, texto, CodigosEnteGov); }

std::string CSTIBSCBSParaTexto(TCSTIBSCBS valor) { return EnumeradoParaTexto(valor, CodigosCSTIBSCBS); }
TCSTIBSCBS TextoParaCSTIBSCBS(std::string_view texto)
{
    return TextoParaEnumeradoEstrito(texto, CodigosCSTIBSCBS, "TCSTIBSCBS");
}
TCSTIBSCBS TextoParaCSTIBSCBS(bool &ok, std::string_view texto)
{
    return TextoParaEnumerado(ok, texto, CodigosCSTIBSCBS);
}

std::string CredPresParaTexto(TcCredPres valor) { return EnumeradoParaTexto(valor, CodigosCredPres); }
TcCredPres TextoParaCredPres(std::string_view texto)
{
    return TextoParaEnumeradoEstrito(texto, CodigosCredPres, "TcCredPres");
}
TcCredPres TextoParaCredPres(bool &ok, std::string_view texto)
{
    return TextoParaEnumerado(ok, texto, CodigosCredPres);
}
