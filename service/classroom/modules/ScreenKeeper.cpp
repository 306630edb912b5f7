/*
 * Lets one desktop share run at a time and shows it to those who come later. Frames on the screen
 * channel are collected by user, whoever sends them, but only the sharer's go on. The stored begin
 * unit decides who that is, so an end command or his leaving must clear it.
 */
#include "service/classroom/modules/ScreenKeeper.h"

#include "classroom/room/share/ModuleAs.h"
#include "service/classroom/Session.h"

namespace service::classroom {

void ScreenKeeper::welcome(const Peer &peer)
{
    if (begin)
        session.pass(peer.id, *begin);
}

void ScreenKeeper::onListen(const Peer &peer, std::uint32_t channel)
{
    // The begin was sent at the welcome; the frames wait until the peer listens to their channel.
    if (begin && channel == session.channel(ModuleAs::screenChannel))
        backlogs[begin->source].sendTo(session, peer.id);
}

void ScreenKeeper::onLeave(std::uint32_t id)
{
    backlogs.erase(id);
    if (!isSharer(id))
        return;
    begin.reset();
    session.tell(session.channelOfAll, ModulePdu::Encode(pdu_as_cmd{AS_CMD_END}));
}

bool ScreenKeeper::carry(const Peer &peer, const CUcSvrSessAppData &unit)
{
    if (unit.channelId == session.channel(ModuleAs::screenChannel)) {
        backlogs[peer.id].add(unit);
        return isSharer(peer.id);
    }
    const auto order = ModulePdu::Decode<pdu_as_cmd>(unit.data.FlattenPackage());
    if (order && order->isBegin() && !isSharer(peer.id)) {
        // While a share runs, only the staff can take its place. The false below keeps the begin
        // from going out twice, since start has passed it.
        if (!begin || peer.isStaff)
            start(unit);
        return false;
    }
    if (order && order->command == AS_CMD_END) {
        backlogs.erase(peer.id);
        if (isSharer(peer.id))
            begin.reset();
    }
    return true;
}

void ScreenKeeper::start(const CUcSvrSessAppData &unit)
{
    begin = unit;
    session.pass(session.channelOfAll, unit);
    // Frames that came before the begin were held back by carry, and follow it now.
    backlogs[unit.source].sendTo(session, session.channel(ModuleAs::screenChannel));
}

// Whoever comes first makes the channel. It is nobody's, or it would go with him.
bool ScreenKeeper::admitChange(const Peer &peer, const ResourceUpdate &update)
{
    return peer.isStaff || (update.action == UT_ADD && baseOf(update.resource.owner) == 0 && isOpenTo(peer, update));
}

}
