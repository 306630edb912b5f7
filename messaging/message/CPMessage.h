#pragma once

#include "messaging/base/ConversationId.h"
#include "messaging/base/Shared.h"
#include "messaging/message/CPMessageBody.h"

#include <QJsonObject>

#include <memory>

class CPConversation;

enum class CPMessageDeliveryState { Pending, Delivering, Delivered, Failed };

/// What is ticked off about a message.
enum class CPMessageFlag { Read, ReadAcked, DeliveredAcked };

/// One chat message. Screens, the send and receive roads and the store hold the same object, each on a thread of its
/// own: any of them may read a field, message->isRead(), and write it, message->isRead = true.
class CPMessage : public std::enable_shared_from_this<CPMessage>
{
public:
    /// A new message of the signed-in account, with an id and a time of its own.
    CPMessage(const QString &receiver, const CPMessageBodies &bodies);

    /// The same from another sender; the chatter keeps the case of the receiver.
    CPMessage(const QString &receiver, const QString &sender, const CPMessageBodies &bodies);

    /// A message that came in or was stored. Its other fields follow.
    CPMessage(const QString &messageId, const QString &sender, const QString &receiver, const CPMessageBodies &bodies);

    /// New messages get later times, and so other ids, than this one.
    static void continueAfter(qint64 time);

    /// Whose message it is: no other account's store takes it, since classmates hold messages of the same id.
    /// One that was made while nobody was signed in goes to the first store that it is put into.
    Shared<QString> account;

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
    /// Clocks are wrong, and are set right: what comes later stands later all the same.
    void keepAfter(const std::shared_ptr<CPMessage> &earlier)
    {
        if (earlier)
            timestamp = std::max(timestamp(), earlier->timestamp());
    }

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

    /// Older names of two of the above.
    Shared<bool> &isAcked = isReadAcked, &isDelivered = isDeliveredAcked;

    /// Sets the one of these that the flag names.
    void tick(CPMessageFlag flag, bool on);

    /// Work of one account may end after the next has signed in.
    bool isOfAnotherAccount() const;

    /// Whether any of its bodies is of that kind.
    bool contains(CPMessageBodyType kind) const;

    ConversationId conversationId() const { return {conversationChatter(), messageType()}; }
    bool isGroup() const { return messageType() != CPMessageType::Chat; }
    void setIsGroup(bool isGroup) { messageType = isGroup ? CPMessageType::GroupChat : CPMessageType::Chat; }

    /// Both answer the bodies as they are afterwards. Every body that equals the given one is removed.
    CPMessageBodies addMessageBody(const CPMessageBody &body);
    CPMessageBodies removeMessageBody(const CPMessageBody &body);

    /// A fresh object from the store each time; null when there is none. Defined with the conversations.
    std::shared_ptr<CPConversation> conversation() const;

    /// Moves every download that is in the first state to the second; false when there was none.
    bool changeBodiesDownloadStatusFrom(CPAttachmentDownloadStatus from, CPAttachmentDownloadStatus to);

    /// Each writes one field into the stored message, and makes this the object that everybody gets for the id.
    bool updateMessageDeliveryStateToDB();
    bool updateMessageExtToDB();
    bool updateMessageBodiesToDB();

    /// Fails what is on its way: the sending of an own message, the downloads of another's. False when nothing was.
    bool updateMessageStatusFailedToDB();

    /// JSON for a developer to read. It holds what the message says, so it belongs in no log.
    QString description() const;
};

using CPMessagePtr = std::shared_ptr<CPMessage>;
