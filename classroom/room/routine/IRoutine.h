#pragma once

#include "classroom/room/launch/WebLaunchParser.h"
#include "classroom/room/routine/AllModuleOperations.h"
#include "classroom/room/routine/RoomImpl.h"

/// The application's one door to the live classroom: set the sinks, launch, and join at OnRoomConnect. All of it is for
/// the thread that beats the heart. True means that the request is on its way; what comes of it, the sinks tell.
class IRoutine final : public AllModuleOperations
{
public:
    using Text = const std::string &;

    /// The sinks must live until RoutineRelease.
    void SetRoomEvent(IRoomEvent *sink) { room.sinks.Set(sink); }
    void SetChatEvent(IChatEvent *sink) { room.sinks.Set(sink); }
    void SetDocEvent(IDocEvent *sink) { room.sinks.Set(sink); }
    void SetAudioEvent(IAudioEvent *sink) { room.sinks.Set(sink); }
    void SetLodEvent(ILodEvent *sink) { room.sinks.Set(sink); }
    void SetVideoEvent(IVideoEvent *sink) { room.sinks.Set(sink); }
    void SetVoteEvent(IVoteEvent *sink) { room.sinks.Set(sink); }
    void SetFtEvent(IFtEvent *sink) { room.sinks.Set(sink); }
    void SetAsEvent(IAsEvent *sink) { room.sinks.Set(sink); }
    void SetQaEvent(IQaEvent *sink) { room.sinks.Set(sink); }
    void SetHongbaoEvent(IHongbaoEvent *sink) { room.sinks.Set(sink); }

    // Coming and going
    bool LaunchWithCode(Text code) { return launch.ParseWithLaunchCode(code); }
    bool LaunchWithINI(Text ini) { return launch.ParseWithINI(ini); }
    bool LaunchWithParam(Text api, std::uint64_t siteId, Text eventId, std::uint64_t userId)
    {
        return launch.ParseWithLaunchParam(api, siteId, eventId, userId);
    }
    void SetOverrideConfig(const ConfigOverride &own) { room.config.m_pOverride = own; }
    bool RoomJoin() { return room.JoinRoom(); }
    bool RoomLeave(bool terminate) { return room.LeaveRoom(terminate); }

    // The lesson
    bool RoomLock(bool lock) { return room.GetMeeting().Lock(lock) == UC_OK; }
    bool RoomPublish(STATE state) { return room.broadcast.Publish(state); }
    bool RoomRecord(STATE state) { return room.broadcast.Record(state); }
    std::uint32_t RoomGetRunningTime() const { return room.broadcast.GetRunningTime(); }
    bool RoomSetData(Text key, std::int64_t value) { return room.GetMeeting().SetUserDataValue(key, value) == UC_OK; }
    bool RoomPublishNotifyMsg(Text text, bool isMarked) { return room.messages.PublishNotifyMsg(text, isMarked); }
    bool RoomRollcall(std::int32_t seconds) { return room.rollcall.Call(seconds); }
    bool RoomRollcallAck() { return room.rollcall.Answer(); }
    bool RoomSaveRollcallResult() { return room.rollcall.SaveResult(); }
    std::int64_t RoomDetectToken() const { return room.messages.DetectToken(); }
    bool RoomGetToken(std::uint8_t value) { return room.messages.GetToken(value); }
    bool RoomReleaseToken() { return room.messages.ReleaseToken(); }
    bool DocRemoteOpen(Text path) { return room.services.UploadDocument(path); }

    // Users. For the microphone that is closed, the user 0 is everybody.
    const UserInfo *UserQueryById(UserId user) { return room.users.Find(user); }
    const UserInfo &UserQueryMyInfo() const { return room.users.own; }
    bool RoomUpdateUserInfo(UserId user, Text name, Text extra)
    {
        return room.roster.UpdateUserInfo(user, name, extra);
    }
    bool RoomGrantHost(UserId user) { return room.roster.GrantRole(user, ROLE_ORGANIZER); }
    bool RoomGrantPresentor(UserId user) { return room.roster.GrantRole(user, ROLE_PRESENTER); }
    bool PrvgLoad(Text xml) { return room.privileges.Load(xml); }
    bool RoomHandup(Text /*extraData*/) { return room.messages.HandUp(); }
    bool RoomHanddown(bool ofAll) { return room.messages.HandDown(ofAll); }
    bool RoomActivateUserMic(UserId user) { return Ask(user, CONTROL_OPEN_MIC); }
    bool RoomInactivateUserMic(UserId user) { return Ask(user, CONTROL_CLOSE_MIC); }
    bool RoomActivateUserCamera(UserId user) { return Ask(user, CONTROL_OPEN_CAMERA); }
    bool RoomInactivateUserCamera(UserId user) { return Ask(user, CONTROL_CLOSE_CAMERA); }
    bool RoomControlUserSwitch(UserId user, bool inOrder)
    {
        return Ask(user, inOrder ? CONTROL_PUT_IN_ORDER : CONTROL_TAKE_OUT_OF_ORDER);
    }
    bool RoomEjectUser(UserId user, bool extended) { return Ask(user, extended ? CONTROL_EJECT_EX : CONTROL_EJECT); }
    bool ChatEnableUser(UserId user, bool allow) { return Ask(user, allow ? CONTROL_ALLOW_CHAT : CONTROL_FORBID_CHAT); }

