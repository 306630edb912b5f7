#include "app/chat/input/RecordButton.h"
#include "app/chat/location/LocationViewController.h"
#include "app/chat/viewers/CameraViewController.h"
#include "app/chat/viewers/PhotoBrowser.h"
#include "app/chat/voice/CPCDDeviceManager.h"
#include "app/session/JoinedChatrooms.h"
#include "app/session/Notifications.h"
#include "app/session/People.h"
#include "messaging/group/XMPPRoom.h"
#include "messaging/message/CPMessagePool.h"
#include "platform/base/Background.h"
#include "platform/ui/Theme.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/controls/Spinner.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/pictures/VideoView.h"
#include "service/messaging/ChatServer.h"
#include "tests/app/chat/ChatTest.h"

#include <QBuffer>
#include <QFileDialog>
#include <QRandomGenerator>
#include <QSemaphore>
#include <QSignalSpy>

namespace {

// The real screens of one student, and others at the chat server. A peer sends a file by naming one that it got.
class Chatting : public ChatTest
{
protected:
    void choose(const QString &offer)
    {
        ASSERT_TRUE(tapNamed("chatBar.more"));
        ASSERT_TRUE(tapText(offer));
    }

    void openCamera()
    {
        choose("拍照");
        ASSERT_TRUE(waitFor([this] { return !videoView()->picture().isNull(); }));
        EXPECT_TRUE(settings.boolean(keys::isShowPicker));
    }

    VideoView *videoView() const { return static_cast<VideoView *>(window.top()->children().first()); }

    bool showsThumbnail() const
    {
        return waitFor([this] { return !lastCell().bubbleView->findChild<PictureView *>()->picture().isNull(); });
    }

    // Counted from the first sound on: a busy machine opens the microphone late.
    static void talk(int milliseconds)
    {
        EXPECT_TRUE(waitFor([] { return CPCDDeviceManager::sharedInstance().cpPeekRecorderVoiceMeter() > 0; }));
        QTest::qWait(milliseconds);
    }

    void holdToTalk(int milliseconds)
    {
        QTest::mousePress(bar->recordButton, Qt::LeftButton);
        if (milliseconds > 0)
            talk(milliseconds);
        QTest::mouseRelease(bar->recordButton, Qt::LeftButton);
    }

