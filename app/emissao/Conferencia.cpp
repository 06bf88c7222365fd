#include "app/emissao/Conferencia.h"

#include "app/dados/Dm.h"
#include "app/dados/Notas.h"
#include "app/emissao/Avisos.h"
#include "app/emissao/Dmnfse.h"
#include "app/geral/Textos.h"

#include <QDateTime>
#include <algorithm>

namespace {

constexpr qint64 PrazoDaDuvida = 24 * 60 * 60; // seconds

} // namespace

// ---------------------------------------------------------------- one archive row

std::vector<TBloqueio> TConferencia::reservar(TNota_arquivada &linha, int meu_rascunho)
{
    std::vector<TBloqueio> bloqueios;
    if (linha.enviada)
        return bloqueios;
    TBanco &banco = FDm.banco();
    // Also a draft that is gone: its lock keeps two workstations from asking at once.
    std::set<int> rascunhos{localizar_nfse(banco, linha.serie, linha.documento_numero)};
    for (const TEnvio &envio : listar_envios(banco, linha.numero))
        rascunhos.insert(envio.rascunho);
    for (const int rascunho : rascunhos) {
        if (rascunho == 0 || rascunho == meu_rascunho)
            continue;
        const TBloqueio &bloqueio = bloqueios.emplace_back(banco, TObjeto_bloqueio::Rascunho, rascunho);
        if (!bloqueio.Obtido())
            throw std::runtime_error(nota_em_uso(bloqueio).toStdString());
    }
    linha = ler_anfse(banco, linha.numero).value_or(linha);
    return bloqueios;
}

void TConferencia::preparar_consulta(const TNota_arquivada &linha)
{
    if (!FFalhaDoCertificado.empty())
        throw std::runtime_error(FFalhaDoCertificado);
    if (FServicoParado)
        throw std::runtime_error("O serviço não está respondendo.");
    FDmnfse.configurar_componente_nfse(FDm, linha.ambiente);
    try {
        FDmnfse.nfse.SSL.Certificado();
    } catch (const std::exception &e) {
        FFalhaDoCertificado = e.what();
        throw;
    }
}

void TConferencia::sem_resposta(const QString &texto, const TNFSeWebserviceResponse &resposta)
{
    FServicoParado = resposta.InternalErrorCode == ErroTimeOut;
    throw std::runtime_error((QStringList(texto) + erros_da_resposta(resposta)).join('\n').toStdString());
}

// Empty when the service has no invoice of that DPS so far.
std::string TConferencia::consultar_chave(const TNota_arquivada &linha)
{
    FDmnfse.nfse.ConsultarDPSPorChave(identificador_dps(linha.chdps).toStdString());
    const TNFSeConsultaNFSeporRpsResponse &consulta = FDmnfse.nfse.WebService.ConsultaNFSeporRps;
    if (com_sucesso(consulta) && chave_da_dps(consulta.idNota, linha.chdps))
        return consulta.idNota;
    if (consulta.RespStatusCode < 500 && consulta.idNota.empty() &&
        std::any_of(consulta.Erros.begin(), consulta.Erros.end(), [](const auto &e) { return e.Codigo == "E2404"; }))
        return {};
    sem_resposta("Não foi possível saber do serviço se a nota foi emitida.", consulta);
}

// Another program may have billed this customer the same amount before; or a restored database has forgotten it.
bool TConferencia::operador_reconhece(const TNFSe &emitida)
{
    FOperador.bip();
    return FOperador.alerta_detalhe(
        QString("A NFS-e %1 tem este número, o mesmo valor e o mesmo tomador, mas saiu de outro envio.")
            .arg(q(emitida.Numero)),
        "É esta mesma nota, que já foi emitida ? Se esta é uma nova venda, volte com ESC.",
        {"Emitida em " + q(DataParaTexto(emitida.DataEmissao, "dd/mm/yyyy hh:nn")),
         "Tomador: " + q(emitida.Tomador.RazaoSocial),
         "Valor: R$ " + formatar_numero(emitida.Servico.Valores.ValorServicos, 2),
         "Descrição: " + q(emitida.Servico.Discriminacao)},
        1);
}

