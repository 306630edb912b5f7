#include "media/h264.h"

#include "media/Picture.h"

#include <algorithm>
#include <array>

namespace media::h264 {

namespace {

constexpr std::array<std::uint8_t, 4> startCode{0, 0, 0, 1};

// Takes a length of `width` bytes and as many bytes as it says from the front.
std::optional<ByteSpan> takeCounted(ByteSpan &rest, std::size_t width)
{
    if (rest.size() < width || bigEndian(rest.first(width)) > rest.size() - width)
        return std::nullopt;
    const ByteSpan unit = rest.subspan(width, bigEndian(rest.first(width)));
    rest = rest.subspan(width + unit.size());
    return unit;
}

// Reads the bits of a unit, without the bytes that keep start codes out of it.
class BitReader
{
public:
    explicit BitReader(ByteSpan unit)
    {
        int zeros = 0;
        for (const std::uint8_t byte : unit) {
            if (zeros < 2 || byte != 3)
                bytes.push_back(byte);
            zeros = byte == 0 ? zeros + 1 : 0;
        }
    }

    std::uint32_t bits(int count)
    {
        std::uint32_t number = 0;
        for (; count > 0; --count, ++at) {
            failed = failed || at / 8 >= bytes.size();
            number = number << 1 | (failed ? 0 : bytes[at / 8] >> (7 - at % 8) & 1);
        }
        return number;
    }

    std::uint32_t golomb()
    {
        int zeros = 0;
        while (!bits(1) && !failed)
            failed = ++zeros > 31;
        return failed ? 0 : (1u << zeros) - 1 + bits(zeros);
    }

    bool failed = false;

private:
    Bytes bytes;
    std::size_t at = 0;
};

void skipScalingList(BitReader &in, int size)
{
    for (std::uint8_t scale = 8; size > 0 && scale != 0; --size) {
        const std::uint32_t code = in.golomb();
        scale = std::uint8_t(code & 1 ? scale + (code + 1) / 2 : scale - code / 2);
    }
}

void skipChromaFormat(BitReader &in)
{
    const bool fullChroma = in.golomb() == 3;
    in.bits(fullChroma ? 1 : 0);
    in.golomb(); // bit depths
    in.golomb();
    in.bits(1);
    if (!in.bits(1))
        return;
    for (int list = 0; list < (fullChroma ? 12 : 8); ++list)
        if (in.bits(1))
            skipScalingList(in, list < 6 ? 16 : 64);
}

void skipPictureOrder(BitReader &in)
{
    const std::uint32_t type = in.golomb();
    if (type == 0)
        in.golomb();
    if (type != 1)
        return;
    in.bits(1);
    in.golomb();
    in.golomb();
    for (std::uint32_t cycle = in.golomb(); cycle > 0 && !in.failed; --cycle)
        in.golomb();
}

}

std::vector<ByteSpan> splitAtStartCodes(ByteSpan stream)
{
    const auto next = [&](auto from) {
        return std::search(from, stream.end(), startCode.begin() + 1, startCode.end());
    };
    std::vector<ByteSpan> units;
    for (auto code = next(stream.begin()); code != stream.end();) {
        const auto first = code + 3;
        auto end = code = next(first);
        while (end != first && end[-1] == 0) // no unit ends in a zero
            --end;
        if (end != first)
            units.emplace_back(first, end);
    }
    return units;
}

std::optional<std::vector<ByteSpan>> splitAtLengths(ByteSpan sample)
{
    std::vector<ByteSpan> units;
    while (!sample.empty()) {
        const auto unit = takeCounted(sample, 4);
        if (!unit)
            return std::nullopt;
        if (!unit->empty())
            units.push_back(*unit);
    }
    return units;
}

void appendWithStartCode(Bytes &to, ByteSpan unit)
{
    append(to, startCode);
    append(to, unit);
}

void appendWithLength(Bytes &to, ByteSpan unit)
{
    appendBigEndian(to, unit.size(), 4);
    append(to, unit);
}

std::optional<ParameterSets> ParameterSets::fromRecord(ByteSpan record)
{
    ByteSpan rest = record.subspan(std::min<std::size_t>(6, record.size()));
    const auto sps = takeCounted(rest, 2);
    if (!sps || rest.empty())
        return std::nullopt;
    rest = rest.subspan(1); // the number of picture parameter sets
    const auto pps = takeCounted(rest, 2);
    return pps ? fromUnits({*sps, *pps}) : std::nullopt;
}

std::optional<ParameterSets> ParameterSets::fromUnits(const std::vector<ByteSpan> &units)
{
    ParameterSets sets;
    for (const ByteSpan unit : units) {
        if (unit.size() > 0xffff)
            continue;
        if (typeOf(unit) == Sps)
            sets.sps.assign(unit.begin(), unit.end());
        else if (typeOf(unit) == Pps)
            sets.pps.assign(unit.begin(), unit.end());
    }
    if (sets.sps.size() < 4 || sets.pps.empty())
        return std::nullopt;
    return sets;
}

Bytes ParameterSets::record() const
{
    if (sps.size() < 4)
        return {};
    Bytes bytes{1, sps[1], sps[2], sps[3], 0xff, 0xe1};
    appendBigEndian(bytes, sps.size(), 2);
    append(bytes, sps);
    bytes.push_back(1);
    appendBigEndian(bytes, pps.size(), 2);
    append(bytes, pps);
    return bytes;
}

Bytes ParameterSets::withStartCodes() const
{
    Bytes bytes;
    appendWithStartCode(bytes, sps);
    appendWithStartCode(bytes, pps);
    return bytes;
}

std::optional<Size> codedSize(ByteSpan sps)
{
    if (typeOf(sps) != Sps)
        return std::nullopt;
    constexpr std::array<std::uint32_t, 13> highProfiles{44, 83, 86, 100, 110, 118, 122, 128, 134, 135, 138, 139, 244};
    BitReader in(sps.subspan(1));
    const std::uint32_t profile = in.bits(8);
    in.bits(16); // constraints, level
    in.golomb(); // the set's id
    if (std::ranges::count(highProfiles, profile))
        skipChromaFormat(in);
    in.golomb(); // width of frame numbers
    skipPictureOrder(in);
    in.golomb(); // reference frames
    in.bits(1);
    const std::uint32_t columns = in.golomb(), rows = in.golomb();
    if (in.failed || std::max(columns, rows) >= maxPictureSide / 16)
        return std::nullopt;
    return Size{16 * int(columns + 1), 16 * int(rows + 1)};
}

}
