#include "app/common/utils/UploadPicture.h"
#include "app/common/views/HYAvatarBrowser.h"
#include "app/common/views/RKCropImageController.h"
#include "app/homework/list/HomeWorkListViewController.h"
#include "app/session/Notifications.h"
#include "app/web/CFWebViewController.h"
#include "platform/base/Texts.h"
#include "tests/app/homework/answer/AnswerTest.h"
#include "tests/support/CrashPages.h"

#include <QFileDialog>
#include <QSignalSpy>

using service::Failure;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using Answering = AnswerTest;

TEST_F(Answering, AHomeworkGoesToTheServiceWithItsPictures)
{
    open();
    const QSignalSpy refreshed(&Notifications::instance(), &Notifications::refreshDataList);
    tapIn(page(), ".option", 0);
    ASSERT_TRUE(reaches(2));
    tapIn(turnTo(5), ".option", 1);
    draw(100);
    EXPECT_TRUE(folder().exists("1900602.jpg"));
    typeIn(page(), "textarea", 1, "8 元, 160 元");
    submit();
    ASSERT_TRUE(isTold("提交成功"));

    const QString address = sent()[4]["subquestion"][1]["answer_pic"].toString();
    EXPECT_THAT(linesIn(address), ElementsAre(100));
    const QString expected = R"([
        {"question_id": "19001", "answer": "A", "answer_pic": "", "answer_voi": "", "subquestion": "", "myAnswerPicFrom": ""},
        {"question_id": "19006", "answer": "", "answer_pic": "1900601.,1900602.URL,1900603.", "answer_voi": "",
         "myAnswerPicFrom": "1900601.,1900602.1,1900603.", "subquestion": [
            {"question_id": "1900601", "answer": "B", "answer_pic": "", "answer_voi": ""},
            {"question_id": "1900602", "answer": "", "answer_pic": "URL", "answer_voi": ""},
            {"question_id": "1900603", "answer": "8 元, 160 元", "answer_pic": "", "answer_voi": ""}]}])";
    EXPECT_EQ(QJsonDocument(QJsonArray{sent()[0], sent()[4]}).toJson().toStdString(),
              QJsonDocument::fromJson(QString(expected).replace("URL", address).toUtf8()).toJson().toStdString());
    EXPECT_EQ(service.requests(saving).last()["homework_status"], "1");
    EXPECT_EQ(service.requests(saving).last()["subject_id"], "2");
    EXPECT_EQ(refreshed.size(), 1);
    EXPECT_TRUE(waitFor([&] { return !pager && !folder().exists(); }));
}

TEST_F(Answering, TheListShowsTheSubmissionUnderTheGoodNews)
{
    stack->push(new HomeWorkListViewController);
    ASSERT_TRUE(waitFor([] { return findText("继续答题") && hints::current().isEmpty(); }));
    qobject_cast<QAbstractButton *>(findText("继续答题"))->click();
    ASSERT_TRUE(waitFor([] { return findText("提交"); }));
    submit();
    ASSERT_TRUE(isTold("提交成功"));
    EXPECT_EQ(sent()[0]["answer"], "B");
    EXPECT_EQ(sent()[2]["subquestion"][1]["answer"], "C");
    EXPECT_TRUE(waitFor([] { return !findText("继续答题") && findText("开始答题"); }));
}

TEST_F(Answering, NoListShowsTheCardFromBeforeTheDraft)
{
    for (int list = 0; list < 2; ++list) { // a notice may lead to another one
        stack->push(new HomeWorkListViewController);
        ASSERT_TRUE(waitFor([] { return findText("开始答题"); }));
    }
    ASSERT_TRUE(tapText("开始答题"));
    ASSERT_TRUE(waitFor([] { return findText("提交"); }));
    pager = qobject_cast<XGHomeworkScrollVC *>(stack->top());
    service.fail("/homework/manage_homepage/getStudentHomeworkList", Failure::cut());
    leave("暂存");
    ASSERT_TRUE(isTold("暂存成功"));
    for (int list = 0; list < 2; ++list) {
        EXPECT_TRUE(waitFor([] { return findText(text("list.retry")); }));
        EXPECT_FALSE(findText("开始答题"));
        EXPECT_TRUE(hints::current().contains("暂存成功"));
        stack->pop();
    }
}

TEST_F(Answering, AHomeworkIsNotOpenedTwice)
{
    open("604");
    stack->push(new HomeWorkListViewController);
    ASSERT_TRUE(waitFor([] { return findText("开始答题") && hints::current().isEmpty(); }));
    qobject_cast<QAbstractButton *>(findText("开始答题"))->click();
    EXPECT_TRUE(waitFor([this] { return stack->top() == pager; }));
}

TEST_F(Answering, AnOldListReplacesNoDraftAndOpensNothingThatWasHandedIn)
{
    const auto answerElsewhere = [&](const QString &answer, HomeworkAnswers::State state) {
        const QVariant student = settings.value(keys::uid);
        settings.set(keys::uid, 7); // a folder of its own, as another device has
        HomeworkAnswers elsewhere("604", "2", homeworkdetail::draft(detail("604", "2")));
        elsewhere.questions[1].quesAnswerModel.answer = answer;
        bool isSent = false;
        elsewhere.send(state, [&](bool isAccepted, const QString &) { isSent = isAccepted; });
        EXPECT_TRUE(waitFor([&] { return isSent; }));
        settings.set(keys::uid, student);
    };
    const auto button = [](const QString &title) {
        const QWidget *name = findText("凸透镜成像与电功率");
        return name ? findText(title, name->parentWidget()) : nullptr;
    };
    stack->push(new HomeWorkListViewController);
    ASSERT_TRUE(waitFor([&] { return button("开始答题"); }));
    answerElsewhere("B", HomeworkAnswers::State::Draft);
    tap(button("开始答题"));
    ASSERT_TRUE(waitFor([this] { return pager = qobject_cast<XGHomeworkScrollVC *>(stack->top()); }));
    leave("暂存");
    ASSERT_TRUE(isTold("暂存成功"));
    EXPECT_EQ(sent()[1]["answer"], "B");

    ASSERT_TRUE(waitFor([&] { return !pager && button("继续答题"); }));
    answerElsewhere("C", HomeworkAnswers::State::Submitted);
    tap(button("继续答题"));
    EXPECT_TRUE(isTold(text("answers.handedIn")));
    EXPECT_TRUE(waitFor([&] { return button("批改中"); }));
}

