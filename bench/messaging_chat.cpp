// The engine against a bare TLS socket that writes and reads the same stanzas, both through the same chat server.
// The service runs in a program of its own, so that its memory is not counted.

#include "bench/compare.h"
#include "messaging/Chirpa.h"
#include "messaging/config/CPUsernameConverter.h"
#include "platform/base/Configuration.h"
#include "platform/base/Folders.h"

#include <QElapsedTimer>
#include <QProcess>
#include <QSslConfiguration>
#include <QSslSocket>
#include <QTemporaryDir>

namespace {

// Runs the chat service as a child process and measures the engine in three ways: a 200 MB file
// sent and fetched back, 200 round trips of one text, and a login with 10,000 messages waiting.
// For the last two, BareClient does the same by hand over one socket. The engine answers through
// callbacks and signals, so await() turns the event loop until a condition holds. In main() the
// configuration is named before registering, registering comes before the login, and the engine is
// logged off before messages are left for its account.
constexpr int trips = 200, waiting = 10'000;
const QByteArray payload =
    R"({"from":"stu10002","to":"stu10001","bodies":[{"type":"txt","msg":"今天的作业做完了吗？"}]})";

void require(bool holds, const char *what)
{
    if (!holds)
        qFatal("%s failed", what);
}

void await(const std::function<bool()> &condition)
{
    // WaitForMoreEvents sleeps until something happens, so the condition is tested again only
    // after events were handled. There is no time limit: a condition that no event fulfils is
    // waited for without end.
    while (!condition())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
}

class BareClient
{
public:
    // Goes through the XMPP login step by step, each ask() waiting for its answer before the next
    // step. The stream is opened three times, because XMPP starts a new one after encryption and
    // again after authentication.
    explicit BareClient(const QByteArray &number)
    {
        const QByteArray opening = "<stream:stream xmlns='jabber:client' to='localhost' version='1.0' "
                                   "xmlns:stream='http://etherx.jabber.org/streams'>";
        const QByteArray user = configuration::text("messagingAppKey").toUtf8() + "_stu" + number;
        socket.connectToHost("127.0.0.1", configuration::text("CHIRPA_IM_PORT").toInt());
        require(socket.waitForConnected(), "connecting");
        socket.setSocketOption(QAbstractSocket::LowDelayOption, 1);
        ask(opening, "</stream:features>");
        ask("<starttls xmlns='urn:ietf:params:xml:ns:xmpp-tls'/>", "/>");
        QSslConfiguration trusting = socket.sslConfiguration();
        trusting.setCaCertificates(QSslCertificate::fromPath(configuration::text("CHIRPA_IM_AUTHORITY")));
        socket.setSslConfiguration(trusting);
        socket.setPeerVerifyName("localhost");
        // Only starts the handshake. The opening written next is held back until the connection is
        // encrypted, and the wait in ask() sees the handshake through.
        socket.startClientEncryption();
        ask(opening, "</stream:features>");
        ask("<auth xmlns='urn:ietf:params:xml:ns:xmpp-sasl' mechanism='PLAIN'>"
                + ('\0' + user + '\0' + "im-" + number).toBase64() + "</auth>",
            "<success");
        ask(opening, "</stream:features>");
        ask("<iq type='set' id='b'><bind xmlns='urn:ietf:params:xml:ns:xmpp-bind'/></iq>", "</iq>");
    }

    void write(const QString &name)
    {
        socket.write("<message type='chat' to='" + CPUsernameConverter::username2Key(name).toUtf8() + "' id='"
                     + QUuid::createUuid().toByteArray(QUuid::Id128) + "'><body>" + payload + "</body></message>");
    }

    /// Takes the next chat and answers it with its receipt.
    void read()
    {
        QByteArray stanza;
        while (!(stanza = ask({}, "</message>")).contains("type='chat'")) {
        }
        // Other stanzas may stand before the message, so the id is looked for from its tag
        // onwards. The 5 is the length of the text searched for, so that id='42' gives 42.
        const QByteArray id = stanza.mid(stanza.indexOf(" id='", stanza.indexOf("<message")) + 5).split('\'').first();
        socket.write("<message to='localhost'><received xmlns='urn:xmpp:receipts' id='" + id + "'/></message>");
    }

    /// Until the server has dealt with all that was written.
    void catchUp() { ask("<iq type='get' id='caught-up'><ping xmlns='urn:xmpp:ping'/></iq>", "caught-up"); }

private:
    // Returns what stands before the end mark and drops the mark; the rest stays in unread for the
    // next call. With "one;two" unread and the mark ";", it returns "one" and keeps "two". Text
    // already received is searched before waiting, since no further data need come.
    QByteArray ask(const QByteArray &question, const QByteArray &end)
    {
        socket.write(question);
        qsizetype found;
        while ((found = unread.indexOf(end)) < 0) {
            require(socket.waitForReadyRead(), "reading");
            unread += socket.readAll();
        }
        const QByteArray answer = unread.first(found);
        unread.remove(0, found + end.size());
        return answer;
    }

