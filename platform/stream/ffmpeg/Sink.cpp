#include "platform/stream/ffmpeg/FFmpeg.h"

#include <speex/speex_preprocess.h>

namespace stream {
namespace {

constexpr int patience = 8000;

class FFmpegSink : public Sink
{
public:
    FFmpegSink(const QUrl &address, const Quality &quality, std::stop_token stop)
        : address(address), quality(quality), interruption{address.isLocalFile() ? std::stop_token() : stop},
          denoiser(speex_preprocess_state_init(quality.soundRate / 100, quality.soundRate),
                   speex_preprocess_state_destroy)
    {
    }

    ~FFmpegSink() override
    {
        if (!output)
            return;
        interruption = {{}, QDeadlineTimer(500)}; // time to say goodbye
        avio_closep(&output->pb);
        avformat_free_context(output);
    }

    bool open() override
    {
        const bool isFile = address.isLocalFile();
        Dictionary network{{"protocol_whitelist", isFile ? "file" : "rtmp,tcp"}, {"tcp_nodelay", "1"}};
        Dictionary format{{"flvflags", "no_duration_filesize"}, {"movflags", "faststart"}};
        const AVIOInterruptCB callback = interruption.callback();
        interruption.deadline.setRemainingTime(patience);
        return check(avformat_alloc_output_context2(&output, nullptr, isFile ? "mp4" : "flv", nameOf(address)))
            && openPicture() && openSound()
            && check(avio_open2(&output->pb, nameOf(address), AVIO_FLAG_WRITE, &callback, &network.entries))
            && check(avformat_write_header(output, &format.entries));
    }

    bool addPicture(qint64 time, const QImage &image) override
    {
        const Owned<AVFrame> frame(av_frame_alloc());
        frame->width = picture->width;
        frame->height = picture->height;
        frame->format = picture->pix_fmt;
        frame->pts = lastPicture = std::max(time, lastPicture + 1);
        scaler.reset(sws_getCachedContext(scaler.release(), image.width(), image.height(), AV_PIX_FMT_RGB32,
                                          frame->width, frame->height, picture->pix_fmt, SWS_BILINEAR, nullptr, nullptr,
                                          nullptr));
        if (!scaler || !check(av_frame_get_buffer(frame.get(), 0)))
            return false;
        const std::uint8_t *const planes[4] = {image.constBits()};
        const int strides[4] = {int(image.bytesPerLine())};
        sws_scale(scaler.get(), planes, strides, 0, image.height(), frame->data, frame->linesize);
        return send(*picture, *frame);
    }

    bool addSound(qint64 time, std::span<std::int16_t> piece) override
    {
        if (quality.suppressesNoise)
            speex_preprocess_run(denoiser.get(), piece.data());
        const qint64 start = av_rescale(time, quality.soundRate, 1000) - std::ssize(samples);
        for (const std::int16_t sample : piece)
            samples.push_back(float(sample) / 32768);
        if (std::ssize(samples) < sound->frame_size)
            return true;
        const Owned<AVFrame> frame(av_frame_alloc());
        frame->ch_layout = sound->ch_layout;
        frame->format = sound->sample_fmt;
        frame->nb_samples = sound->frame_size;
        frame->pts = start + sound->initial_padding; // no time in the stream may lie below zero
        if (!check(av_frame_get_buffer(frame.get(), 0)))
            return false;
        std::copy_n(samples.begin(), frame->nb_samples, reinterpret_cast<float *>(frame->data[0]));
        samples.erase(samples.begin(), samples.begin() + frame->nb_samples);
        return send(*sound, *frame);
    }

    bool finish() override
    {
        interruption.deadline.setRemainingTime(patience);
        return lastPicture >= 0 && check(av_write_trailer(output));
    }

private:
    static bool check(int result) { return succeeded(result, "Publishing"); }

    // No delay in the coder and a key frame each second: a viewer who comes in sees a picture within that second.
    bool openPicture()
    {
        picture.reset(avcodec_alloc_context3(avcodec_find_encoder_by_name("libx264")));
        picture->width = quality.size.width();
        picture->height = quality.size.height();
        picture->pix_fmt = AV_PIX_FMT_YUV420P;
        picture->time_base = inMilliseconds;
        picture->framerate = {quality.fps, 1};
        picture->gop_size = quality.fps;
        picture->bit_rate = picture->rc_max_rate = picture->rc_buffer_size = quality.videoBitRate;
        picture->thread_count = 1;
        return addTrack(*picture, {{"preset", "veryfast"}, {"tune", "zerolatency"}, {"profile", "main"}});
    }

    bool openSound()
    {
        sound.reset(avcodec_alloc_context3(avcodec_find_encoder(AV_CODEC_ID_AAC)));
        av_channel_layout_default(&sound->ch_layout, 1);
        sound->sample_fmt = AV_SAMPLE_FMT_FLTP;
        sound->sample_rate = quality.soundRate;
        sound->time_base = {1, quality.soundRate};
        sound->bit_rate = quality.soundBitRate;
        return addTrack(*sound, {});
    }

    bool addTrack(AVCodecContext &codec, Dictionary options)
    {
        codec.flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
        return check(avcodec_open2(&codec, nullptr, &options.entries))
            && check(avcodec_parameters_from_context(avformat_new_stream(output, nullptr)->codecpar, &codec));
    }

    bool send(AVCodecContext &codec, const AVFrame &frame)
    {
        interruption.deadline.setRemainingTime(patience);
        bool sent = check(avcodec_send_frame(&codec, &frame));
        for (const Owned<AVPacket> packet(av_packet_alloc());
             sent && avcodec_receive_packet(&codec, packet.get()) == 0;) {
            packet->stream_index = &codec == sound.get();
            av_packet_rescale_ts(packet.get(), codec.time_base, output->streams[packet->stream_index]->time_base);
            if (!std::exchange(hasBegun, true)) // nothing may be older than the first packet, and sound comes late
                packet->pts = packet->dts = 0;
            sent = check(av_write_frame(output, packet.get()));
            avio_flush(output->pb);
        }
        return sent;
    }

    QUrl address;
    Quality quality;
    Interruption interruption;
    std::unique_ptr<SpeexPreprocessState, decltype(&speex_preprocess_state_destroy)> denoiser;
    AVFormatContext *output = nullptr;
    Owned<AVCodecContext> picture, sound;
    Owned<SwsContext> scaler;
    bool hasBegun = false;
    qint64 lastPicture = -1;
    std::vector<float> samples; // less than a frame
};

}

std::unique_ptr<Sink> makeSink(const QUrl &address, const Quality &quality, std::stop_token stop)
{
    return std::make_unique<FFmpegSink>(address, quality, stop);
}

}
