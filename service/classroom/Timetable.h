#pragma once

#include "service/classroom/Classroom.h"

#include <map>

namespace service::classroom {

/// The classrooms that there are, and the server that each is on. One that nobody has opened belongs to the first who
/// names its password.
class Timetable
{
public:
    struct Entry {
        Classroom classroom;
        std::size_t server = 0;
    };

    /// Null for the wrong password.
    const Entry *admit(const std::string &id, const std::string &password)
    {
        const Entry &entry = entries.try_emplace(id, Entry{{id, password}}).first->second;
        return entry.classroom.password == password ? &entry : nullptr;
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
