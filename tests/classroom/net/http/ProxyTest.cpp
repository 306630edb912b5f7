#include "tests/classroom/net/http/TestServer.h"
#include "tests/classroom/support/EngineTest.h"
#include "tests/classroom/support/RecordingSink.h"

#include "classroom/base/Singleton.h"
#include "classroom/net/http/AuthInfoGetter.h"
#include "classroom/net/http/ProxyMgr.h"
#include "classroom/net/tp/TPMgr.h"

#include <gmock/gmock.h>

#include <cstdlib>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;
using testing::StartsWith;

namespace {

std::string describe(const CProxyManager::Proxies &proxies)
{
    std::string text;
    for (const auto &proxy : proxies)
        text += std::to_string(int(proxy->GetType())) + ":" + proxy->GetHost() + ":" + std::to_string(proxy->GetPort())
            + " ";
    return text;
}

TEST(ProxyManager, ReadsTheUsualVariablesAndTheSettings)
{
    for (const auto &[name, value] : {std::pair{"http_proxy", "http://us%40er:p%3Aw@plain:3128/"},
                                      {"https_proxy", "secure"},
                                      {"all_proxy", "SOCKS5://sock"},
                                      {"no_proxy", "localhost, .school.cn"}})
        ::setenv(name, value, 1);
    CProxyManager manager;
    for (const char *name : {"http_proxy", "https_proxy", "all_proxy", "no_proxy"})
        ::unsetenv(name);

    EXPECT_EQ(describe(manager.GetProxyInfo("host", false)), "1:plain:3128 4:sock:1080 ");
    EXPECT_EQ(describe(manager.GetProxyInfo("host", true)), "1:secure:80 4:sock:1080 ");
    EXPECT_EQ(describe(manager.GetProxyInfo("a.School.cn", false)), "");
    EXPECT_EQ(describe(manager.GetProxyInfo("preschool.cn", true)), "1:secure:80 4:sock:1080 ");
    EXPECT_EQ(manager.GetProxyInfo("host", false)[0]->GetCredentials(), (HttpCredentials{"us@er", "p:w"}));

    manager.SetProxies({"ftp://none", "own:1", "socks4://own4"});
    EXPECT_EQ(describe(manager.GetProxyInfo("localhost", false)), "1:own:1 3:own4:1080 ");
    manager.ResetProxyInfo(manager.GetProxyInfo("host", false)[0]);
    EXPECT_EQ(describe(manager.GetProxyInfo("host", false)), "3:own4:1080 1:plain:3128 4:sock:1080 1:own:1 ");
}

TEST(ProxyManager, KnowsNoneByItself)
{
    CProxyManager manager;
    EXPECT_FALSE(manager.IsProxyUsed());
    EXPECT_THAT(manager.GetProxyInfo("host", false), IsEmpty());
}

// A SOCKS proxy that notes what it is asked, gives these replies and then carries everything to a port of this host.
TestServer socksProxy(std::vector<std::string> &asked, std::vector<std::string> replies, std::uint16_t port)
{
    return TestServer([&asked, replies, port](TestConnection &connection) {
        for (const std::string &reply : replies) {
            asked.push_back(connection.read());
            connection.write(reply);
        }
        connection.relay(port);
    });
}

class ProxyConnector : public EngineTest
{
protected:
    void connect(const std::vector<std::string> &proxies, const CNetAddress &peer, int type = CONNECTION_PROXY)
    {
        CSingletonT<CProxyManager>::Instance().SetProxies(proxies);
        sink.emplace();
        connector = CTPMgr::CreateConnector(type);
        connector->AsyncConnect(*sink, peer, {});
        EXPECT_TRUE(pumpUntil([this] { return !sink->results.empty(); }));
    }
    void expectEcho()
    {
        ASSERT_TRUE(sink->transport);
        CDataPackage package("hello");
        sink->transport->SendData(package);
        EXPECT_TRUE(pumpUntil([this] { return sink->received == "hello"; }));
    }

