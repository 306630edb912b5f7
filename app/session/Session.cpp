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
#include "platform/base/DeviceFacts.h"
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

// Whose messages are shown: ownAccount() for the workers, until the student leaves messaging.
Shared<CPLoginInfo> shown;

CPOutcome logoff(bool unbindDevice)
{
    const std::lock_guard turn(leaving);
    const QString next = shown().username;
    if (!next.isEmpty() && next == CPConfigManager::shareManager().loginAccount())
        return {}; // the place is already that of who has come since
    const CPOutcome error = chat().logoffWithUnbindDeviceToken(unbindDevice).error;
    // Pushes may go on, but nobody who has left stays online.
    return error && unbindDevice ? chat().logoffWithUnbindDeviceToken(false).error : error;
}

// The student's account at the messaging engine; an empty one when nobody is signed in.
CPLoginInfo ownAccount()
{
    if (!isSignedIn())
        return {};
    return {settings().text(keys::username).toLower(), settings().text(keys::pwd)};
}

bool isSame(const CPLoginInfo &one, const CPLoginInfo &other)
{
    return one.username == other.username && one.password == other.password;
}

bool isIn(const CPLoginInfo &account)
{
    return chat().loginState() == CPChatManager::LoginState::LoggedIn
        && chat().link.loginState() != XMPPManager::LoginState::LoggedOut // as after a login elsewhere
        && isSame(CPConfigManager::shareManager().loginInfo(), account);
}

// The service may have ended a sign-in that still holds here, or another's messages may have been shown.
void makeRoomFor(const CPLoginInfo &account)
{
    const QString current = CPConfigManager::shareManager().loginAccount();
    const bool isFree = chat().loginState() == CPChatManager::LoginState::LoggedOut
        && (current.isEmpty() || current == account.username);
    if (!isFree)
        chat().logoffWithUnbindDeviceToken(false);
}

// What is stored can be read without a login, whatever the engine remembers of the last one.
void loadStored(const CPLoginInfo &account)
{
    if (account.username.isEmpty() || chat().loginState() != CPChatManager::LoginState::LoggedOut)
        return;
    CPConfigManager::shareManager().takeAccount(account);
    loadMessagingData();
}

// A service that renews a sign-in may void its token at once, for all that is on its way. So that happens once, for the
// client that starts, and nobody else asks meanwhile.
bool isRenewed = false;

void enter(const ChatCompletion &done, bool isRepeated);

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
        if (results[needed].toString().isEmpty()) {
            keepFlags(false);
            return false;
        }
    const bool isSame = isSignedIn() && settings().text(keys::uid) == results["uid"].toString();
    if (!isSame)
        forget();
    settings().set(keys::picChange, 1);
    settings().set(keys::bLogin, 1);
    for (const char *key : {keys::uid, keys::username, keys::nick, keys::pwd})
        settings().set(key, results[key]);
    const bool isKept = keepProfile(results);
    isRenewed = true;
    if (!isSame)
        emit Notifications::instance().studentChanged();
    enter({}, false);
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

