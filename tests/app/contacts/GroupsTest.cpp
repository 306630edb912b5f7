#include "app/common/views/ContactView.h"
#include "app/contacts/groups/ContactSelectionViewController.h"
#include "app/contacts/groups/GroupSubjectChangingViewController.h"
#include "app/contacts/groups/HeadGrid.h"
#include "app/contacts/groups/PublicGroupListViewController.h"
#include "app/contacts/rooms/MyChatroomListViewController.h"
#include "app/session/JoinedChatrooms.h"
#include "app/session/Notifications.h"
#include "platform/base/Texts.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Switch.h"
#include "tests/app/contacts/ContactsTest.h"

#include <QSignalSpy>

namespace {

class GroupsTest : public ContactsTest
{
protected:
    // Of the student's own, with its detail screen in front.
    CPGroupPtr found(CPGroupStyle style = CPGroupStyle::OwnerInvites)
    {
        const auto [group, error] =
            engine.groups.createGroupWithSubject("球队", {}, {"stu10004", "stu10005"}, {}, {style});
        EXPECT_FALSE(error);
        open(destinations::groupDetail(group->groupId));
        return group;
    }

    QStringList atServer(const CPGroupPtr &group) { return engine.groups.fetchOccupantList(group->groupId).value; }

    // The button with that picture, among those that are seen.
    Button *button(const QString &picture)
    {
        for (Button *each : window.findChildren<Button *>())
            if (each->isVisible() && each->picture() == picture)
                return each;
        return nullptr;
    }

    // The switch in the line of a text.
    void flip(const QString &title)
    {
        ASSERT_TRUE(sees(title)) << title.toStdString();
        tap(findText(title)->parentWidget()->findChild<Switch *>());
        rest();
    }

    // Whatever goes to the chat server now takes longer than two visits to a screen.
    void slowLink()
    {
        chat.link.queue().async([] { QThread::msleep(1500); });
    }

    void actOn(const QString &member, const QString &action)
    {
        pressLong(member, [&] { return findText(action); });
        go({action});
    }

    QSignalSpy exits{&Notifications::instance(), &Notifications::ExitGroup};
};

}

TEST_F(GroupsTest, AGroupIsFoundedFromChosenFriends)
{
    go({"群组", "创建群组", "添加成员", "确定"}); // it has no name yet
    write("<i>球队😀");
    flip("成员可以邀请");
    flip("公开群组");
    EXPECT_TRUE(findText("加入需要群主同意"));
    go({"添加成员", "同桌", "陈一鸣", "郑哲"});
    write("苏");
    ASSERT_TRUE(waitFor([this] { return list()->rowCount && list()->rowCount() == 1; }));
    list()->tapped(0);
    go({"确定"});
    list()->tappedAt({'C' - 'A', 0}); // as the pinyin of 陈一鸣 begins
    tapText("确定(3)");
    tapText("添加成员"); // it is being founded already

    ASSERT_TRUE(sees("查找公开群组"));
    EXPECT_TRUE(findText("<i>球队😀"));
    const CPGroupPtr group = engine.groups.groupList().first();
    EXPECT_THAT(atServer(group), testing::UnorderedElementsAre("stu10001", "stu10004", "stu10005", "stu10006"));
    EXPECT_EQ(engine.groups.fetchGroupInfo(group->groupId).value->groupSetting().groupStyle,
              CPGroupStyle::ApprovalJoin);
}

TEST_F(GroupsTest, WhoFoundsAGroupHearsThatSomebodyIsMissing)
{
    go({"群组", "创建群组"});
    write("球队");
    go({"添加成员"});
    emit dynamic_cast<ContactSelectionViewController *>(stack->top())->didFinishSelectedSources({"stu10004", "nobody"});
    rest();
    EXPECT_EQ(hints::current(), text("group.create.incomplete"));
}

TEST_F(GroupsTest, TheOwnerAddsRemovesBlocksAndUnblocks)
{
    const CPGroupPtr group = found();
    tap(button("group_participant_add"));
    rest();
    QSignalSpy chosen(dynamic_cast<ContactSelectionViewController *>(stack->top()),
                      &ContactSelectionViewController::didFinishSelectedSources);
    go({"陈一鸣", "确定(3)"});
    EXPECT_THAT(chosen, ElementsAre(QVariantList{QStringList{"stu10002"}})); // the members are not invited again
    EXPECT_TRUE(sees("4 / 200"));
    actOn("同桌", "删除");
    actOn("苏晴", "加入黑名单");
    EXPECT_TRUE(sees("2 / 200"));
    EXPECT_THAT(atServer(group), ElementsAre("stu10001", "stu10002"));

    go({"群黑名单"});
    EXPECT_FALSE(button("group_invitee_delete"));
    pressLong("苏晴", [this] { return button("group_invitee_delete"); });
    savePicture(window, "group-bans-editing");
    tap(button("group_invitee_delete"));
    EXPECT_TRUE(sees("这个群的黑名单里没有人"));
    EXPECT_THAT(engine.groups.fetchGroupBansList(group->groupId).value, IsEmpty());
}

