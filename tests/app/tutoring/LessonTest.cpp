#include "tests/app/tutoring/LessonTest.h"

#include "app/session/Notifications.h"
#include "app/tutoring/room/StatusRunTimingView.h"
#include "classroom/conference/units/SessionUnits.h"
#include "classroom/room/routine/IRoutine.h"
#include "classroom/ui/documents/BKDocView.h"
#include "classroom/ui/media/BKVideoView.h"
#include "classroom/ui/media/LessonDevice.h"
#include "platform/base/Texts.h"

#include <sys/stat.h>

namespace {

constexpr QRgb slideHeading = 0xf5a000, penAndFormula = 0xd62828, blackboard = 0x2f5d50, screenHeading = 0x6a3fd0,
               photoGreen = 0x00ff00;

TEST_F(LessonTest, FromThePhotoToTheBill)
{
    start();
    QImage photo(400, 300, QImage::Format_RGB32);
    photo.fill(photoGreen);
    ASSERT_TRUE(photo.save(home.filePath("question.png")));
    configuration::set("camera", "file:" + home.filePath("question.png"));
    enterLesson();
    EXPECT_TRUE(shows<BKDocView>(photoGreen, 800));
    EXPECT_TRUE(shows<BKVideoView>(blackboard));
    EXPECT_TRUE(hearsSpeech());
    EXPECT_TRUE(waitFor([&] { return timesTheHumWasHeard() > 0; }));

    EXPECT_EQ(shareOf<BKDocView>(penAndFormula), 0);
    write("继续");
    EXPECT_TRUE(shows<BKDocView>(penAndFormula, 4)) << "a ring on the photo";
    write("继续");
    EXPECT_TRUE(shows<BKDocView>(slideHeading, 130));
    EXPECT_LT(shareOf<BKDocView>(penAndFormula), 2);
    write("继续");
    write("继续");
    EXPECT_TRUE(shows<BKDocView>(penAndFormula, 5)) << "the formula, and a ring";
    write("看我"); // he asks for the student's camera
    write("为什么a<c");
    EXPECT_TRUE(sees("学生:为什么a<c"));
    EXPECT_TRUE(sees("老师:别着急：先找直角，它对着的就是斜边 c，再代入 a² + b² = c²。"));
    EXPECT_THAT(lesson(&service::Lesson::teacherHeard).join('\n').toStdString(),
                testing::HasSubstr("<SPAN>为什么a&lt;c</SPAN>"));
    savePicture(window, "tutoring-room");

    write("继续");
    EXPECT_TRUE(shows<BKVideoView>(screenHeading));
    savePicture(window, "tutoring-room-screen");
    write("继续");
    EXPECT_TRUE(shows<BKVideoView>(blackboard));
    tapText("老师的视频");
    EXPECT_EQ(shareOf<BKVideoView>(blackboard), 0);
    tapText("老师的视频");
    EXPECT_TRUE(shows<BKVideoView>(blackboard));
    EXPECT_EQ(device::StandIns::atWork(), 2) << "a microphone and a speaker, and no camera";

    touch({"结束"});
    savePicture(window, "tutoring-room-ending");
    touch({"取消", "结束", "确定"});
    EXPECT_TRUE(sees("1分钟"));
    EXPECT_EQ(count(billing), 1);
    expectOneBill("1.50", "85.00");
    EXPECT_TRUE(settings.boolean(keys::picChange));
}

TEST_F(LessonTest, EveryEndGivesOneBillAndTheNextLessonWorks)
{
    start();
    const std::pair<const char *, std::function<void()>> ends[] = {
        {"85.00", [&] { write("再见"); }},
        {"83.50",
         [&] {
             service.tutor(uid, {{"type", "13"}, {"time", 600}});
             ASSERT_TRUE(sees("您的辅导课时不足啦，辅导将在599秒后自动结束！"));
             savePicture(window, "tutoring-room-countdown");
             touch({"结束"});
             service.tutor(uid, {{"type", "13"}, {"time", "soon"}});
         }},
        {"82.00",
         [&] {
             const QString room = lesson(&service::Lesson::roomId);
             service.classroomServer().close(room.toStdString(), service::classroom::Ejected);
         }},
    };
    for (const auto &[left, end] : ends) {
        SCOPED_TRACE(left);
        settings.set(keys::socketContent, QVariantMap{{"balance", "1"}});
        ASSERT_NO_FATAL_FAILURE(enterLesson());
        EXPECT_TRUE(hearsSpeech());
        end();
        ASSERT_TRUE(sees(QString(left) + "元"));
        const QWidget *done = findText("我知道了");
        QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {}, done->mapTo(&window, done->rect().center()));
        ASSERT_NO_FATAL_FAILURE(expectOneBill("1.50", left)); // that press was meant for the lesson
    }
}

