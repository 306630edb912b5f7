// The messaging engine's store against the bare SQLite C interface on a file of the same schema: messages stored one by
// one and in a burst, and the conversation list, a page and a search in stores of 50,000 and a million messages.
// The aims: storing at a speed of 0.77 of bare or more; the list and the page under 20 ms, however much is stored.

#include "bench/compare.h"

#include "messaging/Chirpa.h"
#include "messaging/config/CPConfigManager.h"
#include "messaging/config/DirectoryUtils.h"
#include "messaging/conversation/Conversations.h"
#include "messaging/message/CPMessagePool.h"
#include "messaging/store/DXDBManager.h"
#include "messaging/store/Schema.h"
#include "platform/base/Folders.h"

#include <QCoreApplication>
#include <QTemporaryDir>

#include <string>

namespace {

// Times the engine's store against prepared SQLite statements. storing() has the engine and Bare
// write to separate files with the same tables; reading() fills a store through the engine and
// lets both read that one file. The engine is reached through shared instances that work on the
// current account, so open() comes before their use. The same numbering of messages on both sides,
// by id, time and chatter, keeps the rows comparable.
constexpr int chatters = 1'000;
constexpr int burst = 10'000;
constexpr char text[] = "See you tomorrow at school, bring the book";

class Bare
{
public:
    // The file and its tables must exist already: these flags do not create a file, and the
    // insertion can only be prepared when MessageV1 is there with 16 columns. NOMUTEX leaves out
    // the connection's lock, so one thread at a time may use this object.
    explicit Bare(const QString &path)
    {
        sqlite3_open_v2(path.toUtf8(), &connection, SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX, nullptr);
        run("PRAGMA journal_mode=WAL");
        // With a write-ahead log this syncs at checkpoints and not at every commit, so that single
        // insertions are not mostly waiting for the disk.
        run("PRAGMA synchronous=NORMAL");
        insertion = prepare("INSERT INTO MessageV1 VALUES (?,?,?,?,?,?,?,?,?,?,?,?,?,?,?,?)");
    }

    void run(const char *sql) { sqlite3_exec(connection, sql, nullptr, nullptr, nullptr); }

    sqlite3_stmt *prepare(const char *sql)
    {
        sqlite3_stmt *statement = nullptr;
        sqlite3_prepare_v2(connection, sql, -1, &statement, nullptr);
        return statement;
    }

    void insert(qint64 number)
    {
        // The number serves as id and as time, and its remainder chooses the chatter: 2,007
        // becomes message 2007 of friend7.
        const std::string chatter = "friend" + std::to_string(number % chatters), id = std::to_string(number);
        const std::string bodies = R"([{"messageBodyType":1,"text":")" + std::string(text) + "\"}]";
        int column = 0;
        // SQLite counts parameters from 1, hence ++column before each use. The strings in this
        // list are gone after the loop, so SQLite has to copy them; bodies lives until the step is
        // done and is bound without a copy.
        for (const std::string &value : {id, chatter, chatter, std::string("alice")})
            sqlite3_bind_text(insertion, ++column, value.data(), int(value.size()), SQLITE_TRANSIENT);
        sqlite3_bind_int(insertion, ++column, 0);
        sqlite3_bind_text(insertion, ++column, "", 0, SQLITE_STATIC);
        for (int i = 0; i < 3; ++i)
            sqlite3_bind_int(insertion, ++column, 0);
        sqlite3_bind_text(insertion, ++column, bodies.data(), int(bodies.size()), SQLITE_STATIC);
        sqlite3_bind_text(insertion, ++column, "", 0, SQLITE_STATIC);
        sqlite3_bind_int64(insertion, ++column, number);
        for (int i = 0; i < 4; ++i)
            sqlite3_bind_int(insertion, ++column, 0);
        sqlite3_step(insertion);
        sqlite3_reset(insertion);
    }

    /// Every column of every row.
    void read(sqlite3_stmt *statement)
    {
        // Asking for each value as text makes SQLite unpack the whole row, which stepping alone
        // would not.
        while (sqlite3_step(statement) == SQLITE_ROW) {
            for (int column = 0; column < sqlite3_column_count(statement); ++column)
                sqlite3_column_text(statement, column);
        }
        // Bound values survive the reset, so a statement can be read again with the same
        // parameters.
        sqlite3_reset(statement);
    }

private:
    sqlite3 *connection = nullptr;
    sqlite3_stmt *insertion = nullptr;
};

DXDBManager &store() { return DXDBManager::sharedInstance(); }

QString open(const QString &account)
{
    CPConfigManager::shareManager().loginInfo = {account, {}, {}};
    if (const auto error = store().openChirpaDatabaseWithAccount(account))
        qFatal("%s", qPrintable(error->description));
    return DirectoryUtils::storeDir() + "/" + account + ".db";
}

QList<CPMessagePtr> received(qint64 from, qint64 count)
{
    QList<CPMessagePtr> messages;
    // Follows the numbering of Bare::insert(): message 12,345 belongs to friend345 and has the
    // time 12345.
    for (qint64 i = from; i < from + count; ++i) {
        const QString chatter = QString("friend%1").arg(i % chatters);
        messages << std::make_shared<CPMessage>(QString::number(i), chatter, "alice",
                                                CPMessageBodies{CPTextMessageBody(text)});
        messages.last()->conversationChatter = chatter;
        messages.last()->timestamp = i;
    }
    return messages;
}

