#include "app/chat/calls/CallViewController.h"
#include "app/live/ReplayViewController.h"
#include "app/session/Notifications.h"
#include "app/shell/CustomViewController.h"
#include "platform/device/Notification.h"
#include "platform/device/Photos.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/screens/AlertView.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/NavigationController.h"
#include "tests/app/shell/ShellTest.h"
#include "tests/messaging/calls/Party.h"
#include "tests/support/SpeakerEar.h"

#include <QGuiApplication>
#include <QLineEdit>
#include <QMessageBox>
#include <QStyleHints>

namespace {

using Call = Notifications::Call;

// Rain's client, and Ming at the other end.
class CallScreen : public ShellTest
{
protected:
    CallScreen()
    {
        for (const char *variable : {"HOME", "XDG_CONFIG_HOME"})
            qputenv(variable, own.path().toUtf8());
        configuration::set("microphone", "tone");
        configuration::set("camera", "picture");
        EXPECT_EQ(service.startCalls(), std::nullopt);
        service.configureClient();
        settings.set(keys::isShowPicker, true); // as a run leaves it that was killed while a picture was chosen
        delegate.didFinishLaunchingWithOptions();
        EXPECT_TRUE(chat.loginWithUsername("stu10001", "im-10001").info);
        settings.set(keys::token, service.signIn("13800000001"));
        settings.set(keys::school_s, true); // or the home page would ask for it
        emit Notifications::instance().studentChanged();
        ming.logIn();
        QObject::connect(&Notifications::instance(), &Notifications::insertCallMessage, &window,
                         [this](const CPMessagePtr &message) {
                             records << std::get<CPTextMessageBody>(message->messageBodies()[0]).text;
                         });
    }

    static bool shows(const QString &text)
    {
        return waitFor([&] { return findText(text); });
    }

    void callMing(Call type = Call::Voice)
    {
        emit Notifications::instance().callOutWithChatter(ming.name, type);
        ASSERT_TRUE(ming.tells("5"));
    }

    // What the screen has left in the chat.
    QString recordAtClose()
    {
        EXPECT_TRUE(waitFor([&] { return window.top() == delegate.customTab; }));
        return std::exchange(records, {}).join(", ");
    }

