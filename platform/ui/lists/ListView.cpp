#include "platform/ui/lists/ListView.h"

#include "platform/base/Texts.h"
#include "platform/ui/Touch.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/controls/Spinner.h"
#include "platform/ui/lists/ListLetters.h"
#include "platform/ui/lists/ListMark.h"
#include "platform/ui/lists/ListRow.h"
#include "platform/ui/lists/ListSwipe.h"

#include <QKeyEvent>

#include <algorithm>

namespace {

constexpr int usualRow = 44;
constexpr int titleHeight = 26;
constexpr int refreshHeight = 50;
constexpr int loadingHeight = 44;
constexpr int spinnerSide = 22;

}

ListView::ListView(QWidget *parent)
    : Scroller(Qt::Vertical, parent), swipe(new ListSwipe(this)), letters(new ListLetters(this)),
      mark(new ListMark(this, layout)), refreshing(new Spinner(theme::faint, this)),
      loading(new Spinner(theme::faint, this)),
      endNote(new Label({}, {.size = theme::detail, .colour = theme::faint, .alignment = Qt::AlignCenter}, this))
{
    refreshing->hide();
    loading->hide();
    endNote->hide();
    theme::setGround(*this, look.ground);
    connect(letters, &ListLetters::chosen, this, [this](int section) { scrollTo({section, -1}, false); });
    connect(this, &Scroller::scrolled, this, &ListView::reachEnd);
    connect(this, &Scroller::letGo, this, [this] {
        if (offset() < -refreshHeight && pulled && !isRefreshing)
            beginRefresh();
    });
}

ListView::~ListView() = default;

void ListView::setHeader(QWidget *view)
{
    delete header;
    header = view;
    if (view) {
        view->setParent(this);
        view->installEventFilter(this);
        view->show();
    }
    reload();
}

void ListView::setFooter(QWidget *view)
{
    delete footer;
    footer = view;
    if (view) {
        view->setParent(this);
        view->installEventFilter(this);
        view->show();
    }
    reload();
}

void ListView::setEmptyView(QWidget *view)
{
    delete emptyView;
    emptyView = view;
    if (view)
        view->setParent(this);
    arrangeEnds();
}

void ListView::setLook(const Look &wanted)
{
    look = wanted;
    theme::setGround(*this, look.ground);
    for (ListRow *row : rows)
        row->setLook(look);
}

int ListView::rowsOf(int section) const
{
    if (sectionCount && section >= sectionCount())
        return 0;
    return rowsIn ? rowsIn(section) : rowCount ? rowCount() : 0;
}

int ListView::heightOf(Index index) const
{
    return heightAt ? heightAt(index) : rowHeight ? rowHeight(index.row) : usualRow;
}

void ListView::layOut()
{
    layout.clear(header ? header->height() : 0);
    const int sections = sectionCount ? sectionCount() : 1;
    for (int section = 0; section < sections; ++section) {
        const bool titled = sectionTitle && !sectionTitle(section).isEmpty();
        const int above = sectionHeight ? sectionHeight(section) : titled ? titleHeight : 0;
        if (above > 0)
            layout.add({section, -1}, above);
        const int count = rowsOf(section);
        for (int row = 0; row < count; ++row)
            layout.add({section, row}, heightOf({section, row}), row % columns);
    }
    // Before anything moves: a new length may scroll the list, and that looks at the rows' places.
    for (ListRow *row : rows)
        if (row->place >= 0)
            row->place = layout.find(row->index);
}

// The row that stays has its new index and its old top.
void ListView::fitLength(const ListLayout::Place *staying)
{
    if (const int place = staying ? layout.find(staying->index) : -1; place >= 0)
        kinetic.shift(layout.places()[place].top - staying->top);
    setFocusPolicy(layout.rowCount() > 0 ? Qt::TabFocus : Qt::NoFocus);
    const int more = endReached && layout.rowCount() > 0 ? loadingHeight : 0;
    setContentLength(layout.end() + (footer ? footer->height() : 0) + more, isRefreshing ? refreshHeight : 0);
}

void ListView::measure()
{
    layOut();
    fitLength();
}

