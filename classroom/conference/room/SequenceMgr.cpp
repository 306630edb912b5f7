/*
 * Sends requests about numbered queues to the room's server and passes the server's answers to one
 * sink. Each request ends in Send, which checks the room and the index before anything leaves.
 * Incoming units go through OnPdu, which first updates the counts or answers the server, and then
 * tells the sink. The counts that Request and RequestForOther test come from the server's lists
 * alone. SetSequenceInfos must have supplied the definitions first, since no index is valid
 * without them.
 */
#include "classroom/conference/room/SequenceMgr.h"

namespace {

// Items of type 1 are outside the limits: they are left out of the counts, and a full queue does
// not refuse them.
bool counts(const SequenceItem &item) { return item.itemType != 1; }

// The sink is looked at anew for each call: it may withdraw in the first of two.
using Sink = ISequenceMgrSink *const &;

void tell(Sink sink, const CUcRoomModuleRegisterSequenceRspn &unit)
{
    sink->OnRegisterSequence(unit.index, unit.second, unit.items, unit.current, unit.flag);
}
void tell(Sink sink, const CUcRoomModuleSequencePublish &unit)
{
    sink->OnCurrentSelect(unit.index, unit.current, unit.first, unit.second);
    if (sink)
        sink->OnSequenceList(unit.index, unit.items);
}
void tell(Sink sink, const CUcRoomModuleRequestSequencerspn &unit) { sink->OnRequestSequence(unit.index, unit.result); }
void tell(Sink sink, const CUcRoomModulepauseautoselectrspn &unit) { sink->OnPauseAutoSelect(unit.index); }
void tell(Sink sink, const CUcRoomModuleresumeautoselectrspn &unit) { sink->OnResumeAutoSelect(unit.index); }
void tell(Sink sink, const CUcRoomModulecurrentselectrspn &unit) { sink->OnCurrentSelect(unit.index, unit.item, 0, 0); }
// A removal reaches the sink as a selection of no item, with both values 0.
void tell(Sink sink, const CUcRoomModulecurrentremoverqst &unit) { sink->OnCurrentSelect(unit.index, {}, 0, 0); }
void tell(Sink sink, const CUcRoomModuleSetSequencefirstNotify &unit)
{
    sink->OnSetSequenceFirst(unit.index, unit.second, unit.key);
}
void tell(Sink sink, const CUcRoomModuleRequestforOtherSequenceRspn &unit)
{
    sink->OnRequestForOtherSequence(unit.index, unit.second, unit.item, 0);
}
void tell(Sink sink, const CUcRoomModuleCancelOtherSequenceRspn &unit)
{
    sink->OnCancelOtherSequence(unit.index, unit.second, unit.item);
}

} // namespace

int CSequenceMgr::SetSequenceInfos(const std::vector<SequenceDefinition> &definitions)
{
    if (definitions.empty())
        return UC_OK;
    // The first list that is not empty fixes the number. A later one of another length is refused,
    // since the indexes and the counts are tied to it.
    UC_CHECK(m_infos.empty() || m_infos.size() == definitions.size(), UC_ERROR_FAILURE);
    m_infos = definitions;
    // New counts start at 0; when the number is unchanged, the counts so far stay, even if the
    // limits are new.
    m_nRequestNum.resize(m_infos.size());
    m_nTotalNum.resize(m_infos.size());
    return UC_OK;
}

int CSequenceMgr::UpdateSequenceInfo(std::uint32_t index, const SequenceDefinition &definition)
{
    UC_LOG(Info,
           "CSequenceMgr::UpdateSequenceInfo, nIndex=" << index << " sInfo  m_nMaxSequenceNum " << definition.maxItems
                                                       << " sinfo m_nMaxSequencePerUser " << definition.maxItemsPerUser
                                                       << " sinfo  " << definition.fourth << " this=" << this);
    UC_CHECK(index < m_infos.size(), UC_ERROR_FAILURE);
    m_infos[index] = definition;
    return UC_OK;
}

int CSequenceMgr::Check(std::uint32_t index) const
{
    UC_CHECK(m_pRoom, UC_ERROR_NOT_AVAILABLE);
    UC_CHECK(index < m_infos.size(), UC_ERROR_INVALID_ARGUMENT);
    return UC_OK;
}

int CSequenceMgr::Send(const auto &unit)
{
    const int refusal = Check(unit.index);
    // Calls a copy of the sender, so that a Detach during the call does not destroy the function
    // that is running.
    return refusal ? refusal : Sender(m_pRoom)(unit);
}

