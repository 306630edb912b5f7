#include "classroom/room/launch/IniReader.h"

#include "classroom/base/TextUtils.h"

namespace {

std::string_view takeLine(std::string_view &text)
{
    std::string_view line = text.substr(0, text.find('\n'));
    const bool isEnded = line.size() < text.size();
    text.remove_prefix(line.size() + isEnded);
    line.remove_suffix(isEnded && line.ends_with('\r'));
    return line;
}

} // namespace

IniReader::IniReader(std::string_view text)
{
    auto *entries = &sections[""];
    while (!text.empty()) {
        const std::string_view line = takeLine(text);
        if (line.size() > 2 && line.starts_with('[') && line.ends_with(']'))
            entries = &sections[std::string(line.substr(1, line.size() - 2))];
        else if (const std::size_t sign = line.find('='); sign != line.npos)
            entries->emplace(Trim(line.substr(0, sign), " \t"), Trim(line.substr(sign + 1), " \t"));
    }
}

std::string IniReader::GetString(std::string_view key) const
{
    const auto entries = sections.find(section);
    if (entries == sections.end())
        return "";
    const auto found = entries->second.find(key);
    return found != entries->second.end() ? found->second : "";
}

std::int64_t IniReader::GetInt64(std::string_view key) const { return LeadingNumber(GetString(key)); }
