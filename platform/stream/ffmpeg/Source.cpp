#include "platform/stream/ffmpeg/FFmpeg.h"

namespace stream {
namespace {

int quarterTurnsOf(const AVStream *stream)
{
    const std::uint8_t *matrix = av_stream_get_side_data(stream, AV_PKT_DATA_DISPLAYMATRIX, nullptr);
    const double degrees = matrix ? av_display_rotation_get(reinterpret_cast<const std::int32_t *>(matrix)) : 0;
    return std::isfinite(degrees) ? qRound(-degrees / 90) : 0;
}

constexpr qint64 longestPart = 10'000; // of most playlists

class FFmpegSource : public Source
{
public:
    FFmpegSource(const QUrl &address, qint64 patience, std::stop_token stop)
        : address(address), patience(patience), interruption{stop}
    {
    }
    ~FFmpegSource() override
    {
        avformat_close_input(&input);
        avio_close(std::exchange(connection, nullptr));
    }

    // avformat_find_stream_info() would cost seconds; the first packets tell all that the decoders need.
    bool open(bool wasOnAir) override
    {
        refusesRecording = wasOnAir;
        input = avformat_alloc_context();
        input->interrupt_callback = {isDue, this};
        input->opaque = this;
        libraryOpen = std::exchange(input->io_open, openPart);
        // A file may be a stranger's: as a playlist it could name other files, or addresses.
        const bool isFile = address.isLocalFile();
        Dictionary options{{"protocol_whitelist", isFile ? "file" : "rtmp,http,https,tcp,tls,crypto"},
                           {"format_whitelist", isFile ? "mov" : "flv,live_flv,hls,mpegts,mov,aac,mp3"},
                           {"extension_picky", "0"}}; // the parts of a playlist need not be called .ts
        if (isFile)
            input->max_streams = 16; // each has its table; a phone's films have up to six
        interruption.deadline.setRemainingTime(patience);
        if (!check(avformat_open_input(&input, nameOf(address), nullptr, &options.entries)))
            return false;
        isOpen = true;
        chooseQuality();
        return true;
    }

    std::optional<Packet> read(qint64 ahead) override
    {
        // In a part that is an MP4 file the next sound may lie behind all pictures, which take a slow line long.
        const qint64 shortest = hasMp4Parts() ? 2 * patience : patience;
        // The library looks for the next part of a class when the last one is over, and again after half its length.
        interruption.deadline.setRemainingTime(std::clamp(ahead * 3 / 2 + 1000, shortest, 2 * patience));
        Owned<AVPacket> packet(av_packet_alloc());
        while (check(av_read_frame(input, packet.get()))) {
            if (Track *track = trackOf(*packet)) {
                holdsMore = true;
                return wrap(std::move(packet), *track);
            }
            av_packet_unref(packet.get());
        }
        if (why != Ending::finished || !picture.format || !std::exchange(holdsMore, false))
            return {};
        picture.time = picture.latest;
        return wrap(std::move(packet), picture); // an empty one makes the decoder give what it still holds
    }

    bool seek(qint64 time) override
    {
        interruption.deadline.setRemainingTime(patience);
        // A playlist can be sought in only once its first time is known. Of a part that is said to be longer than it
        // is, the first picture is left out, and with it most of the others: the part before leads there.
        if (!start && !read(0))
            return false;
        if (hasMp4Parts()) { // there the library finds nothing, but reads all that follow to tell
            why = Ending::finished;
            return false;
        }
        if (isPlaylist())
            time = std::max(std::min(time, *start + 1), time - longestPart);
        holdsMore = false;
        picture.last = sound.last = {};
        picture.time = sound.time = shift = 0;
        // Left to itself, the library goes by the sound of an FLV recording, where no picture can begin.
        const bool isFlv = QByteArrayView(input->iformat->name) == "flv";
        const int guide = isFlv ? av_find_best_stream(input, AVMEDIA_TYPE_VIDEO, -1, -1, nullptr, 0) : -1;
        return check(av_seek_frame(input, guide, guide < 0 ? time * 1000 : time, AVSEEK_FLAG_BACKWARD));
    }

    Ending ending() const override { return why; }

