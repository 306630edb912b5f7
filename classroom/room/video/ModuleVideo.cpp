/*
 * Keeps track of which user's camera is on which channel, and runs the own camera, the displays
 * and the active video. Records from the server go through DoUpdateResource to WhenNewVideo and
 * WhenLostVideo, which keep sources and tell the application. The own camera takes a round trip:
 * OpenCamera only asks for a channel, and capture starts when that channel is announced. Between
 * the two isOpening is set; afterwards ownChannel holds the number, and 0 means there is none.
 * OnData parts commands from pictures: the former go to OnControl, the latter to the engine.
 */
#include "classroom/room/video/ModuleVideo.h"

#include "classroom/room/video/VideoEvent.h"

#include <cstring>

namespace {

// Types of the records shared by the room: the packed limits, the active user as a number in text,
// and the videos to be displayed in sync.
constexpr std::uint16_t limitsResource = 1, activeResource = 15, syncResource = 20;
// TellOrWait takes this in place of a roster entry, so a playback video is announced at once and
// does not wait for a user to join.
const UserInfo playbackUser{.userId = playbackUserId, .role = 32};

// What a camera can be started with. Anything else would be saved, and keep it from starting ever after.
bool isPossible(int width, int height, int frameRate)
{
    // The bounds hold for each side alone: 1920x1080 passes, 1080x1920 does not, for its height.
    // Zero is refused as well.
    return width > 0 && width <= 1920 && height > 0 && height <= 1080 && frameRate > 0 && frameRate <= 60;
}

} // namespace

// The session

void ModuleVideo::SetFeature()
{
    const Config &config = room.config;
    // StartCamera holds the saved size and rate down to these values, and takes qpType from here
    // in any case.
    limits = {.width = config.m_nMaxVideoWidth,
              .height = config.m_nMaxVideoHeight,
              .qpType = config.m_nVideoAlgorithm == 1 ? 2 : 3,
              .frameRate = config.m_nMaxVideoFps};
}

void ModuleVideo::OnRegisterConfirm(std::uint32_t result, const MeetingResources &records, IFileBlock *given)
{
    ModuleBase::OnRegisterConfirm(result, records, given);
    UC_LOG(Info,
           "ModuleVideo::OnRegisterConfirm, isReady = " << ready << ", server failover = " << failover
                                                        << " this=" << this);
    // Start tells of the videos already there, so those events reach the application ahead of
    // OnVideoJoinConfirm. The confirmation itself comes on failure too.
    if (IsReady())
        Start();
    room.sinks.Tell(&IVideoEvent::OnVideoJoinConfirm, IsReady());
}

void ModuleVideo::Start()
{
    if (!video.Init(OwnId(), session->GetUserID()))
        UC_LOG(Warn, "ModuleVideo::OnRegisterConfirm: m_video.InitEngine this=" << this);
    // Options are set after Init, which replaces the engine; set earlier, they would be gone with
    // the old one.
    video.SetOption(AV_ENGINE_VIDEO_AUTO_ADJUST, room.config.m_bAutoFps);
    OnHardDecoderChanged();
    if (!room.config.m_strLogoData.empty()) // it may have come before there was a module
        OnLogo();
    // The loop runs over a copy, since WhenNewVideo may remove a channel on the way. The sync
    // record is left for later: its channels can be turned into users only when sources is
    // complete.
    for (const MeetingResource &record : MeetingResources(resources.GetAll()))
        if (record.type != syncResource)
            DoUpdateResource({UT_ADD, record});
    // After a rejoin, whoever had a video before and has none now is reported as gone. With users
    // 7 and 9 before and only 7 now, 9 quits. The own user is left out, because OnUnRegister has
    // already told of him.
    for (const CVideoSourceMgr before = std::exchange(sourcesBefore, {}); const auto &source : before.GetAll())
        if (source.user != OwnId() && !sources.ChannelOf(source.user))
            room.sinks.Tell(&IVideoEvent::OnUserQuitVideo, source.user);
    WhenVideoSyncChanged();
    ExchangeLimits();
    // The wish is cleared as it is read, so one early OpenCamera opens the camera once.
    if (std::exchange(autoOpen, false))
        OpenCamera();
}

