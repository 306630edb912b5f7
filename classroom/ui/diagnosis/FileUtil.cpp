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
    QFile::setPermissions(folder, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    return folder;
}

QString stamp(const QDateTime &time) { return time.toString("yyyyMMddHHmmsszzz"); }

QString unusedStamp(const QString &prefix, const QString &suffix)
{
    const QDir folder(getDiagnosisRootFilePath());
    QDateTime time = QDateTime::currentDateTime();
    while (folder.exists(prefix + stamp(time) + suffix))
        time = time.addMSecs(1);
    return stamp(time);
}

QStringList getAllHistoryLogInDir(const QString &folder) { return filesIn(folder, {"*.json", "*.log"}); }

QStringList getAllHistoryZipInDir(const QString &folder)
{
    clearHistoryZipInDirOutDate(folder);
    return filesIn(folder, {"*.zip"});
}

void clearHistoryZipInDirOutDate(const QString &folder)
{
    constexpr qint64 mostBytes = 16 << 20;
    const QStringList zips = filesIn(folder, {"*.zip"});
    qint64 newer = 0;
    for (auto path = zips.rbegin(); path != zips.rend(); ++path) {
        const QFileInfo zip(*path);
        if (isBeforeDays(3, zip.fileName().section('-', 2, 2).left(14)) || (newer && newer + zip.size() > mostBytes))
            QFile::remove(*path);
        else
            newer += zip.size();
    }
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
