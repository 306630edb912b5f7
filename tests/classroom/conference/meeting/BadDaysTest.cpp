#include "tests/classroom/conference/meeting/MeetingTest.h"
#include "tests/classroom/support/Loopback.h"

#include "classroom/conference/core/ArmConf.h"
#include "classroom/net/tp/TPAcceptor.h"

#include <filesystem>

extern "C" std::size_t __sanitizer_get_current_allocated_bytes();

namespace {

class BadDay : public MeetingTest
{
protected:
    // Nothing more comes of the last attempt, and the next one succeeds.
    testing::AssertionResult recovers(std::uint32_t result = 0)
    {
        pass(35s);
        if (student.count("joined") + student.count("lost") + student.count("left") > 0)
            return testing::AssertionFailure() << "a second answer: " << testing::PrintToString(student.heard);
        server.mend();
        return joins(student, result);
    }

    Participant student{params(2)};
};

TEST_F(BadDay, AsksTheBalancerAgainUnlessItsNoIsFinal)
{
    server.refuse(ALB_CREATE_PING, 7);
    student->Join(8, false);
    EXPECT_TRUE(pumpUntil([&] {
        pass(100ms);
        return server.count(ALB_CREATE_PING) >= 2;
    }));
    EXPECT_THAT(student.heard, IsEmpty());
    server.refuse(ALB_CREATE_PING, 4);
    EXPECT_TRUE(pumpUntil([&] {
        pass(100ms);
        return !student.heard.empty();
    }));
    EXPECT_TRUE(hears(student, "joined 4"));
    EXPECT_TRUE(recovers());
}

TEST_F(BadDay, ABalancerThatTalksNonsenseIsAskedUntilOneLeaves)
{
    std::atomic<int> asked = 0;
    server.serve("/albcmd/", [&](const auto &) {
        ++asked;
        return service::classroom::WebAnswer{"<Ping"};
    });
    MeetingParams given = params(1);
    given.albAddress = server.url();
    Participant patient(given);
    patient->Join(8, false);
    EXPECT_TRUE(pumpUntil([&] {
        pass(100ms);
        return asked >= 2;
    }));
    std::this_thread::sleep_for(50ms); // for the answer, after which only the pause is left to end
    pump();
    EXPECT_EQ(patient->Leave(false), UC_ERROR_NOT_AVAILABLE);
    server.mend();
    pass(5s);
    EXPECT_TRUE(joins(patient));
    EXPECT_EQ(server.count(ALB_CREATE_PING), 1u);
}

TEST_F(BadDay, ARefusalIsTheOneAnswer)
{
    server.refuse(CUcSvrJoinConfRqst::type, 14);
    student->Join(8, false);
    EXPECT_TRUE(hears(student, "joined 14"));
    EXPECT_TRUE(recovers());
    server.eject("c1", 2);
    EXPECT_TRUE(hears(student, "ejected 2") && hears(student, "lost 10"));
    EXPECT_TRUE(recovers());
    server.close("c1", 12);
    EXPECT_TRUE(hears(student, "3: unregistered 12") && hears(student, "lost 12"));
    EXPECT_EQ(student->Join(8, false), UC_ERROR_NOT_AVAILABLE);
}

TEST_F(BadDay, ARefusedBindEndsTheMembership)
{
    server.refuse(CUcSvrBindDataChannRqst::type, 1);
    student->Join(8, false);
    EXPECT_TRUE(hears(student, "lost 8"));
    EXPECT_EQ(student->Join(8, false), UC_ERROR_NOT_AVAILABLE);
}

TEST_F(BadDay, WhatUdpMayNotBindIsBoundOverTcp)
{
    server.ignore(CUcSvrBindDataChannRqst::type);
    student->Join(8, false);
    ASSERT_TRUE(serverGets(CUcSvrBindDataChannRqst::type));
    server.mend();
    server.send("c1", 2, CUcSvrBindDataChannRspn{.result = 1});
    EXPECT_TRUE(pumpUntil([&] { return server.attendees("c1").at(0).isBound; }));
    EXPECT_FALSE(server.attendees("c1").at(0).isOverUdp);
}

TEST_F(BadDay, AServerThatDoesNotAnswerTheJoinIsGivenUp)
{
    server.ignore(CUcSvrJoinConfRqst::type);
    student->Join(8, false);
    ASSERT_TRUE(serverGets(CUcSvrJoinConfRqst::type));
    pass(29s);
    EXPECT_THAT(student.heard, IsEmpty());
    pass(2s);
    EXPECT_TRUE(hears(student, "joined 8"));
    EXPECT_TRUE(recovers());
}

TEST_F(BadDay, AServerThatDoesNotAnswerTheRegistrationIsGivenUp)
{
    server.ignore(CUcSvrRegisterRoomRqst::type);
    student->Join(8, false);
    ASSERT_TRUE(hears(student, "configuration") && serverGets(CUcSvrRegisterRoomRqst::type));
    pass(29s);
    EXPECT_THAT(student.heard, IsEmpty());
    pass(2s);
    EXPECT_TRUE(hears(student, "lost 8"));
    EXPECT_TRUE(recovers());
}

TEST_F(BadDay, TheEndOfTheRoomAloneEndsTheMembership)
{
    for (const bool isDestroyed : {false, true}) {
        SCOPED_TRACE(isDestroyed);
        Participant who(params(3 + isDestroyed));
        ASSERT_TRUE(joins(who));
        if (isDestroyed)
            server.send("c1", who.id,
                        CUcSvrDestoryRoomRspn{.roomId = server.last<CUcSvrRegisterRoomRqst>().roomId, .result = 12});
        else
            server.send("c1", who.id,
                        CUcSvrUnRegisterRoomRspn{.channelId = server.attendees("c1").back().roomUserId, .result = 12});
        EXPECT_TRUE(hears(who, "3: unregistered 12") && hears(who, "lost 12"));
        EXPECT_EQ(who.count("left") + who.count("lost"), 0u);
        EXPECT_TRUE(pumpUntil([&] { return server.attendees("c1").empty(); }));
    }
}

TEST_F(BadDay, ARestartInAnyStateBringsOneAnswer)
{
    struct Case {
        std::uint16_t unanswered;
        const char *line;
    };
    for (const auto &[unanswered, line] : {Case{CUcSvrJoinConfRqst::type, "joined 8"},
                                           {CUcSvrRegisterRoomRqst::type, "lost 8"},
                                           {CUcSvrBindDataChannRqst::type, "lost 8"},
                                           {CUcSvrSessRegistRqst::type, "lost 8"}}) {
        SCOPED_TRACE(unanswered);
        Participant who(params(unanswered));
        const std::size_t before = server.count(unanswered);
        server.ignore(unanswered);
        who->Join(8, false);
        ASSERT_TRUE(serverGets(unanswered, before + 1));
        server.restart();
        EXPECT_TRUE(hears(who, line));
        who.heard.clear();
        pass(35s);
        EXPECT_THAT(who.heard, IsEmpty());
        server.mend();
        EXPECT_TRUE(joins(who, unanswered == CUcSvrJoinConfRqst::type ? 0 : 0x1000));
    }
}

TEST_F(BadDay, EitherLinkTakesTheMembershipWithIt)
{
    ASSERT_TRUE(joins(student));
    for (const auto link : {ClassroomServer::CommandLink, ClassroomServer::DataLink}) {
        server.cut("c1", 2, link);
        EXPECT_TRUE(hears(student, "3: unregistered 8") && hears(student, "lost 8"));
        EXPECT_TRUE(recovers());
    }
    server.send("c1", 2, CUcUserReconnectNotify{.userId = 3});
    ASSERT_TRUE(settles(student));
    server.send("c1", 2, CUcUserReconnectNotify{.userId = 2});
    EXPECT_TRUE(hears(student, "lost 8"));
    EXPECT_TRUE(recovers());
}

TEST_F(BadDay, ASendThatFailsWhileJoiningDoesNotLeaveTheNetworkPoor)
{
    MeetingParams given = params(1);
    given.albAddress = server.conferenceServer("c1");
    Participant who(given, false);
    ASSERT_TRUE(joins(who));
    who.module(documents).blocks->SendCacheData(who.module(documents).handle, 0, std::string(1 << 20, 'x'));
    server.cut("c1", 1, ClassroomServer::CommandLink);
    ASSERT_TRUE(hears(who, "lost 8"));
    who->Join(8, false);
    clock.advance(200ms); // the next pieces are due before the link is up
    EXPECT_TRUE(hears(who, "network 20 1"));
    EXPECT_TRUE(hears(who, "network 80 1"));
}

TEST_F(BadDay, ABlockWhoseDownloadOutlastsARejoinArrives)
{
    std::atomic<bool> isThere = false;
    std::atomic<int> refusals = 0;
    server.serve("/page", [&](const auto &) {
        if (isThere)
            return service::classroom::WebAnswer{"sums"};
        return ++refusals % 2 ? service::classroom::WebAnswer{"<html>404"}
                              : service::classroom::WebAnswer{.status = 404};
    });
    for (const bool again : {false, true}) {
        if (again) {
            server.cut("c1", 2, ClassroomServer::CommandLink);
            ASSERT_TRUE(hears(student, "lost 8"));
        }
        ASSERT_TRUE(joins(student));
        student.module(documents).blocks->RequestCacheData(7, 0, 0, false);
        const std::uint32_t user = student.module(documents).session->GetUserID();
        server.send("c1", 2, CUcSvrRequestCacheDataRspnEx{0, user, 7, 0, server.url("/page")});
        ASSERT_TRUE(settles(student));
    }
    isThere = true;
    EXPECT_TRUE(pumpUntil([&] {
        pass(100ms);
        return student.module(documents).got[0] == "sums";
    }));
}

TEST_F(BadDay, InformationFromTheBalancerLeavesAnOpenConferenceOpen)
{
    MeetingParams given = params(1);
    given.albAddress = server.url();
    Participant who(given);
    ASSERT_TRUE(joins(who));
    std::atomic<bool> asked = false;
    server.serve("/albcmd/", [&](const auto &) {
        const std::string entry = "<ping idc=\"a\" ipowner=\"1\" url=\"" + server.url("/probe") + "\"/>\n";
        return service::classroom::WebAnswer{"<pinginfo>\n" + entry + entry + "</pinginfo>"};
    });
    server.serve("/probe", [&](const auto &) {
        asked = true;
        return service::classroom::WebAnswer();
    });
    server.move("c1");
    ASSERT_TRUE(pumpUntil([&] { return asked.load(); }));
    server.cut("c1", 1, ClassroomServer::CommandLink);
    EXPECT_TRUE(hears(who, "lost 8"));
}

TEST_F(BadDay, ALeaveIsConfirmedOnceWhateverTheServerDoes)
{
    server.ignore(CUcSvrLeaveConfRqst::type);
    for (const bool isCut : {false, true}) {
        Participant who(params(10 + isCut));
        ASSERT_TRUE(joins(who));
        EXPECT_EQ(who->Leave(false), UC_OK);
        if (isCut)
            server.restart();
        else
            pass(3100ms);
        EXPECT_TRUE(hears(who, "left 0"));
        pass(5s);
        EXPECT_EQ(who.count("left") + who.count("lost"), 0u);
    }
}

// Accepts the first connection with the result 9, and then no other.
struct OneDoorServer : ITransportSink {
    void open(const CNetAddress &address)
    {
        acceptor.emplace([this](CSmartPointer<ITransport> transport) {
            link = transport;
            link->Open(*this);
        });
        EXPECT_EQ(acceptor->Open(address), UC_OK);
    }
    void OnReceive(CDataPackage &, ITransport &) override
    {
        CDataPackage answer;
        if (acceptor && Encode(CUcSvrJoinConfRspn{.result = 9}, answer) == UC_OK) {
            acceptor.reset();
            link->SendData(answer);
        }
    }
    void OnSend(ITransport &) override {}
    void OnDisconnect(int, ITransport &) override {}

