#pragma once

#include "app/common/VUDFileHelper.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/session/Notifications.h"
#include "app/session/Session.h"
#include "app/shell/AppDelegate.h"
#include "messaging/Chirpa.h"
#include "messaging/config/CPConfigManager.h"
#include "messaging/config/DirectoryUtils.h"
#include "platform/ui/Theme.h"
#include "tests/app/AppTest.h"
#include "tests/support/Screen.h"

#include <QFile>

/// A test of the client from its start, or of screens that need the client around them. Nobody is signed in and the
/// guide pages were seen, and there is no notice; a test that wants it otherwise says so first.
class ShellTest : public AppTest
{
protected:
    ShellTest()
    {
        theme::setAnimated(false);
        EXPECT_EQ(service.startChat().value_or("").toStdString(), "");
        service.configureClient();
        CPConfigManager &messaging = CPConfigManager::shareManager();
        messaging.sdkConfig = CPSDKConfigModel::load();
        messaging.servers.cleanAllServersHosts();
        QFile::remove(DirectoryUtils::storeDir() + "/chirpaHosts.xml"); // it names the service of the test before

        for (const char *key : {keys::token, keys::bLogin, keys::bLoginCX, keys::pay_pass, keys::school_s,
                                keys::unreadMessagesCount, keys::addFriend, keys::notRead, keys::account})
            settings.remove(key);
        settings.set(keys::firstStart_1, true);
        // A notice would lie over the tabs.
        service.fail("/optimize/optimize/fragList", service::Failure::error(1000, "没有公告"));
        emit Notifications::instance().studentChanged(); // whom the test before knew
    }

    ~ShellTest() override
    {
        api().cancelAllOperations();
        chat.logoffWithUnbindDeviceToken(false);
    }

    /// As a student who signed in at an earlier start.
    void signIn(const QString &mobile = "13800000001")
    {
        settings.set(keys::token, service.signIn(mobile));
        settings.set(keys::account, mobile);
        settings.set(keys::username, "stu10001");
        settings.set(keys::pwd, "im-10001");
        settings.set(keys::nick, "小雨");
        settings.set(keys::school_s, true);
    }

    /// Waits until the service has answered everything, and whatever its answers made the client ask.
    static void settle()
    {
        ASSERT_TRUE(waitFor([] { return api().isIdle(); }));
    }

    /// Nobody stays signed in to messaging for the next test.
    void leaveMessaging()
    {
        bool left = false;
        session::leaveMessaging(true, {&delegate, [&](const auto &) { left = true; }});
        EXPECT_TRUE(waitFor([&] { return left; }));
    }

    UserDefaults &settings = VUDFileHelper::userDefaults();
    CPChatManager &chat = Chirpa::sharedInstance().chatManager;
    AppDelegate delegate{window};
};
