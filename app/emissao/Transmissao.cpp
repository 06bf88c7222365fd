#include "app/emissao/Transmissao.h"

#include "app/dados/Banco.h"
#include "app/dados/Configuracoes.h"
#include "app/dados/Contadores.h"
#include "app/dados/Dm.h"
#include "app/dados/Notas.h"
#include "app/emissao/Apresentacao.h"
#include "app/emissao/Conferencia.h"
#include "app/emissao/Dmnfse.h"
#include "app/emissao/Montagem.h"
#include "app/emissao/Pendencias.h"
#include "app/externos/ArquivosServidor.h"

#include <algorithm>

namespace {

using TSituacao = TConferencia::TSituacao;

QString q(const std::string &t) { return QString::fromStdString(t); }

// The key of the invoice that came of this DPS; empty when the answer is about another one or leaves a doubt.
std::string chave_emitida(TNotasFiscais &notas, const TNFSeEmiteResponse &emite, const QString &dps)
{
    const TNotaFiscal &nota = notas.Items(0);
    if (notas.Count() > 1 || !mesma_dps(dps, nota.NFSe.InfID.ID) ||
        (emite.idNota.starts_with("DPS") && !mesma_dps(dps, emite.idNota)))
        return {};
    if (nota.TemXmlNfse() && !nota.NFSe.infNFSe.ID.empty())
        return nota.NFSe.infNFSe.ID;
    // Without its document the key must be one of this city and company.
    const QString id = dps.mid(3), chave = q(emite.ChaveNotaNacional);
    const bool aceita = emite.RespStatusCode >= 200 && emite.RespStatusCode < 300;
    return aceita && chave.size() == 50 && chave.left(7) == id.left(7) && chave.mid(9, 14) == id.mid(8, 14)
               ? emite.ChaveNotaNacional
               : std::string();
}

// A refusal that the service or the engine itself has worded. Anything else may hide an issued invoice, also the one
// that says the number was used.
bool recusada(const TNFSeEmiteResponse &emite)
{
    for (const TNFSeEventoCollectionItem &erro : emite.Erros)
        if (erro.Codigo == "X999" || erro.Codigo == "E9999" || erro.Codigo.starts_with("X2") || erro.Codigo == "E0014")
            return false;
    return emite.Erros.Count() > 0 && emite.RespStatusCode < 500;
}

bool tem_erro(const TNFSeEmiteResponse &emite, const char *codigo)
{
    return std::any_of(emite.Erros.begin(), emite.Erros.end(), [&](const auto &erro) { return erro.Codigo == codigo; });
}

} // namespace

struct TTransmissao::TEnvio {
    TRascunho rascunho;
    int ambiente = 0;
    std::optional<TNota_arquivada> linha;
    bool declarar_aliquota = false;
};

int TTransmissao::transmitir(int numero)
{
    TBanco &banco = FDm.banco();
    try {
        TPendencias(FDm, FDmnfse, FOperador).concluir_pendencias();
        const TBloqueio bloqueio(banco, TObjeto_bloqueio::Rascunho, numero);
        if (!bloqueio.Obtido()) {
            FOperador.bip();
            FOperador.alerta("Esta nota está em uso por " + bloqueio.EmUsoPor() + ".");
            return 0;
        }
        std::optional<TRascunho> lido = ler_nfse(banco, numero);
        if (!lido) {
            FOperador.bip();
            FOperador.alerta("Esta nota não está mais na lista: outra estação a enviou ou excluiu.");
            return 0;
        }
        FDmnfse.configurar_componente_nfse(FDm);

        TEnvio envio{.rascunho = *lido, .ambiente = ler_confignf(banco).operacao, .linha = {}};
        if (envio.rascunho.documento_numero.isEmpty())
            numerar(envio.rascunho);
        envio.linha = localizar_anfse(banco, envio.ambiente, envio.rascunho.serie, envio.rascunho.documento_numero);
        if (envio.linha && envio.linha->enviada) {
            FOperador.bip();
            FOperador.alerta(QString("A NFSe com esse número já foi enviada !!\n\n") + ReinicieONumero);
            return 0;
        }

        avancar("Conferindo envio anterior...");
        switch (TConferencia(FDm, FDmnfse, FOperador).conferir_envio_anterior(envio.rascunho)) {
        case TSituacao::NumeroDeOutra:
            return 0;
        case TSituacao::Emitida:
            break;
        case TSituacao::NuncaEnviada:
        case TSituacao::NaoEmitida:
            if (!enviar(envio))
                return 0;
        }
        std::optional<TNota_arquivada> emitida =
            localizar_anfse(banco, envio.ambiente, envio.rascunho.serie, envio.rascunho.documento_numero);
        if (!emitida || !emitida->enviada) {
            FOperador.alerta("Esta nota já estava emitida em produção: está em \"NFSe's emitidas\".");
            return 0;
        }
        depois_de_emitida(*emitida);
        return emitida->numero;
    } catch (const ENaoArquivada &e) {
        // Its document lies among the pending ones, and the service is asked before anything is sent again.
        FOperador.bip();
        FOperador.alerta_detalhe("A NFSe foi emitida, mas ainda não pôde ser arquivada.",
                                 "O programa a arquivará na próxima transmissão ou quando for aberto.",
                                 QString::fromUtf8(e.what()).split('\n'));
        return 0;
    } catch (const std::exception &e) {
        FOperador.bip();
        FOperador.alerta_detalhe(TextoDeErro, "Erro de validação !", QString::fromUtf8(e.what()).split('\n'));
        return 0;
    }
}

