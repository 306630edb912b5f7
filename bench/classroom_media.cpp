// The classroom's sound and picture: processor time from camera to view against x264, libavcodec and a plain window,
// the delay of a voice, an open but silent engine, and an hour's lesson under a fast clock.

#include "classroom/base/LogWrapper.h"
#include "classroom/base/ThreadManager.h"
#include "classroom/media/engines.h"
#include "classroom/ui/media/BKVideoRender.h"
#include "classroom/ui/media/BKVideoView.h"
#include "classroom/ui/media/images.h"
#include "classroom/ui/media/soundDevices.h"
#include "media/H264Decoder.h"
#include "media/H264Encoder.h"
#include "platform/base/Configuration.h"
#include "tests/classroom/support/FakeClock.h"
#include "tests/classroom/support/FakeSound.h"
#include "tests/classroom/support/VideoRoom.h"
#include "tests/media/specimen.h"

#include <QApplication>
#include <QPainter>
#include <QTimer>

#include <malloc.h>

using namespace std::chrono_literals;

namespace {

// Measures the classroom's engines in three trials that main runs one after another. compareVideo
// sends the same pictures through the bare coders, through the coders into a plain window, and
// through the engine, whose outgoing packets are handed back to it as another sender's.
// measureSilence takes the processor share of an open engine with nothing to play, and
// measureAnHour replays one recorded phrase on a clock moved by hand. The first two run in an
// event loop that also pumps the engine; the last pumps it directly.
constexpr int width = 640, height = 480, fps = 15, frames = 2 * fps;

// std::clock counts the processor time of the whole process, so work on the engine's own threads
// is included, while waiting in an event loop adds next to nothing.
double processorSeconds(const auto &run)
{
    const std::clock_t start = std::clock();
    run();
    return double(std::clock() - start) / CLOCKS_PER_SEC;
}

void pump() { CThreadManager::Instance().GetMainThread()->HeartBeatOnce(); }

// As the client does: the engine is pumped every 20 ms.
void runFor(
    std::chrono::milliseconds time, const std::function<void()> &beat = [] {})
{
    QEventLoop loop;
    QTimer heart;
    heart.callOnTimeout([&] { pump(), beat(); });
    heart.start(20ms);
    QTimer::singleShot(time, Qt::PreciseTimer, &loop, &QEventLoop::quit);
    loop.exec();
}

// In milliseconds a picture, at the camera's pace.
double filming(
    const std::vector<media::Picture> &film, const auto &take, const std::function<void()> &beat = [] {})
{
    QTimer camera;
    camera.setTimerType(Qt::PreciseTimer);
    // The interval is 1000 / 15 + 1 = 67 ms. The index starts at 0 in each call and wraps at 30,
    // so the film must hold at least that many pictures.
    camera.callOnTimeout([&, next = std::size_t()]() mutable { take(film[next++ % frames]); });
    camera.start(1000 / fps + 1);
    return 1000 * processorSeconds([&] { runFor(1000ms * frames / fps, beat); }) / frames;
}

// The least that shows pictures.
struct PlainWindow : QWidget {
    PlainWindow() { setAttribute(Qt::WA_OpaquePaintEvent); }
    void paintEvent(QPaintEvent *) override { QPainter(this).drawImage(0, 0, picture); }

