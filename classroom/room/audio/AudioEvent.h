#pragma once

#include "classroom/room/base/UserInfo.h"

/// What the room tells of voices, on the main thread. Levels go from 0 to 90 and come five times a second. Without this
/// sink the others do not learn from the own status that there is a microphone, or that it is open.
class IAudioEvent
{
public:
    /// The speaker can be opened from here on.
    virtual void OnAudioJoinConfirm(bool /*isReady*/) {}
    virtual void OnMicAvailable(bool) {}
    virtual void OnMicOpened() {}
    virtual void OnMicClosed() {}
    virtual void OnMicLevel(int) {}
    virtual void OnSpeakerAvailable(bool) {}
    virtual void OnSpeakerOpened() {}
    virtual void OnSpeakerClosed() {}
    virtual void OnSpeakerLevel(int) {}
    /// A voice that is nobody's in the room is that of playbackUserId.
    virtual void OnSpeakerLevelByUser(int /*level*/, UserId) {}

    /// For an engine that watches the system's volumes and devices. Ours does not.
    virtual void OnMicVolume(int) {}
    virtual void OnSpeakerVolume(int) {}
    virtual void OnAudioDeviceNotify(int /*code*/) {}

protected:
    ~IAudioEvent() = default;
};
