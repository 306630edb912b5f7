#include "messaging/config/CPConfigManager.h"
#include "messaging/config/CPUsernameConverter.h"
#include "messaging/group/RoomRecords.h"

#include <gtest/gtest.h>

#include <QJsonDocument>

TEST(CPGroup, IsOneObjectForEachId)
{
    for (const char *id : {"", "a b", "a@b", "a#b", "a_b", "a\tb"})
        EXPECT_FALSE(CPGroup::groupWithId(id)) << id;
    CPGroupPtr group = CPGroup::groupWithId("17");
    ASSERT_TRUE(group);
    group->info.change([](CPGroupInfo &info) { info.owner = "olga"; });
    EXPECT_EQ(CPGroup::groupWithId("17"), group);
    group.reset();
    EXPECT_EQ(CPGroup::groupWithId("17")->info().owner, "");
}

TEST(CPGroupOccupantMap, SkipsWhoHasNoName)
{
    const auto occupants = occupantMapWithJSONString(R"([{"username":"u","nickname":"Fox"},{"nickname":"Owl"},7])");
    EXPECT_EQ(occupants, (CPGroupOccupantMap{{"u", "Fox"}}));
    EXPECT_EQ(occupantMapWithJSONString(occupantMapToJSONString(occupants)), occupants);
    EXPECT_TRUE(occupantMapWithJSONString("{").isEmpty());
}

TEST(XMPPRoomRoughInfo, TellsTheStyleFromTheRoomsFeatures)
{
    struct Case {
        const char *features;
        const char *description;
        int style;
    };
    for (const auto &[features, description, style] : {Case{"", "", 0},
                                                       {"muc_allowinvites", "true", 1},
                                                       {"muc_public muc_membersonly", "fun", 2},
                                                       {"muc_public muc_open", "True", 3},
                                                       {"muc_public muc_membersonly", "true", 4}}) {
        QString xml = "<iq from='k_1@g'><query xmlns='http://jabber.org/protocol/disco#info'>"
                      "<identity name='Class 7'/>";
        for (const QString &feature : QString(features).split(' '))
            xml += "<feature var='" + feature + "'/>";
        xml += QString("<x xmlns='jabber:x:data'><field var='muc#roominfo_description'><value>%1</value></field>"
                       "<field var='muc#roominfo_maxusers'><value>30</value></field>"
                       "<field var='muc#roominfo_affiliations'><value>-4</value></field></x></query></iq>")
                   .arg(description);
        const auto room = XMPPRoomRoughInfo::generateRoughInfoFromIQ(XMPPElement::fromXml(xml.toUtf8()));
        EXPECT_EQ(int(room.groupStyle()), style) << features;
        EXPECT_EQ(room.roomJid, "k_1@g");
        EXPECT_EQ(room.roomSubject, "Class 7");
        EXPECT_EQ(room.maxUsers, 30);
        EXPECT_EQ(room.occupantsCount, 0);
        EXPECT_EQ(room.isMemberByDefault, !QString(features).contains("open"));
    }
}

TEST(RoomRecords, ReadWhatTheServiceAnswers)
{
    const auto json = [](const char *text) { return QJsonDocument::fromJson(text); };
    const auto room = XMPPRoomRoughInfo::roomRoughInfoFromDictionary(
        json(R"({"groupid":"17","groupname":"Chess","description":"true","public":true,"maxusers":"40"})").object());
    ASSERT_TRUE(room);
    EXPECT_EQ(room->roomJid, CPUsernameConverter::groupId2Key("17"));
    EXPECT_EQ(room->groupStyle(), CPGroupStyle::Anonymous);
    EXPECT_EQ(room->maxUsers, 40);
    EXPECT_FALSE(XMPPRoomRoughInfo::roomRoughInfoFromDictionary({}));
    EXPECT_EQ(XMPPRoomRoughInfo::roomRoughInfoFromDictionary({{"groupid", 17}, {"groupname", 601}})->roomSubject,
              "601");

    const auto groups = groupRoughInfoListFromDictionaries(
        json(R"([{"id":"1","groupid":"2","groupname":"A"},{"groupid":"3","name":"B"},{"name":"C"}])").array());
    ASSERT_EQ(groups.size(), 2);
    EXPECT_EQ(groups[0].groupJid, CPUsernameConverter::groupId2Key("1"));
    EXPECT_EQ(groups[0].groupSubject, "A");
    EXPECT_EQ(groups[1].groupSubject, "B");

    const auto occupants = roomOccupantMapFromDictionaries(
        json(R"([{"owner":"olga"},{"member":"mia"},{"member":"max"},{"x":"y"}])").array());
    EXPECT_EQ(occupants["member"].size(), 2);
    EXPECT_EQ(occupants["owner"][0].jid, CPUsernameConverter::username2Key("olga"));
    EXPECT_EQ(occupants["owner"][0], (XMPPRoomOccupantChirpa{occupants["owner"][0].jid + "/phone", "none", ""}));
    EXPECT_EQ(XMPPChatroomConfigInfo().formFields()["muc#roomconfig_membersonly"], "1");
}
