#pragma once

#include <compare>
#include <cstdint>

/// One block of a shared file.
struct BlockId {
    std::uint32_t file = 0, block = 0;

    auto operator<=>(const BlockId &) const = default;
};
