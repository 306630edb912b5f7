#pragma once

#include "messaging/message/CPMessage.h"
#include "platform/device/PushClient.h"

class CustomViewController;

/// What becomes of pushes and of the engine's command messages: the page behind a push opens on the home tab, homework
/// is announced, and the screens are told what is new.
class PushHandler : public QObject
{
    Q_OBJECT

public:
    PushHandler();

    /// Registers this device. Once that worked, the service is asked for unread pushes.
    void start();

    /// This device's name in the push network, in hexadecimal digits; empty until it is registered.
    QString MYdeviceToken;

    /// What the student hears of while the window is away waits as a notification. What arrives before the student's
    /// eyes opens at once, or waits behind the bell while that would cover or interrupt something.
    void didReceiveRemoteNotification(const QVariantMap &payload);
    /// Opens its page. One that was tapped may take the place of what the student is at.
    void receiveNotificationDo(const QVariantMap &payload, bool isTapped);

    void didReceiveCmdMessage(const CPMessagePtr &message);

private:
    void createPushMsg();
    void registerLocalNotification(const QString &act);

    PushClient client;
};
