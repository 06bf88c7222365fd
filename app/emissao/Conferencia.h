#pragma once

#include "app/dados/Registros.h"
#include "app/geral/Operador.h"

#include <string>

class Tdm;
class Tdmnfse;

// Whether two identifiers name one DPS; an empty one contradicts none.
bool mesma_dps(const QString &a, const std::string &b);

// Asks the service what became of a sending. An invoice is known by environment, series and number of its DPS.
class TConferencia {
public:
    TConferencia(Tdm &dm, Tdmnfse &dmnfse, TOperador &operador) : FDm(dm), FDmnfse(dmnfse), FOperador(operador) {}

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

private:
    TSituacao conferir_envio(const TNota_arquivada &linha, const TRascunho &rascunho);

    Tdm &FDm;
    Tdmnfse &FDmnfse;
    TOperador &FOperador;
};

inline constexpr char ReinicieONumero[] = "Abra a nota e reinicie o número com o botão \"...\".";
