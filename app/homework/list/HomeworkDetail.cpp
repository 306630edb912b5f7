#include "app/homework/list/HomeworkDetail.h"

#include "app/common/XGHelper.h"

#include <QJsonArray>

namespace homeworkdetail {
namespace {

// A record of the reply; one of a draft has no marks.
XGQuesAnswerModel answerOf(const QJsonObject &record, const QString &id)
{
    return {.ID = id,
            .answer = XGHelper::replacePCSubmit(record["myAnswer"].toVariant()),
            .answer_pic = record["answer_pic"].toString(),
            .answer_voi = record["answer_voi"].toString(),
            .judging = XGHelper::replacePCSubmit(record["judging_text"].toVariant()),
            .judging_pic = record["judging_pic"].toString(),
            .judging_voi = record["judging_voi"].toString(),
            .ch_score = record["ch_score"].toVariant().toString()};
}

// The sources come as "901.1,902.": the id, a full stop, and perhaps how the picture was made.
QString pictureSource(const QString &sources, int part)
{
    const QString source = sources.section(',', part, part).section('.', -1);
    return source == "1" || source == "2" ? source : QString();
}

XGQuestionModel answeredQuestion(const QJsonObject &record)
{
    XGQuestionModel question = XGQuestionModel::initWithItem(record["questions"].toObject());
    question.quesAnswerModel = answerOf(record, question.questionID);
    const QJsonArray answers = record["subArray"].toArray();
    for (int part = 0; part < int(question.subQuesArray.size()); ++part) {
        XGSubQuestionModel &subQuestion = question.subQuesArray[part];
        const QString &id = subQuestion.questionID;
        for (int place = 0; place < int(answers.size()); ++place)
            if (answers[place]["sub_testid"].toVariant().toString() == id && (!id.isEmpty() || place == part))
                subQuestion.subAnswerModel = answerOf(answers[place].toObject(), subQuestion.subAnswerModel.ID);
        subQuestion.subAnswerModel.answerPicFrom =
            pictureSource(record["myAnswerPicFrom"].toVariant().toString(), part);
    }
    return question;
}

void judge(XGQuesAnswerModel &answer, const QString &right, bool isChoice)
{
    const bool isRight = isChoice ? isRightChoice(answer.answer, right) : right.contains(answer.answer);
    answer.examResult = answer.answer.isEmpty() ? "3" : isRight ? "1" : "2";
}

}

std::vector<XGQuestionModel> questions(const QJsonObject &results)
{
    std::vector<XGQuestionModel> questions;
    for (const QJsonValue item : results["paper_stract"].toArray())
        questions.push_back(XGQuestionModel::initWithItem(item.toObject()));
    return questions;
}

std::vector<XGQuestionModel> draft(const QJsonObject &results)
{
    std::vector<XGQuestionModel> questions;
    for (const QJsonValue record : results["content"].toArray())
        questions.push_back(answeredQuestion(record.toObject()));
    return questions;
}

Correction correction(const QJsonObject &results)
{
    Correction correction{.homeworkTitle = results["name"].toVariant().toString(),
                          .submitDate = results["homework_time"].toVariant().toString(),
                          .studentRemark = results["remark"].toVariant().toString(),
                          .zf = results["zf"].toVariant().toString(),
                          .df = results["score"].toVariant().toString(),
                          .quesArray = draft(results)};
    for (XGQuestionModel &question : correction.quesArray) {
        if (!question.haveChild())
            judge(question.quesAnswerModel, question.quesAnswer, question.isChoose);
        for (XGSubQuestionModel &part : question.subQuesArray)
            judge(part.subAnswerModel, part.subAnswer, part.subIsChoose);
    }
    return correction;
}

}
