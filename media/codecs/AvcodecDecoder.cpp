#include "media/H264Decoder.h"

extern "C" {
#include <libavcodec/avcodec.h>
}

#include <algorithm>
#include <climits>

namespace media {

namespace {

class AvcodecDecoder : public H264Decoder
{
public:
    ~AvcodecDecoder() override
    {
        av_packet_free(&packet);
        av_frame_free(&next);
        av_frame_free(&shown);
        avcodec_free_context(&context);
    }

    bool open()
    {
        if (!context || !packet || !next || !shown)
            return false;
        context->flags |= AV_CODEC_FLAG_LOW_DELAY;
        context->thread_count = 1;
        context->max_pixels = 4096 * 4096;
        context->log_level_offset = AV_LOG_TRACE; // a peer's broken stream must not fill the log
        return avcodec_open2(context, nullptr, nullptr) == 0;
    }

    std::optional<Result> decode(ByteSpan units) override
    {
        if (units.empty() || units.size() > INT_MAX / 2 || av_new_packet(packet, int(units.size())) < 0)
            return std::nullopt;
        std::ranges::copy(units, packet->data);
        const int sent = avcodec_send_packet(context, packet);
        av_packet_unref(packet);
        av_frame_unref(shown);
        while (avcodec_receive_frame(context, next) == 0)
            std::swap(next, shown);
        if (!shown->data[0])
            return sent < 0 ? std::nullopt : std::optional(Result{});
        if (shown->format != AV_PIX_FMT_YUV420P && shown->format != AV_PIX_FMT_YUVJ420P)
            return std::nullopt;
        const auto plane = [this](int index) { return Plane{shown->data[index], shown->linesize[index]}; };
        return Result{{shown->width, shown->height, plane(0), plane(1), plane(2)},
                      shown->decode_error_flags != 0 || (shown->flags & AV_FRAME_FLAG_CORRUPT)};
    }

private:
    AVCodecContext *context = avcodec_alloc_context3(avcodec_find_decoder(AV_CODEC_ID_H264));
    AVPacket *packet = av_packet_alloc();
    AVFrame *next = av_frame_alloc();
    AVFrame *shown = av_frame_alloc();
};

}

extern "C" H264Decoder *newH264Decoder()
{
    auto decoder = std::make_unique<AvcodecDecoder>();
    return decoder->open() ? decoder.release() : nullptr;
}

}
