#include "app/contacts/friends/ApplyViewController.h"

#include "app/common/views/XGNoDataView.h"
#include "app/contacts/friends/ApplyFriendCell.h"
#include "app/contacts/people/Engine.h"
#include "app/net/Confirmation.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/session/FriendRequests.h"
#include "app/session/People.h"
#include "platform/base/Texts.h"
#include "platform/ui/Newcomer.h"
#include "platform/ui/screens/Layout.h"

namespace {

constexpr int requestIsOver = 3025;

FriendRequests &requests() { return FriendRequests::shared(); }

// The name in an application is the applicant's word, who could pass one of the student's groups off as another.
QString trueNameOf(const QString &groupId)
{
    const CPGroupPtr group = CPGroup::groupWithId(groupId);
    return group && !group->groupSubject().isEmpty() ? group->groupSubject() : groupId;
}

// It waits for the chat server, and gives the answer that stands: who is in the group is not refused any more.
CPResult<ApplyEntity::Answer> sendAnswer(const ApplyEntity &application, ApplyEntity::Answer answer)
{
    CPGroupManager &groups = engine().groups;
    const auto &[id, name, applicant] = std::tie(application.groupId, application.groupname, application.User_code);
    if (answer == ApplyEntity::Ignored)
        return {answer};
    if (answer == ApplyEntity::Refused) {
        const CPOutcome error = groups.rejectApplyJoinGroup(id, name, applicant, {});
        if (!error || error->errorCode != errors::GroupJoined.code)
            return {answer, error};
    }
    return {ApplyEntity::Accepted, groups.acceptApplyJoinGroup(id, name, applicant)};
}

// The request may be over because the student has accepted it: whom the service lists as a friend stays one.
void declineStranger(const ApplyEntity &request, ApplyEntity::Answer answer, const std::function<void()> &ended)
{
    const auto answered = [=](const Reply &reply) {
        ended();
        if (!reply.isAccepted())
            return api().showProgressHUDWith(reply);
        const QJsonValue friends = reply.response["results"]["detail"];
        const bool isFriend = std::ranges::any_of(
            MyBuddy::listFrom(friends), [&](const MyBuddy &buddy) { return buddy.user_code == request.User_code; });
        if (!isFriend && friends.isArray()) // else nothing is known
            workerPool()->start([=] { engine().contacts.rejectBuddyRequest(request.User_code); });
        requests().setAnswer(request, isFriend ? ApplyEntity::Accepted : answer);
    };
    People::shared().load({requests().asker(), answered});
}

void answerFriend(const ApplyEntity &request, ApplyEntity::Answer answer, const std::function<void()> &ended)
{
    const auto answered = [=](const Reply &reply) {
        if (reply.err_no() == requestIsOver)
            return declineStranger(request, answer, ended);
        ended();
        if (!isConfirmed(reply))
            return api().showProgressHUDWith(reply);
        requests().setAnswer(request, answer);
    };
    api().StuPersonAspectorRefusewithfrom_uid(request.userid.toLongLong(), request.User_code, answer,
                                              {requests().asker(), answered});
}

void answerApplicant(const ApplyEntity &request, ApplyEntity::Answer answer, const std::function<void()> &ended)
{
    inBackground([=] { return sendAnswer(request, answer); }, requests().asker(),
                 [=](const CPResult<ApplyEntity::Answer> &sent) {
                     ended();
                     if (sent.error)
                         ViewController::showHint(sent.error->description);
                     else
                         requests().setAnswer(request, sent.value);
                 });
}

void deleteRequest(const ApplyEntity &request)
{
    if (request.isForGroup())
        return requests().remove(request);
    const auto deleted = [request](const Reply &) { requests().remove(request); };
    api().delStuFriendReqWithID(request.record_id, waitingForYes(text("wait"), requests().asker(), deleted));
}

}

void ApplyViewController::viewDidLoad()
{
    setTitle("好友申请");
    list = new ListView(this);
    place(list, [this] { return rect(); });
    list->setLook({.highlights = false});
    list->rowCount = [this] { return int(dataSource.size()); };
    list->rowHeight = [](int) { return ApplyFriendCell::rowHeight; };
    list->showRows<ApplyFriendCell>([this](int row, ApplyFriendCell &cell) {
        cell.fill(dataSource[row]);
        cell.answered = [this, request = dataSource[row]](ApplyEntity::Answer answer) {
            agreeorrefuse(request, answer);
        };
    });
    list->idOf = [this](ListIndex index) {
        const ApplyEntity &request = dataSource[index.row];
        return request.record_id + request.groupId + request.User_code;
    };
    list->rowActions = [this](ListIndex index) { return actionsFor(dataSource.value(index.row)); };
    list->pulled = list->endReached = [this] { loadDataSourceFromLocalDB(); };
    connect(&People::shared(), &People::changed, this, &ApplyViewController::showRequests);
    connect(&requests(), &FriendRequests::changed, this, &ApplyViewController::showRequests);
    connect(&engine().groups, &GroupEvents::didUpdateGroupList, this, &ApplyViewController::showRequests);
    showRequests();
}

void ApplyViewController::showRequests()
{
    const QList<ApplyEntity> before = std::exchange(dataSource, requests().dataSource());
    const auto isNew = [&](const ApplyEntity &request) { return !before.contains(request); };
    if (!before.isEmpty() && std::ranges::any_of(dataSource, isNew))
        letBeSeen(list); // it may lie under the button that was to answer another
    QStringList usernames;
    for (const ApplyEntity &request : dataSource)
        if (request.isForGroup()) // any other comes with a name
            usernames << request.User_code;
    People::shared().want(usernames);
    for (ApplyEntity &request : dataSource) {
        const QString name = People::shared().nameOf(request.User_code);
        if (request.isForGroup() || (!name.isEmpty() && name != request.User_code))
            request.name = name;
        if (request.isForGroup())
            request.groupname = trueNameOf(request.groupId);
    }
    list->reload();
}

void ApplyViewController::loadDataSourceFromLocalDB()
{
    const auto answered = [this](const Reply &reply) {
        list->endRefresh();
        list->endLoading();
        if (reply.isAccepted())
            return list->setEmptyView(new XGNoDataView("nodata_friends", text("friend.noApply")));
        list->setEmptyView(XGNoDataView::retrying([this] { loadDataSourceFromLocalDB(); }));
        api().showProgressHUDWith(reply);
    };
    requests().load({this, answered});
}

QList<ListView::RowAction> ApplyViewController::actionsFor(const ApplyEntity &request)
{
    QList<ListView::RowAction> actions{{text("delete"), theme::danger, [=](int, int) { deleteRequest(request); }}};
    if (request.Respond == ApplyEntity::Untreated)
        actions.prepend({"忽略", theme::text, [=, this](int, int) { agreeorrefuse(request, ApplyEntity::Ignored); }});
    return actions;
}

void ApplyViewController::agreeorrefuse(const ApplyEntity &request, ApplyEntity::Answer answer)
{
    if (!requests().beginAnswer(request))
        return showHint(text("sendingApply"));
    showHud(text("sendingApply"));
    connect(requests().asker(), &QObject::destroyed, this, &ApplyViewController::hideHud); // no answer comes any more
    const auto ended = [=, screen = QPointer(this)] {
        requests().endAnswer(request);
        if (screen)
            screen->hideHud();
    };
    if (request.isForGroup())
        answerApplicant(request, answer, ended);
    else
        answerFriend(request, answer, ended);
}
