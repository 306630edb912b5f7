#include "app/net/SocketManager.h"
#include "app/net/SocketIOClient.h"

#include "platform/base/UserDefaults.h"
#include "platform/device/PushClient.h"
#include "service/servers/ChildServer.h"
#include "tests/app/AppTest.h"
#include "tests/support/SecureServer.h"
#include "tests/support/TwoAddresses.h"
#include "tests/support/setDead.h"
#include "tests/support/waitFor.h"

#include <QJsonObject>
#include <QSignalSpy>
#include <QTcpServer>
#include <QTcpSocket>
#include <QWebSocketServer>

class SocketManagerTest : public AppTest
{
protected:
    SocketManagerTest() { UserDefaults::standard().set("uid", 4711); }
    ~SocketManagerTest() override { SocketManager::closeSocket(); }

    static SocketManager &channel() { return SocketManager::defaultSocketManager(); }

    /// The server answers pings, and counts the packets that begin so.
    std::shared_ptr<const std::atomic<int>> countPackets(const QString &beginning)
    {
        const auto count = std::make_shared<std::atomic<int>>();
        service.serveSocket("/socket.io/", [=](std::unique_ptr<QWebSocket> client) {
            QWebSocket *socket = client.release();
            QObject::connect(socket, &QWebSocket::textMessageReceived, socket, [=](const QString &packet) {
                *count += packet.startsWith(beginning);
                socket->sendTextMessage("3");
            });
            socket->sendTextMessage(R"(0{"pingInterval":100,"pingTimeout":3000})");
            socket->sendTextMessage("40");
        });
        return count;
    }

    QStringList heard;
    QObject screen;
    Listener<QVariantMap> listener{&screen,
                                   [this](const QVariantMap &message) { heard.append(message["type"].toString()); }};
};

TEST_F(SocketManagerTest, SignsTheStudentInAndHandsOnWhatTheServerSays)
{
    ASSERT_FALSE(channel().isLoginSocket);
    ASSERT_TRUE(waitFor([] { return channel().isLoginSocket; }));
    EXPECT_TRUE(channel().callBackArray.isEmpty());

    service.tutor("4711", {{"type", "12"}});
    ASSERT_TRUE(waitFor([] { return channel().callBackArray.size() == 1; }));

    // The screen that finds a teacher opens the room, which listens from then on.
    channel().socketCallBackAction = {&screen,
                                      [this](const QVariantMap &) { channel().socketCallBackAction = listener; }};
    service.tutor("4711", {{"type", "11"}});
    service.tutor("4711", {{"type", "13"}, {"time", 60}});
    ASSERT_TRUE(waitFor([this] { return !heard.isEmpty(); }));
    EXPECT_EQ(heard, QStringList{"13"});
    EXPECT_EQ(channel().callBackArray.last()["time"], 60);

    channel().close();
    EXPECT_FALSE(channel().isLoginSocket);
    EXPECT_TRUE(channel().callBackArray.isEmpty());
}

TEST_F(SocketManagerTest, SignsInAgainAfterALostConnection)
{
    const quint16 port = service::ChildServer::freePort(); // nobody takes it while the server is away
    auto server = std::make_unique<LocalService>(port);
    configuration::set("socket", server->address());
    PushClient pushes; // shares the fate, and must come back by itself too
    const QSignalSpy registrations(&pushes, &PushClient::registered);
    pushes.start(server->address(), configuration::text("pushKey"));
    ASSERT_TRUE(waitFor([&] { return channel().isLoginSocket && registrations.size() == 1; }));

    emit NetworkState::instance().pathLost();
    EXPECT_FALSE(channel().isLoginSocket);
    ASSERT_TRUE(waitFor([] { return channel().isLoginSocket; }));

    server.reset();
    ASSERT_TRUE(waitFor([] { return !channel().isLoginSocket; }));
    server = std::make_unique<LocalService>(port);
    EXPECT_TRUE(waitFor([&] { return channel().isLoginSocket && registrations.size() == 2; }));
}

