/*
 * Lists the messaging contacts under their initials, lets them be ticked in the list or among
 * search results, and hands the new ones back. loadDataSource gathers the user names and waits for
 * People, then sortDataSource files and shows them. Both lists tick through toggle, which changes
 * selectedContacts and redraws the rows, the results and the footer from it. Locked names are kept
 * in selectedContacts too, so each step that treats them differently has to ask
 * blockSelectedUsernames.
 */
#include "app/contacts/groups/ContactSelectionViewController.h"

#include "app/common/views/CPRemarkImageView.h"
#include "app/contacts/lists/SearchedList.h"
#include "app/contacts/people/Engine.h"
#include "app/session/People.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Panel.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/NavigationController.h"
#include "platform/ui/scrolling/ScrollView.h"

namespace {

constexpr int footerHeight = 66, headSide = 58;
constexpr QSize doneSize(84, 36);
constexpr int tickSide = 24;

}

// A contact's row with a tick to its left, used by the list and by the search results alike. The
// tick is centred in height: in a row of 60 it starts at (60 - 24) / 2 = 18.
class ContactSelectionViewController::Cell : public QWidget
{
public:
    explicit Cell(QWidget *parent) : QWidget(parent)
    {
        place(tick, [this] { return QRect(theme::margin, (height() - tickSide) / 2, tickSide, tickSide); });
        place(person, [this] { return rect().adjusted(tickSide + theme::gap, 0, 0, 0); });
    }

    // Both are created before the constructor's body runs, which places them, and are deleted by
    // Qt with the cell, their parent.
    BaseTableViewCell *const person = new BaseTableViewCell(this);
    PictureView *const tick = new PictureView(this);
};

ContactSelectionViewController::ContactSelectionViewController(const QStringList &usernames)
    : blockSelectedUsernames(usernames.begin(), usernames.end())
{
}

void ContactSelectionViewController::viewDidLoad()
{
    setTitle(text("title.chooseContact"));
    setUpLists();
    setUpFooter();
    // Comes after the set-up because it needs the list, and the footer's redraw needs its scroll
    // view and button. A changed name is redrawn in place; the row stays under the initial that it
    // was filed under.
    connect(&People::shared(), &People::changed, list, &ListView::reload);
    connect(&People::shared(), &People::changed, this, &ContactSelectionViewController::reloadFooterView);
    loadDataSource();
}

// The rows come together with the names that they are filed under, so that none moves away from a finger.
void ContactSelectionViewController::loadDataSource()
{
    showHud(text("loadData"));
    for (const CPBuddy &buddy : engine().contacts.buddyList()) {
        contactsSource << buddy.username;
        // A locked name gets a head and a place in selectedContacts only if it is also among the
        // contacts.
        if (blockSelectedUsernames.contains(buddy.username))
            selectedContacts << buddy.username;
    }
    People::shared().want(contactsSource, {this, [this](const People &) { sortDataSource(); }});
}

void ContactSelectionViewController::sortDataSource()
{
    hideHud();
    // Set only now, so that the list does not claim to be empty while the names are still loading.
    list->setEmptyView(new XGNoDataView("nodata_friends", text("friend.noneToChoose")));
    // Filed by the pinyin of the displayed name, so that Chinese names find their place among
    // Latin initials.
    dataSource = {contactsSource, [this](const QString &username) {
                      return ChineseToPinyin::pinyinFromChineseString(People::shared().nameOf(username));
                  }};
    list->reload();
    // Repeats a search that was typed during loading, as the texts to search may have changed with
    // the names.
    searchController->search();
    reloadFooterView();
}

