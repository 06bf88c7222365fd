#include "dfe/DFeConfiguracoes.h"

#include "dfe/DFeTexto.h"

namespace {

struct TCompanheiras {
    TSSLLib Lib;
    TSSLCryptLib Crypt;
    TSSLHttpLib Http;
    TSSLXmlSignLib XmlSign;
};

constexpr TCompanheiras Companheiras[] = {
    {libNone, cryNone, httpNone, xsNone},
    {libOpenSSL, cryOpenSSL, httpOpenSSL, xsLibXml2},
    {libCapicom, cryCapicom, httpWinINet, xsMsXmlCapicom},
    {libCapicomSoap, cryCapicom, httpSockets, xsMsXmlCapicom},
    {libWinCrypt, cryWinCrypt, httpWinHttp, xsLibXml2},
};

} // namespace

TTipoAmbiente StrToTpAmb(bool &ok, std::string_view texto)
{
    ok = texto == "1" || texto == "2";
    return texto == "2" ? taHomologacao : taProducao;
}

std::string TipoAmbienteParaTexto(TTipoAmbiente valor) { return valor == taProducao ? "1" : "2"; }

int TWebServicesConf::UFCodigo() const { return CodigoUF(UF); }

void TGeralConf::SetSSLLib(TSSLLib valor)
{
    FSSLLib = valor;
    for (const TCompanheiras &c : Companheiras) {
        if (c.Lib == valor) {
            SSLCryptLib = c.Crypt;
            SSLHttpLib = c.Http;
            SSLXmlSignLib = c.XmlSign;
        }
    }
}
