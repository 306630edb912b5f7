/*
 * Keeps payloads in order within a limit of entries and one of bytes, both enforced in the private
 * `add`; `bytes` has to follow each insertion and removal.
 */
#include "service/classroom/modules/Journal.h"

namespace service::classroom {

namespace {

constexpr std::size_t mostBytes = 15 << 20; // they must fit one message

}

void Journal::add(std::deque<Entry>::iterator place, Entry entry)
{
    bytes += entry.payload.size();
    entries.insert(place, std::move(entry));
    // An entry that exceeds the byte limit on its own empties the journal, itself included. One
    // that is put in front of a full journal goes at once.
    for (; entries.size() > mostEntries || bytes > mostBytes; entries.pop_front())
        bytes -= entries.front().payload.size();
}

void Journal::forget(const std::string &topic)
{
    std::erase_if(entries, [&](const Entry &entry) {
        bytes -= entry.topic == topic ? entry.payload.size() : 0;
        return entry.topic == topic;
    });
}

void Journal::end(const std::string &topic, std::string_view payload)
{
    forget(topic);
    // Marked as an end, so `payloadsFor` gives it only to a peer who is back.
    add(entries.end(), {topic, std::string(payload), true});
}

std::vector<std::string> Journal::payloadsFor(const Peer &peer) const
{
    std::vector<std::string> payloads;
    for (const Entry &entry : entries)
        if (peer.isBack || !entry.isEnd)
            payloads.push_back(entry.payload);
    return payloads;
}

}
