/*
 * Reads one type byte and lets the listed unit of that type read the rest; an empty optional is
 * unequal to UC_OK, so it too gives no unit.
 */
#include "classroom/conference/units/UploadUnits.h"

CUpLoadPduBase CUpLoadPduBase::Decode(CDataPackage &package)
{
    CUpLoadPduBase pdu;
    const std::optional<int> result =
        pdu.ReadOneOf<CUpLoadRequestPdu, CUpLoadResponsePdu, CUploadSendData, CUploadReloadRequest,
                      CUploadReloadResponse, CUploadEndRequest, CUploadEndResponse, CUpLoadRequestExPdu,
                      CUploadReloadRequestEx>(ReadType<std::uint8_t>(package), package);
    return result == UC_OK ? pdu : CUpLoadPduBase();
}
