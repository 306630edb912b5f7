/*
 * Sets up one codec for either coder of a shared desktop. The constructor fixes the working size,
 * which may be smaller than the screen, and gives the codec both sizes.
 */
#include "classroom/media/share/h264_coderbase.h"

#include "classroom/base/LogWrapper.h"

namespace {

media::h264::Size reduced(int width, int height)
{
    if (width <= 1024)
        return {width, height};
    // Both sides shrink to 80 or 75 percent and then down to a multiple of 32: 1920 x 1080 becomes
    // 1440 x 810 and then 1440 x 800.
    const auto shrink = [percent = width < 1440 ? 80 : 75](int side) {
        return int(std::int64_t(side) * percent / 100 / 32 * 32);
    };
    return {shrink(width), shrink(height)};
}

} // namespace

h264_coderbase::h264_coderbase(CUcVideoCodec::Mode mode, int width, int height, bool scalingAllowed)
    : real(scalingAllowed ? reduced(width, height) : media::h264::Size{width, height}), codec(mode)
{
    // Where scaling is allowed the bitrate is -1, the high profile without an upper rate;
    // otherwise 0 picks the baseline profile.
    const codec_param param{.cx = real.width,
                            .cy = real.height,
                            .keyInterval = 180,
                            .m_iInColorFormat = VIDEO_FORMAT_BGR24,
                            .m_iOuColorFormat = VIDEO_FORMAT_RGB24,
                            .m_iQP = codec_param::bottomUp,
                            .bitrate = scalingAllowed ? -1 : 0};
    const int result = codec.InitWithSource(param, width, height);
    UC_LOG(Info,
           "h264_coderbase::h264_coderbase: m_pEncoder=" << &codec << ",w=" << width << ",h=" << height
                                                         << ",rv=" << result << " this=" << this);
}

std::optional<DecodedPicture> H264_DECODER::decode(media::ByteSpan frame, bool key)
{
    DecodedPicture picture;
    // A frame can be decoded without an error and still make no picture; both cases answer
    // nothing.
    if (codec.DecodeFrame(frame, key, picture) != 0 || picture.data.empty())
        return std::nullopt;
    return picture;
}
