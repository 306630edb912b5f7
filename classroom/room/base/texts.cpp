#include "classroom/room/base/texts.h"

#include "classroom/base/TextUtils.h"

#include <charconv>

std::int64_t LeadingNumber(std::string_view text)
{
    text = Trim(text, " \t\r\n");
    const bool isNegative = text.starts_with('-');
    if (isNegative || text.starts_with('+'))
        text.remove_prefix(1);
    std::uint64_t number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return std::int64_t(isNegative ? -number : number);
}

std::string SanitiseName(std::string_view name)
{
    std::string clean;
    for (std::size_t at = 0; at < name.size();) {
        // Below 0xA0 the same lead byte begins Korean syllables.
        const bool isSurrogate = name[at] == '\xED' && (at + 1 == name.size() || std::uint8_t(name[at + 1]) >= 0xA0);
        clean += isSurrogate ? '*' : name[at];
        at += isSurrogate ? 6 : 1;
    }
    return clean;
}
