// What a call costs: the time from placing it until it rings, and the processor time from the camera to the view.

#include "media/conversions.h"
#include "messaging/calls/CPCallManager.h"
#include "messaging/calls/pictures/CallRecorder.h"
#include "messaging/calls/pictures/VideoPlayer.h"
#include "messaging/calls/pictures/X264Codec.h"
#include "messaging/config/CPConfigManager.h"
#include "messaging/config/CPUsernameConverter.h"
#include "messaging/xmpp/XMPPManager.h"
#include "platform/base/Configuration.h"
#include "platform/base/Folders.h"
#include "service/LocalService.h"
#include "service/calls/CallServers.h"

#include "bench/compare.h"

#include <QCoreApplication>
#include <QTemporaryDir>

#include <ctime>

using namespace std::chrono_literals;

namespace {

// Runs the event loop until the condition holds and ends the program if that takes more than ten
// seconds. The condition is tested first, so one that holds already costs no wait.
void until(const std::function<bool()> &holds)
{
    // WaitForMoreEvents sleeps until something comes. The timer wakes it every 100 ms, so that a
    // change made on another thread, or the end of the limit, is noticed without an event of its
    // own.
    QTimer glance;
    glance.start(100);
    for (const QDeadlineTimer limit(10s); !holds(); QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents))
        if (limit.hasExpired())
            qFatal("The call does not come about");
}

// One signed-in user with a connection and a call manager of their own. The order of the members
// matters: calls is built from link, deviceManager and isLockedScreen, so it stands after them and
// is destroyed before them.
struct Party {
    explicit Party(const QString &name)
    {
        // Connected before the login, so that no change of status is missed.
        QObject::connect(&calls, &CPCallManager::callSessionStatusChanged,
                         [this](const CPCallSession &session) { status = session.status; });
        if (!link.loginWithJid(CPUsernameConverter::username2Key(name), "im-" + name.mid(3)))
            until([this] { return link.isConnected(); });
    }

    CPCallStatus status = CPCallStatus::Idle;
    std::atomic<bool> isLockedScreen = false;
    CPDeviceManager deviceManager{NetworkState::instance()};
    XMPPManager link;
    CPCallManager calls{link, deviceManager, isLockedScreen};
};

void placingToRinging()
{
    LocalService service;
    // Both servers are started while the list is built, before the loop looks at the first result.
    for (const auto &problem : {service.startChat(), service.startCalls()})
        if (problem)
            qFatal("%s", qPrintable(*problem));
    // Goes before the two lines that read the configuration, and before the parties that sign in
    // with it.
    service.configureClient();
    CPConfigManager::shareManager().sdkConfig = CPSDKConfigModel::load();
    CPConfigManager::shareManager().appkey = configuration::text("messagingAppKey");
    Party caller("stu10001"), callee("stu10002");
    for (const bool isDirect : {true, false}) {
        // Set before the calls of the round are placed, as it decides which kind of connection
        // they are measured with.
        service.callServers().offersStun = isDirect;
        std::array<double, 7> times;
        for (double &time : times) {
            time = seconds([&] {
                std::ignore = caller.calls.asyncMakeVideoCall("stu10002", 70);
                until([&] { return callee.status == CPCallStatus::Connected; });
            });
            // Ending the call and waiting for the other side to be idle lies outside the timing,
            // so each call starts from rest.
            caller.calls.clearCallManager();
            until([&] { return callee.status == CPCallStatus::Idle; });
        }
        std::ranges::sort(times);
        // Seven times, sorted: times[3] is the median and the last one the worst.
        std::printf("placing to ringing, %-8s %6.0f ms, at worst %.0f ms\n", isDirect ? "direct" : "relayed",
                    times[times.size() / 2] * 1000, times.back() * 1000);
    }
}

constexpr int width = 288, height = 352, bitrate = 150;

/// A grainy pattern that drifts, as a camera's picture does.
std::vector<QImage> scene()
{
    std::vector<QImage> pictures;
    for (int time = 0; time < 45; ++time) {
        QImage &picture = pictures.emplace_back(width, height, QImage::Format_RGB32);
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
                picture.setPixel(x, y, qRgb((x + 3 * time) ^ y, y / 2 + std::rand() % 8, (x * y / 64 + time) % 256));
    }
    return pictures;
}

