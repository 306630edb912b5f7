#pragma once

#include <QVariantMap>

/// Leaves the stack of a crash in the folder of the diagnosis, as "stack-<time>.log", and in the log.
namespace BKUncaughtExceptionHandler {

/// Once for the process. A broken pipe is recorded and survived; after a crash or an interrupt the process
/// ends as it would have. An exception that nobody catches arrives as the signal of abort().
void InstallUncaughtExceptionHandler();

/// Sets the user default "isException" if a stack lies in the folder: a signal's handler cannot.
void noteRecordedCrashes();

/// Records an exception that was caught, from its "BKUncaughtExceptionHandler...Key" values.
void handleException(const QVariantMap &userInfo);
/// For that record: the fifth to ninth frames of the stack.
QStringList backtrace();

}
