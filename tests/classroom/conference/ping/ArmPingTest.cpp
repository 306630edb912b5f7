/*
 * Checks the query text of a ping, then runs CArmPing against a local server over TCP and HTTP.
 * The fixture is itself the sink: start() creates a ping and sets it going, the callbacks fill
 * results and centres, and result() pumps until an outcome has come. Retries and timeouts hang on
 * the test clock, so the tests move it on step by step instead of sleeping.
 */
#include "classroom/conference/ping/ArmPing.h"

#include "classroom/base/Singleton.h"
#include "classroom/net/http/ProxyMgr.h"
#include "classroom/net/tp/TPAcceptor.h"
#include "tests/classroom/support/Loopback.h"
#include "tests/classroom/support/RecordingSink.h"
#include "tests/classroom/support/ServerTest.h"

#include <gmock/gmock.h>

#include <list>

using namespace std::chrono_literals;
using testing::EndsWith;

namespace {

TEST(PingTexts, TheQueryNamesWhatTheBalancerNeeds)
{
    // The selector "bj_12" is split at its underscore into the centre bj and a host to be left
    // out, 12. The password is set as well, yet the expected query doesn't contain it.
    PingRequest request{
        {.ping =
             {.siteId = 7, .confId = "c1", .password = "hush", .serviceType = 2, .userId = 9, .idcSelector = "bj_12"},
         .isHost = true}};
    EXPECT_EQ(MakePingQuery(request),
              "/albcmd/createping?siteid=7&userid=9&confid=c1&servicetype=2&idc=bj"
              "&excepthostid=12&ishost=true&ver=1&port=true&public=false&getconfig=true");
    // With a plus sign the same kind of selector asks for host 12 instead of excluding it. The &
    // and the line break in the conference id must be escaped, or they would begin a new parameter
    // or end the request line.
    request = {{.ping = {.confId = "a&b\r\n", .idcSelector = "bj+12", .ipOwner = 3, .failover = true}, .mainIdc = "m"},
               4};
    EXPECT_THAT(MakePingQuery(request),
                EndsWith("confid=a%26b%0D%0A&servicetype=0&idc=bj&sethostid=12&ipowner=3&mainidc=m"
                         "&UserRole=4&failover=true&ver=1&port=true&public=false&getconfig=true"));
}

class Ping : public ServerTest, protected IArmPingSink
{
protected:
    void start(const std::string &address, const std::string &backup = {}, const std::string &password = "secret")
    {
        results.clear();
        ping = new CArmPing(address, backup, *this);
        EXPECT_EQ(ping->Ping({{.ping = {.confId = "c 1", .password = password}}}), UC_OK);
    }

    // Requires exactly one outcome, so a ping that reports twice fails here. The outcome has also
    // cleared the ping pointer, so a test that still needs the ping must use it or copy the
    // pointer before this call.
    PingResult result()
    {
        EXPECT_TRUE(pumpUntil([&] { return !results.empty(); }));
        EXPECT_EQ(results.size(), 1u);
        return results.at(0);
    }

    void OnPingResult(const PingResult &result) override
    {
        // Gives up the fixture's reference from within the ping's own callback, so CArmPing can't
        // rely on its owner to keep it alive until the callback returns.
        ping = nullptr; // as the conference does
        results.push_back(result);
    }
    void OnPingInfo(const std::vector<IDCEntry> &entries) override { centres = entries; }

