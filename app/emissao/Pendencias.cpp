#include "app/emissao/Pendencias.h"

#include "app/dados/Dm.h"
#include "app/dados/Notas.h"
#include "app/emissao/Dmnfse.h"
#include "app/externos/ArquivosServidor.h"

#include <QFile>

namespace {

QString q(const std::string &t) { return QString::fromStdString(t); }

} // namespace

// Pending documents lie on this workstation, so that neither the server nor the database can lose them.
void TPendencias::guardar_pendente(const std::string &chave, const std::string &xml, const TNota_arquivada &linha)
{
    const QString nome = FDm.caminho("pendentes/" + q(chave) + ".xml");
    const std::string texto = xml.empty() ? linha.chdps.toStdString() : xml;
    QString motivo;
    if (!gravar_arquivo_texto(texto, nome, &motivo))
        FOperador.alerta("A NFSe foi emitida, mas a cópia de segurança não pôde ser gravada: " + motivo);
}

TNota_arquivada TPendencias::concluir(TNotaFiscal &nota, TNota_arquivada linha, int rascunho)
{
    const TNFSe &n = nota.NFSe;
    const std::string chave = n.infNFSe.ID;
    const std::string xml = nota.TemXmlNfse() ? nota.XmlNfse() : std::string();
    guardar_pendente(chave, xml, linha);

    linha.chnfs = q(chave);
    linha.nNf = nota.TemXmlNfse() ? q(n.Numero).toLongLong() : 0;
    linha.arquivo_xml_enviado = q(chave) + ".xml";
    if (!n.DataEmissao.Vazia())
        linha.data_emissao = QDate(n.DataEmissao.Ano(), n.DataEmissao.Mes(), n.DataEmissao.Dia());
    QString motivo;
    const bool gravada =
        !xml.empty() && gravar_texto_servidor(FDm, xml, pasta_nfse(FDm), linha.arquivo_xml_enviado, &motivo);
    try {
        concluir_anfse(FDm.banco(), linha, rascunho);
    } catch (const std::exception &e) {
        throw ENaoArquivada(e.what());
    }
    if (gravada)
        QFile::remove(FDm.caminho("pendentes/" + q(chave) + ".xml"));
    else
        FOperador.alerta("A NFSe " + QString::number(linha.nNf) +
                         " foi emitida, mas o documento ainda não pôde ser arquivado. O programa tentará de novo. " +
                         motivo);
    return linha;
}

void TPendencias::concluir_pendencias()
{
    for (const QString &arquivo : listar_arquivos(FDm.caminho("pendentes/*.xml"))) {
        try {
            concluir_pendente(arquivo);
        } catch (const std::exception &e) {
            // It stays and is tried again: a server that does not answer now must not keep the operator from working.
            FDmnfse.nfse.FazerLog("pendente " + arquivo.toStdString() + ": " + e.what());
        }
    }
}

void TPendencias::concluir_pendente(const QString &arquivo)
{
    const QString caminho = FDm.caminho("pendentes/" + arquivo);
    QFile lido(caminho);
    if (!lido.open(QIODevice::ReadOnly))
        return;
    const std::string texto = lido.readAll().toStdString();
    lido.close();

    TNFSeX &nfse = FDmnfse.nfse;
    TBanco &banco = FDm.banco();
    const std::string chave = arquivo.chopped(4).toStdString();
    std::optional<TNota_arquivada> linha =
        ler_anfse(banco, banco.Valor("select numero from anfse where chnfs = ?", {q(chave)}).toInt());
    FDmnfse.configurar_componente_nfse(FDm, linha ? std::optional(linha->ambiente) : std::nullopt);
    nfse.NotasFiscais.Clear();
    if (texto.starts_with('<'))
        nfse.NotasFiscais.LoadFromString(texto, false);
    else
        nfse.ConsultarNFSePorChave(chave);
    if (nfse.NotasFiscais.Count() == 0 || !nfse.NotasFiscais.Items(0).TemXmlNfse())
        return;

    TNotaFiscal &nota = nfse.NotasFiscais.Items(0);
    nota.NFSe.infNFSe.ID = chave;
    if (!linha) {
        // The same DPS may have been tried in the test environment.
        const QString dps = q(nota.NFSe.InfID.ID);
        const int ambiente = nota.NFSe.Producao == snSim ? 1 : 0;
        linha = ler_anfse(
            banco,
            banco.Valor("select numero from anfse where chdps in (?, ?) and ambiente = ?", {dps, "DPS" + dps, ambiente})
                .toInt());
    }
    if (!linha)
        return;
    concluir(nota, *linha, linha->enviada ? 0 : localizar_nfse(banco, linha->serie, linha->documento_numero));
}
