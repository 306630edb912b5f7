/*
 * Joins a text field and a cancel button into a search that has two states, told apart by whether
 * the button is hidden. Focus, a press or typing leads to begin(), which shows the button; a click
 * on it leads to end(), which empties the field and hides it again. Edits pass through tell(),
 * which holds them back while a mouse button is down.
 */
#include "platform/ui/controls/SearchBar.h"

#include "platform/base/Texts.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/TextField.h"
#include "platform/ui/pictures/PictureView.h"

#include <QFocusEvent>
#include <QGuiApplication>

namespace {

constexpr int fieldHeight = 32;
constexpr int signSide = 18;
constexpr int untoldFor = 50; // milliseconds

// The Tab key may only pass by, and the cursor may only come back. Then typing counts.
bool isWishToSearch(const QEvent &event)
{
    if (event.type() == QEvent::FocusIn) {
        const Qt::FocusReason reason = static_cast<const QFocusEvent &>(event).reason();
        // setFocus() without a reason counts as OtherFocusReason, so code that puts the cursor
        // here opens the search too.
        return reason == Qt::MouseFocusReason || reason == Qt::OtherFocusReason;
    }
    return event.type() == QEvent::MouseButtonPress;
}

// One search is enough, however long the key is held.
bool isHeldReturn(const QEvent &event)
{
    if (event.type() != QEvent::KeyPress)
        return false;
    const auto &press = static_cast<const QKeyEvent &>(event);
    return press.isAutoRepeat() && press.text() == "\r";
}

}

SearchBar::SearchBar(const QString &placeholder, QWidget *parent)
    : QWidget(parent), input(new TextField(placeholder, this)),
      cancel(new Button(::text("cancel"), {.text = theme::text, .fill = theme::clear}, this))
{
    setGround(theme::background);
    cancel->hide();
    input->setBorder(theme::line, fieldHeight / 2);
    input->setTextMargins(signSide + theme::gap + 4, 0, theme::gap, 0);
    input->installEventFilter(this);
    auto *sign = new PictureView("search_sign", input);
    // Taps on the sign fall through to the field below it.
    sign->setAttribute(Qt::WA_TransparentForMouseEvents);
    sign->setGeometry(theme::gap, (fieldHeight - signSide) / 2, signSide, signSide);

    // Slots run in the order of their connection, so began() goes out before the first edited().
    connect(input, &QLineEdit::textEdited, this, &SearchBar::begin);
    connect(input, &QLineEdit::textEdited, this, &SearchBar::tell);
    connect(input, &QLineEdit::returnPressed, this, [this] { emit searched(input->text()); });
    connect(cancel, &Button::clicked, this, [this] {
        end();
        emit cancelled();
    });
}

QString SearchBar::text() const { return input->text(); }

// QLineEdit emits textEdited for the user's changes alone, so a text set here neither begins a
// search nor reports an edit.
void SearchBar::setText(const QString &text) { input->setText(text); }

void SearchBar::setCancelButtonTitle(const QString &title) { cancel->setText(title); }

void SearchBar::setGround(const QColor &colour) { theme::setGround(*this, colour); }

// A tap ends what is being composed. Whoever taps a match means the one that he sees, so these change after the touch.
void SearchBar::tell()
{
    if (QGuiApplication::mouseButtons() == Qt::NoButton)
        emit edited(text());
    else
        untold.start(untoldFor, this);
}

void SearchBar::timerEvent(QTimerEvent *)
{
    // The timer would repeat by itself. tell() starts it anew if a button is still down, and reads
    // the text afresh.
    untold.stop();
    tell();
}

void SearchBar::end()
{
    // An edit that still waits must not be told after the search has ended.
    untold.stop();
    input->clear();
    input->clearFocus();
    cancel->hide();
    arrange();
}

bool SearchBar::eventFilter(QObject *, QEvent *event)
{
    if (isWishToSearch(*event))
        begin();
    return isHeldReturn(*event);
}

void SearchBar::begin()
{
    // isHidden() asks about the button itself; isVisible() would also be false while a parent is
    // hidden, and began() would then repeat.
    if (!cancel->isHidden())
        return;
    cancel->show();
    arrange();
    emit began();
}

void SearchBar::resizeEvent(QResizeEvent *) { arrange(); }

void SearchBar::arrange()
{
    // With a gap of 8 and a button 40 wide, side is 56: in a width of 320 the field runs from 8 to
    // 264, and the button fills the rest.
    const int side = cancel->isHidden() ? theme::gap : cancel->sizeHint().width() + 2 * theme::gap;
    input->setGeometry(theme::gap, (height() - fieldHeight) / 2, width() - theme::gap - side, fieldHeight);
    cancel->setGeometry(width() - side, 0, side, height());
}