void storing()
{
    open("alice");
    SqliteDatabase other(DirectoryUtils::storeDir() + "/bare.db");
    if (!schema::createTables(other, QDir()))
        qFatal("%s", qPrintable(other.errorText()));
    Bare bare(DirectoryUtils::storeDir() + "/bare.db");

    // The same messages come again under new ids.
    const QList<CPMessagePtr> messages = received(0, burst);
    // Shared by all three comparisons and never set back, so that no id comes twice however often
    // a side is run.
    qint64 ours = 0, others = 0;
    compare(
        "10,000 messages one by one",
        [&] {
            for (const CPMessagePtr &message : messages) {
                message->messageId = QString::number(ours++);
                store().messages.insertMessage(message, message->conversationChatter(), "alice");
            }
        },
        [&] {
            for (int i = 0; i < burst; ++i)
                bare.insert(others++);
        });
    compare(
        "  the same through their conversations",
        [&] {
            for (const CPMessagePtr &message : messages) {
                message->messageId = QString::number(ours++);
                Conversations::sharedInstance().insertMessageToDB(message, true);
            }
        },
        [&] {
            for (int i = 0; i < burst; ++i)
                bare.insert(others++);
        });
    compare(
        "10,000 messages in a burst",
        [&] {
            for (const CPMessagePtr &message : messages)
                message->messageId = QString::number(ours++);
            store().messages.insertMessages(messages, "alice");
        },
        [&] {
            // One transaction for the whole burst. In the loops above each insertion is a
            // transaction of its own and pays for its own commit.
            bare.run("BEGIN");
            for (int i = 0; i < burst; ++i)
                bare.insert(others++);
            bare.run("COMMIT");
        });
}

void reading(qint64 count)
{
    const QString account = QString::number(count);
    const QString path = open(account);
    QList<ConversationRow> conversations;
    for (int i = 0; i < chatters; ++i)
        conversations << ConversationRow{QString("friend%1").arg(i)};
    store().conversations.insertConversations(conversations, account);
    // Goes burst by burst, so that a million message objects never exist at once. The count has to
    // be a multiple of 10,000, or the last burst would store too many.
    for (qint64 i = 0; i < count; i += burst)
        store().messages.insertMessages(received(i, burst), account);
    // Each chatter has written ten times since they were last read.
    SqliteDatabase(path).run("UPDATE MessageV1 SET isRead=1 WHERE mtimestamp<?", count - 10 * chatters);

    std::printf("of %lld messages:\n", count);
    Bare bare(path);
    // Gets the newest message and the unread count of each conversation in one statement. With
    // 50,000 messages those before the time 40,000 were marked as read, which leaves ten for each
    // chatter.
    sqlite3_stmt *list = bare.prepare(
        "SELECT *,(SELECT COUNT(*) FROM MessageV1 WHERE conversationChatter=chatter AND isGroup=0 AND isRead=0)"
        " FROM Conversation"
        " JOIN MessageV1 ON MessageV1.rowid=(SELECT rowid FROM MessageV1 WHERE conversationChatter=chatter"
        " AND isGroup=0 ORDER BY mtimestamp DESC LIMIT 1)");
    compare(
        "  the list of 1,000 conversations",
        [&] {
            // Without emptying the pool and the conversations, a later run could find the objects
            // of the one before instead of reading the database.
            CPMessagePool::clearPool();
            Conversations::sharedInstance().clear();
            Conversations::sharedInstance().loadAllConversationsFromDatabase();
        },
        [&] { bare.read(list); });

    sqlite3_stmt *page = bare.prepare("SELECT * FROM MessageV1 WHERE conversationChatter='friend7' AND isGroup=0"
                                      " AND mtimestamp<?"
                                      " ORDER BY mtimestamp DESC LIMIT 20");
    // Bound once for all runs. With 50,000 messages the limit is 25,000: the newest message of
    // friend7 below it is 24,007, and a page of 20 reaches back in steps of 1,000 to 5,007.
    sqlite3_bind_int64(page, 1, count / 2);
    const CPConversationPtr conversation = Conversations::sharedInstance().conversationForChatter("friend7");
    compare(
        "  a page of 20 from the middle", [&] { conversation->loadNumbersOfMessages(20, count / 2); },
        [&] { bare.read(page); });

    // No stored text contains the word, and a pattern that begins with a wildcard cannot be looked
    // up in an ordinary index, so every message is gone through.
    sqlite3_stmt *search = bare.prepare("SELECT * FROM MessageV1 WHERE messageBodies LIKE '%homework%'");
    compare(
        "  a search in all conversations", [&] { store().messages.searchMessagesWithCriteria("homework"); },
        [&] { bare.read(search); });
    search = bare.prepare("SELECT * FROM MessageV1 WHERE conversationChatter='friend7'"
                          " AND messageBodies LIKE '%homework%'");
    compare(
        "  a search in one conversation", [&] { store().messages.searchMessagesWithCriteria("homework", "friend7"); },
        [&] { bare.read(search); });
}

}

int main(int argc, char **argv)
{
    const QCoreApplication application(argc, argv);
    const QTemporaryDir home;
    folders::setRoot(home.path());
    // As the application does, so that what the log costs is measured too.
    Chirpa::sharedInstance().registerSDKWithAppKey("org#app", {}, {{"CHIRPA_CONFIG_ENABLECONSOLELOGGER", true}});
    storing();
    reading(50'000);
    reading(1'000'000);
    store().closeChirpaDatabase();
}
