#include "messaging/group/XMPPRoom.h"
#include "tests/messaging/together/Together.h"

#include <QRegularExpression>

namespace {

/// Rain is in the class, whose owner is tea20001, and has Ming as a contact.
class GroupsOnBadDays : public AtAScriptedServer
{
protected:
    GroupsOnBadDays()
    {
        EXPECT_TRUE(logIn().info);
        groups.fetchMyGroupsList();
        say(push(ming, "both"));
        catchUp();
    }

    static XMPPElement push(const QString &name, const char *subscription)
    {
        const XMPPElement item = XMPPElement("item").set("jid", address(name)).set("subscription", subscription);
        return XMPPElement::iq("set", {}, "push").add(XMPPElement("query", "jabber:iq:roster").add(item));
    }

    /// Nothing is under way for the groups any more.
    void catchUpWithWorkers()
    {
        catchUp();
        workerPool()->waitForDone();
        settle();
    }

    void expectAllAsBefore()
    {
        EXPECT_THAT(idsOf(groups.groupList()), UnorderedElementsAre("3001", "3002"));
        EXPECT_THAT(idsOf(store.groups.fetchAllGroupsForAccount(rain)), UnorderedElementsAre("3001", "3002"));
        EXPECT_THAT(contacts.buddyList(), ElementsAre(CPBuddy{ming}));
        EXPECT_THAT(store.buddies.fetchBuddiesForLoginAccount(rain), ElementsAre(CPBuddy{ming}));
    }

    CPGroupManager &groups = engine.groups;
    CPBuddyManager &contacts = engine.contacts;
};

TEST_F(GroupsOnBadDays, OnlyTheRoomAndItsOwnerAreObeyed)
{
    const auto message = [](const QString &from, const QString &payload) {
        return QString("<message type='notify' presence_type='unavailable' from='%1'><x xmlns='%2'>%3</x></message>")
            .arg(from, muc::user, payload)
            .toUtf8();
    };
    const auto room = [](const char *id) { return CPUsernameConverter::groupId2Key(id); };
    const QString kick = "<decline type='beKick' from='" + room("3001") + "'/>";
    const QString removal = "<status code='110'/><status code='307'/>", stranger = address(third);
    peer.say(message(stranger, kick));
    peer.say(message(stranger, "<accept to='" + room("3003") + "' from='" + address("tea20002") + "'/>"));
    peer.say(message(address("3001"), removal));
    peer.say(message(room("3003") + "/" + third, "<invite/>"));
    peer.say(message(room("3001"), removal + "<item><actor nick='" + rain + "'/></item>"));
    say(push(ming, "remove").set("from", stranger));
    say(XMPPElement::presence("subscribe").set("from", stranger).addText("status", "[resp:true]"));
    catchUpWithWorkers();
    expectAllAsBefore();
    EXPECT_FALSE(peer.heard().contains("subscribed"));

    peer.say(message(address("tea20001"), kick));
    peer.say(message(room("3002") + "/" + rain, removal));
    catchUpWithWorkers();
    EXPECT_THAT(groups.groupList(), IsEmpty());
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
    for (const bool isCut : {true, false}) {
        const auto asked = [&] { return peer.stanzas("presence").size() + peer.stanzas("iq").size(); };
        const qsizetype before = asked();
        QMap<int, qint64> codes, expected;
        for (const auto &[operation, code] : operations) {
            const int index = int(expected.size());
            expected[index] = isCut ? code : 1004;
            inBackground(operation, &listener, [&, index](const CPOutcome &error) { codes[index] = codeOf(error); });
        }
        ASSERT_TRUE(eventually([&] { return asked() >= before + expected.size(); }));
        EXPECT_EQ(codeOf(contacts.fetchBlockedList().error), 1009);
        isCut ? cutLink() : Clock::advance(41s);
        ASSERT_TRUE(eventually([&] { return codes.contains(5); })) << "before the roster counts as up to date";
        ASSERT_TRUE(eventually([&] { return codes.size() == expected.size(); }, isCut ? 0s : 10s));
        EXPECT_EQ(codes, expected);
        expectAllAsBefore();
        if (isCut) {
            restoreLink();
            catchUp();
        }
    }
    EXPECT_THAT(engine.chatrooms.joinedChatrooms(), IsEmpty());
}

TEST_F(GroupsOnBadDays, TheServiceKnowsRequestsByTheirForm)
{
    const XMPPRoom room("7");
    const std::pair<XMPPElement, const char *> forms[] = {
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
