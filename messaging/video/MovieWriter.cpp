#include "messaging/calls/pictures/MovieFile.h"

#include <QFile>

extern "C" {
#include <libavformat/avformat.h>
}

namespace {

constexpr AVRational pictureTime{1, 15};
constexpr int sampleRate = 16'000;

class MovieWriter : public MovieFile
{
public:
    ~MovieWriter() override
    {
        if (format)
            avio_closep(&format->pb);
        avformat_free_context(format);
        av_packet_free(&packet);
    }

    bool open(const QString &path, media::ByteSpan parameterSets, media::h264::Size size)
    {
        const QByteArray address = "file:" + QFile::encodeName(path);
        // In fragments, what was recorded survives a client that is killed, and a track without samples is kept.
        AVDictionary *options = nullptr;
        av_dict_set(&options, "movflags", "frag_keyframe+empty_moov", 0);
        const bool hasHeader = packet && avformat_alloc_output_context2(&format, nullptr, "mov", nullptr) >= 0
            && AddVideoStream(parameterSets, size) && AddAudioStream()
            && avio_open(&format->pb, address.constData(), AVIO_FLAG_WRITE) >= 0
            && avformat_write_header(format, &options) >= 0;
        av_dict_free(&options);
        return hasHeader;
    }

    bool write(media::ByteSpan units, bool isKey) override
    {
        if (av_new_packet(packet, int(units.size())) < 0)
            return false;
        std::ranges::copy(units, packet->data);
        packet->flags = isKey ? AV_PKT_FLAG_KEY : 0;
        packet->pts = packet->dts = pictures++;
        packet->duration = 1;
        av_packet_rescale_ts(packet, pictureTime, format->streams[0]->time_base);
        const bool isWritten = av_write_frame(format, packet) >= 0;
        av_packet_unref(packet);
        return isWritten;
    }

    bool finish() override
    {
        const bool isWritten = av_write_trailer(format) >= 0;
        return avio_closep(&format->pb) >= 0 && isWritten;
    }

private:
    AVCodecParameters *addStream(AVMediaType type, AVCodecID codec, AVRational timeBase)
    {
        AVStream *stream = avformat_new_stream(format, nullptr);
        if (!stream)
            return nullptr;
        stream->time_base = timeBase;
        stream->codecpar->codec_type = type;
        stream->codecpar->codec_id = codec;
        return stream->codecpar;
    }

    bool AddVideoStream(media::ByteSpan parameterSets, media::h264::Size size)
    {
        AVCodecParameters *video = addStream(AVMEDIA_TYPE_VIDEO, AV_CODEC_ID_H264, pictureTime);
        if (!video)
            return false;
        video->width = size.width;
        video->height = size.height;
        video->extradata = static_cast<std::uint8_t *>(av_mallocz(parameterSets.size() + AV_INPUT_BUFFER_PADDING_SIZE));
        if (!video->extradata)
            return false;
        video->extradata_size = int(parameterSets.size());
        std::ranges::copy(parameterSets, video->extradata);
        return true;
    }

    bool AddAudioStream()
    {
        AVCodecParameters *audio = addStream(AVMEDIA_TYPE_AUDIO, AV_CODEC_ID_MP3, {1, sampleRate});
        if (!audio)
            return false;
        audio->sample_rate = sampleRate;
        audio->bit_rate = 24'000;
        audio->format = AV_SAMPLE_FMT_S16P;
        audio->frame_size = 576;
        av_channel_layout_default(&audio->ch_layout, 1);
        return true;
    }

    AVFormatContext *format = nullptr;
    AVPacket *packet = av_packet_alloc();
    std::int64_t pictures = 0;
};

}

MovieFile *newMovieFile(const QString &path, media::ByteSpan parameterSets, media::h264::Size size)
{
    auto writer = std::make_unique<MovieWriter>();
    return writer->open(path, parameterSets, size) ? writer.release() : nullptr;
}
