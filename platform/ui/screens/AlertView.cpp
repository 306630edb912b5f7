#include "platform/ui/screens/AlertView.h"

#include "platform/base/Texts.h"
#include "platform/ui/Newcomer.h"
#include "platform/ui/Touch.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/controls/Panel.h"
#include "platform/ui/controls/TextField.h"
#include "platform/ui/screens/Window.h"

#include <QPainter>

namespace {

constexpr int cardWidth = 270;
constexpr int padding = 20;
constexpr int fieldHeight = 36;
constexpr int buttonHeight = 46;
constexpr int burstTime = 3000;
constexpr int guardedTime = 1000; // of each burst

}

AlertView::AlertView(const Alert &alert)
    : chosen(alert.chosen), card(new Panel({.radius = 10}, this)),
      title(new Label(alert.title, {.size = 17, .alignment = Qt::AlignCenter, .bold = true, .lines = 0}, card)),
      message(
          new Label(alert.message, {.size = 14, .colour = theme::text, .alignment = Qt::AlignCenter, .lines = 0}, card))
{
    addFields(alert.fields);
    addButtons(alert.buttons.isEmpty() ? QStringList{text("ok")} : alert.buttons);
    if (alert.mayBeLeft)
        onKey(this, Qt::Key_Escape, [this] { close(); }); // before the key reaches a button
    if (alert.isUnasked)
        letBeSeen(this);
}

void AlertView::addFields(const QList<Alert::Field> &wanted)
{
    for (const Alert::Field &field : wanted) {
        auto *view = new TextField(field.placeholder, card);
        view->setMaxLength(field.limit);
        view->setEchoMode(field.echo);
        view->setText(field.text);
        fields.append(view);
    }
}

void AlertView::addButtons(QStringList titles)
{
    for (int index = 0; index < titles.size(); ++index) {
        lines.append(new Panel({.fill = theme::line}, card));
        // The last button is the one that goes on; the first of several takes back.
        const bool goesOn = index + 1 == titles.size();
        auto *button = new Button(
            titles[index], {.text = goesOn ? theme::accent : theme::text, .fill = theme::clear, .size = 16}, card);
        connect(button, &Button::clicked, this, [=, this] { choose(index); });
        buttons.append(button);
    }
    const qsizetype cancel = titles.indexOf(text("cancel"));
    obeyKeys(this, buttons[std::max<qsizetype>(cancel, 0)], buttons.last());
}

void AlertView::withdraw()
{
    guardPlaceOf(card);
    close();
}

void AlertView::choose(int button)
{
    QStringList texts;
    for (const TextField *field : fields)
        texts.append(field->text());
    const auto answer = std::exchange(chosen, {});
    close();
    if (answer)
        answer(button, texts);
}

int AlertView::arrangeButtons(int y)
{
    if (buttons.size() == 2) {
        const int half = cardWidth / 2;
        lines[0]->setGeometry(0, y, cardWidth, 1);
        lines[1]->setGeometry(half, y, 1, buttonHeight);
        buttons[0]->setGeometry(0, y, half, buttonHeight);
        buttons[1]->setGeometry(half, y, cardWidth - half, buttonHeight);
        return y + buttonHeight;
    }
    for (int index = 0; index < buttons.size(); ++index, y += buttonHeight) {
        lines[index]->setGeometry(0, y, cardWidth, 1);
        buttons[index]->setGeometry(0, y, cardWidth, buttonHeight);
    }
    return y;
}

void AlertView::resizeEvent(QResizeEvent *)
{
    const int inner = cardWidth - 2 * padding;
    int y = padding;
    for (Label *label : {title, message}) {
        label->setVisible(!label->text().isEmpty());
        if (label->isHidden())
            continue;
        const int tallest = height() - 2 * padding - y - int(fields.size()) * (fieldHeight + theme::gap)
            - int(buttons.size()) * buttonHeight;
        label->setGeometry(padding, y, inner, std::min(label->heightForWidth(inner), tallest));
        y += label->height() + 8;
    }
    for (TextField *field : fields) {
        field->setGeometry(padding, y + 4, inner, fieldHeight);
        y += fieldHeight + theme::gap;
    }
    const int bottom = arrangeButtons(y + padding - 8);
    QRect frame(0, 0, cardWidth, bottom);
    frame.moveCenter(rect().center());
    // Fields stand higher, where a keyboard on the screen leaves them free.
    card->setGeometry(fields.isEmpty() ? frame : frame.translated(0, -height() / 10));
}

void AlertView::showEvent(QShowEvent *)
{
    if (!fields.isEmpty())
        fields.first()->setFocus();
}

void AlertView::paintEvent(QPaintEvent *) { QPainter(this).fillRect(rect(), QColor(0, 0, 0, 100)); }

void Alert::show() const { show(Window::key()); }

void Alert::show(QObject *owner) const
{
    if (Window *window = Window::key())
        window->addOverlay(new AlertView(*this), owner);
}

void LatestAlert::show(Alert alert)
{
    // Not each of many: else whoever causes them could keep the student from ever closing one.
    if (!burst.isValid() || burst.hasExpired(burstTime))
        burst.start();
    alert.isUnasked = !burst.hasExpired(guardedTime);
    owner = std::make_unique<QObject>(screen);
    if (Window *window = Window::key())
        window->addOverlay(latest = new AlertView(alert), owner.get());
}

void LatestAlert::close()
{
    if (latest)
        latest->withdraw();
}

void ShowAlertMessage(const QString &message)
{
    Alert{.message = message, .buttons = {"OK"}, .isUnasked = true}.show();
}
