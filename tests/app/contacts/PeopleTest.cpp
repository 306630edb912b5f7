#include "app/session/People.h"
#include "app/chat/tab/ChatListViewController.h"
#include "app/contacts/groups/ContactSelectionViewController.h"
#include "app/session/Notifications.h"
#include "messaging/message/CPMessage.h"
#include "tests/app/contacts/ContactsTest.h"

namespace {

const QString myfriends = "/student/personal/myfriends", friendinfo = "/student/personal/friendinfo";

// The student calls stu10004 同桌; her own name is 许小满.
class PeopleTest : public ContactsTest
{
protected:
    ~PeopleTest() override { chat.conversations.removeAllConversationsWithDeleteMessages(true); }

    // Somebody writes to the student, or in a group.
    void say(const QString &sender, const QString &chatter, CPMessageType type = CPMessageType::Chat)
    {
        const auto message = std::make_shared<CPMessage>(sender + chatter, chatter, "stu10001",
                                                         CPMessageBodies{CPTextMessageBody("交作业")});
        message->messageType = type;
        message->groupSenderName = sender;
        EXPECT_TRUE(chat.conversations.insertMessageToDB(message, true));
    }

    QJsonObject kept(const QString &chatter) const
    {
        const CPConversationPtr conversation = chat.conversations.conversationForChatter(chatter);
        return conversation ? conversation->ext() : QJsonObject();
    }

    // As after a start: nobody has told anything yet.
    void forgetAll() { emit Notifications::instance().studentChanged(); }

    People &people = People::shared();
};

}

TEST_F(PeopleTest, AFriendHasTheStudentsOwnNameForThemOnEveryScreen)
{
    say("stu10004", "stu10004");
    say("stu10004", "3001", CPMessageType::GroupChat);
    const std::function<ViewController *()> screens[] = {
        [] { return new ChatListViewController; },
        [] { return destinations::chat({.chatter = "stu10004"}); },
        [] { return destinations::chat({.chatter = "3001", .conversationType = CPMessageType::GroupChat}); },
        [] { return destinations::groupDetail("3001"); },
    };
    for (const auto &make : screens) {
        open(make());
        ViewController *screen = stack->top();
        const auto names = [&] { return screen->navigationItem().title == "同桌" || findText("同桌", screen); };
        EXPECT_TRUE(waitFor(names, patience)) << screen->metaObject()->className();
        EXPECT_FALSE(findText("许小满"));
        stack->pop();
    }
}

TEST_F(PeopleTest, ANewNameAndPictureReachTheOpenChatAndAreKeptForAStartWithoutTheService)
{
    open(destinations::chat({.chatter = "stu10004"}));
    people.want({"stu10007"}); // with whom there is no conversation
    const QJsonObject buddy{{"user_code", "stu10004"}, {"full_name", "许大满"}, {"picture", "hers"}};
    answer(myfriends, QJsonObject{{"detail", QJsonArray{buddy}}, {"own", QJsonObject{{"head_pic", "mine"}}}});
    people.load();
    EXPECT_TRUE(waitFor([this] { return stack->top()->navigationItem().title == "许大满"; }, patience));
    const QJsonObject told{{"totalname", "许大满"}, {"pic", "hers"}, {"user_code", "stu10004"}, {"mypic", "mine"}};
    EXPECT_TRUE(waitFor([&] { return kept("stu10004") == told; }, patience));
    rest();

    for (const QString &path : {myfriends, friendinfo})
        service.fail(path, service::Failure::cut());
    forgetAll();
    QString name;
    people.withNameOf("stu10004", {&window, [&](const QString &known) { name = known; }});
    EXPECT_EQ(name, "许大满") << "a call does not ring for as long as the service may take";
    for (int answers = 0; answers < 2; ++answers, rest()) {
        EXPECT_EQ(people.nameOf("stu10004"), "许大满");
        EXPECT_EQ(people.pictureOf("stu10004"), "hers");
        EXPECT_EQ(people.nameOf("stu10007"), "周子墨");
    }
}

TEST_F(PeopleTest, ANoteNameEndsWithTheFriendshipAndWhoseNameDidNotComeIsAskedForWithTheNextList)
{
    service.failOnce(friendinfo, service::Failure::cut());
    people.want({"stu10007"});
    rest();
    EXPECT_EQ(people.nameOf("stu10007"), "stu10007");
    const QJsonObject last{{"user_code", "stu10005"}, {"full_name", "苏晴"}, {"note_name", "晴儿"}};
    answer(myfriends, QJsonObject{{"detail", QJsonArray{last}}});
    people.load();
    rest();
    EXPECT_EQ(people.nameOf("stu10007"), "周子墨");
    EXPECT_EQ(people.nameOf("stu10004"), "许小满");

    people.remove("stu10005");
    EXPECT_EQ(people.nameOf("stu10005"), "晴儿") << "as the student is told of the end";
    answer(myfriends, QJsonObject{{"detail", QJsonArray()}});
    people.load();
    rest();
    EXPECT_EQ(people.nameOf("stu10005"), "苏晴");
}

