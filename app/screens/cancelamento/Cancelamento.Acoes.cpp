#include "app/screens/cancelamento/Cancelamento.Acoes.h"

#include "app/dados/Configuracoes.h"
#include "app/dados/Dm.h"
#include "app/dados/Notas.h"
#include "app/emissao/Cancelamento.h"
#include "app/emissao/Dmnfse.h"
#include "app/externos/ArquivosServidor.h"
#include "app/geral/Inscricoes.h"
#include "app/geral/Operador.h"
#include "app/geral/Textos.h"

bool cancelar_nota(Tdm &dm, Tdmnfse &dmnfse, TOperador &operador, int numero, const QString &motivo)
{
    const auto recusar = [&](const QString &texto) {
        operador.bip();
        operador.alerta(texto);
        return false;
    };
    if (motivo.trimmed().size() < 15)
        return recusar("A justificativa não é válida ( Mínimo de 15 caracteres ) !!");
    if (!operador.alerta("A NFSe selecionada será cancelada ?!", 1))
        return false;
    std::optional<TNota_arquivada> nota = ler_anfse(dm.banco(), numero);
    if (!nota || nota->arquivo_xml_enviado.isEmpty() || nota->chnfs.isEmpty())
        return recusar("Não existe um XML válido para efetuar o cancelamento deste documento !!");

    auto aviso = operador.aviso("Executando o cancelamento da NFS-e...", "Aguarde !!!");
    const TCancelamento::TResultado resultado = TCancelamento(dm, dmnfse).cancelar(*nota, motivo);
    aviso.reset();
    operador.bip();
    if (resultado.cancelada) {
        const QString texto =
            "NFS-e cancelada com sucesso!\nSituação: " + resultado.situacao + "\nID Evento: " + resultado.idEvento;
        if (resultado.mensagens.isEmpty())
            operador.alerta(texto);
        else
            operador.alerta_detalhe(texto, "", resultado.mensagens);
        return true;
    }
    QStringList linhas = resultado.mensagens;
    if (linhas.isEmpty())
        linhas << (resultado.situacao.isEmpty() ? "o serviço não confirmou o cancelamento" : resultado.situacao);
    linhas.first().prepend("Situação: ");
    operador.alerta_detalhe("Erro ao tentar cancelar NFSe.", "", linhas);
    return false;
}

bool inutilizar_numero(Tdm &dm, Tdmnfse &dmnfse, TOperador &operador, const TPedido_inutilizacao &pedido)
{
    const QString motivo = pedido.motivo.trimmed();
    const int numero = pedido.numero.toInt();
    if (numero < 1 || numero > 999'999'999 || pedido.ano.isEmpty() || pedido.modelo.isEmpty() ||
        pedido.serie.isEmpty() || pedido.motivo.size() <= 15 || motivo.size() < 15) {
        operador.bip();
        operador.alerta("Falta dados para realizar a operação !!");
        return false;
    }
    auto aviso = operador.aviso("Inutilizando numeração de NF-e...", "Aguarde !!!");
    dmnfse.configurar_componente_nfse(dm);
    dmnfse.nfe.Inutiliza(so_documento(ler_sistema(dm.banco()).cnpj).toStdString(), motivo.toStdString(),
                         pedido.ano.toInt(), pedido.modelo.toInt(), pedido.serie.toInt(), numero, numero);
    aviso.reset();

    const TNFe::TInutilizacao &resposta = dmnfse.nfe.Inutilizacao;
    const QString situacao = QString("%1 - %2").arg(resposta.cStat).arg(q(resposta.xMotivo));
    operador.bip();
    if (!resposta.Homologada()) {
        operador.alerta_detalhe("O número não foi inutilizado.", "", {situacao});
        return false;
    }
    // The same number of another series or year has a document of its own.
    const QString pasta = pasta_dados(dm) + "/xml/nfe";
    QString arquivo = "inut-nfe-" + pedido.numero + ".xml", motivo_da_falha;
    TLeitura leitura{};
    ler_texto_servidor(dm, pasta, arquivo, &leitura);
    if (leitura != TLeitura::Ausente)
        arquivo = QString("inut-nfe-%1-%2-%3-%4.xml").arg(pedido.numero, pedido.modelo, pedido.serie, pedido.ano);
    if (gravar_texto_servidor(dm, resposta.XML_ProcInutNFe, pasta, arquivo, &motivo_da_falha))
        operador.alerta(situacao);
    else
        operador.alerta_detalhe(situacao, "O número está inutilizado, mas a resposta não pôde ser arquivada.",
                                {motivo_da_falha});
    return true;
}
