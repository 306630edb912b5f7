/*
 * Decodes the units of the conference, its rooms, sessions and caches from a package. The type is
 * read first, then ReadOneOf picks the struct with that number and reads the body into pdu.
 * Success returns at once; otherwise the type is logged, pdu is emptied and an error code goes
 * back. The caller therefore gets either a whole unit with UC_OK or an empty holder with an error.
 * A unit inside CUcRoomAppDataBase isn't opened here, since its types are numbered separately.
 */
#include "classroom/conference/units/UcPduBase.h"

#include "classroom/base/LogWrapper.h"
#include "classroom/conference/units/CacheUnits.h"
#include "classroom/conference/units/ConferenceUnits.h"
#include "classroom/conference/units/IdleUnits.h"
#include "classroom/conference/units/RoomControlUnits.h"
#include "classroom/conference/units/RoomUnits.h"
#include "classroom/conference/units/SessionUnits.h"

int CUcPduBase::DecodePdu(CDataPackage &package, CUcPduBase &pdu)
{
    // Kept in a variable because it is needed twice, for the choice of the struct and for the log
    // line after a failure.
    const auto type = ReadType<std::uint16_t>(package);
    // There are three outcomes: UC_OK, the error code of a unit that was found but couldn't be
    // read, or an empty optional when no listed struct has the type. For example, type 222 selects
    // CUcSvrRoomLockRqst, and its fields then take source, channelId and lock. A new unit must be
    // added to this list, with its header included above, and needs a number that no other entry
    // uses, as the number is all that tells the entries apart.
    const std::optional<int> result = pdu.ReadOneOf<
        CUcSvrJoinConfRqst, CUcSvrJoinConfRspn, CUcSvrLeaveConfRqst, CUcSvrLeaveConfRspn, CUcSvrLeaveConfRspnEx,
        CUcSvrCreateRoomRqst, CUcSvrCreateRoomRspn, CUcSvrDestoryRoomRqst, CUcSvrDestoryRoomRspn, CUcSvrConfCloseNotify,
        CUcSvrBindDataChannRqst, CUcSvrBindDataChannRqstEx, CUcSvrBindDataChannRspn, CUcSvrRealtimeStampSyncCheck,
        CUcSvrRealtimeStampSyncSet, CUcCreateRoomNotify, CUcUserReconnectNotify, CUcSvrMcuJoinChannRqst,
        CUcSvrMcuJoinChannRspn, CUcSvrMcuLeaveChannRqst, CUcSvrMcuLeaveChannRspn, CUcSvrMcuBWReport,
        CUcSvrRegisterRoomRqst, CUcSvrRegisterRoomRspn, CUcSvrUnRegisterRoomRqst, CUcSvrUnRegisterRoomRspn,
        CUcSvrRoomRosterApplyRq, CUcRosterNotifyRoom, CUcSvrSetUserRoleRoomRqst, CUcSvrSetUserRoleRoomRspn,
        CUcSvrSetUserPriRoomRqst, CUcSvrSetUserPriRoomRspn, CUcUserStatusRoomRqst, CUcUserStatusRoomRspn,
        CUcSvrSetUserSortRoomRqst, CUcSvrSetUserSortRoomRspn, CUcSvrRoomRoleNotify, CUcUpdateResourceRoomRqst,
        CUcUpdateResourceRoomRspn, CUcSvrRoomCreateSessRqst, CUcSvrRoomCreateSessRspn, CUcSvrRoomDestorySessRqst,
        CUcRoomSvrDestorySessRspn, CUcSvrRoomCreateSessNotify, CUcSvrRoomLockRqst, CUcSvrRoomLockRspn,
        CUcRoomEjectUserRqst, CUcSvrRoomEjectUserRspn, CUcSvrRoomEjectUser_rqst, CUcSvrRoomappData,
        CUcSvrRoomShutUp_rqst, CUcSvrRoomShutUp_Notify, CUcSvrRoomPublish_Rqst, CUcSvrRoomPublish_Rspn,
        CUcSvrRoomRecord_Rqst, CUcSvrRoomRecord_Rspn, CUcSvrRoomRecord_Status, CUcSvrRoomToken_Rspn,
        CUcSvrRoomToken_Rqst, CUcSvrRoomTokenListNotify, CUcSvrRoomUserData_Rqst, CUcSvrRoomUserData_Rspn,
        CUcSvrRoomUserDataListNotify, CUcSvrRoomInviteTeleUser, CUcSvrRoomTeleStatusNotify, CUcSvrRoomTeleCallFailver,
        CUcSvrRoomCancelInviteTeleUser, CUcRoomAppDataBase, CUcSvrSessRegistRqst, CUcSvrSessRegisterRspn,
        CUcSvrSessUnRegisterRqst, CUcSvrSessUnRegisterRspn, CUcSvrSessAppData, CUcSvrSessUpdateResourceRqst,
        CUcSvrSessUpdateResourceRspn, CUcSvrQueryUserIdRqst, CUcSvrQueryUserIdRspn, CUcSvrSessAFHandleRqst,
        CUcSvrSessAFHandleRspn, CUcSvrSessionVideoSubChangNotify, CUcSvrSessToken_Rspn, CUcSvrSessToken_Rqst,
        CUcSvrSessTokenListNotify, CUcSvrSessUserData_Rqst, CUcSvrSessUserData_Rspn, CUcSvrSessUserDataListNotify,
        CUcSvrSpeakerChannNumNotify, CUcSvrSessSendCacheData, CUcSvrSessSendCacheDataRspn, CUcSvrCacheDataQueryRqst,
        CUcSvrCancelCacheDataRqst, CUcSvrRequestCacheDataRqst, CUcSvrRequestCacheDataRqstEx,
        CUcSvrCancelRequestCacheDataRqst, CUcSvrRequestCacheDataRspn, CUcSvrRequestCacheDataRspnEx,
        CUcSvrMcuClientSystemInfoReport, CUcSvrMcuClientBandwidthReport, CUcSvrConfEndTimeChangeNotify,
        CUcSvrMcuJoinConfRqst, CUcSvrMcuJoinConfRspn, CUcSvrMcuJoinRoomRqst, CUcSvrMcuJoinRoomRspn,
        CUcSvrMcuJoinSessionRqst, CUcSvrMcuJoinSessionRspn, CUcSvrMcuRosterDuplicateNotify,
        CUcSvrSendFirstCacheDataRqst, CUcSvrCacheDataQueryRspn, CUcSvrSessAudioDataPush,
        CUcSvrSessRootUserAudioDataPush, CUcSvrSessVideoDataPush, CUcMcuConnectRqst, CUcMcuConnectRspn,
        CUcMcuBindDataRqst, CUcMcuIndexNotify, CUcMcuUserNumNotify, CUcMcuLicenseUpdateNotify, CUcMcuConnectRqstEx,
        CUcSvrMcuNodeDetachRqst, CUcSvrMcuNodeDetachRspn, CUcSvrMcuConfStatusAn, CUcSvrMcuRoomSessQuery,
        CUcSvrMcuRoomSessQueryRspn, CUcSvrMcurRoomSessQueryUserIdRqst, CUcSvrMcuRoomSessOwnerIdNotify,
        CUcMcuBindDataRqstEx, CUcMcuConfInfoSync, CUcSvrMcuConfStatusRq, CUcMcuConnectRspnEx,
        CUcSvrMcuNodeJLChannNotify, CUcSvrMcuConfStatusNotify, CUcSvrMcuSpeakerChannUserNumNotify,
        CUcSvrMcuConfReOpenNotify, CUcSvrMcuDummyKeepAliveNotify, CUcSvrMcuDummyKeepAliveNotifyRspn,
        CUcSvrMcuIPDISABLENotify, CUcSvrMcuJoinChannRqstEx, CUcSvrConfCloseNotifyConfirm, CUcMcuBindDataRspn,
        CUcSvrMcuVideoSubChangNotify>(type, package);
    // An empty optional never equals a value, so an unknown type fails this test just as an error
    // code does, without a separate check.
    if (result == UC_OK)
        return UC_OK;
    // Reached for unknown types and for damaged bodies alike, so the line in the log doesn't tell
    // which it was; the returned code does.
    UC_LOG(Info, "CUcPduBase::DecodePdu, can't decode this pdu, type= " << type);
    // Drops what a failed read may have left, so that a half-filled unit can't be taken for a real
    // one. CUcRoomModulePduBase::DecodePdu has no such step and leaves a unit as far as it was
    // read.
    pdu = {};
    // The code of a failed read is passed on unchanged, and only the empty optional becomes
    // UC_ERROR_NOT_FOUND. Callers can thus tell a type that isn't listed from a body that couldn't
    // be read, unless the read itself gives the same code.
    return result.value_or(UC_ERROR_NOT_FOUND);
}
