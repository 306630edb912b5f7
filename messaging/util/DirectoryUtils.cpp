#include "messaging/util/DirectoryUtils.h"

#include "messaging/core/CPConfigManager.h"
#include "messaging/core/CPLogServer.h"
#include "platform/base/Folders.h"

#include <QCryptographicHash>
#include <QDateTime>
#include <QDir>
#include <QUuid>

namespace DirectoryUtils {
namespace {

QString made(const QString &below, const QString &root = folders::library())
{
    const QString path = root + "/" + below;
    const QFileInfo found(path);
    if (found.isDir())
        return path;
    if (found.exists())
        folders::setAside(path);
    if (!QDir().mkpath(path))
        qCCritical(chirpa, "failed to get %s.", qPrintable(below));
    return path;
}

/// Earlier versions kept the stores among the documents.
void takeOlderStores(const QDir &folder)
{
    const QDir older(folders::documents() + "/" + folder.dirName());
    for (const QString &name : older.entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot))
        QFile::rename(older.filePath(name), folder.filePath(name));
}

}

QString storeDir()
{
    const bool isNew = !QFileInfo::exists(folders::library() + "/chirpaDB");
    const QString path = made("chirpaDB");
    if (isNew)
        takeOlderStores(path);
    return path;
}

QString logDir() { return made("ChirpaLog"); }

QString statisticLogDir() { return made("ChirpaLog/Statistic"); }

QString chatBufferDir() { return made("appdata/chatbuffer"); }

QString chatRootDir()
{
    return made("appdata/" + safeName(CPConfigManager::shareManager().loginAccount()) + "/chat");
}

QString chatDirForChatter(const QString &chatter)
{
    return made("appdata/" + safeName(CPConfigManager::shareManager().loginAccount()) + "/chat/" + safeName(chatter)
                + "/messages");
}

void emptyChatDirForChatter(const QString &chatter)
{
    const QString folder = chatDirForChatter(chatter);
    if (!QDir(folder).removeRecursively())
        qCWarning(chirpa, "remove file failed:%s.", qPrintable(folder));
    QDir().mkpath(folder);
}

QString imageCacheDir() { return made("appdata/imageCache", folders::caches()); }

void removeAttachment(const QString &path)
{
    const QFileInfo file(path);
    if (!file.exists())
        return;
    const bool isOurs = QDir::cleanPath(path).startsWith(folders::library() + "/appdata/");
    if (!isOurs || !file.isFile() || file.isSymLink() || !QFile::remove(path))
        qCWarning(chirpa, "remove file failed:%s.", qPrintable(path));
}

QString safeName(const QString &name)
{
    // Room for an extension, and a mark that keeps the replacements apart from names that are safe.
    if (folders::isPlainName(name) && name.toUtf8().size() <= 200 && !name.startsWith('%'))
        return name;
    return "%" + QCryptographicHash::hash(name.toUtf8(), QCryptographicHash::Sha256).toHex();
}

QString currentPath(const QString &recorded)
{
    if (recorded.isEmpty())
        return {};
    const QString library = folders::library();
    const QString path = QDir::cleanPath(recorded);
    if (path.startsWith(library + "/"))
        return path;
    // A chatter may be called "library" too, so the folder of all attachments is the first to tell the place.
    const QString mark = "/Library/";
    qsizetype found = path.lastIndexOf(mark + "appdata/", -1, Qt::CaseInsensitive);
    if (found < 0)
        found = path.lastIndexOf(mark, -1, Qt::CaseInsensitive);
    const QString below = found < 0 ? path : path.mid(found + mark.size());
    const QString moved = QDir::cleanPath(library + "/" + below);
    return moved.startsWith(library + "/") ? moved : QString();
}

QString lastComponent(const QString &path)
{
    return path.section('/', -1, -1, QString::SectionSkipEmpty);
}

QString generateUUID() { return QUuid::createUuid().toString(QUuid::WithoutBraces).toUpper(); }

QString generateTrimmedUUID() { return generateUUID().remove('-'); }

QString generateTimeBasedStringForString(const QString &text)
{
    return text + QString::number(QDateTime::currentMSecsSinceEpoch());
}

QString generateTimeBasedFileNameForUser(const QString &user, const QString &fileName)
{
    return generateTimeBasedStringForString(user) + "." + QFileInfo(fileName).suffix();
}

}
