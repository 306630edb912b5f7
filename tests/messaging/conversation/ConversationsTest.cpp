#include "tests/messaging/store/OpenStore.h"

#include "messaging/config/DirectoryUtils.h"
#include "messaging/conversation/Archive.h"
#include "messaging/conversation/Conversations.h"
#include "messaging/message/CPMessagePool.h"
#include "platform/base/PropertyList.h"

#include <QSignalSpy>

#include <thread>

namespace {

class ConversationsTest : public OpenStore
{
protected:
    ConversationsTest() { EXPECT_FALSE(signIn("alice")); }

    Conversations &all = Conversations::sharedInstance();
    QSignalSpy lists{&all, &Conversations::didUpdateConversationList};
    QSignalSpy unreadChanges{&all, &Conversations::didUnreadMessagesCountChanged};
};

}

TEST_F(ConversationsTest, HaveOneObjectForEachChatter)
{
    const CPConversationPtr bob = all.conversationForChatter("Bob", CPMessageType::Chat);
    ASSERT_TRUE(bob);
    EXPECT_EQ(bob->chatter(), "bob");
    EXPECT_EQ(all.conversationForChatter("bob", CPMessageType::Chat), bob);
    EXPECT_EQ(lists.size(), 1);
    EXPECT_FALSE(all.conversationForChatter("Bob"));
    EXPECT_FALSE(all.conversationForChatter("", CPMessageType::Chat));

    EXPECT_EQ(all.insertConversationsToDB({std::make_shared<CPConversation>("bob", CPMessageType::Chat),
                                           std::make_shared<CPConversation>("carol", CPMessageType::Chat)},
                                          true),
              1);
    EXPECT_EQ(lists.size(), 2);
    EXPECT_EQ(all.loadAllConversationsFromDatabaseWithAppend2Chat(true).size(), 2);
    EXPECT_EQ(all.conversationForChatter("bob"), bob);

    signOut();
    EXPECT_TRUE(all.conversations().isEmpty());
    EXPECT_FALSE(all.conversationForChatter("bob", CPMessageType::Chat));
}

TEST_F(ConversationsTest, OfAPersonAGroupAndARoomOfOneNameShareNothing)
{
    using enum CPMessageType;
    const ConversationId person("3001"), group("3001", GroupChat), room("3001", ChatRoom);
    const auto fileOf = [](const ConversationId &id) { return DirectoryUtils::chatDirForChatter(id) + "/file"; };
    for (const ConversationId &id : {person, group, room}) {
        const CPMessagePtr said = message(QString::number(int(id.type)), id.name, "alice", 1);
        said->messageType = id.type;
        EXPECT_TRUE(all.insertMessageToDB(said, true));
        EXPECT_TRUE(folders::writeFile(fileOf(id), "x"));
    }
    EXPECT_EQ(all.conversations().size(), 3);
    EXPECT_TRUE(all.conversationForChatter(room)->markAllMessagesAsRead(true));
    EXPECT_TRUE(all.removeConversationByChatter(group, true, true));
    EXPECT_FALSE(all.conversationForChatter(group));
    EXPECT_FALSE(QFile::exists(fileOf(group)));
    EXPECT_FALSE(all.loadMessageWithId("1"));

    signOut();
    signIn("alice");
    EXPECT_EQ(all.loadAllConversations().size(), 2);
    EXPECT_EQ(all.conversationForChatter(person)->unreadMessagesCount(), 1);
    EXPECT_EQ(all.conversationForChatter(room)->unreadMessagesCount(), 0);
    EXPECT_EQ(idsOf(all.conversationForChatter(person)->loadAllMessages()), QStringList{"0"});
    EXPECT_EQ(idsOf(all.conversationForChatter(room)->loadAllMessages()), QStringList{"2"});
    EXPECT_TRUE(QFile::exists(fileOf(person)) && QFile::exists(fileOf(room)));
}

TEST_F(ConversationsTest, MayBeAskedByWhoeverIsTold)
{
    QObject listener;
    const auto ask = [this] { EXPECT_TRUE(all.conversationForChatter("bob", CPMessageType::Chat)); };
    QObject::connect(&all, &Conversations::didUpdateConversationList, &listener, ask);
    QObject::connect(&all, &Conversations::didUnreadMessagesCountChanged, &listener, ask);
    EXPECT_TRUE(all.insertMessageToDB(message("a", "bob", "alice", 1), true));
    EXPECT_TRUE(all.conversationForChatter("bob")->markAllMessagesAsRead(true));
    EXPECT_EQ(all.loadAllConversationsFromDatabaseWithAppend2Chat(true).size(), 1);
}

