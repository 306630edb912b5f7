/*
 * Keeps who hears each channel and hands incoming units to that callback. A unit for an unknown
 * channel is held as an encoded message while the hold timer runs, and otherwise reported as not
 * found. Channels enter by Register and, where the server has to agree, are settled by
 * ConfirmJoin; they go in two steps by RemoveChannel, or at once by RemoveUser. Once new channels
 * are registered, FlushPendingRoomData must run to deliver what was held, before StopHolding
 * discards it.
 */
#include "classroom/conference/routing/ChannelTable.h"

#include "classroom/base/LogWrapper.h"

using namespace std::chrono_literals;

namespace {

constexpr std::size_t mostHeld = 32 << 20; // bytes
constexpr std::size_t perUnit = 256;

} // namespace

int ChannelTable::Register(std::uint32_t userId, std::uint32_t channel, IChannelCallback &callback, bool requested)
{
    const auto [place, isNew] = channels.try_emplace(channel, Channel{.userId = userId});
    Channel &record = place->second;
    // A channel that is leaving does not count as the same, so registering it again gives UC_OK
    // and the caller can ask the server anew.
    const bool same = !isNew && !record.leaving && record.requested == requested;
    record = {record.userId, !requested, requested, false, &callback};
    return same ? UC_ERROR_ALREADY_EXISTS : UC_OK;
}

int ChannelTable::ConfirmJoin(std::uint32_t channel, std::uint32_t result)
{
    const auto found = channels.find(channel);
    if (found == channels.end())
        return UC_ERROR_NOT_FOUND;
    // A failure erases only a channel that still waits for its confirmation; one already confirmed
    // stays.
    if (result != UC_OK && !found->second.confirmed)
        channels.erase(found);
    else
        found->second.confirmed = true;
    return UC_OK;
}

int ChannelTable::RemoveChannel(std::uint32_t channel, bool confirmed)
{
    const auto found = channels.find(channel);
    if (found == channels.end())
        return UC_ERROR_NOT_FOUND;
    // A confirmation erases only a channel still marked as leaving; if Register has revived it in
    // the meantime, it stays.
    if (!confirmed)
        found->second.leaving = true;
    else if (found->second.leaving)
        channels.erase(found);
    else
        UC_LOG(Warn, "CConf::RemoveChannel, channel state is wrong, dwChannel=" << channel << " this=" << this);
    return UC_OK;
}

std::vector<std::uint32_t> ChannelTable::RemoveUser(std::uint32_t userId)
{
    std::vector<std::uint32_t> requested;
    for (const auto &[channel, record] : channels)
        if (record.userId == userId && record.requested)
            requested.push_back(channel);
    std::erase_if(channels, [&](const auto &entry) { return entry.second.userId == userId; });
    return requested;
}

void ChannelTable::Forget(const IChannelCallback &callback)
{
    for (auto &[channel, record] : channels)
        if (record.callback == &callback)
            record.callback = nullptr;
}

bool ChannelTable::Route(const CUcPduBase &pdu)
{
    const auto found = channels.find(pdu.GetChannelId());
    if (found == channels.end())
        return false;
    // Without a callback, as after Forget, the unit still counts as delivered and is not held. Do
    // not use the iterator after the call, because the callback may change the table.
    if (found->second.callback)
        found->second.callback->OnChannelData(pdu);
    return true;
}

int ChannelTable::HandleRoomData(const CUcPduBase &pdu)
{
    if (Route(pdu) || (holdTimer.IsScheduled() && Hold(pdu)))
        return UC_OK;
    UC_LOG(Warn,
           "CConf::HandleRoomData, can't find the channel, id=" << pdu.GetChannelId() << ", type=" << pdu.GetType()
                                                                << " this=" << this);
    return UC_ERROR_NOT_FOUND;
}

bool ChannelTable::Hold(const CUcPduBase &pdu)
{
    CDataPackage message;
    // The weight is tested before the new message is added, so the last one may carry it past the
    // limit.
    if (heldWeight > mostHeld || Encode(pdu.View(), message) != UC_OK)
        return false;
    // A message of 1000 bytes weighs 1256. FlushPendingRoomData takes off the same sum, so the two
    // must change together.
    heldWeight += message.GetPackageLength() + perUnit;
    held.emplace(nextArrival++, Held{pdu.GetChannelId(), message.FlattenPackage()});
    return true;
}

void ChannelTable::StartHolding()
{
    holdTimer.Schedule(20s, 1, [this] { StopHolding(); });
}

void ChannelTable::StopHolding()
{
    holdTimer.Cancel();
    held.clear();
    heldWeight = 0;
}

// Whoever hears a unit may flush in turn, or end everything, so the place is found anew after each.
void ChannelTable::FlushPendingRoomData()
{
    for (auto next = held.begin(); next != held.end();) {
        if (!channels.contains(next->second.channel)) {
            ++next;
            continue;
        }
        // Taken out before delivery, so that a flush from within the callback cannot deliver it
        // twice.
        const auto unit = held.extract(next);
        heldWeight -= unit.mapped().message.size() + perUnit;
        CDataPackage message(unit.mapped().message);
        if (CUcPduBase pdu; CUcPduBase::DecodePdu(message, pdu) == UC_OK)
            Route(pdu);
        // If unit 7 was delivered and a flush within its callback took 8, this goes on with 9.
        next = held.upper_bound(unit.key());
    }
}
