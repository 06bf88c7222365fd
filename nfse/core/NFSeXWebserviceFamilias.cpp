#include "dfe/DFeJson.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXProviderBase.h"
#include "nfse/core/NFSeXWebserviceBase.h"

#include <random>

namespace {

std::string Envelope(const char *ns, const std::string &mensagem, const std::string &cabecalho,
                     const TDeclaracoesNS &declaracoes)
{
    std::string texto = "<soapenv:Envelope xmlns:soapenv=\"" + std::string(ns) + "\"";
    for (const std::string &declaracao : declaracoes)
        if (!declaracao.empty())
            texto += " " + declaracao;
    texto += ">";
    texto += cabecalho.empty() ? "<soapenv:Header/>" : "<soapenv:Header>" + cabecalho + "</soapenv:Header>";
    return texto + "<soapenv:Body>" + mensagem + "</soapenv:Body></soapenv:Envelope>";
}

std::string ConteudoDoBody(const std::string &resposta)
{
    const std::string corpo = ConteudoDoElemento(resposta, "Body", false, true);
    return corpo.empty() ? resposta : corpo;
}

std::string OitoHexadecimais()
{
    std::random_device semente;
    const unsigned valor = semente();
    std::string texto;
    for (int i = 28; i >= 0; i -= 4)
        texto += "0123456789ABCDEF"[(valor >> i) & 15U];
    return texto;
}

// Value of a credential that the form cannot do without.
std::string Exigir(const std::string &valor, const char *propriedade, const TNFSeX &componente)
{
    std::string limpo = Aparar(valor);
    if (limpo.empty())
        throw EDFeException("O provedor " + componente.Configuracoes.Geral.xProvedor() +
                            " necessita que a propriedade: Configuracoes.Geral.Emitente." + propriedade +
                            " seja informada.");
    return limpo;
}

bool EhJson(const std::string &tipo) { return tipo == "application/json"; }

} // namespace

// ---------------------------------------------------------------- SOAP

std::string TNFSeXWebserviceSoap11::DefinirMsgEnvio(const std::string &mensagem, const std::string &,
                                                    const std::string &cabecalhoSoap, const TDeclaracoesNS &declaracoes)
{
    return Envelope("http://schemas.xmlsoap.org/soap/envelope/", mensagem, cabecalhoSoap, declaracoes);
}

std::string TNFSeXWebserviceSoap11::ExtrairCorpo(const std::string &resposta) const { return ConteudoDoBody(resposta); }

std::optional<std::string> TNFSeXWebserviceSoap11::CabecalhoSoapAction(const std::string &soapAction) const
{
    return soapAction;
}

std::string TNFSeXWebserviceSoap12::DefinirMsgEnvio(const std::string &mensagem, const std::string &soapAction,
                                                    const std::string &cabecalhoSoap, const TDeclaracoesNS &declaracoes)
{
    const std::string tipo = FPMimeType.substr(0, FPMimeType.find(";action="));
    FPMimeType = (tipo == "text/xml" ? "application/soap+xml" : tipo) + ";action=\"" + soapAction + "\"";
    return Envelope("http://www.w3.org/2003/05/soap-envelope", mensagem, cabecalhoSoap, declaracoes);
}

std::string TNFSeXWebserviceSoap12::ExtrairCorpo(const std::string &resposta) const { return ConteudoDoBody(resposta); }

// ---------------------------------------------------------------- without envelope

std::string TNFSeXWebserviceNoSoap::DefinirMsgEnvio(const std::string &mensagem, const std::string &,
                                                    const std::string &, const TDeclaracoesNS &)
{
    return mensagem;
}

std::optional<std::string> TNFSeXWebserviceNoSoap::CabecalhoSoapAction(const std::string &soapAction) const
{
    return soapAction;
}

std::optional<std::string> TNFSeXWebserviceRest::CabecalhoSoapAction(const std::string &) const { return {}; }

TNFSeXWebserviceRest2::TNFSeXWebserviceRest2(TNFSeX &componente, TMetodo metodo, std::string url,
                                             std::string metodoHttp, std::string)
    : TNFSeXWebserviceRest(componente, metodo, std::move(url), std::move(metodoHttp), "application/json")
{
}

