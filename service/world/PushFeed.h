#pragma once

#include "service/base/Record.h"

#include <QWebSocket>

#include <memory>
#include <vector>

namespace service {

/// Stands in for the push network. A client opens a web socket at "/push" and receives each push as one text message,
/// the payload in JSON: {"aps": {"alert": text}, "id": number, "url": address}. The client sends nothing.
/// Every push also enters the list that the clients show; which device has read what is kept by device.
class PushFeed
{
public:
    explicit PushFeed(Record &shared) : shared(shared) {}

    void add(std::unique_ptr<QWebSocket> client);
    /// Returns how many running clients received it.
    int push(const QString &text, const QString &url);

private:
    int send(const QJsonObject &payload);

    Record &shared;
    std::vector<std::unique_ptr<QWebSocket>> clients;
};

}
