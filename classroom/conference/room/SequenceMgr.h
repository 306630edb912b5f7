#pragma once

#include "classroom/base/ReferenceControlTimerDelete.h"
#include "classroom/conference/room/SequenceMgrSink.h"

#include <functional>

/// The queues that a room's server keeps, such as that of those who wish to speak. Requests beyond a queue's limits are
/// refused here already.
class CSequenceMgr final : public CReferenceControlTimerDeleteT<>
{
public:
    using Sender = std::function<int(UnitView unit)>;

    CSequenceMgr(std::uint32_t ownId, Sender send) : ownId(ownId), m_pRoom(std::move(send)) {}

    /// Their number cannot change.
    int SetSequenceInfos(const std::vector<SequenceDefinition> &definitions);
    [[nodiscard]] const std::vector<SequenceDefinition> &GetSequenceInfos() const { return m_infos; }
    int UpdateSequenceInfo(std::uint32_t index, const SequenceDefinition &definition);
    void SetSink(ISequenceMgrSink *newSink) { sink = newSink; }
    void OnPdu(const CUcRoomModulePduBase &pdu);
    /// The room has gone: requests answer UC_ERROR_NOT_AVAILABLE.
    void Detach() { m_pRoom = nullptr; }

    int RegisterSequence(std::uint32_t index);
    /// Of the item, the type, the data and the value count; in RequestForOther and ManualSelectCurrentEx the user too.
    int Request(std::uint32_t index, SequenceItem item, bool bForceFirst);
    int RequestForOther(std::uint32_t index, SequenceItem item, bool bForceFirst);
    int SetSequenceFirst(std::uint32_t index, const std::string &key);
    int CancelSequence(std::uint32_t index, const std::string &key);
    int CancelAllSequence(std::uint32_t index);
    /// User 0 is the own, here and in ManualSelectCurrentEx.
    int CancelOtherSequence(std::uint32_t index, std::uint32_t userId);
    int PauseAutoSelect(std::uint32_t index);
    int ResumeAutoSelect(std::uint32_t index);
    int ManualSelect(std::uint32_t index, const std::string &key);
    int ManualSelectCurrentEx(std::uint32_t index, SequenceItem item);
    int ManualUnselectCurrent(std::uint32_t index);

private:
    int Check(std::uint32_t index) const;
    int Send(const auto &unit);
    /// Counts, and answers, before the sink is told.
    void Note(const CUcRoomModuleRegisterSequenceRspn &answer);
    void Note(const CUcRoomModuleSequencePublish &list);
    void Note(const CUcRoomModulecurrentremoverqst &removal);
    void Note(const auto &) {}

    const std::uint32_t ownId;
    Sender m_pRoom;
    ISequenceMgrSink *sink = nullptr;
    std::vector<SequenceDefinition> m_infos;
    std::vector<std::size_t> m_nRequestNum, m_nTotalNum; // the own items and all, of each sequence
};