    QTemporaryDir own;
    SpeakerEar ear;
    Party ming{"stu10002", 700};
    QStringList records;
};

TEST_F(CallScreen, AVoiceCallRingsIsAnsweredAndLeavesItsRecord)
{
    ASSERT_EQ(ming.call("stu10001"), 0);
    ASSERT_TRUE(shows("邀请你通话") && shows("陈一鸣"));
    EXPECT_TRUE(waitFor([&] { return ear.hears(784, CallSound::rate); }));
    savePicture(window, "call-incoming");
    ASSERT_TRUE(tapText("接听"));
    ASSERT_TRUE(shows("通话中（直连）"));
    EXPECT_FALSE(findText("接听"));
    EXPECT_TRUE(waitFor([&] { return ming.hears(440) && ear.hears(700, CallSound::rate); }));

    const auto loudness = [&] { return amplitudeOf(700, ear.heard(CallSound::rate / 5), CallSound::rate); };
    const double soft = loudness();
    ASSERT_TRUE(tapText("免提"));
    EXPECT_TRUE(waitFor([&] { return loudness() > 1.5 * soft; }));
    ASSERT_TRUE(tapText("静音"));
    EXPECT_TRUE(ming.tells("data 0"));
    ming.calls.pauseVoiceTransfer();
    EXPECT_TRUE(shows("对方已静音"));
    savePicture(window, "call-voice");

    ming.end();
    EXPECT_EQ(recordAtClose(), "通话结束");
    EXPECT_TRUE(waitFor([&] {
        const auto all = chat.conversations.conversations();
        return all.size() == 1 && all[0]->chatter() == ming.name;
    }));
}

TEST_F(CallScreen, AVideoCallIsSeenAndKept)
{
    ASSERT_NO_FATAL_FAILURE(callMing(Call::Video));
    savePicture(window, "call-outgoing");
    ming.answer();
    ASSERT_TRUE(shows("录像"));
    QTimer camera;
    camera.callOnTimeout([&] { ming.film(QColor(210, 220, 190)); });
    camera.start(66);
    ASSERT_TRUE(waitFor([&] { return ming.seen().size() == QSize(288, 352); }));

    window.showMinimized();
    EXPECT_TRUE(ming.tells("data 2"));
    window.showNormal();
    EXPECT_TRUE(ming.tells("data 3"));

    ASSERT_TRUE(tapText("录像"));
    ASSERT_TRUE(tapText("切换镜头"));
    const QDir videos(own.filePath("Videos"));
    ASSERT_TRUE(waitFor([&] { return videos.entryInfoList(QDir::Files).value(0).size() > 0; }));
    ASSERT_TRUE(tapText("截图")); // of the next picture, which the recording has too
    EXPECT_TRUE(waitFor([&] { return hints::current() == "已保存到「Pictures」文件夹"; }));
    ASSERT_TRUE(waitFor([] { return !findText("陈一鸣"); }));
    hints::hide();
    savePicture(window, "call-video");

    tap(window.top());
    EXPECT_FALSE(findText("挂断"));
    tap(window.top());
    ASSERT_TRUE(tapText("挂断"));
    EXPECT_TRUE(ming.tells("0/3"));
    EXPECT_EQ(recordAtClose(), "通话结束");
    EXPECT_EQ(hints::current(), "已保存到「Videos」文件夹");
}

TEST_F(CallScreen, ACallCanBeAnsweredAlsoWhileAFileIsChosen)
{
    const QPointer dialog = static_cast<QWidget *>(photos::choose(delegate.customTab, 1, [](auto &) {}));
    auto *warning = new QMessageBox(dialog); // as when there is no such file
    warning->setAttribute(Qt::WA_DeleteOnClose);
    warning->open();
    ASSERT_EQ(ming.call("stu10001"), 0);
    ASSERT_TRUE(shows("邀请你通话") && tapText("接听"));
    EXPECT_TRUE(shows("挂断"));
    EXPECT_TRUE(waitFor([&] { return !dialog; }));
    ming.end();
    recordAtClose();
}

TEST_F(CallScreen, ACallThatIsNotAnsweredTellsWhy)
{
    struct Case {
        std::function<void()> end;
        const char *record, *told;
    };
    const Case cases[] = {
        {[&] { ming.end(CPCallReason::Reject); }, "通话已拒绝", "通话已拒绝"},
        {[&] { ming.end(CPCallReason::Busy); }, "对方正在通话中", "对方正在通话中"},
        {[&] { tapText("挂断"); }, "通话已取消", "通话已取消"},
        {[&] { Clock::advance(70s); }, "通话结束", "无人接听"},
    };
    for (const auto &[end, record, told] : cases) {
        ASSERT_NO_FATAL_FAILURE(callMing());
        end();
        EXPECT_EQ(recordAtClose(), record);
        EXPECT_EQ(hints::current(), told);
    }

    emit Notifications::instance().callOutWithChatter("stu10003", Call::Voice);
    ASSERT_TRUE(shows("对方不在线"));
    savePicture(window, "call-offline");
    ASSERT_TRUE(tapText("确定"));
    EXPECT_EQ(recordAtClose(), "通话失败");

    ASSERT_FALSE(Chirpa::sharedInstance().contacts.blockBuddy(ming.name, CPRelationship::Both));
    emit Notifications::instance().callOutWithChatter(ming.name, Call::Voice);
    EXPECT_TRUE(shows("对方在黑名单里，移出后再呼叫") && tapText("确定"));
    EXPECT_FALSE(Chirpa::sharedInstance().contacts.unblockBuddy(ming.name));
}

TEST_F(CallScreen, WhoeverWasNotThereFindsAMissedCall)
{
    window.setWindowState(Qt::WindowMinimized);
    for (const CPCallReason givenUp : {CPCallReason::Timeout, CPCallReason::Hangup}) {
        ASSERT_EQ(ming.call("stu10001"), 0);
        ASSERT_TRUE(shows("陈一鸣 邀请你通话")) << "the notification";
        showNotification("您有新的作业", [] {});
        QWidget *call = findText("陈一鸣 邀请你通话");
        ASSERT_TRUE(call);
        EXPECT_EQ(window.childAt(call->mapTo(&window, call->rect().center())), call);
        ming.end(givenUp);
        EXPECT_EQ(recordAtClose(), "未接来电");
        EXPECT_TRUE(waitFor([] { return !findText("陈一鸣 邀请你通话"); }));
    }
}

TEST_F(CallScreen, TheNotificationGoesOnceTheStudentHasChosen)
{
    window.setWindowState(Qt::WindowMinimized);
    for (const char *choice : {"拒绝", "接听"}) {
        ASSERT_EQ(ming.call("stu10001"), 0);
        ASSERT_TRUE(shows("陈一鸣 邀请你通话") && tapText(choice));
        EXPECT_FALSE(findText("陈一鸣 邀请你通话")) << "it lies over the state of the call";
        ming.end();
        recordAtClose();
    }
    ASSERT_EQ(ming.call("stu10001"), 0);
    ASSERT_TRUE(shows("陈一鸣 邀请你通话"));
    showNotification("您有新的作业", [] {});
    const auto isSeen = [&] {
        const QWidget *news = findText("您有新的作业");
        return news && window.childAt(news->mapTo(&window, news->rect().center())) == news;
    };
    ASSERT_TRUE(tapText("接听"));
    EXPECT_FALSE(isSeen());
    ming.end();
    recordAtClose();
    EXPECT_TRUE(isSeen()) << "it has waited";
}

TEST_F(CallScreen, CallsThatCannotBeHeardAreExplainedOnce)
{
    configuration::set("speaker", "none");
    for (int number = 0; number < 3; ++number) {
        ASSERT_EQ(ming.call("stu10001"), 0);
        EXPECT_TRUE(ming.tells("0/3"));
    }
    EXPECT_TRUE(shows("没有找到扬声器或耳机"));
    EXPECT_TRUE(waitFor([&] { return window.findChildren<AlertView *>().size() == 1; }));
    EXPECT_EQ(records, QStringList(3, "未接来电"));

    ASSERT_TRUE(tapText("OK"));
    QTest::qWait(QGuiApplication::styleHints()->mouseDoubleClickInterval());
    emit Notifications::instance().callOutWithChatter(ming.name, Call::Voice);
    const QWidget *button = findText("OK");
    ASSERT_TRUE(button);
    QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {}, button->mapTo(&window, button->rect().center()));
    EXPECT_FALSE(findText("OK")) << "the student's own call was answered so";
}