TEST_F(Answering, ASlowHomeworkOpensBelowWhatANoticeHasLedTo)
{
    stack->push(new HomeWorkListViewController);
    ASSERT_TRUE(waitFor([] { return findText("开始答题"); }));
    service.failOnce("/optimize/optimize/homeworkDetail", Failure::slow(300));
    ASSERT_TRUE(tapText("开始答题"));
    ASSERT_TRUE(hasCome("/optimize/optimize/homeworkDetail"));
    auto *chat = new ViewController;
    stack->push(chat);
    window.leadElsewhere();
    ASSERT_TRUE(waitFor([this] { return stack->screens().size() == 4; }));
    EXPECT_EQ(stack->top(), chat);
    EXPECT_TRUE(qobject_cast<XGHomeworkScrollVC *>(stack->screens()[2]));
}

TEST_F(Answering, ADraftIsContinuedOnAnotherMachine)
{
    open();
    typeIn(turnTo(4), "textarea", 0, "x + 1");
    draw(100);
    leave("暂存");
    ASSERT_TRUE(isTold("暂存成功"));
    EXPECT_EQ(service.requests(saving).last()["homework_status"], "2");
    EXPECT_TRUE(folder().exists("19004.jpg"));

    AnswerFolder("601").remove();
    open();
    EXPECT_THAT(texts(turnTo(4), "textarea"), ElementsAre("x + 1"));
    EXPECT_TRUE(showsPicture(page()));
    draw(200);
    submit();
    ASSERT_TRUE(isTold("提交成功"));
    EXPECT_THAT(linesIn(sent()[3]["answer_pic"].toString()), ElementsAre(100, 200));
}

TEST_F(Answering, OfAnAnswerKeptHereAndADraftTheNewerWins)
{
    // A client that opens the draft, writes answers by their questions' places, and ends without another word.
    const auto work = [&](const QMap<int, QString> &written, bool saves) {
        HomeworkAnswers homework("601", "2", homeworkdetail::draft(detail("601", "2")));
        for (const auto &[place, answer] : written.toStdMap()) {
            homework.questions[place].quesAnswerModel.answer = answer;
            homework.keep(homework.questions[place].quesAnswerModel);
        }
        bool isSent = !saves;
        if (saves)
            homework.send(HomeworkAnswers::State::Draft, [&](bool, const QString &) { isSent = true; });
        EXPECT_TRUE(waitFor([&] { return isSent; }));
        return (homework.questions[0].quesAnswerModel.answer + homework.questions[3].quesAnswerModel.answer)
            .toStdString();
    };
    work({{0, "A"}, {3, "here"}}, false);
    const QVariant student = settings.value(keys::uid);
    settings.set(keys::uid, 7); // a folder of its own, as another device has
    work({{3, "there"}}, true);
    settings.set(keys::uid, student);
    EXPECT_EQ(work({}, false), "Athere");
    work({{3, "later"}}, false);
    EXPECT_EQ(work({}, false), "Alater");

    HomeworkAnswers homework("601", "2", homeworkdetail::draft(detail("601", "2")));
    service.failOnce(saving, service::Failure::hangUp());
    homework.send(HomeworkAnswers::State::Draft, [](bool, const QString &) {});
    ASSERT_TRUE(hasCome(saving, 2));
    homework.questions[3].quesAnswerModel.answer = "last";
    homework.keep(homework.questions[3].quesAnswerModel);
    EXPECT_EQ(work({}, false), "Alast") << "a draft whose reply was lost is this machine's own, and older";
}

TEST_F(Answering, AnAnswerKeptHereStaysWhenTheServiceHasMoved)
{
    std::vector<XGQuestionModel> draft = homeworkdetail::draft(detail("601", "2"));
    draft[3].quesAnswerModel.answer_pic = "http://127.0.0.1:8090/files/drawing.jpg";
    HomeworkAnswers before("601", "2", draft);
    before.questions[3].quesAnswerModel.answer = "later";
    before.keep(before.questions[3].quesAnswerModel);

    const QString moved = draft[3].quesAnswerModel.answer_pic = "http://127.0.0.1:8091/files/drawing.jpg";
    const HomeworkAnswers after("601", "2", draft);
    EXPECT_EQ(after.questions[3].quesAnswerModel.answer, "later");
    EXPECT_EQ(after.questions[3].quesAnswerModel.answer_pic, moved);
}

TEST_F(Answering, APhotoInADraftIsNotDrawnOn)
{
    std::vector<XGQuestionModel> questions = homeworkdetail::draft(detail("601", "2"));
    questions[3].quesAnswerModel.answer_pic = service.address() + "/pictures/answers/proof.png";
    open("601", questions);
    tapIn(turnTo(4), ".paper");
    DrawWallView *sheet = paper();
    const auto middle = [sheet] { return qGray(sheet->picture().pixel(sheet->picture().rect().center())); };
    QImage blank = sheet->picture();
    blank.fill(Qt::black);
    EXPECT_TRUE(sheet->picture() == blank);
    tap(sheet);
    EXPECT_GT(middle(), 200) << "a tap is a decimal point";
}

TEST_F(Answering, ADoubleClickThatSavesADrawingHandsNothingIn)
{
    open();
    tapIn(turnTo(4), ".paper");
    drag(paper(), {20, 100}, {300, 100});
    const QWidget *submit = findText("提交");
    QTest::mouseDClick(window.windowHandle(), Qt::LeftButton, {}, submit->mapTo(&window, submit->rect().center()));
    EXPECT_EQ(hints::current(), "");
    ASSERT_TRUE(hasCome(uploading));
    EXPECT_TRUE(service.requests(saving).isEmpty());
}

TEST_F(Answering, WhoMustLeaveHisScratchPaperFindsTheDrawingAgain)
{
    open();
    tapIn(turnTo(4), ".paper");
    DrawWallView *sheet = paper();
    drag(sheet, {20, 100}, {300, 100});
    window.resize(window.width() - 40, window.height()); // what lies beyond its edge now belongs to the drawing too
    EXPECT_EQ(sheet->picture().width(), 2 * (window.width() + 40));
    service.fail(uploading, Failure::cut());
    window.setRoot(new ViewController); // as when the account signs in elsewhere
    window.setRoot(stack = new NavigationController(new ViewController));
    service.mend();
    open();
    submit();
    ASSERT_TRUE(isTold("提交成功"));
    EXPECT_THAT(linesIn(homeworkdetail::draft(detail("601", "2"))[3].quesAnswerModel.answer_pic), ElementsAre(100));
}

