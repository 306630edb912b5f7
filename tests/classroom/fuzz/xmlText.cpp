#include "tests/classroom/fuzz/Fuzz.h"

#include "classroom/base/TextUtils.h"

static void fuzzOne(std::span<const std::uint8_t> input)
{
    const std::string_view xml(reinterpret_cast<const char *>(input.data()), input.size());
    for (std::size_t position = 0; const auto element = GetXmlElementValue(xml, position, "a", true);)
        (void)GetXmlAttributeValue(*element, "id");
}

static const FuzzTarget target("xmlText", fuzzOne, {"<a id=\"1\">x</a>\n<a id='2'/><b><a>y</a></b>"});
