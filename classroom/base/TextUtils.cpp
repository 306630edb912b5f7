/*
 * Turns bytes into digests, hex, Base64 and URL forms and back, compares names without regard to
 * case, and reads single values out of short XML answers. The functions work on string views and
 * keep no state between calls, except for a random source per thread and the home directory, which
 * is looked up once. Input that doesn't fit is seldom an error: decoders stop or copy it through,
 * and the XML readers return an empty optional.
 */
#include "classroom/base/TextUtils.h"

#include <openssl/evp.h>

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <filesystem>
#include <random>
#include <stdexcept>

namespace {

constexpr std::string_view lowerDigits = "0123456789abcdef";
constexpr std::string_view upperDigits = "0123456789ABCDEF";

// The locale must not decide what equals what on the wire.
constexpr char lower(char c) { return c >= 'A' && c <= 'Z' ? char(c - 'A' + 'a') : c; }
constexpr bool sameLetter(char a, char b) { return lower(a) == lower(b); }
constexpr bool isSpace(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }

bool staysInForm(char c)
{
    return (lower(c) >= 'a' && lower(c) <= 'z') || (c >= '0' && c <= '9')
        || std::string_view("*-._").find(c) != std::string_view::npos;
}

void appendHex(std::string &text, char byte, std::string_view digits)
{
    // A char may be negative, and shifting it would then give an index before the digits.
    const auto value = static_cast<unsigned char>(byte);
    text += digits[value >> 4];
    text += digits[value & 15];
}

} // namespace

std::string MD5Digest(std::string_view bytes)
{
    std::string digest(16, '\0');
    if (!EVP_Digest(bytes.data(), bytes.size(), reinterpret_cast<unsigned char *>(digest.data()), nullptr, EVP_md5(),
                    nullptr))
        throw std::runtime_error("This system's OpenSSL has no MD5");
    return digest;
}

std::string HexString(std::string_view bytes)
{
    std::string text;
    text.reserve(bytes.size() * 2);
    for (char byte : bytes)
        appendHex(text, byte, lowerDigits);
    return text;
}

std::string MD5HexString(std::string_view bytes) { return HexString(MD5Digest(bytes)); }

std::string Base64Encode(std::string_view bytes)
{
    // Three bytes become four letters, and a started group counts in full: 4 bytes give (4 + 2) /
    // 3 * 4 + 1 = 9 places, of which 8 remain after the resize.
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0'); // OpenSSL ends the text with a zero byte
    text.resize(std::size_t(EVP_EncodeBlock(reinterpret_cast<unsigned char *>(text.data()),
                                            reinterpret_cast<const unsigned char *>(bytes.data()), int(bytes.size()))));
    return text;
}

std::string Base64Decode(std::string_view text)
{
    constexpr std::string_view alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    text = Trim(text, " \t");
    std::string bytes;
    // Each letter adds six bits, and a byte leaves as soon as eight are held. For "TWE=", T (19)
    // and W (22) make 1238 with 12 bits held; shifted right by 4 that is 77, 'M'. With E (4) the
    // cast to char keeps the low eight bits, 'a', and the '=' ends the loop. Bits already used
    // fall off the top of the unsigned value, and the two left over are dropped.
    unsigned bits = 0, held = 0;
    for (const char letter : text.substr(0, text.find_first_not_of(alphabet))) {
        bits = bits << 6 | unsigned(alphabet.find(letter));
        held += 6;
        if (held >= 8) {
            held -= 8;
            bytes += char(bits >> held);
        }
    }
    return bytes;
}

std::string UrlEncode(std::string_view text)
{
    std::string encoded;
    encoded.reserve(text.size());
    for (char c : text) {
        if (staysInForm(c)) {
            encoded += c;
        } else if (c == ' ') {
            encoded += '+';
        } else {
            encoded += '%';
            appendHex(encoded, c, upperDigits);
        }
    }
    return encoded;
}

std::string PercentDecode(std::string_view text)
{
    std::string decoded;
    decoded.reserve(text.size());
    for (std::size_t at = 0; at < text.size(); ++at) {
        unsigned char byte = 0;
        const char *const digits = text.data() + at + 1, *const end = digits + 2;
        // Both digits must lie within the text and both must be read: "%41" becomes 'A', while
        // "%4G" stops after one digit, so its '%' is copied and the rest follows as plain text.
        if (text[at] == '%' && at + 2 < text.size() && std::from_chars(digits, end, byte, 16).ptr == end) {
            decoded += char(byte);
            at += 2;
        } else {
            decoded += text[at];
        }
    }
    return decoded;
}

bool EqualNoCase(std::string_view left, std::string_view right) { return std::ranges::equal(left, right, sameLetter); }

bool LessNoCase::operator()(std::string_view left, std::string_view right) const
{
    // Both sides are lowered as they are compared, so the order agrees with EqualNoCase: "Host"
    // and "host" are one key in a map that uses it.
    return std::ranges::lexicographical_compare(left, right, {}, lower, lower);
}

bool StartsWithNoCase(std::string_view text, std::string_view start)
{
    // A text shorter than the start is not cut further, so the lengths differ and the answer is
    // false.
    return EqualNoCase(text.substr(0, start.size()), start);
}