TEST_F(Answering, ANoticeMayLeadFromOneScratchPaperToAnother)
{
    open();
    tapIn(turnTo(4), ".paper");
    const DrawWallView *first = paper();
    open("604");
    window.leadElsewhere();
    tapIn(turnTo(5), ".paper");
    EXPECT_TRUE(waitFor([&] { return window.findChildren<DrawWallView *>().size() == 2; }));
    EXPECT_FALSE(first->isVisible());
    AnswerFolder("604").remove();
}

TEST_F(Answering, HalfADrawingTakesThePlaceOfNoPhoto)
{
    std::vector<XGQuestionModel> questions = homeworkdetail::draft(detail("601", "2"));
    const QString photo = service.address() + "/pictures/answers/proof.png";
    questions[3].quesAnswerModel.answer_pic = photo;
    open("601", questions);
    tapIn(turnTo(4), ".paper");
    drag(paper(), {20, 100}, {300, 100});
    window.setRoot(new ViewController);
    EXPECT_TRUE(HomeworkAnswers("601", "2", questions).questions[3].quesAnswerModel.answer_pic == photo);
}

TEST_F(Answering, ADrawingThatTheDiskCannotTakeLeavesTheOneBefore)
{
    std::vector<XGQuestionModel> questions = homeworkdetail::draft(detail("601", "2"));
    const QString before = questions[3].quesAnswerModel.answer_pic = service.address() + "/files/before.jpg";
    HomeworkAnswers homework("601", "2", questions);
    ASSERT_TRUE(folder().mkpath("19004.jpg")); // in the picture's place
    homework.keepPicture(homework.questions[3].quesAnswerModel, QImage(8, 8, QImage::Format_RGB32), 1);
    EXPECT_EQ(HomeworkAnswers("601", "2", questions).questions[3].quesAnswerModel.answer_pic, before);
}

TEST_F(Answering, WhoHasSignedInElsewhereIsOfferedTheLoginAndReplacesNothingNewer)
{
    open();
    typeIn(turnTo(4), "textarea", 0, "here");
    const QVariant token = settings.value(keys::token), student = settings.value(keys::uid);
    settings.set(keys::token, service.signIn("13800000001"));
    settings.set(keys::uid, 7); // a folder of its own, as another device has
    HomeworkAnswers elsewhere("601", "2", homeworkdetail::draft(detail("601", "2")));
    elsewhere.questions[0].quesAnswerModel.answer = "C";
    elsewhere.send(HomeworkAnswers::State::Draft, [](bool, const QString &) {});
    ASSERT_TRUE(hasCome(saving) && waitFor([] { return api().isIdle(); }));
    settings.set(keys::uid, student);
    settings.set(keys::token, token);

    submit();
    ASSERT_TRUE(waitFor([this] { return window.top() != stack; }));
    window.top()->dismiss();
    EXPECT_NE(hints::current(), "正在保存...") << "who does not sign in goes on";
    settings.set(keys::token, service.signIn("13800000001"));
    stack->push(new ViewController);
    stack->pop();
    EXPECT_TRUE(isTold(text("answers.keptHere")) && waitFor([this] { return !pager; }));
    open();
    EXPECT_THAT(texts(page(), ".chosen > i"), ElementsAre("C"));
    EXPECT_THAT(texts(turnTo(4), "textarea"), ElementsAre("here"));
}

TEST_F(Answering, AHomeworkThatWasHandedInElsewhereIsLeft)
{
    open();
    HomeworkAnswers elsewhere("601", "2", homeworkdetail::draft(detail("601", "2")));
    elsewhere.send(HomeworkAnswers::State::Submitted, [](bool, const QString &) {});
    ASSERT_TRUE(hasCome(saving) && waitFor([] { return api().isIdle(); }));
    submit();
    EXPECT_TRUE(waitFor([this] { return !pager; }));
    EXPECT_EQ(hints::current(), text("answers.handedIn"));
}

TEST_F(Answering, WhatWasGivenUpOrIsAnotherStudentsIsNotShown)
{
    open();
    typeIn(turnTo(4), "textarea", 0, "x");
    draw(100);
    const auto expectEmpty = [this] {
        open();
        EXPECT_THAT(texts(turnTo(4), "textarea, .picture:not([hidden])"), ElementsAre(""));
    };
    const auto own = pager;
    settings.set(keys::uid, 10002);
    expectEmpty();
    leave("放弃");

    settings.set(keys::uid, 10001);
    pager = own;
    leave("放弃");
    expectEmpty();
    EXPECT_THAT(service.requests(saving), IsEmpty());
}

TEST_F(Answering, WhoGivesUpGoesBackToWhatTheVisitFound)
{
    const auto visit = [&](const QString &found, const QString &written, int grey) {
        HomeworkAnswers homework("601", "2", homeworkdetail::draft(detail("601", "2")));
        XGQuesAnswerModel &answer = homework.questions[3].quesAnswerModel;
        EXPECT_EQ(answer.answer, found);
        const QImage before(homework.pictureOf(answer));
        answer.answer = written;
        homework.keep(answer);
        QImage picture(8, 8, QImage::Format_RGB32);
        picture.fill(qRgb(grey, grey, grey));
        service.forgetRequests();
        homework.setPicture(answer, picture, 1);
        EXPECT_TRUE(hasCome(uploading));
        if (written == "given up")
            homework.giveUp(); // before the upload is answered
        EXPECT_TRUE(waitFor([] { return api().isIdle(); }));
        return before.isNull() ? -1 : qGray(before.pixel(4, 4));
    };
    EXPECT_EQ(visit("", "first", 50), -1);
    for (int time = 0; time < 2; ++time)
        EXPECT_NEAR(visit("first", "given up", 200), 50, 3);
    EXPECT_NEAR(visit("first", "second", 100), 50, 3);
    EXPECT_NEAR(visit("second", "given up", 200), 100, 3);
    EXPECT_NEAR(visit("second", "third", 150), 100, 3);
}

TEST_F(Answering, TheLastLettersAreKeptWhenNothingCanBeSent)
{
    open();
    turnTo(4);
    service.fail(saving, Failure::cut());
    submit();
    ASSERT_TRUE(isTold(Reply(Reply::Failure::Other).failureText()));
    run(page(), "untold.set('19004', 'x + 1'); nextReport = setTimeout(tellNext, 1000)");
    leave("放弃");
    ASSERT_TRUE(isTold(text("answers.keptHere")));
    open();
    EXPECT_THAT(texts(turnTo(4), "textarea"), ElementsAre("x + 1"));
}

