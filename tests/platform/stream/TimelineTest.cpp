#include "tests/platform/stream/Rehearsal.h"

#include <gtest/gtest.h>

TEST(Timeline, PictureKeepsToTheSoundForTenMinutesWhenTheSpeakersClockIsOff)
{
    for (const double pace : {0.9995, 1.0005}) {
        Rehearsal rehearsal;
        rehearsal.speakerPace = pace;
        rehearsal.run(600'000);
        EXPECT_LE(rehearsal.worstGap, 45) << pace;
        EXPECT_LE(rehearsal.silentPieces, 105) << "only while the first second is gathered";
        EXPECT_GE(rehearsal.shown, rehearsal.lastShown / 40);
    }
}

TEST(Timeline, ShowsTheFirstPictureAtOnceAndNeverFallsFarBehind)
{
    for (const bool hasSpeaker : {true, false}) {
        Rehearsal rehearsal;
        rehearsal.hasSpeaker = hasSpeaker;
        rehearsal.run(900);
        EXPECT_EQ(rehearsal.shown, 1);
        rehearsal.run(2000);
        EXPECT_NEAR(rehearsal.lastShown, 1900, 100);

        rehearsal.isStalled = true;
        rehearsal.run(5000);
        EXPECT_TRUE(rehearsal.timeline.isWaiting());
        rehearsal.isStalled = false;
        rehearsal.run(1000);
        EXPECT_FALSE(rehearsal.timeline.isWaiting());
        EXPECT_LE(rehearsal.sent - rehearsal.lastShown, 2100);

        rehearsal.worstGap = 0;
        rehearsal.run(1000);
        EXPECT_LE(rehearsal.worstGap, 45);
    }
}
