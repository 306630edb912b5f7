#include "app/session/Notifications.h"
#include "app/session/People.h"
#include "platform/base/Texts.h"
#include "platform/ui/controls/Badge.h"
#include "tests/app/contacts/ContactsTest.h"

using namespace std::chrono_literals;

namespace {

const QString myfriends = "/student/personal/myfriends", delfriends = "/student/personal/delfriends",
              update_name = "/student/personal/update_name", addfriends = "/student/personal/addfriends",
              acceptFriendsAct = "/student/personal/acceptFriendsAct";

class FriendsTest : public ContactsTest
{
protected:
    void listFriends(const QJsonArray &friends)
    {
        answer(myfriends, QJsonObject{{"detail", friends}});
        list()->pulled();
        rest();
    }

    int badge()
    {
        int count = 0;
        for (const Badge *each : stack->screens().first()->findChildren<Badge *>())
            count += each->count();
        return count;
    }

    QString sectionOf(const QString &name)
    {
        return list()->sectionTitle(list()->indexAt(findText(name)->mapTo(list(), QPoint(2, 2)))->section);
    }

    bool isContact(const QString &username) { return engine.contacts.buddyList().contains(CPBuddy{username}); }
    bool hasConversation(const QString &chatter) { return bool(chat.conversations.conversationForChatter(chatter)); }

    const QJsonObject suqing{{"user_code", "stu10005"}, {"friend_id", 10005}, {"nickname", "晴晴"}};
};

}

TEST_F(FriendsTest, AreFiledFoundAndShownUnderOneName)
{
    listFriends(
        {QJsonObject{{"user_code", "a"}, {"nickname", "小米"}, {"full_name", "曾米"}, {"note_name", QJsonValue()}},
         QJsonObject{{"user_code", "a"}, {"nickname", "again"}},
         QJsonObject{{"user_code", "b"}, {"nickname", "Tovani小秘书"}},
         QJsonObject{{"user_code", "c"}, {"nickname", "<b>😀</b>"}},
         QJsonObject{{"user_code", "d"}, {"nickname", QString(300, 'w')}},
         QJsonObject{{"user_code", "e"}, {"nickname", " "}}});
    EXPECT_EQ(sectionOf("曾米"), "Z");
    EXPECT_EQ(sectionOf("<b>😀</b>"), "#");
    EXPECT_EQ(sectionOf("e"), "E");
    EXPECT_FALSE(findText("again") || findText("Tovani小秘书"));
    savePicture(window, "contacts-odd-names");
    listFriends({});
    EXPECT_TRUE(findText("曾米") && !findText("小米"));

    write("秘书");
    EXPECT_TRUE(sees("没有找到相符的结果"));
    write("曾");
    EXPECT_TRUE(sees("曾米"));
    go({"取消"});
    EXPECT_FALSE(findText("取消"));
    write("曾");
    go({"曾米"});
    EXPECT_EQ(stack->screens().size(), 2);
}

TEST_F(FriendsTest, ATapReachesWhoWasFoundWhileNamesCome)
{
    write("同");
    ASSERT_TRUE(sees("同桌"));
    QWidget *found = findText("同桌");
    const QPoint at = found->mapTo(&window, found->rect().center());
    QTest::mousePress(window.windowHandle(), Qt::LeftButton, {}, at);
    emit People::shared().changed();
    QTest::qWait(100); // the search is made anew
    QTest::mouseRelease(window.windowHandle(), Qt::LeftButton, {}, at);
    EXPECT_EQ(stack->screens().size(), 2);
}

TEST_F(FriendsTest, AListThatHasNotComeIsNotCalledEmpty)
{
    const QString none = text("friend.none");
    emit Notifications::instance().studentChanged();
    service.failOnce(myfriends, service::Failure::error(7, "不行"));
    emit Notifications::instance().loadFriendListData();
    EXPECT_FALSE(findText(none));
    EXPECT_TRUE(sees(text("friend.notLoaded")));
    listFriends({});
    EXPECT_TRUE(findText(none));
}

