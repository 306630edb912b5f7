#include "app/homework/question/QuestionPage.h"
#include "platform/ui/controls/Spinner.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/ViewController.h"
#include "service/LocalService.h"
#include "tests/app/homework/question/Pages.h"

#include <gmock/gmock.h>

#include <QJsonDocument>
#include <QSignalSpy>
#include <QThread>

using testing::ElementsAre;

namespace {

class QuestionPageTest : public testing::Test
{
protected:
    // Elements are "name:content". Sub-questions are numbered from 5001.
    void show(const QStringList &elements, int count = 0)
    {
        QJsonArray content;
        int id = 5000;
        for (const QString &element : elements)
            content.append(QJsonObject{{"elementName", element.section(':', 0, 0)},
                                       {"elementContent", element.section(':', 1)},
                                       {"tqID", element.startsWith("子题目") ? ++id : 0}});
        question = XGQuestionModel::initWithItem({{"origDocID", "1021"}, {"subQstNum", count}, {"content", content}});
        showAgain();
    }

    void showAgain()
    {
        delete page;
        page = new QuestionPage(question, window->root());
        place(page, [this] { return window->rect(); });
        page->show();
        ASSERT_TRUE(QSignalSpy(page, &TemplatePage::shown).wait(pagePatience));
        EXPECT_TRUE(waitFor([&] { return !page->findChild<Spinner *>(); })) << "it lies over the question";
    }

    std::string answer(int part = 0)
    {
        bool isDone = false;
        page->finishAnswers(page, [&](bool hasAll) { isDone = hasAll; });
        EXPECT_TRUE(waitFor([&] { return isDone; }));
        return question.answers().at(part)->answer.toStdString();
    }

