/*
 * Hands arbitrary text to the XML element and attribute readers and discards their answers.
 */
#include "tests/support/Fuzz.h"

#include "classroom/base/TextUtils.h"

static void fuzzOne(std::string_view xml)
{
    std::size_t start = 0;
    (void)GetXmlElementValue(xml, start, "a");
    // The loop ends when no further element is found, so each call has to move position onward.
    for (std::size_t position = 0; const auto element = GetXmlElementValue(xml, position, "a", true);)
        (void)GetXmlAttributeValue(*element, "id");
}

static const FuzzTarget target("xmlText", fuzzOne, {"<a id=\"1\">x</a>\n<a id='2'/><b><a>y</a></b>"});
