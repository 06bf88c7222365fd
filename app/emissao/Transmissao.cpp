#include "app/emissao/Transmissao.h"

#include "app/dados/Banco.h"
#include "app/dados/Configuracoes.h"
#include "app/dados/Contadores.h"
#include "app/dados/Dm.h"
#include "app/dados/Notas.h"
#include "app/emissao/Dmnfse.h"
#include "app/emissao/Montagem.h"
#include "app/externos/ArquivosServidor.h"
#include "app/externos/Email.h"
#include "app/geral/Inscricoes.h"
#include "app/geral/Textos.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeXProviderBase.h"

#include <QFile>
#include <algorithm>

namespace {

constexpr char PastaXml[] = "/xml/nfse";
constexpr char TextoDeErro[] = "Erro nos dados da NFSe.";
constexpr char ReinicieONumero[] = "Abra a nota e reinicie o número com o botão \"...\".";

QString q(const std::string &t) { return QString::fromStdString(t); }

// The service did not say whether the invoice exists. Nothing may be sent again before it has.
class ESituacaoDesconhecida : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

// The service has issued the invoice, but the archive does not know it yet.
class ENaoArquivada : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

bool mesma_nota(const TNFSe &a, const TNFSe &b)
{
    const auto documento = [](const TNFSe &n) { return so_documento(q(n.Tomador.IdentificacaoTomador.CpfCnpj)); };
    return arredondar(a.Servico.Valores.ValorServicos, -2) == arredondar(b.Servico.Valores.ValorServicos, -2) &&
           documento(a) == documento(b);
}

// The same day, or around the same midnight.
bool mesma_data(const TNFSe &a, const TNFSe &b)
{
    const TDataHora da = a.DataEmissaoRps.SomenteData(), db = b.DataEmissaoRps.SomenteData();
    return da.Vazia() || db.Vazia() || (da <= db.SomarDias(1) && db <= da.SomarDias(1));
}

// Identifiers come with and without the letters in front.
bool mesma_dps(const QString &a, const std::string &b)
{
    const auto numero = [](QString id) { return id.startsWith("DPS") ? id.mid(3) : id; };
    return a.isEmpty() || b.empty() || numero(a) == numero(q(b));
}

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

// ---------------------------------------------------------------- sending

int TTransmissao::transmitir(int numero)
{
    TBanco &banco = FDm.banco();
    try {
        concluir_pendencias();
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
        switch (conferir_envio_anterior(envio.rascunho)) {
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
        concluir(nota, *envio.linha, envio.rascunho.numero);
        return true;
    }
    if (!recusada(emite)) {
        if (emite.Erros.Count() == 0)
            emite.Erros.New("", "O serviço não confirmou a emissão.");
        const TNFSeEventoCollection erros = emite.Erros;
        try {
            avancar("Conferindo se a nota foi emitida...");
            TSituacao situacao = conferir_envio_anterior(envio.rascunho);
            if (situacao == TSituacao::NaoEmitida) {
                // The service may still be at work on it.
                nfse.Aguardar(nfse.Configuracoes.WebServices.AguardarConsultaRet);
                situacao = conferir_envio_anterior(envio.rascunho);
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
    if (!gravar_texto_servidor(FDm, nota.XmlRps, pasta_dados(FDm) + PastaXml, linha.arquivo_xml_antes_de_enviar,
                               &motivo))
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

// ---------------------------------------------------------------- after the service has it

// Pending documents lie on this workstation, so that neither the server nor the database can lose them.
void TTransmissao::guardar_pendente(const std::string &chave, const std::string &xml, const TNota_arquivada &linha)
{
    const QString nome = FDm.caminho("pendentes/" + q(chave) + ".xml");
    const std::string texto = xml.empty() ? linha.chdps.toStdString() : xml;
    QString motivo;
    if (!gravar_arquivo_texto(texto, nome, &motivo))
        FOperador.alerta("A NFSe foi emitida, mas a cópia de segurança não pôde ser gravada: " + motivo);
}

TNota_arquivada TTransmissao::concluir(TNotaFiscal &nota, TNota_arquivada linha, int rascunho)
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
    const bool gravada = !xml.empty() && gravar_texto_servidor(FDm, xml, pasta_dados(FDm) + PastaXml,
                                                               linha.arquivo_xml_enviado, &motivo);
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

void TTransmissao::concluir_pendencias()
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

void TTransmissao::concluir_pendente(const QString &arquivo)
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
            const QString falha = enviar_email_nfse(linha);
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

// ---------------------------------------------------------------- asking the service

TTransmissao::TSituacao TTransmissao::consultar_emissao(const TNota_arquivada &linha)
{
    TNFSeX &nfse = FDmnfse.nfse;
    FDmnfse.configurar_componente_nfse(FDm, linha.ambiente);
    std::string chave = linha.chnfs.toStdString();
    if (!linha.chdps.isEmpty()) {
        const QString dps = linha.chdps.startsWith("DPS") ? linha.chdps : "DPS" + linha.chdps;
        nfse.ConsultarDPSPorChave(dps.toStdString());
        const TNFSeConsultaNFSeporRpsResponse &consulta = nfse.WebService.ConsultaNFSeporRps;
        chave = consulta.idNota;
        if (chave.empty()) {
            std::string motivo;
            for (const TNFSeEventoCollectionItem &erro : consulta.Erros) {
                if (erro.Codigo == "E2404")
                    return TSituacao::NaoEmitida;
                motivo += (motivo.empty() ? "" : "\n") + Aparar(erro.Codigo + " " + erro.Descricao);
            }
            throw ESituacaoDesconhecida(motivo);
        }
    }

    // What was sent, not what the draft holds now.
    TNFSe enviada;
    TLeitura leitura{};
    QString falha;
    const QString &arquivo = linha.arquivo_xml_antes_de_enviar;
    const std::string dpsEnviada = ler_texto_servidor(FDm, pasta_dados(FDm) + PastaXml, arquivo, &leitura, &falha);
    if (leitura == TLeitura::Falhou && !arquivo.isEmpty())
        throw ESituacaoDesconhecida(falha.toStdString());
    if (!dpsEnviada.empty()) {
        TtpXML tipo{};
        std::string texto;
        nfse.ProvedorSelecionado().LerXML(dpsEnviada, enviada, tipo, texto);
    } else {
        enviada.Servico.Valores.ValorServicos = linha.valorservicos;
        enviada.Tomador.IdentificacaoTomador.CpfCnpj = so_documento(linha.cnpj).toStdString();
        const QDate data = linha.data_emissao;
        enviada.DataEmissaoRps = TDataHora::De(data.year(), data.month(), data.day());
    }

    nfse.NotasFiscais.Clear();
    nfse.ConsultarNFSePorChave(chave);
    if (nfse.NotasFiscais.Count() == 0 || !nfse.NotasFiscais.Items(0).TemXmlNfse())
        throw ESituacaoDesconhecida("Esta DPS já gerou a NFS-e de chave " + chave +
                                    ", mas o documento não pôde ser obtido agora. Tente de novo mais tarde.");
    TNotaFiscal &nota = nfse.NotasFiscais.Items(0);
    nota.NFSe.infNFSe.ID = chave;
    if (!mesma_dps(linha.chdps, nota.NFSe.InfID.ID))
        throw ESituacaoDesconhecida("O serviço respondeu com a NFS-e de outra DPS.");
    if (!mesma_nota(enviada, nota.NFSe))
        return TSituacao::NumeroDeOutra;
    // Another program may have billed this customer the same amount last month; or a restored database has forgotten
    // the invoice.
    if (!mesma_data(enviada, nota.NFSe) &&
        !FOperador.alerta(QString("A NFS-e %1, de %2, tem este número, o mesmo valor e o mesmo tomador.\n\n"
                                  "É esta mesma nota, que já foi emitida ?")
                              .arg(q(nota.NFSe.Numero), q(DataParaTexto(nota.NFSe.DataEmissaoRps, "dd/mm/yyyy"))),
                          1))
        return TSituacao::NumeroDeOutra;
    return TSituacao::Emitida;
}

TNota_arquivada TTransmissao::concluir_consultada(const TNota_arquivada &linha, int rascunho)
{
    return concluir(FDmnfse.nfse.NotasFiscais.Items(0), linha, rascunho);
}

TTransmissao::TSituacao TTransmissao::conferir_envio_anterior(TRascunho &r)
{
    if (r.documento_numero.isEmpty())
        return TSituacao::NuncaEnviada;
    TBanco &banco = FDm.banco();
    const int ambiente = ler_confignf(banco).operacao;
    // Who tries something in the test environment may have an open sending in production.
    if (ambiente == 0) {
        const auto producao = localizar_anfse(banco, 1, r.serie, r.documento_numero);
        if (producao && !producao->enviada && conferir_envio(*producao, r) == TSituacao::Emitida)
            return TSituacao::Emitida;
    }
    const std::optional<TNota_arquivada> linha = localizar_anfse(banco, ambiente, r.serie, r.documento_numero);
    if (linha && linha->enviada)
        return TSituacao::Emitida;
    const TSituacao situacao = linha ? conferir_envio(*linha, r) : TSituacao::NuncaEnviada;
    if (situacao == TSituacao::NumeroDeOutra) {
        FOperador.bip();
        FOperador.alerta_detalhe(
            QString("O número %1 da série %2 já foi usado por outro programa.").arg(r.documento_numero, r.serie),
            "Esta nota não foi emitida.",
            {QString("A NFS-e %1 tem outro valor, outro tomador ou outra data.")
                 .arg(q(FDmnfse.nfse.NotasFiscais.Items(0).NFSe.Numero)),
             ReinicieONumero});
    }
    return situacao;
}

// Finishes the draft when the row turns out to be issued.
TTransmissao::TSituacao TTransmissao::conferir_envio(const TNota_arquivada &linha, const TRascunho &r)
{
    if (linha.chdps.isEmpty())
        return TSituacao::NuncaEnviada;
    TSituacao situacao{};
    try {
        situacao = consultar_emissao(linha);
    } catch (const ESituacaoDesconhecida &e) {
        throw ESituacaoDesconhecida("Não foi possível saber se esta nota já foi emitida num envio anterior, e por "
                                    "isso ela ficou como está.\n" +
                                    std::string(e.what()));
    }
    if (situacao != TSituacao::Emitida)
        return situacao;
    TBanco &banco = FDm.banco();
    const bool alterada =
        r.tomador_codigo != linha.tomador_codigo || r.intermediario_codigo != linha.intermediario_codigo ||
        !std::ranges::equal(linhas_para_arquivo(listar_nfse1(banco, r.numero)), listar_anfse1(banco, linha.numero),
                            [](TNota_linha a, const TNota_linha &b) {
                                a.id = b.id;
                                a.numero = b.numero;
                                return a == b;
                            });
    const TNota_arquivada emitida = concluir_consultada(linha, r.numero);
    if (alterada)
        FOperador.alerta_detalhe(QString("A NFSe %1 já estava emitida.").arg(emitida.nNf),
                                 "O que foi alterado depois do envio não entrou nela.",
                                 {"Confira a nota emitida. Se ela não serve, cancele-a e emita outra."});
    return TSituacao::Emitida;
}

bool TTransmissao::excluir_rascunho(int numero)
{
    TBanco &banco = FDm.banco();
    const TBloqueio bloqueio(banco, TObjeto_bloqueio::Rascunho, numero);
    if (!bloqueio.Obtido()) {
        FOperador.alerta("Esta nota está em uso por " + bloqueio.EmUsoPor() + ".");
        return false;
    }
    std::optional<TRascunho> rascunho = ler_nfse(banco, numero);
    if (!rascunho)
        return true;
    if (conferir_envio_anterior(*rascunho) == TSituacao::Emitida) {
        FOperador.alerta("Esta nota está emitida e foi para o arquivo. Para anulá-la, cancele-a.");
        return false;
    }
    excluir_nfse(banco, numero);
    return true;
}

// ---------------------------------------------------------------- preview, e-mail, messages

void TTransmissao::visualizar(int numero)
{
    try {
        std::optional<TRascunho> rascunho = ler_nfse(FDm.banco(), numero);
        if (!rascunho)
            return;
        if (rascunho->documento_numero.isEmpty())
            rascunho->documento_numero = "0";
        FDmnfse.configurar_componente_nfse(FDm);
        TNotasFiscais &notas = FDmnfse.nfse.NotasFiscais;
        notas.Clear();
        TNotaFiscal &nota = notas.New();
        montar_nfse(ler_dados_nota(FDm.banco(), *rascunho), nota.NFSe);
        nota.GerarXML();
        FDmnfse.danfse->MostraPreview = true;
        notas.Imprimir();
    } catch (const std::exception &e) {
        FOperador.bip();
        FOperador.alerta_detalhe(TextoDeErro, "Erro de validação !", QString::fromUtf8(e.what()).split('\n'));
    }
}

TNotaFiscal *TTransmissao::carregar_nota(const TNota_arquivada &linha, TPreferida preferida, QString *motivo)
{
    FDmnfse.configurar_componente_nfse(FDm, linha.ambiente);
    if (FDmnfse.danfse)
        FDmnfse.danfse->Cancelada = linha.cancelada;
    TNotasFiscais &notas = FDmnfse.nfse.NotasFiscais;
    notas.Clear();
    QStringList arquivos{linha.arquivo_xml_enviado, linha.arquivo_xml_antes_de_enviar};
    if (preferida == TPreferida::Enviada)
        arquivos.swapItemsAt(0, 1);
    arquivos.removeAll(QString());
    if (arquivos.isEmpty())
        return nullptr;
    const std::string xml = ler_texto_servidor(FDm, pasta_dados(FDm) + PastaXml, arquivos.first(), nullptr, motivo);
    try {
        return notas.LoadFromString(xml, false) ? &notas.Items(0) : nullptr;
    } catch (const EDFeException &e) {
        if (motivo)
            *motivo = arquivos.first() + ": " + e.what();
        return nullptr;
    }
}

QStringList TTransmissao::anexos_do_email(const TNota_arquivada &linha)
{
    QString motivo;
    TNotaFiscal *nota = carregar_nota(linha, TPreferida::Emitida, &motivo);
    if (!nota)
        throw std::runtime_error(("O documento da nota não foi encontrado. " + motivo).toStdString());
    FDmnfse.danfse->PathPDF = FDm.caminho("temp/").toStdString();
    const QString pdf = q(FDmnfse.danfse->ImprimirDANFSePDF(*nota));
    const QString arquivo = FDm.caminho("temp/" + linha.arquivo_xml_enviado);
    FDmnfse.nfse.NotasFiscais.GravarXML(arquivo.toStdString());
    return {pdf, arquivo};
}

QString TTransmissao::enviar_email_nfse(const TNota_arquivada &linha)
{
    const QString destino = linha.email_nfe.isEmpty() ? linha.email : linha.email_nfe;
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
