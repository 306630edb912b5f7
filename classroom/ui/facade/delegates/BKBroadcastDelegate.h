#pragma once

#include "classroom/ui/facade/records/BKUserInfo.h"
#include "classroom/ui/facade/records/roomRecords.h"
#include "classroom/ui/launch/BKConnectInfo.h"
#include "media/H264Encoder.h"
#include "platform/device/OpenDevice.h"

#include <QObject>

/// What happens to the room as a whole.
class BKBroadcastDelegate : public QObject
{
    Q_OBJECT

signals:
    /// After Success, join.
    void didReceiveBroadcastConnectResult(BKConnectResult result);
    /// 0 is success, also after each reconnection; 1 to 8 are refusals.
    void didReceiveBroadcastJoinResult(int result, qint64 selfUserID, bool rootSeverRebooted);
    void didSelfLeaveBroadcastFor(BKLeaveReason reason);
    void broadcastManagerWillStartReconnect();
    /// In place of a connect result, when the service does not admit this version.
    void upgradedAppDownLoadUrl(const QString &url);
    void networkStatus(quint8 level);
    /// The microphone, speaker or camera is missing or has gone. The reason is in words for the student.
    void didLoseDevice(device::Kind kind, const QString &reason);

    void didSetLocked(bool locked);
    void didSetStatus(BKBroadcastStatus status);
    void didSetRecordingStatus(BKBroadcastStatus status);
    void didReceiveBroadcastInfoKey(const QString &key, qint64 value);
    void broadcastMessage(const QString &notice);
    void lotteryActionType(int type, const QString &userNames);

    /// Also for the own user.
    void didReceiveOtherUser(const BKUserInfo &user);
    void didUpdateUserInfo(const BKUserInfo &user, BKUserUpdate updateFlag);
    void didLoseOtherUser(qint64 userID);
    void checkinRequestCountingDownFrom(int seconds);
    void checkinRequestResponsedUser(qint64 userID);
    void handUpUser(qint64 userID, const QString &extraData);
    void handDownUser(qint64 userID);

    /// The engine's settings. A listener may change what comes by reference; without a number the engine takes its own.
    void querySettingsInfoKeyStrValue(const QString &key, QString &value);
    void querySettingsInfoKeyNumberValue(const QString &key, std::optional<qint32> &value);
    void saveSettingsInfoKeyStrValue(const QString &key, const QString &value);
    void saveSettingsInfoKeyNumberValue(const QString &key, qint32 value);
    void didSetupCustomBitRate(media::H264Encoder::Settings &settings);
};
