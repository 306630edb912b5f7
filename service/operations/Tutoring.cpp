/*
 * Starts, stops and settles tutoring for a student. The question is kept as an entry in the
 * student's "tutorings" table, while the running lesson is held by world.lessons under the
 * student's uid. Stopping and settling therefore find the lesson through the uid and then compare
 * its question or room with the request.
 */
#include "platform/base/Folders.h"
#include "service/world/Operation.h"

namespace service {
namespace {

// Money counts in hundredths, so this is the 6 yuan named in the message below.
constexpr Money LowestBalance{600};
constexpr int AfterFirstOffer = 2; ///< the "type" of a question sent again once the first-lesson offer was read

Result seekTeacher(Call &call)
{
    Person &student = *call.student;
    Store &store = call.world.store;
    // Only the last part of the address is used, and it must be a plain name because it is joined
    // to the path of the files folder further down.
    const QString photo = call["url"].section('/', -1);
    if (!folders::isPlainName(photo))
        return {Refused, "请先拍下您的问题"};
    if (!student["tutored"].toBool() && call.number("type") != AfterFirstOffer)
        return {FirstTutoring, "您是首次使用Tovani辅导系统"};
    // Set before the balance is checked, so a student who has to top up first does not get the
    // first-lesson offer again.
    student.set("tutored", true);
    if (student.balance() < LowestBalance)
        return {TutoringBalanceTooLow, "您的余额不足6元，请先充值"};
    const QString id = student.addEntry("tutorings", {{"subject_id", call["subject_id"]}, {"url", call["url"]}});
    const bool isTaught = !store.subjectName(call["subject_id"]).endsWith("历史"); // to see that nobody is found
    call.world.lessons.begin(student.uid()).seekTeacher(id, store.folder + "/files/" + photo, isTaught);
    return QJsonObject{{"question_id", id}};
}

Result stop(Call &call)
{
    if (!call.student->removeEntry("tutorings", call["question_id"]))
        return {Refused, "该问题不存在"};
    // The student may have a lesson for another question by now; that one must go on, so only a
    // matching lesson is withdrawn.
    if (Lesson *lesson = call.world.lessons.of(call.student->uid());
        lesson && lesson->questionId == call["question_id"])
        lesson->withdraw();
    return {};
}

Result settle(Call &call)
{
    Lesson *const lesson = call.world.lessons.of(call.student->uid());
    if (!lesson || lesson->roomId != call["room_id"])
        return {Refused, "该辅导不存在"};
    lesson->settle();
    return {};
}

}

const Operations tutoringOperations{
    {"/tutoringrpk/tutoring/imgtoteacher", seekTeacher},
    {"/tutoringrpk/tutoring/stopFindTeacher", stop},
    {"/tutoring/billing/tutorBriskoBilling", settle},
};

}
