#pragma once

#include "classroom/conference/room/SequenceMgr.h"
#include "classroom/conference/room/UCRoomSink.h"

/// What the modules of a room's server do: they broadcast, and keep the sequences. A room has its helper sink here.
class RoomModules
{
public:
    using Sender = std::function<int(const CDataPackage &data)>;

    explicit RoomModules(Sender send) : send(std::move(send)) {}

    int AttachHelperSink(IRoomHelperSink &sink);
    int CreateSequence(const std::vector<SequenceDefinition> &definitions) const;
    /// Null until the server has announced the sequences.
    [[nodiscard]] CSmartPointer<CSequenceMgr> Attach2SequenceMgr(ISequenceMgrSink &sink) const;
    /// The room has gone.
    void Detach();

    void OnShutUp(std::uint32_t source, std::uint32_t value) const;
    /// From a module to the user of that id. Broadcasts go to the room's sink, which may be null, without a helper's.
    void OnData(CDataPackage data, std::uint32_t ownId, IUCRoomSink *roomSink);

private:
    int Send(UnitView unit) const;
    void HandleBroadcast(const CUcRoomModuleBroadmsgNotify &broadcast, IUCRoomSink *roomSink) const;
    void HandleSequences(const CUcRoomModuleCreateSequencenotify &notice, std::uint32_t ownId);
    void UseSequences(CSmartPointer<CSequenceMgr> manager);

    const Sender send;
    IRoomHelperSink *helperSink = nullptr;
    CSmartPointer<CSequenceMgr> sequences;
};
