#pragma once

#include <QByteArray>
#include <QList>
#include <QMap>
#include <QString>
#include <QStringList>

class QHttpServerRequest;

namespace service {

struct Upload {
    QString field, fileName, mimeType;
    QByteArray data;
};

/// One request as it came in: the fields of its query, form or multipart body, by name, and the files beside them.
struct Request {
    QString method, path;
    QMap<QString, QString> fields;
    QStringList order; ///< the fields' names as they were sent
    QList<Upload> files;
    QMap<QString, QString> headers; ///< names in lower case
    QByteArray body;

    QString operator[](const QString &field) const { return fields.value(field); }
    int number(const QString &field, int missing = 0) const;
};

Request parse(const QHttpServerRequest &request);

}
