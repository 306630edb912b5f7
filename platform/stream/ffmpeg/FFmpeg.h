#pragma once

#include "platform/stream/Streams.h"

#include <QDeadlineTimer>
#include <QFile>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/display.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

namespace stream {

struct Free {
    void operator()(AVBufferPool *pool) const { av_buffer_pool_uninit(&pool); }
    void operator()(AVBufferRef *memory) const { av_buffer_unref(&memory); }
    void operator()(AVCodecContext *codec) const { avcodec_free_context(&codec); }
    void operator()(AVCodecParameters *parameters) const { avcodec_parameters_free(&parameters); }
    void operator()(AVFrame *frame) const { av_frame_free(&frame); }
    void operator()(AVPacket *packet) const { av_packet_free(&packet); }
    void operator()(SwrContext *resampler) const { swr_free(&resampler); }
    void operator()(SwsContext *scaler) const { sws_freeContext(scaler); }
};
template <typename T>
using Owned = std::unique_ptr<T, Free>;

inline constexpr AVRational inMilliseconds{1, 1000};

struct Packet::Content {
    Owned<AVPacket> packet; // with its times in milliseconds
    std::shared_ptr<const AVCodecParameters> format;
    int quarterTurns = 0;    // phones film sideways, and say how the picture is to be turned
    AVRational pixelShape{}; // as the file has it; mostly the pictures say it themselves
};

/// Options for one call of the library.
struct Dictionary {
    Dictionary(std::initializer_list<std::pair<const char *, const char *>> options)
    {
        for (const auto &[name, value] : options)
            av_dict_set(&entries, name, value, 0);
    }
    Dictionary(const Dictionary &) = delete;
    ~Dictionary() { av_dict_free(&entries); }

    AVDictionary *entries = nullptr;
};

/// Ends a wait for the network. The library's own option "timeout" would make RTMP listen instead of connect.
struct Interruption {
    std::stop_token stop;
    QDeadlineTimer deadline = {};

    AVIOInterruptCB callback()
    {
        return {[](void *self) -> int { return static_cast<Interruption *>(self)->isDue(); }, this};
    }
    bool isDue() const { return stop.stop_requested() || deadline.hasExpired(); }
};

/// The library takes the name of a file as it stands, without the escapes of an address.
inline QByteArray nameOf(const QUrl &address)
{
    return address.isLocalFile() ? "file:" + QFile::encodeName(address.toLocalFile()) : address.toEncoded();
}

/// Logs a failure, without the address, which may hold a key. True when the result is none.
bool succeeded(int result, const char *what);

std::unique_ptr<Source> makeSource(const QUrl &address, qint64 patience, std::stop_token stop);
std::unique_ptr<Decoder> makeDecoder();
std::unique_ptr<Sink> makeSink(const QUrl &address, const Quality &quality, std::stop_token stop);

}
