#include "app/chat/tab/ChatListViewController.h"

#include "app/chat/tab/ChatListCell.h"
#include "app/common/Today.h"
#include "app/common/search/CPSearchBar.h"
#include "app/common/search/CPSearchDisplayController.h"
#include "app/session/Destinations.h"
#include "app/session/Notifications.h"
#include "app/session/People.h"
#include "app/session/Session.h"
#include "messaging/Chirpa.h"
#include "messaging/xmpp/XMPPManager.h"
#include "platform/base/Background.h"
#include "platform/base/Configuration.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/controls/Panel.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/NavigationController.h"

namespace {

constexpr int headerHeight = 44;

CPChatManager &chat() { return Chirpa::sharedInstance().chatManager; }

// Also when the service was out of reach at the start, and so none was tried, and while it is tried again.
bool hasLoginFailed()
{
    const auto state = chat().loginState();
    return session::isSignedIn()
        && (state == CPChatManager::LoginState::LoggedOut
            || (state == CPChatManager::LoginState::LoggingIn && session::isTryingAgain()));
}

QString idOf(const ConversationSummary &summary)
{
    const ConversationId id = summary.conversation->conversationId();
    return QString::number(int(id.type)) + id.name;
}

QWidget *makeNetworkStateView(QWidget *parent)
{
    auto *strip = new Panel({.fill = {0xff, 0xe3, 0xe3}}, parent);
    (new PictureView("messageSendFail", strip))->setGeometry(theme::gap, (headerHeight - 20) / 2, 20, 20);
    place(new Label({}, {.size = theme::detail, .colour = theme::text}, strip),
          [strip] { return strip->rect().adjusted(35, 0, -theme::gap, 0); });
    place(strip, [parent] { return QRect(0, CPSearchBar::barHeight, parent->width(), headerHeight); });
    strip->hide();
    return strip;
}

// Removes the conversations of chat rooms that were left and those without a message, and answers how many.
int tidy()
{
    Conversations &all = chat().conversations;
    QList<ConversationId> rooms;
    int removed = 0;
    for (const CPConversationPtr &conversation : all.conversations()) {
        if (conversation->conversationType() == CPMessageType::ChatRoom)
            rooms.append(conversation->conversationId());
        else if (!conversation->latestMessage())
            removed += all.removeConversationIfEmpty(conversation->conversationId());
    }
    for (const CPChatroomPtr &room : Chirpa::sharedInstance().chatrooms.joinedChatrooms())
        rooms.removeAll({room->chatroomId(), CPMessageType::ChatRoom});
    return removed + all.removeConversationsByChatters(rooms, true, true);
}

QString nickNameWithChatter(const QString &chatter) { return chatter; }

// The same for all.
QString avatarWithChatter(const QString &)
{
    return QUrl(configuration::text("website")).resolved({"/static/img/student.png"}).toString();
}

}

void ChatListViewController::viewDidLoad()
{
    auto *searchBar = new CPSearchBar(this);
    networkStateView = makeNetworkStateView(this);
    setupList();
    searchController = new CPSearchDisplayController<ConversationSummary>(
        searchBar, tableView, [this] { return dataSource; }, &ConversationSummary::searched);
    searchController->rowHeight = tableView->rowHeight;
    searchController->showRows<ChatListCell>(
        [this](int row, ChatListCell &cell) { cell.fill(searchController->resultsSource[row]); });
    searchController->idOf = [this](ListIndex index) { return idOf(searchController->resultsSource[index.row]); };
    searchController->didSelect = [this](const ConversationSummary &summary) { open(summary); };
    followEngine();
}

void ChatListViewController::setupList()
{
    tableView = new ListView(this);
    place(tableView, [this] { return rect().adjusted(0, CPSearchBar::barHeight, 0, 0); });
    tableView->setEmptyView(new XGNoDataView("nodata_answer", text("message.none")));
    tableView->rowCount = [this] { return int(dataSource.size()); };
    tableView->rowHeight = [](int) { return ChatListCell::rowHeight(); };
    tableView->showRows<ChatListCell>([this](int row, ChatListCell &cell) { cell.fill(dataSource[row]); });
    tableView->idOf = [this](ListIndex index) { return idOf(dataSource[index.row]); };
    tableView->tapped = [this](int row) { open(dataSource[row]); };
    tableView->rowActions = [this](ListIndex index) -> QList<ListView::RowAction> {
        // By its id: another conversation may have moved into the row before the tap.
        const ConversationId chatter = dataSource[index.row].conversation->conversationId();
        return {{text("delete"), theme::danger, [this, chatter](int, int) { remove(chatter); }}};
    };
    tableView->pulled = [this] {
        if (hasLoginFailed())
            session::enterMessaging();
        viewWillAppear();
        tableView->endRefresh();
    };
}

