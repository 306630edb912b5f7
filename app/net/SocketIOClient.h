#pragma once

#include <QTimer>
#include <QWebSocket>

#include <memory>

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
    void makeSocket();
    void connectToServer();
    void connectAnew();
    void readPacket(const QString &packet);
    void readEvent(const QString &packet, const QWebSocket *from);
    void readHandshake(const QString &handshake);
    void lost();

    QUrl address;
    std::unique_ptr<QWebSocket> socket;
    std::unique_ptr<QWebSocket> former; // the one before, from which the server's last words may still come
    /// While there are both, the server may say the same to each: by whom and what only one has said.
    QList<std::pair<const QWebSocket *, QString>> heardOnce;
    QTimer heartbeat; // this generation's client sends the pings
    QTimer deadline;  // for the server's next sign of life
    QTimer retry;
    std::chrono::milliseconds patience{};
    static constexpr std::chrono::milliseconds firstDelay{1000};
    std::chrono::milliseconds delay = firstDelay;
    bool isConnected = false;
};
