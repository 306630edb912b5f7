#include "classroom/conference/units/ConferenceUnits.h"
#include "classroom/conference/units/RoomControlUnits.h"
#include "classroom/conference/units/RoomUnits.h"
#include "tests/classroom/room/LessonTest.h"

#include <filesystem>
#include <fstream>

using namespace std::string_literals;

namespace {

// Takes the place of the modules that the room gives orders to. No session has its type.
class Devices final : public ModuleBase
{
public:
    static constexpr auto sessionType = SessionType(99);
    using ModuleBase::ModuleBase;

    static void of(Party &party) { party->GetRoom().module<Devices>().party = &party; }

private:
    void OnDeviceControl(ControlOperation operation) override { party->note("device", int(operation)); }
    void OnChatEnable(bool isAllowed) override { party->note("chat", isAllowed); }
    void OnKeyFrameWanted() override { party->note("key frame"); }

    Party *party = nullptr;
};

// A second member in this process, who keeps the bytes that the room sends.
class Onlooker final : private IMeetingSink
{
public:
    Onlooker(ClassroomServer &server, std::uint8_t role)
    {
        const std::string password = server.invite("c1", {id, "Web", role}).password;
        meeting->Init({.confId = "c1", .password = password, .userId = id, .albAddress = server.tcpBalancer()}, {},
                      {.m_dwUserID = id, .name = "Web"}, *this);
        meeting->Join(role, false);
        EXPECT_TRUE(pumpUntil([&] { return isListening; }));
    }

    std::string next()
    {
        EXPECT_TRUE(pumpUntil([&] { return !messages.empty(); }));
        messages.resize(std::max<std::size_t>(messages.size(), 1));
        const std::string first = messages.front();
        messages.pop_front();
        return first;
    }

    static constexpr UserId id = 1003;
    const MeetingPointer meeting{CreateMeeting()};

private:
    void OnJoinConfirm(std::uint32_t, const MeetingResources &) override {}
    void OnLeaveConfirm(std::uint32_t) override {}
    void OnLeaveIndication(std::uint32_t) override {}
    // The sessions come when the server has dealt with his wish to hear the room's channels.
    void OnSessionIndication(std::uint32_t, CSmartPointer<IMeetingSession>, bool) override { isListening = true; }
    void OnUnicast(std::uint32_t flags, std::uint64_t, std::string_view data) override
    {
        messages.push_back((std::ostringstream() << std::hex << (flags & 0x7fff) << ' ' << data).str());
    }
    void OnUnicastEx(std::uint32_t flags, std::uint64_t sender, std::uint32_t, std::string_view data) override
    {
        OnUnicast(flags, sender, data);
    }

