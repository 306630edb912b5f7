#pragma once

#include <QString>

/// Where the engine keeps its files, below the application's Library folder. Every folder is made when asked for.
namespace DirectoryUtils {

/// The accounts' stores, the settings file and the list of servers.
QString storeDir();

QString logDir();
QString statisticLogDir();

/// Files that wait to be sent.
QString chatBufferDir();

/// The attachments of the signed-in account, and those of its messages with one chatter.
QString chatRootDir();
QString chatDirForChatter(const QString &chatter);

/// The account, chatter or file name as one path component. Names that are safe stay as they are.
[[nodiscard]] QString safeName(const QString &name);

/// Where a file lies now that was recorded below the Library folder of an earlier installation.
/// Empty when the path would leave the Library folder.
[[nodiscard]] QString currentPath(const QString &recorded);

/// The last part of an address or path: the file server names its files by it.
[[nodiscard]] QString lastComponent(const QString &path);

QString generateTrimmedUUID();

}
