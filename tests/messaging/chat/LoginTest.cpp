#include "messaging/base/Cipher.h"
#include "platform/base/UserDefaults.h"
#include "tests/messaging/OtherProgram.h"
#include "tests/messaging/chat/Chatting.h"

#include <QTcpServer>

#include <future>

namespace {

// Notes what it is told.
struct Witness final : ChatExtension {
    explicit Witness(ChatCore &chat) : chat(chat) { chat.addExtension(this); }
    ~Witness() { chat.removeExtension(this); }

    void willConnect() override { told << "connect"; }
    void didLogin() override { told << "login"; }
    CPOutcome unbindDevice() override { return refusal; }
    CPOutcome updateNickname(const QString &) override { return refusal; }
    void willLogoff() override { told << (chat.isConnected() ? "leave" : "too late"); }
    void clearMemory() override { told << "clear"; }
    void didLogoff() override { told << "logoff"; }

    ChatCore &chat;
    QStringList told;
    CPOutcome refusal;
};

class LoginTest : public AtAScriptedServer
{
protected:
    void startLogin()
    {
        chat.asyncLoginWithUsername(rain, "im-10001", &listener,
                                    [this](const CPLoginResult &ended) { result = ended; });
    }

    // As the last run left it.
    void rememberAccount()
    {
        settingsfile::updateLoginInfo({rain, "im-10001", {}});
        chat.options.saveAutoLoginEnabledToDB(true);
    }

