#pragma once

#include "classroom/media/voice/PcmConverter.h"

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>

/// A bounded queue of the application's sound, which the engine reads as if it were a file. One thread writes, or the
/// stream pulls what it lacks; the device's thread reads.
class CInStream
{
public:
    static constexpr std::size_t BUF_STREAM_SAMPLES = 64000;

    /// Fills as much as it has and answers how many samples that are. It must not call the stream.
    using CInStreamSink = std::function<std::size_t(std::span<std::int16_t>)>;

    /// Forgets what it held. With a sink it pulls. False for a format that is none.
    bool Start(PcmFormat input, CInStreamSink sink = {});
    /// A writer that waits gives up.
    void Stop();
    bool IsRunning() const;
    void SetScale(float scale);

    /// Takes at most what the stream can hold, and waits for room.
    void Write(media::SampleSpan samples);
    /// Adds what it holds of one piece.
    void MixInto(std::span<std::int16_t> piece);

private:
    void Pull();

    mutable std::mutex mutex;
    std::condition_variable changed;
    std::optional<CPcmConverter> converter; // while it runs
    CInStreamSink sink;
    std::deque<std::int16_t> held;
    float scale = 1;
    unsigned run = 0;
};