TEST_F(SocketManagerTest, PushesComeBackAfterASilentServerAndALostPath)
{
    QTcpServer server;
    QWebSocketServer feed({}, QWebSocketServer::NonSecureMode);
    ASSERT_TRUE(server.listen(QHostAddress::LocalHost));
    QSignalSpy visits(&server, &QTcpServer::newConnection);
    PushClient pushes(nullptr, std::chrono::seconds(2));
    QSignalSpy registrations(&pushes, &PushClient::registered);
    pushes.start(QString("http://127.0.0.1:%1").arg(server.serverPort()), "key");
    ASSERT_TRUE(visits.wait());
    ASSERT_TRUE(server.nextPendingConnection()) << "it stays, and hears nothing";

    ASSERT_TRUE(visits.wait());
    QTcpSocket *const connection = server.nextPendingConnection();
    feed.handleConnection(connection);
    ASSERT_TRUE(registrations.wait());
    setDead(int(connection->socketDescriptor()), true);
    EXPECT_FALSE(visits.wait(4'000)) << "a feed that is only silent is kept";
    EXPECT_TRUE(visits.wait(20'000));
}

TEST_F(SocketManagerTest, HearsOnceWhatTheServerTellsTheConnectionBeforeABreak)
{
    channel().socketCallBackAction = listener;
    ASSERT_TRUE(waitFor([] { return channel().isLoginSocket; }));
    emit NetworkState::instance().pathLost();
    service.tutor("4711", {{"type", "11"}});
    ASSERT_TRUE(waitFor([] { return channel().isLoginSocket; }));
    for (const char *type : {"8", "8", "13"})
        service.tutor("4711", {{"type", type}});
    ASSERT_TRUE(waitFor([this] { return heard.contains("13"); }));
    QTest::qWait(50);
    EXPECT_EQ(heard, (QStringList{"11", "8", "8", "13"}));

    UserDefaults::standard().set("uid", 4712); // of which the connection before is told nothing
    emit NetworkState::instance().pathLost();
    ASSERT_TRUE(waitFor([] { return channel().isLoginSocket; }));
    for (const char *type : {"8", "8", "14"})
        service.tutor("4712", {{"type", type}});
    ASSERT_TRUE(waitFor([this] { return heard.contains("14"); }));
    EXPECT_EQ(heard.sliced(4), (QStringList{"8", "8", "14"})) << "said twice to one";
}

TEST_F(SocketManagerTest, ADeadAddressOfTheServerHoldsUpNobody)
{
    const Identity identity = identityOf(TwoAddresses::host);
    const Trust trust(identity);
    auto certified = QSslConfiguration::defaultConfiguration();
    certified.setLocalCertificate(identity.certificate);
    certified.setPrivateKey(identity.key);
    configuration::set("plainHttpHosts", configuration::text("plainHttpHosts") + ' ' + TwoAddresses::host);
    for (const auto &[scheme, mode] :
         {std::pair{"http", QWebSocketServer::NonSecureMode}, {"https", QWebSocketServer::SecureMode}}) {
        QWebSocketServer server({}, mode);
        server.setSslConfiguration(certified);
        ASSERT_TRUE(server.listen(QHostAddress::LocalHost));
        QObject::connect(&server, &QWebSocketServer::newConnection, [&server] {
            QWebSocket *const client = server.nextPendingConnection();
            EXPECT_EQ(client->requestUrl().host(), TwoAddresses::host);
            client->sendTextMessage("40");
        });
        const TwoAddresses two(server.serverPort());
        SocketIOClient client;
        QSignalSpy connected(&client, &SocketIOClient::connected);
        client.open(QUrl(QString("%1://%2:%3").arg(scheme, TwoAddresses::host).arg(server.serverPort())));
        EXPECT_TRUE(connected.wait(15'000)) << scheme;
    }
}

TEST_F(SocketManagerTest, AsksAgainAndAgainWhetherTheServerIsThere)
{
    const auto pings = countPackets("2");
    channel();
    EXPECT_TRUE(waitFor([&] { return *pings >= 3; }));
}

TEST_F(SocketManagerTest, SignsInOnceMoreWhenTheServerHasMissedTheConnectionBefore)
{
    const auto logins = countPackets("42");
    channel();
    ASSERT_TRUE(waitFor([&] { return *logins == 1; }));
    emit NetworkState::instance().pathLost();
    EXPECT_TRUE(waitFor([&] { return *logins == 3; }));
}

TEST_F(SocketManagerTest, IgnoresWhatIsNoMessage)
{
    service.serveSocket("/socket.io/", [](std::unique_ptr<QWebSocket> client) {
        for (const char *packet : {"0{}", "40", "", "4", "42", "42[]", "42[\"new_msg\"]", "42[\"new_msg\",\"text\"]",
                                   "42[\"new_msg\",null]", "42{", "42[\"other\",{}]", "9", "42[\"new_msg\",{}]"})
            client->sendTextMessage(packet);
        client.release()->deleteLater();
    });
    ASSERT_TRUE(waitFor([] { return !channel().callBackArray.isEmpty(); }));
    EXPECT_EQ(channel().callBackArray, QList<QVariantMap>{{}});
}
