#include "app/contacts/friends/ContactsViewController.h"

#include "app/contacts/friends/ApplyViewController.h"
#include "app/contacts/groups/GroupListViewController.h"
#include "app/contacts/lists/SearchedList.h"
#include "app/contacts/people/Engine.h"
#include "app/contacts/rooms/MyChatroomListViewController.h"
#include "app/net/Confirmation.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/session/ChatOpening.h"
#include "app/session/Destinations.h"
#include "app/session/FriendRequests.h"
#include "app/session/People.h"
#include "app/session/Session.h"
#include "messaging/chat/Asking.h"
#include "platform/base/Texts.h"
#include "platform/ui/Touch.h"
#include "platform/ui/controls/Badge.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/NavigationController.h"

namespace {

constexpr char assistant[] = "Tovani小秘书";
constexpr char plainHead[] = "person_tovani";
constexpr int longestNoteName = 10;

struct Entry {
    const char *picture;
    const char *title;
    ViewController *(*screen)();
};

template <typename Screen>
ViewController *make()
{
    return new Screen;
}

// The first section. Its first row has the badge.
constexpr Entry entries[] = {
    {"msg_apply", "好友申请", make<ApplyViewController>},
    {"msg_notice", "系统通知", destinations::systemMessages},
    {"contacts_groups", "群组", make<GroupListViewController>},
    {"contacts_chatrooms", "聊天室", make<MyChatroomListViewController>},
};

class EntryCell : public BaseTableViewCell
{
public:
    using BaseTableViewCell::BaseTableViewCell;

    Badge *const badge = new Badge(this);

protected:
    void resizeEvent(QResizeEvent *event) override
    {
        BaseTableViewCell::resizeEvent(event);
        badge->moveCentre(picture()->geometry().topRight() + QPoint(-2, 3));
    }
};

People &people() { return People::shared(); }

// Why nobody is listed, if so. Only the service's answer tells.
QString emptyNote()
{
    if (people().areFriendsKnown())
        return text("friend.none");
    return session::isSignedIn() && !people().isAsking() ? text("friend.notLoaded") : QString();
}

const char *faultOfNoteName(const QString &name)
{
    if (name.isEmpty())
        return "备注名不能为空";
    if (name.size() > longestNoteName)
        return "备注名不能超过十个字符";
    return name.contains(' ') ? "备注不能为空格" : nullptr;
}

void tell(const char *message) { Alert{.title = text("prompt"), .message = text(message)}.show(); }

}

void ContactsViewController::viewDidLoad()
{
    setUpList();
    setUpSearch();
    observe();
    reloadDataSource();
    sortDataArray();
}

void ContactsViewController::setUpList()
{
    list = new SearchedList(this);
    list->sectionCount = [this] { return 1 + dataSource.count; };
    list->rowsIn = [this](int section) { return section ? dataSource.rowsIn(section - 1) : int(std::size(entries)); };
    list->sectionTitle = [this](int section) { return section ? dataSource.header(section - 1) : QString(); };
    list->indexLetters = [this] {
        return contactsSource.isEmpty() ? QStringList() : QStringList{""} + dataSource.titles();
    };

    list->kindAt = [](ListIndex index) { return index.section ? 1 : 0; };
    list->showRows<EntryCell>([](int row, EntryCell &cell) {
        cell.fill(entries[row].title, entries[row].picture);
        cell.badge->setCount(row == 0 ? FriendRequests::shared().untreatedCount() : 0);
    });
    list->showRows<BaseTableViewCell>([this](ListIndex index, BaseTableViewCell &cell) {
        const MyBuddy buddy = friendAt(index);
        cell.fill(buddy.totalname(), plainHead, buddy.picture);
    });

    list->idOf = [this](ListIndex index) {
        return index.section ? friendAt(index).user_code : QString::number(index.row);
    };
    list->tappedAt = [this](ListIndex index) {
        if (index.section)
            openChat(friendAt(index));
        else
            push(entries[index.row].screen());
    };
    list->rowActions = [this](ListIndex index) {
        return index.section ? actionsFor(friendAt(index)) : QList<ListView::RowAction>();
    };
    list->pulled = [this] { reloadDataSource(); };
    onLongPress(list, [this](QPoint at) -> std::function<void()> {
        const auto index = list->indexAt(at);
        if (!index || !index->section || isOwnUsername(friendAt(*index).user_code))
            return {};
        return [this, buddy = friendAt(*index)] { offerBlock(buddy); };
    });
}

