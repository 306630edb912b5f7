/*
 * Keeps the table that translates between global user ids and ids in the conference. Merge feeds
 * it from roster updates: `present` and byGlobalId hold who is here, and a user who goes is moved
 * to `departed`, so that late data and resources can still be traced to him. Lookups by conference
 * id search both maps, lookups by global id only those who are here. One mutex guards the three
 * maps; it is not recursive, so code that holds it must not call ToGlobal or ToRoom.
 */
#include "classroom/conference/meeting/UserIds.h"

namespace {

constexpr std::uint8_t nodeLeft = 5; // a roster action: a server has gone, with all its users
// The upper ten bits of an id tell the node; the lower 22 are free for its users.
constexpr std::uint32_t nodeBits = 0xffc00000;
constexpr std::uint32_t firstUserId = 4096;
constexpr std::uint64_t nameless = UINT64_MAX; // a user who names no id is not to pass for the server

// Replaces the lowest byte, so that ids of a user which differ only there meet in one key: 0x1234
// and 0x1215 both give 0x1215. Keys of `present` and `departed` must have this form.
std::uint32_t roomForm(std::uint32_t userId) { return (userId & ~0xffu) | 0x15; }

} // namespace

std::uint64_t UserIds::ToGlobal(std::uint32_t userId) const
{
    if (userId < firstUserId || userId == noId)
        return 0;
    const std::lock_guard guard(mutex);
    // Those present come first: an id that was given up and taken again belongs to its new holder.
    for (const Users *users : {&present, &departed})
        if (const auto found = users->find(roomForm(userId)); found != users->end())
            return found->second;
    return 0;
}

std::uint32_t UserIds::ToRoom(std::uint64_t globalId) const
{
    const std::lock_guard guard(mutex);
    const auto found = byGlobalId.find(globalId);
    return found != byGlobalId.end() ? found->second : 0;
}

MeetingResource UserIds::ToMeeting(const ResourceItem &resource) const
{
    // Takes no lock itself, since ToGlobal locks for each lookup.
    return {resource.type, resource.description, ToGlobal(resource.owner), resource.id, resource.extra};
}

MeetingResources UserIds::ToMeeting(const std::vector<ResourceItem> &resources) const
{
    MeetingResources converted;
    for (const ResourceItem &resource : resources)
        converted.push_back(ToMeeting(resource));
    return converted;
}

MeetingResourceUpdates UserIds::ToMeeting(const std::vector<ResourceUpdate> &updates) const
{
    MeetingResourceUpdates converted;
    for (const auto &[action, resource] : updates) {
        converted.push_back({action, ToMeeting(resource)});
        UC_LOG(Info,
               "CSimpleConfWrapper::ResourceUpdate2Simple,update type="
                   << action << ",resource type=" << resource.type << ",userid=" << resource.owner
                   << ",res descp=" << resource.description << ",owner g id=" << converted.back().resource.owner);
    }
    return converted;
}

ResourceItem UserIds::ToRoom(const MeetingResource &resource) const
{
    // An owner of 0 stays 0 without a lookup, and one who is not present becomes 0 too.
    return {resource.type, resource.owner == 0 ? 0 : ToRoom(resource.owner), resource.description, resource.value,
            resource.extra};
}

std::vector<ResourceUpdate> UserIds::ToRoom(const MeetingResourceUpdates &updates) const
{
    std::vector<ResourceUpdate> converted;
    for (const auto &[action, resource] : updates)
        converted.push_back({std::uint8_t(action), ToRoom(resource)});
    return converted;
}

std::vector<RosterUpdate> UserIds::Merge(const std::vector<RosterUpdate> &updates)
{
    const std::lock_guard guard(mutex);
    std::vector<RosterUpdate> news;
    for (RosterUpdate update : updates) {
        const std::uint32_t id = roomForm(update.user.confUserId);
        bool isNews = false;
        if (update.action == UT_ADD || update.action == UT_MODIFY) {
            if (update.user.m_dwUserID == 0)
                update.user.m_dwUserID = nameless;
            present[id] = update.user.m_dwUserID;
            // An add is news only if the global id was not here yet. If user 77 is at 0x2015 and
            // is added at 0x3015, byGlobalId moves to the new id and nothing is reported. A change
            // is always news.
            isNews = byGlobalId.insert_or_assign(update.user.m_dwUserID, id).second || update.action == UT_MODIFY;
        } else if (update.action == UT_REMOVE && present.contains(id)) {
            // The global id is filled in from the table, because receivers know the user by that
            // one. Removing an unknown id is ignored.
            update.user.m_dwUserID = present.at(id);
            isNews = Depart(present.find(id));
        } else if (update.action == nodeLeft) {
            // Adds one removal for each user who is gone, so the update about the node itself is
            // not passed on.
            DepartNode(id, news);
        }
        if (isNews)
            news.push_back(update);
    }
    return news;
}

bool UserIds::Depart(Users::iterator user)
{
    // Copied, not referenced, because the entry is erased below. If byGlobalId already names a
    // newer id, the user is still here: in the case of user 77, removing 0x2015 finds 0x3015 and
    // answers false.
    const auto [id, globalId] = *user;
    departed[id] = globalId;
    present.erase(user);
    const auto current = byGlobalId.find(globalId);
    if (current == byGlobalId.end() || current->second != id)
        return false;
    byGlobalId.erase(current);
    return true;
}

void UserIds::DepartNode(std::uint32_t anyId, std::vector<RosterUpdate> &news)
{
    // The map is ordered, so a node's users lie side by side. For 0x00812315 the range runs from
    // 0x00800000 to 0x00bfffff.
    const auto end = present.upper_bound(anyId | ~nodeBits);
    for (auto user = present.lower_bound(anyId & nodeBits); user != end;) {
        const std::uint64_t globalId = user->second;
        // The iterator moves on before Depart erases the entry it pointed to.
        if (Depart(user++))
            news.push_back({UT_REMOVE, {.m_dwUserID = globalId}});
    }
}

void UserIds::Clear()
{
    const std::lock_guard guard(mutex);
    byGlobalId.clear();
    present.clear();
    departed.clear();
}
