#include "app/common/utils/ReadingProgram.h"

#include <csignal>

#include <sys/prctl.h>
#include <sys/resource.h>
#include <unistd.h>

namespace {

// An honest page, scanned in colour at 600 dpi, takes 0.6 GB; LibreOffice takes 0.9 for forty photos.
constexpr rlim_t mostMemory = 1536 * 1024 * 1024;

// The signal that tells of the client's death reaches only the shell, which takes the others along.
constexpr char script[] = R"(trap 'kill -KILL 0' TERM; "$0" "$@" & wait $!)";

void confine()
{
    setsid();
    prctl(PR_SET_PDEATHSIG, SIGTERM);
    const rlimit memory{mostMemory, mostMemory};
    setrlimit(RLIMIT_DATA, &memory);
}

}

ReadingProgram::ReadingProgram(const QString &program, const QStringList &arguments, std::chrono::seconds patience)
{
    connect(this, &QProcess::finished, this,
            [this](int code, ExitStatus status) { emit ended(status == NormalExit && code == 0); });
    const auto errorOccurred = [this](ProcessError error) {
        if (error == FailedToStart)
            emit ended(false);
    };
    connect(this, &QProcess::errorOccurred, this, errorOccurred, Qt::QueuedConnection);
    this->patience.callOnTimeout(this, &ReadingProgram::stop);
    this->patience.setSingleShot(true);
    this->patience.start(patience);
    setStandardInputFile(nullDevice());
    setStandardErrorFile(nullDevice());
    setChildProcessModifier(confine);
    start("/bin/sh", QStringList{"-c", script, program} + arguments);
}

// Only the shell is waited for: what has taken much memory is long in giving it back.
ReadingProgram::~ReadingProgram()
{
    disconnect();
    stop();
    waitForFinished();
}

void ReadingProgram::stop()
{
    if (const auto leader = pid_t(processId()); leader > 0) {
        ::kill(-leader, SIGKILL);
        kill();
    }
}
