#include "tests/app/net/NetTest.h"
#include "tests/support/SecureServer.h"

#include "platform/base/UserDefaults.h"
#include "platform/ui/screens/Hints.h"
#include "tests/support/waitFor.h"

#include <QJsonDocument>
#include <QTcpServer>
#include <QTcpSocket>

using namespace testing;
using namespace std::chrono_literals;
using Failure = Reply::Failure;

namespace {

constexpr auto wallet = "/wallet/mywallet/index";

void askForWallet(const Completion &done) { api().getmywalletComoleteBlock(done); }

}

class TransportTest : public NetTest
{
protected:
    void TearDown() override { api().timeout = 30s; }
};

TEST_F(TransportTest, TellsTheStudentWhatWentWrong)
{
    struct Case {
        service::Failure failure;
        Failure expected;
        const char *text;
    };
    const auto page = service::Response{200, "<html>登录</html>", "text/html"};
    const auto endless = service::Response{200, QByteArray(40'000'000, ' '), "application/json"};
    const Case cases[] = {
        {service::Failure::status(500), Failure::BadResponse, "服务器响应异常，服务器地址配置可能有误，请检查"},
        {service::Failure::answer(page), Failure::CannotDecode, "服务器出问题了，请您稍后再试"},
        {service::Failure::answer(endless), Failure::TooLarge, "服务器出问题了，请您稍后再试"},
        {service::Failure::cut(), Failure::Other, "服务器出问题了，请您稍后再试"},
        {service::Failure::silence(), Failure::TimedOut, "请求超时，可能网络不畅或服务器无响应"},
    };
    for (const Case &c : cases) {
        SCOPED_TRACE(c.text);
        api().timeout = c.expected == Failure::TimedOut ? 200ms : 30s;
        service.failOnce(wallet, c.failure);
        EXPECT_EQ(ask(askForWallet).failure, c.expected);
        EXPECT_EQ(hints::current(), c.text);
    }
    api().timeout = 30s;
    service.mend(); // what was given up may never have come there
    EXPECT_TRUE(ask(askForWallet).isSuccess());
}