TConferencia::TConsulta TConferencia::consultar_emissao(const TNota_arquivada &linha)
{
    if (AoPerguntar)
        AoPerguntar();
    TNFSeX &nfse = FDmnfse.nfse;
    preparar_consulta(linha);
    const std::vector<TEnvio> envios = linha.enviada ? std::vector<TEnvio>() : envios_da_nota(FDm, linha);
    const qint64 agora = QDateTime::currentSecsSinceEpoch();

    std::string chave = linha.chnfs.toStdString();
    if (!chave_da_dps(chave, linha.chdps))
        chave = consultar_chave(linha);
    if (chave.empty()) {
        if (std::ranges::any_of(envios, [&](const TEnvio &e) { return agora - e.momento <= PrazoDaDuvida; }))
            return {TResposta::EmDuvida};
        excluir_envios(FDm.banco(), envios);
        return {TResposta::NaoEmitida};
    }

    TConsulta consulta{TResposta::Emitida, obter_documento(nfse, chave, linha.chdps)};
    if (!consulta.documento)
        sem_resposta("Este número tem a NFS-e de chave " + q(chave) +
                         ", mas o serviço não mandou o documento dela. Tente de novo mais tarde.",
                     nfse.WebService.ConsultaNFSe);
    if (linha.enviada)
        return consulta;
    const TNFSe &nota = consulta.documento->nfse;
    consulta.origem = reconhecer(FDm, nfse, envios, nota);
    if (consulta.origem->semelhanca == TSemelhanca::Total ||
        (consulta.origem->semelhanca == TSemelhanca::ValorETomador && operador_reconhece(nota)))
        return consulta;
    excluir_envios(FDm.banco(), envios);
    consulta.resposta = TResposta::DeOutra;
    return consulta;
}

TEmitida TConferencia::concluir_consultada(const TNota_arquivada &linha, const TConsulta &consulta)
{
    return TPendencias(FDm, FDmnfse, FOperador)
        .concluir(linha, consulta.documento->nfse.infNFSe.ID, consulta.documento, consulta.origem);
}

void TConferencia::avisar_numero_de_outra(const TNota_arquivada &linha, const TConsulta &consulta)
{
    QStringList linhas{descrever(linha), "",
                       QString("A NFS-e %1 tem outro valor, outro tomador, outra data ou outra descrição.")
                           .arg(q(consulta.documento->nfse.Numero))};
    if (localizar_nfse(FDm.banco(), linha.serie, linha.documento_numero) != 0)
        linhas << ReinicieONumero
               << "Se o outro programa emitiu mais notas nesta série, escolha antes em Configurações, página \"Nota "
                  "fiscal\", outra série ou o próximo número livre.";
    FOperador.bip();
    FOperador.alerta_detalhe(
        QString("O número %1 da série %2 já foi usado por outro programa.").arg(linha.documento_numero, linha.serie),
        "Esta nota não foi emitida.", linhas);
}

// ---------------------------------------------------------------- drafts and all doubts

