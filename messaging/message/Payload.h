#pragma once

#include "messaging/message/CPChatCryptor.h"

/// The text that a message travels as: a JSON object with "from", "to", "bodies" and "ext". It is enciphered when the
/// message requires it, and empty when that fails. The sender may go by another name in a group.
[[nodiscard]] QString payloadOf(const CPMessage &message, const QString &from, ICPChatCryptor &cryptor);

/// The message in the JSON of a payload that came in; null when there is none. Its files get a place in the chatter's
/// folder and wait to be downloaded. Id, time and flags are the stanza's to tell, and so is who sent it: the names in a
/// payload are only the sender's word.
[[nodiscard]] CPMessagePtr messageFromPayload(const QString &json, CPMessageType type);
