#include "platform/ui/lists/ListSwipe.h"

#include "platform/ui/Drag.h"
#include "platform/ui/lists/ListRow.h"

ListSwipe::ListSwipe(ListView *swiped) : QObject(swiped), list(swiped)
{
    auto *finger = new Drag(list, Drag::Axis::Horizontal);
    finger->mayBegin = [this](QPoint start, QPoint offset) {
        const auto index = list->indexAt(start);
        return !hasChanged && list->rowActions && index && offset.x() < 0 && !list->rowActions(*index).isEmpty();
    };
    connect(finger, &Drag::touched, this, [=, this](QPoint at) {
        hasChanged = false;
        closing = row && row->shift()->position() > 0 && !isOnActions(at);
        if (closing)
            finger->claim();
    });
    connect(finger, &Drag::began, this, [this](QPoint at) {
        if (closing)
            close();
        else
            open(list->indexAt(at).value_or(ListIndex()));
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

void ListSwipe::open(ListIndex index)
{
    row = qobject_cast<ListRow *>(list->cellAt(index)->parentWidget());
    row->showActions(list->rowActions(index));
    row->shift()->grab();
}

void ListSwipe::uncover(ListIndex index)
{
    if (!list->rowActions || list->rowActions(index).isEmpty())
        return;
    close();
    open(index);
    row->uncover();
}

bool ListSwipe::close()
{
    hasChanged = true;
    const bool isOpen = row && row->shift()->position() > 0;
    if (row)
        row->close(true);
    row = nullptr;
    return isOpen;
}

bool ListSwipe::isOnActions(QPoint at) const
{
    return row->geometry().contains(at) && at.x() >= row->x() + row->actionsStart();
}
