#pragma once

#include "classroom/net/http/HttpGetFile.h"
#include "classroom/room/base/ModuleBase.h"
#include "classroom/room/votes/AnswerCards.h"
#include "classroom/room/votes/VoteMemory.h"

/// Votes, which everybody counts for himself, and the answer cards on the same session. An operation on a group that is
/// not held does nothing, and answers true.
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
    void Repeat();
    void ForgetLesson();
    [[nodiscard]] bool IsStale(const VoteCommandPdu &payload) const;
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
    VoteMemory memory;
    const CSmartPointer<IHttpGetFile> downloader = CreateHttpGetFile();
};