    QImage picture;
};

void compareVideo()
{
    std::vector<media::Picture> film;
    for (int number = 0; number < frames; ++number)
        film.push_back(specimen::film(width, height, number));

    const auto encoder = media::H264Encoder::create(
        {width,
         height,
         20,
         "medium",
         "baseline",
         {{"keyint", "300"}, {"min-keyint", "150"}, {"qp", "31"}, {"ref", "1"}, {"me", "dia"}, {"merange", "15"}}});
    const auto decoder = media::H264Decoder::create();
    // Both results are used unchecked, so each picture must yield a frame and each stream a
    // picture at once. Two of the takes share this encoder and decoder, so the stream runs on from
    // one to the other.
    const auto throughTheLibraries = [&](const media::Picture &picture) {
        media::Bytes stream;
        const auto frame = encoder->encode(picture);
        for (const media::ByteSpan unit : frame->units)
            media::h264::appendWithStartCode(stream, unit);
        return decoder->decode(stream)->picture;
    };
    PlainWindow window;
    window.resize(width, height);
    window.show();
    const auto toThePlainWindow = [&](const media::Picture &picture) {
        window.picture = imageOf(throughTheLibraries(picture), media::Range::Full);
        window.update();
    };

    BKCaptureFlags flags;
    BKVideoRender render(flags);
    BKVideoView view;
    view.resize(width, height);
    view.show();
    int shown = 0;
    QObject::connect(&render, &BKVideoRender::renderVideoFrame, &view, [&](qint64, const BKVideoFrame &frame) {
        view.renderVideoFrame(frame);
        ++shown;
    });
    FunctionRenderer screen([&](const RenderParam &picture, media::ByteSpan frame) {
        render.renderVideo(2, picture.width, picture.height, frame);
    });
    VideoRoom room;
    const auto engine = CreateVideoEngine();
    // The engine is set up with 1, while the relay returns its packets under 2, the number that
    // the screen is bound to; so one engine does both the encoding and the decoding.
    engine->Init(room, 1);
    engine->BindRender(2, screen);
    engine->StartCapture({.width = width, .height = height, .frameRate = fps});
    const auto throughTheEngine = [&](const media::Picture &picture) { room.film(picture); };
    const auto relay = [&] {
        for (const VideoPacket &packet : std::exchange(room.sent, {}))
            engine->VideoData(packet.type, 2, CDataPackage(packet.data));
    };

    // In turns, so that all meet the same machine. The first turn opens the coders and the windows.
    std::array<double, 7> coders, plain, ours;
    // Eight turns fill seven places: turn 7 lands on 7 % 7 = 0 and overwrites the first turn,
    // which keeps the start-up costs out of the medians.
    for (std::size_t turn = 0; turn <= ours.size(); ++turn) {
        coders[turn % ours.size()] = filming(film, throughTheLibraries);
        plain[turn % ours.size()] = filming(film, toThePlainWindow);
        ours[turn % ours.size()] = filming(film, throughTheEngine, relay);
    }
    for (auto *times : {&coders, &plain, &ours})
        std::ranges::sort(*times);
    constexpr std::size_t middle = ours.size() / 2;
    // The count of shown pictures has run through all eight turns, the first included, so it is
    // set against 8 * 30 = 240.
    std::printf(
        "camera to view   %.2f ms a picture, %d of %d shown; x264 and libavcodec to a plain window %.2f ms: %.2f x; "
        "without a window %.2f ms\n",
        ours[middle], shown, int(ours.size() + 1) * frames, plain[middle], ours[middle] / plain[middle],
        coders[middle]);
}

void measureSilence()
{
    installSoundDevices();
    configuration::set("microphone", "silence");
    configuration::set("speaker", "silence");
    AudioRoom room;
    const auto engine = CreateAudioEngine();
    engine->Init(room);
    engine->StartSpeaker();
    const auto share = [] { return 100 * processorSeconds([] { runFor(5s); }) / 5; };
    // Must be taken before StartMic, since the second call of share measures speaker and
    // microphone together.
    const double listening = share();
    engine->StartMic();
    std::printf("open but silent  %.1f %% of a core, with the microphone too %.1f %%\n", listening, share());
}

// A sample waits up to 60 ms for its packet to fill, and 40 ms in the jitter buffer.
void measureAnHour()
{
    FakeClock clock;
    FakeSound sound;
    AudioRoom room;
    const auto engine = CreateAudioEngine();
    engine->Init(room);
    const media::Samples speech = specimen::speech(3000);
    engine->StartMic();
    sound.say(speech);
    engine->StopMic();
    std::vector<std::string> packets = room.take();
    engine->StartSpeaker();

    std::uint32_t timestamp = 0;
    for (int round = 0; round < 1200; ++round) {
        // Heard sound has to start afresh each round, so that positions in it can be compared with
        // positions in the phrase.
        sound.heard.clear();
        room.levels.clear();
        for (std::string &packet : packets) {
            // Writes the timestamp into bytes 4 to 7, highest byte first: 960 is 0x3C0 and becomes
            // 00 00 03 C0. It keeps rising across rounds, so the repeated packets form one
            // unbroken stream instead of jumping back in time.
            for (int byte = 0; byte < 4; ++byte)
                packet[4 + byte] = char(timestamp >> (24 - 8 * byte));
            timestamp += 960;
            engine->PlayData(relayed(packet, 1, 7));
            sound.play(60);
            clock.advance(60ms);
            pump();
        }
        if (round == 1 || round == 1199) {
            // Looks for 150 ms of the phrase, taken from its 300th millisecond, in 500 ms of heard
            // sound that begins at the same place, so the offset found is the delay itself. At 16
            // samples a millisecond, an offset of 960 is 60 ms, and 20 is printed once the
            // buffer's 40 are taken off.
            const auto found =
                specimen::find(std::span(speech).subspan(4800, 2400), std::span(sound.heard).subspan(4800, 8000));
            std::printf("after %4d s     a voice is %d ms late beyond packet and buffer; %zu kB in use\n",
                        3 * (round + 1), found.delay / 16 - 40, mallinfo2().uordblks / 1024);
        }
    }
}

}

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    CLogWrapper::Instance().SetLogLevel(LogLevel::Nothing);
    // Has to come before the first pump, which asks the manager for the main thread.
    CThreadManager::Instance().Initialize();
    compareVideo();
    measureSilence();
    measureAnHour();
}
