#pragma once

#include "classroom/ui/facade/BKEvent.h"

/// Tells what happens to the room, and keeps the engine's settings.
class BKRoomEvent final : public IRoomEvent, BKEvent<BKBroadcastDelegate>
{
public:
    explicit BKRoomEvent(BKBroadcastManager &manager);

    /// Removes what the rooms have kept of themselves and of who was there.
    static void forgetSettings();

private:
    void OnRoomConnect(bool isLaunched) override;
    void OnRoomJoinConfirm(int result, UserId own, bool isServerRebooted) override;
    void OnRoomLeaveIndication(LeaveReason reason) override;
    void OnRoomReconnecting() override;
    void OnUpgradeNotify(Text url) override { tell(&Delegate::upgradedAppDownLoadUrl, url); }
    void OnNetworkReport(std::uint32_t level) override { tell(&Delegate::networkStatus, quint8(level)); }

    void OnRoomLock(bool locked) override { tell(&Delegate::didSetLocked, locked); }
    void OnRoomPublish(STATE state) override { tell(&Delegate::didSetStatus, state); }
    void OnRoomRecord(STATE state) override { tell(&Delegate::didSetRecordingStatus, state); }
    void OnRoomData(Text key, std::int64_t value) override { tell(&Delegate::didReceiveBroadcastInfoKey, key, value); }
    void OnRoomBroadcastMsg(Text notice) override { tell(&Delegate::broadcastMessage, notice); }
    void OnLottery(int command, Text winners) override { tell(&Delegate::lotteryActionType, command, winners); }
    void OnRoomSendLog() override;

    void OnUserJoin(const UserInfo &user) override { tell(&Delegate::didReceiveOtherUser, user); }
    void OnUserUpdate(const UserInfo &user, UserUpdate flag) override;
    void OnUserLeave(UserId user) override { tell(&Delegate::didLoseOtherUser, user); }
    void OnRollcall(std::int32_t seconds) override { tell(&Delegate::checkinRequestCountingDownFrom, seconds); }
    void OnRollcallAck(UserId user) override { tell(&Delegate::checkinRequestResponsedUser, user); }
    void OnHandUp(UserId user, Text extraData) override { tell(&Delegate::handUpUser, user, extraData); }
    void OnHandDown(UserId user) override { tell(&Delegate::handDownUser, user); }

    bool OnSettingQueryNumber(Text key, std::int32_t &value) override;
    void OnSettingQueryString(Text key, std::string &value) override;
    void OnSettingSaveNumber(Text key, std::int32_t value) override;
    void OnSettingSaveString(Text key, Text value) override;
};
