/*
 * Configures an H.264 encoder and packs what it produces into frames of slices, each behind its
 * length. The bitrate chooses between two sets of options. Init has to succeed before EncodeFrame
 * gives anything, and a request for a key frame stays pending until a picture has been encoded.
 */
#include "classroom/media/codec/FFcodec.h"

#include "classroom/base/Error.h"
#include "classroom/base/LogWrapper.h"

#include <algorithm>

namespace {

media::H264Encoder::Settings settingsFor(const codec_param &param)
{
    media::H264Encoder::Settings settings{.width = param.cx, .height = param.cy, .frameRate = 20};
    // Without a bitrate the quantizer is fixed; with one, the quality is held constant under a
    // rate limit.
    if (param.bitrate == 0) {
        // An interval below 1 counts as not set and gives 300. Otherwise 50 becomes 150 and 1000
        // becomes 300, so it does not fall below min-keyint.
        const int keyInterval = param.keyInterval < 1 ? 300 : std::clamp(param.keyInterval, 150, 300);
        settings.preset = "medium";
        settings.profile = "baseline";
        settings.options = {{"keyint", std::to_string(keyInterval)},
                            {"min-keyint", "150"},
                            {"qp", "31"},
                            {"ref", "1"},
                            {"me", "dia"},
                            {"merange", "15"}};
    } else {
        // Serves as rate and as buffer size, so the buffer holds one second at the highest rate.
        const std::string limit = std::to_string(std::max(param.bitrate, 0));
        settings.preset = "fast";
        settings.profile = "high";
        settings.options = {
            {"keyint", "200"},       {"crf", "24"},       {"vbv-maxrate", limit}, {"vbv-bufsize", limit},
            {"level", "4.1"},        {"fullrange", "on"}, {"colorprim", "bt709"}, {"transfer", "iec61966-2-1"},
            {"colormatrix", "bt709"}};
    }
    // Keeps the parameter sets out of the stream; the receiver gets them from GetAvgData.
    settings.options.emplace_back("repeat-headers", "0");
    return settings;
}

} // namespace

int CFFcodec::Init(const codec_param &param)
{
    UC_LOG(Info,
           "CFFcodec::Init cx " << param.cx << " cy " << param.cy << " qp = " << param.m_iQP
                                << ",bitrate=" << param.bitrate << " this=" << this);
    // A failure leaves no encoder, not the previous one, so EncodeFrame then returns nothing.
    encoder = media::H264Encoder::create(settingsFor(param));
    return encoder ? UC_OK : UC_ERROR_FAILURE;
}

std::optional<EncodedFrame> CFFcodec::EncodeFrame(const media::PictureView &picture)
{
    const auto encoded = encoder ? encoder->encode(picture, forceKey) : std::nullopt;
    if (!encoded)
        return std::nullopt;
    // Cleared after a success only, so a failed picture passes the request on to the next.
    forceKey = false;
    frame.clear();
    // Units that are not slices, such as supplemental information, are left out of the frame.
    for (const media::ByteSpan unit : encoded->units)
        if (media::h264::isSlice(unit))
            media::h264::appendWithLength(frame, unit);
    return EncodedFrame{encoded->key, frame};
}
