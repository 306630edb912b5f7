#include "tests/messaging/store/OpenStore.h"

#include "messaging/conversation/CPMessageSendBuffer.h"
#include "messaging/conversation/CPOfflineMessageBuffer.h"
#include "tests/support/waitFor.h"

#include <QSignalSpy>
#include <QTest>

#include <thread>

using namespace std::chrono_literals;

namespace {

// What the buffer told, in order: the ids of a batch, or the name of the event.
class CPOfflineMessageBufferTest : public testing::Test
{
protected:
    CPOfflineMessageBufferTest()
    {
        using Buffer = CPOfflineMessageBuffer;
        const auto tell = [this](const char *event) { return [=, this] { told << event; }; };
        const auto batch = [this](const QList<CPMessagePtr> &messages) { told << idsOf(messages).join(','); };
        QObject::connect(&buffer, &Buffer::willReceiveOfflineMessages, &listener, tell("will"));
        QObject::connect(&buffer, &Buffer::didReceiveOfflineMessages, &listener, batch);
        QObject::connect(&buffer, &Buffer::didReceiveOfflineCmdMessages, &listener, batch);
        QObject::connect(&buffer, &Buffer::didUnreadMessagesCountChanged, &listener, tell("unread"));
        QObject::connect(&buffer, &Buffer::didFinishedReceiveOfflineMessages, &listener, tell("finished"));
        QObject::connect(&buffer, &Buffer::didFinishedReceiveOfflineCmdMessages, &listener, tell("finished commands"));
        buffer.setOfflineMessageCacheSeconds(1);
    }

    void receive(const QString &id, const QString &chatter = "bob", bool isCmd = false)
    {
        const CPMessagePtr arrived = message(id, chatter, "alice", 1);
        arrived->conversationChatter = chatter;
        buffer.startReceiveOfflineMessage(arrived, isCmd);
    }

    CPOfflineMessageBuffer buffer;
    QObject listener;
    QStringList told;
};

}

TEST_F(CPOfflineMessageBufferTest, ReportsBatchesUntilAPeriodBringsNone)
{
    receive("a");
    receive("gone", "class7");
    receive("c", "bob", true);
    receive("b");
    buffer.clearOfflineMessagesForChatter("class7");
    EXPECT_TRUE(waitFor([&] { return buffer.offlineMessageStatus() == CPOfflineMessageBuffer::Finished; }));
    QTest::qWait(0);
    EXPECT_EQ(told, (QStringList{"will", "a,b", "c", "unread", "finished", "finished commands"}));
}

TEST_F(CPOfflineMessageBufferTest, EndsWithTheFirstOrdinaryMessage)
{
    buffer.manualFinishedReceiveOfflineMessage();
    receive("a");
    buffer.manualFinishedReceiveOfflineMessage();
    buffer.resetOfflineMessageBuffer();
    receive("b");
    EXPECT_TRUE(waitFor([&] { return told.size() == 6; }));
    EXPECT_EQ(told, (QStringList{"will", "a", "finished", "finished commands", "unread", "will"}));
}

TEST(CPMessageSendBuffer, HoldsSendsUntilTheLinkChanges)
{
    CPMessageSendBuffer buffer;
    const auto waits = [&](auto event) {
        const auto send = [&] { buffer.addMessageToBuffer(message("a", "alice", "bob", 1), 1h); };
        std::thread first(send), second(send);
        EXPECT_TRUE(waitFor([&] { return buffer.count() == 2; }));
        event();
        const bool waited = buffer.count() == 2;
        if (waited)
            buffer.sendAllSemaphoreSignal();
        first.join();
        second.join();
        return waited;
    };
    const CPError error(errors::ServerTimeout);
    EXPECT_TRUE(waits([&] { buffer.didConnectionStateChanged(true); }));
    EXPECT_TRUE(waits([&] { buffer.didLoginWithInfo(error); }));
    EXPECT_FALSE(waits([&] { buffer.didConnectionStateChanged(false); }));
    EXPECT_FALSE(waits([&] { buffer.didLoginWithInfo({}); }));
    EXPECT_FALSE(waits([&] { buffer.didAutoReconnectFinishedWithError({}); }));

    buffer.addMessageToBuffer(message("", "alice", "bob", 1), 1h);
    buffer.addMessageToBuffer(message("a", "alice", "bob", 1), 20ms);
    EXPECT_EQ(buffer.count(), 0);
}
