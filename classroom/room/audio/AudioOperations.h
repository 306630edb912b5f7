/*
 * Gives IRoutine its audio calls, each handed on to the room's ModuleAudio without a check or a
 * state of its own. What a call answers is therefore decided there, by the session and the engine.
 */
#pragma once

#include "classroom/room/audio/AudioEvent.h"
#include "classroom/room/audio/ModuleAudio.h"

/// The voice in IRoutine. Volumes go from 0 to 100.
class AudioOperations : ModuleOperations<ModuleAudio>
{
public:
    bool AudioOpenMic() { return module().MicOpen(); }
    bool AudioCloseMic() { return module().MicClose(); }
    bool AudioOpenSpeaker() { return module().SpeakerOpen(); }
    bool AudioCloseSpeaker() { return module().SpeakerClose(); }
    // Refused until the session is ready, unlike AudioMuteSpeaker, which stores the wish at any
    // time and answers true.
    bool AudioMuteMic(bool mute) { return module().MuteMic(mute); }
    bool AudioIsMicMute() { return module().IsMicMute(); }
    bool AudioMuteSpeaker(bool mute) { return module().MuteSpeaker(mute); }
    bool AudioIsSpeakerMute() { return module().IsSpeakerMute(); }
    // Also 0 while there is no engine, so a 0 does not prove that the volume is down.
    int AudioGetMicVolume() { return module().GetMicVolume(); }
    bool AudioSetMicVolume(std::uint16_t volume) { return module().SetMicVolume(volume); }
    int AudioGetSpeakerVolume() { return module().GetSpeakerVolume(); }
    bool AudioSetSpeakerVolume(std::uint16_t volume) { return module().SetSpeakerVolume(volume); }
    /// Our engine plays no music, and refuses.
    bool AudioPlayMusic(Text file, Text catalog, bool broadcast, Text how)
    {
        return module().PlayMusic(file, catalog, broadcast, how);
    }
    bool AudioStopMusic() { return module().StopMusic(); }

protected:
    ~AudioOperations() = default;
};
