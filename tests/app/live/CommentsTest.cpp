#include "app/common/Emoji.h"
#include "app/live/comments/BulletManager.h"
#include "app/live/comments/InputFloatingView.h"
#include "app/live/comments/LiveChat.h"
#include "platform/ui/controls/TextArea.h"
#include "platform/ui/screens/ViewController.h"
#include "tests/support/Screen.h"

#include <gmock/gmock.h>

#include <QInputMethodEvent>
#include <QSignalSpy>
#include <QTest>

TEST(LiveChat, MakesALineOfAPayload)
{
    const std::pair<QByteArray, QString> cases[] = {
        {"abc|hello", "abc:hello"},
        {"|hello", "匿名:hello"},
        {"a|b|c", "a:b"},
        {"hello", "匿名:hello"},
        {"a|", "a:"},
        {"", ""},
        {"a|\xff\xfe", ""},
        {"a|\xe4\xbd", ""},
        {R"(a|x "cmd":"kill")", ""},
        {"a|" + QByteArray(1 << 20, 'x'), "a:" + QString(198, 'x') + "…"},
    };
    for (auto [payload, line] : cases)
        EXPECT_EQ(LiveChat::displayLine(payload.replace('|', "bc75e72b5f9f61f2")), line) << payload.left(20).data();
}

// Comments that fly over a screen of 568 points.
class Bullets : public testing::Test
{
protected:
    Bullets()
    {
        manager.generateBulletBlock = [this](BulletView *bullet) {
            made.append(bullet);
            bullet->setParent(&screen);
            bullet->move(618, 34 * bullet->trajectory);
            bullet->startAnimation();
        };
    }

    QWidget screen;
    QList<BulletView *> made;
    BulletManager manager;
};

TEST_F(Bullets, FiveFlyAtOnceAndTheOthersFollowOnTheirLanes)
{
    for (const char *comment : {"", "1", "2", "3", "4", "5", "6"})
        manager.add(comment);
    manager.start();
    ASSERT_EQ(made.size(), 5);
    QSet<int> lanes;
    for (const BulletView *bullet : made)
        lanes << bullet->trajectory;
    EXPECT_EQ(lanes, (QSet<int>{0, 1, 2, 3, 4}));
    EXPECT_EQ(made[0]->size(), QSize(10, 25));

    made[0]->flight.setCurrentTime(460); // (10 + 50) of (10 + 568 + 50) points take 478 ms
    EXPECT_EQ(made.size(), 5);
    made[0]->flight.setCurrentTime(490);
    made[0]->flight.setCurrentTime(5000);
    ASSERT_EQ(made.size(), 6);
    EXPECT_EQ(made[5]->content, "5");
    EXPECT_EQ(made[5]->trajectory, made[0]->trajectory);

    manager.stop();
    EXPECT_TRUE(std::ranges::all_of(made, &QWidget::isHidden));
    EXPECT_EQ(made.size(), 6);
}

TEST_F(Bullets, InACrowdOnesOwnIsSeenAndNothingIsLate)
{
    for (int number = 0; number < 500; ++number) {
        manager.add(QString::number(number));
        manager.start();
    }
    manager.add("mine", true);
    while (made.last()->content != "499") {
        ASSERT_LT(made.size(), 50);
        BulletView *first = *std::ranges::find_if_not(made, &QWidget::isHidden);
        first->flight.setCurrentTime(2500);
        first->flight.setCurrentTime(5000);
    }
    EXPECT_EQ(made[5]->content, "mine");
}

TEST_F(Bullets, NoneFliesThroughAnother)
{
    constexpr int comments = 40, step = 20;
    for (int number = 0, time = 0; made.size() < comments && time < 120'000; time += step) {
        if (number < comments && time % 200 == 0) {
            manager.add(QString(number++ * 37 % 50, 'x')); // short and long ones by turns
            manager.start();
        }
        for (BulletView *bullet : QList(made))
            if (!bullet->isHidden())
                bullet->flight.setCurrentTime(bullet->flight.currentTime() + step);
        for (const BulletView *one : made)
            for (const BulletView *other : made)
                ASSERT_TRUE(one == other || one->isHidden() || other->isHidden()
                            || !(one->geometry() & other->geometry()).intersects({0, 0, 568, 200}));
    }
    EXPECT_EQ(made.size(), comments) << "some wait for ever";
}

TEST(InputBar, KnowsEmoji)
{
    for (const auto &[typed, kept] : {std::pair<QString, QString>{"a😀b", "ab"},
                                      {"❤\ufe0f好", "好"},
                                      {"1\u20e3", ""},
                                      {"®❤", "®❤"},
                                      {"𠀀", "𠀀"},
                                      {"e\u0301", "e\u0301"}})
        EXPECT_EQ(emoji::removed(typed), kept) << qPrintable(typed);
}

TEST(InputBar, GrowsRefusesEmojiAndSendsOnce)
{
    auto *screen = new ViewController;
    const auto window = showScreen(screen);
    auto *bar = new InputFloatingView(screen);
    bar->setMaxTextInputViewHeight(100);
    bar->show();
    TextArea *field = bar->inputTextView;
    const auto commit = [field](const QString &typed) {
        QInputMethodEvent event;
        event.setCommitString(typed);
        QCoreApplication::sendEvent(field, &event);
    };
    const QSignalSpy sent(bar, &InputFloatingView::didSendText);
    QTest::keyClick(field, Qt::Key_Return);
    commit("a❤bc");
    commit("x😀");
    QTest::keyClick(field, Qt::Key_Left);
    QTest::keyClick(field, Qt::Key_Left);
    commit("\ufe0f"); // makes an emoji of the heart, in the middle of the text
    EXPECT_EQ(field->text(), "abc");

    commit(QString(200, u'好'));
    EXPECT_EQ(field->height(), 100);
    EXPECT_EQ(bar->geometry().bottom(), screen->rect().bottom());
    QTest::keyClick(field, Qt::Key_Return);
    EXPECT_EQ(sent, QList<QVariantList>{{"a" + QString(200, u'好') + "bc"}});
    EXPECT_EQ(bar->height(), InputFloatingView::defaultHeight);
}

TEST(InputBar, KeepsTheKeysFromOneCommentToTheNext)
{
    auto *screen = new ViewController;
    const auto window = showScreen(screen);
    auto *bar = new InputFloatingView(screen);
    bar->show();
    const QSignalSpy sent(bar, &InputFloatingView::didSendText);
    tap(bar->inputTextView);
    for (const int key : {Qt::Key_A, Qt::Key_Return, Qt::Key_B})
        pressKey(key);
    tapText("发送");
    for (const int key : {Qt::Key_C, Qt::Key_Return})
        pressKey(key);
    EXPECT_EQ(sent, (QList<QVariantList>{{"a"}, {"b"}, {"c"}}));
}
