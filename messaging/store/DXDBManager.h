#pragma once

#include "messaging/base/CPError.h"
#include "messaging/store/AskedTable.h"
#include "messaging/store/ChatroomTable.h"
#include "messaging/store/ConversationTable.h"
#include "messaging/store/GroupTable.h"
#include "messaging/store/MessageTable.h"
#include "messaging/store/PeopleTable.h"
#include "messaging/store/ProfileTable.h"
#include "messaging/store/ReceiptTable.h"

#include <QObject>

#include <optional>

/// The engine's local store: one database file for each account that has signed in, of which one is open at a time.
/// Its tables answer from any thread; while nothing is open they find and change nothing.
class DXDBManager : public QObject
{
    Q_OBJECT

    // Before the tables, which hold on to it.
    StoreQueue queue;

public:
    static DXDBManager &sharedInstance();

    /// Opens the account's store and creates it when there is none. A damaged one is set aside and reported, so that
    /// the next time starts afresh; one that cannot be opened for another reason is left as it is.
    [[nodiscard]] static std::optional<CPError> openChirpaDatabaseWithAccount(const QString &account);
    static void closeChirpaDatabase();

    /// The account whose store is open, in lower case; null while there is none.
    QString loginAccount() const { return queue.loginAccount(); }

    /// The open file and the version of its tables; empty and 0 while there is none.
    QString dbPath() { return queue.turn().path(); }
    qint64 dbVersion() { return queue.turn().number("PRAGMA user_version"); }

    /// The tables answer only that something failed; this tells a person why the last thing did, as on a full disk.
    /// Nothing when that was a row which is there already, or when nothing has failed since the store was opened.
    std::optional<CPError> lastError();

    /// Adds the conversations and messages of another store that are not in the open one. What is there stays.
    bool importBackupDatabase(const QString &path);

    /// The messages of another store; none when it cannot be read.
    static QList<CPMessagePtr> allMessageForDatabase(const QString &path);

    ConversationTable conversations{queue};
    MessageTable messages{queue};
    GroupTable groups{queue};
    ChatroomTable chatrooms{queue};
    ReceiptTable receipts{queue};
    AskedTable asked{queue};
    ProfileTable profiles{queue};
    BuddyTable buddies{queue};
    RobotTable robots{queue};

signals:
    /// On the thread that closed it.
    void didClose();

private:
    DXDBManager() = default;
    /// Answers why it could not.
    const CPErrorKind *open(const QString &account);
};
