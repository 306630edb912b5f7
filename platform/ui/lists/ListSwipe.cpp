#include "platform/ui/lists/ListSwipe.h"

#include "platform/ui/Drag.h"
#include "platform/ui/Newcomer.h"
#include "platform/ui/lists/ListRow.h"

ListSwipe::ListSwipe(ListView *swiped) : QObject(swiped), list(swiped)
{
    list->installEventFilter(this);
    auto *finger = new Drag(list, Drag::Axis::Horizontal);
    finger->mayBegin = [this](QPoint start, QPoint offset) {
        const auto index = indexAt(start);
        return !hasChanged && list->rowActions && index && offset.x() < 0 && !list->rowActions(*index).isEmpty();
    };
    connect(finger, &Drag::touched, this, [=, this](QPoint at) {
        hasChanged = false;
        closing = isOpen() && !row->hasActionAt(at);
        if (closing)
            finger->claim();
    });
    connect(finger, &Drag::began, this, [this](QPoint at) {
        if (closing)
            close();
        else
            open(indexAt(at).value_or(ListIndex()));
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
    const bool wasOpen = isOpen();
    if (row)
        row->close(true);
    row = nullptr;
    return wasOpen;
}

void ListSwipe::followRow()
{
    hasChanged = true;
    place = isOpen() ? std::optional(row->pos()) : std::nullopt;
    const auto index = place ? list->indexOf(row->id) : std::nullopt;
    if (!index || !row->offers(list->rowActions(*index)) || !list->moveRow(*row, *index))
        close();
}

void ListSwipe::guardRow()
{
    if (!place || (isOpen() && row->pos() == place))
        return;
    // Those that move again before they can have been seen are put away: else whoever sends message after message could
    // keep the student from his list.
    if (!canHaveBeenSeen(list))
        close();
    letBeSeen(list);
}

// The list makes room for what comes above it.
bool ListSwipe::eventFilter(QObject *, QEvent *event)
{
    if (event->type() == QEvent::Move && isOpen())
        letBeSeen(list);
    return false;
}

bool ListSwipe::isOpen() const { return row && row->isOpen(); }

std::optional<ListIndex> ListSwipe::indexAt(QPoint at) const
{
    return isOpen() && row->hasActionAt(at) ? row->index : list->indexAt(at);
}