TEST_F(Answering, TheLateReplyToAnOlderUploadMeansNothing)
{
    open();
    turnTo(4);
    service.failOnce(uploading, Failure::slow(2000));
    draw(100);
    ASSERT_TRUE(hasCome(uploading));
    draw(200);
    ASSERT_TRUE(hasCome(uploading, 2));
    ASSERT_TRUE(waitFor([] { return api().isIdle(); }));
    submit();
    ASSERT_TRUE(isTold("提交成功"));
    EXPECT_THAT(linesIn(sent()[3]["answer_pic"].toString()), ElementsAre(100, 200));
}

TEST_F(Answering, ADrawingThatTheDiskCannotTakeStillReachesTheService)
{
    open();
    turnTo(4);
    QFile inTheWay(folder().path());
    ASSERT_TRUE(QDir().mkpath(QFileInfo(inTheWay).path()) && inTheWay.open(QFile::WriteOnly));
    service.failOnce(uploading, Failure::cut());
    tapIn(page(), ".paper");
    drag(paper(), {20, 200}, {300, 200});
    ASSERT_TRUE(tapText("保存"));
    EXPECT_TRUE(isTold("图片没有保存下来"));

    draw(100);
    submit();
    ASSERT_TRUE(isTold("提交成功"));
    EXPECT_THAT(linesIn(sent()[3]["answer_pic"].toString()), ElementsAre(100));
    inTheWay.remove();
}

TEST_F(Answering, APhotoIsChosenCroppedAndLookedAt)
{
    open();
    tapIn(turnTo(6), ".photo");
    ASSERT_TRUE(waitFor([] { return findText("相册"); }));
    ASSERT_TRUE(tapText("相册"));
    ASSERT_TRUE(waitFor([&] { return window.findChild<QFileDialog *>(); }));
    emit window.findChild<QFileDialog *>()->filesSelected({":/service/pictures/answers/proof.png"});
    window.findChild<QFileDialog *>()->close();
    ASSERT_TRUE(waitFor([&] { return qobject_cast<RKCropImageController *>(window.top()); }));
    ASSERT_TRUE(tapText("确定"));
    ASSERT_TRUE(showsPicture(page()));
    ASSERT_TRUE(hasCome(uploading));
    EXPECT_EQ(service.requests(uploading).last()["ac"], "public");
    EXPECT_TRUE(service.requests(uploading).last().files.value(0).data.startsWith("\xff\xd8"));
    tapIn(page(), ".picture");
    EXPECT_TRUE(waitFor([&] { return window.findChild<HYAvatarBrowser *>(); }));
}

TEST_F(Answering, ADrawingThatIsStillOnItsWayIsOpenedOnce)
{
    open();
    turnTo(4);
    draw(100);
    leave("暂存");
    ASSERT_TRUE(isTold("暂存成功"));
    AnswerFolder("601").remove();
    open();
    turnTo(4);
    const QUrl drawing = run(page(), element(".picture img") + ".src").toUrl();
    service.fail(drawing.path(), Failure::slow(1000));
    run(page(), "useCanvasWithQuesID(19004, 1); useCanvasWithQuesID(19004, 1)");
    ASSERT_TRUE(isTold("图片加载中"));
    const QPoint tab = findText("5", pager)->mapTo(&window, QPoint(5, 5));
    QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {}, tab);
    ASSERT_TRUE(paper());
    EXPECT_EQ(window.findChildren<DrawWallView *>().size(), 1);
    EXPECT_EQ(pages()->current(), 3);
}

TEST_F(Answering, AHomeworkThatWasHandedInGoesFromUnderAnotherScreen)
{
    open();
    service.failOnce(saving, Failure::slow(300));
    submit();
    ASSERT_TRUE(hasCome(saving));
    auto *push = new ViewController;
    stack->push(push);
    ASSERT_TRUE(isTold("提交成功"));
    EXPECT_TRUE(waitFor([&] { return !pager; }));
    EXPECT_EQ(stack->top(), push);
}

TEST_F(Answering, NothingIsSentWhileAPageMayHoldAnotherAnswer)
{
    open();
    typeIn(turnTo(4), "textarea", 0, "x");
    run(page(), "setTimeout(() => { for (const end = Date.now() + 4000; Date.now() < end;); })");
    submit();
    ASSERT_TRUE(isTold("最后的作答可能还没有收到"));
    EXPECT_TRUE(service.requests(saving).isEmpty());
    EXPECT_EQ(stack->top(), pager);

    // The browser has dropped a report, and the student goes on before it is told again.
    run(page(), "untold.set('19004', 'x + 1'); nextReport = setTimeout(tellNext, 1000)");
    pages()->turnTo(4, false);
    submit();
    ASSERT_TRUE(isTold("提交成功"));
    EXPECT_EQ(sent()[3]["answer"], "x + 1");
}

TEST_F(Answering, APageThatHasCrashedHoldsNobody)
{
    open();
    tapIn(page(), ".option", 0);
    ASSERT_TRUE(reaches(2));
    ASSERT_GT(crashPages(), 0);
    ASSERT_TRUE(waitFor([] { return findText(text("web.crashed")); }));
    submit();
    EXPECT_TRUE(isTold(text("answers.notAllTold"))) << "it may have held another";
    turnTo(4);
    submit();
    ASSERT_TRUE(isTold("提交成功"));
    EXPECT_EQ(sent()[0]["answer"], "A");
}

TEST_F(Answering, ATurnThatWaitsForItsPageGivesWay)
{
    open();
    const auto answerLate = [&] {
        ASSERT_TRUE(comesTrue(page(), element("main > *")));
        run(page(), "setTimeout(() => { for (const end = Date.now() + 1000; Date.now() < end;); })");
    };
    const auto tapTab = [&](int number) {
        qobject_cast<QAbstractButton *>(findText(QString::number(number), pager))->click();
    };
    answerLate();
    tapTab(5);
    tapTab(3);
    EXPECT_TRUE(reaches(3));
    (void)waitFor([&] { return pages()->current() != 2; }, 200);
    EXPECT_EQ(pages()->current(), 2);

    // The page that slides in takes nothing from a tap that came meanwhile.
    theme::setAnimated(true);
    tapTab(4);
    ASSERT_TRUE(waitFor([&] { return pages()->offset() > 2 * pages()->width(); }));
    answerLate();
    tapTab(1);
    EXPECT_TRUE(reaches(1));
    theme::setAnimated(false);

    answerLate();
    tapTab(6);
    submit();
    EXPECT_TRUE(isTold("提交成功"));
}

