/*
 * Keeps a student's collection and wrong-question book, and lists or counts what is in them. The
 * functions below build handlers from a table name and request field names, so the same code
 * serves both tables and the differing spellings of the clients. The tables hold question ids as
 * keys; the questions themselves are looked up through kept() on each listing or count. The
 * handlers dereference call.student, and none of the operations is marked Anybody.
 */
#include "service/world/Operation.h"

#include <QDateTime>

namespace service {
namespace {

// The collection and the wrong-question book are two tables of the same kind, asked for in the same ways.
const QString Collection = "collection", Mistakes = "mistakes";

using Handler = std::function<Result(Call &)>;

// The lambda copies both strings. They must not be captured by reference, because the temporaries
// made from the literals in the operations table are gone before the first request.
Handler keep(const QString &table, const QString &idField)
{
    return [=](Call &call) -> Result {
        // An id without a question is refused, so this handler adds no entry that could not be
        // shown later.
        if (call.world.questions.question(call[idField]).isEmpty())
            return {Refused, "该试题不存在"};
        // The question id is the key, so keeping the same question twice leaves one entry.
        call.student->setEntry(table, call[idField], {{"time", QDateTime::currentSecsSinceEpoch()}});
        return {};
    };
}

Handler drop(const QString &table, const QString &idField)
{
    return [=](Call &call) -> Result {
        return call.student->removeEntry(table, call[idField]) ? Result() : Result(Refused, "该试题不在列表中");
    };
}

// Turns the ids in the table into full questions; the counts and lists below all start from this.
QJsonArray kept(Call &call, const QString &table)
{
    return call.world.questions.items(call.student->table(table).keys(), call.student);
}

// How many of the items there are by the value of that key.
QMap<QString, int> countBy(const QJsonArray &items, const QString &key)
{
    QMap<QString, int> counts;
    // Ids are read as text, so 12 and "12" fall under the same key. Items without the key are
    // counted together under the empty string.
    for (const auto &item : items)
        ++counts[item.toObject()[key].toVariant().toString()];
    return counts;
}

Handler countBySubject(const QString &table)
{
    return [=](Call &call) -> Result {
        QJsonArray rows;
        // The range takes over the temporary map, so it stays alive for the whole loop. Rows come
        // in the order of the keys as text: subject "10" stands before "2".
        for (const auto &[subject, count] : countBy(kept(call, table), "origSubjID").asKeyValueRange())
            rows.append(QJsonObject{{"subject_id", subject},
                                    {"subjectID", subject},
                                    {"questionCount", count},
                                    {"subjectName", call.world.store.subjectName(subject)}});
        return rows;
    };
}

// Narrows the questions to one subject and then counts them by point. Three questions with points
// 5, 5 and 8 give two rows, with counts 2 and 1.
Handler countByPoint(const QString &table)
{
    return [=](Call &call) -> Result {
        QJsonArray items = kept(call, table), rows;
        // Goes from the end because removeAt() moves the later items down; going forwards would
        // skip the item after each removed one. The subject id must be a JSON number here, as
        // toInt() gives 0 for a string.
        for (qsizetype index = items.size() - 1; index >= 0; --index)
            if (items[index].toObject()["origSubjID"].toInt() != call.number("subject_id"))
                items.removeAt(index);
        for (const auto &[point, count] : countBy(items, "origKeyID").asKeyValueRange())
            rows.append(QJsonObject{{"id", point},
                                    {"origKeyID", point},
                                    {"questionCount", count},
                                    {"displayName", call.world.questions.pointName(point)}});
        return rows;
    };
}

// "key" names the value in the question and "field" the one in the request; they differ where
// clients ask with "subject_id" for "origSubjID".
Handler list(const QString &table, const QString &key, const QString &field)
{
    return [=](Call &call) -> Result {
        QJsonArray fitting;
        for (const auto &item : kept(call, table))
            if (item.toObject()[key].toVariant().toString() == call[field])
                fitting.append(item);
        // Pages are cut after filtering, so a page holds fitting questions only.
        return call.page(fitting);
    };
}

}

// The handlers are built while this list is initialised, so the table names they copy must stay
// defined above it in this same file.
const Operations notebookOperations{
    {"/question/question/padCollectionQuestion", keep(Collection, "quesID")},
    {"/question/question/padCancelCollectionQuestion", drop(Collection, "quesID")},
    {"/question/question/padCancelErQuestion", drop(Mistakes, "quesID")},
    {"/question/question/getPadCollectionQuestionBySubject", countBySubject(Collection)},
    {"/question/question/getPadErQuestionBySubject", countBySubject(Mistakes)},
    {"/question/question/doPadCollectionQuestionTree", countByPoint(Collection)},
    {"/question/question/doPadErrorQuestionTree", countByPoint(Mistakes)},
    {"/question/question/getPadCollectionNew", list(Collection, "origKeyID", "origKeyID")},
    {"/question/question/getPadErQuestionNew", list(Mistakes, "origKeyID", "origKeyID")},
    {"/question/question/QuestionCollection", keep(Collection, "QuesId")},
    {"/question/question/CancelCollection", drop(Collection, "QuesId")},
    {"/question/question/getCollectionQuestionList", list(Collection, "origSubjID", "subject_id")},
    {"/question/question/ErrorQuestionCollection", keep(Mistakes, "QuesId")},
    {"/question/question/CancelErrorCollection", drop(Mistakes, "QuesId")},
    {"/question/question/getErrorQuestionList", list(Mistakes, "origSubjID", "subject_id")},
};

}
