#include "classroom/base/LogWrapper.h"
#include "classroom/media/engines.h"
#include "classroom/ui/media/BKDesktopShareRender.h"
#include "classroom/ui/media/BKVideoRender.h"
#include "classroom/ui/media/BKVideoView.h"
#include "classroom/ui/media/soundDevices.h"
#include "platform/base/Texts.h"
#include "platform/base/UserDefaults.h"
#include "platform/device/MediaDevices.h"
#include "platform/device/Speaker.h"
#include "tests/classroom/support/EngineTest.h"
#include "tests/classroom/support/FakeSound.h"
#include "tests/classroom/support/VideoRoom.h"
#include "tests/media/specimen.h"
#include "tests/support/PrivatePulse.h"
#include "tests/support/Screen.h"
#include "tests/support/SpeakerEar.h"

#include <gmock/gmock.h>

using device::Kind;
using media::Bytes;
using Mode = VideoView::Mode;

namespace {

class Lesson : public EngineTest
{
protected:
    Lesson()
    {
        CLogWrapper::Instance().SetLogLevel(LogLevel::Error);
        device::setMediaDevices(true, true);
        UserDefaults::standard().remove("HardWareAccelerateEncode");
        installSoundDevices();
        QObject::connect(&DeviceNotices::shared(), &DeviceNotices::failed, &owner,
                         [this](Kind, const QString &reason) { notices << reason; });
    }

    static bool until(const std::function<bool()> &holds)
    {
        return waitFor([&] { return pump(), holds(); });
    }

    QObject owner;
    QStringList notices;
};

class LessonSound : public Lesson
{
protected:
    void open()
    {
        ASSERT_EQ(engine->Init(room), UC_OK);
        ASSERT_EQ(engine->StartSpeaker(), UC_OK);
        ASSERT_EQ(engine->StartMic(), UC_OK);
    }

    // The loudness of a tone in what has been sent, when a fifth of a second of it is there.
    double sent(double hertz)
    {
        for (const std::string &packet : room.take()) {
            said.resize(said.size() + 960);
            decoder->decode(media::asBytes(packet).subspan(20), std::span(said).last(960));
        }
        return said.size() < 3200 ? 0 : amplitudeOf(hertz, std::span(said).last(3200), 16000);
    }

    // The teacher hums at 700 Hz, as fast as the clock runs.
    void hum()
    {
        for (; header.timestamp / 16 <= humming.elapsed(); header.timestamp += 960) {
            media::Samples tone(960);
            for (std::size_t i = 0; i < tone.size(); ++i)
                tone[i] = std::int16_t(8000 * std::sin(2 * std::numbers::pi * 700 * double(i) / 16000));
            engine->PlayData(CDataPackage(media::asText(voicePackets::toWire(header, 0, 0, encoder->Encode(tone)))));
        }
    }

    AudioRoom room;
    std::shared_ptr<IAudioEngine> engine = CreateAudioEngine();
    std::unique_ptr<IVoiceEncoder> encoder = CreateVoiceEncoder(PAYLOAD_SPEEX_WB);
    std::unique_ptr<media::VoiceDecoder> decoder = CreateVoiceDecoder(PAYLOAD_SPEEX_WB);
    media::RtpHeader header{.version = 3, .payloadType = PAYLOAD_SPEEX_WB, .ssrc = 7};
    QElapsedTimer humming = [] {
        QElapsedTimer timer;
        timer.start();
        return timer;
    }();
    media::Samples said;
};

// The own camera goes through the engine and comes back as the teacher's video.
class LessonVideo : public Lesson, public testing::WithParamInterface<std::tuple<bool, bool>>
{
protected:
    LessonVideo()
    {
        room.onStart = [this](IVideoDataSink &sink, int width, int height, int fps) {
            render.dataSink = &sink;
            render.h264Encoder = &camera.h264Encoder;
            camera.landscape = true;
            return camera.StartCaptureVideo(camera.frontCamera, width, height, fps, render);
        };
        room.onStop = [this] { camera.stopVideoCapture(); };
        QObject::connect(&render, &BKVideoRender::renderVideoFrame, &view,
                         [this](qint64, const BKVideoFrame &frame) { view.renderVideoFrame(frame); });
        engine->Init(room, 1);
        engine->BindRender(2, screen);
    }

    bool shows()
    {
        view.cleanRender();
        return until([&] {
            for (const VideoPacket &packet : std::exchange(room.sent, {}))
                engine->VideoData(packet.type, 2, CDataPackage(packet.data));
            return !view.picture().isNull();
        });
    }

    BKCameraEngine &camera = BKCameraEngine::shareInstance();
    BKCaptureFlags flags{.isCanCaptureCameraOut = true};
    BKVideoRender render{flags};
    BKVideoView view;
    VideoRoom room;
    FunctionRenderer screen{[this](const RenderParam &description, media::ByteSpan frame) {
        if (description.format == VIDEO_FORMAT_I420)
            render.renderVideo(2, description.width, description.height, frame);
        else
            view.hardwareAccelerateRender(frame);
    }};
    std::shared_ptr<IVideoEngine> engine = CreateVideoEngine();
};

struct Frames : IVideoDataSink, CameraReceiver {
    int OnVideoData(const CaptureParam &given, media::ByteSpan frame) override
    {
        description = given;
        picture = media::Picture(*media::PictureView::over(frame, given.width, given.height, given.pitch));
        return 0;
    }

