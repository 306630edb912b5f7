#include "platform/ui/HintPanel.h"

#include "platform/ui/Layout.h"
#include "platform/ui/PictureView.h"
#include "platform/ui/Spinner.h"
#include "platform/ui/Theme.h"

#include <QGraphicsOpacityEffect>
#include <QPainter>
#include <QPropertyAnimation>
#include <QTimer>

namespace {

constexpr int padding = 15;
constexpr int signSide = 34;
constexpr int widest = 220;
constexpr int smallest = 90;
constexpr int fading = 200;
constexpr int textStays = 2000;

// Long enough to read: a Chinese reader takes in some ten characters a second.
int stay(const HintPanel::Hint &hint)
{
    return hint.kind == HintPanel::Kind::Text ? textStays : std::clamp(700 + int(hint.text.size()) * 100, 1500, 5000);
}

QWidget *makeSign(HintPanel::Kind kind, QWidget *parent)
{
    switch (kind) {
    case HintPanel::Kind::Progress: return new Spinner(theme::white, parent);
    case HintPanel::Kind::Success: return new PictureView("success", parent);
    case HintPanel::Kind::Error: return new PictureView("error", parent);
    case HintPanel::Kind::Text: break;
    }
    return nullptr;
}

}

HintPanel::HintPanel(QWidget *view, const Hint &shown)
    : QWidget(view), hint(shown), sign(makeSign(shown.kind, this))
{
    setFont(theme::font(theme::body));
    setAttribute(Qt::WA_TransparentForMouseEvents, hint.kind != Kind::Progress);
    place(this, [view] { return view->rect(); });
    show();
    raise();
    if (hint.kind != Kind::Progress)
        QTimer::singleShot(stay(hint), this, &HintPanel::leave);
}

void HintPanel::leave()
{
    setAttribute(Qt::WA_TransparentForMouseEvents);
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

void HintPanel::resizeEvent(QResizeEvent *)
{
    words = fontMetrics().boundingRect(QRect(0, 0, std::min(widest, width() - 4 * padding), height()),
                                       Qt::AlignHCenter | Qt::TextWordWrap, hint.text);
    const int signHeight = sign ? signSide + (hint.text.isEmpty() ? 0 : padding * 2 / 3) : 0;
    const int side = sign ? smallest : 0;
    box.setSize({std::max(words.width() + 2 * padding, side),
                 std::max(signHeight + words.height() + 2 * padding, sign ? side : 0)});
    box.moveCenter(rect().center() + QPoint(0, hint.below));
    const int top = box.top() + (box.height() - signHeight - words.height()) / 2;
    words.moveTopLeft({box.center().x() - words.width() / 2, top + signHeight});
    if (sign)
        sign->setGeometry(box.center().x() - signSide / 2, top, signSide, signSide);
}

void HintPanel::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(0, 0, 0, 200));
    painter.drawRoundedRect(box, 8, 8);
    painter.setPen(theme::white);
    painter.drawText(words, Qt::AlignHCenter | Qt::TextWordWrap | Qt::TextDontClip, hint.text);
}
