#pragma once

#include "classroom/ui/slides/swf/MovieDefinition.h"

namespace swf {

class BitReader;

/// DefineEditText, behind the character's number. On a slide these are labels, so the text that one begins with is laid
/// out once and for all, in the fonts that the movie has so far, or in the system's where it has none.
[[nodiscard]] Text readEditText(BitReader &in, const MovieDefinition &movie);

}
