#include "app/geral/Inscricoes.h"

#include "app/geral/Textos.h"
#include <algorithm>
#include <vector>

QString so_documento(const QString &texto)
{
    QString documento;
    for (const QChar c : texto.toUpper()) {
        if ((c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z'))
            documento += c;
    }
    return documento;
}

namespace {

bool so_algarismos(const QString &texto)
{
    return std::all_of(texto.begin(), texto.end(), [](QChar c) { return c >= '0' && c <= '9'; });
}

bool todos_iguais(const QString &texto) { return texto.count(texto[0]) == texto.size(); }

// Letters count as their ASCII code less 48, figures as themselves.
int valor(QChar c) { return c.unicode() - '0'; }

// Weights from right to left: 2, 3 ... up to the limit, then 2 again.
int digito_modulo_11(const QString &texto, int maior_peso)
{
    int soma = 0, peso = 2;
    for (auto i = texto.size() - 1; i >= 0; --i) {
        soma += valor(texto[i]) * peso;
        peso = peso == maior_peso ? 2 : peso + 1;
    }
    const int resto = soma % 11;
    return resto < 2 ? 0 : 11 - resto;
}

bool digitos_conferem(const QString &documento, int maior_peso)
{
    const auto corpo = documento.size() - 2;
    return valor(documento[corpo]) == digito_modulo_11(documento.left(corpo), maior_peso) &&
           valor(documento[corpo + 1]) == digito_modulo_11(documento.left(corpo + 1), maior_peso);
}

// "99.999-9": each 9 takes the next character.
QString aplicar_mascara(const QString &texto, const QString &mascara)
{
    QString formatado;
    int i = 0;
    for (const QChar c : mascara)
        formatado += c == '9' ? texto.at(i++) : c;
    return formatado;
}

// ---- State registrations ----

enum class TDigito { A, B, C }; // A: modulus less rest, 0 for rest 0 and 1. B: 1 for rest 0, 0 for rest 1. C: the rest.

struct TForma {
    const char *uf;
    int tamanho;
    bool exato; // shorter numbers are not filled with zeros
    // Weights of the figures before the check figure, "9-2" for 9 8 7 6 5 4 3 2. Empty: a rule of its own, below.
    const char *pesos1, *pesos2;
    int modulo;
    TDigito digito;
    const char *mascara;
};

constexpr TForma Formas[] = {
    {"AC", 13, false, "4-2 9-2", "5-2 9-2", 11, TDigito::A, "99.999.999/999-99"},
    {"AM", 9, false, "9-2", "", 11, TDigito::A, "99.999.999-9"},
    {"BA", 9, false, "", "", 0, TDigito::A, "9999999-99"},
    {"CE", 9, false, "9-2", "", 11, TDigito::A, "99.999.999-9"},
    {"DF", 13, false, "4-2 9-2", "5-2 9-2", 11, TDigito::A, "99.999.999/999-99"},
    {"GO", 9, false, "9-2", "", 11, TDigito::A, "99.999.999-9"},
    {"MG", 13, false, "", "", 0, TDigito::A, "999.999.999/9999"},
    {"MS", 9, false, "9-2", "", 11, TDigito::A, "99.999.999-9"},
    {"MT", 11, false, "3-2 9-2", "", 11, TDigito::A, "9999999999-9"},
    {"PA", 9, false, "9-2", "", 11, TDigito::A, "99.999.999-9"},
    {"PB", 9, false, "9-2", "", 11, TDigito::A, "99.999.999-9"},
    {"PE", 9, false, "8-2", "9-2", 11, TDigito::A, "9999999-99"},
    {"PE", 14, true, "5-1 9-2", "", 11, TDigito::B, "99.9.999.9999999-9"},
    {"PI", 9, false, "9-2", "", 11, TDigito::A, "99.999.999-9"},
    {"PR", 10, false, "3-2 7-2", "4-2 7-2", 11, TDigito::A, "999.99999-99"},
    {"RJ", 8, false, "2 7-2", "", 11, TDigito::A, "99.999.99-9"},
    {"RN", 10, false, "10-2", "", 11, TDigito::A, "99.9.999.999-9"},
    {"RO", 9, true, "0 0 0 6-2", "", 11, TDigito::B, "999.99999-9"},
    {"RO", 14, false, "6-2 9-2", "", 11, TDigito::B, "9999999999999-9"},
    {"RR", 9, false, "1-8", "", 9, TDigito::C, "99.999.999-9"},
    {"RS", 10, false, "2 9-2", "", 11, TDigito::A, "999/9999999"},
    {"SC", 9, false, "9-2", "", 11, TDigito::A, "999.999.999"},
    {"SP", 12, false, "", "", 0, TDigito::C, "999.999.999.999"},
    {"TO", 11, true, "9 8 0 0 7-2", "", 11, TDigito::A, "99.99.999999-9"},
};

// Too few numbers of these are known to refuse one: what has the usual length is formatted, the rest kept as typed.
constexpr std::pair<const char *, const char *> Incertas[] = {
    {"AL", "99.999.999-9"}, {"AP", "99.999.999-9"}, {"ES", "999.999.99-9"},
    {"MA", "99.999.999-9"}, {"SE", "99.999.999-9"},
};

std::vector<int> ler_pesos(const char *texto)
{
    std::vector<int> pesos;
    for (const QString &parte : QString(texto).split(' ', Qt::SkipEmptyParts)) {
        const int de = parte.section('-', 0, 0).toInt(), ate = parte.section('-', -1).toInt();
        for (int peso = de;; peso += de < ate ? 1 : -1) {
            pesos.push_back(peso);
            if (peso == ate)
                break;
        }
    }
    return pesos;
}

int resto(const QString &numero, const char *pesos, int modulo)
{
    int soma = 0, i = 0;
    for (const int peso : ler_pesos(pesos))
        soma += valor(numero[i++]) * peso;
    return soma % modulo;
}

int digito(int resto, int modulo, TDigito regra)
{
    switch (regra) {
    case TDigito::A:
        return resto < 2 ? 0 : modulo - resto;
    case TDigito::B:
        return (modulo - resto) % 10;
    case TDigito::C:
        break;
    }
    return resto % 10;
}

bool confere_ba(const QString &n)
{
    // The last figure comes first, and counts for the one before it.
    const int modulo = QString("679").contains(n[1]) ? 11 : 10;
    const auto calcular = [&](const QString &numero, const char *pesos) {
        const int r = resto(numero, pesos, modulo);
        return modulo == 11 ? digito(r, 11, TDigito::A) : (10 - r) % 10;
    };
    return valor(n[8]) == calcular(n.left(7), "8-2") && valor(n[7]) == calcular(n.left(7) + n[8], "9-2");
}

bool confere_mg(const QString &n)
{
    const QString corpo = n.left(3) + "0" + n.mid(3, 8);
    int soma = 0;
    for (int i = 0; i < corpo.size(); ++i) {
        const int produto = valor(corpo[i]) * (i % 2 + 1);
        soma += produto / 10 + produto % 10;
    }
    return valor(n[11]) == (10 - soma % 10) % 10 && valor(n[12]) == digito(resto(n, "3-2 11-2", 11), 11, TDigito::A);
}

bool confere_sp(const QString &n)
{
    return valor(n[8]) == digito(resto(n, "1 3-8 10", 11), 11, TDigito::C) &&
           valor(n[11]) == digito(resto(n, "3-2 10-2", 11), 11, TDigito::C);
}

bool confere(const TForma &forma, const QString &n)
{
    const QString uf = forma.uf;
    if (uf == "BA")
        return confere_ba(n);
    if (uf == "MG")
        return confere_mg(n);
    if (uf == "SP")
        return confere_sp(n);
    const int posicao = forma.tamanho - (*forma.pesos2 ? 2 : 1);
    const int r = resto(n, forma.pesos1, forma.modulo);
    if (uf == "GO" && n[8] == '1') { // an older rule
        const int corpo = n.left(8).toInt();
        if ((r == 1 && corpo >= 10103105 && corpo <= 10119997) || corpo == 11094402)
            return true;
    }
    return valor(n[posicao]) == digito(r, forma.modulo, forma.digito) &&
           (!*forma.pesos2 ||
            valor(n[posicao + 1]) == digito(resto(n, forma.pesos2, forma.modulo), forma.modulo, forma.digito));
}

// The formatted registration; null when it is not valid.
QString examinar_ie(const QString &digitada, const QString &estado)
{
    const QString uf = estado.trimmed().toUpper(), ie = so_documento(digitada);
    if (ie == "ISENTO")
        return ie;
    if (ie.isEmpty())
        return QString("");
    for (const auto &[incerta, mascara] : Incertas) {
        if (uf == incerta)
            return ie.size() == 9 && so_algarismos(ie) ? aplicar_mascara(ie, mascara) : digitada.trimmed();
    }
    // Farmers
    if (uf == "SP" && ie.startsWith('P') && ie.size() == 13 && so_algarismos(ie.mid(1)))
        return "P-" + aplicar_mascara(ie.mid(1), "99999999.9/999");
    if (uf == "MG" && ie.startsWith("PR") && so_algarismos(ie.mid(2)))
        return digitada.trimmed();
    if (!so_algarismos(ie))
        return {};
    if (uf == "TO" && ie.size() == 9)
        return aplicar_mascara(ie, "99.999.999-9");
    for (const TForma &forma : Formas) {
        if (uf != forma.uf || ie.size() > forma.tamanho || (forma.exato && ie.size() < forma.tamanho))
            continue;
        // Registries and spreadsheets drop the zeros in front.
        const QString numero = ie.rightJustified(forma.tamanho, '0');
        if (!confere(forma, numero))
            continue;
        if (uf == "RN" && ie.size() == 9)
            return aplicar_mascara(ie, "99.999.999-9");
        if (uf == "BA" && ie.size() == 8)
            return aplicar_mascara(ie, "999999-99");
        return aplicar_mascara(numero, forma.mascara);
    }
    return {};
}

} // namespace

bool cpf_valido(const QString &texto)
{
    const QString cpf = so_documento(texto);
    return cpf.size() == 11 && so_algarismos(cpf) && !todos_iguais(cpf) && digitos_conferem(cpf, 99);
}

bool cnpj_valido(const QString &texto)
{
    const QString cnpj = so_documento(texto);
    return cnpj.size() == 14 && so_algarismos(cnpj.right(2)) && !todos_iguais(cnpj) && digitos_conferem(cnpj, 9);
}

bool documento_valido(const QString &texto)
{
    return so_documento(texto).isEmpty() || cpf_valido(texto) || cnpj_valido(texto);
}

bool ie_valida(const QString &ie, const QString &uf) { return !examinar_ie(ie, uf).isNull(); }

bool cep_valido(const QString &cep)
{
    const QString numeros = so_numeros(cep);
    return numeros.size() == 8 && !todos_iguais(numeros);
}

QString formatar_cnpj(const QString &texto)
{
    return cnpj_valido(texto) ? aplicar_mascara(so_documento(texto), "99.999.999/9999-99") : QString();
}

QString formatar_cpf(const QString &texto)
{
    return cpf_valido(texto) ? aplicar_mascara(so_documento(texto), "999.999.999-99") : QString();
}

QString formatar_ie(const QString &ie, const QString &uf) { return examinar_ie(ie, uf); }

QString formatar_documento(const QString &texto)
{
    if (cnpj_valido(texto))
        return formatar_cnpj(texto);
    return cpf_valido(texto) ? formatar_cpf(texto) : texto;
}

QString formatar_cep(const QString &cep)
{
    const QString numeros = so_numeros(cep);
    return numeros.size() == 8 ? aplicar_mascara(numeros, "99999-999") : cep;
}
