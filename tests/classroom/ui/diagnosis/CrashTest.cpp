/*
 * Checks that a crash leaves a readable stack file and still ends the process with its own signal.
 * The crashes happen in the child processes of death tests, which call prepare first; the parent
 * then looks at the files, since the disk is all that the two share. Every test starts with a
 * cleared folder, so the files found are its own.
 */
#include "classroom/ui/diagnosis/BKUncaughtExceptionHandler.h"
#include "platform/base/UserDefaults.h"
#include "tests/classroom/ui/diagnosis/diagnosisFolder.h"

#include <gmock/gmock.h>

#include <sys/resource.h>

#include <csignal>

using namespace BKUncaughtExceptionHandler;
using testing::ElementsAre;

namespace {

class CrashDeathTest : public testing::Test
{
protected:
    CrashDeathTest() { clear(); }

    void clear() const
    {
        for (const std::string &name : filesOfDiagnosis("*"))
            QFile::remove(folder + name.c_str());
    }
    static void prepare()
    {
        const rlimit noCore{};
        setrlimit(RLIMIT_CORE, &noCore);
        alarm(30); // ends a handler that faults for ever
        // An ignored SIGINT is inherited from the parent process, as with a background job of a
        // shell, so the default has to be put back.
        std::signal(SIGINT, SIG_DFL);
        InstallUncaughtExceptionHandler();
        // A second installation must change nothing: the tests still expect one file and the
        // original signal.
        InstallUncaughtExceptionHandler();
    }

    const QString folder = FileUtil::getDiagnosisRootFilePath() + '/';
};

// The pointer itself is volatile, so the compiler has to read it and cannot assume that it is
// null.
int *volatile nowhere = nullptr;

// Uses up the stack with at least 4096 bytes a call, so 8 MiB last for about 2000 calls. The
// addition after the call prevents a tail call. A handler can run after this only on a stack of
// its own.
int descend(int depth)
{
    volatile char room[4096];
    room[0] = char(depth);
    return nowhere ? 0 : descend(depth + 1) + room[0];
}

TEST_F(CrashDeathTest, LeavesItsStackAndStillEndsTheProcess)
{
    struct Case {
        void (*crash)();
        int signal;
    };
    for (const auto [crash, signal] : {Case{[] { *nowhere = 1; }, SIGSEGV},
                                       {[] { descend(0); }, SIGSEGV},
                                       {[] { std::terminate(); }, SIGABRT},
                                       {[] { std::raise(SIGINT); }, SIGINT},
                                       {[] { std::raise(SIGBUS); }, SIGBUS}}) {
        clear();
        const QString before = FileUtil::stamp().left(14);
        EXPECT_EXIT((prepare(), crash()), testing::KilledBySignal(signal), "Stack:\n.*0x");
        const auto files = filesOfDiagnosis("*");
        ASSERT_THAT(files, ElementsAre(testing::MatchesRegex("stack-[0-9]{14}.log")));
        // The 14 digits after "stack-" have a fixed width, so comparing them as text compares the
        // times.
        EXPECT_GE(files[0].substr(6, 14), before.toStdString());
        EXPECT_LE(files[0].substr(6, 14), FileUtil::stamp().left(14).toStdString());
        EXPECT_THAT(contentOf(folder + files[0].c_str()), testing::MatchesRegex("Stack:\n(.*0x.*\n){3,}"));
    }
    // The file of the last case is still there, and it is what noteRecordedCrashes has to find.
    UserDefaults::standard().remove("isException");
    noteRecordedCrashes();
    EXPECT_EQ(UserDefaults::standard().text("isException"), "YES");
}

TEST_F(CrashDeathTest, RecordsTenBrokenPipesAndStillTheCrashAfterThem)
{
    const auto live = [&] {
        prepare();
        for (int count = 0; count < 11; ++count) {
            clear();
            std::raise(SIGPIPE);
            // The comparison gives 1 for the first ten signals and 0 for the eleventh. As the
            // folder is cleared before each, exactly one new file is expected, then none.
            if (filesOfDiagnosis("stack-*.log").size() != (count < 10))
                _exit(1);
        }
        clear();
        std::raise(SIGILL);
    };
    EXPECT_EXIT(live(), testing::KilledBySignal(SIGILL), "");
    EXPECT_THAT(filesOfDiagnosis("*"), ElementsAre(testing::StartsWith("stack-")));
}

TEST_F(CrashDeathTest, RecordsAnExceptionThatWasCaught)
{
    EXPECT_EQ(BKUncaughtExceptionHandler::backtrace().size(), 5);
    // Two of the values are left out on purpose: each appears as "(null)" in the file, while the
    // addresses stand on lines of their own.
    handleException({{"BKUncaughtExceptionHandlerAddressesKey", QStringList{"a", "b"}},
                     {"BKUncaughtExceptionHandlerReasonKey", "why"}});
    EXPECT_EQ(contentOf(folder + filesOfDiagnosis("stack-*.log").at(0).c_str()), "a\nb\n,(null)\n,why\n,(null)\n");
}

}
