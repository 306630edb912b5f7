/*
 * Keeps the clock of a file that is played into the room: the staff starts, moves and stops it,
 * and a timer set to one second tells everybody where it stands. No position is stored; zeroTick
 * is the tick at which the file was at its start, and position() subtracts it from the present
 * one. carry sorts the requests, and tick repeats or ends the file. The file, the timer and the
 * playback channels go together: play sets up all three and stop takes them back.
 */
#include "service/classroom/modules/PlaybackKeeper.h"

#include "classroom/room/audio/ModuleAudio.h"
#include "classroom/room/playback/LodId.h"
#include "classroom/room/playback/ModuleLod.h"
#include "classroom/room/video/ModuleVideo.h"
#include "service/classroom/Classroom.h"
#include "service/classroom/Room.h"

using namespace std::chrono_literals;

namespace service::classroom {

// The end of no file tells one who is back that what he was playing is lost.
void PlaybackKeeper::welcome(const Peer &peer)
{
    session.tellUnit(peer.id, playing ? started() : Answer{.operation = uc_live_on_demand_opt_stop});
}

bool PlaybackKeeper::admitChange(const Peer &peer, const ResourceUpdate &update)
{
    if (update.resource.type != ModuleLod::sourceResource)
        return Keeper::admitChange(peer, update);
    // The one who adds a source hears its length at once. Result 0 with length 0 is a file without
    // an end; Unknown is a recording that the room does not have.
    if (const auto length = lengthOf(update.resource.extra); peer.isStaff && update.action == UT_ADD)
        session.tellUnit(peer.id,
                         Answer{.result = length ? 0 : Unknown,
                                .operation = uc_live_on_demand_opt_init,
                                .totalTimeStamp = length.value_or(0),
                                .fileUrl = update.resource.extra});
    return peer.isStaff;
}

bool PlaybackKeeper::carry(const Peer &peer, const CUcSvrSessAppData &unit)
{
    CDataPackage data = unit.data;
    CUcLiveOnDemandBase pdu;
    if (unit.channelId != session.id || CUcLiveOnDemandBase::DecodePdu(data, pdu) != UC_OK)
        return true;
    pdu.Dispatch<Request>([&](const Request &request) {
        if (request.operation == uc_live_on_demand_opt_play)
            play(peer, request);
        else if (request.operation == uc_live_on_demand_opt_skip && peer.isStaff)
            skip(request);
        else if (request.operation == uc_live_on_demand_opt_stop && peer.isStaff)
            stop(request.file, request.timeStamp);
    });
    // Whatever the operation, the request itself stops here; clients hear of it by the answers of
    // play, skip and stop.
    return false;
}

std::optional<std::uint32_t> PlaybackKeeper::lengthOf(const std::string &file) const
{
    const LodId id = LodId::Parse(file);
    if (id.type != LOD_SERVER)
        return 0;
    const auto found = session.room.recordings.find(id.url);
    return found != session.room.recordings.end() ? std::optional(found->second) : std::nullopt;
}

PlaybackKeeper::Answer PlaybackKeeper::started() const
{
    return {0, uc_live_on_demand_opt_play, playing->length, playing->loops, position(), playing->file};
}

void PlaybackKeeper::play(const Peer &peer, const Request &request)
{
    const auto length = lengthOf(request.file);
    // A second file does not replace the first: it is refused as not available, and only the asker
    // is told.
    if (!length || playing || !peer.isStaff) {
        const std::uint32_t refusal = length ? UC_ERROR_NOT_AVAILABLE : UC_ERROR_NOT_FOUND;
        return session.tellUnit(peer.id, Answer{refusal, request.operation, 0, 0, 0, request.file});
    }
    // At tick 100'000 a start from 30'000 gives a zeroTick of 70'000, and five seconds later
    // position() is 35'000. Should the time stamp exceed the tick, the unsigned difference wraps,
    // and wraps back in position().
    playing = {request.file, *length, request.loopCount, GetTickCount() - request.timeStamp};
    timer.Schedule(1s, 0, [this] { tick(); });
    changeChannels(UT_ADD);
    Answer answer = started();
    answer.startTimeStamp = request.timeStamp;
    session.tellUnit(session.channelOfAll, answer);
}

void PlaybackKeeper::skip(const Request &request)
{
    // The skip is announced even if nothing plays here, as for a paused file.
    if (playing && playing->file == request.file)
        playing->zeroTick = GetTickCount() - request.timeStamp;
    session.tellUnit(session.channelOfAll,
                     CUcLiveOnDemandLiveFileRspn{0, request.operation, request.timeStamp, request.file});
}

// Also for a file that is paused, of which the server keeps nothing.
void PlaybackKeeper::stop(std::string file, std::uint32_t played)
{
    if (playing && playing->file != file)
        return;
    // The file name has to be a copy: tick passes playing->file, which this reset destroys before
    // the answer is built.
    playing.reset();
    timer.Cancel();
    changeChannels(UT_REMOVE);
    session.tellUnit(session.channelOfAll,
                     Answer{0, uc_live_on_demand_opt_stop, lengthOf(file).value_or(0), 0, played, file});
}

void PlaybackKeeper::tick()
{
    // A length of 0 never gets past the first test, so such a file runs until a stop. With 3 loops
    // the file plays three times: the count falls to 2, then to 1, and the next end stops it.
    if (playing->length && position() >= playing->length) {
        if (playing->loops <= 1)
            return stop(playing->file, 0);
        --playing->loops;
        playing->zeroTick = GetTickCount();
    }
    session.tellUnit(session.channelOfAll, CUcLiveOnDemandtypeLiveStatus{position(), playing->file});
}

void PlaybackKeeper::changeChannels(UpdateAction action)
{
    // These channels belong to the sessions of sound and picture; a room that lacks one of them is
    // spared its channel.
    for (const auto &[type, name] : {std::pair(SESSION_AUDIO, ModuleAudio::playbackChannel),
                                     std::pair(SESSION_VIDEO, ModuleVideo::playbackChannel)})
        if (Session *const other = session.room.session(type))
            other->change({action, {.type = RESOURCE_CHANNEL, .description = std::string(name)}});
}

}