TEST_F(LessonTest, ABalanceThatRunsOutWarnsAndEndsIt)
{
    start();
    enterLesson();
    changeTerms([](auto &terms) { terms = {.priceOfAMinute = {8000}, .minute = 6s}; });
    expectOneBill("80.00", "6.50");
    EXPECT_EQ(count(billing), 1) << "the client has counted down by itself";
}

TEST_F(LessonTest, ItGoesOnAfterTheClassroomServerIsBack)
{
    start();
    enterLesson();
    write("继续");
    write("继续");
    ASSERT_TRUE(shows<BKDocView>(slideHeading, 130));
    service.classroomServer().restart();
    ASSERT_TRUE(waitFor([] { return StatusRunTimingView::status() == "正在重连"; }));
    ASSERT_TRUE(waitFor([] { return !StatusRunTimingView::status(); }));

    const qsizetype before = timesTheHumWasHeard();
    EXPECT_TRUE(waitFor([&] { return timesTheHumWasHeard() > before + 1; }));
    EXPECT_TRUE(hearsSpeech());
    EXPECT_TRUE(shows<BKDocView>(slideHeading, 130));

    service.classroomServer().cut(lesson(&service::Lesson::roomId).toStdString(),
                                  std::uint64_t(RoutineInstance()->UserQueryMyInfo().userId),
                                  ClassroomServer::CommandLink);
    ASSERT_TRUE(waitFor([] { return StatusRunTimingView::status() == "正在重连"; }));
    ASSERT_TRUE(waitFor([] { return !StatusRunTimingView::status(); }));
    settle();
    for (QWidget *child : stack().top()->findChildren<QWidget *>())
        if (auto *view = dynamic_cast<BKVideoView *>(child))
            view->cleanRender();
    EXPECT_TRUE(shows<BKVideoView>(blackboard)) << "his camera is asked for anew";
    for (int beat = 0; beat < 3; ++beat)
        write("继续");
    EXPECT_TRUE(shows<BKDocView>(penAndFormula, 5));
    EXPECT_TRUE(shows<BKVideoView>(screenHeading));
    write("继续");
    EXPECT_TRUE(shows<BKVideoView>(blackboard));
    touch({"结束", "确定"});
    expectOneBill("1.50", "85.00");
}

TEST_F(LessonTest, MissingDevicesAreToldOnce)
{
    start();
    photograph();
    device::setMediaDevices(false, false);
    configuration::set("speaker", "none");
    tapText("连线老师");
    ASSERT_TRUE(waitFor([] { return hints::current() == "没有找到麦克风\n没有找到扬声器或耳机"; }));
    ASSERT_TRUE(isGreeted());
    hints::hide();
    BKBroadcastManager::sharedBroadcastManager().activateMicrophone(); // as at each request of the teacher
    QCoreApplication::processEvents();
    EXPECT_EQ(hints::current(), "");

    device::setMediaDevices(false, true);
    EXPECT_TRUE(hearsSpeech());
    EXPECT_TRUE(waitFor([&] { return timesTheHumWasHeard() > 0; }));

    const QSignalSpy returns(&DeviceNotices::shared(), &DeviceNotices::returned);
    for (int time = 0; time < 2; ++time) {
        hints::hide();
        device::StandIns::unplug(device::Kind::speaker);
        EXPECT_TRUE(waitFor([] { return hints::current().contains(text("speaker.lost")); })) << time;
        EXPECT_TRUE(hearsSpeech());
        EXPECT_TRUE(waitFor([&] { return returns.size() > time; }));
    }
}

