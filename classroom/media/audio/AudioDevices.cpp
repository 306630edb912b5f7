/*
 * Holds the lists of microphones and speakers and carries a chosen device over to the voice
 * engine. Each side builds a device manager over a fixed list of one entry and initialises it at
 * once. Activate marks a device as active in its manager, while the voice engine hears of a device
 * when SetCurrMicphone or SetCurrSpeaker passes on its index and unique name.
 */
#include "classroom/media/audio/AudioDevices.h"

#include "classroom/base/LogWrapper.h"

namespace {

// The host follows the system's choice of devices by itself, so the engine sees one of each.
class CUcIOSVoiceDeviceMgr : public IVoiceDeviceMgr
{
public:
    std::vector<DeviceInfo> RecordingDevices() override { return {{"micphone", "micphone"}}; }
    std::vector<DeviceInfo> PlayoutDevices() override { return {{"speaker", "speaker"}}; }
};

class CAudioDeviceEnum : public IAvDeviceEnum
{
public:
    explicit CAudioDeviceEnum(AvDeviceType type)
        : devices(type == AV_DEVICE_TYPE_MIC ? CUcIOSVoiceDeviceMgr().RecordingDevices()
                                             : CUcIOSVoiceDeviceMgr().PlayoutDevices())
    {
    }

    int GetDeviceCount() override { return int(devices.size()); }
    std::optional<DeviceInfo> GetDeviceInfo(int index) override { return devices.at(index); }

private:
    const std::vector<DeviceInfo> devices;
};

} // namespace

CAudioDevices::Side::Side(AvDeviceType type, CUcDeviceManagerSink &sink)
    : manager(type, std::make_unique<CAudioDeviceEnum>(type), sink)
{
    manager.Init();
}

CDevice *CAudioDevices::Side::Activate(const std::string &remembered)
{
    CDevice *device = manager.FindDevice(remembered);
    // A remembered name that finds no device falls back to index 0, so a device that has gone does
    // not leave the side without an active one.
    if (!device)
        device = manager.GetDevice(0);
    if (device)
        device->SetActive();
    return device;
}

AudioDeviceStatus CAudioDevices::Side::Status() const
{
    return manager.DeviceCount() < 1 ? AudioDeviceStatus::None : AudioDeviceStatus::Available;
}

CAudioDevices::CAudioDevices(CUcDeviceManagerSink &sink)
    : microphone(AV_DEVICE_TYPE_MIC, sink), speaker(AV_DEVICE_TYPE_SPEAKER, sink)
{
}

int CAudioDevices::SetCurrMicphone(const CDevice *device)
{
    UC_CHECK(device, VOE_FAILED);
    const int index = microphone.manager.GetDeviceIndex(device);
    UC_LOG(Info, "CUcAudioEngine::SetCurrMicphone device " << index << "guid " << device->GetUniqueName());
    voice.SetRecordingDevice(index, device->GetUniqueName());
    // While the side is not started the choice is just handed over and the answer is 0. StartMic
    // counts on this, as it starts the reader itself afterwards.
    return microphone.started ? voice.StartReader(m_iReaderChannId) : 0;
}

int CAudioDevices::SetCurrSpeaker(const CDevice *device)
{
    UC_CHECK(device, VOE_FAILED);
    const int index = speaker.manager.GetDeviceIndex(device);
    UC_LOG(Info, "CUcAudioEngine::SetCurrSpeaker device " << index << "guid " << device->GetUniqueName());
    voice.SetPlayoutDevice(index, device->GetUniqueName());
    return voeResult(!speaker.started || playout.Start());
}
