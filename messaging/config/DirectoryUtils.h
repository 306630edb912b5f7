#pragma once

#include "messaging/base/ConversationId.h"

/// Where the engine keeps its files, below the application's Library folder. Every folder is made when asked for.
namespace DirectoryUtils {

/// The accounts' stores, the settings file and the list of servers.
QString storeDir();

QString logDir();
QString statisticLogDir();

/// Files that wait to be sent.
QString chatBufferDir();

/// The attachments of the signed-in account, and those of one conversation, of whatever kind.
QString chatRootDir();
QString chatDirForChatter(const ConversationId &chatter);

/// The folder of a conversation's attachments, below that of all of an account's.
QString chatFolder(const ConversationId &chatter);

/// These name the account, since another may have signed in after its rows were deleted.
QString chatRootPath(const QString &account); // which may not exist
void removeChatRootDir(const QString &account);
void emptyChatDirForChatter(const ConversationId &chatter, const QString &account);

/// Pictures that can be made again; this one is below the Caches folder.
QString cacheDirectory();

/// Removes the file of a message. Whatever else the path names stays: a folder, a link, a file that is no attachment.
void removeAttachment(const QString &path);

/// The account, chatter or file name as one path component. Names that are safe stay as they are.
[[nodiscard]] QString safeName(const QString &name);

/// Where a file lies now that was recorded below the Library folder of an earlier installation.
/// Empty when the path would leave the Library folder.
[[nodiscard]] QString currentPath(const QString &recorded);

/// The last part of an address or path: the file server names its files by it.
[[nodiscard]] QString lastComponent(const QString &path);

/// Not negative; the second from one bound to the other, both included.
int randomNumber();
qint64 randomNumber(qint64 from, qint64 to);

/// In upper case, with its hyphens and without.
QString generateUUID();
QString generateTrimmedUUID();

/// With the milliseconds since 1970 at the end; the file name gives only its extension.
QString generateTimeBasedStringForString(const QString &text);
QString generateTimeBasedFileNameForUser(const QString &user, const QString &fileName);

}
