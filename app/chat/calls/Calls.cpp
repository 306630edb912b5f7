#include "app/chat/calls/Calls.h"

#include "app/chat/calls/CallViewController.h"
#include "app/common/VUDFileHelper.h"
#include "app/session/Application.h"
#include "app/session/People.h"
#include "app/session/Undisturbed.h"
#include "messaging/Chirpa.h"
#include "platform/base/Texts.h"
#include "platform/device/MediaDevices.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Window.h"

namespace {

constexpr int ringingTime = 50; // seconds

bool canRecord()
{
    if (device::hasMicrophone())
        return true;
    Alert{.title = text("setting.microphoneNoAuthority"), .message = text("setting.microphoneAuthority")}.show();
    return false;
}

bool canAnswer(CPCallType type)
{
    return !VUDFileHelper::userDefaults().boolean(keys::isShowPicker) && canRecord()
        && (type != CPCallType::Video || (Application::instance().isActive() && CallViewController::canVideo()));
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
    if (!shownCall.isEmpty() || !canRecord() || (withVideo && !CallViewController::canVideo()))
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
        show(session, true);
    else
        refuse(session, CPCallReason::Hangup);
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
