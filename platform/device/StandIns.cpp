#include "platform/device/StandIns.h"

#include "platform/device/Loop.h"

#include <QElapsedTimer>
#include <QPainter>
#include <QTimer>

#include <cmath>
#include <mutex>
#include <numbers>

namespace device {
namespace {

std::array<std::atomic<int>, 3> unpluggings;
std::atomic<int> pacers;
std::mutex listening;
Heard speakerListener;

// Takes so many steps a second. Sound makes up for steps that a busy machine missed; pictures do not.
class Pacer : public Hardware::Running
{
public:
    Pacer(Kind kind, double perSecond, Hardware::Lost lost)
    {
        const auto &count = unpluggings[std::size_t(kind)];
        connect(&timer, &QTimer::timeout, this, [=, this, &count, atStart = count.load()] {
            if (count != atStart)
                return lost();
            const auto due = qint64(double(clock.elapsed()) * perSecond / 1000) + 1;
            if (kind == Kind::camera)
                taken = std::max(taken, due - 1);
            while (taken < due)
                step(taken++);
        });
        timer.setTimerType(Qt::PreciseTimer);
        timer.start(std::clamp(int(1000 / perSecond), 1, 10));
        clock.start();
        ++pacers;
    }

    ~Pacer() override { --pacers; }

    bool setTorch(bool on) override
    {
        torch = on;
        return true;
    }

    std::function<void(qint64 number)> step;
    bool torch = false;

private:
    QTimer timer;
    QElapsedTimer clock;
    qint64 taken = 0;
};

Loop tone(int hertz, int rate)
{
    Loop loop{rate, {}};
    for (int frame = 0; frame < rate; ++frame)
        loop.samples.push_back(std::int16_t(8192 * std::sin(2 * std::numbers::pi * hertz * frame / rate)));
    return loop;
}

QImage colourBars(QSize size, bool reversed)
{
    constexpr std::array<QRgb, 7> colours{0xc0c0c0, 0xc0c000, 0x00c0c0, 0x00c000, 0xc000c0, 0xc00000, 0x0000c0};
    QImage bars(colours.size(), 1, QImage::Format_RGB32);
    for (int bar = 0; bar < bars.width(); ++bar)
        bars.setPixelColor(bar, 0, colours[std::size_t(bar)]);
    return bars.mirrored(reversed, false).scaled(size.isEmpty() ? QSize(640, 480) : size);
}

void drawMark(QImage &picture, qint64 number)
{
    const int side = picture.height() / 8;
    QPainter painter(&picture);
    painter.fillRect(0, picture.height() - side, picture.width(), side, Qt::black);
    painter.fillRect(int(number * 8 % picture.width()), picture.height() - side, side, side, Qt::white);
}

}

StandIns::StandIns(const QString &entry) : source(entry.section(':', 0, 0)), detail(entry.section(':', 1)) {}

QStringList StandIns::names(Kind) { return source == "none" ? QStringList() : QStringList{source}; }

std::unique_ptr<Hardware::Running> StandIns::record(const SoundOptions &options, Heard heard, Lost lost)
{
    Loop loop;
    if (source == "tone")
        loop = tone(detail.isEmpty() ? 440 : detail.toInt(), options.rate);
    else if (source == "silence")
        loop = {options.rate, {0}};
    else if (source == "file")
        loop = readWave(detail);
    if (loop.samples.empty())
        return nullptr;
    auto pacer = std::make_unique<Pacer>(Kind::microphone, 1000.0 / options.pieceMs, std::move(lost));
    pacer->step = [=, piece = std::vector<std::int16_t>(options.pieceSize())](qint64 number) mutable {
        qint64 sample = number * std::ssize(piece);
        std::ranges::generate(piece, [&] { return loop.at(sample++ / options.channels, options.rate); });
        heard(piece);
    };
    return pacer;
}

std::unique_ptr<Hardware::Running> StandIns::play(const SoundOptions &options, Fill fill, Lost lost)
{
    if (source != "silence")
        return nullptr;
    auto pacer = std::make_unique<Pacer>(Kind::speaker, 1000.0 / options.pieceMs, std::move(lost));
    pacer->step = [=, piece = std::vector<std::int16_t>(options.pieceSize())](qint64) mutable {
        std::ranges::fill(piece, 0);
        fill(piece);
        const std::scoped_lock lock(listening);
        if (speakerListener)
            speakerListener(piece);
    };
    return pacer;
}

std::unique_ptr<Hardware::Running> StandIns::film(const CameraOptions &options, Seen seen, Lost lost)
{
    const bool moves = source == "picture";
    const QImage still = moves ? colourBars(options.size, options.back) : QImage(source == "file" ? detail : "");
    if (still.isNull())
        return nullptr;
    auto pacer = std::make_unique<Pacer>(Kind::camera, std::max(options.fps, 1), std::move(lost));
    pacer->step = [=, &torch = pacer->torch](qint64 number) {
        QImage picture = still;
        if (moves)
            drawMark(picture, number);
        if (torch)
            QPainter(&picture).fillRect(picture.rect(), QColor(255, 255, 255, 80));
        seen(picture);
    };
    return pacer;
}

void StandIns::listen(Heard listener)
{
    const std::scoped_lock lock(listening);
    speakerListener = std::move(listener);
}

int StandIns::atWork() { return pacers; }

void StandIns::unplug(Kind kind) { ++unpluggings[std::size_t(kind)]; }

}
