#include "app/emissao/Pendencias.h"

#include "app/dados/Configuracoes.h"
#include "app/dados/Dm.h"
#include "app/dados/Notas.h"
#include "app/emissao/Avisos.h"
#include "app/emissao/Dmnfse.h"
#include "app/emissao/Montagem.h"
#include "app/externos/ArquivosServidor.h"
#include "app/geral/Textos.h"
#include "dfe/DFeArquivos.h"

#include <QFile>
#include <algorithm>
#include <set>

namespace {

// The operator has taken an invoice for this sending. Where it tells something else, the invoice holds.
void tomar_do_documento(TEnvio &envio, const TNFSe &emitida)
{
    const TValores &valores = emitida.Servico.Valores;
    QStringList descricoes;
    for (const TNota_linha &linha : envio.linhas)
        descricoes << linha.descricao.trimmed();
    descricoes.removeDuplicates();
    envio.detalhes.clear();
    if (mesmo_texto(descricoes.join(';'), emitida.Servico.Discriminacao) &&
        arredondar(envio.ValorLiquidoNfse, -2) == arredondar(valores.ValorLiquidoNfse, -2))
        return;
    envio.ValorLiquidoNfse = valores.ValorLiquidoNfse;
    envio.BaseCalculo = arredondar(valores.ValorServicos - valores.ValorDeducoes - valores.DescontoIncondicionado, -2);
    envio.linhas = linhas_para_arquivo({linha_da_nota(emitida, envio.linhas)});
}

bool alterado(TBanco &banco, TRascunho r, const TEnvio &envio, const std::optional<TDocumento> &documento)
{
    const std::vector<TRascunho_linha> linhas = listar_nfse1(banco, r.numero);
    totalizar(r, linhas);
    const bool mesmos_detalhes = envio.detalhes.isEmpty() && documento
                                     ? mesmo_texto(r.outras_infos, documento->nfse.Servico.infoCompl.xInfComp)
                                     : r.detalhes() == envio.detalhes;
    return !mesmos_detalhes || r.tomador_codigo != envio.tomador_codigo ||
           r.intermediario_codigo != envio.intermediario_codigo ||
           !std::ranges::equal(linhas_para_arquivo(linhas), envio.linhas, [](TNota_linha a, const TNota_linha &b) {
               a.id = b.id;
               a.numero = b.numero;
               return a == b;
           });
}

} // namespace

// Pending documents lie on this workstation, so that neither the server nor the database can lose them.
QString TPendencias::arquivo_pendente(const std::string &chave) const
{
    return FDm.caminho("pendentes/" + q(chave) + ".xml");
}

TEmitida TPendencias::concluir(TNota_arquivada linha, const std::string &chave,
                               const std::optional<TDocumento> &documento, const std::optional<TOrigem> &origem)
{
    TEmitida emitida;
    emitida.xml = documento ? documento->xml : std::string();
    const QString pendente = arquivo_pendente(chave);
    const bool guardada = documento && gravar_arquivo_texto(emitida.xml, pendente);

    linha.chnfs = q(chave);
    linha.nNf = documento ? q(documento->nfse.Numero).toLongLong() : numero_da_chave(chave);
    linha.arquivo_xml_enviado = q(chave) + ".xml";
    if (documento && !documento->nfse.DataEmissao.Vazia())
        linha.data_emissao = dia_de(documento->nfse.DataEmissao);
    QString motivo = QString("O serviço informou a chave da nota, mas não mandou o documento. ") + ImprimaNasEmitidas;
    try {
        linha.sem_documento =
            !documento || !gravar_texto_servidor(FDm, emitida.xml, pasta_nfse(FDm), linha.arquivo_xml_enviado, &motivo);
        TBanco &banco = FDm.banco();
        TEnvio envio;
        if (origem) {
            envio = origem->envio;
            if (origem->semelhanca != TSemelhanca::Total && documento)
                tomar_do_documento(envio, documento->nfse);
            linha.partes_e_valores() = envio;
            // Who works in production by now still needs the invoice that a test has issued without value.
            const bool basta = linha.ambiente != 0 || ler_confignf(banco).ambiente() == 0;
            if (const std::optional<TRascunho> rascunho = ler_nfse(banco, envio.rascunho); rascunho && basta) {
                emitida.rascunho = rascunho->numero;
                emitida.alterada = alterado(banco, *rascunho, envio, documento);
            }
        }
        TTransacao transacao(banco);
        concluir_anfse(banco, linha, emitida.rascunho, origem ? &envio.linhas : nullptr);
        emitida.linha = ler_anfse(banco, linha.numero).value(); // with the taker of that sending
        transacao.Commit();
    } catch (const std::exception &e) {
        throw ENaoArquivada(e.what(), origem ? origem->envio.rascunho : 0,
                            guardada || (origem && origem->envio.id != 0));
    }

    if (!linha.sem_documento) {
        QFile::remove(pendente);
        return emitida;
    }
    FOperador.bip();
    FOperador.alerta_detalhe(
        QString("A NFSe %1 foi emitida, mas o documento ainda não pôde ser arquivado: %2não a faça de novo.")
            .arg(linha.nNf)
            .arg(documento ? "confira o espaço em disco e a rede, e " : ""),
        "O programa tentará de novo na próxima transmissão ou quando for aberto.", {motivo});
    return emitida;
}

