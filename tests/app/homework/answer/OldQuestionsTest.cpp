#include "tests/app/homework/answer/AnswerTest.h"

#include <gmock/gmock.h>

#include <QPointingDevice>
#include <QProcess>
#include <QtEndian>

using testing::ElementsAre;

// Questions that were written for sheets of paper, with word processors and formula editors. Homework 611 has some.

namespace {

class OldQuestions : public AnswerTest
{
protected:
    OldQuestions() { window.resize(320, 568); }

    void ask(const QString &title)
    {
        const QJsonObject text{{"elementName", "题目"}, {"elementContent", title}};
        open("611", {XGQuestionModel::initWithItem({{"origDocID", "1"}, {"content", QJsonArray{text}}})});
        ASSERT_TRUE(comesTrue(page(), element("main > *")));
        letDraw(page());
    }

    void look(int number)
    {
        letDraw(turnTo(number));
        EXPECT_TRUE(comesTrue(page(), "[...document.images].every(each => each.complete)"));
        savePicture(window, QString("old-question-%1").arg(number));
    }

    // A recording as Apple's devices make them, with some samples from before its start.
    QByteArray memo() const
    {
        const QString path = home.filePath("memo.m4a");
        EXPECT_EQ(QProcess::execute("ffmpeg", {"-v", "error", "-f", "lavfi", "-i", "sine=d=5", "-y", path}), 0);
        QByteArray memo = folders::readFile(path);
        qToBigEndian(2112, memo.data() + memo.indexOf("elst") + 16);
        return memo;
    }

    int length(const QString &selector, const char *side)
    {
        return run(page(), element(selector) + ".getBoundingClientRect()." + side).toInt();
    }

    /// Neither beside the page, nor cut off or covered.
    bool isSeen(const QString &selector)
    {
        const QString script = "{ const seen = %1, { left, right, top, bottom } = seen.getBoundingClientRect();"
                               "right <= innerWidth"
                               "&& seen.contains(document.elementFromPoint((left + right) / 2, (top + bottom) / 2)) }";
        return run(page(), script.arg(element(selector))).toBool();
    }

