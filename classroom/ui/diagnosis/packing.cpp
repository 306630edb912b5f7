#include "classroom/ui/diagnosis/packing.h"

#include "classroom/base/LogWrapper.h"
#include "classroom/ui/diagnosis/FileUtil.h"
#include "platform/base/Folders.h"
#include "platform/base/Zip.h"

#include <QFileInfo>

using namespace FileUtil;

namespace packing {
namespace {

enum Packed { Kept, Deleted };

QString zipPath(const QString &stamp) { return getDiagnosisRootFilePath() + "/diagnose-ios-" + stamp + ".zip"; }

QString newZipStamp() { return unusedStamp("diagnose-ios-", ".zip"); }

QString pack(const QString &stamp, const QStringList &files, Packed packed)
{
    QList<zip::Entry> entries;
    for (const QString &file : files)
        entries.append({file, QFileInfo(file).fileName()});
    const QString path = zipPath(stamp), unfinished = getDiagnosisRootFilePath() + "/packing";
    const bool isWhole = zip::pack(unfinished, entries)
        && QFile::setPermissions(unfinished, QFile::ReadOwner | QFile::WriteOwner) && QFile::rename(unfinished, path);
    UC_LOG(Info, "Zipped file with result " << isWhole);
    if (!isWhole) {
        QFile::remove(unfinished);
        return {};
    }
    if (packed == Deleted)
        clearCachesWithFilePath(files);
    return path;
}

QString GetDeviceInfo(const BKReport &report, const QString &stamp)
{
    const QString folder = getDiagnosisRootFilePath(), path = folder + "/info-" + stamp + ".json";
    clearJsonFileInDir(folder);
    if (!folders::writeFile(path, report.text(stamp)))
        UC_LOG(Warn, "The diagnosis goes without its report");
    return path;
}

QString packLogs(const BKReport &report, const QStringList &logs, Packed packed)
{
    const QString stamp = newZipStamp();
    return pack(stamp, logs + QStringList{GetDeviceInfo(report, stamp)}, packed);
}

QString packAllHistoryZipFile()
{
    const QStringList zips = getAllHistoryZipInDir(getDiagnosisRootFilePath());
    return pack(newZipStamp(), zips, Deleted);
}

}

QString packLog(const BKReport &report, const QStringList &logs) { return packLogs(report, logs, Deleted); }

QString activePackLog(const BKReport &report)
{
    const QStringList logs = getAllHistoryLogInDir(getDiagnosisRootFilePath());
    return packLogs(report, logs, Kept).isEmpty() ? QString() : packAllHistoryZipFile();
}

}