void ModuleVideo::ExchangeLimits()
{
    Config &config = room.config;
    // A record that exists wins over the own config; only a room without one gets ours.
    if (const auto record = resources.Find(limitsResource)) {
        config.m_nMaxVideoFps = std::int32_t(record->value >> 24);
        config.m_nMaxVideoWidth = record->value >> 12 & 0xFFF;
        config.m_nMaxVideoHeight = record->value & 0xFFF;
    } else if (IsReady()) {
        // The rate is in the top 8 bits, then 12 bits of width and 12 of height: 640x480 at 15
        // gives 0x0F2801E0. A side above 4095 would lose its upper bits.
        const std::uint32_t packed = std::uint32_t(config.m_nMaxVideoFps) << 24
            | (config.m_nMaxVideoWidth & 0xFFF) << 12 | (config.m_nMaxVideoHeight & 0xFFF);
        room.GetMeeting().UpdateResource({{UT_ADD, {.type = limitsResource, .value = packed}}});
    }
}

void ModuleVideo::OnUnRegister(std::uint32_t reason)
{
    UC_LOG(Info, "ModuleVideo::OnUnRegister, nReason = " << reason << " this=" << this);
    // Asked before the base class handles the end of the session. If this session never became
    // ready, sourcesBefore keeps the list from the earlier loss instead of an empty one.
    if (IsReady())
        sourcesBefore = std::exchange(sources, {});
    ModuleBase::OnUnRegister(reason);
    pendingUsers.clear();
    isOpening = false;
    // Cleared before StopCapture, so that a Stopped status coming from it finds no channel to
    // remove in a session that has ended.
    ownChannel = activeChannel = 0;
    activeUser = 0;
    if (isCameraRunning)
        room.sinks.Tell(&IVideoEvent::OnUserQuitVideo, OwnId());
    video.StopCapture();
}

// Which videos there are

void ModuleVideo::OnUpdateResource(const MeetingResourceUpdates &updates)
{
    ModuleBase::OnUpdateResource(updates);
    for (const MeetingResourceUpdate &update : updates)
        DoUpdateResource(update);
}

void ModuleVideo::DoUpdateResource(const MeetingResourceUpdate &update)
{
    const auto &[action, record] = update;
    // Nothing is lost by this: Start goes through all the records once the session is ready.
    if (!IsReady())
        return;
    if (record.type == syncResource && (action == UT_ADD || action == UT_MODIFY))
        return WhenVideoSyncChanged();
    const bool isPlayback = record.IsChannel(playbackChannel);
    if (!isPlayback && !IsCamera(record))
        return;
    // Playback goes under one fixed id, whoever owns the record.
    const UserId user = isPlayback ? playbackUserId : UserId(record.owner);
    // An added record may be a repeat, which WhenNewVideo sorts out. On removal the channel is
    // left first, and the video is dropped only if that succeeds.
    if (action == UT_ADD)
        WhenNewVideo(user, record.value);
    else if (action == UT_REMOVE && UpdateResource({UT_LEAVE_CHANNEL, record}))
        WhenLostVideo(user, record.value);
}

void ModuleVideo::WhenNewVideo(UserId user, std::uint32_t channel)
{
    UC_LOG(Info, "ModuleVideo::WhenNewVideo, user id: " << user << ", chan id: " << channel << " this=" << this);
    if (sources.ChannelOf(user) == channel)
        return;
    // It was closed meanwhile, or is left from before a rejoin, or another has made it: it switches no camera on.
    if (user == OwnId() && !std::exchange(isOpening, false)) {
        // The channel never enters sources, so the removal that follows is ignored by
        // WhenLostVideo.
        UpdateChannel(UT_REMOVE, user, channel);
        return;
    }
    sources.Add(user, channel);
    // Others are announced at once, the own video only when the camera has really started. On
    // failure StartCamera has already taken the entry out of sources.
    if (user != OwnId() || StartCamera(channel))
        TellOrWait(&IVideoEvent::OnUserJoinVideo, user);
}

void ModuleVideo::WhenLostVideo(UserId user, std::uint32_t channel)
{
    UC_LOG(Info, "ModuleVideo::WhenLostVideo, user id: " << user << ", chan id: " << channel << " this=" << this);
    // A late removal must not hit a newer channel: if the user has moved from 11 to 12, the end of
    // 11 changes nothing.
    if (sources.ChannelOf(user) != channel)
        return;
    sources.Remove(user);
    // The server has removed the channel already, so it is only forgotten here. Capture may go on;
    // its packets are dropped by OnSendVideoData, and StartCamera stops it before the next start.
    if (channel == ownChannel)
        ownChannel = 0;
    room.sinks.Tell(&IVideoEvent::OnUserQuitVideo, user);
}

void ModuleVideo::TellOrWait(void (IVideoEvent::*event)(const UserInfo &), UserId user)
{
    // A user missing from the roster goes into a set, so he waits once, however many events there
    // were.
    if (const UserInfo *const known = user == playbackUserId ? &playbackUser : room.users.Find(user))
        room.sinks.Tell(event, UserInfo(*known));
    else
        pendingUsers.insert(user);
}