TEST_F(FriendsTest, ALateListDoesNotTakeThePlaceOfANewerOne)
{
    int answers = 0;
    service.serve(myfriends, [&](const auto &) {
        const QJsonObject buddy{{"user_code", "a"}, {"nickname", answers++ == 0 ? "新" : "旧"}};
        return service::json({{"err_no", 0}, {"results", QJsonObject{{"detail", QJsonArray{buddy}}}}});
    });
    service.failOnce(myfriends, service::Failure::slow(2000));
    service.forgetRequests();
    list()->pulled();
    ASSERT_TRUE(waitFor([this] { return !service.requests(myfriends).isEmpty(); }));
    list()->pulled();
    rest();
    EXPECT_EQ(answers, 2);
    EXPECT_TRUE(findText("新") && !findText("旧"));
}

TEST_F(FriendsTest, ANoteNameIsCheckedAndMovesTheFriendOnlyWhenTheServiceTakesIt)
{
    const auto rename = [this](const QString &name) {
        swipe("同桌", "备注");
        write(name);
        go({"确定"});
    };
    list()->scrollToEnd(false);
    const std::pair<QString, QString> refused[] = {
        {"", "备注名不能为空"}, {"12345678901", "备注名不能超过十个字符"}, {"a b", "备注不能为空格"}};
    for (const auto &[name, hint] : refused) {
        rename(name);
        EXPECT_EQ(hints::current(), hint);
    }
    EXPECT_THAT(service.requests(update_name), IsEmpty());

    service.failOnce(update_name, service::Failure::error(7, "不行"));
    rename("张");
    EXPECT_EQ(hints::current(), "不行");
    rename("张234567890");
    list()->scrollToEnd(false);
    ASSERT_TRUE(sees("张234567890"));
    EXPECT_EQ(sectionOf("张234567890"), "Z");
}

TEST_F(FriendsTest, ADeletionTakesFriendContactAndMessagesOnlyWhenTheServiceAgrees)
{
    listFriends({suqing});
    chat.conversations.conversationForChatter("stu10005", CPConversationType::Chat);
    ASSERT_TRUE(hasConversation("stu10005"));
    service.failOnce(delfriends, service::Failure::error(7, "不行"));
    swipe("晴晴", "删除");
    EXPECT_EQ(hints::current(), "不行");
    EXPECT_TRUE(findText("晴晴") && isContact("stu10005") && hasConversation("stu10005"));

    listFriends({});
    swipe("晴晴", "删除");
    EXPECT_TRUE(misses("晴晴"));
    EXPECT_TRUE(waitFor([this] { return !isContact("stu10005") && !hasConversation("stu10005"); }, patience));
}

TEST_F(FriendsTest, WithoutTheLinkNobodyIsUnblockedDeletedOrBlocked)
{
    listFriends({suqing});
    ASSERT_FALSE(engine.contacts.blockBuddy("stu10007", CPRelationship::Both));
    open(destinations::blockList());
    cutLink();
    swipe("周子墨", "移出黑名单");
    EXPECT_EQ(hints::current(), CPError(errors::ServerNotReachable).description);
    EXPECT_TRUE(findText("周子墨"));
    stack->pop();

    swipe("晴晴", "删除");
    EXPECT_TRUE(hints::current().startsWith("删除失败"));
    EXPECT_THAT(service.requests(delfriends), IsEmpty());
    pressLong("晴晴", [] { return findText("加入黑名单"); });
    go({"加入黑名单"});
    EXPECT_EQ(hints::current(), CPError(errors::ServerNotReachable).description);
    EXPECT_TRUE(findText("晴晴"));
}

TEST_F(FriendsTest, WhoIsBlockedLeavesTheListUntilUnblocked)
{
    listFriends({suqing});
    pressLong("晴晴", [] { return findText("加入黑名单"); });
    go({"加入黑名单"});
    EXPECT_TRUE(misses("晴晴"));

    open(destinations::blockList());
    swipe("晴晴", "移出黑名单");
    EXPECT_TRUE(misses("晴晴"));
    stack->pop();
    EXPECT_TRUE(sees("晴晴"));
}

