#pragma once

#include "classroom/base/DataPackage.h"

#include <bit>
#include <concepts>
#include <string>
#include <string_view>
#include <tuple>
#include <type_traits>

/// What travels as its bytes in memory. Not bool: a peer may send other bytes than 0 and 1.
template <class T>
concept WireNumber = (std::integral<T> && !std::same_as<T, bool>) || std::is_enum_v<T>;

/// Writes and reads the fields of one protocol unit, one behind the other, numbers in little-endian order. The first
/// failure ends its direction and is kept, so that the caller asks once, at the end, whether the whole unit went
/// through.
class CByteStreamT
{
public:
    explicit CByteStreamT(CDataPackage &package) : package(package) {}

    CByteStreamT &Write(const void *source, std::size_t length);
    CByteStreamT &Read(void *destination, std::size_t length);
    /// A 16-bit length below 0x7fff and the bytes.
    CByteStreamT &WriteString(std::string_view text);
    CByteStreamT &ReadString(std::string &text);
    /// A 32-bit length and the bytes. A length beyond the bytes left fails before anything is allocated.
    CByteStreamT &WriteLongString(std::string_view text);
    CByteStreamT &ReadLongString(std::string &text);

    [[nodiscard]] std::size_t BytesLeft() const { return package.GetPackageLength(); }

    explicit operator bool() const { return m_ResultRead == UC_OK && m_ResultWrite == UC_OK; }

    int m_ResultRead = UC_OK;
    int m_ResultWrite = UC_OK;

private:
    static_assert(std::endian::native == std::endian::little);

    CDataPackage &package;
};

template <WireNumber T>
CByteStreamT &operator<<(CByteStreamT &stream, T value)
{
    return stream.Write(&value, sizeof value);
}

template <WireNumber T>
CByteStreamT &operator>>(CByteStreamT &stream, T &value)
{
    return stream.Read(&value, sizeof value);
}

inline CByteStreamT &operator<<(CByteStreamT &stream, std::string_view text) { return stream.WriteString(text); }

inline CByteStreamT &operator>>(CByteStreamT &stream, std::string &text) { return stream.ReadString(text); }

/// The fields of a unit, as std::tie lists them.
template <class... Fields>
CByteStreamT &operator<<(CByteStreamT &stream, const std::tuple<Fields &...> &fields)
{
    std::apply([&](const auto &...field) { (static_cast<void>(stream << field), ...); }, fields);
    return stream;
}

template <class... Fields>
CByteStreamT &operator>>(CByteStreamT &stream, const std::tuple<Fields &...> &fields)
{
    std::apply([&](auto &...field) { (static_cast<void>(stream >> field), ...); }, fields);
    return stream;
}