TEST_F(CallScreen, ACallThatASignOutEndsLeavesItsRecord)
{
    ASSERT_NO_FATAL_FAILURE(callMing());
    emit Notifications::instance().studentChanged();
    EXPECT_TRUE(ming.tells("0/3"));
    EXPECT_EQ(recordAtClose(), "通话已取消");
    ASSERT_NO_FATAL_FAILURE(callMing());
    ming.answer();
    ASSERT_TRUE(shows("免提"));
    emit Notifications::instance().studentChanged();
    EXPECT_TRUE(ming.tells("0/3"));
    EXPECT_EQ(recordAtClose(), "通话结束");
}

TEST_F(CallScreen, ALostCameraIsToldAndALostMicrophoneEndsTheCall)
{
    ASSERT_NO_FATAL_FAILURE(callMing(Call::Video));
    ming.answer();
    ASSERT_TRUE(waitFor([&] { return ming.hears(440) && !ming.seen().isNull(); }));
    configuration::set("microphone", "silence"); // another has come, and gone
    EXPECT_TRUE(waitFor([&] { return !ming.hears(440); }));
    configuration::set("microphone", "tone");
    EXPECT_TRUE(waitFor([&] { return ming.hears(440); }));

    device::StandIns::unplug(device::Kind::camera);
    ASSERT_TRUE(shows("出错了"));
    ASSERT_TRUE(tapText("确定"));
    EXPECT_TRUE(shows("通话中（直连）"));

    device::StandIns::unplug(device::Kind::microphone);
    EXPECT_TRUE(ming.tells("0/6"));
    ASSERT_TRUE(shows("出错了"));
    QTest::keyClick(window.windowHandle(), Qt::Key_Return);
    ASSERT_TRUE(findText("出错了")) << "the key was meant for the call";
    ASSERT_TRUE(tapText("确定"));
    EXPECT_EQ(recordAtClose(), "通话失败");
}

TEST_F(CallScreen, TheWindowMayGoInTheMiddleOfARecordingAndTheCallLeavesItsRecord)
{
    ASSERT_NO_FATAL_FAILURE(callMing(Call::Video));
    ming.answer();
    ASSERT_TRUE(shows("录像"));
    ASSERT_TRUE(tapText("录像"));
    QMetaObject::invokeMethod(qApp, "aboutToQuit");
    workerPool()->waitForDone();
    const auto all = chat.conversations.conversations();
    ASSERT_EQ(all.size(), 1);
    EXPECT_EQ(std::get<CPTextMessageBody>(all[0]->latestMessage()->messageBodies()[0]).text, "通话结束");
    // The window ends with the test, before the screen has heard of the call's end.
}

TEST_F(CallScreen, NoCallRingsOrGoesOnWithoutTheWindow)
{
    ASSERT_NO_FATAL_FAILURE(callMing());
    ming.answer();
    ASSERT_TRUE(shows("免提"));
    window.hide();
    emit qApp->lastWindowClosed();
    EXPECT_TRUE(ming.tells("0/3"));
    EXPECT_TRUE(waitFor([] { return device::StandIns::atWork() == 0; }));
    EXPECT_EQ(recordAtClose(), "通话结束");
    ASSERT_EQ(ming.call("stu10001"), 0);
    EXPECT_TRUE(ming.tells("0/5"));
}

