#include "messaging/base/CPLogServer.h"
#include "platform/base/Background.h"
#include "platform/base/UserDefaults.h"
#include "platform/base/Zip.h"
#include "tests/messaging/chat/Chatting.h"

namespace {

class RemoteCommands : public AtAScriptedServer
{
protected:
    RemoteCommands() { EXPECT_TRUE(logIn().info); }

    // Waits until it is carried out.
    void order(const QString &action, const QJsonObject &ext = {}, const QString &sender = "admin")
    {
        const QString id = XMPPManager::generateUUID();
        const QJsonObject payload{{"from", "admin"},
                                  {"to", rain},
                                  {"bodies", QJsonArray{QJsonObject{{"type", "cmd"}, {"action", action}}}},
                                  {"ext", ext}};
        QSignalSpy arrivals(&chat.link, &XMPPManager::didReceiveMessage);
        say(XMPPElement::message("chat", address(rain), id)
                .set("from", address(sender))
                .addText("body", QJsonDocument(payload).toJson()));
        ASSERT_TRUE(waitFor([&] { return chat.link.queue().sync([&] { return !arrivals.isEmpty(); }); }));
        settle();
        workerPool()->waitForDone();
        settle();
    }

    QSignalSpy commands{&chat, &CPChatManager::didReceiveCmdMessage};
};

TEST_F(RemoteCommands, AreObeyedFromTheServiceOnlyAndNeverReachTheApplication)
{
    order("cp_change_appkey", {{"appkey", "evil#app"}}, ming);
    order("cp_upload_log", {}, ming);
    order("cp_change_appkey", {{"appkey", config.appkey()}});
    order("cp_change_servers", {{"im_server", "127.0.0.1"}, {"rest_server", config.sdkConfig().apiAddress}});
    order("cp_upload_dns");
    EXPECT_TRUE(chat.isLoggedIn() && commands.isEmpty());
    EXPECT_TRUE(CPSDKConfigModel::load().appkey.isEmpty());
    EXPECT_TRUE(service.requests("/chirpa/logger/chatfiles").isEmpty());
    order("cp_other");
    EXPECT_EQ(commands.size(), 1);
}

TEST_F(RemoteCommands, ChangeTheKeyAfterALogoffAndForGood)
{
    QSignalSpy changes(&chat, &CPChatManager::didAppkeyChanged);
    const QString record = restPath("users/" + rain);
    config.apnsCertName = "certificate";
    CPPushManager push{chat};
    push.didRegisterForRemoteNotificationsWithDeviceToken("\x0a\xff");
    ASSERT_TRUE(waitFor([&] { return push.isBindDevice(); }));
    order("cp_change_appkey", {{"appkey", "other#app"}});
    EXPECT_EQ(changes.size(), 1);
    EXPECT_EQ(chat.loginState(), ChatCore::LoginState::LoggedOut);
    EXPECT_EQ(service.requests(record).last().method, "PUT");
    EXPECT_EQ(config.appkey(), "other#app");
    EXPECT_EQ(CPSDKConfigModel::load().appkey, "other#app");
    UserDefaults::standard().remove("kCPDeviceToken");
}

TEST_F(RemoteCommands, ChangeOneServerAndKeepTheOther)
{
    QSignalSpy changes(&chat, &CPChatManager::didServersChanged);
    const QString rest = config.sdkConfig().apiAddress;
    order("cp_change_servers", {{"im_server", "127.0.0.2"}});
    EXPECT_EQ(changes.size(), 1);
    for (const CPSDKConfigModel &sdk : {config.sdkConfig(), CPSDKConfigModel::load()})
        EXPECT_TRUE(sdk.imAddress == "127.0.0.2" && sdk.apiAddress == rest && !sdk.enableIPAccess);
}

TEST_F(RemoteCommands, FetchTheServersAndReconnect)
{
    QSignalSpy reconnections(&chat, &CPChatManager::didAutoReconnectFinishedWithError);
    serveServers();
    workerPool()->waitForDone(); // or what follows the login asks for the servers too
    chat.options.enableUseIp();
    order("cp_retrieve_dns");
    EXPECT_EQ(service.requests("/tovani/server.xml").size(), 1);
    EXPECT_TRUE(waitFor([&] { return !reconnections.isEmpty(); }));
}

TEST_F(RemoteCommands, UploadLogsThatHoldNoSecret)
{
    order("cp_start_debug");
    order("cp_print_user");
    order("cp_stop_debug");
    qCWarning(chirpa, "after the stop");
    order("cp_upload_log");
    const QJsonObject report =
        QJsonDocument::fromJson(service.requests("/chirpa/logger/devicelogs").value(0).body).object();
    EXPECT_EQ(report["login_username"], rain);
    EXPECT_FALSE(report["logfile_uuid"].toString().isEmpty());
    EXPECT_TRUE(zip::allFilesAtPath(folders::temporary()).isEmpty());

    const QString archive = home.filePath("logs.zip");
    ASSERT_TRUE(folders::writeFile(archive, service.requests("/chirpa/logger/chatfiles").value(0).files.value(0).data));
    ASSERT_TRUE(zip::unpack(archive, home.filePath("logs"), 1 << 20));
    QString logs;
    for (const QString &path : zip::allFilesAtPath(home.filePath("logs")))
        logs += folders::readFile(path);
    EXPECT_TRUE(logs.contains("print user::stu10001 appkey:" + config.appkey()));
    for (const QString &absent : {QString("after the stop"), QString("im-10001"), config.loginToken()})
        EXPECT_FALSE(logs.contains(absent)) << qPrintable(absent);

    service.fail("/chirpa/logger/chatfiles", Failure::answer(QJsonObject{{"entities", QJsonArray()}}));
    qint64 code = -1;
    engine.asyncUploadLogToServerWithCompletion(&listener, [&](const CPOutcome &error) { code = codeOf(error); });
    EXPECT_TRUE(waitFor([&] { return code == 1011; }));
}

}
