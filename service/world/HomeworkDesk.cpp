#include "service/world/HomeworkDesk.h"

#include <QDateTime>
#include <QRegularExpression>

namespace service {
namespace {

constexpr int FullMark = 10, SecondsToCorrect = 120;

// The letters of a choice, so that "A,C", "A.C" and "<p>AC</p>" are the same answer.
QString letters(const QString &answer)
{
    QString letters;
    for (const char letter : {'A', 'B', 'C', 'D', 'E', 'F', 'G', 'H'})
        if (answer.contains(letter))
            letters += letter;
    return letters;
}

// A client joins the blanks of an answer in its own way, and commas reach it as full stops. An input method may write
// wide letters, and a point as "。".
QString written(const QString &answer)
{
    static const QRegularExpression separator("[\\s,;、。|.]+");
    return answer.normalized(QString::NormalizationForm_KC).trimmed().replace(separator, ".");
}

bool isRight(const QJsonObject &question, const QString &answer)
{
    const QString right = question["answer"].toString();
    return question.contains("options") ? letters(answer) == letters(right) : written(answer) == written(right);
}

}

HomeworkDesk::HomeworkDesk(const World &world, Person &student, const QString &id)
    : world(world), student(student), homework(world.store.item("homework", id)), work(student.entry("homework", id))
{
    if (work.isEmpty() && !student["is_newcomer"].toBool())
        work = homework["work"].toObject();
}

HomeworkDesk::State HomeworkDesk::state() const
{
    if (work.isEmpty())
        return State::Open;
    if (!work.contains("submit_time"))
        return State::Draft;
    const bool isCorrected =
        QDateTime::currentSecsSinceEpoch() - work["submit_time"].toVariant().toLongLong() > SecondsToCorrect;
    return isCorrected && !work["waits"].toBool() ? State::Corrected : State::HandedIn;
}

void HomeworkDesk::keep(const QJsonArray &answers, bool isFinal)
{
    work = {{"answers", answers}, {"published", published()}};
    if (isFinal)
        work["submit_time"] = QString::number(QDateTime::currentSecsSinceEpoch());
    student.setEntry("homework", homework["id"].toString(), work);
}

// The content's days move on with each start of the service; what a student has begun keeps its own.
QJsonValue HomeworkDesk::published() const
{
    return work.contains("published") ? work["published"] : homework["published"];
}

QJsonObject HomeworkDesk::listEntry() const
{
    static const QMap<State, std::pair<QString, QString>> names{{State::Open, {"未提交", ""}},
                                                                {State::Draft, {"暂存", ""}},
                                                                {State::HandedIn, {"已提交", "批改中"}},
                                                                {State::Corrected, {"已提交", "已批改"}}};
    const auto [submitted, corrected] = names[state()];
    return {{"id", homework["id"]},
            {"homework_id", homework["id"].toString().toInt()},
            {"homework_name", homework["name"]},
            {"subject_id", world.store.subjectId(homework["subject"].toString()).toInt()},
            {"teachname", homework["teacher"]},
            {"homework_time", published()},
            {"submit_time", work["submit_time"].toString()},
            {"submit_status", submitted},
            {"correct_status", corrected}};
}

QJsonArray HomeworkDesk::questions() const
{
    return world.questions.items(homework["questions"].toVariant().toStringList(), &student);
}

QJsonObject HomeworkDesk::answerTo(const QString &question) const
{
    for (const auto &answer : work["answers"].toArray())
        if (answer.toObject()["question_id"].toVariant().toString() == question)
            return answer.toObject();
    return {};
}

QJsonArray HomeworkDesk::answers() const
{
    QJsonArray records;
    for (const auto &item : questions()) {
        const QJsonObject answer = answerTo(item.toObject()["origDocID"].toString());
        QJsonArray parts;
        for (const auto &value : answer["subquestion"].toArray()) {
            const QJsonObject part = value.toObject();
            parts.append(QJsonObject{{"sub_testid", part["question_id"]},
                                     {"myAnswer", part["answer"].toString()},
                                     {"answer_pic", part["answer_pic"].toString()}});
        }
        records.append(QJsonObject{{"questions", item},
                                   {"myAnswer", answer["answer"].toString()},
                                   {"subArray", parts},
                                   {"answer_pic", parts.isEmpty() ? answer["answer_pic"].toString() : ""},
                                   {"answer_voi", answer["answer_voi"].toString()},
                                   {"myAnswerPicFrom", answer["myAnswerPicFrom"].toString()}});
    }
    return records;
}

QJsonObject HomeworkDesk::mark(const QString &id, const QJsonObject &answer) const
{
    if (const QJsonObject written = homework["marks"].toObject()[id].toObject(); !written.isEmpty())
        return written;
    const QJsonObject question = world.questions.question(id);
    const QString given = answer["myAnswer"].toString();
    if (given.isEmpty() && answer["answer_pic"].toString().isEmpty())
        return {{"judging_text", "没有作答，请补上。"}, {"ch_score", "0"}};
    if (isRight(question, given))
        return {{"judging_text", "正确！"}, {"ch_score", QString::number(FullMark)}};
    if (question.contains("options") || question["type"] == "填空题")
        return {{"judging_text", "答错了，看看解析再想一想。"}, {"ch_score", "0"}};
    return {{"judging_text", "思路清楚，请对照解析检查每一步。"}, {"ch_score", QString::number(FullMark * 4 / 5)}};
}

QJsonObject HomeworkDesk::correction() const
{
    const auto withMark = [this](QJsonObject record, const QString &id) {
        record["judging_pic"] = record["judging_voi"] = "";
        const QJsonObject marks = mark(id, record);
        for (const QString &key : marks.keys())
            record[key] = marks[key];
        return record;
    };
    QJsonArray content;
    double score = 0, full = 0;
    for (const auto &value : answers()) {
        QJsonObject record = value.toObject();
        QJsonArray parts;
        double partScore = 0;
        for (const auto &part : record["subArray"].toArray()) {
            parts.append(withMark(part.toObject(), part.toObject()["sub_testid"].toString()));
            partScore += parts.last().toObject()["ch_score"].toString().toDouble();
        }
        if (parts.isEmpty())
            record = withMark(record, record["questions"].toObject()["origDocID"].toString());
        else
            record["ch_score"] = QString::number(partScore);
        record["subArray"] = parts;
        score += record["ch_score"].toString().toDouble();
        full += FullMark * std::max<qsizetype>(1, parts.size());
        content.append(record);
    }
    const QString remark = homework["remark"].toString(score >= full * 0.9 ? "完成得非常好，继续保持！"
                                                                           : "订正错题后，把同类题再练一遍。");
    const auto handedIn = QDateTime::fromSecsSinceEpoch(work["submit_time"].toString().toLongLong());
    return {{"content", content},
            {"name", homework["name"]},
            {"homework_time", handedIn.toString("yyyy-MM-dd HH:mm")},
            {"remark", remark},
            {"score", QString::number(score)},
            {"zf", QString::number(full)}};
}

}