    void swipe(int y)
    {
        static QPointingDevice *screen = QTest::createTouchDevice();
        const auto touch = [this] { return QTest::touchEvent(window.windowHandle(), screen); };
        y += page()->mapTo(&window, QPoint()).y();
        touch().press(0, {300, y});
        for (int x = 260; x >= 40; x -= 20) {
            QTest::qWait(16);
            touch().move(0, {x, y});
        }
        touch().release(0, {40, y});
    }
};

TEST_F(OldQuestions, AFormulaSaysWhatItsEditorShowed)
{
    open("611");
    look(1);
    EXPECT_THAT(texts(page(), "mo"), ElementsAre("{", "+", "=", "−", "="));
    EXPECT_GT(length("mo", "height"), 50) << "the brace is as high as its equations";
    EXPECT_THAT(texts(page(), ".text")[0], testing::Not(testing::HasSubstr("MathType")));
    look(2);
    EXPECT_THAT(texts(page(), "mo"), ElementsAre("(", "−", ")", "+", "|", "−", "|"));
    EXPECT_GT(length("table", "left"), 40) << "a fraction that was written as a table stands in its line";
}

TEST_F(OldQuestions, SignsAreAsLargeAsWhatTheyStandAround)
{
    ask("<math><mo>|</mo><mi>a</mi><mo>|</mo><mo>+</mo><mfrac><mi>x</mi><mn>2</mn></mfrac></math>"
        "<math><mover><mi id=line>ABCDE</mi><mo>¯</mo></mover></math>");
    const QString height = ".getBoundingClientRect().height";
    EXPECT_LT(run(page(), element("mo") + height).toInt(), length("mfrac", "height"));
    EXPECT_EQ(run(page(), element("mo") + height), run(page(), element("mo", 1) + height));
    EXPECT_GE(length("menclose", "width"), length("#line", "width"));
}

TEST_F(OldQuestions, AFormulaGoesOnBehindBlanksAndColouredLetters)
{
    QString title = "<math><mfrac>__<mn id=four>4</mn></mfrac>元</math>"
                    "<math><mtable><mtr><mtd>__</mtd></mtr><mtr><mtd id=last>__</mtd></mtr></mtable></math>"
                    "<math><font color=red><mi>x</mi></font><mfrac><mn id=one>1</mn><mn id=two>2</mn></mfrac></math>";
    ask(title.replace("__", "<内部序号>1</内部序号>"));
    EXPECT_GT(length("#four", "top"), length("input", "top"));
    EXPECT_GT(length("mfrac + mtext", "width"), 0) << "words among its parts";
    EXPECT_TRUE(isSeen("#last input"));
    EXPECT_GT(length("#two", "top"), length("#one", "top"));
}

TEST_F(OldQuestions, AnIonKeepsItsCharge)
{
    const QString label = "<span id=%1 style='position:absolute;top:%2px'>%3</span>";
    ask("SO<span style='position:relative'>" + label.arg("above", "-8", "2-") + label.arg("below", "8", "4"));
    EXPECT_EQ(length("#above", "height"), length("#below", "height")) << "on one line";
}

TEST_F(OldQuestions, AFormulaFromAWebPageIsShownOnceAndWhole)
{
    ask("<span style='position:absolute;clip:rect(1px,1px,1px,1px);width:1px;height:1px;overflow:hidden'><math><mover>"
        "<mo>→</mo><mpadded width=+0.6em><mtext id=above>催化剂</mtext></mpadded></mover></math>"
        "</span><span aria-hidden=true>催化剂</span>");
    EXPECT_THAT(texts(page(), ".text"), ElementsAre("→催化剂"));
    EXPECT_GT(length("#above", "width"), length("#above", "height")) << "it stands on one line";
}

TEST_F(OldQuestions, PicturesKeepTheirShapeAndRecordingsAreSeen)
{
    open("611");
    look(3);
    const QString circle = element(".text img");
    EXPECT_NEAR(run(page(), circle + ".width / " + circle + ".height").toDouble(), 180. / 150, 0.02);
    look(5);
    EXPECT_GT(length("audio", "height"), 30);
}

TEST_F(OldQuestions, ARecordingOfAnAppleDeviceIsHeardAndHeardAgain)
{
    ask("<audio src=" + served("/pages/memo.m4a", memo()) + "></audio>");
    tapIn(page(), "main"); // the browser plays nothing before the first touch
    for (const char *begin : {".play()", ".currentTime = 0"}) {
        run(page(), element("audio") + begin);
        EXPECT_TRUE(comesTrue(page(), element("audio") + ".currentTime > 0.3")) << begin;
    }
    // It is stopped while it begins anew, and then refused, so that it is asked for once more.
    run(page(),
        "silent = [];"
        "addEventListener('emptied', ({ target }) => {"
        "    target.pause();"
        "    target.dispatchEvent(new Event('error'));"
        "}, { capture: true, once: true });"
        "addEventListener('seeked', ({ target }) => silent.push(target.paused), true);"
            + element("audio") + ".currentTime = 0");
    EXPECT_TRUE(comesTrue(page(), "silent.length > 1"));
    EXPECT_FALSE(run(page(), "silent.includes(false)").toBool());
}

TEST_F(OldQuestions, ARecordingThatCannotBeginLaterIsNotAskedForWithoutEnd)
{
    service.serve("/pages/whole.m4a", [body = memo()](const service::Request &) {
        return service::Response{.body = body, .type = "audio/mp4"};
    });
    ask("<audio src=" + service.address() + "/pages/whole.m4a></audio>");
    EXPECT_TRUE(comesTrue(page(), element("audio") + ".error"));
    EXPECT_FALSE(waitFor([&] { return service.requests("/pages/whole.m4a").size() > 3; }, 1000));
}

TEST_F(OldQuestions, WhatIsTooWideMovesAcrossAndTurnsNoPage)
{
    open("611");
    look(4);
    const int top = length("table", "top") + 20, below = length(".paper", "top") + 15;
    for (const bool isFinger : {false, true}) {
        SCOPED_TRACE(isFinger ? "finger" : "mouse");
        const auto move = [&, this](int y) {
            QTest::mouseMove(window.windowHandle(), page()->mapTo(&window, QPoint(200, y)));
            QTest::qWait(200);
            if (isFinger)
                swipe(y);
            else
                drag(page(), {300, y}, {40, y});
            QTest::qWait(300);
        };
        run(page(), element("table") + ".scrollLeft = 0");
        ASSERT_FALSE(isSeen("td:last-child input"));
        EXPECT_TRUE(comesTrue(page(), element(".goes-on"))) << "it shows that there is more";
        for (int i = 0; i < 3; ++i)
            move(top);
        EXPECT_TRUE(isSeen("td:last-child input"));
        EXPECT_FALSE(run(page(), element(".goes-on")).toBool());
        EXPECT_EQ(pages()->current(), 3);
        move(below);
        EXPECT_TRUE(reaches(5));
        turnTo(4);
    }
    window.resize(375, 568); // the last column is half seen
    run(page(), element("table") + ".scrollLeft = 0");
    ASSERT_TRUE(comesTrue(page(), "innerWidth === 375 && " + element(".goes-on")));
    run(page(), element("td:last-child input") + ".focus()");
    EXPECT_TRUE(comesTrue(page(), "!" + element(".goes-on"))) << "what is typed is not faded";
}

TEST_F(OldQuestions, AnOptionMovesAcrossAlsoBesideItsAnalysis)
{
    const auto part = [](const char *name, const QString &text) {
        return QJsonObject{{"elementName", name}, {"elementContent", text}};
    };
    const QString wide = "<table>" + QString("<td>immeasurable</td>").repeated(4) + "</table>";
    const QJsonArray content{part("题目", "T"), part("选项A", wide), part("选项B", "b"), part("答案", "B")};
    open("611", {XGQuestionModel::initWithItem({{"origDocID", "1"}, {"content", content}})});
    ASSERT_TRUE(comesTrue(page(), element(".goes-on")));
    run(page(), "lookParseFun()");
    const int y = length("table", "top") + 15;
    QTest::mouseMove(window.windowHandle(), page()->mapTo(&window, QPoint(200, y)));
    QTest::qWait(200);
    drag(page(), {260, y}, {40, y});
    EXPECT_TRUE(comesTrue(page(), element("table") + ".scrollLeft > 100"));
    QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {}, page()->mapTo(&window, QPoint(200, y)));
    QTest::qWait(200);
    EXPECT_FALSE(run(page(), element(".chosen")).toBool()) << "nothing is chosen any more";
}

