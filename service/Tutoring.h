#pragma once

#include <QJsonObject>
#include <QObject>
#include <QWebSocket>

#include <map>
#include <memory>

namespace service {

/// The server's half of the tutoring channel: Socket.IO 2 over Engine.IO 3, on a web socket at "/socket.io/".
/// A client sends "login" with its uid and receives every message for that student as "new_msg".
class Tutoring : public QObject
{
public:
    ~Tutoring() override;

    void add(std::unique_ptr<QWebSocket> client);
    void send(const QString &uid, const QJsonObject &message);

    /// Looks for a teacher: the student is asked to wait, and after some seconds told that nobody is free,
    /// unless a message sent by hand or stop() came first.
    void seekTeacher(const QString &uid);
    void stop(const QString &uid);

private:
    void receive(QWebSocket *client, const QString &packet);
    void later(int milliseconds, const QString &uid, const QJsonObject &message);

    struct Client {
        std::unique_ptr<QWebSocket> socket;
        QString uid;
    };
    std::map<QWebSocket *, Client> clients;
    std::map<QString, int> searches; ///< a new number for each search, so that an ended one falls silent
};

}
