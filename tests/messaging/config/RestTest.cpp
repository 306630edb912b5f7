#include "messaging/Chirpa.h"
#include "messaging/config/CPConfigManager.h"
#include "messaging/config/XDHttpManager.h"
#include "platform/base/Configuration.h"
#include "platform/base/Folders.h"
#include "service/LocalService.h"

#include <gtest/gtest.h>

#include <QDateTime>
#include <QDir>
#include <QTemporaryDir>

using service::Failure;

// The engine without a window, beside a service of its own.
class RestTest : public testing::Test
{
protected:
    RestTest()
    {
        folders::setRoot(home.path());
        configuration::set("CHIRPA_API_ADDRESS", address);
        configuration::set("CHIRPA_DNS_ADDRESS", address);
        manager.sdkConfig = CPSDKConfigModel::load();
        manager.servers.cleanAllServersHosts();
        manager.loginInfo = {"stu10001", "im-10001", {}};
        EXPECT_EQ(Chirpa::sharedInstance().registerSDKWithAppKey(appKey), std::nullopt);
    }

    QString path(const QString &below) const { return "/" + manager.urlAppkey() + "/" + below; }

    static RestRequest ownRecord() { return {.path = "users/stu10001"}; }

    qsizetype count(const QString &path) const { return service.requests(path).size(); }

    QTemporaryDir home;
    LocalService service;
    const QString address = service.address().section("//", 1);
    const QString appKey = configuration::text("messagingAppKey");
    CPConfigManager &manager = CPConfigManager::shareManager();
};

TEST_F(RestTest, GetsATokenAndKeepsItOverARestart)
{
    EXPECT_EQ(manager.fetchTokenFromServer(), std::nullopt);
    EXPECT_TRUE(manager.restToken().startsWith("Bearer "));
    EXPECT_EQ(settingsfile::loadSDKLoginInfo().token, manager.loginInfo().token);
    EXPECT_EQ(service.requests(path("token"))[0].headers["user-agent"], "Chirpa-SDK(iOS) 2.2.5");
}

TEST_F(RestTest, GivesNothingOfOneAccountToTheNext)
{
    const auto becomeMing = [this] { manager.loginInfo = {"stu10002", "im-10002", {}}; };
    service.serve(path("token"), [=](const auto &) {
        becomeMing();
        return service::json({{"access_token", "of Rain"}});
    });
    EXPECT_EQ(manager.fetchTokenFromServer(), std::nullopt);
    EXPECT_EQ(manager.loginToken(), "");

    // Nor is what the one asked for asked with a token of the other.
    manager.loginInfo = {"stu10001", "im-10001", "too old"};
    service.forgetRequests();
    service.serve(path("users/stu10001"), [=](const auto &) {
        becomeMing();
        return service::json({}, 401);
    });
    EXPECT_EQ(XDHttpManager::httpWithApiAfterAppkey(ownRecord()).error->errorCode, 401);
    EXPECT_EQ(count(path("token")), 0);
}

TEST_F(RestTest, TellsWhetherAChangeWithoutAnAnswerHadLeft)
{
    RestRequest change{
        .path = "users/stu10001", .method = RestRequest::Method::Put, .parameters = {{"nickname", "雨"}}};
    ASSERT_EQ(manager.fetchTokenFromServer(), std::nullopt);
    service.failOnce(path(change.path), Failure::half());
    EXPECT_TRUE(XDHttpManager::httpWithApiAfterAppkey(change).isLost);
    change.path = "http://127.0.0.1:1/";
    const RestReply refused = XDHttpManager::httpWithFullPath(change);
    EXPECT_TRUE(refused.error && !refused.isLost);
}