// Rows lie 4 * width bytes apart, which is 1152 here. That fits Format_RGB32, whose pixels have
// four bytes each and need no padding.
media::Picture planar(const QImage &picture)
{
    return media::fromPixels({.width = width, .height = height, .first = {picture.constBits(), 4 * width}});
}

/// In milliseconds a picture, of all threads. The pictures come at the camera's pace.
double processorTime(const auto &pictures, const auto &take)
{
    const std::clock_t start = std::clock();
    for (const auto &picture : pictures) {
        take(picture);
        // clock() counts processor time, so sleeping adds nothing to the result, while other
        // threads can work on the picture in the meantime.
        std::this_thread::sleep_for(67ms);
    }
    // Clock ticks become milliseconds and are shared among the pictures: 0.9 seconds for 45 of
    // them are 20 ms each.
    return 1000. * double(std::clock() - start) / CLOCKS_PER_SEC / double(pictures.size());
}

// Each picture goes through the codec, whose units are wrapped in RTP packets and given straight
// to the player, with no network between. The counter is atomic because the player may show
// pictures on another thread.
double throughTheCall(const std::vector<QImage> &pictures)
{
    CallRecorder recorder;
    std::atomic<std::size_t> shown = 0;
    VideoPlayer player([&](const QImage &) { ++shown; }, recorder);
    media::RtpHeader header{.payloadType = 96};
    X264Codec codec(width, height, bitrate, [&](media::ByteSpan unit, bool isLast) {
        ++header.sequence;
        // The marker tells the receiver that a picture is complete, so it is set with the last
        // unit only.
        header.marker = isLast;
        player.OnRtpPacket(header.packetWith(unit));
    });
    // The receiving side starts first, so that it is ready for the first packet.
    player.Start();
    codec.Start();
    const double time = processorTime(pictures, [&](const QImage &picture) { codec.PutYUV(planar(picture)); });
    // Outside the measured time. It makes sure that every picture was shown: if one were lost, the
    // wait would run out and end the program.
    until([&] { return shown == pictures.size(); });
    return time;
}

double throughTheLibraries(const std::vector<QImage> &pictures)
{
    std::vector<media::Picture> ready;
    // Converted before the clock starts. In the call the conversion is part of what is measured.
    std::ranges::transform(pictures, std::back_inserter(ready), planar);
    std::unique_ptr<media::H264Encoder> encoder;
    std::unique_ptr<media::H264Decoder> decoder;
    return processorTime(ready, [&](const media::Picture &picture) {
        if (!encoder) { // with the first picture, as the call does: x264 takes long to open
            encoder = media::H264Encoder::create(X264Codec::settings(width, height, bitrate));
            decoder = media::H264Decoder::create();
        }
        const auto frame = encoder->encode(picture).value();
        media::Bytes units;
        // The decoder gets the units of a picture as one stream, in which start codes mark where
        // each begins.
        for (const media::ByteSpan unit : frame.units)
            media::h264::appendWithStartCode(units, unit);
        decoder->decode(units).value();
    });
}

void cameraToView()
{
    const std::vector<QImage> pictures = scene();
    throughTheLibraries({pictures[0]}); // loads them
    double ours = 0, bare = 0;
    // The two take turns, so that a change in the machine's speed falls on both. Each adds a third
    // of its time, which makes the mean.
    for (int round = 0; round < 3; ++round) {
        bare += throughTheLibraries(pictures) / 3;
        ours += throughTheCall(pictures) / 3;
    }
    std::printf("camera to view %.2f ms a picture, x264 and libavcodec alone %.2f ms: %.2f x\n", ours, bare,
                ours / bare);
}

}

int main(int count, char **arguments)
{
    const QCoreApplication application(count, arguments);
    const QTemporaryDir home;
    // Set before any service starts, so that what they keep goes into the temporary folder.
    folders::setRoot(home.path());
    placingToRinging();
    cameraToView();
}
