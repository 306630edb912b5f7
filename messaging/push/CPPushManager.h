#pragma once

#include "messaging/base/Async.h"
#include "messaging/base/Clock.h"
#include "messaging/base/Turns.h"
#include "messaging/chat/CPChatManager.h"

/// Has the service push the account's messages to this device, and keeps a copy of how it is to do so. Made on the
/// thread of the window; any thread may call. Each operation blocks, and belongs neither on the window's thread nor on
/// a queue of the engine; the line below it gives its other two forms. The chat manager, too, tells the events that
/// concern screens.
class CPPushManager : public QObject, private ChatExtension
{
    Q_OBJECT
    using Self = CPPushManager;

public:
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
    bool isBindDevice() const { return known().isBound; }

    /// Once for each run of the program.
    [[nodiscard]] CPOutcome registerDeviceToken(const QString &token);
    const Async<&Self::registerDeviceToken> asyncRegisterDeviceToken{this, &Self::tellRegistration};
    /// One that the service refuses is tried again, after growing pauses, for as long as the account is logged in.
    [[nodiscard]] CPOutcome bindDeviceWithError();
    /// The same, and its pauses begin with the shortest again.
    [[nodiscard]] CPOutcome bindDeviceAnew();
    const Async<&Self::bindDeviceAnew> asyncBindDevice{this, &Self::didBindDeviceWithError};
    [[nodiscard]] CPOutcome unbindDeviceWithError();
    const Async<&Self::unbindDeviceWithError> asyncUnbindDevice{this, &Self::didUnbindDeviceWithError};

    // The account's options.

    /// Whether the service has told how things stand, and no change is on its way or without an answer since. Else
    /// fetchIgnoreGroupIdsWithError() finds out.
    bool isCertain() const { return turns.isFree() && known().isCertain; }
    /// Whether the service has these options for certain: they need not be sent.
    bool has(const CPPushNotificationOptions &wanted) const;
    CPPushNotificationOptions pushNotificationOptions() const { return known().options; }
    [[nodiscard]] CPPushOptionsResult updatePushOptions(const std::optional<CPPushNotificationOptions> &changed);
    const Async<&Self::updatePushOptions> asyncUpdatePushOptions{this, &Self::tellOptions};

    QStringList ignoredGroupIds() const { return known().ignoredGroupIds; }
    bool hasFetchedPushConfigFromServer() const { return known().isFromServer; }
    QStringList loadIgnoredGroupIdsFromDatabase();
    /// Brings the options along.
    CPIgnoredGroups fetchIgnoreGroupIdsWithError();
    const Async<&Self::fetchIgnoreGroupIdsWithError> asyncFetchIgnoreGroupIds{this, &Self::didFetchIgnoreGroupIds};
    [[nodiscard]] CPIgnoredGroups ignoreGroupPushNotification(const QString &groupId, bool isIgnore);
    const Async<&Self::ignoreGroupPushNotification> asyncIgnoreGroupPushNotification{
        this, &Self::didIgnoreGroupPushNotification};

    void clearPushManager();

signals:
    void didReceiveRemoteNotification(const QVariantMap &payload);
    void didRegisterDeviceWithToken(const QString &token, const CPOutcome &error);
    void didBindDeviceWithError(const CPOutcome &error);
    void didUnbindDeviceWithError(const CPOutcome &error);

    void didFetchIgnoreGroupIds(const CPIgnoredGroups &result);
    void didIgnoreGroupPushNotification(const CPIgnoredGroups &result);

private:
    /// What is known of the account.
    struct Known {
        CPPushNotificationOptions options;
        QStringList ignoredGroupIds;
        bool isFromServer = false, isBound = false, isCertain = false;
    };
    struct Record;

    void willConnect() override { fetchIgnoreGroupIdsWithError(); }
    void didLogin() override;
    void loadFromStore() override { loadIgnoredGroupIdsFromDatabase(); }
    CPOutcome unbindDevice() override { return unbindDeviceWithError(); }
    void clearMemory() override { clearPushManager(); }
    void didLoseAccount() override { setBound(false); }
    CPOutcome updateNickname(const QString &name) override;
    bool hasFetchedIgnoredGroups() const override { return hasFetchedPushConfigFromServer(); }

    void tellRegistration(const CPOutcome &error, const QString &token)
    {
        emit didRegisterDeviceWithToken(token, error);
    }
    void tellOptions(const CPPushOptionsResult &result) { emit chat.didUpdatePushOptions(result); }

    void registerThenBind(const QString &token);
    Clock::Duration bindDeviceDelay();
    void rebindAfterTimeInterval(Clock::Duration interval);
    void cancelRebinding();
    void setBound(bool bound);

    /// The account's record at the service, after these changes if there are any. While it lives nobody gets the next.
    Record userRecord(const QJsonObject &changes = {});
    /// The same, where a missing answer does not mean that the changes were not made: another look at the record tells.
    Record changedRecord(const QJsonObject &changes, const std::function<bool(const QJsonObject &entity)> &isMade);
    /// Keeps all that the record tells, and what else follows from it.
    void take(const Record &record, const std::function<void(Known &)> &follow = {});

    CPChatManager &chat;
    /// Registering, binding and unbinding take turns.
    std::mutex deviceTurn;
    /// So do those who ask for the account's record, and in the order in which they came.
    Turns turns;
    bool isRegistered = false;
    Shared<QString> token, storedToken;
    std::atomic<bool> isTokenReady = false;
    std::atomic<int> failedBinds = 0;
    Alarm rebinding{this};
    Shared<Known> known;
};
