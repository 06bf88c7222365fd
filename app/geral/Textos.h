#pragma once

#include <QDate>
#include <QString>
#include <optional>
#include <string>

// A text of the engine, which is UTF-8, as Qt's; the second without blanks around it.
inline QString q(const std::string &texto) { return QString::fromStdString(texto); }
inline QString aparado(const std::string &texto) { return q(texto).trimmed(); }

// Text and numbers as the operator types and sees them: "," before the decimals, "." between thousands.

QString so_numeros(const QString &texto);
// Capitals without accents, single blanks: how look-ups compare names.
QString sem_acentos(const QString &texto);
double texto_para_valor(const QString &texto);
// An amount, quantity or percentage as it was typed or pasted; nothing when it is none, or could be two ("1.500").
std::optional<double> ler_valor_digitado(const QString &digitado);
bool texto_para_booleano(const QString &texto);
bool data_valida(const QString &texto); // "dd/mm/yyyy"
QDate texto_para_data(const QString &texto);
QString data_para_texto(const QDate &data);
QString valor_para_sql(double valor); // five decimals, "." before them
QString zeros_esquerda(qint64 valor, int largura);

QString formatar_valor(double valor);      // ###,###,##0.00 in 14 characters
QString formatar_valor5(double valor);     // ###,###,##0.00000 in 17
QString formatar_quantidade(double valor); // ##,###,##0.000 in 14
QString formatar_valor_texto(const QString &texto);
QString formatar_quantidade_texto(const QString &texto);
// Any number of decimals, without padding.
QString formatar_numero(double valor, int decimais);
// As many decimals as the value has, between the two.
QString formatar_numero(double valor, int decimais, int decimais_maximos);

// Rounds to a power of ten (-2: hundredths) by the decimal text of the value: a 5 goes up.
double arredondar(double valor, int expoente);
int codigo_uf(const QString &uf); // IBGE code of the state, 0 when unknown

QString digito_ean13(const QString &doze_algarismos);
QString primeiro_dia_mes();
QString ultimo_dia_mes();
void liberar_memoria();