void ModuleVideo::OnUserJoin(const UserInfo &user)
{
    // The answer is nonzero only for someone who was waiting, and he is taken out at the same
    // time, so he is told of once.
    if (pendingUsers.erase(user.userId))
        room.sinks.Tell(&IVideoEvent::OnVideoDisplay, user);
}

bool ModuleVideo::UpdateChannel(std::uint32_t action, UserId user, std::uint32_t channel)
{
    // User 42 gets "VIDEO_42". IsCamera knows cameras by this prefix, so both must change
    // together.
    const std::string name = std::string(cameraPrefix) + std::to_string(std::uint64_t(user));
    return UpdateResource({action, {RESOURCE_CHANNEL, name, std::uint64_t(user), channel}});
}

// The own camera

bool ModuleVideo::OpenCamera()
{
    UC_LOG(Info, "ModuleVideo::OpenCamera this=" << this);
    if (!IsReady()) {
        autoOpen = true;
        return true;
    }
    // Keeps the own user to one channel: neither a second request under way nor a second channel
    // beside an open one.
    if (!hasCamera || isOpening || ownChannel)
        return false;
    // The channel is 0 because its number is not known yet; WhenNewVideo receives it with the
    // announced record.
    isOpening = UpdateChannel(UT_ADD, OwnId(), 0);
    return isOpening;
}

bool ModuleVideo::CloseCamera()
{
    UC_LOG(Info, "ModuleVideo::CloseCamera this=" << this);
    // With isOpening cleared, a channel that is announced after this is given back by
    // WhenNewVideo. The channel goes before the capture, so a Stopped status finds nothing left to
    // remove.
    autoOpen = isOpening = false;
    DestroyOwnChannel();
    video.StopCapture();
    return true;
}

void ModuleVideo::OnDeviceControl(ControlOperation operation)
{
    if (operation == CONTROL_OPEN_CAMERA)
        OpenCamera();
    else if (operation == CONTROL_CLOSE_CAMERA)
        CloseCamera();
}

bool ModuleVideo::StartCamera(std::uint32_t channel)
{
    video.StopCapture(); // one that has outlived its channel
    // Set after the stop, or a Stopped status would give the new channel back; set before the
    // start, because OnSendVideoData drops packets without it.
    ownChannel = channel;
    CaptureParam param = video.GetCurrentVideoParam();
    param.qpType = limits.qpType;
    // Each side is cut alone: a saved 1280x360 under limits of 640x480 becomes 640x360. A width of
    // 352 is exempt.
    if (param.width != 352) {
        param.width = std::min(param.width, limits.width);
        param.height = std::min(param.height, limits.height);
    }
    // A limit of 0 means none; applied, it would bring the rate down to 0.
    if (limits.frameRate > 0)
        param.frameRate = std::min(param.frameRate, limits.frameRate);
    // The application may have closed it while it started.
    if (video.StartCapture(param) && ownChannel)
        return true;
    DestroyOwnChannel();
    video.StopCapture();
    sources.Remove(OwnId());
    return false;
}

void ModuleVideo::DestroyOwnChannel()
{
    // ownChannel is 0 before the request is made, so closing by several paths removes the channel
    // once.
    if (ownChannel)
        UpdateChannel(UT_REMOVE, OwnId(), std::exchange(ownChannel, 0));
}

void ModuleVideo::OnVideoCameraDeviceStatus(CameraStatus status)
{
    UC_LOG(Info, "ModuleVideo::OnVideoCameraDeviceStatus, wStatus = " << int(status) << " this=" << this);
    if (status == CameraStatus::Started) {
        isCameraRunning = true;
        room.SetDeviceStatus(STATUS_CAMERA_OPEN, true);
        return room.sinks.Tell(&IVideoEvent::OnCameraOpened);
    }
    if (status == CameraStatus::Stopped)
        return WhenCameraClosed();
    // Any status left here but Present counts as no camera. A pending request is then dropped too,
    // so its channel is given back when it comes.
    hasCamera = status == CameraStatus::Present;
    if (!hasCamera) {
        isOpening = false;
        WhenCameraClosed();
    }
    room.SetDeviceStatus(STATUS_CAMERA_AVAILABLE, hasCamera);
    room.sinks.Tell(&IVideoEvent::OnCameraAvailable, hasCamera);
}

void ModuleVideo::WhenCameraClosed()
{
    isCameraRunning = false;
    DestroyOwnChannel();
    room.SetDeviceStatus(STATUS_CAMERA_OPEN, false);
    room.sinks.Tell(&IVideoEvent::OnCameraClosed);
    // The own video can no longer be active, and the application hears so while the session
    // stands.
    if (IsReady())
        OnVideoActived(room.users.own, false);
}