TEST_F(GroupsTest, AMemberWhoHasGoneMeanwhileIsRemovedAllTheSame)
{
    const CPGroupPtr group = found(CPGroupStyle::FreeJoin);
    ASSERT_FALSE(engine.groups.removeOccupants({"stu10004"}, group->groupId).error);
    actOn("同桌", "删除");
    EXPECT_TRUE(sees("2 / 200"));
    EXPECT_FALSE(findText("同桌"));
}

TEST_F(GroupsTest, TheOwnerRenamesSilencesClearsAndDissolves)
{
    const CPGroupPtr group = found();
    go({"群名称"});
    write(QString(300, 'x'));
    go({"保存", "群消息设置"});
    EXPECT_EQ(engine.groups.fetchGroupInfo(group->groupId).value->groupSubject(), QString(300, 'x'));
    EXPECT_FALSE(findText("保存") || findText("屏蔽群消息"));
    flip("接收消息并提醒");
    EXPECT_FALSE(engine.groups.isPushNotificationEnabled(group->groupId));
    stack->pop();

    QSignalSpy clears(&Notifications::instance(), &Notifications::RemoveAllMessages);
    go({"清空聊天记录", "取消", "清空聊天记录", "确定", "解散群组"});
    EXPECT_THAT(clears, ElementsAre(QVariantList{group->groupId}));
    EXPECT_EQ(exits.size(), 1);
    EXPECT_FALSE(engine.groups.fetchMyGroupsList().value.contains(group));
}

TEST_F(GroupsTest, AMemberOnlyBlocksItsMessagesAndLeaves)
{
    open(destinations::groupDetail("3001")); // where members may invite
    EXPECT_TRUE(button("group_participant_add"));
    stack->pop();
    open(destinations::groupDetail("3002"));
    EXPECT_FALSE(button("group_participant_add") || findText("群黑名单") || findText("解散群组"));
    pressLong("周子墨", [] {
        QTest::qWait(700);
        return true;
    });
    EXPECT_FALSE(findText("加入黑名单"));
    go({"群名称"});
    EXPECT_FALSE(findText("保存"));
    stack->pop();
    go({"群消息设置"});
    flip("屏蔽群消息");
    EXPECT_FALSE(findText("接收消息并提醒"));
    go({"保存"});
    EXPECT_TRUE(engine.groups.fetchGroupInfo("3002").value->isBlocked());
    stack->pop();

    QSignalSpy leaves(&engine.groups, &GroupEvents::didLeaveGroup);
    tapText("退出群组");
    stack->pop(); // before the answer: another chat may be open by then
    rest();
    EXPECT_EQ(exits.size(), 0);
    EXPECT_GE(leaves.size(), 1);
    EXPECT_EQ(engine.groups.fetchMyGroupsList().value.size(), 1);
}

TEST_F(GroupsTest, LeavingFailsOnlyForWhoIsStillAMember)
{
    open(destinations::groupDetail("3002"));
    ASSERT_FALSE(engine.groups.leaveGroup("3002").error);
    go({"退出群组"});
    EXPECT_NE(hints::current(), text("group.leaveFail"));
    EXPECT_EQ(exits.size(), 1);

    open(destinations::groupDetail("3001"));
    cutLink();
    go({"退出群组"});
    EXPECT_EQ(hints::current(), text("group.leaveFail"));
    EXPECT_EQ(exits.size(), 1);
}

TEST_F(GroupsTest, ASettingOfWhichOnlyHalfIsSavedHasFailed)
{
    open(destinations::groupDetail("3002"));
    go({"群消息设置"});
    flip("接收消息并提醒");
    flip("屏蔽群消息");
    cutLink(); // the pushes do not go by it
    go({"保存"});
    EXPECT_EQ(hints::current(), text("group.setting.fail"));
    EXPECT_FALSE(engine.groups.isPushNotificationEnabled("3002"));
}

TEST_F(GroupsTest, TheChatTakesANewNameThatTheDetailFinds)
{
    CPGroup::groupWithId("3001")->info.change([](CPGroupInfo &info) { info.groupSubject = "旧名"; });
    go({"群组", "旧名"});
    const ViewController *chatScreen = stack->top();
    open(destinations::groupDetail("3001"));
    EXPECT_EQ(chatScreen->navigationItem().title, "初三(2)班");
}

