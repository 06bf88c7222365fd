#pragma once

#include "dfe/DFeDataHora.h"

#include <string>
#include <string_view>

// Back ends that stored settings can name. They are all accepted and kept; OpenSSL, libxml2 and libcurl serve them.
enum class TSSLCryptLib { cryNone, cryOpenSSL, cryCapicom, cryWinCrypt };
using enum TSSLCryptLib;

enum class TSSLHttpLib { httpNone, httpWinINet, httpWinHttp, httpOpenSSL, httpSockets };
using enum TSSLHttpLib;

enum class TSSLLib { libNone, libOpenSSL, libCapicom, libCapicomSoap, libWinCrypt, libCustom };
using enum TSSLLib;

enum class TSSLXmlSignLib { xsNone, xsXmlSec, xsMsXml, xsMsXmlCapicom, xsLibXml2 };
using enum TSSLXmlSignLib;

// LT_all speaks TLS 1.2 and later; so do the values that name something unsafe or no TLS at all.
enum class TSSLType { LT_all, LT_SSLv2, LT_SSLv3, LT_TLSv1, LT_TLSv1_1, LT_TLSv1_2, LT_SSHv2, LT_TLSv1_3 };
using enum TSSLType;

enum class TTipoAmbiente { taProducao, taHomologacao };
using enum TTipoAmbiente;

enum class TFormaEmissao { teNormal };
using enum TFormaEmissao;

TTipoAmbiente StrToTpAmb(bool &ok, std::string_view texto);
std::string TipoAmbienteParaTexto(TTipoAmbiente valor);

struct TProxyConf {
    std::string Host; // empty: the proxy of the environment, if any
    int Porta = 8080;
    std::string Usuario;
    std::string Senha;
};

class TGeralConf {
public:
    virtual ~TGeralConf() = default;

    TSSLLib SSLLib() const { return FSSLLib; }
    // Any library but libCustom also sets its companions.
    void SetSSLLib(TSSLLib valor);

    TSSLCryptLib SSLCryptLib = cryOpenSSL;
    TSSLHttpLib SSLHttpLib = httpOpenSSL;
    TSSLXmlSignLib SSLXmlSignLib = xsLibXml2;
    bool Salvar = false; // keep messages and extracted answers
    bool ExibirErroSchema = true;
    TFormaEmissao FormaEmissao = teNormal;
    std::string FormatoAlerta = "TAG:%TAGNIVEL% ID:%ID%/%TAG%(%DESCRICAO%) - %MSG%.";
    bool RetirarAcentos = true;
    bool RetirarEspacos = true;
    bool IdentarXML = false;

private:
    TSSLLib FSSLLib = libOpenSSL;
};

class TWebServicesConf {
public:
    int AmbienteCodigo() const { return Ambiente == taProducao ? 1 : 2; }
    int UFCodigo() const; // 0 when UF names no state

    TSSLType SSLType = LT_all;
    TTipoAmbiente Ambiente = taHomologacao;
    std::string UF;
    std::string QuebradeLinha = "|";
    bool Visualizar = false;
    bool Salvar = false;         // keep envelopes and raw answers
    int AguardarConsultaRet = 0; // ms
    int Tentativas = 5;
    int IntervaloTentativas = 1000; // ms
    int TimeOut = 30000;            // ms
    TProxyConf Proxy;
    bool VerificarValidade = true; // refuse an expired certificate
    std::string Params;            // the city table, INI text

    // One for the whole program: writers date their documents without a configuration at hand.
    const TFusoHorario &FusoHorario() const { return FusoHorarioAtual(); }
    void SetFusoHorario(const TFusoHorario &fuso) { DefinirFusoHorario(fuso); }
};

class TArquivosConf {
public:
    virtual ~TArquivosConf() = default;

    bool Salvar = false; // keep the invoice documents
    std::string PathSalvar;
    std::string PathSchemas;
    bool SepararPorCNPJ = false;
    bool SepararPorIE = false;
    bool SepararPorModelo = false;
    bool SepararPorAno = false;
    bool SepararPorMes = false;
    bool SepararPorDia = false;
};

// The certificate is ArquivoPFX when it is set, else the one with NumeroSerie in PastaCertificados.
class TCertificadosConf {
public:
    std::string NumeroSerie;
    std::string ArquivoPFX;
    std::string Senha;
    std::string PastaCertificados; // also holds the .pem and .crt files of further trusted authorities

    bool operator==(const TCertificadosConf &) const = default;
};

// Parts common to all documents; the configuration of a document type adds its own Geral and Arquivos.
class TConfiguracoes {
public:
    virtual ~TConfiguracoes() = default;

    TWebServicesConf WebServices;
    TCertificadosConf Certificados;
};