TEST_F(Answering, WhoCorrectsHimselfAnswersNoQuestionThatHeHasNotRead)
{
    open();
    theme::setAnimated(true);
    WebPage *next = static_cast<WebPage *>(pages()->pageAt(1));
    ASSERT_TRUE(comesTrue(next, element(".option", 2) + ".offsetWidth"));
    const int y = run(next, element(".option", 2) + ".getBoundingClientRect().top").toInt() + 20;
    const auto tapThird = [&] {
        QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {}, pages()->mapTo(&window, QPoint(180, y)));
    };
    const auto pressTooEarly = [&] {
        next->findChild<QWidget *>()->setFocus(); // the browser
        QTest::keyClick(window.windowHandle(), Qt::Key_Tab);
        QTest::keyClick(window.windowHandle(), Qt::Key_Space);
        tapThird();
    };
    // When most of it has come, however slow the machine is.
    QObject::connect(pages(), &PageView::turned, next, pressTooEarly, Qt::SingleShotConnection);
    tapIn(page(), ".option", 0);
    ASSERT_TRUE(reaches(2));
    letDraw(next);
    EXPECT_THAT(texts(next, ".chosen > i"), IsEmpty());
    tapThird();
    EXPECT_TRUE(waitFor([&] { return !texts(next, ".chosen > i").empty(); }));
    theme::setAnimated(false);
}

TEST_F(Answering, AFileOfThisMachineIsNoAnswerThoughTheServiceNamesIt)
{
    const QString secret = home.filePath("secret.png");
    ASSERT_TRUE(QFile::copy(":/service/pictures/answers/proof.png", secret));
    std::vector<XGQuestionModel> questions = homeworkdetail::draft(detail("601", "2"));
    questions[3].quesAnswerModel.answer_pic = secret;
    open("601", questions);
    tapIn(turnTo(4), ".paper");
    EXPECT_TRUE(isTold("图片打不开"));
}

TEST_F(Answering, IdsFromOutsideNameNoOtherFolder)
{
    const QImage picture(":/service/pictures/answers/proof.png");
    ASSERT_NE(AnswerFolder("601").savePicture("7", picture).result(), "");
    for (const char *id : {"", "..", "../601/7"}) {
        AnswerFolder(id).remove();
        EXPECT_EQ(AnswerFolder(id).savePicture("7", picture).result(), "") << id;
        EXPECT_EQ(AnswerFolder("601").savePicture(id, picture).result(), "") << id;
    }
    EXPECT_TRUE(folder().exists("7.jpg"));
}

TEST_F(Answering, TheCurrentQuestionIsCollectedAndGivenBack)
{
    open();
    const QVariant token = settings.value(keys::token);
    settings.remove(keys::token);
    ASSERT_TRUE(tapText("收藏"));
    ASSERT_TRUE(tapText("去登录"));
    settings.set(keys::token, token);
    ASSERT_TRUE(waitFor([] { return !findText("去登录"); }));
    ASSERT_TRUE(tapText("收藏"));
    ASSERT_TRUE(isTold("已收藏！"));
    const XGQuestionModel question = homeworkdetail::draft(detail("601", "2"))[0];
    EXPECT_TRUE(question.isCollection);
    for (const char *key : {"origKeyID", "origKeyCascadeID", "type"})
        EXPECT_EQ(service.requests("/question/question/padCollectionQuestion").value(0)[key],
                  question.item[key].toString())
            << key;
    turnTo(2);
    EXPECT_TRUE(findText("收藏"));
    turnTo(1);
    ASSERT_TRUE(tapText("取消收藏"));
    ASSERT_TRUE(isTold("取消收藏！"));
    EXPECT_TRUE(findText("收藏"));
}

TEST_F(Answering, AQuestionIsCollectedOnceHoweverOftenItIsTapped)
{
    constexpr char collecting[] = "/question/question/padCollectionQuestion";
    open();
    service.failOnce(collecting, Failure::slow(300));
    for (int tap = 0; tap < 2; ++tap)
        ASSERT_TRUE(tapText("收藏"));
    ASSERT_TRUE(tapText("2") && reaches(2)); // whose page may take longer to come than the hint stays
    ASSERT_TRUE(isTold("已收藏！"));
    EXPECT_EQ(service.requests(collecting).size(), 1);
    EXPECT_TRUE(findText("收藏"));
    turnTo(1);
    EXPECT_TRUE(findText("取消收藏"));
}

TEST_F(Answering, MouseAndFingerTurnPagesAndScrollWithoutChoosing)
{
    open("609");
    letDraw(turnTo(1));
    drag(page(), {200, 300}, {200, 100});
    EXPECT_TRUE(comesTrue(page(), "scrollY >= 150"));
    EXPECT_THAT(texts(page(), ".chosen"), IsEmpty());
    run(page(), "scrollTo(0, 0)");
    fling(pages(), {300, 30}, {40, 30});
    ASSERT_TRUE(reaches(2));
    ASSERT_TRUE(waitFor([&] { return page()->x() == 0; }));

    ASSERT_TRUE(comesTrue(page(), element("main > *")));
    letDraw(page());
    const auto touch = [this, screen = QTest::createTouchDevice()] {
        return QTest::touchEvent(window.windowHandle(), screen);
    };
    run(page(), R"(
        turns = ends = 0;
        turn = swiped;
        swiped = step => ++turns && turn(step);
        addEventListener('touchend', () => ++ends);)");
    touch().press(0, {280, 90}).press(1, {40, 300});
    touch().move(0, {160, 90}).stationary(1);
    touch().release(0, {40, 90}).stationary(1);
    ASSERT_TRUE(comesTrue(page(), "ends"));
    EXPECT_EQ(run(page(), "turns"), 0) << "another finger rests there";
    turnTo(1);
    touch().release(1, {40, 300});
    const auto swipeBack = [&] {
        letDraw(turnTo(2));
        touch().press(0, {40, 90});
        for (int x = 80; x <= 280; x += 40)
            touch().move(0, {x, 90});
        touch().release(0, {280, 90});
        return reaches(1);
    };
    EXPECT_TRUE(swipeBack());
    letDraw(turnTo(2));
    touch().press(0, {280, 90}).press(1, {40, 300});
    touch().release(0, {280, 90});
    EXPECT_TRUE(swipeBack()) << "Qt has lost the other finger";
}

