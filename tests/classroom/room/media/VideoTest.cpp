#include "tests/classroom/room/media/Studio.h"

#include "classroom/conference/units/SessionUnits.h"

using namespace std::string_literals;

namespace {

using Video = StudioTest;

TEST_F(Video, TwoSeeEachOtherAndThemselves)
{
    const auto films = [](UserId own, int shade, UserId other, int othersShade) {
        return [=](Party &party, Studio &studio) {
            const std::string me = std::to_string(own), him = std::to_string(other);
            studio.shade = shade * 10;
            EXPECT_FALSE(party->VideoDisplay(4711));
            EXPECT_TRUE(party->VideoOpenCamera());
            EXPECT_FALSE(party->VideoOpenCamera());
            ASSERT_TRUE(
                party.hearsAll({"filming front 320x240 15", "camera opened", "video of " + me, "video of " + him}));
            EXPECT_TRUE(party->VideoDisplay(own) && party->VideoDisplay(other));
            ASSERT_TRUE(party.hearsAll(
                {"displayed " + me, "picture " + me + " 320x240 " + std::to_string(shade), "displayed " + him,
                 "picture " + him + " 320x240 " + std::to_string(othersShade), "status " + him + " b"}));
            int width = 0, height = 0, rate = 0, quality = 0;
            EXPECT_TRUE(party->VideoGetParam(other, width, height, rate, quality) && party->VideoSetEngineOption(1, 2));
            EXPECT_EQ(std::tuple(width, height, rate, quality), std::tuple(320, 240, 15, 3));
            ASSERT_TRUE(party.meet());

            // The camera rests while nobody watches, and goes on with a key frame.
            EXPECT_TRUE(party->VideoUndisplay(other) && party.hears("undisplayed " + him));
            ASSERT_TRUE(settles(party) && party.meet());
            studio.shade = 50;
            EXPECT_TRUE(party->VideoDisplay(other) && party.hears("picture " + him + " 320x240 5"));
            ASSERT_TRUE(party.meet());

            EXPECT_TRUE(party->VideoCloseCamera());
            EXPECT_FALSE(studio.camera);
            EXPECT_TRUE(party.hearsAll({"camera closed", "no video of " + me, "no video of " + him}));
        };
    };
    perform(films(organizer, 20, attendee, 10), films(attendee, 10, organizer, 20));
}

TEST_F(Video, TheCameraStartsWithinTheRoomsLimits)
{
    classroom.configuration = R"(<conf><video enable="true" maxsize="20" maxfps="10"/></conf>)";
    playAlone(withStudio([&](Party &tess, Studio &) {
        ASSERT_TRUE(tess.joins() && tess.hears("video 1"));
        EXPECT_TRUE(pumpUntil([&] { return tess->GetRoom().resources.GetValue(1) == 0x0A1400F0; }));
        for (const auto &[width, height, started] :
             {std::tuple("640", "480", "320x240"), {"352", "288", "352x288"}, {"176", "144", "176x144"}}) {
            tess.settings["save.video.width"] = width;
            tess.settings["save.video.height"] = height;
            EXPECT_TRUE(tess->VideoOpenCamera() && tess.hears("filming front "s + started + " 10"));
            EXPECT_TRUE(tess->VideoCloseCamera());
        }
    }));
}

TEST_F(Video, ACameraThatIsClosedEarlyOrDoesNotStartLeavesNoChannel)
{
    playAlone(withStudio([&](Party &tess, Studio &studio) {
        const auto isGone = [&] {
            return settles(tess) && settles(tess) && !Forger::channel(tess, SESSION_VIDEO, "VIDEO_1001");
        };
        ASSERT_TRUE(studio.joins());
        EXPECT_TRUE(tess->VideoOpenCamera() && tess->VideoCloseCamera() && isGone());
        studio.isCameraBroken = true;
        EXPECT_TRUE(tess->VideoOpenCamera() && isGone());
        EXPECT_EQ(tess.count("filming *") + tess.count("video of *") + tess.count("no video of *"), 0u);

        studio.isCameraBroken = false;
        EXPECT_TRUE(tess->VideoOpenCamera() && tess->VideoCloseCamera() && tess->VideoOpenCamera());
        EXPECT_FALSE(isGone());
        EXPECT_TRUE(studio.camera);
    }));
}

TEST_F(Video, WithoutACameraNoneOpens)
{
    playAlone(withStudio([&](Party &tess, Studio &studio) {
        studio.cameras = 0;
        ASSERT_TRUE(studio.joins() && tess.hears("has camera 0"));
        EXPECT_FALSE(tess->VideoOpenCamera());
    }));
}

TEST_F(Video, TheTeacherChoosesTheActiveOneItsSizeAndWhatAllDisplay)
{
    perform(
        [&](Party &tess, Studio &) {
            EXPECT_FALSE(tess->VideoActive(organizer, true));
            EXPECT_TRUE(tess->VideoOpenCamera());
            ASSERT_TRUE(tess.hearsAll({"video of 1001", "video of 1002"}));
            EXPECT_TRUE(tess->VideoDisplay(attendee) && tess->VideoSetAutoSubscribe(true));
            EXPECT_TRUE(tess->VideoActive(attendee, true) && tess.hears("status 1002 200b"));
            EXPECT_TRUE(tess->VideoActive(organizer, true) && tess.hears("status 1001 200b"));
            EXPECT_TRUE(tess->VideoActive(organizer, false) && tess.hears("active 1001 0"));
            EXPECT_EQ(tess->VideoSetParam(attendee, 0, 0, 10, 3), 0);
            EXPECT_EQ(tess->VideoSetParam(attendee, 176, 144, 10, 3), 0);
            EXPECT_TRUE(tess.hears("picture 1002 176x144 20") && tess->VideoSetAutoSubscribe(false));
            EXPECT_EQ(tess.count("filming *"), 1u);
        },
        [&](Party &ann, Studio &) {
            EXPECT_TRUE(ann->VideoOpenCamera());
            ASSERT_TRUE(ann.hearsAll({"sync 1 { 1002 }", "active 1002 1", "active 1001 1", "active 1001 0",
                                      "filming front 320x240 15", "filming front 176x144 10", "sync 0 {}"}));
            EXPECT_EQ(ann->GetRoom().GetMyStatus(), 0xBu);
            EXPECT_EQ(ann.count("filming *"), 0u);
            EXPECT_EQ(ann.settings["save.video.width"], "176");
        });
}

TEST_F(Video, NobodyIsFilmedUnaskedAndAStudentGivesNoOrders)
{
    const auto openCameraOf = [](Party &party, UserId user) {
        Forger::sessionOf(party, SESSION_VIDEO)
            .UpdateResource({{UT_ADD, {RESOURCE_CHANNEL, "VIDEO_" + std::to_string(user), std::uint64_t(user), 0}}});
    };
    perform(
        [&](Party &tess, Studio &studio) {
            openCameraOf(tess, attendee);
            ASSERT_TRUE(tess.hears("no video of 1002"));
            EXPECT_TRUE(tess->VideoOpenCamera() && tess.hears("filming *"));
            ASSERT_TRUE(tess.meet() && settles(tess));
            EXPECT_TRUE(studio.camera);
            EXPECT_EQ(tess.count("filming *") + tess.count("active *") + tess.count("sync *")
                          + tess.count("no video of *"),
                      0u);
        },
        [&](Party &ann, Studio &) {
            ASSERT_TRUE(ann.hears("video of 1001"));
            EXPECT_EQ(ann.count("filming *"), 0u);
            const std::uint32_t channel = Forger::channel(ann, SESSION_VIDEO, "VIDEO_1001");
            ann->VideoSetParam(organizer, 176, 144, 10, 3);
            ann->VideoActive(organizer, true);
            ann->VideoSetAutoSubscribe(true);
            Forger::send(ann, SESSION_VIDEO, {std::string{10, char(channel), char(channel >> 8), 0, 0, 1, 0}});
            Forger::sessionOf(ann, SESSION_VIDEO)
                .UpdateResource({{UT_REMOVE, {RESOURCE_CHANNEL, "VIDEO_1001", attendee, channel}}});
            ASSERT_TRUE(settles(ann) && ann.meet());
        });
}

// The teacher's camera has no reason for a key frame, since he is watched already.
TEST_F(Video, ALatecomerSeesAtOnceWhatIsBeingWatched)
{
    play(withStudio([&](Party &tess, Studio &studio) {
             ASSERT_TRUE(studio.joins() && tess->VideoOpenCamera() && tess.hears("video of 1001"));
             EXPECT_TRUE(tess->VideoActive(organizer, true));
             const std::uint32_t channel = Forger::channel(tess, SESSION_VIDEO, "VIDEO_1001");
             Forger::sessionOf(tess, SESSION_VIDEO)
                 .UpdateResource({{UT_JOIN_CHANNEL, {RESOURCE_CHANNEL, "", 0, channel}}});
             const std::size_t before = server->count(CUcSvrSessAppData::type);
             ASSERT_TRUE(pumpUntil([&] { return server->count(CUcSvrSessAppData::type) > before + 5; }));
             studio.camera.reset();
             ASSERT_TRUE(tess.meet() && tess.meet());
         }),
         withStudio([&](Party &ann, Studio &studio) {
             ASSERT_TRUE(ann.meet() && studio.joins());
             ASSERT_TRUE(ann.hearsAll({"video of 1001", "active 1001 1"}));
             EXPECT_TRUE(ann->VideoDisplay(organizer) && ann.hears("picture 1001 320x240 20"));
             ASSERT_TRUE(ann.meet());
         }));
}

TEST_F(Video, AnApplicationWithADecoderGetsTheStream)
{
    perform([&](Party &tess, Studio &) { EXPECT_TRUE(tess->VideoOpenCamera()); },
            [&](Party &ann, Studio &) {
                RoutineSetHardDecoder(true);
                ASSERT_TRUE(ann.hears("video of 1001") && ann->VideoDisplay(organizer));
                EXPECT_TRUE(ann.hearsAll({"picture 1001 320x240 units 7 8 5", "picture 1001 320x240 units 1"}));
            });
}

} // namespace
