#include "platform/ui/FocusRing.h"

#include "platform/ui/Theme.h"

#include <QEvent>
#include <QPainter>

FocusRing::FocusRing(QWidget *view) : QWidget(view)
{
    setAttribute(Qt::WA_TransparentForMouseEvents);
    setFocusProxy(view); // hasFocus() tells of the view's
    view->installEventFilter(this);
}

bool FocusRing::eventFilter(QObject *, QEvent *event)
{
    if (event->type() == QEvent::FocusIn || event->type() == QEvent::FocusOut) {
        raise();
        update();
    }
    return false;
}

void FocusRing::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    theme::paintFocus(painter, *this, theme::radius);
}
