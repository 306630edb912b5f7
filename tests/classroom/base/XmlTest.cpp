#include "classroom/base/Xml.h"

#include <gtest/gtest.h>

namespace {

std::string repeated(std::string_view text, int times)
{
    std::string all;
    while (times-- > 0)
        all += text;
    return all;
}

int depthOf(const TiXmlDocument &document)
{
    int depth = 0;
    for (const auto *element = document.RootElement(); element; element = element->FirstChildElement())
        ++depth;
    return depth;
}

}

TEST(Xml, ALongFlatDocumentIsReadAsItIs)
{
    TiXmlDocument document;
    const std::string item = "<q id='>' by=\"/>\"/><!-- <a><a> --><t><![CDATA[<b><b>]]></t>";
    ASSERT_TRUE(
        parseXml(document,
                 "<?xml version=\"1.0\" encoding=\"UTF-8\" ?><ems a=\"中&#x6587;\">" + repeated(item, 500) + "</ems>"));
    EXPECT_STREQ(document.RootElement()->Attribute("a"), "中文");
    EXPECT_STREQ(document.RootElement()->LastChild()->ToElement()->GetText(), "<b><b>");
    ASSERT_TRUE(parseXml(document, "<conf a='&#x738b;'/>"));
    EXPECT_STREQ(document.RootElement()->Attribute("a"), "王");
}

TEST(Xml, NoDisguiseGetsDeepNestingThrough)
{
    for (const char *level : {"<a>", "<a b='/>'>", "<a><!--</a>-->", "<a><![CDATA[</a>]]>", "<a>\xe4</a>",
                              "<a>&#x</a>x41;", "<a><?xml version='></a>'?>", "<a b='\xc2'/>'>", "<a><!x</a>"}) {
        TiXmlDocument document;
        parseXml(document, "<?xml version='1.0'?><r>" + repeated(level, 2000));
        EXPECT_LE(depthOf(document), 101) << level;
    }
}
