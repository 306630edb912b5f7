#pragma once

#include "classroom/base/TextUtils.h"

#include <cstdint>
#include <map>

/// Sections and keys of an INI text, whatever their letter case. There are no comments; of two equal keys the first
/// counts.
class IniReader
{
public:
    explicit IniReader(std::string_view text);

    /// These look into `section`, and give an empty text or 0 for a key that is not there.
    [[nodiscard]] std::string GetString(std::string_view key) const;
    [[nodiscard]] std::int32_t GetInt(std::string_view key) const { return std::int32_t(GetInt64(key)); }
    [[nodiscard]] std::int64_t GetInt64(std::string_view key) const;

    std::string section;

private:
    using Entries = std::map<std::string, std::string, LessNoCase>;
    std::map<std::string, Entries, LessNoCase> sections;
};
