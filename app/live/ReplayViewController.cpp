#include "app/live/ReplayViewController.h"

#include "app/live/LiveShare.h"
#include "app/live/PlayerNotice.h"
#include "app/live/stream/LivePlayer.h"
#include "app/web/CnTopShareView.h"
#include "platform/base/Texts.h"
#include "platform/device/StayAwake.h"
#include "platform/ui/Button.h"
#include "platform/ui/Label.h"
#include "platform/ui/Layout.h"
#include "platform/ui/Touch.h"
#include "platform/ui/VideoView.h"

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

/// A slider whose knob comes to the finger. It takes its new value when the finger leaves.
class SeekBar : public QSlider
{
public:
    explicit SeekBar(QWidget *parent) : QSlider(Qt::Horizontal, parent)
    {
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
    }

private:
    static constexpr double knob = 7;
};

}

ReplayViewController::ReplayViewController(const QVariantMap &item) : item(item) {}

ReplayViewController::~ReplayViewController() = default;

void ReplayViewController::viewDidLoad()
{
    StreamScreen::viewDidLoad();
    player = std::make_unique<LivePlayer>(item["replay_url"].toString(),
                                          stream::Playback::Options{.maxBufferTime = 10000}, video->inlet());
    new PlayerNotice(*player, text("live.replayWaiting"), this);
    addControls();
    addCornerButton(1, "weike_share", "分享", [this] { CFShareView::show(liveShare::ofReplay(item), this); });
    onTap(video, [this] { showControls(); });
    connect(awake, &StayAwake::interrupted, this, [this] { setPaused(true); });
    connect(player.get(), &LivePlayer::progressed, this, &ReplayViewController::showProgress);
    connect(player.get(), &LivePlayer::stateChanged, this, [this] {
        if (player->state() == LivePlayer::State::ended)
            setPaused(true);
    });
    connect(&idle, &QTimer::timeout, this, [this] { controls->setVisible(isPaused || slider->isSliderDown()); });
    setPaused(false);
    showProgress();
}

void ReplayViewController::viewRemoved()
{
    player.reset();
    StreamScreen::viewRemoved();
}

void ReplayViewController::addControls()
{
    controls = new Panel({.fill = {0, 0, 0, 140}}, this);
    place(controls, [this] { return QRect(0, height() - barHeight, width(), barHeight); });
    playButton = new Button({}, {.fill = theme::clear}, controls);
    playButton->setGeometry(4, 0, barHeight, barHeight);
    connect(playButton, &Button::clicked, this, [this] { setPaused(!isPaused); });
    times = new Label({}, {.size = theme::detail, .colour = theme::white, .alignment = Qt::AlignCenter}, controls);
    place(times, [this] { return QRect(controls->width() - timesWidth, 0, timesWidth, barHeight); });
    slider = new SeekBar(controls);
    place(slider, [this] { return controls->rect().adjusted(barHeight + 8, 0, -timesWidth, 0); });
    connect(slider, &QSlider::sliderMoved, this, &ReplayViewController::showProgress);
    connect(slider, &QSlider::valueChanged, this, [this](int position) {
        player->seek(position);
        showControls();
    });
}

void ReplayViewController::setPaused(bool paused)
{
    if (!player)
        return;
    if (!paused && player->state() == LivePlayer::State::ended)
        player->seek(0);
    isPaused = paused;
    player->setPaused(paused);
    playButton->setPicture(paused ? "live_play" : "live_pause", {26, 26});
    playButton->setAccessibleName(text(paused ? "live.play" : "live.pause"));
    showControls();
}

void ReplayViewController::showControls()
{
    controls->show();
    idle.start(4000);
}

void ReplayViewController::showProgress()
{
    if (!slider->isSliderDown()) {
        const QSignalBlocker noSeek(slider);
        slider->setMaximum(int(std::min<qint64>(player->duration(), INT_MAX)));
        slider->setValue(player->state() == LivePlayer::State::ended ? slider->maximum() : int(player->position()));
    }
    times->setText(minutes(slider->sliderPosition()) + " / " + minutes(player->duration()));
}
