/*
 * Lets the tests look at the diagnosis folder as it is on disk: listing names, reading files and
 * opening zips down through nested ones. Nothing is cached, so each call sees the present state,
 * which polling depends on.
 */
#pragma once

#include "classroom/ui/diagnosis/BKDiagnosisInfo.h"
#include "classroom/ui/diagnosis/FileUtil.h"
#include "platform/base/Folders.h"
#include "platform/base/Zip.h"

#include <QTemporaryDir>

#include <map>

inline std::vector<std::string> filesOfDiagnosis(const QString &pattern)
{
    std::vector<std::string> names;
    // QDir sorts by name unless told otherwise, and the tests rely on that order. Folders are left
    // out.
    for (const QString &name : QDir(FileUtil::getDiagnosisRootFilePath()).entryList({pattern}, QDir::Files))
        names.push_back(name.toStdString());
    return names;
}

inline std::string contentOf(const QString &path)
{
    QFile file(path);
    // A file that cannot be opened gives the same as an empty one.
    return file.open(QFile::ReadOnly) ? file.readAll().toStdString() : "";
}

/// The files in a zip and in the zips within it, by their names.
inline std::multimap<std::string, std::string> unpacked(const std::string &zip)
{
    const QTemporaryDir folder;
    // A multimap, since the same log may lie in several nested zips and each copy has to count.
    std::multimap<std::string, std::string> files;
    // A broken zip, nested or not, shows up as an entry named "damaged" and does not end the test.
    if (!folders::writeFile(folder.filePath("zip"), QByteArray::fromStdString(zip))
        || !zip::unpack(folder.filePath("zip"), folder.filePath("files"), 1 << 26))
        return {{"damaged", ""}};
    for (const QString &path : zip::allFilesAtPath(folder.filePath("files")))
        if (path.endsWith(".zip"))
            files.merge(unpacked(contentOf(path)));
        else
            files.emplace(QFileInfo(path).fileName().toStdString(), contentOf(path));
    return files;
}

/// Gives the test its standard output and standard error back.
struct KeptOutput {
    ~KeptOutput() { BKDiagnosisInfo::shareInstance().restoreOutput(); }
};
