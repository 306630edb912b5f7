#pragma once

#include "classroom/base/TimerWrapper.h"
#include "classroom/conference/units/CacheUnits.h"
#include "service/classroom/Classroom.h"
#include "service/classroom/Link.h"

#include <map>
#include <unordered_map>

namespace service::classroom {

class Conference;

/// A client in a conference.
struct Member {
    Conference *conference = nullptr;
    std::shared_ptr<Guest> guest{};
    Link *command = nullptr, *data = nullptr;
    std::uint32_t nodeId = 0;
    bool isBack = false; ///< after the loss of his link
    CTimerWrapper timeAnswer{};
};

/// An id's upper 24 bits name a client; the low byte is 0 for his node, 21 for him in a room, and 21 plus the type for
/// him in a session of that room.
constexpr std::uint32_t baseOf(std::uint32_t id) { return id & ~0xFFu; }
constexpr std::uint32_t inRoom(std::uint32_t id) { return baseOf(id) + 21; }

/// The addresses of one conference, and the way to them: the ids of its members, and its channels with their listeners.
class Switchboard
{
public:
    /// The number of the server goes into the upper ten bits of its ids.
    explicit Switchboard(std::uint32_t serverNumber) : firstBase(serverNumber << 22) {}

    /// 0 when all are taken.
    [[nodiscard]] std::uint32_t newBase(Member &member);
    /// The id that he had in a further room.
    void release(std::uint32_t id) { owners.erase(baseOf(id)); }
    void releaseAll(const Member &member);
    Member *owner(std::uint32_t id) const;

    /// 0 when all are taken. A `watcher` is told when the first listener comes and when the last goes.
    [[nodiscard]] std::uint32_t openChannel(std::uint32_t watcher = 0);
    void closeChannel(std::uint32_t channel) { channels.erase(channel); }
    [[nodiscard]] bool listen(std::uint32_t user, std::uint32_t channel);
    void stopListening(std::uint32_t user, std::uint32_t channel);
    void stopListening(std::uint32_t user);
    std::size_t listenerCount(std::uint32_t id) const
    {
        return channels.contains(id) ? channels.at(id).listeners.size() : 0;
    }

    template <class Unit>
    void send(std::uint32_t user, Unit unit) const
    {
        unit.channelId = user;
        if (const Member *member = owner(user))
            member->command->send(unit);
    }

    void sendPiece(std::uint32_t user, CUcSvrRequestCacheDataRspn piece) const
    {
        piece.channelId = user;
        if (const Member *member = owner(user))
            member->command->sendPiece(piece);
    }

    /// Takes application data to the user or the listeners of the channel that it names.
    template <std::uint16_t Type>
    void relay(const AppDataUnit<Type> &unit) const
    {
        if (CDataPackage message; Encode(unit, message) == UC_OK)
            relay(unit.source, unit.channelId, unit.flags, message);
    }

private:
    struct Channel {
        std::uint32_t watcher;
        std::set<std::uint32_t> listeners{};
    };

    void relay(std::uint32_t source, std::uint32_t destination, std::uint16_t flags, const CDataPackage &message) const;
    void tellWatcher(std::uint32_t id, const Channel &channel) const;

    const std::uint32_t firstBase;
    std::uint32_t lastUser = 0, lastChannel = 0;
    std::unordered_map<std::uint32_t, Member *> owners; // by base
    std::map<std::uint32_t, Channel> channels;
};

}
