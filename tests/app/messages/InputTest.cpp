#include "app/chat/input/ConvertToCommonEmoticonsHelper.h"
#include "app/chat/input/DXChatBarMoreView.h"
#include "app/chat/input/DXMessageToolBar.h"
#include "app/chat/input/DXRecordView.h"
#include "app/chat/input/EmojiEmoticons.h"
#include "app/chat/input/RecordButton.h"
#include "app/chat/input/XHMessageTextView.h"
#include "app/chat/voice/CPCDDeviceManager.h"
#include "platform/base/Configuration.h"
#include "platform/device/Presence.h"
#include "platform/device/StandIns.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/ViewController.h"
#include "platform/ui/screens/Window.h"
#include "tests/support/Screen.h"

#include <QClipboard>
#include <QSignalSpy>
#include <QTest>

namespace {

using Codes = ConvertToCommonEmoticonsHelper;

TEST(EmojiCodes, AreExactAndGoBothWays)
{
    const std::pair<QString, QString> cases[] = {
        {"😃🌹", "[:D][(F)]"}, {"[😭]👍", "[[:'(]][(D)]"}, {"[:D [:d] 😀", "[:D [:d] 😀"}, {"", ""}};
    for (const auto &[shown, sent] : cases) {
        EXPECT_EQ(Codes::convertToCommonEmoticons(shown), sent);
        EXPECT_EQ(Codes::convertToSystemEmoticons(sent), shown);
    }
    const QString all = EmojiEmoticons::allEmoticons().join("");
    EXPECT_EQ(Codes::convertToCommonEmoticons(all).count('['), 35);
    EXPECT_EQ(Codes::convertToSystemEmoticons(Codes::convertToCommonEmoticons(all)), all);
}

TEST(RecordView, ALevelOnABoundIsTheLowerOne)
{
    for (const auto &[meter, level] :
         {std::pair{-1.0, 1}, {0, 1}, {NAN, 1}, {0.05, 2}, {0.051, 3}, {0.5, 11}, {0.9, 19}, {0.95, 20}})
        EXPECT_EQ(DXRecordView::levelOf(meter), level) << meter;
}

class ToolBar : public testing::TestWithParam<QSize>
{
protected:
    ToolBar() { bar->show(); }

    void press(const QString &name)
    {
        for (Button *button : bar->findChildren<Button *>())
            if (button->accessibleName() == name)
                return tap(button);
        ADD_FAILURE() << name.toStdString();
    }

    void save(const QString &name) { savePicture(*window, QString("%1-%2").arg(name).arg(window->width())); }

