#include "app/emissao/Transmissao.h"

#include "app/dados/Banco.h"
#include "app/dados/Configuracoes.h"
#include "app/dados/Contadores.h"
#include "app/dados/Dm.h"
#include "app/dados/Notas.h"
#include "app/emissao/Apresentacao.h"
#include "app/emissao/Avisos.h"
#include "app/emissao/Dmnfse.h"
#include "app/emissao/Montagem.h"
#include "app/externos/ArquivosServidor.h"
#include "app/geral/Textos.h"

#include <algorithm>
#include <array>

namespace {

// Nothing has left this computer. `Aviso` is the first sentence for the operator.
class ENaoEnviada : public std::runtime_error {
public:
    ENaoEnviada(const char *aviso, const std::string &causa) : std::runtime_error(causa), Aviso(aviso) {}
    const char *Aviso;
};

constexpr char SemCertificado[] = "O certificado digital não pôde ser usado e a nota não foi emitida: confira-o em "
                                  "Configurações e transmita de novo.";
constexpr char SemDisco[] = "A DPS não pôde ser arquivada e por isso a nota não foi enviada: confira o espaço em disco "
                            "e a pasta de dados e transmita de novo.";
constexpr char SemServico[] = "O serviço não pôde ser alcançado e a nota não foi emitida: confira a internet e "
                              "transmita de novo mais tarde.";
constexpr char SemBanco[] = "O banco de dados falhou e a nota não foi enviada agora: confira a rede e o espaço em "
                            "disco e transmita de novo.";
constexpr char NovoEnvioFalhou[] =
    "A nova tentativa não passou, pelo motivo que vem a seguir. O envio anterior ainda pode gerar a nota.";
constexpr char SeraImpressa[] = "A impressão e o e-mail vêm a seguir.";
constexpr char SemPreparo[] = "A nota não pôde ser preparada e não foi enviada agora: corrija a causa abaixo e "
                              "transmita de novo.";

// A refusal that the service has worded. Anything else may hide an issued invoice, also the one that says the number
// was used.
bool recusada(const TNFSeEmiteResponse &emite)
{
    for (const TNFSeEventoCollectionItem &erro : emite.Erros)
        if (erro.Codigo.empty() || erro.Codigo.starts_with('X') || erro.Codigo == "E9999" || erro.Codigo == "E0014")
            return false;
    return emite.Erros.Count() > 0 && emite.RespStatusCode / 100 == 4 && emite.ChaveNotaNacional.empty();
}

// With these codes of libcurl there was no connection to send on: proxy or host unknown, connection refused, no TLS
// session, a certificate of either side or the list of authorities unusable.
bool sem_conexao(const TNFSeEmiteResponse &emite)
{
    constexpr std::array Codigos{5, 6, 7, 35, 58, 60, 77};
    return std::ranges::find(Codigos, emite.InternalErrorCode) != Codigos.end();
}

} // namespace

struct TTransmissao::TTentativa {
    TBloqueio bloqueio;
    TRascunho rascunho;
    int ambiente = 0;
    std::optional<TNota_arquivada> linha;
    std::vector<TEnvio> anteriores;       // the row's sendings without an answer
    std::vector<TNota_arquivada> duvidas; // of this draft: as long as there is one, it may be issued
    bool declarar_aliquota = false;

    bool sob_o_mesmo_numero(const TNota_arquivada &nota) const
    {
        return nota.ambiente == ambiente && nota.serie == rascunho.serie &&
               nota.documento_numero == rascunho.documento_numero;
    }
};

int TTransmissao::transmitir(int numero)
{
    TTentativa tentativa;
    try {
        TBanco &banco = FDm.banco();
        const std::optional<TRascunho> lido = reservar_rascunho(banco, FOperador, numero, tentativa.bloqueio);
        if (!lido)
            return 0;
        tentativa.rascunho = *lido;
        tentativa.duvidas = listar_duvidas(banco, *lido);
        tentativa.ambiente = ler_confignf(banco).ambiente();
        const std::optional<TEmitida> emitida = conferir_e_enviar(tentativa);
        if (!emitida)
            return 0;
        depois_de_emitida(*emitida);
        return emitida->linha.numero;
    } catch (const std::exception &e) {
        tentativa.bloqueio.Soltar(); // others need not wait until the operator has read it
        mostrar_falha(tentativa, e);
        return 0;
    }
}

