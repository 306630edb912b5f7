#pragma once

#include "service/base/HttpServer.h"
#include "service/base/Store.h"
#include "service/live/SampleClass.h"

#include <map>
#include <set>

namespace service {

/// Who plays and who publishes in each room, as nginx tells it. A room with a recording is on the air while somebody
/// watches; any other while somebody publishes to it.
class LiveRooms
{
public:
    struct Addresses {
        QString service, rtmp = "rtmp://127.0.0.1/lssplay/", hls = {};
        quint16 brokerPort = 0;
    };

    explicit LiveRooms(const Store &store) : store(store) {}

    /// Adds the paths for nginx's events and for the page that shared links lead to.
    void serve(HttpServer &server);

    /// The stream server starts anew: whoever was there is gone.
    void open(const Addresses &addresses);

    QString playAddress(const QString &id) const { return addresses.rtmp + id; }
    bool isPublished(const QString &id) const { return rooms.contains(id) && !rooms.at(id).publishers.empty(); }

private:
    struct Room {
        std::set<QString> viewers, publishers; // by nginx's numbers for its clients
        std::optional<SampleClass> sample;
    };

    void hear(const Request &event);
    Response sharePage(const Request &request) const;

    const Store &store;
    Addresses addresses;
    std::map<QString, Room> rooms;
};

}
