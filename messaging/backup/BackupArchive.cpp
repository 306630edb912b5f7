/*
 * Turns an account's store and attachments into a zip archive in parts, and such parts back into a
 * store and attachments. On the way out, pack() takes a snapshot, zips it with the attachments and
 * calls split(). On the way back, parts are put where placeForPart() says, then unpack() joins and
 * unzips them, and import() merges the result. All intermediate files are in the working folder,
 * and both directions rely on the same layout within the archive.
 */
#include "messaging/backup/BackupArchive.h"

#include "messaging/config/DirectoryUtils.h"
#include "messaging/store/DXDBManager.h"
#include "messaging/store/Schema.h"
#include "platform/base/Folders.h"
#include "platform/base/Zip.h"

#include <QDateTime>
#include <QDir>
#include <QStorageInfo>

namespace {

// 16 GiB, however much room the disk has.
constexpr qint64 mostUnpackedBytes = qint64(16) << 30;

QDir attachmentsRoot() { return folders::library() + "/appdata"; }

// A write may only fill the buffer; flushing brings out errors such as a full disk while they can
// still be reported.
bool append(QFile &file, const QByteArray &bytes) { return file.write(bytes) == bytes.size() && file.flush(); }

}

// The folder is built from the name, so the name must stay declared before it. Whatever an earlier
// run left there is deleted; two objects with the same account and purpose must therefore not
// exist at once.
BackupArchive::BackupArchive(const QString &account, const QString &purpose, std::stop_token stop)
    : account(account), name(DirectoryUtils::safeName(account)), folder(folders::caches() + "/" + name + "_" + purpose),
      stop(std::move(stop))
{
    QDir(folder).removeRecursively();
    QDir().mkpath(folder);
}

// Paths returned by pack() and split() are of no use after this.
BackupArchive::~BackupArchive() { QDir(folder).removeRecursively(); }

QString BackupArchive::database() const { return DirectoryUtils::storeDir() + "/" + databaseName(); }

bool BackupArchive::hasDatabase() const { return QFile::exists(database()); }

QStringList BackupArchive::pack()
{
    // The store is open and being written: its file alone is neither whole nor up to date.
    const QString snapshot = folder + "/" + databaseName();
    if (!SqliteDatabase(database(), SQLITE_OPEN_READONLY).copyTo(snapshot))
        return {};
    QList<zip::Entry> entries;
    const QDir root = attachmentsRoot();
    // Paths are kept relative to the root, so attachments lie under the account's name and the
    // database beside that folder. The import looks for them in just these places.
    for (const QString &path : zip::allFilesAtPath(root.filePath(name)))
        entries.append({path, root.relativeFilePath(path)});
    entries.append({snapshot, databaseName()});

    const QString archive = folder + "/" + name + "_" + QString::number(QDateTime::currentMSecsSinceEpoch()) + ".zip";
    return zip::pack(archive, entries, [this] { return stop.stop_requested(); }) ? split(archive) : QStringList();
}

// An archive of 20 MiB becomes parts _000 and _001 of 9 MiB and _002 of 2 MiB, with ".zip" cut
// from their names.
QStringList BackupArchive::split(const QString &archive)
{
    QFile whole(archive);
    if (!whole.open(QFile::ReadOnly))
        return {};
    if (whole.size() <= partSize)
        return {archive};
    QStringList parts;
    while (!whole.atEnd()) {
        QFile part(archive.section('.', 0, -2) + QString::asprintf("_%03d", int(parts.size())));
        const QByteArray bytes = whole.read(partSize);
        // An empty read before the end means an error; without this check the loop would not end.
        if (stop.stop_requested() || bytes.isEmpty() || !part.open(QFile::WriteOnly) || !append(part, bytes))
            return {};
        parts << part.fileName();
    }
    return parts;
}

QString BackupArchive::placeForPart(int number) const { return folder + "/part" + QString::number(number); }

bool BackupArchive::unpack(const QStringList &parts)
{
    // A single part is the archive itself, as split() leaves a small one whole.
    const QString archive = parts.size() == 1 ? parts.first() : folder + "/" + name + ".zip";
    if (parts.size() != 1 && !join(parts, archive))
        return false;
    // What is unpacked is copied once more.
    const qint64 limit = std::min(mostUnpackedBytes, QStorageInfo(folder).bytesAvailable() / 2);
    // With 10 GiB free the limit is 5 GiB; from 32 GiB on, the fixed 16 GiB apply.
    return zip::unpack(archive, folder + "/unpacked", limit, [this] { return stop.stop_requested(); });
}

// The parts must come in their order. Each is removed once it is copied, so the disk need not hold
// all of the data twice; after a failure the ones already copied are gone.
bool BackupArchive::join(const QStringList &parts, const QString &archive) const
{
    QFile whole(archive);
    return whole.open(QFile::WriteOnly) && std::ranges::all_of(parts, [&](const QString &path) {
               QFile part(path);
               bool isCopied = part.open(QFile::ReadOnly);
               while (isCopied && !part.atEnd()) {
                   const QByteArray bytes = part.read(partSize);
                   isCopied = !stop.stop_requested() && !bytes.isEmpty() && append(whole, bytes);
               }
               return isCopied && part.remove();
           });
}

bool BackupArchive::import()
{
    const QString saved = folder + "/unpacked/" + databaseName();
    // Attachments come before the messages: if copying them fails, the account's store has not
    // been touched.
    if (!updateSaved(saved) || !importAttachments())
        return false;
    if (!hasDatabase()) {
        // The next login finds it; the store that is open does not.
        QFile::copy(saved, database());
        return false;
    }
    DXDBManager &store = DXDBManager::sharedInstance();
    // The account may have changed while this ran, and the messages must not end up in the store
    // of another.
    return !stop.stop_requested() && store.loginAccount() == account && store.importBackupDatabase(saved);
}

// It may be that of an earlier version.
bool BackupArchive::updateSaved(const QString &database) const
{
    SqliteDatabase saved(database, SQLITE_OPEN_READWRITE);
    // The folder passed is the unpacked one, not the account's own.
    return saved.transaction([&] { return schema::createTables(saved, folder + "/unpacked/" + name + "/chat"); });
}

bool BackupArchive::importAttachments() const
{
    const QDir unpacked(folder + "/unpacked"), root = attachmentsRoot();
    return std::ranges::all_of(zip::allFilesAtPath(unpacked.filePath(name)), [&](const QString &path) {
        const QFileInfo target(root.filePath(unpacked.relativeFilePath(path)));
        // QFile::copy() does not overwrite and would report failure, so existing files are passed
        // over. This also lets a restore be repeated after it was broken off.
        return !stop.stop_requested()
            && (target.exists() || (QDir().mkpath(target.path()) && QFile::copy(path, target.filePath())));
    });
}
