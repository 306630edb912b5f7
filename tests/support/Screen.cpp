#include "tests/support/Screen.h"

#include "platform/ui/Newcomer.h"
#include "platform/ui/Theme.h"
#include "platform/ui/screens/ViewController.h"

#include <gtest/gtest.h>

#include <QAbstractButton>
#include <QAccessible>
#include <QDir>
#include <QInputMethodEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPixmap>
#include <QPlainTextEdit>
#include <QTest>

namespace {

QStringList textsOn(const QWidget *view)
{
    if (const auto *label = qobject_cast<const QLabel *>(view))
        return {label->text()};
    if (const auto *button = qobject_cast<const QAbstractButton *>(view))
        return {button->text(), button->accessibleName()};
    if (const auto *field = qobject_cast<const QLineEdit *>(view))
        return {field->text(), field->placeholderText()};
    if (const auto *area = qobject_cast<const QPlainTextEdit *>(view))
        return {area->toPlainText(), area->placeholderText()};
    return {};
}

QPoint onWindow(const QWidget *view, QPoint at) { return view->mapTo(view->window(), at); }

void expectNames(const QWidget &screen)
{
    for (auto *button : screen.findChildren<QAbstractButton *>()) {
        const QString name = QAccessible::queryAccessibleInterface(button)->text(QAccessible::Name);
        EXPECT_FALSE(button->isVisible() && name.isEmpty())
            << "whoever has the screen read aloud hears no name for a " << button->metaObject()->className() << " on a "
            << button->parentWidget()->metaObject()->className();
    }
}

// Nobody aims at what he has not seen yet. False when the view has gone meanwhile.
bool aim(const QPointer<QWidget> &view, QPoint at)
{
    const auto isSeen = [&] {
        const QWidget *there = view ? view->window()->childAt(onWindow(view, at)) : nullptr;
        return canHaveBeenSeen(there ? there : view);
    };
    return waitFor(isSeen) && view;
}

void moveFinger(QWidget *view, QPoint from, QPoint to, int rest)
{
    constexpr int steps = 10;
    if (!aim(view, from))
        return;
    QWindow *window = view->window()->windowHandle();
    QTest::mousePress(window, Qt::LeftButton, {}, onWindow(view, from));
    // These milliseconds are not waited for: they only pass on the clock of the events.
    for (int step = 1; step <= steps; ++step)
        QTest::mouseMove(window, onWindow(view, from + (to - from) * step / steps), 10);
    QTest::mouseRelease(window, Qt::LeftButton, {}, onWindow(view, to), rest);
}

}

std::unique_ptr<Window> showScreen(ViewController *screen, QSize size)
{
    theme::setAnimated(false);
    auto window = std::make_unique<Window>(size);
    window->setRoot(screen);
    window->show();
    (void)QTest::qWaitForWindowExposed(window.get());
    return window;
}

void savePicture(QWidget &widget, const QString &name)
{
    const QDir folder(qEnvironmentVariable("TOVANI_PICTURES", "build/pictures"));
    folder.mkpath(".");
    const bool isLow = widget.width() < widget.height() && widget.height() < 568;
    widget.grab().save(folder.filePath(name + (isLow ? "-low.png" : ".png")));
    expectNames(widget);
}

QWidget *findText(const QString &text, QWidget *inside)
{
    const QWidget *root = inside ? inside : Window::key();
    if (!root)
        return nullptr;
    // What lies on top was made last.
    const auto views = root->findChildren<QWidget *>();
    for (auto view = views.rbegin(); view != views.rend(); ++view)
        if ((*view)->isVisible() && textsOn(*view).contains(text))
            return *view;
    return nullptr;
}

void tap(QWidget *view)
{
    if (aim(view, view->rect().center()))
        QTest::mouseClick(view->window()->windowHandle(), Qt::LeftButton, {}, onWindow(view, view->rect().center()));
}

bool tapText(const QString &text)
{
    QWidget *view = findText(text);
    if (view)
        tap(view);
    return view;
}

void drag(QWidget *view, QPoint from, QPoint to) { moveFinger(view, from, to, 150); }

void fling(QWidget *view, QPoint from, QPoint to) { moveFinger(view, from, to, 0); }

void turnWheel(QWidget *view, int angle)
{
    const QPointF at = view->rect().center();
    QWheelEvent event(at, view->mapToGlobal(at), {}, {0, angle}, {}, {}, Qt::NoScrollPhase, false);
    QCoreApplication::sendEvent(view, &event);
}

void type(QWidget *field, const QString &text)
{
    tap(field);
    for (const QChar character : text) {
        if (character.unicode() < 128) {
            QTest::keyClick(field, character.toLatin1());
            continue;
        }
        // Chinese comes from an input method.
        QInputMethodEvent commit;
        commit.setCommitString(character);
        QCoreApplication::sendEvent(field, &commit);
    }
}

void pressKey(int key)
{
    waitFor([] { return canHaveBeenSeen(Window::key()->focusWidget()); });
    QTest::keyClick(Window::key()->windowHandle(), Qt::Key(key));
    QCoreApplication::processEvents();
}
