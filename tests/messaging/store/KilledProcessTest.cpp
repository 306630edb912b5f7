#include "tests/messaging/store/OpenStore.h"

#include "messaging/conversation/Conversations.h"

#include <csignal>
#include <sys/wait.h>
#include <unistd.h>

namespace {

/// Receives messages in a process of its own, kills it once it has stored as many as asked, and answers how many it
/// says it stored.
int storedBeforeKill(int round, int wanted)
{
    int progress[2];
    if (pipe(progress) != 0)
        return -1;
    const pid_t child = fork();
    if (child == 0) {
        (void)DXDBManager::openChirpaDatabaseWithAccount("alice");
        for (int i = 0; i < 10'000; ++i) {
            const QString id = QString("%1-%2").arg(round).arg(i), sender = QString("friend%1").arg(i % 7);
            if (!Conversations::sharedInstance().insertMessageToDB(message(id, sender, "alice", i), true)
                || write(progress[1], "+", 1) != 1)
                break;
        }
        _exit(0);
    }
    close(progress[1]);
    int stored = 0;
    for (char mark; read(progress[0], &mark, 1) == 1; ++stored) {
        if (stored == wanted)
            kill(child, SIGKILL);
    }
    close(progress[0]);
    int status = 0;
    waitpid(child, &status, 0);
    EXPECT_TRUE(WIFSIGNALED(status)) << "the burst was over before the kill";
    return stored;
}

}

TEST_F(OpenStore, SurvivesAKillInABurstOfMessages)
{
    CPConfigManager::shareManager().loginInfo = {"alice", {}, {}};
    int known = 0;
    for (int round = 0; round < 3; ++round) {
        const int stored = storedBeforeKill(round, 500 + 1500 * round);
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
        // The last one may have been stored without a word.
        EXPECT_GE(messages, known + stored);
        EXPECT_LE(messages, known + stored + 1);
        EXPECT_EQ(unread, messages);
        EXPECT_EQ(store.messages.unreadMessagesCount(), messages);
        known = int(messages);
        signOut();
        CPConfigManager::shareManager().loginInfo = {"alice", {}, {}};

        SqliteDatabase database(file("alice.db"));
        SqliteRows check = database.rows("PRAGMA integrity_check");
        EXPECT_TRUE(check.next() && check.text(0) == "ok");
    }
}
