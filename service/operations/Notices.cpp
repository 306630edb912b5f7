/*
 * Serves texts from the content, help pages from the program's resources, and the list of pushes
 * with their read marks. Pushes come from two places, the shared record and the content, which
 * pushes() joins for both listing and marking. Read marks belong to a device, not to a student:
 * they are kept in the shared table "read" under the device token, as an object from push id to
 * the value sent.
 */
#include "service/world/Operation.h"

#include <QFile>

namespace service {
namespace {

// A kind the content lacks gives an undefined value; its toArray() is empty, so pushes() then
// returns just those from the shared record.
QJsonValue notices(Call &call, const QString &kind) { return call.world.store.content("notices")[kind]; }

// Help articles are pages of their own: the agreement (4), tutoring (5) and the rules of the points (8).
Result showHelp(Call &call)
{
    // The id goes through number(), so the page name is built from a number and not from the text
    // sent: 4 opens help-4.html. A number without a page fails to open and is refused.
    QFile page(QString(":/service/pages/help-%1.html").arg(call.number("id")));
    if (!page.open(QFile::ReadOnly))
        return {Refused, "没有找到该内容"};
    return QJsonArray{QJsonObject{{"id", call.number("id")}, {"content", QString::fromUtf8(page.readAll())}}};
}

// Pushes sent by hand stand above those that the content begins with.
QJsonArray pushes(Call &call)
{
    QJsonArray list = newestFirst(call.world.store.shared.table("pushes"));
    for (const auto &push : notices(call, "pushes").toArray())
        list.append(push);
    return list;
}

Result listPushes(Call &call)
{
    const QJsonObject read = call.world.store.shared.entry("read", call["device_token"]);
    QJsonArray list;
    int unread = 0;
    for (const auto &value : pushes(call)) {
        QJsonObject push = value.toObject();
        // A push without a mark from this device ends up as null, and null is what counts as
        // unread. Any stored mark, whatever its text, counts as read.
        push["isread"] = read.value(push["id"].toString());
        if (push["isread"].isUndefined())
            push["isread"] = QJsonValue::Null;
        unread += push["isread"].isNull();
        list.append(push);
    }
    // The unread count covers the whole list, while "results" holds one page of it.
    return QJsonObject{{"results", call.page(list)}, {"pager", QJsonArray{QJsonObject{{"notRead", unread}}}}};
}

Result readPush(Call &call)
{
    // The push id must be a JSON string to match, since the request field is text and no
    // conversion takes place.
    for (const auto &push : pushes(call))
        if (push.toObject()["id"] == call["id"]) {
            // The device's marks are stored as one entry, so they are read, extended and written
            // back whole; writing the new mark alone would risk those of other pushes.
            QJsonObject read = call.world.store.shared.entry("read", call["device_token"]);
            read[call["id"]] = call["is_read"];
            call.world.store.shared.setEntry("read", call["device_token"], read);
            return push.toObject();
        }
    return {Refused, "该消息不存在"};
}

}

const Operations noticeOperations{
    {"/user/register/teacherSysMsg", [](Call &call) -> Result { return notices(call, "system"); }},
    {"/user/helpinfo/get_detail", showHelp, Operation::Anybody},
    {"/version_permissions", [](Call &call) -> Result { return notices(call, "permissions"); }, Operation::Anybody},
    {"/version_permissions/getVersion", [](Call &call) -> Result { return notices(call, "tutoring"); }},
    {"/optimize/optimize/fragList", [](Call &call) -> Result { return notices(call, "start"); }, Operation::Anybody},
    {"/debris/frag/lists", [](Call &call) -> Result { return notices(call, "start"); }, Operation::Anybody},
    {"/user/myinfo/getJpushList", listPushes, Operation::Anybody},
    {"/user/myinfo/pushIsRead", readPush, Operation::Anybody},
};

}
