#include "messaging/Chirpa.h"

#include "messaging/base/CPLogServer.h"
#include "messaging/base/Cipher.h"
#include "messaging/config/CPConfigManager.h"
#include "messaging/config/CPUsernameConverter.h"
#include "messaging/config/DirectoryUtils.h"
#include "platform/base/Folders.h"
#include "platform/base/PropertyList.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QTemporaryDir>

class ChirpaTest : public testing::Test
{
protected:
    ChirpaTest()
    {
        folders::setRoot(home.path());
        manager.sdkConfig = CPSDKConfigModel::load();
    }
    ~ChirpaTest() override { CPLogServer::stopLogger(); }

    QTemporaryDir home;
    CPConfigManager &manager = CPConfigManager::shareManager();
    Chirpa &engine = Chirpa::sharedInstance();
};

TEST_F(ChirpaTest, RegistersWithAnApplicationKey)
{
    for (const char *key : {"", "abc", "a#b#c"})
        EXPECT_EQ(engine.registerSDKWithAppKey(key)->errorCode, 1000) << key;
    EXPECT_EQ(engine.registerSDKWithAppKey("org#app"), std::nullopt);
    EXPECT_EQ(manager.urlAppkey(), "org/app");
    EXPECT_FALSE(manager.sdkConfig().enableIPAccess);

    EXPECT_EQ(engine.registerSDKWithAppKey("org#app", "cert", {{"CHIRPA_CONFIG_USEHTTPS", false}}), std::nullopt);
    EXPECT_TRUE(manager.sdkConfig().enableIPAccess);
    EXPECT_FALSE(manager.sdkConfig().usingHttps);
}

TEST_F(ChirpaTest, KeepsHowServerDiscoveryWasSwitched)
{
    ChatOptions &options = engine.chatManager.options;
    const auto start = [&](const QVariantMap &given) {
        manager.sdkConfig = CPSDKConfigModel::load();
        engine.registerSDKWithAppKey("org#app", "cert", given);
        return options.isUseIp();
    };
    const QVariantMap given{{"CHIRPA_CONFIG_USEHTTPS", false}};
    EXPECT_TRUE(start(given));
    options.setIsUseIp(false);
    EXPECT_FALSE(start(given));
    options.setIsUseIp(true);
    EXPECT_TRUE(start({}));
    engine.registerPrivateServerWithParams({{"CHIRPA_APPKEY", "org#app"}, {"CHIRPA_IM_ADDRESS", "10.0.0.1"}});
    EXPECT_FALSE(options.isUseIp()) << "discovery leads to other servers than the private one";
}

TEST_F(ChirpaTest, RegistersAPrivateServer)
{
    const QString domain = manager.sdkConfig().chatDomain;
    manager.sdkConfig.change([](CPSDKConfigModel &config) { config.enableIPAccess = true; });
    EXPECT_EQ(engine.registerPrivateServerWithParams({}), std::nullopt);
    EXPECT_TRUE(manager.sdkConfig().enableIPAccess);
    EXPECT_EQ(engine.registerPrivateServerWithParams({{"CHIRPA_APPKEY", 12}})->errorCode, 1000);

    EXPECT_EQ(engine.registerPrivateServerWithParams({{"CHIRPA_APPKEY", "org#app"},
                                                      {"CHIRPA_IM_ADDRESS", "192.0.2.1"},
                                                      {"CHIRPA_IM_PORT", "443"},
                                                      {"CHIRPA_CHAT_DOMAIN", ""}}),
              std::nullopt);
    const CPSDKConfigModel config = manager.sdkConfig();
    EXPECT_FALSE(config.enableIPAccess);
    EXPECT_EQ(config.imAddress, "192.0.2.1");
    EXPECT_EQ(config.imPort, 443);
    EXPECT_EQ(config.chatDomain, domain);
}

