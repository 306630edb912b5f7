/*
 * Passes traffic between a room and its server's modules. Requests are encoded and handed to the
 * sender; incoming packages are decoded and go to the broadcast handler, the sequence handler or,
 * failing both, the current sequence manager. That manager exists only after the server has
 * announced sequences, and each announcement replaces it.
 */
#include "classroom/conference/room/RoomModules.h"

#include "classroom/base/TextUtils.h"

int RoomModules::AttachHelperSink(IRoomHelperSink &sink)
{
    // There is one helper at a time, and only Detach makes room for another.
    if (helperSink)
        return UC_ERROR_NOT_AVAILABLE;
    helperSink = &sink;
    // A helper that comes after the announcement is given the sequences at once, so the order of
    // the two does not matter.
    if (sequences && !sequences->GetSequenceInfos().empty())
        sink.OnSequences(sequences->GetSequenceInfos());
    return UC_OK;
}

int RoomModules::CreateSequence(const std::vector<SequenceDefinition> &definitions) const
{
    return Send(CUcRoomModuleCreateSequenceRqst{definitions});
}

CSmartPointer<CSequenceMgr> RoomModules::Attach2SequenceMgr(ISequenceMgrSink &sink) const
{
    if (sequences)
        sequences->SetSink(&sink);
    else
        UC_LOG(Warn, "CArmRoom::Attach2SequenceMgr, have no sequencemgr info this=" << this);
    return sequences;
}

void RoomModules::Detach()
{
    helperSink = nullptr;
    UseSequences(nullptr);
}

int RoomModules::Send(UnitView unit) const
{
    CDataPackage data;
    const int result = Encode(unit, data);
    return result == UC_OK ? send(data) : result;
}

void RoomModules::OnShutUp(std::uint32_t source, std::uint32_t value) const
{
    if (helperSink)
        helperSink->OnShutUp(source, value);
}

void RoomModules::OnData(CDataPackage data, std::uint32_t ownId, IUCRoomSink *roomSink)
{
    CUcRoomModulePduBase pdu;
    CUcRoomModulePduBase::DecodePdu(data, pdu);
    // The first two dispatches are false when the unit is of another kind, so only what neither
    // takes reaches the manager.
    if (!pdu.Dispatch<CUcRoomModuleBroadmsgNotify>([&](const auto &unit) { HandleBroadcast(unit, roomSink); })
        && !pdu.Dispatch<CUcRoomModuleCreateSequencenotify>([&](const auto &unit) { HandleSequences(unit, ownId); })
        && sequences)
        sequences->OnPdu(pdu);
}

void RoomModules::HandleBroadcast(const CUcRoomModuleBroadmsgNotify &broadcast, IUCRoomSink *roomSink) const
{
    // A configuration holds passwords, so the text is in no log.
    const std::string text = broadcast.text.FlattenPackage();
    UC_LOG(Info, "CArmRoom::HandleRoomBroadMsg len=" << text.size() << " this=" << this);
    // Without a helper, a text with a broadmessage element is a message, and any other is a
    // configuration.
    std::size_t position = 0;
    if (helperSink)
        helperSink->OnBroadMsg(text);
    else if (roomSink && GetXmlElementValue(text, position, "broadmessage", true))
        roomSink->OnBroadMsgEx(text);
    else if (roomSink)
        roomSink->OnBroadConfig(text);
}

void RoomModules::HandleSequences(const CUcRoomModuleCreateSequencenotify &notice, std::uint32_t ownId)
{
    // The new manager has no sink yet, so users of the last one must attach again.
    UseSequences(new CSequenceMgr(ownId, [this](UnitView unit) { return Send(unit); }));
    sequences->SetSequenceInfos(notice.definitions);
    if (helperSink)
        helperSink->OnSequences(notice.definitions);
}

void RoomModules::UseSequences(CSmartPointer<CSequenceMgr> manager)
{
    // Others may still hold the last manager, so it is detached and not merely released; its
    // successor is in place by then.
    if (const auto last = std::exchange(sequences, std::move(manager)))
        last->Detach();
}