TEST_F(GroupsTest, AnApplicantCannotPassOneGroupOffAsAnother)
{
    const QString id = found()->groupId;
    stack->pop();
    emit engine.groups.didReceiveApplyToJoinGroup(id, "课外阅读", "stu10003", {}, {});
    go({"好友申请"});
    EXPECT_TRUE(findText("同学0003") && findText("申请加入「球队」"));
}

TEST_F(GroupsTest, WithoutTheLinkEverythingSaysThatItFailed)
{
    const QString unreachable = CPError(errors::ServerNotReachable).description;
    const CPGroupPtr group = found();
    cutLink();
    const auto wasTold = [](const QString &hint) {
        EXPECT_EQ(hints::current().toStdString(), hint.toStdString());
        hints::hide();
    };
    actOn("同桌", "删除");
    wasTold(unreachable);
    tap(button("group_participant_add"));
    go({"陈一鸣", "确定(3)"});
    wasTold(text("group.addOccupantFail"));
    go({"解散群组"});
    wasTold(text("group.destroyFail"));
    go({"群名称"});
    write("新");
    go({"保存"});
    wasTold(unreachable);
    EXPECT_TRUE(findText("3 / 200") && exits.isEmpty());
    go({"群黑名单"});
    wasTold(text("group.ban.fetchFail").arg(unreachable));
    stack->popToRoot();
    open(new GroupSubjectChangingViewController(group)); // with no detail left below it
    go({"保存"});
    wasTold(unreachable);

    go({"群组", "创建群组"});
    write("新");
    go({"添加成员", "确定"});
    wasTold(text("group.create.fail"));
    stack->pop();
    go({"查找公开群组", "重新加载"});
    stack->popToRoot();
    go({"聊天室", "全部聊天室", "重新加载"});
    open(destinations::blockList());
    go({"重新加载"});
    open(destinations::groupDetail("no group"));
    wasTold(text("group.fetchInfoFail"));
}

TEST_F(GroupsTest, AnOpenGroupIsJoinedAndAPrivateOneIsNotFound)
{
    go({"群组", "查找公开群组"});
    write("3001", true);
    EXPECT_EQ(hints::current(), text("notFound"));
    write("3002", true);
    ASSERT_EQ(list()->rowCount(), 1);
    go({"取消", "课外阅读", "加入群组", "课外阅读"});
    EXPECT_FALSE(findText("已加入")->isEnabled());
    stack->pop();
    stack->pop();
    EXPECT_TRUE(findText("课外阅读") && findText("创建群组"));
}

TEST_F(GroupsTest, AnApplicationWaitsInTheOwnersRequestsUntilItIsAnswered)
{
    const QString id =
        engine.groups.createGroupWithSubject("球队", {}, {}, {}, {CPGroupStyle::ApprovalJoin}).value->groupId;
    become("10002");
    go({"群组", "查找公开群组", "球队", "加入群组"});
    write("带我一个");
    go({"确定"});
    EXPECT_EQ(hints::current(), text("group.sendApplyRepeat"));

    become("10001");
    ASSERT_TRUE(waitFor([this] { return requests.untreatedCount() == 3; }, patience));
    become("10002");
    EXPECT_TRUE(std::ranges::none_of(requests.dataSource(), &ApplyEntity::isForGroup));
    become("10001");
    go({"好友申请"});
    ASSERT_TRUE(sees("申请加入「球队」：带我一个"));
    tap(findText("拒绝", findText("申请加入「球队」：带我一个")->parentWidget()));
    rest();
    QSignalSpy refusals(&engine.groups, &GroupEvents::didReceiveRejectApplyToJoinGroupFrom);
    become("10002");
    ASSERT_TRUE(waitFor([&] { return refusals.size() == 1; }, patience));
    go({"确定"});
    ASSERT_FALSE(engine.groups.applyJoinPublicGroup(id, "球队", "带我一个").error);

    become("10001");
    ASSERT_TRUE(waitFor([this] { return requests.untreatedCount() == 3; }, patience));
    go({"好友申请"});
    tap(findText("同意", findText("申请加入「球队」：带我一个")->parentWidget()));
    rest();
    EXPECT_EQ(requests.untreatedCount(), 2);
    EXPECT_THAT(engine.groups.fetchOccupantList(id).value, ElementsAre("stu10001", "stu10002"));

    // As if the answer to that had been lost.
    stack->pop();
    requests.remove(requests.dataSource().first());
    emit engine.groups.didReceiveApplyToJoinGroup(id, "球队", "stu10002", "等着", {});
    go({"好友申请"});
    ASSERT_TRUE(sees("申请加入「球队」：等着"));
    tap(findText("拒绝", findText("申请加入「球队」：等着")->parentWidget()));
    rest();
    EXPECT_EQ(requests.dataSource().first().Respond, ApplyEntity::Accepted);
}

