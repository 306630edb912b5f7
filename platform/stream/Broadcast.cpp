#include "platform/stream/Broadcast.h"

namespace stream {

Broadcast::Broadcast(const QUrl &address, const Quality &quality, std::function<void(Event)> report)
    : quality(quality), report(std::move(report)), sender([=, this](std::stop_token stop) { send(address, stop); })
{
}

void Broadcast::stop()
{
    finish();
    const std::scoped_lock lock(mutex);
    report = {};
}

void Broadcast::addPicture(const QImage &picture)
{
    const std::scoped_lock lock(mutex);
    if (onAir.isValid())
        items.put({onAir.elapsed() + drift, picture, {}});
}

void Broadcast::addSound(std::span<const std::int16_t> piece)
{
    const std::scoped_lock lock(mutex);
    if (!onAir.isValid())
        return;
    constexpr qint64 gap = 1000; // the microphone was away, and is not only slow
    const qint64 now = onAir.elapsed() + drift;
    const qint64 time = soundTime && now - *soundTime < gap ? *soundTime : now;
    items.put({time, {}, {piece.begin(), piece.end()}});
    soundTime = time + 10;
    drift = time - onAir.elapsed();
}

void Broadcast::send(const QUrl &address, std::stop_token stop)
{
    const bool isKnown = address.scheme() == "rtmp" || address.isLocalFile();
    auto sink = isKnown && Kit::get() ? Kit::get()->sink(address, quality, stop) : nullptr;
    if (!sink || !sink->open())
        return tell(stop.stop_requested() ? Event::closed : Event::failed);
    tell(Event::started);
    std::unique_lock lock(mutex);
    onAir.start();
    lock.unlock();
    bool isWell = true;
    for (auto item = items.take(stop); item; item = isWell ? items.take(stop) : std::nullopt)
        isWell =
            item->sound.empty() ? sink->addPicture(item->time, item->picture) : sink->addSound(item->time, item->sound);
    // Stopping cuts a wait for the network short, which is no failure; a file is not waited for.
    if (address.isLocalFile() ? !isWell || !sink->finish() : !stop.stop_requested())
        tell(Event::aborted);
    sink.reset();
    tell(Event::closed);
}

void Broadcast::tell(Event event)
{
    const std::scoped_lock lock(mutex);
    if (report)
        report(event);
}

}
