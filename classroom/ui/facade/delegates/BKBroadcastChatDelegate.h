#pragma once

#include "classroom/ui/facade/records/BKChatMessage.h"
#include "classroom/ui/facade/records/BKUserInfo.h"

#include <QObject>

/// What others write in the room's chat.
class BKBroadcastChatDelegate : public QObject
{
    Q_OBJECT

signals:
    void didReceiveChatModuleInitResult(bool ready);
    void didReceivePublicMessage(const BKChatMessage &message, const BKUserInfo &fromUser);
    void didReceivePanelistMessage(const BKChatMessage &message, const BKUserInfo &fromUser);
    void didReceivePrivateMessage(const BKChatMessage &message, const BKUserInfo &fromUser);
    /// Whether the own user may write.
    void didSetChattingEnabled(bool enabled);
};
