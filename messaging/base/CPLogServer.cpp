#include "messaging/base/CPLogServer.h"

#include "messaging/base/LogFiles.h"
#include "messaging/base/Shared.h"

#include <QFileInfo>

#include <execinfo.h>

#include <atomic>
#include <exception>

Q_LOGGING_CATEGORY(chirpa, "chirpa", QtInfoMsg)
Q_LOGGING_CATEGORY(chirpaTrace, "chirpa.trace", QtInfoMsg)
Q_LOGGING_CATEGORY(chirpaStatistic, "chirpa.statistic")

namespace CPLogServer {
namespace {

Shared<std::shared_ptr<LogFiles>> files, statisticFiles;
std::atomic<QtMessageHandler> systemLog = nullptr;
std::atomic<bool> isOnConsole = false;

// "CPMessage::changeBodies -- text": the names of the file and the operation go before.
QString lineOf(const QMessageLogContext &context, const QString &text)
{
    const QString function = QString(context.function).section('(', 0, 0).section(' ', -1).section(':', -1);
    return QFileInfo(context.file).completeBaseName() + "::" + function + " -- " + text;
}

void handle(QtMsgType type, const QMessageLogContext &context, const QString &text)
{
    const QLatin1String category(context.category);
    const bool isStatistic = category == QLatin1String(chirpaStatistic().categoryName());
    const bool isOurs = isStatistic || category == QLatin1String(chirpa().categoryName());
    const auto target = !isOurs ? nullptr : isStatistic ? statisticFiles() : files();
    if (target)
        target->write(lineOf(context, text));
    // The system's log is the console that the application was started from, so what a file keeps has to be asked for.
    const bool isShown = !isOurs || isOnConsole || (!target && type != QtDebugMsg && type != QtInfoMsg);
    if (const QtMessageHandler next = systemLog; next && isShown)
        next(type, context, text);
}

void logException(const char *reason)
{
    void *frames[64];
    const int count = backtrace(frames, int(std::size(frames)));
    char **const symbols = backtrace_symbols(frames, count);
    QStringList calls;
    for (int i = 0; symbols && i < count; ++i)
        calls.append(symbols[i]);
    qCritical("exception.reason: %s \n, *** callStackSymbols: \n%s", reason, qPrintable(calls.join('\n')));
}

[[noreturn]] void terminate()
{
    try {
        if (const std::exception_ptr exception = std::current_exception())
            std::rethrow_exception(exception);
        logException("none");
    } catch (const std::exception &exception) {
        logException(exception.what());
    } catch (...) {
        logException("unknown");
    }
    std::abort();
}

}

void startLogger(const QString &folder, bool onConsole)
{
    stopStatisticLogger();
    files = std::make_shared<LogFiles>(folder);
    isOnConsole = onConsole;
    // Before there are files for them, the finest lines would only flood the console.
    const_cast<QLoggingCategory &>(chirpa()).setEnabled(QtDebugMsg, true);
    if (systemLog)
        return;
    systemLog = qInstallMessageHandler(handle);
    // A line that is written while the program ends must not find the files half destroyed.
    std::atexit([] { qInstallMessageHandler(systemLog); });
}

void stopLogger()
{
    files = nullptr;
    isOnConsole = false;
}

void startStatisticLogger(const QString &folder) { statisticFiles = std::make_shared<LogFiles>(folder); }

void stopStatisticLogger() { statisticFiles = nullptr; }

void enableUncaughtExceptionHandler() { std::set_terminate(terminate); }

}
