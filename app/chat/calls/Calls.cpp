#include "app/chat/calls/Calls.h"

#include "app/chat/calls/CallViewController.h"
#include "app/common/VUDFileHelper.h"
#include "app/session/People.h"
#include "app/session/Session.h"
#include "app/session/Undisturbed.h"
#include "messaging/Chirpa.h"
#include "platform/base/Texts.h"
#include "platform/device/MediaDevices.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Window.h"

namespace {

constexpr int ringingTime = 50; // seconds

// What such a call lacks here.
std::optional<Alert> hindrance(CPCallType type)
{
    if (!device::hasMicrophone())
        return Alert{.title = text("setting.microphoneNoAuthority"), .message = text("setting.microphoneAuthority")};
    if (!device::hasSpeaker())
        return Alert{.message = text("speaker.missing"), .buttons = {"OK"}};
    if (type == CPCallType::Video && !(device::hasCamera() && device::mayUseCamera()))
        return Alert{.title = text("setting.cameraNoAuthority"), .message = text("setting.cameraAuthority")};
    return {};
}

}

Calls::Calls(QObject *parent) : QObject(parent), manager(Chirpa::sharedInstance().callManager)
{
    settings().set(keys::isShowPicker, false); // a run that was killed may have left it set
    const Notifications &notifications = Notifications::instance();
    connect(&notifications, &Notifications::callOutWithChatter, this, &Calls::callOutWithChatter);
    connect(&notifications, &Notifications::callControllerClose, this, [this] { isShown = false; });
    connect(&manager, &CPCallManager::callSessionStatusChanged, this, &Calls::callSessionStatusChanged);
}

void Calls::callOutWithChatter(const QString &chatter, Notifications::Call type)
{
    const bool withVideo = type == Notifications::Call::Video;
    if (isShown)
        return;
    if (const auto lack = hindrance(withVideo ? CPCallType::Video : CPCallType::Voice))
        return lack->show(this);
    const auto call =
        withVideo ? manager.asyncMakeVideoCall(chatter, ringingTime) : manager.asyncMakeVoiceCall(chatter, ringingTime);
    if (const auto *error = std::get_if<CPError>(&call))
        return hints::showError(error->description);
    show(std::get<CPCallSession>(call), false);
}

void Calls::callSessionStatusChanged(const CPCallSession &session)
{
    // One's own may be told of when its screen has just gone.
    if (session.status != CPCallStatus::Connected || session.sessionId == latest)
        return;
    if (session::isMessagingOfAnother())
        return void(manager.asyncEndCall(session.sessionId, CPCallReason::Hangup));
    // The screen of a call that has failed stays until the student has read why.
    if (isShown || undisturbed::isAsked())
        refuse(session, CPCallReason::Busy);
    else if (!settings().boolean(keys::isShowPicker) && canTalk(session.type))
        show(session, true);
    else
        refuse(session, CPCallReason::Hangup);
}

// Asked before it rings at either end: who has answered must not be left alone. Anybody can call, and often.
bool Calls::canTalk(CPCallType type)
{
    const std::optional<Alert> lack = hindrance(type);
    if (!lack)
        return true;
    notice.show(*lack);
    return false;
}

// Without ringing; the student can call back.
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
    latest = session.sessionId;
    isShown = true;
    Window::key()->present(new CallViewController(session, isIncoming), false);
}
