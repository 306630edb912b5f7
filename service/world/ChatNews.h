#pragma once

#include <QJsonObject>
#include <QWebSocket>

#include <memory>

namespace service {

/// What the service has the chat server tell its users. The chat server opens a web socket at "/chat-server/news", says
/// the "number" of the latest piece that it has dealt with, and gets those after it, each as one text message in JSON.
/// It says the number of each, too: what it has not dealt with waits for its next web socket.
class ChatNews
{
public:
    void setListener(std::unique_ptr<QWebSocket> chatServer);

    /// A command message that raises the red dot of the user's client: "addFriend".
    void redNews(const QString &username, const QString &act);
    /// For the rosters of the two.
    void friendship(const QString &one, const QString &other, bool exists);

private:
    void send(QJsonObject piece);
    void tell(const QJsonObject &piece);

    std::unique_ptr<QWebSocket> listener;
    bool isListening = false; ///< It has said where to go on.
    QList<QJsonObject> waiting;
    int last = 0;
};

}
