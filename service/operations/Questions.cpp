/*
 * Lets students ask questions for a reward in points, read their own questions and adopt an
 * answer. A question is an entry in the asker's "asks" table and carries its answers in the list
 * "answer". Offered points are taken from the asker when the question is added and given to the
 * teacher on adoption. The number of answers is worked out for each reply and not stored.
 */
#include "service/world/Operation.h"

#include <QDateTime>

namespace service {
namespace {

// The position plus 1 is the grade id: 初中 is 1 and 高中 is 2. listSets() sends these ids and ask()
// turns them back into names, so the order must not change.
const QStringList sections{"初中", "高中"};

Result listSets(Call &call)
{
    QJsonArray sets;
    // One row for each subject, with its section repeated in it. A section not among those above
    // gets grade id 0, since indexOf() gives -1.
    for (const auto &section : call.world.store.table("Subject").toArray())
        for (const auto &subject : section.toObject()["content"].toArray())
            sets.append(QJsonObject{{"subject_id", subject.toObject()["ID"]},
                                    {"subject_name", subject.toObject()["Subject"]},
                                    {"grade_id", sections.indexOf(section.toObject()["section"].toString()) + 1},
                                    {"grade_name", section.toObject()["section"]}});
    return sets;
}

Result ask(Call &call)
{
    const int points = call.number("integration");
    // A picture alone is enough for a question; a text of nothing but spaces is not.
    if (call["content"].trimmed().isEmpty() && call["pic"].isEmpty())
        return {Refused, "请输入您的问题"};
    // Negative offers are refused because the points are later added with the sign turned, so -5
    // would give the student 5.
    if (points < 0 || points > call.student->number("points"))
        return {Refused, "您的Kubit不足"};
    // The subject name is taken to start with a section of two characters: "初中数学" splits into "初中"
    // and "数学". That first part also stands in as grade name when the grade id is out of range.
    const QString subject = call.world.store.subjectName(call["subject_id"]);
    const QString id =
        call.student->addEntry("asks",
                               {{"content", call["content"]},
                                {"pic", call["pic"]},
                                {"integration", call["integration"]},
                                {"grade_name", sections.value(call.number("grade_id") - 1, subject.left(2))},
                                {"subject_name", subject.mid(2)},
                                {"time", QDateTime::currentSecsSinceEpoch()},
                                {"read_num", 0},
                                {"type", "0"},
                                {"answer", QJsonArray()}});
    // The points leave the account now, not on adoption, so the same points cannot be offered for
    // two questions.
    if (points > 0)
        call.student->addPoints(-points, "提问悬赏");
    return QJsonObject{{"id", id}};
}

QJsonObject withCount(QJsonObject question)
{
    question["answer_num"] = question["answer"].toArray().size();
    return question;
}

Result listOwn(Call &call)
{
    QJsonArray list;
    for (const auto &value : newestFirst(call.student->table("asks"))) {
        // The count has to be taken before the answers are removed, as it is read from them.
        QJsonObject question = withCount(value.toObject());
        question.remove("answer");
        list.append(question);
    }
    return call.page(list);
}

Result show(Call &call)
{
    QJsonObject question = call.student->entry("asks", call["id"]);
    if (question.isEmpty())
        return {Refused, "该问题不存在"};
    // The count of readings is stored before the number of answers and the lesson addresses are
    // added, so those stay out of the record.
    question["read_num"] = question["read_num"].toInt() + 1;
    call.student->setEntry("asks", call["id"], question);
    question = withCount(question);
    QJsonArray answers;
    // Just one page of answers is sent, but "answer_num", set above, still counts all of them.
    for (const auto &value : call.page(question["answer"].toArray())) {
        QJsonObject answer = value.toObject();
        // Addresses of lessons are made for this student at each reading; the stored answer holds
        // the lesson alone.
        if (answer.contains("lesson"))
            answer["wk_url"] = Store::lessonAddress(answer["lesson"].toString(), call.student);
        answers.append(answer);
    }
    question["answer"] = answers;
    return question;
}

Result remove(Call &call)
{
    return call.student->removeEntry("asks", call["id"]) ? Result() : Result(Refused, "该问题不存在");
}

// One answer is the best; the offered points go to its teacher.
Result adopt(Call &call)
{
    QJsonObject question = call.student->entry("asks", call["ask_id"]);
    if (question.isEmpty())
        return {Refused, "该问题不存在"};
    // An adopted question keeps the id of its answer in "adopt", and a second adoption stops here,
    // so the points are paid once.
    if (!question["adopt"].toString().isEmpty())
        return {Refused, "该问题已经采纳过答案"};
    for (const auto &answer : question["answer"].toArray())
        if (answer.toObject()["id"] == call["answer_id"]) {
            // The question is saved as adopted before the teacher is paid. If the teacher's id
            // leads to no person, the adoption stands and no points are given.
            question["adopt"] = call["answer_id"];
            question["type"] = "1";
            call.student->setEntry("asks", call["ask_id"], question);
            if (Person *teacher = call.world.store.person(answer.toObject()["teacher_id"].toVariant().toString()))
                teacher->addPoints(question["integration"].toVariant().toInt(), "回答被采纳");
            return {};
        }
    return {Refused, "该答案不存在"};
}

}

const Operations questionOperations{
    {"/setting/ask_set/grade_subject_sets", listSets},
    {"/user/ask/add", ask},
    {"/user/ask/get_list_s", listOwn},
    {"/user/ask/get_detail", show},
    {"/user/ask/remove", remove},
    {"/user/answer/adopt", adopt},
};

}