TEST_F(ConversationsTest, AreNotRemovedAsEmptyWhileTheirFirstMessageComesIn)
{
    const QSignalBlocker quiet(all); // a spy must not hear two threads at once
    for (int i = 0; i < 100; ++i) {
        ASSERT_TRUE(all.conversationForChatter("bob", CPMessageType::Chat));
        std::jthread coming([&] { all.insertMessageToDB(message(QString::number(i), "bob", "alice", 1), true); });
        all.removeConversationIfEmpty("bob");
        coming.join();
        const CPConversationPtr bob = all.conversationForChatter("bob");
        ASSERT_TRUE(bob && bob->latestMessage());
        ASSERT_FALSE(all.removeConversationIfEmpty("bob"));
        ASSERT_TRUE(all.removeConversationByChatter("bob", true));
    }
}

TEST_F(ConversationsTest, FileAMessageUnderWhoeverIsAtTheOtherEnd)
{
    EXPECT_TRUE(all.insertMessageToDB(message("a", "Bob", "alice", 1), true));
    EXPECT_TRUE(all.insertMessageToDB(message("b", "alice", "Bob", 2), true));
    const CPConversationPtr bob = all.conversationForChatter("bob");
    ASSERT_TRUE(bob);
    EXPECT_EQ(bob->unreadMessagesCount(), 2);
    EXPECT_EQ(bob->latestMessage()->messageId(), "b");

    const CPMessagePtr first = message("c", "room", "alice", 3), second = message("d", "room", "alice", 4);
    for (const CPMessagePtr &message : {first, second}) {
        message->conversationChatter = "Room";
        message->messageType = CPMessageType::ChatRoom;
    }
    const auto told = lists.size();
    EXPECT_EQ(all.insertMessagesToDB({first, second, message("e", "x", "alice", 5)}), 2);
    const CPConversationPtr room = all.conversationForChatter({"room", CPMessageType::ChatRoom});
    ASSERT_TRUE(room);
    EXPECT_EQ(room->unreadMessagesCount(), 2);
    EXPECT_EQ(lists.size(), told);
    EXPECT_EQ(all.loadTotalUnreadMessagesCountFromDatabase(), 4);
}

TEST_F(ConversationsTest, CountARewrittenMessageOnce)
{
    const CPMessagePtr sent = message("a", "bob", "alice", 1);
    ASSERT_TRUE(all.insertMessageToDB(sent, true));
    sent->ext = QJsonObject{{"changed", true}};
    EXPECT_TRUE(all.updateMessageToDB(sent));
    EXPECT_EQ(all.conversationForChatter("bob")->unreadMessagesCount(), 1);
    EXPECT_EQ(all.conversationForChatter("bob")->latestMessage(), sent);
    EXPECT_EQ(store.messages.fetchMessageForID("a")->ext(), sent->ext());

    ASSERT_TRUE(all.insertMessageToDB(message("b", "bob", "alice", 2), true));
    all.changeMessageId(sent, "b");
    EXPECT_EQ(all.loadMessageWithId("a"), sent) << "took the id of another";
}

TEST_F(ConversationsTest, AreRemovedWithOrWithoutTheirMessages)
{
    for (const char *chatter : {"bob", "carol", "dave"})
        ASSERT_TRUE(all.insertMessageToDB(message(chatter, chatter, "alice", 1), true));
    lists.clear();
    unreadChanges.clear();

    EXPECT_TRUE(all.removeConversationByChatter("bob", false, true));
    EXPECT_EQ(lists.size(), 1);
    EXPECT_EQ(unreadChanges.size(), 0);
    EXPECT_TRUE(store.messages.fetchMessageForID("bob"));
    // What was left of it counts when the chatter writes again.
    EXPECT_EQ(all.conversationForChatter("bob", CPMessageType::Chat)->unreadMessagesCount(), 1);

    EXPECT_EQ(all.removeConversationsByChatters({"bob", "", "carol"}, true, true), 3);
    EXPECT_EQ(unreadChanges.size(), 1);
    EXPECT_FALSE(CPMessagePool::messageWithMessageId("bob"));
    EXPECT_FALSE(store.messages.fetchMessageForID("carol"));

    EXPECT_TRUE(all.removeAllMessagesByChatter("dave", true));
    EXPECT_EQ(unreadChanges.size(), 2);
    EXPECT_FALSE(all.conversationForChatter("dave")->latestMessage());
    EXPECT_TRUE(all.removeAllConversationsWithDeleteMessages(true));
    EXPECT_TRUE(all.conversations().isEmpty());
}

