#pragma once

#include <QTimer>
#include <QWebSocket>

/// A client of Socket.IO 2 over Engine.IO 3. From open() to close() it keeps itself connected: a lost connection is
/// made anew after 1 to 5 seconds, as often as it takes.
class SocketIOClient : public QObject
{
    Q_OBJECT

public:
    explicit SocketIOClient(QObject *parent = nullptr);
    ~SocketIOClient() override;

    /// Takes the server's http or https address.
    void open(const QUrl &server);
    void close();
    void send(const QString &event, const QJsonArray &arguments);

signals:
    void connected();
    void disconnected();
    void received(const QString &event, const QJsonArray &arguments);

private:
    void connectToServer();
    void readPacket(const QString &packet);
    void readHandshake(const QString &handshake);
    void lost();

    QUrl address;
    QWebSocket socket;
    QTimer heartbeat; // this generation's client sends the pings
    QTimer deadline;  // for the server's next sign of life
    QTimer retry;
    std::chrono::milliseconds patience{};
    static constexpr std::chrono::milliseconds firstDelay{1000};
    std::chrono::milliseconds delay = firstDelay;
    bool isConnected = false;
};
