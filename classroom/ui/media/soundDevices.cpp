/*
 * Connects the classroom's audio engines to the machine's microphone and speaker.
 * installSoundDevices() sets two factories: one makes senders that all drive the single shared
 * capture engine, the other makes a device module with one Direction for recording and one for
 * playout. A Direction keeps the options and the open device together; the chosen name is stored
 * in the options, which are read when a device is made.
 */
#include "classroom/ui/media/soundDevices.h"

#include "classroom/media/voice/AudioDeviceModule.h"
#include "classroom/ui/media/BKAudioSendEngine.h"
#include "platform/base/UserDefaults.h"
#include "platform/device/Microphone.h"
#include "platform/device/Speaker.h"

namespace {

using device::Kind;

class BKAudioSenderEvent : public IIOSAudioEngine
{
public:
    bool StartSend() override
    {
        capture.audioDataSender = engineSink;
        // Read anew at every start, so a changed default takes effect with the next StartSend().
        capture.isSelfOrgnizer = UserDefaults::standard().boolean("isSelfOrgnizer");
        return capture.start();
    }
    void PauseSend() override { capture.pause(); }
    void StopSend() override { capture.stop(); }

private:
    BKAudioSendEngine &capture = BKAudioSendEngine::shareAuidoSendEngine();
};

// One direction of the sound, on the device that was chosen for it.
template <class Device, Kind kind>
class Direction
{
public:
    static std::vector<DeviceInfo> devices()
    {
        std::vector<DeviceInfo> list;
        for (const QString &name : device::OpenDevice::names(kind))
            list.push_back({name.toStdString(), name.toStdString()});
        return list;
    }

    // A negative index stands for no particular device and stores an empty name. An index past the
    // end also yields an empty name from value(), but is refused and leaves the current choice
    // alone.
    bool choose(int index)
    {
        const QString name = index < 0 ? QString() : device::OpenDevice::names(kind).value(index);
        if (index >= 0 && name.isEmpty())
            return false;
        // The exchange stores the new name and compares the old one, so choosing the same device
        // again does not interrupt the sound.
        if (std::exchange(options.name, name) != name)
            kept.reopen();
        return true;
    }

    bool start(auto callback)
    {
        // The lambda captures this and looks at the options when it runs, not when start() is
        // called, so a device made later gets the name chosen by then.
        return kept.open([this, callback](device::Failed failed) {
            return std::make_shared<Device>(options, callback, std::move(failed));
        });
    }

    void stop() { kept.close(); }

private:
    device::SoundOptions options{.rate = voiceRate, .pieceMs = 10};
    LessonDevice kept{kind};
};

class MachineAudioDevice : public AudioDeviceModule
{
public:
    std::vector<DeviceInfo> RecordingDevices() override { return microphone.devices(); }
    std::vector<DeviceInfo> PlayoutDevices() override { return speaker.devices(); }
    bool SetRecordingDevice(int index) override { return microphone.choose(index); }
    bool SetPlayoutDevice(int index) override { return speaker.choose(index); }
    bool StartRecording(AudioTransport &transport) override
    {
        // Only the address of the transport is bound, so it must outlive the recording.
        return microphone.start(std::bind_front(&AudioTransport::RecordedDataIsAvailable, &transport));
    }
    void StopRecording() override { microphone.stop(); }
    bool StartPlayout(AudioTransport &transport) override
    {
        return speaker.start(std::bind_front(&AudioTransport::NeedMorePlayData, &transport));
    }
    void StopPlayout() override { speaker.stop(); }
    std::chrono::milliseconds EchoDelay() const override { return std::chrono::milliseconds(device::soundBufferMs); }

private:
    Direction<device::Microphone, Kind::microphone> microphone;
    Direction<device::Speaker, Kind::speaker> speaker;
};

}

void installSoundDevices()
{
    IIOSAudioEngine::factory = [] { return std::make_unique<BKAudioSenderEvent>(); };
    AudioDeviceModule::factory = [] { return std::make_unique<MachineAudioDevice>(); };
}
