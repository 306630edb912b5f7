/*
 * Lets only the owner of a camera's channel send on it, and tells the room which camera is active.
 * Cameras are looked up among the session's resources each time, so one whose channel is gone no
 * longer counts. carry fills a backlog for each camera, from which onListen serves a further
 * viewer.
 */
#include "service/classroom/modules/VideoKeeper.h"

#include "classroom/room/video/ModuleVideo.h"
#include "service/classroom/Session.h"

namespace service::classroom {

// The pointer leads into session.resources, so use it before the resources change.
const ResourceItem *VideoKeeper::camera(std::uint32_t channel) const
{
    const auto found = std::ranges::find_if(session.resources, [&](const ResourceItem &each) {
        return each.type == RESOURCE_CHANNEL && each.id == channel
            && each.description.starts_with(ModuleVideo::cameraPrefix);
    });
    return found != session.resources.end() ? &*found : nullptr;
}

void VideoKeeper::welcome(const Peer &peer)
{
    // The active camera's channel may be gone by now; then the latecomer is told nothing.
    if (camera(activeChannel))
        session.tellUnit(peer.id, CUcAvModuleAvActiveNotify{activeChannel, true});
}

// A camera sends nothing while nobody watches, and begins anew for the first who does.
void VideoKeeper::onListen(const Peer &peer, std::uint32_t channel)
{
    std::erase_if(backlogs, [&](const auto &entry) { return !camera(entry.first); });
    // One listener means that he is the first, and older frames would not fit the camera's new
    // beginning.
    if (session.listenerCount(channel) == 1)
        backlogs.erase(channel);
    else if (backlogs.contains(channel))
        backlogs[channel].sendTo(session, peer.id);
}

bool VideoKeeper::carry(const Peer &peer, const CUcSvrSessAppData &unit)
{
    if (const ResourceItem *const channel = camera(unit.channelId)) {
        if (channel->owner == peer.id)
            backlogs[channel->id].add(unit);
        return channel->owner == peer.id;
    }
    CDataPackage data = unit.data;
    CUcAvModulePduBase pdu;
    if (!IsCommand(unit.flags) || CUcAvModulePduBase::DecodePdu(data, pdu) != UC_OK)
        return true;
    // Clients ask twice. The first request is for a recorder, and there is none.
    return !pdu.Dispatch<CUcAvModuleAvActiveNotify_rqst>([&](const auto &request) {
        if (peer.isStaff && !request.last)
            activate(request.channelId, request.active);
    });
}

void VideoKeeper::activate(std::uint32_t channel, bool isActive)
{
    // If 5 was active and 7 has followed, a late request to switch off 5 must not switch off 7.
    if (!isActive && channel != activeChannel)
        return;
    activeChannel = isActive ? channel : 0;
    session.tellUnit(session.channelOfAll, CUcAvModuleAvActiveNotify{channel, isActive});
}

bool VideoKeeper::admitChange(const Peer &peer, const ResourceUpdate &update)
{
    const ResourceItem &wanted = update.resource;
    // Others than the staff may change only their own camera: for user 42 the description has to
    // be the prefix followed by 42, with nothing after it.
    return peer.isStaff
        || (wanted.type == RESOURCE_CHANNEL && wanted.owner == peer.id
            && wanted.description
                == std::string(ModuleVideo::cameraPrefix) + std::to_string(std::uint64_t(peer.userId)));
}

}
