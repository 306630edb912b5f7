#include "classroom/base/ByteStream.h"

#include <cstdint>

namespace {

constexpr std::size_t textLimit = 0x7fff;

} // namespace

CByteStreamT &CByteStreamT::Write(const void *source, std::size_t length)
{
    if (m_ResultWrite == UC_OK)
        m_ResultWrite = package.Write(source, length);
    return *this;
}

CByteStreamT &CByteStreamT::Read(void *destination, std::size_t length)
{
    if (m_ResultRead == UC_OK)
        m_ResultRead = package.Read(destination, length);
    return *this;
}

CByteStreamT &CByteStreamT::WriteString(std::string_view text)
{
    if (text.size() >= textLimit) {
        m_ResultWrite = UC_ERROR_TOO_LONG;
        return *this;
    }
    return (*this << std::uint16_t(text.size())).Write(text.data(), text.size());
}

CByteStreamT &CByteStreamT::ReadString(std::string &text)
{
    std::uint16_t length = 0;
    *this >> length;
    if (length >= textLimit) {
        m_ResultRead = UC_ERROR_TOO_LONG;
        return *this;
    }
    text.resize(length);
    return Read(text.data(), length);
}
