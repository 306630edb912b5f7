#include "classroom/ui/diagnosis/BKUncaughtExceptionHandler.h"

#include "classroom/ui/diagnosis/FileUtil.h"
#include "platform/base/Folders.h"
#include "platform/base/UserDefaults.h"

#include <QDir>

#include <execinfo.h>
#include <fcntl.h>
#include <unistd.h>

#include <array>
#include <climits>
#include <csignal>
#include <cstring>

namespace BKUncaughtExceptionHandler {
namespace {

constexpr int mostRecords = 10, mostFrames = 128;

// A handler must not allocate, lock or ask for the time zone, so all that it needs is made ready beforehand.
std::array<char, PATH_MAX> folderPath;
std::chrono::seconds aheadOfUtc;
std::atomic<int> brokenPipes = 0, endings = 0; // counted apart, so that a crash always finds its turn
std::array<char, 1 << 16> spareStack;          // for an overflow of the installing thread's own

auto stackFileName()
{
    using namespace std::chrono;
    const sys_seconds now(seconds(std::time(nullptr)) + aheadOfUtc);
    const year_month_day date(floor<days>(now));
    const hh_mm_ss time(now - floor<days>(now));
    auto name = std::to_array("stack-yyyyMMddHHmmss.log");
    char *digit = name.data() + std::strlen("stack-");
    const long year = int(date.year());
    for (const long pair : {year / 100, year % 100, long(unsigned(date.month())), long(unsigned(date.day())),
                            time.hours().count(), time.minutes().count(), time.seconds().count()}) {
        *digit++ = char('0' + pair / 10);
        *digit++ = char('0' + pair % 10);
    }
    return name;
}

void record(char mark)
{
    void *frames[mostFrames];
    const int count = ::backtrace(frames, mostFrames);
    const auto writeTo = [&](int file) {
        constexpr std::string_view head = "Stack:\n";
        if (write(file, head.data(), head.size()) > 0)
            backtrace_symbols_fd(frames, count, file);
    };
    const int folder = open(folderPath.data(), O_DIRECTORY | O_CLOEXEC);
    auto unfinished = std::to_array("stack.?"); // several threads may crash at once
    unfinished[std::strlen("stack.")] = mark;
    if (const int file = openat(folder, unfinished.data(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600); file >= 0) {
        writeTo(file);
        close(file);
        renameat(folder, unfinished.data(), folder, stackFileName().data());
    }
    close(folder);
    writeTo(STDERR_FILENO);
}

void onSignal(int signal)
{
    const int error = errno;
    const bool ends = signal != SIGPIPE;
    if (std::atomic<int> &count = ends ? endings : brokenPipes; count < mostRecords)
        if (const int number = count++; number < mostRecords)
            record(char((ends ? '0' : 'a') + number));
    if (ends) {
        std::signal(signal, SIG_DFL);
        std::raise(signal);
    }
    errno = error;
}

void validateAndSaveCriticalApplicationData()
{
    UserDefaults::standard().set("isException", "YES");
    UserDefaults::standard().synchronize();
}

}

void InstallUncaughtExceptionHandler()
{
    static bool isInstalled = false;
    if (std::exchange(isInstalled, true))
        return;
    qstrncpy(folderPath.data(), QFile::encodeName(FileUtil::getDiagnosisRootFilePath()), folderPath.size());
    aheadOfUtc = std::chrono::seconds(QDateTime::currentDateTime().offsetFromUtc());
    backtrace(); // the first one loads a library

    const stack_t spare{.ss_sp = spareStack.data(), .ss_flags = 0, .ss_size = spareStack.size()};
    sigaltstack(&spare, nullptr);
    struct sigaction action = {};
    action.sa_handler = onSignal;
    action.sa_flags = SA_ONSTACK | SA_RESTART;
    for (const int signal : {SIGINT, SIGABRT, SIGILL, SIGSEGV, SIGFPE, SIGBUS, SIGPIPE}) {
        struct sigaction before = {};
        sigaction(signal, nullptr, &before);
        if (signal != SIGINT || before.sa_handler != SIG_IGN) // a job in the background is not to hear Ctrl-C
            sigaction(signal, &action, nullptr);
    }
}

void noteRecordedCrashes()
{
    if (!QDir(FileUtil::getDiagnosisRootFilePath(), "stack-*.log").entryList(QDir::Files).isEmpty())
        validateAndSaveCriticalApplicationData();
}

void handleException(const QVariantMap &userInfo)
{
    validateAndSaveCriticalApplicationData();
    QStringList values;
    for (const QString name : {"Addresses", "CallStackSymbols", "Reason", "Name"})
        values << userInfo.value("BKUncaughtExceptionHandler" + name + "Key", "(null)").toStringList().join('\n')
                + '\n';
    const QString path = FileUtil::getDiagnosisRootFilePath() + "/stack-" + FileUtil::stamp().left(14) + ".log";
    std::ignore = folders::writeFile(path, values.join(',').toUtf8()); // which logs a failure
}

QStringList backtrace()
{
    void *frames[9];
    const int count = ::backtrace(frames, std::size(frames));
    const std::unique_ptr<char *[], decltype(&std::free)> symbols(backtrace_symbols(frames, count), std::free);
    QStringList texts;
    for (int frame = 4; symbols && frame < count; ++frame)
        texts << symbols[frame];
    return texts;
}

}