    // Whatever the student's client has acknowledged so far has reached the peer before a text does.
    qsizetype readByStudent(Peer &peer)
    {
        drain();
        write("mark");
        peer.hear();
        return peer.read.size();
    }
};

TEST_F(Chatting, TextsGoBothWaysAndAreReadOnlyWhenSeen)
{
    Peer peer(other);
    open();
    write("你好 ");
    EXPECT_EQ(peer.hear(), words("你好 "));
    ASSERT_TRUE(shows(1));
    EXPECT_TRUE(waitFor([this] { return !lastCell().activtiy->isVisible(); }));
    EXPECT_FALSE(lastCell().hasRead->isVisible());
    peer.readLast();
    EXPECT_TRUE(waitFor([this] { return lastCell().hasRead->isVisible(); }));

    peer.say(words("早[:D]"));
    ASSERT_TRUE(shows(2));
    EXPECT_EQ(lastCell().messageModel()->content, "早😃");
    EXPECT_TRUE(waitFor([&] { return peer.read.size() == 1; }));
    write("  "); // says nothing, and is not sent
    bar->inputTextView->setPlainText("😃");
    write({});
    EXPECT_EQ(peer.hear(), words("[:D]"));

    const CPConversationPtr conversation = chat.conversations.conversationForChatter(other);
    const std::pair<std::function<void()>, std::function<void()>> absences[] = {
        {[this] { stack().push(new ViewController); }, [this] { stack().pop(); }},
        {[this] { window.showMinimized(); }, [this] { window.showNormal(); }}};
    for (const auto &[leave, comeBack] : absences) {
        const qsizetype read = peer.read.size();
        const int count = int(messages().size());
        leave();
        peer.say(words("在吗"));
        ASSERT_TRUE(shows(count + 1));
        drain();
        EXPECT_EQ(conversation->unreadMessagesCount(), 1);
        EXPECT_FALSE(messages().last()->isReadAcked());
        comeBack();
        EXPECT_TRUE(waitFor([&] { return peer.read.size() == read + 1 && conversation->unreadMessagesCount() == 0; }));
    }

    screen->present(new ViewController);
    stack().push(new ViewController);
    window.leadElsewhere();
    peer.say(words("看到了吗"));
    ASSERT_TRUE(waitFor([&] { return conversation->unreadMessagesCount() == 1; }));
    theme::setAnimated(true);
    stack().pop();
    EXPECT_TRUE(waitFor([this] { return window.top() != delegate.customTab; }));
    theme::setAnimated(false);
    drain();
    EXPECT_EQ(conversation->unreadMessagesCount(), 1) << "what had waited with the chat covered it at once";
}

TEST_F(Chatting, APictureIsChosenSentShownAndAcknowledgedWhenOpened)
{
    QImage picture(800, 400, QImage::Format_RGB32);
    picture.fill(Qt::darkCyan);
    ASSERT_TRUE(picture.save(home.filePath("chosen.png")));
    Peer peer(other);
    open();
    choose("图片");
    EXPECT_TRUE(settings.boolean(keys::isShowPicker));
    emit window.findChild<QFileDialog *>()->filesSelected({home.filePath("chosen.png")});
    screen->hideImagePicker();
    EXPECT_TRUE(waitFor([this] { return !settings.boolean(keys::isShowPicker); }));
    pressKey(Qt::Key_X);
    EXPECT_EQ(bar->inputTextView->text(), "x") << "what is typed next belongs to the chat";

    const QJsonObject body = peer.hear();
    EXPECT_EQ(body["filename"], "image.jpg");
    EXPECT_EQ(body["size"]["width"], 480);
    CPMessageBodies own = messages().first()->messageBodies();
    EXPECT_EQ(thumbnailOf(own[0])->attachmentDownloadStatus, CPAttachmentDownloadStatus::Succeeded);
    peer.say(body);
    ASSERT_TRUE(shows(2) && showsThumbnail());
    const CPMessagePtr received = messages().last();
    EXPECT_EQ(readByStudent(peer), 0);
    tap(table->cellOf(received)->bubbleView);
    ASSERT_TRUE(waitFor([this] { return qobject_cast<PhotoBrowser *>(window.top()); }));
    savePicture(window, "chat-browser");
    EXPECT_TRUE(waitFor([&] { return peer.read.size() == 1; }));
    ASSERT_TRUE(tapNamed("browser.close"));
    EXPECT_TRUE(screen->isOnScreen());

    choose("图片");
    EXPECT_EQ(window.findChild<QFileDialog *>()->directory().path(), home.path());
}

TEST_F(Chatting, ALargePictureOpensAlsoWhenNoSmallOneComes)
{
    QImage noise(1200, 900, QImage::Format_RGB32);
    QRandomGenerator::global()->fillRange(reinterpret_cast<quint32 *>(noise.bits()), noise.sizeInBytes() / 4);
    QBuffer file;
    ASSERT_TRUE(noise.save(&file, "PNG") && file.size() > 2 << 20);
    service.serve("/noise", [data = file.data()](const auto &) { return service::Response{200, data, "image/png"}; });
    Peer peer(other);
    open();
    peer.say({{"type", "img"}, {"filename", "a.png"}, {"url", service.address() + "/noise"}});
    ASSERT_TRUE(shows(1));
    EXPECT_TRUE(
        waitFor([this] { return lastCell().bubbleView->findChild<PictureView *>()->name() == "imageDownloadFail"; }));
    tap(lastCell().bubbleView);
    EXPECT_TRUE(waitFor([this] { return qobject_cast<PhotoBrowser *>(window.top()); }));
    EXPECT_TRUE(service.requests("/noise").last().headers["thumbnail"].isEmpty());
}

TEST_F(Chatting, AMovieIsFilmedSentAndPlayed)
{
    Peer peer(other);
    open();
    openCamera();
    ASSERT_TRUE(tapText("视频") && tapNamed("camera.shutter"));
    ASSERT_TRUE(waitFor([] { return findText("00:01") || findText("00:02") || findText("00:03"); }));
    savePicture(window, "chat-camera");
    ASSERT_TRUE(tapNamed("camera.shutter"));
    const QJsonObject body = peer.hear();
    EXPECT_EQ(body["filename"], "video.mp4");
    peer.say(body);
    ASSERT_TRUE(shows(2) && showsThumbnail());
    EXPECT_EQ(readByStudent(peer), 0);
    tap(table->cellOf(messages()[1])->bubbleView);
    ASSERT_TRUE(waitFor([this] { return !screen->isOnScreen() && videoView()->picture().width() == 960; }));
    savePicture(window, "chat-movie");
    EXPECT_TRUE(waitFor([&] { return peer.read.size() == 1; }));

    auto *call = new ViewController;
    window.present(call);
    stack().pop();
    EXPECT_EQ(window.top(), call);
    call->dismiss();
    EXPECT_EQ(window.top(), delegate.customTab) << "the movie has left with its chat";
}

TEST_F(Chatting, APhotoIsTakenAndAMovieThatIsCutOffIsNotSent)
{
    QDir(DirectoryUtils::chatBufferDir()).removeRecursively();
    open();
    openCamera();
    ASSERT_TRUE(tapText("视频"));
    const QDir buffer(DirectoryUtils::chatBufferDir(), "*.mp4");
    const std::function<void()> ends[] = {[&] {
                                              QDir(buffer.path()).removeRecursively();
                                              ASSERT_TRUE(tapNamed("camera.shutter"));
                                          },
                                          [&] {
                                              ASSERT_TRUE(waitFor([] { return findText("00:01"); }));
                                              window.showMinimized();
                                          }};
    for (const auto &end : ends) {
        ASSERT_TRUE(tapNamed("camera.shutter"));
        ASSERT_TRUE(waitFor([&] { return !buffer.isEmpty(); }));
        end();
        EXPECT_TRUE(hinted(text("camera.movieFail")));
        hints::hide();
    }
    window.showNormal();

    ASSERT_TRUE(tapText("照片") && tapNamed("camera.shutter"));
    ASSERT_TRUE(shows(1));
    EXPECT_TRUE(messages()[0]->contains(CPMessageBodyType::Image));

    device::setMediaDevices(false, true);
    choose("拍照");
    EXPECT_TRUE(findText(text("setting.cameraNoAuthority")));
}

TEST_F(Chatting, ACameraDoesNotWaitForWhoFollowsANoticeAsItKeepsCallsAway)
{
    open();
    openCamera();
    delegate.showHome(new ViewController);
    window.leadElsewhere();
    EXPECT_TRUE(waitFor([this] { return !settings.boolean(keys::isShowPicker); }));
    stack().pop();
    EXPECT_TRUE(screen->isOnScreen());
}

TEST_F(Chatting, WhatWasGivenIsSentWhateverHappensToTheScreen)
{
    Peer peer(other);
    open();
    ASSERT_TRUE(tapNamed("chatBar.voice"));
    QTest::mousePress(bar->recordButton, Qt::LeftButton);
    talk(1300);
    window.present(new ViewController, false); // as a call does
    EXPECT_EQ(peer.hear()["type"], "audio");
    window.top()->dismiss(false);

    holdToTalk(1300);
    stack().pop(false);
    EXPECT_EQ(peer.hear()["type"], "audio");

    ASSERT_TRUE(QImage(8, 8, QImage::Format_RGB32).save(home.filePath("chosen.png")));
    open();
    choose("图片");
    emit window.findChild<QFileDialog *>()->filesSelected({home.filePath("chosen.png")});
    stack().pop(false);
    EXPECT_EQ(peer.hear()["type"], "img");
}

TEST_F(Chatting, AVoiceIsRecordedSentAndPlayedOnce)
{
    Peer peer(other);
    open();
    ASSERT_TRUE(tapNamed("chatBar.voice"));
    holdToTalk(0);
    EXPECT_TRUE(hinted(text("media.timeShort")));
    EXPECT_FALSE(bar->recordButton->isEnabled());
    ASSERT_TRUE(waitFor([this] { return bar->recordButton->isEnabled(); }));
    holdToTalk(1800);
    const QJsonObject body = peer.hear();
    EXPECT_EQ(body["type"], "audio");
    peer.say(body);
    ASSERT_TRUE(shows(2));
    const MessageModelPtr own = table->cellOf(messages()[0])->messageModel(), received = lastCell().messageModel();
    ASSERT_TRUE(waitFor([&] { return QFile::exists(received->file().localPath); }));
    EXPECT_FALSE(received->message->isReadAcked());

    const auto press = [this](const MessageModelPtr &model) {
        screen->routerEventWithName({RouterEvent::AudioBubbleTap, model});
    };
    press(own);
    press(received);
    EXPECT_TRUE(received->isPlaying && !own->isPlaying && CPCDDeviceManager::sharedInstance().isPlaying());
    press(received);
    EXPECT_FALSE(received->isPlaying || CPCDDeviceManager::sharedInstance().isPlaying());
    EXPECT_TRUE(waitFor([&] { return peer.read.size() == 1; }));
    tap(lastCell().bubbleView);
    EXPECT_TRUE(waitFor([&] { return !received->isPlaying; }));
    stack().pop();
    workerPool()->waitForDone();
    CPMessagePool::clearPool(); // as after a restart
    open();
    EXPECT_TRUE(lastCell().messageModel()->isPlayed);
}

TEST_F(Chatting, APlaceIsSentAndOpenedAndCallsAreAskedFor)
{
    Peer peer(other);
    open();
    choose("位置");
    emit static_cast<LocationViewController *>(stack().top())->sendLocationLatitude(39.9, 116.4, "图书馆");
    stack().pop();
    EXPECT_EQ(peer.hear(), QJsonObject({{"type", "loc"}, {"lat", 39.9}, {"lng", 116.4}, {"addr", "图书馆"}}));
    ASSERT_TRUE(shows(1));
    tap(lastCell().bubbleView);
    EXPECT_TRUE(qobject_cast<LocationViewController *>(stack().top()) && findText("图书馆"));
    stack().pop();

    device::setMediaDevices(false, false);
    QSignalSpy calls(&Notifications::instance(), &Notifications::callOutWithChatter);
    choose("语音");
    EXPECT_EQ(calls.value(0), QVariantList({other, QVariant::fromValue(Notifications::Call::Voice)}));
    peer.say(words("打不通吗"));
    EXPECT_TRUE(waitFor([&] { return peer.read.size() == 1; })) << "a call that was not made covers nothing";
}

TEST_F(Chatting, ANoticeThatLeadsElsewhereClosesTheCamera)
{
    open();
    openCamera();
    delegate.customTab->select(2);
    window.leadElsewhere();
    EXPECT_TRUE(waitFor([this] { return !settings.boolean(keys::isShowPicker); })) << "calls are refused meanwhile";
    delegate.customTab->select(0);
    EXPECT_EQ(window.top(), delegate.customTab);
}

TEST_F(Chatting, WhatFailedIsSentAgainOnce)
{
    const CPMessagePtr failed = store(CPTextMessageBody("再来"), true);
    failed->deliveryState = CPMessageDeliveryState::Failed;
    Peer peer(other);
    open();
    ASSERT_TRUE(lastCell().retryButton->isVisible());
    lastCell().retryButton->click();
    lastCell().retryButton->click();
    EXPECT_EQ(peer.hear(), words("再来"));
    EXPECT_TRUE(waitFor([this] { return !lastCell().retryButton->isVisible() && !lastCell().activtiy->isVisible(); }));
    write("下一条");
    EXPECT_EQ(peer.hear(), words("下一条"));

    emit chat.didReceiveMessageId(failed->messageId(), other, errors::MessageContainSensitiveWords);
    EXPECT_EQ(hints::current(), text("message.forbiddenWords"));
}

TEST_F(Chatting, AMessageToSomebodyBlockedSaysWhyItIsRefused)
{
    CPBuddyManager &contacts = Chirpa::sharedInstance().contacts;
    ASSERT_FALSE(contacts.blockBuddy(other, CPRelationship::Both));
    open();
    write("在吗");
    EXPECT_TRUE(hinted(text("message.toBlocked")));
    EXPECT_FALSE(contacts.unblockBuddy(other));
}

TEST_F(Chatting, AGroupHasNamesAndNoReceiptsAndClosesWhenTheStudentIsRemoved)
{
    ASSERT_FALSE(Chirpa::sharedInstance().groups.fetchMyGroupsList().error);
    Peer teacher("tea20001");
    open({.chatter = "3002", .conversationType = CPMessageType::GroupChat, .title = "中考数学冲刺"});
    write("老师好");
    EXPECT_EQ(teacher.hear(), words("老师好"));
    EXPECT_TRUE(teacher.last.isGroup);
    teacher.say(words("今晚八点讲压轴题"), "3002", CPMessageType::GroupChat);
    ASSERT_TRUE(shows(2));
    EXPECT_TRUE(waitFor([this] { return findText("班主任王老师", table); }) && !findText(me, table));
    drain();
    EXPECT_FALSE(messages().last()->isReadAcked());
    savePicture(window, "chat-group");

    emit Notifications::instance().RemoveAllMessages("3001");
    drain();
    EXPECT_EQ(messages().size(), 2);
    emit Notifications::instance().RemoveAllMessages("3002");
    EXPECT_TRUE(shows(0));

    emit Chirpa::sharedInstance().groups.didLeaveGroup({CPGroup::groupWithId("3001")}, CPGroupLeaveReason::Destroyed);
    EXPECT_TRUE(screen->isOnScreen());
    stack().push(new ViewController);
    const auto [kick, told] = XMPPRoom("3002").kickOccupantsWithUsername({me});
    teacher.send(kick);
    teacher.send(told);
    EXPECT_TRUE(waitFor([this] { return stack().screens().size() == 1; }));

    open({.chatter = "3001", .conversationType = CPMessageType::GroupChat, .title = "初三(2)班"});
    emit Chirpa::sharedInstance().groups.didLeaveGroup({CPGroup::groupWithId("3001")}, CPGroupLeaveReason::Destroyed);
    EXPECT_EQ(stack().screens().size(), 1);
    EXPECT_EQ(hints::current(), text("group.dissolved").arg("初三(2)班"));
}

TEST_F(Chatting, ARoomIsEnteredAndLeftWithItsScreen)
{
    const ChatOpening room{.chatter = "4001", .conversationType = CPMessageType::ChatRoom, .title = "晚自习室"};
    const CPChatroomManager &chatrooms = Chirpa::sharedInstance().chatrooms;
    const auto enter = [&] {
        open(room);
        ASSERT_TRUE(waitFor([&] { return JoinedChatrooms::all().contains("4001"); }));
        JoinedChatrooms::forget("4001");
    };
    ASSERT_TRUE(waitFor([] { return People::shared().areFriendsKnown(); }));
    Peer teacher("tea20001");
    stack().push(new ChatViewController(room));
    stack().pop(); // before the server has answered
    enter();
    teacher.send(XMPPRoom("4001").joinRoomUsingNickname("headmaster"));
    EXPECT_TRUE(hinted(text("chatroom.join").arg("班主任王老师", "晚自习室")));
    write("我来了");
    EXPECT_EQ(teacher.hear(), words("我来了"));
    EXPECT_TRUE(teacher.last.isChatroom);
    teacher.say(words("欢迎"), "4001", CPMessageType::ChatRoom);
    ASSERT_TRUE(shows(2));

    stack().pop();
    EXPECT_TRUE(waitFor([&] {
        return chatrooms.joinedChatrooms().isEmpty()
            && !chat.conversations.conversationForChatter({"4001", CPMessageType::ChatRoom});
    }));
    enter();
    ASSERT_TRUE(shows(2)) << "the room tells what was said last";
    EXPECT_TRUE(table->cellOf(messages()[0])->messageModel()->isSender);
    using enum CPOfflineMessageBuffer::Status;
    ASSERT_TRUE(waitFor([&] { return chat.offlineMessageBuffer.offlineMessageStatus() == Finished; }));

    // The line is slow, and the student comes back before the leaving is over.
    QSemaphore line;
    ChatQueue("4001", CPMessageType::ChatRoom).run([&] { line.acquire(); }, ChatQueue::Lane::Server);
    stack().pop();
    open(room);
    EXPECT_TRUE(shows(2));
    line.release();
    ASSERT_TRUE(waitFor([&] { return JoinedChatrooms::all().contains("4001"); }));
    teacher.say(words("又来了"), "4001", CPMessageType::ChatRoom);
    ASSERT_TRUE(waitFor([this] { return !messages().isEmpty() && lastCell().messageModel()->content == "又来了"; }));
    EXPECT_TRUE(shows(3)) << messages().size();

    // A room that is entered again after a reconnection tells of a message before that is confirmed.
    const auto own = [&](const char *from, const char *to) {
        const auto message = std::make_shared<CPMessage>(to, from, CPMessageBodies{CPTextMessageBody("在吗")});
        message->messageType = CPMessageType::ChatRoom;
        message->groupSenderName = me;
        EXPECT_TRUE(chat.conversations.insertMessageToDB(message, true));
        return message;
    };
    const CPMessagePtr sent = own(me, "4001"), echo = own("4001", me);
    emit chat.didReceiveMessage(sent);
    emit chat.didReceiveMessage(echo);
    EXPECT_TRUE(shows(5));
    chat.conversations.changeMessageId(sent, echo->messageId());
    emit chat.didSendMessage(sent, {});
    EXPECT_TRUE(shows(4));
    EXPECT_EQ(messages().last(), sent);
    EXPECT_EQ(chat.conversations.loadMessageWithId(echo->messageId()), sent);

    // It may still wait for its place among the rows.
    const CPMessagePtr next = own(me, "4001"), late = own("4001", me);
    late->timestamp = late->timestamp() - 1000;
    emit chat.didReceiveMessage(next);
    EXPECT_TRUE(shows(5));
    emit chat.didReceiveMessage(late);
    chat.conversations.changeMessageId(next, late->messageId());
    emit chat.didSendMessage(next, {});
    for (int turn = 0; turn < 3; ++turn) {
        bool isOver = false;
        ChatQueue("4001", CPMessageType::ChatRoom).ask([] { return true; }, &window, [&](bool over) { isOver = over; });
        ASSERT_TRUE(waitFor([&] { return isOver; }));
    }
    EXPECT_EQ(messages().size(), 5);

    teacher.send(XMPPRoom("4001").destroyRoom());
    EXPECT_TRUE(hinted(text("chatroom.remove").arg("晚自习室")));
    EXPECT_EQ(stack().screens().size(), 1);
}

TEST_F(Chatting, WhatIsGivenIntoARoomArrivesAlsoWhenTheStudentGoesBackAtOnce)
{
    const ChatOpening room{.chatter = "4001", .conversationType = CPMessageType::ChatRoom, .title = "晚自习室"};
    const CPChatroomManager &chatrooms = Chirpa::sharedInstance().chatrooms;
    ASSERT_TRUE(QImage(8, 8, QImage::Format_RGB32).save(home.filePath("chosen.png")));
    Peer teacher("tea20001");
    teacher.send(XMPPRoom("4001").joinRoomUsingNickname("headmaster"));
    const auto enter = [&] {
        open(room);
        ASSERT_TRUE(waitFor([&] { return !screen->hasHud(); }));
    };
    const auto sendPicture = [&] {
        choose("图片");
        emit window.findChild<QFileDialog *>()->filesSelected({home.filePath("chosen.png")});
        stack().pop(false);
    };
    service.fail("/" + QString(configuration::text("messagingAppKey")).replace('#', '/') + "/chatfiles",
                 service::Failure::slow(1000));
    enter();
    write("再见");
    sendPicture();
    EXPECT_EQ(teacher.hear(), words("再见"));
    EXPECT_EQ(teacher.hear()["type"], "img");
    const auto hasLeft = [&] {
        return chatrooms.joinedChatrooms().isEmpty()
            && !chat.conversations.conversationForChatter({"4001", CPMessageType::ChatRoom});
    };
    EXPECT_TRUE(waitFor(hasLeft));

    enter();
    ASSERT_TRUE(tapNamed("chatBar.voice"));
    holdToTalk(1300);
    stack().pop(false);
    enter(); // before it is up
    EXPECT_EQ(teacher.hear()["type"], "audio");
    QTest::qWait(500);
    EXPECT_FALSE(hasLeft());
    write("我还在");
    EXPECT_EQ(teacher.hear(), words("我还在"));
}

TEST_F(Chatting, OfACrowdInARoomOnlyWhoIsReadOfIsAskedAbout)
{
    open({.chatter = "4001", .conversationType = CPMessageType::ChatRoom, .title = "晚自习室"});
    ASSERT_TRUE(waitFor([] { return JoinedChatrooms::all().contains("4001") && !People::shared().isAsking(); }));
    service.forgetRequests();
    CPChatroomManager &chatrooms = Chirpa::sharedInstance().chatrooms;
    const auto come = [&](const QString &username) {
        emit chatrooms.occupantDidJoin(CPChatroom::chatroomWithId("4001"), username);
    };
    come("stu10007");
    EXPECT_TRUE(hinted(text("chatroom.join").arg("周子墨", "晚自习室")));
    for (int number = 0; number < 100; ++number) {
        come(QString("stranger%1").arg(number));
        QCoreApplication::processEvents();
    }
    come("stu10008");
    EXPECT_TRUE(hinted(text("chatroom.join").arg("沈安", "晚自习室")));
    EXPECT_EQ(service.requests("/student/personal/friendinfo").size(), 2);
}

TEST_F(Chatting, ASignOutClosesTheChatAndNothingIsWrittenIntoTheVoidAfterIt)
{
    open();
    leaveMessaging();
    EXPECT_EQ(stack().screens().size(), 1);

    for (const bool isAskedFor : {true, false}) { // else the client has tried again by itself
        open();
        EXPECT_FALSE(bar->isEnabled());
        savePicture(window, "chat-signed-out");
        if (isAskedFor)
            ASSERT_TRUE(tapText(text("setting.loginAgain")));
        else
            session::enterMessaging();
        ASSERT_TRUE(waitFor([this] { return !screen && chat.isLoggedIn(); }));
        ASSERT_EQ(stack().screens().size(), 2);
        EXPECT_TRUE(stack().top()->findChild<DXMessageToolBar *>()->isEnabled());
        EXPECT_FALSE(findText(text("setting.loginAgain")));
        leaveMessaging();
    }
}

TEST_F(Chatting, WhatComesLateStandsWhereItWillStandWhenTheChatIsOpenedAgain)
{
    const qint64 now = QDateTime::currentMSecsSinceEpoch();
    store(CPTextMessageBody("1"), false, now - 5000);
    store(CPTextMessageBody("4"), true, now - 1000);
    open();
    for (const int number : {2, 3}) // each is told by itself after a break of the line
        emit chat.didReceiveMessage(store(CPTextMessageBody(QString::number(number)), false, now - 4000 + number));
    ASSERT_TRUE(shows(4));
    const auto order = [this] {
        QString order;
        for (const CPMessagePtr &message : messages())
            order += std::get<CPTextMessageBody>(message->messageBodies()[0]).text;
        return order;
    };
    EXPECT_EQ(order(), "1234");
    stack().pop(false);
    open();
    EXPECT_EQ(order(), "1234");
}

TEST_F(Chatting, WhatAStrangerMakesUpGetsASensibleRow)
{
    Peer peer(other);
    open();
    service.forgetRequests();
    const QJsonObject gone{{"type", "img"},
                           {"filename", "a.jpg"},
                           {"url", "https://elsewhere.invalid/none"},
                           {"size", QJsonObject{{"width", 30000}, {"height", 2}}}};
    const QString endless(100000, 'W');
    peer.say(words(endless));
    ASSERT_TRUE(shows(1));
    EXPECT_LT(lastCell().height(), 5000);
    EXPECT_EQ(lastCell().messageModel()->content.size(), endless.size());
    peer.say(words(QString(50000, '\n')));
    peer.say({{"type", "file"}, {"filename", "a.exe"}, {"url", "https://elsewhere.invalid/a.exe"}});
    peer.say({{"type", "hologram"}});
    peer.say(words("<img src='" + service.address() + "/spy'><b>粗</b>"));
    peer.say(gone);
    ASSERT_TRUE(shows(6));
    EXPECT_TRUE(
        waitFor([this] { return lastCell().bubbleView->findChild<PictureView *>()->name() == "imageDownloadFail"; }));
    tap(lastCell().bubbleView);
    EXPECT_TRUE(hinted(text("message.imageFail")));
    EXPECT_TRUE(service.requests("/spy").isEmpty());
    savePicture(window, "chat-strange");
}

}
