#pragma once

#include <QLoggingCategory>

/// The engine's log: qCWarning(chirpa, "...") and its siblings. No password, token, key or message text belongs in it.
Q_DECLARE_LOGGING_CATEGORY(chirpa)
/// Lines for every message or stanza: only for whoever asks for them, with QT_LOGGING_RULES=chirpa.trace=true.
Q_DECLARE_LOGGING_CATEGORY(chirpaTrace)
/// Its statistics, which have files of their own.
Q_DECLARE_LOGGING_CATEGORY(chirpaStatistic)

/// Where the engine's log goes besides the system's log: into files that can be sent to the service.
namespace CPLogServer {

/// Starts from scratch: statistics have to be started anew. Warnings and errors reach the console in any case.
void startLogger(const QString &folder, bool onConsole);
void stopLogger();
void startStatisticLogger(const QString &folder);
void stopStatisticLogger();

/// Lets an exception that nobody caught leave its reason and its way in the system's log.
void enableUncaughtExceptionHandler();

}
