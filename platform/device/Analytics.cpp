/*
 * Appends a JSON record to a log file on each call; when the file cannot be opened, the event is
 * silently dropped.
 */
#include "platform/device/Analytics.h"

#include "platform/base/Folders.h"

#include <QCoreApplication>
#include <QDateTime>
#include <QFile>
#include <QJsonDocument>
#include <QJsonObject>

void analytics::start(const QString &key)
{
    QFile file(folders::library() + "/analytics.jsonl");
    if (!file.open(QFile::Append))
        return;
    const QJsonObject event{{"key", key},
                            {"event", "start"},
                            {"version", QCoreApplication::applicationVersion()},
                            {"time", QDateTime::currentDateTime().toString(Qt::ISODate)}};
    // Compact output holds no line breaks, so one event stays one line.
    file.write(QJsonDocument(event).toJson(QJsonDocument::Compact) + '\n');
}
