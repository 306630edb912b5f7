#include "classroom/ui/slides/swf/Timeline.h"

#include "classroom/ui/slides/swf/Filters.h"

namespace swf {
namespace {

enum PlaceFlag {
    Moves = 0x01,
    HasCharacter = 0x02,
    HasMatrix = 0x04,
    HasColours = 0x08,
    HasRatio = 0x10,
    HasName = 0x20,
    HasClipDepth = 0x40,
    HasFilters = 0x100,
    HasBlendMode = 0x200,
    HasCaching = 0x400,
    HasClassName = 0x800,
    HasImage = 0x1000,
    HasVisible = 0x2000,
};

void placeFirstKind(Sprite &sprite, BitReader &in)
{
    Instance instance;
    instance.character = in.u16();
    const int depth = in.u16();
    instance.placement.matrix = in.matrix();
    if (in.left())
        instance.placement.colours = in.colourTransform(false);
    sprite[depth] = instance;
}

void place(Sprite &sprite, BitReader &in, int flags)
{
    const int depth = in.u16();
    if (flags & HasClassName || (flags & HasImage && !(flags & HasCharacter)))
        in.text();
    if (!(flags & HasCharacter) && !sprite.contains(depth))
        return;
    Instance &instance = sprite[depth];
    if (flags & HasCharacter) {
        if (!(flags & Moves))
            instance = {};
        instance.character = in.u16();
    }
    if (flags & HasMatrix)
        instance.placement.matrix = in.matrix();
    if (flags & HasColours)
        instance.placement.colours = in.colourTransform(true);
    if (flags & HasRatio)
        instance.ratio = in.u16();
    if (flags & HasName)
        instance.name = in.text();
    if (flags & HasClipDepth)
        instance.clipDepth = in.u16();
    if (flags & HasFilters)
        instance.filters = readFilters(in);
    if (flags & HasBlendMode)
        instance.blending = in.u8();
    if (flags & HasCaching)
        in.u8();
    if (flags & HasVisible)
        instance.visible = in.u8();
}

}

void forEachTag(BitReader &in, const TagHandler &handle)
{
    constexpr unsigned longTag = 0x3f;
    while (in.left()) {
        const unsigned head = in.u16();
        const Tag tag = Tag(head >> 6);
        if (tag == Tag::End || tag == Tag::ShowFrame)
            return;
        BitReader content(in.bytes((head & longTag) == longTag ? in.u32() : head & longTag));
        handle(tag, content);
    }
}

void arrange(Sprite &sprite, Tag tag, BitReader &in)
{
    switch (tag) {
    case Tag::PlaceObject: return placeFirstKind(sprite, in);
    case Tag::PlaceObject2: return place(sprite, in, in.u8());
    case Tag::PlaceObject3:
    case Tag::PlaceObject4: return place(sprite, in, in.u16());
    case Tag::RemoveObject: in.u16(); [[fallthrough]];
    case Tag::RemoveObject2: sprite.erase(in.u16()); return;
    default: return;
    }
}

Sprite readSprite(BitReader &in)
{
    in.u16(); // the count of frames
    Sprite sprite;
    forEachTag(in, [&](Tag tag, BitReader &content) { arrange(sprite, tag, content); });
    return sprite;
}

Sprite readButton(BitReader &in, int version)
{
    enum Flag { Up = 0x01, HasFilters = 0x10, HasBlendMode = 0x20 };
    if (version == 2)
        in.bytes(3); // how it is tracked, and where its actions are
    Sprite sprite;
    while (const int flags = in.u8()) {
        Instance instance;
        instance.character = in.u16();
        const int depth = in.u16();
        instance.placement.matrix = in.matrix();
        if (version == 2)
            instance.placement.colours = in.colourTransform(true);
        if (flags & HasFilters)
            instance.filters = readFilters(in);
        if (flags & HasBlendMode)
            instance.blending = in.u8();
        if (flags & Up)
            sprite[depth] = instance;
    }
    return sprite;
}

}
