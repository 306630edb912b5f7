#pragma once

#include "classroom/media/voice/PcmConverter.h"

#include <deque>

/// The newest second of one channel's sound, given out 10 ms at a time. It keeps no lock.
class CPcmCache
{
public:
    /// Sound of another format takes the place of what it holds. False for a format that it does not know.
    bool Write(media::SampleSpan samples, PcmFormat format);
    bool NeedsMore() const { return !format || held.size() < FrameSize(); }
    /// 10 ms in that format, filled up with silence; empty when it holds nothing.
    media::Samples Read(PcmFormat wanted);

private:
    std::size_t FrameSize() const { return format->rate / 100 * format->channels; }

    std::optional<PcmFormat> format;
    std::deque<std::int16_t> held;
    std::optional<CPcmConverter> converter;
};
