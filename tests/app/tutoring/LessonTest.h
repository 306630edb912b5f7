#pragma once

#include "app/session/Undisturbed.h"
#include "app/tutoring/room/BillingInfoVC.h"
#include "classroom/ui/facade/BKBroadcastManager.h"
#include "service/classroom/ClassroomServer.h"
#include "tests/app/tutoring/TutoringTest.h"
#include "tests/support/SpeakerEar.h"

#include <csignal>

/// The local teacher waits at each beat of his lesson until the student tells him to go on.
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
        ASSERT_TRUE(isGreeted());
        ASSERT_TRUE(window.isLandscape());
        EXPECT_TRUE(undisturbed::isAsked());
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
        return waitFor([&] { return shareOf<View>(colour) >= thousandths; });
    }

    template <class Question>
    auto lesson(Question question)
    {
        std::decay_t<std::invoke_result_t<Question, service::Lesson &>> answer{};
        service.withLessons([&](service::Lessons &lessons) { answer = std::invoke(question, *lessons.of(uid)); });
        return answer;
    }

    /// The service has heard of it, too, and counts the minutes.
    bool isGreeted()
    {
        return sees("老师:你好！题目收到了，听得到我说话吗？")
            && waitFor([this] { return lesson(&service::Lesson::isRunning); });
    }

    void killTeacher()
    {
        if (const qint64 process = lesson(&service::Lesson::teacherProcess))
            ::kill(pid_t(process), SIGKILL);
    }

    qsizetype timesTheHumWasHeard()
    {
        return lesson(&service::Lesson::teacherHeard).filter(QRegularExpression("^voice 4[2-5]\\d$")).size();
    }

    bool hearsSpeech() const
    {
        const std::size_t before = ear.heard().size();
        return waitFor([&] {
            const auto since = ear.heard(ear.heard().size() - before);
            return std::ranges::count_if(since, [](int sample) { return sample > 3000; }) > 500;
        });
    }

    /// The lesson is over in the client and in the classroom, and no device is open.
    void expectTheRoomLeft()
    {
        EXPECT_TRUE(waitFor([&] { return !window.isLandscape(); }));
        const std::string room = lesson(&service::Lesson::roomId).toStdString();
        EXPECT_TRUE(waitFor([&] { return service.classroomServer().attendees(room).empty(); }));
        EXPECT_TRUE(waitFor([&] { return lesson(&service::Lesson::teacherProcess) == 0; }));
        EXPECT_TRUE(waitFor([] { return device::StandIns::atWork() == 0; }));
        EXPECT_TRUE(waitFor([] { return !BKBroadcastManager::sharedBroadcastManager().isHeartBeating(); }));
    }

    void expectOneBill(const QString &price, const QString &left)
    {
        ASSERT_TRUE(sees(left + "元"));
        EXPECT_TRUE(findText(price + "元"));
        EXPECT_FALSE(undisturbed::isAsked());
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
