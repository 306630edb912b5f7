/*
 * Encodes pictures on a thread of its own and sends the resulting NAL units one by one. The
 * bitrate may be changed meanwhile: AdjustBitrate only records the wish, and the next picture
 * opens a new encoder for it.
 */
#include "messaging/calls/pictures/X264Codec.h"

#include "media/conversions.h"
#include "messaging/base/CPLogServer.h"

using namespace media;

namespace {

bool isWanted(ByteSpan unit)
{
    // Other kinds of unit, such as supplemental information, are not sent.
    return h264::isSlice(unit) || h264::typeOf(unit) == h264::Sps || h264::typeOf(unit) == h264::Pps;
}

}

X264Codec::X264Codec(int width, int height, int bitrate, Send send)
    : width(width), height(height), send(std::move(send)), wantedBitrate(bitrate)
{
}

H264Encoder::Settings X264Codec::settings(int width, int height, int bitrate)
{
    return {.width = width,
            .height = height,
            .options = {{"threads", "4"},
                        {"sliced-threads", "1"},
                        {"level", "3.0"},
                        {"keyint", "15"},
                        {"min-keyint", "15"},
                        {"bitrate", std::to_string(bitrate)}}};
}

void X264Codec::Start() { pictures.start(std::bind_front(&X264Codec::Encode, this)); }

void X264Codec::Stop()
{
    pictures.stop();
    // Encode uses the encoder on the conveyor's thread, so it goes only after that has stopped. A
    // later Start opens a new one.
    encoder.reset();
}

void X264Codec::AdjustBitrate(bool up)
{
    const bool isSmall = width == 240 || width == 288 || width == 320 || width == 352;
    // Other widths keep the bitrate they began with.
    if (!isSmall && width != 480 && width != 640)
        return;
    // At width 320, 120 rises to 180 and then to 200, not 270; going down, 58 becomes 50, not 38.
    const int least = isSmall ? 50 : 100, most = isSmall ? 200 : 400, now = wantedBitrate;
    if (up && now < most)
        wantedBitrate = std::min(now * 3 / 2, most);
    else if (!up && now > least)
        wantedBitrate = std::max(now * 2 / 3, least);
}

void X264Codec::Encode(const Picture &picture)
{
    if (const int wanted = wantedBitrate; !encoder || wanted != openBitrate) {
        encoder = H264Encoder::create(settings(width, height, wanted));
        // Opening is tried again with each picture, but repeated failures at the same bitrate do
        // not repeat the warning.
        if (std::exchange(openBitrate, wanted) != wanted && !encoder)
            qCWarning(chirpa, "x264 encoder handle is NULL,can not encode video");
    }
    if (!encoder)
        return;
    const bool fits = picture.width() == width && picture.height() == height;
    auto frame = fits ? encoder->encode(picture) : encoder->encode(filled(picture, width, height));
    if (!frame)
        return;
    // Filtered before the loop, so that the mark for the last unit falls on one that is really
    // sent.
    std::erase_if(frame->units, std::not_fn(isWanted));
    for (const ByteSpan &unit : frame->units)
        send(unit, &unit == &frame->units.back());
}
