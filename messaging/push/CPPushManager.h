#pragma once

#include "messaging/base/Clock.h"
#include "messaging/chat/CPChatManager.h"

/// Has the service push the account's messages to this device, and keeps a copy of how it is to do so. Made on the
/// thread of the window; any thread may call. Its operations have the three forms of the chat manager's, which
/// also tells the events that concern screens.
class CPPushManager : public QObject, public ChatExtension
{
    Q_OBJECT

public:
    template <typename Result>
    using Completion = std::function<void(const Result &)>;

    explicit CPPushManager(CPChatManager &chat);
    ~CPPushManager() override;

    // What the application hears from the system.

    void didRegisterForRemoteNotificationsWithDeviceToken(const QByteArray &token);
    void didFailToRegisterForRemoteNotificationsWithError(const CPError &error);
    /// Also for the one that the application was launched with.
    void handleRemoteNotification(const QVariantMap &payload);

    // The device.

    QString deviceToken() const { return token(); }
    bool isDeviceTokenReady() const { return isTokenReady; }
    bool hasRegisteredDevice() const { return !storedToken().isEmpty(); }
    bool isBindDevice() const { return isBound; }

    /// Once for each run of the program.
    [[nodiscard]] CPOutcome registerDeviceToken(const QString &token);
    void asyncRegisterDeviceToken(const QString &token);
    void asyncRegisterDeviceToken(const QString &token, const QObject *asker, Completion<CPOutcome> done);

    /// One that the service refuses is tried again, after growing pauses, for as long as the account is logged in.
    [[nodiscard]] CPOutcome bindDeviceWithError();
    void asyncBindDevice();
    void asyncBindDeviceWithCompletion(const QObject *asker, Completion<CPOutcome> done);

    [[nodiscard]] CPOutcome unbindDeviceWithError();
    void asyncUnbindDevice();
    void asyncUnbindDeviceWithCompletion(const QObject *asker, Completion<CPOutcome> done);

    // The account's options.

    CPPushNotificationOptions pushNotificationOptions() const { return options(); }
    [[nodiscard]] CPPushOptionsResult updatePushOptions(const std::optional<CPPushNotificationOptions> &changed);
    void asyncUpdatePushOptions(const CPPushNotificationOptions &changed);
    void asyncUpdatePushOptions(const CPPushNotificationOptions &changed, const QObject *asker,
                                Completion<CPPushOptionsResult> done);

    QStringList ignoredGroupIds() const { return ignored(); }
    bool hasFetchedPushConfigFromServer() const { return hasFetched; }
    QStringList loadIgnoredGroupIdsFromDatabase();

    /// Brings the options along.
    CPIgnoredGroups fetchIgnoreGroupIdsWithError();
    void asyncFetchIgnoreGroupIds();
    void asyncFetchIgnoreGroupIdsWithCompletion(const QObject *asker, Completion<CPIgnoredGroups> done);

    [[nodiscard]] CPIgnoredGroups ignoreGroupPushNotification(const QString &groupId, bool isIgnore);
    void asyncIgnoreGroupPushNotification(const QString &groupId, bool isIgnore);
    void asyncIgnoreGroupPushNotification(const QString &groupId, bool isIgnore, const QObject *asker,
                                          Completion<CPIgnoredGroups> done);

    void clearPushManager();

signals:
    void didReceiveRemoteNotification(const QVariantMap &payload);
    void didRegisterDeviceWithToken(const QString &token, const CPOutcome &error);
    void didBindDeviceWithError(const CPOutcome &error);
    void didUnbindDeviceWithError(const CPOutcome &error);

    void didFetchIgnoreGroupIds(const CPIgnoredGroups &result);
    void didIgnoreGroupPushNotification(const CPIgnoredGroups &result);

private:
    struct Record;

    void willConnect() override { fetchIgnoreGroupIdsWithError(); }
    void didLogin() override;
    void loadFromStore() override { loadIgnoredGroupIdsFromDatabase(); }
    CPOutcome unbindDevice() override { return unbindDeviceWithError(); }
    void clearMemory() override { clearPushManager(); }
    void didLoseAccount() override { isBound = false; }
    CPOutcome updateNickname(const QString &name) override { return updatePushOptions({{.nickname = name}}).error; }
    bool hasFetchedIgnoredGroups() const override { return hasFetched; }

    void registerThenBind(const QString &token);
    Clock::Duration bindDeviceDelay();
    void rebindAfterTimeInterval(Clock::Duration interval);
    void cancelRebinding();

    /// The account's record at the service, after these changes if there are any.
    Record userRecord(const QJsonObject &changes = {});
    CPPushNotificationOptions takeOptions(const QJsonObject &entity);
    QStringList updateIgnoredGroupIds(const Record &record);
    auto as(auto event) { return std::bind_front(event, this); }

    CPChatManager &chat;
    /// Registering, binding and unbinding take turns.
    std::mutex deviceTurn;
    bool isRegistered = false;
    Shared<QString> token, storedToken;
    std::atomic<bool> isTokenReady = false, isBound = false, hasFetched = false;
    std::atomic<int> failedBinds = 0;
    Alarm rebinding{this};

    Shared<CPPushNotificationOptions> options;
    Shared<QStringList> ignored;
};
