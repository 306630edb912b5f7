#pragma once

#include <string>
#include <string_view>
#include <vector>

/// One decoder under fire: `fuzzOne` takes any bytes and must neither crash, hang nor ask for memory that they do not
/// justify. The seeds are well-formed inputs to start from; without them most decoders stop at the first byte.
struct FuzzTarget {
    using Function = void (*)(std::string_view input);

    FuzzTarget(const char *name, Function fuzzOne, std::vector<std::string> seeds);

    const char *name;
    Function fuzzOne;
    std::vector<std::string> seeds;

    static std::vector<const FuzzTarget *> &all();
};
