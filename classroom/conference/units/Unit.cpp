/*
 * Sizes, writes or describes a unit in one walk over its type and fields; Encode measures first,
 * so that the package it writes into already has the length needed.
 */
#include "classroom/conference/units/Unit.h"

std::size_t GetLength(UnitView view)
{
    CDataPackage none;
    Wire wire(Wire::Walk::Measure, none);
    view.walk(view.unit, wire);
    return wire.length();
}

int Encode(UnitView view, CDataPackage &package)
{
    CDataPackage message(GetLength(view));
    Wire wire(Wire::Walk::Write, message);
    view.walk(view.unit, wire);
    const int result = wire.result(view.failure);
    package = result == UC_OK ? std::move(message) : CDataPackage();
    return result;
}

std::string Describe(UnitView view)
{
    CDataPackage none;
    Wire wire(Wire::Walk::Describe, none);
    view.walk(view.unit, wire);
    return wire.description();
}