    CSmartPointer<CArmPing> ping;
    std::vector<PingResult> results;
    std::vector<IDCEntry> centres;
};

TEST_F(Ping, FindsTheServerOnBothRoadsAlsoThroughTheBackup)
{
    server.open({.id = "c 1", .password = "secret", .configuration = "<conf><audio codec=\"5\"/></conf>"});
    const std::string node = server.conferenceServer("c 1");
    const LoopbackPort refusing(SOCK_STREAM);
    const std::string dead = refusing.address().ToString();
    // Each pair is a first address and its backup. The two pairs that begin with the dead port can
    // succeed only through the backup, and the one with "HTTP" shows that the case of the scheme
    // doesn't matter.
    const std::pair<std::string, std::string> cases[] = {{server.tcpBalancer(), ""},
                                                         {dead, server.tcpBalancer()},
                                                         {"HTTP" + server.url().substr(4), ""},
                                                         {"http://" + dead, server.url()},
                                                         {server.url(), server.url("/")}};
    for (const auto &[address, backup] : cases) {
        const std::size_t before = server.count(ALB_CREATE_PING);
        start(address, backup);
        // A second Ping while the first is under way is turned down, and the count below shows
        // that it sends no request of its own.
        EXPECT_EQ(ping->Ping({}), UC_ERROR_NOT_AVAILABLE);
        EXPECT_EQ(result(), (PingResult{0, node, node, 128, "local", "<conf><audio codec=\"5\"/></conf>", "1"}))
            << address;
        EXPECT_EQ(server.count(ALB_CREATE_PING), before + 1);
    }
    start(server.tcpBalancer(), "", "guess");
    EXPECT_EQ(result().result, int(service::classroom::WrongPassword));
    // An address without a port or scheme fails in the return value of Ping itself, with no need
    // to wait for a callback.
    EXPECT_EQ(CSmartPointer(new CArmPing("nowhere", "", *this))->Ping({}), UC_ERROR_FAILURE);
}

TEST_F(Ping, AnAnswerThatNamesNoServerIsAFailure)
{
    struct Case {
        const char *body;
        int status, result;
    };
    // Only a numeric reason is passed on, as with 12; a missing one or "busy" becomes 10001.
    // Success takes status 200, result="succeeded" and a connectsvr together, and the cases leave
    // out one of these at a time.
    for (auto [body, status, expected] : {Case{R"(<PingResult result="failed" reason="12"/>)", 200, 12},
                                          {R"(<PingResult result="failed"/>)", 200, 10001},
                                          {R"(<PingResult result="failed" reason="busy"/>)", 200, 10001},
                                          {R"(<PingResult result="succeeded"/>)", 200, 10001},
                                          {R"(<PingResult connectsvr="a:1"/>)", 200, 10001},
                                          {R"(<PingResult result="succeeded" connectsvr="a:1"/>)", 503, 10001},
                                          {"<html>", 200, 10001},
                                          {"", 200, 10001}}) {
        answerWith("/albcmd", body, status);
        start(server.url());
        EXPECT_EQ(result().result, expected) << body;
    }
}

TEST_F(Ping, AsksAgainUntilItIsServed)
{
    // The second request follows after 500 ms and the third after another second. The third gets
    // no answer, and the ping gives up on it after 30 s over TCP but 60 s over HTTP. Counts are
    // taken relative to before, since both rounds share one server.
    for (const auto &[address, afterSilence] : {std::pair{server.tcpBalancer(), 30s}, {server.url(), 60s}}) {
        const std::size_t before = server.count(ALB_CREATE_PING);
        const auto asked = [&](std::size_t times) {
            return pumpUntil([&] { return server.count(ALB_CREATE_PING) == before + times; });
        };
        server.refuse(ALB_CREATE_PING, albTryLater);
        start(address);
        ASSERT_TRUE(waitsFor(500ms));
        ASSERT_TRUE(asked(2));
        server.ignore(ALB_CREATE_PING);
        ASSERT_TRUE(waitsFor(1s) && asked(3) && waitsFor(afterSilence) && asked(4));
        server.restart();
        server.mend();
        ASSERT_TRUE(waitsFor(1s));
        EXPECT_EQ(result().result, 0);
    }
}

TEST_F(Ping, NonsenseOverTcpDoesNotStallIt)
{
    // One answer for each connection: two bytes of nonsense, then ping information, then a proper
    // response. The ping has to connect three times to reach the last, hence the two waits of a
    // second below.
    std::vector<CDataPackage> answers(3, CDataPackage("\x06\x35"));
    ASSERT_EQ(Encode(CAlbPingInfo{R"(<pinginfo><ping idc="a" ipowner="1"/></pinginfo>)"}, answers[1]), UC_OK);
    ASSERT_EQ(Encode(CAlbPingResponse{0, "c:1", "t:1"}, answers[2]), UC_OK);
    // A list and not a vector, because each link keeps using the sink it was opened with, and a
    // growing vector would move the sinks.
    std::list<RecordingSink> links;
    CTPAcceptor balancer([&](CSmartPointer<ITransport> link) {
        (links.emplace_back().transport = link)->Open(links.back());
        CDataPackage answer = answers.at(links.size() - 1);
        link->SendData(answer);
    });
    ASSERT_EQ(balancer.Open({"127.0.0.1", 0}), UC_OK);
    start(balancer.GetLocalAddr().ToString());
    ASSERT_TRUE(waitsFor(1s) && waitsFor(1s));
    EXPECT_EQ(result(), (PingResult{0, "c:1", "t:1"}));
    // The second answer did name a data centre, but in place of a response over TCP it is not
    // handed to OnPingInfo.
    EXPECT_TRUE(centres.empty());
}

TEST_F(Ping, HandsOnDataCentresAndIsSilentOnceStopped)
{
    answerWith("/albcmd",
               "<pinginfo>\n<ping idc=\"bj\" ipowner=\"2\" url=\"http://a/\"/>\n"
               "<ping idc=\"sh\" ipowner=\"1\" url=\"http://b/\"/>\n</pinginfo>");
    start(server.url());
    ASSERT_TRUE(pumpUntil([&] { return centres.size() == 2; }));
    EXPECT_EQ(std::tie(centres[0].id, centres[0].ispFlags, centres[1].url), std::make_tuple("bj", 2, "http://b/"));
    ping->Stop();
    server.mend();
    clock.advance(1min);
    // Keeps the stopped ping alive when start() replaces the fixture's pointer, so that its
    // silence comes from Stop and not from its destruction. The single request counted at the end
    // is then that of the new ping.
    const CSmartPointer stopped = ping;
    start(server.url());
    result();
    EXPECT_EQ(server.count(ALB_CREATE_PING), 1u);
}

// Candidates are probed on port 80, where nobody listens; the local server stands in as the proxy.
TEST_F(Ping, ReportsTheCandidateThatAnswersOrElseTheFirst)
{
    CSingletonT<CProxyManager>::Instance().SetProxies({server.url()});
    // Four candidates, of which the third has no server. While none of them answers a probe, the
    // result is the first, with the top server and configuration of the reply.
    answerWith("/albcmd",
               R"(<PingResult result="succeeded" connectsvr="tcp://127.0.0.4:1" topsvr="t" idcid="bj" hostid="1">
        <conf></conf>
        <other filename="t.dat" svr="tcp://127.0.0.5:2" idcid="sh" hostid="3"/>
        <other idcid="nowhere"/>
        <other svr="tcp://127.0.0.6:3" idcid="bj" hostid="12" ipowner="4"/></PingResult>)");
    start(server.url());
    EXPECT_EQ(result(), (PingResult{0, "tcp://127.0.0.4:1", "t", 0, "bj", "<conf></conf>", "1"}));

    server.serve("http://127.0.0.6/routing/c+1_", [](const auto &request) {
        return service::classroom::WebAnswer{"ok", request.path.ends_with("/t.dat") ? 200 : 404};
    });
    start(server.url());
    EXPECT_EQ(result(), (PingResult{0, "tcp://127.0.0.6:3", "t", 4, "bj", "<conf></conf>", "12"}));
}

TEST_F(Ping, ReachesTheProxyWhenTheDirectWayDropsPackets)
{
    const SilentPort firewall(ownHost(), 8080);
    const std::string address = "http://" + firewall.address().ToString();
    CSingletonT<CProxyManager>::Instance().SetProxies({server.url()});
    // Registered under the full address, because a request sent to an HTTP proxy carries the whole
    // URL and not just the path.
    answerWith(address + "/albcmd", R"(<PingResult result="succeeded" connectsvr="a:1"/>)");
    start(address);
    CMsgQueue &network = CThreadManager::Instance().GetDefaultNetworkThread()->GetMsgQueue();
    network.Send([] {});
    clock.advance(15s);
    network.Send([] {}); // wakes it
    EXPECT_EQ(result().connectServer, "a:1");
}

} // namespace
