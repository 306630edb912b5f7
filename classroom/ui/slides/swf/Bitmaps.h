#pragma once

#include "classroom/ui/slides/swf/BitReader.h"

namespace swf {

/// Reads the bitmaps of one movie, and refuses more pixels than a slide can need.
class Bitmaps
{
public:
    /// A JPEG, or the PNG or GIF that may stand in its place.
    [[nodiscard]] QImage readPicture(std::string_view bytes);
    /// DefineBits: a JPEG whose tables came before.
    [[nodiscard]] QImage readWithTables(std::string_view bytes);
    /// DefineBitsJPEG 3 and 4.
    [[nodiscard]] QImage readWithAlpha(BitReader &in, int version);
    /// DefineBitsLossless 1 and 2.
    [[nodiscard]] QImage readLossless(BitReader &in, bool withAlpha);

    std::string_view jpegTables;

private:
    void admit(QSize size);

    qint64 pixels = 0;
};

}
