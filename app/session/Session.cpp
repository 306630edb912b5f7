#include "app/session/Session.h"

#include "app/common/VUDFileHelper.h"
#include "app/net/Confirmation.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/session/FriendRequests.h"
#include "app/session/Notifications.h"
#include "app/session/Retry.h"
#include "classroom/ui/diagnosis/BKDiagnosisInfo.h"
#include "classroom/ui/facade/BKRoomEvent.h"
#include "messaging/Chirpa.h"
#include "messaging/config/CPConfigManager.h"
#include "platform/base/Background.h"
#include "platform/base/Texts.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/WebEngine.h"

#include <QCoreApplication>
#include <QDate>

#include <mutex>

namespace session {
namespace {

CPChatManager &chat() { return Chirpa::sharedInstance().chatManager; }

QString today() { return QDate::currentDate().toString(Qt::ISODate); }

// Held while somebody leaves the engine, which until then refuses whoever comes.
std::mutex leaving;

CPOutcome logoff(bool unbindDevice)
{
    const std::lock_guard turn(leaving);
    const CPOutcome error = chat().logoffWithUnbindDeviceToken(unbindDevice).error;
    // Pushes may go on, but nobody who has left stays online.
    return error && unbindDevice ? chat().logoffWithUnbindDeviceToken(false).error : error;
}

// Makes room for an account. The answer tells whether it is in already.
bool isAlreadyIn(const CPLoginInfo &account)
{
    const std::lock_guard turn(leaving);
    const CPLoginInfo current = CPConfigManager::shareManager().loginInfo();
    const bool isSame = current.username == account.username.toLower() && current.password == account.password;
    const auto state = chat().loginState();
    if (state == CPChatManager::LoginState::LoggedIn && isSame)
        return true;
    // The service may have ended a sign-in that still holds here, or another's messages may have been shown.
    if (state != CPChatManager::LoginState::LoggedOut || !(isSame || current.username.isEmpty()))
        chat().logoffWithUnbindDeviceToken(false);
    return false;
}

// What is stored can be read without a login too, also after one that failed.
void loadStored(const QString &username)
{
    const std::lock_guard turn(leaving);
    const CPLoginInfo last = settingsfile::loadSDKLoginInfo();
    if (chat().loginState() != CPChatManager::LoginState::LoggedOut || last.username != username.toLower())
        return;
    CPConfigManager::shareManager().loginInfo = last;
    loadMessagingData();
}

// Of the account, which no second try would change.
bool isRefusal(const CPError &error)
{
    return error.errorCode == errors::NotFound.code || error.errorCode == errors::AuthenticationFailure.code;
}

void keepFlags(bool isSignedIn)
{
    settings().set(keys::bLoginCX, int(isSignedIn));
    settings().set(keys::bLogin, int(isSignedIn));
}

// All but the account's name, which the login screen offers again.
void forgetStudent()
{
    using namespace keys;
    FriendRequests::shared().clear();
    for (const char *key : {token,
                            uid,
                            username,
                            pwd,
                            nick,
                            StuMobile,
                            email,
                            pay_pass,
                            school_s,
                            sign_status,
                            sign_day,
                            myInfo,
                            province,
                            city,
                            county,
                            unit_id,
                            school,
                            schoolProvince,
                            schoolCity,
                            schoolCounty,
                            verify_token5,
                            unreadMessagesCount,
                            weiXinZhiFu,
                            own,
                            section,
                            synchronousTest_Info,
                            starTeacher_Info,
                            fiveYearReal_Paper,
                            fiveYearReal_Info,
                            threeYearSimulate_Paper,
                            threeYearSimulate_Info})
        settings().remove(key);
}

}

bool isSignedIn() { return settings().contains(keys::token); }

bool ownsMessaging()
{
    const QString account = CPConfigManager::shareManager().loginAccount();
    return isSignedIn() && !account.isEmpty() && account == settings().text(keys::username).toLower();
}

bool keepProfile(const QVariantMap &results)
{
    const QString token = results["token"].toString();
    if (token.isEmpty())
        return false;
    const auto orElse = [&](const char *key, const QVariant &otherwise) {
        return results[key].isNull() ? otherwise : results[key];
    };
    settings().set(keys::token, token);
    settings().set(keys::school_s, !results.value("school_s", true).isNull());
    settings().set(keys::StuMobile, orElse("mobile", results["email"]));
    keepSignStatus(results["sign_status"]);
    settings().set(keys::email, orElse("email", ""));
    if (const QVariant payPass = results["pay_pass"]; payPass.typeId() == QMetaType::QString && payPass != "")
        settings().set(keys::pay_pass, true);
    return true;
}

bool hasSignedToday()
{
    return settings().integer(keys::sign_status) != 0 && settings().text(keys::sign_day) == today();
}

void keepSignStatus(const QVariant &status)
{
    settings().set(keys::sign_status, status);
    settings().set(keys::sign_day, today());
}

bool keepSignIn(const QVariantMap &results)
{
    for (const char *needed : {keys::token, keys::username, keys::pwd})
        if (results[needed].toString().isEmpty())
            return false;
    const bool isSame = isSignedIn() && settings().text(keys::uid) == results["uid"].toString();
    if (!isSame)
        forget();
    settings().set(keys::picChange, 1);
    settings().set(keys::bLogin, 1);
    for (const char *key : {keys::uid, keys::username, keys::nick, keys::pwd})
        settings().set(key, results[key]);
    const bool isKept = keepProfile(results);
    if (!isSame)
        emit Notifications::instance().studentChanged();
    return isKept;
}

QString messagingFailure(const CPError &error)
{
    switch (error.errorCode) {
    case errors::NotFound.code:
    case errors::AuthenticationFailure.code:
    case errors::OpenDatabaseFailed.code: return error.description;
    case errors::ServerNotReachable.code: return text("error.connectServerFail");
    case errors::ServerTimeout.code: return text("error.connectServerTimeout");
    case errors::NetworkNotConnected.code: return text("error.connectNetworkFail");
    default: return text("login.fail");
    }
}

CPOutcome loadMessagingData()
{
    const CPOutcome error = chat().importDataToNewDatabase();
    return error ? error : chat().loadDataFromDatabase();
}

void showStoredMessages()
{
    if (isSignedIn())
        workerPool()->start([username = settings().text(keys::username)] { loadStored(username); });
}

namespace {

// Whether the sign-in that began last is a repetition, and its number.
bool isRepeatedNow = false;
int signIns = 0;

void enter(const ChatCompletion &done, bool isRepeated);

Retry &again()
{
    static auto *retry = new Retry([] { enter({}, true); }, QCoreApplication::instance());
    return *retry;
}

void enter(const ChatCompletion &done, bool isRepeated)
{
    isRepeatedNow = isRepeated;
    const int number = ++signIns;
    const CPLoginInfo account{settings().text(keys::username), settings().text(keys::pwd)};
    const auto login = [account] {
        if (isAlreadyIn(account))
            return CPLoginResult{.info = account};
        const CPLoginResult result = chat().loginWithUsername(account.username, account.password);
        if (result.error)
            loadStored(account.username);
        else if (result.info && !loadMessagingData())
            chat().options.setIsAutoLoginEnabled(false); // the service has the first word at every start
        return result;
    };
    inBackground(login, &chat(), [=](const CPLoginResult &result) {
        if (!isSignedIn() && result.info)
            leaveMessaging(true);
        // The student left, or signed in anew, while the engine was at it.
        if (!isSignedIn() || settings().text(keys::username) != account.username || (!result.info && !result.error))
            return done(errors::TooManyOperationsCancelled);
        if (result.error) {
            keepFlags(false);
            if (!isRefusal(*result.error) && number == signIns) // else it would break off the one that has begun since
                again().later();
            return done(result.error);
        }
        again().stop();
        Chirpa::sharedInstance().groups.asyncFetchMyGroupsList();
        done({});
        emit Notifications::instance().loginStateChange(false);
        keepFlags(true);
        emit Notifications::instance().loadFriendListData();
    });
}

}

void enterMessaging(const ChatCompletion &done)
{
    again().stop(); // it would begin anew what is under way then
    enter(done, false);
}

bool isTryingAgain() { return isRepeatedNow; }

void leaveMessaging(bool unbindDevice, const ChatCompletion &done)
{
    again().stop();
    const auto left = [done, username = settings().text(keys::username)](const CPOutcome &error) {
        if (error && error->errorCode != errors::NotLogin.code)
            return done(error);
        if (settings().text(keys::username) == username) // else they are the next student's
            FriendRequests::shared().clear();
        settings().set(keys::bLoginCX, 0);
        emit Notifications::instance().loginStateChange(false);
        done({});
    };
    inBackground([unbindDevice] { return logoff(unbindDevice); }, &chat(), left);
}

void signOut()
{
    const auto answered = [](const Reply &reply) {
        if (!reply.isSuccess())
            return;
        // A token that the service no longer knows is signed out already.
        if (!isConfirmed(reply) && reply.err_no() != notSignedIn)
            return Alert{.title = text("prompt"), .message = reply.failureText(), .buttons = {"取消", "确认"}}.show();
        startAnew();
    };
    api().userExitsWithToken(settings().text(keys::token), waiting(text("setting.logoutOngoing"), &api(), answered));
}

void startAnew(bool unbindDevice)
{
    forget();
    leaveMessaging(unbindDevice, {&api(), [](const std::optional<CPError> &error) {
                                      if (error)
                                          hints::showText(error->description);
                                  }});
}

void forget()
{
    const bool wasSignedIn = isSignedIn();
    again().stop();
    forgetStudent();
    keepFlags(false);
    if (wasSignedIn)
        emit Notifications::instance().studentChanged();
    // Once the screens have gone: a lesson writes until it is left.
    api().forgetCookies();
    WebEngine::forgetVisitor();
    BKRoomEvent::forgetSettings();
    BKDiagnosisInfo::forget();
    settings().remove(keys::socketContent);
}

}