TEST_F(RestTest, TellsWhyThereIsNoToken)
{
    struct Case {
        Failure failure;
        int code;
    };
    for (const auto &[failure, code] :
         {Case{Failure::status(401), 1003},
          {Failure::status(503), 1003},
          {Failure::cut(), 1004},
          {Failure::answer({200, "<html>Sign in to this network</html>", "text/html"}), 1003}}) {
        service.fail(path("token"), failure);
        EXPECT_EQ(manager.fetchTokenFromServer()->errorCode, code);
    }
    service.mend();
    manager.loginInfo = {"stu10001", "wrong", {}};
    EXPECT_EQ(manager.fetchTokenFromServer()->errorCode, 1005);
    manager.loginInfo = {"nobody", "wrong", {}};
    EXPECT_EQ(manager.fetchTokenFromServer()->errorCode, 404);
}

TEST_F(RestTest, RenewsARefusedTokenOnce)
{
    manager.loginInfo = {"stu10001", "im-10001", "too old"};
    const RestReply reply = XDHttpManager::httpWithApiAfterAppkey(ownRecord());
    EXPECT_EQ(reply.error, std::nullopt);
    EXPECT_EQ(reply.body["entities"][0]["username"], "stu10001");
    EXPECT_EQ(service.requests(path("users/stu10001"))[1].headers["authorization"], manager.restToken());

    service.forgetRequests();
    service.fail(path("users/stu10001"), Failure::status(401));
    EXPECT_EQ(XDHttpManager::httpWithApiAfterAppkey(ownRecord()).error->errorCode, 401);
    EXPECT_EQ(count(path("token")), 1);
    EXPECT_EQ(count(path("users/stu10001")), 2);
}

TEST_F(RestTest, TriesAgainOnlyWhereThatMayHelp)
{
    struct Case {
        Failure failure;
        int code;
        int requests;
    };
    const auto refused = [](int status, const char *error) {
        return Failure::answer(service::json({{"error", error}}, status));
    };
    for (const auto &[failure, code, requests] : {Case{Failure::status(503), 1040, 3},
                                                  {refused(503, "connection refused"), 1042, 1},
                                                  {refused(404, "no such user"), 1040, 1},
                                                  {Failure::cut(), 1040, 1}}) {
        service.forgetRequests();
        service.fail(path("users"), failure);
        const auto reply = XDHttpManager::httpWithApiAfterAppkey(
            {.path = "users", .method = RestRequest::Method::Post, .attempts = 7, .withToken = false});
        EXPECT_EQ(reply.error->errorCode, code);
        EXPECT_EQ(count(path("users")), requests);
    }
    EXPECT_EQ(XDHttpManager::httpWithApiAfterAppkey({}).error->errorCode, 1013);
}

TEST_F(RestTest, WritesAFormAsItStands)
{
    (void)XDHttpManager::httpWithApiAfterAppkey({.path = "form",
                                                 .method = RestRequest::Method::Post,
                                                 .headers = {{"Content-Type", "application/x-www-form-urlencoded"}},
                                                 .parameters = {{"a", 1}, {"b", "x 中=y"}, {"c", "1+1&b=100%"}}});
    EXPECT_EQ(service.requests(path("form")).value(0).body, "a=1&b=x 中=y&c=1%2B1%26b=100%25");
}

TEST_F(RestTest, KeepsTheTokenFromOtherHosts)
{
    LocalService other;
    manager.loginInfo = {"stu10001", "im-10001", "my token"};
    EXPECT_NE(XDHttpManager::httpWithFullPath({.path = other.address() + path("users/stu10001")}).error, std::nullopt);
    EXPECT_FALSE(other.requests().first().headers.contains("authorization"));
    EXPECT_EQ(count(path("token")), 0);
    EXPECT_EQ(XDHttpManager::httpWithFullPath({.path = "http://192.0.2.1/"}).error->errorCode, 1013);
}

