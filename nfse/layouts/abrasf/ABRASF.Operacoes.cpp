#include "nfse/layouts/abrasf/ABRASF.Operacoes.h"

#include "dfe/DFeBase.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeXProviderBase.h"
#include "nfse/layouts/abrasf/ABRASF.Identificadores.h"

namespace {

// Many services name an operation after its message: "EnviarLoteRpsResposta" answers "EnviarLoteRpsEnvio".
TOperacoesWS ComMensagens(TOperacoesWS o)
{
    for (TLinhaWS &linha : o.Linhas)
        linha.Op2 = Trocar(linha.Resposta, "Resposta", "Envio");
    return o;
}

std::string TrocarForma(std::string_view corpo, std::string_view de, std::string_view para)
{
    if (corpo.find(de) == std::string_view::npos)
        throw EDFeException(Formatar("O corpo \"%s\" não tem \"%s\".", {corpo, de}));
    return Trocar(corpo, de, para);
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

TOperacoesWS OperacoesABRASFv1ComInputXML(const std::string &nameSpace)
{
    TOperacoesWS o = OperacoesABRASFv1();
    o.Linhas.push_back({tmGerar, "GerarNfse", "GerarNfseResposta"});
    o.NameSpace = nameSpace;
    o.Corpo = "<{op}Request xmlns=\"{ns}\"><inputXML>{msg:texto}</inputXML></{op}Request>";
    o.Acao = "{ns}{op}";
    o.Retorno = {"outputXML", "{resposta}"};
    o.Reparos = {ConverterEntidadesXml};
    return o;
}

TOperacoesWS OperacoesABRASFv2()
{
    TOperacoesWS o;
    o.Corpo = "<nfse:{op}Request><nfseCabecMsg>{cab:texto}</nfseCabecMsg>"
              "<nfseDadosMsg>{msg:texto}</nfseDadosMsg></nfse:{op}Request>";
    o.Acao = std::string(NS_ABRASF) + "/{op}";
    o.Retorno = {"outputXML", "{resposta}"};
    o.Declaracoes = {"xmlns:nfse=\"" + std::string(NS_ABRASF) + "\""};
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

TOperacoesWS OperacoesABRASFv2SemEscape()
{
    TOperacoesWS o = OperacoesABRASFv2();
    o.Corpo = "<nfse:{op}>{msg}</nfse:{op}>";
    o.Acao = "";
    o.Retorno = {"{resposta}"};
    o.Linha(tmConsultarNFSePorFaixa)->Op = "ConsultarNfseFaixa";
    return o;
}

TOperacoesWS OperacoesABRASFv2SemCabecalho()
{
    TOperacoesWS o = ComInicialMinuscula(OperacoesABRASFv2());
    o.Corpo = "<nfse:{op}><xml>{msg:cdata}</xml></nfse:{op}>";
    o.Acao = "";
    o.Retorno = {"return", "{resposta}"};
    return o;
}

TOperacoesWS OperacoesABRASFv2DefaultNamespace()
{
    TOperacoesWS o = OperacoesABRASFv2();
    o.NameSpace = NS_DEFAULTNAMESPACE;
    o.Corpo = "<def:{op}><Nfsecabecmsg>{cab:texto}</Nfsecabecmsg><Nfsedadosmsg>{msg:texto}</Nfsedadosmsg></def:{op}>";
    o.Acao = "";
    o.Retorno = {"{op}Return", "{resposta}"};
    o.Declaracoes = {"xmlns:def=\"{ns}\""};
    return o;
}

TOperacoesWS EmDuasInterfaces(TOperacoesWS o, const std::string &mensagem)
{
    o.NameSpace = NS_TEMPURI;
    o.Corpo = "<tem:{op}><tem:xmlEnvio>" + mensagem + "</tem:xmlEnvio></tem:{op}>";
    o.Declaracoes = {"xmlns:tem=\"{ns}\""};
    for (TLinhaWS &linha : o.Linhas)
        linha.Acao = linha.Op.starts_with("Consultar") ? "{ns}INFSEConsultas/{op}" : "{ns}INFSEGeracao/{op}";
    return o;
}

TOperacoesWS SoOferecidas(TOperacoesWS o, const TNFSeXProvider &provedor)
{
    const TNFSeXServicosDispobilizados &s = provedor.ConfigGeral.ServicosDisponibilizados;
    const std::pair<TMetodo, bool> ofertas[] = {
        {tmRecepcionar, s.EnviarLoteAssincrono},
        {tmRecepcionarSincrono, s.EnviarLoteSincrono},
        {tmGerar, s.EnviarUnitario},
        {tmConsultarSituacao, s.ConsultarSituacao},
        {tmConsultarLote, s.ConsultarLote},
        {tmConsultarNFSePorRps, s.ConsultarRps},
        {tmConsultarNFSe, s.ConsultarNfse},
        {tmConsultarNFSePorFaixa, s.ConsultarFaixaNfse},
        {tmConsultarNFSeServicoPrestado, s.ConsultarServicoPrestado},
        {tmConsultarNFSeServicoTomado, s.ConsultarServicoTomado},
        {tmCancelarNFSe, s.CancelarNfse},
        {tmSubstituirNFSe, s.SubstituirNfse},
    };
    for (const auto &[metodo, oferecida] : ofertas)
        if (!oferecida)
            o = o.Sem({metodo});
    return o;
}

TOperacoesWS ComInicialMinuscula(TOperacoesWS o)
{
    for (TLinhaWS &linha : o.Linhas)
        linha.Op = Minusculas(linha.Op.substr(0, 1)) + linha.Op.substr(1);
    return o;
}

std::string EmCDATA(std::string_view corpo) { return TrocarForma(corpo, ":texto}", ":cdata}"); }
std::string EmTexto(std::string_view corpo) { return TrocarForma(corpo, ":cdata}", ":texto}"); }

std::string SemNameSpace(std::string_view msg, const std::string &ns)
{
    return Trocar(msg, " xmlns=\"" + ns + "\"", "");
}

std::string TrocarNameSpace(std::string_view msg, const std::string &ns, const std::string &atributos)
{
    return Trocar(msg, "xmlns=\"" + ns + "\"", atributos);
}

std::string RetirarXsiNil(std::string_view resposta) { return Trocar(resposta, " xsi:nil=\"true\"", ""); }

std::int64_t SubVersao(const TConfigGeral &geral) { return TextoParaInteiro(geral.Params.ValorParametro("SubVersao")); }