    void captureOutput(const CameraSample &sample) override
    {
        size = QSize(sample.picture.width, sample.picture.height);
    }
    void gotSpsPps(media::ByteSpan, media::ByteSpan) override {}
    void gotEncodedData(media::ByteSpan, bool) override {}

    CaptureParam description;
    media::Picture picture;
    std::atomic<QSize> size;
};

} // namespace

TEST_F(LessonSound, IsPlayedAndCapturedThroughRealDevices)
{
    ASSERT_TRUE(PrivatePulse::use());
    ASSERT_TRUE(until(device::hasMicrophone));
    open();
    // What the speaker plays, the microphone hears; and the room is spared most of it.
    EXPECT_TRUE(until([&] {
        hum();
        return room.micLevel >= 40 && room.playoutLevel >= 40;
    }));
    EXPECT_TRUE(until([&] { return hum(), sent(700) < 800 && said.size() > 16000 && room.micLevel >= 40; }));
    engine->StopSpeaker();
    int sample = 0;
    const device::Speaker student({},
                                  [&](std::span<std::int16_t> piece) {
                                      for (std::int16_t &value : piece)
                                          value = std::int16_t(
                                              8000 * std::sin(2 * std::numbers::pi * 300 * sample++ / 16000));
                                  },
                                  {});
    EXPECT_TRUE(until([&] { return sent(300) > 4000; }));
    EXPECT_THAT(notices, testing::IsEmpty());
}

TEST_F(LessonSound, ComesBackAfterItsDevicesHaveVanished)
{
    std::optional<SpeakerEar> ear(std::in_place);
    open();
    ASSERT_TRUE(until([&] { return sent(440) > 2000; }));
    configuration::set("microphone", "silence"); // another has come
    ASSERT_TRUE(until([&] { return sent(440) < 100; }));
    // The microphone cannot be opened again, which is told once, however often it is tried.
    QObject::connect(&DeviceNotices::shared(), &DeviceNotices::failed, &owner, [](Kind kind) {
        if (kind == Kind::microphone)
            configuration::set("microphone", "broken");
    });
    device::StandIns::unplug(Kind::microphone);
    device::StandIns::unplug(Kind::speaker);
    ASSERT_TRUE(until([&] { return notices.size() == 2; }));
    EXPECT_THAT(notices, testing::UnorderedElementsAre(text("microphone.lost"), text("speaker.lost")));
    humming.restart();
    EXPECT_TRUE(until([&] {
        hum();
        return ear->hears(700, 16000);
    }));
    EXPECT_EQ(notices.size(), 2);
    configuration::set("microphone", "tone:1000");
    EXPECT_TRUE(until([&] { return sent(1000) > 2000; }));
}

TEST_F(LessonSound, AMissingMicrophoneIsAFailureThatIsTold)
{
    device::setMediaDevices(true, false);
    ASSERT_EQ(engine->Init(room), UC_OK);
    EXPECT_EQ(engine->StartMic(), UC_ERROR_FAILURE);
    EXPECT_EQ(notices, QStringList{text("microphone.missing")});
}

TEST_P(LessonVideo, GoesFromCameraToViewAndComesBackAfterTheCameraHasVanished)
{
    const auto [encodes, decodes] = GetParam();
    const QImage scene = imageOf(specimen::film(640, 480), media::Range::Video);
    const QTemporaryDir folder;
    ASSERT_TRUE(scene.save(folder.filePath("scene.bmp")));
    configuration::set("camera", "file:" + folder.filePath("scene.bmp"));
    UserDefaults::standard().set("HardWareAccelerateEncode", encodes);
    flags.hardwareAccelerateEncodeSupport = encodes;
    engine->SetOption(AV_ENGINE_VIDEO_HARD_DECODER, decodes);
    ASSERT_EQ(engine->StartCapture({.width = 640, .height = 480, .frameRate = 15}), UC_OK);
    ASSERT_TRUE(shows());
    const QImage expected = imageOf(specimen::film(640, 480), decodes ? media::Range::Video : media::Range::Full);
    EXPECT_GT(media::psnr(pictureOf(view.picture()), pictureOf(expected)), 35);

    device::StandIns::unplug(Kind::camera);
    ASSERT_TRUE(until([&] { return !notices.isEmpty(); }));
    for (int frame = 0; frame < 5; ++frame)
        ASSERT_TRUE(shows());
}

INSTANTIATE_TEST_SUITE_P(Coders, LessonVideo, testing::Combine(testing::Bool(), testing::Bool()));