TEST_F(ConversationsTest, SettleWhatIsOnItsWay)
{
    const CPMessagePtr sent = message("a", "alice", "bob", 1);
    sent->deliveryState = CPMessageDeliveryState::Delivering;
    CPImageMessageBody image;
    image.attachmentDownloadStatus = CPAttachmentDownloadStatus::Pending;
    const CPMessagePtr picture = message("b", "bob", "alice", 2, {image});
    ASSERT_TRUE(all.insertMessageToDB(sent, true) && all.insertMessageToDB(picture, true));
    all.saveMessageDownloadStatus(picture, true, CPAttachmentDownloadStatus::Succeeded);
    all.changeAllDeliveringMessageToFailed();

    EXPECT_TRUE(CPMessagePool::allCachedMessages().isEmpty());
    EXPECT_EQ(store.messages.fetchMessageForID("a")->deliveryState(), CPMessageDeliveryState::Failed);
    const CPMessageBodies bodies = store.messages.fetchMessageForID("b")->messageBodies();
    const auto &stored = std::get<CPImageMessageBody>(bodies[0]);
    EXPECT_EQ(stored.attachmentDownloadStatus, CPAttachmentDownloadStatus::Succeeded);
    EXPECT_EQ(stored.thumbnailImage.attachmentDownloadStatus, CPAttachmentDownloadStatus::Failed);
}

TEST_F(ConversationsTest, ThatAreStillHeldDoNotReachTheNextAccount)
{
    const CPMessagePtr secret = message("a", "bob", "alice", 1);
    ASSERT_TRUE(all.insertMessageToDB(secret, true));
    const CPConversationPtr alices = all.conversationForChatter("bob");

    ASSERT_FALSE(signIn("carol"));
    ASSERT_TRUE(all.insertMessageToDB(message("c", "bob", "carol", 2), true));
    const CPConversationPtr carols = all.conversationForChatter("bob");
    all.saveMessageDownloadStatus(secret, true, CPAttachmentDownloadStatus::Succeeded);
    EXPECT_FALSE(carols->loadMessageWithId("a"));
    EXPECT_TRUE(alices->loadAllMessages().isEmpty());
    EXPECT_FALSE(alices->insertMessage(secret, true));
    EXPECT_FALSE(alices->markAllMessagesAsRead(true));
    EXPECT_FALSE(alices->removeAllMessages());
    EXPECT_EQ(idsOf(carols->loadAllMessages()), QStringList{"c"});
    EXPECT_EQ(carols->loadUnreadMessagesCount(), 1);
}

TEST_F(ConversationsTest, ComeBackFromAnArchive)
{
    const CPMessagePtr latest = message("a", "class7", "alice", 5, {CPLocationMessageBody{1.5, 2, "here"}});
    latest->messageType = CPMessageType::GroupChat;
    latest->isDelivered = true;
    ASSERT_TRUE(all.insertMessageToDB(latest, true));
    const CPConversationPtr group = all.conversationForChatter({"class7", CPMessageType::GroupChat});
    group->setExt({{"top", true}});

    const auto file = propertylist::parse(propertylist::toXml(encodeWithCoder(*group)));
    const CPConversationPtr found = conversationWithCoder(file.value().toMap());
    EXPECT_EQ(*found, *group);
    EXPECT_TRUE(found->isGroup());
    EXPECT_EQ(found->ext(), group->ext());
    EXPECT_EQ(found->unreadMessagesCount(), 1);
    EXPECT_EQ(found->latestMessage()->messageBodies(), latest->messageBodies());
    EXPECT_TRUE(found->latestMessage()->isDeliveredAcked());
    EXPECT_FALSE(messageWithCoder({{"bodies", "["}}));
}

TEST_F(ConversationsTest, KeepApartTheMessagesThatClassmatesHoldUnderOneId)
{
    const CPMessagePtr alices = message("g1", "class7", "alice", 1, {CPTextMessageBody("private")});
    ASSERT_TRUE(all.insertMessageToDB(alices, true));
    ASSERT_FALSE(signIn("carol"));
    ASSERT_TRUE(all.insertMessageToDB(message("g1", "class7", "carol", 1), true));
    const CPConversationPtr carols = all.conversationForChatter("class7");

    EXPECT_FALSE(alices->updateMessageBodiesToDB());
    EXPECT_FALSE(all.updateMessageToDB(alices));
    EXPECT_FALSE(carols->removeMessage(alices));
    CPMessagePool::addMessageToPool(alices);
    for (const CPMessagePtr &found : {store.messages.fetchMessageForID("g1"), carols->loadMessageWithId("g1")})
        EXPECT_EQ(found->messageBodies(), CPMessageBodies{CPTextMessageBody("hi")});
    alices->messageId = "g2";
    EXPECT_FALSE(all.insertMessageToDB(alices, true) || all.insertMessagesToDB({alices}));
}

TEST_F(ConversationsTest, ShowAMessageThatArrivesWhileItsConversationIsRemoved)
{
    const CPConversationPtr removed = all.conversationForChatter("bob", CPMessageType::Chat);
    ASSERT_TRUE(all.removeConversationByChatter("bob", true, true));
    const CPMessagePtr late = message("a", "bob", "alice", 1);
    late->conversationChatter = "bob";
    ASSERT_TRUE(removed->insertMessage(late, true));

    ASSERT_TRUE(all.conversationForChatter("bob"));
    EXPECT_EQ(all.conversationForChatter("bob")->unreadMessagesCount(), 1);
    EXPECT_EQ(late->conversation()->latestMessage(), late);
}
