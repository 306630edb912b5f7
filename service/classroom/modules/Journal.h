#pragma once

#include "service/classroom/modules/Keeper.h"

#include <deque>
#include <map>

namespace service::classroom {

/// Payloads that have passed, for those who were not there: all of them for a newcomer, and for one who is back those
/// that came since he left. When it is full, the oldest go.
class Journal
{
public:
    explicit Journal(std::size_t mostEntries) : mostEntries(mostEntries) {}

    void add(const std::string &topic, std::string_view payload) { add({topic, std::string(payload), false}); }
    void forget(const std::string &topic);
    /// Forgets the topic. Only those who may have heard of it are told of its end.
    void end(const std::string &topic, std::string_view payload);

    /// What he has missed.
    std::vector<std::string> welcome(const Peer &peer);
    void onLeave(std::uint32_t id);

private:
    struct Entry {
        std::string topic, payload;
        bool isEnd;
        std::uint64_t number = 0;
    };

    void add(Entry entry);

    const std::size_t mostEntries;
    std::deque<Entry> entries;
    std::size_t bytes = 0;
    std::uint64_t last = 0;
    std::map<std::uint32_t, std::int64_t> present;
    std::map<std::int64_t, std::uint64_t> leftAt;
};

}
