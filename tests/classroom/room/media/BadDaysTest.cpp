/*
 * Breaks lessons and checks that they heal: the server restarts, a link is cut, the routine is
 * released or left from inside its own events, and devices are closed while they open. In the
 * first two tests tess presents and ann follows, and their meet() calls pair up to keep the break
 * between the right steps, so both scenes need the same number of them. The last two tests run one
 * party alone and act from whenHeard, which gets a diary line while the event that wrote it is
 * still under way.
 */
#include "tests/classroom/room/media/Studio.h"

namespace {

using MediaBadDays = StudioTest;

bool presents(Party &party) { return party->AudioOpenMic() && party->VideoOpenCamera() && party->AsBegin(false); }

// Something that has not been seen before.
Party::Result follows(Party &ann, const std::string &shade)
{
    // The display is asked for once the video has been announced. Whoever follows a second time
    // forgets the diary first, so that announcements from before the break do not count.
    if (const Party::Result isThere = ann.hearsAll({"video of 1001", "shared by 1001"}); !isThere)
        return isThere;
    ann->AudioOpenSpeaker();
    ann->VideoDisplay(1001);
    return ann.hearsAll({"voice 1001", "picture 1001 320x240 " + shade, "screen 64x48 100 001"});
}

TEST_F(MediaBadDays, ARestartOfTheServerClosesAllAndAllOpensAgain)
{
    perform(
        [&](Party &tess, Studio &studio) {
            ASSERT_TRUE(presents(tess) && tess.meet());
            server->restart();
            ASSERT_TRUE(studio.rejoins());
            EXPECT_TRUE(tess.hearsAll({"mic closed", "camera closed", "no video of 1001", "share ended"}));
            EXPECT_FALSE(studio.camera);
            // The studio notes a picture when its line differs from the last one of that user.
            // With the old shade the line would again end in 20 and ann would wait in vain; 100
            // gives (100 + 5) / 10 = 10.
            studio.shade = 100;
            ASSERT_TRUE(tess.meet() && presents(tess));
        },
        [&](Party &ann, Studio &studio) {
            ASSERT_TRUE(follows(ann, "20") && ann.meet() && studio.rejoins());
            EXPECT_TRUE(ann.hearsAll({"no video of 1001", "share ended"}));
            Party::skip(1s);
            // Tess presents again after the next meeting, so what is forgotten here is old and
            // what follows() finds later is new.
            ann.forget();
            ASSERT_TRUE(ann.meet());
            EXPECT_TRUE(follows(ann, "10"));
            EXPECT_TRUE(ann.hears("status 1001 f"));
        });
}

TEST_F(MediaBadDays, WhoLosesHisLinkFindsAllAsItIs)
{
    perform(
        [&](Party &tess, Studio &studio) {
            ASSERT_TRUE(presents(tess) && tess.meet());
            server->cut("c1", attendee, ClassroomServer::CommandLink);
            ASSERT_TRUE(tess.meet());
            // Tess does not present again: her devices run on, and it is ann's side that must find
            // them anew. The shade changes after the meeting, when ann has already forgotten the
            // old pictures.
            studio.shade = 100;
        },
        [&](Party &ann, Studio &) {
            ASSERT_TRUE(follows(ann, "20") && ann.meet() && ann.hears("reconnecting"));
            ann.forget();
            ASSERT_TRUE(ann.meet());
            Party::skip(2s);
            EXPECT_TRUE(follows(ann, "10"));
        });
}

TEST_F(MediaBadDays, TheLessonEndsInsideAnyEventAndTheNextWorks)
{
    classroom.configuration = R"(<conf><audio enable="true"/><video enable="true"/><as enable="true"/>
                                 <lod enable="true"/></conf>)";
    playAlone(withStudio([&](Party &tess, Studio &studio) {
        // Microphone and camera are asked for before the routine is launched and the room joined,
        // so their events come during the joining.
        const auto lesson = [&] {
            tess->AudioOpenMic();
            tess->VideoOpenCamera();
            ASSERT_TRUE(tess->LaunchWithINI(tess.ini) && tess->RoomJoin());
        };
        for (const bool releases : {true, false})
            for (const std::string event : {"has mic 1", "mic opened", "mic level", "has camera 1", "filming",
                                            "camera opened", "video of", "shared by", "started", "mic closed"}) {
                SCOPED_TRACE(event);
                const auto main = std::this_thread::get_id();
                bool hasEnded = false;
                // The devices write from threads of their own, and a release or a leave belongs on
                // the main thread, so lines from other threads are passed over. hasEnded is set
                // before the lesson is ended, because ending it writes more lines, which come back
                // into this handler.
                tess.whenHeard = [&](const std::string &line) {
                    if (std::this_thread::get_id() != main || hasEnded)
                        return;
                    hasEnded = line.starts_with(event);
                    if (hasEnded && releases) {
                        RoutineRelease();
                    } else if (hasEnded) {
                        tess->RoomLeave(false);
                    } else if (line == "share 1") {
                        // The film is played just for the two events that need it: "started", and
                        // "mic closed", which comes when a film puts the microphone to rest.
                        tess->AsBegin(false);
                    } else if (line == "playback 1" && (event == "started" || event == "mic closed")) {
                        tess->LodAddItem("Mine", "m.mp4");
                        tess->LodPlay("m.mp4", 0, 1);
                    }
                };
                lesson();
                ASSERT_TRUE(pumpUntil([&] { return hasEnded; }));
                // A released routine is not asked for "left 0"; a room that was left must confirm
                // it.
                ASSERT_TRUE(releases || tess.hears("left 0"));
                EXPECT_FALSE(studio.camera);
                // The handler refers to event and hasEnded, which end with this round, so it goes
                // before the release below can write another line.
                tess.whenHeard = {};
                RoutineRelease();
                studio.attach();
                tess.forget();
                server->restart();
            }
        lesson();
        ASSERT_TRUE(tess.hearsAll({"mic level 1", "video of 1001"}));
        EXPECT_TRUE(tess->VideoDisplay(organizer) && tess.hears("picture 1001 176x144 20"));
    }));
}

TEST_F(MediaBadDays, ADeviceIsClosedInsideItsOpening)
{
    playAlone(withStudio([&](Party &tess, Studio &studio) {
        ASSERT_TRUE(studio.joins());
        for (const std::string event : {"filming", "camera opened"}) {
            // "filming" is written inside StartCaptureVideo, so the camera is closed before its
            // start has returned; "camera opened" comes from the event that reports the opening.
            // Either way the outcome must be the same.
            tess.whenHeard = [&](const std::string &line) {
                if (line == "mic opened")
                    tess->AudioCloseMic();
                else if (line.starts_with(event))
                    tess->VideoCloseCamera();
            };
            tess.forget();
            ASSERT_TRUE(tess->AudioOpenMic() && tess->VideoOpenCamera());
            EXPECT_TRUE(tess.hearsAll({"mic closed", "camera closed"}));
            EXPECT_FALSE(studio.camera);
            EXPECT_EQ(tess->GetRoom().GetMyStatus(), 3u);
        }
    }));
}

} // namespace
