#pragma once

#include "media/bytes.h"

#include <optional>

/// The two ways in which NAL units follow each other: behind start codes (Annex B), or behind their lengths (ISO/IEC
/// 14496-15). A unit is always meant without either.
namespace media::h264 {

enum UnitType { Slice = 1, KeySlice = 5, Sps = 7, Pps = 8 };

inline int typeOf(ByteSpan unit) { return unit.empty() ? 0 : unit[0] & 0x1f; }
inline bool isSlice(ByteSpan unit) { return typeOf(unit) == Slice || typeOf(unit) == KeySlice; }

/// Start codes may have three bytes or four. Empty units are left out.
std::vector<ByteSpan> splitAtStartCodes(ByteSpan stream);
/// Nothing when a unit claims more bytes than there are.
std::optional<std::vector<ByteSpan>> splitAtLengths(ByteSpan sample);

void appendWithStartCode(Bytes &to, ByteSpan unit);
void appendWithLength(Bytes &to, ByteSpan unit);

struct ParameterSets {
    Bytes sps;
    Bytes pps;

    /// From an AVCDecoderConfigurationRecord with one set of each kind.
    static std::optional<ParameterSets> fromRecord(ByteSpan record);
    /// From the last sets among these units.
    static std::optional<ParameterSets> fromUnits(const std::vector<ByteSpan> &units);

    Bytes record() const;
    Bytes withStartCodes() const;
};

struct Size {
    int width = 0;
    int height = 0;

    bool operator==(const Size &) const = default;
};

/// The size in whole macroblocks that a sequence parameter set gives; the pictures may be cropped to less.
std::optional<Size> codedSize(ByteSpan sps);

}
