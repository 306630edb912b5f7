#include "tests/messaging/store/OpenStore.h"

namespace {

class OtherTablesTest : public OpenStore
{
protected:
    OtherTablesTest() { EXPECT_FALSE(signIn("alice")); }

    QString stored(const QByteArray &sql)
    {
        SqliteDatabase database(file("alice.db"));
        SqliteRows row = database.rows(sql);
        return row.next() ? row.text(0) : QString();
    }
};

}

TEST_F(OtherTablesTest, ConversationsComeWithTheirNewestMessage)
{
    CPConversationState quiet;
    quiet.enableUnreadMessagesCountEvent = false;
    quiet.ext = {{"totalname", "Class 7"}};
    const ConversationRow class7{"class7", CPMessageType::GroupChat, quiet};
    EXPECT_TRUE(store.conversations.insertConversation(class7, "alice"));
    EXPECT_FALSE(store.conversations.insertConversation({"class7", CPMessageType::GroupChat}, "alice"));
    EXPECT_TRUE(store.conversations.insertConversations({{"bob"}, {"class7", CPMessageType::GroupChat}}, "alice"));
    const auto read = message("b", "bob", "alice", 30);
    read->isRead = true;
    ASSERT_TRUE(store.messages.insertMessages(
        {message("a", "bob", "alice", 10), read, message("c", "bob", "alice", 20)}, "bob", "alice"));

    const auto all = store.conversations.fetchAllConversationsForAccount("alice");
    ASSERT_EQ(all.size(), 2);
    EXPECT_EQ(all[0].chatter, "bob");
    EXPECT_EQ(all[0].state.latestMessage->messageId(), "b");
    EXPECT_EQ(all[0].state.unreadMessagesCount, 2);
    EXPECT_EQ(all[1].type, CPMessageType::GroupChat);
    EXPECT_EQ(all[1].state.ext, quiet.ext);
    EXPECT_FALSE(all[1].state.enableUnreadMessagesCountEvent);
    EXPECT_FALSE(all[1].state.latestMessage);

    EXPECT_TRUE(store.conversations.deleteConversationForChatter("bob", false, "alice"));
    EXPECT_TRUE(store.messages.fetchMessageForID("a"));
    EXPECT_TRUE(store.conversations.deleteAllConversationsForAccount("alice", true));
    EXPECT_FALSE(store.messages.fetchMessageForID("a"));
    EXPECT_TRUE(store.conversations.fetchAllConversationsForAccount("alice").isEmpty());
}

TEST_F(OtherTablesTest, GroupsHideTheirMembers)
{
    CPGroupInfo info;
    info.groupSubject = "Class 7";
    info.groupSetting = {CPGroupStyle::Anonymous, 30};
    info.owner = "olga";
    info.admins = {"ann", "abe"};
    info.members = {"mia", "max", "moe"};
    info.bans = {"bad"};
    info.occupants = {{"mia", "Fox"}};
    {
        const CPGroupPtr group = CPGroup::groupWithId("7");
        group->info = info;
        EXPECT_TRUE(store.groups.insertGroup(group) && store.chatrooms.insertChatroom(group));
        EXPECT_FALSE(store.groups.insertGroup(group));
        group->info.change([](CPGroupInfo &info) {
            info.groupSubject = "Renamed";
            info.bans = {"bad", "worse"};
        });
        EXPECT_TRUE(store.groups.updateGroupInfo(group) && store.groups.updateGroupBans(group));
        EXPECT_TRUE(store.chatrooms.replaceChatroom(group) && store.chatrooms.updateChatroomInfo(group));
    }
    for (const bool isChatroom : {false, true}) {
        const auto found = isChatroom ? store.chatrooms.fetchAllChatroomsForAccount("alice")
                                      : store.groups.fetchAllGroupsForAccount("alice");
        ASSERT_EQ(found.size(), 1);
        EXPECT_EQ(found[0], CPGroup::groupWithId("7"));
        const CPGroupInfo read = found[0]->info();
        EXPECT_EQ(read.groupSubject, "Renamed");
        EXPECT_EQ(read.groupSetting.groupMaxUsersCount, 30);
        EXPECT_EQ(read.owner, "olga");
        EXPECT_EQ(read.members, info.members);
        EXPECT_EQ(read.bans, (QStringList{"bad", "worse"}));
        EXPECT_EQ(read.occupants, info.occupants);
        EXPECT_EQ(read.groupOccupantsCount, 8);
    }
    EXPECT_FALSE(stored("SELECT owner || members || occupantsMap FROM \"Group\"").contains("mia"));

    ASSERT_TRUE(store.conversations.insertConversation({"7", CPMessageType::GroupChat}, "alice"));
    EXPECT_TRUE(store.groups.deleteGroup("7", true));
    EXPECT_FALSE(store.groups.fetchGroupForID("7"));
    EXPECT_TRUE(store.chatrooms.fetchChatroomForID("7"));
    EXPECT_FALSE(store.conversations.fetchConversationForChatter({"7", CPMessageType::GroupChat}, "alice"));
}