void ChatListViewController::followEngine()
{
    refreshing.setSingleShot(true);
    refreshing.setInterval(50);
    refreshing.callOnTimeout(this, &ChatListViewController::refreshDataSource);
    const auto follow = [this](const auto *sender, auto... events) {
        (connect(sender, events, this,
                 [this] {
                     if (isOnScreen() && !refreshing.isActive())
                         refreshing.start();
                 }),
         ...);
    };
    follow(&chat(), &ChatCore::didUpdateConversationList, &ChatCore::didUnreadMessagesCountChanged,
           &ChatCore::didReceiveOfflineMessages, &ChatCore::didSendMessage, &ChatCore::didConnectionStateChanged,
           &ChatCore::didLoginWithInfo);
    follow(&chat().link, &XMPPManager::streamDidClose, &XMPPManager::streamDidAuthenticate);
    follow(&Chirpa::sharedInstance().groups, &GroupEvents::didUpdateGroupList, &GroupEvents::didLeaveGroup);
    follow(&Notifications::instance(), &Notifications::loginStateChange, &Notifications::insertCallMessage);
    follow(&People::shared(), &People::changed);
    connect(&Today::instance(), &Today::changed, this, [this] {
        tableView->reload();
        searchController->reload();
    });
}

void ChatListViewController::viewWillAppear()
{
    People::shared().refresh();
    refreshDataSource();
}

void ChatListViewController::refreshDataSource()
{
    if (!tableView)
        return;
    const QList<CPConversationPtr> all =
        session::ownsMessaging() ? chat().conversations.conversations() : QList<CPConversationPtr>();
    if (!all.isEmpty() && !std::exchange(isTidied, true))
        removeEmptyConversationsFromDB();
    QStringList people;
    for (const CPConversationPtr &conversation : all)
        if (!conversation->isGroup())
            people << conversation->chatter();
    People::shared().want(people);
    QList<ConversationSummary> rows;
    rows.reserve(all.size());
    for (const CPConversationPtr &conversation : all)
        rows.emplace_back(conversation);
    std::ranges::sort(rows, [](const ConversationSummary &one, const ConversationSummary &other) {
        return std::tie(other.timestamp, one.name) < std::tie(one.timestamp, other.name);
    });
    showNetworkState();
    if (rows == dataSource)
        return;
    dataSource = rows;
    tableView->reload();
    searchController->search();
}

void ChatListViewController::showNetworkState()
{
    const bool isDown = !chat().hasNetwork() || hasLoginFailed() || (chat().isLoggedIn() && !chat().isConnected());
    const bool isSignedOut = chat().hasNetwork() && hasLoginFailed();
    networkStateView->findChild<Label *>()->setText(text(isSignedOut ? "message.signedOut" : "network.disconnection"));
    if (isDown != networkStateView->isHidden())
        return;
    networkStateView->setVisible(isDown);
    place(tableView,
          [this, isDown] { return rect().adjusted(0, CPSearchBar::barHeight + (isDown ? headerHeight : 0), 0, 0); });
}

void ChatListViewController::removeEmptyConversationsFromDB()
{
    inBackground(tidy, this, [this](int removed) {
        if (removed > 0)
            refreshDataSource();
    });
}

ChatOpening ChatListViewController::openingOf(const QString &chatter, CPMessageType type)
{
    return {.chatter = chatter,
            .conversationType = type,
            .title = ConversationSummary::nameOf(chatter, type),
            .delelgate = {nickNameWithChatter, avatarWithChatter}};
}

void ChatListViewController::open(const ConversationSummary &summary)
{
    navigation()->push(destinations::chat(
        {.chatter = summary.conversation->chatter(), .conversationType = summary.conversation->conversationType()}));
}

void ChatListViewController::remove(const ConversationId &chatter)
{
    const auto erase = [chatter] { return chat().conversations.removeConversationByChatter(chatter, true, true); };
    inBackground(erase, this, [this](bool isRemoved) {
        if (!isRemoved)
            hints::showError(text("conversation.deleteFail"));
        refreshDataSource();
    });
}
