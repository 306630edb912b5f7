#include "app/session/JoinedChatrooms.h"
#include "tests/app/contacts/ContactsTest.h"

class ContactsPictures : public ContactsTest, public testing::WithParamInterface<QSize>
{
protected:
    // Takes the way to a screen, and saves what is seen there.
    void look(const QString &name, const QStringList &way = {})
    {
        go(way);
        savePicture(window, QString("contacts-%1-%2").arg(name).arg(GetParam().width()));
    }
};

TEST_P(ContactsPictures, OfEveryScreen)
{
    window.resize(GetParam());
    const CPGroupPtr group =
        engine.groups
            .createGroupWithSubject("周末篮球队", {}, {"stu10002", "stu10004", "stu10005", "stu10006", "tea20001"}, {},
                                    {})
            .value;
    ASSERT_FALSE(engine.groups.blockOccupants({"stu10007"}, group->groupId).error);
    ASSERT_FALSE(engine.contacts.blockBuddy("tea20003", CPRelationship::Both));
    requests.addNewApply({.name = "stu10003", .User_code = "stu10003", .msg = "带我一个", .groupId = group->groupId});
    JoinedChatrooms::remember("4001", "晚自习室");
    rest();
    look("friends");
    look("requests", {"好友申请"});
    stack->setScreens({destinations::contacts(), destinations::addFriend()});
    look("add-empty");
    write("老师", true);
    look("add");
    stack->pop();

    look("rooms", {"聊天室"});
    look("all-rooms", {"全部聊天室"});
    stack->popToRoot();
    look("groups", {"群组"});
    look("public", {"查找公开群组"});
    look("public-detail", {"课外阅读"});
    stack->popToRoot();
    look("create", {"群组", "创建群组"});
    write("x");
    look("chooser", {"添加成员", "陈一鸣", "苏晴"});

    open(destinations::groupDetail(group->groupId));
    look("detail");
    for (const auto &[name, row] : {std::pair("subject", "群名称"), {"bans", "群黑名单"}}) {
        look(name, {row});
        stack->pop();
    }
    open(destinations::groupDetail("3001"));
    look("detail-member");
    look("group-setting", {"群消息设置"});

    open(destinations::messagingSettings());
    look("settings");
    for (const auto &[name, row] :
         {std::pair("push", "消息推送"), {"blocked", "黑名单"}, {"debug", "诊断"}, {"nickname", "推送昵称"}}) {
        look(name, {row});
        stack->pop();
    }
}

TRY_AT_EVERY_SIZE(ContactsPictures);
