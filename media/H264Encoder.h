#pragma once

#include "media/Picture.h"
#include "media/h264.h"

#include <memory>
#include <string>

namespace media {

/// x264 without delay: every picture comes out of the call that it went into. For one thread at a time.
class H264Encoder
{
public:
    struct Settings {
        // An odd size loses its last column or row.
        int width = 0;
        int height = 0;
        int frameRate = 15;
        std::string preset = "superfast";
        std::string profile = {}; // none: whatever the options need
        // As x264's command line names them: {"bitrate", "300"}, {"keyint", "15"}. Unless these say otherwise, there
        // is one thread, and key frames repeat the parameter sets.
        std::vector<std::pair<std::string, std::string>> options = {};
    };

    struct Frame {
        bool key = false;
        std::vector<ByteSpan> units; // until the next call
    };

    /// Null when x264 is missing or refuses the settings.
    static std::unique_ptr<H264Encoder> create(const Settings &settings);
    virtual ~H264Encoder() = default;

    virtual const h264::ParameterSets &parameterSets() const = 0;
    /// Nothing for a picture of another size, or when x264 fails.
    virtual std::optional<Frame> encode(const PictureView &picture, bool forceKey = false) = 0;
};

}