std::size_t FindLastNoCase(std::string_view text, std::string_view pattern)
{
    if (pattern.empty())
        return std::string_view::npos;
    const auto found = std::ranges::find_end(text, pattern, sameLetter);
    return found.empty() ? std::string_view::npos : std::size_t(found.begin() - text.begin());
}

std::string_view Trim(std::string_view text, std::string_view characters)
{
    const std::size_t first = text.find_first_not_of(characters);
    if (first == std::string_view::npos)
        return {};
    // The second search can't fail, since the first has found a character to keep. For "  a b "
    // they give 2 and 4, hence a length of 3.
    return text.substr(first, text.find_last_not_of(characters) - first + 1);
}

std::int64_t LeadingNumber(std::string_view text)
{
    text = Trim(text, " \t\r\n");
    const bool isNegative = text.starts_with('-');
    if (isNegative || text.starts_with('+'))
        text.remove_prefix(1);
    // Stays 0 when no digit follows, and also when the number needs more than 64 bits, because
    // from_chars then leaves it alone.
    std::uint64_t number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    // Negating the unsigned value wraps, and the cast brings it back: 5 becomes 2^64 - 5, then -5.
    // Without a sign, 18446744073709551615 comes out as -1 with the same bits.
    return std::int64_t(isNegative ? -number : number);
}

std::string ReplaceSurrogates(std::string_view text, std::string_view replacement)
{
    std::string clean;
    for (std::size_t at = 0; at < text.size();) {
        // Below 0xA0 the same lead byte begins Korean syllables.
        const bool isSurrogate = text[at] == '\xED' && (at + 1 == text.size() || std::uint8_t(text[at + 1]) >= 0xA0);
        clean += isSurrogate ? replacement : text.substr(at, 1);
        // Steps over both halves at once, so a pair yields one replacement. Where the text ends
        // sooner, the position passes its size and the loop stops.
        at += isSurrogate ? 6 : 1;
    }
    return clean;
}

std::string NewUuid()
{
    // One for each thread, so that callers on different threads need no lock.
    thread_local std::random_device random;
    std::string uuid = "xxxxxxxx-xxxx-4xxx-yxxx-xxxxxxxxxxxx";
    // Only x and y are filled in. The fixed 4 marks a random UUID, and the 8, 9, A or B in place
    // of y marks the standard variant.
    for (char &place : uuid)
        place = place == 'x' ? "0123456789ABCDEF"[random() % 16] : place == 'y' ? "89AB"[random() % 4] : place;
    return uuid;
}

std::optional<std::string> GetXmlElementValue(std::string_view xml, std::size_t &position, std::string_view tag,
                                              bool whole)
{
    constexpr auto none = std::string_view::npos;
    // The position changes only when an element is returned, so a caller may look for another tag
    // from the same place after a miss.
    const std::size_t start = xml.find(std::string("<").append(tag), position);
    const std::size_t openEnd = start == none ? none : xml.find('>', start);
    if (openEnd == none)
        return std::nullopt;
    if (xml[openEnd - 1] == '/') {
        position = openEnd + 1;
        return std::string(xml.substr(start, position - start));
    }

    const std::string closing = std::string("</").append(tag).append(">");
    // A tag without attributes is taken for granted here, as the servers write them.
    const std::size_t valueStart = start + tag.size() + 2;
    const std::size_t valueEnd = xml.find(closing, valueStart);
    if (valueEnd == none)
        return std::nullopt;
    const std::size_t end = valueEnd + closing.size();
    // For "<a>hi</a>" the value runs from 3 to 5, the element ends at 9 and the position becomes
    // 10. That is past the end of the text, which the next search accepts and answers with nothing
    // found.
    position = end + 1;
    return std::string(whole ? xml.substr(start, end - start) : xml.substr(valueStart, valueEnd - valueStart));
}

std::optional<std::string> GetXmlAttributeValue(std::string_view element, std::string_view name)
{
    constexpr auto none = std::string_view::npos;
    // An empty name would be found at the same place again and again, and the loop below would not
    // end.
    if (name.empty())
        return std::nullopt;
    // The name must stand alone, with a space before it and '=' or white space behind it, so "id"
    // is not found within "userid=".
    const auto isAttribute = [&](std::size_t at) {
        const std::size_t behind = at + name.size();
        return at > 0 && element[at - 1] == ' ' && behind < element.size()
            && (element[behind] == '=' || isSpace(element[behind]));
    };
    std::size_t found = element.find(name);
    while (found != none && !isAttribute(found))
        found = element.find(name, found + name.size());
    if (found == none)
        return std::nullopt;

    std::size_t open = element.find('"', found);
    if (open == none)
        open = element.find('\'', found);
    // The value ends at the same kind of quote that opened it, so the other kind may occur inside.
    const std::size_t close = open == none ? none : element.find(element[open], open + 1);
    if (close == none)
        return std::nullopt;
    return std::string(element.substr(open + 1, close - open - 1));
}

const std::string &GetHomeDirectory()
{
    // Worked out on the first call and kept, so a later change of HOME has no effect.
    static const std::string directory = [] {
        const char *home = std::getenv("HOME");
        // With an error code, exists answers false where it would otherwise throw, and "/tmp" is
        // used.
        std::error_code ignored;
        if (!home || !*home || !std::filesystem::exists(home, ignored))
            return std::string("/tmp");
        std::string path = home;
        if (path.ends_with('/'))
            path.pop_back();
        return path;
    }();
    return directory;
}
