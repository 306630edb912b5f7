#pragma once

#include "platform/stream/Streams.h"

#include <deque>

namespace stream {

/// What has come of a stream and is not played yet, and the clock that says what is due. The clock follows the sound as
/// the speaker takes it, and runs by itself where there is none. It knows no threads and no real time: `now` is any
/// steady count of milliseconds.
class Timeline
{
public:
    /// So much is gathered before playing; a stream that is pushed skips ahead when it has more than the limit.
    Timeline(qint64 buffer, qint64 limit) : buffer(buffer), limit(limit) {}

    // Filling it
    void add(Packet packet, bool isPushed, qint64 now);
    bool isFull(bool isPushed, qint64 now) const;
    void setExhausted(bool exhausted) { isExhausted = exhausted; } ///< nothing more is coming, at least for now
    qint64 newest() const { return std::max(newestPicture, newestSound); }
    qint64 newest(bool isSound) const { return isSound ? newestSound : newestPicture; }
    void restartAt(qint64 time);

    // Decoding what is nearly due
    std::optional<Packet> nextToDecode(qint64 now);
    void addPicture(qint64 time, std::function<QImage()> make);
    void addSound(qint64 time, std::span<const std::int16_t> samples);

    /// Whether pictures come of which none can be seen, as before the first key picture.
    bool lacksPicture() const;

    // Playing it
    void advance(qint64 now);
    std::function<QImage()> duePicture(qint64 now);
    qint64 untilNextPicture(qint64 now) const;
    void fill(std::span<std::int16_t> piece, int speakerDelay, qint64 now);
    void setPaused(bool paused) { isPaused = paused; }

    qint64 position(qint64 now) const { return isRunning ? clockTime + now - clockSetAt : clockTime; }
    bool isWaiting() const { return isGathering; }

private:
    struct Picture {
        qint64 time;
        std::function<QImage()> make;
    };

    void setClock(qint64 time, qint64 now);
    void catchUp(qint64 now);
    qint64 soundTime() const;
    void dropSound(qsizetype samples);

    const qint64 buffer, limit;
    std::deque<Packet> codedPictures, codedSound;
    qsizetype codedBytes = 0;
    qint64 newestPicture = 0, newestSound = 0; // times
    std::deque<Picture> pictures;
    std::deque<std::int16_t> sound;
    qint64 soundStart = 0; // of the first sample, counted in samples

    qint64 clockTime = 0, clockSetAt = 0;
    bool isRunning = false, isGathering = true, isPaused = false, isExhausted = false;
    bool comesInParts = false;
    qint64 playsOnAt = 0;             // when it may play on after it had nothing more to play
    qint64 decodedTime = 0;           // of the last picture that went to the decoder
    std::optional<qint64> blankSince; // time of the first one after which none has come out of it
    std::optional<qint64> stillSince; // when the last picture was shown
    bool wantsStill = true;           // the first picture is shown at once, while the rest is gathered
};

}
