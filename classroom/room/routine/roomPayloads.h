#pragma once

#include "classroom/room/base/ModulePdu.h"

/// An operation of ControlOperation for one user, or for everybody when the target is 0.
template <std::uint16_t Type, class Target>
struct AvControlPdu {
    static constexpr std::uint16_t type = Type;
    std::uint8_t operation{};
    Target target{};
    std::uint32_t value{};
    std::string text{};
    void fields(Wire &wire) { wire(operation, target, value, text); }
};
using RoomAvCtrlPdu = AvControlPdu<4097, std::uint32_t>; // the target is a node
using RoomAvCtrl2Pdu = AvControlPdu<4099, std::int64_t>;

struct RoomRollcallResultPdu {
    static constexpr std::uint16_t type = 4098;
    std::string xml{};
    void fields(Wire &wire) { wire.longText(xml); }
};

struct RoomQueryUserLogPdu {
    static constexpr std::uint16_t type = 4100;
    enum Whom : std::uint8_t { Organizers, Presenters, ByName, ById, Everybody, EverybodyToo };
    std::uint8_t whom{};
    std::string target{};
    void fields(Wire &wire) { wire(whom).longText(target); }
};
