#pragma once

#include "platform/base/Resuming.h"

#include <QFile>
#include <QNetworkAccessManager>
#include <QUrl>

/// One file on its way from the web. What has come waits in the caches under its address, so that the next download of
/// the same address goes on after a break; only a whole file gets its name. A download stops with its owner, and
/// deletes itself once it has finished.
class FileDownload : public QObject
{
    Q_OBJECT

public:
    /// Where a download of this name is kept.
    static QString pathOf(const QString &name);

    /// The service hands out what is to be kept for a POST, and what is only read for a GET.
    FileDownload(const QUrl &address, const QString &path, QObject *owner, const QByteArray &method = "POST");

signals:
    void progressed(int percent);
    void finished(bool success);

private:
    void request();
    bool begin();
    void take();
    void end();
    void finish(bool isWhole);

    QUrl address;
    QString path;
    QByteArray method;
    QFile part;
    resuming::Claim claim;
    QNetworkAccessManager network;
    QNetworkReply *reply = nullptr;
    qint64 total = -1; // of the whole file; -1 while nobody has said it
    bool isTaking = false;
};
