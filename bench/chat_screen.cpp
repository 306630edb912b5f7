// The chat screen on a store of 1,000 conversations, one of which has 100,000 messages: from the tap to the painted
// chat, a fling back through 5,000 mixed rows, and 100 messages a second that come in while the student types.

#include "app/chat/input/XHMessageTextView.h"
#include "app/chat/screen/ChatTable.h"
#include "app/chat/screen/ChatViewController.h"
#include "app/shell/AppDelegate.h"
#include "bench/frames.h"
#include "messaging/Chirpa.h"
#include "messaging/config/CPConfigManager.h"
#include "messaging/store/DXDBManager.h"
#include "platform/base/Folders.h"
#include "platform/ui/screens/NavigationController.h"
#include "platform/ui/screens/Window.h"

#include <QApplication>
#include <QKeyEvent>
#include <QTemporaryDir>

#include <malloc.h>

namespace {

constexpr int stored = 100'000, flung = 5'000;
const QString me = "alice", chatter = "friend0";

CPChatManager &chat() { return Chirpa::sharedInstance().chatManager; }

/// Only the pictures that will be seen have a file, each its own.
CPMessageBody bodyOf(int number)
{
    CPImageMessageBody picture;
    picture.size = {800, 600};
    picture.thumbnailImage.attachmentDownloadStatus = CPAttachmentDownloadStatus::Succeeded;
    // Of eight messages in a row one is a picture, one a voice message, one a place, one a link
    // and four are plain text, which is repeated one to five times so that the rows differ in
    // height.
    switch (number % 8) {
    case 0:
        // Twice as far back as the fling goes, so from 90,000 on: the rows that come into view
        // have real files to load.
        if (number > stored - 2 * flung) {
            QImage small(160, 120, QImage::Format_RGB32);
            small.fill(QColor::fromHsv(number % 360, 120, 230));
            picture.thumbnailImage.localPath = CPChatImage(small, "small").localPath;
        }
        return picture;
    case 1: return CPVoiceMessageBody();
    case 2: return CPLocationMessageBody{39.9, 116.4, "海淀区中关村南大街33号"};
    case 3: return CPTextMessageBody("讲解在 https://tovani.example/lessons/" + QString::number(number));
    default: return CPTextMessageBody(QString("今天的作业做完了吗？[:D]").repeated(1 + number % 5));
    }
}

// The chatter is part of the id, so message 1 of friend0 and message 1 of friend1 stay apart.
// Below the stored number every third message is the user's own. From that number on all are
// received and unread, as new ones are. Twenty seconds lie between two numbers, which spreads the
// store over about 23 days.
CPMessagePtr messageOf(int number, const QString &other, const CPMessageBody &body)
{
    const bool isOwn = number % 3 == 0 && number < stored;
    const auto message = std::make_shared<CPMessage>(other + '-' + QString::number(number), isOwn ? me : other,
                                                     isOwn ? other : me, CPMessageBodies{body});
    message->conversationChatter = other;
    message->timestamp = 1'700'000'000'000 + number * 20'000LL;
    message->deliveryState = CPMessageDeliveryState::Delivered;
    message->isRead = number < stored;
    message->isReadAcked = number < stored;
    return message;
}

void fillStore()
{
    CPConfigManager::shareManager().loginInfo = {me, {}, {}};
    if (const CPOutcome error = DXDBManager::openChirpaDatabaseWithAccount(me))
        qFatal("%s", qPrintable(error->description));
    QList<CPMessagePtr> messages;
    for (int number = 0; number < stored; ++number)
        messages << messageOf(number, chatter, bodyOf(number));
    // 999 more conversations with one message each, which make 1,000 with the long one.
    for (int number = 1; number < 1'000; ++number)
        messages << messageOf(number, QString("friend%1").arg(number), CPTextMessageBody("你好"));
    chat().conversations.insertMessagesToDB(messages);
    chat().conversations.loadAllConversationsFromDatabaseWithAppend2Chat(true);
}

ChatTable &open(NavigationController &stack)
{
    stack.push(new ChatViewController({.chatter = chatter}), false);
    ChatTable &table = *stack.top()->findChild<ChatTable *>();
    // The rows arrive through the event loop after the push, so a chat counts as open only when
    // the first of them are there.
    while (table.rows().size() == 0)
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    // Paints at once instead of on a later event, so that the painting falls into the caller's
    // timing.
    stack.repaint();
    return table;
}

/// The pages come in during the frames, as they do under a finger.
std::vector<double> flingBack(ChatTable &table)
{
    std::vector<double> frames;
    while (table.rows().size() < flung) {
        // At the top there is nothing to scroll to until the next page has come. That wait is not
        // recorded as a frame.
        if (table.offset() == 0)
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        else
            frames.push_back(fling(table, table.offset() - 120, table.offset() - 121).front());
    }
    return frames;
}

std::vector<double> typeWhileMessagesCome(QWidget &field)
{
    WorkQueue inbox("inbox");
    QTimer arrivals, keys;
    int number = stored;
    arrivals.callOnTimeout([&] {
        ++number;
        // Setting that bit leaves 4 to 7 as the rest of a division by 8, so each of these messages
        // is plain text: 100,001 takes the body of 100,005. Storing happens on the queue, away
        // from the thread that paints.
        inbox.async([message = messageOf(number, chatter, bodyOf(number | 4))] {
            chat().conversations.insertMessageToDB(message, true);
            emitLater(&chat(), &ChatCore::didReceiveMessage, message);
        });
    });
    keys.callOnTimeout(
        [&] { QCoreApplication::postEvent(&field, new QKeyEvent(QEvent::KeyPress, Qt::Key_A, {}, "a")); });
    arrivals.setTimerType(Qt::PreciseTimer);
    arrivals.start(10);
    keys.start(100);
    std::vector<double> frames;
    // Ends after 500 messages, about five seconds. The pause between two rounds is outside the
    // timing, so a frame holds only the work on its events.
    for (; number < stored + 500; QThread::msleep(2))
        frames.push_back(milliseconds([] { QCoreApplication::processEvents(); }));
    return frames;
}

}

int main(int argc, char **argv)
{
    mallopt(M_ARENA_MAX, 2); // as the client does
    const QTemporaryDir home;
    // Comes before the store is filled, whose files belong in the temporary folder.
    folders::setRoot(home.path());
    QApplication application(argc, argv);
    fillStore();
    Window window;
    const AppDelegate delegate(window);
    auto *stack = new NavigationController(new ViewController);
    stack->top()->setTitle("消息");
    window.setRoot(stack);
    window.show();
    ChatViewController::prepare(); // as the message tab does, a moment before any tap
    // Lets events run for 300 ms, so that work begun at the start does not fall into the first
    // tap.
    QEventLoop moment;
    QTimer::singleShot(300, &moment, &QEventLoop::quit);
    moment.exec();

    for (const char *time : {"first", "second", "third"}) {
        printf("tap to painted chat, %s time: %.1f ms (aim: 50 ms)\n", time, milliseconds([&] { open(*stack); }));
        // Back to the empty first screen, so that each tap builds a new chat screen.
        stack->pop(false);
        QCoreApplication::processEvents();
    }
    ChatTable &table = open(*stack);
    const double opened = memoryInMegabytes();
    print("back, with paging", flingBack(table));
    const double paged = memoryInMegabytes();
    print("down again", fling(table, table.offset(), table.lastOffset()));
    printf("memory: %.1f MB opened, %.1f MB with %d rows, %.1f MB after the way down\n", opened, paged, flung,
           memoryInMegabytes());
    // The table stands at its end before the messages come, so that new rows appear in view and
    // have to be painted.
    table.scrollViewToBottom(false);
    print("100 messages a second while typing", typeWhileMessagesCome(*stack->findChild<XHMessageTextView *>()));
    // One-character and longer units: the smiley code makes a text of 400,000 characters, and the
    // emoji takes two UTF-16 units each, so 200,000.
    for (const char *letter : {"W", "好", "[:D]", "😀"}) {
        const CPTextMessageBody endless(QString(letter).repeated(100'000));
        // Made before the clock starts, so only adding the row, scrolling to it and painting it
        // are timed.
        const MessageModelPtr model = MessageModelManager::modelWithMessage(messageOf(stored, chatter, endless));
        const double time = milliseconds([&] {
            table.append(model);
            table.scrollViewToBottom(false);
            stack->repaint();
        });
        printf("the row of 100,000 times %s: %.1f ms\n", letter, time);
    }
}
