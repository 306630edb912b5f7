#pragma once

#include "classroom/conference/units/AvModuleUnits.h"
#include "classroom/room/base/ModuleBase.h"
#include "classroom/room/video/VideoEngine.h"
#include "classroom/room/video/VideoSourceMgr.h"

#include <set>

/// The cameras of the room, each on a channel of its own: which there are, which are displayed, which is the active
/// one, and when the own one runs.
class ModuleVideo final : public ModuleBase, private VideoEngineOwner
{
public:
    static constexpr SessionType sessionType = SESSION_VIDEO;
    using ModuleBase::ModuleBase;

    /// The camera starts when the server has announced its channel. Before the session is ready it answers true, and
    /// opens then. A lost or left room closes the camera.
    bool OpenCamera();
    bool CloseCamera();
    bool DisplayVideo(UserId user);
    bool UndisplayVideo(UserId user);
    bool Active(UserId user, bool isActive);
    /// Whether the others are to display what this user does.
    bool SetAutoSync(bool isOn);
    /// 0 when it is sent. Users obey the staff, and themselves.
    int SetParam(UserId user, int width, int height, int frameRate, int qpType);
    void OnHardDecoderChanged() { video.SetOption(AV_ENGINE_VIDEO_HARD_DECODER, room.config.hasHardDecoder); }

    void SetFeature() override;
    void OnRegisterConfirm(std::uint32_t result, const MeetingResources &records, IFileBlock *given) override;
    void OnUnRegister(std::uint32_t reason) override;
    void OnUpdateResource(const MeetingResourceUpdates &updates) override;
    void OnData(std::uint32_t flags, UserId sender, std::string_view data) override;
    void OnChannelSubscribe(bool noSubscriber, std::uint32_t channel) override;
    void OnUserJoin(const UserInfo &user) override;
    void OnUserLeave(UserId user) override { pendingUsers.erase(user); }
    void OnKeyFrameWanted() override { video.ForceKeyFrame(false); }
    void OnDeviceControl(ControlOperation operation) override;
    void OnLogo() override { room.sinks.SettingSaveString("video.logo.data.png", room.config.m_strLogoData); }
    void OnRelease() override { video.DismissCamera(); }

    static constexpr std::string_view cameraPrefix = "VIDEO_", playbackChannel = "V_LIVE_ON_DEMAND";

    CVideoEngine video{room.sinks, *this};

private:
    int OnSendVideoData(VideoDataType type, const CDataPackage &packet) override;
    void OnVideoCameraDeviceStatus(CameraStatus status) override;

    void Start();
    void ExchangeLimits();
    void DoUpdateResource(const MeetingResourceUpdate &update);
    void WhenNewVideo(UserId user, std::uint32_t channel);
    void WhenLostVideo(UserId user, std::uint32_t channel);
    void WhenVideoSyncChanged();
    void WhenActiveChange(std::uint32_t channel, bool isActive);
    void OnVideoActived(UserInfo user, bool isActive);
    void TellOrWait(void (IVideoEvent::*event)(const UserInfo &), UserId user);

    bool StartCamera(std::uint32_t channel);
    void WhenCameraClosed();
    bool UpdateChannel(std::uint32_t action, UserId user, std::uint32_t channel);
    void DestroyOwnChannel();

    int SendControl(UnitView unit);
    void OnControl(UserId sender, std::string_view data);
    void On(UserId sender, const CUcAvModuleVideoParamForce &order);

    /// All that an attendee has is his camera.
    bool IsForStaff(const MeetingResource &record) const override { return !IsCamera(record); }
    [[nodiscard]] static bool IsCamera(const MeetingResource &record)
    {
        return record.type == RESOURCE_CHANNEL && record.description.starts_with(cameraPrefix);
    }
    [[nodiscard]] UserId OwnId() const { return room.users.own.userId; }

    CaptureParam limits;
    CVideoSourceMgr sources;
    CVideoSourceMgr sourcesBefore; // the session was lost
    std::set<UserId> pendingUsers; // with a video, but not in the roster yet
    std::uint32_t ownChannel = 0, activeChannel = 0;
    UserId activeUser = 0;
    bool hasCamera = false, autoOpen = false, isOpening = false, isCameraRunning = false, m_bVideoAutoSync = false;
};
