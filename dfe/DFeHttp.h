#pragma once

#include "dfe/DFeBase.h"
#include "dfe/DFeConfiguracoes.h"

#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

class TDFeCertificado;

using TCabecalhosHttp = std::vector<std::pair<std::string, std::string>>;

struct THttpPedido {
    std::string URL;            // http or https
    std::string Metodo = "GET"; // any verb
    TCabecalhosHttp Cabecalhos;
    std::string TipoConteudo;
    std::string Corpo;          // bytes
    std::string Usuario, Senha; // Basic authentication when Usuario is set
    int TimeOut = 30000;        // ms for the whole request
    TProxyConf Proxy;
    TSSLType SSLType = LT_all;
    std::shared_ptr<const TDFeCertificado> Certificado; // shown to servers that ask for one
    std::string PastaCertificados;                      // its .pem and .crt files are trusted beside the system's roots
};

struct THttpResposta {
    int Status = 0;
    TCabecalhosHttp Cabecalhos;
    std::string Corpo; // bytes
    int Duracao = 0;   // ms
};

// The request got no answer. The message names host and cause in words an operator understands.
class EHttpFalha : public EWinReqResp {
public:
    EHttpFalha(const std::string &mensagem, int codigo) : EWinReqResp(mensagem), Codigo(codigo) {}

    int Codigo; // of the HTTP library
};

class THttp {
public:
    // Sends in a thread of its own and waits for it; aoEsperar runs on the caller's thread every 50 ms meanwhile.
    // Any status is an answer. Raises EDFeExceptionTimeOut or EHttpFalha. A request is never repeated: whoever sent it
    // must find out first whether the server has carried it out.
    static THttpResposta Enviar(const THttpPedido &pedido, const std::function<void()> &aoEsperar = {});
};