    std::optional<CTPAcceptor> acceptor;
    CSmartPointer<ITransport> link;
};

TEST_F(BadDay, WithoutADataTransportOneMayJoinAgain)
{
    OneDoorServer door;
    const CNetAddress place = LoopbackPort(SOCK_STREAM, ownHost()).address(); // nobody else opens a door there
    door.open(place);
    const std::string address = "tcp://" + door.acceptor->GetLocalAddr().ToString();
    server.serve("/albcmd/", [&](const auto &) {
        return service::classroom::WebAnswer{"<PingResult result=\"succeeded\" connectsvr=\"" + address
                                             + "\" topsvr=\"\" ipowner=\"1\" idcid=\"a\" hostid=\"1\">\n</PingResult>"};
    });
    MeetingParams given = params(1);
    given.albAddress = server.url();
    Participant who(given);
    who->Join(8, false);
    ASSERT_TRUE(hears(who, "configuration"));
    const auto start = EngineClock::now();
    ASSERT_TRUE(pumpUntil([&] {
        pass(50ms);
        return !who.heard.empty();
    }));
    EXPECT_GE(EngineClock::now() - start, 2s);
    EXPECT_TRUE(hears(who, "lost 7"));
    EXPECT_EQ(who->Join(8, false), UC_OK);
    EXPECT_TRUE(hears(who, "joined 7")); // now the door is shut for commands too
    server.mend();
    EXPECT_TRUE(joins(who));
}

// A lesson of thirteen callbacks, from the configuration to the loss of the link.
TEST_F(BadDay, MayLeaveOrBeDestroyedInsideEveryCallback)
{
    ASSERT_TRUE(joins(student));
    student->SetToken("pen", true, "", true);
    student->SetUserData("topic", "sums");
    student.module(documents).session->SetUserDataValue("page", 1);
    ASSERT_TRUE(settles(student));
    std::uint64_t user = 100;
    for (const bool destroys : {false, true}) {
        for (std::size_t nth = 1; nth <= 13; ++nth) {
            Participant who(params(++user));
            who.onNote = [&] {
                if (who.heard.size() == nth && destroys)
                    who.meeting.reset();
                else if (who.heard.size() == nth)
                    who->Leave(false);
                else if (who.heard.back().starts_with("3: number"))
                    server.cut("c1", user, ClassroomServer::CommandLink);
            };
            who->Join(8, false);
            ASSERT_TRUE(pumpUntil([&] { return !who.meeting || who.count("left") + who.count("lost") > 0; })) << nth;
            EXPECT_TRUE(pumpUntil([&] { return server.attendees("c1").size() == 1; }));
            pump();
            EXPECT_TRUE(destroys ? who.heard.size() == nth : who.count("left") + who.count("lost") == 1)
                << nth << testing::PrintToString(who.heard);
        }
    }
}

TEST_F(BadDay, IsDestroyedOnItsOwnThread)
{
    ASSERT_TRUE(joins(student));
    std::thread([&] { student.meeting.reset(); }).join();
    EXPECT_EQ(server.attendees("c1").size(), 1u);
    EXPECT_TRUE(pumpUntil([&] { return server.attendees("c1").empty(); }));
}

TEST_F(BadDay, AHundredLessonsLeaveNothingBehind)
{
    const auto entries = [](const char *folder) {
        return std::distance(std::filesystem::directory_iterator(folder), {});
    };
    const auto handles = [&] { return std::pair(entries("/proc/self/fd"), entries("/proc/self/task")); };
    const auto before = handles();
    std::size_t memory = 0;
    for (int lesson = 0; lesson < 100; ++lesson) {
        {
            Participant who(params(5));
            ASSERT_TRUE(joins(who));
            who->Leave(false);
            ASSERT_TRUE(hears(who, "left 0"));
        }
        ASSERT_TRUE(pumpUntil([&] { return handles() == before; })) << lesson;
        if (lesson == 0)
            memory = __sanitizer_get_current_allocated_bytes();
    }
    EXPECT_TRUE(pumpUntil([&] { return __sanitizer_get_current_allocated_bytes() < memory + 10'000; }))
        << __sanitizer_get_current_allocated_bytes() - memory;
}

// A conference without a meeting above it.
struct BareConference : IGCCSink {
    explicit BareConference(const ClassroomServer &server, const std::string &password = "secret")
    {
        conf->Init(this, {.m_strConfID = "c1", .password = password, .albAddress = server.tcpBalancer()}, {});
    }

    void OnPingConfirm(int) override { conf->Join({}, {}, nullptr); }
    void OnJoinConfirm(const CUcSvrJoinConfRspn &) override {}
    void OnLeaveConfirm(std::uint32_t) override {}
    void OnLeaveIndication(std::uint32_t, std::uint32_t) override {}
    void OnNetworkReport(bool, bool) override {}
    void OnRoomCreateConfirm(std::uint32_t, const CRoomInfo &info) override
    {
        room = info.roomId;
        heard += "made ";
    }
    void OnRoomCreateIndication(const CRoomInfo &) override { heard += "opened "; }
    void OnRoomDestroyConfirm(std::uint32_t, std::uint32_t, std::uint32_t) override { heard += "ended"; }
    void OnRoomDestroyIndication(std::uint32_t, std::uint32_t, std::uint32_t) override { heard += "closed"; }

    const CSmartPointer<CArmConf> conf = new CArmConf;
    std::uint32_t room = 0;
    std::string heard;
};

TEST_F(BadDay, DataGoesOverUdpUntilUdpHasFailed)
{
    for (const int failure : {UC_ERROR_DATA_LOST, UC_ERROR_CONNECT_FAILED, UC_ERROR_TIMED_OUT}) {
        BareConference bare(server);
        for (const auto &[overUdp, loss] :
             {std::pair(true, int(UC_ERROR_NETWORK)), {true, failure}, {false, int(UC_ERROR_NETWORK)}}) {
            bare.conf->Ping(false);
            ASSERT_TRUE(pumpUntil([&] { return bare.conf->GetStatus() == CONF_OPEN; }));
            EXPECT_EQ(server.attendees("c1").at(0).isOverUdp, overUdp) << failure;
            bare.conf->OnTransportOver(loss, false);
            ASSERT_TRUE(pumpUntil([&] { return server.attendees("c1").empty(); }));
        }
    }
}

// Further rooms, which the meeting has no use for.
TEST_F(MeetingTest, AConferenceOpensAndClosesRooms)
{
    BareConference maker(server, server.invite("c1", {.userId = 1, .role = 1}).password), other(server);
    for (BareConference *each : {&maker, &other}) {
        each->conf->Ping(false);
        EXPECT_EQ(each->conf->CreateRoom({}), UC_ERROR_NOT_AVAILABLE);
        ASSERT_TRUE(pumpUntil([&] { return each->conf->GetStatus() == CONF_OPEN; }));
    }
    maker.conf->CreateRoom({});
    ASSERT_TRUE(pumpUntil([&] { return maker.room && other.conf->GetRoom(maker.room); }));
    maker.conf->DestroyRoom(maker.room);
    EXPECT_TRUE(pumpUntil([&] { return maker.heard == "made ended" && other.heard == "opened closed"; }));
    EXPECT_EQ(other.conf->DestroyRoom(maker.room), UC_ERROR_NOT_FOUND);
}

} // namespace
