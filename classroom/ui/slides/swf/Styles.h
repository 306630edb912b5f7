#pragma once

#include "classroom/ui/slides/swf/BitReader.h"

namespace swf {

// The fill and line styles of a shape of that version (1 to 4), as a layer whose paths are still empty.
[[nodiscard]] Shape::Layer readStyles(BitReader &in, int version);

}
