#include "messaging/push/CPPushManager.h"

#include "messaging/base/CPLogServer.h"
#include "messaging/chat/Asking.h"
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

// The wording of the kind, with the code that the request had.
CPError failure(const CPErrorKind &kind, const CPOutcome &cause)
{
    return {cause ? cause->errorCode : 0, CPError(kind).description};
}

QStringList ignoredGroupIdsOf(const QJsonObject &entity)
{
    QStringList ids;
    for (auto field = entity.begin(); field != entity.end(); ++field)
        if (field.key().startsWith(ignorePrefix, Qt::CaseInsensitive) && field->toVariant().toBool())
            ids << field.key().mid(ignorePrefix.size());
    return ids;
}

RestReply askForUser(const QString &account, const QJsonObject &changes = {},
                     std::chrono::seconds timeout = RestRequest::usualTimeout)
{
    return XDHttpManager::httpWithApiAfterAppkey({
        .path = "users/" + QUrl::toPercentEncoding(account),
        .method = changes.isEmpty() ? RestRequest::Method::Get : RestRequest::Method::Put,
        .parameters = changes,
        .timeout = timeout,
    });
}

}

// What the service says of the account, or why not.
struct CPPushManager::Record {
    std::stop_token session;
    QString account;
    std::unique_lock<Turns> turn = {};
    RestReply reply = {};
    QJsonObject entity = {};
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
    emitLater(this, &CPPushManager::didRegisterDeviceWithToken, QString(), error);
}

void CPPushManager::handleRemoteNotification(const QVariantMap &payload)
{
    emitLater(this, &CPPushManager::didReceiveRemoteNotification, payload);
}

void CPPushManager::didLogin()
{
    if (const QString nickname = chat.options.apnsNickname(); !isBindDevice() && !nickname.isEmpty())
        known.change([&](Known &it) {
            it.isCertain &= it.options.nickname == nickname; // the binding tells the service, if there is one
            it.options.nickname = nickname;
        });
    if (!hasRegisteredDevice() && !token().isEmpty())
        registerThenBind(token());
    else if (!isBindDevice())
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
        setBound(false);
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

CPOutcome CPPushManager::bindDeviceWithError()
{
    const std::lock_guard turn(deviceTurn);
    if (isBindDevice())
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
    if (const QString nickname = pushNotificationOptions().nickname; !nickname.isEmpty())
        changes["nickname"] = nickname;
    const Record record = userRecord(changes);
    if (record.reply.error) {
        if (chat.isLoggedIn())
            rebindAfterTimeInterval(bindDeviceDelay());
        return record.reply.error;
    }
    cancelRebinding();
    take(record, [](Known &it) { it.isFromServer = it.isBound = true; });
    return {};
}

CPOutcome CPPushManager::bindDeviceAnew()
{
    failedBinds = 0;
    cancelRebinding();
    return bindDeviceWithError();
}

// At random, so that all devices do not come back at once after an outage.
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
    if (!hasRegisteredDevice())
        return {};
    // At once, whatever else is on its way: somebody wants to leave.
    const CPOutcome error = askForUser(config().loginAccount(), {{"device_token", ""}, {"notifier_name", ""}}).error;
    if (!error)
        setBound(false);
    return error;
}

bool CPPushManager::has(const CPPushNotificationOptions &wanted) const
{
    return wanted.changes().isEmpty() || (isCertain() && pushNotificationOptions().include(wanted));
}

CPOutcome CPPushManager::updateNickname(const QString &name)
{
    const CPPushNotificationOptions wanted{.nickname = name};
    return has(wanted) ? CPOutcome() : updatePushOptions(wanted).error;
}