void ContactSelectionViewController::setUpLists()
{
    list = new SearchedList(this, footerHeight);
    // Ticks made among the results are kept, so "cancel" would promise something that does not
    // happen.
    list->searchBar->setCancelButtonTitle(text("ok"));
    list->sectionCount = [this] { return dataSource.count; };
    list->rowsIn = [this](int section) { return dataSource.rowsIn(section); };
    list->sectionTitle = [this](int section) { return dataSource.header(section); };
    list->indexLetters = [this] { return dataSource.headers(); };
    list->showRows<Cell>([this](ListIndex index, Cell &cell) { fill(dataSource.at(index), cell); });
    list->idOf = [this](ListIndex index) { return dataSource.at(index); };
    list->tappedAt = [this](ListIndex index) { toggle(dataSource.at(index)); };

    using Searched = std::pair<QString, QString>;
    // Builds the pairs when it is called, so names that People has learned since are found too.
    const auto source = [this] {
        QList<Searched> all;
        for (const QString &username : contactsSource)
            all.emplace_back(username, People::shared().searchedText(username));
        return all;
    };
    searchController = new CPSearchDisplayController<Searched>(list->searchBar, list, source, &Searched::second);
    searchController->showRows<Cell>(
        [this](int row, Cell &cell) { fill(searchController->resultsSource[row].first, cell); });
    searchController->idOf = [this](ListIndex index) { return searchController->resultsSource[index.row].first; };
    searchController->didSelect = [this](const Searched &found) { toggle(found.first); };
}

void ContactSelectionViewController::setUpFooter()
{
    auto *footer = new Panel({.fill = theme::background, .lineAbove = true}, this);
    place(footer, [this] { return QRect(0, height() - footerHeight, width(), footerHeight); });
    footerScrollView = new ScrollView(footer, Qt::Horizontal);
    // The three gaps lie left of the heads, between them and the button, and right of the button.
    // The top pixel is left free for the panel's line.
    place(footerScrollView, [footer] {
        return QRect(theme::gap, 1, footer->width() - doneSize.width() - 3 * theme::gap, footerHeight - 1);
    });
    doneButton = new Button(text("ok"), {.size = 14}, footer);
    place(doneButton, [footer] {
        return QRect({footer->width() - theme::gap - doneSize.width(), (footerHeight - doneSize.height()) / 2},
                     doneSize);
    });
    connect(doneButton, &Button::clicked, this, &ContactSelectionViewController::doneAction);
}

void ContactSelectionViewController::fill(const QString &username, Cell &cell) const
{
    People::shared().show(username, *cell.person);
    // Asked first, because a locked name may be in selectedContacts as well and would otherwise
    // look like one that can be unticked.
    if (blockSelectedUsernames.contains(username))
        cell.tick->setPicture("contacts_member");
    else
        cell.tick->setPicture(selectedContacts.contains(username) ? "Selected" : "not-selected");
}

void ContactSelectionViewController::toggle(const QString &username)
{
    if (blockSelectedUsernames.contains(username))
        return;
    // removeOne both unticks and tells whether the name was there. With a and b ticked, tapping a
    // leaves b; tapping a again gives b, a, which keeps the order of choosing.
    const bool isNew = !selectedContacts.removeOne(username);
    if (isNew)
        selectedContacts << username;
    list->reload();
    searchController->reload();
    reloadFooterView();
    // Only after reloadFooterView, which has measured the row with the new head in it. Unticking
    // leaves the scroll position alone.
    if (isNew)
        footerScrollView->scrollToOffset(footerScrollView->lastOffset());
}

void ContactSelectionViewController::reloadFooterView()
{
    // Heads are reused by position: if the second of three is unticked, the third widget is
    // deleted and the second now shows the person who was third.
    while (heads.size() > selectedContacts.size())
        delete heads.takeLast();
    while (heads.size() < selectedContacts.size()) {
        heads << new CPRemarkImageView(footerScrollView->content());
        // The third head, for instance, starts at 2 * 58 = 116.
        heads.last()->setGeometry(int(heads.size() - 1) * headSide, -2, headSide, headSide);
        // Qt leaves a child hidden that is added to a parent already on screen.
        heads.last()->show();
    }
    for (qsizetype index = 0; index < heads.size(); ++index)
        People::shared().show(selectedContacts[index], *heads[index]);
    footerScrollView->measure();
    // Counts the locked heads as well: two of them and one new tick read as three, though one name
    // is handed back.
    doneButton->setText(heads.isEmpty() ? text("ok") : text("doneWithCount").arg(heads.size()));
}

void ContactSelectionViewController::doneAction()
{
    QStringList chosen = selectedContacts;
    chosen.removeIf([this](const QString &username) { return blockSelectedUsernames.contains(username); });
    // Emitted even when nobody is left, and before the screen goes, so that the receiver is called
    // while the chooser still exists.
    emit didFinishSelectedSources(chosen);
    navigation()->pop(false);
}
