/*
 * Holds shared records in a vector and keeps them in step with the conference in both directions.
 * Reports from the conference go through ApplyUpdates and touch only the local list, while the
 * SetValue and SetText family builds a whole record and passes it to Set, which also calls the
 * updater. Records are matched by number and name, or by number and value, and the choice differs
 * by operation.
 */
#include "classroom/room/base/ResourceList.h"

#include "classroom/base/TextUtils.h"

// The pointer leads into the vector, so it holds only until the next record is added or removed.
MeetingResource *ResourceList::Match(const MeetingResource &record)
{
    const auto found = std::ranges::find_if(records, [&](const MeetingResource &each) {
        return each.type == record.type && each.description == record.description;
    });
    return found != records.end() ? &*found : nullptr;
}

MeetingResource *ResourceList::MatchValue(const MeetingResource &record)
{
    const auto found = std::ranges::find_if(
        records, [&](const MeetingResource &each) { return each.type == record.type && each.value == record.value; });
    return found != records.end() ? &*found : nullptr;
}

void ResourceList::Add(const MeetingResource &record)
{
    // A second record with the same number and name is dropped, and the first keeps its value and
    // owner.
    if (!Match(record))
        records.push_back(record);
}

void ResourceList::Remove(const MeetingResource &record)
{
    // The match is by value here, so the name in the record does not matter. Subtracting data()
    // turns the pointer into the index that erase needs.
    if (const MeetingResource *const held = MatchValue(record))
        records.erase(records.begin() + (held - records.data()));
}

void ResourceList::Modify(const MeetingResource &record)
{
    if (MeetingResource *const held = Match(record)) {
        // Only value and text are taken over; the owner stays who he was.
        held->value = record.value;
        held->extra = record.extra;
    }
}

void ResourceList::ApplyUpdates(const MeetingResourceUpdates &updates)
{
    for (const auto &[action, record] : updates)
        if (action == UT_ADD)
            Add(record);
        else if (action == UT_REMOVE)
            Remove(record);
        else if (action == UT_MODIFY)
            Modify(record);
}

bool ResourceList::IsOpenTo(UserId attendee, const MeetingResourceUpdate &update)
{
    const auto &[action, record] = update;
    const MeetingResource *const named = Match(record), *const valued = MatchValue(record);
    // A channel value that is already held under another name does not count as missing. Adding it
    // again then fails below, because no record has the new name.
    const bool isSecondName = record.type == RESOURCE_CHANNEL && valued;
    if (action == UT_ADD && !named && !isSecondName)
        return record.owner == 0 || UserId(record.owner) == attendee;
    // This looks up the record that the update would really touch: Remove goes by value, the
    // others by name. Without one there is nothing to own, and the answer is no.
    const MeetingResource *const held = action == UT_REMOVE ? valued : named;
    return held && UserId(held->owner) == attendee;
}

std::optional<MeetingResource> ResourceList::Find(std::uint16_t id) const
{
    // The first record with the number wins, and the caller gets a copy that later changes to the
    // list do not reach.
    const auto found = std::ranges::find(records, id, &MeetingResource::type);
    return found != records.end() ? std::optional(*found) : std::nullopt;
}

std::optional<MeetingResource> ResourceList::FindByName(std::string_view name) const
{
    for (const MeetingResource &each : records)
        if (each.IsChannel(name))
            return each;
    return std::nullopt;
}

std::int32_t ResourceList::GetValue(std::uint16_t id) const
{
    const auto record = Find(id);
    return record ? std::int32_t(record->value) : 0;
}

std::uint32_t ResourceList::GetDefaultChannel(std::string_view name) const
{
    const auto channel = FindByName(name);
    return channel ? channel->value : 0;
}

std::optional<std::int64_t> ResourceList::GetNumberText(std::uint16_t id) const
{
    const auto record = Find(id);
    // Unlike GetValue, this lets the caller tell a missing record from a number 0.
    return record ? std::optional(LeadingNumber(record->extra)) : std::nullopt;
}

bool ResourceList::SetValue(std::uint16_t id, std::int32_t value, UserId owner)
{
    // Starting from the held record keeps its text, just as SetText keeps the value; otherwise
    // setting one would wipe the other for everybody.
    MeetingResource record = Find(id).value_or(MeetingResource{id});
    record.value = std::uint32_t(value);
    return Set(std::move(record), owner);
}

bool ResourceList::SetNumberText(std::uint16_t id, std::uint64_t number, UserId owner)
{
    return SetText(id, std::to_string(number), owner);
}

bool ResourceList::SetText(std::uint16_t id, const std::string &text, UserId owner)
{
    MeetingResource record = Find(id).value_or(MeetingResource{id});
    record.extra = text;
    return Set(std::move(record), owner);
}

bool ResourceList::Set(MeetingResource record, UserId owner)
{
    // Whoever sets a record last becomes its owner, also of one that somebody else had added.
    record.owner = std::uint64_t(owner);
    // A held record is overwritten before the conference is asked, so false here does not mean
    // that the old value is back. A new one enters the list only after it was accepted, and Add
    // skips it if a report has brought it in meanwhile.
    if (MeetingResource *const held = Match(record)) {
        *held = record;
        return updater({UT_MODIFY, record});
    }
    const bool isAccepted = updater({UT_ADD, record});
    if (isAccepted)
        Add(record);
    return isAccepted;
}