TEST_F(LessonTest, OnlyTheDocumentOnShowGoesWhenItIsClosed)
{
    start();
    enterLesson();
    write("继续");
    write("继续");
    ASSERT_TRUE(shows<BKDocView>(slideHeading, 130));
    const auto tell = [](auto event, auto... values) { RoutineInstance()->GetRoom().sinks.Tell(event, values...); };
    const RtDocument lessons = *RoutineInstance()->DocGetCurrentDoc();
    RtDocument other = lessons;
    ++other.docID;
    tell(&IDocEvent::OnDocOpen, other);
    tell(&IDocEvent::OnDocClose, other.docID);
    EXPECT_GE(shareOf<BKDocView>(slideHeading), 130);

    tell(&IDocEvent::OnDocOpen, other);
    tell(&IDocEvent::OnDocGotoPage, other.docID, other.pages.back().pageID, 0);
    tell(&IDocEvent::OnDocClose, other.docID);
    EXPECT_EQ(shareOf<BKDocView>(slideHeading), 0);
    savePicture(window, "tutoring-room-no-document");
    const RtPage &page = lessons.pages[std::size_t(lessons.currentPageIndex)];
    tell(&IDocEvent::OnDocGotoPage, lessons.docID, page.pageID, page.aniStep);
    EXPECT_TRUE(shows<BKDocView>(slideHeading, 130));
}

TEST_F(LessonTest, TheTeachersPictureComesBackAfterAFilmAndGoesWithHisCamera)
{
    start();
    enterLesson();
    ASSERT_TRUE(shows<BKVideoView>(blackboard));
    struct Opened : ModuleBase {
        using ModuleBase::resources, ModuleBase::session;
    };
    ModuleBase &videos = *RoutineInstance()->GetRoom().FindModule(SESSION_VIDEO);
    const std::string room = lesson(&service::Lesson::roomId).toStdString();
    const auto change = [&](UpdateAction action, const ResourceItem &channel) {
        service.classroomServer().send(
            room, std::uint64_t(RoutineInstance()->UserQueryMyInfo().userId),
            CUcSvrSessUpdateResourceRspn{0, (videos.*&Opened::session)->GetUserID(), {{action, channel}}});
    };
    const ResourceItem film{RESOURCE_CHANNEL, noId, "V_LIVE_ON_DEMAND", 900};
    change(UT_ADD, film);
    EXPECT_TRUE(waitFor([&] { return shareOf<BKVideoView>(blackboard) == 0; }));
    change(UT_REMOVE, film);
    EXPECT_TRUE(shows<BKVideoView>(blackboard));

    for (const auto &each : service.classroomServer().attendees(room))
        if (const std::string name = "VIDEO_" + std::to_string(each.userId);
            const auto camera = (videos.*&Opened::resources).FindByName(name))
            change(UT_REMOVE, {RESOURCE_CHANNEL, each.roomUserId + SESSION_VIDEO, name, camera->value});
    EXPECT_TRUE(waitFor([&] { return shareOf<BKVideoView>(blackboard) == 0; }));
    savePicture(window, "tutoring-room-no-camera");
}

TEST_F(LessonTest, AWrongRoomPasswordIsToldAndCostsNothing)
{
    start();
    const QString password = configuration::text("tutoringRoomPassword");
    configuration::set("tutoringRoomPassword", "000000");
    ask();
    EXPECT_TRUE(waitFor([] { return StatusRunTimingView::status() == "登陆失败"; }));
    configuration::set("tutoringRoomPassword", password);
    touch({"结束", "确定"});
    expectOneBill("0.00", "86.50");
}

