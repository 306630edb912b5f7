#pragma once

#include "messaging/base/CPError.h"
#include "messaging/chat/CPChatProgressAdapter.h"
#include "messaging/message/CPChatCryptor.h"

#include <stop_token>

/// The files of a message that is to be sent.
namespace uploads {

/// Moves them from where they were made into the folder of the receiver. One that cannot be moved keeps its path.
void adjustMessageDirectoryForSendMessage(CPMessage &message);

/// Brings them to the file server, enciphered if the message requires it, and notes in the bodies where they lie.
/// Waits, and ends with the first that fails, or when the message is deleted.
[[nodiscard]] CPOutcome uploadMessage(const CPMessagePtr &message, const CPChatProgress &progress,
                                      ICPChatCryptor &cryptor, const std::stop_token &cancel);

}
