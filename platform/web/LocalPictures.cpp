#include "platform/web/LocalPictures.h"

#include <QFile>
#include <QMimeDatabase>
#include <QWebEngineProfile>
#include <QWebEngineUrlRequestJob>
#include <QWebEngineUrlScheme>

LocalPictures::LocalPictures(WebEngine::PictureFile finder, QObject *parent)
    : QWebEngineUrlSchemeHandler(parent), find(finder)
{
}

void LocalPictures::registerScheme()
{
    QWebEngineUrlScheme entry(scheme);
    entry.setSyntax(QWebEngineUrlScheme::Syntax::Path);
    entry.setFlags(QWebEngineUrlScheme::SecureScheme);
    QWebEngineUrlScheme::registerScheme(entry);
}

void LocalPictures::install(QWebEngineProfile &profile, WebEngine::PictureFile find)
{
    profile.installUrlSchemeHandler(scheme, new LocalPictures(find, &profile));
}

void LocalPictures::requestStarted(QWebEngineUrlRequestJob *job)
{
    const QString path = job->initiator().scheme() == "qrc" ? find(job->requestUrl().path()) : QString();
    const QByteArray type = path.isEmpty() ? "" : QMimeDatabase().mimeTypeForFile(path).name().toLatin1();
    if (!type.startsWith("image/"))
        return job->fail(QWebEngineUrlRequestJob::RequestDenied);
    auto *file = new QFile(path, job);
    if (file->open(QIODevice::ReadOnly))
        job->reply(type, file);
    else
        job->fail(QWebEngineUrlRequestJob::UrlNotFound);
}
