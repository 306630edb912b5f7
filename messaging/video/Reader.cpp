#include "messaging/message/Video.h"

#include <QFile>
#include <QTransform>

#include <memory>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/display.h>
#include <libswscale/swscale.h>
}

namespace {

struct Free {
    void operator()(AVFormatContext *format) const { avformat_close_input(&format); }
    void operator()(AVCodecContext *codec) const { avcodec_free_context(&codec); }
    void operator()(AVPacket *packet) const { av_packet_free(&packet); }
    void operator()(AVFrame *frame) const { av_frame_free(&frame); }
    void operator()(SwsContext *scaler) const { sws_freeContext(scaler); }
};
template <typename T>
using Owned = std::unique_ptr<T, Free>;

// Phones film sideways and say how the picture is to be turned.
QTransform turnOf(const AVStream *stream)
{
    const std::uint8_t *matrix = av_stream_get_side_data(stream, AV_PKT_DATA_DISPLAYMATRIX, nullptr);
    return matrix ? QTransform().rotate(-av_display_rotation_get(reinterpret_cast<const std::int32_t *>(matrix)))
                  : QTransform();
}

QImage toImage(const AVFrame *frame, AVRational pixelShape)
{
    const double shape = av_q2d(pixelShape); // not square in standard definition
    const int width = shape > 0.2 && shape < 5 ? qRound(frame->width * shape) : frame->width;
    // The scaler writes whole blocks, past the end of a row; a frame of its own library has room for that.
    const Owned<AVFrame> padded(av_frame_alloc());
    padded->width = width;
    padded->height = frame->height;
    padded->format = AV_PIX_FMT_BGRA;
    const Owned<SwsContext> scaler(sws_getContext(frame->width, frame->height, AVPixelFormat(frame->format), width,
                                                  frame->height, AV_PIX_FMT_BGRA, SWS_BILINEAR, nullptr, nullptr,
                                                  nullptr));
    if (!scaler || av_frame_get_buffer(padded.get(), 0) < 0
        || sws_scale(scaler.get(), frame->data, frame->linesize, 0, frame->height, padded->data, padded->linesize) < 0)
        return {};
    return QImage(padded->data[0], width, frame->height, padded->linesize[0], QImage::Format_RGB32).copy();
}

QImage firstFrame(AVFormatContext *format)
{
    const AVCodec *decoder = nullptr;
    const int index = av_find_best_stream(format, AVMEDIA_TYPE_VIDEO, -1, -1, &decoder, 0);
    if (index < 0)
        return {};
    const AVStream *stream = format->streams[index];
    const Owned<AVCodecContext> codec(avcodec_alloc_context3(decoder));
    if (avcodec_parameters_to_context(codec.get(), stream->codecpar) < 0
        || avcodec_open2(codec.get(), decoder, nullptr) < 0)
        return {};
    const Owned<AVPacket> packet(av_packet_alloc());
    const Owned<AVFrame> frame(av_frame_alloc());
    // After the last packet an empty one makes the decoder give what it still holds.
    for (bool more = true; more;) {
        more = av_read_frame(format, packet.get()) >= 0;
        if (!more || packet->stream_index == index)
            avcodec_send_packet(codec.get(), more ? packet.get() : nullptr);
        av_packet_unref(packet.get());
        if (avcodec_receive_frame(codec.get(), frame.get()) == 0)
            return toImage(frame.get(), av_guess_sample_aspect_ratio(format, format->streams[index], frame.get()))
                .transformed(turnOf(stream));
    }
    return {};
}

}

VideoFacts readVideoFile(const QString &path)
{
    AVFormatContext *opened = nullptr;
    // Without the scheme a path with a colon would be taken for an address.
    if (avformat_open_input(&opened, ("file:" + QFile::encodeName(path)).constData(), nullptr, nullptr) < 0)
        return {};
    const Owned<AVFormatContext> format(opened);
    if (avformat_find_stream_info(opened, nullptr) < 0)
        return {};
    return {firstFrame(opened), std::max<qint64>(0, opened->duration / AV_TIME_BASE)};
}
