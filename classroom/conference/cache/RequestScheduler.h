#pragma once

#include "classroom/base/EngineClock.h"
#include "classroom/conference/cache/BlockId.h"

#include <functional>
#include <optional>
#include <vector>

/// Blocks that are not needed yet. All else on the line waits behind a block, so it picks one when the last that was
/// asked for has come, and the line was then free for as long as that took: first those with which a file begins, then,
/// every 5 to 15 seconds, one that lies near the block that was needed last.
class RequestScheduler
{
public:
    struct Request {
        BlockId id;
        std::uint32_t priority = 0;
    };

    void Add(Request request);
    /// This block is being asked for now. With `wide`, picks reach five blocks from it in place of two.
    void Focus(BlockId id, bool wide);
    /// Something of this block has come, or all that will.
    void OnPiece(BlockId id, bool last);
    void Remove(std::uint32_t file);
    [[nodiscard]] std::optional<Request> Pick();

private:
    void Await(BlockId id);
    std::optional<Request> PickNear();
    std::optional<Request> TakeWithin(std::uint32_t distance);
    std::optional<Request> Take(const std::function<bool(BlockId id)> &suits);

    std::vector<Request> pending;
    std::optional<BlockId> current;
    bool wide = true;
    std::uint32_t interval = 5000;
    std::uint32_t lastPick = GetTickCount();
    std::optional<BlockId> awaited; // the last that was asked for
    std::uint32_t askedAt = 0, lastNews = 0, pause = 0;
};