void ListView::reload()
{
    layOut();
    swipe->followRow();
    fitLength();
    endSeen = endSeen && offset() >= lastOffset();
    mark->followRow();
    for (ListRow *row : rows) {
        if (row->place < 0)
            continue;
        const QString before = row->id;
        refill(*row);
        if (!idOf || row->id != before)
            forgetPress(row);
    }
    letters->setLetters(indexLetters ? indexLetters() : QStringList());
    arrange();
    swipe->guardRow();
}

void ListView::reloadRow(Index index)
{
    const int place = layout.find(index);
    if (place < 0 || index.row >= rowsOf(index.section))
        return;
    if (layout.places()[place].height != heightOf(index))
        replaceRows(index, 0, 0);
    for (ListRow *row : rows)
        if (row->place >= 0 && row->index == index)
            refill(*row);
    arrange();
}

void ListView::insertRows(Index first, int count) { replaceRows(first, 0, count); }

void ListView::removeRows(Index first, int count) { replaceRows(first, count, 0); }

void ListView::replaceRows(Index first, int removed, int added)
{
    // Gives a row its new number; false when it is gone.
    const auto renumber = [&](Index &index) {
        if (index.section != first.section || index.row < first.row)
            return true;
        const bool stays = index.row >= first.row + removed;
        index.row += added - removed;
        return stays;
    };
    std::optional<ListLayout::Place> staying;
    const auto &places = layout.places();
    for (int at = layout.firstBelow(offset()); at >= 0 && at < int(places.size()) && !staying; ++at)
        if (ListLayout::Place place = places[at]; place.index.row >= 0 && renumber(place.index))
            staying = place;
    for (ListRow *row : rows)
        if (row->place >= 0 && !renumber(row->index))
            row->place = -1;
    if (!renumber(mark->index))
        mark->index = first;
    if (removed != added)
        swipe->close();
    layOut();
    fitLength(staying ? &*staying : nullptr);
    endSeen = endSeen && offset() >= lastOffset();
    // A cell may have kept its row's number.
    for (ListRow *row : rows)
        if (row->place >= 0 && removed != added)
            refill(*row);
    arrange();
}

// A row that still stands for the same kind of thing is only filled anew, so that nothing flickers.
void ListView::refill(ListRow &row)
{
    if (row.kind == (kindAt ? kindAt(row.index) : 0))
        fill(row);
    else
        row.place = -1;
}

void ListView::fill(ListRow &row)
{
    row.index = layout.places()[row.place].index;
    row.id = idOf ? idOf(row.index) : QString();
    kinds[row.kind].fill(row.index, *row.cell);
    // Views that the cell made only now.
    for (QWidget *view : row.cell->findChildren<QWidget *>(Qt::FindDirectChildrenOnly))
        if (view->isHidden() && !view->testAttribute(Qt::WA_WState_ExplicitShowHide))
            view->show();
}

ListRow *ListView::rowFor(int place)
{
    const ListIndex index = layout.places()[place].index;
    const int kind = kindAt ? kindAt(index) : 0;
    ListRow *free = nullptr;
    for (ListRow *row : rows) {
        if (row->place == place)
            return row;
        if (row->place < 0 && row->kind == kind)
            free = row;
    }
    if (!free) {
        free = new ListRow(this, kind);
        free->cell = kinds[kind].make(free);
        free->setLook(look);
        connect(free, &ListRow::tapped, this, [=, this] { tap(free->index); });
        connect(free, &ListRow::uncovered, letters, &ListLetters::stepAside);
        rows.push_back(free);
    }
    free->place = place;
    free->close(false);
    forgetPress(free);
    free->resize(width() / columns, layout.places()[place].height);
    fill(*free);
    return free;
}

void ListView::arrange()
{
    arrangeRows();
    arrangeTitles();
    arrangeEnds();
}

bool ListView::isInView(const ListLayout::Place &place) const
{
    return place.top < offset() + height() && place.top + place.height > offset();
}

void ListView::arrangeRows()
{
    const auto &places = layout.places();
    const int top = offset();
    for (ListRow *row : rows)
        if (row->place >= 0 && !isInView(places[row->place]))
            row->place = -1;
    const int first = kinds.empty() ? -1 : layout.firstBelow(top);
    for (int place = first; place >= 0 && place < int(places.size()) && isInView(places[place]); ++place) {
        // The list may move after its owner has taken rows away and before it is reloaded.
        if (const Index index = places[place].index; index.row < 0 || index.row >= rowsOf(index.section))
            continue;
        ListRow *row = rowFor(place);
        row->setMargin(letters->isHidden() ? 0 : ListLetters::stripWidth);
        const int left = width() * places[place].column / columns;
        const int right = width() * (places[place].column + 1) / columns;
        row->setGeometry(left, places[place].top - top, right - left, places[place].height);
        row->show();
    }
    for (ListRow *row : rows)
        if (row->place < 0)
            row->hide();
    mark->arrange();
}

