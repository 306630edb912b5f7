#include "service/base/Friendship.h"
#include "service/world/Operation.h"

#include <QDateTime>

namespace service {
namespace {

const QString UntreatedAnswer = "0", AcceptedAnswer = "1";

const Person robot(QJsonObject{{"uid", "1"},
                               {"username", "bot"},
                               {"full_name", "回声机器人"},
                               {"nick", "回声机器人"},
                               {"letter", "H"},
                               {"pic", "{service}/pictures/avatars/robot.png"}});

QJsonObject friendCard(const Person &person, const QJsonObject &friendship)
{
    return {{"id", person.uid()},
            {"friend_id", person.uid()},
            {"uuid", person.uid()},
            {"user_code", person["username"]},
            {"full_name", person.name()},
            {"nickname", person.text("nick")},
            {"note_name", friendship["note_name"]},
            {"picture", person.text("pic")},
            {"first_letter", person.text("letter")},
            {"can_invite", "1"},
            {"is_del", "0"}};
}

Result listFriends(Call &call)
{
    QJsonArray friends;
    const QJsonObject table = call.student->table("friends");
    for (const QString &uid : table.keys())
        if (const Person *person = call.world.store.person(uid))
            friends.append(friendCard(*person, table[uid].toObject()));
    // Where there are samples, whoever is alone with one window has somebody to talk to.
    if (call.world.store.shared["hasSampleMessages"].toBool())
        friends.append(friendCard(robot, {{"note_name", ""}}));
    const Person &own = *call.student;
    return QJsonObject{
        {"detail", friends},
        {"own", QJsonObject{{"head_pic", own.text("pic")}, {"user_code", own["username"]}, {"full_name", own.name()}}}};
}

QJsonObject searchCard(const Person &person)
{
    return {{"pic", person.text("pic")},
            {"full_name", person.name()},
            {"name", person["username"]},
            {"nick", person.text("nick")},
            {"user_code", person["username"]}};
}

Result search(Call &call)
{
    QJsonArray found;
    const QString mark = call["mark"].trimmed();
    for (const Person *person : call.world.store.people())
        if (!mark.isEmpty()
            && (person->text("full_name").contains(mark) || person->text("nick").contains(mark)
                || QStringList{person->text("username"), person->text("mobile")}.contains(mark)))
            found.append(searchCard(*person));
    return found;
}

void changeFriendship(Call &call, Person &other, bool exists)
{
    setFriendship(*call.student, other, exists);
    call.world.chatNews.friendship(call.student->text("username"), other.text("username"), exists);
}

// The id of the student's open request from that person.
QString openRequest(const Person &student, const QString &uid)
{
    const QJsonObject requests = student.table("requests");
    for (const QString &id : requests.keys())
        if (requests[id]["uid"] == uid && requests[id]["respond"] == UntreatedAnswer)
            return id;
    return {};
}

Result ask(Call &call)
{
    Person *other = call.world.store.withUserCode(call["name"]);
    if (!other || other == call.student)
        return {RequestIsOver, "没有找到该用户"};
    if (call.student->table("friends").contains(other->uid()))
        return {RequestIsOver, "你们已经是好友了"};
    if (!openRequest(*other, call.student->uid()).isEmpty())
        return {RequestIsOver, "您已经发送过申请，请等待对方确认"};
    other->addEntry("requests",
                    {{"uid", call.student->uid()},
                     {"request_msg", call["request_msg"]},
                     {"respond", UntreatedAnswer},
                     {"create_time", QDateTime::currentSecsSinceEpoch()}});
    call.world.chatNews.redNews(other->text("username"), "addFriend");
    return {};
}

Result listRequests(Call &call)
{
    QJsonArray list;
    for (const auto &value : newestFirst(call.student->table("requests"))) {
        QJsonObject request = value.toObject();
        const Person *person = call.world.store.person(request["uid"].toString());
        if (!person)
            continue;
        const QJsonObject card = searchCard(*person);
        for (const QString &key : card.keys())
            request[key] = card[key];
        request["record_id"] = request["id"];
        request["id"] = person->uid();
        list.append(request);
    }
    return list;
}

Result answerRequest(Call &call)
{
    const QString id = openRequest(*call.student, call["from_uid"]);
    Person *other = call.world.store.person(call["from_uid"]);
    if (id.isEmpty() || !other)
        return {RequestIsOver, "该好友申请已失效"};
    QJsonObject request = call.student->entry("requests", id);
    request["respond"] = call["respond"];
    request["Respond_time"] = QDateTime::currentSecsSinceEpoch();
    call.student->setEntry("requests", id, request);
    if (call["respond"] == AcceptedAnswer)
        changeFriendship(call, *other, true);
    return {};
}

Result deleteRequest(Call &call)
{
    return call.student->removeEntry("requests", call["id"]) ? Result() : Result(Refused, "该好友申请不存在");
}

Result rename(Call &call)
{
    if (call["friend_id"] == robot.uid())
        return {Refused, "回声机器人不能改名"};
    if (!call.student->table("friends").contains(call["friend_id"]))
        return {Refused, "你们还不是好友"};
    call.student->setEntry("friends", call["friend_id"], {{"note_name", call["note_name"]}});
    return {};
}

Result unfriend(Call &call)
{
    if (call["friend_id"] == robot.uid())
        return {Refused, "回声机器人不能删除"};
    Person *other = call.world.store.person(call["friend_id"]);
    if (!other || !call.student->table("friends").contains(other->uid()))
        return {Refused, "你们还不是好友"};
    changeFriendship(call, *other, false);
    return {};
}

// Several user codes come joined with commas; the reply is found by code.
Result describe(Call &call)
{
    QJsonObject people;
    for (const QString &code : call["f_user_code"].split(','))
        if (const Person *person = code == robot.text("username") ? &robot : call.world.store.withUserCode(code)) {
            QJsonObject card = searchCard(*person);
            card["mypic"] = call.student->text("pic");
            people[code] = card;
        }
    return people;
}

}

const Operations friendOperations{
    {"/student/personal/myfriends", listFriends},
    {"/user/search/search_in", search},
    {"/student/personal/addfriends", ask},
    {"/student/personal/willfriends", listRequests},
    {"/student/personal/acceptFriendsAct", answerRequest},
    {"/user/myinfo/delFriendRequest", deleteRequest},
    {"/student/personal/update_name", rename},
    {"/student/personal/delfriends", unfriend},
    {"/student/personal/friendinfo", describe},
};

}
