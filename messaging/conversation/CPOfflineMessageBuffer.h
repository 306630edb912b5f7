#pragma once

#include "messaging/message/CPMessage.h"

#include <QTimer>

#include <atomic>

/// Gathers the messages that arrived while the user was away and reports them in batches: one after each period in
/// which some came, until a period brings none or the first ordinary message ends the phase. A login has one such
/// phase; the buffer begins anew only when it is reset. Any thread may call; the work is done, in order, on the
/// thread of the buffer.
class CPOfflineMessageBuffer : public QObject
{
    Q_OBJECT

public:
    enum Status { NotStarted, Receiving, Finished };

    CPOfflineMessageBuffer();

    Status offlineMessageStatus() const { return status; }

    /// The length of a period. One that a chat-room message begins takes a second.
    int offlineMessageCacheSeconds() const { return seconds; }
    void setOfflineMessageCacheSeconds(int period) { seconds = period; }

    void startReceiveOfflineMessage(const CPMessagePtr &message, bool isCmd);
    void manualFinishedReceiveOfflineMessage();
    /// What comes after a break of the line is told at once, also when the login has brought nothing.
    void didReconnect();
    void clearOfflineMessagesForChatter(const ConversationId &chatter);
    void resetOfflineMessageBuffer();

signals:
    void willReceiveOfflineMessages();
    void didReceiveOfflineMessages(const QList<CPMessagePtr> &messages);
    void didReceiveOfflineCmdMessages(const QList<CPMessagePtr> &messages);
    void didUnreadMessagesCountChanged();
    void didFinishedReceiveOfflineMessages();
    void didFinishedReceiveOfflineCmdMessages();

private:
    void post(auto work) { QMetaObject::invokeMethod(this, work, Qt::QueuedConnection); }
    void endPeriod();
    bool reportBatch();
    void finish();

    std::atomic<int> seconds = 3;
    std::atomic<Status> status = NotStarted;

    // Everything below is used on the thread of the buffer only.
    QList<CPMessagePtr> messages;
    QList<CPMessagePtr> commands;
    QTimer period{this};
};
