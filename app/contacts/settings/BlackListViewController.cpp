/*
 * Shows the blocked users, grouped by the initials of their names, and unblocks them by a swipe. A
 * load takes two steps: reloadDataSource fetches the usernames into blocked, then asks People for
 * these users, and sortDataArray builds the sections once they are there. The list's callbacks
 * read only dataSource, so blocked has to pass through sortDataArray before a change is seen.
 */
#include "app/contacts/settings/BlackListViewController.h"

#include "app/common/views/BaseTableViewCell.h"
#include "app/common/views/XGNoDataView.h"
#include "app/contacts/lists/ListNote.h"
#include "app/contacts/people/Engine.h"
#include "app/session/People.h"
#include "platform/base/Texts.h"
#include "platform/ui/screens/Layout.h"

void BlackListViewController::viewDidLoad()
{
    setTitle(text("friend.black"));
    list = new ListView(this);
    place(list, [this] { return rect(); });

    list->setLook({.highlights = false});
    list->sectionCount = [this] { return dataSource.count; };
    list->rowsIn = [this](int section) { return dataSource.rowsIn(section); };
    list->sectionTitle = [this](int section) { return dataSource.header(section); };
    list->indexLetters = [this] { return dataSource.headers(); };
    list->heightAt = [](ListIndex) { return BaseTableViewCell::rowHeight(); };
    list->showRows<BaseTableViewCell>(
        [this](ListIndex index, BaseTableViewCell &cell) { People::shared().show(dataSource.at(index), cell); });
    list->idOf = [this](ListIndex index) { return dataSource.at(index); };
    list->rowActions = [this](ListIndex index) -> QList<ListView::RowAction> {
        return {
            {text("friend.unblock"), theme::danger, [this, name = dataSource.at(index)](int, int) { unblock(name); }}};
    };
    // A change in People redraws the rows but does not sort them anew; the sections stay as
    // sortDataArray last built them.
    connect(&People::shared(), &People::changed, list, &ListView::reload);
    list->pulled = [this] {
        reloadDataSource();
        list->endRefresh();
    };
    reloadDataSource();
}

void BlackListViewController::reloadDataSource()
{
    showHud(text("loadData"));
    engine().contacts.asyncFetchBlockedList(this, [this](const CPResult<QStringList> &fetched) {
        blocked = fetched;
        // Grouping needs the names, not just the usernames, so the sections wait for People's
        // answer. The HUD stays up until then.
        People::shared().want(blocked.value, {this, [this](const People &) { sortDataArray(); }});
    });
}

void BlackListViewController::sortDataArray()
{
    hideHud();
    // The empty view depends on the last fetch: after an error it offers another try, otherwise it
    // says that nobody is blocked.
    list->setEmptyView(blocked.error ? XGNoDataView::retrying([this] { reloadDataSource(); })
                                     : new XGNoDataView("nodata_blocked", text("friend.noneBlocked")));
    dataSource = {blocked.value,
                  [this](const QString &username) { return dataSource.initialOf(People::shared().nameOf(username)); }};
    setNote(*list, blocked.value.isEmpty() ? QString() : text("friend.howToUnblock"));
    list->reload();
}

void BlackListViewController::unblock(const QString &username)
{
    showHud(text("wait"));
    // A failure leaves the blocked names as they were; a success takes the engine's own list
    // instead of removing the name here. Both ways end in sortDataArray, which also takes down the
    // HUD put up above.
    engine().contacts.asyncUnblockBuddy(username, this, [this](const CPOutcome &error) {
        if (error)
            showHint(error->description);
        else
            blocked.value = engine().contacts.blockedList();
        sortDataArray();
    });
}
