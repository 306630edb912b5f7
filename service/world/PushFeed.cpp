#include "service/world/PushFeed.h"

#include <QDateTime>
#include <QJsonDocument>

namespace service {

void PushFeed::add(std::unique_ptr<QWebSocket> client) { clients.push_back(std::move(client)); }

int PushFeed::push(const QString &text, const QString &url)
{
    const QString id = shared.addEntry("pushes",
                                       {{"push_content", text},
                                        {"push_url", url},
                                        {"push_create", QDateTime::currentDateTime().toString("yyyy-MM-dd HH:mm")}});
    return send({{"aps", QJsonObject{{"alert", text}}}, {"id", id.toInt()}, {"url", url}});
}

int PushFeed::send(const QJsonObject &payload)
{
    std::erase_if(clients, [](const auto &client) { return !client->isValid(); });
    for (const auto &client : clients)
        client->sendTextMessage(QJsonDocument(payload).toJson(QJsonDocument::Compact));
    return int(clients.size());
}

}
