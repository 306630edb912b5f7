#pragma once

#include "classroom/ui/slides/swf/BitReader.h"
#include "classroom/ui/slides/swf/MovieDefinition.h"

namespace swf {

/// DefineFont 1 to 3 and DefineText 1 and 2, behind the character's number. A text takes its letters from the fonts
/// that the movie has so far.
[[nodiscard]] Font readFont(BitReader &in, int version);
[[nodiscard]] Text readText(BitReader &in, int version, const MovieDefinition &movie);

}
