#include "classroom/room/votes/ModuleVote.h"

#include "classroom/net/http/HttpUrl.h"
#include "classroom/room/votes/voteXml.h"

#include <set>

namespace {

constexpr std::size_t longestTemplateId = 255;

bool isOpen(const CVoteGroup &group) { return !group.isTerminated && !group.isResultPublished; }

// Each has its length in the byte before it.
std::set<std::string> readTemplateIds(std::string_view text)
{
    std::set<std::string> ids;
    while (!text.empty()) {
        const std::string_view id = text.substr(1, std::uint8_t(text.front()));
        if (!id.empty())
            ids.emplace(id);
        text.remove_prefix(1 + id.size());
    }
    return ids;
}

} // namespace

// The groups

CVoteGroup *ModuleVote::Find(Id id)
{
    const auto found = std::ranges::find(groups, id, &CVoteGroup::id);
    return found != groups.end() ? &*found : nullptr;
}

void ModuleVote::Store(CVoteGroup &group)
{
    const auto name = [](auto &record) { record.id = record.id.empty() ? NewUuid() : record.id; };
    name(group);
    for (CVoteQuestion &question : group.questions) {
        name(question);
        std::ranges::for_each(question.items, name);
    }
    CVoteGroup *const held = Find(group.id);
    if (!held)
        return groups.push_back(group);
    const CVoteGroup former = std::exchange(*held, group);
    held->isPublished = former.isPublished;
    held->isResultPublished = former.isResultPublished;
    held->isTerminated = former.isTerminated;
}

void ModuleVote::Remove(std::string id, UserId by)
{
    if (const CVoteGroup *const group = Find(id)) {
        const CVoteGroup last = *group;
        std::erase_if(groups, [&](const CVoteGroup &each) { return each.id == id; });
        room.sinks.Tell(&IVoteEvent::OnVoteDelete, last, by);
    }
}

// A copy: the sink may add and delete groups.
void ModuleVote::Tell(Event event, Id id, UserId user)
{
    if (const CVoteGroup *const group = Find(id))
        room.sinks.Tell(event, CVoteGroup(*group), user);
}

// Sending

bool ModuleVote::Send(VoteCommand command, Id id, const std::string &xml)
{
    UC_LOG(Info, "ModuleVote::Send, command = " << int(command) << ", strId = " << id << " this=" << this);
    const VoteCommandPdu payload{command, id, room.users.own.userId, xml};
    const bool isSent = SendToAll(payload);
    if (isSent)
        memory.NoteSent(payload);
    return isSent;
}

bool ModuleVote::SendAndTell(VoteCommand command, Event event, Id id, const std::string &xml)
{
    const bool isSent = Send(command, id, xml);
    if (isSent)
        Tell(event, id, room.users.own.userId);
    return isSent;
}

bool ModuleVote::AddGroup(CVoteGroup &group)
{
    if (!IsReady())
        return false;
    Store(group);
    return SendAndTell(VOTE_CMD_NEW, &IVoteEvent::OnVoteAdd, group.id, encode_vote_stream({&group, 1}, room.config));
}

bool ModuleVote::DelGroup(Id id)
{
    const bool isSent = Send(VOTE_CMD_DEL, id);
    if (isSent)
        Remove(id, room.users.own.userId);
    return isSent;
}

bool ModuleVote::PublishGroup(Id id, bool isForced)
{
    CVoteGroup *const group = Find(id);
    if (!IsReady() || !group)
        return IsReady();
    if (std::exchange(group->isForced, isForced) != isForced
        && !Send(VOTE_CMD_NEW, id, encode_vote_stream({group, 1}, room.config)))
        return false;
    group->isPublished = true;
    return SendAndTell(VOTE_CMD_PUSHWEB, &IVoteEvent::OnVotePublish, id);
}

