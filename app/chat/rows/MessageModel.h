#pragma once

#include "messaging/message/CPMessage.h"
#include "platform/ui/TextStyle.h"

/// What a row of the chat shows of one message. What changes while the row is there, such as the state of the sending
/// and the places of the files, is read through to the message. Pictures are not kept here but in `thumbnails`.
struct MessageModel {
    CPMessageDeliveryState status() const { return message->deliveryState(); }
    QString messageId() const { return message->messageId(); }

    /// The first body, its file and its small picture; those are empty for kinds without one.
    CPMessageBody messageBody() const { return message->messageBodies().value(0); }
    CPChatFile file() const;
    CPChatImage thumbnail() const;

    /// Whether its row has a name above the bubble.
    bool isNamed() const { return messageType != CPMessageType::Chat && !isSender; }

    CPMessagePtr message;
    CPMessageBodyType type = CPMessageBodyType::Text;
    CPMessageType messageType = CPMessageType::Chat;
    bool isSender = false;
    QString username;

    /// These two are the chat screen's to fill.
    QString nickName;
    QString headImageURL;

    /// A text with its emoji, or the address of a place.
    QString content;
    /// What a text bubble shows; for a kind without a bubble of its own, a word on that.
    QList<TextRun> runs;

    /// Of the text as it is set, of the picture or of the video.
    QSizeF size{0, 0};

    /// Of a voice message, in seconds.
    qint64 time = 0;
    bool isPlaying = false;
    bool isPlayed = false;

    CPLocationMessageBody location;
};

using MessageModelPtr = std::shared_ptr<MessageModel>;

namespace MessageModelManager {

/// It measures text and may write to the store: not for the window's thread.
MessageModelPtr modelWithMessage(const CPMessagePtr &message);

}
