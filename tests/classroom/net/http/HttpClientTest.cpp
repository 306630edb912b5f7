#include "TestServer.h"
#include "tests/classroom/support/EngineTest.h"

#include "classroom/base/Singleton.h"
#include "classroom/net/http/AuthInfoGetter.h"
#include "classroom/net/http/HttpApi.h"

#include <gmock/gmock.h>

#include <semaphore>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;
using testing::StartsWith;

namespace {

// Sends its request at every connect and notes what comes back.
struct Asker : IHttpClientSink {
    void OnConnect(int result, IHttpClient &client) override
    {
        connects.push_back(result);
        CDataPackage package(body);
        if (result == UC_OK) {
            EXPECT_EQ(client.SendData(package), UC_OK);
        }
    }
    void OnReceive(CDataPackage &package, ITransport &transport) override
    {
        answers.push_back(package.FlattenPackage());
        status = static_cast<IHttpClient &>(transport).GetResponseStatus();
    }
    void OnSend(ITransport &) override { ++room; }
    void OnDisconnect(int reason, ITransport &) override { reasons.push_back(reason); }

    bool isDone() const
    {
        return !answers.empty() || !reasons.empty() || (!connects.empty() && connects.back() != UC_OK);
    }

    std::string body;
    std::vector<int> connects, reasons;
    std::vector<std::string> answers;
    int status = 0;
    int room = 0;
};

class HttpClient : public EngineTest
{
protected:
    CSmartPointer<IHttpClient> open(const std::string &address)
    {
        CHttpUrl url;
        EXPECT_TRUE(url.Initialize(address));
        client = CHttpManager::CreateHttpClient(url, false);
        return client;
    }
    void fetch(const std::string &address)
    {
        open(address);
        finish();
    }
    void finish()
    {
        EXPECT_EQ(client->AsyncOpen(asker), UC_OK);
        EXPECT_TRUE(pumpUntil([this] { return asker.isDone(); }));
    }
    void askAgain()
    {
        const std::size_t before = asker.answers.size();
        CDataPackage package(asker.body);
        EXPECT_EQ(client->SendData(package), UC_OK);
        EXPECT_TRUE(pumpUntil([&] { return asker.answers.size() > before || !asker.reasons.empty(); }));
    }
    // A person who types these.
    void answerLogins(std::vector<HttpCredentials> typed)
    {
        CSingletonT<CAuthInfoGetter>::Instance().SetDialog([this, typed](const auto &prompt, const auto &answer) {
            prompts.push_back(prompt);
            answer(prompts.size() <= typed.size() ? std::optional(typed[prompts.size() - 1]) : std::nullopt);
        });
    }

