#include "platform/base/Folders.h"

#include <QDateTime>
#include <QDir>
#include <QMutex>
#include <QSaveFile>
#include <QStandardPaths>

#include <optional>

namespace folders {
namespace {

// Any thread may ask while another sets it.
QString root(const std::optional<QString> &next = {})
{
    static QMutex mutex;
    static QString folder = qEnvironmentVariable("TOVANI_HOME");
    const QMutexLocker lock(&mutex);
    if (next)
        folder = *next;
    return folder;
}

QString made(QStandardPaths::StandardLocation place, const QString &name)
{
    const QString own = root(), parent = own.isEmpty() ? QStandardPaths::writableLocation(place) : own;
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

void setRoot(const QString &folder) { root(folder); }

bool isPlainName(const QString &name)
{
    return !name.isEmpty() && name != "." && name != ".." && !name.contains('/') && !name.contains(QChar(0))
        && name.toUtf8().size() <= 255;
}

QByteArray readFile(const QString &path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

bool writeFile(const QString &path, const QByteArray &bytes)
{
    QSaveFile file(path);
    if (file.open(QIODevice::WriteOnly)) {
        file.setPermissions(QFile::ReadOwner | QFile::WriteOwner);
        // On a full disk commit() alone takes a file that was cut short for a whole one.
        if (file.write(bytes) == bytes.size() && file.flush() && file.commit())
            return true;
    }
    qWarning("Cannot write %s: %s", qPrintable(QFileInfo(path).fileName()), qPrintable(file.errorString()));
    return false;
}

void setAside(const QString &path)
{
    const QString aside = path + ".damaged-" + QDateTime::currentDateTime().toString("yyyyMMdd-HHmmsszzz");
    if (QFile::rename(path, aside))
        qWarning("Set a damaged file aside: %s", qPrintable(QFileInfo(aside).fileName()));
}

}
