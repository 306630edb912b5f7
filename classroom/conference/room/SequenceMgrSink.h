/*
 * Declares the callbacks through which CSequenceMgr reports the server's answers and the changes
 * to its queues. CSequenceMgr holds the sink as a plain pointer, so an implementation must be
 * withdrawn with SetSink(nullptr) before it is destroyed.
 */
#pragma once

#include "classroom/conference/units/RoomModuleUnits.h"

/// Hears the sequences of a room; `index` tells which. The second and further values are the server's own.
class ISequenceMgrSink
{
public:
    using Items = std::vector<SequenceItem>;
    using Item = std::optional<SequenceItem>;

    virtual void OnRegisterSequence(std::uint32_t index, std::uint32_t second, const Items &items, const Item &current,
                                    bool flag) = 0;
    virtual void OnSequenceList(std::uint32_t index, const Items &items) = 0;
    virtual void OnRequestSequence(std::uint32_t index, std::uint32_t result) = 0;
    virtual void OnPauseAutoSelect(std::uint32_t index) = 0;
    virtual void OnResumeAutoSelect(std::uint32_t index) = 0;
    // No item means that nothing is selected, as after a removal. Only a published list brings
    // values for first and second; otherwise CSequenceMgr gives 0.
    virtual void OnCurrentSelect(std::uint32_t index, const Item &current, std::uint32_t first,
                                 std::uint32_t second) = 0;
    virtual void OnSetSequenceFirst(std::uint32_t index, std::uint32_t second, const std::string &key) = 0;
    virtual void OnCancelOtherSequence(std::uint32_t index, std::uint32_t second, const Item &item) = 0;
    // CSequenceMgr passes 0 as the result for each such answer.
    virtual void OnRequestForOtherSequence(std::uint32_t index, std::uint32_t second, const Item &item,
                                           std::uint32_t result) = 0;

protected:
    ~ISequenceMgrSink() = default;
};
