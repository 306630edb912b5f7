/*
 * Stands between the video module and the media engine: it creates the engine, passes calls on,
 * and owns a renderer for each displayed user. Init has to come first, and each Init starts over
 * with a new engine and no renderers. The engine calls back for devices and settings, and its
 * packets and camera statuses go on to the owner. Size and rate are kept in the application's
 * settings, from where the next start of the camera reads them.
 */
#include "classroom/room/video/VideoEngine.h"

#include "classroom/base/LogWrapper.h"
#include "classroom/media/engines.h"
#include "classroom/room/video/hostCameras.h"

namespace {

// Read and written under the same keys; a renamed key would lose what users have saved.
constexpr auto widthKey = "save.video.width", heightKey = "save.video.height", rateKey = "save.video.fps";

} // namespace

bool CVideoEngine::Init(UserId own, std::uint32_t srcId)
{
    UC_LOG(Info, "ModuleVideo.CVideoEngine::Init, user id = " << own << " this=" << this);
    DeInit();
    m_pVideoEngine = CreateVideoEngine();
    // A missing setting counts as 0, so the option is set unless the setting holds another number.
    if (!sinks.SettingQueryNumber("video.gpu.enable").value_or(0))
        SetOption(AV_ENGINE_VIDEO_OBS_DISABLE, 1);
    m_pVideoEngine->SetSrcId(srcId);
    return m_pVideoEngine->Init(*this, own) == UC_OK;
}

// The engine's threads end before the renderers that they call.
void CVideoEngine::DeInit()
{
    // The member is empty before the engine shuts down, so a call that comes back here meanwhile
    // finds no engine. The local pointer keeps it alive until it is done.
    if (const auto engine = std::exchange(m_pVideoEngine, nullptr))
        engine->DeInit();
    renderers.clear();
}

bool CVideoEngine::StartCapture(const CaptureParam &param)
{
    UC_LOG(Info,
           "ModuleVideo.CVideoEngine::StartCapture, width = " << param.width << ", height = " << param.height
                                                              << ", fps = " << param.frameRate << " this=" << this);
    return m_pVideoEngine && m_pVideoEngine->StartCapture(param) == UC_OK;
}

bool CVideoEngine::StopCapture() { return m_pVideoEngine && m_pVideoEngine->StopCapture() == UC_OK; }

// Goes through a device object of its own instead of m_pVideoEngine, and so works without an
// engine too.
void CVideoEngine::DismissCamera() { CreateDeviceOperate()->StopCapture(); }

bool CVideoEngine::StartRender(UserId user)
{
    UC_LOG(Info, "ModuleVideo.CVideoEngine::StartRender, llUserID = " << user << " this=" << this);
    // Displaying a user again binds the renderer he already has. The engine gets a reference to
    // it, so it must stay in the map while bound.
    const auto &renderer = renderers.try_emplace(user, std::make_unique<CVideoRender>(sinks, user)).first->second;
    return m_pVideoEngine && m_pVideoEngine->BindRender(user, *renderer) == UC_OK;
}

bool CVideoEngine::StopRender(UserId user)
{
    UC_LOG(Info, "ModuleVideo.CVideoEngine::StopRender, user id = " << user << " this=" << this);
    // Unbound first, erased only if that succeeds; otherwise the engine could still draw on a
    // renderer that is gone. False, too, for a user without one.
    return m_pVideoEngine && m_pVideoEngine->UnbindRender(user) == UC_OK && renderers.erase(user);
}

void CVideoEngine::ForceKeyFrame(bool withSequenceHeader)
{
    if (m_pVideoEngine)
        m_pVideoEngine->ForceKeyFrame(withSequenceHeader);
}

bool CVideoEngine::OnRecvVideoData(VideoDataType type, UserId sender, std::string_view data)
{
    return m_pVideoEngine && m_pVideoEngine->VideoData(type, sender, CDataPackage::Wrap(data)) == UC_OK;
}

std::optional<VideoCodecParam> CVideoEngine::Query(UserId user)
{
    // The user id in the parameter tells the engine whose values are wanted.
    VideoCodecParam param{user};
    const bool isKnown = m_pVideoEngine && m_pVideoEngine->GetOption(AV_ENGINE_VIDEO_CODEC_PARAM_QUERY, param) == UC_OK;
    return isKnown ? std::optional(param) : std::nullopt;
}

bool CVideoEngine::SetVideoParam(UserId user, int width, int height, int frameRate, int qpType)
{
    UC_LOG(Info,
           "ModuleVideo.CVideoEngine::SetVideoParam, user id = " << user << ", wid = " << width << ", hei = " << height
                                                                 << ", fps = " << frameRate
                                                                 << ", nQpType = " << qpType);
    // The current values are read first, because preProcess and aspect must go back unchanged.
    // Without them nothing is set. A result also proves that there is an engine, so it is not
    // checked again.
    const auto now = Query(user);
    return now
        && m_pVideoEngine->SetOption(AV_ENGINE_VIDEO_CODEC_PARAM_SET,
                                     {user, width, height, frameRate, qpType, now->preProcess, now->aspect})
        == UC_OK;
}

bool CVideoEngine::GetVideoParam(UserId user, int &width, int &height, int &frameRate, int &qpType)
{
    const auto now = Query(user);
    // On failure the caller's variables keep their values.
    if (now)
        std::tie(width, height, frameRate, qpType) = std::tie(now->width, now->height, now->frameRate, now->qpType);
    return now.has_value();
}

CaptureParam CVideoEngine::GetCurrentVideoParam()
{
    // Without saved values this gives 320x240 at 15. qpType is left to StartCamera.
    return {.width = sinks.SettingQueryNumber(widthKey).value_or(320),
            .height = sinks.SettingQueryNumber(heightKey).value_or(240),
            .frameRate = sinks.SettingQueryNumber(rateKey).value_or(15)};
}

void CVideoEngine::SetCurrentVideoParam(int width, int height, int frameRate)
{
    // Called by the engine. What is saved here is what the camera starts with next time, in later
    // lessons too.
    sinks.SettingSaveNumber(widthKey, width);
    sinks.SettingSaveNumber(heightKey, height);
    sinks.SettingSaveNumber(rateKey, frameRate);
}

std::unique_ptr<IAvDeviceEnum> CVideoEngine::CreateDeviceEnum()
{
    return std::make_unique<CAvDeviceEnum4Mobile>(sinks);
}

std::unique_ptr<VideoDeviceOperate> CVideoEngine::CreateDeviceOperate()
{
    // Each device object, also the one made for DismissCamera, is given the same isFilming.
    return std::make_unique<CVideoDeviceOperate4Mobile>(sinks, isFilming);
}
