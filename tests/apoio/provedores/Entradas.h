#pragma once

#include "nfse/core/NFSeXResponses.h"
#include "tests/apoio/provedores/Casos.h"

// What the operations are asked: the usual values, changed by the keys "Com" of a case.
struct TEntradas {
    TEntradas(const TCaso &caso); // raises for a field that no request has

    TInfConsultaNFSe Consulta;
    TInfConsultaLinkNFSe Link;
    TInfCancelamento Cancelamento;
    TpedRegEvento Evento;

    std::string NumeroLote = "5", Protocolo = "7001", NumeroRps = "12";
    std::string ChaveDPS = "DPS355030821234567800019500001000000000000012";
    std::string CodCid = "7107", IMPrestador = "456789", CNPJPrestador = "12345678000195";
    std::string CodServ = "070201000", NumeroBeneficio;
    TParamMunic tpParamMunic = pmAliquota;
    TtpEvento TipoConsultado = teNenhum;
    int nSeqEvento = 0;
    std::int64_t NSU = 3;

private:
    void Preencher(const std::string &operacao);
    bool Definir(const std::string &campo, const std::string &valor);
};
