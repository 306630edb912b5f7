#include "classroom/conference/units/RoomUnits.h"
#include "tests/classroom/room/LessonTest.h"

namespace {

// How one comes into a room, is put out of it and comes back.
using Membership = LessonTest;

TEST_F(Membership, TellsOnceOfAnEjectionAndOfEveryLaterLeave)
{
    playTogether(
        [](Party &tess) {
            for (const bool extended : {false, true}) {
                EXPECT_TRUE(tess->RoomEjectUser(attendee, extended));
                ASSERT_TRUE(tess.meet() && tess.hears("user 1002 *"));
            }
            EXPECT_TRUE(tess->RoomLeave(true));
            EXPECT_TRUE(tess.hears("left 0"));
        },
        [](Party &ann) {
            for (const char *reason : {"left 1", "left 4"}) {
                ASSERT_TRUE(ann.hears(reason));
                ASSERT_TRUE(pumpUntil([&] { return !ann->GetRoom().IsJoined(); }));
                EXPECT_EQ(ann.count("left *"), 0u);
                ASSERT_TRUE(ann.joins());
                ann.say(ann.listen().value_or(""));
            }
            EXPECT_TRUE(ann.hears("left 3"));
        });
}

TEST_F(Membership, TellsWhoIsBackThatItWasOpenedMeanwhile)
{
    playTogether(
        [&](Party &tess) {
            ASSERT_TRUE(tess->RoomLock(true) && tess.meet());
            server->cut("c1", attendee, ClassroomServer::CommandLink);
            ASSERT_TRUE(tess.hears("gone 1002") && tess->RoomLock(false) && tess.hears("lock 0"));
        },
        [](Party &ann) {
            ASSERT_TRUE(ann.hears("lock 1") && ann.meet());
            EXPECT_FALSE(ann.listen());
            EXPECT_TRUE(ann.rejoins("joined 0 1002 0") && ann.hears("lock 0"));
        });
}

TEST_F(Membership, ReportsFinalRefusalsAndTriesAgainAfterOthers)
{
    classroom.configuration = "<conf><globalpriviledge><priviledge id='a' bit='2'><role type='1' granted='true'/>"
                              "</priviledge></globalpriviledge></conf>";
    playAlone([&](Party &tess) {
        tess->LaunchWithINI(tess.ini);
        for (const auto &[code, told] :
             {std::pair{15, 2}, {3, 8}, {6, 8}, {5, 4}, {14, 3}, {17, 5}, {19, 6}, {20, 7}}) {
            server->refuse(CUcSvrRegisterRoomRqst::type, code);
            EXPECT_TRUE(tess->RoomJoin());
            EXPECT_FALSE(tess->RoomJoin());
            ASSERT_TRUE(tess.hears("joined " + std::to_string(told) + " 1001 0"));
        }
        // After this one the meeting refuses to join again.
        server->refuse(CUcSvrRegisterRoomRqst::type, 2);
        EXPECT_TRUE(tess->RoomJoin());
        ASSERT_TRUE(pumpUntil([&] { return tess.count("reconnecting") > 0; }));
        server->mend();
        ASSERT_TRUE(tess.rejoins("joined 0 1001 0"));
        EXPECT_EQ(tess->UserQueryMyInfo().privilege, 4);

        server->close("c1", 18);
        ASSERT_TRUE(tess.hears("left 2"));
        ASSERT_TRUE(tess.joins());
        server->eject("c1", organizer);
        EXPECT_TRUE(tess.hears("left 1"));
    });
}

TEST_F(Membership, StaysOutWhenItIsLeftWhileReconnecting)
{
    playAlone([&](Party &tess) {
        ASSERT_TRUE(tess.joins());
        server->cut("c1", organizer, ClassroomServer::CommandLink);
        ASSERT_TRUE(tess.rejoins("joined 0 1001 0"));
        tess.whenHeard = [&](const std::string &line) {
            EXPECT_TRUE(line != "reconnecting" || tess->RoomLeave(false));
        };
        server->cut("c1", organizer, ClassroomServer::CommandLink);
        ASSERT_TRUE(tess.hears("reconnecting"));
        Party::skip(2s);
        EXPECT_TRUE(tess->RoomJoin()); // it would refuse on its way in
    });
}

// Each lesson is cut short inside one more of its events, and the next must work all the same.
TEST_F(Membership, MayBeLeftOrReleasedInsideAnyEvent)
{
    playAlone([&](Party &tess) {
        const std::string code = server->invite("c1", {organizer, "Tess", ROLE_ORGANIZER}).code;
        for (const bool releases : {true, false}) {
            for (const std::string last :
                 {"setting site.id", "launched", "setting save.audio.codec", "joined", "layout", "user", "status",
                  "hand up", "lock", "notice", "balance", "reconnecting"}) {
                bool isOver = false;
                tess.whenHeard = [&](const std::string &line) {
                    EXPECT_FALSE(isOver && releases) << line;
                    if (isOver)
                        return;
                    isOver = line.starts_with(last);
                    if (isOver && releases) {
                        RoutineRelease();
                    } else if (isOver) {
                        tess->RoomLeave(false);
                    } else if (line == "launched 1") {
                        tess->RoomJoin();
                    } else if (line.starts_with("user")) {
                        tess->RoomHandup("");
                        tess->RoomLock(true);
                        tess->RoomPublishNotifyMsg("hello", false);
                    } else if (line.starts_with("notice")) {
                        tess->HongbaoQueryBalance();
                    } else if (line.starts_with("balance")) {
                        server->cut("c1", organizer, ClassroomServer::CommandLink);
                    }
                };
                tess->LaunchWithCode(code);
                ASSERT_TRUE(pumpUntil([&] { return isOver; })) << last;
                ASSERT_TRUE(pumpUntil([&] { return server->attendees("c1").empty(); })) << last;
                RoutineRelease();
                tess.attach();
            }
        }
        tess.whenHeard = nullptr;
    });
}

} // namespace