TEST_F(GroupsTest, PublicGroupsComePageByPage)
{
    const QString path = "/" + configuration::text("messagingAppKey").replace('#', '/') + "/publicchatgroups";
    service.serve(path, [](const service::Request &request) {
        const int from = request["cursor"].toInt();
        QJsonArray page;
        for (int number = from; number < from + request["limit"].toInt(); ++number)
            page << QJsonObject{{"id", QString::number(number)}};
        return service::json({{"data", page}, {"cursor", from ? "" : "50"}});
    });
    open(new PublicGroupListViewController);
    for (const char *last : {"49", "99", "99"}) {
        list()->scrollToOffset(0, false);
        list()->scrollToEnd(false);
        rest();
        EXPECT_TRUE(findText(last)) << last;
    }
    EXPECT_EQ(service.requests(path).size(), 2);
    EXPECT_TRUE(findText("没有更多了"));

    write("xyz");
    ASSERT_TRUE(sees("没有找到相符的结果"));
    savePicture(window, "contacts-search-none");
    for (const ListView *each : stack->top()->findChildren<ListView *>())
        EXPECT_EQ(each->geometry(), list()->geometry()) << "others stand below what was found";
}

TEST_F(GroupsTest, OnlyTheHeadsInSightOfALargeGroupExist)
{
    open(destinations::groupDetail("3001"));
    QStringList people;
    for (int number = 0; number < 2000; ++number)
        people << "u" + QString::number(number);
    service.forgetRequests();
    window.findChild<HeadGrid *>()->setPeople(people);
    rest();
    list()->scrollToEnd(false);
    EXPECT_TRUE(sees("u1999") && !findText("u0"));
    EXPECT_LT(window.findChildren<ContactView *>().size(), 80);
    for (const service::Request &request : service.requests("/student/personal/friendinfo"))
        EXPECT_LT(request["f_user_code"].count(','), 80) << "nor is anybody asked about who is not seen";
}

TEST_F(GroupsTest, AChatRoomIsRememberedUnderItsSubject)
{
    go({"聊天室", "全部聊天室", "英语角"});
    ASSERT_TRUE(waitFor([] { return JoinedChatrooms::all().contains("4002"); }, patience));
    EXPECT_EQ(JoinedChatrooms::all()["4002"], "英语角");
}

TEST_F(GroupsTest, ChatRoomsOnceEnteredAreListedUntilSwipedOrLost)
{
    for (const auto &[id, name] : {std::pair("1", "b"), {"2", "A"}, {"3", ""}, {"4001", "c"}, {"1", "later"}})
        JoinedChatrooms::remember(id, name);
    go({"聊天室"});
    const auto top = [this](const char *name) { return findText(name)->mapTo(&window, QPoint()).y(); };
    EXPECT_TRUE(top("3") < top("A") && top("A") < top("b") && top("b") < top("c"));
    swipe("b", "删除");
    go({"全部聊天室"});
    emit engine.chatrooms.beKickedOutFromChatroom(CPChatroom::chatroomWithId("4001"),
                                                  CPChatroomBeKickedReason::BeRemoved);
    emit engine.chatrooms.beKickedOutFromChatroom(CPChatroom::chatroomWithId("4002"),
                                                  CPChatroomBeKickedReason::Destroyed);
    EXPECT_TRUE(findText("晚自习室") && !findText("英语角"));
    EXPECT_THAT(JoinedChatrooms::all().keys(), ElementsAre("2", "3"));
    become("10002");
    EXPECT_THAT(JoinedChatrooms::all(), IsEmpty());
}

