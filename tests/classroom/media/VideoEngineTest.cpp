/*
 * Runs the video engine against a room that offers fake cameras, takes the packets sent and can
 * refuse them. A frame filmed by the camera is encoded, queued and sent by a timer, while pictures
 * received are decoded and drawn on other threads. The tests therefore wait with send() or
 * pumpUntil(), and guard the list of pictures with a mutex. Packets sent can be returned as the
 * teacher's to check the whole way. Packet type 8 is the sequence header, 4 a key frame and 5
 * another frame.
 */
#include "classroom/base/LogWrapper.h"
#include "classroom/base/RelativeTimeStamp.h"
#include "classroom/media/UcMultimediaManager.h"
#include "classroom/media/engines.h"
#include "media/conversions.h"
#include "tests/classroom/support/EngineTest.h"
#include "tests/classroom/support/FakeClock.h"
#include "tests/classroom/support/VideoRoom.h"
#include "tests/media/specimen.h"

#include <gmock/gmock.h>

#include <future>

using namespace std::chrono_literals;
using media::Bytes;
using specimen::film;
using testing::ElementsAre;
using enum CameraStatus;

namespace {

constexpr std::int64_t me = 1, teacher = 2;

// Keeps a copy of the bytes, so a picture can be compared after the renderer's call has returned.
struct Shown {
    RenderParam description;
    Bytes data;

    media::PictureView picture() const
    {
        return *media::PictureView::over(data, description.width, description.height);
    }
};

class VideoEngine : public EngineTest
{
protected:
    VideoEngine()
    {
        CLogWrapper::Instance().SetLogLevel(LogLevel::Nothing);
        engine->SetSrcId(0x01020304);
        engine->Init(room, me);
    }

    void start(int width = 160, int height = 120)
    {
        ASSERT_EQ(engine->StartCapture({.width = width, .height = height, .frameRate = 10}), UC_OK);
    }

    // Shows the camera a frame, and lets time pass until it has been sent.
    void send(int number, EngineClock::duration after = 100ms)
    {
        // Sequence headers are not counted, since they may go out before the frame that is
        // awaited.
        const auto frames = [&] {
            return std::ranges::count_if(room.sent, [](auto &packet) { return packet.type != 8; });
        };
        const auto before = frames();
        // Before filming, so that the frame comes this long after the one before it.
        clock.advance(after);
        room.film(film(320, 240, number));
        // Ever longer waits, so that a slow machine does not look like a camera that pauses.
        for (auto wait = 2ms; frames() == before && wait < 20s; wait *= 2) {
            // The waits double from 2 ms to 16384 ms, which is 14 rounds. Each flush() moves the
            // clock by 50 ms, so the engine sees at most 700 ms go by, although the test may wait
            // for half a minute.
            std::this_thread::sleep_for(wait);
            flush();
        }
        ASSERT_GT(frames(), before);
    }

    // Runs the send timer.
    void flush()
    {
        clock.advance(50ms);
        pump();
    }

    std::vector<int> types() const
    {
        std::vector<int> list;
        for (const VideoPacket &packet : room.sent)
            list.push_back(packet.type);
        return list;
    }

    // Returns a packet as if the teacher had sent it.
    void receive(const VideoPacket &packet) { engine->VideoData(packet.type, teacher, CDataPackage(packet.data)); }

    // Returns a copy made under the lock, as the renderer may be adding to the list from another
    // thread.
    std::vector<Shown> shown()
    {
        const std::lock_guard lock(mutex);
        return frames;
    }

    FakeClock clock;
    VideoRoom room;
    std::mutex mutex;
    std::vector<Shown> frames;
    FunctionRenderer screen{[this](const RenderParam &description, media::ByteSpan frame) {
        const std::lock_guard lock(mutex);
        frames.push_back({description, {frame.begin(), frame.end()}});
    }};
    // Declared last, so that it is let go before the renderer, the list and the mutex that drawing
    // needs.
    std::shared_ptr<IVideoEngine> engine = CreateVideoEngine();
};

} // namespace

