#pragma once

#include "messaging/message/CPMessageBody.h"
#include "messaging/util/Shared.h"

#include <QJsonObject>

#include <memory>

enum class CPMessageType { Chat, GroupChat, ChatRoom };

enum class CPMessageDeliveryState { Pending, Delivering, Delivered, Failed };

/// One chat message. Screens, the send and receive roads and the store hold the same object, each on a thread of its
/// own: any of them may read a field, message->isRead(), and write it, message->isRead = true.
class CPMessage
{
public:
    /// A new message of the signed-in account, with an id and a time of its own.
    CPMessage(const QString &receiver, const CPMessageBodies &bodies);

    /// A message that came in or was stored. Its other fields follow.
    CPMessage(const QString &messageId, const QString &sender, const QString &receiver, const CPMessageBodies &bodies);

    /// For a received group or chat-room message the sender is the group; groupSenderName is the member who wrote it.
    SharedName from;
    SharedName to;
    Shared<QString> messageId;
    /// The peer account, group or chat room whose conversation the message belongs to.
    Shared<QString> conversationChatter;
    Shared<QString> groupSenderName;
    Shared<CPMessageType> messageType;
    Shared<CPMessageDeliveryState> deliveryState;
    /// Milliseconds since 1970.
    Shared<qint64> timestamp;

    Shared<CPMessageBodies> messageBodies;
    /// The application's own fields; they travel and are stored with the message.
    Shared<QJsonObject> ext;

    /// The payload is to be enciphered when sent; it came enciphered.
    Shared<bool> requireEncryption;
    Shared<bool> isEncryptedOnServer;
    Shared<bool> isRead;
    /// The acknowledgement that the receiver has read or received the message was sent or came in.
    Shared<bool> isReadAcked;
    Shared<bool> isDeliveredAcked;
    Shared<bool> isOfflineMessage;
    Shared<bool> isAnonymous;

    bool isGroup() const { return messageType() != CPMessageType::Chat; }

    /// Moves every download that is in the first state to the second; false when there was none.
    bool changeBodiesDownloadStatus(CPAttachmentDownloadStatus from, CPAttachmentDownloadStatus to);

    /// Writes the application's fields into the stored message.
    bool updateMessageExtToDB() const;
};

using CPMessagePtr = std::shared_ptr<CPMessage>;
