#include "tests/support/Fuzz.h"

#include "classroom/net/NetAddress.h"

static void fuzzOne(std::string_view input)
{
    CNetAddress address;
    address.Set(input);
    (void)address.ToString();
}

static const FuzzTarget target("netAddress", fuzzOne, {"10.0.0.1:8080", "https://host/a?b=c:d"});
