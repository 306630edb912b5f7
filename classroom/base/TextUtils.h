#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// Small helpers for texts: digests, encodings, names, and reading server answers that are a few XML elements long.

[[nodiscard]] std::string MD5Digest(std::string_view bytes); // 16 raw bytes
[[nodiscard]] std::string HexString(std::string_view bytes); // lower case
[[nodiscard]] std::string MD5HexString(std::string_view bytes);
[[nodiscard]] std::string Base64Encode(std::string_view bytes);
/// As far as the alphabet goes, after leading blanks.
[[nodiscard]] std::string Base64Decode(std::string_view text);
/// As a form's field: a space becomes '+'.
[[nodiscard]] std::string UrlEncode(std::string_view text);
/// The percent codes only: a '+' stays. What is no code stays as it is.
[[nodiscard]] std::string PercentDecode(std::string_view text);

[[nodiscard]] bool EqualNoCase(std::string_view left, std::string_view right);
struct LessNoCase {
    using is_transparent = void;
    bool operator()(std::string_view left, std::string_view right) const;
};
[[nodiscard]] bool StartsWithNoCase(std::string_view text, std::string_view start);
/// Where the pattern occurs last, or npos; letter case does not count.
[[nodiscard]] std::size_t FindLastNoCase(std::string_view text, std::string_view pattern);
/// Without the given characters at either end.
[[nodiscard]] std::string_view Trim(std::string_view text, std::string_view characters = " ");

/// The decimal number at the start of a text, after blanks and a sign; 0 when there is none. Ids beyond the signed
/// range keep their 64 bits.
[[nodiscard]] std::int64_t LeadingNumber(std::string_view text);
/// A character written as two three-byte surrogate halves, which is no UTF-8, becomes the replacement.
[[nodiscard]] std::string ReplaceSurrogates(std::string_view text, std::string_view replacement);
[[nodiscard]] inline std::string SanitiseName(std::string_view name) { return ReplaceSurrogates(name, "*"); }
/// What stands behind the last slash.
[[nodiscard]] inline std::string BaseName(std::string_view path)
{
    return std::string(path.substr(path.rfind('/') + 1));
}
/// A random one, in 36 characters.
[[nodiscard]] std::string NewUuid();

/// The text of the next element of that name at or after the position, which moves on behind the element; with `whole`
/// its tags too. A self-closing element is always given whole. After a closing tag the position skips one character
/// more: the answers hold one element a line.
[[nodiscard]] std::optional<std::string> GetXmlElementValue(std::string_view xml, std::size_t &position,
                                                            std::string_view tag, bool whole = false);
/// The value of an attribute of an element that was read whole.
[[nodiscard]] std::optional<std::string> GetXmlAttributeValue(std::string_view element, std::string_view name);

/// Where dump files go: HOME, or "/tmp" when there is none.
[[nodiscard]] const std::string &GetHomeDirectory();
