#include "nfse/core/NFSeXAutorizacao.h"

#include "dfe/DFeTexto.h"

#include <algorithm>

std::string AtributoWss(std::string_view atributo, std::string_view nome)
{
    return Formatar("%s=\"http://docs.oasis-open.org/wss/2004/01/oasis-200401-wss-%s\"", {atributo, nome});
}

std::string GerarCabecalhoSeguranca(const std::string &id, const std::string &usuario, const std::string &senha,
                                    const std::string &complemento)
{
    const std::string token =
        Elemento("wsse:Username", usuario) +
        Elemento("wsse:Password", senha, AtributoWss("Type", "username-token-profile-1.0#PasswordText")) + complemento;
    return GrupoXml("wsse:Security", GrupoXml("wsse:UsernameToken", token, " wsu:Id=\"UsernameToken-" + id + "\""),
                    " soapenv:mustUnderstand=\"1\" " + AtributoWss("xmlns:wsse", "wssecurity-secext-1.0.xsd") + " " +
                        AtributoWss("xmlns:wsu", "wssecurity-utility-1.0.xsd"));
}

bool PodeSerToken(std::string_view texto)
{
    return !texto.empty() && texto.find_first_of("<{[") == texto.npos &&
           std::ranges::all_of(texto, [](char c) { return c > ' ' && c <= '~'; });
}

void AutorizarComToken(THeaderReq &cabecalhos, const std::string &token)
{
    cabecalhos.AddHeader("Authorization", "Bearer " + token);
    cabecalhos.AddHeader("Connection", "keep-alive");
    cabecalhos.AddHeader("Accept", "*/*");
}
