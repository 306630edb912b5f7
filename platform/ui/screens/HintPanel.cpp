#include "platform/ui/screens/HintPanel.h"

#include "platform/ui/Theme.h"
#include "platform/ui/controls/Spinner.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/Window.h"

#include <QGraphicsOpacityEffect>
#include <QPainter>
#include <QPropertyAnimation>
#include <QTimer>

namespace {

constexpr int signSide = 34;
constexpr int widest = 220;
constexpr int smallest = 90;
constexpr int fading = 200;
constexpr int textStays = 2000;
constexpr int iconStays = 700;

// Long enough to read: a Chinese reader takes in some ten characters a second.
int stay(const HintPanel::Hint &hint)
{
    if (hint.stays > 0)
        return hint.stays;
    return hint.kind == HintPanel::Kind::Text ? textStays : std::clamp(700 + int(hint.text.size()) * 100, 1500, 5000);
}

QWidget *makeSign(const HintPanel::Hint &hint, QWidget *parent)
{
    if (!hint.icon.isEmpty())
        return new PictureView(hint.icon, parent);
    switch (hint.kind) {
    case HintPanel::Kind::Progress: return new Spinner(theme::white, parent);
    case HintPanel::Kind::Success: return new PictureView("success", parent);
    case HintPanel::Kind::Error: return new PictureView("error", parent);
    case HintPanel::Kind::Text: break;
    }
    return nullptr;
}

}

HintPanel::HintPanel(QWidget *view, const Hint &shown) : QWidget(view), hint(shown), sign(makeSign(shown, this))
{
    setFont(theme::font(theme::body));
    setAttribute(Qt::WA_TransparentForMouseEvents, hint.kind != Kind::Progress || !hint.blocks);
    cover(this);
    QWidget::show();
    raise();
    if (hint.kind != Kind::Progress)
        QTimer::singleShot(stay(hint), this, &HintPanel::leave);
}

void HintPanel::show(const QString &text, const QString &icon, QWidget *view)
{
    new HintPanel(view ? view : Window::key(), {.text = text, .icon = icon, .stays = iconStays});
}

HintPanel *HintPanel::showMessag(const QString &text, QWidget *view)
{
    return new HintPanel(view ? view : Window::key(), {.text = text, .kind = Kind::Progress, .dims = true});
}

void HintPanel::setSeen(bool wanted)
{
    if (std::exchange(seen, wanted) == wanted)
        return;
    if (sign)
        sign->setVisible(seen);
    update();
}

void HintPanel::leave()
{
    if (std::exchange(leaving, true))
        return;
    setAttribute(Qt::WA_TransparentForMouseEvents);
    emit left();
    if (!theme::isAnimated()) {
        hide();
        deleteLater();
        return;
    }
    auto *effect = new QGraphicsOpacityEffect(this);
    setGraphicsEffect(effect);
    auto *fade = new QPropertyAnimation(effect, "opacity", this);
    fade->setDuration(fading);
    fade->setStartValue(1.0);
    fade->setEndValue(0.0);
    connect(fade, &QPropertyAnimation::finished, this, &QObject::deleteLater);
    fade->start();
}

void HintPanel::changeEvent(QEvent *event)
{
    if (event->type() == QEvent::ParentChange)
        emit moved();
    QWidget::changeEvent(event);
}

void HintPanel::resizeEvent(QResizeEvent *)
{
    const int padding = sign ? 15 : 10;
    words = fontMetrics().boundingRect(QRect(0, 0, std::min(widest, width() - 4 * padding), height()),
                                       Qt::AlignHCenter | Qt::TextWordWrap, hint.text);
    const int signHeight = sign ? signSide + (hint.text.isEmpty() ? 0 : padding * 2 / 3) : 0;
    const int side = sign ? smallest : 0;
    box.setSize({std::max(words.width() + 2 * padding, side),
                 std::max(signHeight + words.height() + 2 * padding, sign ? side : 0)});
    box.moveCenter(rect().center() + QPoint(0, hint.below));
    box.moveBottom(std::min(box.bottom(), height() - padding)); // a window on its side has less room below its middle
    const int top = box.top() + (box.height() - signHeight - words.height()) / 2;
    words.moveTopLeft({box.center().x() - words.width() / 2, top + signHeight});
    if (sign)
        sign->setGeometry(box.center().x() - signSide / 2, top, signSide, signSide);
}

void HintPanel::paintEvent(QPaintEvent *)
{
    if (!seen)
        return;
    QPainter painter(this);
    if (hint.dims)
        painter.fillRect(rect(), QColor(0, 0, 0, 100));
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(0, 0, 0, 200));
    painter.drawRoundedRect(box, 8, 8);
    painter.setPen(theme::white);
    painter.drawText(words, Qt::AlignHCenter | Qt::TextWordWrap | Qt::TextDontClip, hint.text);
}
