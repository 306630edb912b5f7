#pragma once

#include "classroom/conference/services/HongBao.h"
#include "classroom/room/base/UserInfo.h"

/// Of the broadcast and of the recording. Other values arrive too, and count as running.
enum STATE : std::uint8_t { STATE_NONE, STATE_STARTED, STATE_STOPPED, STATE_PAUSED };
constexpr bool IsRunning(STATE state) { return state != STATE_NONE && state != STATE_STOPPED; }

enum UserUpdate : int { UPDATE_ROSTER, UPDATE_ROLE, UPDATE_PRIVILEGE, UPDATE_STATUS, UPDATE_ORDER };
enum LeaveReason : int { LEAVE_OWN, LEAVE_EJECTED, LEAVE_TIME_UP, LEAVE_CLOSED, LEAVE_EJECTED_EX };

/// What the room tells the application, on the main thread. Any of these calls may leave the room or release the
/// routine.
class IRoomEvent
{
public:
    virtual void OnRoomConnect(bool /*isLaunched*/) {}
    /// 0 is success, also after each OnRoomReconnecting. Any other result is final.
    virtual void OnRoomJoinConfirm(int /*result*/, UserId /*own*/, bool /*isServerRebooted*/) {}
    virtual void OnRoomLeaveIndication(LeaveReason) {}
    virtual void OnRoomReconnecting() {}
    virtual void OnRoomLock(bool) {}
    virtual void OnRoomPublish(STATE) {}
    virtual void OnRoomRecord(STATE) {}
    virtual void OnRoomData(const std::string & /*key*/, std::int64_t /*value*/) {}
    virtual void OnUserJoin(const UserInfo &) {}
    virtual void OnUserUpdate(const UserInfo &, UserUpdate) {}
    virtual void OnUserLeave(UserId) {}
    virtual void OnRoomBroadcastMsg(const std::string & /*notice*/) {}
    virtual void OnRollcall(std::int32_t /*seconds*/) {}
    virtual void OnRollcallAck(UserId) {}
    virtual void OnHandUp(UserId, const std::string & /*extraData*/) {}
    virtual void OnHandDown(UserId) {}
    virtual void OnRoomSendLog() {}
    virtual void OnTelSysStatus(bool /*canCall*/) {}
    virtual void OnTelCallStatus(const std::string & /*number*/, std::uint32_t /*status*/, std::uint32_t /*callStatus*/)
    {
    }

    /// The engine's settings are kept by the application. False for a number that it does not have.
    virtual bool OnSettingQueryNumber(const std::string & /*key*/, std::int32_t & /*value*/) { return false; }
    virtual void OnSettingQueryString(const std::string & /*key*/, std::string & /*value*/) {}
    virtual void OnSettingSaveNumber(const std::string & /*key*/, std::int32_t /*value*/) {}
    virtual void OnSettingSaveString(const std::string & /*key*/, const std::string & /*value*/) {}

    /// In place of OnRoomConnect, when the service does not admit this version.
    virtual void OnUpgradeNotify(const std::string & /*url*/) {}
    virtual void OnNetworkReport(std::uint32_t /*level*/) {}
    virtual void OnMeetingOptionReport(std::uint32_t /*sendBandwidth*/, std::uint32_t /*receiveBandwidth*/) {}
    virtual void OnLottery(int /*command*/, const std::string & /*winners*/) {}
    virtual void OnRoomWebLayoutChange(std::int32_t) {}
    virtual void OnRoomWebHasUserQuantity(bool) {}
    virtual void OnRoomWebHasUserlist(bool) {}

protected:
    ~IRoomEvent() = default;
};

class IHongbaoEvent
{
public:
    virtual void OnHongbaoCreate(int /*result*/, const std::string & /*id*/) {}
    virtual void OnHongbaoGrab(int /*result*/, const std::string & /*id*/, std::uint32_t /*amount*/) {}
    virtual void OnHongbaoQueryList(const std::vector<CHongbaoInfo> &) {}
    virtual void OnHongbaoQueryGrabList(const std::string & /*id*/, const std::vector<CGrabInfo> &) {}
    virtual void OnHongbaoQuerySelfGrabList(const std::vector<CUserGrabInfo> &) {}
    virtual void OnHongbaoQueryBalance(bool /*ok*/, std::uint32_t /*balance*/) {}
    virtual void OnHongbaoComing(const CHongbaoInfo &) {}
    virtual void OnHongbaoGrabbed(const std::string & /*id*/, const CGrabInfo &, std::int32_t /*type*/) {}
    virtual void OnQueryTipTotalAmount(int /*result*/, std::uint32_t /*amount*/) {}
    virtual void OnQueryTipTopList(int /*result*/, const std::vector<TipEntry> &) {}
    virtual void OnTipNotify(const TipEntry &, std::uint32_t /*total*/) {}

protected:
    ~IHongbaoEvent() = default;
};
