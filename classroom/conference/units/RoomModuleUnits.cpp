/*
 * Turns a package from inside a CUcRoomAppDataBase into one of the sequence units or room server
 * units. The 16-bit type is read first, and ReadOneOf then chooses among the listed structs by
 * their static type.
 */
#include "classroom/conference/units/RoomModuleUnits.h"

#include "classroom/conference/units/IdleUnits.h"

int CUcRoomModulePduBase::DecodePdu(CDataPackage &package, CUcRoomModulePduBase &pdu)
{
    // A unit has to stand in this list to be decoded; declaring its struct is not enough. ReadType
    // is an argument of the call, so the type is read before ReadOneOf starts on the body.
    pdu.ReadOneOf<
        CUcRoomModuleCreateSequenceRqst, CUcRoomModuleCreateSequencenotify, CUcRoomModulecancelallsequencerqst,
        CUcRoomModulepauseautoselectrqst, CUcRoomModuleresumeautoselectrqst, CUcRoomModulepauseautoselectrspn,
        CUcRoomModuleresumeautoselectrspn, CUcRoomModultRegisterSequenceRqst, CUcRoomModulecancelothersequencerqst,
        CUcRoomModulemanualunselectcurrentrqst, CUcRoomModulecancelSequencerqst, CUcRoomModuleSetSequenceFirst,
        CUcRoomModulecurrentselectrspn, CUcRoomModulecurrentremoverqst, CUcRoomModulecurrentremoveconfirm,
        CUcRoomModuleRequestforOtherSequenceRspn, CUcRoomModuleCancelOtherSequenceRspn,
        CUcRoomModuleRegisterSequenceRspn, CUcRoomModuleSequencePublish, CUcRoomModuleRequestSequencerspn,
        CUcRoomModuleReqestforotherSequencerqst, CUcRoomModulemanualselectrqst, CUcRoomModulemanualselectcurrentrqstex,
        CUcRoomModuleSetSequencefirstNotify, CUcRoomModuleBroadmsgNotify, CUcRoomAppSvrResupdateNotify,
        CUcRoomAppSvrJoinRoomRqst, CUcRoomAppSvrJoinRspn, CUcRoomAppSvrInviteTelJoin, CUcRoomAppSvrMuteUsrRqst,
        CUcRoomAppSvrMuteUsrrspn, CUcRoomAppSvrHangeUPUsrRqst, CUcRoomAppsvrUserJoinNotify, CUcRoomAppSvrCreateTeleRqst,
        CUcRoomAppSvrCreateTeleRspn, CUcRoomAppSvrTelDestory, CUcRoomAppSvrCallFailover,
        CUcRoomAppSvrCancelInviteTelJoin>(ReadType<std::uint16_t>(package), package);
    // What ReadOneOf answers is dropped, so the return value can't tell an unknown type from a
    // decoded unit. A caller has to look at what pdu holds.
    return UC_OK;
}