TEST_F(TransportTest, TellsAMissingNetworkFromAMissingServer)
{
    configuration::set("api", "http://127.0.0.1:1");
    EXPECT_EQ(ask(askForWallet).failure, Failure::CannotConnect);
    // Too long a name is not found without anybody being asked.
    configuration::set("api", "https://" + (QString(60, 'a') + '.').repeated(5) + "invalid");
    EXPECT_EQ(ask(askForWallet).failure, Failure::HostNotFound);
    NetworkState::instance().setKind(NetworkState::Kind::None);
    QList<Failure> failures;
    for (int i = 0; i < 20; ++i)
        askForWallet({&window, [&](const Reply &reply) { failures.append(reply.failure); }});
    ASSERT_TRUE(waitFor([&] { return failures.size() == 20; }, 20'000)) << "none waits for its time to be up";
    EXPECT_THAT(failures, Each(Failure::NotConnected));
}

TEST_F(TransportTest, PaysOnceWhenTheAnswerIsLost)
{
    UserDefaults::standard().set("token", service.signIn("13800000001"));
    const double before = ask(askForWallet).results("balance").toDouble();
    service.failOnce("/user/orders/add", service::Failure::hangUp());
    EXPECT_FALSE(ask([](const Completion &done) { api().orderAddUnionpayWithType(1, 5, done); }).isSuccess());
    EXPECT_EQ(service.requests("/user/orders/add").size(), 1);
    const Reply after = ask(askForWallet);
    ASSERT_TRUE(after.isAccepted());
    EXPECT_LT(after.results("balance").toDouble(), before);
}

TEST_F(TransportTest, SendsNoPostTwice)
{
    const std::pair<const char *, std::function<void(const Completion &)>> cases[] = {
        {wallet, askForWallet},
        {"/empty",
         [&](auto done) {
             api().sendPostMethod(service.address() + "/empty", {{"a", 1}, {"z", ""}}, done);
         }},
        {"/upload", [](auto done) { api().myFilesAddWithac("public", "data", "filename", "a", "image/jpeg", done); }},
    };
    for (const auto &[path, send] : cases) {
        service.failOnce(path, service::Failure::hangUp());
        EXPECT_FALSE(ask(send).isSuccess()) << path;
        EXPECT_EQ(service.requests(path).size(), 1) << path;
    }
}

TEST_F(TransportTest, WaitsNotForEverForAReplyThatTricklesIn)
{
    QTcpServer server;
    ASSERT_TRUE(server.listen(QHostAddress::LocalHost));
    QTimer drip;
    int drop = 1;
    QObject::connect(&server, &QTcpServer::newConnection, &server, [&] {
        QTcpSocket *socket = server.nextPendingConnection();
        socket->write("HTTP/1.1 200 OK\r\nContent-Type: application/json\r\nContent-Length: 1000000\r\n\r\n");
        drip.callOnTimeout(socket, [&, socket] { socket->write(QByteArray(drop, ' ')); });
        drip.start(20);
    });
    configuration::set("api", "http://127.0.0.1:" + QString::number(server.serverPort()));
    api().timeout = 250ms;
    EXPECT_EQ(ask(askForWallet).failure, Failure::TimedOut);
    drop = 10'000;
    EXPECT_EQ(ask(askForWallet).failure, Failure::CannotDecode) << "a long one comes, however slowly";
}

TEST_F(TransportTest, AsksOverANewConnectionWhenThePathIsLost)
{
    QTcpServer server;
    ASSERT_TRUE(server.listen(QHostAddress::LocalHost));
    int connections = 0;
    QTcpSocket *hanging = nullptr;
    const auto answer = [](QTcpSocket *socket) {
        socket->write("HTTP/1.1 200 OK\r\nContent-Type: application/json\r\nContent-Length: 2\r\n\r\n{}");
    };
    QObject::connect(&server, &QTcpServer::newConnection, &server, [&] {
        ++connections;
        QTcpSocket *socket = server.nextPendingConnection();
        QObject::connect(socket, &QTcpSocket::readyRead, socket, [&, socket] {
            if (socket->readAll().startsWith("GET /slow"))
                hanging = socket;
            else
                answer(socket);
        });
    });
    const QString address = "http://127.0.0.1:" + QString::number(server.serverPort());
    const auto get = [&](const Completion &done) { api().sendGETMethod(address, {}, done); };
    ask(get);
    ask(get);
    EXPECT_EQ(connections, 1);
    emit NetworkState::instance().pathLost();
    ask(get);
    EXPECT_EQ(connections, 2);

    bool isAnswered = false;
    api().sendGETMethod(address + "/slow", {}, {&server, [&](const Reply &) { isAnswered = true; }});
    ASSERT_TRUE(waitFor([&] { return hanging; }));
    ask(get); // leaves a connection for the next
    EXPECT_EQ(connections, 3);
    emit NetworkState::instance().pathLost();
    ask(get);
    EXPECT_EQ(connections, 4);
    answer(hanging);
    EXPECT_TRUE(waitFor([&] { return isAnswered; })) << "what is under way goes on";
}

TEST_F(TransportTest, TrustsOnlyCertificatesThatSomebodyVouchesFor)
{
    const Identity identity = identityOf("localhost");
    const auto isAnsweredBy = [](const SecureServer &server) {
        configuration::set("api", "https://localhost:" + QString::number(server.serverPort()));
        return ask(askForWallet).isSuccess();
    };
    const SecureServer first(identity, "{}"), second(identity, "{}"); // a connection keeps whom it trusted
    EXPECT_FALSE(isAnsweredBy(first));
    const Trust trust(identity);
    EXPECT_TRUE(isAnsweredBy(second));
}

TEST_F(TransportTest, TakesAnswersAsTheyAre)
{
    struct Case {
        const char *answer;
        bool isAccepted;
        const char *failureText;
    };
    const char *plain = "服务器出问题了，请您稍后再试";
    const Case cases[] = {
        {R"({"err_no": 0, "results": {"balance": 12.5}})", true, plain},
        {R"({"err_no": "0"})", true, plain},
        {R"({"success_response": []})", true, plain},
        {R"({"err_no": null, "err_msg": null, "results": null})", true, plain},
        {R"([])", true, plain},
        {R"({})", false, plain},
        {R"({"err_no": "2100", "err_msg": "请重新登录"})", false, "请重新登录"},
        {R"({"err_no": 1019, "err_msg": null})", false, plain},
        {R"({"err_no": "error"})", false, plain},
    };
    for (const Case &c : cases) {
        SCOPED_TRACE(c.answer);
        service.failOnce(wallet, service::Failure::answer(service::Response{200, c.answer}));
        const Reply reply = ask(askForWallet);
        EXPECT_TRUE(reply.isSuccess());
        EXPECT_EQ(reply.isAccepted(), c.isAccepted);
        EXPECT_EQ(reply.failureText(), c.failureText);
    }
    EXPECT_EQ(hints::current(), "");
}

TEST_F(TransportTest, ReadsLongAnswersBesideTheWindow)
{
    const QByteArray text(1'000'000, 'a');
    service.failOnce(wallet, service::Failure::answer(service::Response{200, R"({"results": ")" + text + "\"}"}));
    EXPECT_EQ(ask(askForWallet).results(), QString(text));
}

TEST(parseJsonResponse, UnwrapsDataAndErrors)
{
    const auto dataOf = [](const char *json) {
        return std::get<QVariant>(parseJsonResponse(QJsonDocument::fromJson(json).toVariant()));
    };
    EXPECT_EQ(dataOf(R"([1])"), QVariantList{1});
    EXPECT_EQ(dataOf(R"({"a": 1})"), (QVariantMap{{"a", 1}}));
    EXPECT_EQ(dataOf(R"({"response_success_data": [2]})"), QVariantList{2});

    struct Case {
        const char *json, *domain;
        int code;
    };
    for (auto [json, domain, code] : {Case{"", "无效数据", 0},
                                      {"{}", "无效数据", 0},
                                      {R"({"response_error_data": {"message": "过期", "code": "7"}})", "过期", 7},
                                      {R"({"response_error_data": [{"message": "过期", "code": 7}]})", "过期", 7},
                                      {R"({"response_error_data": []})", "服务器异常", -1},
                                      {R"({"response_error_data": "?"})", "服务器异常", -1}}) {
        const auto error = std::get<ServiceError>(parseJsonResponse(QJsonDocument::fromJson(json).toVariant()));
        EXPECT_EQ(error.domain, domain) << json;
        EXPECT_EQ(error.code, code) << json;
    }
}

TEST_F(TransportTest, LeavesClosedScreensAlone)
{
    auto screen = std::make_unique<QObject>();
    bool isCalled = false;
    api().getmywalletComoleteBlock({screen.get(), [&](const Reply &) { isCalled = true; }});
    screen.reset();
    ask(askForWallet);
    ask(askForWallet);
    EXPECT_FALSE(isCalled);
    EXPECT_EQ(service.requests(wallet).size(), 3);
}

TEST_F(TransportTest, SendsTheTokenOnlyToTheService)
{
    LocalService stranger;
    configuration::set("api", "http://localhost:1");
    const QString address = stranger.address() + "/v1/version_permissions";
    EXPECT_FALSE(ask([&](const Completion &done) { api().downloadwithUrl(address, 1, done); }).isSuccess());
    EXPECT_EQ(stranger.requests().size(), 0);

    configuration::set("api", "http://192.0.2.1");
    EXPECT_EQ(ask(askForWallet).failure, Failure::Other) << "plain HTTP to a host that is not allowed it";
}

TEST_F(TransportTest, UploadsAFileBesideItsFields)
{
    UserDefaults::standard().set("token", service.signIn("13800000001"));
    const QByteArray picture("\xff\xd8\r\n--\0", 7);
    const auto upload = [&](const QByteArray &data) {
        return ask([&](const Completion &done) {
            api().myPicAddToOTOWithac("public", data, "filename", "a\"\r\nb", "audio/mpeg", done);
        });
    };
    EXPECT_EQ(upload(picture).err_msg(), "success");
    upload({});

    const auto requests = service.requests("/upload/upload4tutor");
    ASSERT_EQ(requests.size(), 2);
    EXPECT_EQ(requests[0].order, (QStringList{"ac", "token"}));
    ASSERT_EQ(requests[0].files.size(), 1);
    EXPECT_EQ(requests[0].files[0].field, "filename");
    EXPECT_EQ(requests[0].files[0].fileName, "a%22%0D%0Ab");
    EXPECT_EQ(requests[0].files[0].mimeType, "audio/mpeg");
    EXPECT_EQ(requests[0].files[0].data, picture);
    EXPECT_EQ(requests[1].files.size(), 0);
}
