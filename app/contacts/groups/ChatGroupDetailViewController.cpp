/*
 * Draws one group and carries out what the student does with it. The answer to the first fetch
 * sets isFetched, and from then on reloadDataSource fills the grid, the rows and the footer from
 * the shared chatGroup, not from the value in the answer. Adding, removing and blocking members
 * all end in didChangeMembers, which fetches again and redraws. Leaving and dissolving take
 * another path: their answer is handled even when the screen has gone by then.
 */
#include "app/contacts/groups/ChatGroupDetailViewController.h"

#include "app/common/views/MenuList.h"
#include "app/contacts/groups/ContactSelectionViewController.h"
#include "app/contacts/groups/GroupBansViewController.h"
#include "app/contacts/groups/GroupSettingViewController.h"
#include "app/contacts/groups/GroupSubjectChangingViewController.h"
#include "app/contacts/groups/HeadGrid.h"
#include "app/contacts/people/Engine.h"
#include "app/session/Notifications.h"
#include "app/session/People.h"
#include "platform/base/Texts.h"
#include "platform/ui/Touch.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/NavigationController.h"

namespace {

constexpr int buttonHeight = 42, buttonGap = 14;

CPGroupManager &groups() { return engine().groups; }

// Without a login there are no groups, whatever the student belongs to.
bool isLost(const CPGroupPtr &group)
{
    // The login is asked first because an empty list proves nothing without one. If the connection
    // drops while the student is leaving, this is false and the failure is still reported.
    return engine().chatManager.isLoggedIn() && !groups().groupList().contains(group);
}

}

// Members are initialised in the order of their declaration, so chatGroup has to stay above
// wasMember in the class, which looks it up in the list of groups.
ChatGroupDetailViewController::ChatGroupDetailViewController(const QString &groupId)
    : groupId(groupId), chatGroup(CPGroup::groupWithId(groupId)), wasMember(groups().groupList().contains(chatGroup))
{
}

void ChatGroupDetailViewController::viewDidLoad()
{
    setTitle(text("title.groupDetail"));
    list = new MenuList(this);
    grid = new HeadGrid(list);
    list->setHeader(grid);
    // An empty function means that the press does nothing: between the heads, on the student's own
    // head, or when the student is not the owner. The owner is read at the press, so a change
    // since the screen opened counts.
    onLongPress(grid, [this](QPoint at) -> std::function<void()> {
        const QString username = grid->personAt(at);
        if (username.isEmpty() || isOwnUsername(username) || !isOwnUsername(chatGroup->owner()))
            return {};
        return [=, this] { deleteContactBegin(username); };
    });
    // Comes last because the answer draws into list and grid.
    fetchGroupInfo();
}

// Draws before the first answer too, with the group's id but a blank member count, and again on
// the way back from a pushed screen that may have changed the group.
void ChatGroupDetailViewController::viewWillAppear() { reloadDataSource(); }

void ChatGroupDetailViewController::fetchGroupInfo()
{
    const auto fetched = [this](const CPGroupResult &group) {
        // An answer without a group counts as a failure, even if it carries no error. isFetched
        // then stays false, so the button to leave or dissolve does not appear.
        if (group.error || !group.value)
            return showHint(text("group.fetchInfoFail"));
        isFetched = true;
        reloadDataSource();
    };
    groups().asyncFetchGroupInfo(groupId, this, withHud(text("loadData"), fetched));
}

void ChatGroupDetailViewController::reloadDataSource()
{
    // Before the first answer this is false without the owner being read, so an owner is treated
    // as an ordinary member until then.
    const bool isOwner = isFetched && isOwnUsername(chatGroup->owner());
    if (isFetched) {
        // The owner may add people under every style, other members only under MembersInvite.
        // Whoever may not gets an empty function in place of the action.
        const bool mayAdd = isOwner || chatGroup->groupSetting().groupStyle == CPGroupStyle::MembersInvite;
        grid->setPeople(chatGroup->occupants());
        grid->setAdding(mayAdd ? [this] { addContact(); } : std::function<void()>());
    }
    showRows(isOwner);
    refreshFooterView(isOwner);
}

void ChatGroupDetailViewController::showRows(bool isOwner)
{
    // The first draw can come here without chatGroup having been touched, so a missing group has
    // to be caught before the count is made.
    if (!chatGroup)
        return;
    // With 12 members and room for 200 this reads "12 / 200". It is put together on every draw but
    // shown only once isFetched is set.
    const QString count =
        QString("%1 / %2").arg(chatGroup->occupants().size()).arg(chatGroup->groupSetting().groupMaxUsersCount);
    QList<MenuList::Row> ways{
        {{}, text("title.groupSetting"), [this] { navigation()->push(new GroupSettingViewController(chatGroup)); }},
        {{}, text("title.groupSubjectChanging"), [this] {
             navigation()->push(new GroupSubjectChangingViewController(chatGroup));
         }}};
    if (isOwner)
        ways.append(
            {{}, text("title.groupBlackList"), [this] { navigation()->push(new GroupBansViewController(chatGroup)); }});
    list->setGroups({{{{.title = text("group.id"), .detail = {{groupId}}},
                       {.title = text("group.occupantCount"), .detail = {{isFetched ? count : QString()}}}},
                      isOwner ? text("group.howToRemove") : QString()},
                     {ways}});
}