    std::optional<CPLoginResult> result;
};

TEST_F(LoginTest, OpensTheAccountAndALogoffLeavesNothingOfIt)
{
    Witness witness(chat);
    const CPLoginResult login = chat.loginWithUsername(" STU10001\n", " im-10001 ");
    ASSERT_TRUE(login.info && chat.isLoggedIn() && chat.isConnected());
    EXPECT_EQ(chat.loginInfo()->username, rain);
    EXPECT_EQ(codeOf(logIn(ming).error), 1009);
    EXPECT_EQ(store.loginAccount(), rain);
    chat.options.enableAutoLogin();

    witness.refusal = errors::RequestFailed;
    EXPECT_EQ(codeOf(chat.options.setApnsNickname("Rain")), 1040);
    EXPECT_EQ(chat.options.apnsNickname(), "");
    EXPECT_EQ(codeOf(chat.logoffWithError()), 1040);
    NetworkState::instance().setKind(NetworkState::Kind::None);
    EXPECT_EQ(codeOf(chat.logoffWithError()), 1039);
    EXPECT_TRUE(chat.isLoggedIn() && settingsfile::isOn(ChatOption::AutoLogin));

    EXPECT_FALSE(chat.logoffWithUnbindDeviceToken(false).error);
    EXPECT_EQ(witness.told, (QStringList{"connect", "login", "leave", "clear", "logoff"}));
    EXPECT_FALSE(chat.isLoggedIn() || chat.isConnected() || chat.loginInfo()
                 || settingsfile::isOn(ChatOption::AutoLogin));
    EXPECT_EQ(store.loginAccount() + chat.loadLastLoginInfo().password, "");
}

TEST_F(LoginTest, RenewsAStoredTokenThatTheServiceNoLongerKnows)
{
    settingsfile::updateLoginInfo({rain, "im-10001", "of an earlier run"});
    ASSERT_TRUE(logIn().info);
    EXPECT_EQ(service.requests(restPath("token")).size(), 1);
    EXPECT_NE(chat.loadLastLoginInfo().token, "of an earlier run");
    EXPECT_EQ(codeOf(engine.pushManager.fetchIgnoreGroupIdsWithError().error), 0);
    EXPECT_EQ(service.requests(restPath("token")).size(), 1);
}

TEST_F(LoginTest, ForgetsTheStoredAccountOnlyWhenItIsRefused)
{
    struct Case {
        QString username, password;
        int status;
        qint64 code;
        bool isKept;
    };
    for (const auto &[username, password, status, code, isKept] : {Case{"", "x", 0, 1005, false},
                                                                   {"小雨", "x", 0, 1027, false},
                                                                   {rain, "wrong", 0, 1005, false},
                                                                   {"nobody", "x", 0, 404, false},
                                                                   {rain, "im-10001", 403, 1003, true}}) {
        rememberAccount();
        if (status)
            service.failOnce(restPath("token"), Failure::status(status));
        EXPECT_EQ(codeOf(chat.loginWithUsername(username, password).error), code);
        EXPECT_EQ(chat.loadLastLoginInfo().username == rain, isKept) << code;
        EXPECT_EQ(settingsfile::isOn(ChatOption::AutoLogin), isKept) << code;
    }
}

TEST_F(LoginTest, LeavesWhatIsOpenOfTheAccountAloneWhenItFails)
{
    ASSERT_TRUE(logIn().info);
    chat.clearMemoryInfo(); // as after the last run
    ASSERT_FALSE(chat.loadDataFromDatabase());
    const CPConversationPtr conversation = chat.conversations.conversationForChatter(ming, CPMessageType::Chat);
    peer.refuse(true);
    EXPECT_EQ(codeOf(logIn().error), 1042);
    EXPECT_EQ(chat.conversations.conversationForChatter(ming), conversation);
    EXPECT_FALSE(chat.loadLastLoginInfo().token.isEmpty());
    EXPECT_TRUE(logIn(ming).error);
    EXPECT_TRUE(chat.conversations.conversations().isEmpty()) << "another account sees them";
}

TEST_F(LoginTest, GivesWayToALogoffButNotToAnotherLogin)
{
    peer.follow({.isSilent = true});
    startLogin();
    ASSERT_TRUE(waitFor([&] { return peer.connections() == 1; }));
    EXPECT_EQ(codeOf(logIn(ming).error), 1009);
    EXPECT_EQ(store.loginAccount(), rain);

    EXPECT_FALSE(chat.logoffWithError());
    ASSERT_TRUE(waitFor([&] { return result.has_value(); }));
    EXPECT_FALSE(result->info || result->error);
    EXPECT_EQ(chat.loginState(), CPChatManager::LoginState::LoggedOut);
}

TEST_F(LoginTest, GivesWayToALogoffAlsoWhileAServiceIsSilent)
{
    for (const char *path : {"token", "users/stu10001"})
        service.fail(restPath(path), Failure::silence());
    startLogin();
    ASSERT_TRUE(waitFor([&] { return !service.requests(restPath("token")).isEmpty(); }));
    QElapsedTimer logoff;
    logoff.start();
    EXPECT_FALSE(chat.logoffWithError());
    EXPECT_LT(logoff.elapsed(), 10'000);
}

TEST_F(LoginTest, TellsEveryoneHowEachAttemptEnded)
{
    QList<qint64> told;
    QObject::connect(&chat, &ChatCore::didLoginWithInfo, &listener,
                     [&](const CPLoginResult &ended) { told << (ended.info ? 0 : codeOf(ended.error)); });
    EXPECT_TRUE(chat.loginWithUsername(rain, "wrong").error);
    startLogin();
    ASSERT_TRUE(waitFor([&] { return told.size() == 2 && result; }));
    EXPECT_TRUE(result->info);
    chat.logoffWithUnbindDeviceToken(false);
    chat.asyncLoginWithUsername(ming, "im-10002");
    ASSERT_TRUE(waitFor([&] { return told.size() == 3; }));
    settle();
    EXPECT_EQ(told, (QList<qint64>{1005, 0, 0}));
}

TEST_F(LoginTest, TriesTheLinkFourTimesWhenItIsAutomaticAndThenLeavesItAlone)
{
    rememberAccount();
    peer.follow({.refusal = "temporary-auth-failure"});
    startLogin();
    for (const auto &[connections, pause] : {std::pair{1, 5s}, {2, 15s}, {3, 25s}}) {
        ASSERT_TRUE(waitFor([&] { return peer.connections() == connections && chat.link.isDisconnected(); }));
        const Clock::Duration failed = Clock::now();
        ASSERT_TRUE(
            runClockUntil([&] { return !chat.link.isDisconnected() || peer.connections() > connections; }, 300ms));
        EXPECT_GT(Clock::now() - failed, pause - 3s);
    }
    ASSERT_TRUE(waitFor([&] { return result.has_value(); }));
    EXPECT_EQ(codeOf(result->error), 500);
    EXPECT_EQ(peer.connections(), 4);
    EXPECT_EQ(chat.link.loginState(), XMPPManager::LoginState::LoggedOut);
    EXPECT_EQ(chat.loginInfo()->password, "im-10001");
}

TEST_F(LoginTest, GivesUpOnASilentServerBeforeItsLastTry)
{
    rememberAccount();
    peer.follow({.isSilent = true});
    startLogin();
    ASSERT_TRUE(runClockUntil([&] { return result.has_value(); }, 1s));
    EXPECT_THAT(codeOf(result->error),
                testing::AnyOf(1003, 1004)); // its time was over during an attempt, or between two
    EXPECT_TRUE(waitFor([&] { return chat.link.isDisconnected(); }));
}

TEST_F(LoginTest, ComesBackWithTheWindow)
{
    ASSERT_TRUE(logIn().info);
    chat.link.scheduleReconnect();
    settle();
    ASSERT_FALSE(chat.isConnected());
    engine.applicationWillEnterForeground();
    Clock::advance(1s);
    EXPECT_TRUE(waitFor([&] { return chat.isConnected(); }));
}

TEST_F(LoginTest, DoesNotCircleWhenEveryDiscoveredHostRefuses)
{
    peer.refuse(true);
    serveServers();
    chat.options.enableUseIp();
    EXPECT_EQ(codeOf(logIn().error), 1042);
}

TEST_F(LoginTest, AtLaunchWaitsForTheNetwork)
{
    rememberAccount();
    NetworkState::instance().setKind(NetworkState::Kind::None);
    settle();
    QStringList told;
    QObject::connect(&chat, &CPChatManager::didConnectionStateChanged, &listener,
                     [&](bool isOn) { told << (isOn ? "on" : "off"); });
    QObject::connect(&chat, &CPChatManager::willAutoLoginWithInfo, &listener,
                     [&](const CPLoginResult &stored) { told << stored.info->username; });
    QObject::connect(&chat, &CPChatManager::didAutoLoginWithInfo, &listener,
                     [&](const CPLoginResult &ended) { told << QString::number(codeOf(ended.error)); });
    engine.didFinishLaunchingWithOptions();
    EXPECT_TRUE(told.isEmpty());
    ASSERT_TRUE(waitFor([&] { return told.size() == 3; }));
    EXPECT_EQ(store.loginAccount(), rain);

    NetworkState::instance().setKind(NetworkState::Kind::Wifi);
    ASSERT_TRUE(waitFor([&] { return told.size() == 6; }));
    EXPECT_EQ(told, (QStringList{"off", rain, "1039", rain, "on", "0"}));
    QObject::disconnect(&chat, nullptr, &listener, nullptr);
}

TEST_F(LoginTest, IsNotMixedUpWithAnAccountThatWaitedForTheNetwork)
{
    rememberAccount();
    NetworkState::instance().setKind(NetworkState::Kind::None);
    EXPECT_EQ(codeOf(logIn().error), 1039);

    std::promise<void> begun;
    chat.queue.async([&] { begun.get_future().wait_for(30s); });
    NetworkState::instance().setKind(NetworkState::Kind::Wired);
    peer.follow({.isSilent = true});
    chat.asyncLoginWithUsername(ming, "im-10002");
    EXPECT_TRUE(waitFor([&] { return peer.connections() == 1; }));
    begun.set_value();
    settle();
    EXPECT_EQ(store.loginAccount(), ming);
    EXPECT_EQ(config.loginAccount(), ming);
}

TEST_F(LoginTest, AtLaunchWithoutAPasswordIsSwitchedOff)
{
    chat.options.saveAutoLoginEnabledToDB(true);
    QSignalSpy announced(&chat, &CPChatManager::willAutoLoginWithInfo);
    engine.didFinishLaunchingWithOptions();
    ASSERT_TRUE(announced.wait());
    EXPECT_EQ(codeOf(announced[0][0].value<CPLoginResult>().error), 1025);
    EXPECT_FALSE(settingsfile::isOn(ChatOption::AutoLogin));
}

TEST_F(LoginTest, TellsOfAPasswordThatNoLongerHoldsAndOfNewServers)
{
    QSignalSpy removed(&chat, &CPChatManager::didRemovedFromServer), changed(&chat, &CPChatManager::didServersChanged);
    ASSERT_TRUE(logIn().info);
    peer.follow({.refusal = "not-authorized"});
    peer.cut();
    ASSERT_TRUE(runClockUntil([&] { return !removed.isEmpty(); }, 100ms));
    EXPECT_TRUE(chat.isLoggedIn());

    // Also from where commands arrive, and also when the device cannot be unbound.
    Witness witness(chat);
    witness.refusal = errors::RequestFailed;
    chat.queue.sync([&] { chat.serversAddressChanged(); });
    EXPECT_FALSE(chat.isLoggedIn());
    EXPECT_TRUE(changed.wait());
}

TEST_F(LoginTest, TakesOverAnOlderStoreWithoutLosingWhatItCannotKeep)
{
    const QString older = folders::documents() + "/chirpa.sqlite";
    const QByteArray login = CPAES256Base64Encrypt(R"({"username":"stu10001","password":"im-10001"})").toUtf8();
    for (
        const QByteArray &statement : QByteArrayList{
            "CREATE TABLE ZCPINFOCENTER (Z_PK INTEGER PRIMARY KEY,ZLOGININFO)",
            "INSERT INTO ZCPINFOCENTER VALUES (1,'" + login + "')",
            "CREATE TABLE ZCPCONVERSATION (Z_PK INTEGER PRIMARY KEY,ZACCOUNT,ZCHATTER)",
            "INSERT INTO ZCPCONVERSATION VALUES (1,'stu10001','bob')",
            "CREATE TABLE ZCPMESSAGE (Z_PK INTEGER PRIMARY KEY,ZACCOUNT,ZMESSAGEID,ZFROM,ZTO,ZBODIES,ZDELIVERYSTATE)",
            "INSERT INTO ZCPMESSAGE VALUES (0,'stu10001','unsent','stu10001','bob','[]',1)",
            R"(INSERT INTO ZCPMESSAGE VALUES (1,'stu10001','a','bob','stu10001','[{"messageBodyType":1,"text":"hi"}]',2))"})
        ASSERT_TRUE(SqliteDatabase(older).run(statement));
    EXPECT_EQ(codeOf(chat.importDataToNewDatabase()), 1002);
    registerEngine();
    peer.configure();
    const CPLoginInfo last = chat.loadLastLoginInfo();
    ASSERT_TRUE(chat.loginWithUsername(last.username, last.password).info);

    SqliteDatabase present(store.dbPath());
    ASSERT_TRUE(present.run("ALTER TABLE MessageV1 RENAME TO away"));
    EXPECT_TRUE(chat.importDataToNewDatabase());
    ASSERT_TRUE(present.run("ALTER TABLE away RENAME TO MessageV1"));
    EXPECT_FALSE(chat.importDataToNewDatabase() || chat.loadDataFromDatabase());
    EXPECT_EQ(chat.conversations.conversationForChatter("bob")->latestMessage()->messageId(), "a");
    EXPECT_EQ(chat.conversations.loadMessageWithId("unsent")->deliveryState(), CPMessageDeliveryState::Failed);
    EXPECT_FALSE(QFile::exists(older));
    settle();
    EXPECT_EQ(UserDefaults::standard().value("chirpa_db_import"),
              (QVariantMap{{"accounts", rain}, {"isInfoImport", true}}));
    UserDefaults::standard().remove("chirpa_db_import");
}

// The login would wait three minutes, longer than the program is given.
TEST(AProgram, EndsWhileALoginAndASendWait)
{
    if (OtherProgram::role().isEmpty()) {
        const QTemporaryDir home;
        saved(home.filePath("configuration.json"), "{}");
        EXPECT_TRUE(OtherProgram(home.path(), "impatient").succeeds());
        return;
    }
    NetworkState::instance().setKind(NetworkState::Kind::Wired);
    QTcpServer &silent = *new QTcpServer; // listens to the very end
    ASSERT_TRUE(silent.listen(QHostAddress::LocalHost));
    settingsfile::updateLoginInfo({rain, "im-10001", "token"});
    CPChatManager &chat = Chirpa::sharedInstance().chatManager;
    Chirpa::sharedInstance().registerPrivateServerWithParams(
        {{"CHIRPA_APPKEY", "org#app"}, {"CHIRPA_API_ADDRESS", "127.0.0.1:1"}, {"CHIRPA_IM_PORT", silent.serverPort()}});
    chat.asyncLoginWithUsername(rain, "im-10001");
    ASSERT_TRUE(silent.waitForNewConnection(30'000));
    chat.asyncSendMessage(messageTo(ming));
}

TEST_F(LoginTest, RegistersAnAccountOnce)
{
    struct Case {
        const char *username, *password;
        qint64 code;
    };
    for (const auto &[username, password, code] : {Case{" ", "", 1026},
                                                   {"小雨", "x", 1027},
                                                   {"new", " ", 1028},
                                                   {"new", "密码", 1029},
                                                   {" New ", " pw ", 0},
                                                   {"new", "x", 1007}})
        EXPECT_EQ(codeOf(chat.registerNewAccount(username, password)), code);
    EXPECT_FALSE(chat.isLoggedIn());
    EXPECT_TRUE(chat.loginWithUsername("new", "pw").info);
}

}
