#include "service/classroom/modules/Journal.h"

namespace service::classroom {

namespace {

constexpr std::size_t mostBytes = 15 << 20; // they must fit one message

}

void Journal::add(Entry entry)
{
    entry.number = ++last;
    bytes += entry.payload.size();
    entries.push_back(std::move(entry));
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
    add({topic, std::string(payload), true});
}

std::vector<std::string> Journal::welcome(const Peer &peer)
{
    present[peer.id] = peer.userId;
    const auto left = leftAt.extract(peer.userId);
    const std::uint64_t heard = peer.isBack && left ? left.mapped() : 0;
    std::vector<std::string> missed;
    for (const Entry &entry : entries)
        if (entry.number > heard && (peer.isBack || !entry.isEnd))
            missed.push_back(entry.payload);
    return missed;
}

void Journal::onLeave(std::uint32_t id)
{
    if (const auto user = present.extract(id))
        leftAt[user.mapped()] = last;
}

}
