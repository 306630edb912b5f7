#pragma once

#include "messaging/message/CPMessage.h"

/// What the store knows of a conversation besides the chatter.
struct CPConversationState {
    bool enableUnreadMessagesCountEvent = true;
    QJsonObject ext;
    CPMessagePtr latestMessage;
    qint64 unreadMessagesCount = 0;
};

struct ConversationRow {
    QString chatter;
    CPConversationType type = CPConversationType::Chat;
    CPConversationState state = {};
};
