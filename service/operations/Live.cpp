/*
 * Answers requests about live rooms and short lessons. The handlers read rooms and lessons from
 * the store's content without changing them. Viewer counts live apart, in the shared record's
 * "viewers" table, and change when a client reports that it enters or leaves. The room list works
 * on copies of the rooms and does not merge in those counts.
 */
#include "service/world/Operation.h"

namespace service {
namespace {

QJsonObject asListed(QJsonObject room, const LiveRooms &lives)
{
    room.remove("board");
    room.remove("comments");
    // Only a room of type 1 gets its address worked out here, replacing one written in the
    // content; replays and announcements keep their own.
    if (room["type"] == 1)
        room["play_url"] = lives.playAddress(room["id"].toString());
    // Keys the room lacks are sent as null, so a listed room has these four in any case.
    for (const char *key : {"album_pic", "future_stime", "play_url", "replay_url"})
        if (!room.contains(key))
            room[key] = QJsonValue::Null;
    return room;
}

// Live now (1), replays (2) or announced (3), of one kind of examination or one subject.
Result listRooms(Call &call)
{
    // A filter whose number is 0 leaves the choice open. Otherwise both sides are compared as
    // text, so the content may hold an id as 7 or "7".
    const auto fits = [&](const QJsonObject &room, const QString &key) {
        return call.number(key) == 0 || room[key].toVariant().toString() == call[key];
    };
    QJsonArray rooms;
    for (const auto &value : call.world.store.content("lives").toArray()) {
        const QJsonObject room = value.toObject();
        // A live room without a "board" is left out until its id is published; one with a board is
        // listed regardless.
        if (room["type"] == 1 && !room.contains("board") && !call.world.lives.isPublished(room["id"].toString()))
            continue;
        if (room["type"].toVariant().toString() == call["type"] && fits(room, "area_id") && fits(room, "subject_id"))
            rooms.append(asListed(room, call.world.lives));
    }
    return QJsonObject{{"roomArray", call.page(rooms)}};
}

Result countViewer(Call &call, int change)
{
    if (call.world.store.item("lives", call["id"]).isEmpty())
        return {Refused, "该直播不存在"};
    Record &shared = call.world.store.shared;
    // A room without an entry counts from 0, and the count stops there: leaving at 0 gives max(0,
    // 0 - 1) = 0.
    const int viewers = std::max(0, shared.entry("viewers", call["id"])["count"].toInt() + change);
    shared.setEntry("viewers", call["id"], {{"count", viewers}});
    return QJsonObject{{"view_num", viewers}};
}

Result describeLesson(Call &call)
{
    const QJsonObject lesson = call.world.store.item("lessons", call["id"]);
    if (lesson.isEmpty())
        return {Refused, "该微课不存在"};
    return QJsonObject{
        {"weike_title", lesson["title"]}, {"desc", lesson["text"]}, {"url", "{service}/lessons/" + call["id"]}};
}

}

const Operations liveOperations{
    {"/weike/weike/getDirectRoomList", listRooms, Operation::Anybody},
    {"/weike/weike/comInDirectRoom", [](Call &call) { return countViewer(call, 1); }, Operation::Anybody},
    {"/weike/weike/comOutDirectRoom", [](Call &call) { return countViewer(call, -1); }, Operation::Anybody},
    {"/weike/weike/getAreaList", [](Call &call) -> Result { return call.world.store.table("ExaminationPaperType"); },
     Operation::Anybody},
    {"/paper/paper/getWkUrlv2", describeLesson, Operation::Anybody},
};
}
