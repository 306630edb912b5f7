#pragma once

#include "classroom/conference/meeting/MeetingRecords.h"
#include "classroom/room/base/UserInfo.h"

#include <functional>

/// The shared records of the room or of one session, in the order of their coming. A record's `type` is its number, 0
/// for a channel; `description` is a channel's name and `extra` the text.
class ResourceList
{
public:
    /// Sends one change to the conference and tells whether it was accepted.
    using Updater = std::function<bool(const MeetingResourceUpdate &)>;
    explicit ResourceList(Updater updater) : updater(std::move(updater)) {}

    /// What the conference reports. Add and Modify match number and name, Remove number and value.
    void Add(const MeetingResource &record);
    void Remove(const MeetingResource &record);
    void Modify(const MeetingResource &record);
    void ApplyUpdates(const MeetingResourceUpdates &updates);
    void Clear() { records.clear(); }

    /// An attendee adds what is missing, in his own name or in nobody's, and changes only what is his.
    [[nodiscard]] bool IsOpenTo(UserId attendee, const MeetingResourceUpdate &update);

    [[nodiscard]] std::optional<MeetingResource> Find(std::uint16_t id) const;
    [[nodiscard]] std::optional<MeetingResource> FindByName(std::string_view name) const;
    /// These two answer 0 when there is no such record.
    [[nodiscard]] std::int32_t GetValue(std::uint16_t id) const;
    [[nodiscard]] std::uint32_t GetDefaultChannel(std::string_view name) const;
    [[nodiscard]] std::optional<std::int64_t> GetNumberText(std::uint16_t id) const;
    [[nodiscard]] const MeetingResources &GetAll() const { return records; }

    /// Changes for everybody. A record that is there changes at once, even when the conference refuses.
    bool SetValue(std::uint16_t id, std::int32_t value, UserId owner);
    bool SetNumberText(std::uint16_t id, std::uint64_t number, UserId owner);
    bool SetText(std::uint16_t id, const std::string &text, UserId owner);

private:
    MeetingResource *Match(const MeetingResource &record);
    MeetingResource *MatchValue(const MeetingResource &record);
    bool Set(MeetingResource record, UserId owner);

    const Updater updater;
    MeetingResources records;
};
