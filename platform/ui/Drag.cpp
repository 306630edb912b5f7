#include "platform/ui/Drag.h"

#include "platform/ui/TouchTracker.h"

#include <QWidget>

Drag::Drag(QWidget *view, Axis along) : QObject(view), dragged(view), axis(along)
{
    TouchTracker::instance().add(this);
}

Drag::~Drag() { TouchTracker::instance().remove(this); }

bool Drag::claim() { return TouchTracker::instance().claim(this); }

bool Drag::fits(QPoint start, QPoint offset) const
{
    const bool across = std::abs(offset.x()) > std::abs(offset.y());
    if ((axis == Axis::Horizontal && !across) || (axis == Axis::Vertical && across))
        return false;
    return !mayBegin || mayBegin(start, offset);
}
