#pragma once

#include "classroom/media/UcMultimediaManager.h"
#include "classroom/media/audio/AudioEngine.h"
#include "classroom/media/audio/SoundStandIn.h"

#include <mutex>

/// The host's sound devices for as long as it lives. They work only when the test says so.
class FakeSound : public SoundStandIn
{
public:
    /// To whichever microphone is open.
    void say(media::SampleSpan samples, bool organizer = false) const
    {
        if (listener)
            listener->OnRecordData(samples, organizer);
        for (; recorder && !samples.empty(); samples = samples.subspan(voicePiece))
            recorder->RecordedDataIsAvailable(samples.first(voicePiece));
    }

    /// Plays so long, and keeps it in `heard`.
    media::SampleSpan play(int milliseconds)
    {
        const std::size_t before = heard.size();
        for (; milliseconds > 0; milliseconds -= 10) {
            heard.resize(heard.size() + voicePiece);
            if (player)
                player->NeedMorePlayData(std::span(heard).last(voicePiece));
        }
        return std::span(heard).subspan(before);
    }

    media::Samples heard;
};

/// Keeps what an audio engine tells its room, and a screen of settings.
class AudioRoom : public IAudioEngineSink, public IMultimediaManagerSink
{
public:
    void SendData(const CDataPackage &packet) override
    {
        const std::lock_guard lock(mutex);
        sent.push_back(packet.FlattenPackage());
    }

    std::vector<std::string> take()
    {
        const std::lock_guard lock(mutex);
        return std::exchange(sent, {});
    }

    void OnMicLevelIndication(std::uint16_t level) override { micLevel = level; }
    void OnSpeakerLevelIndication(std::uint32_t srcId, std::uint16_t level) override { levels[srcId].push_back(level); }
    void OnPlayoutLevelIndication(std::uint16_t level) override { playoutLevel = level; }
    void OnSpeakerDeviceStatusNotify(AudioDeviceStatus status) override { speaker.push_back(status); }
    void OnMicDeviceStatusNotify(AudioDeviceStatus status) override { microphone.push_back(status); }
    void SaveDefaultMic(const std::string &name) override { savedMic = name; }
    std::string QueryDefaultMic() override { return savedMic; }
    void SaveDefaultSpeaker(const std::string &name) override { savedSpeaker = name; }
    std::string QueryDefaultSpeaker() override { return savedSpeaker; }

    void OnMicWaveLevel(unsigned level) override { loudestMicWave = std::max(loudestMicWave, level); }
    void OnSpeakerWaveLevel(unsigned level) override { loudestSpeakerWave = std::max(loudestSpeakerWave, level); }
    void OnTestEnd() override { ++testsEnded; }
    void OnDeviceAddNotice(CDevice &device, int) override { devices.push_back(&device); }
    void OnDeviceRemoveNotice(CDevice &device, int) override { std::erase(devices, &device); }

    int micLevel = -1, playoutLevel = -1, testsEnded = 0;
    unsigned loudestMicWave = 0, loudestSpeakerWave = 0;
    std::map<std::uint32_t, std::vector<int>> levels;
    std::vector<AudioDeviceStatus> speaker, microphone;
    std::string savedMic, savedSpeaker;
    std::vector<CDevice *> devices;

private:
    std::mutex mutex;
    std::vector<std::string> sent;
};

/// A packet as the server passes it on: from this source, under this key.
inline CDataPackage relayed(std::string packet, int key, std::uint8_t srcId)
{
    packet.replace(8, 4, {0, 0, 0, char(srcId)});
    packet[12] = char(key << 4);
    return CDataPackage(packet);
}