int ModuleVideo::OnSendVideoData(VideoDataType type, const CDataPackage &packet)
{
    // Packets without a channel are dropped with UC_OK, so the engine does not take them for a
    // failed send.
    return ownChannel ? SendData(ownChannel, type, packet.FlattenPackage()) : UC_OK;
}

void ModuleVideo::OnChannelSubscribe(bool noSubscriber, std::uint32_t channel)
{
    // A newcomer cannot decode until a key frame arrives, so one is made for him, with the
    // sequence header.
    if (!noSubscriber && channel == ownChannel)
        video.ForceKeyFrame(true);
}

// Displaying

bool ModuleVideo::DisplayVideo(UserId user)
{
    UC_LOG(Info, "ModuleVideo::DisplayVideo, id: " << user << " this=" << this);
    if (!IsReady())
        return false;
    // The own picture is rendered without joining a channel. For others, 0 means there is no video
    // to show.
    if (user != OwnId()) {
        const std::uint32_t channel = sources.ChannelOf(user);
        if (!channel || !UpdateChannel(UT_JOIN_CHANNEL, user, channel))
            return false;
        sources.SetSubcribeInfo(user, true);
    }
    video.StartRender(user);
    TellOrWait(&IVideoEvent::OnVideoDisplay, user);
    return true;
}

bool ModuleVideo::UndisplayVideo(UserId user)
{
    UC_LOG(Info, "ModuleVideo::UndisplayVideo, user id: " << user << " this=" << this);
    if (const std::uint32_t channel = sources.ChannelOf(user); user != OwnId() && !channel)
        UC_LOG(Warn, "ModuleVideo::UndisplayVideo, can not find video chan this=" << this);
    else if (user != OwnId() && UpdateChannel(UT_LEAVE_CHANNEL, user, channel))
        sources.SetSubcribeInfo(user, false);
    // Reached even when the channel is gone, so a display whose video has ended can still be
    // cleared.
    video.StopRender(user);
    room.sinks.Tell(&IVideoEvent::OnVideoUndisplay, user);
    return true;
}

// The text of the resource: the flag, then the channels of four bytes each.
bool ModuleVideo::SetAutoSync(bool isOn)
{
    // Set before the record goes out, so that WhenVideoSyncChanged finds no change when it comes
    // back. With two subscribed channels the text is 1 + 2 * 4 = 9 bytes; switched off, it is a
    // single zero byte.
    m_bVideoAutoSync = isOn;
    std::string text(1, char(isOn));
    for (const auto &source : sources.GetAll())
        if (isOn && source.isSubscribed)
            text.append(reinterpret_cast<const char *>(&source.channel), sizeof source.channel);
    return resources.SetText(syncResource, text, 0);
}

void ModuleVideo::WhenVideoSyncChanged()
{
    const std::string text = resources.Find(syncResource).value_or(MeetingResource()).extra;
    // The first text seen is told whatever its flag; later ones only if the flag differs, so a new
    // list under the same flag passes silently. An empty text does not count as seen.
    if (text.empty() || (std::exchange(room.config.isVideoSyncSeen, true) && bool(text[0]) == m_bVideoAutoSync))
        return;
    m_bVideoAutoSync = text[0];
    if (m_bVideoAutoSync)
        pendingUsers.clear();
    std::vector<UserId> users;
    std::uint32_t channel = 0;
    // A text of 9 bytes is read at 1 and 5; a rest shorter than four bytes is ignored. Channels
    // without a known user are skipped, and with sync off the list stays empty.
    for (std::size_t at = 1; m_bVideoAutoSync && at + sizeof channel <= text.size(); at += sizeof channel) {
        std::memcpy(&channel, &text[at], sizeof channel);
        if (const UserId user = sources.UserOf(channel))
            users.push_back(user);
    }
    room.sinks.Tell(&IVideoEvent::OnVideoSyncChanged, m_bVideoAutoSync, users);
}

// The active video

bool ModuleVideo::Active(UserId user, bool isActive)
{
    UC_LOG(Info, "ModuleVideo::Active, userid: " << user << ", active: " << isActive << " this=" << this);
    const std::uint32_t channel = sources.ChannelOf(user);
    if (!channel)
        return false;
    // The notice goes out twice, differing only in its last field. A failed send ends here, before
    // the record is changed.
    for (const bool last : {true, false})
        if (SendControl(CUcAvModuleAvActiveNotify_rqst{channel, isActive, last}) != UC_OK)
            return false;
    resources.SetNumberText(activeResource, isActive ? std::uint64_t(user) : 0, noId);
    // On switching off, activeUser stays: WhenActiveChange takes from it whose video has ended.
    if (isActive)
        activeUser = user;
    return true;
}

