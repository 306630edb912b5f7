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
        put({onAir.elapsed() + drift, picture, {}});
}

void Broadcast::addSound(std::span<const std::int16_t> piece)
{
    const std::scoped_lock lock(mutex);
    if (!onAir.isValid())
        return;
    const qint64 time = soundTime.value_or(onAir.elapsed());
    put({time, {}, {piece.begin(), piece.end()}});
    soundTime = time + 10;
    drift = time - onAir.elapsed();
}

void Broadcast::put(Item item)
{
    constexpr std::size_t twoSeconds = 230;
    if (items.size() < twoSeconds)
        items.push_back(std::move(item));
    filled.notify_one();
}

void Broadcast::send(const QUrl &address, std::stop_token stop)
{
    const bool isKnown = address.scheme() == "rtmp" || address.isLocalFile();
    auto sink = isKnown && Kit::get() ? Kit::get()->sink(address, quality, stop) : nullptr;
    if (!sink || !sink->open())
        return tell(stop.stop_requested() ? Event::closed : Event::failed);
    tell(Event::started);
    bool isWell = true;
    for (auto item = next(stop); item; item = isWell ? next(stop) : std::nullopt)
        isWell =
            item->sound.empty() ? sink->addPicture(item->time, item->picture) : sink->addSound(item->time, item->sound);
    // Stopping cuts a wait for the network short, which is no failure; a file is not waited for.
    if (address.isLocalFile() ? !isWell || !sink->finish() : !stop.stop_requested())
        tell(Event::aborted);
    sink.reset();
    tell(Event::closed);
}

std::optional<Broadcast::Item> Broadcast::next(std::stop_token stop)
{
    std::unique_lock lock(mutex);
    if (!onAir.isValid())
        onAir.start();
    filled.wait(lock, stop, [this] { return !items.empty(); });
    if (stop.stop_requested())
        return {};
    Item item = std::move(items.front());
    items.pop_front();
    return item;
}

void Broadcast::tell(Event event)
{
    const std::scoped_lock lock(mutex);
    if (report)
        report(event);
}

}
