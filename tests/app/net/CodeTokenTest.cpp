#include "app/net/CodeToken.h"
#include "app/common/VUDFileHelper.h"
#include "tests/app/net/NetTest.h"

#include <QJsonObject>

namespace {

Reply sent(const char *token) { return Reply(QJsonObject{{"results", QJsonObject{{"verify_token", token}}}}); }

Reply lost()
{
    Reply reply(Reply::Failure::TimedOut);
    reply.isLost = true;
    return reply;
}

struct CodeTokenTest : NetTest {
    CodeTokenTest() { token.forget(); }

    CodeToken token{"code_of_a_test"};
};

TEST_F(CodeTokenTest, BelongsToTheCodeThatWasSentLast)
{
    const Completion hanging = token.keptFor({}), first = token.keptFor({}), second = token.keptFor({}),
                     third = token.keptFor({});
    first(sent("1"));
    EXPECT_EQ(token.value(), "1");
    third(Reply(QJsonObject{{"err_no", 1000}}));
    EXPECT_EQ(token.value(), "1") << "a refusal sends nothing";
    EXPECT_TRUE(token.isAwaited());
    second(sent("2"));
    EXPECT_FALSE(token.isAwaited());
    hanging(sent("0"));
    first(lost());
    first(sent("1"));
    EXPECT_EQ(token.value(), "2") << "late";
    token.keptFor({})(lost());
    EXPECT_TRUE(token.exists() && token.value().isEmpty());
}

TEST_F(CodeTokenTest, GoesWithItsCodeAndItsStudent)
{
    settings().set(keys::uid, "10001");
    const Completion before = token.keptFor({});
    token.forget();
    before(sent("1"));
    EXPECT_FALSE(token.exists()) << "the code was used";
    const Completion ofAnother = token.keptFor({});
    settings().set(keys::uid, "10002");
    ofAnother(sent("1"));
    EXPECT_FALSE(token.exists());
    settings().remove(keys::uid);
}

}
