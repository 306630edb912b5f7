#include "platform/stream/ffmpeg/FFmpeg.h"

#include <QTransform>

namespace stream {
namespace {

// Phones film in 4K, which costs more than one processor can do, and more again to turn upright, and no window shows.
constexpr QSize largestShown(1920, 1920);
constexpr int threadsOfLargeFilms = 4;

// Makes images of frames. It is shared with the frames that wait to be shown, and used on the decoder's thread.
class Painter
{
public:
    QImage toImage(const AVFrame &frame, AVRational pixelShape)
    {
        const QSize size = shownSize(frame, pixelShape.num ? pixelShape : frame.sample_aspect_ratio);
        scaler.reset(sws_getCachedContext(scaler.release(), frame.width, frame.height, AVPixelFormat(frame.format),
                                          size.width(), size.height(), AV_PIX_FMT_RGB32, SWS_FAST_BILINEAR, nullptr,
                                          nullptr, nullptr));
        // Vector instructions write past the end of a row.
        const int stride = FFALIGN(size.width(), 32) * 4;
        AVBufferRef *memory = scaler ? memoryOf(std::size_t(stride) * size.height() + 128) : nullptr;
        if (!memory)
            return {};
        const int *colours = sws_getCoefficients(frame.colorspace);
        sws_setColorspaceDetails(scaler.get(), colours, frame.color_range == AVCOL_RANGE_JPEG, colours, 1, 0, 1 << 16,
                                 1 << 16);
        std::uint8_t *const planes[4] = {memory->data};
        const int strides[4] = {stride};
        sws_scale(scaler.get(), frame.data, frame.linesize, 0, frame.height, planes, strides);
        const auto release = [](void *memory) { Free()(static_cast<AVBufferRef *>(memory)); };
        return QImage(memory->data, size.width(), size.height(), stride, QImage::Format_RGB32, release, memory);
    }

private:
    // The pixels of standard definition and of old camcorders are not square.
    static QSize shownSize(const AVFrame &frame, AVRational pixelShape)
    {
        const double shape = av_q2d(pixelShape);
        const QSize size(shape > 0.2 && shape < 5 ? qRound(frame.width * shape) : frame.width, frame.height);
        return size.boundedTo(largestShown) == size ? size : size.scaled(largestShown, Qt::KeepAspectRatio);
    }

    // It is used again once its picture is no longer shown: new memory comes page by page, which costs as much as
    // making the picture.
    AVBufferRef *memoryOf(std::size_t size)
    {
        if (std::exchange(pooled, size) != size)
            pool.reset(av_buffer_pool_init(size, nullptr));
        return pool ? av_buffer_pool_get(pool.get()) : nullptr;
    }

    Owned<SwsContext> scaler;
    Owned<AVBufferPool> pool;
    std::size_t pooled = 0;
};

class FFmpegDecoder : public Decoder
{
public:
    void decode(const Packet &packet, const Output &output) override
    {
        AVCodecContext *codec = (packet.isSound ? sound : picture).codecFor(packet.content->format);
        AVPacket &coded = *packet.content->packet;
        if (coded.pts != AV_NOPTS_VALUE)
            coded.pts += packet.time - coded.dts;
        coded.dts = packet.time;
        if (!codec || avcodec_send_packet(codec, &coded) < 0) {
            blind = blind || (!packet.isSound && coded.flags & AV_PKT_FLAG_KEY); // the others follow from that one
            return;
        }
        for (;;) {
            const std::shared_ptr<AVFrame> frame(av_frame_alloc(), Free());
            if (avcodec_receive_frame(codec, frame.get()) < 0)
                return;
            blind = blind && packet.isSound;
            if (packet.isSound)
                giveSound(*frame, packet.time, output);
            else
                output.picture(frame->pts == AV_NOPTS_VALUE ? packet.time : frame->pts,
                               [painter = painter, frame, turns = packet.content->quarterTurns,
                                shape = packet.content->pixelShape] {
                                   return painter->toImage(*frame, shape).transformed(QTransform().rotate(90 * turns));
                               });
        }
    }

    bool isBlind() const override { return blind; }

private:
    struct Track {
        std::shared_ptr<const AVCodecParameters> format;
        Owned<AVCodecContext> codec;

        AVCodecContext *codecFor(const std::shared_ptr<const AVCodecParameters> &wanted)
        {
            if (std::exchange(format, wanted) == wanted)
                return codec.get();
            const AVCodec *decoder = avcodec_find_decoder(format->codec_id);
            codec.reset(avcodec_alloc_context3(decoder));
            codec->max_pixels = 4096 * 2304;
            codec->pkt_timebase = inMilliseconds;
            if (format->width * format->height > 1920 * 1088)
                codec->thread_count = threadsOfLargeFilms; // else they only delay the picture
            if (avcodec_parameters_to_context(codec.get(), format.get()) < 0
                || !succeeded(avcodec_open2(codec.get(), decoder, nullptr), "Opening a decoder"))
                codec.reset();
            return codec.get();
        }
    };

    void giveSound(AVFrame &frame, qint64 packetTime, const Output &output)
    {
        const double time = frame.pts == AV_NOPTS_VALUE ? soundEnd.value_or(double(packetTime)) : double(frame.pts);
        soundEnd = time + 1000.0 * frame.nb_samples / std::max(1, frame.sample_rate);
        if (const auto played = resampled(frame))
            output.sound(qRound64(time),
                         {reinterpret_cast<const std::int16_t *>(played->data[0]),
                          std::size_t(played->nb_samples * playChannels)});
    }

    Owned<AVFrame> resampled(AVFrame &frame)
    {
        if (frame.ch_layout.order == AV_CHANNEL_ORDER_UNSPEC)
            av_channel_layout_default(&frame.ch_layout, frame.ch_layout.nb_channels);
        Owned<AVFrame> played(av_frame_alloc());
        av_channel_layout_default(&played->ch_layout, playChannels);
        played->sample_rate = playRate;
        played->format = AV_SAMPLE_FMT_S16;
        if (swr_convert_frame(resampler.get(), played.get(), &frame) >= 0)
            return played;
        resampler.reset(swr_alloc()); // the format has changed: it sets itself up anew from the next frame
        return nullptr;
    }

    Track picture, sound;
    std::optional<double> soundEnd; // where the next begins, if it has no time of its own
    bool blind = false;
    std::shared_ptr<Painter> painter = std::make_shared<Painter>();
    Owned<SwrContext> resampler{swr_alloc()};
};

}

std::unique_ptr<Decoder> makeDecoder() { return std::make_unique<FFmpegDecoder>(); }

}
