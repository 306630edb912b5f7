#pragma once

#include <QString>

#include <cstdint>
#include <functional>
#include <memory>
#include <span>

/// The microphone and the speaker of a call, which the application hands in. Sound is 16-bit samples of one channel,
/// in pieces of 10 ms.
class CallSound
{
public:
    static constexpr int rate = 48000;
    static constexpr int pieceMs = 10;

    using Heard = std::function<void(std::span<const std::int16_t> piece)>;
    using Fill = std::function<void(std::span<std::int16_t> piece)>;
    /// The device is missing or has vanished, in words for the student. It may come back.
    using Failed = std::function<void(const QString &reason)>;
    /// A device works for as long as this is held, and no callback runs once it has been let go.
    using Device = std::shared_ptr<void>;

    virtual ~CallSound() = default;

    /// Called on the thread of the call's media, which has an event loop and lets go of them too. The callbacks may
    /// come on any thread.
    virtual Device openMicrophone(Heard heard, Failed failed) = 0;
    virtual Device openSpeaker(Fill fill, Failed failed) = 0;
    /// What the buffers of both hold together: the echo canceller begins its search there.
    virtual int delayMs() const = 0;
};
