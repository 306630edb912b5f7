#pragma once

#include "classroom/ui/slides/swf/BitReader.h"

#include <functional>

namespace swf {

enum class Tag {
    End = 0,
    ShowFrame = 1,
    DefineShape = 2,
    PlaceObject = 4,
    RemoveObject = 5,
    DefineBits = 6,
    DefineButton = 7,
    JPEGTables = 8,
    SetBackgroundColor = 9,
    DefineFont = 10,
    DefineText = 11,
    DefineBitsLossless = 20,
    DefineBitsJPEG2 = 21,
    DefineShape2 = 22,
    PlaceObject2 = 26,
    RemoveObject2 = 28,
    DefineShape3 = 32,
    DefineText2 = 33,
    DefineButton2 = 34,
    DefineBitsJPEG3 = 35,
    DefineBitsLossless2 = 36,
    DefineEditText = 37,
    DefineSprite = 39,
    DefineMorphShape = 46,
    DefineFont2 = 48,
    PlaceObject3 = 70,
    DefineFont3 = 75,
    DefineShape4 = 83,
    DefineMorphShape2 = 84,
    DefineBitsJPEG4 = 90,
    PlaceObject4 = 94,
};

using TagHandler = std::function<void(Tag tag, BitReader &content)>;

/// Hands over the tags of a timeline up to the end of its first frame.
void forEachTag(BitReader &in, const TagHandler &handle);

/// Places, changes or removes an instance, if the tag is one that does.
void arrange(Sprite &sprite, Tag tag, BitReader &in);

/// DefineSprite, behind the character's number.
[[nodiscard]] Sprite readSprite(BitReader &in);
/// DefineButton 1 and 2, behind the character's number: what a button shows while nobody touches it.
[[nodiscard]] Sprite readButton(BitReader &in, int version);

}
