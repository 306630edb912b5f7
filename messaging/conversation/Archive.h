#pragma once

#include "messaging/conversation/CPConversation.h"

#include <QVariantMap>

// Messages and conversations as dictionaries, for an application that keeps them outside the store, as in a property
// list. Neither way touches the store or the pool.

QVariantMap encodeWithCoder(const CPMessage &message);
QVariantMap encodeWithCoder(const CPConversation &conversation);

/// Null when the bodies cannot be read.
[[nodiscard]] CPMessagePtr messageWithCoder(const QVariantMap &archive);
[[nodiscard]] CPConversationPtr conversationWithCoder(const QVariantMap &archive);