int CSequenceMgr::Request(std::uint32_t index, SequenceItem item, bool bForceFirst)
{
    if (const int refusal = Check(index))
        return refusal;
    const SequenceDefinition &limits = m_infos[index];
    // Both limits are tested against what the server last listed; sending a request raises neither
    // count. With maxItemsPerUser at 2 and two own items listed, a third is refused, unless
    // bForceFirst is set or the item is of type 1.
    if (counts(item) && !bForceFirst
        && (m_nRequestNum[index] >= limits.maxItemsPerUser || m_nTotalNum[index] >= limits.maxItems)) {
        UC_LOG(Error,
               "CSequenceMgr::Request, Error, bForceFirst 0 m_nRequestNum[nIndex] "
                   << m_nRequestNum[index] << " m_infos[nIndex].m_nMaxSequencePerUser " << limits.maxItemsPerUser
                   << " m_nTotalNum[nIndex] " << m_nTotalNum[index] << " m_infos[nIndex].m_nMaxSequenceNum  "
                   << limits.maxItems << " nType " << item.itemType << " this=" << this);
        return UC_ERROR_FAILURE;
    }
    // Replaces whatever user the caller has set; RequestForOther then sends the item like that of
    // any other user.
    item.userId = ownId;
    return RequestForOther(index, std::move(item), bForceFirst);
}

int CSequenceMgr::RequestForOther(std::uint32_t index, SequenceItem item, bool bForceFirst)
{
    if (const int refusal = Check(index))
        return refusal;
    // Only the total can be tested here, because no count is kept for other users.
    if (counts(item) && !bForceFirst && m_nTotalNum[index] >= m_infos[index].maxItems)
        return UC_ERROR_FAILURE;
    // A key set by the caller is dropped rather than sent.
    item.key.clear();
    return Send(CUcRoomModuleReqestforotherSequencerqst{index, ownId, bForceFirst, std::move(item)});
}

int CSequenceMgr::ManualSelectCurrentEx(std::uint32_t index, SequenceItem item)
{
    item.userId = item.userId == 0 ? ownId : item.userId;
    item.key.clear();
    return Send(CUcRoomModulemanualselectcurrentrqstex{index, std::move(item)});
}

int CSequenceMgr::RegisterSequence(std::uint32_t index)
{
    return Send(CUcRoomModultRegisterSequenceRqst{index, ownId});
}

int CSequenceMgr::SetSequenceFirst(std::uint32_t index, const std::string &key)
{
    return Send(CUcRoomModuleSetSequenceFirst{index, key});
}

int CSequenceMgr::CancelSequence(std::uint32_t index, const std::string &key)
{
    return Send(CUcRoomModulecancelSequencerqst{index, key});
}

int CSequenceMgr::CancelAllSequence(std::uint32_t index) { return Send(CUcRoomModulecancelallsequencerqst{index}); }

int CSequenceMgr::CancelOtherSequence(std::uint32_t index, std::uint32_t userId)
{
    return Send(CUcRoomModulecancelothersequencerqst{index, userId == 0 ? ownId : userId});
}

int CSequenceMgr::PauseAutoSelect(std::uint32_t index) { return Send(CUcRoomModulepauseautoselectrqst{index}); }

int CSequenceMgr::ResumeAutoSelect(std::uint32_t index) { return Send(CUcRoomModuleresumeautoselectrqst{index}); }

int CSequenceMgr::ManualSelect(std::uint32_t index, const std::string &key)
{
    return Send(CUcRoomModulemanualselectrqst{index, ownId, key});
}

int CSequenceMgr::ManualUnselectCurrent(std::uint32_t index)
{
    return Send(CUcRoomModulemanualunselectcurrentrqst{index, ownId});
}

void CSequenceMgr::OnPdu(const CUcRoomModulePduBase &pdu)
{
    pdu.Dispatch<CUcRoomModuleRegisterSequenceRspn, CUcRoomModuleSequencePublish, CUcRoomModuleRequestSequencerspn,
                 CUcRoomModulepauseautoselectrspn, CUcRoomModuleresumeautoselectrspn, CUcRoomModulecurrentselectrspn,
                 CUcRoomModulecurrentremoverqst, CUcRoomModuleSetSequencefirstNotify,
                 CUcRoomModuleRequestforOtherSequenceRspn, CUcRoomModuleCancelOtherSequenceRspn>(
        [this](const auto &unit) {
            // Guards the indexing in Note: a unit for a queue that is not defined is dropped, with
            // no answer to the server and no call to the sink.
            UC_CHECK(unit.index < m_infos.size(), );
            // Comes before the sink, so that a request made from within its callback is tested
            // against the new counts.
            Note(unit);
            if (sink)
                tell(sink, unit);
        });
}

void CSequenceMgr::Note(const CUcRoomModuleRegisterSequenceRspn &answer)
{
    // Only the total is taken from this answer; the own count waits for the next published list.
    m_nTotalNum[answer.index] = std::size_t(std::ranges::count_if(answer.items, counts));
}

void CSequenceMgr::Note(const CUcRoomModuleSequencePublish &list)
{
    // Own items must count as well, so the own number taken from a list cannot exceed its total.
    const auto isOwn = [this](const SequenceItem &item) { return counts(item) && item.userId == ownId; };
    m_nTotalNum[list.index] = std::size_t(std::ranges::count_if(list.items, counts));
    m_nRequestNum[list.index] = std::size_t(std::ranges::count_if(list.items, isOwn));
}

// The server gets a confirmation only from the user whose item is removed; the sink hears of the
// removal either way.
void CSequenceMgr::Note(const CUcRoomModulecurrentremoverqst &removal)
{
    if (removal.item && removal.item->userId == ownId)
        Send(CUcRoomModulecurrentremoveconfirm{removal.index, removal.item});
}
