/*
 * Shares a screen and checks what reaches the other side, as decoded pictures and as the encoded
 * stream. Most scenes let one party change the screen or the share and the other wait for the
 * matching "screen" line, with a meeting between the changes so that none is passed over. The rest
 * go beneath the module's own calls: Forger sends payloads over the session, and OnReceiveData
 * puts them straight into the module.
 */
#include "classroom/conference/units/SessionUnits.h"
#include "tests/classroom/room/media/Studio.h"

using namespace std::string_literals;

namespace {

using Share = StudioTest;

TEST(SharePayloads, HaveTheirBytes)
{
    // Numbers stand with the low byte first: 640 is 0x280, written \x80\2\0\0, and 480 is 0x1E0,
    // written \xE0\1\0\0.
    EXPECT_EQ(ModulePdu::Encode(pdu_as_info{"ab", 640, 480, 3}), "\1\1\x09\2\0ab\x80\2\0\0\xE0\1\0\0\3\x18"s);
    EXPECT_EQ(ModulePdu::Encode(pdu_as_data{1, 7, CDataPackage("xy")}), "\1\2\x09\1\7\0\0\0xy"s);
    EXPECT_EQ(ModulePdu::Encode(pdu_as_cmd{AS_CMD_NOTIFY_END}), "\1\3\x09\3\0\0"s);
}

TEST_F(Share, TheStudentSeesTheTeachersScreen)
{
    perform(
        [&](Party &tess, Studio &studio) {
            EXPECT_TRUE(tess->AsBegin(false) && tess.hears("shared by 1001"));
            ASSERT_TRUE(tess.meet());
            // Changed after ann has seen the red screen. The upper half turns green, told as 010,
            // while the lower stays blue.
            studio.isScreenRed = false;
            ASSERT_TRUE(tess.meet());
            studio.screenWidth = 160;
            ASSERT_TRUE(tess.meet());
            EXPECT_TRUE(tess->AsEnd() && tess.hears("share ended"));
        },
        [&](Party &ann, Studio &) {
            ASSERT_TRUE(ann.hearsAll({"shared by 1001", "screen 64x48 100 001"}) && ann.meet());
            ASSERT_TRUE(ann.hears("screen 64x48 010 001") && ann.meet());
            ASSERT_TRUE(ann.hears("screen 160x48 010 001") && ann.meet());
            EXPECT_TRUE(ann.hears("share ended"));
        });
}

TEST_F(Share, ALatecomerSeesAStillScreenUntilItsOwnerGoes)
{
    // Uses play() and not perform(), which would have both join before the share begins.
    play(withStudio([&](Party &tess, Studio &studio) {
             ASSERT_TRUE(studio.joins() && tess->AsBegin(true));
             ASSERT_TRUE(pumpUntil([&] { return studio.screensTaken > 1; }));
             // From here on the captured frames are empty, so the picture ann gets must come from
             // a screen taken before she joined. The first meeting lets her in, the second waits
             // until she has seen it; then tess's studio goes and its release ends the share.
             studio.screenWidth = 0; // no more screens
             ASSERT_TRUE(settles(tess) && tess.meet() && tess.meet());
         }),
         withStudio([&](Party &ann, Studio &studio) {
             ASSERT_TRUE(ann.meet() && studio.joins());
             ASSERT_TRUE(ann.hearsAll({"shared by 1001", "screen 64x48 100 001"}) && ann.meet());
             EXPECT_TRUE(ann.hears("share ended"));
         }));
}

TEST_F(Share, OnlyTheStaffStopsAShareOrTakesItOver)
{
    perform(
        [&](Party &tess, Studio &) {
            ASSERT_TRUE(tess.hearsAll({"shared by 1002", "screen 64x48 010 001"}));
            EXPECT_TRUE(tess->AsEnd() && tess.hears("share ended"));
            // Ann has begun a second time, and now tess takes over without ending that share
            // first. Ann hears her own share end and tess's begin.
            ASSERT_TRUE(tess.hears("shared by 1002") && tess->AsBegin(false));
            ASSERT_TRUE(tess.meet() && settles(tess));
            EXPECT_EQ(tess.count("share ended") + tess.count("shared by 1002"), 0u);
        },
        [&](Party &ann, Studio &studio) {
            studio.isScreenRed = false;
            ASSERT_TRUE(ann->AsBegin(false) && ann.hears("share ended"));
            ASSERT_TRUE(ann->AsBegin(false) && ann.hearsAll({"share ended", "shared by 1001", "screen 64x48 100 001"}));
            EXPECT_FALSE(ann->AsBegin(false));
            // An end put straight into her module must not end tess's share for her.
            ann->GetRoom().module<ModuleAs>().OnReceiveData(0, 7, ModulePdu::Encode(pdu_as_cmd{AS_CMD_END}));
            EXPECT_EQ(ann.count("share ended"), 0u);
            // Forged commands of a student must neither end the share nor pass it to her, which
            // tess checks by counting. Ann settles before she meets tess, so that they are on
            // their way by then.
            for (const AsCommand command : {AS_CMD_BEGIN, AS_CMD_END, AS_CMD_NOTIFY_END})
                Forger::send(ann, SESSION_AS, ModulePdu::Encode(pdu_as_cmd{command}));
            ASSERT_TRUE(settles(ann) && ann.meet());
        });
}

TEST_F(Share, AnApplicationWithADecoderGetsTheStreamFromAKeyFrame)
{
    perform(
        [&](Party &tess, Studio &) {
            ASSERT_TRUE(tess.meet() && tess->AsBegin(false) && tess.meet());
            tess->AsForceKeyFrame();
        },
        [&](Party &ann, Studio &studio) {
            // Set before the meeting, since tess begins to share after it.
            RoutineSetHardDecoder(true);
            ASSERT_TRUE(ann.meet());
            // The record comes with the size, the units without one. In H.264 the types 7 and 8
            // are parameter sets, 5 is a key frame and 1 a frame that builds on earlier ones.
            ASSERT_TRUE(ann.hearsAll({"screen 64x48 record", "screen 0x0 units 7 8 5", "screen 0x0 units 1"}));
            // From now on the module must decode for itself, and it cannot start in the middle of
            // the stream. Tess therefore forces a key frame after the next meeting.
            studio.takesEncodedScreens = false;
            ASSERT_TRUE(ann.meet());
            EXPECT_TRUE(ann.hears("screen 64x48 100 001"));
        });
}

TEST_F(Share, FramesThatOvertakeTheBeginAreNotLost)
{
    perform(
        [&](Party &tess, Studio &) {
            const std::size_t before = server->count(CUcSvrSessAppData::type);
            // Tried again until the session accepts the data.
            EXPECT_TRUE(pumpUntil([&] {
                return Forger::sessionOf(tess, SESSION_AS)
                           .SendData(Forger::channel(tess, SESSION_AS, "APPSHARE"), pdu_as_info::flags,
                                     ModulePdu::Encode(pdu_as_info{"sets", 16, 16}), false)
                    == UC_OK;
            }));
            // The server must have taken in the record before the begin is sent, or the two would
            // not arrive in the wrong order. Other data may have been counted earlier, hence the
            // comparison with before.
            ASSERT_TRUE(pumpUntil([&] { return server->count(CUcSvrSessAppData::type) > before; }));
            ASSERT_TRUE(tess.meet());
            Forger::send(tess, SESSION_AS, ModulePdu::Encode(pdu_as_cmd{AS_CMD_BEGIN}));
        },
        [&](Party &ann, Studio &) {
            RoutineSetHardDecoder(true);
            ASSERT_TRUE(settles(ann) && ann.meet());
            EXPECT_TRUE(ann.hearsAll({"shared by 1001", "screen 16x16 record"}));
        });
}

TEST_F(Share, OnlyTheLastUnitOfAFrameIsPassedOn)
{
    playAlone(withStudio([&](Party &tess, Studio &) {
        RoutineSetHardDecoder(true);
        const auto receive = [&](UnitView payload) {
            tess->GetRoom().module<ModuleAs>().OnReceiveData(0, 0, ModulePdu::Encode(payload));
        };
        // Nobody has joined a lesson here, so the share is told as coming from -1.
        receive(pdu_as_cmd{AS_CMD_BEGIN});
        receive(pdu_as_info{"damaged", 16, 16});
        receive(pdu_as_data{0, 0, CDataPackage("\0\0\0\1\1"s)});
        // Holds three units behind start codes, of the types 6, 9 and 5, of which just the 5 is to
        // be passed on.
        receive(pdu_as_data{1, 0, CDataPackage("\0\0\0\1\6\0\0\0\1\x09\0\0\0\1\5"s)});
        EXPECT_TRUE(tess.hearsAll({"shared by -1", "screen 16x16 record", "screen 0x0 units 5"}));
        EXPECT_EQ(tess.count("screen *"), 0u);
    }));
}

} // namespace
