#pragma once

#include "classroom/ui/slides/swf/Characters.h"

#include <stdexcept>
#include <string_view>

namespace swf {

/// Why a movie cannot be shown. It is thrown and caught within this folder.
struct Unfit : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// A record that cannot be read. The rest of its movie is still worth showing.
struct Damaged : Unfit {
    using Unfit::Unfit;
};

/// Reads the fields of a movie, and throws Damaged where its bytes end. Whole numbers and records start at a new byte.
class BitReader
{
public:
    explicit BitReader(std::string_view bytes) : data(bytes) {}

    std::uint32_t bits(int count);
    std::int32_t signedBits(int count);
    bool flag() { return bits(1); }
    void align() { position = (position + 7) / 8 * 8; }

    std::string_view bytes(std::size_t count);
    std::string_view rest() { return bytes(left()); }
    [[nodiscard]] std::size_t left() const { return data.size() - (position + 7) / 8; }

    std::uint8_t u8() { return bytes(1)[0]; }
    std::uint16_t u16();
    std::uint32_t u32();
    std::int16_t s16() { return std::int16_t(u16()); }
    std::string text();

    QRectF rectangle();
    QTransform matrix();
    QRgb colour(bool withAlpha);
    ColourTransform colourTransform(bool withAlpha);

private:
    std::string_view data;
    std::size_t position = 0; // in bits
};

/// What a zlib stream holds, up to that many bytes; of a damaged stream, what came before the damage.
[[nodiscard]] std::string inflate(std::string_view packed, std::size_t most);

}