std::string TNFSeXWebserviceRest2::DefinirMsgEnvio(const std::string &mensagem, const std::string &,
                                                   const std::string &, const TDeclaracoesNS &)
{
    const TEmitenteConfNFSe &emitente = FPDFeOwner.Configuracoes.Geral.Emitente;
    return "{\"xml\": " + TextoJson(RemoverQuebras(mensagem)) +
           ", \"usuario\": " + TextoJson(Exigir(emitente.WSUser, "WSUser", FPDFeOwner)) +
           ", \"senha\": " + TextoJson(Exigir(emitente.WSSenha, "WSSenha", FPDFeOwner)) + "}";
}

// ---------------------------------------------------------------- form uploads

TNFSeXWebserviceMulti1::TNFSeXWebserviceMulti1(TNFSeX &componente, TMetodo metodo, std::string url,
                                               std::string metodoHttp, std::string)
    : TNFSeXWebserviceNoSoap(componente, metodo, std::move(url), std::move(metodoHttp), {}),
      FPBound(OitoHexadecimais() + "_boundary")
{
    FPMimeType = "multipart/form-data; boundary=\"" + FPBound + "\"";
}

std::string TNFSeXWebserviceMulti1::DefinirMsgEnvio(const std::string &mensagem, const std::string &,
                                                    const std::string &, const TDeclaracoesNS &)
{
    const TEmitenteConfNFSe &emitente = FPDFeOwner.Configuracoes.Geral.Emitente;
    const auto parte = [&](const char *nome, const std::string &valor) {
        return "--" + FPBound + "\r\nContent-Disposition: form-data; name=\"" + nome + "\"\r\n\r\n" + valor + "\r\n";
    };
    return parte("login", Exigir(emitente.WSUser, "WSUser", FPDFeOwner)) +
           parte("senha", Exigir(emitente.WSSenha, "WSSenha", FPDFeOwner)) + "--" + FPBound +
           "\r\nContent-Disposition: form-data; name=\"" + NomeDaParte + "\"; filename=\"" + NomeDoArquivo() +
           "\"\r\nContent-Type: " + TipoDaParte + "\r\n\r\n" + mensagem + "\r\n--" + FPBound + "--\r\n";
}

TNFSeXWebserviceMulti2::TNFSeXWebserviceMulti2(TNFSeX &componente, TMetodo metodo, std::string url,
                                               std::string metodoHttp, std::string)
    : TNFSeXWebserviceNoSoap(componente, metodo, std::move(url), std::move(metodoHttp), {}),
      FPBound("----=_Part_3_" + OitoHexadecimais())
{
    FPMimeType = "multipart/form-data; boundary=\"" + FPBound + "\"";
}

std::string TNFSeXWebserviceMulti2::DefinirMsgEnvio(const std::string &mensagem, const std::string &,
                                                    const std::string &, const TDeclaracoesNS &)
{
    const std::string arquivo = NomeDoArquivo();
    return "--" + FPBound + "\r\nContent-Type: text/xml; charset=Cp1252; name=" + arquivo +
           "\r\nContent-Transfer-Encoding: binary\r\nContent-Disposition: form-data; name=\"" + arquivo +
           "\"; filename=\"" + arquivo + "\"\r\n\r\n" + mensagem + "\r\n--" + FPBound + "--\r\n";
}

std::string TNFSeXWebserviceMulti2::CorpoEmBytes() const
{
    // The part says that it is Windows-1252, unless the document inside names its own encoding.
    return ExtrairDeclaracaoXml(FPEnvio).find("encoding") == std::string::npos ? ParaAnsi(FPEnvio) : ParaBytes(FPEnvio);
}

// ---------------------------------------------------------------- one form or the other, by the content type

std::string TNFSeXWebserviceMisto1::DefinirMsgEnvio(const std::string &mensagem, const std::string &soapAction,
                                                    const std::string &cabecalhoSoap, const TDeclaracoesNS &declaracoes)
{
    return EhJson(FPMimeType)
               ? mensagem
               : TNFSeXWebserviceSoap11::DefinirMsgEnvio(mensagem, soapAction, cabecalhoSoap, declaracoes);
}

std::string TNFSeXWebserviceMisto1::ExtrairCorpo(const std::string &resposta) const
{
    return EhJson(FPMimeType) ? resposta : TNFSeXWebserviceSoap11::ExtrairCorpo(resposta);
}

bool TNFSeXWebserviceMisto1::TemEnvelopeSoap() const { return !EhJson(FPMimeType); }

std::optional<std::string> TNFSeXWebserviceMisto1::CabecalhoSoapAction(const std::string &soapAction) const
{
    return EhJson(FPMimeType) ? std::optional<std::string>() : soapAction;
}
