/*
 * Speaks the conference protocol to a ClassroomServer over real links, as several people at once,
 * and checks what each of them receives. A Pupil joins, registers in the root room, reads the
 * roster up to himself, then enters a session and listens to its channel; the tests work with the
 * ids gathered on the way. To show that something was not delivered, the sender settles first, so
 * that the server has dealt with it, and the receiver settles next, so that it would have arrived.
 */
#include "service/classroom/ClassroomServer.h"

#include "classroom/conference/routing/ConfParam.h"
#include "classroom/conference/units/CacheUnits.h"
#include "classroom/conference/units/ConferenceUnits.h"
#include "classroom/conference/units/RoomControlUnits.h"
#include "classroom/conference/units/RoomUnits.h"
#include "classroom/conference/units/SessionUnits.h"
#include "classroom/media/video/videoInterfaces.h"
#include "classroom/net/http/HttpRequest.h"
#include "classroom/room/documents/docPayloads.h"
#include "tests/classroom/support/EngineTest.h"
#include "tests/classroom/support/FakeClock.h"
#include "tests/service/classroom/UnitClient.h"

using namespace std::chrono_literals;
using namespace service::classroom;

namespace {

// Gives 0 when no resource has the name.
std::uint32_t idOf(const std::vector<ResourceItem> &resources, const std::string &name)
{
    const auto found = std::ranges::find(resources, name, &ResourceItem::description);
    return found == resources.end() ? 0 : found->id;
}

// Bodies are kept in the order in which requests end, so a test waits for the list to grow before
// it asks again.
struct Bodies : IHttpRequestSink {
    void OnRequestEnd(int, IHttpRequest &, CDataPackage &data) override { all.push_back(data.FlattenPackage()); }
    std::vector<std::string> all;
};

// Somebody in the root room and in its document session.
struct Pupil {
    // Role 8 joins with just the given password, while another role first gets an invitation and
    // joins with the password from it. The link must be declared before joined, because members
    // are initialised in that order and joining already uses it.
    Pupil(ClassroomServer &server, std::uint64_t userId, const std::string &confId = "c", std::uint8_t role = 8,
          const std::string &password = "")
        : link(server.conferenceServer(confId)),
          joined(link.ask<CUcSvrJoinConfRspn>(
              CUcSvrJoinConfRqst{.confId = confId,
                                 .password = role == 8 ? password : server.invite(confId, {userId, "", role}).password,
                                 .userId = userId}))
    {
        const auto room = link.ask<CUcSvrRegisterRoomRspn>(CUcSvrRegisterRoomRqst{
            joined.nodeId, joined.roomSvrId, joined.roomId, 0, {.role = role, .name = std::to_string(userId)}});
        id = room.userId;
        link.send(CUcSvrRoomRosterApplyRq{id, joined.roomSvrId});
        // The roster may come in several notices, and his own entry at the end marks it complete.
        // Those who were there before him thus stand in front, so Ben finds Ann at 0. A failed
        // check ends the loop, which might otherwise wait for a roster that does not come.
        while (!testing::Test::HasFailure() && (roster.empty() || roster.back().user.confUserId != id))
            std::ranges::copy(link.next<CUcRosterNotifyRoom>().updates, std::back_inserter(roster));
        // at() throws if fewer than three sessions are announced, instead of reading past the end.
        const CSessionInfo info = link.next<CUcSvrRoomCreateSessNotify>().sessions.at(2);
        const auto session = link.ask<CUcSvrSessRegisterRspn>(CUcSvrSessRegistRqst{id, info.svrId, info.rootSvrId});
        inSession = session.userId;
        channel = idOf(session.resources, "GEN_SESS_DEF_CHANN_A");
        EXPECT_EQ(listen(channel), 0u);
    }

