#pragma once

#include <QJsonObject>
#include <QObject>
#include <QWebSocket>

#include <map>
#include <memory>

namespace service {

/// The server's half of the tutoring channel: Socket.IO 2 over Engine.IO 3, on a web socket at "/socket.io/".
/// A client sends "login" with its uid and receives every message for that student as "new_msg".
class TutoringChannel : public QObject
{
public:
    ~TutoringChannel() override;

    void add(std::unique_ptr<QWebSocket> client);
    /// The last message that finds the student away is delivered after the next login, unless it is forgotten.
    void send(const QString &uid, const QJsonObject &message);
    void forget(const QString &uid) { undelivered.erase(uid); }
    /// Cuts every connection, as a bad network would.
    void cut();

private:
    void receive(QWebSocket *client, const QString &packet);

    struct Client {
        std::unique_ptr<QWebSocket> socket;
        QString uid;
    };
    std::map<QWebSocket *, Client> clients;
    std::map<QString, QJsonObject> undelivered;
};

}