TEST_F(GroupsTest, SettingsReachTheEngineAndOnlyChangesTheServer)
{
    using NoDisturb = CPPushNotificationOptions::NoDisturb;
    open(destinations::messagingSettings());
    flip("退群时删除会话");
    chat.options.loadSDKOptionsFromDatabase(); // as at the next start
    EXPECT_FALSE(chat.options.isAutoDeleteConversationWhenLeaveGroup());
    flip("退群时删除会话");

    const auto options = [this] { return engine.pushManager.pushNotificationOptions(); };
    const QString settings = "/" + CPConfigManager::shareManager().urlAppkey() + "/users/stu10001";
    service.forgetRequests();
    go({"消息推送", "全天开启", "否", "关闭", "保存"});
    EXPECT_THAT(service.requests(settings), IsEmpty());
    // The hours of the night stay at the service while it is off.
    for (const auto &[choice, status] : {std::pair("setting.nightOpen", NoDisturb::Period),
                                         {"setting.close", NoDisturb::Off},
                                         {"setting.nightOpen", NoDisturb::Period}}) {
        go({"消息推送", text(choice), "保存"});
        EXPECT_EQ(options().noDisturbStatus, status);
    }
    EXPECT_EQ(std::pair(options().startHour(), options().endHour()), (std::pair<quint64, quint64>(22, 7)));

    go({"消息推送"});
    flip("通知显示消息详情");
    go({"保存"});
    EXPECT_EQ(options().displayStyle, CPPushNotificationOptions::DisplayStyle::MessageSummary);

    go({"推送昵称", "保存", "确定"});
    write("雨");
    go({"保存"});
    EXPECT_EQ(options().nickname, "雨");
    go({"退出消息账号（stu10001）"});
    EXPECT_FALSE(chat.isLoggedIn());
    EXPECT_THAT(requests.dataSource(), IsEmpty());
    go({"重新登录消息账号", "黑名单"});
    EXPECT_TRUE(chat.isLoggedIn());
    EXPECT_EQ(requests.untreatedCount(), 2);
}

TEST_F(GroupsTest, WhatIsPutBackOnASlowLineStaysAsItWas)
{
    const QString settings = "/" + CPConfigManager::shareManager().urlAppkey() + "/users/stu10001";
    const auto tapAtOnce = [this](const QStringList &texts) {
        for (const QString &text : texts) {
            ASSERT_TRUE(sees(text)) << text.toStdString();
            tapText(text);
        }
    };
    const CPGroupPtr group = found();
    go({"群消息设置"});
    service.failOnce(settings, service::Failure::slow(500));
    tap(findText("接收消息并提醒")->parentWidget()->findChild<Switch *>());
    stack->pop();
    tapAtOnce({"群消息设置"});
    flip("接收消息但不提醒");
    stack->pop();
    EXPECT_TRUE(engine.groups.isPushNotificationEnabled(group->groupId));

    slowLink();
    for (const QString name : {"球队", "校队"}) {
        tapAtOnce({"群名称"});
        auto *field = stack->top()->findChild<QLineEdit *>();
        EXPECT_EQ(field->text(), name);
        field->setText(name == "球队" ? "校队" : "球队");
        tapAtOnce({"保存"});
    }
    rest();
    EXPECT_EQ(engine.groups.fetchGroupInfo(group->groupId).value->groupSubject(), "球队");

    open(destinations::messagingSettings());
    service.failOnce(settings, service::Failure::slow(500));
    tapAtOnce({"消息推送", "全天开启", "是", "保存"});
    EXPECT_TRUE(waitFor([this] { return !engine.pushManager.isCertain(); })) << "the change is on its way";
    tapAtOnce({"消息推送", "关闭", "保存"});
    rest();
    engine.pushManager.fetchIgnoreGroupIdsWithError();
    EXPECT_EQ(engine.pushManager.pushNotificationOptions().noDisturbStatus, CPPushNotificationOptions::NoDisturb::Off);
}

TEST_F(GroupsTest, AMemberHearsTheGroupAgainWhoPutsThatBackOnASlowLine)
{
    const CPGroupPtr group = engine.groups.unblockGroup("3001").value; // and so he is in its room
    open(destinations::groupDetail("3001"));
    rest();
    slowLink();
    for (const bool isBlocked : {false, true}) {
        tapText("群消息设置");
        auto *blocks = findText("屏蔽群消息")->parentWidget()->findChild<Switch *>();
        EXPECT_EQ(blocks->isChecked(), isBlocked);
        tap(blocks);
        tapText("保存");
        stack->pop();
    }
    rest();
    engine.groups.fetchGroupInfo("3001");
    EXPECT_FALSE(group->isBlocked());
}

TEST_F(GroupsTest, ScreensThatWereOpenedDuringTheSignInShowTheAccountOnceItIsThere)
{
    JoinedChatrooms::remember("4001", "晚自习室");
    for (const QString account : {"晚自习室", "退出消息账号（stu10001）"}) {
        chat.logoffWithUnbindDeviceToken(false);
        open(account == "晚自习室" ? new MyChatroomListViewController : destinations::messagingSettings());
        EXPECT_FALSE(findText(account));
        session::enterMessaging();
        EXPECT_TRUE(sees(account)) << account.toStdString();
    }
}
