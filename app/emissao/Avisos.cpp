#include "app/emissao/Avisos.h"

#include "app/dados/Banco.h"
#include "app/dados/Notas.h"
#include "app/emissao/Montagem.h"
#include "app/geral/Textos.h"
#include "nfse/core/NFSeXResponses.h"

#include <QRegularExpression>

namespace {

QStringList linhas_da_duvida(const std::vector<TNota_arquivada> &duvidas, const QStringList &mais)
{
    QStringList linhas;
    for (const TNota_arquivada &nota : duvidas)
        linhas << descrever(nota);
    if (!mais.isEmpty())
        linhas << "" << mais;
    return linhas;
}

} // namespace

QString nota_em_uso(const TBloqueio &negado) { return "Esta nota está em uso por " + negado.EmUsoPor() + "."; }

void exigir_bloqueio(const TBloqueio &bloqueio)
{
    if (!bloqueio.Obtido())
        throw EBancoDados(LigacaoCaiu);
}

std::optional<TRascunho> reservar_rascunho(TBanco &banco, TOperador &operador, int numero, TBloqueio &bloqueio)
{
    bloqueio = TBloqueio(banco, TObjeto_bloqueio::Rascunho, numero);
    QString motivo = NotaSumiu;
    if (!bloqueio.Obtido())
        motivo = nota_em_uso(bloqueio);
    else if (std::optional<TRascunho> lido = ler_nfse(banco, numero))
        return lido;
    bloqueio.Soltar();
    operador.bip();
    operador.alerta(motivo);
    return {};
}

QStringList detalhes(const std::string &texto)
{
    constexpr auto Opcoes = QRegularExpression::CaseInsensitiveOption | QRegularExpression::DotMatchesEverythingOption;
    static const QRegularExpression pagina("(<|&lt;)/?(!doctype|html|head|title|body|h\\d|p|div|br|center)[\\s/>&]",
                                           Opcoes);
    static const QRegularExpression marcas("<(script|style).*?</\\1>|<[^>]*(>|$)|&#?\\w+;", Opcoes);
    QString lido = q(texto);
    if (lido.contains(pagina))
        return {lido.replace("&lt;", "<").replace("&gt;", ">").replace(marcas, " ").simplified().left(300)};
    return lido.remove('\r').split('\n');
}

QStringList erros_da_resposta(const TNFSeWebserviceResponse &resposta)
{
    QStringList linhas;
    for (const TNFSeEventoCollectionItem &erro : resposta.Erros)
        linhas << detalhes(erro.Codigo + " " + erro.Descricao + " " + erro.Correcao).join(' ').simplified();
    return linhas;
}

QString descrever(const TNota_arquivada &nota)
{
    return QString("Número %1 da série %2%3, de %4: R$ %5%6")
        .arg(nota.documento_numero, nota.serie, nota.ambiente == 0 ? " (teste)" : " (produção)",
             data_para_texto(nota.data_emissao), formatar_numero(nota.valorservicos, 2),
             nota.nome.isEmpty() ? QString() : ", " + nota.nome);
}

void avisar_erro_nos_dados(TOperador &operador, const EDadosDaNota &erro)
{
    operador.bip();
    operador.alerta_detalhe(ErroNosDados, "Erro de validação !", detalhes(erro.what()));
}

void avisar_nao_arquivada(TOperador &operador, const ENaoArquivada &erro)
{
    operador.bip();
    operador.alerta_detalhe("A NFSe foi emitida, mas ainda não pôde ser arquivada: confira o espaço em disco e a rede, "
                            "e não a faça de novo.",
                            erro.TentaraDeNovo
                                ? "O programa tentará de novo na próxima transmissão ou quando for aberto."
                                : "Depois, consulte-a (F7) em \"NFSe's emitidas\".",
                            detalhes(erro.what()));
}

void avisar_ja_emitida(TOperador &operador, const TEmitida &emitida, const QString &conselho)
{
    QStringList linhas{descrever(emitida.linha), ""};
    if (emitida.alterada)
        linhas << "Confira a nota emitida. Se ela não serve, cancele-a e emita outra.";
    else if (emitida.rascunho == 0 && emitida.linha.ambiente != 0)
        linhas << "Se outra nota foi emitida no lugar dela, cancele uma das duas.";
    operador.bip();
    operador.alerta_detalhe(
        QString("A NFSe %1 já estava emitida, por um envio anterior: não a faça de novo.").arg(emitida.linha.nNf),
        emitida.alterada ? "O que foi alterado depois do envio não entrou nela." : "Agora ela está no arquivo.",
        linhas << conselho);
}

void avisar_duvida(TOperador &operador, const std::vector<TNota_arquivada> &duvidas, const QStringList &mais)
{
    operador.bip();
    operador.alerta_detalhe("Ainda não se sabe se a nota foi emitida, porque o serviço não confirmou o envio: não faça "
                            "outra, transmita esta de novo mais tarde.",
                            "O programa pergunta ao serviço antes de cada transmissão e quando é aberto.",
                            linhas_da_duvida(duvidas, mais));
}

bool apesar_da_duvida(TOperador &operador, const std::vector<TNota_arquivada> &duvidas, const QStringList &mais,
                      const QString &pergunta)
{
    operador.bip();
    return operador.alerta_detalhe("Ainda não se sabe se a nota abaixo foi emitida: o serviço não confirmou o envio e "
                                   "ainda pode emiti-la.",
                                   pergunta, linhas_da_duvida(duvidas, mais), 1);
}