    // Those in a browser
    bool RoomAskUserUseClient(UserId user) { return Ask(user, CONTROL_USE_CLIENT); }
    bool RoomInviteUserMic(UserId user, bool close)
    {
        return Ask(user, close ? CONTROL_CLOSE_WEB_MIC : CONTROL_INVITE_WEB_MIC);
    }
    bool RoomSetWebLayout(std::int32_t layout) { return room.switches.Set(RoomSwitches::WebLayout, layout); }
    bool RoomPushUserQuantity2Web(bool push) { return room.switches.Set(RoomSwitches::PushUserQuantity, push); }
    bool RoomPushUserList2Web(bool push) { return room.switches.Set(RoomSwitches::PushUserList, push); }
    bool RoomSetFakeUserBaseQuantity(std::uint32_t count)
    {
        return room.switches.Set(RoomSwitches::FakeUserBaseQuantity, count);
    }
    std::uint32_t RoomGetFakeUserBaseQuantity() const
    {
        return room.resources.GetValue(RoomSwitches::FakeUserBaseQuantity);
    }

    // Data centres and the telephone
    const std::vector<IdcEntry> &RoomGetIDCList() const { return room.config.m_idcList; }
    std::string RoomGetCurrentIDC() const;
    bool RoomSetCurrentIDC(Text id) { return room.GetMeeting().SetISPNet(id) == UC_OK; }
    bool RoomCallPhone(Text number) { return room.GetMeeting().InvitePhone(number, 0, "") == UC_OK; }
    bool RoomCancelCallPhone(Text number) { return room.GetMeeting().CancelPhone(number) == UC_OK; }

    // Red envelopes. The first two answer the new one's id, or an empty text.
    std::string HongbaoCreateRandom(std::uint32_t total, std::uint32_t count, std::uint32_t timeLimit, bool fixed,
                                    Text comment)
    {
        return room.services.CreateHongbao(&IHongBao::CreateHongbao, total, count, timeLimit, fixed, comment);
    }
    std::string HongbaoCreateForUser(std::uint32_t total, std::uint32_t timeLimit, UserId user, Text name, Text comment)
    {
        return room.services.CreateHongbao(&IHongBao::CreateHongbaoToUser, total, timeLimit, user, name, comment);
    }
    bool HongbaoGrab(Text id) { return room.services.Hongbao(&IHongBao::GrabHongbao, id); }
    bool HongbaoQueryGrabList(Text id) { return room.services.Hongbao(&IHongBao::QueryHongbaoGrabLog, id); }
    bool HongbaoQueryList() { return room.services.Hongbao(&IHongBao::QueryHongbaoList); }
    bool HongbaoQueryMyGrabList() { return room.services.Hongbao(&IHongBao::QueryUserGrabLog); }
    bool HongbaoQueryBalance() { return room.services.Hongbao(&IHongBao::QueryBalance); }
    bool HongbaoQueryTipTotalAmount() { return room.services.Hongbao(&IHongBao::QueryTipTotalAmount); }
    bool HongbaoQueryTipTopList(std::uint32_t most) { return room.services.Hongbao(&IHongBao::QueryTipTopList, most); }

    /// For the modules' operations, and for tests that play a hostile peer.
    virtual RoomBase &GetRoom() final { return room; }

private:
    friend void RoutineRelease();

    bool Ask(UserId user, ControlOperation operation) { return room.messages.ControlUser(operation, user); }

    RoomImpl room;
    WebLaunchParser launch{room.config, room.sinks};
};

/// The routine of this process, made on first use. The first call starts the engine, with the caller as its main
/// thread.
IRoutine *RoutineInstance();
/// Ends the lesson without leaving it; only the configuration stays. The sinks hear nothing after this call. From
/// within one of their calls, the modules and their devices go at the end of the heartbeat, or with the next one.
void RoutineRelease();
/// To be called every 20 ms.
inline int RoutineHeartBeat() { return HeartBeat(); }
/// From 0, errors, to 3; any other changes nothing.
void RoutineSetLogLevel(int level);
/// Videos and shared desktops then come as H.264. It may be set before there is a routine, and outlasts it.
void RoutineSetHardDecoder(bool isOn);
/// For a system that has to wake its speaker. Here there is nothing to do.
inline void RoutineActivateSpeaker() {}
