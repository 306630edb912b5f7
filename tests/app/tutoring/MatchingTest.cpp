#include "app/common/views/AlertBalanceView.h"
#include "app/session/Notifications.h"
#include "app/session/Undisturbed.h"
#include "app/tutoring/question/InstantResponse.h"
#include "app/tutoring/room/BillingInfoVC.h"
#include "app/tutoring/room/StatusRunTimingView.h"
#include "tests/app/tutoring/TutoringTest.h"

#include <QFileDialog>
#include <QScopedValueRollback>

namespace {

// The classroom server does not run, so no teacher is found.
class MatchingTest : public TutoringTest
{
protected:
    MatchingTest()
    {
        changeTerms([](auto &terms) { terms.untilWait = terms.untilNone = 1h; });
    }

    bool isAtTheQuestion() const { return dynamic_cast<InstantResponse *>(stack().top()); }
};

TEST_F(MatchingTest, AQuestionWaitsAndFindsNobody)
{
    start();
    ask();
    settle();
    look("tutoring-finding");
    EXPECT_TRUE(undisturbed::isAsked());
    emit Notifications::instance().loginStateChange(false); // the messages came late
    const service::Request question = last(submission);
    EXPECT_EQ(question["subject_id"] + ' ' + question["grade_id"] + ' ' + question["type"], "190 1 1");
    EXPECT_THAT(question["url"].toStdString(), testing::EndsWith(".jpg"));
    EXPECT_FALSE(QImage::fromData(last("/upload/upload4tutor").files.value(0).data, "JPEG").isNull());

    changeTerms([](auto &terms) { terms.untilWait = 0ms; });
    ASSERT_TRUE(sees("老师们都在辅导中\n请稍等片刻..."));
    look("tutoring-waiting");
    changeTerms([](auto &terms) { terms.untilNone = 0ms; });
    ASSERT_TRUE(sees("现在没有空闲的老师\n请稍后再试"));
    look("tutoring-nobody");
    EXPECT_FALSE(undisturbed::isAsked());
    touch({"我知道了"});
    EXPECT_TRUE(isAtTheQuestion());
    EXPECT_EQ(count(withdrawal), 1);
    look("tutoring-question");
    goBack();
    look("tutoring-camera");
}

TEST_F(MatchingTest, ASeniorsQuestionSaysSo)
{
    start();
    ask("数学", "高中");
    settle();
    EXPECT_EQ(last(submission)["grade_id"], "2");
}

TEST_F(MatchingTest, EveryWayOutWithdrawsTheQuestionOnce)
{
    const std::function<void()> ways[] = {
        [] { tapText("取消"); },
        [] { emit qApp->lastWindowClosed(); },
        [this] { emit chat.didLoginFromOtherDevice(); },
    };
    for (const int replyAfter : {0, 300}) {
        for (const auto &leave : ways) {
            if (!session::isSignedIn())
                start();
            service.forgetRequests();
            service.failOnce(submission, Failure::slow(replyAfter));
            ask();
            if (replyAfter == 0)
                settle();
            leave();
            settle();
            stack().popToRoot();
            settle();
            EXPECT_EQ(count(withdrawal), 1) << replyAfter << ' ' << &leave - ways;
            service.withLessons([&](service::Lessons &lessons) { EXPECT_FALSE(lessons.of(uid)->isSeeking()); });
        }
    }
}

TEST_F(MatchingTest, AQuestionThatWasTakenBackOnItsWayEndsNoOtherNorHoldsItUpForLong)
{
    start();
    const QScopedValueRollback shorter(api().timeout, std::chrono::milliseconds(3s));
    for (const Failure &trouble : {Failure::slow(500), Failure::silence()}) {
        service.forgetRequests();
        service.failOnce(submission, trouble);
        ask();
        ASSERT_TRUE(waitFor([&] { return count(submission) == 1; }));
        tapText("取消");
        ASSERT_TRUE(waitFor([&] { return isAtTheQuestion(); }));
        tapText("连线老师");
        EXPECT_TRUE(waitFor([&] { return count(submission) == 2; }));
        settle();
        service.withLessons([&](service::Lessons &lessons) { EXPECT_TRUE(lessons.of(uid)->isSeeking()); });
        stack().popToRoot();
        settle();
    }
}

TEST_F(MatchingTest, TheLessonOfAQuestionThatWasTakenBackIsNotTakenForThatOfTheNext)
{
    start();
    ask();
    settle();
    service.failOnce(withdrawal, Failure::slow(500));
    tapText("取消");
    ASSERT_TRUE(waitFor([&] { return isAtTheQuestion(); }));
    tapText("连线老师");
    ASSERT_TRUE(waitFor([&] { return stack().find<FindTeacherVC>(); }));
    service.withLessons([&](service::Lessons &lessons) { lessons.tell(uid, {{"type", "11"}, {"room_id", "1"}}); });
    EXPECT_TRUE(waitFor([&] { return count(submission) == 2; }));
    settle();
    EXPECT_TRUE(dynamic_cast<FindTeacherVC *>(stack().top()));
}

TEST_F(MatchingTest, ANewStudentReadsTheOfferAndTopsUp)
{
    start("13800000002");
    ask();
    ASSERT_TRUE(sees("您是首次使用Tovani辅导系统"));
    look("tutoring-first-order");
    touch({"关闭"});
    ASSERT_TRUE(isAtTheQuestion());

    touch({"连线老师"});
    service.failOnce(submission, Failure::slow(300));
    tapText("我知道了");
    const QString waiting = "正在为您连线老师\n请稍后...";
    service.tutor(uid, {{"type", "12"}, {"content", waiting}}); // about a question that was taken back
    delegate.customTab->select(1);
    settle();
    EXPECT_EQ(last(submission)["type"], "2");
    EXPECT_FALSE(findText("您的余额不足6元，请先充值"));
    delegate.customTab->select(0);
    ASSERT_TRUE(sees("您的余额不足6元，请先充值"));
    look("tutoring-balance-low");
    touch({"马上充值", "10元", "下一步", "支付宝"});
    pay();
    EXPECT_EQ(last(submission)["type"], "1");
    EXPECT_TRUE(findText(waiting));
    service.withLessons(
        [&](service::Lessons &lessons) { EXPECT_TRUE(lessons.of(uid) && lessons.of(uid)->isSeeking()); });
    EXPECT_EQ(count("/upload/upload4tutor"), 1);
}

TEST_F(MatchingTest, RefusalsAreToldAndLeadBack)
{
    const QScopedValueRollback shorter(api().timeout, std::chrono::milliseconds(2s));
    start();
    struct Case {
        QString path;
        Failure failure;
        const char *hint;
        bool leadsHome = false;
    };
    for (const auto &[path, failure, hint, leadsHome] : {
             Case{"/upload/upload4tutor", Failure::error(1, "文件太大"), "文件太大"},
             {"/upload/upload4tutor", answer(R"({"err_no": 0})"), "题目没有上传成功，请再试一次"},
             {submission, Failure::error(1, "不行"), "问题提交失败!"},
             {submission, Failure::status(500), "服务器响应异常，服务器地址配置可能有误，请检查"},
             {submission, Failure::error(2100, ""), "用户已离线，请重新登录!", true},
         }) {
        photograph();
        service.failOnce(path, failure);
        tapText("连线老师");
        EXPECT_TRUE(waitFor([&] { return hints::current() == hint; })) << hint << hints::current().toStdString();
        EXPECT_TRUE(leadsHome ? isHome() : isAtTheQuestion()) << hint;
        hints::hide();
        stack().popToRoot();
    }
    EXPECT_EQ(count(withdrawal), 0);
}

TEST_F(MatchingTest, WhoIsElsewhereAsksWhenHeIsBack)
{
    start();
    QImage photo(1080, 9000, QImage::Format_RGB32); // a screenshot of many pages
    photo.fill(Qt::white);
    ASSERT_TRUE(photo.save(home.filePath("question.png")));
    tap(delegate.customTab->findChild<ADRotateView *>());
    touch({"相册"});
    auto *call = new ViewController;
    window.present(call, false);
    QFileDialog *dialog = window.findChild<QFileDialog *>();
    emit dialog->filesSelected({home.filePath("question.png")});
    dialog->close();
    settle();
    EXPECT_TRUE(call->isOnScreen());
    call->dismiss(false);
    ASSERT_TRUE(waitFor([&] { return isAtTheQuestion(); }));

    touch({"初中", "数学", "确定"});
    service.failOnce("/upload/upload4tutor", Failure::slow(300));
    tapText("连线老师");
    delegate.customTab->select(1);
    settle();
    EXPECT_EQ(count(submission), 0);
    delegate.customTab->select(0);
    EXPECT_TRUE(sees("正在为您连线老师\n请稍后..."));
    settle();
    EXPECT_EQ(count(submission), 1);
    EXPECT_GT(QImage::fromData(last("/upload/upload4tutor").files.value(0).data).width(), 400) << "can be read";
}

TEST_F(MatchingTest, WithoutTheChannelItIsOpenedAnew)
{
    start();
    photograph();
    SocketManager::defaultSocketManager().isLoginSocket = false;
    tapText("连线老师");
    ASSERT_TRUE(waitFor([] { return hints::current() == "网络异常,请退出重连!"; }));
    EXPECT_EQ(count(submission), 0);
    ASSERT_TRUE(waitFor([] { return SocketManager::defaultSocketManager().isLoginSocket; }));
    touch({"连线老师"});
    EXPECT_EQ(count(submission), 1);
}

TEST_F(MatchingTest, WithoutACameraTheAlbumIsLeft)
{
    start();
    device::setMediaDevices(false, true);
    tap(delegate.customTab->findChild<ADRotateView *>());
    ASSERT_TRUE(sees("没有可用的摄像头\n请从相册中选择题目的照片"));
    EXPECT_FALSE(findText("拍照")->isEnabled());
    EXPECT_TRUE(findText("相册")->isEnabled());
}

TEST_F(MatchingTest, TheBillIsFilledOnce)
{
    start();
    open(new BillingInfoVC({}));
    EXPECT_FALSE(findText("0元"));
    ASSERT_TRUE(waitFor([] { return SocketManager::defaultSocketManager().isLoginSocket; }));
    service.tutor(uid, {{"type", "8"}, {"time", 12}, {"balance", 94.5}, {"flag", "1"}});
    service.tutor(uid, {{"type", "8"}, {"time", 13}});
    ASSERT_TRUE(waitFor([] { return SocketManager::defaultSocketManager().callBackArray.size() == 2; }));
    EXPECT_TRUE(findText("12分钟") && findText("0元") && findText("94.5元"));
    look("tutoring-bill");

    settings.set(keys::socketContent, QVariantMap{{"price", "6"}});
    open(new BillingInfoVC({}));
    EXPECT_TRUE(findText("6元"));
    goBack();
    EXPECT_TRUE(isHome());
    EXPECT_FALSE(settings.contains(keys::socketContent));
}

TEST_F(MatchingTest, TheHomePagesAlertsCloseWithoutActions)
{
    start();
    for (const auto &[type, name, button] : {std::tuple{AlertBalanceView::Type::NotOpen, "closed", "我知道了"},
                                             {AlertBalanceView::Type::Upgrade, "upgrade", "立即升级"}}) {
        (new AlertBalanceView(type, "一对一辅导的开放时间是每天 18:00 至 22:00，到时再来吧！"))
            ->showInView(stack().top());
        look(QString("tutoring-") + name);
        touch({button});
        EXPECT_FALSE(findText(button));
    }
}

TEST_F(MatchingTest, AStatusHintBlocksOnlyWithAMask)
{
    start();
    using Status = StatusRunTimingView;
    int cancelled = 0;
    Status::showWithStatus("正在重连", Status::Mask::Black, [&] { ++cancelled; });
    look("tutoring-status");
    tap(delegate.customTab->findChild<ADRotateView *>());
    settle();
    EXPECT_TRUE(isHome());
    touch({"取消"});
    EXPECT_EQ(cancelled, 1);
    EXPECT_FALSE(Status::status() || findText("取消"));

    Status::showErrorWithStatus("连接失败");
    EXPECT_FALSE(findText("取消"));
    tap(delegate.customTab->findChild<ADRotateView *>());
    EXPECT_TRUE(sees("拍照"));
    EXPECT_TRUE(waitFor([] { return !Status::status(); }));
}

}
