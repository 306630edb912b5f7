#include "messaging/group/CPGroupInternal.h"
#include "tests/messaging/together/Together.h"

namespace {

using enum CPGroupStyle;
constexpr auto inGroup = CPMessageType::GroupChat, inRoom = CPMessageType::ChatRoom;

class Groups : public Together
{
protected:
    Groups()
    {
        const auto ofGroup = [this](const QString &name, const CPGroupResult &group) {
            told << name + ' ' + (group.error ? QString::number(group.error->errorCode) : group.value->groupSubject());
        };
        QObject::connect(&groups, &GroupEvents::didAcceptInvitationFromGroup, &listener,
                         std::bind_front(ofGroup, "in"));
        QObject::connect(&groups, &GroupEvents::didLeaveGroup, &listener,
                         [=](const CPGroupResult &group, CPGroupLeaveReason reason) {
                             ofGroup("out" + QString::number(int(reason)), group);
                         });
        note(groups, &GroupEvents::didReceiveApplyToJoinGroup, "applies");
        note(groups, &GroupEvents::didReceiveAcceptApplyToJoinGroup, "accepted");
        note(groups, &GroupEvents::didReceiveRejectApplyToJoinGroupFrom, "rejected");
        become(rain);
    }

    QString found(CPGroupStyleSetting setting, const QStringList &invitees = {})
    {
        const auto [group, error] = groups.createGroupWithSubject("数学", "每天一题", invitees, "来吧", setting);
        EXPECT_EQ(codeOf(error), 0);
        return group ? group->groupId : QString();
    }
};

TEST_F(Groups, AreOfTheStyleThatTheyWereFoundedWithAlsoAfterACrashOfTheServer)
{
    QMap<QString, CPGroupStyle> founded;
    for (const CPGroupStyle style : {OwnerInvites, MembersInvite, ApprovalJoin, FreeJoin})
        founded[found({style, 7})] = style;
    founded[groups.createAnonymousGroupWithSubject("数学", "狐狸", {Anonymous, 7}).value->groupId] = Anonymous;
    EXPECT_EQ(codeOf(groups.createGroupWithSubject("满", {}, {ming, third, rain}, {}, {FreeJoin, 2}).error), 500);

    chat.logoffWithUnbindDeviceToken(false);
    EXPECT_THAT(groups.groupList(), IsEmpty());
    service.chatServer().kill();
    ASSERT_EQ(service.startChat(), std::nullopt);
    become(rain);
    EXPECT_EQ(groups.groupList().size(), 5);
    EXPECT_EQ(groups.fetchMyGroupsList().value.size(), 7) << "with the class and the course";
    for (const auto &[id, style] : founded.asKeyValueRange()) {
        const CPGroupPtr group = groups.fetchGroupInfo(id).value;
        ASSERT_TRUE(group);
        EXPECT_EQ(group->groupSetting().groupStyle, style);
        EXPECT_EQ(group->groupSetting().groupMaxUsersCount, 7);
        EXPECT_EQ(group->groupSubject(), "数学");
        group->info = CPGroupInfo();
        EXPECT_EQ(codeOf(CPGroupInternal(engine.rooms, group).fetchRoomInfoWithOccupants(true)), 0);
        EXPECT_EQ(group->groupSetting().groupStyle, style) << "as the room itself tells it";
        EXPECT_THAT(group->occupants(), ElementsAre(rain));
    }
    EXPECT_EQ(groups.fetchAllPublicGroups().value.size(), 5);
    const auto first = groups.fetchPublicGroupsFromServerWithCursor({}, 3).value;
    EXPECT_EQ(groups.fetchPublicGroupsFromServerWithCursor(first.cursor, 3).value.list.size(), 2);
    EXPECT_EQ(engine.rooms.fetchAllPublicRoomList().value.size(), 5);
    EXPECT_EQ(engine.rooms.fetchMyRoomsList().value.size(), 7);
    EXPECT_EQ(engine.rooms.fetchAllChatroomsList().value.size(), 2);
    EXPECT_FALSE(engine.rooms.checkRoomExistency("9"));
}

TEST_F(Groups, ThoseWhoWereOfflineLearnOfInvitationMessagesRemovalAndTheEnd)
{
    const QString id = found({OwnerInvites}, {ming, third});
    EXPECT_EQ(codeOf(groups.changeGroupSubject("几何", id).error), 0);
    EXPECT_EQ(say(id, inGroup), 0);
    EXPECT_EQ(codeOf(groups.leaveGroup(id).error), 1008);

    become(ming);
    EXPECT_TRUE(tells("in 几何"));
    EXPECT_EQ(heard()->groupSenderName(), rain);
    EXPECT_EQ(codeOf(groups.changeGroupSubject("我的", id).error), 1008);
    EXPECT_EQ(codeOf(groups.addOccupants({"stu10004"}, id, {}).error), 1024);
    EXPECT_EQ(codeOf(groups.destroyGroup(id).error), 1008);
    EXPECT_TRUE(groups.blockGroup(id).value->isBlocked());
    EXPECT_EQ(codeOf(groups.blockOccupants({third}, id).error), 1008) << "silence gives no powers";
    EXPECT_EQ(codeOf(groups.removeOccupants({third}, id).error), 405);

    become(third);
    EXPECT_TRUE(tells("in 几何"));
    EXPECT_EQ(say(id, inGroup, "unheard"), 0);

    become(rain);
    EXPECT_EQ(heard()->groupSenderName(), third);
    EXPECT_THAT(groups.fetchOccupantList(id).value, ElementsAre(rain, third, ming));
    EXPECT_EQ(codeOf(groups.blockOccupants({third}, id).error), 0);
    EXPECT_THAT(groups.fetchGroupBansList(id).value, ElementsAre(third));

    become(third);
    EXPECT_TRUE(tells("out1 几何"));
    EXPECT_FALSE(chat.conversations.conversationForChatter({id, inGroup}));
    EXPECT_EQ(say(id, inGroup), 1008);

    become(ming);
    EXPECT_TRUE(groups.fetchGroupInfo(id).value->isBlocked());
    EXPECT_EQ(chat.conversations.conversationForChatter({id, inGroup})->latestMessage()->groupSenderName(), rain);

    become(rain);
    groups.asyncDestroyGroup(id);
    EXPECT_TRUE(tells("out3 几何"));
    become(ming);
    EXPECT_TRUE(tells("out3 几何"));
    EXPECT_THAT(store.groups.fetchAllGroupsForAccount(ming), IsEmpty());
    EXPECT_THAT(told, IsEmpty());
}

TEST_F(Groups, WhoWasInvitedAndRemovedAgainWhileOfflineStaysOutOfAnOpenOne)
{
    const QString id = found({FreeJoin}, {ming});
    EXPECT_EQ(codeOf(groups.removeOccupants({ming}, id).error), 0);
    become(ming);
    EXPECT_TRUE(tells("in 1008"));
    EXPECT_THAT(groups.fetchOccupantList(id).value, ElementsAre(rain));
}

TEST_F(Groups, WhoeverShowsOneHearsOfItsNewNameAndItsEndAfterWhoeverAskedForThem)
{
    QObject::connect(&groups, &GroupEvents::groupDidUpdateInfo, &listener,
                     [this](const CPGroupResult &group) { told << "named " + group.value->groupSubject(); });
    const auto asked = [this](const CPGroupResult &) { told << "asked"; };
    const QString id = found({OwnerInvites});
    groups.asyncChangeGroupSubject("几何", id, &listener, asked);
    ASSERT_TRUE(reaches(told, 2));
    groups.asyncDestroyGroup(id, &listener, asked);
    ASSERT_TRUE(reaches(told, 4));
    EXPECT_THAT(told, ElementsAre("asked", "named 几何", "asked", "out3 几何"));
}

TEST_F(Groups, AMemberHearsOfANewNameWithTheListOfGroups)
{
    QObject::connect(&groups, &GroupEvents::groupDidUpdateInfo, &listener,
                     [this](const CPGroupResult &group) { told << "named " + group.value->groupSubject(); });
    const QString id = found({OwnerInvites}, {ming});
    become(ming);
    ASSERT_TRUE(tells("in 数学"));

    ObservedLink owner;
    ASSERT_EQ(logInBeside(owner, rain), 0);
    const XMPPRoom room(id);
    bool isRenamed = false;
    owner.request(room.fetchConfigurationForm(), &owner.listener, [&](const XMPPElement &form) {
        owner.request(room.configureRoomUsingOptions(form, {{"muc#roomconfig_roomname", "几何"}}), &owner.listener,
                      [&](const XMPPElement &answer) { isRenamed = answer.type() == u"result"; });
    });
    ASSERT_TRUE(waitFor([&] { return isRenamed; }));
    for (int round = 0; round < 2; ++round)
        EXPECT_FALSE(groups.fetchMyGroupsList().error);
    EXPECT_TRUE(tells("named 几何"));
    settle();
    EXPECT_THAT(told, IsEmpty()) << "only a new name is news";
}

TEST_F(Groups, AnApplicantWaitsForTheOwnerAndAnOpenGroupHasItsLimit)
{
    const QString approved = found({ApprovalJoin, 2}), open = found({FreeJoin, 2});
    for (const QString &account : {ming, third}) {
        become(account);
        settle();
        QSignalSpy lists(&groups, &GroupEvents::didUpdateGroupList);
        EXPECT_EQ(codeOf(groups.joinPublicGroup(approved).error), 1020);
        EXPECT_TRUE(waitFor([&] { return !lists.isEmpty(); })) << "who has looked meanwhile took it for joined";
        EXPECT_EQ(codeOf(groups.applyJoinPublicGroup(approved, "数学", "请").error), 0);
        EXPECT_EQ(codeOf(groups.joinPublicGroup(open).error), account == ming ? 0 : 500);
        EXPECT_EQ(codeOf(groups.joinPublicGroup("9").error), 404);
    }
    EXPECT_THAT(groups.groupList(), IsEmpty());
    EXPECT_EQ(codeOf(groups.searchPublicGroupWithGroupId("3001").error), 404);

    become(rain);
    EXPECT_TRUE(tells("applies " + approved) && tells("applies " + approved));
    EXPECT_EQ(codeOf(groups.acceptApplyJoinGroup(approved, "数学", ming)), 0);
    EXPECT_EQ(codeOf(groups.rejectApplyJoinGroup(approved, "数学", ming, {})), 1019) << "an acceptance stands";
    EXPECT_EQ(codeOf(groups.acceptApplyJoinGroup(approved, "数学", ming)), 0) << "also when the group is full by now";
    EXPECT_EQ(codeOf(groups.rejectApplyJoinGroup(approved, "数学", third, "满了")), 0);
    EXPECT_EQ(codeOf(groups.removeOccupants({ming}, open).error), 0);

    become(third);
    EXPECT_TRUE(tells("rejected " + rain));
    become(ming);
    EXPECT_TRUE(tells("accepted " + approved) && tells("out1 数学"));
    EXPECT_THAT(idsOf(groups.groupList()), ElementsAre(approved));
    EXPECT_EQ(codeOf(groups.blockGroup(approved).error), 0);
    EXPECT_EQ(codeOf(groups.leaveGroup(approved).error), 0);
    EXPECT_THAT(idsOf(groups.fetchMyGroupsList().value), ElementsAre("3003"));
}

TEST_F(Groups, WhoHasAppliedOnAnotherDeviceIsLetInHereAndToldOnce)
{
    const QString id = found({ApprovalJoin});
    become(ming);
    ObservedLink owner;
    ASSERT_EQ(logInBeside(owner, rain), 0);
    owner.send(XMPPRoom(id).changeAffiliation("member", {ming}));
    for (int answers = 0; answers < 2; ++answers)
        owner.send(MembershipMessage::acceptance(owner.myJID(), id, "数学", ming));
    EXPECT_TRUE(tells("accepted " + id));
    EXPECT_THAT(idsOf(groups.groupList()), ElementsAre(id));
    EXPECT_EQ(say(id, inGroup), 0);
    workerPool()->waitForDone();
    settle();
    EXPECT_THAT(told, IsEmpty());
}

TEST_F(Groups, AnAnonymousOneShowsNicknamesOnly)
{
    const QString id = groups.createAnonymousGroupWithSubject("树洞", "fox", {}).value->groupId;
    become(ming);
    EXPECT_EQ(codeOf(groups.joinAnonymousPublicGroup(id, "fox").error), 409);
    EXPECT_EQ(codeOf(groups.joinAnonymousPublicGroup(id, "Fox").error), 409) << "it would get what is written to fox";
    EXPECT_EQ(codeOf(groups.joinAnonymousPublicGroup(id, "owl").error), 0);
    become(ming);
    EXPECT_EQ(groups.fetchGroupInfo(id).value->occupantWithUsername(ming)->nickname, "owl");

    ObservedLink founder;
    ASSERT_EQ(logInBeside(founder, rain), 0);
    EXPECT_EQ(say(id, inGroup), 0);
    // As on a device that has only the list of groups.
    CPGroup::groupWithId(id)->info.change([](CPGroupInfo &info) { info.occupants.clear(); });
    EXPECT_EQ(say(id, inGroup), 0);
    EXPECT_EQ(codeOf(groups.blockGroup(id).error) + codeOf(groups.unblockGroup(id).error) + say(id, inGroup), 0);
    ASSERT_TRUE(reaches(founder.chats, 3));
    for (const XMPPChatdata &heard : founder.chats) {
        EXPECT_EQ(heard.anonymousNick, "owl");
        EXPECT_FALSE(heard.rawMessage.contains(ming));
    }
}

TEST_F(Groups, ANicknameIsAskedOfWhoeverListens)
{
    EXPECT_THAT(groups.nickFromDelegateForAccount(rain, {}).toStdString(), testing::MatchesRegex("[a-z0-9<>!]{6}"));
    QObject::connect(&groups, &GroupEvents::nicknameForAccount, &listener,
                     [](const QString &account, const CPGroupPtr &, QString *nick) { *nick = account.right(2); });
    EXPECT_EQ(groups.nickFromDelegateForAccount(rain, {}), "01");
}

TEST_F(Groups, AnInvitationIsToldWhenItIsNotAcceptedByItselfAndSoIsADecline)
{
    note(groups, &GroupEvents::didReceiveGroupInvitationFrom, "invited");
    QObject::connect(&groups, &GroupEvents::didReceiveGroupRejectFrom, &listener,
                     [this](const QString &, const QString &name, const QString &reason) { told << name + reason; });
    const QString id = found({OwnerInvites}, {ming, third});
    ObservedLink invitee;
    ASSERT_EQ(logInBeside(invitee, third), 0);
    const XMPPElement decline = XMPPElement("decline").set("to", address(rain)).addText("reason", " 没空");
    invitee.send(XMPPElement::message({}, XMPPRoom(id).roomJID.bare()).add(XMPPElement("x", muc::user).add(decline)));
    EXPECT_TRUE(tells(third + " 没空"));

    chat.options.setIsAutoAcceptGroupInvitation(false);
    become(ming);
    EXPECT_TRUE(tells("invited " + id));
    EXPECT_THAT(groups.groupList(), IsEmpty());
    chat.options.setIsAutoAcceptGroupInvitation(true);
}

TEST_F(Groups, AMessageOfAGroupThatWasJoinedElsewhereBringsTheGroup)
{
    become("stu10004");
    EXPECT_EQ(say("3001", inGroup, "1") + say("3001", inGroup, "2"), 0);
    become(rain);
    EXPECT_EQ(bodyOf<CPTextMessageBody>(heard()).text, "1");
    EXPECT_EQ(bodyOf<CPTextMessageBody>(heard()).text, "2");
    EXPECT_THAT(idsOf(groups.groupList()), ElementsAre("3001"));
}

TEST_F(Groups, AChatRoomIsHeardWhileOneIsInItAlsoAfterAReconnection)
{
    QObject::connect(&chatrooms, &CPChatroomManager::occupantDidJoin, &listener,
                     [this](const CPChatroomPtr &, const QString &name) { told << "comes " + name; });
    QObject::connect(&chatrooms, &CPChatroomManager::beKickedOutFromChatroom, &listener,
                     [this](const CPChatroomPtr &, auto reason) { told << "lost " + QString::number(int(reason)); });
    EXPECT_EQ(chatrooms.fetchChatroomsFromServerWithCursor({}, 1).value.list.size(), 2);
    EXPECT_EQ(codeOf(chatrooms.leaveChatroom("4001").error), 1045);
    EXPECT_EQ(codeOf(chatrooms.joinChatroom("4001").error), 0);

    ObservedLink teacher;
    const XMPPRoom room("4001");
    ASSERT_EQ(logInBeside(teacher, "tea20001"), 0);
    teacher.send(room.joinRoomUsingNickname("headmaster"));
    EXPECT_TRUE(tells("comes tea20001"));
    EXPECT_THAT(chatrooms.fetchOccupantsForChatroom("4001", {}, 0).value.list, ElementsAre(rain, "tea20001"));
    EXPECT_EQ(say("4001", inRoom), 0);
    EXPECT_TRUE(reaches(teacher.chats, 1) && teacher.chats[0].isChatroom);

    // What is written without a link waits until the room has let the account in again.
    chat.link.scheduleReconnect();
    ASSERT_TRUE(waitFor([&] { return !chat.isConnected(); }));
    settle();
    const CPMessagePtr written = messageTo("4001");
    written->messageType = inRoom;
    chat.asyncSendMessage(written);
    chat.link.tryReconnect();
    EXPECT_EQ(outcomeOf(written), 0);
    EXPECT_THAT(told, IsEmpty()) << "who is inside already does not come";
    teacher.send(room.sendMessageWithBody(R"({"from":"x","to":"4001","bodies":[{"type":"txt","msg":"安静"}]})"));
    EXPECT_EQ(heard()->groupSenderName(), "tea20001");

    teacher.send(room.kickOccupants({rain}));
    EXPECT_TRUE(tells("lost 1"));
    EXPECT_EQ(codeOf(chatrooms.joinChatroom("4001").error) + codeOf(chatrooms.leaveChatroom("4001").error), 0);
    EXPECT_EQ(say("4001", inRoom), 1008);
    EXPECT_EQ(codeOf(chatrooms.joinChatroom("4001").error), 0);
    teacher.send(room.destroyRoom());
    EXPECT_TRUE(tells("lost 2"));
    EXPECT_THAT(store.chatrooms.fetchAllChatroomsForAccount(rain), IsEmpty());
}

}
