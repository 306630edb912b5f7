#include "messaging/config/SettingsFile.h"

#include "messaging/config/DirectoryUtils.h"
#include "platform/base/Folders.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QTemporaryDir>

using namespace settingsfile;

class SettingsFile : public testing::Test
{
protected:
    SettingsFile() { folders::setRoot(home.path()); }

    QString path() const { return DirectoryUtils::storeDir() + "/chirpaConfig.plist"; }

    QTemporaryDir home;
};

TEST_F(SettingsFile, KeepsTheLastLoginForItsOwnerAlone)
{
    updateLoginInfo({"alice", "secret password", "a token"});
    updateLoginInfo({"alice", "", "another token"});
    const CPLoginInfo found = loadSDKLoginInfo();
    EXPECT_EQ(found.username, "alice");
    EXPECT_EQ(found.password, "secret password");
    EXPECT_EQ(found.token, "another token");

    QFile file(path());
    ASSERT_TRUE(file.open(QFile::ReadOnly));
    const QByteArray stored = file.readAll();
    EXPECT_FALSE(stored.contains("secret password") || stored.contains("another token"));
    EXPECT_EQ(file.permissions() & (QFile::ReadGroup | QFile::ReadOther), 0);

    deleteLoginInfo();
    EXPECT_EQ(loadSDKLoginInfo().password, "");
}

TEST_F(SettingsFile, KeepsOptionsAndRosterVersions)
{
    EXPECT_FALSE(isOn(ChatOption::AutoLogin));
    EXPECT_TRUE(isOn(ChatOption::AutoAcceptGroupInvitation));
    turn(ChatOption::AutoLogin, true);
    turn(ChatOption::AutoAcceptGroupInvitation, false);
    EXPECT_TRUE(isOn(ChatOption::AutoLogin));
    EXPECT_FALSE(isOn(ChatOption::AutoAcceptGroupInvitation));

    updateRosterVersion("7", "alice");
    updateRosterVersion("8", "Alice");
    EXPECT_EQ(loadRosterVersionForLoginAccount("alice"), "7");
    EXPECT_EQ(loadRosterVersionForLoginAccount("bob"), "");
    updateNick("小明");
    updateNick("");
    EXPECT_EQ(pushNickname(), "小明");

    updateSettingInfo({{"AutoAcceptGroupInvitation", true}, {"AutoFetchBuddyList", true}, {"token", "x"}});
    EXPECT_EQ(loadSDKSettingInfo(),
              (QVariantMap{{"AutoLogin", true}, {"AutoAcceptGroupInvitation", true}, {"PushNickname", "小明"}}));
}

TEST_F(SettingsFile, SetsADamagedFileAside)
{
    QFile file(path());
    ASSERT_TRUE(file.open(QFile::WriteOnly) && file.write("damaged"));
    file.close();
    turn(ChatOption::AutoLogin, true);
    EXPECT_TRUE(isOn(ChatOption::AutoLogin));
    EXPECT_EQ(QDir(DirectoryUtils::storeDir()).entryList({"*.damaged-*"}).size(), 1);
}
