/*
 * Carries the room's events to the delegate, and answers and stores the engine's settings. A query
 * starts from an answer worked out here or from the engine's value, and the delegate may then
 * replace it. A saved setting goes first to the user defaults, by way of the two tables, and then
 * to the delegate; forgetSettings clears what was kept. Joining and reconnecting also switch the
 * manager's isCanCaptureCameraOut.
 */
#include "classroom/ui/facade/BKRoomEvent.h"

#include "classroom/base/LogWrapper.h"
#include "classroom/ui/diagnosis/BKDiagnosisInfo.h"
#include "classroom/ui/facade/proxies.h"
#include "platform/base/UserDefaults.h"

#include <QCoreApplication>
#include <QSize>

using namespace BKConverter;

namespace {

// The settings that the diagnosis reads, and the user defaults that keep them.
const std::multimap<std::string, QString> keptNumbers{
    {"site.id", "SiteID"},
    {"site.id", "confSiteId"},
    {"training.user.my.role", "userRole"},
};
// One key may fill several names. site.id stands in both tables, so confSiteId holds a number or a
// text, whichever was saved last.
const std::multimap<std::string, QString> keptTexts{
    {"url.for.preview.of.webplayer", "WebShareURL"},
    {"training.user.my.id", "MyID"},
    {"training.user.my.id", "userId"},
    {"class.info.web.url", "confSiteName"},
    {"training.class.name", "confName"},
    {"web.api.url", "WebApiUrl"},
    {"training.class.id", "ClassID"},
    {"training.class.id", "confId"},
    {"diagnose.upload.url", "diagnoseUploadUrl"},
    {"training.user.my.name", "userName"},
    {"site.id", "confSiteId"},
};

void keep(const std::multimap<std::string, QString> &kept, const std::string &key, const QVariant &value)
{
    // equal_range yields every name for the key: the number 7 for site.id goes to both SiteID and
    // confSiteId. A key that is not listed gives an empty range and writes nothing.
    for (auto [entry, end] = kept.equal_range(key); entry != end; ++entry)
        UserDefaults::standard().set(entry->second, value);
}

QSize videoSize(bool isLandscape)
{
    const bool isHigh = UserDefaults::standard().text("graphicsQualityTypeStr") == "highD";
    const QSize size = isHigh ? QSize(640, 480) : QSize(352, 288);
    // transposed swaps the sides, so highD without landscape gives 480 by 640.
    return isLandscape ? size : size.transposed();
}

}

// A device fails deep within the engine, where no listener may end the lesson.
BKRoomEvent::BKRoomEvent(BKBroadcastManager &manager) : BKEvent(manager)
{
    const auto tellOfIt = [this](device::Kind kind, const QString &reason) {
        tell(&Delegate::didLoseDevice, kind, reason);
    };
    const auto openIt = [&manager](device::Kind kind) {
        // A device other than a speaker is taken for a microphone.
        if (kind == device::Kind::speaker)
            manager.activateSpeaker();
        else
            manager.activateMicrophone();
    };
    // Queued to lesson, the lambdas run later from the event loop and are dropped if lesson goes
    // first, which is why tellOfIt may capture this.
    QObject::connect(&DeviceNotices::shared(), &DeviceNotices::failed, &lesson, tellOfIt, Qt::QueuedConnection);
    QObject::connect(&DeviceNotices::shared(), &DeviceNotices::appeared, &lesson, openIt, Qt::QueuedConnection);
    proxies::askForLogins(&lesson);
}

void BKRoomEvent::forgetSettings()
{
    for (const auto *kept : {&keptNumbers, &keptTexts})
        for (const auto &[key, name] : *kept)
            UserDefaults::standard().remove(name);
    // These are not in the tables, so they are listed by hand; OnSettingSaveNumber writes the
    // first.
    for (const char *name : {"isSelfOrgnizer", "BKWebcastID", "BroadcastName"})
        UserDefaults::standard().remove(name);
}

void BKRoomEvent::OnRoomConnect(bool isLaunched)
{
    tell(&Delegate::didReceiveBroadcastConnectResult,
         isLaunched ? BKConnectResult::Success : BKConnectResult::InitFailed);
}

void BKRoomEvent::OnRoomJoinConfirm(int result, UserId own, bool isServerRebooted)
{
    tell(&Delegate::didReceiveBroadcastJoinResult, convertFromJoinResult(result), own, isServerRebooted);
    // The raw result decides, after the listener has heard; OnRoomReconnecting takes the flag
    // back.
    if (result == 0)
        manager.isCanCaptureCameraOut = true;
}

void BKRoomEvent::OnRoomLeaveIndication(LeaveReason reason)
{
    tell(&Delegate::didSelfLeaveBroadcastFor, convertFromLeaveReason(reason));
}

void BKRoomEvent::OnRoomReconnecting()
{
    tell(&Delegate::broadcastManagerWillStartReconnect);
    manager.isCanCaptureCameraOut = false;
}

void BKRoomEvent::OnRoomSendLog() { BKDiagnosisInfo::shareInstance().ReportDiagonse(); }

void BKRoomEvent::OnUserUpdate(const UserInfo &user, UserUpdate flag)
{
    tell(&Delegate::didUpdateUserInfo, user, convertFromUserUpdateFlag(flag));
}

bool BKRoomEvent::OnSettingQueryNumber(Text key, std::int32_t &value)
{
    const bool isWidth = key == "save.video.width", isSize = isWidth || key == "save.video.height";
    std::optional<qint32> answer;
    if (const QSize size = videoSize(manager.cameraLandScape); isSize)
        answer = isWidth ? size.width() : size.height();
    // Bypasses the inherited tell, whose values are const, so that a listener can be given answer
    // itself to write into.
    manager.tell(&Delegate::querySettingsInfoKeyNumberValue, textOf(key), answer);
    // Without an answer, value stays as it was and the method returns false.
    value = answer.value_or(value);
    if (isSize)
        UC_LOG(Info, (isWidth ? "width" : "height") << "~~~~val:" << value);
    return answer.has_value();
}

void BKRoomEvent::OnSettingQueryString(Text key, std::string &value)
{
    // An unanswered key gets its own value back, except that bytes which are not UTF-8 come back
    // empty.
    QString answer = textOf(value);
    if (key == "app.platform")
        answer = "phone";
    else if (key == "app.version") // without it every launch by code or by parameters fails
        answer = QCoreApplication::applicationVersion();
    manager.tell(&Delegate::querySettingsInfoKeyStrValue, textOf(key), answer);
    value = answer.toStdString();
}

void BKRoomEvent::OnSettingSaveNumber(Text key, std::int32_t value)
{
    keep(keptNumbers, key, value);
    if (key == "training.user.my.role") {
        // value is tested as a set of role bits, so an organizer with further roles still counts.
        manager.isSelfOrgnizer = value & ROLE_ORGANIZER;
        UserDefaults::standard().set("isSelfOrgnizer", manager.isSelfOrgnizer);
        UserDefaults::standard().synchronize();
    }
    tell(&Delegate::saveSettingsInfoKeyNumberValue, key, value);
}

void BKRoomEvent::OnSettingSaveString(Text key, Text value)
{
    // Stored before the signal, so a listener that reads the user defaults finds the new value.
    keep(keptTexts, key, textOf(value));
    tell(&Delegate::saveSettingsInfoKeyStrValue, key, value);
}
