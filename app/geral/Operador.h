#pragma once

#include <QString>
#include <QStringList>
#include <memory>

enum class TEscolha { Voltar, Primeira, Segunda };

// Messages and questions to the operator. Actions get this as an argument, so that a test can answer them.
class TOperador {
public:
    virtual ~TOperador() = default;
    // Kind 0 is a notice, kind 1 a question; true only when the operator chose OK.
    virtual bool alerta(const QString &texto, int tipo = 0) = 0;
    virtual bool alerta_detalhe(const QString &texto, const QString &segundo, const QStringList &linhas,
                                int tipo = 0) = 0;
    // A question with two ways to go on. ENTER takes the first, so it must be the one that loses nothing.
    virtual TEscolha escolher(const QString &texto, const QString &primeira, const QString &segunda) = 0;
    virtual void bip() = 0;
    // A notice that is shown as long as the returned object lives.
    virtual std::shared_ptr<void> aviso(const QString &texto, const QString &segundo) = 0;

    // The text is ours; the details, if any, may be foreign ones.
    void avisar(const QString &texto, const QString &detalhes = {})
    {
        bip();
        if (detalhes.trimmed().isEmpty())
            alerta(texto);
        else
            alerta_detalhe(texto, "", detalhes.trimmed().split('\n'));
    }
};
