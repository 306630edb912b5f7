#include "classroom/room/base/texts.h"

#include "classroom/base/TextUtils.h"

#include <charconv>
#include <random>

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

std::string ReplaceSurrogates(std::string_view text, std::string_view replacement)
{
    std::string clean;
    for (std::size_t at = 0; at < text.size();) {
        // Below 0xA0 the same lead byte begins Korean syllables.
        const bool isSurrogate = text[at] == '\xED' && (at + 1 == text.size() || std::uint8_t(text[at + 1]) >= 0xA0);
        clean += isSurrogate ? replacement : text.substr(at, 1);
        at += isSurrogate ? 6 : 1;
    }
    return clean;
}

std::string NewUuid()
{
    thread_local std::random_device random;
    std::string uuid = "xxxxxxxx-xxxx-4xxx-yxxx-xxxxxxxxxxxx";
    for (char &place : uuid)
        place = place == 'x' ? "0123456789ABCDEF"[random() % 16] : place == 'y' ? "89AB"[random() % 4] : place;
    return uuid;
}
