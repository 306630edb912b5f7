#pragma once

#include "classroom/room/audio/AudioEngine.h"
#include "classroom/room/base/ModuleBase.h"

/// Microphone and speaker in the room. It listens on one of the session's three channels: that of listeners, that of
/// speakers, or that of playback on demand, during which the microphone rests.
class ModuleAudio final : public ModuleBase, private AudioEngineOwner
{
public:
    static constexpr SessionType sessionType = SESSION_AUDIO;
    using ModuleBase::ModuleBase;

    /// Before the session is ready it answers true, and opens then. A lost or left room closes the microphone.
    bool MicOpen();
    bool MicClose();
    bool SpeakerOpen() { return adapter.Ask(&IAudioEngine::StartSpeaker); }
    bool SpeakerClose() { return adapter.Ask(&IAudioEngine::StopSpeaker); }
    bool MuteMic(bool mute);
    bool MuteSpeaker(bool mute);
    [[nodiscard]] bool IsMicMute() const override { return micMuted; }
    [[nodiscard]] bool IsSpeakerMute() const { return speakerMuted; }
    int GetMicVolume() { return GetVolume(&IAudioEngine::GetMicVolume); }
    int GetSpeakerVolume() { return GetVolume(&IAudioEngine::GetSpeakerVolume); }
    bool SetMicVolume(std::uint16_t volume) { return adapter.Ask(&IAudioEngine::SetMicVolume, volume); }
    bool SetSpeakerVolume(std::uint16_t volume) { return adapter.Ask(&IAudioEngine::SetSpeakerVolume, volume); }
    bool PlayMusic(const std::string &file, const std::string &catalog, bool broadcast, const std::string &how);
    bool StopMusic();

    void OnRegisterConfirm(std::uint32_t result, const MeetingResources &records, IFileBlock *given) override;
    void OnUnRegister(std::uint32_t reason) override;
    void OnUpdateResource(const MeetingResourceUpdates &updates) override;
    void OnData(std::uint32_t flags, UserId sender, std::string_view data) override;
    void OnDeviceControl(ControlOperation operation) override;

    static constexpr std::string_view listenChannel = "VOIP_LISTEN", speakerChannel = "VOIP_SPEAKER",
                                      playbackChannel = "A_LIVE_ON_DEMAND";

private:
    void SendAudio(std::string_view packet) override;
    void whenMicOpened() override;
    void whenMicClosed() override;
    bool IsForStaff(const MeetingResource &) const override { return true; }
    UserId GetSourceUser(std::uint32_t srcId) const override { return IsReady() ? GetNodeUserId(srcId) : 0; }

    void Start();
    void whenBeginLod();
    void whenEndLod();
    void SwtichAudioChannel(std::string_view wanted);
    int GetVolume(int (IAudioEngine::*question)(std::uint16_t &));

    std::uint32_t sendChannel = 0;
    bool micPending = false; // until the session is ready, or the playback over
    bool micOpened = false, micMuted = false, speakerMuted = false, isLodPlaying = false;
    AudioEngine adapter{room, *this};
};
