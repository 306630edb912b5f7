#pragma once

#include "messaging/calls/voice/CallSound.h"

#include <atomic>

/// The machine's microphone and speaker as a call uses them.
class CallDevices : public CallSound
{
public:
    Device openMicrophone(Heard heard, Failed failed) override;
    Device openSpeaker(Fill fill, Failed failed) override;
    int delayMs() const override;

    /// Rings for as long as it is held.
    [[nodiscard]] static Device ring();

    /// A desktop has no receiver to hold to the ear: in its place the speaker plays softly.
    std::atomic<bool> isLoudspeaker = false;
};
