#include "app/live/DefConfig.h"
#include "app/live/PlayViewController.h"
#include "app/live/comments/BulletView.h"
#include "app/live/comments/LiveChat.h"
#include "platform/device/StayAwake.h"
#include "platform/ui/controls/TextArea.h"
#include "tests/app/live/LiveTest.h"
#include "tests/support/SpeakerEar.h"
#include "tests/support/TwoAddresses.h"
#include "tests/support/setDead.h"

#include <QDir>
#include <QProcess>
#include <QSignalSpy>
#include <QSlider>
#include <QTcpServer>
#include <QTcpSocket>

namespace {

constexpr char leavePath[] = "/weike/weike/comOutDirectRoom";

class Watching : public LiveTest
{
protected:
    void enterClass()
    {
        openList();
        ASSERT_TRUE(tapText("二次函数压轴题怎么想"));
    }

    bool flies(const QString &line) const
    {
        return std::ranges::any_of(window.findChildren<BulletView *>(),
                                   [&](BulletView *bullet) { return bullet->isVisible() && bullet->content == line; });
    }

    qsizetype events(const QString &call) const
    {
        return std::ranges::count(service.requests("/live/events"), call,
                                  [](const auto &event) { return event["call"]; });
    }

    TextArea *field() const { return window.findChild<TextArea *>(); }
};

}

TEST_F(Watching, ClassIsSeenHeardCommentedOnAndLeft)
{
    const SpeakerEar ear;
    startServers();
    enterClass();
    EXPECT_TRUE(window.isLandscape());
    ASSERT_TRUE(pictureMoves());
    EXPECT_TRUE(
        waitFor([&] { return std::ranges::any_of(ear.heard(9600), [](int sample) { return sample > 2000; }); }));
    EXPECT_EQ(service.requests("/weike/weike/comInDirectRoom").value(0)["view_uid"], "10001");

    type(field(), "good");
    QTest::keyClick(field(), Qt::Key_Return);
    EXPECT_TRUE(waitFor([&] { return flies("小雨:good"); }));
    EXPECT_EQ(field()->text(), "");
    EXPECT_TRUE(waitFor([&] { return flies("陈子墨:顶点式记住了"); }));
    savePicture(window, "live-player");

    const QDir documents(folders::documents());
    ASSERT_TRUE(folders::writeFile(documents.filePath("play_cap_0.jpg"), "of an earlier run"));
    press(text("live.capture"));
    EXPECT_TRUE(sees(text("live.captured").arg(documents.path())));
    EXPECT_EQ(QImage(documents.filePath("play_cap_1.jpg")).size(), QSize(960, 540));
    EXPECT_EQ(QFileInfo(documents.filePath("play_cap_0.jpg")).size(), 17);

    hints::hide();
    press("分享");
    EXPECT_FALSE(flies("陈子墨:顶点式记住了")) << "nobody can read it on the dark ground";
    LiveChat classmate("classmate", "801");
    const QSignalSpy delivered(&classmate, &LiveChat::received);
    classmate.didSendText("later");
    EXPECT_TRUE(waitFor([&] { return delivered.contains(QVariantList{"小雨:later", true}); }));
    QTest::qWait(100);
    EXPECT_FALSE(flies("小雨:later"));
    savePicture(window, "live-share");
    tapText("微信好友");
    EXPECT_TRUE(waitFor([&] { return flies("小雨:later"); }));
    EXPECT_TRUE(sees("2016二次函数压轴题怎么想高考直播课"));
    savePicture(window, "live-share-page");
    tapText(text("cancel"));

    press(text("live.bullets"));
    EXPECT_FALSE(flies("陈子墨:顶点式记住了"));
    EXPECT_FALSE(field()->isVisible());

    press(text("live.close"));
    EXPECT_FALSE(window.isLandscape());
    EXPECT_TRUE(waitFor([&] { return events("publish_done") == events("publish"); }))
        << "the class stays on the air for nobody";
    EXPECT_EQ(hints::current(), "");
}