std::optional<TEmitida> TTransmissao::conferir_e_enviar(TTentativa &tentativa)
{
    TBanco &banco = FDm.banco();
    TRascunho &r = tentativa.rascunho;
    TConferencia conferencia(FDm, FDmnfse, FOperador);
    conferencia.AoPerguntar = [&] { avancar("Conferindo envio anterior..."); };
    const TConferencia::TSituacao situacao = conferencia.conferir_rascunho(r);
    tentativa.duvidas = situacao.duvidas;
    conferencia.conferir_duvidas();
    if (situacao.emitida) {
        avisar_ja_emitida(FOperador, *situacao.emitida, SeraImpressa);
        return situacao.emitida;
    }

    // A connection that was lost while the service was asked took the lock along: another workstation may be sending
    // the draft by now.
    exigir_bloqueio(tentativa.bloqueio);
    if (r.documento_numero.isEmpty())
        numerar(r);
    tentativa.linha = localizar_anfse(banco, tentativa.ambiente, r.serie, r.documento_numero);
    if (const std::optional<TNota_arquivada> &linha = tentativa.linha) {
        if (situacao.de_outra.contains(linha->numero))
            return {};
        if (situacao.sem_resposta.contains(linha->numero)) {
            avisar_duvida(FOperador, situacao.duvidas, situacao.falha);
            return {};
        }
        if (linha->enviada) {
            FOperador.bip();
            FOperador.alerta(QString("A NFSe com esse número já foi enviada !!\n\n") + ReinicieONumero);
            return {};
        }
    }
    if (!conferencia.falha_do_certificado().empty())
        throw ENaoEnviada(SemCertificado, conferencia.falha_do_certificado());
    if (!enviar_apesar_das_outras(tentativa, situacao, conferencia))
        return {};
    return enviar(tentativa);
}

// Under one number the service issues once. What went out under another one, or in the other environment, may be this
// very invoice: so may that of a removed draft for the same taker.
bool TTransmissao::enviar_apesar_das_outras(const TTentativa &tentativa, const TConferencia::TSituacao &situacao,
                                            const TConferencia &conferencia)
{
    const TRascunho &r = tentativa.rascunho;
    const auto parecida = [&](const TNota_arquivada &nota) {
        return nota.tomador_codigo == r.tomador_codigo &&
               (r.tomador_codigo != 0 || nota.valorservicos == r.valorservicos);
    };
    std::vector<TNota_arquivada> outras = situacao.duvidas;
    for (const TNota_arquivada &nota : listar_duvidas_sem_rascunho(FDm.banco()))
        if (parecida(nota) && nota.ambiente == tentativa.ambiente &&
            std::ranges::find(outras, nota.numero, &TNota_arquivada::numero) == outras.end())
            outras.push_back(nota);
    std::erase_if(outras, [&](const TNota_arquivada &nota) { return tentativa.sob_o_mesmo_numero(nota); });
    if (!outras.empty()) {
        const QString onde = outras.front().ambiente == tentativa.ambiente ? "com outro número"
                             : tentativa.ambiente == 0                     ? "no ambiente de teste"
                                                                           : "em produção";
        if (!apesar_da_duvida(FOperador, outras, situacao.falha,
                              "Esta sairia " + onde + ", e podem ficar duas notas. Transmitir assim mesmo ?"))
            return false;
    } else if (conferencia.servico_parado()) {
        // This sending and the question after it would keep the operator waiting as long as the first question did.
        FOperador.bip();
        if (!FOperador.alerta("O serviço não está respondendo: a pergunta por um envio anterior ficou sem resposta.\n\n"
                              "Transmitir esta nota assim mesmo ?",
                              1))
            return false;
    }
    return std::ranges::all_of(conferencia.achadas(), [&](const TEmitida &achada) {
        return achada.rascunho != 0 || !parecida(achada.linha) ||
               FOperador.alerta(QString("A NFSe %1, que já estava emitida, é do mesmo tomador.\n\nEsta é outra nota e "
                                        "deve ser transmitida também ?")
                                    .arg(achada.linha.nNf),
                                1);
    });
}

void TTransmissao::numerar(TRascunho &rascunho)
{
    TBanco &banco = FDm.banco();
    TTransacao transacao(banco);
    rascunho.documento_numero = QString::number(proximo_dps(banco));
    rascunho.serie = ler_confignf(banco).serie_da_dps();
    banco.Executar("update nfse set documento_numero = ?, serie = ? where numero = ?",
                   {rascunho.documento_numero, rascunho.serie, rascunho.numero});
    transacao.Commit();
}

