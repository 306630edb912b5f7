/*
 * Feeds arbitrary input to the classroom server's conference and to its envelope ledger. An input
 * is split at a separator into requests, which are handled in turn by objects built anew for that
 * input, so no state passes from one input to the next. The start inputs are encoded from real
 * units, so that the fuzzer begins with requests that get past decoding. The session type is a
 * template argument, which gives each kind of session its own target.
 */
#include "tests/classroom/fuzz/Engine.h"
#include "tests/classroom/net/tp/TestTransport.h"
#include "tests/support/Fuzz.h"

#include "classroom/conference/units/AvModuleUnits.h"
#include "classroom/conference/units/LiveOnDemandUnits.h"
#include "classroom/conference/units/UcPduBase.h"
#include "classroom/room/share/asPayloads.h"
#include "service/classroom/Conference.h"
#include "service/classroom/EnvelopeLedger.h"

#include <ranges>

using namespace service::classroom;

namespace {

constexpr char cut = '|'; // between two requests of an input
// A member's id in a session is its id in the room plus the session type, so inSession belongs to
// type 1.
constexpr std::uint32_t node = 0x400100, user = node + 21, inSession = user + 1, room = 0x10000100;

// Leaves out a unit that cannot be encoded and ends each of the others with the separator, the
// last one too.
std::string talk(std::initializer_list<UnitView> units)
{
    std::string bytes;
    for (const UnitView unit : units)
        if (CDataPackage message; Encode(unit, message) == UC_OK)
            bytes += message.FlattenPackage() + cut;
    return bytes;
}

// Two members who are in the room and in a session; the first says what the input says.
template <std::uint16_t sessionType = 1>
void conference(std::string_view input)
{
    // The engine has to run before the transports and the conference are made.
    mainThread();
    const Reception reception;
    Links links;
    Conference conference({.sessions = {sessionType, 1}}, 1, reception, "");
    // Joins a member, then registers it in the room and in the session, in the order in which a
    // client gets there. It returns a weak pointer, because a request may make the conference drop
    // the member.
    const auto enter = [&](std::uint32_t offset) {
        const CSmartPointer transport(new TestTransport);
        // What the server sends to the members is thrown away.
        transport->sent = [](const CDataPackage &) {};
        const auto member = conference.join(links.add(transport), {}, std::make_shared<Guest>(0, "", 1), "");
        conference.handle(*member, AnyPdu(CUcSvrRegisterRoomRqst{.roomId = room, .user = {.role = 1}}));
        conference.handle(*member, AnyPdu(CUcSvrSessRegistRqst{user + offset, room + sessionType}));
        return std::weak_ptr(member);
    };
    const std::weak_ptr<Member> first = enter(0), second = enter(256);
    for (const auto part : input | std::views::split(cut)) {
        CDataPackage message = CDataPackage::Wrap({part.begin(), part.end()});
        CUcPduBase request;
        // The pointer is locked anew for each request: once the member has left, the remaining
        // parts are skipped.
        if (const auto member = first.lock(); member && CUcPduBase::DecodePdu(message, request) == UC_OK)
            conference.handle(*member, request);
    }
    // The second member leaves whatever state the input has produced, unless it is already gone.
    if (const auto member = second.lock())
        conference.remove(*member);
}

void ledger(std::string_view input)
{
    EnvelopeLedger ledger;
    for (const auto part : input | std::views::split(cut))
        ledger.answer(WebRequest({part.begin(), part.end()}));
}

// The payload as data of the first member in a session of that type, on the channel with that number.
std::string sent(std::uint16_t type, std::uint32_t channel, std::uint16_t flags, const std::string &payload)
{
    return talk({CUcSvrSessAppData{user + type, channel, flags, CDataPackage(payload)}});
}

// A unit inside another unit's payload must not carry the separator, which would split the outer
// request. If nothing was encoded, 0 - 1 wraps to the greatest size and the result is empty.
std::string bare(UnitView unit)
{
    const std::string bytes = talk({unit});
    return bytes.substr(0, bytes.size() - 1);
}

// Opens a channel in the member's session of that type, which then gets the next free number.
std::string opened(std::uint16_t type, const std::string &name)
{
    return talk({CUcSvrSessUpdateResourceRqst{user + type, 0, {{UT_ADD, {RESOURCE_CHANNEL, user + type, name, 0}}}}});
}

// The room has the channels up to 3, and the two sessions those up to 7.
constexpr std::uint32_t ofAll = 4, firstOpened = 8;
const ResourceItem video{RESOURCE_CHANNEL, inSession, "VIDEO_1", 0};
// The type given to conference must be the one passed to opened and sent, since the sender's id is
// derived from it. Channels are named by number, so these inputs also depend on the order in which
// channels are opened.
const FuzzTarget targets[] = {
    {"serverConference",
     conference<>,
     {talk({CUcSvrRoomRosterApplyRq{user}, CUcRosterNotifyRoom{user, 0, {{UT_MODIFY}}},
            CUcSvrSetUserRoleRoomRqst{user, 0, user + 256}, CUcSvrRoomToken_Rqst{user, 0, user, "t", "", true},
            CUcSvrRoomLockRqst{user, 0, 1}, CUcSvrUnRegisterRoomRqst{user}}),
      talk({CUcSvrSessUpdateResourceRqst{inSession, 0, {{UT_ADD, video}}}, CUcSvrMcuJoinChannRqst{inSession, 6},
            CUcSvrSessAppData{inSession, 6, 0x8002}, CUcSvrSessUpdateResourceRqst{inSession, 0, {{UT_REMOVE, video}}},
            CUcSvrRoomDestorySessRqst{user, 0, 1}, CUcSvrRoomCreateSessRqst{user, 0, 2, {video}}}),
      talk({CUcSvrRequestCacheDataRqst{inSession, 1},
            CUcSvrSessSendCacheData{inSession, 1, 0, 0, 2, CDataPackage("hi")}, CUcSvrCancelCacheDataRqst{inSession, 1},
            CUcSvrRealtimeStampSyncCheck{}, CUcSvrLeaveConfRqst{}}),
      talk({CUcSvrCreateRoomRqst{}, CUcSvrRegisterRoomRqst{.roomId = room + 256},
            CUcSvrDestoryRoomRqst{.roomId = room + 256}, CUcSvrLeaveConfRqst{.close = true}})}},
    {"serverVoices", conference<>, {sent(1, 5, 2, std::string(30, '\xC0')) + sent(1, 6, 2, "short")}},
    {"serverCameras",
     conference<2>,
     {opened(2, "VIDEO_0") + sent(2, firstOpened, 8, "sets") + sent(2, firstOpened, 4, "key")
      + sent(2, ofAll, 1, bare(CUcAvModuleAvActiveNotify_rqst{firstOpened, 1}))
      + talk({CUcSvrMcuJoinChannRqst{user + 2, firstOpened}, CUcSvrMcuJoinChannRqst{user + 2, ofAll}})}},
    {"serverScreens",
     conference<7>,
     {opened(7, "APPSHARE") + sent(7, firstOpened, 4, "key") + sent(7, ofAll, 6, ModulePdu::Encode(pdu_as_cmd{1}))
      + talk({CUcSvrMcuJoinChannRqst{user + 7, firstOpened}, CUcSvrUnRegisterRoomRqst{user}})}},
    {"serverPlayback",
     conference<20>,
     {sent(20, room + 20, 1, bare(CUcLiveOnDemandLiveFile_extension{0, 1, "local*1*a*b"}))
      + sent(20, room + 20, 1, bare(CUcLiveOnDemandLiveFile_extension{1, 1, "local*1*a*b"}))
      + talk({CUcSvrMcuJoinChannRqst{user + 20, ofAll}})
      + sent(20, room + 20, 1, bare(CUcLiveOnDemandLiveFile_extension{2, 1, "local*1*a*b"}))}},
    {"serverLedger",
     ledger,
     {"/createHongbao?id=1&sum=9&count=2&type=0&comment=%E5+|/grabHongbao?hongbaoid=1&userid=1|/grabHongbao?hongbaoid=1"
      "|/getHongbaoList|/getUserGrabLog|/createHongbao?id=2&sum=1&count=1&type=3|/getConfTipTuhaoList?maxnbr=1"}},
};

} // namespace