    // Gives the server's result, where 0 means that he was let in.
    std::uint32_t listen(std::uint32_t to)
    {
        return link.ask<CUcSvrMcuJoinChannRspn>(CUcSvrMcuJoinChannRqst{inSession, to}).result;
    }
    // His id in the session of the cameras.
    std::uint32_t entersCameras()
    {
        // This session's number follows from the room's, so it can be entered without looking it
        // up in the notice.
        const std::uint32_t cameras = joined.roomId + 2;
        return link.ask<CUcSvrSessRegisterRspn>(CUcSvrSessRegistRqst{id, cameras, cameras}).userId;
    }
    // Whatever the server had to send him before is there after this.
    UnitClient &settled()
    {
        // The request only serves as a round trip, and units that come in before its answer stay
        // there for has and next.
        listen(channel);
        return link;
    }

    UnitClient link;
    CUcSvrJoinConfRspn joined;
    std::vector<RosterUpdate> roster;
    std::uint32_t id, inSession, channel;
};

class LocalClassroom : public EngineTest
{
protected:
    // The client is a temporary, so its link is gone after the statement and only the result
    // remains. The address is asked for "c" even if the request names another conference.
    std::uint32_t join(const CUcSvrJoinConfRqst &request)
    {
        return UnitClient(server.conferenceServer("c")).ask<CUcSvrJoinConfRspn>(request).result;
    }

