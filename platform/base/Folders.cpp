#include "platform/base/Folders.h"

#include <QDateTime>
#include <QDir>
#include <QFile>
#include <QStandardPaths>

namespace folders {
namespace {

QString &root()
{
    static QString folder = qEnvironmentVariable("TOVANI_HOME");
    return folder;
}

QString made(QStandardPaths::StandardLocation place, const QString &name)
{
    const QString parent = root().isEmpty() ? QStandardPaths::writableLocation(place) : root();
    const QString path = QDir::cleanPath(parent + "/" + name);
    if (!QFileInfo(path).isDir() && QDir().mkpath(path))
        QFile::setPermissions(path, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    return path;
}

}

QString documents() { return made(QStandardPaths::AppLocalDataLocation, "Documents"); }
QString library() { return made(QStandardPaths::AppLocalDataLocation, "Library"); }
QString caches() { return made(QStandardPaths::CacheLocation, "Caches"); }
QString temporary() { return made(QStandardPaths::CacheLocation, "tmp"); }

void setRoot(const QString &folder) { root() = folder; }

bool isPlainName(const QString &name)
{
    return !name.isEmpty() && name != "." && name != ".." && !name.contains('/') && !name.contains(QChar(0))
        && name.toUtf8().size() <= 255;
}

void setAside(const QString &path)
{
    const QString aside = path + ".damaged-" + QDateTime::currentDateTime().toString("yyyyMMdd-HHmmsszzz");
    if (QFile::rename(path, aside))
        qWarning("Set a damaged file aside: %s", qPrintable(QFileInfo(aside).fileName()));
}

}
