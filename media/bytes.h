#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

namespace media {

using Bytes = std::vector<std::uint8_t>;
using ByteSpan = std::span<const std::uint8_t>;

inline ByteSpan asBytes(std::string_view text)
{
    return {reinterpret_cast<const std::uint8_t *>(text.data()), text.size()};
}

inline std::string_view asText(ByteSpan bytes) { return {reinterpret_cast<const char *>(bytes.data()), bytes.size()}; }

inline void append(Bytes &to, ByteSpan bytes) { to.insert(to.end(), bytes.begin(), bytes.end()); }

/// The number that up to four bytes make, the first being the highest.
inline std::uint32_t bigEndian(ByteSpan bytes)
{
    std::uint32_t number = 0;
    for (const std::uint8_t byte : bytes)
        number = number << 8 | byte;
    return number;
}

inline void putBigEndian(std::span<std::uint8_t> bytes, std::uint32_t number)
{
    for (auto byte = bytes.rbegin(); byte != bytes.rend(); ++byte, number >>= 8)
        *byte = std::uint8_t(number);
}

inline void appendBigEndian(Bytes &to, std::uint32_t number, std::size_t width)
{
    to.resize(to.size() + width);
    putBigEndian(std::span(to).last(width), number);
}

}
