#pragma once

#include "media/H264Encoder.h"
#include "platform/base/Conveyor.h"

#include <atomic>

/// Turns the own camera's pictures into H.264, on a thread of its own, and never falls more than five pictures
/// behind. Between Start() and Stop() any thread may call.
class X264Codec
{
public:
    /// A NAL unit without its start code; called on the codec's thread.
    using Send = std::function<void(media::ByteSpan unit, bool isLastOfPicture)>;

    /// The bitrate is in kbit/s, here and below.
    X264Codec(int width, int height, int bitrate, Send send);

    static media::H264Encoder::Settings settings(int width, int height, int bitrate);

    void Start();
    /// Nothing is sent once this, or the destructor, has returned.
    void Stop();

    /// A picture of another size is scaled and cropped.
    void PutYUV(media::Picture picture) { pictures.push(std::move(picture)); }

    /// By a step within the bounds of the picture's width, from the next picture on.
    void AdjustBitrate(bool up);
    int bitrate() const { return wantedBitrate; }

private:
    void Encode(const media::Picture &picture);

    const int width, height;
    const Send send;
    std::atomic<int> wantedBitrate;
    int openBitrate = 0;
    std::unique_ptr<media::H264Encoder> encoder;
    Conveyor<media::Picture> pictures{6};
};
