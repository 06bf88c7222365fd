#pragma once

#include "app/dados/Registros.h"
#include <QString>

class TBanco;
class Tdm;

TSistema ler_sistema(TBanco &banco);
TConfig_nf ler_confignf(TBanco &banco);
// Both write only what differs from what was read, so that two workstations don't undo each other's changes.
void gravar_sistema(TBanco &banco, const TSistema &novo, const TSistema &lido);
void gravar_confignf(TBanco &banco, const TConfig_nf &novo, const TConfig_nf &lido);

// The settings file confnf.xml: how the engine talks to the service.
struct TConf_nf {
    int SSLCryptLib = 1;            // OpenSSL
    int SSLHttpLib = 3;             // OpenSSL
    int SSLLib = 1;                 // OpenSSL
    int SSLXmlSignLib = 4;          // libxml2
    int NFCE_NFE_TLS_Protocolo = 0; // what both sides can
    int AguardarConsultaRet = 5000; // ms
    int Tentativas = 5;
    int IntervaloTentativas = 1000; // ms
    int TimeOut = 60000;            // ms
};

// Missing fields (or a missing file) get their defaults and are written.
TConf_nf ler_confnf(const Tdm &dm);
void gravar_confnf(const Tdm &dm, const TConf_nf &conf);
