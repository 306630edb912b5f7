#include "platform/ui/screens/KeyShield.h"

#include <QCoreApplication>
#include <QKeyEvent>
#include <QWidget>

KeyShield::KeyShield(QWidget *covering) : QObject(covering), cover(covering) { qApp->installEventFilter(this); }

bool KeyShield::eventFilter(QObject *receiver, QEvent *event)
{
    if (event->type() == QEvent::InputMethod)
        return isCovered(receiver);
    if (event->type() != QEvent::KeyPress)
        return false;
    // The Tab key leads on, and in the end into the cover.
    const int key = static_cast<QKeyEvent *>(event)->key();
    return key != Qt::Key_Tab && key != Qt::Key_Backtab && isCovered(receiver);
}

bool KeyShield::isCovered(QObject *view) const
{
    if (!cover->isVisible() || cover->testAttribute(Qt::WA_TransparentForMouseEvents))
        return false;
    while (view && view->parent() != cover->parent())
        view = view->parent();
    // Children are listed from the bottom to the top.
    const QObjectList &layers = cover->parent()->children();
    return view && layers.indexOf(view) < layers.indexOf(cover);
}
