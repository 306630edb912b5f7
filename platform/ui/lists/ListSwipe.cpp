#include "platform/ui/lists/ListSwipe.h"

#include "platform/ui/Drag.h"
#include "platform/ui/lists/ListRow.h"

ListSwipe::ListSwipe(ListView *swiped) : QObject(swiped), list(swiped)
{
    auto *finger = new Drag(list, Drag::Axis::Horizontal);
    finger->mayBegin = [this](QPoint start, QPoint offset) {
        const auto index = list->indexAt(start);
        return list->rowActions && index && offset.x() < 0 && !list->rowActions(*index).isEmpty();
    };
    connect(finger, &Drag::touched, this, [=, this](QPoint at) {
        closing = row && row->shift()->position() > 0 && !isOnActions(at);
        if (closing)
            finger->claim();
    });
    connect(finger, &Drag::began, this, [this](QPoint at) {
        if (closing)
            close();
        else
            open(at);
    });
    connect(finger, &Drag::moved, this, [this](QPoint offset) {
        if (row)
            row->shift()->drag(offset.x());
    });
    connect(finger, &Drag::ended, this, [this](QPointF velocity) {
        if (row)
            row->shift()->release(velocity.x());
    });
}

void ListSwipe::open(QPoint at)
{
    const ListIndex index = list->indexAt(at).value_or(ListIndex());
    row = qobject_cast<ListRow *>(list->cellAt(index)->parentWidget());
    row->showActions(list->rowActions(index));
    row->shift()->grab();
}

void ListSwipe::close()
{
    if (row)
        row->close(true);
    row = nullptr;
}

bool ListSwipe::isOnActions(QPoint at) const
{
    return row->geometry().contains(at) && at.x() >= row->x() + row->actionsStart();
}
