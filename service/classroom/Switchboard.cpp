/*
 * Gives out the ids of clients and channels, and finds the links that a message has to take. Every
 * delivery goes through owner, which leads from any id of a client to his member record, so an id
 * that is released can no longer be reached. Channels hold the ids of their listeners, and a
 * change between none and some is reported to the channel's watcher.
 */
#include "service/classroom/Switchboard.h"

#include "classroom/conference/link/SendFlags.h"
#include "classroom/conference/units/SessionUnits.h"
#include "classroom/media/video/videoInterfaces.h"
#include "classroom/room/base/SessionType.h"
#include "classroom/room/base/UserInfo.h"

namespace service::classroom {

namespace {

// Fourteen bits, which shifted by 8 fit exactly between the low byte and the server's ten bits.
constexpr std::uint32_t mostUsers = 0x3FFF;
constexpr std::uint32_t mostChannels = 1022; // clients take anything above for a user

// The next free number from 1 to `most` behind the last, so that one that was given back rests for long; or 0.
std::uint32_t nextFree(std::uint32_t &last, std::uint32_t most, auto isTaken)
{
    for (std::uint32_t tried = 0; tried < most; ++tried) {
        // Wraps around: with 1022 as `most`, 1022 is followed by 1, and 0 never comes out.
        last = last % most + 1;
        if (!isTaken(last))
            return last;
    }
    return 0;
}

}

std::uint32_t Switchboard::newBase(Member &member)
{
    // For server 1 and number 1 this is 0x400000 + 0x100 = 0x400100.
    const auto base = [&](std::uint32_t number) { return firstBase + (number << 8); };
    const std::uint32_t number = nextFree(lastUser, mostUsers, [&](auto each) { return owners.contains(base(each)); });
    return number ? owners.emplace(base(number), &member).first->first : 0;
}

void Switchboard::releaseAll(const Member &member)
{
    // The ids have to go first: the listeners to remove are then those whose owner is no longer
    // found.
    std::erase_if(owners, [&](const auto &entry) { return entry.second == &member; });
    for (auto &[id, channel] : channels)
        if (std::erase_if(channel.listeners, [&](std::uint32_t user) { return !owner(user); })
            && channel.listeners.empty())
            tellWatcher(id, channel);
}

Member *Switchboard::owner(std::uint32_t id) const
{
    const auto found = owners.find(baseOf(id));
    return found == owners.end() ? nullptr : found->second;
}

std::uint32_t Switchboard::openChannel(std::uint32_t watcher)
{
    const std::uint32_t id = nextFree(lastChannel, mostChannels, [&](auto each) { return channels.contains(each); });
    if (id)
        channels.emplace(id, Channel{watcher});
    return id;
}

bool Switchboard::listen(std::uint32_t user, std::uint32_t id)
{
    const auto found = channels.find(id);
    if (found == channels.end())
        return false;
    // Listening twice is no error, but only the step from none to one is reported.
    if (found->second.listeners.insert(user).second && found->second.listeners.size() == 1)
        tellWatcher(id, found->second);
    return true;
}

void Switchboard::stopListening(std::uint32_t user, std::uint32_t id)
{
    const auto found = channels.find(id);
    if (found != channels.end() && found->second.listeners.erase(user) && found->second.listeners.empty())
        tellWatcher(id, found->second);
}

void Switchboard::stopListening(std::uint32_t user)
{
    // The inner call changes a channel's listeners and not the map, so the loop may go on.
    for (const auto &entry : channels)
        stopListening(user, entry.first);
}

void Switchboard::tellWatcher(std::uint32_t id, const Channel &channel) const
{
    // Reads the set as it is now, so callers change it first. A watcher of 0 has no owner, and the
    // notice goes nowhere.
    send(channel.watcher, CUcSvrSessionVideoSubChangNotify{.videoChannel = id, .sub = !channel.listeners.empty()});
}

void Switchboard::relay(std::uint32_t source, std::uint32_t destination, std::uint16_t flags,
                        const CDataPackage &message) const
{
    const Member *const sender = owner(source);
    // An id without an owner, such as the server's own, does not count as an attendee's and is not
    // held back below.
    const bool isAttendees = sender && !(sender->guest->role & ROLE_STAFF);
    // Of a shared screen the next whole picture may be a minute away.
    const bool mayBeDropped = source - inRoom(source) == SESSION_VIDEO && KindOf(flags) == VIDEO_DATA_FRAME;
    const auto deliver = [&](std::uint32_t user) {
        const Member *const member = owner(user);
        if (!member)
            return;
        // Without a data link, voice goes over the command link and waits its turn there.
        const bool isForData = member->data && IsVoice(flags);
        Link &link = isForData ? *member->data : *member->command;
        if (isAttendees && link.isBehind())
            return; // or one student could have another cut off
        if (isForData)
            link.sendVoice(message);
        else if (IsOtherMedia(flags))
            link.sendPicture(message, source, mayBeDropped);
        else
            link.send(message);
    };
    // A number that is not an open channel is taken for a user.
    const auto channel = channels.find(destination);
    if (channel == channels.end())
        return deliver(destination);
    for (const std::uint32_t user : channel->second.listeners)
        if (baseOf(user) != baseOf(source) || (flags & FLAG_TO_SELF_TOO))
            deliver(user);
}

}