std::optional<TEmitida> TTransmissao::enviar(TTentativa &tentativa)
{
    TNFSeX &nfse = FDmnfse.nfse;
    const QDateTime agora = preparar(tentativa);
    avancar("Arquivando a DPS...");
    // In doubt from before it leaves: the program may not live to see the answer.
    const TEnvio envio = arquivar_antes_de_enviar(tentativa, agora);
    const auto esquecer_envio = [&] {
        try {
            excluir_envios(FDm.banco(), {envio});
        } catch (const EBancoDados &e) {
            nfse.FazerLog(e.what()); // the service is asked once too often; the operator needs the first cause
        }
    };

    avancar("Transmitindo NFS-e...");
    try {
        exigir_bloqueio(tentativa.bloqueio);
        nfse.Emitir(tentativa.rascunho.numero_lote.toStdString(), meUnitario, false);
    } catch (const std::exception &) {
        esquecer_envio(); // nothing has left: of the sending only a preparation raises
        throw;
    }

    const TNFSeEmiteResponse &emite = nfse.WebService.Emite;
    if (sem_conexao(emite)) {
        esquecer_envio();
        throw ENaoEnviada(SemServico, erros_da_resposta(emite).join('\n').toStdString());
    }
    if (barrada(emite) || recusada(emite)) {
        esquecer_envio();
        if (tem_erro(emite, "E0619") && !std::exchange(tentativa.declarar_aliquota, true))
            return enviar(tentativa);
        mostrar_erros(tentativa);
        return {};
    }

    std::erase_if(tentativa.duvidas, [&](const TNota_arquivada &nota) { return nota.numero == envio.numero; });
    tentativa.duvidas.push_back(*tentativa.linha);
    std::optional<TEmitida> emitida = concluir_resposta(tentativa, envio);
    if (!emitida)
        emitida = perguntar_pelo_envio(tentativa);
    if (!emitida)
        return {};
    // The invoice may be that of an earlier sending under this number, even of another draft.
    const bool desta = emitida->rascunho == tentativa.rascunho.numero;
    if (!desta)
        avisar_ja_emitida(FOperador, *emitida);
    else if (emitida->alterada)
        avisar_ja_emitida(FOperador, *emitida, SeraImpressa);
    return desta ? emitida : std::nullopt;
}

// Puts the DPS into the component and returns its time.
QDateTime TTransmissao::preparar(TTentativa &tentativa)
{
    TNFSeX &nfse = FDmnfse.nfse;
    FDmnfse.configurar_componente_nfse(FDm, tentativa.ambiente);
    TDados_nota dados = ler_dados_nota(FDm.banco(), tentativa.rascunho);
    dados.declarar_aliquota = tentativa.declarar_aliquota;
    tentativa.rascunho = dados.rascunho;
    nfse.NotasFiscais.Clear();
    nfse.WebService.Emite.Clear();
    nfse.NotasFiscais.NumeroLote = dados.rascunho.numero_lote.toStdString();
    TNotaFiscal &nota = nfse.NotasFiscais.New();

    // The time of issue tells the sendings of one number apart.
    std::vector<TEnvio> &anteriores = tentativa.anteriores;
    if (tentativa.linha)
        anteriores = listar_envios(FDm.banco(), tentativa.linha->numero);
    while (std::ranges::find(anteriores, dados.agora.toSecsSinceEpoch(), &TEnvio::momento) != anteriores.end())
        dados.agora = dados.agora.addSecs(1);
    montar_nfse(dados, nota.NFSe);
    nota.GerarXML();
    if (!anteriores.empty() && identificador_dps(tentativa.linha->chdps) != q(nota.NFSe.InfID.ID))
        throw EDadosDaNota(QString("O CNPJ ou a cidade da empresa mudou desde o envio sem resposta. ") +
                           ReinicieONumero);

    try {
        nfse.SSL.Certificado();
        nfse.SSL.VerificarValidade();
    } catch (const std::exception &e) {
        throw ENaoEnviada(SemCertificado, e.what());
    }
    return dados.agora;
}

