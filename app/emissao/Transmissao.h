#pragma once

#include "app/dados/Registros.h"
#include "app/geral/Operador.h"

#include <functional>
#include <optional>
#include <string>
#include <vector>

class Tdm;
class Tdmnfse;
class TNFSe;
class TNotaFiscal;

// Sends a draft and finishes the issued invoice. An invoice is known by environment, series and number of its DPS;
// whatever is lost on the way, the service is asked by them before anything is sent again.
class TTransmissao {
public:
    TTransmissao(Tdm &dm, Tdmnfse &dmnfse, TOperador &operador) : FDm(dm), FDmnfse(dmnfse), FOperador(operador) {}

    // Key of the archive row when the invoice is issued, else 0. Every outcome is told to the operator.
    int transmitir(int rascunho);

    // Prints the draft as a preview: nothing is numbered, stored or sent.
    void visualizar(int rascunho);

    // Whether this draft was issued by a sending whose answer was lost; then it is finished as issued. Asked before a
    // draft is sent again, gets another number or is removed. Raises when the service cannot tell.
    enum class TSituacao { NuncaEnviada, NaoEmitida, Emitida, NumeroDeOutra };
    TSituacao conferir_envio_anterior(TRascunho &rascunho);

    // Asks what became of an archived DPS. When it became an invoice, that is then the first of the component's list,
    // and concluir_consultada archives it as a sending does. Raises when the service cannot tell.
    TSituacao consultar_emissao(const TNota_arquivada &linha);
    TNota_arquivada concluir_consultada(const TNota_arquivada &linha, int rascunho);

    // Removes a draft: at once when it was never sent, else once the service has said that it is not issued.
    bool excluir_rascunho(int rascunho);

    // Issued invoices whose documents were not stored yet, by a crash or a server that did not answer.
    void concluir_pendencias();

    // The archived document becomes the only invoice of the component's list, and the printer is set for it: the issued
    // one and else the one that was sent, or the other way round. nullptr when there is none; `motivo` may say why.
    enum class TPreferida { Emitida, Enviada };
    TNotaFiscal *carregar_nota(const TNota_arquivada &nota, TPreferida preferida = TPreferida::Emitida,
                               QString *motivo = nullptr);

    // Sends PDF and XML of an issued invoice to its taker. Empty when sent, else what failed.
    QString enviar_email_nfse(const TNota_arquivada &nota);
    // Writes both files for an e-mail; their full names.
    QStringList anexos_do_email(const TNota_arquivada &nota);

    // Called as each step begins, for the window's title.
    std::function<void(const QString &etapa)> AoAvancar;
    // Opens the e-mail window for an invoice that is not mailed by itself.
    std::function<void(const TNota_arquivada &)> AoAbrirEmail;

private:
    struct TEnvio;
    bool enviar(TEnvio &envio);
    void numerar(TRascunho &rascunho);
    void arquivar_antes_de_enviar(TEnvio &envio);
    TNota_arquivada concluir(TNotaFiscal &nota, TNota_arquivada linha, int rascunho);
    void guardar_pendente(const std::string &chave, const std::string &xml, const TNota_arquivada &linha);
    void concluir_pendente(const QString &arquivo);
    void depois_de_emitida(TNota_arquivada &linha);
    TSituacao conferir_envio(const TNota_arquivada &linha, const TRascunho &rascunho);
    void mostrar_erros(const QString &documento_numero);
    void avancar(const QString &etapa)
    {
        if (AoAvancar)
            AoAvancar(etapa);
    }

    Tdm &FDm;
    Tdmnfse &FDmnfse;
    TOperador &FOperador;
};