    std::deque<std::string> messages;
    bool isListening = false;
};

using Room = LessonTest;

TEST_F(Room, TellsOfUsersAndWhatIsDoneToThem)
{
    playTogether(
        [](Party &tess) {
            ASSERT_TRUE(tess.hearsAll({"renamed 1002 한*", "hand up 1002 (row 3)", "status 1002 8000"}));
            EXPECT_FALSE(tess->RoomUpdateUserInfo(attendee, "Tess", ""));
            EXPECT_FALSE(tess->RoomGrantHost(7));
            EXPECT_FALSE(tess->RoomActivateUserMic(7));
            EXPECT_FALSE(tess->RoomAskUserUseClient(attendee));
            EXPECT_TRUE(tess->RoomHanddown(true) && tess->ChatEnableUser(attendee, false));
            EXPECT_TRUE(tess->RoomActivateUserMic(attendee) && tess->RoomInactivateUserMic(0));
            EXPECT_TRUE(tess->RoomActivateUserCamera(attendee) && tess->RoomInactivateUserCamera(attendee));
            EXPECT_TRUE(tess->RoomControlUserSwitch(attendee, true) && tess->RoomControlUserSwitch(attendee, false));
            EXPECT_TRUE(tess->ChatEnableUser(attendee, true));
            ASSERT_TRUE(tess.hearsAll({"hand down 1002", "status 1002 80", "ordered 1002 1", "ordered 1002 0"}));
            EXPECT_TRUE(tess->RoomGrantPresentor(attendee));
            ASSERT_TRUE(tess.hears("role 1002 10"));
            EXPECT_TRUE(tess->RoomInactivateUserMic(0) && tess->RoomGrantHost(attendee));
            ASSERT_TRUE(tess.hears("gone 1002"));
            EXPECT_EQ(tess->UserQueryById(attendee), nullptr);
        },
        [](Party &ann) {
            Devices::of(ann);
            EXPECT_FALSE(ann->RoomHanddown(false));
            EXPECT_TRUE(ann->RoomUpdateUserInfo(attendee, "한\xED\xA0\xBD\xED\xB8\x80", "row 3"));
            EXPECT_TRUE(ann->RoomHandup(""));
            EXPECT_FALSE(ann->RoomHandup(""));
            ASSERT_TRUE(
                ann.hearsAll({"chat 0", "chat 1", "device 1", "device 2", "device 3", "device 4", "role 1002 11"}));
            EXPECT_EQ(ann.count("device *"), 0u); // a presenter goes on speaking
            EXPECT_EQ(ann->UserQueryMyInfo().role, 11);
            EXPECT_TRUE(ann->RoomLeave(false));
            EXPECT_TRUE(ann.hears("left 0"));
        });
}

TEST_F(Room, IsFoundAsItIsByWhoComesLate)
{
    attendeeRole = ROLE_PRESENTER; // a locked room admits only leaders
    classroom.configuration = R"(<conf defaultPushWebUserList="true"><record automode="2"/></conf>)";
    play(
        [](Party &tess) {
            Devices::of(tess);
            ASSERT_TRUE(tess.joins());
            ASSERT_TRUE(tess.hearsAll({"layout 0", "push quantity 0", "push list 1"}));
            Party::skip(30s); // the server's time is not that of the broadcast
            EXPECT_TRUE(tess->RoomPublish(STATE_STARTED));
            EXPECT_FALSE(tess->RoomPublish(STATE_STARTED));
            ASSERT_TRUE(tess.hearsAll({"publish 1", "record 1", "key frame"}));
            Party::skip(4s);
            EXPECT_TRUE(tess->RoomPublish(STATE_PAUSED) && tess->RoomLock(true) && tess->RoomHandup(""));
            EXPECT_TRUE(tess->RoomSetWebLayout(3) && tess->RoomPushUserQuantity2Web(true));
            EXPECT_TRUE(tess->RoomPushUserList2Web(false) && tess->RoomSetFakeUserBaseQuantity(50));
            EXPECT_TRUE(tess->RoomGetToken(7) && tess->RoomSetData("chat.mode", -2));
            ASSERT_TRUE(tess.hearsAll({"data chat.mode -2", "bandwidth"}));
            const std::uint32_t ran = tess->RoomGetRunningTime();
            EXPECT_TRUE(ran >= 4 && ran < 30) << ran;
            tess.say(std::to_string(ran));

            ASSERT_TRUE(tess.meet());
            Party::skip(5s);
            EXPECT_EQ(tess->RoomGetRunningTime(), ran);
            EXPECT_TRUE(tess->RoomPublish(STATE_STARTED));
            EXPECT_NEAR(tess->RoomGetRunningTime(), ran, 4);
            EXPECT_TRUE(tess->RoomPublish(STATE_STOPPED) && tess->RoomRecord(STATE_STOPPED) && tess->RoomLock(false));
            EXPECT_TRUE(tess->RoomReleaseToken() && tess->RoomPublishNotifyMsg("a <b> & 完", false));
            EXPECT_TRUE(tess.hears("notice a <b> & 完"));
        },
        [](Party &ann) {
            const auto ran = ann.listen();
            ASSERT_TRUE(ann.joins());
            ASSERT_TRUE(ann.hearsAll({"user 1001 Tess 1", "hand up 1001 ()", "lock 1", "layout 3", "push quantity 1",
                                      "push list 0", "data chat.mode -2", "publish 3", "record 1"}));
            EXPECT_EQ(std::to_string(ann->RoomGetRunningTime()), ran);
            EXPECT_EQ(ann->RoomGetFakeUserBaseQuantity(), 50u);
            EXPECT_EQ(ann->RoomDetectToken(), 7);
            EXPECT_EQ(ann->RoomGetCurrentIDC(), "local");

            ASSERT_TRUE(ann.meet());
            ASSERT_TRUE(ann.hearsAll({"publish 2", "record 2", "lock 0", "notice a <b> & 完"}));
            EXPECT_EQ(ann.count("lock *"), 0u);
            EXPECT_EQ(ann->RoomDetectToken(), 0);
            EXPECT_EQ(ann->RoomGetRunningTime(), 0u);
        });
}

TEST_F(Room, CallsTheRoll)
{
    playTogether(
        [&](Party &tess) {
            Onlooker silent(*server, ROLE_ATTENDEE);
            ASSERT_TRUE(tess.hears("user 1003 *"));
            EXPECT_TRUE(tess->RoomRollcall(60));
            EXPECT_FALSE(tess->RoomRollcall(60));
            EXPECT_THAT(silent.next(),
                        testing::MatchesRegex("4001 <ems type=\"rollCall2\" senderId=\"1001\" "
                                              "senderName=\"Tess\" timeout=\"60\" time=\"[0-9]+\" />\n"));
            ASSERT_TRUE(tess.hearsAll({"status 1002 400", "status 1002 200", "present 1002"}));
            EXPECT_TRUE(tess->RoomSaveRollcallResult());
            const std::string result = silent.next();
            EXPECT_THAT(result, testing::StartsWith("1 \x01\x02\x10"));
            EXPECT_THAT(result, testing::HasSubstr("?>\n<rollcall siteid=\"1\" confid=\"c1\" starttime=\""));
            EXPECT_THAT(result,
                        testing::EndsWith("\">\n    <user id=\"1002\" status=\"1\">Ann</user>\n"
                                          "    <user id=\"1003\" status=\"0\">Web</user>\n</rollcall>\n"));

            ASSERT_TRUE(tess.meet());
            EXPECT_TRUE(tess->RoomSetData(Rollcall::endTimeKey, 0));
            ASSERT_TRUE(pumpUntil([&] { return tess->RoomRollcall(0); }));
            EXPECT_TRUE(tess.hears("status 1002 600"));
        },
        [](Party &ann) {
            ASSERT_TRUE(ann.hears("rollcall 60"));
            EXPECT_TRUE(ann->RoomRollcallAck());
            Party::skip(61s);
            EXPECT_TRUE(settles(ann));
            EXPECT_EQ(ann->UserQueryMyInfo().status & STATUS_ROLLCALL_MISSED, STATUS_ROLLCALL_ANSWERED);
            ASSERT_TRUE(ann.meet());
            EXPECT_TRUE(ann.hears("rollcall 0"));
        });
}

TEST_F(Room, SpeaksBytesToClientsAndXmlToBrowsers)
{
    playAlone([&](Party &tess) {
        ASSERT_TRUE(tess.joins());
        Onlooker other(*server, ROLE_ATTENDEE);
        ASSERT_TRUE(tess.hears("user 1003 *"));
        tess->RoomActivateUserCamera(other.id);
        EXPECT_EQ(other.next(), "1 \x01\x03\x10\x03\xeb\x03\0\0\0\0\0\0\0\0\0\0\0\0"s);
        tess->RoomHanddown(true);
        EXPECT_EQ(other.next(), "1 \x01\x01\x10\x13\0\0\0\0\0\0\0\0\0\0"s);
        tess->GetRoom().PlayMusic("a&b");
        EXPECT_EQ(other.next(), "5001 <ems type=\"playmusic\" catalog=\"a&amp;b\" senderId=\"1001\" />\n");
        tess->GetRoom().StopMusic();
        EXPECT_EQ(other.next(), "4001 <ems type=\"stopmusic\" senderId=\"1001\" />\n");

        tess->GetRoom().GetMeeting().SetUserRole(ROLE_ATTENDEE | ROLE_WEB, other.id);
        ASSERT_TRUE(tess.hears("role 1003 24"));
        tess->RoomActivateUserCamera(other.id);
        tess->ChatEnableUser(other.id, false);
        tess->RoomAskUserUseClient(other.id);
        tess->RoomInviteUserMic(other.id, false);
        tess->RoomInviteUserMic(other.id, true);
        tess->RoomEjectUser(other.id, false);
        for (const char *ems :
             {"", "<ems type=\"muteChat\" on=\"1\" />\n", "<ems type=\"useClient\" sender=\"Tess\" />\n",
              "<ems type=\"webAudio\" sender=\"Tess\" cmd=\"invite\" />\n",
              "<ems type=\"webAudio\" sender=\"Tess\" cmd=\"close\" />\n",
              "<ems type=\"ejectUser\" reason=\"byClient\" />\n"})
            EXPECT_EQ(other.next(), "4001 <?xml version=\"1.0\" encoding=\"utf-8\" ?>\n"s + ems);
    });
}

TEST_F(Room, SendsLogsWhenItIsMeant)
{
    playAlone([&](Party &tess) {
        ASSERT_TRUE(tess.joins());
        struct Case {
            std::uint8_t whom;
            const char *target;
            bool isMeant;
        };
        for (const auto [whom, target, isMeant] : {Case{0, "", true},
                                                   {1, "", false},
                                                   {2, "Tess", true},
                                                   {2, "tess", false},
                                                   {3, "1001", true},
                                                   {3, "1002", false},
                                                   {5, "", true},
                                                   {6, "", false}}) {
            tess.forget();
            static_cast<RoomImpl &>(tess->GetRoom())
                .messages.OnData(1, 0, true, ModulePdu::Encode(RoomQueryUserLogPdu{whom, target}));
            EXPECT_EQ(tess.count("send log"), isMeant) << int(whom) << target;
        }
    });
}

TEST_F(Room, TakesNoOrdersFromAnAttendee)
{
    playTogether(
        [&](Party &tess) {
            Devices::of(tess);
            ASSERT_TRUE(tess.meet());
            ASSERT_TRUE(tess.hears("present 1002"));
            for (const char *effect : {"device *", "notice *", "left *", "lock *", "publish *", "role *", "status *",
                                       "present *", "send log", "chat *", "layout *", "data *"})
                EXPECT_EQ(tess.count(effect), 0u) << effect;
            EXPECT_EQ(tess->UserQueryById(attendee)->role, ROLE_ATTENDEE);

            // Not even when the server passes it on.
            const auto members = server->attendees("c1");
            const auto idOf = [&](UserId user) {
                return std::ranges::find(members, user, &ClassroomServer::Attendee::userId)->roomUserId;
            };
            const std::uint32_t annId = idOf(attendee), tessId = idOf(organizer);
            server->send("c1", organizer, CUcRoomEjectUserRqst{annId, tessId, tessId});
            server->send("c1", organizer, CUcSvrSetUserRoleRoomRspn{annId, tessId, annId, annId, ROLE_ORGANIZER});
            server->send("c1", organizer, CUcSvrSetUserPriRoomRspn{annId, tessId, annId, 1});
            server->send("c1", organizer, CUcUserStatusRoomRspn{annId, tessId, tessId, STATUS_CHAT_FORBIDDEN});
            server->send("c1", organizer, CUcSvrSetUserSortRoomRspn{annId, tessId, annId, tessId, 1});
            server->send("c1", organizer, CUcSvrRoomLockRspn{.source = annId, .lock = 1});
            const CUserInfo teacher{.confUserId = idOf(organizer), .m_dwUserID = organizer, .name = "nobody"};
            const CUserInfo own{.confUserId = idOf(attendee), .m_dwUserID = attendee, .role = ROLE_ORGANIZER};
            constexpr std::uint8_t nodeLeft = 5;
            server->send("c1", organizer,
                         CUcRosterNotifyRoom{idOf(attendee),
                                             idOf(organizer),
                                             {{UT_MODIFY, teacher},
                                              {UT_REMOVE, teacher},
                                              {nodeLeft, own},
                                              {UT_REMOVE, own},
                                              {UT_ADD, own},
                                              {UT_MODIFY, own}}});
            ASSERT_TRUE(tess.hears("renamed 1002 "));
            for (const char *effect :
                 {"gone *", "renamed 1001 *", "role *", "privilege *", "status 1001 *", "ordered *", "lock *"})
                EXPECT_EQ(tess.count(effect), 0u) << effect;
            EXPECT_EQ(tess->UserQueryById(attendee)->role, ROLE_ATTENDEE);
            // Nor does a microphone open on what was said to everybody.
            tess->GetRoom().SendToAll(DATA_CODED, ModulePdu::Encode(RoomAvCtrl2Pdu{CONTROL_OPEN_MIC, attendee}));
            // Nor on the word of a panelist.
            const Onlooker panelist(*server, ROLE_PANELIST);
            panelist.meeting->SendDataToUser(attendee, DATA_CODED,
                                             ModulePdu::Encode(RoomAvCtrl2Pdu{CONTROL_OPEN_MIC, attendee}));
            tess->RoomPublishNotifyMsg("end", false);
            ASSERT_TRUE(tess.hears("notice end"));
            EXPECT_TRUE(tess.hears("gone 1002") && tess->RoomRollcall(5));
            EXPECT_EQ(tess.count("left *"), 0u);
        },
        [](Party &ann) {
            Devices::of(ann);
            ASSERT_TRUE(ann.meet());
            RoomBase &room = ann->GetRoom();
            room.GetMeeting().UpdateRosterInfo({.m_dwUserID = attendee, .role = ROLE_ORGANIZER});
            room.GetMeeting().SetUserStatus(STATUS_CHAT_FORBIDDEN, organizer);
            EXPECT_TRUE(ann->RoomGrantHost(attendee) && ann->RoomLock(true) && ann->RoomPublish(STATE_STARTED));
            EXPECT_TRUE(ann->RoomActivateUserMic(organizer) && ann->RoomActivateUserCamera(organizer));
            EXPECT_TRUE(ann->RoomInactivateUserMic(organizer) && ann->ChatEnableUser(organizer, false));
            EXPECT_TRUE(ann->RoomEjectUser(organizer, true) && ann->RoomPublishNotifyMsg("no school", false));
            EXPECT_TRUE(ann->RoomSetWebLayout(3) && ann->RoomSetData("chat.mode", 0));
            EXPECT_TRUE(ann->RoomSetData(Rollcall::endTimeKey, INT32_MAX));
            room.resources.SetValue(RoomSwitches::Lock, 1, 0);
            room.SendToAll(DATA_CODED, ModulePdu::Encode(RoomQueryUserLogPdu{4}));
            for (const char *user : {"77", "1002"})
                room.SendToUser(organizer, DATA_XML, "<ems type='rollCall2Ack' senderId='"s + user + "'/>");
            ASSERT_TRUE(ann.hears("notice end"));
            EXPECT_EQ(ann.count("device *"), 0u);
            EXPECT_TRUE(ann->RoomLeave(true) && ann.hears("left 0")); // only for herself
        });
}

TEST_F(Room, KnowsWhoSpeaksFromItsFirstMoment)
{
    play(
        [&](Party &tess) {
            ASSERT_TRUE(tess.joins() && settles(tess));
            server->ignore(CUcSvrRoomRosterApplyRq::type); // as good as a slow link
            ASSERT_TRUE(tess.meet() && tess.hears("user 1002 *"));
            EXPECT_TRUE(tess->RoomActivateUserMic(attendee));
        },
        [](Party &ann) {
            Devices::of(ann);
            ASSERT_TRUE(ann.meet() && ann->LaunchWithINI(ann.ini) && ann->RoomJoin());
            EXPECT_TRUE(ann.hears("device 1"));
        });
}

TEST_F(Room, GoesOnAfterTheServerHasLostEverything)
{
    classroom.configuration = R"(<conf><broadcast automode="1"/><record automode="1"/></conf>)";
    play( // the broadcast may have begun before the two know of each other
        [&](Party &tess) {
            ASSERT_TRUE(tess.joins() && tess.hears("user 1002 *") && tess.meet());
            std::optional<Onlooker> neverBack(std::in_place, *server, ROLE_ATTENDEE);
            Party::skip(2s);
            ASSERT_TRUE(pumpUntil([&] { return tess->UserQueryById(Onlooker::id) && tess->RoomRollcall(600); }));
            ASSERT_TRUE(tess.hearsAll({"publish 1", "record 1"}));
            EXPECT_TRUE(tess->RoomPublish(STATE_PAUSED) && tess->ChatEnableUser(attendee, false));
            ASSERT_TRUE(tess.meet());
            server->restart();
            ASSERT_TRUE(tess.rejoins("joined 0 1001 1"));
            tess.forget();
            ASSERT_TRUE(tess.meet());
            ASSERT_TRUE(tess.hears("hand up 1002 ()"));
            EXPECT_EQ(tess->UserQueryById(attendee)->status, STATUS_HAND_UP | STATUS_CHAT_FORBIDDEN);
            Party::skip(2s);
            EXPECT_TRUE(tess.hearsAll({"publish 3", "record 1", "gone 1003"}));
            EXPECT_NE(tess->UserQueryById(attendee), nullptr);
            EXPECT_TRUE(tess->RoomRollcall(5));
        },
        [](Party &ann) {
            ASSERT_TRUE(ann.joins() && ann.meet());
            ASSERT_TRUE(ann.hearsAll({"status 1002 480", "publish 3", "record 1"}));
            EXPECT_TRUE(ann->RoomHandup(""));
            ASSERT_TRUE(ann.hears("hand up 1002 ()"));
            ann.forget();
            ASSERT_TRUE(ann.meet() && ann.meet());
            ASSERT_TRUE(ann.rejoins("joined 0 1002 1"));
            EXPECT_TRUE(ann.hearsAll({"publish 3", "record 1", "rollcall 5"}));
        });
}

TEST_F(Room, NamesItsDataCentresAndLoadsPrivileges)
{
    playAlone([&](Party &tess) {
        tess.ini += "[IDC]\ncount=2\nid1=local\nname1=Here\nid2=far\n";
        EXPECT_FALSE(tess->RoomSetCurrentIDC("far"));
        ASSERT_TRUE(tess.joins());
        EXPECT_EQ(tess->RoomGetIDCList().at(0).name, "Here");
        EXPECT_TRUE(tess->PrvgLoad("<globalpriviledge><priviledge id='a' bit='3'><role type='1' granted='true'/>"
                                   "</priviledge></globalpriviledge>"));
        EXPECT_EQ(tess->UserQueryMyInfo().privilege, 8);
        EXPECT_TRUE(tess->RoomSetCurrentIDC("far") && settles(tess));
        EXPECT_EQ(tess->RoomGetCurrentIDC(), "local"); // it serves every provider, so no other is better
    });
}

TEST_F(Room, HandsOutRedEnvelopes)
{
    playTogether(
        [](Party &tess) {
            const std::string id = tess->HongbaoCreateRandom(100, 2, 60, true, "well <done>");
            ASSERT_TRUE(tess.hears("envelope made 0 " + id));
            tess.say(id);
            ASSERT_TRUE(tess.hearsAll({"grabbed " + id + " 1002 50 1", "tip 1002 7 7"}));
            EXPECT_TRUE(tess->HongbaoQueryGrabList(id) && tess->HongbaoQueryList() && tess->HongbaoQueryBalance());
            EXPECT_TRUE(tess->HongbaoQueryTipTotalAmount() && tess->HongbaoQueryTipTopList(5));
            EXPECT_TRUE(
                tess.hearsAll({"grabs " + id + " 1", "envelopes 2", "balance 1 99900", "tips 0 7", "tippers 0 1"}));
        },
        [](Party &ann) {
            const std::string id = ann.listen().value_or("");
            ASSERT_TRUE(ann.hears("envelope " + id + " 1001 Tess 1 0 well <done>"));
            EXPECT_TRUE(ann->HongbaoGrab(id) && ann->HongbaoQueryMyGrabList());
            EXPECT_NE(ann->HongbaoCreateForUser(7, 0, organizer, "Tess", "thanks"), "");
            EXPECT_TRUE(ann.hearsAll({"envelope taken 0 " + id + " 50", "own grabs 1"}));
        });
}

TEST_F(Room, TelephonesAndUploadsOnlyFromInside)
{
    playAlone([&](Party &tess) {
        const std::filesystem::path file = testing::TempDir() + "slides" + std::to_string(getpid()) + ".ppt";
        std::ofstream(file) << "slides";
        EXPECT_FALSE(tess->DocRemoteOpen(file) || tess->RoomCallPhone("555") || tess->HongbaoQueryList());
        EXPECT_EQ(tess->HongbaoCreateRandom(1, 1, 1, true, ""), "");
        ASSERT_TRUE(tess.joins());
        EXPECT_TRUE(tess->DocRemoteOpen(file));
        EXPECT_TRUE(pumpUntil([&] { return server->uploaded(file.filename()) == "slides"; }));
        std::filesystem::remove(file);

        EXPECT_TRUE(tess->RoomCancelCallPhone("5550") && tess->RoomCallPhone("5551234"));
        ASSERT_TRUE(tess.hears("telephone 0"));
        EXPECT_EQ(server->last<CUcSvrRoomInviteTeleUser>().phoneNumber, "5551234");
        EXPECT_EQ(server->last<CUcSvrRoomCancelInviteTeleUser>().phoneNumber, "5550");
        server->send("c1", organizer,
                     CUcSvrRoomTeleCallFailver{0, server->attendees("c1").at(0).roomUserId, 3, "555", 4});
        EXPECT_TRUE(tess.hears("call 555 3 4"));
    });
}

} // namespace
