#pragma once

#include "platform/base/Conveyor.h"
#include "platform/stream/Streams.h"

#include <QElapsedTimer>

#include <thread>

namespace stream {

/// One connection of a publisher, on a thread of its own: pictures and sound go in from the devices' threads, and are
/// left out while the network does not keep up.
class Broadcast
{
public:
    enum class Event { started = 2001, failed = 2002, closed = 2004, aborted = 2005 };

    /// Events come on the broadcast's thread, and none after stop(). The last one is `failed` or `closed`.
    Broadcast(const QUrl &address, const Quality &quality, std::function<void(Event)> report);

    /// Goes off the air, and reports that.
    void finish() { sender.request_stop(); }

    /// Returns at once; the destructor waits for the thread.
    void stop();

    void addPicture(const QImage &picture);
    void addSound(std::span<const std::int16_t> piece);

private:
    struct Item {
        qint64 time;
        QImage picture;
        std::vector<std::int16_t> sound;
    };

    void send(const QUrl &address, std::stop_token stop);
    void tell(Event event);

    const Quality quality;
    std::function<void(Event)> report;
    std::mutex mutex;
    Conveyor<Item> items{230}; // of two seconds
    QElapsedTimer onAir;
    std::optional<qint64> soundTime; // of the next piece
    qint64 drift = 0;                // of the microphone's clock, which pictures follow so as to stay in step
    std::jthread sender;
};

}
