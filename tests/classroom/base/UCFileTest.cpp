#include "classroom/base/UCFile.h"

#include "classroom/base/Error.h"

#include <gtest/gtest.h>

#include <filesystem>

namespace {

class UCFile : public testing::Test
{
protected:
    UCFile() { std::filesystem::remove(path); }
    ~UCFile() override { std::filesystem::remove(path); }

    const std::string path = testing::TempDir() + "UCFile." + std::to_string(::getpid());
};

TEST_F(UCFile, BatchesSmallWrites)
{
    const auto file = CreateUCFile(UCFileType::Buffered);
    ASSERT_EQ(file->fopen(path, "wb"), UC_OK);
    EXPECT_EQ(file->fopen(path, "wb"), UC_ERROR_NOT_AVAILABLE);
    for (int i = 0; i < 10; ++i)
        EXPECT_EQ(file->fwrite(std::string(10000, char('0' + i))), 10000u);
    EXPECT_EQ(std::filesystem::file_size(path), 65536u);
    EXPECT_EQ(file->ftell(), 100000);
    EXPECT_EQ(file->fflush(), UC_OK);
    EXPECT_EQ(std::filesystem::file_size(path), 100000u);
    EXPECT_EQ(file->fclose(), UC_OK);

    ASSERT_EQ(file->fopen(path, "rb"), UC_OK);
    char bytes[10];
    EXPECT_EQ(file->fread(bytes, 10), 10u);
    EXPECT_EQ(file->ftell(), 10);
    EXPECT_EQ(file->fseek(99995, SEEK_SET), UC_OK);
    EXPECT_EQ(file->fread(bytes, 10), 5u);
    EXPECT_EQ(std::string(bytes, 5), "99999");
    EXPECT_TRUE(file->feof());
}

TEST_F(UCFile, KeepsTheBufferWithinItsLimits)
{
    const auto file = CreateUCFile(UCFileType::Buffered);
    file->SetBufferSize(100);
    ASSERT_EQ(file->fopen(path, "wb"), UC_OK);
    for (int i = 0; i < 11; ++i)
        file->fwrite(std::string(100, 'x'));
    EXPECT_EQ(std::filesystem::file_size(path), 1024u);
}

TEST_F(UCFile, ReportsWhatDidNotReachTheDisk)
{
    for (const UCFileType type : {UCFileType::Simple, UCFileType::Buffered}) {
        const auto file = CreateUCFile(type);
        ASSERT_EQ(file->fopen("/dev/full", "wb"), UC_OK);
        file->fwrite("text");
        EXPECT_EQ(file->fflush(), UC_ERROR_FAILURE);
    }
}

TEST_F(UCFile, LocksAgainstOtherHandles)
{
    const auto first = CreateUCFile(UCFileType::Simple), second = CreateUCFile(UCFileType::Buffered);
    EXPECT_EQ(first->Lock(true, false), UC_ERROR_INVALID_ARGUMENT);
    ASSERT_EQ(first->fopen(path, "wb"), UC_OK);
    ASSERT_EQ(second->fopen(path, "r+b"), UC_OK);
    EXPECT_EQ(first->Lock(true, true), UC_OK);
    EXPECT_EQ(second->Lock(true, false), UC_ERROR_FAILURE);
    EXPECT_EQ(first->Lock(false, false), UC_OK);
    EXPECT_EQ(second->Lock(true, true), UC_OK);
}

TEST_F(UCFile, AnswersWithoutAFile)
{
    const auto file = CreateUCFile(UCFileType::Simple);
    EXPECT_EQ(file->fopen(path + "/none", "rb"), UC_ERROR_FILE_OPEN);
    char byte;
    EXPECT_EQ(file->fread(&byte, 1), 0u);
    EXPECT_EQ(file->fseek(0, SEEK_SET), UC_ERROR_NOT_AVAILABLE);
    EXPECT_EQ(file->ftell(), -1);
    EXPECT_TRUE(file->feof());
    EXPECT_EQ(CreateUCFile(UCFileType(3)), nullptr);
}

TEST_F(UCFile, ReadsMemory)
{
    const auto file = CreateUCFile(UCFileType::Memory);
    EXPECT_EQ(file->fopen("0123456789", "w"), UC_ERROR_NOT_IMPLEMENTED);
    ASSERT_EQ(file->fopen("0123456789", "r"), UC_OK);
    EXPECT_EQ(file->fseek(3, SEEK_END), UC_OK);
    EXPECT_EQ(file->ftell(), 7);
    char bytes[5];
    EXPECT_EQ(file->fread(bytes, 5), 3u);
    EXPECT_EQ(std::string(bytes, 3), "789");
    for (const auto &[offset, origin] : {std::pair{-1, SEEK_SET}, {11, SEEK_END}, {-11, SEEK_CUR}, {0, 9}})
        EXPECT_EQ(file->fseek(offset, origin), UC_ERROR_INVALID_ARGUMENT) << offset;
    EXPECT_TRUE(file->feof());
}

} // namespace
