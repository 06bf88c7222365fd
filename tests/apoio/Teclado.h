#pragma once

#include <QApplication>
#include <QClipboard>
#include <QDir>
#include <QPointer>
#include <QTest>
#include <QTimer>
#include <QWidget>
#include <functional>

// Drives windows as an operator without a mouse does. Keys go to the widget that has the focus.

inline void Tecla(int tecla, Qt::KeyboardModifiers modificadores = Qt::NoModifier, const QString &texto = {})
{
    QWidget *janela =
        QApplication::activeModalWidget() ? QApplication::activeModalWidget() : QApplication::activeWindow();
    for (QWidget *outra : QApplication::topLevelWidgets()) {
        if (!janela && outra->isVisible())
            janela = outra;
    }
    // Without a window manager nobody gives the focus back when a window closes.
    if (janela && !janela->isActiveWindow()) {
        janela->activateWindow();
        QApplication::processEvents();
    }
    QWidget *alvo = janela && janela->focusWidget() ? janela->focusWidget() : janela;
    if (alvo) // also finds the shortcuts of buttons and labels
        QTest::sendKeyEvent(QTest::Click, alvo, Qt::Key(tecla), texto, modificadores);
    if (modificadores & Qt::AltModifier)
        QTest::qWait(150); // a button stays down for a moment before it acts
    QApplication::processEvents();
}

// Text into the field with the focus; a line break is ENTER.
inline void Digitar(const QString &texto)
{
    for (const QChar c : texto)
        Tecla(c == '\n' ? int(Qt::Key_Return) : int(c.toUpper().unicode()), Qt::NoModifier,
              c == '\n' ? "\r" : QString(c));
}

// Text from the clipboard into the field with the focus.
inline void Colar(const QString &texto)
{
    QApplication::clipboard()->setText(texto);
    Tecla(Qt::Key_V, Qt::ControlModifier);
}

// Shows a window and waits until it can take keys.
inline void Abrir(QWidget &janela)
{
    janela.show();
    janela.activateWindow();
    QApplication::processEvents();
}

// The windows on the screen.
inline QList<QPointer<QWidget>> JanelasAbertas()
{
    QList<QPointer<QWidget>> abertas;
    for (QWidget *janela : QApplication::topLevelWidgets()) {
        if (janela->isVisible())
            abertas << janela;
    }
    return abertas;
}

// For the next modal window to open: runs once it takes keys.
inline void NaProximaJanela(std::function<void()> acao, const QList<QPointer<QWidget>> &abertas = JanelasAbertas())
{
    QTimer::singleShot(0, qApp, [acao = std::move(acao), abertas] {
        QWidget *atual = QApplication::activeModalWidget();
        if (atual && atual->isActiveWindow() && !abertas.contains(atual))
            acao();
        else
            NaProximaJanela(acao, abertas);
    });
}

// A picture of the window, when the environment variable NFSE_TELAS names a folder for them.
inline void Fotografar(QWidget &janela, const QString &nome)
{
    const QString pasta = qEnvironmentVariable("NFSE_TELAS");
    if (pasta.isEmpty())
        return;
    QDir().mkpath(pasta);
    janela.grab().save(pasta + "/" + nome + ".png");
}
