#include "app/session/Notifications.h"
#include "app/tutoring/room/BillingInfoVC.h"
#include "app/tutoring/room/StatusRunTimingView.h"
#include "classroom/ui/documents/BKDocView.h"
#include "classroom/ui/facade/BKBroadcastManager.h"
#include "classroom/ui/media/BKVideoView.h"
#include "service/classroom/ClassroomServer.h"
#include "tests/app/tutoring/TutoringTest.h"
#include "tests/support/SpeakerEar.h"

#include <csignal>

namespace {

constexpr QRgb slideHeading = 0xf5a000, penAndFormula = 0xd62828, blackboard = 0x2f5d50, screenHeading = 0x6a3fd0,
               photoGreen = 0x00ff00;

// The local teacher waits at each beat of his lesson until the student tells him to go on.
class LessonTest : public TutoringTest
{
protected:
    LessonTest()
    {
        EXPECT_EQ(service.startClassroom().value_or("").toStdString(), "");
        changeTerms([](auto &terms) { terms = {.minute = 1h, .teacherOptions = {"--patient"}}; });
    }

    void enterLesson()
    {
        service.forgetRequests();
        ask();
        ASSERT_TRUE(sees("老师:你好！题目收到了，听得到我说话吗？"));
        ASSERT_TRUE(window.isLandscape());
    }

    void write(const QString &line)
    {
        auto *field = stack().top()->findChild<TextField *>();
        field->setText(line);
        QTest::keyClick(field, Qt::Key_Return);
    }

    /// How much of a view that is seen has about this colour, in thousandths.
    template <class View>
    int shareOf(QRgb colour)
    {
        View *view = nullptr;
        for (QWidget *child : stack().top()->template findChildren<QWidget *>())
            view = view ? view : dynamic_cast<View *>(child);
        const QImage picture = view && view->isVisible() ? view->grab().toImage() : QImage();
        int near = 0;
        for (int y = 0; y < picture.height(); ++y)
            for (int x = 0; x < picture.width(); ++x)
                near += std::ranges::all_of(std::array{0, 8, 16}, [&](int shift) {
                    return std::abs(quint8(picture.pixel(x, y) >> shift) - quint8(colour >> shift)) < 24;
                });
        return near * 1000 / std::max(picture.width() * picture.height(), 1);
    }

    template <class View>
    bool shows(QRgb colour, int thousandths = 50)
    {
        return soon([&] { return shareOf<View>(colour) >= thousandths; });
    }

    template <class Question>
    auto lesson(Question question)
    {
        std::decay_t<std::invoke_result_t<Question, service::Lesson &>> answer{};
        service.withLessons([&](service::Lessons &lessons) { answer = std::invoke(question, *lessons.of(uid)); });
        return answer;
    }

    qsizetype timesTheHumWasHeard()
    {
        return lesson(&service::Lesson::teacherHeard).filter(QRegularExpression("^voice 4[2-5]\\d$")).size();
    }

    bool hearsSpeech() const
    {
        const std::size_t before = ear.heard().size();
        return soon([&] {
            const auto since = ear.heard(ear.heard().size() - before);
            return std::ranges::count_if(since, [](int sample) { return sample > 3000; }) > 500;
        });
    }

    /// The lesson is over in the client and in the classroom, and no device is open.
    void expectTheRoomLeft()
    {
        EXPECT_TRUE(soon([&] { return !window.isLandscape(); }));
        const std::string room = lesson(&service::Lesson::roomId).toStdString();
        EXPECT_TRUE(soon([&] { return service.classroomServer().attendees(room).empty(); }));
        EXPECT_TRUE(soon([&] { return lesson(&service::Lesson::teacherProcess) == 0; }));
        EXPECT_TRUE(soon([] { return device::StandIns::atWork() == 0; }));
        EXPECT_FALSE(BKBroadcastManager::sharedBroadcastManager().isHeartBeating());
    }

