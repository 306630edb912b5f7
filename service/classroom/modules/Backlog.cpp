/*
 * Keeps the latest description of a stream and its frames from the last key frame on, and replays
 * them to one destination, the description first.
 */
#include "service/classroom/modules/Backlog.h"

#include "classroom/conference/link/SendFlags.h"
#include "classroom/media/video/videoInterfaces.h"
#include "service/classroom/Session.h"

namespace service::classroom {

// A shared screen has the same three kinds of data as a camera.
void Backlog::add(const CUcSvrSessAppData &unit)
{
    constexpr std::size_t mostFrames = 500, mostBytes = 16 << 20;
    const std::uint32_t kind = KindOf(unit.flags);
    // A full backlog is emptied as well. The next plain frame then finds no key frame before it
    // and is left out, and so are the others until a key frame comes.
    if (kind == VIDEO_DATA_SEQUENCE_HEADER || kind == VIDEO_DATA_KEY_FRAME || frames.size() >= mostFrames
        || bytes > mostBytes) {
        frames.clear();
        bytes = 0;
    }
    if (kind == VIDEO_DATA_SEQUENCE_HEADER) {
        description = unit;
    } else if (kind == VIDEO_DATA_KEY_FRAME || (kind == VIDEO_DATA_FRAME && !frames.empty())) {
        frames.push_back(unit);
        bytes += unit.data.GetPackageLength();
    }
}

void Backlog::sendTo(const Session &session, std::uint32_t destination) const
{
    if (description)
        session.pass(destination, *description);
    for (const CUcSvrSessAppData &frame : frames)
        session.pass(destination, frame);
}

}