    Asker asker;
    CSmartPointer<IHttpClient> client;
    std::vector<std::string> prompts;
};

const std::string basic = "HTTP/1.1 401 No\r\nWWW-Authenticate: NTLM\r\nWWW-Authenticate: Basic realm=\"a b\"\r\n"
                          "Content-Length: 2\r\n\r\nno";

TEST_F(HttpClient, GathersOnlySoMuchOfABody)
{
    TestServer server([](TestConnection &connection) {
        connection.readRequest();
        connection.write("HTTP/1.1 200 OK\r\nContent-Length: 17000000\r\n\r\n" + std::string(17'000'000, 'x'));
    });
    fetch(server.url());
    EXPECT_THAT(asker.reasons, ElementsAre(UC_ERROR_BAD_RESPONSE));
    EXPECT_TRUE(asker.answers.empty());
}

TEST_F(HttpClient, SendsTheHeadersInOrder)
{
    TestServer server({ok("hello")});
    open(server.url("/a?b#c"));
    client->SetMethod("POST");
    EXPECT_EQ(client->SetMethod("BREW"), UC_ERROR_NOT_FOUND);
    client->SetRequestHeader("content-type", "text/plain");
    EXPECT_EQ(client->SetRequestHeader("X", "1\r\nY: 2"), UC_ERROR_NOT_FOUND);
    asker.body = "body";
    finish();
    EXPECT_THAT(asker.answers, ElementsAre("hello"));
    EXPECT_EQ(asker.status, 200);
    EXPECT_THAT(server.requests(),
                ElementsAre("POST /a?b HTTP/1.1\r\nHost: 127.0.0.1:" + std::to_string(server.port())
                            + "\r\nAccept: */*\r\nUser-Agent: Mozilla/5.0 (Macintosh; Intel Mac OS X 10_10_5) "
                              "AppleWebKit/600.8.9 (KHTML, like Gecko) Version/8.0.8 Safari/600.8.9\r\n"
                              "Content-Type: text/plain\r\nConnection: keep-alive\r\nContent-Length: 4\r\n\r\nbody"));

    // And once more on the same connection.
    client->SetPath("/again");
    askAgain();
    EXPECT_THAT(server.requests().back(), StartsWith("POST /again HTTP/1.1\r\n"));
    EXPECT_EQ(server.connections(), 1);
    EXPECT_EQ(GetOption<std::int64_t>(*client, TP_OPT_HTTP_KEEP_ALIVE), 1);
}

TEST_F(HttpClient, GivesOneAnswerWhateverTheLength)
{
    struct Case {
        std::string answer;
        std::vector<std::string> bodies;
        std::vector<int> reasons;
    };
    const std::string close = "Connection: close\r\n", much(300000, 'x');
    for (const auto &[answer, bodies, reasons] : {
             Case{"HTTP/1.1 204 None\r\n\r\n", {""}, {}},
             {"HTTP/1.1 404 None\r\nContent-Length: 4\r\n\r\nnone", {"none"}, {}},
             {"HTTP/1.1 200 OK\r\n" + close + "\r\n" + much, {much}, {UC_ERROR_NETWORK}},
             {"HTTP/1.1 200 OK\r\n" + close + "Content-Length: 9\r\n\r\ncut", {}, {UC_ERROR_NETWORK}},
             {"", {}, {UC_ERROR_NETWORK}},
             {"HTTP/1.1 302 Away\r\nContent-Length: 0\r\n\r\n", {}, {UC_ERROR_BAD_RESPONSE}},
             {"nonsense\r\n", {}, {UC_ERROR_BAD_RESPONSE}},
         }) {
        asker = {};
        TestServer server({answer});
        fetch(server.url());
        if (!reasons.empty()) {
            EXPECT_TRUE(pumpUntil([this] { return !asker.reasons.empty(); }));
        }
        EXPECT_EQ(asker.answers, bodies) << answer.substr(0, 100);
        EXPECT_EQ(asker.reasons, reasons) << answer.substr(0, 100);
    }
}

TEST_F(HttpClient, HandsOverPartsAsTheyArrive)
{
    TestServer server([](TestConnection &connection) {
        connection.readRequest();
        for (const char *part : {"HTTP/1.1 200 OK\r\nContent-Length: 6\r\n\r\nabc", "def"}) {
            connection.write(part);
            connection.readRequest();
        }
    });
    open(server.url());
    client->SetOption(TP_OPT_HTTP_PART_CALLBACK, 1);
    client->SetOption(TP_OPT_HTTP_STREAM_REQUEST, 1);
    finish();
    EXPECT_FALSE(client->IsResponseFinished());
    asker.body = "GET / HTTP/1.1\r\n\r\n";
    askAgain();
    EXPECT_THAT(asker.answers, ElementsAre("abc", "def"));
    EXPECT_TRUE(client->IsResponseFinished());
}

TEST_F(HttpClient, FollowsRedirectsWithoutTakingSecretsAlong)
{
    TestServer other({ok("there")});
    TestServer server({"HTTP/1.1 302 Away\r\nLocation: ../b\r\n\r\n",
                       "HTTP/1.1 307 Away\r\nContent-Length: 0\r\nLocation: " + other.url("/c") + "\r\n\r\n"});
    open(server.url("/x/a"));
    client->SetRequestHeader("Authorization", "secret");
    finish();
    EXPECT_TRUE(pumpUntil([this] { return !asker.answers.empty(); }));
    EXPECT_THAT(asker.answers, ElementsAre("there"));
    EXPECT_THAT(asker.connects, ElementsAre(UC_OK, UC_OK, UC_OK));
    EXPECT_THAT(server.requests().at(1), StartsWith("GET /b HTTP/1.1\r\n"));
    EXPECT_THAT(server.requests().at(1), HasSubstr("secret"));
    EXPECT_THAT(other.requests().at(0), Not(HasSubstr("secret")));
    EXPECT_THAT(other.requests().at(0), HasSubstr("Host: 127.0.0.1:" + std::to_string(other.port())));
}

TEST_F(HttpClient, GivesUpOnARedirectLoop)
{
    TestServer server({"HTTP/1.1 301 Away\r\nContent-Length: 0\r\nLocation: /\r\n\r\n"});
    fetch(server.url());
    EXPECT_TRUE(pumpUntil([this] { return !asker.reasons.empty(); }));
    EXPECT_THAT(asker.reasons, ElementsAre(UC_ERROR_BAD_RESPONSE));
    EXPECT_THAT(server.requests(), SizeIs(11));
}

TEST_F(HttpClient, LogsInOnTheSameConnection)
{
    answerLogins({{"user", "wrong"}, {"user", "right"}});
    TestServer server({basic, basic, ok("in"), ok("still in")});
    open(server.url());
    client->SetMethod("POST");
    asker.body = "first";
    finish();
    EXPECT_THAT(asker.answers, ElementsAre("in"));
    EXPECT_THAT(prompts, ElementsAre("127.0.0.1:" + std::to_string(server.port()) + "\na b", testing::_));
    EXPECT_EQ(server.connections(), 1);
    EXPECT_THAT(server.requests().at(1), HasSubstr("\r\nAuthorization: Basic dXNlcjp3cm9uZw==\r\n"));
    EXPECT_THAT(server.requests().at(2), HasSubstr("\r\nAuthorization: Basic dXNlcjpyaWdodA==\r\n"));
    EXPECT_THAT(server.requests().at(2), testing::EndsWith("\r\n\r\nfirst"));

    // The next client brings the credentials unasked.
    asker = {};
    fetch(server.url());
    EXPECT_THAT(asker.answers, ElementsAre("still in"));
    EXPECT_THAT(server.requests(), SizeIs(4));
}

TEST_F(HttpClient, SendsTheCurrentBodyAgainAfterAChallenge)
{
    answerLogins({{"user", "right"}});
    const std::string digest = "HTTP/1.1 401 No\r\nWWW-Authenticate: Digest realm=r, nonce=n\r\n"
                               "Connection: close\r\n\r\n";
    TestServer server({ok("1"), digest, ok("2")});
    open(server.url());
    asker.body = "first";
    finish();
    asker.body = "second";
    askAgain();
    EXPECT_THAT(asker.answers, ElementsAre("1", "2"));
    EXPECT_THAT(server.requests().at(2), HasSubstr("\r\nAuthorization: Digest username=\"user\""));
    EXPECT_THAT(server.requests().at(2), testing::EndsWith("\r\n\r\nsecond"));
}

TEST_F(HttpClient, EndsWhenNobodyLogsIn)
{
    TestServer server({basic});
    fetch(server.url());
    EXPECT_THAT(asker.reasons, ElementsAre(UC_ERROR_BAD_RESPONSE));

    answerLogins(std::vector<HttpCredentials>(9, {"user", "wrong"}));
    asker = {};
    fetch(server.url());
    EXPECT_THAT(asker.reasons, ElementsAre(UC_ERROR_BAD_RESPONSE));
    EXPECT_THAT(prompts, SizeIs(4));
}

TEST_F(HttpClient, ForgetsALoginThatNobodyWaitsFor)
{
    CAuthInfoGetter::Answer answer;
    CSingletonT<CAuthInfoGetter>::Instance().SetDialog([&](const std::string &, const auto &given) { answer = given; });
    TestServer server({basic, ok("in")});
    open(server.url())->AsyncOpen(asker);
    EXPECT_TRUE(pumpUntil([&] { return answer != nullptr; }));
    client->Disconnect(UC_OK);
    answer(HttpCredentials{"user", "right"});
    pump();
    EXPECT_EQ(server.connections(), 1);

    fetch(server.url()); // which has heard the answer all the same
    EXPECT_THAT(asker.answers, ElementsAre("in"));
}

TEST_F(HttpClient, SpeaksTls)
{
    TestServer server({ok(std::string(500000, 's'))}, true);
    asker.body = std::string(500000, 'b');
    fetch(server.url());
    EXPECT_THAT(asker.answers, ElementsAre(std::string(500000, 's')));
    EXPECT_EQ(server.requests().at(0).size() - server.requests().at(0).find("\r\n\r\n"), 500004u);
}

TEST_F(HttpClient, TrustsOnlyCertificatesForTheHost)
{
    TestServer server({ok("secret")}, true), plain([](TestConnection &connection) { connection.write(ok("")); });
    for (const std::string &url :
         {"https://localhost:" + std::to_string(server.port()), "https://127.0.0.1:" + std::to_string(plain.port())}) {
        asker = {};
        fetch(url);
        EXPECT_THAT(asker.connects, ElementsAre(UC_ERROR_NETWORK)) << url;
    }
    EXPECT_THAT(server.requests(), IsEmpty());
}

TEST_F(HttpClient, RefusesMoreThanMayWait)
{
    std::binary_semaphore reads(0);
    std::size_t received = 0;
    TestServer server([&](TestConnection &connection) {
        reads.acquire();
        for (std::string bytes; !bytes.ends_with("the end");) {
            bytes = connection.read();
            received += bytes.size();
        }
        connection.write(ok("all"));
        connection.read();
    });
    open(server.url());
    client->SetOption(TP_OPT_HTTP_STREAM_REQUEST, 1);
    client->SetOption(TP_OPT_HTTP_NO_CONTENT_LENGTH, 1);
    asker.body = std::string(100'000, 'x');
    EXPECT_EQ(client->AsyncOpen(asker), UC_OK);
    EXPECT_TRUE(pumpUntil([this] { return !asker.connects.empty(); }));

    std::size_t sent = asker.body.size();
    CDataPackage package(asker.body);
    for (; client->SendData(package) == UC_OK; package = CDataPackage(asker.body))
        sent += asker.body.size();
    EXPECT_EQ(package.GetPackageLength(), asker.body.size());
    EXPECT_EQ(asker.room, 0);
    reads.release();
    EXPECT_TRUE(pumpUntil([this] { return asker.room > 0; }));
    CDataPackage end("the end");
    EXPECT_EQ(client->SendData(end), UC_OK);
    EXPECT_TRUE(pumpUntil([this] { return asker.isDone(); }));
    EXPECT_THAT(asker.answers, ElementsAre("all"));
    EXPECT_GE(received, sent);
}

} // namespace
