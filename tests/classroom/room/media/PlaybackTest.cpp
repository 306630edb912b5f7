/*
 * Plays recordings, relays and local files through the lesson's playback, and checks below that
 * the bytes and answers of the engine that drives it. The engine is tested with Player as its
 * sink, without a lesson; the other tests run lessons on the configuration and recordings that the
 * fixture sets before anyone joins. What happens is read from diary lines that carry an item's
 * name, current time and total time. Where two parties take part, meet() keeps one from going on
 * before the other has seen the step.
 */
#include "classroom/room/playback/LodId.h"
#include "tests/classroom/room/media/Studio.h"

using namespace std::string_literals;

namespace {

// An id is type, owner, name and url with stars between. The items of the configuration have -1 as
// owner, and a local file has the user who added it.
const std::string film = "server*-1*Film*a.mp4", lost = "server*-1*Lost*b.mp4", relay = "relay*-1*Hall*7*c9*2";

class Playback : public StudioTest
{
protected:
    // b.mp4 is configured but is no recording of the server, so it can be asked for and then
    // fails. The relay's url is put together from siteid, id and servicetype: 7*c9*2.
    Playback()
    {
        classroom.recordings = {{"a.mp4", 600'000}};
        classroom.configuration = R"(<conf><audio enable="true" codec="3"/><video enable="true"/><as enable="true"/>
            <lod enable="true"><record codecType="3"><name>Film</name><url>a.mp4</url></record>
                <record codecType="3"><name>Lost</name><url>b.mp4</url></record>
                <record codecType="4"><name>Foreign</name><url>a.mp4</url></record></lod>
            <relay enable="true"><record codecType="3"><name>Hall</name><id>c9</id><siteid>7</siteid>
                <servicetype>2</servicetype></record></relay></conf>)";
    }
};

TEST(LodIds, AreReadAndMade)
{
    // The name may hold stars itself, so the url is found from the end: "a*b*c.mp4" gives the name
    // "a*b" and the url "c.mp4". A relay keeps the last three parts as its url.
    for (const auto &[text, parts] :
         {std::pair<std::string, LodId>{"local*12*a*b*c.mp4", {LOD_LOCAL, 12, "a*b", "c.mp4"}},
          {film, {LOD_SERVER, -1, "Film", "a.mp4"}},
          {relay, {LOD_RELAY, -1, "Hall", "7*c9*2"}}}) {
        const LodId read = LodId::Parse(text);
        EXPECT_EQ(std::tie(read.type, read.owner, read.name, read.url),
                  std::tie(parts.type, parts.owner, parts.name, parts.url));
        EXPECT_EQ(parts.Make(), text);
    }
    EXPECT_EQ(LodId::Parse("").url, "");
}

// Stands in for the lesson on the engine's other side, and keeps the last answer and the last
// bytes sent, each new one replacing the one before.
struct Player : ILivedemandSink {
    using Number = std::uint32_t;
    // Puts a space after every word, the last one too. The confirmations begin with a number of
    // their own, 0 for start, 1 for skip, 2 for stop, 3 for pause and 4 for the file's opening; a
    // status is its position alone.
    void note(const auto &...words) { told = ((testing::PrintToString(words) + ' ') + ...); }
    void OnStartLiveOnDemandConfirm(Number result, File, Number total, Number loops, Number position) override
    {
        note(0, result, total, loops, position);
    }
    void OnSkipLiveOnDemandConfirm(Number result, File, Number time) override { note(1, result, time); }
    void OnStopLiveOnDemandConfirm(Number result, File, Number played, Number total) override
    {
        note(2, result, played, total);
    }
    void OnPauseLiveOnDemandConfirm(Number result, File, std::uint64_t time, bool flag) override
    {
        note(3, result, time, flag);
    }
    void OnFileInit(Number result, File, Number total) override { note(4, result, total); }
    void OnLiveStatus(File, Number position) override { note(position); }
    int SendLodData(std::string_view data, std::uint32_t) override
    {
        sent = data;
        return 0;
    }