void ChatGroupDetailViewController::refreshFooterView(bool isOwner)
{
    auto *footer = new QWidget(list);
    // Leaves room for both buttons even while one is missing: 2 * 42 + 4 * 14 = 140. The tops are
    // at 21 and 21 + 56 = 77, and the second button ends at 119, which leaves 21 below as above.
    footer->resize(width(), 2 * buttonHeight + 4 * buttonGap);
    const auto addButton = [&](int line, const char *title, const ButtonLook &look, std::function<void()> tapped) {
        auto *button = new Button(text(title), look, footer);
        const int top = buttonGap * 3 / 2 + line * (buttonHeight + buttonGap);
        place(button, [=] { return QRect(theme::margin, top, footer->width() - 2 * theme::margin, buttonHeight); });
        onTap(button, std::move(tapped));
    };
    addButton(0, "group.removeAllMessages", outlinedButton, [this] { clearAction(); });
    if (isFetched)
        addButton(1, isOwner ? "group.destroy" : "group.leave", {.fill = theme::danger},
                  [=, this] { endMembership(isOwner); });
    list->setFooter(footer);
}

void ChatGroupDetailViewController::addContact()
{
    // The present members go along so that the chooser shows them as ticked and locked and leaves
    // them out of what it hands back.
    auto *chooser = new ContactSelectionViewController(chatGroup->occupants());
    connect(chooser, &ContactSelectionViewController::didFinishSelectedSources, this,
            &ChatGroupDetailViewController::addOccupants);
    navigation()->push(chooser);
}

void ChatGroupDetailViewController::addOccupants(const QStringList &usernames)
{
    // The chooser also reports when nobody new was ticked, and then there is nothing to send.
    if (usernames.isEmpty())
        return;
    showHud(text("group.addingOccupant"));
    // Both texts go in with one call of arg, so a "%2" inside the user name is not taken for the
    // place of the subject.
    const QString welcome = text("group.somebodyInvite").arg(ownUsername(), chatGroup->groupSubject());
    groups().asyncAddOccupants(usernames, groupId, welcome, this, [this](const CPGroupResult &group) {
        didChangeMembers(group.error ? text("group.addOccupantFail") : QString());
    });
}

void ChatGroupDetailViewController::deleteContactBegin(const QString &username)
{
    const auto ended = [this](const CPGroupResult &group) {
        // Success and failure share one path: didChangeMembers takes an empty text as success, and
        // without an error the description of a default CPError is passed.
        didChangeMembers(group.error.value_or(CPError()).description);
    };
    // The number follows the order of .choices below: 0 removes, 1 blocks. Whoever reorders them
    // has to change this test and .destructive as well.
    const auto chosen = [=, this](int choice) {
        showHud(text(choice == 0 ? "group.removingOccupant" : "group.ban.adding"));
        if (choice == 0)
            groups().asyncRemoveOccupants({username}, groupId, this, ended);
        else
            groups().asyncBlockOccupants({username}, groupId, this, ended);
    };
    ActionSheet{.title = People::shared().nameOf(username),
                .choices = {text("delete"), text("friend.block")},
                .chosen = chosen,
                .destructive = 0}
        .show(this);
}

// Others may have come or gone meanwhile, and of several newcomers some may be in although it failed.
void ChatGroupDetailViewController::didChangeMembers(const QString &failure)
{
    if (!failure.isEmpty())
        showHint(failure);
    // Draws at once from what chatGroup holds now, and again after the fetch. The answer's error
    // is ignored on purpose: the HUD that the caller put up must go either way, and the last known
    // members stay.
    reloadDataSource();
    groups().asyncFetchGroupInfo(groupId, this, [this](const CPGroupResult &) {
        hideHud();
        reloadDataSource();
    });
}

void ChatGroupDetailViewController::clearAction()
{
    const auto chosen = [this](int button, const QStringList &) {
        // Button 1 is "ok" in the order of the titles below; "cancel" is 0 and changes nothing.
        // The messages are not deleted here, the signal only asks for it.
        if (button == 1)
            emit Notifications::instance().RemoveAllMessages(groupId);
    };
    Alert{text("prompt"), text("sureToDelete"), {text("cancel"), text("ok")}, chosen}.show(this);
}

void ChatGroupDetailViewController::endMembership(bool isOwner)
{
    showHud(text(isOwner ? "group.destroy" : "group.leave"));
    // Captures no bare this, since the answer may come after the screen is deleted: the QPointer
    // is null then, while group and wasMember are copies that still serve isLost. For example, a
    // member who was removed a moment before tapping "leave" gets an error, but the group is
    // missing from the list, so it passes for success.
    const auto ended = [isOwner, screen = QPointer(this), group = chatGroup,
                        wasMember = wasMember](const CPGroupResult &result) {
        if (screen)
            screen->hideHud();
        // Who was removed meanwhile is refused, but has left all the same.
        if (result.error && !(wasMember && isLost(group)))
            showHint(text(isOwner ? "group.destroyFail" : "group.leaveFail"));
        else if (screen && !screen->isRemoved())
            emit Notifications::instance().ExitGroup(); // otherwise the engine tells which chat has to close
    };
    // The manager, not the screen, is handed over as the receiver, so that a failure is still
    // reported to a student who has moved on.
    if (isOwner)
        groups().asyncDestroyGroup(groupId, &groups(), ended);
    else
        groups().asyncLeaveGroup(groupId, &groups(), ended);
}
