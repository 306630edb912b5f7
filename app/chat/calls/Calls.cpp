#include "app/chat/calls/Calls.h"

#include "app/chat/calls/CallViewController.h"
#include "app/common/VUDFileHelper.h"
#include "app/session/Application.h"
#include "app/session/People.h"
#include "app/session/Undisturbed.h"
#include "messaging/Chirpa.h"
#include "platform/base/Texts.h"
#include "platform/device/MediaDevices.h"
#include "platform/device/Notification.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Window.h"

namespace {

constexpr int ringingTime = 50; // seconds

/// Before it rings at either end: who has answered must not be left alone.
bool canTalk()
{
    if (!device::hasMicrophone())
        Alert{.title = text("setting.microphoneNoAuthority"), .message = text("setting.microphoneAuthority")}.show();
    else if (!device::hasSpeaker())
        ShowAlertMessage(text("speaker.missing"));
    else
        return true;
    return false;
}

bool canAnswer(CPCallType type)
{
    return !VUDFileHelper::userDefaults().boolean(keys::isShowPicker) && canTalk()
        && (type != CPCallType::Video || CallViewController::canVideo());
}

}

Calls::Calls(QObject *parent) : QObject(parent), manager(Chirpa::sharedInstance().callManager)
{
    VUDFileHelper::userDefaults().set(keys::isShowPicker, false); // a run that was killed may have left it set
    const Notifications &notifications = Notifications::instance();
    connect(&notifications, &Notifications::callOutWithChatter, this, &Calls::callOutWithChatter);
    connect(&notifications, &Notifications::callControllerClose, this, [this] { shownCall.clear(); });
    connect(&manager, &CPCallManager::callSessionStatusChanged, this, &Calls::callSessionStatusChanged);
}

void Calls::callOutWithChatter(const QString &chatter, Notifications::Call type)
{
    const bool withVideo = type == Notifications::Call::Video;
    if (!shownCall.isEmpty() || !canTalk() || (withVideo && !CallViewController::canVideo()))
        return;
    const auto call =
        withVideo ? manager.asyncMakeVideoCall(chatter, ringingTime) : manager.asyncMakeVoiceCall(chatter, ringingTime);
    if (const auto *error = std::get_if<CPError>(&call))
        return hints::showError(error->description);
    show(std::get<CPCallSession>(call), false);
}

void Calls::callSessionStatusChanged(const CPCallSession &session)
{
    if (session.status != CPCallStatus::Connected || session.sessionId == shownCall)
        return;
    // The screen of a call that has failed stays until the student has read why.
    if (!shownCall.isEmpty() || undisturbed::isAsked())
        refuse(session, CPCallReason::Busy);
    else if (canAnswer(session.type))
        ring(session);
    else
        refuse(session, CPCallReason::Hangup);
}

void Calls::ring(const CPCallSession &session)
{
    show(session, true);
    if (Application::instance().isActive())
        return;
    // The call's screen is there already, and takes the notification along when it closes.
    ViewController *screen = Window::key()->top();
    People::shared().withNameOf(session.sessionChatter,
                                {screen, [screen](const QString &name) {
                                     if (QObject *notice = showNotification(name + ' ' + text("call.waiting"), [] {}))
                                         connect(screen, &QObject::destroyed, notice, &QObject::deleteLater);
                                 }});
}

/// Without ringing; the student can call back.
void Calls::refuse(const CPCallSession &session, CPCallReason reason)
{
    manager.asyncEndCall(session.sessionId, reason);
    CallViewController::insertMessageWithStr(session.sessionChatter, "call.missed");
    People::shared().withNameOf(session.sessionChatter, {this, [](const QString &name) {
                                                             hints::showText(text("call.missedFrom").arg(name));
                                                         }});
}

void Calls::show(const CPCallSession &session, bool isIncoming)
{
    shownCall = session.sessionId;
    Window::key()->present(new CallViewController(session, isIncoming), false);
}
