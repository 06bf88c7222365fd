#include "app/geral/Textos.h"

#include "dfe/DFeTexto.h"
#include <QCoreApplication>
#include <QEventLoop>
#include <QRegularExpression>
#include <charconv>
#ifdef __GLIBC__
#include <malloc.h>
#endif

QString so_numeros(const QString &texto)
{
    QString numeros;
    for (const QChar c : texto) {
        if (c >= '0' && c <= '9')
            numeros += c;
    }
    return numeros;
}

QString sem_acentos(const QString &texto)
{
    QString limpo;
    for (const QChar c : texto.normalized(QString::NormalizationForm_KD)) {
        if (c.category() != QChar::Mark_NonSpacing)
            limpo += c;
    }
    return limpo.toUpper().simplified();
}

double texto_para_valor(const QString &texto)
{
    std::string numero;
    for (const QChar c : texto) {
        if (c >= '0' && c <= '9')
            numero += c.toLatin1();
        else if (c == ',')
            numero += '.';
        else if (c == '-' && numero.empty())
            numero = "-";
    }
    double valor = 0;
    std::from_chars(numero.data(), numero.data() + numero.size(), valor);
    return valor;
}

std::optional<double> ler_valor_digitado(const QString &digitado)
{
    // Tabs and line breaks within stay: they part the cells of a spreadsheet, not the groups of a number.
    static const QRegularExpression enfeites(R"(\p{Zs}|[Rr]\$)");
    static const QRegularExpression milhares(R"(^(?!0+\.)\d{1,3}(\.\d{3})+(,\d*)?$)");
    static const QRegularExpression simples(R"(^(\d*|\d+[.,]\d*|[.,]\d+)$)");
    constexpr double Limite = 1e13; // beyond it a double loses the cents

    QString texto = digitado.trimmed().remove(enfeites);
    if (milhares.match(texto).hasMatch()) {
        if (texto.count('.') == 1 && !texto.contains(','))
            return {};
    } else if (simples.match(texto).hasMatch()) {
        texto.replace('.', ',');
    } else {
        return {};
    }
    const double valor = texto_para_valor(texto);
    return valor < Limite ? std::optional(valor) : std::nullopt;
}

bool texto_para_booleano(const QString &texto) { return texto.compare("TRUE", Qt::CaseInsensitive) == 0; }

QDate texto_para_data(const QString &texto) { return QDate::fromString(texto.trimmed(), "dd/MM/yyyy"); }
bool data_valida(const QString &texto) { return texto_para_data(texto).isValid(); }
QString data_para_texto(const QDate &data) { return data.toString("dd/MM/yyyy"); }

QString valor_para_sql(double valor) { return q(DecimalParaTexto(valor, "0.00000")); }

QString zeros_esquerda(qint64 valor, int largura)
{
    return QString::number(valor).rightJustified(largura, '0').right(largura);
}

QString formatar_numero(double valor, int decimais)
{
    std::string formato = "0";
    if (decimais > 0)
        formato += "." + std::string(std::size_t(decimais), '0');
    QString texto = q(DecimalParaTexto(valor, formato, ","));
    const auto inicio = texto.startsWith('-') ? 1 : 0;
    auto virgula = texto.indexOf(',');
    if (virgula < 0)
        virgula = texto.size();
    for (auto i = virgula - 3; i > inicio; i -= 3)
        texto.insert(i, '.');
    return texto;
}

QString formatar_numero(double valor, int decimais, int decimais_maximos)
{
    QString texto = formatar_numero(valor, decimais_maximos);
    for (int i = decimais_maximos; i > decimais && texto.endsWith('0'); --i)
        texto.chop(1);
    return texto;
}

QString formatar_valor(double valor) { return formatar_numero(valor, 2).rightJustified(14); }
QString formatar_valor5(double valor) { return formatar_numero(valor, 5).rightJustified(17); }
QString formatar_quantidade(double valor) { return formatar_numero(valor, 3).rightJustified(14); }
QString formatar_valor_texto(const QString &texto) { return formatar_valor(texto_para_valor(texto)); }
QString formatar_quantidade_texto(const QString &texto) { return formatar_quantidade(texto_para_valor(texto)); }

double arredondar(double valor, int expoente) { return Arredondar(valor, -expoente); }

int codigo_uf(const QString &uf) { return uf == uf.toUpper() ? CodigoUF(uf.toStdString()) : 0; }

QString digito_ean13(const QString &doze_algarismos)
{
    int soma = 0;
    for (int i = 0; i < doze_algarismos.size(); ++i)
        soma += doze_algarismos[i].digitValue() * (i % 2 == 0 ? 1 : 3);
    return QString::number((10 - soma % 10) % 10);
}

QString primeiro_dia_mes()
{
    const QDate hoje = QDate::currentDate();
    return data_para_texto(QDate(hoje.year(), hoje.month(), 1));
}

QString ultimo_dia_mes()
{
    const QDate hoje = QDate::currentDate();
    return data_para_texto(QDate(hoje.year(), hoje.month(), hoje.daysInMonth()));
}

void liberar_memoria()
{
#ifdef __GLIBC__
    malloc_trim(0);
#endif
    // Windows paint themselves; clicks and keys wait.
    QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
}