void ListView::arrangeTitles()
{
    const auto &places = layout.places();
    const int first = sectionTitle ? layout.firstBelow(std::max(0, offset())) : -1;
    std::vector<ListLayout::Place> inView;
    if (first >= 0) {
        // The title of the first section in view stays, even when its own place has gone by.
        const int staying = layout.find({places[first].index.section, -1});
        if (staying >= 0 && staying < first)
            inView.push_back(places[staying]);
        for (int place = first; place < int(places.size()) && places[place].top < offset() + height(); ++place)
            if (places[place].index.row < 0)
                inView.push_back(places[place]);
    }
    while (titles.size() < inView.size()) {
        titles.push_back(new Label({}, {.size = theme::detail, .colour = theme::text}, this));
        titles.back()->setContentsMargins(theme::margin, 0, theme::margin, 0);
        theme::setGround(*titles.back(), theme::background);
    }
    for (size_t index = 0; index < titles.size(); ++index) {
        const QString title = index < inView.size() ? sectionTitle(inView[index].index.section) : QString();
        titles[index]->setVisible(!title.isEmpty());
        if (title.isEmpty())
            continue;
        // The next title pushes it out.
        const int tall = inView[index].height;
        const int end = index + 1 < inView.size() ? inView[index + 1].top - offset() : height() + tall;
        titles[index]->setText(title);
        titles[index]->setGeometry(0, std::min(std::max(0, inView[index].top - offset()), end - tall), width(), tall);
        titles[index]->raise();
    }
}

void ListView::arrangeEnds()
{
    const int top = offset();
    if (header)
        header->setGeometry(0, -top, width(), header->height());
    if (footer)
        footer->setGeometry(0, layout.end() - top, width(), footer->height());
    const QRect more(0, contentLength() - loadingHeight - top, width(), loadingHeight);
    const bool empty = layout.rowCount() == 0;
    loading->setVisible(loadState == Loading::Running && !empty);
    const bool hasNote = loadState == Loading::Finished || loadState == Loading::Failed;
    endNote->setVisible(hasNote && !empty && lastOffset() > 0);
    endNote->setGeometry(more);
    QRect spinner(0, 0, spinnerSide, spinnerSide);
    spinner.moveCenter(more.center());
    loading->setGeometry(spinner);
    spinner.moveCenter({width() / 2, -top - refreshHeight / 2});
    refreshing->setGeometry(spinner);
    refreshing->setVisible(pulled && top < 0);
    if (emptyView) {
        emptyView->setVisible(empty);
        emptyView->setGeometry(0, layout.end() - top, width(), height() - layout.end());
    }
    letters->setGeometry(width() - ListLetters::stripWidth, 0, ListLetters::stripWidth, height());
    letters->raise();
}

void ListView::resizeEvent(QResizeEvent *event)
{
    // Heights often follow the window's size.
    measure();
    Scroller::resizeEvent(event);
}

void ListView::wheelEvent(QWheelEvent *event)
{
    // A list that is shorter than the view does not move for a wheel, which cannot pull as a finger can.
    if (event->angleDelta().y() < 0 && lastOffset() == 0)
        loadMore();
    Scroller::wheelEvent(event);
}

void ListView::focusInEvent(QFocusEvent *event)
{
    if (layout.rowCount() > 0 && (event->reason() == Qt::TabFocusReason || event->reason() == Qt::BacktabFocusReason))
        mark->enter(event->reason() == Qt::BacktabFocusReason);
    Scroller::focusInEvent(event);
}

