#include "app/session/Session.h"

#include "app/common/VUDFileHelper.h"
#include "app/net/Confirmation.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/session/ChatSignIn.h"
#include "app/session/Destinations.h"
#include "app/session/FriendRequests.h"
#include "app/session/Notifications.h"
#include "app/session/Standing.h"
#include "app/session/Student.h"
#include "classroom/ui/diagnosis/BKDiagnosisInfo.h"
#include "classroom/ui/facade/BKRoomEvent.h"
#include "platform/base/Texts.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/WebEngine.h"

#include <QCoreApplication>

namespace session {
namespace {

// Who wants the student to go on: the client that starts, the student, or the clock.
enum class Asker { Start, Student, Clock };
void goOn(Asker asker, const ChatCompletion &done);

Standing standing;

ChatSignIn &messaging()
{
    static auto *messaging = new ChatSignIn([] { goOn(Asker::Clock, {}); }, QCoreApplication::instance());
    return *messaging;
}

// Who has lost the sign-in at the service is signed out here, and told so.
void askForStanding(Asker asker, const Standing::Answer &answered)
{
    standing.ask([=](Standing::Verdict verdict, const Reply &reply) {
        // At a login the student knows it, and may go on where he was. It is asked again, in case he leaves it.
        if (verdict == Standing::Verdict::Ended && destinations::isAtLogin())
            return answered(Standing::Verdict::Unreached, reply);
        if (verdict == Standing::Verdict::Ended && isSignedIn()) {
            startAnew(false); // the device that is bound now may be another
            if (asker != Asker::Start)
                Alert{.title = text("prompt"), .message = text("error.Unauthorized"), .isUnasked = true}.show();
        }
        answered(verdict, reply);
    });
}

void goOn(Asker asker, const ChatCompletion &done)
{
    if (!isSignedIn())
        return done(errors::NotLogin);
    askForStanding(asker, [=](Standing::Verdict verdict, const Reply &reply) {
        if (verdict == Standing::Verdict::Holds)
            return messaging().enter(done, asker == Asker::Clock);
        if (verdict == Standing::Verdict::Unreached) {
            if (asker != Asker::Clock)
                api().showProgressHUDWith(reply);
            messaging().tryLater();
        }
        done(errors::ServerNotReachable);
    });
}

}

bool isSignedIn() { return student::isSignedIn(); }

bool ownsMessaging() { return ChatSignIn::isOwn(); }

bool isMessagingOfAnother() { return ChatSignIn::isOfAnother(); }

bool keepProfile(const QVariantMap &results) { return student::keepProfile(results); }

bool keepSignIn(const QVariantMap &results)
{
    if (!student::isSignIn(results)) {
        student::keepFlags(false);
        return false;
    }
    if (!student::isSame(results))
        forget();
    standing.setRenewed(true);
    student::keepSignIn(results);
    messaging().enter({}, false);
    return true;
}

bool hasSignedToday() { return student::hasSignedToday(); }

void keepSignStatus(const QVariant &status) { student::keepSignStatus(status); }

void resume()
{
    standing.setRenewed(false);
    messaging().showStored();
    goOn(Asker::Start, {});
}

void enterMessaging(const ChatCompletion &done) { goOn(Asker::Student, done); }

bool isTryingAgain() { return messaging().isRepetition(); }

void answerWhetherToReturn(const std::function<void(bool)> &answer)
{
    const auto judged = [=](Standing::Verdict verdict, const Reply &reply) {
        // Nobody signs in elsewhere while the service is out of order: who was in a moment ago still has his place.
        // But where the question never left, only this line is dead, and another device may have a better one.
        const bool isOutOfOrder = verdict == Standing::Verdict::Unreached && reply.err_no() != notSignedIn
            && (reply.isSuccess() || reply.isLost || reply.failure == Reply::Failure::CannotConnect);
        answer(verdict == Standing::Verdict::Holds || (isOutOfOrder && messaging().wasJustIn()));
    };
    const auto answered = [=](Standing::Verdict verdict, const Reply &reply) {
        // A single answer may have been lost on the line.
        if (verdict == Standing::Verdict::Unreached && reply.failure != Reply::Failure::TimedOut)
            askForStanding(Asker::Clock, judged);
        else
            judged(verdict, reply);
    };
    if (ChatSignIn::isIn()) // else it is the link of the student before, or the engine would come in beside us
        askForStanding(Asker::Clock, answered);
    else
        answer(false);
}

CPOutcome loadMessagingData() { return ChatSignIn::loadData(); }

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

void leaveMessaging(bool unbindDevice, const ChatCompletion &done) { messaging().leave(unbindDevice, done); }

void signOut()
{
    // The login may end in another way before the answer comes, which is then not for the next student.
    auto *asker = new QObject(&api());
    QObject::connect(&Notifications::instance(), &Notifications::studentChanged, asker, &QObject::deleteLater);
    const auto answered = [asker](const Reply &reply) {
        asker->deleteLater();
        if (!reply.isSuccess())
            return messaging().tryLater(); // it may have ended the login all the same
        // A token that the service no longer knows is signed out already.
        if (!isConfirmed(reply) && reply.err_no() != notSignedIn)
            return Alert{.title = text("prompt"), .message = reply.failureText(), .buttons = {text("cancel"), "确认"}}
                .show();
        startAnew();
    };
    api().userExitsWithToken(settings().text(keys::token), waiting(text("setting.logoutOngoing"), asker, answered));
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
    messaging().stopTrying();
    FriendRequests::shared().clear();
    student::forget();
    // Once the screens have gone: a lesson writes until it is left.
    api().forgetCookies();
    WebEngine::forgetVisitor();
    BKRoomEvent::forgetSettings();
    BKDiagnosisInfo::forget();
    settings().remove(keys::socketContent);
}

}
