/*
 * Sends voice, camera pictures, recordings and a shared screen through the local server, and
 * checks what each side is told and whether the devices run. In the lessons for two, paired meet
 * calls put the teacher's requests and the student's checks in order; playAlone serves where one
 * party is enough. setMediaDevices decides which devices exist, so a test can take the microphone
 * away and bring it back. Several tests invalidate the manager inside an event, after which no
 * camera may be left running.
 */
#include "classroom/room/routine/IRoutine.h"
#include "classroom/ui/media/BKVideoView.h"
#include "platform/device/MediaDevices.h"
#include "tests/classroom/ui/facade/LessonTest.h"

#include <QDeadlineTimer>

using testing::IsEmpty;

namespace {

using Media = LessonTest;

void allowCamera(Party &party)
{
    // The student's camera stays off until this callback is set, even when the teacher asks for
    // it. The note makes the moment of starting a line that tests can wait for.
    party.video.broadcastManagerDidStartCaptureVideo = [&party] { party.note("camera started"); };
}

TEST_F(Media, CarriesAVoice)
{
    play(
        [](Party &tess) {
            ASSERT_TRUE(tess.hears({"isMicrophoneAvailable true", "broadcastManagerDidActivateSpeaker"}));
            EXPECT_TRUE(tess->activateUserMicrophone(student));
            EXPECT_TRUE(tess.hears("speakerAudioWaveValueOfUser * 1002"));
            // The student must have seen her microphone open before it is closed again below.
            ASSERT_TRUE(tess.meet());
            // Silent values add to both counts, so the first is greater only once a value other
            // than 0 has come.
            EXPECT_TRUE(waitFor([&] {
                return tess.lines("speakerAudioWaveValue *").size() > tess.lines("speakerAudioWaveValue 0").size();
            }));
            EXPECT_TRUE(tess->inactivateUserMicrophone(student));

            // Only the low 16 bits of the volume count: 65536 + 40 leaves 40.
            EXPECT_TRUE(tess->setSpeakerVolume(65536 + 40) && tess->muteSpeaker(true) && tess->isSpeakerMute());
            EXPECT_EQ(tess->speakerVolume(), 40);
            EXPECT_TRUE(tess->inactivateSpeaker());
            EXPECT_TRUE(tess.hears("broadcastManagerDidInactivateSpeaker"));
        },
        [](Party &ann) {
            ASSERT_TRUE(ann.hears(
                {"isSpeakerAvailable true", "broadcastManagerDidActivateMicrophone", "microphoneAudioWaveValue *"}));
            ASSERT_TRUE(ann.meet());
            ASSERT_TRUE(ann.hears("broadcastManagerDidInactivateMicrophone"));
            // Being switched off by the teacher is no ban: the student may open the microphone
            // again herself.
            EXPECT_TRUE(ann->activateMicrophone());
            EXPECT_TRUE(ann->muteMicrophone(true) && ann->isMicrophoneMute());
            EXPECT_TRUE(ann->setMicrophoneVolume(30));
            EXPECT_EQ(ann->microphoneVolume(), 0); // this engine has none
            EXPECT_TRUE(ann->inactivateMicrophone());
        });
}

TEST_F(Media, ShowsTheTeachersCamera)
{
    play(
        [](Party &tess) {
            allowCamera(tess);
            ASSERT_TRUE(tess.hears("isCameraAvailable true"));
            ASSERT_TRUE(tess->activateCamera());
            ASSERT_TRUE(tess.hears({"camera started", "broadcastManagerDidActivateCamera"}));
            EXPECT_TRUE(tess->setVideo(teacher, true));
            ASSERT_TRUE(tess.meet());
            // Set while the camera runs. The switch below closes the camera and starts it again,
            // this time with the hardware encoder, as didSetupCustomBitRate shows.
            tess->setHardwareAccelerateEncodeSupport(true);
            tess->switchToBackCamera(true, false);
            EXPECT_TRUE(tess.hears({"broadcastManagerDidInactivateCamera", "camera started", "didSetupCustomBitRate"}));
            EXPECT_FALSE(tess->avsession->landscape);
            ASSERT_TRUE(tess.meet());

            EXPECT_TRUE(tess->avsession->isRunning());
            // The manager is invalidated within the event, and the session must have stopped by
            // the time invalidate returns, not at some later turn of the event loop.
            QObject::connect(&tess.room, &BKBroadcastDelegate::didReceiveBroadcastInfoKey, [&] {
                tess->invalidate();
                EXPECT_FALSE(tess->avsession->isRunning());
            });
            EXPECT_TRUE(tess->setBroadcastInfo("over", 1) && tess.hears("didReceiveBroadcastInfoKey over 1"));
        },
        [](Party &ann) {
            ASSERT_TRUE(ann.hears({"didUserJoinVideo 1001/*", "didSetVideo 1001/* true"}));
            EXPECT_TRUE(ann->displayVideo(teacher));
            ASSERT_TRUE(ann.hears({"didDisplayVideo 1001/*", "renderVideoFrame 1001 352/288"}));
            EXPECT_TRUE(ann->undisplayVideo(teacher));
            ASSERT_TRUE(ann.hears("didUndisplayVideo 1001"));

            BKVideoView view;
            view.resize(176, 144);
            // Taken before any frame has reached the view, as the measure for the wait below: any
            // change of the picture will do.
            const QImage blank = view.grab().toImage();
            // With hardware decoding on, the manager hands over the frames' data instead of
            // images, and the inlet passes it to the view.
            ann.video.OnVideoData4Render = [inlet = view.hardwareInlet()](const auto &frame) { inlet(frame.data); };
            ann->setVideoDelegate(&ann.video);
            ann->setHardwareAccelerateDecodeSupport(true);
            EXPECT_TRUE(ann->displayVideo(teacher));
            EXPECT_TRUE(waitFor([&] { return view.grab().toImage() != blank; }));
            ASSERT_TRUE(ann.meet());
            EXPECT_TRUE(ann.hears("didUserQuitVideo 1001"));
            ASSERT_TRUE(ann.meet());
        });
}

TEST_F(Media, LetsNoTeacherSwitchOnACameraUnasked)
{
    play(
        [](Party &tess) {
            EXPECT_TRUE(tess->activateUserCamera(student));
            ASSERT_TRUE(tess.hears({"didUserJoinVideo 1002/*", "didUserQuitVideo 1002"})); // her channel stays empty
            // Between these two meetings the student checks that her camera is off and then sets
            // the callback, so the next request finds it allowed.
            ASSERT_TRUE(tess.meet() && tess.meet());
            EXPECT_TRUE(tess->activateUserCamera(student));
            ASSERT_TRUE(tess.hears("didUserJoinVideo 1002/*"));
            EXPECT_TRUE(tess->inactivateUserCamera(student));
        },
        [](Party &ann) {
            ASSERT_TRUE(ann.meet());
            EXPECT_FALSE(BKCameraEngine::shareInstance().isRunning());
            EXPECT_THAT(ann.lines("broadcastManagerDidActivateCamera"), IsEmpty());
            allowCamera(ann);
            ASSERT_TRUE(ann.meet());
            ASSERT_TRUE(ann.hears({"camera started", "broadcastManagerDidInactivateCamera"}));
            EXPECT_FALSE(BKCameraEngine::shareInstance().isRunning());
        });
}

TEST_F(Media, MayBeInvalidatedWhileADeviceStarts)
{
    playAlone([](Party &ann) {
        allowCamera(ann);
        ann->setHardwareAccelerateEncodeSupport(true);
        // Three moments of one camera start; the manager is invalidated within each in turn, and
        // the camera must be off afterwards. Every round attaches and joins anew, because the one
        // before has ended with an invalidated manager.
        for (const QString event : {"didSetupCustomBitRate", "camera started", "broadcastManagerDidActivateCamera"}) {
            ann.attach();
            ASSERT_TRUE(ann.joins());
            ann.whenHeard = [&](const QString &line) {
                if (line == event)
                    ann->invalidate();
            };
            ann->activateCamera();
            EXPECT_TRUE(ann.hears({event}));
            EXPECT_FALSE(BKCameraEngine::shareInstance().isRunning()) << qPrintable(event);
            ann.whenHeard = nullptr;
        }

        ann.attach();
        ASSERT_TRUE(ann.joins());
        // The same for a missing device: the microphone is taken away first, so that activating it
        // reports the loss, and the manager goes within that report.
        QObject::connect(&ann.room, &BKBroadcastDelegate::didLoseDevice, [&] { ann->invalidate(); });
        device::setMediaDevices(true, false);
        ann->activateMicrophone();
        EXPECT_TRUE(ann.hears("didLoseDevice 0 *"));
    });
}

TEST_F(Media, AMicrophoneThatIsAwaitedStaysClosedAfterARejoin)
{
    playAlone([&](Party &ann) {
        ASSERT_TRUE(ann.joins());
        device::setMediaDevices(true, false);
        // With no microphone present the request is left waiting for one. The restart below forces
        // a rejoin, after which the returning device must not be opened for the old request.
        ann->activateMicrophone();
        ASSERT_TRUE(ann.hears("didLoseDevice 0 *"));
        server->restart();
        ASSERT_TRUE(ann.hears("broadcastManagerWillStartReconnect"));
        ASSERT_TRUE(ann.hears("didReceiveBroadcastJoinResult 0 1002 *"));
        device::setMediaDevices(true, true);
        // That nothing happens can only be seen by giving it time, so events run on for 1.5
        // seconds after the microphone is back.
        const QDeadlineTimer end(1500);
        EXPECT_TRUE(waitFor([&] { return end.hasExpired(); }));
        EXPECT_THAT(ann.lines("broadcastManagerDidActivateMicrophone"), IsEmpty());
    });
}

TEST_F(Media, TellsWhatIsPlayedIntoTheRoom)
{
    // Set before playAlone, because host opens the server's classroom with them. The 600'000 comes
    // back as the length in OnLodStart below.
    classroom.recordings = {{"a.mp4", 600'000}};
    classroom.configuration = R"(<conf><audio enable="true" codec="3"/><video enable="true"/><lod enable="true">
        <record codecType="3"><name>Film</name><url>a.mp4</url></record></lod></conf>)";
    playAlone([&](Party &ann) {
        // Connects with an ini text as user 7 instead of with ann.info.
        const std::string ini = server->invite("c1", {7, "Guest", ROLE_ORGANIZER}).ini;
        ASSERT_TRUE(ann->connectBroadcastWithKeyValueString(ini.c_str()) && ann->join());
        ASSERT_TRUE(ann.hears("OnLodJoinConfirm true"));
        ASSERT_TRUE(waitFor([&] { return !ann.lines("OnLodResourceAdd *").isEmpty(); }));
        // The ID is the second part between slashes: f1 in a line such as 2/f1/Film/3/90/40.
        const QString id = ann.lines("OnLodResourceAdd *").first().section('/', 1, 1);
        ASSERT_TRUE(RoutineInstance()->LodPlay(id.toStdString(), 0, 1) && ann.hears("OnLodStart */Film/1/600000/0"));
        ann->stopLod(id);
        EXPECT_TRUE(ann.hears("OnLodStop */Film/*"));
    });
}

// A red screen, in the place of the manager's own sink.
struct Desktop final : IAsEvent {
    // Gives the screen as three bytes a pixel, blue first: 320 x 240 x 3 = 230400 bytes, of which
    // every third from index 2 on is set to full red.
    bool GetAsCaptureFrame(media::Bytes &screen, int &width, int &height) override
    {
        width = 320;
        height = 240;
        screen.assign(320 * 240 * 3, 0);
        for (std::size_t red = 2; red < screen.size(); red += 3)
            screen[red] = 255;
        return true;
    }
};

TEST_F(Media, ShowsASharedScreenAlsoWithHardwareDecoding)
{
    // The engine is given its address, so it is static and outlives the script.
    static Desktop desktop;
    play(
        [](Party &tess) {
            RoutineInstance()->SetAsEvent(&desktop);
            // Two meetings a round, matched by the student's four: she is ready before each start,
            // and has looked before each end.
            for (int round = 0; round < 2; ++round)
                ASSERT_TRUE(tess.meet() && RoutineInstance()->AsBegin(false) && tess.meet()
                            && RoutineInstance()->AsEnd());
        },
        [](Party &ann) {
            QImage screen;
            // ann is the connection's context, so that the disconnect at the end can cut it before
            // screen goes out of scope.
            QObject::connect(&ann.share, &BKBroadcastDesktopShareDelegate::renderDesktopShareFrame, &ann,
                             [&](const QImage &frame) { screen = frame; });
            ann->setHardwareAccelerateDecodeSupport(true);
            ASSERT_TRUE(ann.meet());
            ASSERT_TRUE(ann.hears({"didActivateDesktopShare 1001", "renderDesktopShareFrame *"}));
            ASSERT_EQ(screen.size(), QSize(320, 240));
            // Compared by distance, since the red that arrives need not be pure. With red and blue
            // exchanged the difference would be negative.
            EXPECT_GT(qRed(screen.pixel(9, 9)) - qBlue(screen.pixel(9, 9)), 200);
            ASSERT_TRUE(ann.meet());
            ASSERT_TRUE(ann.hears("broadcastManagerDidInactivateDesktopShare"));

            ann.heard.clear();
            // Once this is set it gets the screen's data, and no image is rendered. In the first
            // round, without it, images came although hardware decoding was on.
            ann.share.OnAsData = [&](media::ByteSpan, int width, int) { ann.heard << QString("raw %1").arg(width); };
            ASSERT_TRUE(ann.meet());
            EXPECT_TRUE(ann.hears({"raw 320", "raw 0"}));
            EXPECT_THAT(ann.lines("renderDesktopShareFrame *"), IsEmpty());
            ASSERT_TRUE(ann.meet());
            ann.share.disconnect(&ann);
        });
}

}