TEST_F(FriendsTest, AFingerThatRestsOnSomethingElseThanAFriendOnlyTapsSlowly)
{
    const auto pressSlowly = [this](const QString &text) {
        const QPoint at = findText(text)->mapTo(&window, findText(text)->rect().center());
        QTest::mousePress(window.windowHandle(), Qt::LeftButton, {}, at);
        EXPECT_FALSE(waitFor([] { return findText("加入黑名单"); }, 700));
        QTest::mouseRelease(window.windowHandle(), Qt::LeftButton, {}, at);
        rest();
    };
    listFriends({suqing});
    listFriends({}); // the service does not bring back whom it has deleted
    const int y = findText("晴晴")->mapTo(&window, QPoint(0, 5)).y();
    drag(&window, {190, y}, {30, y});
    pressSlowly("删除");
    EXPECT_TRUE(misses("晴晴"));
    pressSlowly("群组");
    EXPECT_TRUE(sees("查找公开群组"));
}

TEST_F(FriendsTest, TheBadgeFollowsEveryAnswerAndDeletionButNoRefusal)
{
    EXPECT_EQ(badge(), 2);
    as("10003", addfriends, {{"name", "stu10001"}, {"request_msg", "hello"}});
    EXPECT_TRUE(waitFor([this] { return badge() == 3; }, patience));
    go({"好友申请"});

    service.failOnce(acceptFriendsAct, service::Failure::error(7, "不行"));
    swipe("hello", "忽略");
    service.failOnce("/user/myinfo/delFriendRequest", service::Failure::error(7, "不行"));
    swipe("hello", "删除");
    EXPECT_EQ(badge(), 3);
    swipe("hello", "删除");
    EXPECT_EQ(badge(), 2);
    go({"拒绝"});
    EXPECT_TRUE(findText("您已拒绝TA的请求"));
    EXPECT_TRUE(settings.boolean(keys::addFriend));

    tapText("同意");
    stack->pop(); // before the answer
    rest();
    EXPECT_EQ(badge(), 0);
    EXPECT_FALSE(settings.boolean(keys::addFriend));
    const QString accepted = service.requests(acceptFriendsAct).last()["from_ucode"];
    EXPECT_TRUE(waitFor([&] { return isContact(accepted); }, patience));
}

TEST_F(FriendsTest, AnAnsweredRequestStaysSoWhileTheServiceStillListsItAsOpen)
{
    const auto list = [this](const QStringList &codes, int respond, int created = 0) {
        QJsonArray entries;
        for (const QString &code : codes)
            entries << QJsonObject{{"record_id", code},
                                   {"user_code", code},
                                   {"name", code},
                                   {"respond", respond},
                                   {"create_time", created}};
        answer("/student/personal/willfriends", entries);
        requests.load();
        rest();
    };
    list({"stu10007", "stu10008"}, 0);
    for (const char *path : {"/student/personal/acceptFriendsAct", "/user/myinfo/delFriendRequest"})
        answer(path, {});
    go({"好友申请"});
    swipe("stu10007", "忽略");
    swipe("stu10008", "删除");
    const auto isSettled = [this] { return findText("您已忽略TA的请求") && !findText("stu10008") && badge() == 0; };
    EXPECT_TRUE(isSettled());
    list({"stu10007", "stu10008"}, 0);
    EXPECT_TRUE(isSettled());

    list({"stu10007", "stu10008"}, 0, 1);
    EXPECT_EQ(badge(), 2) << "who asks anew is heard";
    swipe("stu10008", "忽略");
    list({"stu10008"}, ApplyEntity::Ignored, 1);
    list({"stu10008"}, 0, 1);
    EXPECT_EQ(badge(), 1) << "also when nothing tells the requests apart";
}

