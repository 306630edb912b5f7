#include "app/chat/calls/Calls.h"

#include "app/chat/calls/CallViewController.h"
#include "app/common/VUDFileHelper.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/session/Application.h"
#include "messaging/Chirpa.h"
#include "platform/base/Texts.h"
#include "platform/device/MediaDevices.h"
#include "platform/ui/Alert.h"
#include "platform/ui/Hints.h"
#include "platform/ui/Window.h"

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
    const Notifications &notifications = Notifications::instance();
    connect(&notifications, &Notifications::loadFriendListData, this, &Calls::loadFriends);
    connect(&notifications, &Notifications::callOutWithChatter, this, &Calls::callOutWithChatter);
    connect(&notifications, &Notifications::callControllerClose, this, [this] { shownCall.clear(); });
    connect(&manager, &CPCallManager::callSessionStatusChanged, this, &Calls::callSessionStatusChanged);
}

void Calls::loadFriends()
{
    myListArr.clear();
    api().getStu_FriendAndClassCompleteBlock(
        {this, [this](const Reply &reply) { myListArr = reply.results("detail").toList(); }});
}

void Calls::callOutWithChatter(const QString &chatter, Notifications::Call type, const QString &name,
                               const QString &headerPic)
{
    const bool withVideo = type == Notifications::Call::Video;
    if (!shownCall.isEmpty() || !canRecord() || (withVideo && !CallViewController::canVideo()))
        return;
    const auto call =
        withVideo ? manager.asyncMakeVideoCall(chatter, ringingTime) : manager.asyncMakeVoiceCall(chatter, ringingTime);
    if (const auto *error = std::get_if<CPError>(&call))
        return hints::showError(error->description);
    show(std::get<CPCallSession>(call), false, name.isEmpty() ? chatter : name, headerPic);
}

void Calls::callSessionStatusChanged(const CPCallSession &session)
{
    if (session.status != CPCallStatus::Connected || session.sessionId == shownCall)
        return;
    // The screen of a call that has failed stays until the student has read why.
    if (const bool isBusy = !shownCall.isEmpty(); isBusy || !canAnswer(session.type)) {
        manager.asyncEndCall(session.sessionId, isBusy ? CPCallReason::Busy : CPCallReason::Hangup);
        return;
    }
    QString name = session.sessionChatter;
    QString headerPic;
    for (const QVariant &value : myListArr) {
        const QVariantMap buddy = value.toMap();
        if (buddy["user_code"] != session.sessionChatter)
            continue;
        if (const QString fullName = buddy["full_name"].toString(); !fullName.isEmpty())
            name = fullName;
        headerPic = buddy["picture"].toString();
        break;
    }
    show(session, true, name, headerPic);
}

void Calls::show(const CPCallSession &session, bool isIncoming, const QString &name, const QString &headerPic)
{
    shownCall = session.sessionId;
    Window::key()->present(new CallViewController(session, isIncoming, name, headerPic), false);
}
