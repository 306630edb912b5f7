#include "app/homework/question/ParserModel.h"
#include "app/homework/question/XGQuestionModel.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

using Elements = QList<std::pair<QString, QString>>;

// The content of a question item. Sub-questions are numbered from 1.
QJsonArray content(const Elements &elements)
{
    QJsonArray content;
    int parts = 0;
    for (const auto &[name, text] : elements) {
        QJsonObject element{{"elementName", name}, {"elementContent", text}};
        if (name == "子题目")
            element.insert("tqID", QString::number(++parts));
        content.append(element);
    }
    return content;
}

XGQuestionModel question(const Elements &elements, int count = 0)
{
    return XGQuestionModel::initWithItem({{"origDocID", "1021"}, {"subQstNum", count}, {"content", content(elements)}});
}

// Each title as its sub-questions, each of these as "id:options/answer/analysis".
std::vector<QString> shape(const Elements &elements)
{
    std::vector<QString> titles;
    for (const auto &title : ParserModel::parserContentArray(content(elements)).contentAry) {
        QStringList parts;
        for (const auto &part : title.elementContent)
            parts.append(part.subQuesID + ":" + part.forthStep.choiceContent.join("") + "/" + part.forthStep.answerStep
                         + "/" + part.forthStep.analysisStep);
        titles.push_back(parts.join(" "));
    }
    return titles;
}

TEST(QuestionModel, ElementsBecomeATree)
{
    const std::pair<QString, QString> title{"题目", "T"}, part{"子题目", "S"}, a{"选项A", "a"}, b{"选项", "b"},
        answer{"答案", "x"}, analysis{"解析", "y"}, unknown{"出处", "z"};
    EXPECT_THAT(shape({}), ElementsAre());
    EXPECT_THAT(shape({answer, analysis}), ElementsAre());
    EXPECT_THAT(shape({title, a, b, answer, analysis}), ElementsAre(":ab/x/y"));
    EXPECT_THAT(shape({title, answer, {"答案", "later"}}), ElementsAre(":/later/"));
    EXPECT_THAT(shape({title, unknown, part, answer}), ElementsAre(":// 1:/x/"));
    EXPECT_THAT(shape({title, part, a, b, answer, part, analysis}), ElementsAre("1:ab/x/ 2://y"));
    EXPECT_THAT(shape({title, analysis, part, a, part}),
                ElementsAre(":/"
                            "/y 1:a// 2://"));
    EXPECT_THAT(shape({title, part, part, answer, title, part, a}), ElementsAre("1:// 2:/x/", "3:a//"));
}

TEST(QuestionModel, RightLettersAreFoundInTheAnswersText)
{
    struct Case {
        const char *text, *letters;
        bool isMany;
    };
    for (auto [text, letters, isMany] : {Case{"<p>B</p>", "B", false},
                                         {"<p>DB</p>", "B,D", true},
                                         {"<p>c</p>", "C", false},
                                         {"B", "B", false},
                                         {"<p>E</p>", "E", false},
                                         {"<p>42</p>", "", false},
                                         {"<p><span>C</span></p>", "C", false},
                                         {"&nbsp;C", "C", false},
                                         {"<p class=\"a\">A</p><p>因为 B、C 都错</p>", "A", false}}) {
        const XGQuestionModel simple = question({{"题目", "T"}, {"选项A", "a"}, {"答案", text}});
        EXPECT_EQ(simple.quesAnswer, letters) << text;
        EXPECT_EQ(simple.isManyChoose, isMany) << text;
        EXPECT_TRUE(simple.isChoose);
    }
    const XGQuestionModel nested = question(
        {{"题目", "T"}, {"子题目", "1"}, {"选项A", "a"}, {"答案", "<p>b</p>"}, {"子题目", "2"}, {"答案", "<p>b</p>"}},
        2);
    EXPECT_EQ(nested.subQuesArray[0].subAnswer, "b");
    EXPECT_EQ(nested.subQuesArray[1].subAnswer, "<p>b</p>");
    EXPECT_FALSE(nested.subQuesArray[1].subIsChoose);
}

TEST(QuestionModel, AChoiceIsJudgedByItsLetters)
{
    struct Case {
        const char *answer, *right;
        bool isRight;
    };
    for (auto [answer, right, isRight] : {Case{"A.C", "A,C", true},
                                          {"C,A", "A,C", true},
                                          {"AC", "A,C", true},
                                          {"A", "A,C", false},
                                          {"A.B", "A,C", false},
                                          {"A.B.C", "A,C", false},
                                          {"B", "b", true},
                                          {"", "A", false},
                                          {"", "", false}})
        EXPECT_EQ(isRightChoice(answer, right), isRight) << answer << " for " << right;
}

TEST(QuestionModel, TheItemsCountDoesNotLoseAnswers)
{
    // The service counts sub-questions that it does not send, and the other way round.
    XGQuestionModel single = question({{"题目", "T"}, {"子题目", "S"}, {"选项A", "a"}, {"答案", "A"}}, 1);
    EXPECT_FALSE(single.haveChild());
    single.setAnswer("1021", "A");
    EXPECT_EQ(single.quesAnswerModel.answer, "A");
    EXPECT_EQ(single.quesAnswerModel.examResult, "1");

    const Elements parts{{"题目", "T"}, {"子题目", "S"}, {"选项A", "a"}, {"答案", "A"}, {"子题目", "S"}};
    XGQuestionModel uncounted = question(parts, 0);
    EXPECT_FALSE(uncounted.haveChild());
    uncounted.setAnswer("1021", "A, 因为");
    EXPECT_EQ(uncounted.quesAnswerModel.answer, "A, 因为");

    XGQuestionModel nested = question(parts, 2);
    nested.setAnswer("1", "B");
    nested.setAnswer("2", "因为");
    nested.setAnswer("3", "nobody's");
    ASSERT_EQ(nested.answers().size(), 2);
    EXPECT_EQ(nested.answers()[0]->examResult, "2");
    EXPECT_EQ(nested.answers()[1]->answer, "因为");
    EXPECT_EQ(nested.answers()[1]->examResult, "");
}

TEST(QuestionModel, BlanksAreNumbered)
{
    EXPECT_EQ(question({{"题目", "1<内部序号>x</内部序号>2<内部序号>y</内部序号>3"}}).quesTitle,
              "1<u val=\"\">1</u>2<u val=\"\">2</u>3");
    EXPECT_EQ(question({{"题目", "a <> b"}}).quesTitle, "a <> b");
}

TEST(QuestionModel, AQuestionThatIsGoneIsEmpty)
{
    const auto gone = XGQuestionModel::initWithItem({{"origDocID", "7"}, {"error", QJsonObject{{"statusCode", 404}}}});
    EXPECT_TRUE(gone.questionID.isNull());
    EXPECT_FALSE(gone.haveChild());
}

}
