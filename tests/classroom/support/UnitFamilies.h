/*
 * Brings six differently built decoders to one form. Each row of the table joins a set of layouts
 * to an instance of decodeAs, which wraps raw bytes in a package and turns the answer into a
 * result code and a unit. Messages for a row have to be built with that row's typeWidth, or the
 * fields would start at the wrong offset.
 */
#pragma once

#include "classroom/conference/units/AlbUnits.h"
#include "classroom/conference/units/AvModuleUnits.h"
#include "classroom/conference/units/LiveOnDemandUnits.h"
#include "classroom/conference/units/RoomModuleUnits.h"
#include "classroom/conference/units/UcPduBase.h"
#include "classroom/conference/units/UploadUnits.h"
#include "tests/classroom/support/UnitLayouts.h"

/// The six dispatchers behind one signature, each with the layouts of its units.
struct UnitFamily {
    struct Decoded {
        int result;
        AnyPdu pdu;
    };

    const char *name;
    const std::vector<UnitLayout> &layouts;
    std::size_t typeWidth;
    Decoded (*decode)(std::string_view message);

    template <class Family>
    static Decoded decodeAs(std::string_view message)
    {
        CDataPackage package(message);
        // Chosen at compile time: a family with DecodePdu reports its own code, while one without
        // it only tells whether a unit came, so a failure there becomes UC_ERROR_FAILURE.
        if constexpr (requires { Family::DecodePdu; }) {
            Family pdu;
            const int result = Family::DecodePdu(package, pdu);
            return {result, pdu};
        } else {
            const Family pdu = Family::Decode(package);
            return {pdu ? UC_OK : UC_ERROR_FAILURE, pdu};
        }
    }
};

inline const UnitFamily unitFamilies[] = {
    {"conferenceUnits", conferenceLayouts, 2, UnitFamily::decodeAs<CUcPduBase>},
    {"roomModuleUnits", roomModuleLayouts, 2, UnitFamily::decodeAs<CUcRoomModulePduBase>},
    {"avModuleUnits", avModuleLayouts, 1, UnitFamily::decodeAs<CUcAvModulePduBase>},
    {"liveOnDemandUnits", liveOnDemandLayouts, 2, UnitFamily::decodeAs<CUcLiveOnDemandBase>},
    {"albUnits", albLayouts, 2, UnitFamily::decodeAs<CAlbPingBase>},
    {"uploadUnits", uploadLayouts, 1, UnitFamily::decodeAs<CUpLoadPduBase>},
};
