#pragma once

#include <QDateTime>
#include <QStringList>

// The folder of the diagnosis. Its files have the local time of their making in their names.
namespace FileUtil {

// Made when it is missing.
QString getDiagnosisRootFilePath();
QString stamp(const QDateTime &time = QDateTime::currentDateTime());

// Logs and reports, with their paths.
QStringList getAllHistoryLogInDir(const QString &folder);
// Deletes those that are out of date, and answers the others.
QStringList getAllHistoryZipInDir(const QString &folder);
void clearHistoryZipInDirOutDate(const QString &folder);
void clearJsonFileInDir(const QString &folder);
void clearCachesWithFilePath(const QStringList &paths);

// In whole seconds, of a time "yyyyMMddHHmmss". What is no time is long past.
bool isBeforeDays(int days, const QString &time, const QDateTime &now = QDateTime::currentDateTime());

}