    QSslSocket socket;
    QByteArray unread;
};

CPChatManager &chat() { return Chirpa::sharedInstance().chatManager; }

/// Off the window's thread, as the application does it.
void logIn()
{
    bool isDone = false;
    chat().asyncLoginWithUsername("stu10001", "im-10001", &chat(), [&](const CPLoginResult &result) {
        require(result.info.has_value(), "logging in");
        isDone = true;
    });
    await([&] { return isDone; });
}

/// The robot says it back, so that one engine is both ends.
CPMessagePtr echoOf(const CPMessageBody &body)
{
    CPMessagePtr echo;
    QObject listener;
    // Connected before sending, so that a quick echo is not missed. Whatever message arrives first
    // counts as the echo. The connection ends with listener, which is destroyed before the echo
    // variable that the lambda refers to.
    QObject::connect(&chat(), &CPChatManager::didReceiveMessage, &listener, [&](const auto &got) { echo = got; });
    chat().asyncSendMessage(std::make_shared<CPMessage>("bot", CPMessageBodies{body}));
    await([&] { return echo != nullptr; });
    return echo;
}

void sendToStored()
{
    BareClient bare("10002");
    compare(
        "200 times from send to stored",
        [] {
            for (int i = 0; i < trips; ++i)
                echoOf(CPTextMessageBody("今天的作业做完了吗？"));
        },
        [&] {
            for (int i = 0; i < trips; ++i) {
                bare.write("bot");
                bare.read();
            }
        });
}

qint64 megabytes(const QByteArray &figure)
{
    QFile status("/proc/self/status");
    require(status.open(QFile::ReadOnly), "reading the status");
    // Takes the text between the name and the next unit: "VmRSS: 204800 kB" leaves 204800, which
    // divided by 1024 makes 200.
    return QString(status.readAll()).section(figure, 1).section("kB", 0, 0).toLongLong() / 1024;
}

void largeFile(const QString &path)
{
    QFile file(path);
    require(file.open(QFile::WriteOnly) && file.resize(200 << 20), "making the file");
    // The peak read at the end is that of the whole life of the process, so an earlier, higher one
    // would be counted too. main() runs this measurement before the other two.
    const qint64 before = megabytes("VmRSS:");
    const double time = seconds([&] {
        const CPMessagePtr echo = echoOf(CPFileMessageBody(path, "large"));
        require(!chat().fetchMessage(echo), "downloading");
        require(QFileInfo(std::get<CPFileMessageBody>(echo->messageBodies()[0]).localPath).size() == 200 << 20, "size");
    });
    std::printf("200 MB up and down: %.1f s, %lld MB of further memory\n", time, megabytes("VmHWM:") - before);
}

void leaveMessages()
{
    BareClient sender("10002");
    for (int i = 0; i < waiting; ++i)
        sender.write("stu10001");
    // Stanzas still in the socket's buffer would be lost when sender is destroyed.
    sender.catchUp();
}

void offlineMessages()
{
    leaveMessages();
    std::optional<BareClient> reader;
    const double bare = seconds([&] {
        reader.emplace("10001");
        for (int i = 0; i < waiting; ++i)
            reader->read();
    });
    reader->catchUp();
    reader.reset();

    leaveMessages();
    QElapsedTimer sinceFrame;
    qint64 longestPause = 0;
    QTimer frames;
    // The timer is due every millisecond, so a longer gap between two firings is time for which
    // the event loop was held up. A handler that runs for 40 ms shows as a gap of at least 40.
    frames.callOnTimeout([&] { longestPause = std::max(longestPause, sinceFrame.restart()); });
    frames.start(1);
    sinceFrame.start();
    const double ours = seconds([] {
        logIn();
        await([] {
            const CPConversationPtr conversation = chat().conversations.conversationForChatter("stu10002");
            return conversation && conversation->unreadMessagesCount() == waiting;
        });
    });
    std::printf("10,000 offline messages: %.0f ms, bare %.0f ms, %.2f x; longest pause of the window %lld ms\n",
                ours * 1000, bare * 1000, ours / bare, longestPause);
}

}

int main(int argc, char **argv)
{
    const QTemporaryDir home;
    folders::setRoot(home.path());
    QCoreApplication application(argc, argv);
    QProcess service;
    service.start(application.applicationDirPath() + "/../tovani-service",
                  {"--port", "0", "--state", home.filePath("service")});
    // The first output of the service is taken as the sign that it has started.
    require(service.waitForReadyRead(), "starting the service");
    qputenv("TOVANI_SERVICE", home.filePath("service/client-configuration.json").toUtf8());
    require(!Chirpa::sharedInstance().registerSDKWithAppKey(configuration::text("messagingAppKey")), "registering");

    logIn();
    largeFile(home.filePath("large"));
    sendToStored();
    chat().logoffWithUnbindDeviceToken(false);
    offlineMessages();
    chat().logoffWithUnbindDeviceToken(false);
    service.terminate();
    service.waitForFinished();
}
