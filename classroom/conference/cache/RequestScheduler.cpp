#include "classroom/conference/cache/RequestScheduler.h"

#include <algorithm>

void RequestScheduler::Add(Request request)
{
    if (const auto found = std::ranges::find(pending, request.id, &Request::id); found != pending.end()) {
        found->priority = request.priority;
        return;
    }
    if (pending.empty() && !current)
        current = request.id;
    pending.push_back(request);
}

void RequestScheduler::Focus(BlockId id, bool isWide)
{
    current = id;
    wide = isWide;
    interval = 5000;
    std::erase_if(pending, [&](const Request &request) { return request.id == id; });
}

void RequestScheduler::Remove(std::uint32_t file)
{
    std::erase_if(pending, [&](const Request &request) { return request.id.file == file; });
    if (current && current->file == file)
        current.reset();
}

std::optional<RequestScheduler::Request> RequestScheduler::Pick()
{
    if (!current || pending.empty() || GetTickCount() - lastPick < interval)
        return std::nullopt;
    std::optional<Request> picked = TakeWithin(2);
    if (picked)
        picked->priority = 0;
    else if (wide && !(picked = TakeWithin(5)))
        current.reset();
    if (picked) {
        interval = interval >= 15'000 ? 5000 : interval + 1000;
        lastPick = GetTickCount();
    }
    return picked;
}

std::optional<RequestScheduler::Request> RequestScheduler::TakeWithin(std::uint32_t distance)
{
    const auto found = std::ranges::find_if(pending, [&](const Request &request) {
        const auto [low, high] = std::minmax(request.id.block, current->block);
        return request.id.file == current->file && high - low <= distance;
    });
    if (found == pending.end())
        return std::nullopt;
    const Request request = *found;
    pending.erase(found);
    return request;
}
