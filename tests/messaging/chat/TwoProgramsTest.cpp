// Rain is the test itself and Ming a process of its own; Prosody stands between them.

#include "service/messaging/ChatServer.h"
#include "tests/messaging/OtherProgram.h"
#include "tests/messaging/chat/Chatting.h"

#include <QJsonDocument>
#include <QTest>
#include <QTimer>

namespace {

using State = CPMessageDeliveryState;

class TwoPrograms : public Chatting
{
protected:
    TwoPrograms()
    {
        if (!isMing) {
            EXPECT_EQ(service.emplace().startChat(), std::nullopt);
            service->configureClient();
            saved(mingsHome.filePath("configuration.json"), QJsonDocument(service->clientConfiguration()).toJson());
        }
        registerEngine();
        QObject::connect(&chat, &CPChatManager::didReceiveOfflineMessages, &listener,
                         [this](const QList<CPMessagePtr> &batch) { received << batch; });
        QObject::connect(&chat, &CPChatManager::didReceiveOfflineCmdMessages, &listener,
                         [this](const QList<CPMessagePtr> &batch) { commands << batch; });
        QObject::connect(&chat, &CPChatManager::didReceiveCmdMessage, &listener,
                         [this](const CPMessagePtr &message) { commands << message; });
        chat.options.setOfflineMessageCacheSeconds(1);
    }

    ~TwoPrograms() override { chat.logoffWithUnbindDeviceToken(false); }

    void checkSevenKinds(const QList<CPMessagePtr> &messages);
    void sendNumbers(QTimer &pace);
    void resendFailed();
    QList<CPMessagePtr> storeOf(const QString &account) const;

