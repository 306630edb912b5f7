/*
 * Checks the log lines written to standard error and the record file of a process. The fixture
 * captures the stream before a test body runs, and the body logs and then collects the text. The
 * log level belongs to a single shared instance, so it has to be reset between tests.
 */
#include "classroom/base/LogWrapper.h"
#include "classroom/base/ProcessRecord.h"

#include <gmock/gmock.h>

#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

using testing::ContainsRegex;

namespace {

struct LogWrapperTest : testing::Test {
    // Collecting the text ends the capture, so a test can do it once, after its last log call.
    LogWrapperTest() { testing::internal::CaptureStderr(); }
    // Func lets Info through again, whatever order the tests run in.
    ~LogWrapperTest() override { CLogWrapper::Instance().SetLogLevel(LogLevel::Func); }
};

int half(int number)
{
    // A failed check logs the condition and returns the second argument, so half(3) gives -1 and
    // never divides.
    UC_CHECK(number % 2 == 0, -1);
    return number / 2;
}

} // namespace

TEST_F(LogWrapperTest, WritesOneLineWithItsPlaceInTheSource)
{
    // The small value must print as the number -1, not as a character; ~0ull is the largest 64-bit
    // value, 18446744073709551615.
    UC_LOG(Info, "CThing::Do, small=" << std::int8_t(-1) << ",large=" << ~0ull << " this=" << (const void *)0xbeef);
    EXPECT_THAT(testing::internal::GetCapturedStderr(),
                ContainsRegex("^[0-9]{2}:[0-9]{2}:[0-9]{2}\\.[0-9]{3} t=-?[0-9]+ INFO: CThing::Do, "
                              "small=-1,large=18446744073709551615 this=0xbeef "
                              "\\(tests/classroom/base/LogWrapperTest.cpp:[0-9]+\\)\n$"));
}

TEST_F(LogWrapperTest, DropsWhatIsAboveTheLevel)
{
    CLogWrapper::Instance().SetLogLevel(LogLevel::Warn);
    UC_LOG(Info, "unwanted");
    UC_LOG(Warn, "wanted");
    // Barring line breaks before the last one proves that a single line was written.
    EXPECT_THAT(testing::internal::GetCapturedStderr(), ContainsRegex("^[^\n]*WARN: wanted[^\n]*\n$"));
}

TEST_F(LogWrapperTest, AFailedCheckAnswersAndGoesOn)
{
    EXPECT_EQ(half(4), 2);
    EXPECT_EQ(half(3), -1);
    EXPECT_THAT(
        testing::internal::GetCapturedStderr(),
        ContainsRegex("ERROR: tests/classroom/base/LogWrapperTest.cpp:[0-9]+ Assert failed: number % 2 == 0\n$"));
}

TEST_F(LogWrapperTest, CutsLongLines)
{
    UC_LOG(Error, std::string(100000, 'x'));
    // The limit leaves room for time, place and level around the shortened text.
    EXPECT_LT(testing::internal::GetCapturedStderr().size(), 4200u);
}

TEST(ProcessRecord, NeverWritesThroughALink)
{
    // The process number keeps test runs at the same time out of each other's folder.
    const auto folder = std::filesystem::temp_directory_path() / ("record" + std::to_string(getpid()));
    std::filesystem::create_directory(folder);
    std::ofstream(folder / "victim") << "precious";
    std::filesystem::create_symlink(folder / "victim", folder / "record");
    {
        // The block ends the record's life before the file is read, as its closing line is
        // expected there.
        const ProcessRecord record(folder / "record");
    }
    std::string victim;
    std::ifstream(folder / "victim") >> victim;
    EXPECT_EQ(victim, "precious");

    std::ifstream record(folder / "record");
    std::string first, last;
    std::getline(record, first);
    std::getline(record, last);
    // Had the link been followed or left in place, this would read the victim's text; record must
    // now be a file of its own.
    EXPECT_EQ(first, "Current Program PID = " + std::to_string(getpid()));
    EXPECT_THAT(last, testing::HasSubstr("end of current log message"));

    struct stat status = {};
    stat((folder / "record").c_str(), &status);
    // Only the owner may read or write the record.
    EXPECT_EQ(status.st_mode & 0777, 0600u);
    std::filesystem::remove_all(folder);
}
