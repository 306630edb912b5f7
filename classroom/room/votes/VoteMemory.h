#pragma once

#include "classroom/room/votes/votePayloads.h"

#include <unordered_set>
#include <vector>

/// The commands that have passed. Nobody confirms them, and a server may lose them, so after a rejoin everybody repeats
/// the own ones that still matter, and takes of the others' only what is new to him.
class VoteMemory
{
public:
    void NoteHeard(const VoteCommandPdu &payload);
    void NoteSent(const VoteCommandPdu &payload);

    [[nodiscard]] bool Knows(const VoteCommandPdu &payload) const { return known.contains(payload.Fingerprint()); }
    [[nodiscard]] const std::vector<VoteCommandPdu> &GetRepeats() const { return repeats; }

private:
    std::unordered_set<std::size_t> known;
    std::vector<VoteCommandPdu> repeats;
};