TConferencia::TSituacao TConferencia::conferir_rascunho(const TRascunho &rascunho)
{
    TSituacao situacao;
    TPendencias pendencias(FDm, FDmnfse, FOperador);
    situacao.emitida = pendencias.concluir_pendencias(rascunho.numero);
    FAchadas = pendencias.achadas();
    for (TNota_arquivada &linha : listar_duvidas(FDm.banco(), rascunho)) {
        FConferidas.insert(linha.numero);
        std::vector<TBloqueio> bloqueios;
        TConsulta consulta;
        try {
            bloqueios = reservar(linha, rascunho.numero);
            if (!linha.em_duvida)
                continue;
            consulta = consultar_emissao(linha);
        } catch (const std::exception &e) {
            situacao.falha << detalhes(e.what());
            situacao.sem_resposta.insert(linha.numero);
        }

        if (consulta.resposta == TResposta::EmDuvida) {
            situacao.duvidas.push_back(linha);
        } else if (consulta.resposta == TResposta::DeOutra) {
            situacao.de_outra.insert(linha.numero);
            avisar_numero_de_outra(linha, consulta);
        } else if (consulta.resposta == TResposta::Emitida) {
            const TEmitida emitida = concluir_consultada(linha, consulta);
            if (emitida.rascunho == rascunho.numero)
                situacao.emitida = emitida;
            else
                avisar_ja_emitida(FOperador, FAchadas.emplace_back(emitida));
        }
    }
    return situacao;
}

void TConferencia::conferir_duvidas()
{
    std::vector<TNota_arquivada> duvidas;
    try {
        duvidas = listar_duvidas(FDm.banco());
    } catch (const EBancoDados &e) {
        FDmnfse.nfse.FazerLog(e.what());
    }
    std::erase_if(duvidas, [&](const TNota_arquivada &linha) { return FConferidas.contains(linha.numero); });
    TNFSeX &nfse = FDmnfse.nfse;
    QStringList nao_emitidas;
    for (TNota_arquivada &linha : duvidas) {
        try {
            preparar_consulta(linha);
            const std::vector<TBloqueio> bloqueios = reservar(linha);
            if (!linha.em_duvida)
                continue;
            const TConsulta consulta = consultar_emissao(linha);
            if (consulta.resposta == TResposta::Emitida)
                avisar_ja_emitida(FOperador, FAchadas.emplace_back(concluir_consultada(linha, consulta)));
            else if (consulta.resposta == TResposta::DeOutra)
                avisar_numero_de_outra(linha, consulta);
            else if (consulta.resposta == TResposta::NaoEmitida)
                nao_emitidas << descrever(linha);
        } catch (const ENaoArquivada &e) {
            avisar_nao_arquivada(FOperador, e);
        } catch (const std::exception &e) {
            nfse.FazerLog("em dúvida " + linha.chdps.toStdString() + ": " + e.what());
            if (!FFalhaDoCertificado.empty() || FServicoParado)
                break;
        }
    }
    if (!nao_emitidas.isEmpty())
        FOperador.alerta_detalhe("Estes envios ficaram sem resposta e, passado um dia, não geraram nota.",
                                 "As que ainda forem devidas podem ser transmitidas de novo.", nao_emitidas);
}

bool TConferencia::excluir_rascunho(int numero)
{
    TBanco &banco = FDm.banco();
    TBloqueio bloqueio;
    const std::optional<TRascunho> r = reservar_rascunho(banco, FOperador, numero, bloqueio);
    if (!r)
        return false;
    TSituacao situacao;
    try {
        if (!listar_duvidas(banco, *r).empty())
            situacao = conferir_rascunho(*r);
    } catch (const ENaoArquivada &e) {
        avisar_nao_arquivada(FOperador, e);
        return false;
    }
    if (situacao.emitida) {
        avisar_ja_emitida(FOperador, *situacao.emitida, "Para anulá-la, cancele-a em \"NFSe's emitidas\" (F8).");
        return false;
    }
    const QString de = r->nome.isEmpty() ? QString() : " de " + r->nome;
    const bool excluir =
        situacao.duvidas.empty()
            ? FOperador.alerta("Excluir a nota" + de + ", no valor de " + formatar_numero(r->valorservicos, 2) + " ?",
                               1)
            : apesar_da_duvida(
                  FOperador, situacao.duvidas, situacao.falha,
                  "Excluí-la daqui não a cancela, e fazer outra pode dar duas notas. Excluir assim mesmo ?");
    if (!excluir)
        return false;
    exigir_bloqueio(bloqueio);
    excluir_nfse(banco, numero);
    return true;
}