TEST_F(CallScreen, ACallWhoseScreenIsTakenAwayListensNoLonger)
{
    ASSERT_NO_FATAL_FAILURE(callMing(Call::Video));
    ming.answer();
    ASSERT_TRUE(shows("录像"));
    delegate.showNewTabs();
    EXPECT_EQ(records, QStringList{"通话结束"});
    EXPECT_TRUE(ming.tells("0/3"));
    EXPECT_TRUE(waitFor([] { return device::StandIns::atWork() == 0; }));
}

TEST_F(CallScreen, AStudentInAClassIsBusyAndToldWhoCalled)
{
    auto *replay = new ReplayViewController(QVariantMap{{"replay_url", service.address() + "/nothing"}});
    delegate.showHome(replay);
    ASSERT_TRUE(window.isLandscape());
    ASSERT_EQ(ming.call("stu10001"), 0);
    EXPECT_TRUE(ming.tells("0/5"));
    EXPECT_TRUE(waitFor([] { return hints::current() == "未接来电：陈一鸣"; }));
    EXPECT_EQ(recordAtClose(), "未接来电");
    EXPECT_TRUE(replay->isOnScreen() && window.isLandscape());

    replay->navigation()->pop(false);
    ASSERT_EQ(ming.call("stu10001"), 0);
    EXPECT_TRUE(shows("邀请你通话"));
}

TEST_F(CallScreen, WhatTheStudentWasDoingNeitherRefusesACallNorKeepsItsScreen)
{
    auto *form = new ViewController;
    auto *field = new QLineEdit(form);
    window.present(form, false);
    window.activateWindow();
    field->setFocus();
    ASSERT_TRUE(waitFor([&] { return field->hasFocus(); }));
    ASSERT_EQ(ming.call("stu10001"), 0);
    ASSERT_TRUE(shows("邀请你通话"));
    QTest::keyClick(window.windowHandle(), Qt::Key_Space);
    QCoreApplication::processEvents();
    ASSERT_TRUE(tapText("接听"));
    ASSERT_TRUE(ming.tells("6"));

    window.top()->present(new ViewController, false);
    ming.end();
    EXPECT_TRUE(waitFor([&] { return window.top() == form; }));
}

TEST_F(CallScreen, APressThatWasMeantForSomethingElseDoesNothing)
{
    int chosen = 0;
    auto *screen = new ViewController;
    auto *emoji = new Button("emoji", filledButton, screen);
    place(emoji, [screen] { return screen->rect(); });
    QObject::connect(emoji, &Button::clicked, emoji, [&] { ++chosen; });
    window.present(screen, false);
    const auto pressAt = [&](const QWidget *view) {
        ASSERT_TRUE(view);
        QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {}, view->mapTo(&window, view->rect().center()));
    };

    ASSERT_EQ(ming.call("stu10001"), 0);
    ASSERT_TRUE(shows("接听"));
    pressAt(findText("接听"));
    pressAt(findText("拒绝"));
    EXPECT_EQ(hints::current(), "");
    ASSERT_TRUE(tapText("接听"));
    ASSERT_TRUE(shows("挂断"));
    pressAt(findText("挂断")); // which lies where the call was answered
    EXPECT_EQ(hints::current(), "");
    ming.end();
    ASSERT_TRUE(waitFor([&] { return window.top() == screen; }));
    pressAt(emoji);
    EXPECT_EQ(chosen, 0);

    ASSERT_EQ(ming.call("stu10001"), 0);
    ASSERT_TRUE(shows("拒绝") && tapText("拒绝"));
    ASSERT_TRUE(waitFor([&] { return window.top() == screen; }));
    QTest::qWait(QGuiApplication::styleHints()->mouseDoubleClickInterval());
    pressAt(emoji);
    EXPECT_EQ(chosen, 1) << "the student knows what he has left the call for";
}

TEST_F(CallScreen, AnOverlayWaitsBehindTheCall)
{
    auto *overlay = new QLineEdit;
    window.addOverlay(overlay, &window);
    window.activateWindow();
    overlay->setFocus();
    ASSERT_TRUE(waitFor([&] { return overlay->hasFocus(); }));
    ASSERT_EQ(ming.call("stu10001"), 0);
    ASSERT_TRUE(shows("邀请你通话"));
    EXPECT_NE(window.childAt(5, 5), overlay);
    ASSERT_TRUE(tapText("拒绝"));
    EXPECT_EQ(recordAtClose(), "通话已拒绝");
    EXPECT_EQ(window.childAt(5, 5), overlay);
    EXPECT_TRUE(overlay->hasFocus());
}

TEST(CallTime, IsPadded)
{
    for (const auto &[seconds, shown] : {std::pair(0, "00:00"), {65, "01:05"}, {3599, "59:59"}, {3600, "01:00:00"}})
        EXPECT_EQ(CallViewController::callTime(std::chrono::seconds(seconds)), shown);
}

}