TEST_F(VideoEngine, SendsASequenceHeaderAndThenOnePacketAFrame)
{
    CRelativeTimeStamp::SetRootTimestamp(0x10000000);
    start();
    for (int number = 0; number < 2; ++number)
        send(number);
    // With false the next frame becomes a key frame; with true a new sequence header also goes out
    // before it.
    engine->ForceKeyFrame(false);
    send(2);
    engine->ForceKeyFrame(true);
    send(3);
    ASSERT_THAT(types(), ElementsAre(8, 4, 5, 4, 8, 4));

    const auto header = media::asBytes(room.sent[0].data), second = media::asBytes(room.sent[2].data);
    // Width and height come low byte first, then the frame rate. The length at offset 6 covers all
    // behind the first 8 bytes.
    EXPECT_THAT(header.first(10), ElementsAre(160, 0, 120, 0, 10, 0x30, header.size() - 8, 0, 1, 66));
    EXPECT_THAT(second.first(12), ElementsAre(0x80, 98, 0, 1, 0x10, testing::_, testing::_, testing::_, 1, 2, 3, 4));
    // Behind the 12 bytes of RTP header, a length of 4 bytes covers the rest of the packet.
    EXPECT_EQ(media::bigEndian(second.subspan(12, 4)), second.size() - 16);
    // Four frames were sent, numbered 0 to 3. The two sequence headers take no numbers, or there
    // would be a gap that looks like loss.
    EXPECT_EQ(media::RtpHeader::read(media::asBytes(room.sent[5].data))->sequence, 3);
}

TEST_F(VideoEngine, ThePictureArrivesAlsoAfterAChangeToAnOddSize)
{
    engine->BindRender(teacher, screen);
    start();
    send(0);
    VideoCodecParam param{.userId = me, .width = 175, .height = 143, .frameRate = 10, .qpType = 2};
    ASSERT_EQ(engine->SetOption(AV_ENGINE_VIDEO_CODEC_PARAM_SET, param), UC_OK);
    send(1);
    // The new size has not restarted the camera.
    EXPECT_THAT(room.statuses, ElementsAre(Present, Started));
    EXPECT_EQ(room.savedWidth, 175);

    std::ranges::for_each(room.sent, [&](auto &packet) { receive(packet); });
    ASSERT_TRUE(pumpUntil([&] { return shown().size() == 2; }));
    EXPECT_GT(media::psnr(frames[0].picture(), media::scaled(film(320, 240, 0), 160, 120)), 33);
    // 175 x 143 is encoded as 174 x 142, so the last column and row are cut from the picture to
    // compare.
    EXPECT_GT(
        media::psnr(frames[1].picture(), media::scaled(film(320, 240, 1), 175, 143).view().cropped(0, 0, 174, 142)),
        33);

    param = {.userId = teacher};
    engine->GetOption(AV_ENGINE_VIDEO_CODEC_PARAM_QUERY, param);
    // For another user the answer describes the stream received, hence 174, although 175 was asked
    // for and saved.
    EXPECT_EQ(std::tuple(param.width, param.frameRate, param.qpType, param.aspect), std::tuple(174, 10, 2, true));
    EXPECT_EQ(engine->SetOption(AV_ENGINE_VIDEO_CODEC_PARAM_SET, param), -1);
}

TEST_F(VideoEngine, UnbindingWaitsForThePictureThatIsBeingDrawn)
{
    start();
    send(0);
    std::promise<void> entered;
    std::atomic<bool> left = false;
    FunctionRenderer slow([&](const RenderParam &, media::ByteSpan) {
        // A promise can be set only once, so the repeated key frames below must not be drawn by
        // this renderer again.
        entered.set_value();
        std::this_thread::sleep_for(100ms);
        left = true;
    });
    engine->BindRender(teacher, slow);
    // The second renderer for the same user does not replace the first: slow is the one that
    // draws, and screen stays empty.
    engine->BindRender(teacher, screen);
    for (const int index : {0, 1, 1, 1})
        receive(room.sent[index]);
    ASSERT_EQ(entered.get_future().wait_for(10s), std::future_status::ready);
    engine->UnbindRender(teacher);
    // The renderer lives on this stack, so UnbindRender() may return only after the drawing has
    // ended.
    EXPECT_TRUE(left);
    EXPECT_TRUE(shown().empty());
}