    qint64 duration() const override
    {
        if (address.scheme() == "rtmp")
            return 0;
        qint64 longest = std::max<qint64>(0, input->duration / 1000);
        for (const AVStream *stream : std::span(input->streams, input->nb_streams))
            if (stream->duration > 0)
                longest = std::max<qint64>(longest, av_rescale_q(stream->duration, stream->time_base, inMilliseconds));
        return longest;
    }

    // A recording need not say how long it lasts, but how large it is.
    bool isOnAir() const override
    {
        return !address.isLocalFile() && duration() == 0 && (isPlaylist() || avio_size(input->pb) <= 0);
    }

    bool isPushed() const override { return isOnAir() && !isPlaylist(); }

private:
    struct Track {
        int index = -1;
        std::shared_ptr<const AVCodecParameters> format;
        std::int64_t time = 0;           // of the last packet that had one
        std::int64_t latest = 0;         // at which something is to be seen or heard
        std::optional<qint64> last = {}; // where the last packet lies, breaks left out
    };

    bool isPlaylist() const { return QByteArrayView(input->iformat->name) == "hls"; }

    // Only they tell ahead what a decoder needs: a transport stream has it among its pictures and sound.
    bool hasMp4Parts() const
    {
        const auto &format = (picture.format ? picture : sound).format;
        return isPlaylist() && format && format->extradata;
    }

    // Opens the address, and every address within a playlist, which would not inherit these options.
    static int openPart(AVFormatContext *input, AVIOContext **part, const char *url, int flags, AVDictionary **options)
    {
        Dictionary none{};
        options = options ? options : &none.entries;
        av_dict_set(options, "tls_verify", "1", 0);
        if (const QString host = QUrl(url).host(); host == "127.0.0.1" || host == "localhost")
            av_dict_set(options, "http_proxy", "", 0);
        // The reader of a playlist would leave out the rest of a part whose line breaks.
        av_dict_set(options, "reconnect", "1", 0);
        av_dict_set(options, "reconnect_delay_max", "3", 0); // seconds: what is cut short for good is left out
        auto *source = static_cast<FFmpegSource *>(input->opaque);
        if (source->refusesRecording && input->duration > 0) // known as soon as the list is read
            return AVERROR_EOF;
        // Where read() waits for longer, a part that falls silent is asked for again.
        av_dict_set_int(options, "rw_timeout", source->patience * 1000, 0);
        const int result = source->libraryOpen(input, part, url, flags, options);
        source->lacksPart = result < 0;
        if (result >= 0 && !input->iformat) {
            source->connection = *part;
            input->flags |= AVFMT_FLAG_CUSTOM_IO; // else it is closed while isDue() looks at it
        }
        return result;
    }

    // A long recording has megabytes that tell where all is. They may take their time, if only they come: the server of
    // a class that has not begun may give signs of life, which are smaller.
    static int isDue(void *self)
    {
        auto *source = static_cast<FFmpegSource *>(self);
        if (!source->isOpen && source->connection && source->connection->bytes_read >= source->received + 1024) {
            source->received = source->connection->bytes_read;
            source->interruption.deadline.setRemainingTime(source->patience);
        }
        return source->interruption.isDue();
    }

    // Of a playlist with several, the first is played, and no other is fetched.
    void chooseQuality()
    {
        const int picture = av_find_best_stream(input, AVMEDIA_TYPE_VIDEO, -1, -1, nullptr, 0);
        const AVProgram *chosen = picture < 0 ? nullptr : av_find_program_from_stream(input, nullptr, picture);
        for (unsigned index = 0; chosen && index < input->nb_streams; ++index)
            if (!std::ranges::count(std::span(chosen->stream_index, chosen->nb_stream_indexes), index))
                input->streams[index]->discard = AVDISCARD_ALL;
    }