TEST_F(RestTest, FindsItsServersInTheDiscoveryDocument)
{
    const QString document = "/tovani/server.xml";
    manager.sdkConfig.change([](CPSDKConfigModel &config) {
        config.enableIPAccess = true;
        config.apiAddress.clear();
    });
    EXPECT_EQ(manager.fetchTokenFromServer(), std::nullopt);
    const auto asked = service.requests(document);
    ASSERT_EQ(asked.size(), 1);
    EXPECT_EQ(asked[0]["app_key"], appKey);
    EXPECT_EQ(std::get<CPHostModel>(manager.servers.getHostWithType(ServerType::IM)).port, "5222");

    // The next run starts from the file, which nobody can read.
    const QString file = home.path() + "/Library/chirpaDB/chirpaHosts.xml";
    QFile kept(file);
    ASSERT_TRUE(kept.open(QFile::ReadOnly));
    EXPECT_FALSE(kept.readAll().contains("127.0.0.1"));
    service.fail(document, Failure::status(404));
    manager.servers.cleanAllServersHosts();
    EXPECT_TRUE(std::holds_alternative<CPHostModel>(manager.servers.getHostWithType(ServerType::REST)));

    // A list that has run out is fetched again.
    EXPECT_EQ(std::get<CPError>(manager.servers.getNextHostWithType(ServerType::REST)).errorCode, 1040);
    service.mend();
    EXPECT_TRUE(std::holds_alternative<CPHostModel>(manager.servers.getNextHostWithType(ServerType::REST)));
}

TEST_F(RestTest, TellsWhyThereAreNoServers)
{
    EXPECT_EQ(manager.servers.fetchHostsFromServer()->errorCode, 1040);
    manager.servers.setIsUseIp(true);
    struct Case {
        Failure failure;
        int code;
        int requests;
    };
    for (const auto &[failure, code, requests] : {Case{Failure::status(503), 1040, 3},
                                                  {Failure::status(404), 1040, 1},
                                                  {Failure::answer({200, "<html></html>", "text/html"}), 1038, 1}}) {
        service.forgetRequests();
        service.fail("/tovani/server.xml", failure);
        EXPECT_EQ(manager.servers.fetchHostsFromServer()->errorCode, code);
        EXPECT_EQ(count("/tovani/server.xml"), requests);
    }
}

TEST_F(RestTest, GoesOnToTheNextResolverAndKeepsAnOutdatedDocumentForAWhile)
{
    LocalService refusing;
    const QString document = "/tovani/server.xml";
    refusing.fail(document, Failure::answer(service::json({{"error", "connection refused"}}, 503)));
    const QString xml = "<ebs><file_version>7</file_version><valid_before>1</valid_before>"
                        "<resolver><hosts><host><ip>%1</ip></host></hosts></resolver>"
                        "<im><hosts><host><ip>192.0.2.1</ip><protocol>HTTPS</protocol></host>"
                        "<host><domain>im.example.com</domain></host></hosts></im></ebs>";
    service.fail(document, Failure::answer({200, xml.arg(refusing.address().section("//", 1)).toUtf8(), "text/xml"}));
    manager.sdkConfig.change([](CPSDKConfigModel &config) { config.usingHttps = false; });
    manager.servers.setIsUseIp(true);
    for (int i = 0; i < 2; ++i)
        EXPECT_EQ(std::get<CPHostModel>(manager.servers.getHostWithType(ServerType::IM)).hostName(), "im.example.com");
    EXPECT_EQ(count(document) + refusing.requests().size(), 1);

    // After the last of the document's resolvers comes that of the configuration.
    EXPECT_EQ(manager.servers.fetchHostsFromServer(), std::nullopt);
    EXPECT_EQ(refusing.requests(document).value(0)["file_version"], "7");
    refusing.fail(document, Failure::cut());
    EXPECT_EQ(manager.servers.fetchHostsFromServer(), std::nullopt);
}

TEST(Hosts, AreKnownByTheirNameAndHaveAPort)
{
    const CPHostModel host{.domain = "Rest.Example.com"};
    EXPECT_TRUE(host.serves(QUrl(host.serverPath())));
    EXPECT_EQ(host.chatPort(), 5222);
}

