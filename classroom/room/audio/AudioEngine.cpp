#include "classroom/room/audio/AudioEngine.h"

#include "classroom/media/engines.h"
#include "classroom/room/audio/AudioEvent.h"

using namespace std::chrono_literals;
using enum AudioDeviceStatus;

// The microphone stops here, while all that its thread calls is whole.
AudioEngine::~AudioEngine()
{
    destroying = true;
    engine.reset();
}

// The engine is taken no sooner: the routine of the lesson before may not have let go of it yet.
bool AudioEngine::init(std::int32_t codec)
{
    constexpr std::int32_t heAac = 106;
    timer.Schedule(3s, 0, [this] { ReportSilence(4s); });
    micStatus = speakerStatus = std::nullopt;
    ReportSilence(0s); // after a rejoin the same numbers belong to others
    if (codec == heAac) {
        UC_LOG(Error, "AudioEngine::init, Android, MAC and IOS NOT SUPPORT HE-AAC!!! this=" << this);
        return false;
    }
    engine = CreateAudioEngine();
    return engine->Init(*this) == UC_OK;
}

void AudioEngine::SendData(const CDataPackage &packet)
{
    inbox.Post([this, bytes = packet.FlattenPackage()] { owner.SendAudio(bytes); });
}

void AudioEngine::OnMicLevelIndication(std::uint16_t level)
{
    room.sinks.Tell(&IAudioEvent::OnMicLevel, owner.IsMicMute() ? 0 : level);
}

void AudioEngine::OnPlayoutLevelIndication(std::uint16_t level)
{
    room.sinks.Tell(&IAudioEvent::OnSpeakerLevel, level);
}

// A voice may come before its speaker is known. Until then it is the playback's.
void AudioEngine::OnSpeakerLevelIndication(std::uint32_t srcId, std::uint16_t level)
{
    const auto [place, isNew] = sources.try_emplace(srcId);
    Source &source = place->second;
    source.lastSeen = EngineClock::now();
    const UserId before = source.user;
    if (before == playbackUserId) {
        const UserId known = owner.GetSourceUser(srcId);
        if (isNew)
            UC_LOG(Info, "AudioEngine::OnSpeakerLevelIndication, new user, src id: " << srcId << ", guid:" << known);
        source.user = known ? known : playbackUserId;
    }
    const UserId user = source.user;
    if (!isNew && user != before)
        room.sinks.Tell(&IAudioEvent::OnSpeakerLevelByUser, 0, before);
    room.sinks.Tell(&IAudioEvent::OnSpeakerLevelByUser, level, user);
}

void AudioEngine::ReportSilence(std::chrono::seconds since)
{
    for (auto next = sources.begin(); next != sources.end();) {
        const auto source = next++;
        if (EngineClock::now() - source->second.lastSeen >= since)
            room.sinks.Tell(&IAudioEvent::OnSpeakerLevelByUser, 0, sources.extract(source).mapped().user);
    }
}

void AudioEngine::OnSpeakerDeviceStatusNotify(AudioDeviceStatus status)
{
    UC_LOG(Info, "AudioEngine::OnSpeakerDeviceStatusNotify: wDeviceStatus = " << int(status) << " this=" << this);
    if (destroying || std::exchange(speakerStatus, status) == status)
        return;
    if (status == Available || status == None)
        room.sinks.Tell(&IAudioEvent::OnSpeakerAvailable, status == Available);
    else if (status == Opened)
        room.sinks.Tell(&IAudioEvent::OnSpeakerOpened);
    else if (status == Closed)
        room.sinks.Tell(&IAudioEvent::OnSpeakerClosed);
}

void AudioEngine::OnMicDeviceStatusNotify(AudioDeviceStatus status)
{
    UC_LOG(Info, "AudioEngine::OnMicDeviceStatusNotify: wDeviceStatus = " << int(status) << " this=" << this);
    if (destroying || std::exchange(micStatus, status) == status)
        return;
    if (status == Opened) {
        owner.whenMicOpened();
    } else if (status == Closed) {
        owner.whenMicClosed();
    } else if (status != Removed && room.sinks.Has<IAudioEvent>()) {
        room.SetDeviceStatus(STATUS_MIC_AVAILABLE, status == Available);
        room.sinks.Tell(&IAudioEvent::OnMicAvailable, status == Available);
    }
}
