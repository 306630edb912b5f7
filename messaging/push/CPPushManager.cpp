#include "messaging/push/CPPushManager.h"

#include "messaging/base/CPLogServer.h"
#include "messaging/config/CPConfigManager.h"
#include "messaging/config/XDHttpManager.h"
#include "messaging/store/DXDBManager.h"
#include "platform/base/Background.h"
#include "platform/base/DeviceFacts.h"
#include "platform/base/UserDefaults.h"

#include <QRandomGenerator>

namespace {

const char tokenKey[] = "kCPDeviceToken";
constexpr QLatin1String ignorePrefix("notification_ignore_");

CPConfigManager &config() { return CPConfigManager::shareManager(); }

/// The wording of the kind, with the code that the request had.
CPError failure(const CPErrorKind &kind, const CPOutcome &cause)
{
    return {cause ? cause->errorCode : 0, CPError(kind).description};
}

}

struct CPPushManager::Record {
    QString account;
    RestReply reply;
    QJsonObject entity;
};

CPPushManager::CPPushManager(CPChatManager &chat) : chat(chat), storedToken(UserDefaults::standard().text(tokenKey))
{
    token = storedToken();
    connect(this, &CPPushManager::didIgnoreGroupPushNotification, &chat, &ChatCore::didIgnoreGroupPushNotification);
    connect(this, &CPPushManager::didBindDeviceWithError, &chat, [this](const CPOutcome &error) {
        if (!token().isEmpty())
            emit this->chat.didBindDeviceWithError(error);
    });
    chat.addExtension(this);
}

CPPushManager::~CPPushManager() { chat.removeExtension(this); }

void CPPushManager::didRegisterForRemoteNotificationsWithDeviceToken(const QByteArray &bytes)
{
    isTokenReady = true;
    registerThenBind(bytes.toHex());
}

void CPPushManager::didFailToRegisterForRemoteNotificationsWithError(const CPError &error)
{
    isTokenReady = false;
    qCCritical(chirpa, "register deviceToken failed, error:%s", qPrintable(error.description));
    QMetaObject::invokeMethod(
        this, [=, this] { emit didRegisterDeviceWithToken({}, error); }, Qt::QueuedConnection);
}

void CPPushManager::handleRemoteNotification(const QVariantMap &payload)
{
    QMetaObject::invokeMethod(
        this, [=, this] { emit didReceiveRemoteNotification(payload); }, Qt::QueuedConnection);
}

void CPPushManager::didLogin()
{
    if (const QString nickname = chat.options.apnsNickname(); !isBound && !nickname.isEmpty())
        options.change([&](CPPushNotificationOptions &options) { options.nickname = nickname; });
    if (!hasRegisteredDevice() && !token().isEmpty())
        registerThenBind(token());
    else if (!isBound)
        asyncBindDevice();
}

void CPPushManager::registerThenBind(const QString &token)
{
    asyncRegisterDeviceToken(token, this, [=, this](const CPOutcome &error) {
        emit didRegisterDeviceWithToken(token, error);
        if (chat.isLoggedIn())
            asyncBindDevice();
    });
}

CPOutcome CPPushManager::registerDeviceToken(const QString &given)
{
    const std::lock_guard turn(deviceTurn);
    if (isRegistered)
        return errors::TooManyOperationsCancelled;
    if (given.isEmpty())
        return errors::APNSRegistrationFailureToken;
    token = given;
    if (given != storedToken()) {
        isBound = false;
        const RestReply reply = XDHttpManager::httpWithApiAfterAppkey({
            .path = "devices",
            .method = RestRequest::Method::Post,
            .parameters = {{"model", "ios"},
                           {"name", given},
                           {"token", given},
                           {"sdk_version", config().sdkConfig().sdkVersion},
                           {"os_version", device::systemVersion()}},
            .withToken = false,
        });
        if (reply.error && reply.body["error"] != "duplicate_unique_property_exists")
            return failure(errors::UnregisterDevice, reply.error);
        storedToken = given;
        onMainThread([given] {
            UserDefaults::standard().set(tokenKey, given);
            UserDefaults::standard().synchronize();
        });
    }
    isRegistered = true;
    return {};
}

