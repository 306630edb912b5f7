#include "app/net/PagedList.h"

#include "app/common/views/XGNoDataView.h"
#include "platform/ui/controls/Panel.h"
#include "platform/ui/controls/Spinner.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Layout.h"

#include <QJsonDocument>

namespace {

constexpr int spinnerSide = 28;

std::optional<QVariantList> usualRows(const Reply &reply)
{
    if (!reply.isAccepted())
        return {};
    return reply.response["results"].isArray() ? reply.rows() : reply.results("results").toList();
}

QWidget *waitingView()
{
    auto *view = new Panel({.fill = theme::background}, nullptr);
    place(new Spinner(theme::faint, view),
          [view] { return QRect((view->width() - spinnerSide) / 2, view->height() / 3, spinnerSide, spinnerSide); });
    return view;
}

}

PagedList::PagedList(int size, Fetch fetchPage, QWidget *parent)
    : ListView(parent), rowsOfReply(usualRows), pageSize(size), fetch(std::move(fetchPage))
{
    rowCount = [this] { return int(entries.size()); };
    idOf = [this](Index index) { return QString(QJsonDocument::fromVariant(entries[index.row]).toJson()); };
    pulled = [this] {
        if (entries.isEmpty())
            setEmptyView(nullptr); // the spinner above says enough
        load(1);
    };
    endReached = [this] { load(pages + 1); };
}

void PagedList::setEmptyNote(const QString &picture, const QString &note)
{
    emptyPicture = picture;
    emptyNote = note;
}

void PagedList::loadFirstPage()
{
    endRefresh();
    if (entries.isEmpty())
        setEmptyView(waitingView());
    load(1);
}

void PagedList::refresh()
{
    if (entries.isEmpty())
        loadFirstPage();
    else
        load(1, pages);
}

void PagedList::startOver()
{
    entries.clear();
    reload();
    loadFirstPage();
}

void PagedList::load(int page, int count)
{
    if (page == 1)
        ++round;
    fetch(page, count * pageSize, {this, [=, this, asked = round](const Reply &reply) {
                                       if (asked == round)
                                           take(page, count, reply);
                                   }});
}

void PagedList::take(int page, int count, const Reply &reply)
{
    endRefresh();
    const std::optional<QVariantList> rows = rowsOfReply(reply);
    // Instead of an empty page, some services refuse the one after the last, or give the last one again.
    const bool isAfterLast = page == pages + 1 && entries.size() < pages * pageSize;
    const bool isLastAgain = page > 1 && rows && (isAfterLast || rows->size() >= pageSize)
        && entries.last(std::min(rows->size(), entries.size())) == *rows;
    if (isAfterLast && (rows ? isLastAgain : reply.isSuccess()))
        return endLoading(!rows); // it may have been refused for a moment only
    if (!rows)
        return fail(page, reply);
    if (rows->isEmpty() && !entries.isEmpty() && (page > 1 || keepsRowsWithoutNew))
        return endLoading(page == 1);
    if (page == 1)
        entries.clear();
    else if (page != pages + 1)
        return endLoading();
    // Of several pages at once fewer may have come.
    const int come = std::clamp((int(rows->size()) - 1) / pageSize + 1, 1, count);
    pages = page + come - 1;
    const qsizetype before = entries.size();
    // When new rows have come in above, the next page begins with some that are shown already.
    for (const QVariant &row : *rows)
        if (row.toMap()["id"].isNull() ? !isLastAgain : !entries.contains(row))
            entries.append(row);
    if (entries.isEmpty())
        setEmptyView(new XGNoDataView(emptyPicture, emptyNote));
    reload();
    // A page may lack rows that the service has counted: only one without any is the end.
    const bool mayGoOn = !rows->isEmpty() && pageSize < wholeList;
    endLoading(mayGoOn);
    // Where there is nothing to scroll, the end is seen at once.
    if (mayGoOn && entries.size() > before && lastOffset() == 0)
        load(pages + 1);
}

void PagedList::fail(int page, const Reply &reply)
{
    if (page > 1)
        failLoading();
    else
        endLoading();
    if (!entries.isEmpty())
        return hints::showError(reply.failureText());
    // Said in the list's own place, and not over what the student is being told.
    setEmptyView(XGNoDataView::retrying([this] { loadFirstPage(); }, reply.failureText()));
}
