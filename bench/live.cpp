// A class of 1280 x 720 at 30 pictures a second from the local nginx, in the real screen and in ffmpeg: the time until
// the first picture, processor time under five lanes of comments, and how far sound and picture are apart at the end.
// The argument is how many seconds to watch: 10 unless given, 600 for a whole lesson's drift.

#include "app/live/DefConfig.h"
#include "app/live/PlayViewController.h"
#include "app/live/comments/LiveChat.h"
#include "app/shell/AppDelegate.h"
#include "bench/running.h"
#include "platform/base/Configuration.h"
#include "platform/base/Folders.h"
#include "platform/device/StandIns.h"
#include "platform/ui/pictures/VideoView.h"
#include "platform/ui/screens/NavigationController.h"
#include "platform/ui/screens/Window.h"
#include "service/LocalService.h"
#include "service/live/LiveServers.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QProcess>
#include <QRandomGenerator>
#include <QTemporaryDir>
#include <QTimer>

#include <cstdio>

namespace {

// Has to agree with the film made in main(): its rate, its key frames and its flash each count on
// 30 pictures a second.
constexpr int fps = 30;
// The one clock for flashes, beeps and waiting times. main() starts it before the first
// measurement.
QElapsedTimer sinceStart;

// Split at each space with no shell in between, so no path or filter may contain one. The quotes
// in the filters reach ffmpeg, which resolves them itself.
QStringList words(const QString &arguments) { return ("-nostdin -v error " + arguments).split(' '); }

void ffmpeg(const QString &arguments)
{
    if (QProcess::execute("ffmpeg", words(arguments)) != 0)
        qFatal("ffmpeg has failed, so there is nothing to compare with");
}

/// Counts the pictures that are really painted, and notes when the mark in their corner lights up.
struct Eye : QObject {
    // Installed on the application, it sees the events of all widgets. It returns false so that
    // they go on to be painted.
    bool eventFilter(QObject *object, QEvent *event) override
    {
        const auto *video = event->type() == QEvent::Paint ? dynamic_cast<VideoView *>(object) : nullptr;
        const QImage picture = video ? video->picture() : QImage();
        if (!picture.isNull() && std::exchange(last, picture.cacheKey()) != last) {
            ++painted;
            // A point inside the 32 by 32 mark. The flash is noted when dark turns to light, not
            // for each lit picture.
            const bool isLit = qGray(picture.pixel(8, 8)) > 200;
            if (!std::exchange(wasLit, isLit) && isLit)
                flash = sinceStart.elapsed();
        }
        return false;
    }

