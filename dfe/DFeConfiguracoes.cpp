#include "dfe/DFeConfiguracoes.h"

namespace {

struct TCodigoUF {
    std::string_view UF;
    int Codigo;
};

constexpr TCodigoUF CodigosUF[] = {
    {"AC", 12}, {"AL", 27}, {"AP", 16}, {"AM", 13}, {"BA", 29}, {"CE", 23}, {"DF", 53}, {"ES", 32}, {"GO", 52},
    {"MA", 21}, {"MT", 51}, {"MS", 50}, {"MG", 31}, {"PA", 15}, {"PB", 25}, {"PR", 41}, {"PE", 26}, {"PI", 22},
    {"RJ", 33}, {"RN", 24}, {"RS", 43}, {"RO", 11}, {"RR", 14}, {"SC", 42}, {"SP", 35}, {"SE", 28}, {"TO", 17},
};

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

int CodigoDaUF(std::string_view uf)
{
    for (const TCodigoUF &c : CodigosUF) {
        if (c.UF == uf) {
            return c.Codigo;
        }
    }
    return 0;
}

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