bool ModuleVote::PublishResultGroup(Id id)
{
    CVoteGroup *const group = Find(id);
    if (!IsReady() || !group)
        return IsReady();
    group->isResultPublished = true;
    for (CVoteQuestion &question : group->questions) {
        question.total = std::uint32_t(question.users.size());
        for (CVoteAnwser &item : question.items)
            item.total = std::uint32_t(item.users.size());
    }
    return SendAndTell(VOTE_CMD_PUSHRESULT, &IVoteEvent::OnVotePublishResult, id,
                       encode_vote_result(*group, room.config));
}

bool ModuleVote::DeadlineGroup(Id id)
{
    CVoteGroup *const group = Find(id);
    if (!IsReady() || !group)
        return IsReady();
    group->isTerminated = true;
    return SendAndTell(VOTE_CMD_FINISH, &IVoteEvent::OnVoteDeadline, id);
}

bool ModuleVote::VoteSubmit(Id id, const std::vector<CVoteResultItem> &answers)
{
    CVoteGroup *const group = Find(id);
    if (!IsReady() || !group)
        return IsReady();
    CVoteGroup answered = *group;
    apply_own_answers(answers, room.users.own.userId, answered);
    if (!Send(VOTE_CMD_FEEDBACK, id, encode_vote_submit(answered, room.config)))
        return false;
    if (isOpen(answered)) {
        *group = std::move(answered);
        Tell(&IVoteEvent::OnVoteSubmit, id, room.users.own.userId);
    }
    return true;
}

bool ModuleVote::AddThirdURL(const std::string &url)
{
    const bool isSent = SendToAll(VoteUrlPdu{url});
    if (isSent)
        room.sinks.Tell(&IVoteEvent::OnVoteThirdUrl, url, room.users.own.userId);
    return isSent;
}

bool ModuleVote::VoteImport(const std::string &xml)
{
    bool areAllAdded = true;
    for (CVoteGroup &group : decode_vote_stream(xml, true)) {
        group.ownerId = room.users.own.userId;
        areAllAdded &= AddGroup(group);
    }
    return areAllAdded;
}

std::string ModuleVote::VoteExport() const { return encode_vote_stream(groups, room.config); }

// Receiving

void ModuleVote::OnRegisterConfirm(std::uint32_t result, const MeetingResources &records, IFileBlock *given)
{
    ModuleBase::OnRegisterConfirm(result, records, given);
    UC_LOG(Info, "ModuleVote::OnRegisterConfirm, isReady = " << ready << ", server failover = " << failover);
    if (IsReady()) {
        if (isBack)
            Repeat();
        else
            ForgetLesson();
        DownloadTemplate();
    }
    room.sinks.Tell(&IVoteEvent::OnVoteJoinConfirm, IsReady());
}

// Any of it may have been lost with the link or the server.
void ModuleVote::Repeat()
{
    for (const VoteCommandPdu &payload : memory.GetRepeats())
        SendToAll(payload);
    for (const CVoteGroup &group : groups)
        if (const std::string xml = encode_vote_submit(group, room.config); isOpen(group) && !xml.empty())
            Send(VOTE_CMD_FEEDBACK, group.id, xml);
}

void ModuleVote::ForgetLesson()
{
    groups.clear();
    cards.Forget();
    memory = {};
}

bool ModuleVote::IsStale(const VoteCommandPdu &payload) const
{
    return memory.Knows(payload) || (payload.IsOfCard() && !cards.IsConcernedBy(payload));
}

void ModuleVote::OnData(std::uint32_t, UserId sender, std::string_view data)
{
    if (const auto payload = ModulePdu::Decode<VoteCommandPdu>(data)) {
        // To one who is back the server sends all that it has.
        const bool mayBeStale = payload->isRepeat || (isBack && sender == 0);
        if ((room.MayOrder(sender) || payload->IsSubmissionOf(sender)) && !(mayBeStale && IsStale(*payload)))
            OnCommand(*payload);
    } else if (const auto third = ModulePdu::Decode<VoteUrlPdu>(data); third && room.MayOrder(sender)) {
        room.sinks.Tell(&IVoteEvent::OnVoteThirdUrl, third->url, 0);
    }
}

