#include "service/classroom/modules/ScreenKeeper.h"

#include "classroom/room/share/ModuleAs.h"
#include "service/classroom/Session.h"

namespace service::classroom {

void ScreenKeeper::welcome(const Peer &peer)
{
    if (share)
        session.pass(peer.id, share->begin);
}

void ScreenKeeper::onListen(const Peer &peer, std::uint32_t channel)
{
    if (share && channel == session.channel(ModuleAs::screenChannel))
        share->backlog.sendTo(session, peer.id);
}

void ScreenKeeper::onLeave(std::uint32_t id)
{
    if (!isSharer(id))
        return;
    share.reset();
    session.tell(session.channelOfAll, ModulePdu::Encode(pdu_as_cmd{AS_CMD_END}));
}

bool ScreenKeeper::carry(const Peer &peer, const CUcSvrSessAppData &unit)
{
    if (unit.channelId == session.channel(ModuleAs::screenChannel)) {
        if (isSharer(peer.id))
            share->backlog.add(unit);
        return isSharer(peer.id);
    }
    const auto order = ModulePdu::Decode<pdu_as_cmd>(unit.data.FlattenPackage());
    if (order && order->isBegin() && !isSharer(peer.id)) {
        if (share && !peer.isStaff)
            return false;
        share = {unit};
    } else if (order && order->command == AS_CMD_END && isSharer(peer.id)) {
        share.reset();
    }
    return true;
}

// Whoever comes first makes the channel. It is nobody's, or it would go with him.
bool ScreenKeeper::admitChange(const Peer &peer, const ResourceUpdate &update)
{
    return peer.isStaff || (update.action == UT_ADD && baseOf(update.resource.owner) == 0);
}

}
