#pragma once

#include "messaging/backup/Backups.h"
#include "messaging/base/CPDeviceManager.h"
#include "messaging/base/CPError.h"
#include "messaging/base/Clock.h"
#include "messaging/calls/CPCallManager.h"
#include "messaging/chat/CPChatManager.h"
#include "messaging/contacts/CPBuddyManager.h"
#include "messaging/group/CPChatroomManager.h"
#include "messaging/group/CPGroupManager.h"
#include "messaging/push/CPPushManager.h"
#include "messaging/remote/DXAdvancedDebugManager.h"

#include <QVariantMap>

#include <optional>

/// The messaging engine as the application sees it: it registers here and takes the engine's managers from here.
/// Lives on the thread of the window, as long as the application.
class Chirpa
{
public:
    static Chirpa &sharedInstance();

    CPDeviceManager deviceManager{NetworkState::instance()};
    CPChatManager chatManager;
    CPPushManager pushManager{chatManager};
    Backups backups{chatManager, pushManager};
    XMPPMUC rooms{chatManager};
    CPGroupManager groups{chatManager, rooms, pushManager};
    CPChatroomManager chatrooms{chatManager, rooms};
    CPBuddyManager contacts{chatManager};
    CPCallManager callManager{chatManager.link, deviceManager, chatManager.isLockedScreen};

    /// The application key is "organisation#application". Any option turns server discovery on.
    std::optional<CPError> registerSDKWithAppKey(const QString &appKey, const QString &apnsCertName = {},
                                                 const QVariantMap &options = {});

    /// For a server of one's own, whose addresses the parameters name. Server discovery is off unless they turn it on.
    std::optional<CPError> registerPrivateServerWithParams(const QVariantMap &parameters);

    QString sdkVersion() const;

    /// Nothing to turn on: a desktop application receives messages whether its window is in front or not.
    void enableBackgroundReceiveMessage() {}

    /// Renews the REST token of the signed-in account, and waits for that.
    std::optional<CPError> fetchTokenFromServer();

    void enableUncaughtExceptionHandler();
    void asyncUploadLogToServerWithCompletion(const QObject *asker, CPChatManager::Completion done);

    // The application passes on what happens to it; what concerns remote notifications, to the push manager.

    /// After the registration; starts the automatic login, if that is on.
    void didFinishLaunchingWithOptions();
    void applicationDidBecomeActive() { chatManager.isLockedScreen = false; }
    /// A desktop does not limit the time in the background, so the link stays.
    void applicationDidEnterBackground() { callManager.isInBackground = true; }
    void applicationWillEnterForeground();
    void applicationWillTerminate();

private:
    Chirpa();

    DXAdvancedDebugManager debugManager{chatManager};
    Alarm reconnection;
};
