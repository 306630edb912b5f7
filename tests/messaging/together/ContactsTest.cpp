#include "messaging/group/XMPPRoom.h"
#include "tests/messaging/together/Together.h"

namespace {

class Contacts : public Together
{
protected:
    Contacts()
    {
        note(contacts, &CPBuddyManager::didReceiveBuddyRequest, "asks");
        note(contacts, &CPBuddyManager::didAcceptedByBuddy, "accepted by");
        note(contacts, &CPBuddyManager::didRejectedByBuddy, "rejected by");
        note(contacts, &CPBuddyManager::didAcceptBuddySucceed, "mutual");
        note(contacts, &CPBuddyManager::didRemovedByBuddy, "removed by");
    }

    QStringList fetched()
    {
        QStringList names;
        for (const CPBuddy &buddy : contacts.fetchBuddyList().value)
            names << buddy.username;
        return names;
    }
};

TEST_F(Contacts, AreAskedForAcceptedRefusedAndRemoved)
{
    const QString man = "stu10004";
    become(third);
    EXPECT_THAT(fetched(), IsEmpty());
    EXPECT_EQ(codeOf(contacts.addBuddy(man, "你好")), 0);
    EXPECT_THAT(fetched(), IsEmpty());

    become(man);
    EXPECT_TRUE(tells("asks " + third));
    EXPECT_THAT(fetched(), ElementsAre(rain)) << "a friend at the service";
    EXPECT_EQ(codeOf(contacts.acceptBuddyRequest(third)), 0);
    EXPECT_TRUE(tells("mutual " + third));

    become(third);
    EXPECT_TRUE(tells("accepted by " + man) && tells("mutual " + man));
    EXPECT_THAT(fetched(), ElementsAre(man));

    ObservedLink other;
    ASSERT_EQ(logInBeside(other, ming), 0);
    EXPECT_EQ(codeOf(contacts.addBuddy(ming, {})), 0);
    EXPECT_THAT(fetched(), ElementsAre(man));
    other.send(XMPPElement::presence("unsubscribed", address(third)));
    EXPECT_TRUE(tells("rejected by " + ming) && tells("removed by " + ming));

    become(man);
    EXPECT_THAT(fetched(), UnorderedElementsAre(rain, third)) << "the service knows of it too";
    EXPECT_EQ(codeOf(contacts.removeBuddy(third, true)), 0);
    EXPECT_THAT(fetched(), ElementsAre(rain));
    become(third);
    EXPECT_THAT(fetched(), IsEmpty());
    EXPECT_THAT(told, IsEmpty());
}

TEST_F(Contacts, TheRosterKnowsTheirGroupsAndWhereTheyAre)
{
    ObservedLink link;
    XMPPRoster roster(link);
    QList<XMPPRoster::Groups> updates;
    QObject::connect(&roster, &XMPPRoster::didUpdateGroupList, &listener, [&](const auto &now) { updates << now; });
    ASSERT_EQ(logInBeside(link, "stu10004"), 0);
    EXPECT_EQ(codeOf(roster.fetchRoster({})), 0);
    ASSERT_TRUE(waitFor([&] { return !roster.buddyGroupList().isEmpty(); }));
    roster.addUser(third, {"同学"}, {});
    ASSERT_TRUE(reaches(updates, 1));
    EXPECT_EQ(updates[0], (XMPPRoster::Groups{{"default", {rain}}, {"同学", {third}}}));

    ObservedLink phone;
    ASSERT_EQ(logInBeside(phone, third), 0);
    const auto known = [&] { return roster.buddyData(third).value_or(XMPPBuddyData()); };
    EXPECT_FALSE(known().isOnline);
    phone.send(XMPPElement::presence({}, address("stu10004")).addText("priority", "5"));
    EXPECT_TRUE(waitFor([&] { return known().isOnline; }));
    EXPECT_EQ(known().resource, phone.myJID().resource());
    EXPECT_GT(known().lastResourceUpdateTime, 0);

    QByteArray abilities;
    phone.request(XMPPElement::iq("get", link.myJID().full()).add(XMPPElement("query", muc::discoInfo)), &listener,
                  [&](const XMPPElement &answer) { abilities = answer.toXml(); });
    EXPECT_TRUE(waitFor([&] { return !abilities.isEmpty(); }));
    EXPECT_TRUE(abilities.contains("<feature var=\"http://jabber.org/protocol/muc\"/>")) << abilities.constData();

    roster.removeUser(third);
    EXPECT_TRUE(waitFor([&] { return roster.buddyGroupList()["同学"].isEmpty(); }));
    link.queue().sync([] {});
}

TEST_F(Contacts, ABlockHoldsWhileItsOwnerIsOfflineAndIsAddedToTheServersList)
{
    constexpr auto privately = CPMessageType::Chat;
    become(rain);
    EXPECT_EQ(codeOf(contacts.unblockBuddy(ming)), 0);
    EXPECT_EQ(codeOf(contacts.blockBuddy(ming, CPRelationship::From)), 0);
    EXPECT_EQ(codeOf(contacts.blockBuddy(ming, CPRelationship::Both)), 1037);
    EXPECT_EQ(say(ming, privately), 0);
    become(rain);
    EXPECT_EQ(codeOf(contacts.blockBuddy(third, CPRelationship::Both)), 0);
    EXPECT_THAT(contacts.blockedList(), ElementsAre(ming, third));

    become(ming);
    EXPECT_THAT(contacts.blockedList(), IsEmpty());
    EXPECT_EQ(say(rain, privately), 1017);

    become(rain);
    EXPECT_EQ(codeOf(contacts.unblockBuddy(ming)) + codeOf(contacts.unblockBuddy(third)), 0);
    EXPECT_THAT(contacts.fetchBlockedList().value, IsEmpty());
    become(ming);
    EXPECT_EQ(say(rain, privately), 0);
}

}