TEST_F(PeopleTest, AMaskInAnAnonymousGroupIsNobodyWhomTheStudentKnows)
{
    const CPGroupPtr group = CPGroup::groupWithId("9001");
    group->info.change([](CPGroupInfo &info) { info.groupSetting.groupStyle = CPGroupStyle::Anonymous; });
    say("stu10004", "9001", CPMessageType::GroupChat);
    open(destinations::chat({.chatter = "9001", .conversationType = CPMessageType::GroupChat}));
    EXPECT_TRUE(sees("stu10004") && !findText("同桌"));
}

TEST_F(PeopleTest, WhatIsWantedInOneTurnIsAskedInOneRequestAndOnce)
{
    service.forgetRequests();
    QString told;
    people.want({"stu10007", "stu10004"});
    people.withNameOf("stu10008", {&window, [&](const QString &name) { told = name; }});
    EXPECT_EQ(people.nameOf("stu10007"), "") << "an account name would be replaced in a moment";
    rest();
    people.want({"stu10007"});
    rest();
    ASSERT_EQ(service.requests(friendinfo).size(), 1);
    EXPECT_EQ(service.requests(friendinfo)[0]["f_user_code"], "stu10007,stu10008");
    EXPECT_EQ(told, "沈安");
    EXPECT_EQ(people.nameOf("stu10007"), "周子墨");
    EXPECT_TRUE(people.pictureOf("stu10007").endsWith(".png"));
}

TEST_F(PeopleTest, NoListWaitsForNamesThatDoNotCome)
{
    service.fail(friendinfo, service::Failure::silence());
    ASSERT_FALSE(engine.contacts.blockBuddy("stu10004", CPRelationship::Both));
    people.want({"stu10007"});
    ASSERT_TRUE(waitFor([this] { return !service.requests(friendinfo).isEmpty(); }, patience));
    EXPECT_EQ(people.nameOf("stu10009"), "stu10009") << "whom nobody asks about";
    stack->push(new ContactSelectionViewController);
    EXPECT_TRUE(waitFor([] { return findText("苏晴"); }, 1000));
    stack->pop();
    EXPECT_EQ(people.nameOf("stu10007"), "");

    ASSERT_FALSE(engine.contacts.blockBuddy("stu10008", CPRelationship::Both));
    stack->push(destinations::blockList());
    EXPECT_TRUE(waitFor([] { return findText("同桌") && findText("stu10008"); }, patience));
    stack->pop();
    for (const char *blocked : {"stu10004", "stu10008"})
        ASSERT_FALSE(engine.contacts.unblockBuddy(blocked));
}

TEST_F(PeopleTest, AQuestionThatHangsHoldsUpNoOtherNorTheService)
{
    people.load();
    rest();
    forgetAll();
    service.failOnce(friendinfo, service::Failure::silence());
    people.want({"stu10007"});
    ASSERT_TRUE(waitFor([this] { return !service.requests(friendinfo).isEmpty(); }, patience));
    people.want({"stu10004", "stu10008"});
    EXPECT_TRUE(waitFor([this] { return people.nameOf("stu10008") == "沈安"; }, 10'000));
    EXPECT_EQ(service.requests(friendinfo).last()["f_user_code"], "stu10008") << "the other has a name from last time";

    service.fail(friendinfo, service::Failure::silence());
    for (int stranger = 0; stranger < 4; ++stranger) {
        people.want({"stranger" + QString::number(stranger)});
        QTest::qWait(100);
    }
    EXPECT_EQ(service.requests(friendinfo).size(), 3);
}

TEST_F(PeopleTest, ALateAnswerAboutTheLastStudentsPeopleChangesNothing)
{
    for (const QString &path : {myfriends, friendinfo})
        service.fail(path, service::Failure::slow(300));
    people.load();
    forgetAll();
    people.want({"stu10007"});
    QTest::qWait(100);
    forgetAll();
    rest();
    EXPECT_THAT(people.friends(), IsEmpty());
    EXPECT_EQ(people.nameOf("stu10007"), "stu10007");
}

TEST_F(PeopleTest, ARequestHasTheNameThatItCameWithUntilTheStudentKnowsBetter)
{
    const QJsonArray requests{QJsonObject{{"id", 10007}, {"user_code", "stu10007"}, {"full_name", "周子墨"}},
                              QJsonObject{{"id", 10004}, {"user_code", "stu10004"}, {"full_name", "许小满"}}};
    answer("/student/personal/willfriends", requests);
    service.fail(friendinfo, service::Failure::cut());
    go({"好友申请"});
    EXPECT_TRUE(findText("周子墨") && findText("同桌") && !findText("许小满"));
}

TEST_F(PeopleTest, AGroupCalledLikeAFriendIsNotTheFriend)
{
    say("stu10007", "stu10005", CPMessageType::GroupChat);
    people.load();
    rest();
    EXPECT_THAT(kept("stu10005"), IsEmpty());
    open(new ChatListViewController);
    EXPECT_FALSE(findText("苏晴"));
}
