#pragma once

#include <cstdint>
#include <string>
#include <string_view>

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