TEST_F(Answering, AClickThatStopsAGlidingQuestionTapsNothing)
{
    open("609");
    ASSERT_TRUE(comesTrue(turnTo(1), "[...document.images].every(each => each.complete)")); // it grows no more
    letDraw(page());
    run(page(), R"(
        taps = 0;
        document.addEventListener('click', () => ++taps); // what an option hears
        hand = (name, clientY, value) => document.body.dispatchEvent(Object.defineProperty(
            new PointerEvent(name, { bubbles: true, pointerType: 'mouse', buttons: 1, detail: 1, clientY }),
            'timeStamp', { value }));
        fling = from => { // as fast on a busy machine
            scrollTo(0, from);
            hand('pointerdown', 300, 0);
            hand('pointermove', 280, 10);
            hand('pointermove', 200, 30);
            hand('pointerup', 200, 40);
        };
        end = document.documentElement.scrollHeight - innerHeight;
        isAtEnd = () => scrollY > end - 1;)");
    const auto at = [this](int x) { return page()->mapTo(&window, QPoint(x, 200)); };
    const auto fling = [&](const char *from) {
        run(page(), QString("fling(%1)").arg(from));
        letDraw(page());
    };
    const auto taps = [&](int x = 8) { // beside fields and recordings
        QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {}, at(x));
        letDraw(page());
        return run(page(), "taps").toInt();
    };
    fling("0");
    EXPECT_EQ(taps(), 0);
    const int stopped = run(page(), "scrollY").toInt();
    EXPECT_EQ(taps(), 1);
    EXPECT_EQ(run(page(), "scrollY"), stopped);

    // Whoever doubles every click doubles this one too, and a recording keeps its clicks to itself.
    fling("0");
    QTest::mouseDClick(window.windowHandle(), Qt::LeftButton, {}, at(8));
    run(page(),
        "recording = document.body.appendChild(document.createElement('audio')); recording.controls = true;"
        "recording.style = 'position: fixed; top: 180px; left: 0'");
    letDraw(page());
    EXPECT_EQ(run(page(), "taps"), 1);
    fling("0");
    taps(28);
    const int stoppedAgain = run(page(), "scrollY").toInt();
    letDraw(page());
    EXPECT_EQ(run(page(), "scrollY"), stoppedAgain);
    run(page(), "recording.remove()");

    // Who comes to stop it is late when it has reached its end.
    run(page(),
        "stopAtEnd = () => isAtEnd() ? ['pointerdown', 'mousedown', 'click'].forEach(name => hand(name, 200))"
        " : requestAnimationFrame(stopAtEnd); stopAtEnd()");
    fling("end - 1000");
    ASSERT_TRUE(comesTrue(page(), "isAtEnd()"));
    EXPECT_EQ(taps(), 2) << "and means the next click";
    fling("end - 1000");
    ASSERT_TRUE(comesTrue(page(), "isAtEnd()"));
    QTest::qWait(400);
    EXPECT_EQ(taps(), 3);
    fling("end");
    EXPECT_EQ(taps(), 4) << "it has not moved";

    // What a finger has flung the browser itself moves on.
    run(page(), R"(
        clicks = 0;
        addEventListener('click', () => ++clicks, true);
        glide = () => isStopped || requestAnimationFrame(glide, scrollBy(0, 10));)");
    const auto tap = [&, screen = QTest::createTouchDevice()] {
        const int clicks = run(page(), "clicks").toInt();
        QTest::touchEvent(window.windowHandle(), screen).press(0, at(8));
        QTest::touchEvent(window.windowHandle(), screen).release(0, at(8));
        EXPECT_TRUE(comesTrue(page(), QString("clicks > %1").arg(clicks)));
        return run(page(), "taps").toInt();
    };
    EXPECT_EQ(tap(), 5);
    run(page(), "scrollTo(0, 0); isStopped = false; addEventListener('pointerdown', () => isStopped = true); glide()");
    ASSERT_TRUE(comesTrue(page(), "scrollY > 100"));
    EXPECT_EQ(tap(), 5);

    fling("end - 1000");
    ASSERT_TRUE(comesTrue(page(), "isAtEnd()"));
    QTest::keyClick(window.windowHandle(), Qt::Key_Home);
    EXPECT_TRUE(comesTrue(page(), "scrollY === 0"));
    letDraw(page());
    EXPECT_EQ(run(page(), "scrollY"), 0) << "it stays where the key has taken it";
}

TEST_F(Answering, AClickThatSlipsMakesOnlyItselfVoid)
{
    open("609");
    letDraw(turnTo(1));
    run(page(), "taps = 0; document.addEventListener('click', () => ++taps)");
    const auto click = [this](int slip) {
        const auto at = [&](int y) { return page()->mapTo(&window, QPoint(8, y)); };
        QTest::mousePress(window.windowHandle(), Qt::LeftButton, {}, at(200));
        QTest::mouseMove(window.windowHandle(), at(200 + slip));
        QTest::mouseRelease(window.windowHandle(), Qt::LeftButton, {}, at(200 + slip));
        letDraw(page());
        QTest::lastMouseTimestamp -= QTest::mouseDoubleClickInterval; // the next one comes at once
        return run(page(), "taps").toInt();
    };
    EXPECT_EQ(click(10), 0);
    EXPECT_EQ(click(0), 1);
    EXPECT_EQ(click(0), 2);
}

TEST_F(Answering, KeysAndADragInATextStayWithTheQuestionThatIsSeen)
{
    open();
    typeIn(turnTo(4), "textarea", 0, "x + 1");
    ASSERT_TRUE(waitFor([&] { return !pages()->mayTurn(); }));
    const int y = run(page(), element("textarea") + ".offsetTop").toInt() + 20;
    drag(page(), {330, y}, {20, y});
    EXPECT_TRUE(comesTrue(page(), "getSelection().toString() === 'x + 1'"));
    drag(page(), {38, y}, {200, y});
    EXPECT_TRUE(comesTrue(page(), "/^.+ 1$/.test(getSelection()) && getSelection().toString() !== 'x + 1'"))
        << "a drag in what is marked marks anew, and moves nothing";
    for (int neighbour : {2, 4})
        EXPECT_FALSE(pages()->pageAt(neighbour)->isEnabled());

    QTest::mouseMove(window.windowHandle(), pages()->mapTo(&window, QPoint(300, 30)));
    ASSERT_TRUE(waitFor([&] { return pages()->mayTurn(); }));
    fling(pages(), {300, 30}, {40, 30});
    EXPECT_TRUE(reaches(5)) << "beside the text that has the keys";
}