void CPPushManager::asyncRegisterDeviceToken(const QString &token)
{
    asyncRegisterDeviceToken(token, this, std::bind_front(&CPPushManager::didRegisterDeviceWithToken, this, token));
}

void CPPushManager::asyncRegisterDeviceToken(const QString &token, const QObject *asker, Completion<CPOutcome> done)
{
    inBackground([=, this] { return registerDeviceToken(token); }, asker, done);
}

CPOutcome CPPushManager::bindDeviceWithError()
{
    const std::lock_guard turn(deviceTurn);
    if (isBound)
        return {};
    if (!chat.isLoggedIn())
        return errors::NotLogin;
    if (!hasRegisteredDevice())
        return errors::APNSRegistrationFailureToken;
    if (config().apnsCertName().isEmpty())
        return errors::APNSRegistrationFailureInvalid;
    if (config().restToken().isEmpty())
        return errors::NotLogin;

    QJsonObject changes{{"device_token", storedToken()}, {"notifier_name", config().apnsCertName()}};
    if (const QString nickname = options().nickname; !nickname.isEmpty())
        changes["nickname"] = nickname;
    const Record record = userRecord(changes);
    if (record.reply.error) {
        if (chat.isLoggedIn())
            rebindAfterTimeInterval(bindDeviceDelay());
        return record.reply.error;
    }
    cancelRebinding();
    takeOptions(record.entity);
    updateIgnoredGroupIds(record);
    hasFetched = isBound = true;
    return {};
}

void CPPushManager::asyncBindDevice()
{
    asyncBindDeviceWithCompletion(this, as(&CPPushManager::didBindDeviceWithError));
}

void CPPushManager::asyncBindDeviceWithCompletion(const QObject *asker, Completion<CPOutcome> done)
{
    failedBinds = 0;
    cancelRebinding();
    inBackground([this] { return bindDeviceWithError(); }, asker, done);
}

/// At random, so that all devices do not come back at once after an outage.
Clock::Duration CPPushManager::bindDeviceDelay()
{
    constexpr int bounds[] = {1, 6, 60, 600};
    const int step = std::min(failedBinds++, 2);
    return std::chrono::seconds(QRandomGenerator::global()->bounded(bounds[step], bounds[step + 1] + 1));
}

void CPPushManager::rebindAfterTimeInterval(Clock::Duration interval)
{
    const auto rebind = [this] { workerPool()->start([this] { (void)bindDeviceWithError(); }); };
    QMetaObject::invokeMethod(
        this, [=, this] { rebinding.set(interval, rebind); }, Qt::QueuedConnection);
}

void CPPushManager::cancelRebinding()
{
    QMetaObject::invokeMethod(
        this, [this] { rebinding.cancel(); }, Qt::QueuedConnection);
}

CPOutcome CPPushManager::unbindDeviceWithError()
{
    const std::lock_guard turn(deviceTurn);
    cancelRebinding();
    failedBinds = 0;
    const CPOutcome error = userRecord({{"device_token", ""}, {"notifier_name", ""}}).reply.error;
    if (!error)
        isBound = false;
    return error;
}

void CPPushManager::asyncUnbindDevice()
{
    asyncUnbindDeviceWithCompletion(this, as(&CPPushManager::didUnbindDeviceWithError));
}

void CPPushManager::asyncUnbindDeviceWithCompletion(const QObject *asker, Completion<CPOutcome> done)
{
    inBackground([this] { return unbindDeviceWithError(); }, asker, done);
}

CPPushOptionsResult CPPushManager::updatePushOptions(const std::optional<CPPushNotificationOptions> &changed)
{
    if (!changed)
        return {options(), errors::ApnsInvalidOption};
    if (config().loginAccount().isEmpty())
        return {options(), errors::NotLogin};
    const Record record = userRecord(changed->changes());
    if (record.reply.error)
        return {.error = record.reply.error};
    return {takeOptions(record.entity)};
}

