/*
 * Shows and edits the student's profile, takes feedback and grants points for signing in each day.
 * Profile data is read and written directly on the student's Person, while feedback goes to the
 * shared record together with the student's uid. Naming a school has a further effect: it can move
 * the student into a class.
 */
#include "service/world/Operation.h"

#include <QDate>

namespace service {
namespace {

// Both showing and editing run through these lists, so a key added here becomes visible and
// editable at once. The first are stored as sent, the second as numbers.
const QStringList texts{"pic", "full_name", "address", "school_t"},
    numbers{"sex", "province", "city", "county", "unit_id"};

Result showProfile(Call &call)
{
    const Person &student = *call.student;
    QJsonObject profile{{"user_code", student["username"]}, {"balance", student.balance().text()}};
    for (const QString &key : texts + QStringList{"mobile"})
        profile[key] = student.text(key);
    // A number that was never set is sent as null, which keeps it distinct from a stored 0.
    for (const QString &key : numbers)
        profile[key] = student.document.contains(key) ? student[key] : QJsonValue::Null;
    return profile;
}

// Whoever has named a school is in a class from then on, and gets its homework.
void enrol(Person &student)
{
    student.set("school_s", "1");
    // Only a student still in the class "新同学" is moved, so naming another school later leaves the
    // class as it is.
    if (student["class"] != "新同学")
        return;
    student.set("class", "初三(2)班");
    student.set("is_newcomer", true);
}

// Only what was sent changes: the school picker sends the school alone. A new name is the nickname too.
Result editProfile(Call &call)
{
    // Has to come before the loop below: once that has stored the new full name, the comparison
    // would find no difference and the nickname would stay old.
    if (const QString name = call["full_name"]; !name.isEmpty() && name != call.student->text("full_name"))
        call.student->set("nick", name);
    // Asks whether the field was sent, not whether it is empty, so a client can clear a text by
    // sending it empty.
    for (const QString &key : texts)
        if (call.request.fields.contains(key))
            call.student->set(key, call[key]);
    for (const QString &key : numbers)
        if (call.request.fields.contains(key))
            call.student->set(key, call.number(key));
    // Looks at the stored school after the changes, so one named in an earlier request counts too.
    if (!call.student->text("school_t").isEmpty())
        enrol(*call.student);
    return {};
}

Result takeFeedback(Call &call)
{
    if (call["content"].isEmpty())
        return {Refused, "请填写意见再提交哦!"};
    call.world.store.shared.addEntry("feedback", {{"uid", call.student->uid()}, {"content", call["content"]}});
    return {};
}

Result signToday(Call &call)
{
    const QString today = QDate::currentDate().toString(Qt::ISODate);
    // The date of the last signing is enough to allow one a day; it is the server's local date,
    // such as "2024-03-09".
    if (call.student->text("signed_on") == today)
        return {AlreadySigned, "今天已经签到过了"};
    call.student->set("signed_on", today);
    call.student->addPoints(30, "每日签到");
    return {};
}

}

const Operations profileOperations{
    {"/student/studentinfo/info_list", showProfile},
    {"/student/studentinfo/student_insert", editProfile},
    {"/setting/message/messageSend", takeFeedback},
    {"/user/sign/insert_sign", signToday},
};

}
