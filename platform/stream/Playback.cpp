#include "platform/stream/Playback.h"

namespace stream {
namespace {

using std::chrono::milliseconds;

constexpr qint64 longestWithoutPicture = 15'000; // between two pictures that need none before them

qint64 now() { return duration_cast<milliseconds>(std::chrono::steady_clock::now().time_since_epoch()).count(); }

}

Playback::Playback(const QUrl &address, const Options &options, Show show)
    : address(address), options(options), show(std::move(show)), timeline(options.bufferTime, options.maxBufferTime),
      fetcher([this](std::stop_token stop) { fetch(stop); }), presenter([this](std::stop_token stop) { present(stop); })
{
}

void Playback::stop()
{
    fetcher.request_stop();
    presenter.request_stop();
}

Playback::Status Playback::status() const
{
    const Lock lock(mutex);
    if (isBlind)
        return {State::unplayable, timeline.position(now()), duration};
    return {state(), timeline.position(now()), duration};
}

Playback::State Playback::state() const
{
    if (!timeline.isWaiting())
        return timeline.lacksPicture() || now() < picturelessUntil ? State::pictureless : State::playing;
    if (link == State::playing || (link == State::ended && timeline.position(now()) < timeline.newest()))
        return State::buffering;
    // A teacher whose line has broken is mostly back by then.
    return link == State::ended && isOnAir && now() - lacksMoreAt < options.patience ? State::reconnecting : link;
}

void Playback::seek(qint64 position)
{
    const Lock lock(mutex);
    if (duration == 0)
        return;
    wanted = std::clamp<qint64>(position, 0, duration);
    timeline.restartAt(*wanted);
    ++seeks;
    if (link == State::ended)
        link = State::playing;
    fetchWanted.notify_one();
}

void Playback::setPaused(bool paused)
{
    const Lock lock(mutex);
    timeline.setPaused(paused);
    timeline.advance(now());
}

void Playback::fill(std::span<std::int16_t> piece, int speakerDelay)
{
    const Lock lock(mutex);
    timeline.fill(piece, speakerDelay, now());
}

void Playback::fetch(std::stop_token stop)
{
    if (address.isEmpty() || !Kit::get()) {
        const Lock lock(mutex);
        link = State::unplayable;
        return;
    }
    for (bool again = true; again;) {
        auto source = Kit::get()->source(address, options.patience, stop);
        const Ending ending = source->open(isOnAir) ? receive(*source, stop) : source->ending();
        source.reset();
        again = awaitRetry(ending, stop);
    }
}

Ending Playback::receive(Source &source, std::stop_token stop)
{
    for (bool isFirst = true; !stop.stop_requested(); isFirst = false) {
        if (const auto time = awaitRoom(source.isPushed(), stop)) {
            leadsNowhere = true;
            if (!source.seek(*time))
                return source.ending();
        }
        auto packet = source.read(isOnAir ? lacksMoreAt - now() : 0);
        if (!packet) {
            // Else the line broke, unless it seems to in each seek: where times begin anew, the library leaves out all
            // that follows, for longer than a server may be silent.
            silentSeeks = leadsNowhere && source.ending() == Ending::unreachable ? silentSeeks + 1 : 0;
            leadsNowhere = leadsNowhere && (source.ending() == Ending::finished || silentSeeks > 1);
            return source.ending();
        }
        const Lock lock(mutex);
        if (isFirst && isOnAir && !source.isOnAir()) // what is left of a class may read like a recording
            return Ending::finished;
        duration = source.duration();
        isOnAir = source.isOnAir();
        // Some servers send a new viewer only the sound until the next such picture, as others do where there is none.
        if (!packet->isSound)
            picturelessUntil = 0;
        else if (isFirst && isOnAir)
            picturelessUntil = now() + longestWithoutPicture;
        take(std::move(*packet), source.isPushed(), isFirst);
    }
    return Ending::finished;
}

// Answers where the source is to go on, when that is elsewhere.
std::optional<qint64> Playback::awaitRoom(bool isPushed, std::stop_token stop)
{
    Lock lock(mutex);
    while (!wanted && !stop.stop_requested() && timeline.isFull(isPushed, now()))
        fetchWanted.wait_for(lock, stop, milliseconds(100), [this] { return wanted.has_value(); });
    return wanted ? std::optional(*std::exchange(wanted, {}) - offset.value_or(0)) : std::nullopt;
}

void Playback::take(Packet packet, bool isPushed, bool isFirst)
{
    if (wanted)
        return;
    // On the air, a playlist begins again with its last parts. What is younger than the break comes from a new encoder.
    const qint64 ago = offset ? timeline.newest() - *offset - packet.time : -1;
    isRepeating =
        (isFirst || isRepeating) && isOnAir && !isPushed && ago >= 0 && ago < 30'000 && packet.time > now() - lastTaken;
    if (isRepeating)
        return;
    // Times begin anew with each connection and may jump; the timeline's run on. Sound may come after pictures that are
    // seconds younger, and then it follows on the sound before.
    const auto isFarFrom = [&](qint64 time) { return std::abs(packet.time + *offset - time) > 3000; };
    const bool jumps = offset && isOnAir
        && ((isFirst && isPushed) || (isFarFrom(timeline.newest()) && isFarFrom(timeline.newest(packet.isSound))));
    if (!offset || jumps)
        offset = timeline.newest() - packet.time;
    packet.time += *offset;
    if (leadsNowhere) // something has come after a seek
        silentSeeks = 0;
    leadsNowhere = leadsNowhere && packet.time < timeline.position(now());
    timeline.setExhausted(false);
    timeline.add(std::move(packet), isPushed, now());
    link = State::playing;
    lastTaken = now();
    lacksMoreAt = lastTaken + timeline.newest() - timeline.position(lastTaken);
    refusals = 0;
    if (timeline.isWaiting())
        presentWanted.notify_one();
}

bool Playback::awaitRetry(Ending ending, std::stop_token stop)
{
    // Some servers just hang up when a stream ends. A few refusals in a row tell that from a server that restarts.
    constexpr int refusalsOfTheEnd = 4;
    Lock lock(mutex);
    const bool hasPlayed = offset.has_value();
    refusals = ending == Ending::broken && duration == 0 ? refusals + 1 : 0;
    if (ending == Ending::finished && wanted)
        return !stop.stop_requested();
    timeline.setExhausted(true);
    // Many recordings are shorter than they say: one that ends early twice, at the same place, has ended.
    const bool endsEarly = ending == Ending::finished && timeline.newest() + 3000 < duration;
    const bool isFinished = ending == Ending::finished && (!endsEarly || earlyEnd == timeline.newest());
    if (endsEarly && !leadsNowhere)
        earlyEnd = timeline.newest();
    // A file that is cut short or is no movie gets no better by waiting.
    if (address.isLocalFile() && !hasPlayed) {
        link = State::unplayable;
        return false;
    }
    if (hasPlayed && (isFinished || address.isLocalFile() || refusals >= refusalsOfTheEnd))
        link = State::ended;
    else if (link != State::ended)
        link = hasPlayed ? State::reconnecting : State::waiting;
    if (link == State::ended && !isOnAir)
        return fetchWanted.wait(lock, stop, [this] { return wanted.has_value(); }) && !stop.stop_requested();
    // The longer a class is over, the less will it go on, and its viewers may leave their windows open. A server that
    // says nothing until it does has been waited for already.
    const qint64 growing = std::clamp((now() - lacksMoreAt) / 8, options.retryDelay, options.patience);
    const milliseconds pause(link == State::ended && ending != Ending::unreachable ? growing : options.retryDelay);
    do // what has come of a recording is played first
        fetchWanted.wait_for(lock, stop, pause, [] { return false; });
    while (duration > 0 && !wanted && !timeline.isWaiting() && !stop.stop_requested());
    if (duration > 0 && !wanted) {
        const qint64 position = timeline.position(now());
        if (!std::exchange(leadsNowhere, false))
            wanted = position; // else it is read from its start, up to there
        timeline.restartAt(position);
        ++seeks;
    }
    return !stop.stop_requested();
}

void Playback::present(std::stop_token stop)
{
    if (address.isEmpty() || !Kit::get())
        return;
    std::unique_ptr<Decoder> decoder;
    int decodedSeeks = 0;
    const auto unlessStale = [&](auto add) {
        return [&, add](qint64 time, auto content) {
            const Lock lock(mutex);
            if (decodedSeeks == seeks)
                (timeline.*add)(time, std::move(content));
        };
    };
    const Decoder::Output output{unlessStale(&Timeline::addPicture), unlessStale(&Timeline::addSound)};
    while (!stop.stop_requested()) {
        Lock lock(mutex);
        timeline.advance(now());
        if (const auto make = timeline.duePicture(now())) {
            lock.unlock();
            show(make());
        } else if (const auto packet = timeline.nextToDecode(now())) {
            if (std::exchange(decodedSeeks, seeks) != seeks || !decoder)
                decoder = Kit::get()->decoder();
            lock.unlock();
            decoder->decode(*packet, output);
            lock.lock();
            isBlind = decoder->isBlind();
        } else {
            presentWanted.wait_for(lock, milliseconds(std::clamp<qint64>(timeline.untilNextPicture(now()), 1, 50)));
        }
    }
}

}