TEST_F(ChirpaTest, PrefersAKeyThatTheServiceSet)
{
    QFile file(folders::library() + "/SDKConfig.plist");
    ASSERT_TRUE(file.open(QFile::WriteOnly));
    file.write(CPAES256Encrypt(propertylist::toXml(QVariantMap{{"CHIRPA_APPKEY", "new#key"}})).value());
    file.close();
    manager.sdkConfig = CPSDKConfigModel::load();
    EXPECT_EQ(engine.registerSDKWithAppKey("org#app"), std::nullopt);
    EXPECT_EQ(manager.appkey(), "new#key");
}

TEST_F(ChirpaTest, LogsIntoFilesUntilItStops)
{
    engine.registerSDKWithAppKey("org#app");
    qCInfo(chirpa, "for the file");
    CPConversation("bob", CPMessageType::Chat)
        .insertMessage(std::make_shared<CPMessage>("bob", CPMessageBodies()), true);
    qCInfo(chirpaStatistic, "for nobody");
    CPLogServer::stopLogger();
    qCInfo(chirpa, "too late");

    const QDir folder(DirectoryUtils::logDir());
    ASSERT_EQ(folder.entryList(QDir::Files).size(), 1);
    const QString text = folders::readFile(folder.filePath(folder.entryList(QDir::Files)[0]));
    EXPECT_TRUE(text.endsWith("  ChirpaTest::TestBody -- for the file\n")) << text.toStdString();
}

TEST_F(ChirpaTest, KeepsTheLogsOfThreeDays)
{
    const QDir folder(DirectoryUtils::logDir());
    for (int day = 1; day <= 3; ++day) {
        QFile old(folder.filePath(QString("app 2016-03-0%1 09-30.log").arg(day)));
        ASSERT_TRUE(old.open(QFile::WriteOnly));
        old.setFileTime(QDate(2016, 3, day).endOfDay(), QFile::FileModificationTime);
    }
    engine.registerSDKWithAppKey("org#app");
    qCInfo(chirpa, "today");
    EXPECT_EQ(folder.entryList(QDir::Files).size(), 3);
    EXPECT_FALSE(folder.exists("app 2016-03-01 09-30.log"));
}

TEST_F(ChirpaTest, CountsAWiredNetworkAsWifi)
{
    for (auto [kind, type] : {std::pair{NetworkState::Kind::None, CPConnectionType::None},
                              {NetworkState::Kind::Wired, CPConnectionType::WIFI},
                              {NetworkState::Kind::Cellular, CPConnectionType::WWAN}}) {
        NetworkState::instance().setKind(kind);
        EXPECT_EQ(engine.deviceManager.currentConnectionType(), type);
    }
}

TEST_F(ChirpaTest, TurnsNamesIntoAddressesAndBack)
{
    using namespace CPUsernameConverter;
    engine.registerPrivateServerWithParams({{"CHIRPA_APPKEY", "Org#app"},
                                            {"CHIRPA_CHAT_DOMAIN", "chat.example.com"},
                                            {"CHIRPA_GROUP_DOMAIN", "groups.example.com"}});
    EXPECT_EQ(username2Key("bob"), "Org#app_bob@chat.example.com");
    EXPECT_EQ(username2Key(""), "");
    EXPECT_EQ(groupId2Key("17", "小明"), "Org#app_17@groups.example.com/小明");
    EXPECT_EQ(groupId2Key("17", ""), "");
    for (const QString &address : {username2Key("bot"), QString("org#app_bot@CHAT.example.com")})
        EXPECT_EQ(key2Chatter(address), "bot");
    EXPECT_EQ(key2Chatter("org#app_17@groups.example.com"), "17");
    EXPECT_EQ(key2Chatter("org#app_org#app_teacher@chat.example.com"), "org#app_teacher");
    for (const char *foreign : {"teacher", "teacher@chat.example.com", "teaorg#app_cher@chat.example.com",
                                "org#app_teacher@chat.example.com.evil", "org#app_17@evilgroups.example.com"})
        EXPECT_EQ(key2Chatter(foreign), "") << foreign;
}
