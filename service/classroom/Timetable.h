#pragma once

#include "service/classroom/Classroom.h"

#include <algorithm>
#include <memory>
#include <random>
#include <set>

namespace service::classroom {

/// What nobody guesses.
inline std::string newKey()
{
    std::random_device random;
    return std::to_string(random()) + std::to_string(random()) + std::to_string(random()) + std::to_string(random());
}

/// The classrooms that there are, the server that each is on, and who is invited. One that nobody has opened belongs to
/// the first who names its password.
class Timetable
{
public:
    struct Entry {
        Classroom classroom;
        std::size_t server = 0;
        std::map<std::string, std::shared_ptr<Guest>> guests{}; ///< by their own passwords
        std::set<std::string> keys{};                           ///< that the launch site has given out
        /// The others, by what they name: an id, and a key or the password of the classroom.
        std::map<std::pair<std::uint64_t, std::string>, std::shared_ptr<Guest>> visitors{};
    };

    /// Who comes in; null for a wrong password. Whoever names that of a guest is him, and has the role that the staff
    /// has given him last. With a key or that of the classroom one is an attendee, under any id but a guest's; who has
    /// a key keeps a role that he is given.
    std::shared_ptr<Guest> admit(const std::string &id, const std::string &password, std::uint64_t userId)
    {
        Entry &entry = entries.try_emplace(id, Entry{{id, password}}).first->second;
        if (const auto guest = entry.guests.find(password); guest != entry.guests.end())
            return guest->second;
        const bool isGuests =
            std::ranges::any_of(entry.guests, [&](const auto &invited) { return invited.second->userId == userId; });
        const bool hasKey = entry.keys.contains(password);
        if (isGuests || (!hasKey && entry.classroom.password != password))
            return nullptr;
        const auto &visitor =
            entry.visitors.try_emplace({userId, password}, std::make_shared<Guest>(userId)).first->second;
        if (!hasKey)
            visitor->role = Guest().role; // anybody may name his id
        return visitor;
    }

    /// The usual one for an id that is not known.
    Entry find(const std::string &id) const
    {
        const auto found = entries.find(id);
        return found == entries.end() ? Entry() : found->second;
    }

    std::map<std::string, Entry> entries;
};

}