    std::string told, sent;
    // Declared last, so that it is made after the strings its answers are written to and destroyed
    // before them.
    CUcLiveOnDemand engine{*this};
};

TEST(LiveOnDemand, SendsTheseBytes)
{
    Player player;
    EXPECT_EQ(player.engine.StartLiveOnDemand("f", 5, 2), UC_OK);
    // The suffix s keeps the zero bytes, at the first of which a plain literal would end. Emptying
    // sent here lets the check below show that the next two calls send nothing.
    EXPECT_EQ(std::exchange(player.sent, ""), "\xE6\7\0\0\5\0\0\0\1\0f\2\0\0\0"s);
    // A second start of the running file succeeds without sending; a start of another file is
    // refused as long as the first one runs.
    EXPECT_EQ(player.engine.StartLiveOnDemand("f", 5, 2), UC_OK);
    EXPECT_EQ(player.engine.StartLiveOnDemand("g", 5, 2), UC_ERROR_FAILURE);
    EXPECT_EQ(player.sent, "");
    player.engine.ReportLiveStatus(9);
    EXPECT_EQ(player.sent, "\xD7\7\x09\0\0\0\1\0f"s);
    player.engine.PauseLiveOnDemand("f", 5, true, false);
    EXPECT_EQ(player.sent, "\xD5\7\3\0\5\0\0\0\0\0\1\0\0\0"s);
    player.engine.SendLocalFileData(CDataPackage("xy"), 4, 6);
    EXPECT_EQ(player.sent, "\xE5\7\4\0\6\0\0\0xy"s);
    EXPECT_EQ(ModulePdu::Encode(LodCommandPdu{3, "f", 5, 2}), "\1\1\x0E\3\1\0f\5\0\0\0\2\0\0\0"s);
}

TEST(LiveOnDemand, ReadsEveryFormOfAnswer)
{
    using Old = CUcLiveOnDemandLiveFileRspn;
    using Ex = CUcLiveOnDemandLiveFileRspnEx;
    using Ex1 = CUcLiveOnDemandLiveFileRspnEx1;
    // Starts a file, feeds the engine one encoded answer and compares what it told. Whether the
    // file is over is found out by starting another, which succeeds only when the engine is free.
    const auto expect = [](UnitView answer, const std::string &told, bool isFree) {
        Player player;
        player.engine.StartLiveOnDemand("a*f", 0, 1);
        CDataPackage package;
        ASSERT_EQ(Encode(answer, package), UC_OK);
        EXPECT_EQ(player.engine.ReceivedData(package.FlattenPackage()), UC_OK);
        EXPECT_EQ(player.told, told) << Describe(answer);
        EXPECT_EQ(player.engine.StartLiveOnDemand("next", 0, 1) == UC_OK, isFree) << Describe(answer);
    };
    expect(Old{0, 0, 7, "a*f"}, "0 0 7 0 0 ", false);
    // A start that failed, here with result 9, frees the engine.
    expect(Old{9, 0, 7, "a*f"}, "0 9 7 0 0 ", true);
    expect(Old{0, 1, 7, "a*f"}, "1 0 7 ", false);
    expect(Old{0, 2, 7, "a*f"}, "2 0 7 0 ", true);
    // A stop that names another file is told as well, but the running file stays.
    expect(Old{0, 2, 7, "other"}, "2 0 7 0 ", false);
    expect(Old{0, 3, 0, "a*f"}, "3 0 0 true ", false);
    expect(Ex{0, 0, 7, 2, "a*f"}, "0 0 7 2 0 ", false);
    expect(Ex{0, 2, 7, 2, "a*f"}, "", false);
    // The time has 64 bits in two halves, here 7 below and 1 above: 1 * 4294967296 + 7 =
    // 4294967303.
    expect(Ex{0, 3, 7, 1, "a*f"}, "3 0 4294967303 false ", false);
    // In this form a skip is told as a start, at its position 5.
    expect(Ex1{0, 1, 7, 2, 5, "a*f"}, "0 0 7 2 5 ", false);
    // The stop tells the time played before the total, in the reverse of their order in the
    // answer: 5, then 7.
    expect(Ex1{0, 2, 7, 2, 5, "a*f"}, "2 0 5 7 ", true);
    expect(Ex1{0, 4, 7, 0, 0, "f"}, "4 0 7 ", true);
    expect(CUcLiveOnDemandtypeLiveStatus{8, ""}, "8 ", true);
}

TEST_F(Playback, AFilmIsPlayedSkippedPausedAndStoppedWhileMicrophonesRest)
{
    const std::string player = std::to_string(playbackUserId);
    perform(
        [&](Party &tess, Studio &) {
            ASSERT_TRUE(tess.hearsAll({"listed 2 " + film, "listed 3 " + relay}));
            EXPECT_EQ(tess.count("listed *"), 0u);
            // With nothing running, an unknown id cannot be played and a known film can be neither
            // skipped nor paused.
            EXPECT_FALSE(tess->LodPlay("nothing", 0, 1) || tess->LodSkip(film, 1) || tess->LodPause(film));
            // The request itself succeeds, and the failure comes later as an event.
            EXPECT_TRUE(tess->LodPlay(lost, 0, 1) && tess.hears("failed " + lost));
            // Ann's microphone must be open before the film starts, or there would be nothing for
            // the film to close.
            ASSERT_TRUE(tess.meet());

            // An item can be named by its url alone. The 600000 is the length that the fixture
            // gave the recording.
            EXPECT_TRUE(tess->LodPlay("a.mp4", 5, 1) && tess.hears("started Film 0 600000"));
            EXPECT_FALSE(tess->LodPlay(relay, 0, 1));
            ASSERT_TRUE(tess.meet());
            // The pause is asked for inside the event of the skip, and must work there. Other
            // lines satisfy the check without a pause.
            tess.whenHeard = [&](const std::string &line) {
                EXPECT_TRUE(!line.starts_with("skipped") || tess->LodPause(film));
            };
            EXPECT_TRUE(tess->LodSkip(film, 90'000));
            ASSERT_TRUE(tess.hearsAll({"skipped Film 90000 600000", "paused Film 90000 600000"}));
            // Playing a paused film resumes it at the 90000 where it stood, and not at the 5 that
            // is passed.
            EXPECT_TRUE(tess->LodPlay(film, 5, 1) && tess.hears("started Film 90000 600000"));
            Party::skip(1s);
            EXPECT_TRUE(tess.hears("playing Film *") && tess->LodStop(film) && tess.hears("stopped Film 0 600000"));
            EXPECT_FALSE(tess->LodStop(film));
        },
        [&](Party &ann, Studio &) {
            EXPECT_TRUE(ann->AudioOpenMic() && ann.hears("mic opened"));
            ASSERT_TRUE(ann.meet());
            ASSERT_TRUE(ann.hearsAll({"mic closed", "video of " + player}));
            EXPECT_TRUE(ann->VideoDisplay(playbackUserId) && ann.hears("displayed " + player));
            // The microphone must stay closed while the film runs. Tess waits at her second
            // meeting, so the film cannot have been stopped yet.
            EXPECT_EQ(ann.count("listed *") + ann.count("mic opened"), 0u);
            ASSERT_TRUE(ann.meet());
            EXPECT_TRUE(ann.hearsAll({"mic opened", "no video of " + player, "stopped Film 0 600000"}));
        });
}

TEST_F(Playback, AFilmEndsAfterItsLastRound)
{
    // With a length of 1 a round is over almost at once. Two rounds are asked for: after the first
    // second the film is still reported as playing, after the next it has stopped with nobody
    // calling LodStop.
    classroom.recordings = {{"a.mp4", 1}};
    playAlone(withStudio([&](Party &tess, Studio &studio) {
        ASSERT_TRUE(studio.joins() && tess->LodPlay(film, 0, 2) && tess.hears("started *"));
        Party::skip(1s);
        ASSERT_TRUE(tess.hears("playing *"));
        Party::skip(1s);
        EXPECT_TRUE(tess.hears("stopped Film 0 1"));
    }));
}

TEST_F(Playback, ANewConfigurationWithdrawsWhatItNoLongerHas)
{
    playAlone(withStudio([&](Party &tess, Studio &studio) {
        ASSERT_TRUE(studio.joins() && tess.hears("listed 3 " + relay));
        // Hands the room's reader a new configuration directly, in the middle of the lesson.
        // Relays stay enabled but none is named, so the listed one must go and its id can no
        // longer be played.
        static_cast<RoomImpl &>(tess->GetRoom())
            .configReader.OnConfigUpdate("<conf><relay enable='true'/></conf>", true);
        EXPECT_TRUE(tess.hears("unlisted " + relay));
        EXPECT_EQ(tess.count("unlisted *"), 0u);
        EXPECT_FALSE(tess->LodPlay(relay, 0, 1));
    }));
}

TEST_F(Playback, ALocalFileIsRunByItsOwnerAtTheStaffsWish)
{
    // Set before perform(), so that ann joins with this role; as a student she could not start her
    // file, as the test after this one shows.
    attendeeRole = ROLE_PANELIST;
    const std::string own = "local*1002*Mine*m.mp4";
    perform(
        [&](Party &tess, Studio &) {
            // The file is on ann's side, and the calls below steer it from tess's. The total is 0
            // throughout, unlike that of a recording.
            ASSERT_TRUE(tess.hears("started Mine 0 0"));
            tess.whenHeard = [&](const std::string &line) {
                EXPECT_TRUE(!line.starts_with("skipped") || tess->LodPause(own));
            };
            EXPECT_TRUE(tess->LodSkip(own, 7000) && tess.hears("paused Mine 7000 0"));
            // A local file goes on from the position passed, 3000, and not from the 7000 where it
            // was paused.
            EXPECT_TRUE(tess->LodPlay(own, 3000, 1) && tess.hears("started Mine 3000 0"));
            EXPECT_TRUE(tess->LodStop(own) && tess.hears("stopped Mine 0 0"));
            // Tess could resume ann's paused file but cannot start it once it has stopped.
            EXPECT_FALSE(tess->LodPlay(own, 0, 1));
            ASSERT_TRUE(tess.meet());
        },
        [&](Party &ann, Studio &) {
            EXPECT_TRUE(ann->LodAddItem("Mine", "m.mp4") && ann.hears("listed 1 " + own));
            EXPECT_FALSE(ann->LodAddItem("Mine", "m.mp4"));
            ASSERT_TRUE(ann->LodPlay(own, 0, 1) && ann.hears("stopped Mine 0 0") && ann.meet());

            ann.forget();
            ASSERT_TRUE(ann->LodPlay(own, 0, 1) && ann.hears("started *"));
            // Taking away the item that is running succeeds, and after that it can be neither
            // paused nor skipped.
            EXPECT_TRUE(ann->LodRemoveItem(own) && ann.hears("unlisted " + own));
            EXPECT_FALSE(ann->LodPause(own) || ann->LodSkip(own, 1));

            int width = 0, height = 0, rate = 0;
            bool flag = false;
            // A height of 0 and a rate of -1 are not taken over: 240 and 15 come back beside the
            // new width.
            ann->LodSetParam(640, 0, -1, true);
            ann->LodGetParam(width, height, rate, flag);
            EXPECT_EQ(std::tuple(width, height, rate, flag), std::tuple(640, 240, 15, true));
        });
}

TEST_F(Playback, AStudentPlaysNothingAndStopsNothing)
{
    const std::string own = "local*1001*Mine*m.mp4";
    perform(
        [&](Party &tess, Studio &) {
            ASSERT_TRUE(tess.meet());
            ASSERT_TRUE(tess->LodAddItem("Mine", "m.mp4") && tess->LodPlay(own, 0, 1) && tess.hears("started Mine *"));
            // This meeting comes after ann has made her attempts, and what they may have sent is
            // let in before the lines are counted. None of them may show in tess's diary.
            ASSERT_TRUE(tess.meet() && settles(tess) && settles(tess));
            EXPECT_EQ(tess.count("started *") + tess.count("stopped *") + tess.count("failed *"), 0u);
        },
        [&](Party &ann, Studio &) {
            // A student may add an item, and the call to play it succeeds; the refusal comes as an
            // event.
            EXPECT_TRUE(ann->LodAddItem("Hers", "h.mp4") && ann->LodPlay("h.mp4", 0, 1) && ann.hears("failed *"));
            ASSERT_TRUE(ann.meet() && ann.hears("started Mine *"));
            ann->LodStop(own);
            // From here on ann sends what her module would not: a failure of tess's file, an
            // answer that it has stopped, and a request to stop it. The 2 in the last two is the
            // number that stops a file.
            Forger::send(ann, SESSION_LOD, ModulePdu::Encode(LodCommandPdu{LodCommandPdu::Failed, own}));
            CDataPackage answer, request;
            ASSERT_EQ(Encode(CUcLiveOnDemandLiveFileRspn{0, 2, 0, own}, answer), UC_OK);
            ASSERT_EQ(Encode(CUcLiveOnDemandLiveFile_extension{2, 0, own}, request), UC_OK);
            Forger::send(ann, SESSION_LOD, answer.FlattenPackage());
            Forger::sessionOf(ann, SESSION_LOD).SendDataToGroup(true, DATA_CODED, request.FlattenPackage(), false);
            ASSERT_TRUE(settles(ann) && ann.meet());
        });
}

TEST_F(Playback, LeavesNothingToWakeInTheNextLesson)
{
    playAlone(withStudio([&](Party &tess, Studio &studio) {
        ASSERT_TRUE(studio.joins() && tess->AudioOpenMic() && tess->LodPlay(film, 0, 1));
        // The lesson is left while the film still holds the microphone closed. If that were
        // remembered, the next lesson would open a microphone or start a film that nobody asked
        // for there.
        ASSERT_TRUE(tess.hearsAll({"mic closed", "started *"}) && tess->RoomLeave(true) && tess.hears("left 0"));
        tess.forget();
        ASSERT_TRUE(studio.joins() && settles(tess) && settles(tess));
        EXPECT_EQ(tess.count("mic opened") + tess.count("started *"), 0u);
    }));
}

TEST_F(Playback, GoesOnWhereItWasAfterTheServersRestart)
{
    playAlone(withStudio([&](Party &tess, Studio &studio) {
        ASSERT_TRUE(studio.joins() && tess->LodPlay(film, 0, 1) && tess.hears("started *"));
        ASSERT_TRUE(tess->LodSkip(film, 100'000) && tess.hears("skipped *"));
        tess.forget();
        server->restart();
        ASSERT_TRUE(studio.rejoins());
        // The star leaves room for time played since the skip. A film begun afresh would be told
        // as "started Film 0" and not match.
        EXPECT_TRUE(tess.hearsAll({"unlisted " + film, "listed 2 " + film, "started Film 1*"}));
    }));
}

} // namespace
