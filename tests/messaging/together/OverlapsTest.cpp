#include "messaging/group/CPGroupInternal.h"
#include "tests/messaging/together/Scripted.h"

#include <QSemaphore>

#include <thread>

namespace {

// What happens while something else is under way.
class Overlaps : public GroupsAtAScriptedServer
{
protected:
    ~Overlaps() override { gate->release(100); }

    // The REST interface answers this only when the gate is opened.
    void holdUp(const QString &path, const QJsonArray &data)
    {
        service.serve(restPath(path), [data, gate = gate, isAsked = isAsked](auto &) {
            *isAsked = true;
            gate->acquire();
            return service::json({{"data", data}});
        });
    }

    bool isHeldUp()
    {
        return waitFor([&] { return isAsked->load(); });
    }

    const std::shared_ptr<QSemaphore> gate = std::make_shared<QSemaphore>();
    const std::shared_ptr<std::atomic<bool>> isAsked = std::make_shared<std::atomic<bool>>();
};

TEST_F(Overlaps, TheSecondOperationOfAKindSendsNothing)
{
    peer.answerWith(consentToPresences);
    groups.fetchGroupInfo("3001").value->info.change([](auto &info) { info.groupSetting = {CPGroupStyle::FreeJoin}; });
    start("remove", [&] { return groups.removeOccupants({"first"}, "3001").error; });
    start("rename", [&] { return groups.changeGroupSubject("新", "3001").error; });
    ASSERT_TRUE(hears("chirpa_occupants_kick") && hears("chirpa_change_roomname"));
    EXPECT_EQ(codeOf(groups.removeOccupants({"second"}, "3001").error), 1009);
    EXPECT_EQ(codeOf(groups.changeGroupSubject("更新", "3001").error), 1009);

    CPGroupInternal internal(engine.rooms, groups.groupList().first());
    start("invite", [=]() mutable { return internal.invite({"first"}, {}); });
    ASSERT_TRUE(hears("chirpa_occupants_change_affiliation"));
    EXPECT_EQ(codeOf(internal.invite({"second"}, {})), 1024);
    catchUp();
    EXPECT_FALSE(peer.heard().contains("second"));
    chat.logoffWithUnbindDeviceToken(false);
    EXPECT_THAT(endOf("remove"), testing::AnyOf(1003, 1009));
}

TEST_F(Overlaps, ALookUpHoldsUpNoOtherConversation)
{
    holdUp("chatgroups/7", {QJsonObject{{"groupid", "7"}, {"owner", rain}}});
    say(stanzaFrom(room("7") + '/' + third, "1", "groupchat"));
    ASSERT_TRUE(isHeldUp());
    say(stanzaFrom(address(ming), "2"));
    ASSERT_TRUE(reaches(received, 1));
    gate->release();
    ASSERT_TRUE(reaches(received, 2));
    EXPECT_EQ(received[1]->conversationChatter(), "7");
}

TEST_F(Overlaps, TheServiceIsAskedOnceAboutAllThatHadWaitedOfAGroupThatHasGone)
{
    holdUp("chatgroups/8", {QJsonObject{{"groupid", "8"}, {"owner", third}}});
    QStringList ids;
    for (int number = 0; number < 50; ++number) {
        ids << "of 8: " + QString::number(number);
        say(stanzaFrom(room("8") + '/' + third, ids.last(), "groupchat"));
    }
    say(stanzaFrom(address(ming), "last"));
    ASSERT_TRUE(isHeldUp() && reaches(received, 1));
    gate->release(100);
    EXPECT_TRUE(waitFor([&] { return store.messages.storedAmong(ids).size() == ids.size(); }));
    EXPECT_LE(service.requests(restPath("chatgroups/8")).size(), 2) << "once more for what came after the question";
}

TEST_F(Overlaps, AListThatWasAskedForDuringAJoinDoesNotUndoIt)
{
    start("join", [&] { return groups.joinPublicGroup("3003").error; });
    ASSERT_TRUE(hears("<join"));
    holdUp("users/" + rain + "/joined_chatgroups", {QJsonObject{{"id", "3001"}}});
    start("list", [&] { return groups.fetchMyGroupsList().error; });
    ASSERT_TRUE(isHeldUp());
    peer.say(consent(peer.stanzas("presence").last()));
    EXPECT_EQ(endOf("join"), 0);
    gate->release();
    EXPECT_EQ(endOf("list"), 0);
    EXPECT_THAT(idsOf(groups.groupList()), ElementsAre("3001", "3003"));
    EXPECT_THAT(idsOf(store.groups.fetchAllGroupsForAccount(rain)), UnorderedElementsAre("3001", "3003"));
}

TEST_F(Overlaps, TheNextAccountDoesNotJoinWhatTheLastWasJoining)
{
    peer.answerWith(consent);
    QSignalSpy acceptances(&groups, &GroupEvents::didAcceptInvitationFromGroup);
    chat.logoffWithUnbindDeviceToken(false);
    ASSERT_TRUE(logIn(ming).info);
    // Late, not held up: the service must go on answering the next login.
    service.fail(restPath("chatgroups/3003"), Failure::slow(1000));
    service.fail(restPath("chatgroups/3002"), Failure::slow(1000));
    peer.say(notice(room("3003"), "<invite/>"));
    start("join", [&] { return groups.joinPublicGroup("3002").error; });
    ASSERT_TRUE(waitFor([&] {
        return !service.requests(restPath("chatgroups/3003")).isEmpty()
            && !service.requests(restPath("chatgroups/3002")).isEmpty();
    }));
    chat.logoffWithUnbindDeviceToken(false);
    settle();
    acceptances.clear();
    const qsizetype joins = peer.heard().count("<join");
    ASSERT_TRUE(logIn(rain).info);
    workerPool()->waitForDone();
    catchUp();
    EXPECT_EQ(peer.heard().count("<join"), joins);
    expectAllAsBefore();
    EXPECT_TRUE(acceptances.isEmpty());
}

TEST_F(Overlaps, AReconnectionCompletesALeaveWithoutWaitingAndEntersTheOtherRooms)
{
    peer.answerWith(consent);
    EXPECT_EQ(codeOf(chatrooms.joinChatroom("4001").error) + codeOf(chatrooms.joinChatroom("4002").error), 0);
    cutLink();
    EXPECT_EQ(codeOf(chatrooms.leaveChatroom("4001").error), 1003);
    peer.answerWith([](auto &) { return QByteArray(); });
    restoreLink();
    ASSERT_TRUE(waitFor([&] { return chatrooms.joinedChatrooms().size() == 1; }));
    EXPECT_THAT(idsOf(store.chatrooms.fetchAllChatroomsForAccount(rain)), ElementsAre("4002"));

    // The student leaves the other before it has answered, and comes back.
    QSignalSpy losses(&chatrooms, &CPChatroomManager::beKickedOutFromChatroom);
    ASSERT_TRUE(hears("<join", 3));
    EXPECT_EQ(codeOf(chatrooms.leaveChatroom("4002").error), 0);
    peer.answerWith(consent);
    EXPECT_EQ(codeOf(chatrooms.joinChatroom("4002").error), 0);
    settle();
    EXPECT_TRUE(losses.isEmpty());
}

TEST_F(Overlaps, WhoOpensARoomWithoutALinkIsLetInBeforeWhatWasSaidThereMeanwhile)
{
    peer.answerWith(consent);
    cutLink();
    EXPECT_EQ(codeOf(chatrooms.joinChatroom("4001").error), 1003);
    const CPMessagePtr message = messageTo("4001");
    message->messageType = CPMessageType::ChatRoom;
    chat.asyncSendMessage(message);
    restoreLink();
    ASSERT_TRUE(hears("<body>{"));
    EXPECT_THAT(peer.heard().toStdString(), testing::ContainsRegex("<join.*<body>\\{"));
    catchUpWithWorkers();
    EXPECT_THAT(idsOf(store.chatrooms.fetchAllChatroomsForAccount(rain)), ElementsAre("4001"));
}

TEST_F(Overlaps, WhatIsSaidAgainInARoomWaitsUntilTheRoomIsEnteredAndComesBeforeWhatIsNew)
{
    const auto said = [this] { return peer.heard().count("<body>{"); };
    const auto say = [this](const QString &words) {
        const CPMessagePtr message = messageTo("4001", CPTextMessageBody(words));
        message->messageType = CPMessageType::ChatRoom;
        chat.asyncSendMessage(message);
    };
    peer.answerWith(consent);
    EXPECT_EQ(codeOf(chatrooms.joinChatroom("4001").error), 0);
    for (int number = 1; number <= 3; ++number) {
        say("old " + QString::number(number));
        ASSERT_TRUE(waitFor([&] { return said() == number; }));
    }
    cutLink(); // before the confirmations
    say("new");
    peer.answerWith([](auto &) { return QByteArray(); });
    restoreLink();
    ASSERT_TRUE(hears("<join", 2));
    catchUp();
    EXPECT_EQ(said(), 3);
    peer.answerWith(consent);
    peer.say(consent(peer.stanzas("presence").last()));
    ASSERT_TRUE(waitFor([&] { return said() == 7; }));
    const QByteArray heard = peer.heard();
    EXPECT_GT(heard.lastIndexOf("new"), heard.lastIndexOf("old 3"));
    EXPECT_GT(heard.lastIndexOf("old 3"), heard.lastIndexOf("old 2"));
}

TEST_F(Overlaps, ARoomWhoseLeaveWasNotConfirmedIsEnteredAnew)
{
    peer.answerWith(consent);
    EXPECT_EQ(codeOf(chatrooms.joinChatroom("4001").error), 0);
    peer.answerWith([](auto &) { return QByteArray(); });
    start("leave", [&] { return chatrooms.leaveChatroom("4001").error; });
    ASSERT_TRUE(runClockUntil([&] { return ended.contains("leave"); }, 10s));
    EXPECT_EQ(ended["leave"], 1004);
    peer.answerWith(consent);
    EXPECT_EQ(codeOf(chatrooms.joinChatroom("4001").error), 0);
    EXPECT_EQ(peer.heard().count("<join"), 2);
}

TEST_F(Overlaps, OnlyTheRoomsOfOnesOwnGroupsAreEnteredAhead)
{
    peer.answerWith(consent);
    groups.asyncJoinMyGroups({CPGroup::groupWithId("3003"), CPGroup::groupWithId("3001")});
    catchUpWithWorkers();
    EXPECT_EQ(peer.heard().count("<join"), 1);
    EXPECT_EQ(peer.stanzas("presence").last().to().bare(), room("3001"));
}

class ManyThreads : public Together
{
};

TEST_F(ManyThreads, LeaveServerMemoryAndStoreInAgreement)
{
    become(rain);
    const QString shared = groups.createPublicGroupWithSubject("旧", "旧", {}, {}).value->groupId;
    std::atomic<qint64> codes = 0;
    const auto check = [&](const CPOutcome &error) { codes += codeOf(error); };
    const auto foundAndEnd = [&](bool isKept) {
        const auto [group, error] = groups.createPublicGroupWithSubject("新", {}, {ming, third}, {});
        check(error);
        check(groups.removeOccupants({third}, group->groupId).error);
        check(isKept ? CPOutcome() : groups.destroyGroup(group->groupId).error);
    };
    const std::function<void(int)> work[] = {
        [&](int round) { foundAndEnd(round == 1); },
        [&](int round) { foundAndEnd(round == 2); },
        [&](int round) { check(groups.changeGroupSubject(QString::number(round), shared).error); },
        [&](int round) { check(groups.changeDescription(QString::number(round), shared).error); },
        [&](int round) { check((round % 2 ? groups.leaveGroup("3003") : groups.joinPublicGroup("3003")).error); },
        [&](int round) { check((round % 2 ? chatrooms.leaveChatroom("4001") : chatrooms.joinChatroom("4001")).error); },
        [&](int round) { check(round % 2 ? contacts.unblockBuddy(ming) : contacts.blockBuddy(ming, {})); },
        [&](int) { check(contacts.fetchBuddyList().error); },
        [&](int) { check(contacts.fetchBuddyList().error); },
        [&](int) { check(groups.fetchMyGroupsList().error); },
        [&](int) { check(groups.fetchAllPublicGroups().error); },
    };
    for (int round = 0; round < 5; ++round) {
        std::vector<std::jthread> threads;
        for (const auto &one : work)
            threads.emplace_back(one, round);
        threads.clear();
        const CPGroupPtr group = groups.fetchGroupInfo(shared).value;
        EXPECT_EQ(group->groupSubject() + group->groupDescription(), QString::number(round).repeated(2));
    }
    EXPECT_EQ(codes, 0);
    const QStringList known = idsOf(groups.groupList());
    EXPECT_EQ(known.size(), 6);
    EXPECT_THAT(idsOf(store.groups.fetchAllGroupsForAccount(rain)), testing::UnorderedElementsAreArray(known));
    EXPECT_EQ(idsOf(groups.fetchMyGroupsList().value), known);
    EXPECT_THAT(contacts.blockedList(), ElementsAre(ming));
}

}
