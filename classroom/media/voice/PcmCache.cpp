/*
 * Holds sound in the format it came in and converts it only when a frame is read, so the limit and
 * the frame size follow the format last written.
 */
#include "classroom/media/voice/PcmCache.h"

#include <algorithm>
#include <array>

bool CPcmCache::Write(media::SampleSpan samples, PcmFormat given)
{
    constexpr std::array rates{8000, 16000, 32000, 44000, 44100, 48000};
    if (!CPcmConverter::Knows(given) || !std::ranges::count(rates, given.rate))
        return false;
    if (given != format)
        held.clear();
    format = given;
    held.insert(held.end(), samples.begin(), samples.end());
    // At 16 kHz mono a frame is 160 samples and the limit 16000: with 20000 held, the oldest 4000
    // go.
    held.erase(held.begin(), held.end() - std::min(held.size(), 100 * FrameSize()));
    return true;
}

media::Samples CPcmCache::Read(PcmFormat wanted)
{
    if (held.empty())
        return {};
    const auto end = held.begin() + std::min(held.size(), FrameSize());
    media::Samples frame(held.begin(), end);
    held.erase(held.begin(), end);
    frame.resize(FrameSize());
    // A converter's formats are const, so a change of either takes a new one.
    if (!converter || converter->from != format || converter->to != wanted)
        converter.emplace(*format, wanted);
    return converter->Convert(frame);
}
