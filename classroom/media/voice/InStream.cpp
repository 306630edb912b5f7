/*
 * Queues application sound as 16 kHz mono and mixes it into the device's pieces. Sound comes in
 * through Write, or through Pull when MixInto finds too little; one mutex guards it all, and
 * MixInto wakes a writer that waits for room. Start and Stop empty the queue.
 */
#include "classroom/media/voice/InStream.h"

#include "classroom/media/voice/AudioDeviceModule.h"

#include <algorithm>

bool CInStream::Start(PcmFormat input, CInStreamSink from)
{
    Stop();
    if (!CPcmConverter::Knows(input))
        return false;
    const std::lock_guard lock(mutex);
    converter.emplace(input, PcmFormat{voiceRate, 1});
    sink = std::move(from);
    scale = 1;
    return true;
}

void CInStream::Stop()
{
    const std::lock_guard lock(mutex);
    converter.reset();
    sink = {};
    held.clear();
    ++run;
    changed.notify_all();
}

bool CInStream::IsRunning() const
{
    const std::lock_guard lock(mutex);
    return converter.has_value();
}

void CInStream::SetScale(float newScale)
{
    const std::lock_guard lock(mutex);
    scale = newScale;
}

void CInStream::Write(media::SampleSpan samples)
{
    std::unique_lock lock(mutex);
    if (!converter)
        return;
    media::Samples converted = converter->Convert(samples);
    // 64000 samples are 4 seconds; a longer block could never fit, and its writer would wait until
    // Stop.
    converted.resize(std::min(converted.size(), BUF_STREAM_SAMPLES));
    const unsigned mine = run;
    // With 63900 held, a block of 320 waits for two pieces of 160 to be read. The run number tells
    // a writer that the stream was stopped, even if it has been started again since.
    changed.wait(lock, [&] { return run != mine || held.size() + converted.size() <= BUF_STREAM_SAMPLES; });
    if (run == mine)
        held.insert(held.end(), converted.begin(), converted.end());
}

void CInStream::MixInto(std::span<std::int16_t> piece)
{
    const std::lock_guard lock(mutex);
    // A sink is set only together with the converter, which Pull uses without a check.
    if (sink && held.size() < piece.size())
        Pull();
    const auto end = held.begin() + std::min(held.size(), piece.size());
    media::mixInto(piece, media::Samples(held.begin(), end), scale);
    held.erase(held.begin(), end);
    changed.notify_all();
}

// Asks for 100 ms, which fit whatever their format.
void CInStream::Pull()
{
    media::Samples samples(converter->from.rate / 10 * converter->from.channels);
    samples.resize(std::min(samples.size(), sink(samples)));
    std::ranges::copy(converter->Convert(samples), std::back_inserter(held));
}