    const bool isMing = !OtherProgram::role().isEmpty();
    const QString me = isMing ? ming : rain, other = isMing ? rain : ming;
    std::optional<LocalService> service;
    QTemporaryDir mingsHome;
    QList<CPMessagePtr> commands;
};

void TwoPrograms::checkSevenKinds(const QList<CPMessagePtr> &messages)
{
    EXPECT_EQ(bodyOf<CPTextMessageBody>(messages[0]).text, "明天带 Homework");
    EXPECT_EQ(bodyOf<CPLocationMessageBody>(messages[3]).longitude, 121.5);
    EXPECT_TRUE(waitFor([&] {
        return !QImage(bodyOf<CPImageMessageBody>(messages[1]).thumbnailImage.localPath).isNull()
            && !QImage(bodyOf<CPVideoMessageBody>(messages[2]).thumbnailImage.localPath).isNull()
            && folders::readFile(bodyOf<CPVoiceMessageBody>(messages[4]).localPath) == "#!AMR\n";
    }));
    for (const CPMessagePtr &message : messages) {
        EXPECT_FALSE(chat.fetchMessage(message));
        chat.sendReadAckForMessage(message);
    }
    EXPECT_EQ(QImage(bodyOf<CPImageMessageBody>(messages[1]).localPath).size(), QSize(640, 540));
    EXPECT_TRUE(folders::readFile(bodyOf<CPVideoMessageBody>(messages[2]).localPath) == grayVideo(320, 180, 2));
    EXPECT_EQ(folders::readFile(bodyOf<CPFileMessageBody>(messages[5]).localPath), "Once upon a time");
}

// Rain's wait at the server and are plain; Ming's come at once and are enciphered.
TEST_F(TwoPrograms, ExchangeAllSevenKindsOfMessage)
{
    chat.options.enableDeliveryNotification();
    ASSERT_TRUE(logIn(me).info);
    QList<CPMessagePtr> own;
    std::map<CPMessagePtr, QList<float>> progress;
    for (const CPMessageBody &body : sevenKinds()) {
        own << messageTo(other, body);
        own.last()->requireEncryption = isMing;
        chat.asyncSendMessage(
            own.last(), {&listener, [&](float part, const CPMessagePtr &message, int) { progress[message] << part; }});
    }
    for (const CPMessagePtr &message : own)
        ASSERT_EQ(outcomeOf(message), 0);
    EXPECT_EQ(progress.size(), 4);
    for (const auto &[message, parts] : progress)
        EXPECT_TRUE(parts.first() == 0 && parts.last() == 1 && std::ranges::is_sorted(parts));

    std::optional<OtherProgram> program;
    if (!isMing)
        program.emplace(mingsHome.path(), "ming");
    ASSERT_TRUE(waitFor([&] { return received.size() == 6 && commands.size() == 1; }));
    EXPECT_EQ(bodyOf<CPCommandMessageBody>(commands[0]).action, "typing");
    EXPECT_EQ(received[0]->isOfflineMessage(), isMing);
    EXPECT_EQ(received[0]->isEncryptedOnServer(), !isMing);
    checkSevenKinds(received);
    for (const CPMessagePtr &message : own.first(6))
        EXPECT_TRUE(waitFor([&] { return message->isReadAcked() && message->isDeliveredAcked(); }));
    if (program) {
        EXPECT_TRUE(program->succeeds());
    }
}

constexpr int count = 1000;

// So many take their time on a busy machine.
bool waitForMany(const std::function<bool()> &condition) { return waitFor(condition, 100'000); }

// The texts of the messages from that sender, as numbers.
QList<int> numbersIn(const QList<CPMessagePtr> &messages, const QString &sender, std::optional<State> state = {})
{
    QList<int> numbers;
    for (const CPMessagePtr &message : messages)
        if (message->from() == sender && state.value_or(message->deliveryState()) == message->deliveryState())
            numbers << bodyOf<CPTextMessageBody>(message).text.toInt();
    return numbers;
}

// In the order in which a screen shows them.
QList<CPMessagePtr> TwoPrograms::storeOf(const QString &account) const
{
    QList<CPMessagePtr> messages = DXDBManager::allMessageForDatabase(
        account == me ? store.dbPath() : mingsHome.filePath("Library/chirpaDB/" + ming + ".db"));
    std::ranges::stable_sort(messages, {}, [](const CPMessagePtr &message) { return message->timestamp(); });
    return messages;
}

// Goes on where the last run ended, with up to fifty on their way. The engine's clock runs fast while the link is
// down.
void TwoPrograms::sendNumbers(QTimer &pace)
{
    const int first = int(numbersIn(storeOf(me), me).size());
    pace.callOnTimeout([this, first, next = first]() mutable {
        for (int burst = 0; burst < 10 && next < count && next - first - int(sent.size()) < 50; ++burst)
            chat.asyncSendMessage(messageTo(other, CPTextMessageBody(QString::number(next++))));
        if (chat.link.isDisconnected())
            Clock::advance(50ms);
    });
    pace.start(2);
}

void TwoPrograms::resendFailed()
{
    for (const CPMessagePtr &message : chat.conversations.conversationForChatter(other)->loadAllMessages())
        if (message->deliveryState() == State::Failed)
            chat.asyncResendMessage(message);
}

TEST_F(TwoPrograms, LoseNothingWhileServerNetworkAndClientFail)
{
    ASSERT_TRUE(logIn(me).info);
    QTimer pace;
    if (isMing) {
        sendNumbers(pace);
        QObject::connect(&chat, &CPChatManager::didReceiveCmdMessage, &listener, [this] { resendFailed(); });
        QTest::qWait(290'000); // until it is killed
        return;
    }

    std::optional<OtherProgram> program(std::in_place, mingsHome.path(), "ming");
    const auto hear = [&](int more) {
        const qint64 enough = std::min<qint64>(store.messages.unreadMessagesCount() + more, count / 2);
        return waitForMany([&] { return store.messages.unreadMessagesCount() >= enough; });
    };
    ASSERT_TRUE(hear(1));
    sendNumbers(pace);
    ASSERT_TRUE(hear(100));
    service->chatServer().kill();
    ASSERT_EQ(service->startChat(), std::nullopt);
    ASSERT_TRUE(hear(100));
    program.emplace(mingsHome.path(), "ming");
    ASSERT_TRUE(hear(100));
    NetworkState::instance().setKind(NetworkState::Kind::None);
    chat.link.scheduleReconnect();
    const Clock::Duration cut = Clock::now();
    ASSERT_TRUE(runClockUntil([&] { return Clock::now() - cut > 61s; }, 1s));
    NetworkState::instance().setKind(NetworkState::Kind::Wired);
    ASSERT_TRUE(waitFor([&] { return chat.isConnected(); }));

    for (const auto &[sender, receiver] : {std::pair{rain, ming}, {ming, rain}}) {
        QList<int> reported, arrived;
        ASSERT_TRUE(waitForMany([&] {
            const QList<CPMessagePtr> messages = storeOf(sender);
            reported = numbersIn(messages, sender, State::Delivered);
            return reported.size() + numbersIn(messages, sender, State::Failed).size() == count;
        }));
        EXPECT_TRUE(waitForMany([&] {
            arrived = numbersIn(storeOf(receiver), sender);
            return std::ranges::includes(arrived, reported);
        })) << qPrintable(sender);
        EXPECT_EQ(std::ranges::adjacent_find(arrived, std::greater_equal()), arrived.end()) << qPrintable(sender);
    }

    resendFailed();
    ASSERT_FALSE(chat.sendMessage(messageTo(ming, CPCommandMessageBody())));
    for (const auto &[sender, receiver] : {std::pair{rain, ming}, {ming, rain}}) {
        EXPECT_TRUE(waitForMany([&] { return numbersIn(storeOf(sender), sender, State::Delivered).size() == count; }));
        QList<int> arrived;
        EXPECT_TRUE(waitForMany([&] {
            arrived = numbersIn(storeOf(receiver), sender);
            return QSet(arrived.begin(), arrived.end()).size() == count;
        }));
        EXPECT_EQ(arrived.size(), count) << qPrintable(sender);
    }
}

}
