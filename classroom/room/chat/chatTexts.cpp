#include "classroom/room/chat/chatTexts.h"

#include "classroom/base/TextUtils.h"

#include <cstdio>
#include <regex>

namespace {

constexpr std::string_view defaultStyle = "FONT-SIZE: 10pt; FONT-WEIGHT: normal; COLOR: #000000; FONT-STYLE: normal";
constexpr std::string_view styleStart = "style=\"", tagEnd = "\">", fontEnd = "</font>";
constexpr auto npos = std::string_view::npos;

std::string span(std::string_view style, std::string_view content)
{
    return "<SPAN style=\"" + std::string(style) + "\">" + std::string(content) + "</SPAN>";
}

std::string valueOf(std::string_view style, std::string_view key)
{
    const std::size_t at = style.find(key);
    style = at == npos ? "" : style.substr(at + key.size());
    return std::string(style.substr(0, style.find(';')));
}

std::string RgbToHex(const std::string &colour)
{
    const std::size_t open = colour.find('('), first = colour.find(','), second = colour.find(',', first + 1);
    if (open == npos || first == npos || second == npos || colour.find(')') == npos)
        return colour;
    const auto behind = [&](std::size_t at) {
        return unsigned(std::clamp<std::int64_t>(LeadingNumber(colour.substr(at + 1)), 0, 255));
    };
    char hex[8];
    std::snprintf(hex, sizeof hex, "#%02X%02X%02X", behind(open), behind(first), behind(second));
    return hex;
}

std::string ConvertStyle(std::string_view style)
{
    return "FONT-SIZE:" + valueOf(style, "font-size:") + "; FONT-WEIGHT:" + valueOf(style, "font-weight:")
        + "; COLOR:" + RgbToHex(valueOf(style, "color:")) + "; FONT-STYLE:" + valueOf(style, "font-style:") + ';';
}

std::string convertFont(std::string_view text)
{
    const std::size_t start = text.find(styleStart), end = text.find(tagEnd);
    if (start == npos || end == npos || end < start + styleStart.size()
        || text.size() < end + tagEnd.size() + fontEnd.size())
        return span(defaultStyle, " ");
    text.remove_suffix(fontEnd.size());
    return span(ConvertStyle(text.substr(0, end).substr(start + styleStart.size())), text.substr(end + tagEnd.size()));
}

} // namespace

std::string WithPlainEnds(std::string_view text)
{
    static const std::regex lineEnd(" \r\n|\r\n?|\v|\f|\xC2\x85|\xE2\x80\xA8|\xE2\x80\xA9");
    static const std::regex textEnd("</(?=span>)", std::regex::icase);
    return std::regex_replace(std::regex_replace(std::string(text), lineEnd, "\n"), textEnd, "<&#47;");
}

std::string FormatPlainText(std::string_view text)
{
    std::string html = "<span>";
    for (const char letter : WithPlainEnds(text))
        html += letter == '\n' ? std::string("<br>") : std::string(1, letter);
    return html + "</span>";
}

std::string FormatRichText(std::string_view text)
{
    const auto opensWith = [&](std::string_view tag) {
        return text.size() > tag.size() && StartsWithNoCase(text, tag);
    };
    if (opensWith("<span"))
        return std::string(text);
    return opensWith("<font") ? convertFont(text) : span(defaultStyle, text);
}
