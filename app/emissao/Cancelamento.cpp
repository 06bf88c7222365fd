#include "app/emissao/Cancelamento.h"

#include "app/dados/Banco.h"
#include "app/dados/Dm.h"
#include "app/dados/Notas.h"
#include "app/emissao/Avisos.h"
#include "app/emissao/Dmnfse.h"
#include "app/emissao/Montagem.h"
#include "app/emissao/Reconhecimento.h"
#include "app/externos/ArquivosServidor.h"
#include "app/geral/Textos.h"

#include <stdexcept>

TCancelamento::TEvento TCancelamento::consultar(const TNota_arquivada &linha, int tipo)
{
    TNFSeX &nfse = FDmnfse.nfse;
    nfse.ConsultarEvento(linha.chnfs.toStdString(), static_cast<TtpEvento>(tipo), 1);
    const TNFSeConsultarEventoResponse &resposta = nfse.WebService.ConsultarEvento;
    for (const TNFSeResumoCollectionItem &evento : resposta.Resumos)
        if (evento.tpEvento == static_cast<TtpEvento>(tipo) && evento.idNota == linha.chnfs.toStdString())
            return {evento.XmlRetorno, evento.idEvento};
    // What is not there is answered with 404 and JSON.
    const bool ausente = resposta.RespStatusCode == 404 && resposta.RespContent.starts_with('{');
    return {.xml = {}, .id = {}, .duvida = resposta.Erros.Count() > 0 && !ausente};
}

TCancelamento::TResultado TCancelamento::conferir(TNota_arquivada &linha)
{
    FDmnfse.configurar_componente_nfse(FDm, linha.ambiente);
    for (const TtpEvento tipo :
         {teCancelamento, teCancelamentoSubstituicao, teCancelamentoDeferido, teCancelamentoPorOficio}) {
        const TEvento evento = consultar(linha, static_cast<int>(tipo));
        if (!evento.xml.empty())
            return concluir(linha, evento.xml, evento.id);
        if (evento.duvida)
            throw std::runtime_error(
                "O serviço não disse se a nota está cancelada.\n" +
                erros_da_resposta(FDmnfse.nfse.WebService.ConsultarEvento).join('\n').toStdString());
    }
    return {};
}

TCancelamento::TResultado TCancelamento::cancelar(TNota_arquivada &linha, const QString &motivo)
{
    FDmnfse.configurar_componente_nfse(FDm, linha.ambiente);
    // An earlier request may have got through without its answer.
    if (const TEvento anterior = consultar(linha, static_cast<int>(teCancelamento)); !anterior.xml.empty())
        return concluir(linha, anterior.xml, anterior.id);

    TNFSeX &nfse = FDmnfse.nfse;
    TInfEvento evento;
    TpedRegEvento &pedido = evento.pedRegEvento;
    pedido.tpAmb = nfse.Configuracoes.WebServices.AmbienteCodigo();
    pedido.verAplic = "NFSeX-1.0";
    pedido.dhEvento = hora_para_o_servico(QDateTime::currentDateTime(), q(nfse.Configuracoes.WebServices.UF));
    pedido.chNFSe = linha.chnfs.toStdString();
    pedido.nPedRegEvento = 1;
    pedido.tpEvento = teCancelamento;
    pedido.cMotivo = 1;
    pedido.xMotivo = motivo.trimmed().toStdString();
    nfse.EnviarEvento(evento);
    const TNFSeEnviarEventoResponse &resposta = nfse.WebService.EnviarEvento;
    if (resposta.Sucesso && resposta.SucessoCanc && resposta.idNota == linha.chnfs.toStdString())
        return concluir(linha, resposta.ArquivoRetorno, resposta.idEvento);

    TResultado resultado;
    resultado.situacao = q(resposta.DescSituacao);
    resultado.mensagens = erros_da_resposta(resposta);
    if (barrada(resposta))
        return resultado;
    if (const TEvento registrado = consultar(linha, static_cast<int>(teCancelamento)); !registrado.xml.empty())
        return concluir(linha, registrado.xml, registrado.id);
    const bool incerta = std::any_of(resposta.Erros.begin(), resposta.Erros.end(), [](const auto &erro) {
        return erro.Codigo.starts_with('X') || erro.Codigo == "E9999" || erro.Codigo == "E0840";
    });
    if (incerta)
        resultado.mensagens << "Um cancelamento pode levar alguns minutos para aparecer no serviço: consulte a nota "
                               "(F7) antes de tentar de novo.";
    return resultado;
}

TCancelamento::TResultado TCancelamento::concluir(TNota_arquivada &linha, const std::string &xml,
                                                  const std::string &idEvento)
{
    TResultado resultado{.cancelada = true, .situacao = "Nota Cancelada", .idEvento = q(idEvento), .mensagens = {}};
    const QString nome = linha.nNf == 0 ? linha.chnfs : QString::number(linha.nNf);
    QString arquivo = "canc-" + nome + ".xml";
    // Test and production count their invoices apart: the plain name may be another one's.
    if (FDm.banco()
            .Valor("select numero from anfse where Arquivo_XML_Cancelamento=? and numero<>?", {arquivo, linha.numero})
            .isValid())
        arquivo = "canc-" + nome + "-" + linha.chnfs + ".xml";
    QString motivo;
    if (!gravar_texto_servidor(FDm, xml, pasta_nfse(FDm), arquivo, &motivo)) {
        // The invoice is cancelled all the same. A query stores the document later.
        resultado.mensagens << "O documento do cancelamento não pôde ser arquivado: consulte a nota (F7) mais tarde. " +
                                   motivo;
        arquivo.clear();
    }
    try {
        marcar_cancelada(FDm.banco(), linha.numero, arquivo);
    } catch (const std::exception &e) {
        resultado.mensagens << "O arquivo de notas ainda não mostra o cancelamento: consulte a nota (F7) mais tarde. " +
                                   QString::fromUtf8(e.what());
    }
    linha.cancelada = true;
    linha.Arquivo_XML_Cancelamento = arquivo;
    return resultado;
}
