#include "classroom/media/video/UcVideoEngine.h"

#include "classroom/base/LogWrapper.h"

namespace {

bool isWithinLimits(const CaptureParam &param)
{
    return param.width <= 1920 && param.height <= 1080 && param.frameRate <= 60;
}

} // namespace

CUcVideoEngine::Parts::Parts(IVideoEngineSink &sink, CUcDeviceManagerSink &engine)
    : m_pSink(sink), cameras(AV_DEVICE_TYPE_CAMERA, sink.CreateDeviceEnum(), engine),
      sending([&sink](VideoDataType type, const CDataPackage &packet) { return sink.OnSendVideoData(type, packet); }),
      capture([&sink] { return sink.CreateDeviceOperate(); })
{
    cameras.Init();
}

int CUcVideoEngine::Init(IVideoEngineSink &sink, std::int64_t ownUserId)
{
    UC_LOG(Info, "CUcVideoEngine::Init() m_bInit=" << parts.has_value() << " this=" << this);
    if (!parts) {
        parts.emplace(sink, static_cast<CUcDeviceManagerSink &>(*this));
        parts->sending.SetSrcId(ssrc);
        m_llUserId = ownUserId;
        restartWord = 0;
        if (CDevice *preferred = parts->cameras.FindDevice(sink.GetDefaultDevice()))
            preferred->SetActive();
    }
    Report(parts->cameras.DeviceCount() < 1 ? CameraStatus::None : CameraStatus::Present);
    return UC_OK;
}

int CUcVideoEngine::DeInit()
{
    StopPreview();
    Stop();
    SetOwnRenderer(nullptr);
    parts.reset();
    return UC_OK;
}

int CUcVideoEngine::DestoryVideoEnum()
{
    UC_LOG(Info, "CUcVideoEngine::DestoryVideoEnum() this=" << this);
    if (parts)
        parts->cameras.ReleaseEnum();
    return UC_OK;
}

int CUcVideoEngine::SetSrcId(std::uint32_t srcId)
{
    ssrc = srcId;
    if (parts)
        parts->sending.SetSrcId(srcId);
    return UC_OK;
}

int CUcVideoEngine::StartCapture(const CaptureParam &param)
{
    UC_LOG(Info, "CUcVideoEngine::StartCapture()  this=" << this);
    if (!parts || !isWithinLimits(param))
        return UC_ERROR_FAILURE;
    StopCapture();
    if (!Start(param))
        return UC_ERROR_FAILURE;
    Report(CameraStatus::Started);
    return UC_OK;
}

int CUcVideoEngine::StopCapture()
{
    if (capturing) {
        Stop();
        Report(CameraStatus::Stopped);
    }
    return parts ? UC_OK : UC_ERROR_FAILURE;
}

bool CUcVideoEngine::Start(const CaptureParam &param)
{
    if (!isWithinLimits(param))
        return false;
    m_CaptureParam = param;
    parts->sending.SetQpType(param.qpType);
    capturing = OpenCamera();
    if (!capturing)
        return false;
    parts->sending.StartSend(param.frameRate);
    parts->m_pSink.SaveDefaultDevice(capturing->GetUniqueName());
    return true;
}

void CUcVideoEngine::Stop()
{
    if (!capturing)
        return;
    parts->capture.Stop(*std::exchange(capturing, nullptr), *this);
    parts->sending.StopSend();
}

// The active camera, else the preferred one, else the first that starts.
CDevice *CUcVideoEngine::OpenCamera()
{
    CUcDeviceManager &cameras = parts->cameras;
    CDevice *camera = cameras.GetActiveDevice();
    if (!camera)
        camera = cameras.FindDevice(parts->m_pSink.GetDefaultDevice());
    if (camera) {
        camera->SetActive();
        return parts->capture.StartCapture(*camera, *this, m_CaptureParam, widescreen) ? camera : nullptr;
    }
    CaptureParam attempt = m_CaptureParam;
    if (attempt.frameRate == -1)
        attempt.frameRate = 25;
    do
        camera = cameras.GetNextDevice(camera);
    while (camera && !parts->capture.StartCapture(*camera, *this, attempt, widescreen));
    if (camera)
        camera->SetActive();
    return camera;
}

int CUcVideoEngine::ForceKeyFrame(bool withSequenceHeader)
{
    if (!capturing)
        return UC_ERROR_FAILURE;
    parts->sending.ForceKeyFrame(withSequenceHeader);
    parts->capture.ForceKey(capturing, withSequenceHeader);
    return UC_OK;
}

int CUcVideoEngine::ApplyChange(const VideoChange &change)
{
    UC_LOG(Info, "CUcVideoEngine::ApplyChange this=" << this);
    if (!parts)
        return UC_ERROR_FAILURE;
    const bool restart = capturing && NeedsRestart(change);
    widescreen = change.widescreen;
    restartWord = change.restartWord;
    parts->sending.SetQpType(change.qpType);
    parts->capture.SetWidescreen(capturing, widescreen);
    parts->capture.preProcess = change.preProcess;

    CaptureParam wanted = change.capture;
    wanted.qpType = change.qpType;
    if (restart) {
        Stop();
        if (!Start(wanted))
            Report(CameraStatus::Stopped);
    } else {
        m_CaptureParam.width = wanted.width;
        m_CaptureParam.height = wanted.height;
        m_CaptureParam.frameRate = wanted.frameRate;
    }
    parts->m_pSink.SetCurrentVideoParam(wanted.width, wanted.height, wanted.frameRate);
    return UC_OK;
}