    ClassroomServer server;
};

TEST_F(LocalClassroom, LetsInOnlyWhoMayJoin)
{
    server.open({.id = "guarded", .password = "secret"});
    EXPECT_EQ(join({.confId = "guarded", .password = "guess"}), WrongPassword);
    EXPECT_EQ(join({.confId = "guarded", .password = "secret"}), 0u);

    Pupil ann(server, 1, "c", 1);
    // The conference was opened without a password, yet a wrong one is refused rather than
    // ignored.
    EXPECT_EQ(join({.confId = "c", .password = "other"}), WrongPassword);
    ann.link.ask<CUcSvrRoomLockRspn>(CUcSvrRoomLockRqst{ann.id, ann.joined.roomId, 1});
    EXPECT_EQ(join({.confId = "c"}), RoomLocked);
    // The lock holds for an invited role 4 too, and only role 1 passes it.
    for (const std::uint32_t role : {1, 4}) {
        const std::string password = server.invite("c", {5, "", role}).password;
        EXPECT_EQ(join({.confId = "c", .password = password}), role == 1 ? 0 : RoomLocked);
    }
}

TEST_F(LocalClassroom, AStudentIsNobodyElseWhateverHeNames)
{
    const service::classroom::Guest wang{1001, "Wang", 3};
    const std::string password = server.invite("c", wang).password;
    // Wang's id was given out with a password, so the bare id does not get in.
    EXPECT_EQ(join({.confId = "c", .userId = wang.userId}), WrongPassword);
    Pupil ann(server, 1);
    const CUserInfo teacher{.m_dwUserID = wang.userId, .role = 3, .name = "Wang"};
    // She registers again on her own link, now with the teacher's id, role and name.
    ann.link.ask<CUcSvrRegisterRoomRspn>(
        CUcSvrRegisterRoomRqst{ann.joined.nodeId, ann.joined.roomSvrId, ann.joined.roomId, 0, teacher});
    Pupil ben(server, 2);
    // Only the name was taken over: the user id is still 1 and the role is the default one.
    EXPECT_EQ(ben.roster.at(0).user, (CUserInfo{.confUserId = ann.id, .m_dwUserID = 1, .name = "Wang"}));
    // This tries to set Ben's status from Ann's link, so no status notice may reach him.
    ann.link.send(CUcUserStatusRoomRqst{ann.id, 0, ben.id, 0x80});
    ann.settled();
    EXPECT_FALSE(ben.settled().has<CUcUserStatusRoomRspn>());
}

TEST_F(LocalClassroom, ALockedRoomLetsBackInWhoWasNotPutOut)
{
    const auto comesBack = [this](std::uint64_t userId) {
        return join({.confId = "c", .userId = userId, .confFlag = CONF_FLAG_REJOIN});
    };
    Pupil wang(server, 1001, "c", 3), ann(server, 1);
    wang.link.ask<CUcSvrRoomLockRspn>(CUcSvrRoomLockRqst{wang.id, 0, 1});
    EXPECT_EQ(comesBack(2), RoomLocked); // he was never here
    EXPECT_EQ(comesBack(1), 0u);
    wang.link.send(CUcRoomEjectUserRqst{wang.id, 0, ann.id});
    EXPECT_EQ(ann.link.next<CUcRoomEjectUserRqst>().source, wang.id);
    // Both notices are awaited so that she has surely been put out before she tries to come back.
    ann.link.next<CUcSvrLeaveConfRspn>();
    EXPECT_EQ(comesBack(1), RoomLocked);
}

TEST_F(LocalClassroom, AVisitorOfTheLaunchSiteKeepsTheRoleThatHeIsGiven)
{
    server.open({.id = "c", .number = "1", .watchword = "w"});
    Bodies login;
    const auto http = CreateNetHttpRequest();
    // The answer to this form carries a password that stands for the visitor, and it is cut out
    // below as the text between "confPassword":" and the next quotation mark.
    http->Post(server.url("/training/site/loginInfo"), CDataPackage("webcastId=c&role=7&watchword=w"), login, 1);
    ASSERT_TRUE(pumpUntil([&] { return !login.all.empty(); }));
    const std::string name = "\"confPassword\":\"", rest = login.all[0].substr(login.all[0].find(name) + name.size());
    const std::string key = rest.substr(0, rest.find('"'));

    Pupil wang(server, 1001, "c", 3), ann(server, 1, "c", 8, key);
    // The role given here must stay with the password: coming back with it opens the locked room,
    // while the same id without it stays outside.
    wang.link.ask<CUcSvrSetUserRoleRoomRspn>(CUcSvrSetUserRoleRoomRqst{wang.id, 0, ann.id, 1});
    wang.link.ask<CUcSvrRoomLockRspn>(CUcSvrRoomLockRqst{wang.id, 0, 1});
    EXPECT_EQ(join({.confId = "c", .password = key, .userId = 1}), 0u) << "a leader opens locked doors";
    EXPECT_EQ(join({.confId = "c", .userId = 1}), RoomLocked) << "somebody else names her id";
}

TEST_F(LocalClassroom, RelaysWithinOneConferenceAndUnderOwnIdsOnly)
{
    Pupil ann(server, 1), ben(server, 2), stranger(server, 3, "elsewhere");
    const auto say = [&](std::uint32_t source, std::uint32_t to, std::uint16_t flags, std::string_view text) {
        ann.link.send(CUcSvrSessAppData{source, to, flags, CDataPackage(text)});
    };
    // Neither this nor the next may arrive: the first carries Ben's id as its source, and the
    // second goes to his id in the room, not in the session. If either got through, it would spoil
    // the order of the three texts read below.
    say(ben.inSession, ann.channel, 0x8001, "forged");
    say(ann.inSession, ben.id, 1, "beside the session");
    say(ann.inSession, ann.channel, 1, "to the others");
    say(ann.inSession, ben.inSession, 1, "to Ben");
    say(ann.inSession, ann.channel, 0x8001, "to all");
    for (const char *text : {"to the others", "to Ben", "to all"})
        EXPECT_EQ(ben.link.next<CUcSvrSessAppData>().data.FlattenPackage(), text);
    // Flags 0x8001 send a text back to its sender as well, while 1 does not. So the first thing
    // Ann gets is "to all", although "to the others" went to the same channel before.
    EXPECT_EQ(ann.link.next<CUcSvrSessAppData>().data.FlattenPackage(), "to all");
    EXPECT_FALSE(stranger.settled().has<CUcSvrSessAppData>());
    // An id works only on the link it was given to, so Ann cannot listen in Ben's name.
    EXPECT_NE(ann.link.ask<CUcSvrMcuJoinChannRspn>(CUcSvrMcuJoinChannRqst{ben.id, ann.channel}).result, 0u);
}

TEST_F(LocalClassroom, VoiceTakesTheDataLinkWhichIsBoundOnce)
{
    Pupil ann(server, 1), ben(server, 2);
    // The address for the data link comes with the answer to joining. The thief knows the node's
    // id as well, but that id is bound already when he asks.
    UnitClient data(ben.joined.addresses.at(0), CONNECTION_TP_UDP), thief(server.conferenceServer("c"));
    EXPECT_EQ(data.ask<CUcSvrBindDataChannRspn>(CUcSvrBindDataChannRqst{ben.joined.nodeId, "c"}).result, 0u);
    EXPECT_NE(thief.ask<CUcSvrBindDataChannRspn>(CUcSvrBindDataChannRqst{ben.joined.nodeId, "c"}).result, 0u);
    const auto say = [&](const char *text) {
        ann.link.send(CUcSvrSessAppData{ann.inSession, ann.channel, 2, CDataPackage(text)});
    };
    say("voice");
    EXPECT_EQ(data.next<CUcSvrSessAppData>().source, ann.inSession);
    // While the data link stands still the server must drop "old" instead of queuing it. Ann
    // settles so that the server has had it before Ben reads on; otherwise it could arrive late
    // and be taken for "new".
    data.pause(true);
    say("old");
    ann.settled();
    data.pause(true); // answered only after what had arrived was read
    data.pause(false);
    say("new");
    EXPECT_EQ(data.next<CUcSvrSessAppData>().data.FlattenPackage(), "new")
        << "it is not kept as reliable data would be";
}

TEST_F(LocalClassroom, ALatecomerGetsTheStateAndALeaverTakesHisOwnAlong)
{
    Pupil ann(server, 1);
    ann.link.send(CUcUserStatusRoomRqst{ann.id, 0, ann.id, 0x8000});
    ann.link.send(CUcSvrRoomUserData_Rqst{ann.id, 0, "key", "value"});
    ann.link.send(CUcSvrRoomToken_Rqst{ann.id, 0, ann.id, "chalk", "", true});
    // The server assigns the id of the new channel, so the resource is taken from its answer for
    // use below.
    const ResourceItem video = ann.link
                                   .ask<CUcSvrSessUpdateResourceRspn>(CUcSvrSessUpdateResourceRqst{
                                       ann.inSession, 0, {{UT_ADD, {RESOURCE_CHANNEL, ann.inSession, "VIDEO_1", 0}}}})
                                   .updates.at(0)
                                   .resource;

    Pupil ben(server, 2);
    ASSERT_EQ(ben.roster.size(), 2u);
    EXPECT_EQ(ben.roster[0].user, (CUserInfo{.confUserId = ann.id, .m_dwUserID = 1, .status = 0x8000, .name = "1"}));
    EXPECT_EQ(ann.link.next<CUcRosterNotifyRoom>().updates.at(0).user.m_dwUserID, 2u);
    EXPECT_EQ(ben.link.next<CUcSvrRoomUserDataListNotify>().entries.at(0).value, "value");
    EXPECT_EQ(ben.link.next<CUcSvrRoomTokenListNotify>().tokens.at(0).owner, ann.id);
    // While Ann holds the token, Ben can neither take it nor give it back for her.
    for (const bool set : {true, false})
        EXPECT_NE(ben.link.ask<CUcSvrRoomToken_Rspn>(CUcSvrRoomToken_Rqst{ben.id, 0, ben.id, "chalk", "", set}).result,
                  0u);
    ben.link.send(CUcSvrSessUpdateResourceRqst{ben.inSession, 0, {{UT_REMOVE, video}}}); // it is not his
    // Success here shows that the channel outlived his attempt to remove it, and his listening is
    // what Ann is told of next.
    EXPECT_EQ(ben.listen(video.id), 0u);
    EXPECT_EQ(ann.link.next<CUcSvrSessionVideoSubChangNotify>().sub, 1);

    // With her link gone, Ben must hear of three things: she left the roster, her camera was
    // removed and the token is free. Only he is then left in the conference.
    server.cut("c", 1, ClassroomServer::CommandLink);
    EXPECT_EQ(ben.link.next<CUcRosterNotifyRoom>().updates.at(0).action, UT_REMOVE);
    EXPECT_EQ(ben.link.next<CUcSvrSessUpdateResourceRspn>().updates.at(0), (ResourceUpdate{UT_REMOVE, video}));
    EXPECT_FALSE(ben.link.next<CUcSvrRoomToken_Rspn>().set);
    EXPECT_EQ(server.attendees("c").size(), 1u);
}

TEST_F(LocalClassroom, BlocksReachWhoAskedEarlyOrByAddress)
{
    server.open({.id = "c", .blocksByUrl = true});
    Pupil ann(server, 1), ben(server, 2);
    ben.link.send(CUcSvrRequestCacheDataRqst{ben.inSession, 7, 0});
    // The request must be with the server before the first bytes are, or this would not test
    // asking early.
    ben.settled();
    const std::string first(30000, 'a'), second(10000, 'b');
    const auto upload = [&](std::uint32_t position, const std::string &bytes) {
        return CUcSvrSessSendCacheData{ann.inSession, 7, 0, position, 40000, CDataPackage(bytes)};
    };
    ann.link.send(upload(0, first));
    // Parts must join without a gap or an overlap: after 30000 bytes a part at 20000 is refused,
    // while one at 30000 brings the block to its full 40000.
    EXPECT_NE(ann.link.ask<CUcSvrSessSendCacheDataRspn>(upload(20000, second)).result, 0u);
    EXPECT_EQ(ann.link.ask<CUcSvrSessSendCacheDataRspn>(upload(30000, second)).result, 0u);
    std::string block;
    while (block.size() < 40000) {
        const auto piece = ben.link.next<CUcSvrRequestCacheDataRspn>();
        // Pieces must come in order, each starting where the bytes received so far end.
        ASSERT_EQ(piece.position, block.size());
        block += piece.data.FlattenPackage();
    }
    EXPECT_EQ(block, first + second);

    Bodies fetched;
    const std::string url =
        ben.link.ask<CUcSvrRequestCacheDataRspnEx>(CUcSvrRequestCacheDataRqstEx{ben.inSession, 7, 0}).url;
    const auto http = CreateNetHttpRequest();
    // The address alone fetches the block, and with a further key added it yields an empty body.
    for (const std::string &asked : {url, url + "&key=guess"}) {
        const std::size_t before = fetched.all.size();
        http->Get(asked, fetched, 1);
        ASSERT_TRUE(pumpUntil([&] { return fetched.all.size() > before; }));
    }
    EXPECT_EQ(fetched.all, (std::vector<std::string>{block, ""}));
}

TEST_F(LocalClassroom, AStrokeDoesNotWaitBehindAPage)
{
    Pupil ann(server, 1), ben(server, 2);
    const std::string page(1 << 20, 'p');
    ann.link.ask<CUcSvrSessSendCacheDataRspn>(
        CUcSvrSessSendCacheData{ann.inSession, 7, 0, 0, std::uint32_t(page.size()), CDataPackage(page)});
    ben.link.pause(true); // his line is slow
    ben.link.send(CUcSvrRequestCacheDataRqst{ben.inSession, 7, 0});
    // A round trip would not do on a paused link, so the server's own count tells that it has
    // taken the request and the page is under way before the stroke is sent.
    while (server.count(CUcSvrRequestCacheDataRqst::type) == 0)
        std::this_thread::yield();
    server.send("c", 2, CUcSvrSessAppData{ann.inSession, ben.inSession, 1, CDataPackage("stroke")});
    ben.link.pause(false);
    UnitClient::waitUntil([&] { return ben.link.has<CUcSvrSessAppData>(); }, "the stroke");
    std::size_t before = 0;
    // Adds up the bytes of the page that arrived ahead of the stroke, which must be less than half
    // of its 1,048,576.
    for (const CUcPduBase &unit : ben.link.arrived) {
        if (unit.GetType() == CUcSvrSessAppData::type)
            break;
        if (const auto *piece = unit.As<CUcSvrRequestCacheDataRspn>())
            before += piece->data.GetPackageLength();
    }
    EXPECT_LT(before, page.size() / 2);
}

TEST_F(LocalClassroom, PagesAndPicturesShareASlowLineAndLatePicturesAreDropped)
{
    // Lateness is made by moving this clock, so the test need not sleep.
    FakeClock clock;
    Pupil ann(server, 1), ben(server, 2);
    const std::string page(1 << 20, 'p'), picture(10'000, 'c');
    ann.link.ask<CUcSvrSessSendCacheDataRspn>(
        CUcSvrSessSendCacheData{ann.inSession, 7, 0, 0, std::uint32_t(page.size()), CDataPackage(page)});
    const std::uint32_t hers = ann.entersCameras(), his = ben.entersCameras();
    const auto show = [&](int times, std::uint16_t kind) {
        while (times-- > 0)
            ann.link.send(CUcSvrSessAppData{hers, his, kind, CDataPackage(picture)});
        ann.settled();
    };
    ben.link.pause(true);
    // 100 pictures of 10,000 bytes make 1,000,000, nearly as much as the page, so the two compete
    // for the line on equal terms.
    show(100, VIDEO_DATA_FRAME);
    ben.link.send(CUcSvrRequestCacheDataRqst{ben.inSession, 7, 0});
    while (server.count(CUcSvrRequestCacheDataRqst::type) == 0)
        std::this_thread::yield();
    ben.link.pause(false);
    std::size_t pictures = 0, arrived = 0;
    // Counts the pictures that arrive in front of each piece until the page is whole. Only units
    // at the head of the queue are taken, so a picture that came after a piece is not counted too
    // early.
    for (; arrived < page.size(); arrived += ben.link.next<CUcSvrRequestCacheDataRspn>().data.GetPackageLength())
        while (ben.link.has<CUcSvrSessAppData>() && ben.link.arrived.front().GetType() == CUcSvrSessAppData::type)
            pictures += !ben.link.next<CUcSvrSessAppData>().data.empty();
    // More than 10 shows that the page did not hold up the pictures, and fewer than 80 that it did
    // not have to wait for nearly all of them.
    EXPECT_GT(pictures, 10u);
    EXPECT_LT(pictures, 80u);

    Pupil wang(server, 3);
    ben.link.pause(true);
    show(100, VIDEO_DATA_FRAME);
    clock.advance(3s);
    // Wang's whole picture comes 3 s after the 100 changes from Ann, and then she sends one more
    // change and a whole picture of her own.
    wang.link.send(CUcSvrSessAppData{wang.entersCameras(), his, VIDEO_DATA_KEY_FRAME, CDataPackage(picture)});
    wang.settled();
    show(1, VIDEO_DATA_FRAME);
    show(1, VIDEO_DATA_KEY_FRAME);
    ben.link.pause(false);
    for (pictures = 0; ben.link.next<CUcSvrSessAppData>().flags != VIDEO_DATA_KEY_FRAME;)
        ++pictures;
    // Wang's picture ends the count, and fewer than 90 changes before it means that late ones were
    // dropped.
    EXPECT_LT(pictures, 90u);
    // The next unit must be Ann's whole picture, so her last change, which builds on dropped ones,
    // was left out.
    EXPECT_EQ(ben.link.next<CUcSvrSessAppData>().flags, VIDEO_DATA_KEY_FRAME) << "a change of what he has not got";

    ben.link.pause(true);
    show(100, VIDEO_DATA_FRAME);
    clock.advance(3s);
    ben.link.pause(false);
    // The same delay as before, but no whole picture follows, so all 100 changes must still be
    // delivered.
    for (int each = 0; each < 100; ++each) // or the picture would stand still until the next whole one
        ben.link.next<CUcSvrSessAppData>();
}

TEST_F(LocalClassroom, AFileIsHisWhoHasItsHandle)
{
    Pupil ann(server, 1), ben(server, 2);
    // The wish for a handle is sent as session data to an id derived from the room's, and the
    // handle comes back in a unit of the same kind.
    const CUcSvrSessAppData wish{ann.inSession, ann.joined.roomId + 3, 1,
                                 CDataPackage(ModulePdu::Encode(FileHandlePdu{}))};
    const auto given = ModulePdu::Decode<FileHandlePdu>(ann.link.ask<CUcSvrSessAppData>(wish).data.FlattenPackage());
    ASSERT_TRUE(given);
    // Tells whether storing was answered. It sends and settles instead of asking, because Ben gets
    // no answer to wait for.
    const auto store = [&](Pupil &who) {
        who.link.send(CUcSvrSessSendCacheData{who.inSession, given->handle, 0, 0, 4, CDataPackage("page")});
        return who.settled().has<CUcSvrSessSendCacheDataRspn>();
    };
    EXPECT_FALSE(store(ben));
    EXPECT_TRUE(store(ann));
}

TEST_F(LocalClassroom, OnlyItsOwnerSendsPicturesOfACamera)
{
    Pupil ann(server, 1), ben(server, 2);
    const std::uint32_t hers = ann.entersCameras(), his = ben.entersCameras();
    const ResourceUpdate camera{UT_ADD, {RESOURCE_CHANNEL, hers, "VIDEO_1", 0}};
    const auto made = ann.link.ask<CUcSvrSessUpdateResourceRspn>(CUcSvrSessUpdateResourceRqst{hers, 0, {camera}});
    const std::uint32_t channel = made.updates.at(0).resource.id;
    // Ann listens to her own camera's channel, so a picture from Ben would reach her if the server
    // passed it on.
    EXPECT_EQ(ann.link.ask<CUcSvrMcuJoinChannRspn>(CUcSvrMcuJoinChannRqst{hers, channel}).result, 0u);
    ben.link.send(CUcSvrSessAppData{his, channel, 4, CDataPackage("a face")});
    ben.settled();
    EXPECT_FALSE(ann.settled().has<CUcSvrSessAppData>());
}

TEST_F(LocalClassroom, FurtherRoomsAreAnnouncedAndKeptApart)
{
    // Role 4 may open a further room, which a student may not.
    Pupil ann(server, 1, "c", 4), ben(server, 2);
    const auto made = ann.link.ask<CUcSvrCreateRoomRspn>(CUcSvrCreateRoomRqst{ann.joined.nodeId});
    EXPECT_EQ(ben.link.next<CUcCreateRoomNotify>().rooms.at(0).roomId, made.roomId);
    const auto inside =
        ann.link.ask<CUcSvrRegisterRoomRspn>(CUcSvrRegisterRoomRqst{ann.joined.nodeId, made.roomSvrId, made.roomId});
    // She has another id in the new room, and the answer must carry that one. The change itself
    // stays inside, so Ben may not see it.
    EXPECT_EQ(ann.link.ask<CUcSvrRoomUserData_Rspn>(CUcSvrRoomUserData_Rqst{inside.userId, 0, "k"}).channelId,
              inside.userId);
    // Ben knows nobody who is only there, and would take him for the server.
    ann.link.send(CUcSvrRoomappData{inside.userId, ben.id, 1, CDataPackage("an order")});
    EXPECT_FALSE(ben.settled().has<CUcSvrRoomUserData_Rspn>() || ben.link.has<CUcSvrRoomappData>());
    ben.link.send(CUcSvrDestoryRoomRqst{.roomId = made.roomId}); // it is not his
    // No notice reaches Ben, and the room is still there for Ann to close, which he then does hear
    // of.
    EXPECT_FALSE(ben.settled().has<CUcSvrDestoryRoomRspn>());
    ann.link.send(CUcSvrDestoryRoomRqst{.roomId = made.roomId});
    EXPECT_EQ(ben.link.next<CUcSvrDestoryRoomRspn>().destroyer, ann.joined.nodeId);
}

TEST_F(LocalClassroom, TheWaitOfATimeAnswerDoesNotCountAsTheWay)
{
    FakeClock clock;
    Pupil ann(server, 1);
    // The question carries the tick at which it was sent, and the server holds its answer back
    // until the clock has moved on.
    ann.link.send(CUcSvrRealtimeStampSyncCheck{0, GetTickCount()});
    EXPECT_FALSE(ann.settled().has<CUcSvrRealtimeStampSyncSet>());
    clock.advance(5s);
    const auto answer = ann.settled().next<CUcSvrRealtimeStampSyncSet>();
    EXPECT_EQ(answer.rootTimeStamp, 5000u);
    // The tick is that of the moment of answering and not that of the question, so the 5 s of
    // waiting do not look like time spent on the way.
    EXPECT_EQ(answer.tick, GetTickCount());
}

TEST_F(LocalClassroom, MovesEjectsClosesAndRestarts)
{
    // The id of this resource tells one run of the conference from the next: it is the same for
    // all who meet in one and differs after a move.
    const auto token = [](const Pupil &pupil) { return idOf(pupil.joined.roomResources, "ConfToken_ID_FOR_failOVER"); };
    Pupil ann(server, 1), ben(server, 2);
    EXPECT_EQ(token(ann), token(ben));
    server.eject("c", 2);
    EXPECT_EQ(ben.link.next<CUcRoomEjectUserRqst>().userId, ben.id);
    EXPECT_EQ(ben.link.next<CUcSvrLeaveConfRspn>().result, Ejected);

    server.move("c");
    EXPECT_EQ(ann.link.next<CUcUserReconnectNotify>().userId, 1u);
    EXPECT_TRUE(server.conferenceServer("c").starts_with("tcp://127.0.0.3:"));
    Pupil moved(server, 1), cleo(server, 3, "c", 1);
    EXPECT_NE(token(moved), token(ann));

    cleo.link.send(CUcSvrLeaveConfRqst{.nodeId = cleo.joined.nodeId, .close = true});
    moved.link.next<CUcSvrConfCloseNotify>();
    // After the close the same conference id starts afresh, so she finds only herself in the
    // roster.
    Pupil again(server, 1);
    EXPECT_EQ(again.roster.size(), 1u);

    server.restart();
    // Ann's link dates from before the move, and the restart must cut it as well as the new one.
    EXPECT_TRUE(pumpUntil([&] { return ann.link.isCut && again.link.isCut; }));
    EXPECT_TRUE(server.attendees("c").empty());
}

TEST_F(LocalClassroom, OneStudentUsesNothingUp)
{
    Pupil ann(server, 1), ben(server, 2);
    EXPECT_NE(ann.link.ask<CUcSvrCreateRoomRspn>(CUcSvrCreateRoomRqst{ann.joined.nodeId}).result, 0u);
    // The countdown is appended to the name, so the channels of one request differ from each
    // other.
    const auto channels = [&](int count, const std::string &name) {
        std::vector<ResourceUpdate> updates;
        while (count-- > 0)
            updates.push_back({UT_ADD, {RESOURCE_CHANNEL, ann.inSession, name + std::to_string(count), 0}});
        return CUcSvrSessUpdateResourceRqst{ann.inSession, 0, updates};
    };
    ann.link.send(channels(1000, "at once "));
    for (int each = 0; each < 50; ++each)
        ann.link.send(channels(1, std::to_string(each)));
    // 1000 channels in one request and 50 in single ones may bring Ben fewer than 20 notices, so
    // both ways of flooding the session are held back.
    EXPECT_LT(std::ranges::count(ben.settled().arrived, CUcSvrSessUpdateResourceRspn::type, &AnyPdu::GetType), 20);

    ben.link.pause(true); // his line is slow, and much waits for him
    const CDataPackage noise(std::string(1 << 20, 'n'));
    // The server itself puts 63 MiB in Ben's queue, and Ann adds 3 more, which makes 66 in all.
    // What she sends may not cost him his place, so both must still be there at the end.
    for (int megabyte = 0; megabyte < 63; ++megabyte)
        server.send("c", 2, CUcSvrSessAppData{ann.inSession, ann.channel, 1, noise});
    for (int megabyte = 0; megabyte < 3; ++megabyte)
        ann.link.send(CUcSvrSessAppData{ann.inSession, ann.channel, 1, noise});
    ann.settled();
    EXPECT_EQ(server.attendees("c").size(), 2u);
}

}
