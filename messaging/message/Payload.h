#pragma once

#include "messaging/message/CPChatCryptor.h"

/// A message as the link to the chat server carries it, and all that the link has to know of messages: the payload,
/// and what stands around it. Its names are those that CPUsernameConverter makes of the addresses.
struct WireMessage {
    QString id = {};
    /// Who the server says it is from: a user, or the group or chat room that hands it out.
    QString from = {};
    QString to = {};
    /// What the writer is called in that group or chat room.
    QString nickname = {};
    CPMessageType type = CPMessageType::Chat;
    qint64 timestamp = 0;

    /// A JSON object with "from", "to", "bodies" and "ext"; in Base64 when it is enciphered.
    QString payload = {};
    bool isEncrypted = false;

    /// One of its two parties goes by the nickname that it has in a group.
    bool isAnonymous = false;
    /// It waited at the server.
    bool isOffline = false;
};

/// The JSON of a payload. The sender may go by another name in a group.
[[nodiscard]] QString messageToRawString(const CPMessage &message, const QString &sender);

/// Enciphers the payload when the message requires it; nothing when that fails.
[[nodiscard]] std::optional<WireMessage> serializeChat(const CPMessage &message, const QString &sender,
                                                       ICPChatCryptor &cryptor);

/// The message that came in for the signed-in account; null when the payload holds none. Its files get a place in the
/// chatter's folder and wait to be downloaded. The names in a payload are only the sender's word, so they never decide
/// whose message it is.
[[nodiscard]] CPMessagePtr deserializeChat(const WireMessage &wire, ICPChatCryptor &cryptor);

/// The body of a picture, video, voice or file that came some other way than in a payload, as in a message's ext.
/// Its "type" may be missing, and "width" and "height" may stand for its "size". Nothing without a chatter or a "url".
std::optional<CPImageMessageBody> imageMessageBodyFromBodyDict(const QJsonObject &object, const QString &chatter);
std::optional<CPVideoMessageBody> videoMessageBodyFromBodyDict(const QJsonObject &object, const QString &chatter);
std::optional<CPVoiceMessageBody> voiceMessageBodyFromBodyDict(const QJsonObject &object, const QString &chatter);
std::optional<CPFileMessageBody> fileMessageBodyFromBodyDict(const QJsonObject &object, const QString &chatter);