void TTransmissao::numerar(TRascunho &rascunho)
{
    TBanco &banco = FDm.banco();
    TTransacao transacao(banco);
    const QString serie = ler_confignf(banco).nfse_serie.trimmed();
    rascunho.documento_numero = QString::number(proximo_dps(banco));
    rascunho.serie = serie.isEmpty() ? "1" : serie;
    banco.Executar("update nfse set documento_numero = ?, serie = ? where numero = ?",
                   {rascunho.documento_numero, rascunho.serie, rascunho.numero});
    transacao.Commit();
}

// True when the service has the invoice.
bool TTransmissao::enviar(TEnvio &envio)
{
    TNFSeX &nfse = FDmnfse.nfse;
    FDmnfse.configurar_componente_nfse(FDm, envio.ambiente);
    TDados_nota dados = ler_dados_nota(FDm.banco(), envio.rascunho);
    dados.declarar_aliquota = envio.declarar_aliquota;
    nfse.NotasFiscais.Clear();
    nfse.WebService.Emite.Clear();
    nfse.NotasFiscais.NumeroLote = dados.rascunho.numero_lote.toStdString();
    TNotaFiscal &nota = nfse.NotasFiscais.New();
    montar_nfse(dados, nota.NFSe);
    nota.GerarXML();

    avancar("Arquivando a DPS...");
    envio.rascunho = dados.rascunho;
    arquivar_antes_de_enviar(envio);

    avancar("Transmitindo NFS-e...");
    nfse.Emitir(dados.rascunho.numero_lote.toStdString(), meUnitario, false);

    TNFSeEmiteResponse &emite = nfse.WebService.Emite;
    const std::string chave = chave_emitida(nfse.NotasFiscais, emite, envio.linha->chdps);
    if (!chave.empty()) {
        avancar("Arquivando a NFS-e...");
        nota.NFSe.infNFSe.ID = chave;
        TPendencias(FDm, FDmnfse, FOperador).concluir(nota, *envio.linha, envio.rascunho.numero);
        return true;
    }
    if (!recusada(emite)) {
        if (emite.Erros.Count() == 0)
            emite.Erros.New("", "O serviço não confirmou a emissão.");
        const TNFSeEventoCollection erros = emite.Erros;
        try {
            avancar("Conferindo se a nota foi emitida...");
            TSituacao situacao = TConferencia(FDm, FDmnfse, FOperador).conferir_envio_anterior(envio.rascunho);
            if (situacao == TSituacao::NaoEmitida) {
                // The service may still be at work on it.
                nfse.Aguardar(nfse.Configuracoes.WebServices.AguardarConsultaRet);
                situacao = TConferencia(FDm, FDmnfse, FOperador).conferir_envio_anterior(envio.rascunho);
            }
            if (situacao == TSituacao::Emitida || situacao == TSituacao::NumeroDeOutra)
                return situacao == TSituacao::Emitida;
        } catch (const ENaoArquivada &) {
            throw;
        } catch (const std::exception &) {
            emite.Erros = erros;
            emite.Erros.New("", "Ainda não se sabe se a nota foi emitida.",
                            "Transmita de novo: antes de enviar, o programa pergunta ao serviço.");
        }
    } else if (tem_erro(emite, "E0619") && !envio.declarar_aliquota) {
        envio.declarar_aliquota = true;
        return enviar(envio);
    }
    mostrar_erros(envio.rascunho.documento_numero);
    return false;
}

