#pragma once

#include "service/classroom/Classroom.h"

#include <algorithm>
#include <memory>
#include <random>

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
        std::map<std::string, std::shared_ptr<Guest>> guests{};     ///< by their own passwords
        std::map<std::uint64_t, std::shared_ptr<Guest>> visitors{}; ///< who have none, by their ids
    };

    /// Who comes in; null for a wrong password. Whoever names that of a guest is him, and has the role that the staff
    /// has given him last. With that of the classroom one is an attendee, under any id but a guest's.
    std::shared_ptr<Guest> admit(const std::string &id, const std::string &password, std::uint64_t userId)
    {
        Entry &entry = entries.try_emplace(id, Entry{{id, password}}).first->second;
        if (const auto guest = entry.guests.find(password); guest != entry.guests.end())
            return guest->second;
        const bool isGuests =
            std::ranges::any_of(entry.guests, [&](const auto &invited) { return invited.second->userId == userId; });
        if (isGuests || entry.classroom.password != password)
            return nullptr;
        const auto &visitor = entry.visitors.try_emplace(userId, std::make_shared<Guest>(userId)).first->second;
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