    void expectOneBill(const QString &price, const QString &left)
    {
        ASSERT_TRUE(sees(left + "元"));
        EXPECT_TRUE(findText(price + "元"));
        expectTheRoomLeft();
        settle();
        EXPECT_EQ(stack().findChildren<BillingInfoVC *>().size(), 1);
        EXPECT_LE(count(billing), 1);
        EXPECT_EQ(count(withdrawal), 0);
        EXPECT_EQ(balance(), left);
        touch({"我知道了"});
        EXPECT_TRUE(isHome());
    }

    SpeakerEar ear;
};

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
    EXPECT_TRUE(soon([&] { return timesTheHumWasHeard() > 0; }));

    EXPECT_EQ(shareOf<BKDocView>(penAndFormula), 0);
    write("继续");
    EXPECT_TRUE(shows<BKDocView>(penAndFormula, 4)) << "a ring on the photo";
    write("继续");
    EXPECT_TRUE(shows<BKDocView>(slideHeading, 130));
    EXPECT_LT(shareOf<BKDocView>(penAndFormula), 2);
    write("继续");
    write("继续");
    EXPECT_TRUE(shows<BKDocView>(penAndFormula, 5)) << "the formula, and a ring";
    write("为什么");
    EXPECT_TRUE(sees("学生:为什么"));
    EXPECT_TRUE(sees("老师:别着急：先找直角，它对着的就是斜边 c，再代入 a² + b² = c²。"));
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
    EXPECT_EQ(device::StandIns::atWork(), 2) << "a microphone and a speaker";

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
        {"83.50", [&] { ::kill(pid_t(lesson(&service::Lesson::teacherProcess)), SIGKILL); }},
        {"82.00",
         [&] {
             service.tutor(uid, {{"type", "13"}, {"time", 600}});
             ASSERT_TRUE(sees("您的辅导课时不足啦，辅导将在599秒后自动结束！"));
             savePicture(window, "tutoring-room-countdown");
             touch({"结束"});
             service.tutor(uid, {{"type", "13"}, {"time", "soon"}});
         }},
        {"80.50",
         [&] {
             service.withLessons([&](service::Lessons &lessons) { lessons.school.channel.cut(); });
             touch({"结束", "确定"});
         }},
        {"79.00",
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
        ASSERT_NO_FATAL_FAILURE(expectOneBill("1.50", left));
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
    ASSERT_TRUE(soon([] { return StatusRunTimingView::status() == "正在重连"; }));
    ASSERT_TRUE(soon([] { return !StatusRunTimingView::status(); }));

    const qsizetype before = timesTheHumWasHeard();
    EXPECT_TRUE(soon([&] { return timesTheHumWasHeard() > before + 1; }));
    EXPECT_TRUE(hearsSpeech());
    EXPECT_TRUE(shows<BKDocView>(slideHeading, 130));
    for (int beat = 0; beat < 3; ++beat)
        write("继续");
    EXPECT_TRUE(shows<BKDocView>(penAndFormula, 5));
    EXPECT_TRUE(shows<BKVideoView>(screenHeading));
    write("继续");
    EXPECT_TRUE(shows<BKVideoView>(blackboard));
    touch({"结束", "确定"});
    expectOneBill("1.50", "85.00");
}

TEST_F(LessonTest, AWrongRoomPasswordIsToldAndCostsNothing)
{
    start();
    const QString password = configuration::text("tutoringRoomPassword");
    configuration::set("tutoringRoomPassword", "000000");
    ask();
    EXPECT_TRUE(soon([] { return StatusRunTimingView::status() == "登陆失败"; }));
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

TEST_F(LessonTest, AClosedWindowOrAnotherSignInLeavesTheRoomAndPays)
{
    start();
    const std::function<void()> ends[] = {
        [] { emit qApp->lastWindowClosed(); },
        [] { emit Notifications::instance().loginStateChange(false); },
    };
    for (const auto &end : ends) {
        ASSERT_NO_FATAL_FAILURE(enterLesson());
        end();
        expectTheRoomLeft();
        settle();
        EXPECT_EQ(count(billing), 1);
        stack().popToRoot();
    }
    EXPECT_EQ(balance(), "83.50");
}

}
