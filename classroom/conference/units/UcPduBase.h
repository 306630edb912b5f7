#pragma once

#include "classroom/conference/units/AnyPdu.h"

/// One of the 140 units that the client and a conference server exchange, one to a message. They are listed in
/// ConferenceUnits.h, RoomUnits.h, RoomControlUnits.h, SessionUnits.h, CacheUnits.h and IdleUnits.h.
class CUcPduBase : public AnyPdu
{
public:
    using AnyPdu::AnyPdu;

    /// Answers 0 and the unit; or no unit and UC_ERROR_NOT_FOUND for an unknown type, or the unit's failure code.
    [[nodiscard]] static int DecodePdu(CDataPackage &package, CUcPduBase &pdu);
};
