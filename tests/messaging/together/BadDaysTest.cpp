#include "messaging/group/CPGroupInternal.h"
#include "tests/messaging/together/Scripted.h"

#include <QRegularExpression>

namespace {

using GroupsOnBadDays = GroupsAtAScriptedServer;

TEST_F(GroupsOnBadDays, OnlyTheRoomAndItsOwnerAreObeyed)
{
    QSignalSpy acceptances(&groups, &GroupEvents::didReceiveAcceptApplyToJoinGroup);
    QSignalSpy applications(&groups, &GroupEvents::didReceiveApplyToJoinGroup);
    const QString kick = "<decline type='beKick' from='" + room("3001") + "'/>";
    const QString removal = "<status code='110'/><status code='307'/>", stranger = address(third);
    peer.say(notice(stranger, kick));
    peer.say(notice(stranger, "<accept to='" + room("3003") + "' from='" + address("tea20002") + "'/>"));
    peer.say(notice(stranger, "<accept to='" + room("9") + "'/>"));
    for (const char *notOwned : {"3002", "9"})
        peer.say(notice(stranger, "<apply to='" + room(notOwned) + "'/>"));
    peer.say(notice(address("3001"), removal));
    peer.say(notice(room("3003") + "/" + third, "<invite/>"));
    peer.say(notice(room("3001"), removal + "<item><actor nick='" + rain + "'/></item>"));
    say(push(ming, "remove").set("from", stranger));
    say(XMPPElement::presence("subscribe").set("from", stranger).addText("status", "[resp:true]"));
    const XMPPElement list = XMPPElement("query", "jabber:iq:privacy").add(XMPPElement("list").set("name", "special"));
    say(XMPPElement::iq("set", {}, "forged").set("from", stranger).add(list));
    catchUpWithWorkers();
    expectAllAsBefore();
    EXPECT_TRUE(acceptances.isEmpty());
    EXPECT_TRUE(applications.isEmpty());
    for (const XMPPElement &iq : peer.stanzas("iq"))
        EXPECT_TRUE(iq.type() == u"error" || !iq.child("query").has("list")) << "the block list is read";
    EXPECT_FALSE(peer.heard().contains("subscribed"));

    QSignalSpy lists(&groups, &GroupEvents::didUpdateGroupList);
    peer.say(notice(address("tea20001"), kick));
    peer.say(notice(room("3002") + "/" + rain, removal));
    catchUpWithWorkers();
    EXPECT_THAT(groups.groupList(), IsEmpty());
    EXPECT_EQ(lists.size(), 2) << "each loss is told once";
}

TEST_F(GroupsOnBadDays, AReplyWithoutDataChangesNothingAndARepeatedCursorEndsTheList)
{
    service.serve(restPath("users/" + rain + "/joined_chatgroups"), [](auto &) { return service::json({{"a", 1}}); });
    service.serve(restPath("publicchatgroups"), [](auto &) {
        return service::json({{"data", QJsonArray{QJsonObject{{"id", "7"}}}}, {"cursor", "5"}});
    });
    EXPECT_EQ(groups.fetchMyGroupsList().value.size(), 2);
    EXPECT_THAT(idsOf(groups.fetchAllPublicGroups().value), ElementsAre("7"));
    EXPECT_TRUE(groups.fetchGroupInfo("3003").value);
    expectAllAsBefore();
}

TEST_F(GroupsOnBadDays, SilenceAndACutLinkEndEachOperationWithItsError)
{
    groups.fetchGroupInfo("3001");
    const std::pair<std::function<CPOutcome()>, int> operations[] = {
        {[&] { return groups.createPrivateGroupWithSubject("新", {}, {}, {}).error; }, 1003},
        {[&] { return groups.joinPublicGroup("3003").error; }, 1003},
        {[&] { return groups.leaveGroup("3001").error; }, 1003},
        {[&] { return groups.changeGroupSubject("新", "3002").error; }, 1003},
        {[&] { return engine.chatrooms.joinChatroom("4001").error; }, 1003},
        {[&] { return contacts.fetchBuddyList().error; }, 1003},
        {[&] { return contacts.blockBuddy(third, CPRelationship::Both); }, 1039},
    };
    for (const bool isCut : {false, true}) {
        const auto asked = [&] { return peer.stanzas("presence").size() + peer.stanzas("iq").size(); };
        const qsizetype before = asked();
        QMap<int, qint64> codes, expected;
        for (const auto &[operation, code] : operations) {
            const int index = int(expected.size());
            expected[index] = isCut ? code : 1004;
            inBackground(operation, &listener, [&, index](const CPOutcome &error) { codes[index] = codeOf(error); });
        }
        ASSERT_TRUE(waitFor([&] { return asked() >= before + expected.size(); }));
        EXPECT_EQ(codeOf(contacts.fetchBlockedList().error), 1009);
        if (isCut)
            cutLink();
        else
            Clock::advance(41s);
        ASSERT_TRUE(waitFor([&] { return codes.contains(5); })) << "before the roster counts as up to date";
        ASSERT_TRUE(runClockUntil([&] { return codes.size() == expected.size(); }, isCut ? 0s : 10s));
        EXPECT_EQ(codes, expected);
        expectAllAsBefore();
        EXPECT_EQ(engine.chatrooms.joinedChatrooms().size(), isCut) << "entered once the link is back";
    }
}

// The server takes everything and answers only what leads up to it.
class LostAnswers : public GroupsAtAScriptedServer
{
protected:
    LostAnswers()
    {
        peer.answerWith([](const XMPPElement &stanza) {
            const XMPPElement &query = stanza.child("query", muc::owner);
            if (stanza.has("join"))
                return stanza.to().bare() == room("3003") ? QByteArray() : consent(stanza);
            if (stanza.has("create"))
                return XMPPElement::presence()
                    .set("from", stanza.attribute("to"))
                    .add(XMPPElement("x", muc::user).add(XMPPElement("status").set("code", "201")))
                    .toXml();
            if (!query || stanza.type() != u"get")
                return QByteArray();
            const XMPPElement name = XMPPElement("field").set("var", "muc#roomconfig_roomname").addText("value", {});
            return XMPPElement::iq("result", {}, stanza.id())
                .set("from", stanza.attribute("to"))
                .add(XMPPElement("query", muc::owner).add(XMPPElement("x", muc::forms).add(name)))
                .toXml();
        });
    }

