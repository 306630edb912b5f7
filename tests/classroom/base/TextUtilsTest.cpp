/*
 * Checks the text helpers: encoding and decoding, a search that ignores case, and a light reading
 * of XML by plain text search. The element reader moves a position the caller keeps, so repeated
 * calls walk through a text line by line. Missing or broken input gives no value.
 */
#include "classroom/base/TextUtils.h"

#include <gtest/gtest.h>

namespace {

TEST(TextUtils, Encodes)
{
    EXPECT_EQ(MD5HexString("message digest"), "f96b697d7cb7938d525a2f31aaf161d0");
    // One, two and three bytes show both lengths of padding and none.
    EXPECT_EQ(Base64Encode("a"), "YQ==");
    EXPECT_EQ(Base64Encode("ab"), "YWI=");
    EXPECT_EQ(Base64Encode("abc"), "YWJj");
    // Form encoding turns a space into a plus and also escapes the tilde.
    EXPECT_EQ(UrlEncode("a b&c~"), "a+b%26c%7E");
    EXPECT_EQ(UrlEncode("\xe4\xb8\xad*-._9"), "%E4%B8%AD*-._9");
    // Decoding leaves a plus alone, so it does not undo the encoding of spaces. Incomplete or
    // invalid escapes stay as they are.
    EXPECT_EQ(PercentDecode("%e4%B8%AD+%2B%"), "\xe4\xb8\xad++%");
    EXPECT_EQ(PercentDecode("%2 %zz%4"), "%2 %zz%4");
}

TEST(TextUtils, FindsTheLastPlaceWithoutRegardToCase)
{
    // The first match is at 0, the last at 9, after the nine characters of "Realm=a, ".
    EXPECT_EQ(FindLastNoCase("Realm=a, REALM=b", "realm="), 9u);
    EXPECT_EQ(FindLastNoCase("ab", "abc"), std::string_view::npos);
    // An empty search text counts as not found, unlike with rfind, which would give the end.
    EXPECT_EQ(FindLastNoCase("ab", ""), std::string_view::npos);
}

TEST(TextUtils, ReadsElementsOneALine)
{
    const std::string lines = "<a>1</a>\n<a>2</a>";
    std::size_t position = 0;
    EXPECT_EQ(GetXmlElementValue(lines, position, "a"), "1");
    // The element fills 0 to 7 and the line break is 8, so the next search starts at 9.
    EXPECT_EQ(position, 9u);
    EXPECT_EQ(GetXmlElementValue(lines, position, "a"), "2");
    EXPECT_EQ(GetXmlElementValue(lines, position, "a"), std::nullopt);

    position = 0;
    const std::string adjacent = "<a>1</a><a>2</a>";
    EXPECT_EQ(GetXmlElementValue(adjacent, position, "a"), "1");
    // The position moves on to the next line, so a second element on the same line is passed over.
    EXPECT_EQ(GetXmlElementValue(adjacent, position, "a"), std::nullopt);
}

TEST(TextUtils, ReadsOddElements)
{
    struct Case {
        const char *xml;
        const char *tag;
        bool whole;
        std::optional<std::string> value;
    };
    // The value starts one character after the tag name, so attributes are part of it. With whole
    // set the tags are included, and a self-closing element comes back whole even without it.
    for (const auto &[xml, tag, whole, value] : {
             Case{"<a x='1'>v</a>", "a", false, "x='1'>v"},
             {"<a x='1'>v</a>", "a", true, "<a x='1'>v</a>"},
             {"<b/>", "b", false, "<b/>"},
             {"<a", "a", false, std::nullopt},
             {"<a>v", "a", false, std::nullopt},
             {"<a</a>", "a", false, std::nullopt},
             {"", "a", false, std::nullopt},
         }) {
        std::size_t position = 0;
        EXPECT_EQ(GetXmlElementValue(xml, position, tag, whole), value) << xml;
    }
}

TEST(TextUtils, ReadsAttributes)
{
    struct Case {
        const char *element;
        const char *name;
        std::optional<std::string> value;
    };
    // The name must stand alone, so gid does not answer for id, and spaces before the equals sign
    // are allowed. An unclosed quote, a name at the very start of the text or an empty name gives
    // nothing.
    for (const auto &[element, name, value] : {
             Case{"<e name=\"x\" id='7'>", "id", "7"},
             {"<e id='7' name=\"x\">", "id", "x"}, // double quotes win wherever they stand
             {"<e gid=\"1\" id =\"2\">", "id", "2"},
             {"<e id=\"2>", "id", std::nullopt},
             {"<e id", "id", std::nullopt},
             {"id=\"2\"", "id", std::nullopt},
             {"<e id=\"2\">", "", std::nullopt},
         })
        EXPECT_EQ(GetXmlAttributeValue(element, name), value) << element;
}

} // namespace
