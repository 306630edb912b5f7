#include "classroom/conference/units/AlbUnits.h"

#include "classroom/base/LogWrapper.h"

CAlbPingBase CAlbPingBase::Decode(CDataPackage &package)
{
    const auto type = ReadType<std::uint16_t>(package);
    CAlbPingBase pdu;
    std::optional<int> result;
    if (type == ALB_CREATE_PING || type == ALB_CREATE_PING_OLD)
        result = pdu.Read(package, CAlbUserPingCreateRequest{type});
    else if (type == ALB_RESPONSE_EX || type == ALB_RESPONSE_CONFIG || type == ALB_RESPONSE_OTHERS)
        result = pdu.Read(package, CAlbPingResponseEx{type});
    else
        result = pdu.ReadOneOf<CAlbUserPingRequest, CAlbPingResponse, CAlbPingInfo>(type, package);

    if (!result)
        UC_LOG(Warn, "CAlbPingBase::Decode,wrong pdu, pdu=" << type);
    else if (result != UC_OK)
        UC_LOG(Warn, "CAlbPingBase::Decode, can't decode,rv =" << *result);
    return result == UC_OK ? pdu : CAlbPingBase();
}