TEST_F(Lesson, TheCamerasSizeFollowsTheWidthAndTheOrientation)
{
    BKCameraEngine &camera = BKCameraEngine::shareInstance();
    for (const auto &[width, landscape, size] : {std::tuple{199, true, QSize(192, 144)},
                                                 {360, true, {352, 288}},
                                                 {361, false, {480, 640}},
                                                 {641, true, {1280, 720}},
                                                 {1281, true, {352, 288}}}) {
        Frames frames;
        camera.landscape = landscape;
        camera.setCamera("any", width, 0, 0, frames);
        ASSERT_TRUE(camera.startCameraing());
        EXPECT_TRUE(until([&] { return frames.size.load() == size; })) << width;
        camera.stopVideoCapture();
    }
    Frames frames;
    device::setMediaDevices(false, true);
    EXPECT_FALSE(camera.StartCaptureVideo(camera.backCamera, 640, 480, 15, frames));
}

TEST(CameraFrames, KeepTheirPlanesApartAtAnyWidthAndAreStoodUpright)
{
    BKCaptureFlags flags;
    BKVideoRender render(flags);
    Frames frames;
    render.dataSink = &frames;
    const media::Picture odd = specimen::film(638, 480), whole = specimen::film(640, 480);
    render.captureOutput({odd});
    EXPECT_TRUE(frames.picture.empty());

    flags.isCanCaptureCameraOut = true;
    render.captureOutput({odd});
    EXPECT_EQ(frames.description.pitch, 640);
    EXPECT_EQ(media::psnr(frames.picture, odd), 128);

    render.captureOutput({whole, true});
    EXPECT_EQ(QSize(frames.picture.width(), frames.picture.height()), QSize(480, 360));
    EXPECT_EQ(frames.picture.view().y.row(0)[7], whole.view().y.row(7)[499]);
    flags.usingBackCamera = true;
    render.captureOutput({whole, true});
    EXPECT_EQ(frames.picture.view().y.row(0)[7], whole.view().y.row(472)[140]);
}

TEST(VideoViews, PlaceEachKindOfPictureByItsOwnRule)
{
    BKVideoView view;
    view.resize(320, 320);
    const BKVideoFrame frame = specimen::film(640, 360);
    const auto placed = [&] { return view.placeOf({640, 360}).size().toSize(); };
    for (const auto &[mode, ofFrame, ofImage] : {std::tuple{Mode::stretch, QSize(320, 320), QSize(320, 320)},
                                                 {Mode::fit, {320, 180}, {320, 180}},
                                                 {Mode::fill, {569, 320}, {320, 180}}}) {
        view.setVideoViewContentMode(mode);
        view.renderAsVideoByImage(imageOf(frame, media::Range::Full));
        EXPECT_EQ(placed(), ofImage);
        view.renderVideoFrame(frame);
        EXPECT_EQ(placed(), ofFrame);
    }
    view.renderVideoFrame({});
    view.renderAsVideoByImage({});
    EXPECT_EQ(view.picture().size(), QSize(640, 360));
}

TEST(VideoViews, DecodeFromAKeyFrameHoweverLongItsParameterSets)
{
    const auto encoder =
        media::H264Encoder::create({.width = 640,
                                    .height = 360,
                                    .profile = "high",
                                    .options = {{"cqm4", "6,13,20,28,13,20,28,32,20,28,32,37,28,32,37,99"},
                                                {"sar", "999:998"},
                                                {"colorprim", "bt709"},
                                                {"bitrate", "900"},
                                                {"vbv-maxrate", "900"},
                                                {"vbv-bufsize", "900"},
                                                {"nal-hrd", "vbr"}}});
    ASSERT_GT(encoder->parameterSets().sps.size(), 35u);
    std::array<Bytes, 2> frames;
    for (Bytes &frame : frames) {
        const auto encoded = encoder->encode(specimen::film(640, 360));
        for (const media::ByteSpan unit : encoded->units)
            media::h264::appendWithStartCode(frame, unit);
    }
    auto view = std::make_unique<BKVideoView>();
    view->resize(320, 320);
    const auto inlet = view->hardwareInlet();
    inlet(frames[1]);
    EXPECT_TRUE(view->picture().isNull());
    inlet(frames[0]);
    EXPECT_EQ(view->grab().toImage().pixelColor(160, 30), Qt::black);
    EXPECT_NE(view->grab().toImage().pixelColor(160, 160), Qt::black);
    view.reset();
    inlet(frames[1]);
}

TEST(DesktopShareRender, MakesAnImageOnlyOfEnoughBytes)
{
    BKDesktopShareRender render;
    QImage image;
    QObject::connect(&render, &BKDesktopShareRender::renderDesktopShareFrame,
                     [&](const QImage &made) { image = made; });
    render.renderDesktopShare(Bytes{10, 20, 30, 40, 50, 60}, 2, 1);
    EXPECT_EQ(image.pixel(1, 0), qRgba(40, 50, 60, 255));
    render.renderDesktopShare(Bytes{10, 20, 30, 40, 50, 60}, 2, 2);
    EXPECT_TRUE(image.isNull());
}
