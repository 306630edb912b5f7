#pragma once

#include "messaging/message/CPMessage.h"

/// Only one that waits in the store is a DeliveryResponse; a Response there says that the message was read.
enum class CPReceiptType { Request, Response, DeliveryResponse };

/// Tells a message's sender that it was received or read.
struct CPReceipt {
    CPReceipt() = default;

    /// Back to the sender of the message.
    CPReceipt(const CPMessage &message, CPReceiptType type)
        : chatId(message.messageId()), from(message.to()), to(message.from()), type(type),
          isAnonymous(message.isAnonymous()), conversationChatter(message.conversationChatter())
    {
    }

    /// The message that the receipt is about.
    QString chatId;
    QString from;
    QString to;
    qint64 timestamp = 0;
    CPReceiptType type = CPReceiptType::Request;
    bool isGroup = false;
    bool isAnonymous = false;
    /// Not stored.
    QString conversationChatter;

    ConversationId conversationId() const
    {
        return {conversationChatter, isGroup ? CPConversationType::GroupChat : CPConversationType::Chat};
    }
};
