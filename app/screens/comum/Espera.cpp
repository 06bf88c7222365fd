#include "app/screens/comum/Espera.h"

#include <QApplication>
#include <QEvent>

namespace {

int Suspensa = 0;

class TSem_entrada : public QObject {
public:
    TSem_entrada()
    {
        qApp->installEventFilter(this);
        ++Suspensa;
    }
    ~TSem_entrada() override
    {
        qApp->removeEventFilter(this);
        --Suspensa;
    }

    bool eventFilter(QObject *, QEvent *evento) override
    {
        if (QApplication::activeModalWidget() != Modal) // a message that a timer brought: it must be answered
            return false;
        switch (evento->type()) {
        case QEvent::Close: // else the window counts as closed
            evento->ignore();
            return true;
        case QEvent::KeyPress:
        case QEvent::KeyRelease:
        case QEvent::Shortcut:
        case QEvent::ShortcutOverride:
        case QEvent::MouseButtonPress:
        case QEvent::MouseButtonRelease:
        case QEvent::MouseButtonDblClick:
        case QEvent::Wheel:
        case QEvent::ContextMenu:
        case QEvent::TouchBegin:
        case QEvent::TouchUpdate:
        case QEvent::TouchEnd:
        case QEvent::Drop:
            return true;
        default:
            return false;
        }
    }

private:
    QWidget *Modal = QApplication::activeModalWidget();
};

} // namespace

void repintar_sem_entrada()
{
    const TSem_entrada sem_entrada;
    QApplication::processEvents();
}

bool entrada_suspensa() { return Suspensa > 0; }

void descartar_entrada() { repintar_sem_entrada(); }