    // Of several pictures or sounds, the first to come is played.
    Track *trackOf(const AVPacket &packet)
    {
        const AVCodecParameters *format = input->streams[packet.stream_index]->codecpar;
        const bool isSound = format->codec_type == AVMEDIA_TYPE_AUDIO;
        if (!isSound && format->codec_type != AVMEDIA_TYPE_VIDEO)
            return nullptr;
        Track &track = isSound ? sound : picture;
        if (!track.last && packet.pts == AV_NOPTS_VALUE) // at the start or after a seek: nothing tells where it belongs
            return nullptr;
        if (track.index < 0) {
            Owned<AVCodecParameters> copy(avcodec_parameters_alloc());
            if (avcodec_parameters_copy(copy.get(), format) >= 0)
                track = {packet.stream_index, std::move(copy)};
        }
        return track.index == packet.stream_index ? &track : nullptr;
    }

    // In the parts of a playlist only one in some ten frames of sound has a time: the others follow it.
    Packet wrap(Owned<AVPacket> packet, Track &track)
    {
        constexpr std::int64_t century = 1LL << 42;
        const AVStream *stream = input->streams[track.index];
        av_packet_rescale_ts(packet.get(), stream->time_base, inMilliseconds);
        // What was cut out of a film comes all the same, for the pictures that need it, but takes no time.
        if (packet->flags & AV_PKT_FLAG_DISCARD)
            packet->pts = packet->dts = AV_NOPTS_VALUE;
        for (std::int64_t *time : {&packet->pts, &packet->dts})
            if (*time != AV_NOPTS_VALUE)
                track.time = *time = std::clamp(*time, -century, century);
        packet->dts = track.time;
        track.latest = std::max(track.latest, packet->pts);
        if (!start)
            start = track.time;
        const bool isKey = packet->flags & AV_PKT_FLAG_KEY;
        return {&track == &sound, runningOn(track), packet->size,
                std::make_shared<Packet::Content>(std::move(packet), track.format, quarterTurnsOf(stream),
                                                  stream->sample_aspect_ratio),
                isKey};
    }

    // In the recording of a class whose line was broken, the times begin anew at the break, or leave it out. The
    // last picture before it may come after the first sound behind it.
    qint64 runningOn(Track &track)
    {
        const qint64 time = track.time + shift, newest = std::max(picture.last, sound.last).value_or(time);
        const qint64 longestGap = shift == 0 ? longestPart : 3000; // a part may be missing
        // A slide may stay for long, and the first ones behind a seek come before any sound.
        const bool isSlide = !sound.last && time < *start + duration();
        if (isPlaylist() && !isOnAir() && (time + 3000 < track.last || (time > newest + longestGap && !isSlide)))
            shift += newest - time;
        track.last = track.time + shift;
        return *track.last;
    }

    bool check(int result)
    {
        if (interruption.isDue()) // what comes now was held back for more, and no sign of life
            result = AVERROR_EXIT;
        // To the reader of a format, a broken connection looks like the end of the file.
        if (result < 0 && input && input->pb && input->pb->error < 0)
            result = input->pb->error;
        constexpr std::array silences{AVERROR(ECONNREFUSED), AVERROR(ETIMEDOUT), AVERROR(ENETUNREACH),
                                      AVERROR(EHOSTUNREACH)};
        if (interruption.isDue() || std::ranges::count(silences, result))
            why = Ending::unreachable;
        else // a playlist also ends where it cannot be fetched: on the air, the next look tells which it was
            why = result == AVERROR_EOF && input && !(isPlaylist() && (isOnAir() || lacksPart)) ? Ending::finished
                                                                                                : Ending::broken;
        return succeeded(result, "Reading a stream");
    }

    QUrl address;
    qint64 patience;
    Interruption interruption;
    AVFormatContext *input = nullptr;
    AVIOContext *connection = nullptr; // to the address itself
    qint64 received = 0;               // on it, when the server was last given its patience anew
    bool isOpen = false, refusesRecording = false;
    decltype(AVFormatContext::io_open) libraryOpen = nullptr;
    Track picture, sound;
    bool lacksPart = false;      // the latest of a playlist
    bool holdsMore = false;      // the decoder, of what came since the last seek
    std::optional<qint64> start; // time of the first packet
    qint64 shift = 0;
    Ending why = Ending::broken;
};

}

std::unique_ptr<Source> makeSource(const QUrl &address, qint64 patience, std::stop_token stop)
{
    return std::make_unique<FFmpegSource>(address, patience, stop);
}

}