TEnvio TTransmissao::arquivar_antes_de_enviar(TTentativa &tentativa, const QDateTime &agora)
{
    TBanco &banco = FDm.banco();
    TNotaFiscal &nota = FDmnfse.nfse.NotasFiscais.Items(0);
    const TRascunho &r = tentativa.rascunho;
    TNota_arquivada linha = tentativa.linha.value_or(TNota_arquivada());

    if (linha.arquivo_xml_antes_de_enviar.isEmpty()) {
        // Test and production, and each series, count their numbers apart: the plain name may be another invoice's.
        linha.arquivo_xml_antes_de_enviar = QString("nfse-%1.xml").arg(r.documento_numero);
        if (banco
                .Valor("select numero from anfse where arquivo_xml_antes_de_enviar = ?",
                       {linha.arquivo_xml_antes_de_enviar})
                .isValid())
            linha.arquivo_xml_antes_de_enviar =
                QString("nfse-%1-%2-%3.xml")
                    .arg(r.documento_numero, r.serie, tentativa.ambiente == 0 ? "teste" : "prod");
    }
    QString motivo;
    if (!gravar_texto_servidor(FDm, nota.XmlRps, pasta_nfse(FDm), linha.arquivo_xml_antes_de_enviar, &motivo))
        throw ENaoEnviada(SemDisco, motivo.toStdString());

    linha.ambiente = tentativa.ambiente;
    linha.serie = r.serie;
    linha.documento_numero = r.documento_numero;
    linha.numero_lote = r.numero_lote;
    linha.data_emissao = dia_de(DataHoraNaUF(nota.NFSe.DataEmissao, nota.NFSe.Prestador.Endereco.UF));
    linha.partes_e_valores() = r;
    linha.valorservicos = nota.NFSe.Servico.Valores.ValorServicos;
    linha.ValorLiquidoNfse = nota.NFSe.Servico.Valores.ValorLiquidoNfse;
    linha.BaseCalculo = nota.NFSe.Servico.Valores.BaseCalculo;
    linha.chdps = q(nota.NFSe.InfID.ID);
    const std::vector<TNota_linha> linhas = linhas_para_arquivo(listar_nfse1(banco, r.numero));
    linha.nome = r.nome;

    TTransacao transacao(banco);
    gravar_anfse(banco, linha, &linhas);
    TEnvio envio = envio_da_anfse(banco, linha, r.numero);
    envio.momento = agora.toSecsSinceEpoch();
    envio.dps = q(nota.XmlRps);
    envio.detalhes = r.detalhes();
    inserir_envio(banco, envio);
    transacao.Commit();
    tentativa.linha = linha;
    return envio;
}

// Nothing when the answer does not prove that this DPS is issued.
std::optional<TEmitida> TTransmissao::concluir_resposta(const TTentativa &tentativa, const TEnvio &envio)
{
    TNFSeX &nfse = FDmnfse.nfse;
    const TNFSeEmiteResponse &emite = nfse.WebService.Emite;
    const TNota_arquivada &linha = *tentativa.linha;
    const TNotaFiscal &nota = nfse.NotasFiscais.Items(0);
    std::optional<TDocumento> documento = documento_de(nota);
    const std::string chave = emite.ChaveNotaNacional.empty() ? nota.NFSe.infNFSe.ID : emite.ChaveNotaNacional;
    const bool de_outra_dps =
        nfse.NotasFiscais.Count() > 1 || (emite.idNota.starts_with("DPS") && q(emite.idNota) != linha.chdps);
    if (!documento_da_nota(*documento, chave, linha.chdps))
        documento.reset();
    if (!com_sucesso(emite) || !chave_da_dps(chave, linha.chdps) || de_outra_dps || (nota.TemXmlNfse() && !documento))
        return {};

    avancar("Arquivando a NFS-e...");
    TOrigem origem{envio, TSemelhanca::Total};
    if (documento) {
        std::vector<TEnvio> envios = tentativa.anteriores;
        envios.insert(envios.begin(), envio);
        if (envios.size() > 1)
            if (const TOrigem achada = reconhecer(FDm, nfse, envios, documento->nfse);
                achada.semelhanca == TSemelhanca::Total)
                origem = achada;
    }
    return TPendencias(FDm, FDmnfse, FOperador).concluir(linha, chave, documento, origem);
}