TEST_F(Watching, GoesOnAfterBothServersRestart)
{
    startServers();
    enterClass();
    ASSERT_TRUE(pictureMoves());
    service.liveServers().nginx.kill();
    service.liveServers().mosquitto.kill();
    EXPECT_TRUE(sees("断开连接"));
    EXPECT_TRUE(sees(text("live.reconnecting")));
    savePicture(window, "live-reconnecting");

    hints::hide();
    type(field(), "back");
    tapText("发送");
    startServers();
    EXPECT_TRUE(waitFor([&] { return flies("小雨:back"); }));
    EXPECT_TRUE(pictureMoves());
    EXPECT_FALSE(findText("直播已结束"));
}

TEST_F(Watching, LeavingWhileItConnectsHappensOnce)
{
    QTcpServer silent;
    ASSERT_TRUE(silent.listen(QHostAddress::LocalHost));
    configuration::set("liveChatPort", QString::number(silent.serverPort()));
    DefConfig::sharedInstance().putPlayUrl(QString("rtmp://127.0.0.1:%1/a/b").arg(silent.serverPort()));
    const LiveListViewController *list = openList();
    QSignalSpy connections(&silent, &QTcpServer::newConnection);
    auto *player = new PlayViewController({{"id", 801}});
    stack->push(player);
    ASSERT_TRUE(waitFor([&] { return connections.size() == 2; }));

    window.showMinimized();
    player->backBtnMethod();
    EXPECT_EQ(stack->top(), list);
    EXPECT_TRUE(workerPool()->waitForDone(5000)) << "a connection waits for its time-out";
    EXPECT_TRUE(waitFor([&] { return !service.requests(leavePath).isEmpty(); }));
    QTest::qWait(100);
    ASSERT_EQ(service.requests(leavePath).size(), 1);
    EXPECT_EQ(service.requests(leavePath)[0]["id"] + ' ' + service.requests(leavePath)[0]["view_uid"], "801 10001");
    EXPECT_FALSE(window.findChild<StayAwake *>());
}

TEST_F(Watching, AClassWithoutAStreamSaysSoAndTheListLearnsOfItsEnd)
{
    startServers();
    openList();
    ASSERT_TRUE(sees("二次函数压轴题怎么想"));
    service.liveServers().nginx.kill();
    tapText("二次函数压轴题怎么想");
    ASSERT_TRUE(sees(text("live.noSignal")));
    savePicture(window, "live-no-signal");
    service.fail("/weike/weike/getDirectRoomList",
                 service::Failure::answer(QJsonObject{{"err_no", 0}, {"results", QJsonObject{{"roomArray", {}}}}}));
    tapText(text("live.leave"));
    EXPECT_TRUE(sees("敬请期待哦~"));
    EXPECT_FALSE(findText("二次函数压轴题怎么想"));
}

TEST_F(Watching, AClosedWindowIsAnEmptySeat)
{
    openList();
    stack->push(new PlayViewController({{"id", 801}}));
    emit qApp->lastWindowClosed();
    EXPECT_TRUE(waitFor([&] { return service.requests(leavePath).size() == 1; }));
}

TEST_F(Watching, GuestMustSignInToComment)
{
    settings.remove(keys::token);
    settings.remove(keys::uid);
    startServers();
    enterClass();
    field()->insertPlainText("dragged in");
    tapText("发送");
    ASSERT_TRUE(sees("未登录,请您先登录"));
    tapText("取消");
    tap(field());
    ASSERT_TRUE(sees("未登录,请您先登录"));
    EXPECT_TRUE(field()->isReadOnly());
    tapText("取消");
    QTest::qWait(50);
    EXPECT_FALSE(field()->isReadOnly());

    tap(field());
    ASSERT_TRUE(sees("未登录,请您先登录"));
    tapText("登录");
    EXPECT_TRUE(waitFor([&] { return window.top() != stack; }));
    EXPECT_FALSE(window.isLandscape());
    QTest::qWait(100);
    EXPECT_TRUE(service.requests(leavePath).isEmpty());
}

