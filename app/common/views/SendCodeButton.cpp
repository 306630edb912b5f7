/*
 * Counts down from 59 on the button's own face and keeps it disabled until 0 is reached.
 */
#include "app/common/views/SendCodeButton.h"

namespace {

constexpr int wait = 59; // seconds

}

SendCodeButton::SendCodeButton(QWidget *parent, std::chrono::milliseconds second)
    : Button("发送验证码", {.size = 16}, parent)
{
    timer.setInterval(second);
    connect(&timer, &QTimer::timeout, this, [this] { showLeft(left - 1); });
}

void SendCodeButton::countTime(const QString &wanted)
{
    wording = wanted;
    showLeft(wait);
    // A call during a countdown starts the timer and the count afresh.
    timer.start();
}

void SendCodeButton::showLeft(int seconds)
{
    left = seconds;
    const bool isOver = left == 0;
    setEnabled(isOver);
    if (isOver)
        timer.stop();
    // Padded to two digits: 5 in the default wording reads (05秒).
    setText(isOver ? "重新发送" : wording.arg(left, 2, 10, QChar('0')));
    setLook(isOver ? ButtonLook{.size = 16} : ButtonLook{.text = Qt::black, .fill = Qt::lightGray, .size = 14});
}
