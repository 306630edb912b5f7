/*
 * Checks the byte layout of the stream and how it fails. Values written with << land in a package
 * and are read back with >> in the same order. Reading and writing keep separate results, and a
 * failed read leaves its target as it was.
 */
#include "classroom/base/ByteStream.h"

#include <gtest/gtest.h>

#include <cstdint>

using namespace std::string_literals;

namespace {

TEST(ByteStream, WritesWhatItReads)
{
    CDataPackage package(64);
    CByteStreamT stream(package);
    stream << std::uint16_t(0x1234) << std::int8_t(-2) << "ab"s
           << ""s << std::uint64_t(7);
    // Numbers are little endian and a text follows its two-byte length: 34 12, fe, 02 00 a b, 00
    // 00, then 07 and seven zeros.
    EXPECT_EQ(package.FlattenPackage(), "\x34\x12\xfe\x02\0ab\0\0\x07\0\0\0\0\0\0\0"s);

    std::uint16_t word = 0;
    std::int8_t byte = 0;
    // Starts non-empty to show that reading an empty text clears the target.
    std::string text, none = "old";
    std::uint64_t number = 0;
    stream >> std::tie(word, byte, text, none, number);
    EXPECT_TRUE(stream);
    EXPECT_EQ(std::tie(word, byte, text, none, number), std::make_tuple(0x1234, -2, "ab"s, ""s, 7u));
}

TEST(ByteStream, RefusesLongTextsBothWays)
{
    struct Case {
        std::size_t length;
        int result;
    };
    // The longest short text is 32766 bytes; 32767 is already refused.
    for (auto [length, result] : {Case{32766, UC_OK}, {32767, UC_ERROR_TOO_LONG}, {70000, UC_ERROR_TOO_LONG}}) {
        CDataPackage package(80000);
        CByteStreamT stream(package);
        stream << std::string(length, 'x');
        EXPECT_EQ(stream.m_ResultWrite, result) << length;
        // A refused text leaves nothing behind, not even its length.
        EXPECT_EQ(package.empty(), result != UC_OK) << length;
    }
    // The prefix says 0x7fff, or 32767. The length is refused as such, although too few bytes
    // follow as well.
    CDataPackage package("\xff\x7f xyz"s);
    CByteStreamT stream(package);
    std::string text = "old";
    stream >> text;
    EXPECT_EQ(stream.m_ResultRead, UC_ERROR_TOO_LONG);
    EXPECT_EQ(text, "old");
}

TEST(ByteStream, LongTextsAreBoundedByTheBytesLeft)
{
    CDataPackage package(70020);
    CByteStreamT stream(package);
    stream.WriteLongString(std::string(70000, 'x')).WriteLongString("") << std::uint32_t(0xffffffff) << 'y';
    // Long texts have a four-byte length: 70000 is 0x11170, hence 70 11 01 00.
    EXPECT_EQ(package.FlattenPackage().substr(0, 5), "\x70\x11\x01\0x"s);

    std::string text, none = "old", forged = "old";
    EXPECT_TRUE(stream.ReadLongString(text).ReadLongString(none));
    EXPECT_EQ(text.size(), 70000u);
    EXPECT_EQ(none, "");
    // Left are the four bytes of the forged length and the y, far fewer than the 4294967295 bytes
    // it claims.
    EXPECT_EQ(stream.BytesLeft(), 5u);
    EXPECT_EQ(stream.ReadLongString(forged).m_ResultRead, UC_ERROR_INSUFFICIENT);
    EXPECT_EQ(forged, "old");
}

TEST(ByteStream, TheFirstFailureOfADirectionStays)
{
    CDataPackage package("abc"s);
    CByteStreamT stream(package);
    std::uint32_t number = 0;
    std::uint8_t byte = 9;
    stream >> number;
    // Three bytes cannot fill four, but the failed read has used them up.
    EXPECT_TRUE(package.empty());
    package.Append(CDataPackage("d"s));
    stream >> byte;
    // The appended d would be enough for this read, but the earlier failure keeps it from
    // happening.
    EXPECT_EQ(byte, 9);
    EXPECT_EQ(stream.m_ResultRead, UC_ERROR_INSUFFICIENT);
    EXPECT_EQ(stream.m_ResultWrite, UC_OK);
    EXPECT_FALSE(stream);
}

} // namespace
