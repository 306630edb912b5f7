#include "tests/classroom/conference/ConferenceTest.h"

#include "classroom/conference/core/ServerChoice.h"
#include "service/classroom/ClassroomServer.h"

using namespace std::string_literals;

namespace {

// The balancer only listens; the test gives its answers.
class ServerChoiceTest : public QuietTest, ServerChoice::Owner
{
protected:
    ServerChoiceTest()
    {
        server.ignore(ALB_CREATE_PING);
        conference.m_param = {
            .m_strConfID = "c1", .mainIdc = "main", .serviceType = 3, .albAddress = server.tcpBalancer()};
        conference.m_status = CONF_INITED;
    }

    CAlbUserPingRequest nextPing()
    {
        EXPECT_TRUE(pumpUntil([&] { return server.count(ALB_CREATE_PING) > pings; }));
        ++pings;
        return server.last<CAlbUserPingCreateRequest>().ping;
    }
    std::string selector()
    {
        choice.ForgetServer();
        EXPECT_EQ(choice.Ping(false), UC_OK);
        const std::string text = nextPing().idcSelector;
        choice.OnPingResult({0, "tcp://127.0.0.2:1", "", 1, "bj", "", "12"});
        return text;
    }
    bool follow(std::uint32_t instruction, const std::string &text)
    {
        return choice.Follow({.instruction = instruction, .text = text});
    }

    void OnServerChosen(int) override {}
    void OnServerMoved() override {}

    ClassroomServer server;
    std::size_t pings = 0;
    ConferenceState conference;
    ServerChoice choice{conference, *this};
};

TEST_F(ServerChoiceTest, AvoidsAHostThatCameThriceAndFollowsTheServersInstructions)
{
    choice.Init({{"", "a", 1}, {"", "b", 1}});
    EXPECT_THAT((std::vector{selector(), selector(), selector(), selector()}), ElementsAre("", "bj", "bj", "bj_12"));
    choice.OnPingResult({0, "tcp://c", "tcp://t", 1, "bj", "", "12"});
    CUcSvrJoinConfRqst request;
    choice.FillIn(request);
    EXPECT_EQ(std::pair(request.connectServer, request.topServer), std::pair("c"s, "t"s));
    EXPECT_FALSE(follow(1, "12") || follow(1, "") || follow(3, "") || follow(4, "x"));
    EXPECT_TRUE(follow(1, "13"));
    EXPECT_EQ(selector(), "bj+13");
    EXPECT_TRUE(follow(3, "sh_1_2"));
    EXPECT_EQ(selector(), "sh+1_2");
    EXPECT_TRUE(follow(1, "tcp://127.0.0.9:80"));
    choice.ForgetServer();
    choice.Ping(false);
    EXPECT_EQ(choice.GetAddress(), CNetAddress("127.0.0.9", 80));
}

TEST_F(ServerChoiceTest, AsksForTheDataCentreThatWon)
{
    struct Case {
        std::uint32_t serviceType;
        std::string winner;
        std::uint32_t elapsed;
        std::string asked;
        std::uint32_t ispCode;
    };
    for (const auto &[serviceType, winner, elapsed, asked, ispCode] :
         {Case{3, "b", 2000, "b", 4}, {3, "b", 2001, "main", 4}, {7, "b", 2001, "b", 4}, {7, "main", 0, "a", 2}}) {
        conference.m_param.serviceType = serviceType;
        choice.StopPing();
        choice.Init({{"unused", "a", 2}});
        EXPECT_EQ(choice.Ping(false), UC_OK);
        choice.OnIDCResult(winner, 4, elapsed);
        const CAlbUserPingRequest ping = nextPing();
        EXPECT_EQ(std::pair(ping.idcSelector, ping.ipOwner), std::pair(asked, ispCode));
    }
    EXPECT_EQ(choice.SelectIDC(1, "a"), UC_ERROR_FAILURE);
    EXPECT_EQ(choice.SelectIDC(0, "a"), UC_OK);
    choice.StartOver();
    EXPECT_EQ(nextPing().ipOwner, 0u);
}

TEST_F(ServerChoiceTest, PingsOnAfterInformationWithoutAnAddressAndAfterAStoppedCheck)
{
    choice.Init({{"unused", "a", 2}});
    choice.StopPing();
    choice.Ping(false);
    nextPing();
    choice.OnPingInfo({});
    nextPing();
    choice.OnPingInfo({{"unused", "b", 1}});
    pass(3s);
    EXPECT_EQ(nextPing().idcSelector, "b");
}

TEST_F(ServerChoiceTest, ReadsTheConfigurationAndKeepsItsCodec)
{
    const auto text = [](int count, int codec) {
        const std::string number = std::to_string(count);
        return "<conf>\n<license site=\"1\" conf=\"" + number + "\" panelist=\"3\"/>\n<time end=\"" + number
            + "0\"/>\n<audio codec=\"" + std::to_string(codec) + "\"/>\n</conf>";
    };
    for (const std::string &xml : {text(5, 2), text(6, 2), text(7, 4), std::string()})
        choice.OnPingResult({.connectServer = "tcp://127.0.0.2:1", .configuration = xml});
    const ConfParam &param = conference.m_param;
    EXPECT_THAT(
        (std::vector{param.siteLicences, param.confLicences, param.panelists, param.endTime, param.m_dwConfFlag}),
        ElementsAre(1, 7, 3, 70, 0x20));
    EXPECT_EQ(choice.GetConfiguration().GetText(), text(6, 2));
}

} // namespace
