#pragma once

#include "classroom/conference/units/Wire.h"

/// A unit is a plain struct with a `type`, which goes first on the wire, and a `fields` that lists the rest (Wire.h).
/// What is odd about it, it says with
///
///     static constexpr int failure = ...;   the code of a unit that does not go through, if not UC_ERROR_FAILURE
///     static constexpr bool lenient = true; a body that ends early is accepted, the rest keeping their defaults
template <class T>
concept WireUnit = WireRecord<T> && requires(T unit)
{
    unit.type;
};

/// A unit of any type as the functions below see it.
class UnitView
{
public:
    template <WireUnit Unit>
    UnitView(const Unit &unit) : unit(const_cast<Unit *>(&unit)), walk(&walkOver<Unit>)
    {
        if constexpr (requires { Unit::failure; })
            failure = Unit::failure;
    }

private:
    friend std::size_t GetLength(UnitView view);
    friend int Encode(UnitView view, CDataPackage &package);
    friend std::string Describe(UnitView view);

    template <class Unit>
    static void walkOver(void *unit, Wire &wire)
    {
        auto type = static_cast<Unit *>(unit)->type;
        wire(type, *static_cast<Unit *>(unit));
    }

    void *unit;
    void (*walk)(void *unit, Wire &wire);
    int failure = UC_ERROR_FAILURE;
};

/// The bytes of the type and the fields, without a trailing payload.
[[nodiscard]] std::size_t GetLength(UnitView view);
/// Makes `package` the unit's message. Fails, leaving it empty, when a text or a list is too long for the wire.
[[nodiscard]] int Encode(UnitView view, CDataPackage &package);
/// The type and the values, for a log line. Secrets and payloads are not shown.
[[nodiscard]] std::string Describe(UnitView view);

/// Reads the body of a unit whose type has been read.
template <WireRecord Unit>
[[nodiscard]] int Decode(CDataPackage &package, Unit &unit)
{
    Wire wire(Wire::Walk::Read, package);
    wire(unit);
    if constexpr (requires { requires Unit::lenient; })
        return UC_OK;
    else if constexpr (requires { Unit::failure; })
        return wire.result(Unit::failure);
    else
        return wire.result(UC_ERROR_FAILURE);
}
