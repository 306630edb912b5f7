#include "service/Files.h"

#include <QFile>

namespace service {
namespace {

Response showState(World &world)
{
    QJsonArray people, codes;
    for (const Person *person : world.store.people())
        people.append(QJsonObject{{"uid", person->uid()},
                                  {"name", person->name()},
                                  {"account", person->text("mobile")},
                                  {"password", world.store.passwordToShow(*person)},
                                  {"class", person->text("class")}});
    for (const QString &receiver : world.mailbox.receivers())
        codes.append(QJsonObject{{"receiver", receiver}, {"code", world.mailbox.lastCode(receiver)}});
    return json({{"people", people}, {"codes", codes}});
}

Response push(const Request &request, World &world)
{
    const int clients = world.pushes.push(
        request["text"], request["url"].isEmpty() ? world.address + "/pages/welcome.html" : request["url"]);
    world.store.save();
    return json({{"clients", clients}});
}

Response tutor(const Request &request, World &world)
{
    const QString uid = request["uid"];
    if (!world.store.person(uid))
        return NotFound;
    if (request["type"] == "11") {
        Lesson &lesson = world.lessons.begin(uid);
        lesson.openRoom(request["url"], request["number"], request["token"]);
        return json({{"room_id", lesson.roomId}});
    }
    const QJsonObject message{
        {"type", request["type"]}, {"content", request["content"]}, {"time", request.number("time", 60)}};
    world.lessons.tell(uid, message);
    return json(message);
}

}

void serveDesk(HttpServer &server, World &world)
{
    server.handlers[world.deskPath] = [&](const Request &request) {
        QFile page(":/service/pages/desk.html");
        return request.path == world.deskPath && page.open(QFile::ReadOnly)
            ? Response{200, page.readAll(), "text/html; charset=utf-8"}
            : NotFound;
    };
    server.handlers[world.deskPath + "state"] = [&](const Request &) { return showState(world); };
    for (const auto &[path, action] : {std::pair{"push", &push}, {"tutor", &tutor}})
        server.handlers[world.deskPath + path] = [&world, action = action](const Request &request) {
            return request.method == "POST" ? action(request, world) : Response{405, "Use POST.", "text/plain"};
        };
}

}