TEST_F(RestTest, GoesOnWithADownloadThatBroke)
{
    const QByteArray film = QByteArray("a frame ").repeated(50'000) + "the end";
    const char *changed = "Wed, 21 Oct 2015 07:28:00 GMT"; // by the server's clock
    const auto from = [&](qsizetype start) {
        const QString range = QString("bytes %1-%2/%3").arg(start).arg(film.size() - 1).arg(film.size());
        return service::Response{206, film.sliced(start), "video/mp4", range.toUtf8()};
    };
    service.serve("/film", [&](const service::Request &request) {
        const auto start = request.headers["range"].remove("bytes=").remove('-').toLongLong();
        return start ? from(start) : service::Response{200, film, "video/mp4", "", changed};
    });
    const FileTransfer file{home.filePath("film")};
    const auto download = [&] {
        return !XDHttpManager::downloadWithFullPath({.path = service.address() + "/film"}, file).error;
    };
    service.failOnce("/film", Failure::half());
    ASSERT_FALSE(download());
    const QByteArray part = folders::readFile(file.localPath);
    const QDateTime time = QFileInfo(file.localPath).lastModified();
    EXPECT_FALSE(part.isEmpty());

    struct Case {
        const char *about;
        std::optional<Failure> answer; // in place of the rest that was asked for
        bool mendsItself = true;
    };
    // A break comes last: Qt may send a request again that broke, and late.
    for (const auto &[about, answer, mendsItself] :
         {Case{"the rest", {}},
          {"the whole file", Failure::answer({200, film, "video/mp4"})},
          {"bytes from elsewhere", Failure::answer(from(5))},
          {"the file has changed", Failure::status(412)},
          {"an error under status 200", Failure::answer({200, "<html>Sign in</html>", "text/html"}), false},
          {"a refusal", Failure::status(503), false},
          {"another break", Failure::half(), false}}) {
        SCOPED_TRACE(about);
        ASSERT_TRUE(folders::writeFile(file.localPath, part));
        QFile again(file.localPath);
        ASSERT_TRUE(again.open(QIODevice::Append) && again.setFileTime(time, QFile::FileModificationTime));
        again.close();
        service.forgetRequests();
        if (answer)
            service.failOnce("/film", *answer);
        EXPECT_EQ(download(), mendsItself);
        const auto requests = service.requests("/film");
        const auto rest =
            std::ranges::find_if(requests, [](const auto &each) { return each.headers.contains("range"); });
        ASSERT_NE(rest, requests.end());
        EXPECT_EQ(rest->headers["range"], QString("bytes=%1-").arg(part.size()));
        EXPECT_EQ(rest->headers["if-unmodified-since"], changed);
        EXPECT_GE(QFileInfo(file.localPath).size(), part.size());
        EXPECT_TRUE(mendsItself || download());
        EXPECT_TRUE(folders::readFile(file.localPath) == film);
    }
}

TEST_F(RestTest, LeavesNothingOnAFullDisk)
{
    service.serve("/film", [](const auto &) { return service::Response{200, QByteArray(3 << 20, 'x'), "video/mp4"}; });
    const FileTransfer file{home.filePath("film")};
    ASSERT_TRUE(QFile::link("/dev/full", file.localPath));
    const CPOutcome error = XDHttpManager::downloadWithFullPath({.path = service.address() + "/film"}, file).error;
    EXPECT_EQ(error.value().errorCode, errors::DiskFull.code);
    EXPECT_FALSE(QFileInfo(file.localPath).isSymLink());
}

TEST_F(RestTest, ShowsItsTokenOnlyToItsOwnHostWhenItDownloads)
{
    ASSERT_EQ(manager.fetchTokenFromServer(), std::nullopt);
    LocalService stranger;
    for (LocalService *host : {&service, &stranger}) {
        host->serve("/file", [](const auto &) { return service::Response{200, "content", "text/plain"}; });
        const FileTransfer file{home.filePath("file")};
        EXPECT_FALSE(XDHttpManager::downloadWithFullPath({.path = host->address() + "/file"}, file).error);
        EXPECT_EQ(host->requests("/file").value(0).headers.contains("authorization"), host == &service);
    }
}
