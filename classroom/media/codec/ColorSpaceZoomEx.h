#pragma once

#include "classroom/media/codec/UcVideoColorZoomWrapper.h"

#include <tuple>

/// A step on the road of frames whose shape may change at any time. It does nothing where nothing is to be done.
class CColorSpaceZoomEx
{
public:
    int InitIfNeed(const FrameShape &source, const FrameShape &destination, bool flip = false)
    {
        const auto wanted = std::tuple(source, destination, flip);
        if (wanted == task && result == 0)
            return 0;
        task = wanted;
        result = IsNeeded() ? converter.Init(source, destination, flip) : 0;
        return result;
    }

    /// Empty when it fails.
    media::ByteSpan Convert(media::ByteSpan frame)
    {
        if (IsNeeded())
            return converter.ConvertBuffer(frame);
        const std::size_t length = std::get<0>(task).Length();
        return frame.first(frame.size() < length ? 0 : length);
    }

private:
    bool IsNeeded() const { return std::get<0>(task) != std::get<1>(task); }

    std::tuple<FrameShape, FrameShape, bool> task;
    int result = 0;
    CUcVideoColorZoomWrapper converter;
};