    XGQuestionModel question;
    std::unique_ptr<Window> window = showScreen(new ViewController);
    QuestionPage *page = nullptr;
};

TEST_F(QuestionPageTest, ASingleChoiceIsJudgedAndFinishesTheQuestion)
{
    show({"题目:T", "选项A:a", "选项B:b", "答案:<p>B</p>"});
    const QSignalSpy finished(page, &QuestionPage::hasAnswerFinish);
    tapIn(page, ".option", 0);
    EXPECT_EQ(answer(), "A");
    EXPECT_EQ(question.quesAnswerModel.examResult, "2");
    EXPECT_EQ(finished.size(), 1);
    tapIn(page, ".option", 1);
    EXPECT_EQ(answer(), "B");
    EXPECT_EQ(question.quesAnswerModel.examResult, "1");

    run(page, "document.body.replaceChildren(); location.reload()");
    EXPECT_THAT(texts(page, ".chosen > i"), ElementsAre("B"));
}

TEST_F(QuestionPageTest, SeveralChoicesAreMadeAndTakenBack)
{
    show({"题目:T", "选项A:a", "选项B:b", "选项C:c", "答案:AC"});
    const QSignalSpy finished(page, &QuestionPage::hasAnswerFinish);
    for (int option : {2, 0})
        tapIn(page, ".option", option);
    EXPECT_EQ(answer(), "A.C");
    EXPECT_EQ(question.quesAnswerModel.examResult, "1");
    for (int option : {2, 0})
        tapIn(page, ".option", option);
    EXPECT_EQ(answer(), "");
    EXPECT_EQ(finished.size(), 0);
}

TEST_F(QuestionPageTest, WhatIsWrittenArrivesAndComesBackLetterForLetter)
{
    show({"题目:T", "子题目:S", "子题目:S", "子题目:<内部序号>1</内部序号>和<内部序号>2</内部序号>"}, 3);
    const char *first = "x=1+2, y=3.5 &#%41 100% 对\n'\"\\ <b", *second = "a<b, problem?";
    typeIn(page, "textarea", 0, first);
    typeIn(page, "textarea", 1, second);
    typeIn(page, "input", 1, "4.8");
    EXPECT_EQ(answer(0), first);
    EXPECT_EQ(answer(1), second);
    EXPECT_EQ(answer(2), "；4.8");
    showAgain();
    EXPECT_THAT(texts(page, "textarea, input"), ElementsAre(first, second, "", "4.8"));
}

TEST_F(QuestionPageTest, AnAnswerAboutMarkupComesBack)
{
    for (const char *written : {"<img> 表示图片", "<b>粗体</b>", "空格写作 &nbsp;"}) {
        show({"题目:T"});
        typeIn(page, "textarea", 0, written);
        (void)answer();
        showAgain();
        EXPECT_THAT(texts(page, "textarea"), ElementsAre(written));
    }
    question.quesAnswerModel.answer = "a&lt;b"; // given on a computer
    showAgain();
    EXPECT_THAT(texts(page, "textarea"), ElementsAre("a<b"));
}

TEST_F(QuestionPageTest, AFieldOfAnOldWebPageTakesNoWords)
{
    show({"题目:3＋5＝<input>"});
    EXPECT_EQ(run(page, "document.querySelector('input').focus(); document.activeElement.tagName"), "BODY");
}

TEST_F(QuestionPageTest, ABusyWindowMissesNoAnswer)
{
    show({"题目:T", "子题目:S", "选项A:a", "子题目:S", "选项A:a", "子题目:S", "选项A:a", "子题目:S", "选项A:a"}, 4);
    run(page,
        "document.querySelectorAll('.option').forEach((each, n) => setTimeout(() => each.click(), 20 + n * 110))");
    QThread::msleep(700);
    ASSERT_TRUE(comesTrue(page, element(".chosen", 3)));
    for (int part = 0; part < 4; ++part)
        EXPECT_EQ(answer(part), "A") << part;
}

TEST_F(QuestionPageTest, APageThatEndsAnswersWhoWaitsForIt)
{
    show({"题目:T"});
    std::optional<bool> hasAll;
    page->finishAnswers(window.get(), [&](bool all) { hasAll = all; });
    delete std::exchange(page, nullptr);
    EXPECT_TRUE(waitFor([&] { return hasAll == false; }, 1000));
}

TEST_F(QuestionPageTest, SubQuestionsThatAreNotCountedShareOneAnswer)
{
    show({"题目:T", "子题目:S", "选项A:a", "答案:A", "子题目:S"}, 0);
    EXPECT_THAT(texts(page, "textarea, .option"), ElementsAre(""));
    run(page, "tell(1021, 'A'); tell(1021, 'AB')"); // the second while the first is under way
    EXPECT_EQ(answer(), "AB");
    typeIn(page, "textarea", 0, "A, 因为");
    EXPECT_EQ(answer(), "A, 因为");
}

TEST_F(QuestionPageTest, PicturesOfAnotherClientStayInTheAnswer)
{
    show({"题目:T"});
    question.quesAnswerModel.answer = "<p>x</p><img src=\"https://tovani.example/1.png\">";
    showAgain();
    typeIn(page, "textarea", 0, "y");
    EXPECT_EQ(answer(), "xy<img src=\"https://tovani.example/1.png\">");
}

TEST_F(QuestionPageTest, AnItemThatLacksSomethingIsShownAsFarAsItGoes)
{
    const auto showItem = [this](const QString &content) {
        const QJsonValue value = QJsonDocument::fromJson(("[" + content + "]").toUtf8())[0];
        question = XGQuestionModel::initWithItem({{"origDocID", "1021"}, {"subQstNum", 2}, {"content", value}});
        showAgain();
    };
    for (const char *content : {"\"\"", "{}", "null", "[]", "[null, 7]"}) {
        showItem(content);
        EXPECT_THAT(texts(page, "main > *"), ElementsAre("这道题已被删除")) << content;
    }
    showItem(R"([{"elementName": null}, {"elementName": "题目", "elementContent": "T"}, {"elementName": null},
                 {"elementName": "选项A", "elementContent": 7}, {"elementName": "选项C", "elementContent": null}])");
    EXPECT_THAT(texts(page, ".option"), ElementsAre("A7", "C"));
}

TEST_F(QuestionPageTest, SubQuestionsWithoutAnIdHaveAnswersOfTheirOwn)
{
    show({"题目:T", "选项A:a", "选项B:b", "子题目:S", "选项A:a"}, 2);
    tapIn(page, ".option", 1);
    tapIn(page, ".option", 2);
    EXPECT_EQ(answer(0), "B");
    EXPECT_EQ(answer(1), "A");
    EXPECT_EQ(question.answers()[0]->ID, "1021-1");
    EXPECT_EQ(question.subQuesArray[0].questionID, "") << "as the service knows it";
}

