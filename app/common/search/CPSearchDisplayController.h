#pragma once

#include "app/common/search/CPSearchBar.h"
#include "app/common/search/RealtimeSearchUtil.h"
#include "app/common/views/BaseTableViewCell.h"
#include "app/common/views/XGNoDataView.h"
#include "platform/ui/Placement.h"
#include "platform/ui/controls/TextField.h"
#include "platform/ui/lists/ListView.h"

/// What a search bar finds, as a list that lies over the screen's own for as long as the bar holds a text.
/// The screen says what is searched, and shows the rows of resultsSource as in any list:
///
///     results = new CPSearchDisplayController<Room>(bar, list, [this] { return rooms; }, &Room::name);
///     results->showRows<BaseTableViewCell>([this](int row, auto &cell) { cell.fill(…resultsSource[row]…); });
///     results->didSelect = [this](const Room &room) { open(room); };
template <typename Item>
class CPSearchDisplayController : public ListView
{
public:
    /// The selector is called on the search queue. The screen's list has its place by now.
    CPSearchDisplayController(SearchBar *bar, QWidget *contents, std::function<QList<Item>()> source,
                              std::function<QString(const Item &)> selector)
        : ListView(contents->parentWidget()), bar(bar), source(std::move(source)), selector(std::move(selector))
    {
        hide();
        place(this, [contents] { return contents->geometry(); });
        contents->installEventFilter(&Placement::of(this)); // it hears of the screen's new size after this list
        setEmptyView(new XGNoDataView("nodata_search", text("searchResults.none")));
        rowCount = [this] { return int(resultsSource.size()); };
        rowHeight = [](int) { return BaseTableViewCell::rowHeight(); };
        tapped = [this](int row) {
            this->bar->field()->clearFocus();
            if (didSelect && row < resultsSource.size())
                didSelect(Item(resultsSource[row]));
        };
        connect(bar, &SearchBar::edited, this, &CPSearchDisplayController::search);
        connect(bar, &SearchBar::cancelled, this, &CPSearchDisplayController::search);
    }

    /// Typing does it by itself; the screen calls it when what is searched has changed.
    void search()
    {
        isReplaced = false;
        if (bar->text().isEmpty()) {
            if (std::exchange(isSearching, false))
                RealtimeSearchUtil::currentUtil().realtimeSearchStop();
            return showResults({});
        }
        isSearching = true;
        const auto found = [self = QPointer(this)](const QList<Item> &matches) {
            onMainThread([=] {
                if (self && !self->isReplaced)
                    self->showResults(matches);
            });
        };
        RealtimeSearchUtil::currentUtil().realtimeSearchWithSource(source(), bar->text(), selector, found);
    }

    /// Those that come after the search has ended are not seen.
    void showResults(const QList<Item> &results)
    {
        resultsSource = isSearching ? results : QList<Item>();
        setVisible(isSearching);
        reload();
    }

    /// What the screen has found in another way. It stays until the next search, whatever is still on its way.
    void replaceResults(const QList<Item> &results)
    {
        isReplaced = true;
        showResults(results);
    }

    QList<Item> resultsSource;
    std::function<void(const Item &)> didSelect;

private:
    SearchBar *const bar;
    const std::function<QList<Item>()> source;
    const std::function<QString(const Item &)> selector;
    bool isSearching = false;
    bool isReplaced = false;
};