void TTransmissao::arquivar_antes_de_enviar(TEnvio &envio)
{
    TBanco &banco = FDm.banco();
    TNotaFiscal &nota = FDmnfse.nfse.NotasFiscais.Items(0);
    const TRascunho &r = envio.rascunho;
    TNota_arquivada linha = envio.linha.value_or(TNota_arquivada());

    if (linha.arquivo_xml_antes_de_enviar.isEmpty()) {
        // Test and production, and each series, count their numbers apart: the plain name may be another invoice's.
        linha.arquivo_xml_antes_de_enviar = QString("nfse-%1.xml").arg(r.documento_numero);
        if (banco
                .Valor("select numero from anfse where arquivo_xml_antes_de_enviar = ?",
                       {linha.arquivo_xml_antes_de_enviar})
                .isValid())
            linha.arquivo_xml_antes_de_enviar =
                QString("nfse-%1-%2-%3.xml").arg(r.documento_numero, r.serie, envio.ambiente == 0 ? "teste" : "prod");
    }
    QString motivo;
    if (!gravar_texto_servidor(FDm, nota.XmlRps, pasta_nfse(FDm), linha.arquivo_xml_antes_de_enviar, &motivo))
        throw std::runtime_error(("A DPS não pôde ser arquivada e por isso não foi enviada. " + motivo).toStdString());

    linha.ambiente = envio.ambiente;
    linha.serie = r.serie;
    linha.documento_numero = r.documento_numero;
    linha.numero_lote = r.numero_lote;
    linha.data_emissao = QDate::currentDate();
    linha.tomador_codigo = r.tomador_codigo;
    linha.intermediario_codigo = r.intermediario_codigo;
    linha.valorservicos = nota.NFSe.Servico.Valores.ValorServicos;
    linha.ValorLiquidoNfse = nota.NFSe.Servico.Valores.ValorLiquidoNfse;
    linha.BaseCalculo = nota.NFSe.Servico.Valores.BaseCalculo;
    linha.Aliquota = r.Aliquota;
    linha.ValorISS = r.ValorISS;
    linha.ValorIssRetido = r.ValorIssRetido;
    linha.chdps = q(nota.NFSe.InfID.ID);
    const std::vector<TNota_linha> linhas = linhas_para_arquivo(listar_nfse1(banco, r.numero));
    gravar_anfse(banco, linha, &linhas);
    envio.linha = linha;
}

void TTransmissao::depois_de_emitida(TNota_arquivada &linha)
{
    // Whatever fails from here on: the invoice is issued, and the operator is told both.
    QStringList falhas;
    avancar("Imprimindo a NFS-e...");
    try {
        if (FDmnfse.nfse.NotasFiscais.Count() > 0)
            FDmnfse.nfse.NotasFiscais.Imprimir();
    } catch (const std::exception &e) {
        falhas += QString("Impressão: ") + e.what();
    }
    try {
        const QString email = linha.email_nfe.isEmpty() ? linha.email : linha.email_nfe;
        if (ler_confignf(FDm.banco()).smtp_enviar && !email.isEmpty()) {
            avancar("Enviando o e-mail...");
            const QString falha = TApresentacao(FDm, FDmnfse, FOperador).enviar_email_nfse(linha);
            if (!falha.isEmpty())
                falhas += "Falha no envio do email ! " + falha;
        } else if (AoAbrirEmail) {
            AoAbrirEmail(linha);
        }
    } catch (const std::exception &e) {
        falhas += QString("E-mail: ") + e.what();
    }
    if (!falhas.isEmpty()) {
        FOperador.bip();
        FOperador.alerta_detalhe(QString("A NFSe %1 foi emitida.").arg(linha.nNf),
                                 "Algo falhou depois da emissão:", falhas);
    }
}

void TTransmissao::mostrar_erros(const QString &documento_numero)
{
    const TNFSeEmiteResponse &emite = FDmnfse.nfse.WebService.Emite;
    QStringList linhas;
    QString codigo;
    for (const TNFSeEventoCollectionItem &erro : emite.Erros) {
        codigo = q(erro.Codigo);
        QString correcao = q(erro.Correcao);
        // The national register decides per company whether this registration must go out.
        if (codigo == "E0116")
            correcao += " Preencha a inscrição municipal da empresa em Configurações.";
        else if (codigo == "E0120")
            correcao += " Deixe vazia a inscrição municipal da empresa em Configurações.";
        linhas << "número lote : " + q(emite.NumeroLote) << "número : " + q(emite.NumeroNota)
               << "número RPS: " + (emite.NumeroRps.empty() ? documento_numero : q(emite.NumeroRps))
               << "Código  : " + codigo << "Mensagem: " + q(erro.Descricao) << "Correção: " + correcao.trimmed()
               << "---------";
    }
    FOperador.bip();
    FOperador.alerta_detalhe(TextoDeErro, codigo, linhas);
}