TEST_F(Answering, TheRecordingOfAListeningQuestionPlays)
{
    open("610");
    tapIn(page(), ".option", 0); // the browser plays nothing before the first touch
    run(page(), element("audio") + ".play()");
    EXPECT_TRUE(comesTrue(page(), element("audio") + ".currentTime"));
    WebPage *left = page();
    turnTo(2);
    EXPECT_TRUE(comesTrue(left, element("audio") + ".paused"));
    EXPECT_FALSE(run(left, element("audio") + ".ended").toBool());
}

TEST_F(Answering, AQuestionLeadsToItsLesson)
{
    open();
    tapIn(page(), ".lesson");
    ASSERT_TRUE(waitFor([&] { return qobject_cast<CFWebViewController *>(stack->top()); }));
    EXPECT_TRUE(findText("Tovani微课堂"));
    EXPECT_TRUE(hasCome("/lessons/1"));
}

TEST(AnswerPictures, TheLargerTheCoarser)
{
    for (auto [bytes, quality] : {std::pair{1'049'599, 100}, {1'049'600, 50}, {2'097'152, 20}, {4'194'304, 10}})
        EXPECT_EQ(uploadQuality(bytes), quality) << bytes;
}

TEST_F(Answering, AFingerDrawsOnWhileThePalmRestsOnThePaper)
{
    open();
    tapIn(turnTo(4), ".paper");
    DrawWallView *sheet = paper();
    const std::unique_ptr<QPointingDevice> screen(QTest::createTouchDevice());
    auto fingers = QTest::touchEvent(&window, screen.get(), false);
    fingers.press(7, {20, 200}, sheet).commit(); // a sign as small as that for degrees
    fingers.move(7, {20, 208}, sheet).commit();
    fingers.release(7, {20, 200}, sheet).commit();
    fingers.press(7, {20, 100}, sheet).commit();
    fingers.move(7, {60, 100}, sheet).commit();
    fingers.stationary(7).press(3, {200, 300}, sheet).commit();
    fingers.move(7, {300, 100}, sheet).move(3, {202, 300}, sheet).commit();
    fingers.release(7, {300, 100}, sheet).stationary(3).commit();
    fingers.release(3, {202, 300}, sheet).commit();
    fingers.press(7, {20, 150}, sheet).commit();
    fingers.move(7, {24, 150}, sheet).press(3, {200, 300}, sheet).commit(); // and comes and goes
    fingers.move(7, {32, 150}, sheet).stationary(3).commit();
    fingers.stationary(7).release(3, {200, 300}, sheet).commit();
    fingers.move(7, {300, 150}, sheet).commit();
    fingers.release(7, {300, 150}, sheet).commit();
    const QImage drawn = sheet->picture();
    EXPECT_GT(qGray(drawn.pixel(2 * 250, 2 * 150)), 200);
    EXPECT_GT(qGray(drawn.pixel(2 * 20, 2 * 208)), 200);
    EXPECT_GT(qGray(drawn.pixel(2 * 250, 2 * 100)), 200);
    EXPECT_LT(qGray(drawn.pixel(2 * 200, 2 * 300)), 50);
    sheet->revocation();
    sheet->revocation();
    sheet->revocation();
    EXPECT_FALSE(sheet->hasNewStrokes());
}

TEST_F(Answering, APalmThatIsThereFirstGivesWayToTheFingerThatWrites)
{
    open();
    tapIn(turnTo(4), ".paper");
    DrawWallView *sheet = paper();
    const std::unique_ptr<QPointingDevice> screen(QTest::createTouchDevice());
    auto fingers = QTest::touchEvent(&window, screen.get(), false);
    fingers.press(1, {150, 30}, &window).commit(); // on a button, whose place Qt remembers
    fingers.release(1, {150, 30}, &window).commit();
    fingers.press(3, {190, 300}, sheet).commit();
    fingers.move(3, {200, 300}, sheet).commit(); // until it rests
    fingers.stationary(3).press(7, {20, 100}, sheet).commit();
    fingers.move(3, {202, 300}, sheet).move(7, {300, 100}, sheet).commit();
    fingers.stationary(3).release(7, {300, 100}, sheet).commit();
    fingers.stationary(3).press(8, {250, 200}, sheet).commit(); // a decimal point, while the palm follows the hand
    fingers.move(3, {230, 320}, sheet).stationary(8).commit();
    fingers.stationary(3).release(8, {250, 200}, sheet).commit();
    fingers.release(3, {230, 320}, sheet).commit();
    fingers.press(4, {200, 300}, sheet).commit(); // the hand comes down anew, for another one
    fingers.move(4, {210, 300}, sheet).commit();
    fingers.stationary(4).press(9, {280, 200}, sheet).commit();
    fingers.stationary(4).release(9, {280, 200}, sheet).commit();
    fingers.release(4, {210, 300}, sheet).commit();
    fingers.press(4, {200, 300}, sheet).commit();
    fingers.move(4, {216, 300}, sheet).commit();
    fingers.stationary(4).press(9, {100, 200}, sheet).commit(); // a small 7
    fingers.stationary(4).move(9, {114, 200}, sheet).commit();
    fingers.stationary(4).move(9, {106, 220}, sheet).commit();
    fingers.stationary(4).release(9, {106, 220}, sheet).commit();
    fingers.release(4, {216, 300}, sheet).commit();
    const QImage drawn = sheet->picture();
    EXPECT_GT(qGray(drawn.pixel(2 * 150, 2 * 100)), 200);
    EXPECT_GT(qGray(drawn.pixel(2 * 250, 2 * 200)), 200);
    EXPECT_GT(qGray(drawn.pixel(2 * 280, 2 * 200)), 200);
    EXPECT_GT(qGray(drawn.pixel(2 * 114, 2 * 200)), 200);
    EXPECT_LT(qGray(drawn.pixel(2 * 200, 2 * 300)), 50);
    sheet->revocation();
    sheet->revocation();
    sheet->revocation();
    sheet->revocation();
    EXPECT_FALSE(sheet->hasNewStrokes());
}

