#include "app/chat/calls/Calls.h"

#include "app/common/VUDFileHelper.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/session/Application.h"
#include "app/session/Destinations.h"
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

bool canVideo()
{
    if (device::hasCamera())
        return true;
    Alert{.title = text("setting.cameraNoAuthority"), .message = text("setting.cameraAuthority")}.show();
    return false;
}

bool canAnswer(CPCallType type)
{
    return !VUDFileHelper::userDefaults().boolean(keys::isShowPicker) && canRecord()
        && (type != CPCallType::Video || (Application::instance().isActive() && canVideo()));
}

}

Calls::Calls(QObject *parent) : QObject(parent)
{
    const Notifications &notifications = Notifications::instance();
    connect(&notifications, &Notifications::loadFriendListData, this, &Calls::loadFriends);
    connect(&notifications, &Notifications::callOutWithChatter, this, &Calls::callOutWithChatter);
    connect(&CallManager::sharedInstance(), &CallManager::callSessionStatusChanged, this,
            &Calls::callSessionStatusChanged);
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
    if (!canRecord() || (withVideo && !canVideo()))
        return;
    CallManager &manager = CallManager::sharedInstance();
    const auto call =
        withVideo ? manager.asyncMakeVideoCall(chatter, ringingTime) : manager.asyncMakeVoiceCall(chatter, ringingTime);
    if (const auto *error = std::get_if<CPError>(&call))
        return hints::showError(error->description);
    show(destinations::call(std::get<CPCallSession>(call), false, name, headerPic));
}

void Calls::callSessionStatusChanged(const CPCallSession &session)
{
    if (session.status != CPCallStatus::Connected || callScreen)
        return;
    if (!canAnswer(session.type)) {
        CallManager::sharedInstance().asyncEndCall(session.sessionId, CPCallReason::Hangup);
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
    show(destinations::call(session, true, name, headerPic));
}

void Calls::show(ViewController *screen)
{
    callScreen = screen;
    Window::key()->present(screen, false);
}
