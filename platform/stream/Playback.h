#pragma once

#include "platform/stream/Timeline.h"

#include <condition_variable>
#include <thread>

namespace stream {

/// The two threads of a player around its timeline: one fetches, the other decodes and shows.
class Playback
{
public:
    enum class State {
        connecting,
        playing,
        buffering,
        pictureless,  // its sound plays, and its picture waits for the first that needs none before it
        waiting,      // for a stream that has not begun, or whose server is out of reach
        reconnecting, // to one that has played
        ended,        // a class that goes on after all is played again
        unplayable,   // the address is none that may be opened, the file is no movie, or its picture cannot be shown
    };

    struct Status {
        State state = State::connecting;
        qint64 position = 0;
        qint64 duration = 0;
    };

    /// In milliseconds.
    struct Options {
        qint64 bufferTime = 1000;
        qint64 maxBufferTime = 2000;
        qint64 patience = 8000; // with a silent server
        qint64 retryDelay = 1000;
    };

    using Show = std::function<void(const QImage &)>;

    Playback(const QUrl &address, const Options &options, Show show);

    /// Returns at once; the destructor waits for the threads.
    void stop();

    Status status() const;
    void seek(qint64 position);
    void setPaused(bool paused);
    void fill(std::span<std::int16_t> piece, int speakerDelay);

private:
    using Lock = std::unique_lock<std::mutex>;

    State state() const;
    void fetch(std::stop_token stop);
    Ending receive(Source &source, std::stop_token stop);
    std::optional<qint64> awaitRoom(bool isPushed, std::stop_token stop);
    void take(Packet packet, bool isPushed, bool isFirst);
    bool awaitRetry(Ending ending, std::stop_token stop);
    void present(std::stop_token stop);

    const QUrl address;
    const Options options;
    const Show show;

    mutable std::mutex mutex;
    std::condition_variable_any fetchWanted, presentWanted;
    Timeline timeline;
    State link = State::connecting; // as the fetching thread sees it; playing means that packets come
    qint64 duration = 0;
    std::optional<qint64> offset; // from the source's times to the timeline's
    std::optional<qint64> wanted; // position
    int seeks = 0;
    bool leadsNowhere = false; // the last seek, as in playlists whose parts the library cannot seek in
    int silentSeeks = 0;       // in a row
    qint64 earlyEnd = -1;      // where the recording last ended, earlier than it should
    bool isBlind = false;      // its pictures cannot be decoded
    bool isOnAir = false;
    bool isRepeating = false; // what was played before the line broke
    int refusals = 0;
    qint64 lastTaken = 0, lacksMoreAt = 0; // when all that was taken will have been played
    qint64 picturelessUntil = 0;
    std::jthread fetcher, presenter;
};

}
