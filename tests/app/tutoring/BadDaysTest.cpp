#include "app/tutoring/question/InstantResponse.h"
#include "app/tutoring/room/OTORealTimeVC.h"
#include "app/tutoring/room/StatusRunTimingView.h"
#include "classroom/conference/units/ConferenceUnits.h"
#include "platform/base/Texts.h"
#include "tests/app/tutoring/LessonTest.h"

namespace {

// Invited: the teacher waits in his room, and the message that says so is on its way.
enum Moment { Seeking, Invited, Joining, Teaching, Settling };
constexpr const char *momentNames[] = {"Seeking", "Invited", "Joining", "Teaching", "Settling"};

// One student meets a bad day at one moment after the other, so each lesson is also the next one of the last.
class BadDaysTest : public LessonTest
{
protected:
    void SetUp() override
    {
        changeTerms([](auto &terms) { terms.untilWait = terms.untilNone = 1h; });
        start();
    }

    void strike(Moment moment, const std::function<void()> &badDay)
    {
        ASSERT_NO_FATAL_FAILURE(reach(moment));
        badDay();
        if (moment == Seeking)
            setTeacherBusy(false);
        else if (moment == Invited)
            deliverInvitation();
    }

    void reach(Moment moment)
    {
        service.forgetRequests();
        settings.set(keys::socketContent, QVariantMap{{"balance", "1"}}); // an earlier lesson's bill
        setTeacherBusy(true);
        ASSERT_NO_FATAL_FAILURE(ask());
        settle();
        if (moment >= Invited)
            holdInvitation();
        if (moment >= Joining)
            deliverInvitation();
        if (moment >= Teaching) {
            ASSERT_TRUE(isGreeted());
        }
        if (moment >= Settling) {
            service.failOnce(billing, Failure::slow(300));
            touch({"结束"});
            tapText("确定");
        }
    }

    void setTeacherBusy(bool isBusy)
    {
        service.withLessons([=](service::Lessons &lessons) { lessons.school.isTeacherBusy = isBusy; });
    }

    void holdInvitation()
    {
        SocketManager &channel = SocketManager::defaultSocketManager();
        matching = std::exchange(channel.socketCallBackAction, {});
        setTeacherBusy(false);
        ASSERT_TRUE(waitFor([&] { return !channel.callBackArray.isEmpty(); }));
        invitation = channel.callBackArray.takeFirst();
        channel.socketCallBackAction = matching;
    }

    void deliverInvitation() const { matching(invitation); }

    // Only a lesson that has begun costs.
    QString priceAt(Moment moment) { return moment >= Teaching ? (left.fen -= 150, "1.50") : "0.00"; }

    void expectNothingLeftOpen(Moment moment)
    {
        expectTheRoomLeft();
        settle();
        EXPECT_EQ(count(withdrawal), moment < Joining);
        EXPECT_FALSE(lesson(&service::Lesson::isSeeking) || lesson(&service::Lesson::isRunning));
        priceAt(moment);
    }

    void finishAndPay(Moment moment)
    {
        if (moment < Settling) {
            ASSERT_TRUE(isGreeted());
            touch({"结束", "确定"});
        }
        const QString price = priceAt(Teaching);
        expectOneBill(price, left.text());
    }

