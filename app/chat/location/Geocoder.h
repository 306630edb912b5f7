#pragma once

#include "app/chat/location/Coordinate.h"

#include <QNetworkAccessManager>
#include <QPointer>

/// Asks the configuration's "geocoder" what a place is called. Only the last question is answered.
class Geocoder : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

    void ask(Coordinate place);
    void cancel();

signals:
    /// Empty when the place has no name, or the geocoder cannot be reached.
    void named(const QString &name);

private:
    QNetworkAccessManager network;
    QPointer<QNetworkReply> reply;
};
