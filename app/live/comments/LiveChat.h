#pragma once

#include "app/live/comments/BrokerLink.h"

#include <QObject>
#include <QStringList>

#include <memory>
#include <mutex>

/// The comments of one room, for as long as it lives. The viewer's own come back from the service like any other.
class LiveChat : public QObject
{
    Q_OBJECT

public:
    LiveChat(const QString &uidStr, const QString &topic);
    ~LiveChat() override;

    /// The student's id; for a guest one that is made up.
    static QString viewerId();

    /// "nick:text"; empty for a payload that is not to be shown.
    static QString displayLine(QByteArrayView payload);

    void didSendText(const QString &comment);

signals:
    void subscribed();
    void received(const QString &line, bool isOwn);
    void disconnected();

private:
    void addMessage(QByteArrayView payload);
    void deliver();

    std::mutex mutex;
    QStringList waiting; // for the window's thread; in a flood the newest
    QStringList own;     // on their way to the service and back
    std::unique_ptr<BrokerLink> link;
};
