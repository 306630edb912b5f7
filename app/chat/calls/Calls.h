#pragma once

#include "app/session/Notifications.h"
#include "messaging/calls/CPCallManager.h"
#include "platform/ui/screens/Alert.h"

/// Places the calls that chats ask for and shows those that come in, one at a time.
class Calls : public QObject
{
    Q_OBJECT

public:
    explicit Calls(QObject *parent);

private:
    void callOutWithChatter(const QString &chatter, Notifications::Call type);
    void callSessionStatusChanged(const CPCallSession &session);
    bool canTalk(CPCallType type);
    void refuse(const CPCallSession &session, CPCallReason reason);
    void show(const CPCallSession &session, bool isIncoming);

    CPCallManager &manager;
    QString latest; // the id of the call that was shown last
    bool isShown = false;
    LatestAlert notice;
};
