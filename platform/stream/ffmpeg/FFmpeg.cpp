#include "platform/stream/ffmpeg/FFmpeg.h"

#include <QLoggingCategory>

namespace stream {
namespace {

struct FFmpegKit : Kit {
    FFmpegKit()
    {
        av_log_set_level(AV_LOG_FATAL); // its lines quote addresses, and a damaged stream makes thousands
        avformat_network_init();
        // A few bytes of a film can tell of a table as large as the memory. The largest picture takes 38 MB.
        av_max_alloc(48 * 1024 * 1024);
    }

    std::unique_ptr<Source> source(const QUrl &address, qint64 patience, std::stop_token stop) override
    {
        return makeSource(address, patience, stop);
    }

    std::unique_ptr<Decoder> decoder() override { return makeDecoder(); }

    std::unique_ptr<Sink> sink(const QUrl &address, const Quality &quality, std::stop_token stop) override
    {
        return makeSink(address, quality, stop);
    }
};

}

bool succeeded(int result, const char *what)
{
    if (result < 0 && result != AVERROR_EOF && result != AVERROR_EXIT) {
        char reason[AV_ERROR_MAX_STRING_SIZE];
        // The screen tells the student; QT_LOGGING_RULES="live.stream.info=true" tells an engineer why.
        static const QLoggingCategory stream("live.stream", QtWarningMsg);
        qCInfo(stream, "%s failed: %s", what, av_make_error_string(reason, sizeof reason, result));
    }
    return result >= 0;
}

}

extern "C" stream::Kit *streamKit()
{
    static stream::FFmpegKit kit;
    return &kit;
}
