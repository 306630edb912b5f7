#include "classroom/conference/units/LiveOnDemandUnits.h"

#include "classroom/base/LogWrapper.h"

int CUcLiveOnDemandBase::DecodePdu(CDataPackage &package, CUcLiveOnDemandBase &pdu)
{
    const auto type = ReadType<std::uint16_t>(package);
    const int result =
        pdu.ReadOneOf<CUcLiveOnDemandStartRqst, CUcLiveOnDemandStartRspn, CUcLiveOnDemandStopRqst,
                      CUcLiveOnDemandStopRspn, CUcLiveOnDemandLiveFile, CUcLiveOnDemandLiveFile_extension,
                      CUcLiveOnDemandLiveFileRspn, CUcLiveOnDemandLiveFileRspnEx, CUcLiveOnDemandLiveFileRspnEx1,
                      CUcLiveOnDemandtypeLiveStatus, CUcLiveOnDemandLocalFileInfo, CUcLiveOnDemandLocalFileData>(
               type, package)
            .value_or(UC_OK);
    if (result != UC_OK)
        UC_LOG(Info, "CUcLiveOnDemandBase::DecodePdu, can't decode this pdu, type= " << type);
    return result;
}
