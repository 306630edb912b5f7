/*
 * Shows the state of a held record button in a square at the parent's middle. The bar's calls
 * start and stop a timer and switch between the two hints. While the timer runs, it reads the
 * device manager's meter, turns it into a level and repaints if that has changed. The bar calls
 * show() itself; only hiding is done here.
 */
#include "app/chat/input/DXRecordView.h"

#include "app/chat/voice/CPCDDeviceManager.h"
#include "platform/base/Texts.h"
#include "platform/ui/Theme.h"
#include "platform/ui/pictures/Pictures.h"
#include "platform/ui/screens/Layout.h"

#include <QPainter>

#include <cmath>

namespace {

constexpr int side = 140, bars = 7;

}

DXRecordView::DXRecordView(QWidget *parent) : QWidget(parent)
{
    setAttribute(Qt::WA_TransparentForMouseEvents);
    hide();
    place(this, [parent] { return QRect((parent->width() - side) / 2, (parent->height() - side) / 2, side, side); });
    timer.setInterval(50);
    timer.callOnTimeout(this, &DXRecordView::setVoiceImage);
}

void DXRecordView::recordButtonTouchDown()
{
    // What the last touch left behind, its level and its cancel hint, must not show at the start
    // of this one.
    level = 1;
    setCancelling(false);
    timer.start();
}

void DXRecordView::recordButtonTouchUp()
{
    timer.stop();
    hide();
}

QString DXRecordView::hint() const
{
    return text(cancelling ? "message.toolBar.record.loosenCancel" : "message.toolBar.record.upCancel");
}

int DXRecordView::levelOf(double meter)
{
    // Each level spans 0.05 of the meter: 0.12 passes 0, 0.05 and 0.1 and stops at level 4. A
    // negative meter gives 1, and one above the range stays at 20.
    int level = 1;
    while (level < levels && meter > (level - 1) / double(levels))
        ++level;
    return level;
}

void DXRecordView::setCancelling(bool now)
{
    cancelling = now;
    update();
}

void DXRecordView::setVoiceImage()
{
    const int now = levelOf(CPCDDeviceManager::sharedInstance().cpPeekRecorderVoiceMeter());
    if (std::exchange(level, now) != now)
        update();
}

void DXRecordView::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(0, 0, 0, 200));
    painter.drawRoundedRect(rect(), 2 * theme::radius, 2 * theme::radius);

    const QRect line(5, height() - 32, width() - 10, 25);
    if (cancelling) {
        painter.drawPixmap(34, 20, pictures::named("chatBar_recordCancel", {72, 72}));
        painter.setBrush(theme::danger);
        painter.drawRoundedRect(line, theme::radius, theme::radius);
    } else {
        paintLevel(painter);
    }
    painter.setPen(theme::white);
    painter.setFont(theme::font(theme::detail));
    painter.drawText(line, Qt::AlignCenter, hint());
}

// The last lit bar is lit in part. Level 5 gives lit = 1 + 6 * sqrt(4 / 19), about 3.75: three
// bars are full, the fourth has an alpha of 206, and the rest keep the faint 60.
void DXRecordView::paintLevel(QPainter &painter) const
{
    painter.drawPixmap(14, 20, pictures::named("chatBar_recording", {72, 72}));
    // By the root, since ordinary speech stays in the meter's lower third.
    const double lit = 1 + (bars - 1) * std::sqrt((level - 1.0) / (levels - 1));
    for (int bar = 0; bar < bars; ++bar) {
        painter.setBrush(QColor(255, 255, 255, 60 + int(195 * std::clamp(lit - bar, 0.0, 1.0))));
        painter.drawRoundedRect(QRect(86, 80 - 8 * bar, 10 + 3 * bar, 4), 2, 2);
    }
}
