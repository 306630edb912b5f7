/*
 * Passes the calls of a settings screen on to the audio and video engines and relays their notices
 * to the sink. Test and Relay both check the sink, so without one no test starts and no notice
 * gets out. The preview goes its own way: frames arrive in OnVideoData and go straight to the
 * renderer of the last StartPreview.
 */
#include "classroom/media/UcMultimediaManager.h"

void CUcMultimediaManager::SetSink(IMultimediaManagerSink *newSink)
{
    sink = newSink;
    // Test() would answer null by now, so the tester is asked for directly; the notices that
    // stopping causes are dropped, as the sink is already null.
    if (CAudioDeviceTest *test = sink ? nullptr : audio.DeviceTest()) {
        test->StopTestMic();
        test->StopTestSpeaker();
    }
    videoSettings = video.GetChange();
}

bool CUcMultimediaManager::RefreshDevices()
{
    if (!sink)
        return false;
    audio.RefreshDevices();
    for (const CUcDeviceManager *list :
         {video.GetDevices(), audio.GetDevices(AV_DEVICE_TYPE_MIC), audio.GetDevices(AV_DEVICE_TYPE_SPEAKER)})
        for (int index = 0; list && index < list->DeviceCount(); ++index)
            OnDeviceAddNotice(*list->GetDevice(index), list->DeviceCount());
    videoSettings = video.GetChange();
    return true;
}

bool CUcMultimediaManager::ApplyChange()
{
    if (!sink)
        return false;
    const int videoResult = video.ApplyChange(videoSettings);
    // Audio is applied even when video failed.
    return audio.ApplyChange(audioSettings) == UC_OK && videoResult == UC_OK;
}

bool CUcMultimediaManager::StartTestMic(const CDevice *microphone, const CDevice *speaker, std::uint32_t milliseconds)
{
    return Test() && Test()->TestMic(microphone, speaker, milliseconds, this);
}

bool CUcMultimediaManager::EndTestMic()
{
    if (Test())
        Test()->StopTest();
    return Test();
}

bool CUcMultimediaManager::StopTestMic()
{
    if (Test())
        Test()->StopTestMic();
    return Test();
}

bool CUcMultimediaManager::StartPreview(const CDevice &camera, IRenderer &renderer)
{
    StopPreview();
    // Set before the camera starts, since OnVideoData uses it unchecked; the renderer has to
    // outlive the preview.
    previewRenderer = &renderer;
    return video.Preview(camera, *this);
}

int CUcMultimediaManager::OnVideoData(const CaptureParam &description, media::ByteSpan frame)
{
    previewRenderer->Render(RenderParam::Of(description), frame);
    return UC_OK;
}

std::shared_ptr<CUcMultimediaManager> GetMultimediaManager()
{
    static std::weak_ptr<CUcMultimediaManager> held;
    auto manager = held.lock();
    if (!manager)
        held = manager = std::make_shared<CUcMultimediaManager>();
    return manager;
}
