#pragma once

#include "app/net/Reply.h"
#include "platform/ui/lists/ListView.h"

#include <optional>

/// A list whose rows the service sends page by page: pulling it down loads the first page anew, reaching its end the
/// next. A page counts only once it has come, so a failed one is asked for again.
class PagedList : public ListView
{
    Q_OBJECT

public:
    using Fetch = std::function<void(int page, int size, const Completion &done)>;
    /// The page size of a list that the service has on one page.
    static constexpr int wholeList = std::numeric_limits<int>::max();

    PagedList(int pageSize, Fetch fetch, QWidget *parent);

    /// The rows of a reply; nothing when it has no page to show. Unset: the list that "results" is, or holds under the
    /// same name.
    std::function<std::optional<QVariantList>(const Reply &)> rowsOfReply;
    /// Whether a first page without rows leaves those that are shown.
    bool keepsRowsWithoutNew = false;
    /// What stands in the list while the service has no rows for it.
    void setEmptyNote(const QString &picture, const QString &note);

    void loadFirstPage();
    /// All that is there, for a list that changes while the student is elsewhere: he comes back to where he was.
    void refresh();
    /// For a list that is to show something else, or whose rows are known to be out of date: they go at once, and when
    /// the new ones do not come, the list says so.
    void startOver();
    QVariantMap entry(int row) const { return entries.value(row).toMap(); }

private:
    void load(int page, int count = 1);
    void take(int page, int count, const Reply &reply);
    void fail(int page, const Reply &reply);

    const int pageSize;
    Fetch fetch;
    QString emptyPicture = "icon_smile";
    QString emptyNote;
    QVariantList entries;
    int pages = 0;
    int round = 0; // of loading from the first page: replies of earlier rounds are of no use
};
