#include "platform/ui/lists/ListMark.h"

#include "platform/ui/lists/ListView.h"

#include <algorithm>
#include <cstdlib>

ListMark::ListMark(ListView *marked, const ListLayout &measured) : FocusRing(marked), list(marked), layout(measured)
{
    hide();
}

bool ListMark::obeyKey(int key)
{
    if (layout.rowCount() == 0)
        return false;
    const int now = place(), line = list->columns;
    switch (key) {
    case Qt::Key_Left:
    case Qt::Key_Right:
        if (line == 1)
            return false;
        moveTo(next(now, key == Qt::Key_Left ? -1 : 1));
        return true;
    case Qt::Key_Up: moveTo(next(now, -line)); return true;
    case Qt::Key_Down: moveTo(next(now, line)); return true;
    case Qt::Key_PageUp: moveTo(nextPage(now, -line)); return true;
    case Qt::Key_PageDown: moveTo(nextPage(now, line)); return true;
    case Qt::Key_Home: moveTo(next(-1, 1)); return true;
    case Qt::Key_End: moveTo(next(int(layout.places().size()), -1)); return true;
    default: return false;
    }
}

void ListMark::enter(bool fromBelow) { moveTo(place(fromBelow)); }

QRect ListMark::cursor() const
{
    const ListLayout::Place &at = layout.places()[place()];
    const int width = list->width() / list->columns;
    return {at.column * width, at.top - list->offset(), width, at.height};
}

void ListMark::arrange()
{
    // Its row may have gone, with its whole section: then the next one is marked, or else the last.
    const auto &places = layout.places();
    if (layout.rowCount() > 0 && index.row >= 0 && layout.find(index) < 0) {
        const auto after = std::ranges::lower_bound(places, index, {}, &ListLayout::Place::index);
        const int last = next(int(places.size()), -1), on = next(int(after - places.begin()) - 1, 1);
        index = places[std::min(on, last)].index;
    }
    const QWidget *cell = list->cellAt(index);
    setVisible(cell);
    if (cell) {
        setGeometry(cell->parentWidget()->geometry());
        raise();
    }
}

// Whoever has scrolled away from the marked row goes on from what is seen.
int ListMark::place(bool fromBelow) const
{
    if (list->cellAt(index))
        return layout.find(index);
    const int below = layout.firstBelow(list->offset() + (fromBelow ? list->height() : 0));
    const int first = below < 0 ? int(layout.places().size()) : below;
    return fromBelow ? next(first, -1) : next(first - 1, 1);
}

// The row that is so many places on; where the list ends before it, the one that it began with.
int ListMark::next(int from, int way) const
{
    const auto &places = layout.places();
    int at = from + way;
    while (at >= 0 && at < int(places.size()) && places[at].index.row < 0)
        at += way < 0 ? -1 : 1;
    return at >= 0 && at < int(places.size()) ? at : from;
}

int ListMark::nextPage(int from, int way) const
{
    const auto &places = layout.places();
    int at = next(from, way);
    for (int on = next(at, way); on != at && std::abs(places[on].top - places[from].top) < list->height();
         on = next(at, way))
        at = on;
    return at;
}

// The header comes into view with the first row, and the footer with the last.
void ListMark::moveTo(int place)
{
    const ListLayout::Place &to = layout.places()[place];
    index = to.index;
    const int title = layout.find({index.section, -1});
    const int start = next(place, -1) == place ? 0 : to.top - (title < 0 ? 0 : layout.places()[title].height);
    const int end = next(place, 1) == place ? list->contentLength() : to.top + to.height;
    if (start < list->offset())
        list->scrollToOffset(start, false);
    else if (end > list->offset() + list->height())
        list->scrollToOffset(std::min(start, end - list->height()), false);
    arrange();
}
