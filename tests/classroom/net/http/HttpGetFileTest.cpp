#include "TestServer.h"
#include "tests/classroom/support/EngineTest.h"
#include "tests/classroom/support/FakeClock.h"

#include "classroom/base/Singleton.h"
#include "classroom/net/http/AuthInfoGetter.h"
#include "classroom/net/http/HttpGetFile.h"
#include "classroom/net/http/ProxyMgr.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

using namespace std::chrono_literals;
using testing::AllOf;
using testing::Each;
using testing::ElementsAre;
using testing::Ge;
using testing::HasSubstr;
using testing::Le;
using testing::Not;

namespace {

std::string content(std::size_t size)
{
    std::string bytes(size, '\0');
    for (std::size_t i = 0; i < size; ++i)
        bytes[i] = char(i * 2654435761u >> 13);
    return bytes;
}

// Serves one file by ranges, and breaks off in the middle of every answer but the last.
TestServer::Talk fileServer(const std::string &file, std::size_t most)
{
    return [=](TestConnection &connection) {
        const std::string request = connection.readRequest();
        const std::size_t range = request.find("\r\nRange: bytes=");
        const std::size_t start = range == std::string::npos ? 0 : std::stoul(request.substr(range + 15));
        const std::string head = (start ? "HTTP/1.1 206 Part\r\nContent-Range: bytes " + std::to_string(start) + "-"
                                          + std::to_string(file.size() - 1) + "/" + std::to_string(file.size())
                                        : std::string("HTTP/1.1 200 OK\r\nAccept-Ranges: bytes"))
            + "\r\nContent-Length: " + std::to_string(file.size() - start) + "\r\n\r\n";
        connection.write(head + file.substr(start, most));
    };
}

class HttpGetFile : public EngineTest, protected IHttpGetFileSink
{
protected:
    HttpGetFile() { std::filesystem::remove(path); }
    ~HttpGetFile() override { std::filesystem::remove(path); }

    void OnDownloadResult(int result, IHttpGetFile &) override { results.push_back(result); }
    void OnDownloadProgress(int percent, IHttpGetFile &) override { progress.push_back(percent); }

    int fetch(const std::string &url, const DownloadOptions &options)
    {
        results.clear();
        EXPECT_EQ(download->Init(url, *this, options), UC_OK);
        EXPECT_TRUE(finish());
        return results.empty() ? -1 : results[0];
    }
    bool finish(std::size_t count = 1)
    {
        return pumpUntil([&] {
            clock.advance(100ms);
            return results.size() >= count;
        });
    }
    std::string saved() const
    {
        std::ifstream file(path, std::ios::binary);
        return {std::istreambuf_iterator(file), {}};
    }
    void save(const std::string &bytes) const { std::ofstream(path, std::ios::binary) << bytes; }

