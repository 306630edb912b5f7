#include "messaging/chat/OlderStore.h"

#include "messaging/chat/ChatCore.h"
#include "messaging/store/CPOldDBManager.h"
#include "messaging/store/DXDBManager.h"
#include "platform/base/UserDefaults.h"

namespace olderstore {
namespace {

using namespace CPOldDBManager;

constexpr char progressKey[] = "chirpa_db_import";

// As the user defaults have them; those belong to the window's thread.
Shared<QStringList> importedAccounts;

void note(const char *name, const QVariant &value)
{
    QVariantMap progress = UserDefaults::standard().value(progressKey).toMap();
    progress[name] = value;
    UserDefaults::standard().set(progressKey, progress);
}

bool takeGroups(const QString &account, const ChatCore &chat)
{
    DXDBManager &store = DXDBManager::sharedInstance();
    const auto keepIds = [&](const auto &ids) {
        return ids.isEmpty() || store.profiles.updateIgnoredGroupIds(ids, account);
    };
    const auto keepGroups = [&](const auto &all) {
        return store.loginAccount() == account && store.groups.insertGroups(all);
    };
    const bool idsAreOld = std::ranges::any_of(chat.extensions(), &ChatExtension::hasFetchedIgnoredGroups);
    const bool groupsAreOld = std::ranges::any_of(chat.extensions(), &ChatExtension::hasFetchedGroups);
    return (idsAreOld ? deleteIgnoredGroupIdsWithAccount(account)
                      : loadAndDeleteIgnoredGroupIdsWithAccount(account, keepIds))
        && (groupsAreOld ? deleteAllGroupsWithAccount(account)
                         : loadAndDeleteAllGroupsWithAccount(account, keepGroups));
}

bool takeConversations(const QString &account)
{
    DXDBManager &store = DXDBManager::sharedInstance();
    const auto keepRows = [&](const auto &rows) { return store.conversations.insertConversations(rows, account); };
    const auto keepReceipts = [&](const auto &all) {
        return store.loginAccount() == account && store.receipts.insertReceipts(all);
    };
    const auto keepMessages = [&](const QList<CPMessagePtr> &all) {
        // What the older version was still sending, nobody is.
        for (const CPMessagePtr &message : all) {
            if (message->from() == account && message->deliveryState() == CPMessageDeliveryState::Delivering)
                message->deliveryState = CPMessageDeliveryState::Failed;
        }
        return store.messages.insertMessages(all, account);
    };
    return loadAndDeleteAllConversationsWithAccount(account, keepRows)
        && loadAndDeleteAllReceiptReqsWithAccount(account, keepReceipts)
        && loadAndDeleteAllReceiptRespsWithAccount(account, keepReceipts)
        && loadAndDeleteAllMessagesWithAccount(account, keepMessages);
}

}

void importConfigInfo()
{
    if (!existsOldDB())
        return;
    const QVariantMap progress = UserDefaults::standard().value(progressKey).toMap();
    importedAccounts = progress["accounts"].toString().split(',', Qt::SkipEmptyParts);
    if (progress["isInfoImport"].toBool())
        return;
    const QVariantMap login = loadLoginInfo();
    settingsfile::updateLoginInfo(
        {login["username"].toString(), login["password"].toString(), login["token"].toString()});
    settingsfile::updateSettingInfo(loadConfigInfo());
    note("isInfoImport", true);
}

bool hasDataOf(const QString &account) { return existsOldDB() && !importedAccounts().contains(account); }

CPOutcome importDataOf(const QString &account, const ChatCore &chat)
{
    if (!takeGroups(account, chat) || !takeConversations(account))
        return DXDBManager::sharedInstance().lastError().value_or(errors::UpgradeDatabaseFailed);
    importedAccounts.change([&](QStringList &accounts) { accounts << account; });
    onMainThread([] { note("accounts", importedAccounts().join(',')); });
    deleteOldDB();
    return {};
}

}
