#pragma once

#include "classroom/room/votes/ModuleVote.h"

/// Votes and answer cards in IRoutine.
class VoteOperations : ModuleOperations<ModuleVote>
{
public:
    /// The record gets the ids that it lacks.
    bool VoteAddGroup(CVoteGroup &group) { return module().AddGroup(group); }
    bool VoteDelGroup(Text id) { return module().DelGroup(id); }
    bool VotePublishGroup(Text id, bool isForced) { return module().PublishGroup(id, isForced); }
    bool VotePublishResultGroup(Text id) { return module().PublishResultGroup(id); }
    bool VoteDeadlineGroup(Text id) { return module().DeadlineGroup(id); }
    bool VoteSubmit(Text id, const std::vector<CVoteResultItem> &answers) { return module().VoteSubmit(id, answers); }
    bool VoteAddThirdURL(Text url) { return module().AddThirdURL(url); }
    bool VoteImport(Text xml) { return module().VoteImport(xml); }
    std::string VoteExport() { return module().VoteExport(); }

    bool CardPublish(CardType type, const std::vector<CardItem> &items, std::int32_t timeLimit)
    {
        return module().cards.CardPublish(type, items, timeLimit);
    }
    bool CardPublishResult(const AnswerCards::Ids &rightItems) { return module().cards.CardPublishResult(rightItems); }
    bool CardSubmit(const AnswerCards::Ids &chosen) { return module().cards.CardSubmit(chosen); }
    bool CardEnd() { return module().cards.CardEnd(); }

protected:
    ~VoteOperations() = default;
};