TEST_F(QuestionPageTest, NothingInTheQuestionAnswersItOrLeadsAway)
{
    show({"题目:<img src=x onerror=\"tell(1021, 'script')\">"
          "<meta http-equiv=refresh content='0;url=?problem=1021,refresh'>"
          "<a href='help/problem.html?id=3,4'>beside</a> <a href='?problem=1021,link'>own</a> "
          "<b><svg width=20 height=20><a xlink:href='?problem=1021,drawn'><rect width=20 height=20 /></a></svg></b> "
          "<a target=_blank href='https://tovani.example/problem?n=1,2'>web</a>",
          "答案:<meta http-equiv=refresh content='0;url=https://tovani.example/unasked'>"});
    const QSignalSpy links(page, &QuestionPage::linkTapped), answers(page, &QuestionPage::answered);
    for (int link = 0; link < 4; ++link)
        tapIn(page, ".text > a, .text > b", link);
    ASSERT_TRUE(waitFor([&] { return !links.isEmpty(); }));
    run(page, "tell(7, 'to another question')");
    EXPECT_EQ(answer(), "");
    EXPECT_EQ(answers.size(), 0);
    EXPECT_THAT(links, ElementsAre(QVariantList{"https://tovani.example/problem?n=1,2"}));
}

TEST_F(QuestionPageTest, APictureComesAfterABreakOfTheLineAndMovesNothingUntilThen)
{
    LocalService service;
    const QString picture = "/pictures/questions/lens.png";
    service.failOnce(picture, service::Failure::cut());
    service.failOnce(picture, service::Failure::slow(2000));
    show({"题目:<img width=200 src='" + service.address() + picture + "'>", "答案:x"});
    const QString height = element(".text img") + ".offsetHeight";
    ASSERT_TRUE(comesTrue(page, height)) << "no place is kept for it";
    ASSERT_TRUE(waitFor([&] { return service.requests(picture).size() == 2; }));
    letDraw(page);
    EXPECT_TRUE(run(page, height).toBool());
    EXPECT_TRUE(showsPicture(page, ".text img"));
}

TEST_F(QuestionPageTest, ALongQuestionComesBackAsItWasLeft)
{
    QStringList elements{"题目:<div style='height: 900px'>T</div>", "答案:J"};
    for (char letter = 'A'; letter <= 'J'; ++letter)
        elements.append(QString("选项%1:x").arg(letter));
    show(elements);
    tapIn(page, ".option", 9);
    EXPECT_EQ(answer(), "J");
    EXPECT_EQ(question.quesAnswerModel.examResult, "1");
    const int left = run(page, "scrollY").toInt();
    ASSERT_GT(left, 500);
    ASSERT_TRUE(waitFor([&] { return question.scrollPosition == left; }));
    showAgain();
    EXPECT_THAT(texts(page, ".chosen > i"), ElementsAre("J"));
    EXPECT_TRUE(comesTrue(page, QString("scrollY === %1").arg(left)));
}

TEST_F(QuestionPageTest, WithItsAnalysisAQuestionTakesNoNewPicture)
{
    show({"题目:T", "答案:x", "解析:y"});
    EXPECT_FALSE(run(page, element(".note") + ".offsetHeight").toBool());
    question.isParsing = true;
    showAgain();
    EXPECT_TRUE(run(page, element(".note") + ".offsetHeight").toBool());
    const QSignalSpy drawn(page, &QuestionPage::useCanvasWithQuesID), taken(page, &QuestionPage::usePhotoWithQuesID),
        looked(page, &QuestionPage::lookPicWithQuesID);
    run(page, "useCanvasWithQuesID(1021, 0); usePhotoWithQuesID(1021); lookPicWithQuesID(1021, 2)");
    ASSERT_TRUE(waitFor([&] { return !looked.isEmpty(); }));
    EXPECT_EQ(looked.first(), (QVariantList{"1021", "2"}));
    EXPECT_TRUE(drawn.isEmpty() && taken.isEmpty());
}

}
