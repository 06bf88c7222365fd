#pragma once

#include "app/emissao/Pendencias.h"

class EDadosDaNota;
class TBanco;
class TBloqueio;
class TNFSeWebserviceResponse;

// What the operator is told about an invoice at more than one place. The first sentence of a box says what happened,
// whether the invoice is issued and what to do; codes and foreign texts come below.

inline constexpr char ErroNosDados[] = "Erro nos dados da NFSe.";
inline constexpr char ReinicieONumero[] = "Abra a nota e reinicie o número com o botão \"...\".";
inline constexpr char LigacaoCaiu[] = "A ligação com o banco de dados caiu. Tente de novo.";

QString nota_em_uso(const TBloqueio &negado);
// Raises when the connection to the database was lost since the lock was taken.
void exigir_bloqueio(const TBloqueio &bloqueio);
// Locks a draft and reads it afresh. Nothing, and the operator is told, when it is in use or gone.
std::optional<TRascunho> reservar_rascunho(TBanco &banco, TOperador &operador, int numero, TBloqueio &bloqueio);

// The lines of a text that may come from a server; of a web page only its words.
QStringList detalhes(const std::string &texto);
QStringList erros_da_resposta(const TNFSeWebserviceResponse &resposta);
QString descrever(const TNota_arquivada &nota); // in one line

void avisar_erro_nos_dados(TOperador &operador, const EDadosDaNota &erro);
void avisar_nao_arquivada(TOperador &operador, const ENaoArquivada &erro);
// An invoice that an earlier sending has issued.
inline constexpr char ImprimaNasEmitidas[] = "Para imprimi-la ou enviá-la por e-mail, abra \"NFSe's emitidas\" (F8).";
void avisar_ja_emitida(TOperador &operador, const TEmitida &emitida, const QString &conselho = ImprimaNasEmitidas);

void avisar_duvida(TOperador &operador, const std::vector<TNota_arquivada> &duvidas, const QStringList &mais);
// Asks before a step that may lead to a second invoice.
bool apesar_da_duvida(TOperador &operador, const std::vector<TNota_arquivada> &duvidas, const QStringList &mais,
                      const QString &pergunta);
