// The classroom's sound and picture: processor time from camera to view against x264 and libavcodec alone, the delay of
// a voice, an open but silent engine, and an hour's lesson under a fast clock.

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
#include <QTimer>

#include <malloc.h>

using namespace std::chrono_literals;

namespace {

constexpr int width = 640, height = 480, fps = 15, frames = 10 * fps;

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

// Both ways get the same pictures at the same pace.
double filming(const std::vector<media::Picture> &film, const auto &take, const std::function<void()> &beat)
{
    QTimer camera;
    camera.setTimerType(Qt::PreciseTimer);
    camera.callOnTimeout([&, next = std::size_t()]() mutable { take(film[next++ % film.size()]); });
    camera.start(1000 / fps + 1);
    return processorSeconds([&] { runFor(1000ms * frames / fps, beat); });
}

void compareVideo()
{
    std::vector<media::Picture> film;
    for (int number = 0; number < 2 * fps; ++number)
        film.push_back(specimen::film(width, height, number));

    const auto encoder =
        media::H264Encoder::create({width,
                                    height,
                                    20,
                                    "medium",
                                    "baseline",
                                    {{"keyint", "300"}, {"qp", "31"}, {"ref", "1"}, {"me", "dia"}, {"merange", "15"}}});
    const auto decoder = media::H264Decoder::create();
    const double bare = filming(
        film,
        [&](const media::Picture &picture) {
            media::Bytes stream;
            const auto frame = encoder->encode(picture);
            for (const media::ByteSpan unit : frame->units)
                media::h264::appendWithStartCode(stream, unit);
            decoder->decode(stream);
        },
        [] {});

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
    engine->Init(room, 1);
    engine->BindRender(2, screen);
    engine->StartCapture({.width = width, .height = height, .frameRate = fps});
    const double ours = filming(
        film, [&](const media::Picture &picture) { room.film(picture); },
        [&] {
            for (const VideoPacket &packet : std::exchange(room.sent, {}))
                engine->VideoData(packet.type, 2, CDataPackage(packet.data));
        });
    std::printf(
        "camera to view   %.2f x the processor time of x264 and libavcodec (%.1f %% of a core), %d of %d shown\n",
        ours / bare, 100 * ours * fps / frames, shown, frames);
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
        sound.heard.clear();
        room.levels.clear();
        for (std::string &packet : packets) {
            for (int byte = 0; byte < 4; ++byte)
                packet[4 + byte] = char(timestamp >> (24 - 8 * byte));
            timestamp += 960;
            engine->PlayData(relayed(packet, 1, 7));
            sound.play(60);
            clock.advance(60ms);
            pump();
        }
        if (round == 1 || round == 1199) {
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
    CThreadManager::Instance().Initialize();
    compareVideo();
    measureSilence();
    measureAnHour();
}
