/*
 * Translates each event of the room from the room's short user ids to global ones and passes it to
 * the meeting's sink through Tell, which drops it when there is no sink. An event about one user
 * is dropped when his id maps to 0, while an unknown author is still reported, as 0. Only rosters
 * and received data take more than this translation.
 */
#include "classroom/conference/meeting/RoomRelay.h"

// Users send rosters to each other. Who may not give orders is believed only what he says of himself.
void RoomRelay::OnRoster(std::uint32_t source, std::vector<RosterUpdate> updates)
{
    const std::uint64_t speaker = users->ToGlobal(source);
    // A speaker of 0 skips the filter. Otherwise an entry stays only if it is a UT_MODIFY and both
    // of its ids lead to the speaker: when user 7 may not give orders and sends a UT_ADD for 9 and
    // a UT_MODIFY for himself, only the second is merged.
    if (speaker != 0 && m_pSink && !m_pSink->MayOrder(speaker))
        std::erase_if(updates, [&](const auto &update) {
            return update.action != UT_MODIFY || users->ToGlobal(update.user.confUserId) != speaker
                || update.user.m_dwUserID != speaker;
        });
    // Merge is an argument, so it runs, and the user table is kept up to date, even when Tell
    // finds no sink.
    Tell(&IMeetingSink::OnRoster, users->Merge(updates));
}

void RoomRelay::OnResourceUpdate(const std::vector<ResourceUpdate> &updates)
{
    if (!updates.empty())
        Tell(&IMeetingSink::OnResourceUpdate, users->ToMeeting(updates));
}

void RoomRelay::OnUserRole(std::uint32_t userId, std::uint32_t role, std::uint32_t source)
{
    if (const std::uint64_t user = users->ToGlobal(userId))
        Tell(&IMeetingSink::OnUserRole, user, role, users->ToGlobal(source));
}

void RoomRelay::OnUserPrivilege(std::uint32_t userId, std::uint32_t source, std::uint64_t privileges)
{
    // The sink takes the author before the privileges here, but after the role in OnUserRole.
    if (const std::uint64_t user = users->ToGlobal(userId))
        Tell(&IMeetingSink::OnUserPriviledge, user, users->ToGlobal(source), privileges);
}

void RoomRelay::OnStatus(std::uint32_t userId, std::uint32_t source, std::uint32_t status)
{
    if (const std::uint64_t user = users->ToGlobal(userId))
        Tell(&IMeetingSink::OnStatus, user, users->ToGlobal(source), status);
}

void RoomRelay::OnOrder(std::uint32_t userId, std::uint32_t source, std::uint64_t order)
{
    if (const std::uint64_t user = users->ToGlobal(userId))
        Tell(&IMeetingSink::OnOrder, user, users->ToGlobal(source), order);
}

void RoomRelay::OnEjectUser(std::uint32_t source, std::uint32_t userId)
{
    // The room names the author first, the sink the user who is ejected.
    if (const std::uint64_t user = users->ToGlobal(userId))
        Tell(&IMeetingSink::OnEjectUser, user, users->ToGlobal(source));
}

void RoomRelay::OnEjectUserEx(std::uint32_t source, std::uint32_t userId, std::uint32_t reason)
{
    if (const std::uint64_t user = users->ToGlobal(userId))
        Tell(&IMeetingSink::OnEjectUserEx, user, users->ToGlobal(source), reason);
}

void RoomRelay::OnRoomLock(std::uint32_t source, bool lock)
{
    Tell(&IMeetingSink::OnRoomLock, users->ToGlobal(source), lock);
}

void RoomRelay::OnReceiveData(std::uint32_t channel, std::uint32_t source, std::uint32_t kind, const CDataPackage &data)
{
    const std::uint64_t sender = users->ToGlobal(source);
    if (sender == 0)
        UC_LOG(Warn, "CSimpleConfWrapper::OnReceiveData,dwSrcID=" << source << ",nFlag=" << kind << " this=" << this);
    // 1022 is still a channel and is reported with its number; from 1023 on the destination is a
    // user, and the sink hears only the sender. The sink gets a view that owns nothing, so it must
    // copy what it wants to keep.
    if (channel > lastChannelId)
        Tell(&IMeetingSink::OnUnicast, kind, sender, data.FlattenPackage());
    else
        Tell(&IMeetingSink::OnUnicastEx, kind, sender, channel, data.FlattenPackage());
}

void RoomRelay::OnPublish(std::uint32_t type, std::uint32_t userId)
{
    Tell(&IMeetingSink::OnPublish, type, users->ToGlobal(userId));
}

void RoomRelay::OnRecord(std::uint32_t state, std::uint32_t userId)
{
    Tell(&IMeetingSink::OnRecord, state, users->ToGlobal(userId), "", "");
}

void RoomRelay::OnRecordStatus(const std::string &url, const std::string &id)
{
    // The room gives the url first, the sink wants the id first. No author is known here, hence 0.
    Tell(&IMeetingSink::OnRecord, 2, 0, id, url);
}

void RoomRelay::OnTelCallStatus(const std::string &callId, std::uint32_t reason, std::uint32_t value)
{
    Tell(&IMeetingSink::OnTelCallStatus, callId, reason, value);
}
