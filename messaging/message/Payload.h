#pragma once

#include "messaging/message/CPChatCryptor.h"

/// The text that a message travels as: a JSON object with "from", "to", "bodies" and "ext". It is enciphered when the
/// message requires it, and empty when that fails. The sender may go by another name in a group.
[[nodiscard]] QString payloadOf(const CPMessage &message, const QString &from, ICPChatCryptor &cryptor);

/// The message in the JSON of a payload that came in; null when there is none. Its files get a place in the chatter's
/// folder and wait to be downloaded. Id, time and flags are the stanza's to tell, and so is who sent it: the names in a
/// payload are only the sender's word.
[[nodiscard]] CPMessagePtr messageFromPayload(const QString &json, CPMessageType type);

/// The body of a picture, video, voice or file that came some other way than in a payload, as in a message's ext.
/// Its "type" may be missing, and "width" and "height" may stand for its "size". Nothing without a chatter or a "url".
[[nodiscard]] std::optional<CPMessageBody> messageBodyFromBodyDict(CPMessageBodyType kind, QJsonObject object,
                                                                   const QString &chatter);
