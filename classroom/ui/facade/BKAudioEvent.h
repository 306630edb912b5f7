/*
 * Passes the engine's audio callbacks on to the audio delegate, one message for each callback, by
 * way of tell. Only the join confirmation does more: when the module is ready, it also has the
 * manager open the speaker.
 */
#pragma once

#include "classroom/room/audio/AudioEvent.h"
#include "classroom/ui/facade/BKEvent.h"

/// Tells of microphone and speaker, and opens the speaker when the module is ready.
class BKAudioEvent final : public IAudioEvent, BKEvent<BKBroadcastAudioDelegate>
{
public:
    using BKEvent::BKEvent;

private:
    void OnAudioJoinConfirm(bool isReady) override
    {
        // A timer of 0 runs from the event loop, so the speaker is opened only after this callback
        // has returned to the engine and the delegate has been told the result below. The lesson
        // is the timer's context: if it is destroyed first, the pending call is dropped.
        if (isReady)
            QTimer::singleShot(0, &lesson, [this] { manager.activateSpeaker(); });
        tell(&Delegate::didReceiveAudioModuleInitResult, isReady);
    }

    void OnMicAvailable(bool available) override { tell(&Delegate::isMicrophoneAvailable, available); }
    void OnMicOpened() override { tell(&Delegate::broadcastManagerDidActivateMicrophone); }
    void OnMicClosed() override { tell(&Delegate::broadcastManagerDidInactivateMicrophone); }
    void OnMicLevel(int level) override { tell(&Delegate::microphoneAudioWaveValue, level); }
    void OnMicVolume(int volume) override { tell(&Delegate::didSetMicrophoneVolume, volume); }

    void OnSpeakerAvailable(bool available) override { tell(&Delegate::isSpeakerAvailable, available); }
    void OnSpeakerOpened() override { tell(&Delegate::broadcastManagerDidActivateSpeaker); }
    void OnSpeakerClosed() override { tell(&Delegate::broadcastManagerDidInactivateSpeaker); }
    void OnSpeakerLevel(int level) override { tell(&Delegate::speakerAudioWaveValue, level); }
    void OnSpeakerLevelByUser(int level, UserId user) override
    {
        tell(&Delegate::speakerAudioWaveValueOfUser, level, user);
    }
    void OnSpeakerVolume(int volume) override { tell(&Delegate::didSetSpeakerVolume, volume); }
};
