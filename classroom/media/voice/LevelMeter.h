#pragma once

#include "media/sound.h"

#include <algorithm>

/// The speech level of a stream of 10 ms pieces. It is taken anew every 100 ms, and falls slowly.
class CLevelMeter
{
public:
    void Add(media::SampleSpan piece)
    {
        peak = std::max(peak, media::peak(piece));
        if (++pieces % 10 != 0)
            return;
        level = media::speechLevel(peak);
        peak /= 4;
    }

    unsigned level = 0;

private:
    int peak = 0;
    unsigned pieces = 0;
};
