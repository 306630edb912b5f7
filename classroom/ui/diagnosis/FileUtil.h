#pragma once

#include <QDateTime>
#include <QStringList>

/// The folder of the diagnosis. Its files have the local time of their making in their names.
namespace FileUtil {

/// Made when it is missing, for its owner alone.
QString getDiagnosisRootFilePath();
QString stamp(const QDateTime &time = QDateTime::currentDateTime());
/// For a new file with such a name: two may be made within a millisecond.
QString unusedStamp(const QString &prefix, const QString &suffix);

/// Logs and reports, with their paths.
QStringList getAllHistoryLogInDir(const QString &folder);
/// Deletes those that are out of date, and answers the others. So are the older ones beyond some megabytes: a zip
/// that was not accepted goes into the next, and would never grow old.
QStringList getAllHistoryZipInDir(const QString &folder);
void clearHistoryZipInDirOutDate(const QString &folder);
void clearJsonFileInDir(const QString &folder);
void clearCachesWithFilePath(const QStringList &paths);

/// In whole seconds, of a time "yyyyMMddHHmmss". What is no time is long past.
bool isBeforeDays(int days, const QString &time, const QDateTime &now = QDateTime::currentDateTime());

}
