#include "app/homework/list/HomeworkDetail.h"
#include "app/homework/answer/HomeworkAnswers.h"

#include <gtest/gtest.h>

#include <QJsonArray>

namespace {

QJsonObject element(const QString &name, const QString &content, const QString &id = {})
{
    return {{"elementName", name}, {"elementContent", content}, {"tqID", id}};
}

// The results of a homework with one question.
QJsonObject results(const QJsonArray &elements, int parts, QJsonObject record)
{
    record["questions"] = QJsonObject{{"origDocID", "7"}, {"subQstNum", parts}, {"content", elements}};
    return {{"content", QJsonArray{record}}};
}

TEST(HomeworkDetail, ADraftKnowsHowEachPictureWasMade)
{
    const QJsonArray elements{element("题目", "T"), element("子题目", "a", "501"), element("子题目", "b", "502")};
    const QJsonArray answers{QJsonObject{{"sub_testid", 502}, {"myAnswer", "<i-m-g s-r-c=a>"}},
                             QJsonObject{{"sub_testid", "501"}, {"myAnswer", QJsonValue::Null}}};
    for (const auto &[sources, restored] :
         {std::pair("501.1,502.2", "1|2"), {"501.,502.1", "|1"}, {"501.2", "2|"}, {"", "|"}, {"501.3,502.12", "|"}}) {
        const auto parts =
            homeworkdetail::draft(results(elements, 2, {{"subArray", answers}, {"myAnswerPicFrom", sources}}))[0]
                .subQuesArray;
        ASSERT_EQ(parts.size(), 2u);
        EXPECT_EQ(parts[0].subAnswerModel.answerPicFrom + "|" + parts[1].subAnswerModel.answerPicFrom, restored);
        EXPECT_EQ(parts[0].subAnswerModel.answer, "");
        EXPECT_EQ(parts[1].subAnswerModel.answer, "<img src=a>");
    }
}

TEST(HomeworkDetail, AVoiceAnswerOfADraftGoesBackAsItCame)
{
    const QJsonArray elements{element("题目", "T"), element("答案", "x")};
    const auto questions = homeworkdetail::draft(results(elements, 0, {{"answer_voi", "a.mp3"}}));
    EXPECT_EQ(answersToSend(questions)[0].toMap()["answer_voi"], "a.mp3");
}

TEST(HomeworkDetail, ACorrectedChoiceIsJudgedByItsLetters)
{
    const QJsonArray elements{element("题目", "T"), element("选项A", "a"), element("选项B", "b"), element("选项C", "c"),
                              element("答案", "A,C")};
    for (const auto &[answer, result] : {std::pair("C A", "1"), {"A", "2"}, {"B", "2"}, {"", "3"}}) {
        const Correction correction = homeworkdetail::correction(results(elements, 0, {{"myAnswer", answer}}));
        EXPECT_EQ(correction.quesArray[0].quesAnswerModel.examResult, result) << answer;
    }
}

TEST(HomeworkDetail, ATextOfDigitsMayComeAsANumber)
{
    const Correction correction = homeworkdetail::correction({{"name", 2016}, {"remark", 95}});
    EXPECT_EQ(correction.homeworkTitle, "2016");
    EXPECT_EQ(correction.studentRemark, "95");
}

}
