#include "platform/base/Configuration.h"

#include "platform/base/Folders.h"

#include <QFile>
#include <QJsonDocument>
#include <QJsonObject>
#include <QMutex>

namespace configuration {
namespace {

// Engines read entries on threads of their own while one is overridden.
QMutex mutex;

QJsonObject read(const QString &path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) {
        // Only the file in the Library folder may be missing.
        if (file.exists() || qEnvironmentVariableIsSet("TOVANI_CONFIGURATION"))
            qWarning("The configuration %s is left out: %s", qPrintable(path), qPrintable(file.errorString()));
        return {};
    }
    QJsonParseError error;
    const auto document = QJsonDocument::fromJson(file.readAll(), &error);
    if (error.error != QJsonParseError::NoError)
        qWarning("The configuration %s is left out: %s", qPrintable(path), qPrintable(error.errorString()));
    return document.object();
}

QJsonObject &entries()
{
    static QJsonObject all = [] {
        QJsonObject merged = defaults();
        const QString own = folders::library() + "/configuration.json";
        for (const QString &path :
             {qEnvironmentVariable("TOVANI_SERVICE"), qEnvironmentVariable("TOVANI_CONFIGURATION", own)}) {
            const QJsonObject overrides = path.isEmpty() ? QJsonObject() : read(path);
            for (auto entry = overrides.begin(); entry != overrides.end(); ++entry)
                merged.insert(entry.key(), entry.value());
        }
        return merged;
    }();
    return all;
}

}

const QJsonObject &defaults()
{
    static const QJsonObject all = read(":/configuration.json");
    return all;
}

QString text(const QString &key)
{
    const QMutexLocker lock(&mutex);
    return entries().value(key).toVariant().toString();
}

void set(const QString &key, const QString &value)
{
    const QMutexLocker lock(&mutex);
    entries().insert(key, value);
}

bool isWebAddress(const QUrl &url)
{
    return url.isValid() && !url.host().isEmpty() && (url.scheme() == "https" || url.scheme() == "http");
}

bool allows(const QUrl &url)
{
    return isWebAddress(url)
        && (url.scheme() == "https" || text("plainHttpHosts").split(' ', Qt::SkipEmptyParts).contains(url.host()));
}

QUrl secured(QUrl url)
{
    if (url.scheme() != "http" || allows(url))
        return url;
    url.setScheme("https");
    if (url.port() == 80)
        url.setPort(-1);
    return url;
}

}
