#include "tests/messaging/chat/Chatting.h"

#include <future>

namespace {

using State = CPMessageDeliveryState;

class SendingTest : public AtAScriptedServer
{
protected:
    SendingTest() { EXPECT_TRUE(logIn().info); }

    CPMessagePtr start(const CPMessagePtr &message = messageTo("Bob"))
    {
        chat.asyncSendMessage(message);
        return message;
    }

    // One that the server has got.
    CPMessagePtr underWay()
    {
        const CPMessagePtr message = start();
        EXPECT_EQ(peer.next("message").id(), message->messageId());
        settle();
        return message;
    }

    void refuse(const QString &id, int code, const QString &from = "bob")
    {
        say(XMPPElement::message("error", {}, id)
                .set("from", address(from))
                .add(XMPPElement("error").set("code", QString::number(code))));
    }

    State storedState(const CPMessagePtr &message)
    {
        const CPMessagePtr row = store.messages.fetchMessageForID(message->messageId());
        return row ? row->deliveryState() : State::Pending;
    }

    // A message whose file reaches the service after the link has gone.
    CPMessagePtr loseTheLinkDuringAnUpload()
    {
        service.serve(restPath("chatfiles"), [this, gone = linkIsGone.get_future().share()](const auto &) {
            isUploading = true;
            gone.wait_for(30s);
            return service::Response{200, R"({"uri":"http://f","entities":[{"uuid":"a"}]})", "application/json"};
        });
        const CPMessagePtr message = start(messageTo("bob", CPFileMessageBody(QByteArray("essay"), "essay.txt")));
        EXPECT_TRUE(waitFor([&] { return isUploading.load(); }));
        cutLink();
        linkIsGone.set_value();
        return message;
    }

private:
    std::promise<void> linkIsGone;
    std::atomic<bool> isUploading = false;
};

TEST_F(SendingTest, GivesAConfirmedMessageTheServersId)
{
    QSignalSpy prepared(&chat, &CPChatManager::willSendMessage);
    const CPMessagePtr message = start();
    const QString id = message->messageId();
    EXPECT_TRUE(prepared.isEmpty());
    EXPECT_EQ(storedState(message), State::Delivering);

    const XMPPElement stanza = peer.next("message");
    EXPECT_EQ(stanza.attribute("to"), "tovanijiaoyu#students_bob@localhost");
    EXPECT_EQ(stanza.child("body").text, R"({"bodies":[{"msg":"hi","type":"txt"}],"from":"stu10001","to":"bob"})");
    confirm(id, "77");
    EXPECT_EQ(outcomeOf(message), 0);
    EXPECT_EQ(prepared.size(), 1);
    EXPECT_EQ(storedState(message), State::Delivered);
    EXPECT_EQ(chat.conversations.loadMessageWithId("77"), message);
    EXPECT_FALSE(chat.conversations.loadMessageWithId(id));
}

TEST_F(SendingTest, StoresNoCommandAndNamesAnAnonymousMemberByItsNick)
{
    const CPMessagePtr command = messageTo("7__fox", CPCommandMessageBody());
    command->isAnonymous = true;
    start(command);
    const XMPPElement stanza = peer.next("message");
    EXPECT_EQ(stanza.attribute("to"), "tovanijiaoyu#students_7@conference.localhost/fox");
    EXPECT_FALSE(stanza.child("body").text.contains(rain));
    confirm(stanza.id(), "");
    EXPECT_EQ(outcomeOf(command), 0);
    EXPECT_TRUE(chat.conversations.conversations().isEmpty());
}

TEST_F(SendingTest, FailsAfterTwoMinutesOfSilenceAndCanBeResent)
{
    const CPMessagePtr message = underWay();
    Clock::advance(120s);
    EXPECT_EQ(outcomeOf(message), 1004);
    EXPECT_EQ(storedState(message), State::Failed);
    EXPECT_EQ(peer.stanzas("message").size(), 1);

    chat.asyncResendMessage(message);
    confirm(peer.next("message").id(), "8");
    EXPECT_EQ(outcomeOf(message), 0);
    EXPECT_EQ(store.messages.allMessagesCountForChatter("bob"), 1);
}

TEST_F(SendingTest, GoesNowhereWithoutBeingStoredAlsoWhenItIsResent)
{
    ASSERT_TRUE(SqliteDatabase(store.dbPath())
                    .run("CREATE TRIGGER broken BEFORE INSERT ON MessageV1 BEGIN SELECT RAISE(FAIL,'no'); END"));
    const CPMessagePtr message = start();
    EXPECT_EQ(outcomeOf(message), 1500);

    ASSERT_TRUE(SqliteDatabase(store.dbPath()).run("DROP TRIGGER broken"));
    chat.asyncResendMessage(message);
    confirm(peer.next("message").id(), "8");
    EXPECT_EQ(outcomeOf(message), 0);
    EXPECT_EQ(storedState(message), State::Delivered);
}

TEST_F(SendingTest, GoesOutOnceMoreAfterAReconnectionBeforeThoseThatWaited)
{
    const CPMessagePtr first = underWay();
    cutLink();
    const CPMessagePtr second = start();
    restoreLink();
    EXPECT_EQ(peer.next("message").id(), first->messageId());
    EXPECT_EQ(peer.next("message").id(), second->messageId());

    cutLink();
    EXPECT_EQ(outcomeOf(first), 1004);
    EXPECT_FALSE(sent.contains(second));
    restoreLink();
    confirm(peer.next("message").id(), "2");
    EXPECT_EQ(outcomeOf(second), 0);
}

TEST_F(SendingTest, SurvivesALinkThatGoesInTheVeryMoment)
{
    struct Mishap : ChatExtension {
        explicit Mishap(std::function<void()> happen) : happen(std::move(happen)) {}
        void willSendTo(const ConversationId &) override { happen(); }
        const std::function<void()> happen;
    };
    std::atomic<bool> hasHappened = false;
    Mishap mishap([&] {
        peer.refuse(true);
        peer.cut();
        while (chat.isConnected())
            QThread::msleep(1);
        hasHappened = true;
    });
    chat.addExtension(&mishap);
    const CPMessagePtr message = start();
    ASSERT_TRUE(waitFor([&] { return hasHappened.load(); }));
    chat.removeExtension(&mishap);
    QTest::qWait(50); // it is handed to the link that has gone
    restoreLink();
    EXPECT_EQ(peer.next("message").id(), message->messageId());
    confirm(message->messageId(), "1");
    EXPECT_EQ(outcomeOf(message), 0);
}

TEST_F(SendingTest, WaitsAMinuteForTheLinkAndWhatFailedStaysHere)
{
    cutLink();
    const QList<CPMessagePtr> waiting{start(), start(), start()};
    Clock::advance(60s);
    // A jump of the clock is lost on a wait that is just working out its end. Three minutes in a row would still show.
    if (!waitFor([&] { return sent.contains(waiting.first()); }, 3000))
        Clock::advance(60s);
    for (const CPMessagePtr &message : waiting)
        EXPECT_EQ(outcomeOf(message), 1003);
    restoreLink();
    underWay();
}

TEST_F(SendingTest, WaitsNoLongerWhenTheNetworkGoes)
{
    cutLink();
    const QList<CPMessagePtr> waiting{start(), start()};
    NetworkState::instance().setKind(NetworkState::Kind::None);
    for (const CPMessagePtr &message : waiting)
        EXPECT_EQ(outcomeOf(message), 1003);
}

TEST_F(SendingTest, ThatLosesTheLinkDuringItsUploadDoesNotArriveAfterItsFailure)
{
    const CPMessagePtr message = loseTheLinkDuringAnUpload();
    ASSERT_TRUE(runClockUntil([&] { return sent.contains(message); }, 10s));
    EXPECT_EQ(outcomeOf(message), 1004);
    restoreLink();
    underWay();
}

TEST_F(SendingTest, ThatLosesTheLinkDuringItsUploadGoesOutWhenItIsBack)
{
    const CPMessagePtr message = loseTheLinkDuringAnUpload();
    QTest::qWait(500); // its upload ends and finds no link
    restoreLink();
    EXPECT_EQ(peer.next("message").id(), message->messageId());
}

TEST_F(SendingTest, GoesNowhereOnceItIsDeletedWhateverItHadWaitedFor)
{
    const auto remove = [this](const CPMessagePtr &message) {
        EXPECT_TRUE(chat.conversations.conversationForChatter("bob")->removeMessage(message));
    };
    const CPMessagePtr said = underWay();
    cutLink();
    const CPMessagePtr waiting = start(), cleared = start(messageTo("eve"));
    remove(said);
    remove(waiting);
    ASSERT_TRUE(chat.conversations.removeConversationByChatter("eve", true));
    restoreLink();
    const CPMessagePtr next = start();
    EXPECT_EQ(peer.next("message").id(), next->messageId()) << "neither once more nor at last";
    for (const CPMessagePtr &message : {said, waiting, cleared})
        EXPECT_GT(outcomeOf(message), 0);

    // A wrong film goes no further up.
    const CPMessagePtr film = messageTo("bob", CPFileMessageBody(QByteArray(32 << 20, 'x'), "film.mp4"));
    service.forgetRequests();
    CPChatProgress deleting;
    deleting.report = [&](float progress, const CPMessagePtr &message, int) {
        if (progress == 0 || !store.messages.contains(*message))
            return;
        remove(message);
        QTest::qSleep(100); // so long the next report takes, and the whole film would be up by then
    };
    chat.asyncSendMessage(film, deleting);
    EXPECT_GT(outcomeOf(film), 0);
    EXPECT_TRUE(service.requests(restPath("chatfiles")).isEmpty());

    // Nor does a photo that is up, but not answered, hold up what follows it.
    service.fail(restPath("chatfiles"), Failure::silence());
    const CPMessagePtr photo = start(messageTo("bob", CPFileMessageBody(QByteArray("photo"), "photo.jpg")));
    ASSERT_TRUE(waitFor([&] { return !service.requests(restPath("chatfiles")).isEmpty(); }));
    const CPMessagePtr last = start();
    remove(photo);
    EXPECT_EQ(peer.next("message").id(), last->messageId());
}

TEST_F(SendingTest, HoldsUpNoLogoffAndNeverGoesOutForTheNextAccount)
{
    QList<CPMessagePtr> waiting{underWay()};
    cutLink();
    for (int i = 0; i < 40; ++i)
        waiting << start(messageTo(QString("friend%1").arg(i)));
    QSignalSpy loggedOff(&chat, &CPChatManager::didLogoffWithError);
    chat.asyncLogoff();
    ASSERT_TRUE(waitFor([&] { return !loggedOff.isEmpty(); }));
    for (const CPMessagePtr &message : waiting)
        EXPECT_EQ(outcomeOf(message), 1003);
    EXPECT_EQ(outcomeOf(start()), 1002);

    peer.refuse(false);
    ASSERT_TRUE(logIn(ming).info);
    EXPECT_EQ(codeOf(chat.resendMessage(waiting[0])), 1002);
    underWay();
    ASSERT_FALSE(chat.logoffWithError());
    ASSERT_TRUE(logIn().info);
    EXPECT_EQ(storedState(waiting.last()), State::Failed);
}

TEST_F(SendingTest, IsRefusedBeforeOrAfterItsConfirmation)
{
    for (const auto &[stanzaCode, code] :
         {std::pair{408, 1015}, {406, 1008}, {404, 1008}, {500, 1016}, {506, 1017}, {503, 1040}}) {
        const CPMessagePtr message = underWay();
        refuse(message->messageId() + "_1", stanzaCode);
        EXPECT_EQ(outcomeOf(message), code);
    }

    const CPMessagePtr early = underWay();
    refuse("e", 506);
    confirm(early->messageId(), "e");
    EXPECT_EQ(outcomeOf(early), 1017);
    EXPECT_EQ(storedState(early), State::Failed);

    const CPMessagePtr late = underWay();
    refuse(late->messageId(), 408, "eve");
    confirm(late->messageId(), "l");
    EXPECT_EQ(outcomeOf(late), 0);
    QSignalSpy refusals(&chat, &CPChatManager::didReceiveMessageId);
    refuse("l", 408);
    ASSERT_TRUE(waitFor([&] { return !refusals.isEmpty(); }));
    EXPECT_EQ(refusals[0][0], "l");
    EXPECT_EQ(*static_cast<const ConversationId *>(refusals[0][1].constData()), "bob");
    EXPECT_EQ(storedState(late), State::Failed);
}

TEST_F(SendingTest, IsNotConfirmedByAStranger)
{
    const CPMessagePtr message = underWay();
    confirm(message->messageId(), "forged", address("eve"));
    confirm(message->messageId(), "true", "localhost");
    EXPECT_EQ(outcomeOf(message), 0);
    EXPECT_EQ(message->messageId(), "true");

    // Through a group's address speaks each of its members.
    const CPMessagePtr toGroup = messageTo("3001");
    toGroup->messageType = CPMessageType::GroupChat;
    start(toGroup);
    const QString id = peer.next("message").id(), group = CPUsernameConverter::groupId2Key("3001");
    say(XMPPElement::message("error", {}, id).set("from", group + "/eve").add(XMPPElement("error").set("code", "408")));
    confirm(id, "forged in the group", group + "/eve");
    confirm(id, "true in the group", group);
    EXPECT_EQ(outcomeOf(toGroup), 0);
    EXPECT_EQ(toGroup->messageId(), "true in the group");
}

TEST_F(SendingTest, FailsWithoutItsFileOrWithoutAPlaceForIt)
{
    const auto file = [] { return CPFileMessageBody(QByteArray("essay"), "essay.txt"); };
    for (const bool isEnciphered : {false, true}) {
        const CPFileMessageBody gone = file();
        QFile::remove(gone.localPath);
        const CPMessagePtr message = messageTo("bob", gone);
        message->requireEncryption = isEnciphered;
        EXPECT_EQ(codeOf(chat.sendMessage(message)), 1010);
    }
    for (const Failure &failure : {Failure::answer({{"uri", "http://f"}}), Failure::status(503)}) {
        service.forgetRequests();
        service.failOnce(restPath("chatfiles"), failure);
        const CPMessagePtr message = messageTo("bob", file());
        message->addMessageBody(file());
        EXPECT_EQ(codeOf(chat.sendMessage(message)), 1040);
        EXPECT_EQ(service.requests(restPath("chatfiles")).size(), 1);
    }
    EXPECT_TRUE(peer.stanzas("message").isEmpty());

    service.failOnce(restPath("chatfiles"), Failure::status(401));
    const CPMessagePtr slow = start(messageTo("bob", file())), quick = start();
    EXPECT_TRUE(peer.next("message").child("body").text.contains(restPath("chatfiles/")));
    EXPECT_EQ(peer.next("message").id(), quick->messageId());
}

TEST_F(SendingTest, GivesUpItsUploadAtALogoff)
{
    service.fail(restPath("chatfiles"), Failure::silence());
    const CPMessagePtr message = start(messageTo("bob", CPFileMessageBody(QByteArray("essay"), "essay.txt")));
    ASSERT_TRUE(waitFor([&] { return !service.requests(restPath("chatfiles")).isEmpty(); }));
    ASSERT_FALSE(chat.logoffWithError());
    EXPECT_GT(outcomeOf(message), 0);
}

}