void ModuleVideo::WhenActiveChange(std::uint32_t channel, bool isActive)
{
    UC_LOG(Info, "ModuleVideo::WhenActiveChange, chan id: " << channel << ", active: " << isActive << " this=" << this);
    if (!channel)
        return;
    if (isActive || channel == activeChannel)
        activeChannel = isActive ? channel : 0;
    if (isActive && channel == ownChannel)
        video.ForceKeyFrame(false);
    const UserId user = isActive ? sources.UserOf(channel) : activeUser;
    activeUser = isActive ? user : 0;
    if (const UserInfo *const known = user ? room.users.Find(user) : nullptr)
        OnVideoActived(*known, isActive);
}

// Only one video is the active one.
void ModuleVideo::OnVideoActived(UserInfo user, bool isActive)
{
    // Another user's video becoming active clears the own status.
    room.SetDeviceStatus(STATUS_VIDEO_ACTIVE, isActive && user.userId == OwnId());
    room.sinks.Tell(&IVideoEvent::OnVideoActive, user, isActive);
}

// What modules and the server tell each other

int ModuleVideo::SetParam(UserId user, int width, int height, int frameRate, int qpType)
{
    UC_LOG(Info,
           "ModuleVideo::SetParam, user id = " << user << ", wid = " << width << ", hei = " << height
                                               << ", fps = " << frameRate << ", qpType = " << qpType);
    // The rate takes the low 8 bits, qpType those above: 15 and 3 give 783, which On splits again.
    return SendControl(CUcAvModuleVideoParamForce{sources.ChannelOf(user), std::uint16_t(width), std::uint16_t(height),
                                                  std::uint32_t(qpType) << 8 | std::uint8_t(frameRate)});
}

int ModuleVideo::SendControl(UnitView unit)
{
    CDataPackage package;
    const int result = Encode(unit, package);
    // Everybody gets the command, and the receiver decides whether it is meant for him. If
    // encoding fails, nothing is sent and its error is returned.
    return result == UC_OK ? SendData(m_defChan4All, DATA_CODED, package.FlattenPackage(), true) : result;
}

void ModuleVideo::OnData(std::uint32_t flags, UserId sender, std::string_view data)
{
    if (IsCommand(flags))
        OnControl(sender, data);
    else
        video.OnRecvVideoData(VideoDataType(KindOf(flags)), sender ? sender : playbackUserId, data);
}

void ModuleVideo::OnControl(UserId sender, std::string_view data)
{
    CDataPackage package = CDataPackage::Wrap(data);
    CUcAvModulePduBase pdu;
    if (CUcAvModulePduBase::DecodePdu(package, pdu) != UC_OK || !pdu) {
        UC_LOG(Error, "Video.ModuleImpl.OnReceiveData: Error to create pdu ! this=" << this);
        return;
    }
    // Handled ahead of the check for staff, because On also obeys the own user. The commands below
    // are taken from staff alone.
    pdu.Dispatch<CUcAvModuleVideoParamForce>([&](const auto &order) { On(sender, order); });
    if (!room.MayOrder(sender))
        return;
    pdu.Dispatch<CUcAvModuleForceKeyFrame>([&](const auto &) { video.ForceKeyFrame(false); });
    pdu.Dispatch<CUcAvModulePduAvBroadNotify, CUcAvModulePduAvRecordNotify>([&](const auto &notice) {
        if (notice.flag && activeChannel == ownChannel)
            video.ForceKeyFrame(notice.type == CUcAvModulePduAvBroadNotify::type);
    });
    pdu.Dispatch<CUcAvModuleAvActiveNotify, CUcAvModuleAvActiveNotify_appsvr>(
        [&](const auto &notice) { WhenActiveChange(notice.channelId, notice.active); });
}

void ModuleVideo::On(UserId sender, const CUcAvModuleVideoParamForce &order)
{
    const int frameRate = order.rateAndQuantiser & 0xFF;
    // The order reaches the whole room, so it must name the own channel, come from the own user or
    // staff, and be possible for a camera.
    if (sources.UserOf(order.channelId) != OwnId() || !(sender == OwnId() || room.MayOrder(sender))
        || !isPossible(order.width, order.height, frameRate))
        return;
    video.SetVideoParam(OwnId(), order.width, order.height, frameRate, int(order.rateAndQuantiser >> 8));
    if (!ownChannel) // closed by the application while it started anew
        video.StopCapture();
}
