#include "nfse/layouts/abrasf/MensagensV03.h"

#include "nfse/core/NFSeXProviderBase.h"

void UsarMensagensV03(TNFSeXProvider &provedor, const std::string &raiz)
{
    TConfigMsgDados &m = provedor.ConfigMsgDados;
    m.DadosCabecalho = "<ns2:cabecalho versao=\"3\" xmlns:ns2=\"" + raiz +
                       "cabecalho_v03.xsd\"><versaoDados>3</versaoDados></ns2:cabecalho>";
    m.XmlRps.xmlns = raiz + "tipos_v03.xsd";

    TConfigAssinar &a = provedor.ConfigAssinar;
    a.LoteRps = a.ConsultarSituacao = a.ConsultarLote = a.ConsultarNFSeRps = true;
    a.ConsultarNFSe = a.ConsultarNFSePorFaixa = true;

    provedor.SetSchema("***");
    provedor.DefinirMensagens(raiz, {{tmRecepcionar, "servico_enviar_lote_rps_envio_v03.xsd"},
                                     {tmConsultarSituacao, "servico_consultar_situacao_lote_rps_envio_v03.xsd"},
                                     {tmConsultarLote, "servico_consultar_lote_rps_envio_v03.xsd"},
                                     {tmConsultarNFSePorRps, "servico_consultar_nfse_rps_envio_v03.xsd"},
                                     {tmConsultarNFSe, "servico_consultar_nfse_envio_v03.xsd"},
                                     {tmConsultarNFSePorFaixa, "servico_consultar_nfse_envio_v03.xsd"},
                                     {tmCancelarNFSe, "servico_cancelar_nfse_envio_v03.xsd"}});
}
