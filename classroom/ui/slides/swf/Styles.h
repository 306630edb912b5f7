#pragma once

#include "classroom/ui/slides/swf/BitReader.h"

namespace swf {

/// The fill and line styles of a shape of that version (1 to 4), as a layer whose paths are still empty. With a ratio
/// they are those of a morph shape, which is between its start (0) and its end (1).
[[nodiscard]] Shape::Layer readStyles(BitReader &in, int version, std::optional<double> ratio = {});

}
