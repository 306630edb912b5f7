/*
 * Hands out practice questions, takes answers in and keeps the history of practice. Question sets
 * are drawn at random and not remembered, so the client sends the questions back with its answers
 * or history. Handing in feeds the student's "mistakes" table, while the "history" table is
 * written by separate requests: adding an entry returns an id, which the client needs to change or
 * show that entry later.
 */
#include "service/world/Operation.h"

#include <QJsonDocument>
#include <QRandomGenerator>

namespace service {
namespace {

// Flattens the "Subject" table, whose subjects are grouped by section, into one list in the same
// order.
Result listSubjects(Call &call)
{
    QJsonArray subjects;
    for (const auto &section : call.world.store.table("Subject").toArray())
        for (const auto &subject : section.toObject()["content"].toArray())
            subjects.append(subject);
    return subjects;
}

// As many questions of the subject as asked for, in a new order each time.
QStringList chooseQuestions(Call &call)
{
    QStringList ids = call.world.questions.idsOf(call["subject_name"], call["name"]);
    std::shuffle(ids.begin(), ids.end(), *QRandomGenerator::global());
    // The limit is 10 if not sent and is held between 1 and 50, then cut to the number of ids,
    // because first() must not be asked for more than there are. With 30 ids, a limit of 200
    // becomes 50 and then 30; a limit of 0 becomes 1.
    return ids.first(std::min<qsizetype>(ids.size(), std::clamp(call.request.number("limit", 10), 1, 50)));
}

Result randomSet(Call &call)
{
    const QJsonArray questions = call.world.questions.items(chooseQuestions(call), call.student);
    return questions.isEmpty() ? Result(Refused, "没有该学科的数据") : Result(questions);
}

// Draws like randomSet() but wraps the questions in an object, for the operation whose clients
// expect "isObjective" beside them.
Result practiceSet(Call &call)
{
    const QJsonArray questions = call.world.questions.items(chooseQuestions(call), call.student);
    if (questions.isEmpty())
        return {Refused, "没有该学科的数据"};
    return QJsonObject{{"questions", questions}, {"isObjective", 0}};
}

// Answers judged as wrong ("2") go into the wrong-question book.
Result handIn(Call &call)
{
    // Text that is not valid JSON gives a null document, so this one check refuses both broken
    // text and JSON that is not a list.
    const QJsonDocument answers = QJsonDocument::fromJson(call["questions"].toUtf8());
    if (!answers.isArray())
        return {Refused, "提交的答案不完整，请重试"};
    for (const auto &value : answers.array()) {
        const QJsonObject answer = value.toObject();
        // The question id comes under either of two names; "quesID" wins if both are present.
        const QString id = answer[answer.contains("quesID") ? "quesID" : "question_id"].toVariant().toString();
        // The result may be 2 or "2". Answers with another result, or for an unknown question, are
        // passed over without failing the request.
        if (answer["examResult"].toVariant().toString() == "2" && !call.world.questions.question(id).isEmpty())
            call.student->setEntry("mistakes", id, {});
    }
    return 1;
}

// Builds an entry from the request without an id; adding and changing share it. "questions" is
// stored as the text that was sent, and parsed only for the two counts: results 1, 2, 1 give
// quesTotal 3 and rightCount 2. Text that cannot be parsed gives 0 for both.
QJsonObject historyEntry(Call &call)
{
    QJsonObject entry;
    for (const char *key : {"category", "subject_id", "is_over", "startTime", "endTime", "questions"})
        entry[key] = call[key];
    const QJsonArray answers = QJsonDocument::fromJson(call["questions"].toUtf8()).array();
    entry["quesTotal"] = answers.size();
    entry["rightCount"] = std::count_if(answers.begin(), answers.end(), [](const QJsonValue &answer) {
        return answer["examResult"].toVariant().toString() == "1";
    });
    return entry;
}

Result changeHistory(Call &call)
{
    // Without this check, changing an unknown id would create an entry under an id the client made
    // up.
    if (!call.student->table("history").contains(call["id"]))
        return {Refused, "该练习不存在"};
    // The entry is built anew from this request, not merged with the old one, so the client has to
    // send every field again. historyEntry() sets no id, hence the next step.
    QJsonObject entry = historyEntry(call);
    entry["id"] = call["id"];
    call.student->setEntry("history", call["id"], entry);
    return {};
}

Result listHistory(Call &call)
{
    QJsonArray list;
    // A subject id of 0 lists all subjects. Otherwise it is compared as text, which is how
    // historyEntry() stored it.
    for (const auto &entry : newestFirst(call.student->table("history")))
        if (call.number("subject_id") == 0 || entry.toObject()["subject_id"] == call["subject_id"])
            list.append(entry);
    return call.page(list);
}

Result showHistory(Call &call)
{
    const QJsonObject entry = call.student->entry("history", call["id"]);
    return entry.isEmpty() ? Result(Refused, "该练习不存在") : Result(entry);
}

std::function<Result(Call &)> tree(const QString &kind, const QString &field)
{
    return [=](Call &call) -> Result {
        // The field may hold an id or a name. A text that reads as a number other than 0 is looked
        // up as an id; "初中数学" reads as 0 and is used as it is, giving the table "知识点_初中数学" for the
        // first kind.
        const QString subject = call[field].toInt() ? call.world.store.subjectName(call[field]) : call[field];
        const QJsonValue tree = call.world.store.table(kind + subject);
        return tree.isArray() ? Result(tree) : Result(Refused, "没有该学科的数据");
    };
}

}

const Operations practiceOperations{
    {"/question/question/getSubjectList", listSubjects, Operation::Anybody},
    {"/question/question/getKnowledgeTreeList", tree("知识点_", "displayName"), Operation::Anybody},
    {"/question/question/getTeachTreeNew", tree("章节_", "id"), Operation::Anybody},
    {"/question/question/IsSaveQuestion",
     [](Call &call) -> Result { return call.student->table("collection").contains(call["QuesId"]); }},
    {"/question/question/getRandQuesListByKey", randomSet, Operation::Anybody},
    {"/question/question/getRandQuesListByTeach", randomSet, Operation::Anybody},
    {"/question/question/getPadQuestionList", practiceSet, Operation::Anybody},
    {"/question/question/doPadQuestion", handIn},
    {"/question/question/addPracticeHistory",
     [](Call &call) -> Result {
         // The new id goes back to the client, which sends it as "id" to changeHistory() and
         // showHistory().
         return QJsonObject{{"id", call.student->addEntry("history", historyEntry(call))}};
     }},
    {"/question/question/updatePracticeHistory", changeHistory},
    {"/question/question/getPracticeHistoryList", listHistory},
    {"/optimize/optimize/getHistoryDetail", showHistory},
};
}
