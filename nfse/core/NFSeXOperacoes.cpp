#include "nfse/core/NFSeXWebserviceBase.h"

#include "dfe/DFeTexto.h"

// Ready tables: a client takes one, changes it and returns it.

namespace {

constexpr char NsAbrasf[] = "http://nfse.abrasf.org.br";

// Many services name an operation after its message: "EnviarLoteRpsResposta" answers "EnviarLoteRpsEnvio".
TOperacoesWS ComMensagens(TOperacoesWS o)
{
    for (TLinhaWS &linha : o.Linhas)
        linha.Op2 = Trocar(linha.Resposta, "Resposta", "Envio");
    return o;
}

} // namespace

TOperacoesWS OperacoesABRASFv1()
{
    TOperacoesWS o;
    o.Linhas = {
        {tmRecepcionar, "RecepcionarLoteRps", "EnviarLoteRpsResposta"},
        {tmConsultarSituacao, "ConsultarSituacaoLoteRps", "ConsultarSituacaoLoteRpsResposta"},
        {tmConsultarLote, "ConsultarLoteRps", "ConsultarLoteRpsResposta"},
        {tmConsultarNFSePorRps, "ConsultarNfsePorRps", "ConsultarNfseRpsResposta"},
        {tmConsultarNFSe, "ConsultarNfse", "ConsultarNfseResposta"},
        {tmCancelarNFSe, "CancelarNfse", "CancelarNfseResposta"},
    };
    return ComMensagens(std::move(o));
}

TOperacoesWS OperacoesABRASFv2()
{
    TOperacoesWS o;
    o.Corpo = "<nfse:{op}Request><nfseCabecMsg>{cab:texto}</nfseCabecMsg>"
              "<nfseDadosMsg>{msg:texto}</nfseDadosMsg></nfse:{op}Request>";
    o.Acao = std::string(NsAbrasf) + "/{op}";
    o.Retorno = {"outputXML", "{resposta}"};
    o.Declaracoes = {"xmlns:nfse=\"" + std::string(NsAbrasf) + "\""};
    o.Reparos = {ConverterEntidadesXml, RetirarPrefixos};
    o.Linhas = {
        {tmRecepcionar, "RecepcionarLoteRps", "EnviarLoteRpsResposta"},
        {tmRecepcionarSincrono, "RecepcionarLoteRpsSincrono", "EnviarLoteRpsSincronoResposta"},
        {tmGerar, "GerarNfse", "GerarNfseResposta"},
        {tmConsultarLote, "ConsultarLoteRps", "ConsultarLoteRpsResposta"},
        {tmConsultarNFSePorFaixa, "ConsultarNfsePorFaixa", "ConsultarNfseFaixaResposta"},
        {tmConsultarNFSePorRps, "ConsultarNfsePorRps", "ConsultarNfseRpsResposta"},
        {tmConsultarNFSeServicoPrestado, "ConsultarNfseServicoPrestado", "ConsultarNfseServicoPrestadoResposta"},
        {tmConsultarNFSeServicoTomado, "ConsultarNfseServicoTomado", "ConsultarNfseServicoTomadoResposta"},
        {tmCancelarNFSe, "CancelarNfse", "CancelarNfseResposta"},
        {tmSubstituirNFSe, "SubstituirNfse", "SubstituirNfseResposta"},
    };
    return ComMensagens(std::move(o));
}

TOperacoesWS OperacoesABRASFv2ComPrefixo(const std::string &prefixo)
{
    TOperacoesWS o = OperacoesABRASFv2();
    o.Corpo = Trocar(o.Corpo, "nfse:", prefixo + ":");
    o.Acao = "{acao}{op}";
    o.Declaracoes = {"xmlns:" + prefixo + "=\"{ns}\""};
    return o;
}

TOperacoesWS OperacoesNacionais()
{
    TOperacoesWS o;
    for (const TMetodo metodo : {tmGerar, tmConsultarNFSePorRps, tmConsultarNFSePorChave, tmEnviarEvento,
                                 tmConsultarEvento, tmConsultarDFe, tmConsultarParam, tmObterDANFSE})
        o.Linhas.push_back({.Metodo = metodo,
                            .Op = "",
                            .Corpo = "{msg}",
                            .Acao = "",
                            .Retorno = TTagsRetorno(),
                            .Declaracoes = TDeclaracoesNS()});
    return o;
}