TEST_F(VideoEngine, TheOwnPictureIsShownInTheWantedShape)
{
    engine->BindRender(me, screen);
    engine->ApplyChange({.capture = {.width = 640, .height = 480}, .widescreen = true});
    start(640, 480);
    room.film(film(640, 480));
    // 640 x 480 is cut to the wide shape: 640 * 9 / 16 is 360, and the next multiple of 16 is 368.
    EXPECT_EQ(shown().at(0).description.height, 368);
    engine->UnbindRender(me);
    room.film(film(640, 480));
    EXPECT_EQ(shown().size(), 1u);
}

TEST_F(VideoEngine, TakesFramesWithPaddedRowsOrSwappedColoursAndDropsShortOnes)
{
    engine->BindRender(me, screen);
    start(2, 2);
    const auto offer = [&](VideoFormat format, int pitch, const Bytes &frame) {
        return room.camera->OnVideoData({.width = 2, .height = -2, .format = format, .pitch = pitch}, frame);
    };
    // Rows of brightness are 4 bytes apart and those of U and V 2, so the zeros are padding. The
    // negative height does not turn the picture over.
    offer(VIDEO_FORMAT_I420, 4, {1, 2, 0, 0, 3, 4, 0, 0, 5, 0, 6, 0});
    // YV12 has V before U, so 6, 5 has to come out as 5, 6.
    offer(VIDEO_FORMAT_YV12, 0, {1, 2, 3, 4, 6, 5});
    offer(VIDEO_FORMAT_NV12, 0, {1, 2, 3, 4, 5, 6});
    // A 2 x 2 frame takes 6 bytes in the planar formats and 12 in BGR24, so 5 are too few for
    // each.
    for (const VideoFormat format : {VIDEO_FORMAT_I420, VIDEO_FORMAT_YV12, VIDEO_FORMAT_BGR24, VIDEO_FORMAT_NONE})
        EXPECT_EQ(offer(format, 0, {1, 2, 3, 4, 5}), UC_ERROR_FAILURE);
    EXPECT_THAT(
        shown(),
        testing::AllOf(testing::SizeIs(3), testing::Each(testing::Field(&Shown::data, ElementsAre(1, 2, 3, 4, 5, 6)))));
}

TEST_F(VideoEngine, PacksTheFramesOfAnEncodingCamera)
{
    engine->BindRender(me, screen);
    start();
    const auto offer = [&](VideoFormat format, Bytes units) {
        room.camera->OnVideoData({.width = 352, .height = 288, .format = format}, units);
    };
    // Sent by itself this makes no packet; the sets wait for the first key frame and go out as its
    // sequence header.
    offer(VIDEO_FORMAT_H264_SETS, {0, 0, 0, 1, 0x67, 100, 7, 30, 0, 0, 0, 1, 0x68, 9});
    // Holds no slice, so no packet comes of it, though it is called a key frame.
    offer(VIDEO_FORMAT_H264_KEY, {0, 0, 0, 1, 6, 5});
    offer(VIDEO_FORMAT_H264_KEY, {0, 0, 0, 1, 0x65, 7});
    offer(VIDEO_FORMAT_H264_FRAME, {0, 0, 0, 1, 0x41, 8});
    flush();
    ASSERT_THAT(types(), ElementsAre(8, 4, 5));
    // 0x60, 1 is 352 and 0x20, 1 is 288: the size is that of the camera's frames, not the one
    // asked for in start(). 17 is the length of the record that follows.
    EXPECT_THAT(media::asBytes(room.sent[0].data),
                ElementsAre(0x60, 1, 0x20, 1, 20, 0x30, 17, 0, 1, 100, 7, 30, 0xff, 0xe1, 0, 4, 0x67, 100, 7, 30, 1, 0,
                            2, 0x68, 9));
    EXPECT_THAT(media::asBytes(room.sent[1].data).subspan(12), ElementsAre(0, 0, 0, 2, 0x65, 7));
    EXPECT_TRUE(shown().empty());

    // The refused frame ending in 9 is kept and goes out before the one ending in 10.
    room.refuses = true;
    offer(VIDEO_FORMAT_H264_FRAME, {0, 0, 0, 1, 0x41, 9});
    flush();
    room.refuses = false;
    offer(VIDEO_FORMAT_H264_FRAME, {0, 0, 0, 1, 0x41, 10});
    flush();
    ASSERT_EQ(room.sent.size(), 5u);
    EXPECT_EQ(room.sent[3].data.back(), 9);
}