    qint64 last = 0, painted = 0, flash = 0;
    bool wasLit = false;
};

/// The median of a few, each begun at another moment between two key frames.
qint64 typical(const std::function<void()> &untilFirstPicture, const std::function<void()> &leave = {})
{
    std::array<qint64, 7> times;
    for (qint64 &time : times) {
        // Key frames come once a second, so a random wait of up to a second spreads the starts
        // between them.
        runFor(QRandomGenerator::global()->bounded(1000));
        // Minus the start plus the end: -5000 + 5380 is 380 ms. Leaving comes after that and is
        // not included.
        time = -sinceStart.elapsed();
        untilFirstPicture();
        time += sinceStart.elapsed();
        if (leave)
            leave();
    }
    std::ranges::sort(times);
    return times[times.size() / 2];
}

void compareStarts(NavigationController &stack, const Eye &eye, const QString &address)
{
    qint64 longestLeaving = 0;
    const qint64 ours = typical(
        [&] {
            const qint64 before = eye.painted;
            stack.push(new PlayViewController({{"id", "bench"}}), false);
            // Gives up after 20 s, so a stream that does not come shows as a huge time instead of
            // hanging the bench.
            for (const QDeadlineTimer patience(20000); eye.painted == before && !patience.hasExpired();)
                runFor(2);
        },
        [&] {
            const qint64 start = sinceStart.elapsed();
            stack.pop(false);
            longestLeaving = std::max(longestLeaving, sinceStart.elapsed() - start);
        });
    const qint64 theirs = typical([&] { ffmpeg("-fpsprobesize 0 -i " + address + " -an -frames 1 -f null -"); });
    std::printf("first picture    %lld ms, ffmpeg with the least probing %lld ms; leaving at most %lld ms\n", ours,
                theirs, longestLeaving);
}

void compareWatching(NavigationController &stack, const Eye &eye, const QString &address, int seconds)
{
    // Static because the listener stays installed when this function returns, and atomic because
    // the sound may come from another thread.
    static std::atomic<qint64> beep;
    device::StandIns::listen([wasLoud = false](std::span<const std::int16_t> piece) mutable {
        // The beep reaches half of full scale, some 16,000, so 4000 is passed early in it and
        // silence stays below.
        const bool isLoud = std::ranges::max(piece) > 4000;
        if (!std::exchange(wasLoud, isLoud) && isLoud)
            beep = sinceStart.elapsed();
    });
    stack.push(new PlayViewController({{"id", "bench"}}), false);
    // Joins the same class as the screen, so its texts arrive there as comments, five a second.
    LiveChat others("others", "bench");
    QTimer chatter;
    QObject::connect(&chatter, &QTimer::timeout, [&] { others.didSendText("这道题的第二问还有别的解法吗"); });
    chatter.start(200);
    // Starting up is left out of the processor time.
    runFor(5000);

    // The first is the time of all threads, the second that of this one alone, which runs the
    // window. Their difference is what playing costs.
    const double process = processorSeconds(RUSAGE_SELF), window = processorSeconds(RUSAGE_THREAD);
    const qint64 painted = eye.painted;
    runFor(seconds * 1000);
    const double painting = processorSeconds(RUSAGE_THREAD) - window;
    const double playing = processorSeconds(RUSAGE_SELF) - process - painting;
    std::printf("pictures painted %lld of %d\n", eye.painted - painted, seconds * fps);
    // Flash and beep may belong to different seconds, so only the rest within half a second
    // counts: 12,040 and 11,010 differ by 1030, which gives 30 ms. A negative result means that
    // the picture is ahead.
    std::printf("picture is       %.0f ms behind the sound after %d s\n", std::remainder(eye.flash - beep, 1000),
                seconds);
    stack.pop(false);

    // Counts only children that have ended and been waited for, so the ffmpeg that is still
    // sending the class is not in it.
    const double children = processorSeconds(RUSAGE_CHILDREN);
    ffmpeg("-threads 1 -i " + address + " -t 10 -pix_fmt bgra -ar 48000 -ac 2 -f null -");
    const double theirs = (processorSeconds(RUSAGE_CHILDREN) - children) / 10;
    // With 0.9 s of playing in 10 s and 0.06 s of ffmpeg for each second, this says 9.0 % = 1.50 x
    // ffmpeg.
    std::printf("processor        %.1f %% = %.2f x ffmpeg, and %.1f %% for the window's thread\n",
                100 * playing / seconds, playing / seconds / theirs, 100 * painting / seconds);
}

}

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    static const QTemporaryDir home;
    folders::setRoot(home.path());
    LocalService service;
    if (const auto failure = service.startLive())
        qFatal("%s", qPrintable(*failure));
    service.configureClient();
    configuration::set("speaker", "silence");

    // A flash and a beep at each whole second.
    const QString film = home.filePath("class.mp4"), address = service.liveServers().rtmpAddress() + "bench";
    // Eight seconds that repeat without a seam. The box is white for the first 3 of every 30
    // pictures, which is 0.1 s, just as long as the beep of 1 kHz.
    ffmpeg("-f lavfi -i testsrc2=s=1280x720:r=30:d=8,drawbox=w=32:h=32:c=black:t=fill,"
           "drawbox=w=32:h=32:c=white:t=fill:enable='lt(mod(n,30),3)' "
           "-f lavfi -i aevalsrc='sin(6283*t)/2*lt(mod(t,1),0.1)':s=48000:d=8 -preset veryfast "
           "-tune zerolatency -g 30 -b:v 2M -c:a alac -strict -2 "
           + film);
    QProcess teacher;
    // Sent at the speed of a real class and over and over, so it lasts until it is killed. The
    // video is only copied, which leaves the processor to what is measured.
    teacher.start("ffmpeg", words("-re -stream_loop -1 -i " + film + " -c:v copy -c:a aac -f flv " + address));
    DefConfig::sharedInstance().putPlayUrl(address);

    Window window;
    const AppDelegate delegate(window);
    auto *stack = new NavigationController(new ViewController);
    window.setRoot(stack);
    window.show();
    Eye eye;
    application.installEventFilter(&eye);
    sinceStart.start();
    runFor(1000);
    compareStarts(*stack, eye, address);
    compareWatching(*stack, eye, address, argc > 1 ? std::atoi(argv[1]) : 10);
    teacher.kill();
    teacher.waitForFinished();
}
