#pragma once

#include "classroom/media/common/formats.h"
#include "media/bytes.h"

#include <mutex>
#include <utility>

/// Hands the newest frame from one thread to another. A frame is copied once; after that buffers change places.
class CVideoFrame
{
public:
    struct Content {
        CaptureParam description;
        media::Bytes data;
    };

    void SetBuffer(const CaptureParam &description, media::ByteSpan data)
    {
        const std::lock_guard lock(mutex);
        content.description = description;
        content.data.assign(data.begin(), data.end());
        filled = true;
    }

    /// False, with `taken` as it was, when no frame has come since the last one.
    bool Swap(Content &taken)
    {
        const std::lock_guard lock(mutex);
        if (filled)
            std::swap(content, taken);
        return std::exchange(filled, false);
    }

private:
    std::mutex mutex;
    Content content;
    bool filled = false;
};
