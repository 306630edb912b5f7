/*
 * Translates units that a room only passes on into calls on the room's sink. ReportRoomNotice
 * matches the unit against a list of types, and for a match a short-lived Teller picks the
 * overload of tell that makes the call. Nothing is kept between units.
 */
#include "classroom/conference/room/RoomNotices.h"

#include "classroom/base/LogWrapper.h"
#include "classroom/base/TextUtils.h"
#include "classroom/conference/room/PhoneNumber.h"
#include "classroom/conference/units/RoomControlUnits.h"
#include "classroom/conference/units/RoomUnits.h"
#include "classroom/net/http/HttpUrl.h"

namespace {

constexpr std::uint32_t STOP = 2; // of a recording

// Each listed unit type needs a tell overload, or the dispatch does not compile. The caller has
// checked the sink, so overloads that make a single call do not check it again.
struct Teller {
    // A reference to the room's own pointer, so that a sink withdrawn during a callback is seen as
    // null here.
    IUCRoomSink *const &sink;
    const std::uint32_t ownId;

    void tell(const CUcSvrRoomappData &unit)
    {
        sink->OnReceiveData(unit.channelId, unit.source, unit.flags, unit.data);
    }
    void tell(const CUcSvrSetUserPriRoomRspn &unit)
    {
        sink->OnUserPrivilege(unit.userId, unit.source, unit.privileges);
    }
    void tell(const CUcUserStatusRoomRspn &unit) { sink->OnStatus(unit.userId, unit.source, unit.status); }
    void tell(const CUcSvrSetUserSortRoomRspn &unit) { sink->OnOrder(unit.userId, unit.operatorId, unit.order); }
    // The sink takes the two values in the opposite order to the unit.
    void tell(const CUcSvrRoomRoleNotify &unit) { sink->OnRoleNotify(unit.second, unit.first); }
    void tell(const CUcUpdateResourceRoomRspn &unit) { sink->OnResourceUpdate(Permitted(sink, unit)); }
    void tell(const CUcSvrRoomLockRspn &unit) { sink->OnRoomLock(unit.source, unit.lock); }
    void tell(const CUcRoomEjectUserRqst &unit) { sink->OnEjectUser(unit.source, unit.userId); }
    // Empty on purpose of the result: the unit still counts as recognised, but the sink hears
    // nothing.
    void tell(const CUcSvrRoomEjectUserRspn &) {}
    void tell(const CUcSvrRoomEjectUser_rqst &unit) { sink->OnEjectUserEx(unit.source, unit.userId, unit.second); }
    void tell(const CUcSvrRoomPublish_Rspn &unit) { sink->OnPublish(unit.first, unit.second); }
    // Status 0 is passed on as true, any other value as false.
    void tell(const CUcSvrRoomTeleStatusNotify &unit) { sink->OnTelSysStatus(unit.status == 0); }
    void tell(const CUcSvrRoomToken_Rspn &unit) { ReportTokenAnswer(sink, ownId, unit); }
    void tell(const CUcSvrRoomUserData_Rspn &unit) { ReportUserData(sink, roomValuePrefix, unit.key, unit.value); }

    // The end of a recording is told with its address, below.
    void tell(const CUcSvrRoomRecord_Rspn &unit)
    {
        if (unit.state != STOP)
            sink->OnRecord(unit.state, unit.second);
    }

    void tell(const CUcSvrRoomRecord_Status &unit)
    {
        // Only a stop is reported. The second argument is empty because the function returns
        // nothing.
        UC_CHECK(unit.action == STOP, );
        // The id is computed from the address, so the same address gives the same id.
        const std::string id = MD5HexString(unit.url);
        UC_LOG(Info, "CArmRoom::HandleRecordStatus,url=" << MaskUrl(unit.url) << ", id=" << id);
        sink->OnRecordStatus(unit.url, id);
    }

    void tell(const CUcSvrRoomTeleCallFailver &unit)
    {
        // The log gets the number masked, 12345678901 as ***01, while the sink gets it whole.
        UC_LOG(Info, "CArmRoom::HandleTelStatus,id=" << MaskPhoneNumber(unit.callId) << ", reason=" << unit.reason);
        sink->OnTelCallStatus(unit.callId, unit.reason, unit.value);
    }

    void tell(const CUcSvrRoomTokenListNotify &list)
    {
        // The sink is checked again for every token, since the one before may have made it
        // withdraw.
        for (const CTokenInfo &token : list.tokens)
            if (sink)
                sink->OnTokenChanged(token.owner, token.name, token.description, token.set);
    }

    void tell(const CUcSvrRoomUserDataListNotify &list)
    {
        UC_LOG(Info, "CArmRoom::HandleUserDataIndication,list=" << list.entries.size());
        // ReportUserData is handed the sink anew for each entry, so a withdrawal takes effect
        // within the list.
        for (const auto &[key, value] : list.entries)
            ReportUserData(sink, roomValuePrefix, key, value);
    }
};

} // namespace

bool ReportRoomNotice(const CUcPduBase &pdu, IUCRoomSink *const &sink, std::uint32_t ownId)
{
    // The result tells whether the type is in the list, not whether anyone was told: with a null
    // sink a listed unit still gives true.
    return pdu
        .Dispatch<CUcSvrRoomappData, CUcSvrSetUserPriRoomRspn, CUcUserStatusRoomRspn, CUcSvrSetUserSortRoomRspn,
                  CUcSvrRoomRoleNotify, CUcUpdateResourceRoomRspn, CUcSvrRoomLockRspn, CUcRoomEjectUserRqst,
                  CUcSvrRoomEjectUserRspn, CUcSvrRoomEjectUser_rqst, CUcSvrRoomPublish_Rspn, CUcSvrRoomTeleStatusNotify,
                  CUcSvrRoomToken_Rspn, CUcSvrRoomUserData_Rspn, CUcSvrRoomRecord_Rspn, CUcSvrRoomRecord_Status,
                  CUcSvrRoomTeleCallFailver, CUcSvrRoomTokenListNotify, CUcSvrRoomUserDataListNotify>(
            [&](const auto &unit) {
                if (sink)
                    Teller{sink, ownId}.tell(unit);
            });
}
