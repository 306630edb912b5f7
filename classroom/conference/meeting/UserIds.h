#pragma once

#include "classroom/conference/meeting/MeetingRecords.h"

#include <map>
#include <mutex>

/// Who is who: the global ids of the users of a room, and their ids in the conference. Any thread may ask.
class UserIds
{
public:
    /// Of a user's id in the room or in any session, also after he has left. 0 for one who was never seen.
    [[nodiscard]] std::uint64_t ToGlobal(std::uint32_t userId) const;
    /// 0 for one who is not here.
    [[nodiscard]] std::uint32_t ToRoom(std::uint64_t globalId) const;

    [[nodiscard]] MeetingResource ToMeeting(const ResourceItem &resource) const;
    [[nodiscard]] MeetingResources ToMeeting(const std::vector<ResourceItem> &resources) const;
    [[nodiscard]] MeetingResourceUpdates ToMeeting(const std::vector<ResourceUpdate> &updates) const;
    [[nodiscard]] ResourceItem ToRoom(const MeetingResource &resource) const;
    [[nodiscard]] std::vector<ResourceUpdate> ToRoom(const MeetingResourceUpdates &updates) const;

    /// Takes in a roster, and answers what is news to somebody who knows users by their global ids: one who connects
    /// anew neither comes nor goes.
    [[nodiscard]] std::vector<RosterUpdate> Merge(const std::vector<RosterUpdate> &updates);
    void Clear();

    std::uint32_t ownRoomId = 0;

private:
    using Users = std::map<std::uint32_t, std::uint64_t>;

    /// Whether the user has gone with this id.
    bool Depart(Users::iterator user);
    void DepartNode(std::uint32_t anyId, std::vector<RosterUpdate> &news);

    mutable std::mutex mutex;
    std::map<std::uint64_t, std::uint32_t> byGlobalId;
    Users present, departed;
};
