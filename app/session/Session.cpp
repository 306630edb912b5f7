#include "app/session/Session.h"

#include "app/common/VUDFileHelper.h"
#include "app/net/Confirmation.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/session/Application.h"
#include "app/session/FriendRequests.h"
#include "app/session/Notifications.h"
#include "messaging/Chirpa.h"
#include "platform/base/Background.h"
#include "platform/base/Texts.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Hints.h"

namespace session {
namespace {

UserDefaults &settings() { return VUDFileHelper::userDefaults(); }
CPChatManager &chat() { return Chirpa::sharedInstance().chatManager; }

void keepFlags(bool isSignedIn)
{
    settings().set(keys::bLoginCX, int(isSignedIn));
    settings().set(keys::bLogin, int(isSignedIn));
}

/// All but the account's name, which the login screen offers again.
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
    settings().set(keys::sign_status, results["sign_status"]);
    settings().set(keys::email, orElse("email", ""));
    if (const QVariant payPass = results["pay_pass"]; payPass.typeId() == QMetaType::QString && payPass != "")
        settings().set(keys::pay_pass, true);
    return true;
}

bool keepSignIn(const QVariantMap &results)
{
    for (const char *needed : {keys::token, keys::username, keys::pwd})
        if (results[needed].toString().isEmpty())
            return false;
    const bool isSame = isSignedIn() && settings().text(keys::uid) == results["uid"].toString();
    if (settings().text(keys::uid) != results["uid"].toString())
        forgetStudent();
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
    case errors::AuthenticationFailure.code: return error.description;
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

void enterMessaging(const ChatCompletion &done)
{
    const auto enter = [username = settings().text(keys::username), password = settings().text(keys::pwd)] {
        // The service may have ended a sign-in that still holds at the engine, which would refuse the new one.
        if (chat().loginState() != CPChatManager::LoginState::LoggedOut)
            chat().logoffWithUnbindDeviceToken(false);
        const CPLoginResult result = chat().loginWithUsername(username, password);
        if (result.info && !loadMessagingData())
            chat().options.setIsAutoLoginEnabled(false); // the service has the first word at every start
        return result;
    };
    inBackground(enter, &chat(), [done](const CPLoginResult &result) {
        if (result.error) {
            ShowAlertMessage(messagingFailure(*result.error));
            keepFlags(false);
            return done(result.error);
        }
        if (!result.info) // the student left, or signed in anew, while the engine was at it
            return done(errors::TooManyOperationsCancelled);
        if (!isSignedIn())
            return leaveMessaging(true);
        Chirpa::sharedInstance().groups.asyncFetchMyGroupsList();
        done({});
        emit Notifications::instance().loginStateChange(false);
        keepFlags(true);
        emit Notifications::instance().loadFriendListData();
    });
}

void leaveMessaging(bool unbindDevice, const ChatCompletion &done)
{
    chat().asyncLogoffWithUnbindDeviceToken(unbindDevice, &chat(), [done](const CPOutcome &error) {
        if (error && error->errorCode != errors::NotLogin.code)
            return done(error);
        FriendRequests::shared().clear();
        settings().set(keys::bLoginCX, 0);
        emit Notifications::instance().loginStateChange(false);
        done({});
    });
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

void startAnew()
{
    forget();
    leaveMessaging(true, {&api(), [](const std::optional<CPError> &error) {
                              if (error)
                                  hints::showText(error->description);
                          }});
    Application::instance().showNewTabs();
}

void forget()
{
    const bool wasSignedIn = isSignedIn();
    forgetStudent();
    keepFlags(false);
    if (wasSignedIn)
        emit Notifications::instance().studentChanged();
}

}
