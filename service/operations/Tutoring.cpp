#include "service/Operation.h"

#include <QDateTime>

namespace service {
namespace {

constexpr Money LowestBalance{1000}, PriceOfAMinute{150};
constexpr int AfterFirstOffer = 2; ///< the "type" of a question sent again once the first-lesson offer was read

Result seekTeacher(Call &call)
{
    Person &student = *call.student;
    if (call["url"].isEmpty())
        return {Refused, "请先拍下您的问题"};
    if (!student["tutored"].toBool() && call.number("type") != AfterFirstOffer)
        return {FirstTutoring, "您是首次使用Tovani辅导系统"};
    if (student.balance() < LowestBalance)
        return {TutoringBalanceTooLow, "您的余额不足10元，请先充值"};
    student.set("tutored", true);
    const QString id = student.addEntry("tutorings", {{"subject_id", call["subject_id"]}, {"url", call["url"]}});
    call.world.tutoring.seekTeacher(student.uid());
    return QJsonObject{{"question_id", id}};
}

Result stop(Call &call)
{
    if (!call.student->removeEntry("tutorings", call["question_id"]))
        return {Refused, "该问题不存在"};
    call.world.tutoring.stop(call.student->uid());
    return {};
}

/// Ends the lesson and sends its bill over the tutoring channel.
Result settle(Call &call)
{
    Record &shared = call.world.store.shared;
    Person &student = *call.student;
    const QJsonObject room = shared.entry("rooms", call["room_id"]);
    if (room["uid"] != student.uid() || !shared.removeEntry("rooms", call["room_id"]))
        return {Refused, "该辅导不存在或已结算"};
    const qint64 minutes = (QDateTime::currentSecsSinceEpoch() - qint64(room["opened"].toDouble())) / 60 + 1;
    const Money price = std::min(PriceOfAMinute * minutes, student.balance());
    student.addMoney(-price, "一对一辅导");
    call.world.tutoring.send(student.uid(),
                             {{"type", "8"},
                              {"time", minutes},
                              {"price", price.text()},
                              {"balance", student.balance().text()},
                              {"flag", student["billed"].toBool() ? "0" : "1"}});
    student.set("billed", true);
    return {};
}

}

const Operations tutoringOperations{
    {"/tutoringrpk/tutoring/imgtoteacher", seekTeacher},
    {"/tutoringrpk/tutoring/stopFindTeacher", stop},
    {"/tutoring/billing/tutorBriskoBilling", settle},
};

}