void CPPushManager::asyncUpdatePushOptions(const CPPushNotificationOptions &changed)
{
    asyncUpdatePushOptions(changed, this, std::bind_front(&ChatCore::didUpdatePushOptions, &chat));
}

void CPPushManager::asyncUpdatePushOptions(const CPPushNotificationOptions &changed, const QObject *asker,
                                           Completion<CPPushOptionsResult> done)
{
    inBackground([=, this] { return updatePushOptions(changed); }, asker, done);
}

QStringList CPPushManager::loadIgnoredGroupIdsFromDatabase()
{
    ignored = DXDBManager::sharedInstance().profiles.fetchIgnoredGroupIdsForAccount(config().loginAccount());
    return ignored();
}

CPIgnoredGroups CPPushManager::fetchIgnoreGroupIdsWithError()
{
    const Record record = userRecord();
    if (const CPOutcome error = record.reply.error)
        return {.error = CPError(error->errorCode, record.reply.body["error"].toString(error->description))};
    takeOptions(record.entity);
    return {updateIgnoredGroupIds(record)};
}

void CPPushManager::asyncFetchIgnoreGroupIds()
{
    asyncFetchIgnoreGroupIdsWithCompletion(this, as(&CPPushManager::didFetchIgnoreGroupIds));
}

void CPPushManager::asyncFetchIgnoreGroupIdsWithCompletion(const QObject *asker, Completion<CPIgnoredGroups> done)
{
    inBackground([this] { return fetchIgnoreGroupIdsWithError(); }, asker, done);
}

CPIgnoredGroups CPPushManager::ignoreGroupPushNotification(const QString &groupId, bool isIgnore)
{
    const Record record = userRecord({{ignorePrefix + groupId, isIgnore}});
    if (record.reply.error || record.entity.isEmpty())
        return {.error = failure(errors::UpdateApnsFailed, record.reply.error)};
    hasFetched = true;
    return {updateIgnoredGroupIds(record)};
}

void CPPushManager::asyncIgnoreGroupPushNotification(const QString &groupId, bool isIgnore)
{
    asyncIgnoreGroupPushNotification(groupId, isIgnore, this, as(&CPPushManager::didIgnoreGroupPushNotification));
}

void CPPushManager::asyncIgnoreGroupPushNotification(const QString &groupId, bool isIgnore, const QObject *asker,
                                                     Completion<CPIgnoredGroups> done)
{
    inBackground([=, this] { return ignoreGroupPushNotification(groupId, isIgnore); }, asker, done);
}

void CPPushManager::clearPushManager()
{
    ignored = QStringList();
    options = CPPushNotificationOptions();
    hasFetched = isBound = false;
    cancelRebinding();
}

CPPushManager::Record CPPushManager::userRecord(const QJsonObject &changes)
{
    const std::stop_token session = chat.session();
    const QString account = config().loginAccount();
    const RestReply reply = XDHttpManager::httpWithApiAfterAppkey({
        .path = "users/" + QUrl::toPercentEncoding(account),
        .method = changes.isEmpty() ? RestRequest::Method::Get : RestRequest::Method::Put,
        .parameters = changes,
    });
    // What comes for an account that was left meanwhile is not for the next.
    if (session.stop_requested())
        return {account, {.error = errors::NotLogin}, {}};
    return {account, reply, reply.lastEntity()};
}

CPPushNotificationOptions CPPushManager::takeOptions(const QJsonObject &entity)
{
    return options.change([&](CPPushNotificationOptions &options) {
        if (!entity.isEmpty())
            options.apply(entity);
        return options;
    });
}

QStringList CPPushManager::updateIgnoredGroupIds(const Record &record)
{
    if (record.entity.isEmpty())
        return {};
    QStringList ids;
    for (auto field = record.entity.begin(); field != record.entity.end(); ++field)
        if (field.key().startsWith(ignorePrefix, Qt::CaseInsensitive) && field->toVariant().toBool())
            ids << field.key().mid(ignorePrefix.size());
    ignored = ids;
    DXDBManager::sharedInstance().profiles.updateIgnoredGroupIds(ids, record.account);
    return ids;
}