TEST_F(FriendsTest, NobodyIsAcceptedWhoHasJustComeUnderTheFinger)
{
    go({"好友申请"});
    const QWidget *accept = findText("同意");
    ASSERT_TRUE(accept);
    const QPoint at = accept->mapTo(&window, accept->rect().center());
    requests.addNewApply({.User_code = "stu10009", .groupId = "3001"});
    QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {}, at);
    EXPECT_FALSE(stack->top()->hasHud()) << "an answer is on its way";
    tapText("同意");
    EXPECT_TRUE(stack->top()->hasHud());
    rest();
}

TEST_F(FriendsTest, ARequestThatIsOverCountsAsAnswered)
{
    go({"好友申请"});
    service.fail(acceptFriendsAct, service::Failure::error(3025, "该好友申请已失效"));
    service.fail("/student/personal/willfriends", service::Failure::error(7, "不行"));
    go({"同意"});
    EXPECT_EQ(badge(), 1);
}

TEST_F(FriendsTest, WhoWasAcceptedStaysAFriendWhateverIsTappedAfterALostAnswer)
{
    go({"好友申请"});
    QStringList accepted;
    for (const char *next : {"同意", "拒绝"}) {
        api().timeout = 300ms;
        service.fail(acceptFriendsAct, service::Failure::hangUp());
        go({"同意"});
        ASSERT_TRUE(waitFor([this] { return !stack->top()->hasHud(); }, patience));
        accepted << service.requests(acceptFriendsAct).last()["from_ucode"];
        service.mend();
        api().timeout = 30s;
        go({next});
    }
    EXPECT_FALSE(findText("同意") || findText("您已拒绝TA的请求"));
    const auto areContacts = [&] {
        return std::ranges::all_of(accepted, [this](auto &who) { return isContact(who); });
    };
    EXPECT_TRUE(waitFor(areContacts, patience));
    EXPECT_FALSE(waitFor([&] { return !areContacts(); }, 500));
}

TEST_F(FriendsTest, AnAnswerWithoutFriendsEndsNoFriendship)
{
    go({"好友申请"});
    service.failOnce(acceptFriendsAct, service::Failure::hangUp());
    service.serve(myfriends, [](const auto &) { return service::json({{"err_no", 0}, {"results", QJsonArray()}}); });
    go({"同意"});
    const QString accepted = service.requests(acceptFriendsAct).last()["from_ucode"];
    ASSERT_TRUE(waitFor([&] { return isContact(accepted); }));
    EXPECT_FALSE(waitFor([&] { return !isContact(accepted); }, 1000));
}

TEST_F(FriendsTest, ARequestIsAnsweredOnceAlsoByWhoComesAgainWhileThatIsSlow)
{
    go({"好友申请"});
    service.failOnce(acceptFriendsAct, service::Failure::slow(1000));
    tapText("同意");
    stack->pop();
    tapText("好友申请");
    ASSERT_TRUE(sees("拒绝"));
    tapText("拒绝");
    EXPECT_EQ(hints::current(), text("sendingApply"));
    rest();
    EXPECT_EQ(service.requests(acceptFriendsAct).size(), 1);
    EXPECT_TRUE(findText("您已同意TA的请求"));
}

TEST_F(FriendsTest, NothingWaitsForAnAnswerOnceMessagingIsLeft)
{
    go({"好友申请"});
    service.failOnce(acceptFriendsAct, service::Failure::silence());
    tapText("同意");
    ASSERT_TRUE(stack->top()->hasHud());
    session::leaveMessaging(false);
    EXPECT_TRUE(waitFor([this] { return !stack->top()->hasHud(); }, patience));
}

TEST_F(FriendsTest, ALateAnswerConcernsNoOtherStudent)
{
    as("10007", addfriends, {{"name", "stu10002"}});
    as("10002", acceptFriendsAct, {{"from_uid", 10007}, {"respond", 1}});
    go({"好友申请", "同意"});
    service.serve(acceptFriendsAct, [](const auto &) { return service::json({{"err_no", 3025}}); });
    const QJsonObject nobody{{"detail", QJsonArray()}};
    service.serve(myfriends, [=](const auto &) { return service::json({{"err_no", 0}, {"results", nobody}}); });
    service.failOnce(acceptFriendsAct, service::Failure::slow(2500));
    tapText("同意");
    become("10002");
    ASSERT_EQ(service.requests(acceptFriendsAct).last()["from_ucode"], "stu10007");
    EXPECT_FALSE(waitFor([this] { return !isContact("stu10007"); }, 500));
}

