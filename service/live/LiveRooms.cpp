#include "service/live/LiveRooms.h"

#include <QFile>

namespace service {

void LiveRooms::serve(HttpServer &server)
{
    server.handlers["/live/events"] = [this](const Request &event) {
        hear(event);
        return Response();
    };
    server.handlers["/live/share"] = [this](const Request &request) { return sharePage(request); };
}

void LiveRooms::open(const Addresses &addresses)
{
    this->addresses = addresses;
    rooms.clear();
}

void LiveRooms::hear(const Request &event)
{
    const QString id = event["name"];
    const QJsonObject item = store.item("lives", id);
    if (item.isEmpty())
        return;
    Room &room = rooms[id];
    auto &clients = event["call"].startsWith("play") ? room.viewers : room.publishers;
    if (event["call"].endsWith("_done"))
        clients.erase(event["clientid"]);
    else
        clients.insert(event["clientid"]);

    if (room.viewers.empty())
        room.sample.reset();
    else if (!room.sample && item.contains("board"))
        room.sample.emplace(item,
                            SampleClass::Addresses{addresses.service + "/recordings/" + id + ".mp4", playAddress(id),
                                                   addresses.brokerPort});
}

// A link names the port of the RTMP address that it was made from; here HLS has a port of its own. So the page goes by
// the room that the link names, and plays nothing but our own rooms.
Response LiveRooms::sharePage(const Request &request) const
{
    const QString id = request["hlsUrl"].section('/', -1).section('.', 0, 0);
    const QJsonObject item = store.item("lives", id);
    QFile page(":/service/pages/live.html");
    if (item.isEmpty() || !page.open(QFile::ReadOnly))
        return NotFound;
    const QString video = item["type"].toInt() == 1 ? addresses.hls + id + ".m3u8" : "/recordings/" + id + ".mp4";
    const QString html = QString(page.readAll())
                             .replace("{title}", item["title"].toString().toHtmlEscaped())
                             .replace("{video}", video.toHtmlEscaped());
    return {200, html.toUtf8(), "text/html; charset=utf-8"};
}

}
