#pragma once

#include "classroom/media/voice/voiceInterfaces.h"
#include "media/Resampler.h"

/// Brings a stream of sound from one format to another.
class CPcmConverter
{
public:
    static bool Knows(PcmFormat format)
    {
        return (format.channels == 1 || format.channels == 2) && format.rate >= 8000 && format.rate <= 192000;
    }

    /// Both formats must be known.
    CPcmConverter(PcmFormat from, PcmFormat to) : from(from), to(to), resampler(from.rate, to.rate, to.channels) {}

    media::Samples Convert(media::SampleSpan samples)
    {
        media::Samples converted;
        resampler.convert(media::withChannels(samples, from.channels, to.channels), converted);
        return converted;
    }

    const PcmFormat from;
    const PcmFormat to;

private:
    media::Resampler resampler;
};
