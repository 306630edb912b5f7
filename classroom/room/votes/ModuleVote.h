#pragma once

#include "classroom/net/http/HttpGetFile.h"
#include "classroom/room/base/ModuleBase.h"
#include "classroom/room/votes/AnswerCards.h"

// Votes, which everybody counts for himself, and the answer cards on the same session. An operation on a group that is
// not held does nothing, and answers true.
class ModuleVote final : public ModuleBase, private IHttpGetFileSink
{
public:
    static constexpr SessionType sessionType = SESSION_VOTE;
    using ModuleBase::ModuleBase;
    ~ModuleVote() override { downloader->Stop(); }
    using Id = const std::string &;

    bool AddGroup(CVoteGroup &group);
    bool DelGroup(Id id);
    bool PublishGroup(Id id, bool isForced);
    bool PublishResultGroup(Id id);
    bool DeadlineGroup(Id id);
    bool VoteSubmit(Id id, const std::vector<CVoteResultItem> &answers);
    bool AddThirdURL(const std::string &url);
    bool VoteImport(const std::string &xml);
    [[nodiscard]] std::string VoteExport() const;

    AnswerCards cards{room, [this](VoteCommand command, Id id, Id xml) { return Send(command, id, xml); }};

private:
    using Event = void (IVoteEvent::*)(const CVoteGroup &, UserId);

    void OnRegisterConfirm(std::uint32_t result, const MeetingResources &records, IFileBlock *given) override;
    void OnData(std::uint32_t flags, UserId sender, std::string_view data) override;
    void OnCommand(const VoteCommandPdu &payload);
    void OnFeedback(const VoteCommandPdu &payload);

    void DownloadTemplate();
    void OnDownloadResult(int result, IHttpGetFile &download) override;
    void ImportFromUrl(const std::string &xml);

    CVoteGroup *Find(Id id);
    void Store(CVoteGroup &group);
    void Remove(std::string id, UserId by);
    void Tell(Event event, Id id, UserId user);
    bool Send(VoteCommand command, Id id, const std::string &xml = {});
    bool SendAndTell(VoteCommand command, Event event, Id id, const std::string &xml = {});

    std::vector<CVoteGroup> groups;
    const CSmartPointer<IHttpGetFile> downloader = CreateHttpGetFile();
};

class VoteOperations : public ModuleOperations<ModuleVote>
{
public:
    // The record gets the ids that it lacks.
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
};
