#include "service/teacher/Voice.h"

#include "classroom/media/audio/IOSAudioEngine.h"
#include "classroom/media/voice/AudioDeviceModule.h"

namespace service::teacher {
namespace {

constexpr std::size_t rate = 16000, pieceMs = 10, pieceSize = rate * pieceMs / 1000;
constexpr int audible = 500;

/// How often the sound swings from clearly below to clearly above its rest.
int swings(std::span<const std::int16_t> samples)
{
    int count = 0;
    bool isBelow = false;
    for (const int sample : samples)
        if (std::abs(sample) > audible && std::exchange(isBelow, sample < 0) && sample > 0)
            ++count;
    return count;
}

}

struct Voice::Mouth : IIOSAudioEngine {
    explicit Mouth(Voice &voice) : voice(voice) {}
    bool StartSend() override { return (voice.listener = engineSink); }
    void PauseSend() override { StopSend(); }
    void StopSend() override { voice.listener = nullptr; }

    Voice &voice;
};

struct Voice::Ear : ExternAudioDeviceModuleImpl {
    explicit Ear(Voice &voice) : voice(voice) {}
    std::vector<DeviceInfo> RecordingDevices() override { return {{"Script", "script"}}; }
    std::vector<DeviceInfo> PlayoutDevices() override { return RecordingDevices(); }
    bool StartPlayout(AudioTransport &transport) override { return (voice.player = &transport); }
    void StopPlayout() override { voice.player = nullptr; }

    Voice &voice;
};

Voice::Voice()
{
    IIOSAudioEngine::factory = [this] { return std::make_unique<Mouth>(*this); };
    AudioDeviceModule::factory = [this] { return std::make_unique<Ear>(*this); };
    timer.callOnTimeout([this] {
        for (; pieces < clock.elapsed() / qint64(pieceMs); ++pieces) {
            speak();
            listen();
        }
    });
    clock.start();
    timer.setTimerType(Qt::PreciseTimer);
    timer.start(pieceMs);
}

Voice::~Voice()
{
    IIOSAudioEngine::factory = {};
    AudioDeviceModule::factory = {};
}

void Voice::speak()
{
    std::array<std::int16_t, pieceSize> piece{};
    const auto end = unsaid.begin() + std::ptrdiff_t(std::min(pieceSize, unsaid.size()));
    std::copy(unsaid.begin(), end, piece.begin());
    unsaid.erase(unsaid.begin(), end);
    level = std::min(1.0, std::ranges::max(piece) / 12000.0);
    if (listener)
        listener->OnRecordData(piece, true);
}

void Voice::listen()
{
    if (!player)
        return;
    second.resize(second.size() + pieceSize);
    player->NeedMorePlayData(std::span(second).last(pieceSize));
    if (second.size() < rate)
        return;
    if (const int hertz = swings(std::exchange(second, {})); hertz > 0 && heard)
        heard(hertz);
}

}
