/*
 * Drives a CArmRoom from both sides: the tests play the server by handing units to the
 * conference's channels, and play the application by calling the room and its sessions. What the
 * room sends is read from wire, what it reports lands in results and announced. The constructor
 * has already asked to register, so most tests begin with confirm(). The clock moves only through
 * pass(), which the tests of waiting and pacing depend on.
 */
#include "tests/classroom/conference/ConferenceTest.h"

#include "classroom/conference/meeting/RoomRelay.h"
#include "classroom/conference/room/ArmRoom.h"
#include "classroom/conference/units/ConferenceUnits.h"

namespace {

// own is our id in the room; the tests use own + 3 as our id within the session of type 3.
constexpr std::uint32_t roomId = 0x400200, server = 0x400201, own = 0x401015;

// A registered room, with the test for its server.
class RoomTest : public RouterTest, protected RoomRelay
{
protected:
    RoomTest()
    {
        // Leaves the registration unanswered, so that each test can choose the server's answer, a
        // refusal included.
        room->Init(this);
        room->Register(REGISTER_VISIBLE, {});
    }

    void confirm(std::uint32_t result, std::vector<ResourceItem> resources = {})
    {
        room->HandleRegisterConfirm({.userId = own, .result = result, .resources = std::move(resources)});
    }
    // Takes the unit by value because it fills in the channel: a unit without one goes to our own
    // id, as if meant for us alone. It then passes through the conference's routing, so it reaches
    // the room or a session only if that channel is known there.
    void arrive(auto unit)
    {
        unit.channelId = unit.channelId ? unit.channelId : own;
        conference->channels.HandleRoomData(CUcPduBase(unit));
    }
    // Wraps a unit as the payload of room application data, the form in which the units of the
    // sequence module reach the room.
    void arriveInside(UnitView unit)
    {
        CUcRoomAppDataBase carrier;
        EXPECT_EQ(Encode(unit, carrier.data), UC_OK);
        arrive(carrier);
    }

    void OnRegisterConfirm(std::uint32_t result, std::uint32_t, const std::vector<ResourceItem> &) override
    {
        results.push_back(result);
    }
    void OnUnregisterConfirm(std::uint32_t result) override { results.push_back(result); }
    void OnRoomClose(std::uint32_t, std::uint32_t) override {}
    void OnSessionIndication(const CSessionInfo &info, bool) override { announced.push_back(info.sessionType); }

