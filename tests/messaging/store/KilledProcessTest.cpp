#include "tests/messaging/store/OpenStore.h"

#include "messaging/conversation/Conversations.h"

#include <csignal>
#include <sys/wait.h>
#include <unistd.h>

namespace {

// Stores the messages from the given number on, which are from one chatter.
bool receive(int round, int first, int count)
{
    const QString sender = QString("friend%1").arg(first % 7);
    QList<CPMessagePtr> batch;
    for (int i = first; i < first + count; ++i)
        batch << message(QString("%1-%2").arg(round).arg(i), sender, "alice", i);
    Conversations &all = Conversations::sharedInstance();
    return count == 1 ? all.insertMessageToDB(batch[0], true) : all.insertMessagesToDB(batch, sender, true);
}

// Receives messages, so many at a time, in a process of its own, kills it once it has stored as many as wanted, and
// answers how many it says it stored.
int storedBeforeKill(int round, int atATime, int wanted)
{
    int progress[2];
    if (pipe(progress) != 0)
        return -1;
    const pid_t child = fork();
    if (child == 0) {
        (void)DXDBManager::openChirpaDatabaseWithAccount("alice");
        for (int i = 0; i < 10'000; i += atATime)
            if (!receive(round, i, atATime) || write(progress[1], "+", 1) != 1)
                _exit(1);
        // Only on a very busy machine does the kill come this late.
        sleep(60);
        _exit(0);
    }
    close(progress[1]);
    int stored = 0;
    for (char mark; read(progress[0], &mark, 1) == 1; stored += atATime)
        if (stored == wanted)
            kill(child, SIGKILL);
    close(progress[0]);
    int status = 0;
    waitpid(child, &status, 0);
    EXPECT_TRUE(WIFSIGNALED(status)) << "a message could not be stored";
    return stored;
}

}

TEST_F(OpenStore, SurvivesAKillInABurstOfMessages)
{
    CPConfigManager::shareManager().loginInfo = {"alice", {}, {}};
    qint64 known = 0;
    for (int round = 0; round < 4; ++round) {
        const int atATime = round % 2 == 0 ? 1 : 250;
        const int stored = storedBeforeKill(round, atATime, 500 + 1000 * round);
        ASSERT_GT(stored, 0);

        ASSERT_FALSE(signIn("alice"));
        qint64 unread = 0, messages = 0;
        const auto conversations = Conversations::sharedInstance().loadAllConversationsFromDatabase();
        for (const CPConversationPtr &conversation : conversations) {
            unread += conversation->unreadMessagesCount();
            for (const CPMessagePtr &message : conversation->loadAllMessages()) {
                ++messages;
                EXPECT_EQ(message->messageBodies().size(), 1);
            }
        }
        // The last ones may have been stored without a word, but only all of them.
        EXPECT_TRUE(messages == known + stored || messages == known + stored + atATime) << messages - known - stored;
        EXPECT_EQ(unread, messages);
        EXPECT_EQ(store.messages.unreadMessagesCount(), messages);
        known = messages;
        signOut();
        CPConfigManager::shareManager().loginInfo = {"alice", {}, {}};

        SqliteDatabase database(file("alice.db"));
        SqliteRows check = database.rows("PRAGMA integrity_check");
        EXPECT_TRUE(check.next() && check.text(0) == "ok");
    }
}