TEST_F(OtherTablesTest, ReceiptsWaitUntilTheyAreSent)
{
    const CPReceipt receipt(*message("it's", "bob", "alice", 1), CPReceiptType::Response);
    EXPECT_EQ(receipt.to, "bob");
    EXPECT_TRUE(store.receipts.insertReceipt(receipt));
    const CPReceipt request(*message("2", "bob", "alice", 1), CPReceiptType::Request);
    EXPECT_TRUE(store.receipts.insertReceipts({receipt, request}));
    EXPECT_EQ(store.receipts.fetchReceiptsForIDs({"it's", "", "x"}, CPReceiptType::Response).size(), 2);
    EXPECT_EQ(store.receipts.fetchReceiptForID("2", CPReceiptType::Request)->to, "bob");
    EXPECT_TRUE(store.receipts.deleteReceipt(receipt));
    EXPECT_TRUE(store.receipts.fetchReceiptsForType(CPReceiptType::Response, "alice").isEmpty());
    EXPECT_FALSE(store.receipts.deleteAllReceiptsForType(CPReceiptType::Request, "Alice"));
    EXPECT_TRUE(store.receipts.deleteAllReceiptsForType(CPReceiptType::Request, "alice"));
    EXPECT_FALSE(store.receipts.fetchReceiptForID("2", CPReceiptType::Request));
}

TEST_F(OtherTablesTest, PeopleAreKnownByTheirNames)
{
    EXPECT_FALSE(store.buddies.insertBuddy(CPBuddy{}));
    EXPECT_TRUE(
        store.buddies.insertBuddies({CPBuddy{"bob"}, CPBuddy{}, CPBuddy{"carol", CPBuddyFollowState::Both, true}}));
    EXPECT_FALSE(store.buddies.insertBuddy(CPBuddy{"bob"}));
    EXPECT_TRUE(store.buddies.replaceBuddy(CPBuddy{"bob", CPBuddyFollowState::From}));
    EXPECT_TRUE(store.buddies.deleteBuddy(CPBuddy{"carol"}));
    const QList<CPBuddy> buddies = store.buddies.fetchBuddiesForLoginAccount("alice");
    ASSERT_EQ(buddies.size(), 1);
    EXPECT_EQ(buddies[0].followState, CPBuddyFollowState::From);

    EXPECT_TRUE(store.robots.insertRobot(CPRobot{"r2", "Artoo", true}));
    EXPECT_EQ(store.robots.fetchRobotsForLoginAccount("alice")[0].nickname, "Artoo");
    EXPECT_TRUE(store.robots.deleteAllRobotsForAccount("alice"));
    EXPECT_TRUE(store.robots.fetchRobotsForLoginAccount("alice").isEmpty());
}

TEST_F(OtherTablesTest, ProfileRemembersIgnoredGroups)
{
    EXPECT_FALSE(store.profiles.updateIgnoredGroupIds({"1"}, "bob"));
    EXPECT_TRUE(store.profiles.updateIgnoredGroupIds({"1"}, "alice"));
    EXPECT_TRUE(store.profiles.updateIgnoredGroupIds({"3", "2"}, "alice"));
    EXPECT_EQ(store.profiles.fetchIgnoredGroupIdsForAccount("alice"), (QStringList{"3", "2"}));
    EXPECT_TRUE(store.profiles.updateIgnoredGroupIds({}, "alice"));
    EXPECT_EQ(store.profiles.fetchIgnoredGroupIdsForAccount("alice"), QStringList());
}