    service::Money left{8650};
    Listener<QVariantMap> matching;
    QVariantMap invitation;
};

TEST_F(BadDaysTest, TheWindowIsClosed)
{
    for (const Moment moment : {Invited, Joining, Teaching, Settling}) {
        SCOPED_TRACE(momentNames[moment]);
        ASSERT_NO_FATAL_FAILURE(strike(moment, [] { emit qApp->lastWindowClosed(); }));
        EXPECT_EQ(bool(stack().find<OTORealTimeVC>()), moment >= Joining);
        expectNothingLeftOpen(moment);
        EXPECT_EQ(count(billing), moment >= Joining);
        EXPECT_EQ(balance(), left.text());
        stack().popToRoot();
    }
}

TEST_F(BadDaysTest, TheStudentSignsInElsewhere)
{
    for (const Moment moment : {Seeking, Invited, Joining, Teaching, Settling}) {
        SCOPED_TRACE(momentNames[moment]);
        ASSERT_NO_FATAL_FAILURE(strike(moment, [&] {
            emit chat.didLoginFromOtherDevice();
            EXPECT_FALSE(window.isLandscape());
        }));
        ASSERT_TRUE(sees(text("loginAtOtherDevice")));
        expectNothingLeftOpen(moment);
        EXPECT_EQ(count(billing), moment >= Joining);
        touch({"确定"});
        start();
        EXPECT_EQ(balance(), left.text());
    }
}

// The token is void by then, so the client could not end it.
TEST_F(BadDaysTest, TheServiceEndsTheLessonOfAStudentWhoSignsInAnew)
{
    for (const Moment moment : {Invited, Teaching}) {
        SCOPED_TRACE(momentNames[moment]);
        ASSERT_NO_FATAL_FAILURE(reach(moment));
        api().loginWithPhoneOrAccount("13800000001", "tovani123", {});
        expectTheRoomLeft();
        stack().popToRoot();
        settle();
        start();
        priceAt(moment);
        EXPECT_EQ(balance(), left.text());
    }
}

TEST_F(BadDaysTest, TheTeacherIsKilled)
{
    ASSERT_NO_FATAL_FAILURE(reach(Invited)); // and the invitation is lost
    killTeacher();
    ASSERT_TRUE(sees("现在没有空闲的老师\n请稍后再试"));
    stack().popToRoot();
    settle();
    for (const Moment moment : {Invited, Joining, Teaching, Settling}) {
        SCOPED_TRACE(momentNames[moment]);
        ASSERT_NO_FATAL_FAILURE(strike(moment, [&] { killTeacher(); }));
        const QString price = priceAt(moment);
        ASSERT_NO_FATAL_FAILURE(expectOneBill(price, left.text()));
    }
}

TEST_F(BadDaysTest, TheChannelIsCut)
{
    const auto cut = [&] { service.withLessons([](service::Lessons &lessons) { lessons.school.channel.cut(); }); };
    for (const Moment moment : {Seeking, Joining, Teaching, Settling}) {
        SCOPED_TRACE(momentNames[moment]);
        ASSERT_NO_FATAL_FAILURE(strike(moment, cut));
        ASSERT_NO_FATAL_FAILURE(finishAndPay(moment));
    }
}

TEST_F(BadDaysTest, TheClassroomServerRefusesOrIsCut)
{
    ASSERT_NO_FATAL_FAILURE(strike(Invited, [&] { service.classroomServer().refuse(CUcSvrJoinConfRqst::type, 14); }));
    EXPECT_TRUE(waitFor([] { return StatusRunTimingView::status() == "加入直播失败"; }));
    service.classroomServer().mend();
    touch({"结束", "确定"});
    ASSERT_NO_FATAL_FAILURE(expectOneBill("0.00", left.text()));
    for (const Moment moment : {Invited, Settling}) {
        SCOPED_TRACE(momentNames[moment]);
        ASSERT_NO_FATAL_FAILURE(strike(moment, [&] { service.classroomServer().restart(); }));
        ASSERT_NO_FATAL_FAILURE(finishAndPay(moment));
    }
}

// It stands, and asking again could end the lesson that has just begun.
TEST_F(BadDaysTest, TheAnswerToTheQuestionIsLost)
{
    changeTerms([](auto &terms) { terms.untilWait = 500ms; });
    setTeacherBusy(true);
    service.failOnce(submission, Failure::hangUp());
    ASSERT_NO_FATAL_FAILURE(ask());
    ASSERT_TRUE(waitFor([&] { return count(submission) == 1; }));
    settle();
    EXPECT_EQ(hints::current(), "");
    ASSERT_TRUE(sees("老师们都在辅导中\n请稍等片刻..."));
    setTeacherBusy(false);
    ASSERT_NO_FATAL_FAILURE(finishAndPay(Joining));
    EXPECT_EQ(count(submission), 1);
}

TEST_F(BadDaysTest, ANoticeHasLedElsewhere)
{
    const std::function<void(ViewController *)> ways[] = {
        [this](ViewController *page) { delegate.showHome(page); },
        [this](ViewController *page) {
            delegate.customTab->select(1);
            static_cast<NavigationController *>(delegate.customTab->screen(1))->push(page);
        },
    };
    for (const auto &lead : ways) {
        for (const Moment moment : {Seeking, Teaching, Settling}) {
            SCOPED_TRACE(momentNames[moment]);
            auto *page = new ViewController;
            ASSERT_NO_FATAL_FAILURE(strike(moment, [&] {
                lead(page);
                window.leadElsewhere();
            }));
            if (moment == Seeking) {
                ASSERT_TRUE(isGreeted()) << "he is led to the lesson";
                EXPECT_TRUE(window.isLandscape());
            }
            killTeacher();
            EXPECT_TRUE(waitFor([&] { return settings.contains(keys::socketContent); }));
            settle();
            if (moment > Seeking) {
                EXPECT_TRUE(page->isOnScreen());
                page->navigation()->pop();
            }
            delegate.customTab->select(0);
            const QString price = priceAt(Teaching);
            ASSERT_NO_FATAL_FAILURE(expectOneBill(price, left.text()));
        }
    }
}

TEST_F(BadDaysTest, ATeacherIsFoundDuringACall)
{
    auto *call = new ViewController;
    ASSERT_NO_FATAL_FAILURE(strike(Seeking, [&] { window.present(call, false); }));
    ASSERT_TRUE(waitFor([&] { return count(billing) == 1; }));
    EXPECT_FALSE(window.isLandscape());
    expectTheRoomLeft();
    call->dismiss(false);
    savePicture(window, "tutoring-in-call");
    touch({"我知道了"});
    EXPECT_TRUE(stack().find<InstantResponse>());
    EXPECT_EQ(balance(), left.text());
}

TEST_F(BadDaysTest, WhereTheRoomIsIsAskedInVain)
{
    for (const std::string page : {"accessInfo", "loginInfo"}) {
        SCOPED_TRACE(page);
        service.classroomServer().serve("/training/site/" + page, [](const auto &) {
            return service::classroom::WebAnswer{std::string(2 << 20, ' ')}; // too long: the client hangs up
        });
        ASSERT_NO_FATAL_FAILURE(strike(Invited, [] {}));
        EXPECT_TRUE(waitFor([] { return StatusRunTimingView::status() == "网络不稳定"; }));
        service.classroomServer().mend();
        ASSERT_NO_FATAL_FAILURE(finishAndPay(Joining));
    }
}

}
