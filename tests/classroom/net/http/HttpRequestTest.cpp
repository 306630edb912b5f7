#include "TestServer.h"
#include "tests/classroom/support/EngineTest.h"
#include "tests/classroom/support/FakeClock.h"
#include "tests/classroom/support/Loopback.h"

#include "classroom/base/Singleton.h"
#include "classroom/net/http/AuthInfoGetter.h"
#include "classroom/net/http/HttpRequest.h"
#include "classroom/net/http/ProxyMgr.h"

#include <gmock/gmock.h>

#include <future>

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::Pair;

namespace {

class HttpRequest : public EngineTest, protected IHttpRequestSink
{
protected:
    // A minute passes in a moment.
    bool finish(std::size_t count = 1)
    {
        return pumpUntil([&] {
            clock.advance(100ms);
            return ends.size() >= count;
        });
    }
    void OnRequestEnd(int result, IHttpRequest &, CDataPackage &data) override
    {
        ends.emplace_back(result, data.FlattenPackage());
        if (const auto next = std::exchange(atEnd, nullptr))
            next();
    }

    FakeClock clock;
    const CSmartPointer<IHttpRequest> request = CreateNetHttpRequest();
    std::vector<std::pair<int, std::string>> ends;
    std::function<void()> atEnd;
};

TEST_F(HttpRequest, OneAtATime)
{
    TestServer server({ok("first"), "HTTP/1.1 404 None\r\nContent-Length: 4\r\n\r\nnone"});
    EXPECT_EQ(request->Get("ftp://host", *this, 1), UC_ERROR_FAILURE);
    EXPECT_EQ(request->Get(server.url(), *this, 1), UC_OK);
    EXPECT_EQ(request->Get(server.url(), *this, 1), UC_ERROR_NOT_AVAILABLE);
    atEnd = [&] { EXPECT_EQ(request->Get(server.url(), *this, 1), UC_OK); };
    EXPECT_TRUE(finish(2));
    EXPECT_THAT(ends, ElementsAre(Pair(UC_OK, "first"), Pair(UC_ERROR_HTTP_STATUS, "none")));
}

TEST_F(HttpRequest, TriesAgainWithTheWholeBody)
{
    TestServer server({"", "", ok("at last")});
    EXPECT_EQ(request->Post(server.url(), CDataPackage("a=1&b=2"), *this, 3), UC_OK);
    EXPECT_TRUE(finish());
    EXPECT_THAT(ends, ElementsAre(Pair(UC_OK, "at last")));
    for (const std::string &received : server.requests()) {
        EXPECT_THAT(received, testing::HasSubstr("\r\nContent-Type: application/x-www-form-urlencoded\r\n"));
        EXPECT_THAT(received, testing::EndsWith("\r\n\r\na=1&b=2"));
    }
}

TEST_F(HttpRequest, GivesUpAndCanStartAnew)
{
    TestServer server({"", "", "", ok("now")});
    EXPECT_EQ(request->Get(server.url(), *this, 3), UC_OK);
    EXPECT_TRUE(finish());
    EXPECT_EQ(server.connections(), 3);

    const auto start = EngineClock::now();
    EXPECT_EQ(request->Get("http://127.0.0.1:" + std::to_string(deadPort()), *this, 3), UC_OK);
    EXPECT_TRUE(finish(2));
    EXPECT_GE(EngineClock::now() - start, 3s);

    EXPECT_EQ(request->Get(server.url(), *this, 1), UC_OK);
    EXPECT_TRUE(finish(3));
    EXPECT_THAT(ends, ElementsAre(Pair(UC_ERROR_FAILURE, ""), Pair(UC_ERROR_FAILURE, ""), Pair(UC_OK, "now")));
}

TEST_F(HttpRequest, DoesNotWaitForeverForASilentServer)
{
    TestServer server([](TestConnection &connection) {
        while (!connection.read().empty()) {
        }
    });
    EXPECT_EQ(request->Get(server.url(), *this, 1), UC_OK);
    EXPECT_TRUE(finish());
    EXPECT_THAT(ends, ElementsAre(Pair(UC_ERROR_FAILURE, "")));
}

TEST_F(HttpRequest, AsksNobodyTwiceToLogIn)
{
    int dialogs = 0;
    CSingletonT<CAuthInfoGetter>::Instance().SetDialog([&](const std::string &, const auto &) { ++dialogs; });
    TestServer server({"HTTP/1.1 401 Who?\r\nWWW-Authenticate: Basic\r\nContent-Length: 0\r\n\r\n"});
    EXPECT_EQ(request->Get(server.url(), *this, 100), UC_OK);
    EXPECT_TRUE(finish());
    EXPECT_THAT(ends, ElementsAre(Pair(UC_ERROR_FAILURE, "")));
    EXPECT_EQ(dialogs, 1);
}

TEST_F(HttpRequest, HandsOverParts)
{
    std::promise<void> first;
    TestServer server([&](TestConnection &connection) {
        connection.readRequest();
        connection.write("HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n3\r\nabc\r\n");
        first.get_future().wait();
        connection.write("3\r\ndef\r\n0\r\n\r\n");
    });
    EXPECT_EQ(request->GetWithPartCallback(server.url(), *this), UC_OK);
    EXPECT_TRUE(finish());
    first.set_value();
    EXPECT_TRUE(finish(2));
    EXPECT_THAT(ends, ElementsAre(Pair(HTTP_REQUEST_PART, "abc"), Pair(UC_OK, "def")));
}

TEST_F(HttpRequest, EveryByteEndsASilence)
{
    Listener server;
    EXPECT_EQ(request->Get("http://" + server.address().ToString(), *this, 1), UC_OK);
    Peer peer = server.accept();
    const CMsgQueue &waiting = CThreadManager::Instance().GetMainThread()->GetMsgQueue();
    for (const char *part : {"", "HTTP/1.1 200 OK\r\n", "Content-Length: 3\r\n\r\na", "b", "c"}) {
        peer.write(part);
        for (const auto end = std::chrono::steady_clock::now() + 10s; ends.empty() && waiting.GetPendingNum() == 0;) {
            ASSERT_TRUE(std::chrono::steady_clock::now() < end) << "nothing was told of: " << part;
            std::this_thread::yield();
        }
        pump();
        clock.advance(40s);
        pump();
    }
    EXPECT_THAT(ends, ElementsAre(Pair(UC_OK, "abc")));
}

TEST_F(HttpRequest, ReachesTheProxyInTimeWhenTheDirectWayIsSilent)
{
    const SilentPort silent;
    TestServer proxy({ok("by proxy")});
    CSingletonT<CProxyManager>::Instance().SetProxies({proxy.url("")});
    EXPECT_EQ(request->Get("http://" + silent.address().ToString(), *this, 1), UC_OK);
    CMsgQueue &network = CThreadManager::Instance().GetDefaultNetworkThread()->GetMsgQueue();
    network.Send([] {});
    clock.advance(15s);
    network.Send([] {}); // wakes it
    EXPECT_TRUE(pumpUntil([&] { return !ends.empty(); }));
    EXPECT_THAT(ends, ElementsAre(Pair(UC_OK, "by proxy")));
}

} // namespace
