/*
 * Fills a place into the configured address, fetches it and reports the name found in the JSON
 * reply. At most one request is alive, because ask() cancels the one before it.
 */
#include "app/chat/location/Geocoder.h"

#include "platform/base/Configuration.h"

#include <QJsonDocument>
#include <QNetworkReply>

namespace {

constexpr int timeLimit = 15000, largestReply = 1 << 16;

}

void Geocoder::ask(Coordinate place)
{
    cancel();
    QString address = configuration::text("geocoder");
    address.replace("{lat}", QString::number(place.latitude, 'f', 6))
        .replace("{lon}", QString::number(place.longitude, 'f', 6));
    QNetworkRequest request(configuration::secured(address));
    request.setTransferTimeout(timeLimit);
    reply = network.get(request);
    reply->setReadBufferSize(largestReply);
    connect(reply, &QNetworkReply::finished, this, [this] {
        // A failed request is read as empty data, which leads to an empty name.
        const QJsonDocument answer = QJsonDocument::fromJson(reply->error() ? QByteArray() : reply->readAll());
        const QString name = answer["name"].toString();
        // Cleared before the signal, so a receiver may ask again at once.
        cancel();
        emit named(name.isEmpty() ? answer["display_name"].toString() : name);
    });
}

void Geocoder::cancel()
{
    if (!reply)
        return;
    reply->disconnect(this);
    std::exchange(reply, nullptr)->deleteLater();
}
