#pragma once

#include "app/dados/Registros.h"
#include "nfse/model/NFSeXClass.h"

#include <optional>
#include <string>

class Tdm;
class TNFSeWebserviceResponse;
class TNFSeX;
class TNotaFiscal;

// What is believed of an answer, and which sending an invoice came of.

bool com_sucesso(const TNFSeWebserviceResponse &resposta); // by its HTTP status
bool tem_erro(const TNFSeWebserviceResponse &resposta, const char *codigo);
// The engine's own checks have stopped the document, in its first form or after the service asked for the other.
bool barrada(const TNFSeWebserviceResponse &resposta);
// Whether it is an access key, of the city and the company of that DPS when one is given. Keys become names of files.
bool chave_da_dps(const std::string &chave, const QString &chdps);
qint64 numero_da_chave(const std::string &chave);
QDate dia_de(const TDataHora &momento);
QString identificador_dps(const QString &chdps); // with the letters in front, which stored ones may lack

// An issued invoice and its text as the service signed it.
struct TDocumento {
    TNFSe nfse;
    std::string xml;
};
TDocumento documento_de(const TNotaFiscal &nota);
// Whether it is the one of that key and that DPS.
bool documento_da_nota(const TDocumento &documento, const std::string &chave, const QString &chdps);
// Asks the service for that document; nothing when none came.
std::optional<TDocumento> obter_documento(TNFSeX &nfse, const std::string &chave, const QString &chdps);

// The sendings of a row that an invoice may come of, the latest first: those without an answer, else the row itself.
// Raises when a stored DPS cannot be read now.
std::vector<TEnvio> envios_da_nota(Tdm &dm, const TNota_arquivada &linha);

enum class TSemelhanca {
    Nenhuma,
    ValorETomador, // only the operator can tell: a customer may be billed the same amount each month
    Total,         // also time of issue and description
};
struct TOrigem {
    TEnvio envio;
    TSemelhanca semelhanca = TSemelhanca::Nenhuma;
};
// The sending that is most like the invoice; of equals the latest.
TOrigem reconhecer(Tdm &dm, TNFSeX &nfse, const std::vector<TEnvio> &envios, const TNFSe &emitida);

// By letters and numerals: the way to the service and back changes blanks, line breaks and some signs.
bool mesmo_texto(const QString &nosso, const std::string &do_documento);
