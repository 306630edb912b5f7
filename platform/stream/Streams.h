#pragma once

#include <QImage>
#include <QUrl>

#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <stop_token>

/// What the player and the publisher need of FFmpeg, which is a module that is loaded with the first stream.
/// Times are in milliseconds. Everything here blocks, until its stop token says otherwise.
namespace stream {

/// Whatever a stream brings is played at this rate, in stereo.
inline constexpr int playRate = 48000;
inline constexpr int playChannels = 2;

/// A piece of a stream as it travels, not yet decoded.
struct Packet {
    struct Content;

    bool isSound = false;
    qint64 time = 0; // when it is to be decoded; whoever moves this moves what is decoded from it
    qsizetype size = 0;
    std::shared_ptr<Content> content;
    bool isKey = false; // a picture that needs none before it
};

/// Why a source gives no more.
enum class Ending {
    finished,    // the stream said that it is over
    unreachable, // no server answers, or it has fallen silent
    broken,      // a server answers, but has no stream, hangs up or sends nonsense
};

class Source
{
public:
    virtual ~Source() = default;

    /// A playlist that was on the air and has become a recording is not opened: nothing but the list itself is fetched.
    [[nodiscard]] virtual bool open(bool wasOnAir) = 0;

    /// The server of a class may be silent for about as long as it takes to play what was read ahead.
    virtual std::optional<Packet> read(qint64 ahead) = 0;

    [[nodiscard]] virtual bool seek(qint64 time) = 0;
    virtual Ending ending() const = 0;

    /// 0 where it does not say, as on the air.
    virtual qint64 duration() const = 0;

    virtual bool isOnAir() const = 0;

    /// Whether it comes at the sender's pace, not as fast as it is read.
    virtual bool isPushed() const = 0;
};

/// Follows changes of size and format by itself; a damaged packet gives nothing.
class Decoder
{
public:
    struct Output {
        /// Making the picture costs as much as decoding it: one that is not shown need not be made.
        std::function<void(qint64 time, std::function<QImage()> make)> picture;
        std::function<void(qint64 time, std::span<const std::int16_t> samples)> sound;
    };

    virtual ~Decoder() = default;

    virtual void decode(const Packet &packet, const Output &output) = 0;

    /// Whether the pictures that come are too large, or of a format that it does not know.
    virtual bool isBlind() const = 0;
};

/// H.264 and AAC in one channel.
struct Quality {
    QSize size = {640, 360};
    int fps = 15;
    int videoBitRate = 400000;
    int soundRate = 44100;
    int soundBitRate = 32000;
    bool suppressesNoise = true;
};

/// Each call is false once the connection is lost. Ending it tells the server.
class Sink
{
public:
    virtual ~Sink() = default;

    [[nodiscard]] virtual bool open() = 0;
    [[nodiscard]] virtual bool addPicture(qint64 time, const QImage &picture) = 0;

    /// In pieces of 10 ms.
    [[nodiscard]] virtual bool addSound(qint64 time, std::span<std::int16_t> piece) = 0;

    /// Makes a file whole; without this it cannot be played.
    [[nodiscard]] virtual bool finish() = 0;
};

class Kit
{
public:
    /// Null, with a line in the log, when the module cannot be loaded.
    static Kit *get();
    virtual ~Kit() = default;

    /// A source gives up on a server that is silent for as long as its patience.
    virtual std::unique_ptr<Source> source(const QUrl &address, qint64 patience, std::stop_token stop) = 0;
    virtual std::unique_ptr<Decoder> decoder() = 0;
    virtual std::unique_ptr<Sink> sink(const QUrl &address, const Quality &quality, std::stop_token stop) = 0;
};

/// An address from outside as it may be opened: rtmp, http or https. Empty when it is anything else.
QUrl allowedAddress(const QString &address);

}