void ListView::keyPressEvent(QKeyEvent *event)
{
    const int key = event->key();
    const bool isTap = key == Qt::Key_Space || key == Qt::Key_Return || key == Qt::Key_Enter;
    if (key == Qt::Key_Escape && swipe->close())
        return;
    if (!hasFocus())
        return Scroller::keyPressEvent(event);
    if (mark->obeyKey(key)) {
        if (lastOffset() == 0 && layout.find(mark->index) + columns >= int(layout.places().size()))
            loadMore();
    } else if (isTap && cellAt(mark->index)) {
        if (!event->isAutoRepeat())
            tap(mark->index);
    } else if (key == Qt::Key_Delete && cellAt(mark->index)) {
        swipe->uncover(mark->index);
    } else {
        Scroller::keyPressEvent(event);
    }
}

// The cursor of a list is its marked row, or the one that the Tab key would mark.
QVariant ListView::inputMethodQuery(Qt::InputMethodQuery query) const
{
    if (query == Qt::ImCursorRectangle && layout.rowCount() > 0)
        return mark->cursor();
    return Scroller::inputMethodQuery(query);
}

bool ListView::eventFilter(QObject *view, QEvent *event)
{
    if (event->type() == QEvent::Resize && (view == header || view == footer)) {
        measure();
        arrange();
    }
    return false;
}

void ListView::scrollTo(Index index, bool animated)
{
    int place = layout.find(index);
    if (place < 0)
        place = layout.find({index.section, 0}); // a section without a title
    if (place < 0)
        return;
    const int title = index.row < 0 ? -1 : layout.find({index.section, -1});
    scrollToOffset(layout.places()[place].top - (title < 0 ? 0 : layout.places()[title].height), animated);
}

void ListView::scrollToEnd(bool animated) { scrollToOffset(lastOffset(), animated); }

std::optional<ListView::Index> ListView::indexAt(QPoint at) const
{
    const auto covers = [at](const Label *title) { return !title->isHidden() && title->geometry().contains(at); };
    if (std::ranges::any_of(titles, covers))
        return std::nullopt;
    for (const ListRow *row : rows)
        if (row->place >= 0 && row->geometry().contains(at) && !row->hasActionAt(at))
            return row->index;
    return std::nullopt;
}

QWidget *ListView::cellAt(Index index) const
{
    for (const ListRow *row : rows)
        if (row->place >= 0 && row->index == index)
            return row->cell;
    return nullptr;
}

std::optional<ListView::Index> ListView::indexOf(const QString &id) const
{
    const auto &places = layout.places();
    const auto standsForIt = [&](const ListLayout::Place &place) {
        return place.index.row >= 0 && idOf(place.index) == id;
    };
    const auto place = idOf && !id.isEmpty() ? std::ranges::find_if(places, standsForIt) : places.end();
    return place == places.end() ? std::nullopt : std::optional(place->index);
}

bool ListView::moveRow(ListRow &moved, Index to)
{
    const int place = layout.find(to);
    if (place < 0 || !isInView(layout.places()[place]))
        return false;
    for (ListRow *row : rows)
        if (row->place == place) {
            row->place = moved.place;
            row->index = moved.index;
        }
    moved.place = place;
    moved.index = to;
    return true;
}

void ListView::tap(Index index)
{
    if (tappedAt)
        tappedAt(index);
    else if (tapped)
        tapped(index.row);
}

void ListView::beginRefresh()
{
    isRefreshing = true;
    loadState = Loading::Idle;
    measure();
    scrollToOffset(-refreshHeight);
    pulled();
}

void ListView::endRefresh()
{
    if (!std::exchange(isRefreshing, false))
        return;
    if (offset() < 0)
        scrollToOffset(0);
    measure();
}

void ListView::reachEnd()
{
    // A list that is shorter than the view has an end only for a finger that pulls it up.
    const bool atEnd = offset() >= std::max(1, lastOffset());
    if (!std::exchange(endSeen, atEnd) && atEnd)
        loadMore();
}

void ListView::loadMore()
{
    if (!endReached || loadState == Loading::Running || loadState == Loading::Finished || layout.rowCount() == 0)
        return;
    loadState = Loading::Running;
    arrangeEnds();
    endReached();
}

void ListView::endLoading(bool more) { showEnd(more ? Loading::Idle : Loading::Finished); }

void ListView::failLoading() { showEnd(Loading::Failed); }

void ListView::showEnd(Loading state)
{
    loadState = state;
    endNote->setText(text(state == Loading::Failed ? "loadDataFailed" : "noMore"));
    arrangeEnds();
}
