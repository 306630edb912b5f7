#pragma once

#include "service/classroom/Keeper.h"

#include <deque>

namespace service::classroom {

/// Payloads that have passed, for those who were not there. One who is back gets them all too: the server cannot know
/// when his link broke. When it is full, the oldest go.
class Journal
{
public:
    explicit Journal(std::size_t mostEntries) : mostEntries(mostEntries) {}

    void add(const std::string &topic, std::string_view payload) { add(entries.end(), {topic, std::string(payload)}); }
    void addInFront(const std::string &topic, std::string_view payload)
    {
        add(entries.begin(), {topic, std::string(payload)});
    }
    void forget(const std::string &topic);
    /// Forgets the topic. Only those who may have heard of it are told of its end.
    void end(const std::string &topic, std::string_view payload);

    std::vector<std::string> payloadsFor(const Peer &peer) const;

private:
    struct Entry {
        std::string topic, payload;
        bool isEnd = false;
    };

    void add(std::deque<Entry>::iterator place, Entry entry);

    const std::size_t mostEntries;
    std::deque<Entry> entries;
    std::size_t bytes = 0;
};

}
