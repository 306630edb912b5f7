#pragma once

#include <QTimer>
#include <QVariantMap>
#include <QWebSocket>

#include <memory>

/// Registers this installation for pushes and receives them. The push network is stood in for by a feed: a web socket
/// that sends each push as one JSON text. A lost feed is opened anew.
class PushClient : public QObject
{
    Q_OBJECT

public:
    /// The patience is for a server that says nothing to a new connection, and for a path that may be lost.
    explicit PushClient(QObject *parent = nullptr, std::chrono::seconds patience = std::chrono::seconds(30));
    ~PushClient() override;

    /// Takes the http or https address of the feed's server, and the application's key there.
    void start(const QUrl &server, const QString &key);

signals:
    void registered(const QByteArray &deviceToken);
    void received(const QVariantMap &payload);

private:
    void open();
    void makeSocket();
    void read(const QString &text);

    QUrl address;
    std::unique_ptr<QWebSocket> socket;
    const std::chrono::seconds patience;
    QTimer retry;
};