bool CUcVideoEngine::NeedsRestart(const VideoChange &change) const
{
    return parts->cameras.GetActiveDevice() != capturing || capturing->IsParamChanged()
        || !change.capture.SameSizeAndRate(m_CaptureParam) || change.widescreen != widescreen
        || change.restartWord != restartWord;
}

VideoChange CUcVideoEngine::GetChange()
{
    return {m_CaptureParam, parts ? parts->sending.GetQpType() : 0, !parts || parts->capture.preProcess, widescreen,
            restartWord};
}

int CUcVideoEngine::BindRender(std::int64_t userId, IRenderer &renderer)
{
    if (!parts)
        return UC_ERROR_FAILURE;
    if (userId == m_llUserId)
        SetOwnRenderer(&renderer);
    else
        parts->receiving.BindRender(userId, renderer);
    return UC_OK;
}

int CUcVideoEngine::UnbindRender(std::int64_t userId)
{
    if (!parts)
        return UC_ERROR_FAILURE;
    if (userId == m_llUserId)
        SetOwnRenderer(nullptr);
    else
        parts->receiving.UnbindRender(userId);
    return UC_OK;
}

void CUcVideoEngine::SetOwnRenderer(IRenderer *renderer)
{
    const std::lock_guard lock(mutex);
    ownRenderer = renderer;
}

int CUcVideoEngine::VideoData(VideoDataType type, std::int64_t userId, const CDataPackage &packet)
{
    if (!parts)
        return UC_ERROR_FAILURE;
    parts->receiving.VideoData(type, userId, packet);
    return UC_OK;
}

int CUcVideoEngine::GetOption(VideoOption option, VideoCodecParam &param)
{
    if (!parts || option != AV_ENGINE_VIDEO_CODEC_PARAM_QUERY)
        return parts ? UC_OK : UC_ERROR_FAILURE;
    if (param.userId == m_llUserId) {
        const VideoChange own = GetChange();
        param = {m_llUserId, own.capture.width, own.capture.height, own.capture.frameRate,
                 own.qpType, own.preProcess,    own.widescreen};
    } else if (const auto info = parts->receiving.GetVideoInfo(param.userId)) {
        const RenderParam &picture = info->m_VideoParam;
        param = {param.userId,
                 picture.width,
                 picture.height,
                 info->frameRate,
                 info->qpType,
                 param.preProcess,
                 picture.displayRatio <= 1.4f};
    } else {
        param.width = param.height = 0;
        param.aspect = true;
    }
    return UC_OK;
}

int CUcVideoEngine::SetOption(VideoOption option, const VideoCodecParam &param)
{
    if (option != AV_ENGINE_VIDEO_CODEC_PARAM_SET)
        return UC_OK;
    if (!parts)
        return UC_ERROR_FAILURE;
    if (param.userId != m_llUserId)
        return -1;
    return ApplyChange({{.width = param.width, .height = param.height, .frameRate = param.frameRate},
                        param.qpType,
                        parts->capture.preProcess,
                        param.aspect});
}

int CUcVideoEngine::SetOption(VideoOption option, int value)
{
    UC_LOG(Info, "CUcVideoEngine::SetOption, " << option << "=" << value << " this=" << this);
    if (option != AV_ENGINE_VIDEO_QP_TYPE && option != AV_ENGINE_VIDEO_HARD_DECODER
        && option != AV_ENGINE_VIDEO_LOGO_DATA)
        return UC_OK;
    if (!parts)
        return UC_ERROR_FAILURE;
    if (option == AV_ENGINE_VIDEO_QP_TYPE)
        parts->sending.SetQpType(value);
    if (option == AV_ENGINE_VIDEO_HARD_DECODER)
        parts->receiving.SetHardDecoder(value != 0);
    return UC_OK;
}

bool CUcVideoEngine::Preview(const CDevice &camera, IVideoDataSink &consumer)
{
    UC_LOG(Info, "CUcVideoEngine::Preview " << camera.GetUniqueName() << " this=" << this);
    StopPreview();
    if (!parts || !parts->capture.StartCapture(camera, consumer, m_CaptureParam, widescreen)) {
        UC_LOG(Error, "CUcVideoEngine::Preview failed this=" << this);
        return false;
    }
    previewCamera = &camera;
    previewSink = &consumer;
    return true;
}

void CUcVideoEngine::StopPreview()
{
    if (previewCamera)
        parts->capture.Stop(*std::exchange(previewCamera, nullptr), *previewSink);
}

void CUcVideoEngine::OnDeviceAddNotice(CDevice &camera, int count)
{
    pDevSink.OnDeviceAddNotice(camera, count);
    Report(CameraStatus::Present);
}

void CUcVideoEngine::OnDeviceRemoveNotice(CDevice &camera, int count)
{
    if (&camera == previewCamera)
        StopPreview();
    if (&camera == capturing) {
        Stop();
        for (int index = parts->cameras.DeviceCount() - 1; index >= 0 && !capturing; --index)
            if (CDevice *other = parts->cameras.GetDevice(index); other != &camera) {
                other->SetActive();
                Start(m_CaptureParam);
            }
        if (!capturing)
            Report(CameraStatus::Stopped);
    }
    pDevSink.OnDeviceRemoveNotice(camera, count);
    Report(count < 1 ? CameraStatus::None : CameraStatus::Present);
}

void CUcVideoEngine::OnDeviceParamChanged(CDevice &camera)
{
    if (capturing && &camera == previewCamera)
        Preview(camera, *previewSink);
}

int CUcVideoEngine::OnVideoData(const CaptureParam &description, media::ByteSpan frame)
{
    if (const std::lock_guard lock(mutex); ownRenderer && !isH264(description.format))
        ownRenderer->Render(RenderParam::Of(description), frame);
    return parts->sending.OnVideoData(description, frame);
}
