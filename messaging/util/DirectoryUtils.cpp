#include "messaging/util/DirectoryUtils.h"

#include "messaging/core/CPConfigManager.h"
#include "messaging/core/CPLogServer.h"
#include "platform/base/Folders.h"

#include <QCryptographicHash>
#include <QDir>
#include <QUuid>

namespace DirectoryUtils {
namespace {

QString made(const QString &below)
{
    const QString path = folders::library() + "/" + below;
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
    // A chatter may be called "library" too, so the folder of all attachments is what tells the place.
    const QString attachments = "/Library/appdata/";
    const qsizetype found = path.lastIndexOf(attachments, -1, Qt::CaseInsensitive);
    const QString below = found < 0 ? path : "appdata/" + path.mid(found + attachments.size());
    const QString moved = QDir::cleanPath(library + "/" + below);
    return moved.startsWith(library + "/") ? moved : QString();
}

QString lastComponent(const QString &path)
{
    return path.section('/', -1, -1, QString::SectionSkipEmpty);
}

QString generateTrimmedUUID()
{
    return QUuid::createUuid().toString(QUuid::Id128).toUpper();
}

}
