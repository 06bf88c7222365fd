#include "app/screens/comum/Espera.h"

#include <QApplication>
#include <QEvent>

namespace {

class TSem_entrada : public QObject {
public:
    TSem_entrada() { qApp->installEventFilter(this); }
    ~TSem_entrada() override { qApp->removeEventFilter(this); }

    bool eventFilter(QObject *, QEvent *evento) override
    {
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
};

} // namespace

void repintar_sem_entrada()
{
    const TSem_entrada sem_entrada;
    QApplication::processEvents();
}

void descartar_entrada() { repintar_sem_entrada(); }