TEST_F(OldQuestions, ATextIsReadToItsEnd)
{
    const QString end = "<b id=last>终</b>", words = QString("<td>immeasurable</td>").repeated(2);
    const std::pair<const char *, QString> titles[] = {
        {"a table", "<table width=568><tr>" + QString("<td width=95>40～45</td>").repeated(5) + "<td width=95>" + end},
        {"a table that is too low", "<table height=20><tr><td>甲<tr><td>" + end},
        {"a line that may not break", "<p style='white-space:nowrap'>" + QString("不换行").repeated(12) + end},
        {"a paragraph of its own width", "<p style='width:680px'>" + QString("很宽的段").repeated(9) + end},
        {"a paragraph that may not be narrower", "<p style='min-width:680px'>" + QString("很宽的段").repeated(9) + end},
        {"a paragraph of its own width that begins further right",
         "<p style='width:680px;margin-left:40px'>" + QString("宽").repeated(16) + end},
        {"a box that is too low",
         "<p style='height:20px;overflow:hidden'>" + QString("第二行被切掉").repeated(5) + end + "</p><p>T</p>"},
        {"a paragraph that begins beside the sheet", "<p style='margin-left:-30pt'>" + end},
        {"a program", "<pre>var a_very_long_name, another_very_long_name : integer; " + end},
        {"words in a box", "<table><tr><td>" + QString("word&nbsp;&nbsp;&nbsp;").repeated(12) + end},
        {"a formula", "<math>" + QString("<mi>x</mi><mo>+</mo>").repeated(24) + "<mi id=last>y</mi></math>"},
        {"words behind a blank in a formula",
         "<math><mi>x</mi><内部序号>1</内部序号>" + QString("很宽的段").repeated(9) + "<mi id=last>y</mi></math>"},
        {"a line below a formula that is a picture",
         "<span style='position:relative;top:12pt'><img width=40 src='data:image/gif;base64,"
         "R0lGODlhAQABAAAAACwAAAAAAQABAAA='></span><br>"
             + end},
        {"a large picture in a paragraph that begins further right",
         "<p style='text-indent:2em'><img id=last width=820 height=90 src='data:image/gif;base64,"
         "R0lGODlhAQABAAAAACwAAAAAAQABAAA='>"},
        {"a picture of a web page, where it may be wider",
         "<p style='text-indent:2em'><img id=last width=820 style='max-width:700px' src='data:image/gif;base64,"
         "R0lGODlhAQABAAAAACwAAAAAAQABAAA='>"},
        {"a long formula that is a picture",
         "<img id=last width=500 style='max-width:none' src='data:image/gif;base64,"
         "R0lGODlhAQABAAAAACwAAAAAAQABAAA='>"},
        {"a note of another page", "<div class=note>" + end},
        {"a drawing", "<svg width=200 height=100><rect id=last x=150 y=50 width=50 height=50 /></svg>"},
        {"a drawing below a formula",
         "<p><math><mi>x</mi></math></p><svg aria-hidden=true><rect id=last width=50 height=50 /></svg>"},
        {"a line to write on", "<span id=last style='display:inline-block;min-width:80px;border-bottom:solid'></span>"},
        {"a program of another editor", "<div style='white-space:pre'>" + QString("a := a + 1; ").repeated(5) + end},
        {"a table after a picture beside the text",
         "<img align=right width=260 height=170 src='data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA='>"
         "<table><td>甲组的数据<td>"
             + end},
        {"words in a box that hangs in a line",
         "<span style='position:relative'><b id=last style='position:absolute;left:120px;width:554px'>宽的框</b>"},
        {"a picture that hangs in a line",
         "<span style='position:relative'><span style='position:absolute;width:554px'><img id=last width=554 height=90 "
         "src='data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA='>"},
        {"a picture beside the text", "如图<span style='position:absolute;margin-left:338px'>" + end + "</span>"},
    };
    for (const auto &[name, title] : titles) {
        ask(title);
        EXPECT_TRUE(isSeen("#last")) << name;
        stack->pop();
    }
}

