#include "platform/ui/Touch.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/controls/Panel.h"
#include "platform/ui/controls/TextArea.h"
#include "platform/ui/controls/TextField.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/HintPanel.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/ViewController.h"
#include "platform/ui/scrolling/PageView.h"
#include "platform/ui/scrolling/ZoomView.h"
#include "tests/support/Screen.h"

#include <gmock/gmock.h>

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>
#include <QTest>

namespace {

class ControlsTest : public testing::Test
{
protected:
    template <typename View, typename... Arguments>
    View *add(const QRectF &frame, Arguments &&...arguments)
    {
        auto *view = new View(std::forward<Arguments>(arguments)..., screen);
        place(view, frame);
        view->show();
        return view;
    }

    ViewController *screen = new ViewController;
    std::unique_ptr<Window> window = showScreen(screen, {320, 568});
};

TEST_F(ControlsTest, AFieldTakesOnlyWhatItAccepts)
{
    struct Change {
        int start;
        int length;
        QString typed;
        bool operator==(const Change &) const = default;
    };
    QList<Change> asked;
    auto *field = add<TextField>({10, 10, 300, 40}, "name");
    field->accepts = [&](int start, int length, const QString &typed) {
        asked.append({start, length, typed});
        return !typed.contains(' ');
    };
    field->setText("a b"); // by the program: not asked
    EXPECT_TRUE(asked.isEmpty());
    EXPECT_EQ(field->text(), "a b");

    field->setText("abcd");
    field->setFocus();
    field->setSelection(1, 2);
    QTest::keyClicks(field, "x y");
    EXPECT_EQ(field->text(), "axyd");
    EXPECT_EQ(asked, (QList<Change>{{1, 2, "x"}, {2, 0, " "}, {2, 0, "y"}}));
    QGuiApplication::clipboard()->setText("no blanks");
    QTest::keySequence(field, QKeySequence::Paste);
    EXPECT_EQ(field->text(), "axyd");

    field->accepts = nullptr;
    field->setDigitsOnly(true);
    field->clear();
    QTest::keyClicks(field, "1a2+3");
    EXPECT_EQ(field->text(), "123");
    for (const char *copied : {" 138 0000-0009\n", "none"}) {
        field->selectAll();
        QGuiApplication::clipboard()->setText(copied);
        QTest::keySequence(field, QKeySequence::Paste);
        EXPECT_EQ(field->text(), "13800000009") << copied;
    }
}

TEST_F(ControlsTest, AFieldTakesNothingUnseenFromTheClipboard)
{
    auto *field = add<TextField>({10, 10, 300, 40}, "code");
    field->setMaxLength(6);
    struct Case {
        const char *before, *copied, *after;
    };
    for (const auto &[before, copied, after] : {Case{"", "123456\n", "123456"},
                                                {"", "\r\n\t 123456 ", "123456"},
                                                {"", "Li\u2028 Lei", "Li Lei"},
                                                {"", "Li\n\nLei\n", "Li Lei"},
                                                {"", "\u202a李\ufeff\u202c\u200e", "李"},
                                                {"Han", " Li\n", "Han Li"},
                                                {"Han", "\nLi", "HanLi"}}) {
        for (const bool byKey : {true, false}) {
            field->setText(before);
            QGuiApplication::clipboard()->setText(copied, byKey ? QClipboard::Clipboard : QClipboard::Selection);
            if (byKey)
                QTest::keySequence(field, QKeySequence::Paste);
            else if (QGuiApplication::clipboard()->supportsSelection())
                QTest::mouseClick(field, Qt::MiddleButton);
            else
                continue;
            EXPECT_EQ(field->text(), after) << copied;
        }
    }
}

TEST_F(ControlsTest, AFieldTellsWhatIsMeantByWhatStandsThere)
{
    auto *field = add<TextField>({10, 10, 300, 40}, "code");
    field->setMaxLength(6);
    field->reads = [](QString written) { return written.remove(' '); };
    QTest::keyClicks(field, "12 34");
    EXPECT_EQ(field->displayText(), "12 34") << "nothing moves under the hand";
    EXPECT_EQ(field->text(), "1234");
    field->selectAll();
    QGuiApplication::clipboard()->setText("482 913");
    QTest::keySequence(field, QKeySequence::Paste);
    EXPECT_EQ(field->displayText(), "482913");
}

TEST_F(ControlsTest, APasteCanBeUndoneAndChangesNoReadOnlyField)
{
    auto *field = add<TextField>({10, 10, 300, 40}, "name");
    for (const char *copied : {" Li", " Li\n"}) {
        field->clear();
        QTest::keyClicks(field, "Han");
        QGuiApplication::clipboard()->setText(copied);
        QTest::keySequence(field, QKeySequence::Paste);
        EXPECT_EQ(field->text(), "Han Li");
        field->undo();
        EXPECT_EQ(field->text(), "Han");
    }
    field->setReadOnly(true);
    for (const char *copied : {" Li", " Li\n"}) {
        QGuiApplication::clipboard()->setText(copied);
        QTest::keySequence(field, QKeySequence::Paste);
        EXPECT_EQ(field->text(), "Han");
    }
}

TEST_F(ControlsTest, ADropOfALineLeavesNoCursorBehind)
{
    auto *field = add<TextField>({10, 10, 300, 40}, "name");
    window->setFocus();
    const QImage before = field->grab().toImage();
    QMimeData line;
    line.setText(" Han\n");
    QDragEnterEvent enter({50, 20}, Qt::CopyAction, &line, Qt::LeftButton, {});
    QDragMoveEvent move({50, 20}, Qt::CopyAction, &line, Qt::LeftButton, {});
    QDropEvent drop({50, 20}, Qt::CopyAction, &line, Qt::LeftButton, {});
    for (QEvent *event : {static_cast<QEvent *>(&enter), static_cast<QEvent *>(&move), static_cast<QEvent *>(&drop)})
        QCoreApplication::sendEvent(field, event);
    EXPECT_EQ(field->text(), "Han");
    field->clear();
    EXPECT_EQ(field->grab().toImage(), before);
}

TEST_F(ControlsTest, AnAreaTellsOnlyWhatIsTypedAndAccepted)
{
    auto *area = add<TextArea>({10, 10, 300, 100}, "address");
    QStringList edits;
    QObject::connect(area, &TextArea::edited, area, [&](const QString &text) { edits.append(text); });
    area->accepts = [](const QString &typed) { return typed != "\n"; };
    area->setText("abc");
    EXPECT_TRUE(edits.isEmpty());
    area->moveCursor(QTextCursor::End);
    QTest::keyClick(area, Qt::Key_Return);
    QTest::keyClicks(area, "de");
    EXPECT_EQ(area->text(), "abcde");
    EXPECT_EQ(edits.last(), "abcde");
}

TEST_F(ControlsTest, ATapOutsideAFieldEndsTheTyping)
{
    screen->setupForDismissKeyboard();
    auto *field = add<TextField>({10, 10, 300, 40}, "name");
    auto *button = add<Button>({10, 100, 300, 40}, "go", filledButton);
    type(field, "abc");
    tap(button);
    EXPECT_TRUE(field->hasFocus());
    tap(screen);
    EXPECT_FALSE(field->hasFocus());
}

TEST_F(ControlsTest, ALongPressTakesTheTap)
{
    QStringList heard;
    auto *panel = add<Panel>({0, 0, 200, 200});
    auto *button = new Button("go", filledButton, panel);
    button->setGeometry(0, 0, 100, 100);
    button->show();
    QObject::connect(button, &Button::clicked, panel, [&] { heard << "tap"; });
    onLongPress(
        panel, [&](QPoint at) { return [&, at] { heard << QString("press %1").arg(at.x()); }; }, 50);
    tap(button);
    QTest::mousePress(window->windowHandle(), Qt::LeftButton, {}, {20, 20});
    EXPECT_TRUE(waitFor([&] { return heard.size() == 2; }));
    QTest::mouseRelease(window->windowHandle(), Qt::LeftButton, {}, {20, 20});
    drag(panel, {20, 20}, {60, 60}); // does not rest, yet ends on the button
    EXPECT_EQ(heard, (QStringList{"tap", "press 20", "tap"}));
}

TEST_F(ControlsTest, PagesTurnOneAtATime)
{
    auto *pages = add<PageView>({0, 0, 320, 300});
    int made = 0;
    pages->pageCount = [] { return 50; };
    pages->makePage = [&](int page) {
        ++made;
        return new Label(QString("page %1").arg(page), {}, nullptr);
    };
    pages->reload();
    EXPECT_EQ(made, 2);
    fling(pages, {300, 100}, {20, 100});
    ASSERT_TRUE(waitFor([&] { return pages->offset() == 320; }));
    EXPECT_EQ(pages->current(), 1);
    drag(pages, {200, 100}, {150, 100});
    ASSERT_TRUE(waitFor([&] { return pages->offset() == 320; }));
    pages->turnTo(49, false);
    EXPECT_TRUE(findText("page 49"));
    EXPECT_FALSE(pages->pageAt(1));
    window->resize(375, 667);
    EXPECT_EQ(pages->current(), 49);
    EXPECT_EQ(pages->pageAt(49)->geometry().topLeft(), QPoint());
    pages->turnTo(44, false);
    const QWidget *seen = pages->pageAt(44);
    window->resize(320, 568);
    EXPECT_EQ(pages->pageAt(44), seen);
}

TEST_F(ControlsTest, PagesThatTurnByThemselvesOrByTheWheelArrive)
{
    theme::setAnimated(true);
    auto *pages = add<PageView>({0, 0, 320, 300});
    int taps = 0;
    pages->pageCount = [] { return 3; };
    pages->makePage = [&](int) {
        auto *page = new Panel;
        onTap(page, [&] { ++taps; });
        return page;
    };
    pages->reload();
    pages->turnTo(1);
    ASSERT_TRUE(waitFor([&] { return pages->offset() > 20; }));
    drag(pages, {100, 100}, {103, 100}); // a click that slips
    EXPECT_TRUE(waitFor([&] { return pages->offset() == 320; }));
    EXPECT_EQ(taps, 0);

    turnWheel(pages, -120);
    EXPECT_TRUE(waitFor([&] { return pages->offset() == 640; }));
    turnWheel(pages, 120);
    ASSERT_TRUE(waitFor([&] { return pages->offset() < 620; }));
    drag(pages, {100, 100}, {300, 100}); // a finger may take hold of it
    EXPECT_TRUE(waitFor([&] { return pages->offset() == 320; }));

    QTest::mousePress(window->windowHandle(), Qt::LeftButton, {}, {100, 100});
    QTest::mouseMove(window->windowHandle(), {60, 100});
    for (int notch = 0; notch < 2; ++notch)
        turnWheel(pages, -120); // moves nothing that a finger holds, nor later
    QTest::mouseRelease(window->windowHandle(), Qt::LeftButton, {}, {60, 100}, 150);
    EXPECT_TRUE(waitFor([&] { return pages->offset() == 320; }));
    turnWheel(pages, 120);
    EXPECT_TRUE(waitFor([&] { return pages->offset() == 0; }));
    for (int time = 0; time < 800; time += 10) { // a touchpad has no notches, but a step may be as long as one
        const QPoint angle(0, time == 400 ? -120 : -50);
        QWheelEvent step({9, 9}, pages->mapToGlobal(QPointF(9, 9)), {}, angle, {}, {}, Qt::NoScrollPhase, false);
        step.setTimestamp(time);
        QCoreApplication::sendEvent(pages, &step);
        QTest::qWait(10);
    }
    EXPECT_TRUE(waitFor([&] { return pages->offset() == 320; })) << "one swipe turns one page, however long it is";
    theme::setAnimated(false);
}

TEST_F(ControlsTest, AZoomedContentKeepsThePointUnderTheFinger)
{
    auto *view = add<ZoomView>({0, 0, 320, 400}, new Panel);
    QWidget *content = view->content();
    EXPECT_EQ(content->geometry(), QRect(0, 0, 320, 400));
    QTest::mouseDClick(window->windowHandle(), Qt::LeftButton, {}, {80, 100});
    EXPECT_EQ(content->geometry(), QRect(-120, -150, 800, 1000));
    drag(view, {100, 100}, {300, 90});
    EXPECT_EQ(content->pos(), QPoint(0, -160)); // no further than its edge
    view->zoomTo(100, {0, 0});
    EXPECT_EQ(view->zoom(), 4);
    view->reset();
    drag(view, {100, 100}, {200, 200});
    EXPECT_EQ(content->geometry(), QRect(0, 0, 320, 400));
}

TEST_F(ControlsTest, AScreenshotOfManyPagesIsReadFromItsTopToItsEnd)
{
    auto *picture = new PictureView;
    auto *view = add<ZoomView>({0, 0, 320, 400}, picture);
    picture->setPicture(QPixmap(640, 6400)); // it may come later than its view
    QCoreApplication::sendPostedEvents();
    EXPECT_EQ(picture->geometry(), QRect(0, 0, 320, 3200));
    drag(view, {100, 300}, {100, 100});
    EXPECT_EQ(picture->y(), -200);
    QWheelEvent wheel({9, 9}, view->mapToGlobal(QPointF(9, 9)), {}, {0, -240}, {}, {}, Qt::NoScrollPhase, false);
    QCoreApplication::sendEvent(view, &wheel);
    EXPECT_EQ(picture->y(), -360);
    for (int page = 0; page < 20; ++page)
        EXPECT_TRUE(view->scrollByKey(Qt::Key_PageDown));
    EXPECT_EQ(picture->geometry().bottom(), 399);
}

TEST_F(ControlsTest, APanoramaCanBecomeAsHighAsItsView)
{
    auto *picture = new PictureView;
    picture->setPicture(QPixmap(3200, 320));
    add<ZoomView>({0, 0, 320, 400}, picture)->zoomTo(100, {0, 0});
    EXPECT_EQ(picture->width(), 4000);
}

TEST_F(ControlsTest, ProgressBlocksUntilItsOwnerEndsIt)
{
    int taps = 0;
    auto *button = add<Button>({0, 0, 320, 568}, "go", filledButton);
    QObject::connect(button, &Button::clicked, button, [&] { ++taps; });
    QObject payer;
    auto loader = std::make_unique<QObject>();
    hints::showProgress("支付中...", &payer);
    hints::showProgress("加载中...", loader.get());
    hints::showError("加载失败");
    EXPECT_EQ(hints::current(), "加载失败");
    loader.reset();
    tap(button);
    EXPECT_TRUE(waitFor([] { return hints::current() == "支付中..."; }));
    hints::hide();
    tap(button);
    EXPECT_EQ(taps, 0);

    hints::showProgress("确认中...", &payer);
    hints::showSuccess("支付成功");
    hints::endProgress(&payer);
    EXPECT_EQ(hints::current(), "支付成功");
    tap(button);
    EXPECT_EQ(taps, 1);
}

TEST_F(ControlsTest, AHintTakesThePlaceOfOneThatFades)
{
    theme::setAnimated(true);
    const auto seen = [this] {
        const auto panels = window->findChildren<HintPanel *>();
        return std::ranges::count_if(panels, &HintPanel::isVisible);
    };
    QObject payer, loader;
    hints::showProgress("支付中...", &payer);
    hints::endProgress(&payer);
    EXPECT_EQ(seen(), 1);
    hints::showProgress("加载中...", &loader);
    EXPECT_EQ(seen(), 1);
    hints::endProgress(&loader);
    hints::showError("加载失败");
    EXPECT_EQ(seen(), 1);
    theme::setAnimated(false);
}

TEST_F(ControlsTest, AnAlertAnswersWithItsButtonAndFields)
{
    QStringList answers;
    const auto chosen = [&](int button, const QStringList &fields) { answers << QString::number(button) + fields[0]; };
    const Alert question{.title = "修改备注",
                         .message = "请输入您要修改的备注名",
                         .buttons = {"取消", "确定"},
                         .chosen = chosen,
                         .fields = {{.placeholder = "备注名", .text = "小", .limit = 3}}};
    question.show(window.get());
    type(findText("备注名"), "明同学");
    savePicture(*window, "alert-field");
    tapText("确定");
    EXPECT_FALSE(findText("修改备注"));
    question.show(window.get());
    tapText("取消");
    EXPECT_EQ(answers, (QStringList{"1小明同", "0小"}));
}

}
