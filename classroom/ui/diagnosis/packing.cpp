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

// Two zips may be made within a millisecond, and one of them goes into the other.
QString unusedStamp()
{
    QDateTime time = QDateTime::currentDateTime();
    while (QFileInfo::exists(zipPath(stamp(time))))
        time = time.addMSecs(1);
    return stamp(time);
}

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

void GetDeviceInfo(const BKReport &report, const QString &stamp)
{
    const QString folder = getDiagnosisRootFilePath();
    clearJsonFileInDir(folder);
    if (!folders::writeFile(folder + "/info-" + stamp + ".json", report.text(stamp)))
        UC_LOG(Warn, "The diagnosis goes without its report");
}

QString packLogs(const BKReport &report, Packed packed)
{
    const QString stamp = unusedStamp();
    GetDeviceInfo(report, stamp);
    return pack(stamp, getAllHistoryLogInDir(getDiagnosisRootFilePath()), packed);
}

QString packAllHistoryZipFile()
{
    const QStringList zips = getAllHistoryZipInDir(getDiagnosisRootFilePath());
    return pack(unusedStamp(), zips, Deleted);
}

}

QString packLog(const BKReport &report) { return packLogs(report, Deleted); }

QString activePackLog(const BKReport &report)
{
    return packLogs(report, Kept).isEmpty() ? QString() : packAllHistoryZipFile();
}

}
