/*
 * Writes and reads raw bytes and length-prefixed strings on a package, with one lasting result for
 * each direction. After a first failure, Write and Read no longer touch the package and only log,
 * so calls can be chained and the result checked once at the end.
 */
#include "classroom/base/ByteStream.h"

#include "classroom/base/LogWrapper.h"

#include <cstdint>
#include <utility>

namespace {

// Exclusive in both directions: 32,766 bytes still pass, 32,767 do not.
constexpr std::size_t textLimit = 0x7fff;

} // namespace

CByteStreamT &CByteStreamT::Write(const void *source, std::size_t length)
{
    if (m_ResultWrite == UC_OK)
        m_ResultWrite = package.Write(source, length);
    if (m_ResultWrite != UC_OK)
        UC_LOG(Error, "CByteStreamT::Write, can't write. m_ResultWrite=" << m_ResultWrite << " this=" << this);
    return *this;
}

CByteStreamT &CByteStreamT::Read(void *destination, std::size_t length)
{
    if (m_ResultRead == UC_OK)
        m_ResultRead = package.Read(destination, length);
    if (m_ResultRead != UC_OK)
        UC_LOG(Error, "CByteStreamT::Read, can't read. m_ResultRead=" << m_ResultRead << " this=" << this);
    return *this;
}

CByteStreamT &CByteStreamT::WriteString(std::string_view text)
{
    if (text.size() >= textLimit) {
        UC_LOG(Error, "CByteStreamT::WriteString, too long, len=" << text.size() << " this=" << this);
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
        UC_LOG(Error, "CByteStreamT::operator>>CStringWrapper, too long, len=" << length << " this=" << this);
        m_ResultRead = UC_ERROR_TOO_LONG;
        return *this;
    }
    text.resize(length);
    return Read(text.data(), length);
}

CByteStreamT &CByteStreamT::WriteLongString(std::string_view text)
{
    // Setting the result is enough to stop both writes below, so the cut-off length never gets
    // into the package.
    if (!std::in_range<std::uint32_t>(text.size()))
        m_ResultWrite = UC_ERROR_TOO_LONG;
    return (*this << std::uint32_t(text.size())).Write(text.data(), text.size());
}

CByteStreamT &CByteStreamT::ReadLongString(std::string &text)
{
    std::uint32_t length = 0;
    *this >> length;
    // Checked before the resize, or a wrong length could ask for up to 4 GB. On failure the text
    // keeps its old content.
    if (m_ResultRead == UC_OK && length > BytesLeft())
        m_ResultRead = UC_ERROR_INSUFFICIENT;
    if (m_ResultRead == UC_OK)
        text.resize(length);
    return Read(text.data(), length);
}
