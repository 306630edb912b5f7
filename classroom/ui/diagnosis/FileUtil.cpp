#include "classroom/ui/diagnosis/FileUtil.h"

#include "platform/base/Folders.h"

#include <QDir>

namespace FileUtil {
namespace {

QStringList filesIn(const QString &folder, const QStringList &patterns)
{
    QStringList paths;
    for (const QFileInfo &file :
         QDir(folder).entryInfoList(patterns, QDir::Files | QDir::NoSymLinks | QDir::CaseSensitive))
        paths << file.filePath();
    return paths;
}

}

QString getDiagnosisRootFilePath()
{
    const QString folder = folders::documents() + "/Diagnosis";
    QDir().mkpath(folder);
    return folder;
}

QString stamp(const QDateTime &time) { return time.toString("yyyyMMddHHmmsszzz"); }

QStringList getAllHistoryLogInDir(const QString &folder) { return filesIn(folder, {"*.json", "*.log"}); }

QStringList getAllHistoryZipInDir(const QString &folder)
{
    clearHistoryZipInDirOutDate(folder);
    return filesIn(folder, {"*.zip"});
}

void clearHistoryZipInDirOutDate(const QString &folder)
{
    for (const QString &path : filesIn(folder, {"*.zip"}))
        if (isBeforeDays(3, QFileInfo(path).fileName().section('-', 2, 2).left(14)))
            QFile::remove(path);
}

void clearJsonFileInDir(const QString &folder) { clearCachesWithFilePath(filesIn(folder, {"*.json"})); }

void clearCachesWithFilePath(const QStringList &paths)
{
    for (const QString &path : paths)
        QFile::remove(path);
}

bool isBeforeDays(int days, const QString &time, const QDateTime &now)
{
    const QDateTime then = QDateTime::fromString(time, "yyyyMMddHHmmss");
    return !then.isValid() || now.toSecsSinceEpoch() - then.toSecsSinceEpoch() > days * qint64(86400);
}

}
