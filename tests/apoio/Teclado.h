#pragma once

#include <QApplication>
#include <QDir>
#include <QTest>
#include <QTimer>
#include <QWidget>
#include <functional>

// Drives windows as an operator without a mouse does. Keys go to the widget that has the focus.

inline void Tecla(int tecla, Qt::KeyboardModifiers modificadores = Qt::NoModifier, const QString &texto = {})
{
    QWidget *janela =
        QApplication::activeModalWidget() ? QApplication::activeModalWidget() : QApplication::activeWindow();
    // Without a window manager nobody gives the focus back when a window closes.
    for (QWidget *outra : QApplication::topLevelWidgets()) {
        if (!janela && outra->isVisible()) {
            outra->activateWindow();
            QApplication::processEvents();
            janela = outra;
        }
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

// Shows a window and waits until it can take keys.
inline void Abrir(QWidget &janela)
{
    janela.show();
    janela.activateWindow();
    QApplication::processEvents();
}

// For the next modal window: runs once it is on the screen.
inline void NaProximaJanela(std::function<void()> acao)
{
    QTimer::singleShot(0, qApp, [acao = std::move(acao)] {
        QWidget *janela = QApplication::activeModalWidget();
        if (janela && QApplication::activeWindow() == janela)
            acao();
        else
            NaProximaJanela(acao);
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
