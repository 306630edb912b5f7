/*
 * Checks a package made of a chain of blocks that reads as one run of bytes. Peeking leaves the
 * read position alone, while reading and advancing move it across block borders. Cutting splits
 * the unread bytes in two, and copies and cuts may share storage, so the tests also pin down when
 * writing is refused and when bytes must be a package's own.
 */
#include "classroom/base/DataPackage.h"

#include <gtest/gtest.h>

#include <array>

using namespace std::string_literals;

namespace {

CDataPackage chain(std::initializer_list<std::string_view> parts)
{
    CDataPackage package;
    // Each part stays a block of its own, which lets the tests put borders where they want them.
    for (std::string_view part : parts)
        package.Append(CDataPackage(part));
    return package;
}

TEST(DataPackage, PeeksAcrossBlocks)
{
    const CDataPackage package = chain({"abc", "", "def"});
    struct Case {
        std::size_t offset, length;
        int result;
        const char *bytes;
    };
    // Offset 2 with length 2 takes c from the first block and d from the third, passing the empty
    // one. Asking for 9 bytes from offset 1 reports a shortage but still hands over the 5 there
    // are; at offset 6 there are none.
    for (auto [offset, length, result, bytes] : {Case{0, 3, UC_OK, "abc"},
                                                 {2, 2, UC_OK, "cd"},
                                                 {3, 3, UC_OK, "def"},
                                                 {1, 9, UC_ERROR_INSUFFICIENT, "bcdef"},
                                                 {6, 1, UC_ERROR_INSUFFICIENT, ""}}) {
        std::string found(length, '-');
        std::size_t taken = 0;
        EXPECT_EQ(package.Peek(found.data(), length, offset, &taken), result);
        EXPECT_EQ(found.substr(0, taken), bytes);
    }
    // The length is still 6, so no peek has consumed anything.
    EXPECT_EQ(package.GetPackageLength(), 6u);
}

TEST(DataPackage, AShortReadTakesWhatThereIs)
{
    CDataPackage package = chain({"abc", "def"});
    // One byte more than the package holds, to force the shortage.
    std::array<char, 7> found{};
    std::size_t taken = 0;
    EXPECT_EQ(package.Read(found.data(), found.size(), &taken), UC_ERROR_INSUFFICIENT);
    EXPECT_EQ(std::string_view(found.data(), taken), "abcdef");
    EXPECT_TRUE(package.empty());
}

TEST(DataPackage, WritesUpToItsRoom)
{
    // The number is room for writing, not content, so of six bytes the first four fit.
    CDataPackage package(std::size_t(4));
    std::size_t taken = 0;
    EXPECT_EQ(package.Write("abcdef", 6, &taken), UC_ERROR_INSUFFICIENT);
    EXPECT_EQ(taken, 4u);
    EXPECT_EQ(package.FlattenPackage(), "abcd");
}

TEST(DataPackage, CutsAnywhere)
{
    struct Case {
        std::size_t length;
        const char *kept, *rest;
    };
    // The cuts fall before, inside, between and after the blocks. A length beyond the end, such as
    // 9, keeps everything and gives an empty rest.
    for (auto [length, kept, rest] : {Case{0, "", "abcdef"},
                                      {2, "ab", "cdef"},
                                      {3, "abc", "def"},
                                      {5, "abcde", "f"},
                                      {6, "abcdef", ""},
                                      {9, "abcdef", ""}}) {
        CDataPackage package = chain({"abc", "def"});
        CDataPackage tail = package.Disjoint(length);
        EXPECT_EQ(package.FlattenPackage(), kept);
        EXPECT_EQ(tail.FlattenPackage(), rest);
    }
}

// Storage is shared after a cut and after a copy: writing on must not reach the bytes of the other package.
TEST(DataPackage, SharersDoNotOverwriteEachOther)
{
    CDataPackage first(std::size_t(8));
    first.Write("abcd", 4);
    CDataPackage copy = first;
    // Four bytes of room are unused, but the storage is shared with first, so the copy may not
    // write there.
    EXPECT_EQ(copy.Write("X", 1), UC_ERROR_INSUFFICIENT);
    CDataPackage tail = first.Disjoint(2);
    // After the cut first ends at b, and a write there would land on the c that now belongs to
    // tail.
    EXPECT_EQ(first.Write("Y", 1), UC_ERROR_INSUFFICIENT);
    EXPECT_EQ(first.FlattenPackage() + tail.FlattenPackage() + copy.FlattenPackage(), "abcdabcd");
}

TEST(DataPackage, ACopyOutlivesTheBytesOfTheCaller)
{
    std::string bytes = "abcdef";
    // The wrapped package reads the caller's bytes in place, as the dashes at the end show;
    // copying or cutting it must give the new package bytes of its own.
    CDataPackage window = CDataPackage::Wrap(bytes);
    window.AdvancePackageReadPtr(1);
    const CDataPackage copy = window;
    const CDataPackage tail = window.Disjoint(2);
    // The same length as before, so the string has no need to move to other storage.
    bytes.assign(6, '-');
    EXPECT_EQ(copy.FlattenPackage(), "bcdef");
    EXPECT_EQ(tail.FlattenPackage(), "def");
    EXPECT_EQ(window.FlattenPackage(), "--");
}

TEST(DataPackage, RewindsToTheSavedPlace)
{
    CDataPackage package = chain({"abc", "def"});
    package.AdvancePackageReadPtr(1);
    package.SavePackageReadPtr();
    package.Append(CDataPackage("g"s));
    package.AdvancePackageReadPtr(4);
    package.RewindPackage();
    // The place was saved at b and reading went on to f, in the next block. Rewinding returns to b
    // and keeps the g appended after saving.
    EXPECT_EQ(package.FlattenPackage(), "bcdefg");
}

TEST(DataPackage, ListsItsUnreadBlocks)
{
    CDataPackage package = chain({"a", "bc", "def"});
    package.AdvancePackageReadPtr(1);
    std::array<iovec, 4> list;
    // The block holding a is fully read and is left out, so bc and def remain.
    ASSERT_EQ(package.Gather(list), 2u);
    EXPECT_EQ(std::string_view(static_cast<char *>(list[1].iov_base), list[1].iov_len), "def");
    // A shorter list limits the answer instead of being overrun.
    EXPECT_EQ(package.Gather(std::span(list).first(1)), 1u);
    package.DropReadBlocks();
    // Dropping read blocks frees what lies behind the read position and must not change the unread
    // bytes.
    EXPECT_EQ(package.FlattenPackage(), "bcdef");
}

} // namespace
