#include "app/live/PlayerControls.h"

#include "platform/base/Texts.h"
#include "platform/device/Presence.h"
#include "platform/stream/LivePlayer.h"
#include "platform/ui/Touch.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/screens/Layout.h"

#include <QMouseEvent>
#include <QPainter>
#include <QSlider>

namespace {

constexpr int barHeight = 44;
constexpr int timesWidth = 116;

QString minutes(qint64 milliseconds)
{
    return QString::asprintf("%02lld:%02lld", milliseconds / 60000, milliseconds / 1000 % 60);
}

// A slider whose knob comes to the finger. It takes its new value when the finger leaves.
class SeekBar : public QSlider
{
public:
    explicit SeekBar(QWidget *parent) : QSlider(Qt::Horizontal, parent)
    {
        setFocusPolicy(Qt::TabFocus);
        setTracking(false);
        setSingleStep(5000);
        setPageStep(30000);
    }

protected:
    void mousePressEvent(QMouseEvent *event) override
    {
        setSliderDown(true);
        mouseMoveEvent(event);
    }

    void mouseMoveEvent(QMouseEvent *event) override
    {
        setSliderPosition(int((event->position().x() - knob) / (width() - 2 * knob) * maximum()));
    }

    void mouseReleaseEvent(QMouseEvent *) override { setSliderDown(false); }

    void paintEvent(QPaintEvent *) override
    {
        const QPointF start(knob, height() / 2.0), length(width() - 2 * knob, 0);
        const QPointF reached = start + length * sliderPosition() / std::max(maximum(), 1);
        QPainter painter(this);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(QPen(QColor(255, 255, 255, 110), 3, Qt::SolidLine, Qt::RoundCap));
        painter.drawLine(start, start + length);
        painter.setPen(QPen(theme::accent, 3, Qt::SolidLine, Qt::RoundCap));
        painter.drawLine(start, reached);
        painter.setPen(Qt::NoPen);
        painter.setBrush(theme::white);
        painter.drawEllipse(reached, knob, knob);
        theme::paintFocus(painter, *this, theme::radius);
    }

private:
    static constexpr double knob = 7;
};

}

PlayerControls::PlayerControls(LivePlayer &played, QWidget *parent)
    : Panel({.fill = {0, 0, 0, 140}}, parent), player(&played),
      playButton(new Button({}, {.fill = theme::clear}, this)), slider(new SeekBar(this)),
      times(new Label({}, {.size = theme::detail, .colour = theme::white, .alignment = Qt::AlignCenter}, this))
{
    place(this, [parent] { return QRect(0, parent->height() - barHeight, parent->width(), barHeight); });
    playButton->setGeometry(4, 0, barHeight, barHeight);
    place(times, [this] { return QRect(width() - timesWidth, 0, timesWidth, barHeight); });
    place(slider, [this] { return rect().adjusted(barHeight + 8, 0, -timesWidth, 0); });

    // The player ends as soon as its screen is removed, and these connections with it.
    connect(slider, &QSlider::sliderMoved, player, [this] { showProgress(); });
    connect(slider, &QSlider::valueChanged, player, [this](int position) {
        player->seek(position);
        showForAWhile();
    });
    connect(player, &LivePlayer::progressed, this, &PlayerControls::showProgress);
    connect(player, &LivePlayer::stateChanged, this, [this] {
        if (player->state() == LivePlayer::State::ended)
            setPaused(true);
    });
    connect(&Presence::instance(), &Presence::seenChanged, this, [this](bool isSeen) {
        if (!isSeen)
            setPaused(true);
    });
    connect(playButton, &Button::clicked, this, [this] { setPaused(!isPaused); });
    onKey(parent, Qt::Key_Space, [this] { setPaused(!isPaused); });
    onKey(parent, Qt::Key_Left, [this] { slider->triggerAction(QSlider::SliderSingleStepSub); });
    onKey(parent, Qt::Key_Right, [this] { slider->triggerAction(QSlider::SliderSingleStepAdd); });
    connect(&idle, &QTimer::timeout, this, [this] { setVisible(isPaused || slider->isSliderDown()); });
    setPaused(false);
    showProgress();
}

void PlayerControls::setPaused(bool paused)
{
    if (!player)
        return;
    if (!paused && player->state() == LivePlayer::State::ended)
        player->seek(0);
    isPaused = paused;
    player->setPaused(paused);
    pausedChanged(paused);
    playButton->setPicture(paused ? "live_play" : "live_pause", {26, 26});
    playButton->setAccessibleName(text(paused ? "live.play" : "live.pause"));
    showForAWhile();
}

void PlayerControls::showForAWhile()
{
    show();
    idle.start(4000);
}

void PlayerControls::showProgress()
{
    if (!slider->isSliderDown()) {
        const QSignalBlocker noSeek(slider);
        slider->setMaximum(int(std::min<qint64>(player->duration(), INT_MAX)));
        slider->setValue(player->state() == LivePlayer::State::ended ? slider->maximum() : int(player->position()));
    }
    times->setText(minutes(slider->sliderPosition()) + " / " + minutes(player->duration()));
}
