#pragma once

#include "classroom/conference/room/UCRoomSink.h"
#include "classroom/conference/units/UcPduBase.h"

constexpr std::string_view roomValuePrefix = "roomuserdata_value_";

/// Tells a room's sink, if there is one, of a unit that changes nothing in the room itself. False for any other unit.
/// The sink may withdraw in the middle of a list.
bool ReportRoomNotice(const CUcPduBase &pdu, IUCRoomSink *const &sink, std::uint32_t ownId);
