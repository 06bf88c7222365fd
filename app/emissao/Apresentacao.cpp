#include "app/emissao/Apresentacao.h"

#include "app/dados/Configuracoes.h"
#include "app/dados/Dm.h"
#include "app/dados/Notas.h"
#include "app/emissao/Avisos.h"
#include "app/emissao/Dmnfse.h"
#include "app/emissao/Montagem.h"
#include "app/externos/ArquivosServidor.h"
#include "app/externos/Email.h"
#include "app/geral/Textos.h"

void TApresentacao::visualizar(int numero)
{
    try {
        std::optional<TRascunho> rascunho = ler_nfse(FDm.banco(), numero);
        if (!rascunho)
            return;
        const bool sem_numero = rascunho->documento_numero.isEmpty();
        if (sem_numero)
            rascunho->documento_numero = "0";
        FDmnfse.configurar_componente_nfse(FDm);
        TNotasFiscais &notas = FDmnfse.nfse.NotasFiscais;
        notas.Clear();
        TNotaFiscal &nota = notas.New();
        montar_nfse(ler_dados_nota(FDm.banco(), *rascunho), nota.NFSe);
        if (sem_numero)
            nota.NFSe.Numero = nota.NFSe.IdentificacaoRps.Numero = "";
        nota.GerarXML();
        FDmnfse.danfse->MostraPreview = true;
        notas.Imprimir();
    } catch (const EDadosDaNota &e) {
        avisar_erro_nos_dados(FOperador, e);
    }
}

TNotaFiscal *TApresentacao::carregar_nota(const TNota_arquivada &linha, QString *motivo)
{
    FDmnfse.configurar_componente_nfse(FDm, linha.ambiente);
    if (FDmnfse.danfse)
        FDmnfse.danfse->Cancelada = linha.cancelada;
    TNotasFiscais &notas = FDmnfse.nfse.NotasFiscais;
    notas.Clear();
    const bool emitida = !linha.arquivo_xml_enviado.isEmpty();
    const QString &arquivo = emitida ? linha.arquivo_xml_enviado : linha.arquivo_xml_antes_de_enviar;
    if (arquivo.isEmpty())
        return nullptr;
    QString causa;
    try {
        if (notas.LoadFromString(ler_texto_servidor(FDm, pasta_nfse(FDm), arquivo, nullptr, &causa), false))
            return &notas.Items(0);
    } catch (const EDFeException &e) {
        causa = arquivo + ": " + e.what();
    }
    if (motivo) {
        *motivo = causa.isEmpty() ? "O arquivo " + arquivo + " está vazio." : causa;
        if (emitida)
            *motivo += "\nA consulta (F7) em \"NFSe's emitidas\" busca o documento de novo no serviço.";
    }
    return nullptr;
}

QStringList TApresentacao::anexos_do_email(const TNota_arquivada &linha)
{
    QString motivo;
    TNotaFiscal *nota = carregar_nota(linha, &motivo);
    if (!nota)
        throw std::runtime_error(("O documento da nota não foi encontrado. " + motivo).toStdString());
    FDmnfse.danfse->PathPDF = FDm.caminho("temp/").toStdString();
    const QString pdf = q(FDmnfse.danfse->ImprimirDANFSePDF(*nota));
    const QString arquivo = FDm.caminho("temp/" + linha.arquivo_xml_enviado);
    FDmnfse.nfse.NotasFiscais.GravarXML(arquivo.toStdString());
    return {pdf, arquivo};
}

QString TApresentacao::enviar_email_nfse(const TNota_arquivada &linha)
{
    const QString destino = email_das_notas(linha);
    if (linha.arquivo_xml_enviado.isEmpty() || destino.isEmpty())
        return {};
    try {
        QString motivo;
        const QString assunto = ler_sistema(FDm.banco()).fantasia + " - NFSe ";
        if (enviar_email(FDm, assunto, destino, anexos_do_email(linha), {"Nota Fiscal"}, &motivo))
            return {};
        return motivo.isEmpty() ? "O servidor de e-mail recusou a mensagem." : motivo;
    } catch (const std::exception &e) {
        return e.what();
    }
}
