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
    const auto go = [&](int to) {
        // To mark a tall row anew would hide the header or footer that the keys have led on to.
        const bool isThroughTallRow = to == now && index == layout.places()[now].index && isTall(spanOf(now));
        if (hidesMore(now, key))
            list->scrollByKey(key);
        else if (!isThroughTallRow)
            moveTo(to);
        return true;
    };
    switch (key) {
    case Qt::Key_Left:
    case Qt::Key_Right:
        if (line == 1)
            return false;
        return go(next(now, key == Qt::Key_Left ? -1 : 1));
    case Qt::Key_Up: return go(next(now, -line));
    case Qt::Key_Down: return go(next(now, line));
    case Qt::Key_PageUp: return go(nextPage(now, -line));
    case Qt::Key_PageDown: return go(nextPage(now, line));
    case Qt::Key_Home:
    case Qt::Key_End:
        moveTo(key == Qt::Key_Home ? next(-1, 1) : next(int(layout.places().size()), -1));
        list->scrollByKey(key);
        return true;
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

void ListMark::followRow() { index = list->indexOf(id).value_or(index); }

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

// A page on, but no further than the list can scroll without passing what was not seen.
int ListMark::nextPage(int from, int way) const
{
    const auto &places = layout.places();
    const auto isNear = [&](int place) {
        return std::abs(places[place].top - places[from].top) < list->height()
            && std::abs(offsetFor(place) - list->offset()) <= list->height();
    };
    int at = next(from, way);
    for (int on = next(at, way); on != at && isNear(on); on = next(at, way))
        at = on;
    return at;
}

// The header belongs to the first row, and the footer to the last, in each column.
ListMark::Span ListMark::spanOf(int place) const
{
    Span span = rowSpan(place);
    if (next(place, -list->columns) == place)
        span.start = 0;
    if (next(place, list->columns) == place)
        span.end = list->contentLength();
    return span;
}

// A row below the title of its section, which stays in view.
ListMark::Span ListMark::rowSpan(int place) const
{
    const ListLayout::Place &row = layout.places()[place];
    const int title = layout.find({row.index.section, -1});
    return {row.top - (title < 0 ? 0 : layout.places()[title].height), row.top + row.height};
}

bool ListMark::isTall(Span span) const { return span.end - span.start > list->height(); }

// What is taller than the list is scrolled through before the key leaves it.
bool ListMark::hidesMore(int place, int key) const
{
    const Span span = spanOf(place);
    if (!isTall(span))
        return false;
    if (key == Qt::Key_Up || key == Qt::Key_PageUp)
        return span.start < list->offset();
    return (key == Qt::Key_Down || key == Qt::Key_PageDown) && span.end > list->offset() + list->height();
}

// Scrolls no further than it must. What is taller than the list shows the end by which it is entered.
int ListMark::offsetFor(int place) const
{
    const int height = list->height(), top = list->offset(), bottom = top + height;
    Span span = spanOf(place);
    if (isTall(span))
        span = rowSpan(place);
    if (span.start < top && span.end < bottom)
        return std::max(span.start, span.end - height);
    return span.end > bottom && span.start > top ? std::min(span.start, span.end - height) : top;
}

void ListMark::moveTo(int place)
{
    index = layout.places()[place].index;
    id = list->idOf ? list->idOf(index) : QString();
    if (const int offset = offsetFor(place); offset != list->offset())
        list->scrollToOffset(offset, false);
    arrange();
}
