#include "tests/classroom/conference/meeting/MeetingTest.h"

#include "classroom/conference/units/CacheUnits.h"
#include "classroom/conference/units/RoomControlUnits.h"
#include "classroom/conference/units/RoomUnits.h"
#include "classroom/conference/units/SessionUnits.h"

namespace {

class ClassTest : public MeetingTest
{
protected:
    void SetUp() override
    {
        ASSERT_TRUE(joins(teacher, 0, 1));
        ASSERT_TRUE(joins(student));
        ASSERT_TRUE(hears(teacher, "roster 0 user 2"));
    }

    void tellStudent(auto unit)
    {
        for (const auto &attendee : server.attendees("c1"))
            if constexpr (requires { unit.channelId; })
                unit.channelId = attendee.userId == student.id ? attendee.roomUserId : unit.channelId;
        server.send("c1", student.id, unit);
    }

    Participant teacher{params(1, 1)}, student{params(2)};
};

TEST_F(MeetingTest, SaysWhoHeIsWhenHeJoins)
{
    classroom.configuration = "<conf>\n<license site=\"9\" conf=\"8\" panelist=\"7\"/>\n<audio codec=\"5\"/>\n</conf>";
    server.open(classroom);
    MeetingParams given = params(1, 2);
    given.albAddress = server.url();
    given.idcs = {{"a", "", 1, server.url("/missing")}, {"b", "", 2, server.url("/routing/b")}};
    Participant teacher(given);
    ASSERT_TRUE(joins(teacher, 0, 2));
    EXPECT_EQ(teacher.heard.front(), "configuration 0 " + classroom.configuration);
    EXPECT_EQ(server.last<CAlbUserPingCreateRequest>().ping.idcSelector, "b");
    const auto request = server.last<CUcSvrJoinConfRqst>();
    EXPECT_EQ(std::tuple(request.confLicences, request.panelists, request.ispCode, request.confFlag),
              std::tuple(8u, 7u, 2u, 0x10u));
    EXPECT_EQ("tcp://" + request.connectServer, server.conferenceServer("c1"));
    EXPECT_THAT(request.confResources, ElementsAre(ResourceItem{.type = RESOURCE_CODEC, .id = 5}));
    EXPECT_EQ(request.roomResources.at(0).description, "ConfToken_ID_FOR_failOVER");
    EXPECT_EQ(request.user->name, "user 1");
    EXPECT_EQ(server.last<CUcSvrRegisterRoomRqst>().flags, 0x20001u);
    EXPECT_TRUE(server.attendees("c1").at(0).isOverUdp);
}

TEST_F(ClassTest, WhatOneDoesInTheRoomTheOtherSees)
{
    EXPECT_THAT(student.roster, ElementsAre(1, 2));
    struct Case {
        int result;
        const char *line;
    };
    for (const auto &[result, line] : {
             Case{teacher->SetUserRole(2, 2), "role 2 2 by 1"},
             {teacher->SetUserPrivilege(1ull << 40, 2), "privileges 2 1099511627776 by 1"},
             {teacher->SetUserStatus(5, 2), "status 2 5 by 1"},
             {teacher->SetUserSort(6, 2), "order 2 6 by 1"},
             {teacher->UpdateRosterInfo({.m_dwUserID = 1, .name = "Wang"}), "roster 2 Wang"},
             {teacher->Lock(true), "lock 1 by 1"},
             {teacher->Publish(1, 0), "publish 1 by 1"},
             {teacher->Record(1), "record 1 by 1"},
             {teacher->UpdateResource({{UT_ADD, {30, "floor", 2, 44}}}), "resource 0 floor 44 of 2"},
             {teacher->SetToken("pen", true, "red", true), "token pen 1 by 1"},
             {teacher->SetUserData("topic", "sums"), "text topic sums"},
             {teacher->SetUserDataValue("score", UINT64_MAX), "number score 18446744073709551615"},
             {teacher->SendDataToUser(2, 1, "psst"), "private psst from 1"},
             {teacher->SendData(teacher.channel, 1, "hello", false), "public hello from 1"},
             {teacher->EjectUserEx(2, 3), "ejected 2 by 1 for 3"},
         }) {
        EXPECT_EQ(result, UC_OK) << line;
        EXPECT_TRUE(hears(student, line));
    }
    EXPECT_TRUE(hears(teacher, "own token pen 1 0"));
    EXPECT_THAT((std::vector{teacher->SetUserRole(2, 99), teacher->EjectUser(99), teacher->Record(0)}),
                ElementsAre(UC_ERROR_NOT_FOUND, UC_ERROR_FAILURE, UC_ERROR_FAILURE));

    teacher->Lock(false);
    ASSERT_TRUE(settles(teacher));
    Participant late(params(3));
    ASSERT_TRUE(joins(late));
    EXPECT_TRUE(hears(late, "token pen 1 by 1") && hears(late, "text topic sums"));
    Participant naughty(params(4));
    ASSERT_TRUE(joins(naughty) && hears(teacher, "roster 0 user 4"));
    EXPECT_EQ(teacher->EjectUser(4), UC_OK);
    EXPECT_TRUE(hears(naughty, "ejected 4 by 1") && hears(naughty, "lost 10"));

    EXPECT_EQ(teacher->Leave(false), UC_OK);
    EXPECT_TRUE(hears(teacher, "3: unregistered 8") && hears(teacher, "left 0"));
    EXPECT_TRUE(hears(late, "roster 1 Wang"));
    EXPECT_EQ(teacher->Lock(true), UC_ERROR_QUEUE_STOPPED);
    EXPECT_EQ(teacher.module(documents).session->SetToken("pen", true, "", true), UC_ERROR_NOT_AVAILABLE);
    EXPECT_EQ(teacher->Join(1, false), UC_ERROR_NOT_AVAILABLE);
}

TEST_F(ClassTest, HearsWhatOnlyAServerSays)
{
    tellStudent(CUcSvrRoomRecord_Rspn{.state = 2});
    tellStudent(CUcSvrRoomRecord_Status{.action = 1, .url = "no"});
    tellStudent(CUcSvrRoomRecord_Status{.action = 2, .url = "abc"});
    tellStudent(CUcSvrRoomTeleStatusNotify());
    tellStudent(CUcSvrRoomTeleCallFailver{.reason = 3, .callId = "110", .value = 4});
    tellStudent(CUcSvrRoomToken_Rspn{.name = "refused", .result = 1});
    tellStudent(CUcUserStatusRoomRspn{.userId = 0x7f0015});
    tellStudent(CUcSvrMcuBWReport{0x40000, 0xffff});
    tellStudent(CUcSvrMcuBWReport{0x40000, 1});
    tellStudent(CUcSvrMcuBWReport{0x3ffff, 0xffff});
    tellStudent(CUcSvrLeaveConfRspn{.nodeId = 1}); // somebody else's
    server.broadcast("c1", "<conf/>");
    server.broadcast("c1", "<a><broadmessage/></a>");
    student.heard.clear();
    ASSERT_TRUE(hears(student, "message <a>"));
    EXPECT_THAT(student.heard,
                ElementsAre("record 2 by 0 900150983cd24fb0d6963f7d28e17f72 abc", "telephone 1", "call 110 3 4",
                            "network 20 0", "network 80 0", "configuration 1 <conf/>"));
}

TEST_F(ClassTest, KeepsTheServersTimeUnlessItsAnswerIsLate)
{
    server.ignore(CUcSvrRealtimeStampSyncCheck::type);
    for (const auto &[root, rtt] : {std::pair(5000u, 1000u), {9000u, 1002u}}) {
        const std::size_t checks = server.count(CUcSvrRealtimeStampSyncCheck::type);
        tellStudent(CUcSvrRealtimeStampSyncSet{root, GetTickCount() - rtt});
        ASSERT_TRUE(serverGets(CUcSvrRealtimeStampSyncCheck::type, checks + 1));
        EXPECT_EQ(student->GetCurrentTimeStamp(), 5500u);
    }
}

TEST_F(ClassTest, WhatOneDoesInASessionTheOtherSees)
{
    IMeetingSession &session = *teacher.module(documents).session;
    const std::uint32_t channel = teacher.module(documents).channel;
    session.Unicast(2, 1, "psst");
    session.SetUserData("page", "one");
    session.SetUserDataValue("level", 7);
    session.SetToken("pen", true, "", true);
    session.UpdateResource({{UT_ADD, {5, "sheet", 1, 9}}});
    std::thread([&] { session.SendData(channel, 4, "picture", false); }).join();
    session.SendData(channel, 2, "voice", false);
    for (const char *line : {"3: private psst from 1", "3: text page one", "3: number level 7", "3: token pen 1 by 1",
                             "3: resource 0 sheet of 1", "3: public picture from 1", "3: public voice from 1"})
        EXPECT_TRUE(hears(student, line));
    EXPECT_EQ(student.count("2: p"), 0u);
    EXPECT_EQ(session.Unicast(99, 1, "nobody"), UC_ERROR_FAILURE);
}

TEST_F(ClassTest, VideoIsSentOnlyWhileSomebodyWatches)
{
    Participant::Module &camera = teacher.module(video), &screen = student.module(video);
    camera.session->UpdateResource({{UT_ADD, {RESOURCE_CHANNEL, "VIDEO_1", 1}}});
    ASSERT_TRUE(hears(teacher, "2: unwatched") && hears(student, "2: resource 0 VIDEO_1 of 1"));
    EXPECT_EQ(camera.session->SendData(screen.last.value, 1, "unseen", false), UC_OK);
    screen.session->UpdateResource({{UT_JOIN_CHANNEL, screen.last}});
    ASSERT_TRUE(hears(teacher, "2: watched"));
    camera.session->SendData(screen.last.value, 1, "seen", false);
    EXPECT_TRUE(hears(student, "2: public seen from 1"));
    EXPECT_EQ(server.count(CUcSvrSessAppData::type), 1u);
    screen.session->UpdateResource({{UT_LEAVE_CHANNEL, screen.last}});
    EXPECT_TRUE(hears(teacher, "2: unwatched"));
}

TEST_F(ClassTest, ASessionThatIsAnnouncedAgainWorksAgain)
{
    const std::uint32_t id = server.last<CUcSvrSessRegistRqst>().channelId;
    const CSmartPointer<IMeetingSession> earlier = student.module(documents).session;
    tellStudent(CUcSvrRoomCreateSessNotify{.sessions = {{id, id, 0, 21}, {id, id, 0, documents}}});
    EXPECT_TRUE(hears(student, "3: registered 0"));
    EXPECT_EQ(student.count("session 21"), 0u);
    EXPECT_EQ(earlier->SendData(5, 1, "x", false), UC_ERROR_QUEUE_STOPPED);
}

TEST_F(MeetingTest, SharesFileBlocksDirectlyAndByAddress)
{
    classroom.blocksByUrl = true;
    server.open(classroom);
    Participant teacher(params(1)), student(params(2));
    ASSERT_TRUE(joins(teacher) && joins(student));
    Participant::Module &from = teacher.module(documents), &to = student.module(documents);
    std::map<std::uint32_t, std::string> blocks;
    for (const std::uint32_t block : {0, 1}) {
        for (int i = 0; blocks[block].size() < 40'000; ++i)
            blocks[block] += std::to_string(i + block);
        from.blocks->SendCacheData(from.handle, block, blocks[block]);
    }
    ASSERT_TRUE(hears(teacher, "3: sent 1"));
    for (const std::uint32_t block : {0, 1})
        to.blocks->RequestCacheData(from.handle, block, 0, block == 0);
    EXPECT_TRUE(hears(student, "3: block 0") && hears(student, "3: block 1"));
    EXPECT_TRUE(to.got == blocks);
    EXPECT_EQ(server.count(CUcSvrRequestCacheDataRqstEx::type), 1u);
}

TEST_F(ClassTest, FollowsAMoveAndBringsTheLockAndTheFilesAlong)
{
    Participant::Module &from = teacher.module(documents);
    const std::uint32_t file = from.handle;
    from.blocks->SendCacheData(file, 0, "page");
    teacher->Lock(true);
    ASSERT_TRUE(hears(teacher, "3: sent 0") && hears(student, "lock 1") && settles(student));
    server.move("c1");
    ASSERT_TRUE(hears(teacher, "lost 8") && hears(student, "lost 8"));
    const std::size_t pings = server.count(ALB_CREATE_PING);

    ASSERT_TRUE(joins(teacher, 0x1000, 1) && joins(student, 0x1000));
    EXPECT_EQ(server.count(ALB_CREATE_PING), pings);
    EXPECT_THAT(server.last<CUcSvrJoinConfRqst>().connectServer, testing::StartsWith("127.0.0.3:"));
    EXPECT_EQ(server.last<CUcSvrJoinConfRqst>().confFlag, 0x80000000u);
    EXPECT_TRUE(hears(teacher, "lock 1") && hears(teacher, "3: sent 0"));
    student.module(documents).blocks->RequestCacheData(file, 0, 0, true);
    ASSERT_TRUE(hears(student, "3: block 0"));
    EXPECT_EQ(student.module(documents).got[0], "page");
}

TEST_F(MeetingTest, ARedEnvelopeClientOutlastsARejoinButServesNoOtherClassroom)
{
    struct : IHongBaoSink {
        void OnQueryBalance(int result, std::uint32_t) override { results.push_back(result); }
        void OnCreateHongbaoResult(int, const std::string &) override {}
        void OnGrabHongbao(int, const std::string &, std::uint32_t) override {}
        void OnQueryHongbaoList(const std::vector<CHongbaoInfo> &) override {}
        void OnQueryHongbaoGrabList(const std::string &, const std::vector<CGrabInfo> &) override {}
        void OnQuerySelfGrabList(const std::vector<CUserGrabInfo> &) override {}
        void OnQueryTipTotalAmount(int, std::uint32_t) override {}
        void OnQueryTipTopList(int, const std::vector<TipEntry> &) override {}
        std::vector<int> results;
    } sink;
    MeetingParams elsewhere = params(1);
    elsewhere.confId = "c2";
    Participant here(params(1)), there(elsewhere);
    ASSERT_TRUE(joins(here));
    const auto client = here->CreateHongbao(server.url("/hongbao/"), sink);
    server.restart();
    ASSERT_TRUE(hears(here, "lost") && joins(here, 0x1000));
    there->Join(8, false);
    ASSERT_TRUE(hears(there, "joined 0"));
    EXPECT_EQ(here->CreateHongbao("", sink), client);
    EXPECT_NE(there->CreateHongbao(server.url("/hongbao/"), sink), client);
    client->QueryBalance();
    EXPECT_TRUE(pumpUntil([&] { return sink.results == std::vector{0}; }));
}

TEST_F(MeetingTest, GoesOverToTheDataCentreThatIsChosenWhileJoined)
{
    server.serve("/albcmd/", [node = server.conferenceServer("c1")](const auto &request) {
        const std::string asked = request.text("idc");
        return service::classroom::WebAnswer{"<PingResult result=\"succeeded\" connectsvr=\"" + node
                                             + "\" ipowner=\"1\" idcid=\"" + (asked.empty() ? "north" : asked)
                                             + "\"/>"};
    });
    MeetingParams given = params(1);
    given.albAddress = server.url();
    given.idcs = {{.id = "north"}, {.id = "south"}};
    Participant who(given);
    ASSERT_TRUE(joins(who));
    EXPECT_EQ(who->SetISPNet("west"), UC_ERROR_FAILURE);
    EXPECT_EQ(who->SetISPNet("north"), UC_OK);
    EXPECT_EQ(who.count("lost"), 0u);
    EXPECT_EQ(who->SetISPNet("south"), UC_OK);
    ASSERT_TRUE(hears(who, "lost 8") && joins(who));
    std::string current;
    who->GetCurrentIDC(current);
    EXPECT_EQ(current, "south");
}

TEST_F(MeetingTest, NoPasswordReachesTheLog)
{
    const std::string answer = "<PingResult result=\"succeeded\" connectsvr=\"" + server.conferenceServer("c1")
        + "\" hostid=\"1\">\n<other/>\n<conf><hostpassword>hush</hostpassword></conf>\n</PingResult>";
    server.serve("/albcmd/", [=](const auto &) { return service::classroom::WebAnswer{answer}; });
    testing::internal::CaptureStderr();
    CLogWrapper::Instance().SetLogLevel(LogLevel::Func);
    for (const std::string &balancer : {server.tcpBalancer(), server.url()}) {
        MeetingParams given = params(1);
        given.albAddress = balancer;
        Participant who(given);
        EXPECT_TRUE(joins(who));
        server.broadcast("c1", "<conf><hostpassword>hush</hostpassword></conf>");
        EXPECT_TRUE(hears(who, "configuration 1"));
    }
    CLogWrapper::Instance().SetLogLevel(LogLevel::Nothing);
    const std::string log = testing::internal::GetCapturedStderr();
    EXPECT_NE(log.find("CHttpPingTransport::OnReceive"), log.npos);
    for (const char *password : {"secret", "hush"})
        EXPECT_EQ(log.find(password), log.npos) << password;
}

TEST_F(MeetingTest, JoinsWithoutABalancerAndEvenWithoutAServer)
{
    MeetingParams given = params(1);
    given.albAddress = server.conferenceServer("c1");
    given.tryUdp = false;
    Participant direct(given, false);
    ASSERT_TRUE(joins(direct));
    EXPECT_FALSE(server.attendees("c1").at(0).isOverUdp);
    server.cut("c1", 1, ClassroomServer::DataLink);
    ASSERT_TRUE(hears(direct, "lost 8") && joins(direct));
    EXPECT_EQ(server.count(ALB_CREATE_PING), 0u);

    given.albAddress = "127.0.0.1:1";
    Participant alone(given, false);
    alone->Join(8, false);
    pass(1s);
    alone->UpdateRosterInfo({.m_dwUserID = 1, .name = "echo"});
    pass(1s);
    alone->SetUserStatus(3, 1);
    alone->Leave(false);
    pass(500ms);
    EXPECT_THAT(alone.heard, ElementsAre("configuration 0 ", "joined 0", "roster 2 echo", "status 1 3 by 0", "left 0"));
}

} // namespace
