#pragma once

#include "messaging/message/CPMessage.h"
#include "platform/ui/screens/Alert.h"

#include <QDeadlineTimer>

/// Tells the student what the messaging engine reports outside a chat: with a sound while the window is seen, else
/// with a notification; with hints and alerts; and with the unread count beside the application's name.
class MessageAlerts : public QObject
{
    Q_OBJECT

public:
    explicit MessageAlerts(QObject *parent);

signals:
    /// The student has tapped a notification. One that is about no message has no chatter.
    void didReceiveLocalNotification(const QString &chatter, CPMessageType type);

private:
    void followMessages();
    void followPeople();
    void followAccount();
    void didReceiveMessage(const CPMessagePtr &message);
    void didRemovedFromServer();
    void playSoundAndVibration();
    void notify(const QString &body, const CPMessagePtr &message = nullptr);

    QDeadlineTimer silence;
    LatestAlert notSignedIn; // to messaging; until the student is
};
