#pragma once

#include "classroom/conference/cache/BlockStore.h"
#include "classroom/conference/routing/ConferenceState.h"

#include <deque>

/// Sends blocks to the server: one at a time, a few pieces at a time, and the next when the server has confirmed it.
class BlockUploader
{
public:
    /// Who speaks for a file.
    using UserOf = std::function<std::uint32_t(std::uint32_t file)>;

    BlockUploader(ConferenceState &conference, const BlockStore &store, UserOf userOf);

    void Enqueue(BlockId id);
    /// Lets a block overtake the others, and go even while the link is failing. False when it is none of ours.
    bool SetFirst(BlockId id);
    int Confirm(BlockId id);
    void Cancel(std::uint32_t file);
    /// After a new registration: the block under way begins again or, on a server that has lost them, `all` do.
    void Resume(std::uint32_t file, bool all);
    /// Also for every tick.
    void SendWaitData();
    [[nodiscard]] bool HasQueue() const { return !queue.empty(); }

private:
    struct Upload {
        BlockId id;
        std::uint32_t length = 0;
        CDataPackage rest;
        std::optional<std::uint32_t> askedAt = {}; // once the last piece has gone
    };

    int SendCache();
    int SendPiece();
    void Query();
    void Requeue();
    void Withdraw(std::uint32_t file);

    ConferenceState &conference;
    const BlockStore &store;
    const UserOf userOf;
    std::deque<BlockId> queue;
    std::optional<Upload> current;
    std::optional<BlockId> first;
    std::optional<std::uint32_t> m_dwLastSendCache;
};