TEST_F(Watching, FloodOfCommentsLeavesThePictureRunning)
{
    startServers();
    enterClass();
    ASSERT_TRUE(pictureMoves());
    LiveChat flooder("flooder", "801");
    flooder.didSendText(QString(1 << 20, 'x'));
    for (int number = 0; number < 2000; ++number)
        flooder.didSendText(QString::number(number));
    bool isOver = false;
    QObject::connect(&flooder, &LiveChat::received, [&](const QString &line) { isOver |= line == "小雨:1999"; });
    EXPECT_TRUE(waitFor([&] { return isOver; }));
    EXPECT_TRUE(pictureMoves());
    EXPECT_THAT(window.findChildren<BulletView *>().size(), testing::AllOf(testing::Ge(5), testing::Lt(60)));
}

TEST_F(Watching, CommentsComeBackOnAnotherPathAndPassADeadAddress)
{
    startServers();
    QTcpServer relay;
    ASSERT_TRUE(relay.listen(QHostAddress::LocalHost));
    qintptr path = -1;
    QByteArray said;
    QObject::connect(&relay, &QTcpServer::newConnection, [&, port = configuration::text("liveChatPort").toUShort()] {
        auto *near = relay.nextPendingConnection(), *far = new QTcpSocket(near);
        path = near->socketDescriptor();
        far->connectToHost("127.0.0.1", port);
        QObject::connect(near, &QTcpSocket::readyRead, far, [=, &said] {
            const QByteArray bytes = near->readAll();
            said += bytes;
            far->write(bytes);
        });
        QObject::connect(far, &QTcpSocket::readyRead, near, [=] { near->write(far->readAll()); });
    });
    const TwoAddresses two(relay.serverPort());
    configuration::set("liveChatHost", two.host);
    configuration::set("liveChatPort", QString::number(relay.serverPort()));
    LiveChat chat("1", "801");
    QSignalSpy subscribed(&chat, &LiveChat::subscribed), disconnected(&chat, &LiveChat::disconnected);
    ASSERT_TRUE(subscribed.wait(15'000));
    emit NetworkState::instance().pathLost(); // the chat has found out later
    EXPECT_FALSE(subscribed.wait(3'500));

    const int lost = int(path);
    setDead(lost, true);
    chat.didSendText("once");
    QTest::qWait(100);
    emit NetworkState::instance().pathLost();
    EXPECT_TRUE(disconnected.wait());
    setDead(lost, false);
    EXPECT_TRUE(waitFor([&] { return subscribed.size() == 2 && said.contains("once"); }, 15'000));
    EXPECT_EQ(disconnected.size(), 1);
    EXPECT_EQ(said.count("once"), 1);
}

TEST_F(Watching, RefusedChatIsToldOnce)
{
    startServers();
    const QString key = configuration::text("liveChatSubscribeKey");
    configuration::set("liveChatSubscribeKey", "wrong");
    const LiveChat chat("1", "801");
    configuration::set("liveChatSubscribeKey", key);
    QSignalSpy subscribed(&chat, &LiveChat::subscribed), disconnected(&chat, &LiveChat::disconnected);
    EXPECT_TRUE(disconnected.wait(30000));
    EXPECT_TRUE(subscribed.isEmpty());
}

TEST_F(Watching, ChatOverTlsTrustsOnlyItsAuthorities)
{
    const QTemporaryDir folder;
    for (const char *name : {"ours", "other"})
        ASSERT_EQ(QProcess::execute("openssl",
                                    QString("req -x509 -newkey ed25519 -noenc -subj /CN=127.0.0.1 -addext "
                                            "subjectAltName=IP:127.0.0.1 -keyout %1.key -out %1.pem")
                                        .arg(folder.filePath(name))
                                        .split(' ')),
                  0);
    const quint16 port = service::ChildServer::freePort();
    service::ChildServer broker;
    ASSERT_FALSE(broker.start({.program = service::ChildServer::unpacked("usr/sbin/mosquitto"),
                               .arguments = {"-c", "settings"},
                               .folder = folder.path(),
                               .files = {{"settings",
                                          "user root\nallow_anonymous true\nlistener " + QByteArray::number(port)
                                              + " 127.0.0.1\ncertfile ours.pem\nkeyfile ours.key\n"}},
                               .answers = [port] {
                                   QTcpSocket probe;
                                   probe.connectToHost("127.0.0.1", port);
                                   return probe.waitForConnected();
                               }}));
    configuration::set("liveChatPort", QString::number(port));
    for (const auto &[authority, outcome] :
         {std::pair{"ours.pem", &LiveChat::subscribed}, {"other.pem", &LiveChat::disconnected}}) {
        configuration::set("liveChatAuthorities", folder.filePath(authority));
        const LiveChat chat("1", "801");
        EXPECT_TRUE(QSignalSpy(&chat, outcome).wait(20000)) << authority;
    }
    configuration::set("liveChatAuthorities", {});
}

TEST_F(Watching, WaitsOnItsSideWhileTheStudentIsLedToAChat)
{
    openList();
    for (const auto &[tab, title] :
         {std::pair("正在直播", "二次函数压轴题怎么想"), {"直播回放", "北京卷英语阅读技巧"}}) {
        SCOPED_TRACE(tab);
        tapText(tab);
        ASSERT_TRUE(sees(title) && isLoaded());
        tapText(title);
        EXPECT_TRUE(window.isLandscape());
        auto *chat = new ViewController;
        stack->push(chat);
        EXPECT_TRUE(chat->isOnScreen());
        EXPECT_FALSE(window.isLandscape());
        stack->pop();
        EXPECT_TRUE(window.isLandscape());
        press(text("live.close"));
        EXPECT_FALSE(window.isLandscape());
    }
}

TEST_F(Watching, AClassThatEndsTakesNothingAlongThatLiesOverIt)
{
    enterClass();
    const QPointer<ViewController> player = stack->top();
    const QPointer homework = new ViewController;
    stack->push(homework);
    window.showMinimized();
    EXPECT_TRUE(waitFor([&] { return !player; }));
    window.showNormal();
    EXPECT_EQ(stack->top(), homework);
    EXPECT_FALSE(window.isLandscape());
}

TEST_F(Watching, ReplayPlaysPausesSeeksAndBeginsAgain)
{
    openList();
    tapText("直播回放");
    ASSERT_TRUE(sees("北京卷英语阅读技巧") && isLoaded());
    tapText("北京卷英语阅读技巧");
    ASSERT_TRUE(pictureMoves());
    auto *slider = window.findChild<QSlider *>();
    EXPECT_TRUE(window.findChild<StayAwake *>());
    pressKey(Qt::Key_Space);
    EXPECT_FALSE(window.findChild<StayAwake *>());
    const QImage first = picture();

    tap(slider);
    EXPECT_TRUE(waitFor([&] { return picture() != first; }));
    QTest::qWait(300);
    EXPECT_NEAR(slider->value(), 15000, 200);
    EXPECT_TRUE(findText("00:15 / 00:30") || findText("00:14 / 00:30"));
    savePicture(window, "live-replay");
    pressKey(Qt::Key_Left);
    EXPECT_NEAR(slider->value(), 10000, 200);
    slider->setFocus();
    pressKey(Qt::Key_Right);
    EXPECT_NEAR(slider->value(), 15000, 200) << "one step, whoever has the keys";

    slider->setValue(29500);
    press(text("live.play"));
    EXPECT_TRUE(sees("00:30 / 00:30"));
    ASSERT_TRUE(sees(text("live.play")));
    press(text("live.play"));
    EXPECT_TRUE(waitFor([&] { return slider->value() > 200 && slider->value() < 15000; }));
    pressKey(Qt::Key_Escape);
    EXPECT_EQ(window.top(), stack);
    EXPECT_FALSE(window.isLandscape());
}