std::optional<TEmitida> TPendencias::concluir_pendencias(int rascunho)
{
    std::set<std::string> chaves;
    for (const QString &arquivo : listar_arquivos(FDm.caminho("pendentes/*.xml")))
        chaves.insert(arquivo.chopped(4).toStdString());
    for (const TNota_arquivada &linha : listar_anfse_sem_documento(FDm.banco()))
        chaves.insert(linha.chnfs.toStdString());

    std::optional<TEmitida> do_rascunho;
    QStringList desconhecidas;
    for (const std::string &chave : chaves) {
        try {
            const std::optional<TEmitida> emitida = concluir_pendente(chave, desconhecidas);
            if (emitida && rascunho != 0 && emitida->rascunho == rascunho) {
                do_rascunho = emitida;
            } else if (emitida) {
                avisar_ja_emitida(FOperador, *emitida);
                FAchadas.push_back(*emitida);
            }
        } catch (const std::exception &e) {
            const auto *nao_arquivada = dynamic_cast<const ENaoArquivada *>(&e);
            if (nao_arquivada && rascunho != 0 && nao_arquivada->Rascunho == rascunho)
                throw;
            // It stays and is tried again: a server that does not answer now must not keep the operator from working.
            FDmnfse.nfse.FazerLog("pendente " + chave + ": " + e.what());
        }
    }
    if (rascunho == 0 && !desconhecidas.isEmpty()) {
        FOperador.bip();
        FOperador.alerta_detalhe(
            "Estas notas foram emitidas, mas o banco de dados não as tem: não as faça de novo.",
            "Ele pode ter voltado de uma cópia mais antiga. Guarde os documentos delas:", desconhecidas);
    }
    return do_rascunho;
}

// Nothing when the file is missing or damaged.
std::optional<TDocumento> TPendencias::ler_pendente(const std::string &chave)
{
    TNotasFiscais &notas = FDmnfse.nfse.NotasFiscais;
    notas.Clear();
    try {
        if (notas.LoadFromString(LerArquivo(arquivo_pendente(chave).toStdString()), false))
            return documento_de(notas.Items(0));
    } catch (const EDFeException &) {
        // The service still has it.
    }
    return {};
}

// The invoice, when the archive did not know that it is issued.
std::optional<TEmitida> TPendencias::concluir_pendente(const std::string &chave, QStringList &desconhecidas)
{
    TBanco &banco = FDm.banco();
    const auto procurar = [&](const QString &onde, const QVariantList &valores) {
        return ler_anfse(banco, banco.Valor("select numero from anfse where " + onde, valores).toInt());
    };
    std::optional<TNota_arquivada> linha = procurar("chnfs = ?", {q(chave)});
    FDmnfse.configurar_componente_nfse(FDm, linha ? std::optional(linha->ambiente) : std::nullopt);
    std::optional<TDocumento> documento = ler_pendente(chave);
    if (!linha && documento) {
        // The same DPS may have been tried in the test environment.
        const QString dps = q(documento->nfse.InfID.ID);
        linha = procurar("chdps in (?, ?) and ambiente = ? and enviada is not true order by documento_numero desc",
                         {dps, identificador_dps(dps), documento->nfse.Producao == snSim ? 1 : 0});
    }
    if (!linha && documento) {
        const TNFSe &nota = documento->nfse;
        desconhecidas << QString("NFSe %1, de %2: R$ %3, %4")
                             .arg(q(nota.Numero), data_para_texto(dia_de(nota.DataEmissao)),
                                  formatar_numero(nota.Servico.Valores.ValorServicos, 2), q(nota.Tomador.RazaoSocial))
                      << arquivo_pendente(chave);
    }
    // Without a row that leads to it, a damaged file is replaced when the service is asked about its sending.
    if (!linha || !chave_da_dps(chave, linha->chdps))
        return {};
    if (!documento || !documento_da_nota(*documento, chave, linha->chdps))
        documento = obter_documento(FDmnfse.nfse, chave, linha->chdps);
    if (!documento)
        return {};
    if (!linha->enviada)
        return concluir(*linha, chave, documento,
                        reconhecer(FDm, FDmnfse.nfse, envios_da_nota(FDm, *linha), documento->nfse));
    concluir(*linha, chave, documento, {});
    return {};
}
