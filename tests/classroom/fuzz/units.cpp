#include "tests/support/Fuzz.h"

#include "tests/classroom/support/UnitFamilies.h"

#include <cstdlib>

// What was decoded can be described and sent on, and is not much larger than the bytes that it came from.
template <std::size_t Family>
static void fuzzOne(std::string_view input)
{
    const AnyPdu pdu = unitFamilies[Family].decode(input).pdu;
    if (!pdu)
        return;
    CDataPackage again;
    if (Encode(pdu.View(), again) != UC_OK || Describe(pdu.View()).empty()
        || GetLength(pdu.View()) > 2 * input.size() + 0x8100)
        std::abort();
}

template <std::size_t Family>
static FuzzTarget target()
{
    const UnitFamily &family = unitFamilies[Family];
    std::vector<std::string> seeds;
    for (const UnitLayout &layout : family.layouts)
        seeds.push_back(layout.bytes(family.typeWidth));
    return {family.name, fuzzOne<Family>, seeds};
}

static const FuzzTarget targets[] = {target<0>(), target<1>(), target<2>(), target<3>(), target<4>(), target<5>()};
