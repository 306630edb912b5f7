#pragma once

#include "messaging/message/CPReceipt.h"
#include "messaging/people/CPBuddy.h"
#include "messaging/people/CPGroup.h"
#include "messaging/store/ConversationRow.h"

#include <QVariantMap>

#include <functional>

/// The one store in which earlier versions of the engine kept all accounts, to be emptied into the present ones. One
/// that is damaged is set aside and counts as absent. Any thread may call; one operation runs at a time.
namespace CPOldDBManager {

/// Puts what was found into its new place, and says whether it is safe there. Not asked when nothing was found.
template <typename T>
using Keeper = std::function<bool(const QList<T> &)>;

[[nodiscard]] bool existsOldDB();
/// Only when it holds no contact, group, conversation or message any more.
bool deleteOldDB();

/// The account's records are deleted once they are kept, also those that mean nothing. False when they are still there.
[[nodiscard]] bool loadAndDeleteAllBuddysWithAccount(const QString &account, const Keeper<CPBuddy> &keep);
[[nodiscard]] bool loadAndDeleteAllGroupsWithAccount(const QString &account, const Keeper<CPGroupPtr> &keep);
[[nodiscard]] bool loadAndDeleteAllConversationsWithAccount(const QString &account,
                                                            const Keeper<ConversationRow> &keep);
[[nodiscard]] bool loadAndDeleteAllMessagesWithAccount(const QString &account, const Keeper<CPMessagePtr> &keep);
[[nodiscard]] bool loadAndDeleteAllReceiptReqsWithAccount(const QString &account, const Keeper<CPReceipt> &keep);
[[nodiscard]] bool loadAndDeleteAllReceiptRespsWithAccount(const QString &account, const Keeper<CPReceipt> &keep);
[[nodiscard]] bool loadAndDeleteIgnoredGroupIdsWithAccount(const QString &account, const Keeper<QString> &keep);

bool deleteAllBuddysWithAccount(const QString &account);
bool deleteAllGroupsWithAccount(const QString &account);
bool deleteIgnoredGroupIdsWithAccount(const QString &account);

/// Who signed in last, and the settings; empty when there are none.
QVariantMap loadLoginInfo();
QVariantMap loadConfigInfo();

}