    TestServer echo{[](TestConnection &connection) {
        for (std::string bytes; !(bytes = connection.read()).empty();)
            connection.write(bytes);
    }};
    std::optional<RecordingSink> sink;
    CSmartPointer<IConnector> connector;
};

const std::string accepted5("\5\0\0\1\0\0\0\0\0\0", 10);
const std::string method5("\5\0", 2);
const std::string accepted4("\0\x5a\0\0\0\0\0\0", 8);

TEST_F(ProxyConnector, SpeaksSocks)
{
    struct Case {
        const char *scheme;
        const char *host;
        std::vector<std::string> replies, requests;
    };
    for (const auto &[scheme, host, replies, requests] : {
             Case{"socks5", "10.0.0.1", {method5, accepted5}, {{"\5\1\0", 3}, {"\5\1\0\1\x0a\0\0\1\1\xbb", 10}}},
             {"socks5", "abc", {method5, accepted5}, {{"\5\1\0", 3}, {"\5\1\0\3\3abc\1\xbb", 10}}},
             {"socks4", "10.0.0.1", {accepted4}, {{"\4\1\1\xbb\x0a\0\0\1zqv\0", 12}}},
             {"socks4", "abc", {accepted4}, {{"\4\1\1\xbb\0\0\0\1zqv\0abc\0", 16}}},
         }) {
        std::vector<std::string> asked;
        const TestServer proxy = socksProxy(asked, replies, echo.port());
        const CNetAddress peer(host, 443);
        connect({std::string(scheme) + "://127.0.0.1:" + std::to_string(proxy.port())}, peer);
        EXPECT_THAT(sink->results, ElementsAre(UC_OK));
        EXPECT_EQ(asked, requests) << scheme;
        expectEcho();
        EXPECT_EQ(GetOption<CNetAddress>(*sink->transport, TP_OPT_TRANSPORT_PEER_ADDR), peer);
        sink->transport.reset();
    }
}

TEST_F(ProxyConnector, FailsOnAnythingElse)
{
    struct Case {
        const char *scheme;
        std::vector<std::string> replies;
    };
    for (const auto &[scheme, replies] : {Case{"socks5", {{"\5\xff", 2}}},
                                          {"socks5", {method5, {"\5\1\0\1\0\0\0\0\0\0", 10}}},
                                          {"socks5", {method5, accepted5.substr(0, 4)}},
                                          {"socks4", {{"\0\x5b\0\0\0\0\0\0", 8}}}}) {
        std::vector<std::string> asked;
        const TestServer proxy = socksProxy(asked, replies, echo.port());
        connect({std::string(scheme) + "://127.0.0.1:" + std::to_string(proxy.port())}, {"10.0.0.1", 80});
        EXPECT_THAT(sink->results, ElementsAre(UC_ERROR_NETWORK)) << scheme;
        EXPECT_EQ(asked.size(), replies.size());
    }
}

// An HTTP proxy that wants this login and then tunnels to a port of this host.
TestServer::Talk tunnelProxy(std::vector<std::string> &asked, const std::string &login, std::uint16_t port)
{
    return [&asked, login, port](TestConnection &connection) {
        asked.push_back(connection.readRequest());
        if (asked.back().find(login) == std::string::npos) {
            // The rest of the body never comes: the answer has to go out on another connection.
            connection.write("HTTP/1.1 407 Who?\r\nProxy-Authenticate: Basic realm=x\r\nContent-Length: 900\r\n\r\n");
            connection.read();
            return;
        }
        connection.write("HTTP/1.1 200 Connection established\r\n\r\n");
        connection.relay(port);
    };
}

TEST_F(ProxyConnector, HasAnHttpProxyOpenATunnel)
{
    std::vector<std::string> asked;
    TestServer proxy(tunnelProxy(asked, "\r\nProxy-Authorization: Basic bmFtZTpwYXNz\r\n", echo.port()));
    const std::string address = "127.0.0.1:" + std::to_string(proxy.port());
    connect({"127.0.0.1:" + std::to_string(deadPort()), "name:pass@" + address}, {"far.away", 443});
    EXPECT_THAT(sink->results, ElementsAre(UC_OK));
    ASSERT_THAT(asked, SizeIs(2));
    EXPECT_THAT(asked[1], StartsWith("CONNECT far.away:443 HTTP/1.1\r\nHost: far.away:443\r\n"));
    EXPECT_THAT(asked[1], HasSubstr("\r\nProxy-Connection: keep-alive\r\n"));
    expectEcho();
}

TEST_F(ProxyConnector, AsksAPersonWithoutHoldingUpTheThread)
{
    CAuthInfoGetter::Answer answer;
    CSingletonT<CAuthInfoGetter>::Instance().SetDialog([&](const std::string &, const auto &given) { answer = given; });
    std::vector<std::string> asked;
    TestServer proxy(tunnelProxy(asked, "Basic bmFtZTpwYXNz", echo.port()));
    CSingletonT<CProxyManager>::Instance().SetProxies({"127.0.0.1:" + std::to_string(proxy.port())});
    sink.emplace();
    connector = CTPMgr::CreateConnector(CONNECTION_PROXY);
    connector->AsyncConnect(*sink, {"far.away", 443}, {});
    ASSERT_TRUE(pumpUntil([&] { return answer != nullptr; }));
    EXPECT_EQ(CThreadManager::Instance().GetDefaultNetworkThread()->GetMsgQueue().Send([] { return 7; }), 7);
    EXPECT_THAT(sink->results, IsEmpty());
    answer(HttpCredentials{"name", "pass"});
    EXPECT_TRUE(pumpUntil([this] { return !sink->results.empty(); }));
    EXPECT_THAT(sink->results, ElementsAre(UC_OK));
}

TEST_F(ProxyConnector, TriesEveryProxyOnceAndTellsHowItEnded)
{
    const TestServer refuses({"HTTP/1.1 502 Bad\r\nContent-Length: 0\r\n\r\n"});
    const TestServer forbids({"HTTP/1.1 403 No\r\nContent-Length: 0\r\n\r\n"});
    const std::string dead = "127.0.0.1:" + std::to_string(deadPort());
    const std::string forbidding = "127.0.0.1:" + std::to_string(forbids.port());
    const std::string refusing = "127.0.0.1:" + std::to_string(refuses.port());
    struct Case {
        std::vector<std::string> proxies;
        int result;
    };
    for (const auto &[proxies, result] : {Case{{}, UC_ERROR_CONNECT_FAILED},
                                          {{forbidding, dead}, UC_ERROR_NETWORK},
                                          {{dead, forbidding}, UC_ERROR_FAILURE},
                                          {{refusing, forbidding}, UC_ERROR_PROXY_REFUSED}}) {
        connect(proxies, {"far.away", 8080});
        EXPECT_THAT(sink->results, ElementsAre(result));
    }
    EXPECT_EQ(forbids.connections(), 2);
}

TEST_F(ProxyConnector, GoesDirectOnlyAfterTheProxy)
{
    std::vector<std::string> asked;
    const TestServer tunnels(tunnelProxy(asked, "CONNECT", echo.port()));
    const TestServer forbids({"HTTP/1.1 403 No\r\nContent-Length: 0\r\n\r\n"});
    for (const TestServer *proxy : {&tunnels, &forbids}) {
        connect({"127.0.0.1:" + std::to_string(proxy->port())}, {"127.0.0.1", echo.port()}, CONNECTION_PROXY_OR_TCP);
        expectEcho();
        EXPECT_EQ(proxy->connections(), 1);
        sink->transport.reset();
    }
    EXPECT_EQ(echo.connections(), 2);
}

} // namespace
