#include "classroom/conference/units/AvModuleUnits.h"

#include "classroom/base/LogWrapper.h"

int CUcAvModulePduBase::DecodePdu(CDataPackage &package, CUcAvModulePduBase &pdu)
{
    constexpr std::uint8_t dropped = 6;
    const auto type = ReadType<std::uint8_t>(package, 0);
    const std::optional<int> result =
        pdu.ReadOneOf<CUcAvModulePduMp3DataNotify, CUcAvModulePduAvBroadNotify, CUcAvModulePduAvRecordNotify,
                      CUcAvModuleAvActiveNotify, CUcAvModuleAvActiveNotify_appsvr, CUcAvModuleAvActiveNotify_rqst,
                      CUcAvModuleChannLostorAdd, CUcAvModuleForceKeyFrame, CUcAvModuleVideoParamForce,
                      CUcAvModulePduNoAudio>(type, package);
    if (result == UC_OK || type == dropped)
        return UC_OK;
    UC_LOG(Info, "CUcAvModulePduBase::DecodePdu, can't decode this pdu, type= " << type);
    return UC_ERROR_NOT_FOUND;
}