void ModuleVote::OnCommand(const VoteCommandPdu &payload)
{
    UC_LOG(Info, "ModuleVote::recieveVoteData, command=" << int(payload.command) << ", SenderId=" << payload.sender);
    memory.NoteHeard(payload);
    const auto mark = [&](bool CVoteGroup::*flag, Event event) {
        if (CVoteGroup *const group = Find(payload.id))
            group->*flag = true;
        Tell(event, payload.id, payload.sender);
    };
    switch (payload.command) {
    case VOTE_CMD_NEW:
        for (CVoteGroup &group : decode_vote_stream(payload.xml, false)) {
            group.ownerId = payload.sender;
            Store(group);
        }
        return Tell(&IVoteEvent::OnVoteAdd, payload.id, payload.sender);
    case VOTE_CMD_DEL: return Remove(payload.id, payload.sender);
    case VOTE_CMD_PUSHWEB: return mark(&CVoteGroup::isPublished, &IVoteEvent::OnVotePublish);
    case VOTE_CMD_FEEDBACK: return OnFeedback(payload);
    case VOTE_CMD_FINISH: return mark(&CVoteGroup::isTerminated, &IVoteEvent::OnVoteDeadline);
    case VOTE_CMD_PUSHRESULT: return mark(&CVoteGroup::isResultPublished, &IVoteEvent::OnVotePublishResult);
    default: return cards.OnCommand(payload.command, XmlDocument(payload.xml).child("module"));
    }
}

void ModuleVote::OnFeedback(const VoteCommandPdu &payload)
{
    const XmlDocument document(payload.xml);
    const XmlView first = document.child("module");
    if (first.child("command").attribute("type") == "submit_card")
        return cards.OnCommand(CARD_CMD_SUBMIT, first);
    bool isCounted = false;
    for (const XmlView module : document.children("module")) {
        for (const XmlView command : module.children("command")) {
            CVoteGroup *const group = Find(command.attribute("id"));
            if (group && isOpen(*group) && module.attribute("name") == "vote" && command.attribute("type") == "submit")
                isCounted |= apply_vote_submit(command, *group);
        }
    }
    if (isCounted)
        Tell(&IVoteEvent::OnVoteSubmit, payload.id.empty() ? first.child("command").attribute("id") : payload.id,
             first.number<UserId>("userid"));
}

// Templates

// Nobody would take an attendee's.
void ModuleVote::DownloadTemplate()
{
    if (!room.users.own.HasRole(ROLE_STAFF) || std::exchange(room.config.areTemplatesFetched, true))
        return;
    for (const std::string &url : room.config.m_voteRecords)
        if (const int result = downloader->Init(url, *this))
            UC_LOG(Warn, "ModuleVote::DownloadTemplate, url = " << MaskUrl(url) << ", nResult = " << result);
}

void ModuleVote::OnDownloadResult(int result, IHttpGetFile &download)
{
    UC_LOG(Info, "ModuleVote::OnDownloadResult, url = " << MaskUrl(download.GetUrl()) << ", nResult = " << result);
    if (result == UC_OK && IsReady())
        ImportFromUrl(download.GetData().FlattenPackage());
}

void ModuleVote::ImportFromUrl(const std::string &xml)
{
    const std::string before = resources.Find(importedTemplatesResource).value_or(MeetingResource{}).extra;
    std::set<std::string> imported = readTemplateIds(before);
    std::string added;
    for (CVoteGroup &group : decode_vote_stream(xml, false)) {
        const std::string id = std::exchange(group.id, {}).substr(0, longestTemplateId);
        for (CVoteQuestion &question : group.questions)
            question.id.clear();
        if (imported.insert(id).second && AddGroup(group))
            added += char(id.size()) + id;
    }
    if (!added.empty())
        resources.SetText(importedTemplatesResource, before + added, noId);
}
