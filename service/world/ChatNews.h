#pragma once

#include <QJsonObject>
#include <QWebSocket>

#include <memory>

namespace service {

/// What the service has the chat server tell its users. The chat server opens a web socket at "/chat-server/news" and
/// gets each piece as one text message in JSON; the latest of those that came while it was away wait for it.
class ChatNews
{
public:
    void setListener(std::unique_ptr<QWebSocket> chatServer);

    /// A command message that raises the red dot of the user's client: "addFriend".
    void redNews(const QString &username, const QString &act);
    /// For the rosters of the two.
    void friendship(const QString &one, const QString &other, bool exists);

private:
    void send(const QJsonObject &piece);
    void flush();

    std::unique_ptr<QWebSocket> listener;
    QList<QJsonObject> waiting;
};

}
