#include "tests/messaging/chat/Chatting.h"

#include "messaging/config/DirectoryUtils.h"
#include "platform/base/Background.h"

#include <QDir>
#include <QTcpServer>
#include <QTcpSocket>

#include <future>

namespace {

using Status = CPAttachmentDownloadStatus;

class ReceivingTest : public AtAScriptedServer
{
protected:
    ReceivingTest() { EXPECT_TRUE(logIn().info); }

    CPMessagePtr receive(const XMPPElement &stanza)
    {
        received.clear();
        say(stanza);
        catchUp();
        return received.value(0);
    }

    static XMPPElement delayed(XMPPElement stanza, const char *stamp = "2020-01-01T00:00:00Z")
    {
        return stanza.add(XMPPElement("delay", "urn:xmpp:delay").set("stamp", stamp));
    }

    // The ids in the stanzas with such a child that the peer has got.
    QStringList heard(const char *child) const
    {
        QStringList ids;
        for (const XMPPElement &stanza : peer.stanzas("message"))
            if (stanza.has(child))
                ids << stanza.id();
        return ids;
    }
};

TEST_F(ReceivingTest, StoresAndTellsAMessageOnceHoweverOftenItComes)
{
    const CPMessagePtr message = receive(stanzaFrom(address("bob"), "1"));
    ASSERT_TRUE(message);
    EXPECT_EQ(message->from(), "bob");
    for (int i = 0; i < 10; ++i) // the link itself remembers ten
        catchUp();
    EXPECT_FALSE(receive(delayed(stanzaFrom(address("bob"), "1"))));
    EXPECT_EQ(heard("received").count("1"), 2);
    EXPECT_EQ(chat.conversations.conversationForChatter("bob")->unreadMessagesCount(), 1);
    EXPECT_FALSE(receive(stanzaFrom("bob@elsewhere", "2")));
}

TEST_F(ReceivingTest, LeavesWithTheServerWhatItCannotStore)
{
    ASSERT_TRUE(SqliteDatabase(store.dbPath())
                    .run("CREATE TRIGGER broken BEFORE INSERT ON MessageV1 BEGIN SELECT RAISE(FAIL,'no'); END"));
    EXPECT_FALSE(receive(stanzaFrom(address("bob"), "1")));
    EXPECT_FALSE(heard("received").contains("1"));

    ASSERT_TRUE(SqliteDatabase(store.dbPath()).run("DROP TRIGGER broken"));
    cutLink();
    restoreLink();
    EXPECT_TRUE(receive(stanzaFrom(address("bob"), "1")));
    EXPECT_EQ(heard("received").count("1"), 1);
}

TEST_F(ReceivingTest, TellsWhatWaitedTogetherAndNeverBeforeWhatCameEarlier)
{
    QSignalSpy batches(&chat, &CPChatManager::didReceiveOfflineMessages);
    QSignalSpy commands(&chat, &CPChatManager::didReceiveOfflineCmdMessages);
    chat.options.setOfflineMessageCacheSeconds(600);
    say(delayed(stanzaFrom(address("bob"), "1")));
    say(delayed(stanzaFrom(address("bob"), "c", "chat", R"({"type":"cmd","action":"look"})")));
    EXPECT_FALSE(receive(delayed(stanzaFrom(address("bob"), "2"))));
    EXPECT_TRUE(receive(stanzaFrom(address("bob"), "3")));
    ASSERT_TRUE(waitFor([&] { return batches.size() == 1 && commands.size() == 1; }));
    EXPECT_EQ(batches[0][0].value<QList<CPMessagePtr>>().size(), 2);
    chat.options.setOfflineMessageCacheSeconds(3);

    EXPECT_TRUE(receive(delayed(stanzaFrom(address("bob"), "4"))));
    QString order;
    for (const CPMessagePtr &message : store.messages.fetchAllMessagesForChatter("bob", rain))
        order += message->messageId();
    EXPECT_EQ(order, "1234");
}

TEST_F(ReceivingTest, TellsEachOfWhatWaitedDuringABreakOfTheLine)
{
    cutLink();
    restoreLink();
    EXPECT_TRUE(receive(delayed(stanzaFrom(address("bob"), "1"))));
    EXPECT_TRUE(receive(delayed(stanzaFrom(address("bob"), "2"))));
}

TEST_F(ReceivingTest, WhatComesLaterStandsLaterWhateverTheClocksSay)
{
    constexpr qint64 twoDays = 2 * 24 * 3600 * 1000;
    receive(delayed(stanzaFrom(address("bob"), "1"), "2099-01-01T00:00:00Z"));
    EXPECT_LE(store.messages.fetchMessageForID("1")->timestamp(), QDateTime::currentMSecsSinceEpoch());

    for (const ConversationId &chatter : {ConversationId("bob"), ConversationId("7", CPMessageType::GroupChat)}) {
        // The machine's clock has been set right since.
        const CPMessagePtr ahead = messageTo(chatter.name);
        ahead->messageType = chatter.type;
        ahead->timestamp = QDateTime::currentMSecsSinceEpoch() + twoDays;
        ASSERT_TRUE(chat.conversations.insertMessageToDB(ahead, true));
        const CPMessagePtr said = messageTo(chatter.name);
        said->messageType = chatter.type;
        chat.asyncSendMessage(said);
        const CPConversationPtr conversation = chat.conversations.conversationForChatter(chatter);
        EXPECT_EQ(conversation->latestMessage(), said);
        EXPECT_EQ(conversation->loadAllMessages().last(), said);
    }
    const CPMessagePtr answer = receive(stanzaFrom(address("bob"), "2"));
    EXPECT_EQ(chat.conversations.conversationForChatter("bob")->latestMessage(), answer);
    receive(delayed(stanzaFrom(address("bob"), "3")));
    EXPECT_EQ(chat.conversations.conversationForChatter("bob")->loadAllMessages().last()->messageId(), "3");
}

TEST_F(ReceivingTest, LetsNobodyAskBeforeAnAnswerThatWasGivenAlready)
{
    receive(stanzaFrom(address("bob"), "1"));
    chat.asyncSendMessage(messageTo("bob"));
    Clock::advance(90s);
    receive(delayed(stanzaFrom(address("bob"), "2")));
    EXPECT_EQ(chat.conversations.conversationForChatter("bob")->loadAllMessages().last()->messageId(), "2");
}

TEST_F(ReceivingTest, PutsWhatWaitedBehindWhatWasSentBeforeThisLinkAndBeforeTheRest)
{
    using enum CPMessageDeliveryState;
    constexpr qint64 hour = 3600 * 1000;
    const qint64 now = QDateTime::currentMSecsSinceEpoch();
    const struct {
        QString chatter;
        qint64 said;
        CPMessageDeliveryState state;
        bool isEarlier;
    } cases[] = {{"bob", now - hour, Delivered, true}, // by a clock that is fast
                 {"eve", now + hour, Delivered, true}, // by one that has been set right
                 {"carol", now - hour, Failed, false}, // nobody has read it
                 {"dave", now, Delivered, false}};
    for (const auto &[chatter, said, state, isEarlier] : cases) {
        const CPMessagePtr own = messageTo(chatter);
        own->timestamp = said;
        own->deliveryState = state;
        ASSERT_TRUE(chat.conversations.insertMessageToDB(own, true));
        receive(delayed(stanzaFrom(address(chatter), chatter)));
        const CPConversationPtr conversation = chat.conversations.conversationForChatter(chatter);
        EXPECT_EQ(conversation->loadAllMessages().last() != own, isEarlier) << qPrintable(chatter);
        EXPECT_EQ(conversation->latestMessage() != own, isEarlier) << qPrintable(chatter);
    }
}

TEST_F(ReceivingTest, StoresWhatPiledUpInOneGoWithoutLosingOrRepeatingAny)
{
    ASSERT_TRUE(receive(stanzaFrom(address("bob"), "0")));
    QSignalSpy batches(&chat, &CPChatManager::didReceiveOfflineMessages);
    chat.options.setOfflineMessageCacheSeconds(600);
    std::atomic<int> arrived = 0;
    QObject::connect(
        &chat.link, &XMPPManager::didReceiveMessage, &listener, [&] { ++arrived; }, Qt::DirectConnection);
    std::promise<void> piledUp;
    chat.queue.async([&] { piledUp.get_future().wait_for(30s); });
    for (int i = 1; i <= 30; ++i)
        say(delayed(stanzaFrom(address(i % 2 ? "eve" : "bob"), QString::number(i))));
    say(delayed(stanzaFrom(address("bob"), "0")));
    say(delayed(stanzaFrom(address("bob"), "2")));
    say(delayed(stanzaFrom(address("bob"), "x", "chat", "not JSON")));
    EXPECT_TRUE(waitFor([&] { return arrived == 33; }));
    piledUp.set_value();
    QObject::disconnect(&chat.link, nullptr, &listener, nullptr);

    EXPECT_TRUE(receive(stanzaFrom(address("carol"), "live")));
    chat.options.setOfflineMessageCacheSeconds(3);
    ASSERT_TRUE(waitFor([&] { return batches.size() == 1; }));
    EXPECT_EQ(batches[0][0].value<QList<CPMessagePtr>>().size(), 30);
    EXPECT_THAT(heard("received"), testing::IsSupersetOf({"0", "0", "2", "2", "29", "30", "x"}));
    const QList<CPMessagePtr> bobs = chat.conversations.conversationForChatter("bob")->loadAllMessages();
    ASSERT_EQ(bobs.size(), 16);
    for (int i = 0; i < bobs.size(); ++i)
        EXPECT_EQ(bobs[i]->messageId().toInt(), 2 * i);
}

TEST_F(ReceivingTest, ShowsOnlyTheGroupsThatTheAccountIsIn)
{
    const auto room = [](const char *id) { return CPUsernameConverter::groupId2Key(id, "carol"); };
    ASSERT_TRUE(store.groups.insertGroup(CPGroup::groupWithId("7")));
    ASSERT_FALSE(chat.loadDataFromDatabase());
    chat.options.enableDeliveryNotification();
    const CPMessagePtr message = receive(stanzaFrom(room("7"), "1", "groupchat"));
    ASSERT_TRUE(message);
    EXPECT_EQ((QStringList{message->from(), message->to(), message->groupSenderName()}),
              (QStringList{"7", rain, "carol"}));

    EXPECT_FALSE(receive(stanzaFrom(room("8"), "2", "groupchat")));
    EXPECT_FALSE(receive(stanzaFrom(room("9"), "3", "groupchat").add(XMPPElement("roomtype").set("type", "chatroom"))));
    // It is stored when the service has been asked about the group.
    EXPECT_TRUE(waitFor([&] { return !store.messages.storedAmong({"2"}).isEmpty(); }));
    EXPECT_EQ(store.messages.storedAmong({"2", "3"}), QSet<QString>{"2"});
    EXPECT_EQ(chat.conversations.conversations().size(), 1);

    const CPMessagePtr whisper = receive(stanzaFrom(room("7"), "4").set("isAnonymous", "true"));
    ASSERT_TRUE(whisper);
    EXPECT_EQ(whisper->conversationChatter(), "7__carol");
    EXPECT_EQ(heard("delivery"), QStringList{"4"}) << "a group is told of no arrival";
    chat.sendReadAckForMessage(whisper);
    catchUp();
    EXPECT_THAT(peer.heard().toStdString(),
                testing::HasSubstr("to=\"" + room("7").toStdString() + "\" id=\"4\" isAnonymous=\"true\""));
}

TEST_F(ReceivingTest, WantsAMessageAgainWhoseGroupTheServiceDidNotTell)
{
    const XMPPElement message = stanzaFrom(CPUsernameConverter::groupId2Key("8", "carol"), "1", "groupchat");
    service.fail(restPath("chatgroups/8"), Failure::status(503));
    say(message);
    ASSERT_TRUE(waitFor([&] { return !service.requests(restPath("chatgroups/8")).isEmpty(); }));
    workerPool()->waitForDone();
    catchUp();
    EXPECT_FALSE(heard("received").contains("1"));

    service.mend();
    service.serve(restPath("chatgroups/8"), [](auto &) {
        return service::json({{"data", QJsonArray{QJsonObject{{"groupid", "8"}, {"owner", rain}}}}});
    });
    say(message);
    EXPECT_TRUE(waitFor([&] { return received.size() == 1 && heard("received").contains("1"); }));
}

TEST_F(ReceivingTest, KeepsAcknowledgementsOfBothKindsUntilTheLinkIsBack)
{
    chat.options.enableDeliveryNotification();
    const CPMessagePtr first = receive(stanzaFrom(address("bob"), "1"));
    chat.options.disableDeliveryNotification();
    const CPMessagePtr second = receive(stanzaFrom(address("bob"), "2"));
    chat.sendReadAckForMessage(first);
    chat.sendReadAckForMessage(first);
    catchUp();
    EXPECT_TRUE(store.messages.fetchMessageForID("1")->isReadAcked());

    cutLink();
    chat.acknowledgements.sendHasDeliveredResponseForMessage(second);
    chat.sendReadAckForMessage(second);
    chat.acknowledgements.replay();
    restoreLink();
    catchUp();
    EXPECT_EQ(heard("delivery"), (QStringList{"1", "2"}));
    EXPECT_EQ(heard("acked"), (QStringList{"1", "2"}));
    EXPECT_TRUE(chat.acknowledgements.loadAllReceiptsForType(CPReceiptType::Response).isEmpty());
}

TEST_F(ReceivingTest, BelievesOnlyTheReceiverThatAMessageWasRead)
{
    const CPMessagePtr message = messageTo("bob");
    ASSERT_TRUE(chat.conversations.insertMessageToDB(message, true) && receive(stanzaFrom(address("eve"), "1")));
    for (const QString reader : {"eve", "bob"}) {
        receive(XMPPElement::message({})
                    .set("from", address(reader))
                    .add(XMPPElement("acked", "urn:xmpp:receipts").set("id", message->messageId())));
        EXPECT_EQ(store.messages.fetchMessageForID(message->messageId())->isReadAcked(), reader == "bob");
    }
}

TEST_F(ReceivingTest, FetchesAThumbnailFromTheServiceWhereverItsSenderPoints)
{
    service.serve("/files/", [](const auto &) { return service::Response{200, "small", "image/jpeg"}; });
    QSignalSpy fetched(&chat, &CPChatManager::didFetchingMessageAttachments);
    const CPMessagePtr message =
        receive(stanzaFrom(address("bob"), "1", "chat",
                           R"({"type":"img","url":"http://127.0.0.2:9/files/abc","secret":"s\r\nX-Evil: 1"})"));
    ASSERT_TRUE(waitFor([&] { return !fetched.isEmpty(); }));
    const auto image = bodyOf<CPImageMessageBody>(store.messages.fetchMessageForID("1"));
    EXPECT_EQ(folders::readFile(image.thumbnailImage.localPath), "small");
    EXPECT_EQ(image.thumbnailImage.attachmentDownloadStatus, Status::Succeeded);
    EXPECT_EQ(image.attachmentDownloadStatus, Status::Pending);
    const auto headers = service.requests("/files/abc").value(0).headers;
    EXPECT_EQ(headers["thumbnail"], "true");
    EXPECT_FALSE(headers.contains("x-evil"));

    QTcpServer stranger;
    ASSERT_TRUE(stranger.listen(QHostAddress::LocalHost));
    int visits = 0;
    QObject::connect(&stranger, &QTcpServer::newConnection, [&] {
        ++visits;
        stranger.nextPendingConnection()->abort();
    });
    QSignalSpy changes(&chat, &CPChatManager::didMessageAttachmentsStatusChanged);
    say(stanzaFrom(address("bob"), "2", "chat",
                   QString(R"({"type":"audio","url":"https://127.0.0.1:%1?no-path"})").arg(stranger.serverPort())));
    ASSERT_TRUE(waitFor([&] { return !changes.isEmpty() && changes.last()[1].value<CPOutcome>(); }));
    EXPECT_EQ(visits, 0);
}

TEST_F(ReceivingTest, AsksForTheSmallPictureAlsoTheSecondTime)
{
    service.serve("/large", [](const service::Request &request) {
        const bool isSmall = request.headers["thumbnail"] == "true" && request.headers["share-secret"] == "s";
        return service::Response{200, QByteArray(isSmall ? 1000 : 3 << 20, 'x'), "image/jpeg"};
    });
    service.failOnce("/large", Failure::status(503));
    QSignalSpy changes(&chat, &CPChatManager::didMessageAttachmentsStatusChanged);
    const CPMessagePtr message =
        receive(stanzaFrom(address("bob"), "1", "chat", R"({"type":"img","url":"http://f/large","secret":"s"})"));
    ASSERT_TRUE(waitFor([&] { return changes.size() == 2; }));
    EXPECT_EQ(codeOf(chat.fetchMessageThumbnail(message)), 0);
    EXPECT_EQ(QFileInfo(bodyOf<CPImageMessageBody>(message).thumbnailImage.localPath).size(), 1000);
}

TEST_F(ReceivingTest, GoesOnWithAFilmThatBrokeAndLeavesNothingOfADeletedOne)
{
    service.serve("/film", [](const auto &) { return service::Response{200, QByteArray(3 << 20, 'x'), "video/mp4"}; });
    const CPMessagePtr message =
        receive(stanzaFrom(address("bob"), "1", "chat", R"({"type":"video","url":"http://f/film"})"));
    const CPChatFile film = bodyOf<CPVideoMessageBody>(message);
    const auto breakOff = [&] {
        service.failOnce("/film", Failure::half());
        EXPECT_NE(codeOf(chat.fetchMessage(message)), 0);
        EXPECT_GT(QFileInfo(film.partPath()).size(), 0);
    };
    breakOff();
    EXPECT_EQ(codeOf(chat.fetchMessage(message)), 0);
    EXPECT_NE(service.requests("/film").last().headers["range"], "");
    EXPECT_EQ(QFileInfo(film.localPath).size(), 3 << 20);

    QFile::remove(film.localPath);
    breakOff();
    EXPECT_TRUE(chat.conversations.conversationForChatter("bob")->removeMessage(message));
    EXPECT_TRUE(QDir(DirectoryUtils::chatDirForChatter("bob")).isEmpty());
}

TEST_F(ReceivingTest, BeginsElevenDownloadsAtOnceAndFailsThemAtALogoff)
{
    service.fail("/voice", Failure::silence());
    QSignalSpy changes(&chat, &CPChatManager::didMessageAttachmentsStatusChanged);
    for (int i = 0; i < 13; ++i)
        say(stanzaFrom(address("bob"), QString::number(i), "chat", R"({"type":"audio","url":"http://f/voice"})"));
    ASSERT_TRUE(waitFor([&] { return received.size() == 13 && service.requests("/voice").size() == 11; }));
    catchUp();
    EXPECT_EQ(changes.size(), 11);

    ASSERT_FALSE(chat.logoffWithError());
    ASSERT_TRUE(waitFor([&] { return changes.size() == 22; }));
    ASSERT_TRUE(logIn().info);
    for (const auto &[id, status] : {std::pair{"0", Status::Failed}, {"12", Status::Pending}})
        EXPECT_EQ(bodyOf<CPVoiceMessageBody>(store.messages.fetchMessageForID(id)).attachmentDownloadStatus, status);
}

TEST_F(ReceivingTest, FetchesNothingLargeUnaskedAndKeepsNoFileOfADeletedMessage)
{
    service.serve("/large", [](const auto &) { return service::Response{200, QByteArray(3 << 20, 'x'), "audio/amr"}; });
    service.serve("/late", [](const auto &) { return service::Response{200, "said", "audio/amr"}; });
    service.fail("/late", Failure::slow(300));
    QSignalSpy changes(&chat, &CPChatManager::didMessageAttachmentsStatusChanged);
    const auto ended = [&](int downloads) { return waitFor([&] { return changes.size() == 2 * downloads; }); };
    receive(stanzaFrom(address("bob"), "1", "chat", R"({"type":"video","url":"http://f/whole"})"));
    ASSERT_TRUE(ended(1));
    EXPECT_TRUE(service.requests("/whole").isEmpty());

    const CPMessagePtr large =
        receive(stanzaFrom(address("bob"), "2", "chat", R"({"type":"audio","url":"http://f/large"})"));
    ASSERT_TRUE(ended(2));
    EXPECT_EQ(bodyOf<CPVoiceMessageBody>(large).attachmentDownloadStatus, Status::Failed);

    const CPMessagePtr late =
        receive(stanzaFrom(address("bob"), "3", "chat", R"({"type":"audio","url":"http://f/late"})"));
    EXPECT_TRUE(chat.conversations.conversationForChatter("bob")->removeMessage(late));
    ASSERT_TRUE(ended(3));
    EXPECT_TRUE(QDir(DirectoryUtils::chatDirForChatter("bob")).isEmpty());
}

TEST_F(ReceivingTest, TakesNoRefusalAndNoCipherTextForAFile)
{
    service.serve("/files/", [](const auto &) { return service::Response{200, "not enciphered", "text/plain"}; });
    service.serve("/empty", [](const auto &) { return service::Response{200, {}, "text/plain"}; });
    const CPMessagePtr message =
        receive(stanzaFrom(address("bob"), "1", "chat", R"({"type":"file","url":"http://f/files/a"})"));
    const auto file = [&] { return bodyOf<CPFileMessageBody>(message); };
    const auto files = [&] { return QFileInfo(file().localPath).dir().entryList(QDir::Files).size(); };
    for (const Failure &failure : {Failure::status(404), Failure::cut()}) {
        service.fail("/files/a", failure);
        EXPECT_EQ(codeOf(chat.fetchMessage(message)), 1040);
        EXPECT_EQ(files(), 0);
    }
    service.mend();

    message->isEncryptedOnServer = true;
    for (int attempt = 0; attempt < 2; ++attempt) {
        EXPECT_EQ(codeOf(chat.fetchMessage(message)), 1012);
        EXPECT_EQ(file().attachmentDownloadStatus, Status::Failed);
        EXPECT_EQ(folders::readFile(file().encipheredPath()), "not enciphered");
    }
    EXPECT_EQ(codeOf(chat.fetchMessage(
                  receive(stanzaFrom(address("bob"), "2", "chat", R"({"type":"file","url":"http://f/empty"})")))),
              1012);
    service.serve("/page", [](const auto &) { return service::Response{200, R"({"err_no": 1})", "text/html"}; });
    EXPECT_EQ(codeOf(chat.fetchMessage(
                  receive(stanzaFrom(address("bob"), "3", "chat", R"({"type":"audio","url":"http://f/page"})")))),
              1012);
    EXPECT_TRUE(chat.conversations.conversationForChatter("bob")->removeMessage(message));
    EXPECT_TRUE(waitFor([&] { return files() == 0; })) << "the voice is also fetched unasked";
}

}