    ViewController *screen = new ViewController;
    std::unique_ptr<Window> window = showScreen(screen, GetParam());
    DXMessageToolBar *bar = new DXMessageToolBar(false, screen);
    XHMessageTextView *field = bar->inputTextView;
    QSignalSpy sent{bar, &DXMessageToolBar::didSendText};
};

TRY_AT_EVERY_SIZE(ToolBar);

TEST_P(ToolBar, RefusesAPasteThatNoServerWouldTake)
{
    field->setText("看");
    for (const auto &[pasted, size] : {std::pair{100'000, 1}, {9'999, 10'000}}) {
        QGuiApplication::clipboard()->setText(QString(pasted, u'好'));
        field->paste();
        EXPECT_EQ(field->text().size(), size);
    }
    EXPECT_EQ(hints::current(), "一条消息最多 10000 个字");
}

TEST_P(ToolBar, GrowsUpwardsAndReturnSendsUnlessAnInputMethodComposes)
{
    QTest::keyClick(field, Qt::Key_Return);
    type(field, QString("word ").repeated(15));
    EXPECT_GT(bar->height(), 46 + 20);
    field->insertPlainText(QString("\n").repeated(30));
    EXPECT_EQ(bar->geometry(), QRect(0, screen->height() - 210, screen->width(), 210));

    field->setText({});
    QInputMethodEvent composing("ni hao", {}), done;
    done.setCommitString("你好");
    type(field, "a");
    QTest::keyClick(field, Qt::Key_Return, Qt::ShiftModifier);
    QCoreApplication::sendEvent(field, &composing);
    QTest::keyClick(field, Qt::Key_Return);
    EXPECT_TRUE(sent.isEmpty());
    QCoreApplication::sendEvent(field, &done);
    QTest::keyClick(field, Qt::Key_Return);
    EXPECT_EQ(sent, QList<QVariantList>{{"a\n你好"}});
    EXPECT_EQ(field->text(), "");
    EXPECT_EQ(bar->geometry(), QRect(0, screen->height() - 46, screen->width(), 46));
}

TEST_P(ToolBar, ShowsOnePanelAtATime)
{
    field->insertPlainText("a😀");
    press("表情");
    EXPECT_EQ(bar->height(), 246);
    tapText("🌹");
    press("删除");
    press("删除");
    tapText("😃");
    save("DXFaceView");
    tapText("发送");
    EXPECT_EQ(sent, QList<QVariantList>{{"a😃"}});

    const QSignalSpy called(bar->moreView, &DXChatBarMoreView::moreViewVideoCallAction);
    press("更多");
    EXPECT_EQ(bar->height(), 196);
    EXPECT_FALSE(findText("🌹"));
    save("DXChatBarMoreView");
    tapText("视频");
    EXPECT_EQ(called.size(), 1);

    EXPECT_EQ(DXChatBarMoreView(true, screen).findChildren<Button *>().size(), 3);
}

// An input method listens to the keys of fields alone.
TEST_P(ToolBar, AFieldHasTheKeysWhilePanelsAreOpen)
{
    const std::function<void()> writes[] = {
        [] { pressKey(Qt::Key_X); },
        [this] {
            QInputMethodEvent composing("ni hao", {});
            QCoreApplication::sendEvent(field, &composing);
        },
        [this] { tap(field); },
    };
    for (const auto &write : writes) {
        for (const char *panel : {"表情", "更多", "语音消息", "表情"}) {
            press(panel);
            EXPECT_EQ(field->hasFocus(), field->isVisible()) << panel;
        }
        tapText("🌹");
        EXPECT_EQ(bar->height(), 246);
        write();
        EXPECT_EQ(bar->height(), 46);
        EXPECT_TRUE(field->hasFocus());
    }
    EXPECT_EQ(field->text(), "🌹") << "the voice message leaves no text";
}

TEST_P(ToolBar, EveryHoldOfTheRecordButtonEndsOnce)
{
    configuration::set("microphone", "tone");
    CPCDDeviceManager &devices = CPCDDeviceManager::sharedInstance();
    QString ends;
    QObject::connect(bar, &DXMessageToolBar::didStartRecordingVoiceAction,
                     [&] { devices.asyncStartRecordingWithFileName("held"); });
    QObject::connect(bar, &DXMessageToolBar::didFinishRecoingVoiceAction, [&] { ends += "finish "; });
    QObject::connect(bar, &DXMessageToolBar::didCancelRecordingVoiceAction, [&] { ends += "cancel "; });
    const auto *hud = screen->findChild<DXRecordView *>();
    press("语音消息");
    RecordButton *button = bar->recordButton;
    const QPoint above(20, -80);

    QTest::mousePress(button, Qt::LeftButton);
    EXPECT_TRUE(hud->isVisible());
    save("DXRecordView");
    QTest::mouseMove(button, above);
    EXPECT_EQ(hud->hint(), "松开手指，取消发送");
    save("DXRecordView-cancel");
    QTest::mouseRelease(button, Qt::LeftButton, {}, above);
    QTest::mouseClick(button, Qt::LeftButton);
    QTest::mousePress(button, Qt::LeftButton);
    button->hide();
    button->show();
    QTest::mouseRelease(button, Qt::LeftButton);
    QTest::mousePress(button, Qt::LeftButton);
    emit Presence::instance().seenChanged(false); // a lock leaves the window all else
    QTest::mouseRelease(button, Qt::LeftButton);

    // A key that is held down tells of releases in between.
    QTest::keyClick(button, Qt::Key_Space);
    QTest::keyClick(button, Qt::Key_Space);
    EXPECT_TRUE(waitFor([&] { return ends == "cancel finish cancel cancel finish "; })) << ends.toStdString();
    QTest::keyPress(button, Qt::Key_Space);
    QTest::keyClick(button, Qt::Key_Escape);

    QTest::mousePress(button, Qt::LeftButton);
    ASSERT_TRUE(waitFor([&] { return devices.cpPeekRecorderVoiceMeter() > 0; }));
    device::StandIns::unplug(device::Kind::microphone);
    EXPECT_TRUE(waitFor([] { return hints::current() == "麦克风已断开"; }));
    EXPECT_FALSE(hud->isVisible());
    QTest::mouseRelease(button, Qt::LeftButton);
    EXPECT_EQ(ends, "cancel finish cancel cancel finish cancel ");
}

}