TEST_F(VideoEngine, StartsThePreferredCameraOrTheFirstThatWorks)
{
    EXPECT_EQ(engine->ForceKeyFrame(true), UC_ERROR_FAILURE);
    room.broken = "front";
    start(1920, 1080);
    EXPECT_EQ(room.preferred, "back");
    // 1920, 1080 and 60 are the largest values taken. A refused request leaves the running camera
    // alone.
    for (const CaptureParam &param : {CaptureParam{.width = 1921}, {.height = 1081}, {.frameRate = 61}})
        EXPECT_EQ(engine->StartCapture(param), UC_ERROR_FAILURE);
    EXPECT_TRUE(room.camera);

    room.broken = {};
    engine->DeInit();
    EXPECT_EQ(engine->StopCapture(), UC_ERROR_FAILURE);
    engine->Init(room, me);
    start();
    // The camera is already running, so this adds no start. The third start comes from
    // ApplyChange(), which stops and starts it even with the same settings.
    start();
    engine->ApplyChange(engine->GetChange());
    EXPECT_THAT(room.starts, ElementsAre("back", "back", "back"));
    EXPECT_THAT(room.statuses, ElementsAre(Present, Started, Present, Started, Stopped, Started));
}

TEST_F(VideoEngine, GoesOnWithAnotherCameraWhenOneVanishes)
{
    CUcDeviceManager &cameras = *GetMultimediaManager()->video.GetDevices();
    const CDevice *back = cameras.FindDevice("back");
    start();
    room.cameras = {"back"};
    cameras.RefreshDevices();
    // The device found before the refresh is still the same object, so the pointer remains usable.
    EXPECT_EQ(cameras.GetActiveDevice(), back);
    send(0);

    room.cameras = {};
    cameras.RefreshDevices();
    EXPECT_FALSE(room.camera);
    room.cameras = {"new"};
    cameras.RefreshDevices();
    // A refresh that finds the same cameras reports nothing, so the list below has one Present for
    // "new".
    cameras.RefreshDevices();
    EXPECT_THAT(room.statuses, ElementsAre(Present, Started, Present, Stopped, None, Present));
}

TEST_F(VideoEngine, APreviewSharesTheRunningCamera)
{
    const auto manager = GetMultimediaManager();
    start();
    ASSERT_TRUE(manager->StartPreview(*manager->video.GetDevices()->GetDevice(0), screen));
    // The preview still holds the camera, which therefore keeps running, with the 160 columns of
    // the capture and no second start. It is let go with StopPreview().
    engine->StopCapture();
    room.film(film(320, 240));
    EXPECT_EQ(shown().at(0).description.width, 160);
    EXPECT_EQ(room.starts.size(), 1u);
    manager->StopPreview();
    EXPECT_FALSE(room.camera);
}

// The second frame follows after 4 s and is an ordinary one. The third makes 7.1 s since the key
// frame and becomes a key frame. The fourth comes only 5.1 s later, but the pause itself calls for
// one.
TEST_F(VideoEngine, AKeyFrameComesEverySevenSecondsAndAfterAPause)
{
    start();
    send(0);
    send(0, 4s);
    send(0, 3100ms);
    send(0, 5100ms);
    EXPECT_THAT(types(), ElementsAre(8, 4, 5, 4, 4));
}

TEST_F(VideoEngine, AFullQueueDropsFramesAndNoPacket)
{
    start();
    room.refuses = true;
    for (int number = 0; number < 20; ++number) {
        room.film(film(32, 24, number));
        clock.advance(100ms);
        pump();
        // Gives the encoder's thread time to finish, so that frames really pile up behind the
        // refusing room.
        std::this_thread::sleep_for(5ms);
    }
    room.refuses = false;
    ASSERT_TRUE(pumpUntil([&] {
        flush();
        return room.sent.size() >= 2;
    }));
    // Of 20 frames few are left, but the header and the key frame still come first, without which
    // the others could not be decoded.
    EXPECT_LE(room.sent.size(), 4u);
    EXPECT_EQ(std::pair(types()[0], types()[1]), std::pair(8, 4));
}
