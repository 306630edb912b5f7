#pragma once

#include "messaging/message/CPMessage.h"

/// The messages in memory, one object for each id: a flag that is changed through one holder is seen by every other.
/// A message stays until it is removed; one of another account never gets in. Any thread may call.
namespace CPMessagePool {

/// In the place of an earlier one with the same id.
void addMessageToPool(const CPMessagePtr &message);
CPMessagePtr messageWithMessageId(const QString &id);
void removeMessageWithMessageId(const QString &id);

/// The messages as a page shows them: those that the pool holds already in the place of their fresh copies.
QList<CPMessagePtr> handleMessagesFromDB(const QList<CPMessagePtr> &messages);
/// The same for one message, which may be null.
CPMessagePtr pooled(const CPMessagePtr &message);

QList<CPMessagePtr> allCachedMessages();
void removeAllMessagesForChatter(const ConversationId &chatter);
void markAllMessagesForChatter(const ConversationId &chatter, bool read);
void clearPool();

}
