#include "platform/base/Zip.h"

#include "platform/base/Folders.h"

#include <QDateTime>
#include <QDirIterator>

#include <minizip/unzip.h>
#include <minizip/zip.h>

#include <sys/stat.h>

namespace zip {
namespace {

constexpr int pieceSize = 1 << 16;
constexpr uLong namesAreUtf8 = 1 << 11;
// What a file costs on disk however empty it is.
constexpr qint64 leastFileSize = 4096;

zip_fileinfo infoOf(const QFile &file)
{
    const QDateTime changed = file.fileTime(QFile::FileModificationTime);
    zip_fileinfo info{};
    info.tmz_date.tm_year = changed.date().year();
    info.tmz_date.tm_mon = changed.date().month() - 1;
    info.tmz_date.tm_mday = changed.date().day();
    info.tmz_date.tm_hour = changed.time().hour();
    info.tmz_date.tm_min = changed.time().minute();
    info.tmz_date.tm_sec = changed.time().second();
    return info;
}

bool add(zipFile archive, const Entry &entry, const Interruption &isInterrupted)
{
    QFile file(entry.path);
    if (!file.open(QFile::ReadOnly))
        return !file.exists();
    const zip_fileinfo info = infoOf(file);
    if (zipOpenNewFileInZip4_64(archive, qUtf8Printable(entry.name), &info, nullptr, 0, nullptr, 0, nullptr, Z_DEFLATED,
                                Z_DEFAULT_COMPRESSION, 0, -MAX_WBITS, DEF_MEM_LEVEL, Z_DEFAULT_STRATEGY, nullptr, 0, 0,
                                namesAreUtf8, file.size() >= 0xffffffff)
        != ZIP_OK)
        return false;
    for (QByteArray piece; !(piece = file.read(pieceSize)).isEmpty();)
        if ((isInterrupted && isInterrupted())
            || zipWriteInFileInZip(archive, piece.constData(), piece.size()) != ZIP_OK)
            return false;
    return file.error() == QFile::NoError && zipCloseFileInZip(archive) == ZIP_OK;
}

bool extract(unzFile archive, const QString &folder, qint64 &bytesLeft, const Interruption &isInterrupted)
{
    unz_file_info64 info;
    char stored[4096] = {};
    if (unzGetCurrentFileInfo64(archive, &info, stored, sizeof stored - 1, nullptr, 0, nullptr, 0) != UNZ_OK
        || info.size_filename != qstrlen(stored) || S_ISLNK(info.external_fa >> 16))
        return false;
    const QString name = QString::fromUtf8(stored);
    const bool isFolder = name.endsWith('/');
    bytesLeft -= leastFileSize;
    if (bytesLeft < 0 || !std::ranges::all_of(name.chopped(isFolder).split('/'), folders::isPlainName))
        return false;
    QFile file(folder + "/" + name);
    if (isFolder)
        return QDir().mkpath(file.fileName());
    if (!QDir().mkpath(QFileInfo(file).path()) || !file.open(QFile::WriteOnly) || unzOpenCurrentFile(archive) != UNZ_OK)
        return false;
    QByteArray piece(pieceSize, Qt::Uninitialized);
    while (const int size = unzReadCurrentFile(archive, piece.data(), pieceSize)) {
        bytesLeft -= size;
        if (size < 0 || bytesLeft < 0 || (isInterrupted && isInterrupted())
            || file.write(piece.constData(), size) != size)
            return false;
    }
    return unzCloseCurrentFile(archive) == UNZ_OK && file.flush();
}

}

QStringList allFilesAtPath(const QString &folder)
{
    QStringList paths;
    for (QDirIterator files(folder, QDir::Files | QDir::Hidden | QDir::NoSymLinks, QDirIterator::Subdirectories);
         files.hasNext();)
        paths << files.next();
    return paths;
}

bool pack(const QString &path, const QList<Entry> &entries, const Interruption &isInterrupted)
{
    const zipFile archive = zipOpen64(QFile::encodeName(path).constData(), APPEND_STATUS_CREATE);
    if (!archive)
        return false;
    const bool isWhole =
        std::ranges::all_of(entries, [&](const Entry &entry) { return add(archive, entry, isInterrupted); });
    return zipClose(archive, nullptr) == ZIP_OK && isWhole;
}

bool unpack(const QString &path, const QString &folder, qint64 mostBytes, const Interruption &isInterrupted)
{
    const unzFile archive = unzOpen64(QFile::encodeName(path).constData());
    if (!archive)
        return false;
    int outcome = unzGoToFirstFile(archive);
    while (outcome == UNZ_OK && extract(archive, folder, mostBytes, isInterrupted))
        outcome = unzGoToNextFile(archive);
    unzClose(archive);
    return outcome == UNZ_END_OF_LIST_OF_FILE;
}

}