    QString newGroup() const
    {
        const auto isNew = [](const XMPPElement &presence) { return presence.has("create"); };
        const QList<XMPPElement> presences = peer.stanzas("presence");
        return CPUsernameConverter::key2GroupId(std::ranges::find_if(presences, isNew)->to().bare());
    }

    // What the service then says of a group.
    void serveGroup(const QString &id, const QString &name, const QJsonArray &people)
    {
        const QJsonObject group{{"groupid", id}, {"groupname", name}, {"owner", people[0].toObject()["owner"]}};
        service.serve(restPath("chatgroups/" + id), [=](auto &) {
            return service::json({{"data", QJsonArray{group}}});
        });
        service.serve(restPath("chatgroups/" + id + "/users"), [=](auto &) {
            return service::json({{"data", people}});
        });
    }
};

TEST_F(LostAnswers, WhatTheServiceShowsIsDone)
{
    const QJsonObject teacher{{"owner", "tea20001"}}, self{{"member", rain}};
    groups.fetchGroupInfo("3002");
    start("rename", [&] { return groups.changeGroupSubject("新", "3001").error; });
    start("leave", [&] { return groups.leaveGroup("3002").error; });
    start("join", [&] { return groups.joinAnonymousPublicGroup("3003", "狐狸").error; });
    start("found", [&] { return groups.createPrivateGroupWithSubject("球队", {}, {}, {}).error; });
    ASSERT_TRUE(hears("type=\"submit\"", 2) && hears("affiliation=\"none\"") && hears("<join", 3));
    const QString founded = newGroup();
    serveGroup("3001", "新", {teacher, self});
    serveGroup("3002", "课外阅读", {teacher});
    serveGroup("3003", "课", {teacher, self});
    serveGroup(founded, "球队", {QJsonObject{{"owner", rain}}});
    cutLink();
    for (const char *change : {"rename", "leave", "join", "found"})
        EXPECT_EQ(endOf(change), 0) << change;
    EXPECT_THAT(idsOf(groups.groupList()), UnorderedElementsAre("3001", "3003", founded));
    EXPECT_EQ(CPGroup::groupWithId("3001")->groupSubject(), "新");
    EXPECT_EQ(CPGroup::groupWithId("3003")->info().occupants[rain], "狐狸") << "or the room would read the own name";
}

TEST_F(LostAnswers, WhatNeedsTheLinkGoesOnWhenItIsBack)
{
    const auto blockOnly = [this](const QByteArray &items) {
        peer.answerWith([=](const XMPPElement &stanza) {
            if (!stanza.has("query", "jabber:iq:privacy"))
                return consent(stanza);
            return stanza.type() == u"set" ? QByteArray()
                                           : "<iq type='result' id='" + stanza.id().toUtf8()
                    + "'><query xmlns='jabber:iq:privacy'><list name='special'>" + items + "</list></query></iq>";
        });
    };
    start("found", [&] { return groups.createPrivateGroupWithSubject("球队", {}, {ming}, {}).error; });
    ASSERT_TRUE(hears("type=\"submit\""));
    const QString founded = newGroup();
    serveGroup(founded, "球队", {QJsonObject{{"owner", rain}}});
    blockOnly({});
    start("block", [&] { return contacts.blockBuddy(third, CPRelationship::Both); });
    ASSERT_TRUE(hears("action=\"deny\""));
    cutLink();
    blockOnly("<item type='jid' value='" + address(third).toUtf8() + "' action='deny' order='2'/>");
    restoreLink();
    EXPECT_EQ(endOf("block"), 0);
    EXPECT_EQ(endOf("found"), 0);
    EXPECT_THAT(CPGroup::groupWithId(founded)->occupants(), ElementsAre(rain, ming));
}

TEST_F(LostAnswers, ANameIsChangedBackAlsoWhenNobodyCouldSayWhatBecameOfTheNewOne)
{
    const QString before = CPGroup::groupWithId("3001")->groupSubject();
    service.fail(restPath("chatgroups/3001"), Failure::hangUp());
    start("rename", [&] { return groups.changeGroupSubject("新", "3001").error; });
    ASSERT_TRUE(hears("type=\"submit\""));
    cutLink();
    ASSERT_TRUE(runClockUntil([&] { return ended.contains("rename"); }, 1s));
    EXPECT_EQ(ended["rename"], 1003);
    restoreLink();
    start("back", [&] { return groups.changeGroupSubject(before, "3001").error; });
    EXPECT_TRUE(hears("type=\"submit\"", 2));
}

TEST_F(GroupsOnBadDays, WhatHasChangedWithoutALinkIsFetchedWhenItIsBack)
{
    chat.options.setIsAutoFetchBuddyList(true);
    cutLink();
    service.serve(restPath("users/" + rain + "/joined_chatgroups"), [](auto &) {
        return service::json({{"data", QJsonArray{QJsonObject{{"id", "3003"}}}}});
    });
    peer.answerWith([](const XMPPElement &iq) {
        const bool isForRoster = iq.type() == u"get" && iq.has("query", "jabber:iq:roster");
        return (isForRoster ? push(third, "both") : XMPPElement("iq")).set("type", "result").set("id", iq.id()).toXml();
    });
    QSignalSpy losses(&groups, &GroupEvents::didLeaveGroup);
    restoreLink();
    EXPECT_TRUE(waitFor([&] { return idsOf(groups.groupList()) == QStringList{"3003"}; }));
    EXPECT_TRUE(losses.isEmpty()) << "he may have left on another device";
    for (int time = 0; time < 2; ++time)
        peer.say(notice(room("3001"), "<status code='110'/><status code='307'/>"));
    catchUpWithWorkers();
    EXPECT_EQ(losses.size(), 1) << "who was removed hears of it, however long that has waited at the server";
    EXPECT_TRUE(waitFor([&] { return contacts.buddyList() == QList{CPBuddy{third}}; }));
    chat.options.setIsAutoFetchBuddyList(false);
}

TEST_F(GroupsOnBadDays, OnlyOnesOwnAffiliationSilencesAndARemovalAfterAFailedExitIsARemoval)
{
    peer.answerWith(consent);
    const CPGroupPtr group = groups.fetchGroupInfo("3001").value;
    EXPECT_EQ(codeOf(groups.blockGroup("3001").error), 0);
    EXPECT_EQ(codeOf(CPGroupInternal(engine.rooms, group).invite({third}, {})), 0);
    EXPECT_TRUE(group->info().isShieldGroup);

    peer.answerWith([](auto &iq) { return consent(iq).replace("result", "error"); });
    EXPECT_TRUE(groups.leaveGroup("3001").error);
    expectAllAsBefore();
    QSignalSpy leaves(&groups, &GroupEvents::didLeaveGroup);
    peer.say(notice(room("3001"), "<status code='110'/><status code='321'/>"));
    catchUpWithWorkers();
    ASSERT_EQ(leaves.size(), 1);
    EXPECT_EQ(leaves[0][1].value<CPGroupLeaveReason>(), CPGroupLeaveReason::BeRemoved);
}

TEST_F(GroupsOnBadDays, AnInvitationWhoseJoinIsNotAnsweredCountsAndOneThatIsRefusedDoesNot)
{
    QList<qint64> codes;
    QObject::connect(&groups, &GroupEvents::didAcceptInvitationFromGroup, &listener,
                     [&](const CPGroupResult &result) { codes << codeOf(result.error); });
    peer.say(notice(room("3003"), "<invite/>"));
    ASSERT_TRUE(hears("<join"));
    peer.say("<presence type='error' from='" + room("3003").toUtf8() + "/x'><join/><error code='407'/></presence>");
    ASSERT_TRUE(reaches(codes, 1));
    expectAllAsBefore();

    peer.say(notice(room("3003"), "<invite/>"));
    ASSERT_TRUE(hears("<join", 2) && runClockUntil([&] { return codes.size() == 2; }, 10s));
    EXPECT_THAT(codes, ElementsAre(1020, 1004));
    EXPECT_TRUE(store.groups.fetchGroupForID("3003"));
}

TEST_F(GroupsOnBadDays, AnAcceptedApplicationCountsOnlyIfTheRoomDoesNotRefuse)
{
    QList<qint64> codes;
    QObject::connect(&groups, &GroupEvents::didReceiveAcceptApplyToJoinGroup, &listener,
                     [&](auto &, auto &, const CPOutcome &error) { codes << codeOf(error); });
    peer.answerWith(consent);
    EXPECT_EQ(codeOf(groups.applyJoinPublicGroup("3003", "课", {}).error), 0);
    peer.answerWith([](auto &) { return QByteArray(); });
    peer.say(notice(address("tea20002"), "<accept to='" + room("3003") + "'/>"));
    ASSERT_TRUE(hears("<join"));
    peer.say("<presence type='error' from='" + room("3003").toUtf8() + "/x'><join/><error code='407'/></presence>");
    ASSERT_TRUE(reaches(codes, 1));
    EXPECT_EQ(codes[0], 1020);
    expectAllAsBefore();
}

TEST_F(GroupsOnBadDays, ABlockKeepsAListThatWasNotReadYet)
{
    const QByteArray others = "<item type='jid' value='" + address(ming).toUtf8() + "' action='deny' order='7'/>";
    peer.answerWith([=](const XMPPElement &iq) {
        return "<iq type='result' id='" + iq.id().toUtf8() + "'><query xmlns='jabber:iq:privacy'><list name='special'>"
            + (iq.child("query").has("list") ? others : "") + "</list></query></iq>";
    });
    EXPECT_EQ(codeOf(contacts.blockBuddy("a/b", CPRelationship::Both)), errors::InvalidUsername.code);
    EXPECT_EQ(codeOf(contacts.blockBuddy(third, CPRelationship::Both)), 1032) << "this server never takes it";
    QStringList written;
    for (const XMPPElement &iq : peer.stanzas("iq"))
        for (const XMPPElement &item : iq.child("query").child("list").children)
            written << item.attribute("value") + item.attribute("order");
    EXPECT_THAT(written, ElementsAre(address(ming) + "7", address(third) + "8"));

    peer.answerWith([](const XMPPElement &iq) {
        return "<iq type='error' id='" + iq.id().toUtf8() + "'><error code='500'/></iq>";
    });
    QSignalSpy told(&contacts, &CPBuddyManager::didUpdateBlockedList);
    contacts.asyncFetchBlockedList();
    ASSERT_TRUE(waitFor([&] { return !told.isEmpty(); }));
    EXPECT_THAT(told[0][0].toStringList(), ElementsAre(ming)) << "a refusal empties no list";
}

TEST_F(GroupsOnBadDays, ARosterThatCannotBeStoredLeavesTheStoredContacts)
{
    ASSERT_TRUE(SqliteDatabase(store.dbPath())
                    .run("CREATE TRIGGER broken BEFORE INSERT ON Buddy BEGIN SELECT json('no'); END"));
    peer.answerWith([](const XMPPElement &iq) {
        XMPPElement roster = push(third, "both").set("type", "result").set("id", iq.id());
        roster.children[0].set("ver", "9");
        return roster.toXml();
    });
    EXPECT_EQ(codeOf(contacts.fetchBuddyList().error), 0);
    EXPECT_THAT(store.buddies.fetchBuddiesForLoginAccount(rain), ElementsAre(CPBuddy{ming}));
    EXPECT_NE(config.rosterVersion(), "9");
}

TEST_F(GroupsOnBadDays, NothingIsKeptOfListedGroups)
{
    const std::weak_ptr<CPGroup> listed = groups.fetchAllPublicGroups().value.last();
    const std::weak_ptr<CPChatroom> chatroom = chatrooms.fetchChatroomsFromServerWithCursor({}, 0).value.list.last();
    EXPECT_TRUE(listed.expired() && chatroom.expired());
}

TEST_F(GroupsOnBadDays, TheServiceKnowsRequestsByTheirForm)
{
    const XMPPRoom room("7");
    const std::pair<XMPPElement, const char *> forms[] = {
        {room.joinRoomUsingNickname("owl", XMPPElement("history"), "word"),
         R"(<presence to="G/owl"><x xmlns="MUC"><history/><password>word</password></x><join xmlns="MUC"/></presence>)"},
        {room.createRoomWithNickname("owl"),
         R"(<presence to="G/owl"><x xmlns="MUC"/><create xmlns="MUC"/></presence>)"},
        {room.kickOccupants({"bob"}),
         R"(<iq type="set" to="G" id="ID_chirpa_occupants_kick"><query xmlns="MUC#admin">)"
         R"(<item affiliation="none" jid="BOB"/><item role="none" jid="BOB"/></query></iq>)"},
        {room.fetchOccupantsByAffiliation("outcast", true),
         R"(<iq type="get" to="G" id="ID_fetch_list_by_affiliation_outcast_end"><query xmlns="MUC#admin">)"
         R"(<item affiliation="outcast"/></query></iq>)"},
        {room.sendApplyJoinFrom(XMPPJID("me@x/r"), "bob", "班", {}),
         R"(<message to="BOB" id="ID" from="me@x/r"><x xmlns="MUC#user"><apply to="G" from="me@x" toNick="班"/></x></message>)"},
        {MembershipMessage::acceptance(XMPPJID("me@x/r"), "7", "班", "bob"),
         R"(<message to="BOB" id="ID" from="me@x/r"><x xmlns="MUC#user"><accept to="G" from="me@x" fromNick="班">)"
         R"(<reason/></accept></x></message>)"},
    };
    for (const auto &[stanza, form] : forms) {
        QString xml = QString::fromUtf8(stanza.toXml()).replace('\'', '"');
        xml.replace("tovanijiaoyu#students_7@conference.localhost", "G")
            .replace("http://jabber.org/protocol/muc", "MUC");
        xml.replace("tovanijiaoyu#students_bob@localhost", "BOB").replace(QRegularExpression("[-0-9A-F]{36}"), "ID");
        EXPECT_EQ(xml, form);
    }
}

}
