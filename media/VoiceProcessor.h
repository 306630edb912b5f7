#pragma once

#include "media/sound.h"

#include <chrono>
#include <memory>

namespace media {

/// Takes the speaker's echo and steady noise out of a voice, and evens its loudness. Sound goes in as whole pieces of
/// 10 ms; a rest is left as it is. The speaker's thread and the microphone's may use one processor at the same time.
class VoiceProcessor
{
public:
    enum class Gain { Off, Adaptive, Fixed };
    enum class Detection { Off, Conventional, Aggressive };

    struct Options {
        bool cancelEcho = false;
        bool suppressNoise = false;
        Gain gain = Gain::Off;
        Detection detection = Detection::Off;

        bool operator==(const Options &) const = default;
    };

    /// For 8000, 16000, 32000 or 48000 Hz, with everything off. Null when the library is missing.
    static std::unique_ptr<VoiceProcessor> create(int sampleRate);
    virtual ~VoiceProcessor() = default;

    virtual void configure(const Options &options) = 0;
    /// What is handed to the speaker now, silence too.
    virtual void played(SampleSpan samples) = 0;
    /// Cleans in place. `delay` is what the buffers of speaker and microphone hold together, without these samples: the
    /// better it is known, the sooner the echo is gone. False when detection is on and nobody speaks.
    virtual bool clean(std::span<std::int16_t> samples, std::chrono::milliseconds delay = {}) = 0;
};

}
