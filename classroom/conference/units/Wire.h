#pragma once

#include "classroom/base/ByteStream.h"

#include <algorithm>
#include <cstdint>
#include <optional>
#include <string>
#include <utility>
#include <vector>

class Wire;

/// What lists its fields for a Wire: a unit, or a record inside one.
template <class T>
concept WireRecord = requires(T &record, Wire &wire)
{
    record.fields(wire);
};

/// What a damaged element means for the list that is being read.
enum class Damage {
    Fatal,     // the unit fails
    Ignored,   // it stays as far as it was read, and the next is tried
    Stops,     // it stays as far as it was read, and the rest keep their defaults
    KeepsHead, // the list ends before it; the unit fails only when nothing is left
};

/// Which values of a number mean true. Writers send 0 or 1.
enum class Truth { NonZero, One, Positive };

/// One walk over the fields of a unit, which measures, writes, reads or describes them. A unit names them once:
///
///     void fields(Wire &wire) { wire(source, channelId, name).flag(set).list(resources); }
///
/// Numbers travel as they are, a bool as a byte, a std::string as a short text, a record as its fields, a
/// CDataPackage as all that remains. Unit.h has the functions that start a walk.
class Wire
{
public:
    enum class Walk { Measure, Write, Read, Describe };

    Wire(Walk walk, CDataPackage &package) : walk(walk), package(package), stream(package) {}

    template <class... Fields>
    Wire &operator()(Fields &...fields)
    {
        (field(fields), ...);
        return *this;
    }

    /// A field that no log line shows.
    template <class Field>
    Wire &secret(Field &value)
    {
        return walk == Walk::Describe ? say("***") : (*this)(value);
    }

    /// A number of which only the low bytes travel.
    template <class Narrow, class Number>
    Wire &low(Number &value)
    {
        auto narrow = Narrow(value);
        field(narrow);
        return assign(value, narrow);
    }

    /// A bool that travels as 32 bits.
    Wire &flag(bool &value, Truth truth = Truth::NonZero);
    Wire &longText(std::string &text);

    /// A count and that many elements.
    template <class Count = std::uint16_t, class Element>
    Wire &list(std::vector<Element> &elements, Damage damage = Damage::Fatal)
    {
        return items(elements, count<Count>(elements), damage);
    }

    /// The two halves of a list, for units that keep them apart.
    template <class Count = std::uint16_t, class Element>
    [[nodiscard]] std::size_t count(const std::vector<Element> &elements)
    {
        if (!std::in_range<Count>(elements.size()))
            stream.m_ResultWrite = UC_ERROR_TOO_LONG;
        auto number = Count(elements.size());
        field(number);
        return std::max<Count>(number, 0);
    }

    template <class Element>
    Wire &items(std::vector<Element> &elements, std::size_t announced, Damage damage = Damage::Fatal)
    {
        // A count is believed only as far as the bytes behind it reach.
        if (walk == Walk::Read)
            elements.resize(stream ? std::min(announced, stream.BytesLeft() / smallest<Element>()) : 0);
        const std::size_t kept = each(elements.data(), sizeof(Element), elements.size(), announced, damage,
                                      [](void *element, Wire &wire) { wire(*static_cast<Element *>(element)); });
        if (walk == Walk::Read)
            elements.resize(kept);
        return *this;
    }

    /// A record that follows only when a flag says so. Damage to it does not fail the unit that is being read.
    template <class Record>
    Wire &optional(std::optional<Record> &record, bool present)
    {
        if (walk == Walk::Read && present && stream) {
            field(record.emplace());
            stream.m_ResultRead = UC_OK;
        } else if (record) {
            field(*record);
        }
        return *this;
    }

    /// 0, or what the walk has to report: `failure` for the unit's own fields, UC_ERROR_FAILURE for a list's element.
    [[nodiscard]] int result(int failure) const;
    [[nodiscard]] std::size_t length() const { return measured; }
    [[nodiscard]] const std::string &description() const { return line; }

private:
    using Step = void (*)(void *element, Wire &wire);

    template <WireNumber Number>
    void field(Number &value)
    {
        number(&value, sizeof value, std::is_signed_v<Number> ? std::int64_t(value) : std::uint64_t(value),
               std::is_signed_v<Number>);
    }
    template <WireRecord Record>
    void field(Record &record)
    {
        record.fields(*this);
    }
    void field(bool &value);
    void field(std::string &text);
    void field(CDataPackage &rest);

    /// Only reading may change a unit: the others walk over constant ones too.
    template <class Field, class Value>
    Wire &assign(Field &field, Value value)
    {
        if (walk == Walk::Read)
            field = value;
        return *this;
    }

    /// An element that can be shorter than in its default state says so with `smallest`.
    template <class Element>
    static std::size_t smallest()
    {
        if constexpr (requires { Element::smallest; }) {
            return Element::smallest;
        } else {
            CDataPackage none;
            Element element{};
            return Wire(Walk::Measure, none)(element).length();
        }
    }

    void number(void *bytes, std::size_t width, std::uint64_t value, bool isSigned);
    /// Returns how many elements the list keeps.
    std::size_t each(void *first, std::size_t stride, std::size_t size, std::size_t announced, Damage damage,
                     Step step);
    Wire &say(std::string_view word);

    Walk walk;
    CDataPackage &package;
    CByteStreamT stream;
    std::size_t measured = 0;
    bool elementFailed = false;
    std::string line;
};