    FakeClock clock;
    const std::string path = testing::TempDir() + "HttpGetFile." + std::to_string(::getpid());
    CSmartPointer<IHttpGetFile> download = CreateHttpGetFile();
    std::vector<int> results, progress;
};

TEST_F(HttpGetFile, ResumesWhereItWasCutOff)
{
    const std::string file = content(1'000'000);
    TestServer server(fileServer(file, 300'000));
    save(file.substr(0, 1000));
    EXPECT_EQ(fetch(server.url(), {.savePath = path}), UC_OK);
    EXPECT_TRUE(saved() == file);
    EXPECT_EQ(server.connections(), 4);
    EXPECT_EQ(download->GetProgress(), 100);
    EXPECT_TRUE(std::ranges::is_sorted(progress));
    EXPECT_THAT(progress, Each(AllOf(Ge(0), Le(100))));

    EXPECT_EQ(fetch(server.url(), {}), UC_OK);
    EXPECT_TRUE(download->GetData().FlattenPackage() == file);
}

TEST_F(HttpGetFile, NeverJoinsWhatDoesNotBelongTogether)
{
    const std::string part = "HTTP/1.1 206 Part\r\nContent-Length: 2\r\nContent-Range: bytes ";
    struct Case {
        std::vector<std::string> answers;
        int result;
        std::string file;
    };
    for (const auto &[answers, result, file] : {
             Case{{part + "4-5/6\r\n\r\n56"}, UC_OK, "old 56"},
             {{ok("new")}, UC_OK, "new"},
             {{part + "3-4/5\r\n\r\n45", ok("new")}, UC_OK, "new"},
             {{part + "4-5/9\r\n\r\n56", part + "6-7/8\r\n\r\n78", ok("new")}, UC_OK, "new"},
             {{"HTTP/1.1 416 No\r\nContent-Length: 0\r\n\r\n", ok("new")}, UC_OK, "new"},
             {{"HTTP/1.1 416 No\r\nContent-Length: 0\r\n\r\n"}, UC_ERROR_FAILURE, ""},
             {{"HTTP/1.1 404 No\r\nContent-Length: 2\r\n\r\nno"}, UC_ERROR_NOT_FOUND, "old "},
             {{ok("cut", "Accept-Ranges: none\r\nConnection: close\r\nContent-Length: 9\r\n")}, UC_ERROR_FAILURE, ""},
         }) {
        save("old ");
        TestServer server(answers);
        EXPECT_EQ(fetch(server.url(), {.savePath = path}), result) << answers[0];
        EXPECT_EQ(saved(), file) << answers[0];
        EXPECT_THAT(server.requests()[0], HasSubstr("\r\nRange: bytes=4-\r\n"));
    }
}

TEST_F(HttpGetFile, KeepsOnlySoMuchInMemory)
{
    TestServer server([](TestConnection &connection) {
        connection.readRequest();
        connection.write("HTTP/1.1 200 OK\r\nContent-Length: 17000000\r\n\r\n");
        const std::string piece(100'000, 'x');
        for (int i = 0; i < 170; ++i)
            connection.write(piece);
    });
    // The clock does not run ahead here: so many bytes take their time, and that is no silence.
    for (const std::string &savePath : {std::string(), std::string(path)}) {
        results.clear();
        ASSERT_EQ(download->Init(server.url(), *this, {.savePath = savePath}), UC_OK);
        EXPECT_TRUE(pumpUntil([&] { return !results.empty(); }));
        EXPECT_THAT(results, ElementsAre(savePath.empty() ? UC_ERROR_BAD_RESPONSE : UC_OK));
    }
}

TEST_F(HttpGetFile, AnswersOnceWhateverHappens)
{
    struct Case {
        std::vector<std::string> answers;
        DownloadOptions options;
        int result;
    };
    for (const auto &[answers, options, result] : {
             Case{{ok("")}, {}, UC_OK},
             {{"HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n2\r\nab\r\n0\r\n\r\n"}, {}, UC_OK},
             {{"HTTP/1.1 200 OK\r\nConnection: close\r\n\r\nwhole?"}, {}, UC_ERROR_FAILURE},
             {{ok("x")}, {.savePath = "/nowhere/file"}, UC_ERROR_FILE_OPEN},
             {{""}, {}, UC_ERROR_NETWORK},
             {{""}, {.retry = true}, UC_ERROR_NETWORK},
             {{"", ok("x")}, {.retry = true}, UC_OK},
             {{"HTTP/1.1 404 No\r\nContent-Length: 0\r\n\r\n", ok("x")}, {.waitFor404 = true}, UC_OK},
         }) {
        TestServer server(answers);
        EXPECT_EQ(fetch(server.url(), options), result) << answers[0];
        for (int i = 0; i < 10; ++i)
            pump();
        EXPECT_EQ(results.size(), 1u);
    }
    EXPECT_EQ(fetch("http://127.0.0.1:" + std::to_string(deadPort()), {}), UC_ERROR_NETWORK);
    EXPECT_EQ(download->Init("", *this), UC_ERROR_INVALID_ARGUMENT);
}

TEST_F(HttpGetFile, TakesOneAfterTheOther)
{
    TestServer server({"HTTP/1.1 404 No\r\nContent-Length: 0\r\n\r\n", ok("b"), ok("c")});
    for (const char *file : {"/a", "/b"})
        EXPECT_EQ(download->Init(server.url(file), *this), UC_OK);
    const std::string dead = "http://127.0.0.1:" + std::to_string(deadPort());
    EXPECT_EQ(download->InitWithProxyUrl(server.url("/c"), dead, *this), UC_OK);
    EXPECT_TRUE(finish(3));
    EXPECT_THAT(results, ElementsAre(UC_ERROR_NOT_FOUND, UC_OK, UC_OK));
    EXPECT_EQ(download->GetUrl(), server.url("/c"));
    EXPECT_EQ(download->GetData().FlattenPackage(), "c");
}

TEST_F(HttpGetFile, TakesUpASilentConnectionAgain)
{
    const std::string file = content(100'000);
    std::atomic<int> connections = 0;
    TestServer server([&](TestConnection &connection) {
        fileServer(file, connections++ ? file.size() : 50'000)(connection);
        connection.read(); // stays until the client goes
    });
    EXPECT_EQ(fetch(server.url(), {.savePath = path}), UC_OK);
    EXPECT_TRUE(saved() == file);
    EXPECT_EQ(connections, 2);
}

// Every way to a server: directly or not at all, but for a proxy that carries it there.
TEST_F(HttpGetFile, ComesThroughEveryProxy)
{
    const std::string file = content(200'000);
    const std::string method("\5\0", 2), accepted5("\5\0\0\1\0\0\0\0\0\0", 10), accepted4("\0\x5a\0\0\0\0\0\0", 8);
    struct Case {
        const char *scheme;
        bool secure;
        std::vector<std::string> replies;
    };
    for (const auto &[scheme, secure, replies] : {
             Case{"http", false, {}},
             {"http", true, {"HTTP/1.1 200 Connection established\r\n\r\n"}},
             {"socks4", false, {accepted4}},
             {"socks4", true, {accepted4}},
             {"socks5", false, {method, accepted5}},
             {"socks5", true, {method, accepted5}},
         }) {
        TestServer server(fileServer(file, 150'000), secure);
        TestServer proxy([&, replies = replies](TestConnection &connection) {
            for (const std::string &reply : replies) {
                connection.read();
                connection.write(reply);
            }
            connection.relay(server.port());
        });
        CProxyManager &proxies = CSingletonT<CProxyManager>::Instance();
        const std::string unreachable = "127.0.0.1:" + std::to_string(deadPort());
        proxies.SetProxies(
            {"http://" + unreachable, std::string(scheme) + "://127.0.0.1:" + std::to_string(proxy.port())});
        EXPECT_EQ(fetch((secure ? "https://" : "http://") + unreachable, {}), UC_OK) << scheme << secure;
        EXPECT_TRUE(download->GetData().FlattenPackage() == file) << scheme << secure;
        EXPECT_EQ(proxy.connections(), 2) << scheme << secure;
        EXPECT_EQ(proxies.GetProxyInfo("any", secure).front()->GetPort(), proxy.port()); // the dead one comes last
    }
}

TEST_F(HttpGetFile, LeavesCleanlyInFullFlight)
{
    const TestServer::Talk talk = fileServer(content(2'000'000), 2'000'000);
    const TestServer server(talk), secure(talk, true);
    for (int round = 0; round < 10; ++round) {
        std::vector<CSmartPointer<IHttpGetFile>> downloads;
        for (const TestServer *each : {&server, &secure, &server, &secure}) {
            downloads.push_back(CreateHttpGetFile());
            EXPECT_EQ(downloads.back()->Init(each->url(), *this), UC_OK);
        }
        for (int i = 0; i < round; ++i) {
            pump();
            std::this_thread::sleep_for(1ms);
        }
        downloads.pop_back();
        if (round % 2)
            downloads.back()->Stop();
        shutDown();
        downloads.clear();
        ASSERT_EQ(CThreadManager::Instance().Initialize(), UC_OK);
    }
}

} // namespace
