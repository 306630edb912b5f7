#include "messaging/group/CPGroupInternal.h"
#include "tests/messaging/together/Together.h"

namespace {

using enum CPMessageType;

// Rain knows Ming. The third is a stranger who writes what he likes.
class Strangers : public Together
{
protected:
    Strangers()
    {
        note(groups, &GroupEvents::didReceiveApplyToJoinGroup, "applies");
        note(groups, &GroupEvents::didReceiveAcceptApplyToJoinGroup, "accepted");
        note(groups, &GroupEvents::didReceiveRejectApplyToJoinGroupFrom, "rejected");
        note(groups, &GroupEvents::didReceiveGroupRejectFrom, "declined");
        note(contacts, &CPBuddyManager::didRemovedByBuddy, "removed by");
        become(third);
    }

    // Whatever he has sent so far has been dealt with.
    void catchUp(ObservedLink &stranger)
    {
        stranger.sendMessage({.toJid = address(rain), .chatId = XMPPManager::generateUUID(), .rawMessage = "no JSON"});
        EXPECT_TRUE(reaches(stranger.confirmations, ++said));
        // Rain's own message comes back behind it.
        EXPECT_EQ(say("stu10004", Chat), 0);
        settle();
        workerPool()->waitForDone();
        settle();
    }

    qsizetype said = 0;
};

TEST_F(Strangers, MayNameAGroupLikeAFriendButNotSpeakInHisChatNorDeleteIt)
{
    CPGroupInternal group(engine.rooms, CPGroup::groupWithId(ming));
    ASSERT_EQ(codeOf(group.createGroup("明", {}, {CPGroupStyle::FreeJoin}, {})), 0);
    ASSERT_EQ(codeOf(group.invite({rain}, {})), 0);
    EXPECT_EQ(say(ming, GroupChat, "false"), 0);
    become(ming);
    EXPECT_EQ(say(rain, Chat, "true"), 0);

    const auto saidIn = [&](CPMessageType type) {
        const CPConversationPtr conversation = chat.conversations.conversationForChatter({ming, type});
        return conversation && conversation->latestMessage()
            ? bodyOf<CPTextMessageBody>(conversation->latestMessage()).text
            : QString();
    };
    become(rain);
    EXPECT_TRUE(waitFor([&] { return saidIn(GroupChat) == "false" && saidIn(Chat) == "true"; }));
    EXPECT_EQ(chat.conversations.conversationForChatter(ming)->loadAllMessages().size(), 1);

    become(third);
    groups.fetchMyGroupsList();
    EXPECT_EQ(codeOf(groups.destroyGroup(ming).error), 0);
    become(rain);
    EXPECT_TRUE(waitFor([&] { return !chat.conversations.conversationForChatter({ming, GroupChat}); }));
    EXPECT_EQ(saidIn(Chat), "true");
}

TEST_F(Strangers, AnswerNothingThatWasNeverAskedAndEachQuestionOnce)
{
    const QString id = groups.createGroupWithSubject("数学", {}, {}, {}, {CPGroupStyle::ApprovalJoin}).value->groupId;
    become(rain);
    ObservedLink stranger;
    ASSERT_EQ(logInBeside(stranger, third), 0);
    const XMPPJID me = stranger.myJID();
    const auto reject = [&] { stranger.send(MembershipMessage::rejection(me, id, "数学", rain, "点这里")); };
    reject();
    stranger.send(MembershipMessage::acceptance(me, id, "数学", rain));
    const XMPPElement decline = XMPPElement("decline").set("to", address(rain)).addText("reason", "点这里");
    stranger.send(XMPPElement::message({}, XMPPRoom(id).roomJID.bare()).add(XMPPElement("x", muc::user).add(decline)));
    const XMPPElement applied = XMPPRoom(id).sendApplyJoinFrom(me, rain, "点这里", "点这里");
    stranger.send(XMPPElement(applied)
                      .set("type", "error")
                      .set("to", chat.link.myJID().full())
                      .add(XMPPElement("error").set("code", "404")));
    stranger.send(XMPPElement::presence("unsubscribed", address(rain)));
    catchUp(stranger);
    EXPECT_THAT(told, IsEmpty());
    EXPECT_THAT(groups.groupList(), IsEmpty());

    EXPECT_EQ(codeOf(groups.applyJoinPublicGroup(id, "数学", "请").error), 0);
    become(rain); // as after a restart
    reject();
    reject();
    EXPECT_TRUE(tells("rejected " + third));
    catchUp(stranger);
    EXPECT_THAT(told, IsEmpty());
}

}