TEST_F(OldQuestions, ATableStandsBesideWhatLeavesItRoom)
{
    ask("<img align=right width=100 height=100 src='data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA='>"
        "<table id=first align=left><td>1</table><table id=second><td>2</table>");
    for (const QString table : {"#first", "#second"})
        EXPECT_LT(length(table, "top"), length("img", "bottom")) << qPrintable(table);
}

// An editor puts a span around all of a text for which a font was chosen.
TEST_F(OldQuestions, ATableInATextOfItsOwnFontMovesAcrossAndKeepsItsEmptyCells)
{
    const QString wide = QString("<td>immeasurable</td>").repeated(4);
    ask("<span><table>" + wide + "<tr><td id=empty style=height:40px></table></span>");
    EXPECT_TRUE(comesTrue(page(), element(".goes-on")));
    EXPECT_GE(length("#empty", "height"), 40);
}

TEST_F(OldQuestions, WhatAnEditorHasHiddenStaysHidden)
{
    ask("<p id=paste style='position:absolute;left:-1000px;width:1px;height:500px;overflow:hidden'>甲乙丙</p>"
        "<p id=line style='width:1px;height:50px;overflow:hidden;background:#000'></p>"
        "<i aria-hidden=true></i><div id=solution style='display:none'><b><math><mi>x</mi></math></b></div>");
    EXPECT_EQ(length("#paste", "height"), 0);
    EXPECT_EQ(length("#solution", "height"), 0);
    EXPECT_EQ(length("#line", "height"), 50) << "a line that was drawn is seen";
}

TEST_F(OldQuestions, APictureHasItsRoomBeforeItComes)
{
    const std::pair<const char *, int> sizes[] = {{"style='width:200px;height:100px'", 100},
                                                  {"width=320 height=320 style=width:160px", 160}};
    for (const auto &[size, height] : sizes) {
        service.failOnce("/late.png", service::Failure::silence());
        ask(QString("<img %1 src=%2/late.png>").arg(size, service.address()));
        EXPECT_EQ(length("img", "height"), height) << size;
        stack->pop();
    }
}

TEST_F(OldQuestions, TheWheelMovesThePageAlsoOverAFraction)
{
    const QString words = QString("<p>很宽的段</p>").repeated(30);
    ask(words + "<div align=center><span><table><tr><td>1<tr><td>2</table></span></div>" + words);
    run(page(), element("table") + ".scrollIntoView({ block: 'center' })");
    letDraw(page());
    const int before = run(page(), "scrollY").toInt();
    turnWheel(page()->childAt(9, 9), -120);
    EXPECT_TRUE(comesTrue(page(), QString("scrollY > %1").arg(before)));
}

TEST_F(OldQuestions, NoWordIsCutAtTheEndOfALine)
{
    const QString word = "immeasurable";
    ask("<p>" + (word + " ").repeated(12) + "</p><p id=firm>" + (word + "&nbsp;").repeated(12));
    EXPECT_EQ(length("#firm", "height"), length(".text p", "height"));
}

TEST_F(OldQuestions, ANumberStaysWithItsUnitAndALetterWithItsOption)
{
    ask("<p>电</p><p id=unit style='width:min-content'>220&nbsp;V<p id=option style='width:min-content'>B.&nbsp;tea");
    for (const QString text : {"#unit", "#option"})
        EXPECT_EQ(length(text, "height"), length(".text p", "height")) << qPrintable(text);
}

}