    std::vector<std::uint32_t> results, announced;
    const CSmartPointer<CArmRoom> room = new CArmRoom(roomId, server, conference, new CArmCacheMgr(conference));
};

TEST_F(RoomTest, RegistersAgainAfterARefusalAndJoinsItsChannels)
{
    conference->m_bFailover = true;
    confirm(3);
    EXPECT_EQ(room->UpdateRosterInfo({}), UC_ERROR_NOT_AVAILABLE);
    EXPECT_EQ(room->Register(REGISTER_VISIBLE, {}), UC_OK);
    // Result 9 still counts as registered, unlike 3. Channels 1, 2 and 3 are joined, the third
    // because names are compared without regard to case. Channel 4 has a name that isn't joined
    // here, and 5 has the right name but is a resource of another type.
    confirm(9,
            {{0, noId, "GEN_ROOM_DEF_CHANN_A_SVR", 1},
             {0, noId, "GEN_ROOM_DEF_CHANN_GET_A", 2},
             {0, noId, "gen_room_def_chann_a", 3},
             {0, noId, "GEN_ROOM_DEF_CHANN_GET_V", 4},
             {1, noId, "GEN_ROOM_DEF_CHANN_GET_A", 5}});
    // With m_bFailover set, the results 3 and 9 reach the sink with 0x1000 added, while the 6 of
    // the unregistering below comes unchanged.
    EXPECT_THAT(results, ElementsAre(0x1003, 0x1009));
    const auto joins = [](std::uint32_t channel) { return testing::Field(&CUcSvrMcuJoinChannRqst::channel, channel); };
    EXPECT_THAT(wire->take<CUcSvrMcuJoinChannRqst>(), ElementsAre(joins(1), joins(2), joins(3)));
    room->UpdateRosterInfo({});
    EXPECT_EQ(wire->take<CUcRosterNotifyRoom>().at(0).channelId, 2u);
    EXPECT_EQ(wire->flags.back(), 0x8001u);

    room->Unregister(0);
    arrive(CUcSvrUnRegisterRoomRspn{.result = 6});
    EXPECT_EQ(wire->take<CUcSvrMcuLeaveChannRqst>().size(), 3u);
    EXPECT_EQ(results.back(), 6u);
}

TEST_F(RoomTest, SessionsThatComeBeforeTheRosterWaitASecondLonger)
{
    confirm(0);
    // Two notices come before the roster, and only the session of the later one is announced in
    // the end. Neither the first five seconds nor 900 ms after the roster suffice; the wait is
    // counted from the roster.
    for (const std::uint16_t type : {3, 4})
        arrive(CUcSvrRoomCreateSessNotify{.sessions = {{.sessionType = type}}});
    pass(5s);
    arrive(CUcRosterNotifyRoom());
    pass(900ms);
    EXPECT_THAT(announced, IsEmpty());
    pass(5s);
    EXPECT_THAT(announced, ElementsAre(4));
}

TEST_F(RoomTest, ADestroyedSessionHearsItsChannelsNoMore)
{
    confirm(0);
    arrive(CUcSvrRoomCreateSessRspn{.sessionType = 3});
    arrive(CUcSvrSessRegisterRspn{.userId = own + 3, .sessionType = 3});
    // This pointer keeps the session object alive after the room has dropped it, so the test can
    // show that a late confirmation on its old channel doesn't make it usable again.
    const CSmartPointer<CArmSession> session = room->GetSession(3);
    arrive(CUcRoomSvrDestorySessRspn{.sessionType = 3});
    EXPECT_FALSE(room->GetSession(3));
    arrive(CUcSvrSessRegisterRspn{.channelId = own + 3, .userId = own + 3});
    EXPECT_EQ(session->SendData(5, 1, CDataPackage("x"), false), UC_ERROR_NOT_AVAILABLE);
}

TEST_F(RoomTest, OnlyAChannelIsLeftOrWaitsForViewers)
{
    constexpr std::uint32_t inSession = own + 3, channel = 7, camera = 9;
    confirm(0);
    arrive(CUcSvrRoomCreateSessRspn{.sessionType = 3});
    const CSmartPointer<CArmSession> session = room->GetSession(3);
    session->Init(nullptr);
    arrive(CUcSvrSessRegisterRspn{
        .userId = inSession, .sessionType = 3, .resources = {{0, noId, "GEN_SESS_DEF_CHANN_A", channel}}});
    // Sends a resource change to our own id for the session; the type decides whether the id means
    // a channel or something else.
    const auto change = [&](std::uint8_t action, std::uint16_t type, std::uint32_t id) {
        arrive(CUcSvrSessUpdateResourceRspn{own, inSession, {{action, {type, inSession, "VIDEO_1", id}}}});
    };
    // Judges by what is on the wire and not by the return value. It takes the units away, so each
    // call sees only its own.
    const auto reaches = [&](std::uint32_t destination) {
        session->SendData(destination, KIND_COMMAND, CDataPackage("x"), false);
        return !wire->take<CUcSvrSessAppData>().empty();
    };
    // A resource of type 5 happens to have the same id as channel 7. Removing it must not leave
    // that channel, so the id alone is not enough to tell them apart.
    change(UT_ADD, 5, channel);
    EXPECT_TRUE(reaches(channel));
    change(UT_REMOVE, 5, channel);
    EXPECT_THAT(wire->take<CUcSvrMcuLeaveChannRqst>(), IsEmpty());

    // A newly added channel holds back its data until the server reports a viewer, here with the 1
    // in the notice. Adding the same channel again afterwards must not put it back to waiting.
    change(UT_ADD, RESOURCE_CHANNEL, camera);
    EXPECT_FALSE(reaches(camera));
    arrive(CUcSvrSessionVideoSubChangNotify{camera, inSession, 1});
    change(UT_ADD, RESOURCE_CHANNEL, camera);
    EXPECT_TRUE(reaches(camera));
    // The channel is joined first, so that removing the resource has something to leave; exactly
    // one leave request shows that this time the type matched.
    conference->JoinChannel(inSession, camera, {}, *session);
    change(UT_REMOVE, RESOURCE_CHANNEL, camera);
    EXPECT_EQ(wire->take<CUcSvrMcuLeaveChannRqst>().size(), 1u);
}

TEST_F(RoomTest, PacesTheMediaOfASession)
{
    confirm(0);
    arrive(CUcSvrRoomCreateSessRspn{.sessionType = 19});
    const CSmartPointer<CArmSession> session = room->GetSession(19); // which sends before it is registered
    const auto send = [&](std::uint32_t flags, std::size_t length = 1) {
        return session->SendData(5, flags, CDataPackage(std::string(length, 'x')), false);
    };
    // Of the units with flags 6 the first two go out and the third is turned down, though each
    // holds a single byte. Flags 1, 2 and 0x106 still pass after that refusal.
    EXPECT_THAT((std::vector{send(6), send(1), send(6), send(6), send(1), send(2), send(0x106)}),
                ElementsAre(0, 0, 0, UC_ERROR_INSUFFICIENT, 0, 0, 0));
    EXPECT_THAT(wire->flags, testing::Contains(0x102)); // a single speaker's voice is reliable
    pass(5ms);
    session->SetOpt(SESS_OPT_MAX_SEND_BW, 8);
    // The large unit goes out whole, since the limit looks at what has been sent before. After it
    // even one byte with flags 6 is refused, with a different error than above, while flags 1
    // pass. A second later there is room again.
    EXPECT_THAT((std::vector{send(6, 1500), send(6), send(1)}), ElementsAre(0, UC_ERROR_FAILURE, 0));
    pass(1s);
    EXPECT_EQ(send(6), UC_OK);
}

TEST_F(RoomTest, MakesAUserOfAPhoneNumber)
{
    struct Case {
        std::string number;
        std::uint64_t id;
        std::string name;
    };
    // The hyphen and the leading zeros are dropped for the id, and the name hides the four
    // characters before the last four. Eight digits are too short for that and stay as they are.
    // Refused are zero, 9223372036854775808, which is one more than a signed 64-bit number holds,
    // and 200 digits.
    for (const auto &[number, id, name] : {Case{"00861-2345678901", 8612345678901, "00861-23****8901"},
                                           {"12345678", 12345678, "12345678"},
                                           {"000", 0, ""},
                                           {"9223372036854775808", 0, ""},
                                           {std::string(200, '1'), 0, ""}}) {
        std::uint64_t made = 0;
        EXPECT_EQ(room->InvitePhone(number, made, ""), id ? UC_OK : UC_ERROR_FAILURE) << number;
        EXPECT_EQ(made, id);
        const auto sent = wire->take<CUcSvrRoomInviteTeleUser>();
        EXPECT_EQ(sent.empty() ? "" : sent[0].userName, name);
    }
}

// Writes a word for each callback into one string, so that a single comparison checks which calls
// came and in what order. An empty selection is told apart as "nobody".
struct SequenceSink : ISequenceMgrSink {
    using U = std::uint32_t;
    void OnRegisterSequence(U, U, const Items &, const Item &, bool) override { heard += "register "; }
    void OnSequenceList(U, const Items &) override { heard += "list "; }
    void OnRequestSequence(U, U) override { heard += "request "; }
    void OnPauseAutoSelect(U) override { heard += "pause "; }
    void OnResumeAutoSelect(U) override { heard += "resume "; }
    void OnCurrentSelect(U, const Item &item, U, U) override { heard += item ? "current " : "nobody "; }
    void OnSetSequenceFirst(U, U, const std::string &) override { heard += "first "; }
    void OnCancelOtherSequence(U, U, const Item &) override { heard += "cancel "; }
    void OnRequestForOtherSequence(U, U, const Item &, U) override { heard += "other "; }
    std::string heard;
};

TEST_F(RoomTest, KeepsTheLimitsOfItsSequences)
{
    confirm(0);
    SequenceSink sink;
    // There is no manager to attach to until the server has announced its sequences.
    EXPECT_FALSE(room->Attach2SequenceMgr(sink));
    arriveInside(CUcRoomModuleCreateSequencenotify{{{.maxItems = 3, .maxItemsPerUser = 1}}});
    const CSmartPointer<CSequenceMgr> manager = room->Attach2SequenceMgr(sink);
    const SequenceItem mine{.userId = own}, others{.userId = 7}, exempt{.userId = own, .itemType = 1};

    // Our own item of type 1 doesn't count towards the one item per user, so the request after it
    // is accepted.
    arriveInside(CUcRoomModuleSequencePublish{.items = {exempt, others}});
    EXPECT_EQ(manager->Request(0, {}, false), UC_OK);
    arriveInside(CUcRoomModuleSequencePublish{.items = {mine, others}, .current = mine});
    // Our item is now in the list, so the plain request fails, while one with the flag set and one
    // for the exempt type pass. The request for user 7 passes too, although he has an item
    // already, as only two of three places are taken. Sequence 1 doesn't exist.
    EXPECT_THAT(
        (std::vector{manager->Request(0, {}, false), manager->Request(0, {}, true), manager->Request(0, exempt, false),
                     manager->RequestForOther(0, others, false), manager->Request(1, {}, true)}),
        ElementsAre(UC_ERROR_FAILURE, 0, 0, 0, UC_ERROR_INVALID_ARGUMENT));
    // Three items fill the sequence, and now the request for another user fails too.
    arriveInside(CUcRoomModuleRegisterSequenceRspn{.items = {others, others, others}});
    EXPECT_EQ(manager->RequestForOther(0, others, false), UC_ERROR_FAILURE);

    wire->packages.clear();
    arriveInside(CUcRoomModulecurrentremoverqst{0, others});
    arriveInside(CUcRoomModulecurrentremoverqst{0, mine});
    arriveInside(CUcRoomModulepauseautoselectrspn{0xffffffff});
    manager->CancelOtherSequence(0, 0);
    // The pause for sequence 0xffffffff leaves no word here: a notice for a sequence that doesn't
    // exist is not passed on.
    EXPECT_EQ(sink.heard, "nobody list current list register nobody nobody ");
    const auto sent = wire->take<CUcRoomAppDataBase>();
    ASSERT_EQ(sent.size(), 2u);
    EXPECT_EQ(sent[0].data.FlattenPackage()[0], 51);
    // The last four bytes are our id 0x401015, low byte first. The explicit length is needed
    // because the text contains zero bytes.
    EXPECT_EQ(sent[1].data.FlattenPackage(), std::string("\x25\0\0\0\0\0\x15\x10\x40\0", 10));

    // An announcement without sequences takes away the old one, and the manager we still hold then
    // refuses to register for it.
    arriveInside(CUcRoomModuleCreateSequencenotify());
    EXPECT_EQ(manager->RegisterSequence(0), UC_ERROR_NOT_AVAILABLE);
}

} // namespace
