#pragma once

#include "classroom/base/EngineClock.h"
#include "classroom/conference/cache/BlockId.h"

#include <optional>
#include <vector>

// Blocks that are not needed yet. Every 5 to 15 seconds it picks one that lies near the block that was needed last.
class RequestScheduler
{
public:
    struct Request {
        BlockId id;
        std::uint32_t priority = 0;
    };

    void Add(Request request);
    // This block is being asked for now. With `wide`, picks reach five blocks from it in place of two.
    void Focus(BlockId id, bool wide);
    void Remove(std::uint32_t file);
    [[nodiscard]] std::optional<Request> Pick();

private:
    std::optional<Request> TakeWithin(std::uint32_t distance);

    std::vector<Request> pending;
    std::optional<BlockId> current;
    bool wide = true;
    std::uint32_t interval = 5000;
    std::uint32_t lastPick = GetTickCount();
};
