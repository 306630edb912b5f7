#pragma once

#include <cstdint>
#include <string>

/// The digits of a number as the id of its user; 0 when they make none.
[[nodiscard]] std::uint64_t UserIdOfPhoneNumber(const std::string &number);
/// The name of a telephone user who has no other: 123****8901. A short number stays as it is.
[[nodiscard]] std::string NameOfPhoneNumber(std::string number);
/// For log lines: only the last two characters are shown.
[[nodiscard]] std::string MaskPhoneNumber(const std::string &number);
