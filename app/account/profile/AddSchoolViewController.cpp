#include "app/account/profile/AddSchoolViewController.h"

#include "app/account/profile/EditMessageViewController.h"
#include "app/net/XGAsyncRequestManager.h"
#include "platform/base/Texts.h"
#include "platform/ui/Touch.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/SearchBar.h"
#include "platform/ui/lists/ListView.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/NavigationController.h"

namespace {

constexpr int barHeight = 49;

}

void AddSchoolViewController::viewDidLoad()
{
    search = new SearchBar("搜索", this);
    search->setEnabled(false); // until there are schools: it would take away the way to load them again
    search->setGround(theme::white);
    place(search, [this] { return QRect(0, pathHeight, width(), barHeight); });
    connect(search, &SearchBar::edited, this, &AddSchoolViewController::showMatches);
    connect(search, &SearchBar::cancelled, this, &AddSchoolViewController::showAll);
    connect(search, &SearchBar::searched, this, [this](const QString &part) {
        if (part.isEmpty())
            showAll();
        else
            showMatches(part);
    });

    auto *edit = new Button("编辑", {.size = theme::heading, .radius = 0}, this);
    place(edit, [this] { return rect().adjusted(0, height() - barHeight, 0, 0); });
    onTap(edit, [this] { navigation()->push(new EditMessageViewController(path)); });

    SchoolPickerStep::viewDidLoad();
    place(tableView, [this] { return rect().adjusted(0, pathHeight + barHeight, 0, -barHeight); });
}

void AddSchoolViewController::loadDataList()
{
    api().getSchoolListWithregion_id(path.countyId, loading([this](const QVariant &results) {
                                         schools = entriesOf(results, "school_name", "school_id");
                                         search->setEnabled(true);
                                         showAll();
                                     }));
}

void AddSchoolViewController::showAll() { showEntries(schools, text("school.notListed")); }

void AddSchoolViewController::showMatches(const QString &part)
{
    QList<Entry> matches = schools;
    matches.removeIf([&](const Entry &school) { return part.isEmpty() || !school.name.contains(part); });
    showEntries(matches, text(part.isEmpty() ? "school.typeName" : "school.notListed"));
}