TEST_F(Answering, StrokesAreUndoneAndRedone)
{
    open();
    tapIn(turnTo(4), ".paper");
    DrawWallView *sheet = paper();
    const auto lines = [sheet] {
        std::vector<int> lines;
        for (int y : {100, 200, 300, 400})
            if (qGray(sheet->picture().pixel(320, 2 * y)) > 200)
                lines.push_back(y);
        return lines;
    };
    for (int y : {100, 200, 300})
        drag(sheet, {20, y}, {300, y});
    tap(sheet);
    for (int undone = 0; undone < 3; ++undone)
        sheet->revocation();
    drag(sheet, {20, 400}, {300, 400});
    sheet->refrom();
    EXPECT_THAT(lines(), ElementsAre(100, 200, 400));
    sheet->setPicture(sheet->picture());
    sheet->clear();
    sheet->refrom();
    EXPECT_THAT(lines(), IsEmpty());
}

// Corrections

class Correcting : public AnswerTest
{
protected:
    WebPage *openCorrection(Correction correction)
    {
        stack->push(new XGLookCorrectionVC(std::move(correction)));
        return stack->top()->findChild<WebPage *>();
    }
};

TEST_F(Correcting, TheTeachersMarksStandByTheAnswers)
{
    Correction correction = homeworkdetail::correction(detail("606", "3"));
    correction.studentRemark = "很好，<b>继续</b>努力&lt;3";
    WebPage *page = openCorrection(correction);
    EXPECT_EQ(texts(page, ".teacher .words").front(), "很好，继续努力<3");
    EXPECT_THAT(texts(page, "h1, .ring > *"), ElementsAre("平行四边形与圆", "45", "满分 60"));
    EXPECT_THAT(texts(page, "h2 .points"), ElementsAre("10 分", "8 分", "0 分", "27 分"));
    EXPECT_THAT(texts(page, ".mine .points"), ElementsAre("10 分", "10 分", "7 分"));
    EXPECT_THAT(texts(page, ".verdict"), ElementsAre("正确", "正确"));
    EXPECT_THAT(texts(page, ".mine .words"), ElementsAre("见图", "4", "W = -10x² + 160x - 480", "最大利润是 160 元"));
    EXPECT_EQ(texts(page, ".teacher .words").back(), "最大值算对了，别忘了写出此时的售价。");
    EXPECT_TRUE(showsPicture(page, ".mine img"));
    EXPECT_TRUE(showsPicture(page, ".teacher img"));
    tapIn(page, ".teacher img");
    EXPECT_TRUE(waitFor([&] { return window.findChild<HYAvatarBrowser *>(); }));
}

TEST_F(Correcting, ALinkOpensOverTheCorrectionAndOnlyOnATap)
{
    Correction correction = homeworkdetail::correction(detail("606", "3"));
    const QString foreign = service.address() + "/pages/welcome.html";
    const QString title = QString("<meta http-equiv=refresh content='0;url=%1'><a href='%1'>link</a>").arg(foreign);
    correction.quesArray[0] = XGQuestionModel::initWithItem(
        {{"content", QJsonArray{QJsonObject{{"elementName", "题目"}, {"elementContent", title}}}}});
    WebPage *page = openCorrection(correction);
    ASSERT_TRUE(comesTrue(page, element("a")));
    run(page, "location.href = '" + foreign + "'");
    letDraw(page);
    EXPECT_TRUE(service.requests("/pages/welcome.html").isEmpty());
    tapIn(page, "a");
    EXPECT_TRUE(hasCome("/pages/welcome.html"));
    EXPECT_NE(stack->top()->findChild<WebPage *>(), page);
}

TEST_F(Correcting, ARecordingStopsUnderACall)
{
    Correction correction = homeworkdetail::correction(detail("606", "3"));
    const XGQuestionModel listening = homeworkdetail::questions(detail("610", "1"))[0];
    correction.quesArray.insert(correction.quesArray.begin(), listening);
    WebPage *page = openCorrection(correction);
    tapIn(page, "h1"); // the browser plays nothing before the first touch
    run(page, element("audio") + ".play()");
    ASSERT_TRUE(comesTrue(page, element("audio") + ".currentTime"));
    window.present(new ViewController);
    EXPECT_TRUE(comesTrue(page, element("audio") + ".paused"));
    EXPECT_FALSE(run(page, element("audio") + ".ended").toBool());
}

// For people to look at

class AnswerLook : public Correcting, public testing::WithParamInterface<QSize>
{
protected:
    AnswerLook() { window.resize(GetParam()); }

    void save(const QString &name, WebPage *page)
    {
        EXPECT_TRUE(comesTrue(page, element("main > *") + " && [...document.images].every(each => each.complete)"));
        EXPECT_FALSE(run(page, "document.documentElement.scrollWidth > innerWidth").toBool()) << qPrintable(name);
        letDraw(page);
        (void)waitFor([] { return false; }, 150);
        savePicture(window, QString("answer-%1-%2").arg(name).arg(window.width()));
    }
};

TEST_P(AnswerLook, Questions)
{
    open();
    tapIn(page(), ".option", 0);
    ASSERT_TRUE(reaches(2));
    save("choice", turnTo(1));
    typeIn(turnTo(3), "input", 0, "10");
    save("blanks", page());
    turnTo(4);
    draw(100);
    save("written", page());
    tapIn(page(), ".picture");
    ASSERT_TRUE(paper());
    save("paper", page());
    ASSERT_TRUE(tapText("保存"));
    save("parts", turnTo(5));
    pager->navigationItem().left->tapped();
    save("leave", page());
    ASSERT_TRUE(tapText("放弃"));
    open("609");
    save("sixty", page());
    save("formulas", turnTo(2));
    open("604");
    save("experiment", page());
    save("table", turnTo(6));
    open("603");
    save("cloze", turnTo(3));
    open("610");
    save("listening", page());
    save("gone", turnTo(3));
}

TEST_P(AnswerLook, Correction)
{
    WebPage *page = openCorrection(homeworkdetail::correction(detail("606", "3")));
    for (int screen = 0; screen < 5; ++screen) {
        save(QString("correction-%1").arg(screen), page);
        run(page, "scrollBy(0, innerHeight - 20)");
    }
}

TRY_AT_EVERY_SIZE(AnswerLook);

}
