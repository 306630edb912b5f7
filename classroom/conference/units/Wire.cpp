/*
 * Carries out the walks over a unit's fields: depending on the walk, a field adds to a length,
 * goes to or comes from the stream, or becomes a word of a log line. No field reports an error
 * itself; the stream holds it, and `result` turns it into a code at the end. While a list is read,
 * `each` can clear such an error if the list's Damage allows it.
 */
#include "classroom/conference/units/Wire.h"

namespace {

constexpr std::size_t shownLetters = 64;
constexpr std::size_t shownElements = 8;

std::string inQuotes(std::string_view text)
{
    std::string shown(text.substr(0, shownLetters));
    // The letter is taken as unsigned char so that bytes from 0x80 up, as in UTF-8, are not
    // negative and stay as they are.
    std::ranges::replace_if(
        shown, [](unsigned char letter) { return letter < ' ' || letter == 0x7f; }, '.');
    return '"' + shown + (text.size() > shownLetters ? "\"..." : "\"");
}

std::string sized(std::size_t length) { return '<' + std::to_string(length) + " bytes>"; }

} // namespace

void Wire::number(void *bytes, std::size_t width, std::uint64_t value, bool isSigned)
{
    switch (walk) {
    case Walk::Measure: measured += width; break;
    case Walk::Write: stream.Write(bytes, width); break;
    case Walk::Read: stream.Read(bytes, width); break;
    case Walk::Describe: say(isSigned ? std::to_string(std::int64_t(value)) : std::to_string(value)); break;
    }
}

void Wire::field(bool &value) { low<std::uint8_t>(value); }

void Wire::field(std::string &text)
{
    switch (walk) {
    case Walk::Measure: measured += sizeof(std::uint16_t) + text.size(); break;
    case Walk::Write: stream.WriteString(text); break;
    case Walk::Read: stream.ReadString(text); break;
    case Walk::Describe: say(inQuotes(text)); break;
    }
}

void Wire::field(CDataPackage &rest)
{
    switch (walk) {
    case Walk::Measure: break; // it is linked behind the head, not written into it
    case Walk::Write: package.Append(rest); break;
    case Walk::Read:
        package.DropReadBlocks();
        // The package hands over all that is unread and is left empty, so a payload has to be the
        // last field.
        rest = package;
        package = {};
        break;
    case Walk::Describe: say(sized(rest.GetPackageLength())); break;
    }
}

Wire &Wire::longText(std::string &text)
{
    switch (walk) {
    case Walk::Measure: measured += sizeof(std::uint32_t) + text.size(); break;
    case Walk::Write: stream.WriteLongString(text); break;
    case Walk::Read: stream.ReadLongString(text); break;
    case Walk::Describe: say(sized(text.size())); break;
    }
    return *this;
}

Wire &Wire::flag(bool &value, Truth truth)
{
    std::int32_t word = value;
    field(word);
    // A word of 2 is true for NonZero and Positive but not for One; -1 is true for NonZero alone.
    return assign(value, truth == Truth::One ? word == 1 : truth == Truth::Positive ? word > 0 : word != 0);
}

std::size_t Wire::each(void *first, std::size_t stride, std::size_t size, std::size_t announced, Damage damage,
                       Step step)
{
    const auto walkOver = [&](std::size_t index) { step(static_cast<char *>(first) + index * stride, *this); };
    if (walk == Walk::Describe) {
        for (std::size_t index = 0; index < std::min(size, shownElements); ++index) {
            say("{");
            walkOver(index);
            say("}");
        }
        return size;
    }
    if (!stream)
        return size;

    const bool tolerant = walk == Walk::Read && damage != Damage::Fatal;
    std::size_t good = 0;
    // Suppose the third of 5 elements is cut short: KeepsHead clears the error and keeps 2, Stops
    // clears it and keeps the full size, and Fatal leaves it and fails.
    for (; good < size; ++good) {
        walkOver(good);
        if (stream)
            continue;
        if (tolerant)
            stream.m_ResultRead = UC_OK;
        if (!tolerant || damage != Damage::Ignored)
            break;
    }
    // Fatal also fails here when the elements read were good but the bytes left had cut the size
    // below the announced count.
    if (good < announced && (!tolerant || (damage == Damage::KeepsHead && good == 0))) {
        elementFailed = true;
        int &result = walk == Walk::Read ? stream.m_ResultRead : stream.m_ResultWrite;
        result = UC_ERROR_FAILURE;
    }
    return damage == Damage::KeepsHead ? good : size;
}

int Wire::result(int failure) const { return stream ? UC_OK : elementFailed ? UC_ERROR_FAILURE : failure; }

Wire &Wire::say(std::string_view word)
{
    if (!line.empty() && !line.ends_with('{') && word != "}")
        line += ' ';
    line += word;
    return *this;
}
