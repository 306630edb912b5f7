/*
 * Builds the paths below the Library and Caches folders, and makes or removes what lies there.
 * Account and chatter names pass through safeName on their way into a path, and made creates a
 * folder before its path is handed out; chatRootPath alone skips that. currentPath brings recorded
 * paths to the present Library folder, and removeAttachment deletes only below appdata.
 */
#include "messaging/config/DirectoryUtils.h"

#include "messaging/base/CPLogServer.h"
#include "messaging/base/Calendar.h"
#include "messaging/config/CPConfigManager.h"
#include "platform/base/Folders.h"

#include <QCryptographicHash>
#include <QDir>
#include <QRandomGenerator>
#include <QUuid>

namespace DirectoryUtils {
namespace {

QString made(const QString &below, const QString &root = folders::library())
{
    const QString path = root + "/" + below;
    const QFileInfo found(path);
    if (found.isDir())
        return path;
    // mkpath cannot make a folder where a file has the name, so the file has to give way first.
    if (found.exists())
        folders::setAside(path);
    // The path is returned even after a failure, which callers notice only when they use the
    // folder.
    if (!QDir().mkpath(path))
        qCCritical(chirpa, "failed to get %s.", qPrintable(below));
    return path;
}

void removeFolder(const QString &below)
{
    if (!QDir(folders::library() + "/" + below).removeRecursively())
        qCWarning(chirpa, "remove file failed:%s.", qPrintable(below));
}

QString chatsOf(const QString &account) { return "appdata/" + safeName(account) + "/chat"; }

QString messagesOf(const ConversationId &chatter, const QString &account)
{
    return chatsOf(account) + "/" + chatFolder(chatter);
}

// Earlier versions kept the stores among the documents.
void takeOlderStores(const QDir &folder)
{
    const QDir older(folders::documents() + "/" + folder.dirName());
    for (const QString &name : older.entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot))
        QFile::rename(older.filePath(name), folder.filePath(name));
}

}

QString storeDir()
{
    // Asked before made creates the folder, else the older stores would never be taken over.
    const bool isNew = !QFileInfo::exists(folders::library() + "/chirpaDB");
    const QString path = made("chirpaDB");
    if (isNew)
        takeOlderStores(path);
    return path;
}

QString logDir() { return made("ChirpaLog"); }

QString statisticLogDir() { return made("ChirpaLog/Statistic"); }

QString chatBufferDir() { return made("appdata/chatbuffer"); }

QString chatRootDir() { return made(chatsOf(CPConfigManager::shareManager().loginAccount())); }

QString chatDirForChatter(const ConversationId &chatter)
{
    return made(messagesOf(chatter, CPConfigManager::shareManager().loginAccount()));
}

// Each kind has its own folder, so a user and a group both named "17" keep apart: "17/messages"
// and "17/groupmessages".
QString chatFolder(const ConversationId &chatter)
{
    using enum CPConversationType;
    return safeName(chatter.name)
        + (chatter.type == Chat            ? "/messages"
               : chatter.type == GroupChat ? "/groupmessages"
                                           : "/roommessages");
}

QString chatRootPath(const QString &account) { return folders::library() + "/" + chatsOf(account); }

void removeChatRootDir(const QString &account) { removeFolder(chatsOf(account)); }

void emptyChatDirForChatter(const ConversationId &chatter, const QString &account)
{
    removeFolder(messagesOf(chatter, account));
    made(messagesOf(chatter, account));
}

QString cacheDirectory() { return made("appdata/imageCache", folders::caches()); }

void removeAttachment(const QString &path)
{
    const QFileInfo file(path);
    if (!file.exists())
        return;
    // Cleaning resolves ".." first, so that "appdata/../chirpaDB/x" does not pass for an
    // attachment. isFile follows links, hence the separate question about them.
    const bool isOurs = QDir::cleanPath(path).startsWith(folders::library() + "/appdata/");
    if (!isOurs || !file.isFile() || file.isSymLink() || !QFile::remove(path))
        qCWarning(chirpa, "remove file failed:%s.", qPrintable(path));
}

QString safeName(const QString &name)
{
    // Room for an extension, and a mark that keeps the replacements apart from names that are safe.
    if (folders::isPlainName(name) && name.toUtf8().size() <= 200 && !name.startsWith('%'))
        return name;
    // One sign and 64 hexadecimal digits. The same name gives the same replacement each time, so
    // its folder is found again.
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
    // found is at the slash before "Library", so skipping the 9 characters of the mark leaves a
    // path that begins with "appdata/" or whatever else followed. Without a mark the whole path
    // goes below the Library folder.
    const QString below = found < 0 ? path : path.mid(found + mark.size());
    const QString moved = QDir::cleanPath(library + "/" + below);
    // A recorded "../a.jpg" would end beside the Library folder and gives an empty path.
    return moved.startsWith(library + "/") ? moved : QString();
}

QString lastComponent(const QString &path) { return path.section('/', -1, -1, QString::SectionSkipEmpty); }

int randomNumber() { return QRandomGenerator::global()->bounded(std::numeric_limits<int>::max()); }

qint64 randomNumber(qint64 from, qint64 to)
{
    // The distribution needs its bounds in order; with 10 and 3 it runs from 10 to 10.
    return std::uniform_int_distribution(from, std::max(from, to))(*QRandomGenerator::global());
}

QString generateUUID() { return QUuid::createUuid().toString(QUuid::WithoutBraces).toUpper(); }

QString generateTrimmedUUID() { return generateUUID().remove('-'); }

QString generateTimeBasedStringForString(const QString &text)
{
    return text + QString::number(calendar::cp_timeIntervalSince1970InMilliSecond());
}

QString generateTimeBasedFileNameForUser(const QString &user, const QString &fileName)
{
    // "bob" and "photo.jpg" give a name like "bob1700000000000.jpg"; two calls within one
    // millisecond give the same one.
    return generateTimeBasedStringForString(user) + "." + QFileInfo(fileName).suffix();
}

}