void ContactsViewController::setUpSearch()
{
    searchController = new CPSearchDisplayController<MyBuddy>(
        list->searchBar, list, [this] { return contactsSource; }, &MyBuddy::totalname);
    searchController->showRows<BaseTableViewCell>([this](int row, BaseTableViewCell &cell) {
        const MyBuddy &buddy = searchController->resultsSource[row];
        cell.fill(buddy.totalname(), plainHead, buddy.picture);
    });
    searchController->idOf = [this](ListIndex index) { return searchController->resultsSource[index.row].user_code; };
    searchController->didSelect = [this](const MyBuddy &buddy) { openChat(buddy); };
}

void ContactsViewController::observe()
{
    connect(&people(), &People::changed, this, &ContactsViewController::sortDataArray);
    connect(&engine().contacts, &CPBuddyManager::didUpdateBlockedList, this, &ContactsViewController::sortDataArray);
    connect(&FriendRequests::shared(), &FriendRequests::changed, this, [this] { list->reloadRow({0, 0}); });
}

void ContactsViewController::reloadDataSource()
{
    people().load({this, [this](const Reply &reply) {
                       list->endRefresh();
                       if (!reply.isAccepted())
                           api().showProgressHUDWith(reply);
                   }});
    FriendRequests::shared().load();
}

void ContactsViewController::sortDataArray()
{
    const QStringList blocked = engine().contacts.blockedList();
    contactsSource = people().friends();
    contactsSource.removeIf(
        [&](const MyBuddy &buddy) { return blocked.contains(buddy.user_code) || buddy.nickname == assistant; });
    dataSource = {contactsSource, [this](const MyBuddy &buddy) { return dataSource.initialOf(buddy.totalname()); }};
    list->setNote(contactsSource.isEmpty() ? emptyNote() : QString());
    searchController->search();
}

void ContactsViewController::push(ViewController *screen)
{
    screen->setHidesTabBar(true);
    navigation()->push(screen);
}

void ContactsViewController::openChat(const MyBuddy &buddy)
{
    if (isOwnUsername(buddy.user_code))
        return tell("friend.notChatSelf");
    push(destinations::chat({.chatter = buddy.user_code}));
}

QList<ListView::RowAction> ContactsViewController::actionsFor(const MyBuddy &buddy)
{
    return {{"备注", theme::text, [=, this](int, int) { askNoteName(buddy); }},
            {"删除", theme::danger, [=, this](int, int) { deleteFriend(buddy); }}};
}

// The service is asked first: the end of the contact in the engine takes the messages with it, and cannot be undone.
void ContactsViewController::deleteFriend(const MyBuddy &buddy)
{
    if (isOwnUsername(buddy.user_code))
        return tell("friend.notDeleteSelf");
    if (const CPOutcome error = asking::checkLink(engine().chatManager))
        return showHint(text("deleteFailed").arg(error->description));
    const auto deleted = [this, code = buddy.user_code](const Reply &) {
        workerPool()->start([code] {
            engine().contacts.removeBuddy(code, true);
            engine().chatManager.conversations.removeConversationByChatter(code, true, true);
        });
        people().remove(code);
        people().load();
    };
    api().stu_DeleteFriendsWithfriend_id(buddy.friend_id, waitingForYes(text("wait"), this, deleted));
}

void ContactsViewController::askNoteName(const MyBuddy &buddy)
{
    const auto chosen = [=, this](int button, const QStringList &fields) {
        if (button == 1)
            setNoteName(buddy, fields[0]);
    };
    Alert{"修改备注",
          "请输入您要修改的备注名",
          {text("cancel"), text("ok")},
          chosen,
          {{.placeholder = buddy.totalname()}}}
        .show(this);
}

void ContactsViewController::setNoteName(const MyBuddy &buddy, const QString &name)
{
    if (const char *fault = faultOfNoteName(name))
        return hints::showError(fault);
    MyBuddy renamed = buddy;
    renamed.note_name = name;
    const auto agreed = [renamed](const Reply &) {
        people().change(renamed);
        people().load();
    };
    api().stu_fixFriendsWithfriend_id(buddy.friend_id, name, waitingForYes(text("wait"), this, agreed));
}

void ContactsViewController::offerBlock(const MyBuddy &buddy)
{
    const auto block = [this, code = buddy.user_code](int) {
        const auto answered = withHud(text("wait"), [](const CPOutcome &error) {
            if (error)
                showHint(error->description);
        });
        engine().contacts.asyncBlockBuddy(code, CPRelationship::Both, this, answered);
    };
    ActionSheet{.title = buddy.totalname(), .choices = {text("friend.block")}, .chosen = block, .destructive = 0}.show(
        this);
}
