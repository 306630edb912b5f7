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

TEST(Timeline, AProcessorThatIsTooSlowShowsWhatItCanInTimeWithTheSound)
{
    stream::Timeline timeline{1000, 2000};
    qint64 now = 0, shown = 0, latest = 0, longestStill = 0, lastShown = 0;
    for (qint64 sent = 0; now < 20'000;) {
        for (; !timeline.isFull(false, now); sent += 20)
            timeline.add({false, sent, 1000, {}, sent % 1000 == 0}, false, now);
        timeline.advance(now);
        if (const auto make = timeline.duePicture(now)) {
            make();
            longestStill = std::max(longestStill, now - std::exchange(lastShown, now));
            ++shown;
        } else if (const auto packet = timeline.nextToDecode(now)) {
            now += 50; // for pictures that come every 20 ms
            timeline.addPicture(packet->time, [&, time = packet->time] {
                latest = std::max(latest, timeline.position(now) - time);
                return QImage();
            });
        } else {
            now += 5;
        }
    }
    EXPECT_GE(shown, 30);
    EXPECT_LE(longestStill, 1100);
    EXPECT_LE(latest, 1200);
}

TEST(Timeline, DoesNotStopBeforeEachPartOfAPlaylist)
{
    stream::Timeline timeline{1000, 2000};
    int parts = 0, stops = 0;
    for (qint64 now = 0; now < 60'000; now += 10) {
        if (now >= parts * 2020) { // a little later each time
            for (qint64 time = parts * 2000; time < (parts + 1) * 2000; time += 20)
                timeline.add({true, time, 100, {}}, false, now);
            ++parts;
        }
        const bool wasWaiting = timeline.isWaiting();
        timeline.advance(now);
        stops += timeline.isWaiting() && !wasWaiting;
    }
    EXPECT_EQ(stops, 1);
}

TEST(Timeline, TellsThatThePictureIsStillToComeWhileTheSoundPlays)
{
    stream::Timeline timeline{1000, 2000};
    const auto decode = [&](qint64 time, bool givesPicture) {
        timeline.add({false, time, 1000, {}}, true, time);
        timeline.nextToDecode(time);
        if (givesPicture)
            timeline.addPicture(time, [] { return QImage(); });
        return timeline.lacksPicture();
    };
    timeline.add({true, 0, 100, {}}, true, 0);
    EXPECT_TRUE(timeline.nextToDecode(0));
    EXPECT_FALSE(timeline.lacksPicture()) << "there is only sound";
    EXPECT_FALSE(decode(0, false)) << "the first may be on its way";
    EXPECT_TRUE(decode(600, false));
    EXPECT_FALSE(decode(640, true));
    EXPECT_FALSE(decode(2640, false)) << "slides come seldom, and each takes its time";
    EXPECT_TRUE(decode(3200, false)) << "after a broken line";
}
