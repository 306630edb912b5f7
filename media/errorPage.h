#pragma once

#include <algorithm>
#include <string_view>

/// Whether a page or a record has come in place of a picture, a sound or a document, by its first bytes: servers say
/// errors under a status of success too. What is no text, such as an enciphered file, may begin with any byte.
[[nodiscard]] inline bool isErrorPage(std::string_view file)
{
    constexpr std::string_view blank = " \t\r\n", mark = "\xef\xbb\xbf", rtf = "{\\rtf";
    file = file.substr(0, 64);
    if (file.starts_with(mark))
        file.remove_prefix(mark.size());
    file.remove_prefix(std::min(file.find_first_not_of(blank), file.size()));
    const bool isText = std::ranges::all_of(
        file, [&](char byte) { return static_cast<unsigned char>(byte) >= ' ' || blank.find(byte) != blank.npos; });
    return isText && !file.starts_with(rtf)
        && (file.starts_with('<') || file.starts_with('{') || file.starts_with('[') || file.starts_with("null"));
}
