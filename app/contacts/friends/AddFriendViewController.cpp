#include "app/contacts/friends/AddFriendViewController.h"

#include "app/common/RegularHelp.h"
#include "app/common/VUDFileHelper.h"
#include "app/common/XGHelper.h"
#include "app/common/search/CPSearchBar.h"
#include "app/common/views/XGNoDataView.h"
#include "app/contacts/friends/AddFriendCell.h"
#include "app/contacts/lists/SearchedList.h"
#include "app/contacts/people/Engine.h"
#include "app/net/Confirmation.h"
#include "app/net/XGAsyncRequestManager.h"
#include "platform/base/Texts.h"
#include "platform/ui/controls/TextField.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Steps.h"

void AddFriendViewController::viewDidLoad()
{
    setTitle(text("friend.add"));
    auto *searched = new SearchedList(this);
    textField = searched->searchBar->field();
    textField->setPlaceholderText("姓名/昵称/账号");
    textField->setFocus();
    connect(searched->searchBar, &SearchBar::searched, this, &AddFriendViewController::searchAction);

    list = searched;
    list->setLook({.highlights = false});
    list->setEmptyView(new XGNoDataView("nodata_friends", text("friend.howToSearch")));
    list->rowCount = [this] { return int(dataSource.size()); };
    list->showRows<AddFriendCell>([this](int row, AddFriendCell &cell) {
        const Person &person = dataSource[row];
        cell.person->fill(person.displayName(), "person_tovani", person.pic);
        cell.clickbtn = [this, person] { clickbtn(person); };
    });
}

void AddFriendViewController::searchAction()
{
    if (textField->text().isEmpty())
        return;
    if (XGHelper::isEmpty(textField->text()))
        return Alert{.title = text("prompt"), .message = "请输入搜索关键字"}.show(this);
    const auto answered = [this](const Reply &reply) {
        if (!reply.isAccepted())
            return api().showProgressHUDWith(reply);
        dataSource.clear();
        for (const QVariant &row : reply.rows()) {
            const auto at = [user = row.toMap()](const char *key) { return user[key].toString().trimmed(); };
            dataSource << Person{at("name"), at("full_name"), at("user_code"), at("pic")};
        }
        list->setEmptyView(new XGNoDataView("nodata_search", text("friend.nobodyFound")));
        list->reload();
    };
    api().stu_searchFriendsWithmark(RegularHelp::accountOf(textField->text()),
                                    {this, withHud(text("searching"), answered)});
}

void AddFriendViewController::clickbtn(const Person &person)
{
    const CPBuddyManager &contacts = engine().contacts;
    const QString ownCode = settings().value(keys::own).toMap().value("user_code").toString();
    if (contacts.buddyList().contains(CPBuddy{person.user_code}))
        Alert{.title = text("friend.repeat").arg(person.displayName())}.show(this);
    else if (contacts.hasSendBuddyRequest(person.user_code))
        Alert{.title = text("friend.repeatApply").arg(person.displayName())}.show(this);
    else if (isOwnUsername(person.user_code) || (!ownCode.isEmpty() && person.user_code == ownCode))
        Alert{.message = "不能添加自己为好友"}.show(this);
    else
        showMessageAlertView(person);
}

void AddFriendViewController::showMessageAlertView(const Person &person)
{
    const auto chosen = [=, this](int button, const QStringList &fields) {
        if (button == 1)
            sendFriendApply(person,
                            fields[0].isEmpty() ? text("friend.somebodyInvite").arg(person.displayName()) : fields[0]);
    };
    Alert{{}, text("saySomething"), {text("cancel"), text("ok")}, chosen, {Alert::Field()}}.show(this);
}

void AddFriendViewController::sendFriendApply(const Person &person, const QString &message)
{
    if (person.name.isEmpty())
        return;
    const auto answered = [this](const Reply &reply) {
        if (!isConfirmed(reply))
            return showHint(reply.failureText());
        showHint(text("friend.sendApplySuccess"));
        goBack(*this);
    };
    api().stu_AddFriendsWithName(person.name, message, {this, withHud(text("friend.sendApply"), answered)});
}