namespace {

// The sign-in to messaging that is under way, and who waits for it.
struct Entry {
    CPLoginInfo account;
    QList<ChatCompletion> waiting;
};
std::shared_ptr<Entry> entry;

// Whether the sign-in that began last is a repetition.
bool isRepeatedNow = false;

// Who wants the student to go on: the client that starts, the student, or the clock.
enum class Asker { Start, Student, Clock };
void goOn(Asker asker, const ChatCompletion &done);

Retry &again()
{
    static auto *retry = new Retry([] { goOn(Asker::Clock, {}); }, QCoreApplication::instance());
    return *retry;
}

CPLoginResult signIn(const CPLoginInfo &account)
{
    std::unique_lock turn(leaving);
    if (!isSame(shown(), account)) // the student has left, or another has come, before its turn
        return {};
    if (isIn(account))
        return {.info = account};
    makeRoomFor(account);
    loadStored(account);
    turn.unlock();
    const CPLoginResult result = chat().loginWithUsername(account.username, account.password);
    turn.lock();
    if (result.info && CPConfigManager::shareManager().loginAccount() == account.username && !loadMessagingData())
        chat().options.setIsAutoLoginEnabled(false); // the service has the first word at every start
    return result;
}

void enter(const ChatCompletion &done, bool isRepeated)
{
    if (!isRepeated)
        again().stop(); // it would only come to the same
    const CPLoginInfo account = ownAccount();
    shown = account;
    if (entry && isSame(entry->account, account)) {
        isRepeatedNow &= isRepeated;
        entry->waiting << done;
        return;
    }
    isRepeatedNow = isRepeated;
    entry = std::make_shared<Entry>(account, QList{done});
    const auto ended = [current = entry](const CPLoginResult &result) {
        const bool isLatest = entry == current;
        if (isLatest)
            entry.reset();
        const auto tell = [&](const CPOutcome &outcome) {
            for (const ChatCompletion &done : current->waiting)
                done(outcome);
        };
        if (!isSignedIn() && result.info)
            leaveMessaging(true);
        // The student left, or signed in anew, while the engine was at it.
        if (ownAccount().username != current->account.username || (!result.info && !result.error))
            return tell(errors::TooManyOperationsCancelled);
        if (result.error) {
            keepFlags(false);
            if (!result.isRefused() && isLatest) // else it would break off the one that has begun since
                again().later();
            return tell(result.error);
        }
        again().stop();
        Chirpa::sharedInstance().groups.asyncFetchMyGroupsList();
        tell({});
        emit Notifications::instance().loginStateChange(false);
        keepFlags(true);
        emit Notifications::instance().loadFriendListData();
    };
    inBackground([account] { return signIn(account); }, &chat(), ended);
}

enum class Standing { Holds, Unreached, Over };
using Verdict = std::function<void(Standing, const Reply &)>;

QList<Verdict> waitingForRenewal;

Standing judge(Asker asker, const QString &token, const Reply &reply)
{
    // A late answer says nothing about who has signed in or out meanwhile.
    if (settings().text(keys::token) != token || reply.failure == Reply::Failure::Cancelled)
        return Standing::Over;
    if (isConfirmed(reply))
        return Standing::Holds;
    // In the middle of something nobody is sent away for any other reason.
    if (reply["err_no"].isNull() || (asker != Asker::Start && reply.err_no() != notSignedIn))
        return Standing::Unreached;
    startAnew(false); // the device that is bound now may be another
    if (asker != Asker::Start)
        Alert{.title = text("prompt"), .message = text("error.Unauthorized")}.show();
    return Standing::Over;
}

// Asks the service whether the stored sign-in still holds. Who has lost it is signed out here, and told so.
void askForStanding(Asker asker, const Verdict &answered)
{
    const QString token = settings().text(keys::token);
    if (isRenewed)
        return api().askWhetherSignedIn(
            {&api(), [=](const Reply &reply) { answered(judge(asker, token, reply), reply); }});
    waitingForRenewal << answered;
    if (waitingForRenewal.size() > 1)
        return;
    const auto replied = [=](const Reply &reply) {
        const Standing standing = judge(asker, token, reply);
        if (standing == Standing::Holds && !keepProfile(reply.results().toMap()))
            qWarning("The service has renewed the sign-in without a token");
        isRenewed |= standing == Standing::Holds;
        for (const Verdict &each : std::exchange(waitingForRenewal, {}))
            each(standing, reply);
    };
    api().reLoginWithToken(token, device::modelName(), {&api(), replied});
}

void goOn(Asker asker, const ChatCompletion &done)
{
    if (!isSignedIn())
        return done(errors::NotLogin);
    askForStanding(asker, [=](Standing standing, const Reply &reply) {
        if (standing == Standing::Holds)
            return enter(done, asker == Asker::Clock);
        if (standing == Standing::Unreached) {
            if (asker != Asker::Clock)
                api().showProgressHUDWith(reply);
            again().later();
        }
        done(errors::ServerNotReachable);
    });
}

}

void resume()
{
    isRenewed = false;
    shown = ownAccount();
    workerPool()->start([] {
        const std::lock_guard turn(leaving);
        loadStored(shown());
    });
    goOn(Asker::Start, {});
}

void enterMessaging(const ChatCompletion &done) { goOn(Asker::Student, done); }

void answerWhetherToReturn(const std::function<void(bool)> &answer)
{
    if (ownsMessaging()) // else the link is still that of the student before
        askForStanding(Asker::Clock, [=](Standing standing, const Reply &) { answer(standing == Standing::Holds); });
    else
        answer(false);
}

bool isTryingAgain() { return isRepeatedNow; }

void leaveMessaging(bool unbindDevice, const ChatCompletion &done)
{
    again().stop();
    entry.reset();
    shown = CPLoginInfo();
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
            return Alert{.title = text("prompt"), .message = reply.failureText(), .buttons = {text("cancel"), "确认"}}
                .show();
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