CPPushOptionsResult CPPushManager::updatePushOptions(const std::optional<CPPushNotificationOptions> &changed)
{
    if (!changed)
        return {pushNotificationOptions(), errors::ApnsInvalidOption};
    if (config().loginAccount().isEmpty())
        return {pushNotificationOptions(), errors::NotLogin};
    const Record record = changedRecord(changed->changes(), [&](const QJsonObject &entity) {
        CPPushNotificationOptions now;
        now.apply(entity);
        return now.include(*changed);
    });
    if (record.reply.error)
        return {.error = record.reply.error};
    take(record);
    return {pushNotificationOptions()};
}

QStringList CPPushManager::loadIgnoredGroupIdsFromDatabase()
{
    const QStringList ids =
        DXDBManager::sharedInstance().profiles.fetchIgnoredGroupIdsForAccount(config().loginAccount());
    known.change([&](Known &it) { it.ignoredGroupIds = ids; });
    return ids;
}

CPIgnoredGroups CPPushManager::fetchIgnoreGroupIdsWithError()
{
    if (config().loginAccount().isEmpty())
        return {.error = errors::NotLogin};
    const Record record = userRecord();
    if (const CPOutcome error = record.reply.error)
        return {.error = CPError(error->errorCode, record.reply.body["error"].toString(error->description))};
    take(record);
    return {ignoredGroupIdsOf(record.entity)};
}

CPIgnoredGroups CPPushManager::ignoreGroupPushNotification(const QString &groupId, bool isIgnore)
{
    const Record record = changedRecord({{ignorePrefix + groupId, isIgnore}}, [&](const QJsonObject &entity) {
        return ignoredGroupIdsOf(entity).contains(groupId) == isIgnore;
    });
    if (record.reply.error)
        return {.error = failure(errors::UpdateApnsFailed, record.reply.error)};
    take(record, [](Known &it) { it.isFromServer = true; });
    return {ignoredGroupIdsOf(record.entity)};
}

void CPPushManager::clearPushManager()
{
    known = Known();
    cancelRebinding();
}

CPPushManager::Record CPPushManager::userRecord(const QJsonObject &changes)
{
    Record record{.session = chat.session(), .account = config().loginAccount()};
    record.turn = std::unique_lock(turns);
    if (!record.session.stop_requested())
        record.reply = askForUser(record.account, changes);
    if (record.session.stop_requested())
        record.reply = {.error = errors::NotLogin};
    record.entity = record.reply.lastEntity();
    return record;
}

CPPushManager::Record CPPushManager::changedRecord(const QJsonObject &changes,
                                                   const std::function<bool(const QJsonObject &entity)> &isMade)
{
    Record record = userRecord(changes);
    // An answer without the record tells as little as none.
    if (record.reply.isLost || (!record.reply.error && record.entity.isEmpty())) {
        constexpr std::chrono::seconds patience(10); // who waits has waited long already
        RestReply now;
        const auto asked = [&]() -> std::optional<bool> {
            now = askForUser(record.account, {}, patience);
            const QJsonObject entity = now.lastEntity();
            return entity.isEmpty() ? std::nullopt : std::optional(isMade(entity));
        };
        if (!asking::settled(errors::ServerNotReachable, record.session, asked))
            record.reply = now;
        record.entity = record.reply.lastEntity();
    }
    if (record.entity.isEmpty()) {
        take(record);
        record.reply.error = record.reply.error.value_or(failure(errors::UpdateApnsFailed, {}));
    }
    return record;
}

// What comes for an account that was left meanwhile is not for the next.
void CPPushManager::take(const Record &record, const std::function<void(Known &)> &follow)
{
    const QStringList ids = ignoredGroupIdsOf(record.entity);
    const bool isTold = !record.entity.isEmpty();
    known.change([&](Known &it) {
        if (record.session.stop_requested())
            return;
        it.isCertain = isTold;
        if (isTold) {
            it.options.apply(record.entity);
            it.ignoredGroupIds = ids;
        }
        if (follow)
            follow(it);
    });
    if (isTold)
        DXDBManager::sharedInstance().profiles.updateIgnoredGroupIds(ids, record.account);
}

void CPPushManager::setBound(bool bound)
{
    known.change([&](Known &it) { it.isBound = bound; });
}