TEST_F(FriendsTest, NewsThatAnybodyCanSendIsAskedForOnce)
{
    service.forgetRequests();
    const auto asked = [&] { return service.requests("/student/personal/willfriends").size(); };
    for (int i = 0; i < 50; ++i)
        emit Notifications::instance().red_news();
    EXPECT_TRUE(waitFor([&] { return asked() > 0; }, patience));
    rest();
    EXPECT_EQ(asked(), 1);
}

TEST_F(FriendsTest, AreLoadedOnceForAllScreensThatNameThem)
{
    const qsizetype loads = service.requests(myfriends).size();
    ASSERT_FALSE(engine.contacts.blockBuddy("stu10004", CPRelationship::Both));
    open(destinations::blockList());
    EXPECT_TRUE(findText("同桌"));
    open(destinations::groupDetail("3001"));
    EXPECT_EQ(service.requests(myfriends).size(), loads);
    ASSERT_FALSE(engine.contacts.unblockBuddy("stu10004"));
}

TEST_F(FriendsTest, NeitherFriendsNorRequestsAreLeftForTheNextAccount)
{
    requests.load();
    People::shared().load();
    session::forget();
    rest();
    EXPECT_FALSE(findText("同桌") || People::shared().nameOf("stu10004") == "同桌");
    EXPECT_THAT(requests.dataSource(), IsEmpty());
    EXPECT_EQ(badge(), 0);
    EXPECT_FALSE(settings.boolean(keys::addFriend));
}

TEST_F(FriendsTest, OnlyStrangersAreAskedAndOnlyAYesClosesTheScreen)
{
    open(destinations::addFriend());
    write("  ", true);
    go({"请输入搜索关键字", "确定"});
    ASSERT_FALSE(engine.contacts.addBuddy("stu10007", "hi"));
    ASSERT_TRUE(waitFor([this] { return engine.contacts.hasSendBuddyRequest("stu10007"); }, patience));
    const std::pair<QString, QString> known[] = {{"stu10001", "不能添加自己为好友"},
                                                 {"苏晴", "「苏晴」已经是你的好友了"},
                                                 {"stu10007", "你已经向「周子墨」发送过申请了"}};
    for (const auto &[mark, why] : known) {
        write(mark, true);
        go({"添加", why, "确定"});
    }
    EXPECT_THAT(service.requests(addfriends), IsEmpty());

    write("+86 138 0000 0003", true);
    service.failOnce(addfriends, service::Failure::error(7, "不行"));
    go({"添加", "确定"});
    EXPECT_EQ(hints::current(), "不行");
    go({"添加", "确定"});
    EXPECT_EQ(stack->screens().size(), 1);
    EXPECT_FALSE(findText("取消")); // no search has begun there
    EXPECT_TRUE(service.requests(addfriends).last()["request_msg"].endsWith("，你好！我想加你为好友"));
}

TEST_F(FriendsTest, WhatTheOtherDoesAtTheServiceShowsByItself)
{
    as("10001", addfriends, {{"name", "stu10003"}});
    const qsizetype loads = service.requests(myfriends).size();
    as("10003", acceptFriendsAct, {{"from_uid", 10001}, {"respond", 1}});
    EXPECT_TRUE(waitFor([&] { return isContact("stu10003") && service.requests(myfriends).size() > loads; }, patience));

    listFriends({suqing});
    listFriends({});
    ASSERT_TRUE(findText("晴晴"));
    as("10005", delfriends, {{"friend_id", 10001}});
    EXPECT_TRUE(misses("晴晴"));
}
