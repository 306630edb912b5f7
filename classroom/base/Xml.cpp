/*
 * Screens XML text before it reaches TinyXML, whose parser recurses into nested elements. parseXml
 * copies the text, and Nesting walks the copy from tag to tag and counts the depth. On the way,
 * lead bytes and number references that would make TinyXML swallow a tag become question marks.
 * Only a text that passes the walk is parsed.
 */
#include "classroom/base/Xml.h"

#include <algorithm>
#include <cctype>
#include <string>

namespace {

constexpr int deepestNesting = 100;

// TinyXML takes as many bytes as the first one of a letter announces, and a number up to any semicolon, even if a
// tag lies among them.
void keepLettersOffTags(std::string &text, std::size_t at)
{
    const unsigned char first = text[at];
    const std::size_t more = first >= 0xf0 ? 3 : first >= 0xe0 ? 2 : first >= 0xc2 ? 1 : 0;
    const std::string_view rest = std::string_view(text).substr(at + 1);
    const auto isNumber = [&] {
        return rest.substr(std::min(rest.find_first_not_of("x0123456789abcdefABCDEF", 1), rest.size()))
            .starts_with(';');
    };
    // One byte replaces one byte, so offsets stay valid. In "&#12<b>;" the digits end at '<' and
    // not at ';', so the '&' becomes '?', while "&#x41;" stays.
    if (more > rest.size() || rest.substr(0, more).find_first_of("<>\"'") != rest.npos
        || (first == '&' && rest.starts_with('#') && !isNumber()))
        text[at] = '?';
}

// In a declaration TinyXML honours some quotes and not others, so none may reach beyond its word.
bool isPlainDeclaration(std::string_view declaration)
{
    char quote = 0;
    for (const unsigned char letter : declaration)
        if (letter == '"' || letter == '\'')
            quote = quote == letter ? 0 : quote ? quote : char(letter);
        else if (quote && !std::isalnum(letter) && letter != '.' && letter != '-' && letter != '_')
            return false;
    return !quote;
}

// Walks the text as TinyXML will.
class Nesting
{
public:
    explicit Nesting(std::string &text) : text(text) {}

    bool isSafe()
    {
        while (readUpTo('<'))
            if (!markup() || depth > deepestNesting)
                return false;
        return true;
    }

private:
    bool readUpTo(char end)
    {
        for (; at < text.size() && text[at] != end; ++at)
            keepLettersOffTags(text, at);
        return at++ < text.size();
    }

    bool skip(std::string_view start, std::string_view end)
    {
        if (text.compare(at, start.size(), start) != 0)
            return false;
        // Without an end mark this goes past the text, which readUpTo then takes as the end of the
        // walk.
        at = std::min(text.find(end, at + start.size()), text.size()) + end.size();
        return true;
    }

    bool markup()
    {
        const std::size_t start = at;
        const unsigned char first = text[at];
        if (skip("?", ">"))
            return isPlainDeclaration(std::string_view(text).substr(start, at - start));
        // Depth stops at 0 for end tags, or surplus ones would buy extra nesting later on.
        if (std::isalpha(first) || first == '_' || first >= 127)
            startTag();
        else if (skip("/", ">"))
            depth = std::max(depth - 1, 0);
        else if (!skip("!--", "-->") && !skip("![CDATA[", "]]>"))
            skip("", ">");
        return true;
    }

    void startTag()
    {
        while (at < text.size() && text[at] != '>')
            if (const char letter = text[at++]; letter == '"' || letter == '\'')
                readUpTo(letter);
        // <a> adds a level; <a/> and a tag that lacks its '>' do not.
        depth += at < text.size() && text[at - 1] != '/';
    }

    std::string &text;
    std::size_t at = 0;
    int depth = 0;
};

}

bool parseXml(TiXmlDocument &document, std::string_view given)
{
    // A view need not end in a null byte, yet Parse reads up to one. Cutting at the first null
    // makes the walk and the parser see the same text.
    std::string text(given.substr(0, given.find('\0')));
    document.Clear();
    if (!Nesting(text).isSafe())
        return false;
    document.Parse(text.c_str(), nullptr, TIXML_ENCODING_UTF8);
    return !document.Error();
}
