#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// The decimal number at the start of a text, after blanks and a sign; 0 when there is none. Ids beyond the signed range
// keep their 64 bits.
[[nodiscard]] std::int64_t LeadingNumber(std::string_view text);
// A character written as two three-byte surrogate halves, which is no UTF-8, becomes "*".
[[nodiscard]] std::string SanitiseName(std::string_view name);
