#pragma once

#include "app/dados/Banco.h"
#include "app/emissao/Pendencias.h"

#include <functional>

// Asks the service what became of a sending. An invoice is known by environment, series and number of its DPS.
// A sending without a worded answer is in doubt, since the service may issue it late. The doubt ends when an invoice
// has that number, or when the service still has none a day after the last such sending.
class TConferencia {
public:
    TConferencia(Tdm &dm, Tdmnfse &dmnfse, TOperador &operador) : FDm(dm), FDmnfse(dmnfse), FOperador(operador) {}

    struct TSituacao {
        std::optional<TEmitida> emitida;      // the draft ended as this invoice; the operator is not told yet
        std::vector<TNota_arquivada> duvidas; // those that remain
        QStringList falha;                    // why the service could not tell, if so
        std::set<int> sem_resposta;           // the rows that it could not tell of
        std::set<int> de_outra;               // the rows whose number another program has used
    };
    // Before a draft is sent, gets another number or is removed. The caller holds its lock.
    TSituacao conferir_rascunho(const TRascunho &rascunho);

    // Asks about every other doubt and tells the operator of those that end. A failure leaves the doubt as it is.
    void conferir_duvidas();

    // The invoices that both found and told the operator of.
    const std::vector<TEmitida> &achadas() const { return FAchadas; }

    // Why the certificate could not be opened, if so. Its password is not asked for again.
    const std::string &falha_do_certificado() const { return FFalhaDoCertificado; }

    // Whether the service has let a question run out of time. It gets no further one.
    bool servico_parado() const { return FServicoParado; }

    // Removes a draft when the operator agrees and it is not issued.
    bool excluir_rascunho(int rascunho);

    // Locks the drafts that may be sent under the row's number, but for the caller's own, and reads the row afresh.
    // Raises when one is in use.
    std::vector<TBloqueio> reservar(TNota_arquivada &linha, int meu_rascunho = 0);

    enum class TResposta { NaoEmitida, EmDuvida, Emitida, DeOutra };
    struct TConsulta {
        TResposta resposta = TResposta::EmDuvida;
        std::optional<TDocumento> documento{}; // of the invoice that has the number
        std::optional<TOrigem> origem{};       // the sending that it came of, unless the archive knew the invoice
    };
    // Raises when the service cannot tell.
    TConsulta consultar_emissao(const TNota_arquivada &linha);
    // Archives an invoice that was found (Emitida) as a sending does.
    TEmitida concluir_consultada(const TNota_arquivada &linha, const TConsulta &consulta);
    void avisar_numero_de_outra(const TNota_arquivada &linha, const TConsulta &consulta);

    // Called before each question to the service.
    std::function<void()> AoPerguntar;

private:
    void preparar_consulta(const TNota_arquivada &linha);
    std::string consultar_chave(const TNota_arquivada &linha);
    [[noreturn]] void sem_resposta(const QString &texto, const TNFSeWebserviceResponse &resposta);
    bool operador_reconhece(const TNFSe &emitida);

    Tdm &FDm;
    Tdmnfse &FDmnfse;
    TOperador &FOperador;
    std::string FFalhaDoCertificado;
    bool FServicoParado = false;
    std::set<int> FConferidas;
    std::vector<TEmitida> FAchadas;
};