TEST_F(LessonTest, ABillThatIsRefusedIsToldAndLeadsHome)
{
    start();
    enterLesson();
    service.fail(billing, Failure::error(1, "稍后再试"));
    touch({"结束", "确定"});
    EXPECT_EQ(hints::current(), "计费信息异常");
    EXPECT_TRUE(isHome());
}

TEST_F(LessonTest, OnlyItsOwnOutputIsKeptForADiagnosis)
{
    const auto output = [] {
        struct stat facts = {};
        fstat(STDERR_FILENO, &facts);
        return facts.st_ino;
    };
    const auto before = output();
    start();
    configuration::set("classroomLog", "file");
    enterLesson();
    EXPECT_NE(output(), before);
    touch({"结束", "确定"});
    expectTheRoomLeft();
    EXPECT_EQ(output(), before);
}

TEST_F(LessonTest, ItsLogComesToTheTerminalOfWhoAsksForIt)
{
    start();
    configuration::set("classroomLog", "terminal");
    testing::internal::CaptureStderr();
    enterLesson();
    EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::HasSubstr("JoinRoom"));
}

TEST_F(LessonTest, ABillIsShownThoughTheReplyIsLost)
{
    start();
    enterLesson();
    RoutineInstance()->GetRoom().sinks.Tell(&IRoomEvent::OnUpgradeNotify, "https://example.com/tovani");
    ASSERT_TRUE(sees("当前版本过低，请升级后再上课\nhttps://example.com/tovani"));
    savePicture(window, "tutoring-room-outdated");
    touch({"取消"});
    service.failOnce(billing, Failure::cut());
    touch({"结束", "确定"});
    ASSERT_TRUE(waitFor([&] { return count(billing) == 1; }));
    settle();
    EXPECT_EQ(hints::current(), "");
    service.withLessons([&](service::Lessons &lessons) { lessons.of(uid)->settle(); });
    expectOneBill("1.50", "85.00");
}

TEST_F(LessonTest, ABillThatComesWhileItsScreenGoesIsNotShown)
{
    start();
    enterLesson();
    ViewController *lesson = stack().top();
    const auto received = SocketManager::defaultSocketManager().socketCallBackAction;
    stack().popToRoot();
    ASSERT_TRUE(lesson->isRemoved());
    received({{"type", "8"}, {"price", "1.50"}});
    settle();
    EXPECT_TRUE(isHome());
}

TEST_F(LessonTest, ABillWaitsForNoReplyAndIsShownOnce)
{
    start();
    enterLesson();
    service.failOnce(billing, Failure::slow(3000)); // and then the bill comes again
    touch({"结束"});
    tapText("确定");
    ASSERT_TRUE(waitFor([&] { return count(billing) == 1; }));
    service.withLessons([&](service::Lessons &lessons) { lessons.of(uid)->settle(); });
    ASSERT_TRUE(sees("85.00元"));
    EXPECT_FALSE(api().isIdle());
    settle();
    expectOneBill("1.50", "85.00");
}

TEST_F(LessonTest, ItOutlastsALostReplyALateTopUpAndAScreenAbove)
{
    start();
    service.failOnce(submission, Failure::silence());
    ask();
    service.withLessons([&](service::Lessons &lessons) { lessons.begin(uid).seekTeacher("1", {}, true); });
    ASSERT_TRUE(isGreeted());
    api().cancelAllOperations();
    emit Notifications::instance().zhiFuBaoNotification();
    settle();
    EXPECT_EQ(count(submission), 1);

    window.present(new ViewController, false);
    EXPECT_FALSE(window.isLandscape());
    EXPECT_TRUE(undisturbed::isAsked()) << "the minutes are counted on";
    window.top()->dismiss(false);
    ASSERT_TRUE(window.isLandscape());
    EXPECT_TRUE(hearsSpeech());

    emit Notifications::instance().loginStateChange(false); // the messages came late
    EXPECT_TRUE(window.isLandscape());
    emit chat.didLoginFromOtherDevice();
    expectTheRoomLeft();
    settle();
    EXPECT_EQ(count(billing), 1);
    EXPECT_TRUE(isHome());
}

}
