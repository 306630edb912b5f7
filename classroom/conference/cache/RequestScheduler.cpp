#include "classroom/conference/cache/RequestScheduler.h"

#include <algorithm>

namespace {

// Its owner may not have stored a block yet.
constexpr std::uint32_t patience = 5000;

} // namespace

void RequestScheduler::Add(Request request)
{
    if (const auto found = std::ranges::find(pending, request.id, &Request::id); found != pending.end()) {
        found->priority = request.priority;
        return;
    }
    if (!current)
        current = request.id;
    pending.push_back(request);
}

void RequestScheduler::Focus(BlockId id, bool isWide)
{
    current = id;
    wide = isWide;
    interval = 5000;
    std::erase_if(pending, [&](const Request &request) { return request.id == id; });
    Await(id);
}

void RequestScheduler::Await(BlockId id)
{
    awaited = id;
    askedAt = lastNews = GetTickCount();
}

void RequestScheduler::OnPiece(BlockId id, bool last)
{
    lastNews = GetTickCount();
    if (last && awaited == id) {
        awaited.reset();
        pause = std::min(lastNews - askedAt, patience);
    }
}

void RequestScheduler::Remove(std::uint32_t file)
{
    std::erase_if(pending, [&](const Request &request) { return request.id.file == file; });
    if (current && current->file == file)
        current.reset();
    if (awaited && awaited->file == file)
        awaited.reset();
}

std::optional<RequestScheduler::Request> RequestScheduler::Pick()
{
    if (GetTickCount() - lastNews < (awaited ? patience : pause))
        return std::nullopt;
    std::optional<Request> picked = Take([](BlockId id) { return id.block < 2; });
    if (!picked)
        picked = PickNear();
    if (picked)
        Await(picked->id);
    return picked;
}

std::optional<RequestScheduler::Request> RequestScheduler::PickNear()
{
    if (!current || pending.empty() || GetTickCount() - lastPick < interval)
        return std::nullopt;
    std::optional<Request> picked = TakeWithin(2);
    if (picked)
        picked->priority = 0;
    else if (wide)
        picked = TakeWithin(5);
    if (wide && !picked)
        current.reset();
    if (picked) {
        interval = interval >= 15'000 ? 5000 : interval + 1000;
        lastPick = GetTickCount();
    }
    return picked;
}

std::optional<RequestScheduler::Request> RequestScheduler::TakeWithin(std::uint32_t distance)
{
    return Take([&](BlockId id) {
        const auto [low, high] = std::minmax(id.block, current->block);
        return id.file == current->file && high - low <= distance;
    });
}

std::optional<RequestScheduler::Request> RequestScheduler::Take(const std::function<bool(BlockId id)> &suits)
{
    const auto found = std::ranges::find_if(pending, suits, &Request::id);
    if (found == pending.end())
        return std::nullopt;
    const Request request = *found;
    pending.erase(found);
    return request;
}
