#pragma once

#include "classroom/ui/slides/swf/BitReader.h"

namespace swf {

/// DefineShape 1 to 4, behind the character's number.
[[nodiscard]] Shape readShape(BitReader &in, int version);

/// DefineMorphShape 1 and 2, behind the character's number, between its start (0) and its end (1).
[[nodiscard]] Shape readMorphShape(BitReader &in, int version, double ratio);

/// The outline of a letter: one area, which takes the colour of its text.
[[nodiscard]] Shape readGlyph(BitReader &in);

}
