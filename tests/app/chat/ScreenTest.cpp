#include "app/chat/tab/ChatListViewController.h"
#include "app/common/Today.h"
#include "app/session/Destinations.h"
#include "app/session/Notifications.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/pictures/VideoView.h"
#include "tests/app/chat/ChatTest.h"

#include <QClipboard>
#include <QDesktopServices>
#include <QPainter>

namespace {

const QString sampleMovie = ":/service/recordings/801.mp4";

class Browser : public QObject
{
    Q_OBJECT

public:
    Browser() { QDesktopServices::setUrlHandler("http", this, "open"); }
    ~Browser() override { QDesktopServices::unsetUrlHandler("http"); }

    Q_INVOKABLE void open(const QUrl &url) { opened << url.toString(); }

    QStringList opened;
};

class ChatScreen : public ChatTest
{
protected:
    // In threes of the same millisecond, so that pages end within them.
    void storeMany(int count)
    {
        const qint64 start = QDateTime::currentMSecsSinceEpoch() - 3'600'000;
        for (int number = 0; number < count; ++number)
            store(CPTextMessageBody(QString::number(number)), number % 2, start + number / 3 * 25'000);
    }

    void receive(const QString &words)
    {
        emit chat.didReceiveMessage(store(CPTextMessageBody(words)));
        drain();
    }

    int placeOf(const CPMessagePtr &message) const
    {
        const QWidget *cell = table->cellOf(message);
        return cell ? cell->mapTo(table, QPoint()).y() : -1000;
    }

    void holdOn(const CPMessagePtr &message)
    {
        const QWidget *bubble = table->cellOf(message)->bubbleView;
        const QPoint at = bubble->mapTo(&window, bubble->rect().center());
        QTest::mousePress(window.windowHandle(), Qt::LeftButton, {}, at);
        EXPECT_TRUE(waitFor([] { return findText("删除"); }));
        QTest::mouseRelease(window.windowHandle(), Qt::LeftButton, {}, at);
    }
};

TEST_F(ChatScreen, PagesBackAndReceivesWithoutMovingWhatIsRead)
{
    storeMany(50);
    open();
    ASSERT_EQ(messages().size(), 20);
    EXPECT_EQ(table->offset(), table->lastOffset());
    for (const int count : {40, 50}) {
        const CPMessagePtr read = messages().first();
        table->scrollToOffset(0, false);
        const int place = placeOf(read);
        ASSERT_TRUE(shows(count));
        EXPECT_EQ(placeOf(read), place);
    }
    for (int number = 0; number < 50; ++number)
        EXPECT_EQ(std::get<CPTextMessageBody>(messages()[number]->messageBodies()[0]).text, QString::number(number));

    const CPMessagePtr read = messages()[12];
    const int place = placeOf(read);
    receive("新的");
    const CPMessagePtr late = store(CPTextMessageBody("离线的"));
    chat.conversations.conversationForChatter(ConversationId(other))->markMessage(*late, false);
    emit chat.didReceiveOfflineMessages({late});
    ASSERT_TRUE(shows(52));
    EXPECT_TRUE(waitFor([&] { return late->isRead(); }));
    EXPECT_EQ(placeOf(read), place);

    write("我的");
    ASSERT_TRUE(shows(53));
    receive("又一条");
    EXPECT_EQ(table->offset(), table->lastOffset());
}

TEST_F(ChatScreen, ManyThatComeLateMoveNothingThatIsRead)
{
    storeMany(20);
    const CPMessagePtr own = store(CPTextMessageBody("还在吗"), true);
    open();
    table->scrollToOffset(0, false);
    ASSERT_TRUE(shows(21));
    const CPMessagePtr read = messages()[3];
    const int place = placeOf(read);
    const qint64 earlier = own->timestamp() - 60'000;
    for (int number = 0; number < 30; ++number)
        emit chat.didReceiveMessage(store(CPTextMessageBody("晚到的"), false, earlier));
    ASSERT_TRUE(shows(51));
    EXPECT_EQ(placeOf(read), place);
    EXPECT_EQ(messages().last(), own);
}

TEST_F(ChatScreen, AtMidnightTodayBecomesYesterdayOnWhatIsOpen)
{
    const QByteArray zone = qgetenv("TZ");
    // It is so many seconds past midnight here, whatever the clock says.
    const auto setClock = [](int seconds) {
        const int east = seconds - QDateTime::currentDateTimeUtc().time().msecsSinceStartOfDay() / 1000;
        qputenv("TZ",
                "HERE" + QTime(0, 0).addSecs(std::abs(east)).toString(east < 0 ? "+hh:mm:ss" : "-hh:mm:ss").toLatin1());
        Today::instance().look();
    };
    constexpr int day = 24 * 60 * 60;
    setClock(day - 60);
    store(CPTextMessageBody("晚安"), true, QDateTime::currentMSecsSinceEpoch() - 630'000);
    const std::function<void()> screens[] = {[this] { stack().push(new ChatListViewController); }, [this] { open(); }};
    for (const auto &show : screens) {
        setClock(day - 60);
        show();
        EXPECT_TRUE(waitFor([] { return findText("23:48"); }));
        setClock(day + 60);
        EXPECT_TRUE(findText("昨天 23:50"));
    }
    qputenv("TZ", zone);
}

TEST_F(ChatScreen, WhatIsTypedWhileItSlidesInIsNotLost)
{
    theme::setAnimated(true);
    open();
    QTest::keyClicks(window.focusWidget(), "hello");
    theme::setAnimated(false);
    EXPECT_EQ(bar->inputTextView->text(), "hello");
}

TEST_F(ChatScreen, TheMenuActsOnTheMessageThatWasHeld)
{
    store(CPTextMessageBody("第一"));
    const CPMessagePtr held = store(CPTextMessageBody("第二[:D]"));
    const CPMessagePtr place = store(CPLocationMessageBody{1, 2, "操场"});
    open();
    holdOn(held);
    savePicture(window, "chat-menu");
    ASSERT_TRUE(tapText("复制"));
    EXPECT_EQ(QGuiApplication::clipboard()->text(), "第二😃");

    holdOn(held);
    emit chat.didReceiveOfflineMessages({store(CPTextMessageBody("更早"), false, 1'000'000'000'000)});
    ASSERT_TRUE(shows(4) && tapText("删除") && shows(3));
    EXPECT_FALSE(messages().contains(held) || chat.conversations.loadMessageWithId(held->messageId()));

    holdOn(place);
    EXPECT_FALSE(findText("复制"));
    EXPECT_EQ(stack().top(), screen) << "holding is no tap";
}

TEST_F(ChatScreen, ClearsAfterAskingAndForgetsAnEmptyConversation)
{
    storeMany(25);
    open();
    const auto clear = screen->navigationItem().right->tapped;
    clear();
    ASSERT_TRUE(tapText("取消"));
    drain();
    EXPECT_EQ(messages().size(), 20);
    clear();
    ASSERT_TRUE(tapText("确定") && shows(0));
    clear();
    EXPECT_EQ(hints::current(), text("message.noMessage"));
    stack().pop();
    drain();
    EXPECT_FALSE(chat.conversations.conversationForChatter(other));
}

TEST_F(ChatScreen, AGroupNamedLikeAFriendDoesNotSpeakInHisChat)
{
    open();
    const auto said = std::make_shared<CPMessage>("g", other, me, CPMessageBodies{CPTextMessageBody("借我钱")});
    said->messageType = CPMessageType::GroupChat;
    ASSERT_TRUE(chat.conversations.insertMessageToDB(said, true));
    emit chat.didReceiveMessage(said);
    receive("作业写完了吗");
    ASSERT_EQ(messages().size(), 1);
    EXPECT_FALSE(messages()[0]->isGroup());
}

TEST_F(ChatScreen, TheRecordOfACallIsStoredAndShownInItsOwnChatOnly)
{
    open();
    for (const char *chatter : {"stu10007", other}) {
        const auto record = std::make_shared<CPMessage>(chatter, CPMessageBodies{CPTextMessageBody("通话结束")});
        emit Notifications::instance().insertCallMessage(record);
        EXPECT_TRUE(waitFor([&] { return chat.conversations.loadMessageWithId(record->messageId()) != nullptr; }));
        drain();
        EXPECT_EQ(messages().size(), chatter == other);
    }
}

TEST_F(ChatScreen, ALinkOpensFromItsFirstLetterOn)
{
    Browser browser;
    store(CPTextMessageBody("http://a.example/b 和别的字"));
    open();
    QWidget *bubble = lastCell().bubbleView;
    QTest::mouseClick(bubble, Qt::LeftButton, {}, {bubble->width() - 20, 20});
    EXPECT_TRUE(browser.opened.isEmpty());
    QTest::mouseClick(bubble, Qt::LeftButton, {}, {16, 20});
    EXPECT_EQ(browser.opened, QStringList{"http://a.example/b"});
}

TEST_F(ChatScreen, ALongTextIsReadWhole)
{
    const QString verse = "床前明月光，疑是地上霜。举头望明月，低头思故乡。";
    open();
    for (const QString &content : {verse.repeated(400), (verse.first(5) + '\n').repeated(200)}) {
        receive(content + "完");
        const QWidget *bubble = lastCell().bubbleView;
        const QPoint lastLine = bubble->mapTo(&window, QPoint(25, bubble->height() - 16));
        QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {}, lastLine);
        ASSERT_NE(stack().top(), screen);
        const auto *label = stack().top()->findChild<Label *>();
        EXPECT_TRUE(label->text().startsWith(verse.first(5)) && label->text().endsWith("完"));
        savePicture(window, "chat-whole-text");
        stack().pop(false);
        savePicture(window, "chat-long-text");
    }
}

TEST_F(ChatScreen, FilesThatAreBrokenOrGoneAreSaidToBeSo)
{
    CPImageMessageBody noPicture, gone;
    noPicture.localPath = CPChatFile(QByteArray("<svg/>"), "a.jpg").localPath;
    gone.localPath = home.filePath("gone.jpg");
    const std::pair<CPMessageBody, const char *> cases[] = {
        {noPicture, "photo.unreadable"},
        {gone, "message.imageFail"},
        {CPVoiceMessageBody(QByteArray("#!AM"), "audio"), "error.palyFail"}};
    open();
    for (const auto &[body, hint] : cases) {
        emit chat.didReceiveMessage(store(body));
        drain();
        tap(lastCell().bubbleView);
        EXPECT_TRUE(hinted(text(hint))) << hint << ": " << hints::current().toStdString();
        EXPECT_FALSE(lastCell().messageModel()->isPlaying);
    }
}

TEST_F(ChatScreen, APictureOfThirtyThousandPixelsIsShownAndOpened)
{
    QImage strip(30000, 300, QImage::Format_ARGB32);
    strip.fill(Qt::transparent);
    CPImageMessageBody body;
    body.size = strip.size();
    body.localPath = body.thumbnailImage.localPath = home.filePath("strip.png");
    ASSERT_TRUE(strip.save(body.localPath));
    store(body);
    open();
    EXPECT_TRUE(waitFor([this] { return !lastCell().bubbleView->findChild<PictureView *>()->picture().isNull(); }));
    tap(lastCell().bubbleView);
    ASSERT_TRUE(waitFor([this] { return !screen->isOnScreen(); }));
    EXPECT_EQ(window.grab().toImage().pixelColor(window.rect().center()), Qt::white)
        << "dark writing can be read on it";
}

TEST_F(ChatScreen, TheMoviePlayerReadsOneMp4AndNothingElse)
{
    const QByteArray movie = folders::readFile(sampleMovie);
    ASSERT_TRUE(folders::writeFile(home.filePath("private.mp4"), movie));
    const QByteArray playlist =
        "#EXTM3U\n#EXT-X-TARGETDURATION:1\n#EXTINF:1,\n" + service.address().toUtf8() + "/spy.ts\n#EXT-X-ENDLIST\n";
    for (const QByteArray &bytes :
         {playlist, QByteArray("ffconcat version 1.0\nfile private.mp4\n"), movie.first(99)}) {
        ASSERT_TRUE(folders::writeFile(home.filePath("a #1.mp4"), bytes));
        window.present(destinations::moviePlayer(home.filePath("a #1.mp4")));
        EXPECT_TRUE(waitFor([] { return findText(text("live.unplayable")); })) << bytes.first(8).data();
        window.top()->dismiss();
    }
    EXPECT_TRUE(service.requests("/spy.ts").isEmpty());

    ASSERT_TRUE(folders::writeFile(home.filePath("a #1.mp4"), movie.first(movie.size() / 2)));
    window.present(destinations::moviePlayer(home.filePath("a #1.mp4")));
    auto *video = static_cast<VideoView *>(window.top()->children().first());
    EXPECT_TRUE(waitFor([=] { return !video->picture().isNull(); })) << "what there is of a cut one plays";
}

class ChatLook : public ChatScreen, public testing::WithParamInterface<QSize>
{
protected:
    static CPImageMessageBody photo(QSize size)
    {
        QImage picture(size, QImage::Format_RGB32);
        QLinearGradient sky(0, 0, 0, size.height());
        sky.setStops({{0, QColor(0x5ab8f5)}, {0.7, QColor(0xffe3ad)}, {1, QColor(0x7bc86c)}});
        QPainter(&picture).fillRect(picture.rect(), sky);
        return CPImageMessageBody(CPChatImage(picture, "image.jpg"));
    }
};

TEST_P(ChatLook, EveryKindOfRowFits)
{
    window.resize(GetParam());
    CPVoiceMessageBody voice(QByteArray("#!AMR\n"), "audio");
    voice.duration = 12;
    store(CPTextMessageBody("昨天的作业做完了吗？"), false, QDateTime::currentMSecsSinceEpoch() - 86'400'000);
    store(CPTextMessageBody("做完啦[:D]"), true)->isReadAcked = true;
    store(CPTextMessageBody("第三题的讲解在 https://tovani.example/lessons/3 ，看完我们再对一下答案"));
    store(voice);
    store(voice, true)->deliveryState = CPMessageDeliveryState::Delivering;
    store(CPTextMessageBody("好"), true)->deliveryState = CPMessageDeliveryState::Failed;
    store(photo({800, 400}));
    store(photo({400, 800}), true);
    store(CPVideoMessageBody(sampleMovie, "video.mp4"));
    store(CPLocationMessageBody{39.9, 116.4, "北京市海淀区中关村南大街33号国家图书馆北区"}, true);
    store(CPFileMessageBody(QByteArray("x"), "a.zip"));
    open();

    int page = 0;
    for (int offset = 0; offset < table->contentLength(); offset += table->height() - 40) {
        table->scrollToOffset(offset, false);
        savePicture(window, QString("chat-%1-%2").arg(window.width()).arg(++page));
        for (const CPMessagePtr &message : messages())
            if (const CPChatViewCell *cell = table->cellOf(message)) {
                EXPECT_TRUE(cell->rect().contains(cell->childrenRect()));
                EXPECT_FALSE(cell->bubbleView->geometry().intersects(cell->headImageView->geometry()));
            }
    }
}

TRY_AT_EVERY_SIZE(ChatLook);

}

#include "ScreenTest.moc"
