#include "classroom/room/votes/VoteMemory.h"

#include <algorithm>

namespace {

// A vote that is over is not put again: a newcomer would get it without its counts.
bool outdates(const VoteCommandPdu &later, const VoteCommandPdu &earlier)
{
    const bool putsIt = earlier.command == VOTE_CMD_NEW || earlier.command == VOTE_CMD_PUSHWEB;
    switch (later.command) {
    case VOTE_CMD_DEL: return earlier.id == later.id;
    case VOTE_CMD_FINISH:
    case VOTE_CMD_PUSHRESULT: return earlier.id == later.id && putsIt;
    case CARD_CMD_PUBLISH:
    case CARD_CMD_FINISH: return earlier.IsOfCard();
    default: return false;
    }
}

} // namespace

void VoteMemory::NoteHeard(const VoteCommandPdu &payload)
{
    if (payload.command != VOTE_CMD_FEEDBACK) // it is counted once however often it comes
        known.insert(payload.Fingerprint());
    std::erase_if(repeats, [&](const VoteCommandPdu &earlier) { return outdates(payload, earlier); });
}

void VoteMemory::NoteSent(const VoteCommandPdu &payload)
{
    NoteHeard(payload);
    if (payload.command == VOTE_CMD_FEEDBACK) // it is sent again from its group
        return;
    const auto like = std::ranges::find_if(
        repeats, [&](const VoteCommandPdu &each) { return each.command == payload.command && each.id == payload.id; });
    if (like == repeats.end())
        repeats.emplace_back(payload).isRepeat = true;
    else if (!payload.IsSubmission()) // of two answers to a card the first counts
        like->xml = payload.xml;
}