// After a sending without a clear answer. The operator is told when no invoice of it is found.
std::optional<TEmitida> TTransmissao::perguntar_pelo_envio(TTentativa &tentativa)
{
    using TResposta = TConferencia::TResposta;
    TNFSeX &nfse = FDmnfse.nfse;
    const TNota_arquivada &linha = *tentativa.linha;
    QStringList causas = erros_da_resposta(nfse.WebService.Emite);
    if (const int status = nfse.WebService.Emite.RespStatusCode; status != 0)
        causas.prepend(QString("O serviço respondeu com o código HTTP %1.").arg(status));

    avancar("Conferindo se a nota foi emitida...");
    TConferencia conferencia(FDm, FDmnfse, FOperador);
    TConferencia::TConsulta consulta;
    try {
        consulta = conferencia.consultar_emissao(linha);
        if (consulta.resposta == TResposta::EmDuvida) {
            // The service may still be at work on it.
            nfse.Aguardar(nfse.Configuracoes.WebServices.AguardarConsultaRet);
            consulta = conferencia.consultar_emissao(linha);
        }
    } catch (const std::exception &e) {
        causas << detalhes(e.what());
    }
    if (consulta.resposta == TResposta::Emitida)
        return conferencia.concluir_consultada(linha, consulta);
    if (consulta.resposta == TResposta::DeOutra)
        conferencia.avisar_numero_de_outra(linha, consulta);
    else
        avisar_duvida(FOperador, tentativa.duvidas, causas);
    return {};
}

void TTransmissao::depois_de_emitida(const TEmitida &emitida)
{
    // The operator knows already: there is nothing to print or mail.
    if (emitida.xml.empty())
        return;
    const TNota_arquivada &linha = emitida.linha;
    // Whatever fails from here on: the invoice is issued, and the operator is told both.
    QStringList falhas;
    avancar("Imprimindo a NFS-e...");
    try {
        FDmnfse.configurar_componente_nfse(FDm, linha.ambiente);
        TNotasFiscais &notas = FDmnfse.nfse.NotasFiscais;
        notas.Clear();
        notas.LoadFromString(emitida.xml, false);
        notas.Imprimir();
    } catch (const std::exception &e) {
        falhas += QString("Impressão: ") + e.what();
    }
    try {
        const QString email = email_das_notas(linha);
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

void TTransmissao::mostrar_falha(const TTentativa &tentativa, const std::exception &erro)
{
    if (const auto *emitida = dynamic_cast<const ENaoArquivada *>(&erro))
        return avisar_nao_arquivada(FOperador, *emitida);
    const auto *dados = dynamic_cast<const EDadosDaNota *>(&erro);
    if (!tentativa.duvidas.empty()) {
        avisar_duvida(FOperador, tentativa.duvidas,
                      dados ? QStringList(NovoEnvioFalhou)
                            : QStringList("Agora houve esta falha:") + detalhes(erro.what()));
        if (!dados)
            return;
    }
    if (dados)
        return avisar_erro_nos_dados(FOperador, *dados);
    const auto *nao_enviada = dynamic_cast<const ENaoEnviada *>(&erro);
    FOperador.bip();
    FOperador.alerta_detalhe(nao_enviada                                ? nao_enviada->Aviso
                             : dynamic_cast<const EBancoDados *>(&erro) ? SemBanco
                                                                        : SemPreparo,
                             "A nota continua na lista.", detalhes(erro.what()));
}

void TTransmissao::mostrar_erros(const TTentativa &tentativa)
{
    if (!tentativa.duvidas.empty())
        avisar_duvida(FOperador, tentativa.duvidas, {NovoEnvioFalhou});
    const QString &documento_numero = tentativa.rascunho.documento_numero;
    const TNFSeEmiteResponse &emite = FDmnfse.nfse.WebService.Emite;
    QStringList linhas;
    QString codigo;
    for (const TNFSeEventoCollectionItem &erro : emite.Erros) {
        codigo = q(erro.Codigo);
        QString correcao = detalhes(erro.Correcao).join(' ');
        // The national register decides per company whether this registration must go out.
        if (codigo == "E0116")
            correcao += " Preencha a inscrição municipal da empresa em Configurações.";
        else if (codigo == "E0120")
            correcao += " Deixe vazia a inscrição municipal da empresa em Configurações.";
        linhas << "número lote : " + q(emite.NumeroLote) << "número : " + q(emite.NumeroNota)
               << "número RPS: " + (emite.NumeroRps.empty() ? documento_numero : q(emite.NumeroRps))
               << "Código  : " + codigo << "Mensagem: " + detalhes(erro.Descricao).join('\n')
               << "Correção: " + correcao.trimmed() << "---------";
    }
    FOperador.bip();
    FOperador.alerta_detalhe(ErroNosDados, codigo, linhas);
}
