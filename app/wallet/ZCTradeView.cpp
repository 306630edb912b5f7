/*
 * Lays a dimmed overlay with an entry box and a number pad over the key window and passes the
 * password that the box confirms to a callback. The pad's signals and the machine's keys end in
 * the same calls on the box, so both ways of typing share its state. One animation moves pad and
 * box: slide() sets the goal, each step writes raised, and arrange() derives both places from it.
 * Work that must wait until the pad is down travels as the callback of its slide.
 */
#include "app/wallet/ZCTradeView.h"

#include "app/wallet/ZCTradeInputView.h"
#include "app/wallet/ZCTradeKeyboard.h"
#include "platform/ui/Touch.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Window.h"

#include <QKeyEvent>

namespace {

constexpr int sliding = 300;
constexpr char giveUpSetting[] = "是否取消密码设置";

// The second entry is opened from the first one's callback. After a mismatch the first password is
// not kept: 123456 and then 123457 start a whole new pair, now with the prompt about giving up.
// The shared pointer lets all copies of the inner callback use one string, as std::function copies
// what it holds.
void askTwice(const QString &title, const QString &cancelPrompt, QObject *owner, const ZCTradeView::Finish &finish)
{
    ZCTradeView::ask(title, cancelPrompt, owner, [=](const QString &first) {
        const std::shared_ptr<QString> pwd1(new QString(first), [](QString *digits) {
            digits->fill('0');
            delete digits;
        });
        ZCTradeView::ask("请再次输入密码", giveUpSetting, owner, [=](const QString &second) {
            if (*pwd1 == second)
                finish(second);
            else
                askTwice("两次输入的密码不一致，请重新设置", giveUpSetting, owner, finish);
        });
    });
}

// Of the box, while the pad is up.
int raisedTop(int windowHeight) { return windowHeight <= 568 ? 100 : windowHeight <= 667 ? 120 : 140; }

}

void ZCTradeView::ask(const QString &title, const QString &cancelPrompt, QObject *owner, Finish finish)
{
    auto *view = new ZCTradeView(title, cancelPrompt, std::move(finish));
    Window::key()->addOverlay(view, owner);
    view->showKeyboard();
}

void ZCTradeView::askForNew(const QString &cancelPrompt, QObject *owner, Finish finish)
{
    askTwice("请输入您要设置的密码", cancelPrompt, owner, finish);
}

ZCTradeView::ZCTradeView(const QString &title, const QString &prompt, Finish finish)
    : Panel({.fill = {0, 0, 0, 102}}, nullptr), cancelPrompt(prompt), keyboard(new ZCTradeKeyboard(this)),
      inputView(new ZCTradeInputView(title, this))
{
    onTap(this, [this] {
        if (keyboardShow)
            hidenKeyboard();
        else
            showKeyboard();
    });
    // The pad and the box take taps of their own, even where these do nothing, so that a tap
    // between the keys does not count as one on the backdrop, which would move the pad.
    onTap(keyboard, [] {});
    onTap(inputView, [] {});
    connect(keyboard, &ZCTradeKeyboard::numberClicked, inputView, &ZCTradeInputView::append);
    connect(keyboard, &ZCTradeKeyboard::deleteClicked, inputView, &ZCTradeInputView::removeLast);
    connect(keyboard, &ZCTradeKeyboard::hideClicked, this, [this] { hidenKeyboard(); });
    connect(inputView, &ZCTradeInputView::cancleClicked, this, [this] { hidenKeyboard([this] { cancle(); }); });
    connect(inputView, &ZCTradeInputView::okClicked, this, [=, this](const QString &password) {
        setEnabled(false); // nothing may call it back while it leaves
        // Runs while this view is still there, so an entry that finish() opens can come up as this
        // one's pad slides away.
        finish(password);
        hidenKeyboard([this] { close(); });
    });

    movement.setDuration(sliding);
    movement.setEasingCurve(QEasingCurve::OutCubic);
    connect(&movement, &QVariantAnimation::valueChanged, this, [this](const QVariant &value) {
        raised = value.toDouble();
        arrange();
    });
    connect(&movement, &QVariantAnimation::finished, this, [this] {
        // Emptied before the call, so that a callback which starts another slide can leave its own
        // one here.
        if (const auto done = std::exchange(arrived, {}))
            done();
    });
}

void ZCTradeView::showKeyboard()
{
    setFocus();
    slide(true, {});
}

void ZCTradeView::hidenKeyboard(std::function<void()> done) { slide(false, std::move(done)); }

void ZCTradeView::slide(bool up, std::function<void()> done)
{
    keyboardShow = up;
    // A new slide replaces what the last one was to do on arrival, since stop() midway does not
    // emit finished().
    arrived = std::move(done);
    movement.stop();
    // Starts from where the pad is now: turned round at 0.4, it goes on from 0.4 without a jump.
    movement.setKeyValues({{0, raised}, {1, double(up)}});
    movement.start();
    // Jumping to the end of a running animation sets the last value and emits finished(), so the
    // callback has run before slide() returns. It must have been started for that.
    if (!theme::isAnimated())
        movement.setCurrentTime(sliding);
}

void ZCTradeView::cancle()
{
    inputView->hide();
    const auto chosen = [this](int button, const QStringList &) {
        // Button 1 is the second one, "是". The other one brings box and pad back, and the box
        // itself was only hidden.
        if (button == 1) {
            close();
            return;
        }
        inputView->show();
        showKeyboard();
    };
    Alert{.title = cancelPrompt, .buttons = {"否", "是"}, .chosen = chosen}.show(this);
}

void ZCTradeView::arrange()
{
    const int padHeight = width() * 209 / 320;
    const QSize box(width() * 302 / 320, width() * 180 / 320);
    // At 320 x 568 the pad is 209 high and the box 180. Its top rests at 194 and rises to 100, so
    // halfway it is at 147. In a low window the second bound wins and keeps the box clear of the
    // pad.
    const int above = std::min(raisedTop(height()), height() - padHeight - box.height() - theme::gap);
    const double top = std::lerp((height() - box.height()) / 2, above, raised);
    keyboard->setGeometry(0, height() - qRound(padHeight * raised), width(), padHeight);
    inputView->setGeometry({QPoint((width() - box.width()) / 2, qRound(top)), box});
}

void ZCTradeView::keyPressEvent(QKeyEvent *event)
{
    const int key = event->key();
    if (key >= Qt::Key_0 && key <= Qt::Key_9)
        inputView->append(key - Qt::Key_0);
    else if (key == Qt::Key_Backspace)
        inputView->removeLast();
    else if (key == Qt::Key_Return || key == Qt::Key_Enter)
        inputView->confirm();
    else if (key == Qt::Key_Escape)
        emit inputView->cancleClicked();
}
