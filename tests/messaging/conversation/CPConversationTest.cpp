#include "tests/messaging/store/OpenStore.h"

#include "messaging/config/DirectoryUtils.h"
#include "messaging/conversation/Conversations.h"
#include "messaging/message/CPMessagePool.h"

#include <QDir>
#include <QSignalSpy>

#include <thread>

namespace {

class CPConversationTest : public OpenStore
{
protected:
    CPConversationTest()
    {
        EXPECT_FALSE(signIn("alice"));
        bob = Conversations::sharedInstance().conversationForChatter("Bob", CPMessageType::Chat);
    }

    CPMessagePtr received(const QString &id, qint64 time, const CPMessageBodies &bodies = {CPTextMessageBody("hi")})
    {
        const CPMessagePtr made = message(id, "bob", "alice", time, bodies);
        made->conversationChatter = "bob";
        return made;
    }

    // The counter in memory, which must be the store's.
    qint64 unread()
    {
        EXPECT_EQ(bob->unreadMessagesCount(), store.messages.unreadMessagesCountForChatter("bob"));
        return bob->unreadMessagesCount();
    }

    CPConversationPtr bob;
    QSignalSpy changes{&Conversations::sharedInstance(), &Conversations::didUnreadMessagesCountChanged};
};

}

TEST_F(CPConversationTest, CountsWhatIsUnread)
{
    EXPECT_TRUE(bob->insertMessage(received("a", 10), true));
    EXPECT_FALSE(bob->insertMessage(received("a", 10), true));
    EXPECT_EQ(changes.size(), 1);

    const CPMessagePtr read = received("b", 30);
    read->isRead = true;
    EXPECT_TRUE(bob->insertMessages({received("a", 10), read, received("c", 20), received("d", 5)}, true));
    EXPECT_EQ(unread(), 3);
    EXPECT_EQ(changes.size(), 2);
    EXPECT_EQ(bob->latestMessage()->messageId(), "b");

    EXPECT_TRUE(bob->markMessageWithId("a", true));
    EXPECT_FALSE(bob->markMessageWithId("a", true));
    EXPECT_EQ(unread(), 2);
    EXPECT_TRUE(bob->markMessageWithId("a", false));
    EXPECT_EQ(unread(), 3);
    EXPECT_TRUE(bob->markAllMessagesAsRead(true));
    EXPECT_FALSE(bob->markAllMessagesAsRead(true));
    EXPECT_EQ(unread(), 0);
    EXPECT_TRUE(bob->markAllMessagesAsRead(false));
    EXPECT_EQ(unread(), 4);
    EXPECT_EQ(changes.size(), 6);

    bob->setEnableUnreadMessagesCountEvent(false);
    EXPECT_TRUE(bob->markAllMessagesAsRead(true));
    EXPECT_EQ(changes.size(), 6);
}

TEST_F(CPConversationTest, CountsWhileSeveralThreadsChangeIt)
{
    const QSignalBlocker quiet(Conversations::sharedInstance()); // a spy must not hear two threads at once
    std::thread receiving([&] {
        for (int i = 0; i < 300; ++i)
            bob->insertMessage(received(QString::number(i), i), true);
    });
    for (int i = 0; i < 100; ++i)
        bob->markAllMessagesAsRead(true);
    receiving.join();
    unread();
}

TEST_F(CPConversationTest, ShowsOneObjectForEachMessage)
{
    const CPMessagePtr first = received("a", 10);
    ASSERT_TRUE(bob->insertMessage(first, true));
    ASSERT_TRUE(bob->insertMessage(received("b", 20), false));
    EXPECT_EQ(bob->loadMessageWithId("a"), first);
    const QList<CPMessagePtr> page = bob->loadNumbersOfMessages(20, 100);
    EXPECT_EQ(idsOf(page), (QStringList{"a", "b"}));
    EXPECT_EQ(page[0], first);
    EXPECT_EQ(bob->loadAllMessages(), page);
    EXPECT_EQ(bob->latestMessage(), page[1]);
    EXPECT_EQ(bob->latestMessageFromOthers(), page[1]);

    EXPECT_EQ(idsOf(bob->loadNumbersOfMessages(1, QString())), QStringList{"b"});
    EXPECT_EQ(idsOf(bob->loadNumbersOfMessages(5, "b")), QStringList{"a"});
    EXPECT_TRUE(bob->loadNumbersOfMessages(5, "gone").isEmpty());
    EXPECT_EQ(bob->loadMessagesWithIds({"b", "gone", "a"}), (QList{page[1], page[0]}));
}

TEST_F(CPConversationTest, RemovesMessagesWithTheirFilesOnly)
{
    const QString folder = DirectoryUtils::chatDirForChatter("bob");
    CPImageMessageBody image;
    image.localPath = folder + "/never-downloaded";
    image.thumbnailImage.localPath = folder + "/thumb";
    CPVoiceMessageBody voice, played;
    voice.localPath = folder;
    played.localPath = folder + "/said.amr";
    QFile thumbnail(folder + "/thumb"), sound(folder + "/said.wav");
    ASSERT_TRUE(thumbnail.open(QIODevice::WriteOnly) && sound.open(QIODevice::WriteOnly));
    ASSERT_TRUE(
        bob->insertMessages({received("a", 10), received("b", 20, {image, voice}), received("c", 30, {played})}, true));

    EXPECT_TRUE(bob->removeMessageWithId("b"));
    EXPECT_FALSE(thumbnail.exists());
    EXPECT_TRUE(QDir(folder).exists());
    EXPECT_EQ(bob->removeMessagesWithIds({"c", "gone"}), 1);
    EXPECT_FALSE(sound.exists());
    EXPECT_EQ(bob->latestMessage()->messageId(), "a");
    EXPECT_EQ(unread(), 1);

    EXPECT_TRUE(bob->removeAllMessages());
    EXPECT_FALSE(bob->latestMessage());
    EXPECT_EQ(unread(), 0);
}

TEST_F(CPConversationTest, DoesNothingWithNobodySignedIn)
{
    ASSERT_TRUE(bob->insertMessage(received("a", 10), true));
    CPConfigManager::shareManager().loginInfo = CPLoginInfo();
    EXPECT_FALSE(bob->insertMessage(received("b", 20), true));
    EXPECT_FALSE(bob->removeMessageWithId("a"));
    EXPECT_FALSE(bob->markAllMessagesAsRead(true));
    EXPECT_FALSE(bob->loadMessageWithId("a"));
    EXPECT_TRUE(bob->loadAllMessages().isEmpty());
    EXPECT_FALSE(bob->removeAllMessages());
    EXPECT_EQ(bob->unreadMessagesCount(), 0);
    EXPECT_TRUE(store.messages.fetchMessageForID("a"));
}

TEST_F(CPConversationTest, DoesNotPageARemovedMessageBackIn)
{
    std::jthread paging([&](const std::stop_token &stop) {
        for (; !stop.stop_requested(); std::this_thread::yield())
            bob->loadNumbersOfMessages(20, 1000);
    });
    for (int i = 0; i < 300; ++i) {
        const CPMessagePtr gone = received(QString::number(i), i);
        ASSERT_TRUE(bob->insertMessage(gone, true) && bob->removeMessage(gone));
    }
    paging = {};
    EXPECT_TRUE(CPMessagePool::allCachedMessages().isEmpty());
    EXPECT_FALSE(bob->latestMessage());
}
