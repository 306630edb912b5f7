#include "classroom/room/routine/IRoutine.h"
#include "platform/base/Folders.h"
#include "platform/base/UserDefaults.h"
#include "tests/classroom/ui/facade/LessonTest.h"

#include <QTest>

using testing::IsEmpty;

namespace {

using Room = LessonTest;

TEST_F(Room, IsEnteredByItsNumberAndAWatchword)
{
    playAlone([&](Party &ann) {
        EXPECT_FALSE(ann->connectBroadcastWithConnectInfo({.roomNumber = "8801"}));
        EXPECT_FALSE(ann->connectBroadcastWithConnectInfo({.domain = ann.info.domain}));
        EXPECT_TRUE(
            ann->connectBroadcastWithConnectInfo({.domain = ann.info.domain, .roomNumber = "1", .nickName = "Ann"}));
        EXPECT_TRUE(ann.hears("didReceiveBroadcastConnectResult 2"));
        EXPECT_TRUE(ann->connectBroadcastWithConnectInfo({.domain = ann.info.domain,
                                                          .webcastID = "c1",
                                                          .nickName = "Ann",
                                                          .watchPassword = "guess",
                                                          .loginPassword = "l0gin"}));
        EXPECT_TRUE(ann.hears("didReceiveBroadcastConnectResult 5"));

        ASSERT_TRUE(ann.joins());
        EXPECT_TRUE(ann->queryMyUserInfo()->isAttendee);
        EXPECT_EQ(ann->queryUserInfoByID(student)->userName, "Ann");
        EXPECT_FALSE(ann->queryUserInfoByID(teacher));
        EXPECT_FALSE(ann->isSelfOrgnizer);
        for (const auto &[key, value] :
             {std::pair{"MyID", "1002"}, {"ClassID", "c1"}, {"SiteID", "1"}, {"userRole", "8"}})
            EXPECT_EQ(UserDefaults::standard().text(key), value) << key;

        EXPECT_TRUE(ann->leaveAndShouldTerminateBroadcast(false));
        EXPECT_TRUE(ann.hears("didSelfLeaveBroadcastFor 0"));
    });
}

TEST_F(Room, IsEnteredByAnInvitation)
{
    playAlone([&](Party &ann) {
        const auto [code, ini, api, site, password] = server->invite("c1", {7, "Guest", ROLE_ORGANIZER});
        for (const std::function<bool()> &connect : std::initializer_list<std::function<bool()>>{
                 [&] { return ann->connectBroadcastWithLaunchCode(code.c_str()); },
                 [&] { return ann->connectBroadcastWithKeyValueString(ini.c_str()); },
                 [&] { return ann->connetctBroadcastWithUserID(7, qint64(site), "c1", api.c_str()); }}) {
            ann.attach();
            ASSERT_TRUE(connect());
            ASSERT_TRUE(ann.hears("didReceiveBroadcastConnectResult 0"));
            EXPECT_TRUE(ann->isSelfOrgnizer);
            ASSERT_TRUE(ann->join());
            ASSERT_TRUE(ann.hears("didReceiveBroadcastJoinResult 0 7 false"));
            ann->invalidate();
        }
        ann.attach();
        EXPECT_TRUE(ann->connetctBroadcastWithUserID(8, qint64(site), "c1", api.c_str()));
        EXPECT_TRUE(ann.hears("didReceiveBroadcastConnectResult 7"));
    });
}

TEST_F(Room, ListsItsDataCentres)
{
    playAlone([&](Party &ann) {
        server->serve("/albcmd/", [node = server->conferenceServer("c1")](const auto &ping) {
            const std::string centre = ping.text("idc") == "s" ? "s" : "n";
            return service::classroom::WebAnswer{"<PingResult result='succeeded' ipowner='1' connectsvr='" + node
                                                 + "' idcid='" + centre + "'/>"};
        });
        const std::string ini = "ALBAddress=" + server->url()
            + "\nConfID=c1\nGlobalUserID=7\nUserName=Guest\nUserRole=8\nOwnerSiteID=1\n[IDC]\ncount=2\n"
            + "id1=n\nname1=North\ntype1=3\nurl1=" + server->url("/routing/n")
            + "\nid2=s\nname2=South\ntype2=3\nurl2=" + server->url("/routing/s") + '\n';
        ASSERT_TRUE(ann->connectBroadcastWithKeyValueString(ini.c_str()) && ann->join());
        ASSERT_TRUE(ann.hears("didReceiveBroadcastJoinResult 0 *"));
        ann->setCurrentIDC("s");
        ASSERT_TRUE(waitFor([&] { return ann->currentIDC() == "s"; }));
        QString listed;
        for (const auto &[id, name, isCurrent] : ann->getIDCArray())
            listed += id + name + (isCurrent ? "! " : " ");
        EXPECT_EQ(listed.toStdString(), "nNorth sSouth! ");
    });
}

TEST_F(Room, IsRunByItsTeacher)
{
    play(
        [](Party &tess) {
            EXPECT_TRUE(tess->setStatus(BKBroadcastStatus::Running)
                        && tess->setRecordingStatus(BKBroadcastStatus::Running));
            EXPECT_TRUE(tess->setBroadcastInfo("stars", 1LL << 40) && tess->publishRoomNotifyBroadcastMsg("开始"));
            EXPECT_TRUE(tess->pushUserQuantity2Web(true) && tess->checkinCountDownFrom(30));
            EXPECT_TRUE(RoutineInstance()->RoomLock(true));
            ASSERT_TRUE(tess.hears({"checkinRequestResponsedUser 1002", "handUpUser 1002 *"}));
            EXPECT_TRUE(tess->queryUserInfoByID(student)->isHandup);
            ASSERT_TRUE(waitFor([&] { return tess->broadcastRunningTime() > 0; }));
            EXPECT_TRUE(tess->setStatus(BKBroadcastStatus::Paused)
                        && tess->setRecordingStatus(BKBroadcastStatus::Stopped));
            ASSERT_TRUE(tess.hears("handDownUser 1002"));
            EXPECT_TRUE(tess->grantPresentor(student));
            ASSERT_TRUE(tess.meet());
            EXPECT_TRUE(tess->roomGrantPresentor(student));
            EXPECT_TRUE(tess->grantHost(student));
            ASSERT_TRUE(tess.hears("didSelfLeaveBroadcastFor 1"));
        },
        [](Party &ann) {
            ASSERT_TRUE(ann.hears({"didSetStatus 1", "didSetRecordingStatus 1",
                                   "didReceiveBroadcastInfoKey stars 1099511627776", "broadcastMessage 开始",
                                   "checkinRequestCountingDownFrom 30", "didSetLocked true"}));
            EXPECT_TRUE(ann->checkin() && ann->handUp({}));
            ASSERT_TRUE(ann.hears({"didSetStatus 3", "didSetRecordingStatus 2"}));
            EXPECT_TRUE(ann->handDown());
            ASSERT_TRUE(ann.hears("didUpdateUserInfo 1002/Ann/2/* 1"));
            ASSERT_TRUE(ann.meet());
            ASSERT_TRUE(ann.hears("didUpdateUserInfo 1002/Ann/1/* 1"));
            EXPECT_TRUE(ann->ejectUser(teacher));
            EXPECT_TRUE(ann.hears("didLoseOtherUser 1001"));
        });
}

TEST_F(Room, EndsForEverybodyAtTheTeachersWish)
{
    play(
        [](Party &tess) {
            EXPECT_TRUE(tess->leaveAndShouldTerminateBroadcast(true) && tess.hears("didSelfLeaveBroadcastFor 0"));
        },
        [](Party &ann) { EXPECT_TRUE(ann.hears("didSelfLeaveBroadcastFor *")); });
}

TEST_F(Room, TakesADocumentAndInvitesAUserInABrowser)
{
    playAlone([&](Party &ann) {
        const std::string ini = server->invite("c1", {7, "Guest", ROLE_ORGANIZER | ROLE_WEB}).ini;
        ASSERT_TRUE(ann->connectBroadcastWithKeyValueString(ini.c_str()) && ann->join());
        ASSERT_TRUE(ann.hears("didReceiveOtherUser 7/*"));

        const QString path = folders::temporary() + "/notes.ppt";
        ASSERT_TRUE(folders::writeFile(path, "slides") && ann->publishDocRemoteOpen(path));
        EXPECT_TRUE(waitFor([&] { return server->uploaded("notes.ppt") == "slides"; }));

        ann->setLogLevel(2);
        testing::internal::CaptureStderr();
        EXPECT_TRUE(ann->inviteWebUser(7, true));
        EXPECT_THAT(testing::internal::GetCapturedStderr(),
                    testing::HasSubstr("op=" + std::to_string(CONTROL_INVITE_WEB_MIC)));
        ann->setLogLevel(0);
    });
}

TEST_F(Room, HandsOutRedPackets)
{
    play(
        [](Party &tess) {
            const QString id = tess->createHongbaoRandom(100, 2, 60, true, "加油");
            ASSERT_TRUE(tess.hears({"onHongbaoCreate 0 " + id}));
            tess.say(id);
            ASSERT_TRUE(tess.hears({"onHongbaoGrabbedNotify " + id + " 1002/Ann/50 1"}));
            EXPECT_TRUE(tess->queryHongbaoGrabList(id) && tess->queryHonbaoList() && tess->queryHonbaoBalance());
            EXPECT_TRUE(
                tess.hears({"onHongbaoQueryHongbaoGrabList [1002/Ann/50] " + id, "onHongbaoQueryBalance 99900 true",
                            "onHongbaoQueryHongbaoList [" + id + "/Tess/100/50/0/加油]"}));
            EXPECT_NE(tess->createHongbaoForSomeBody(7, 60, student, "Ann", "for you"), "");
        },
        [](Party &ann) {
            const QString id = ann.listen().value_or("");
            ASSERT_TRUE(ann.hears({"onHongbaoComingNotify " + id + "/Tess/0/0/0/加油"}));
            EXPECT_TRUE(ann->grabHongbao(id) && ann->queryMyHongbaoGrabList());
            EXPECT_TRUE(
                ann.hears({"onHongbaoGrabHongbao 0 " + id + " 50", "onHongbaoQuerySelfGrabList [" + id + "/Tess/50]",
                           "onHongbaoComingNotify */Tess/0/0/1002/for you"}));
        });
}

TEST_F(Room, LearnsAtOnceOfAStudentWhoInvalidates)
{
    play([](Party &tess) { EXPECT_TRUE(tess.hears("didLoseOtherUser 1002")); },
         [&](Party &ann) {
             ann->invalidate();
             EXPECT_TRUE(waitFor([&] { return server->attendees("c1").size() == 1; }, 10000)); // not by a time-out
             EXPECT_TRUE(waitFor([&] { return !ann->isHeartBeating(); }));
         });
}

TEST_F(Room, IsNotEnteredAfterAnInvalidate)
{
    playAlone([&](Party &ann) {
        ASSERT_TRUE(waitFor([&] { return !ann->isHeartBeating(); }));
        ASSERT_TRUE(ann->connectBroadcastWithConnectInfo(ann.info));
        ann->invalidate();
        ann->invalidate();
        ann.attach();
        QTest::qWait(300);
        EXPECT_THAT(ann.heard, IsEmpty());
        EXPECT_FALSE(ann->isHeartBeating());
    });
}

// The connect result comes within an operation, and the join result within a heartbeat.
TEST_F(Room, StandsStillWhileAListenerRunsAnEventLoop)
{
    playAlone([&](Party &ann) {
        const auto expectSilence = [&] {
            const QStringList before = ann.heard;
            QTest::qWait(300);
            EXPECT_EQ(ann.heard, before);
        };
        QObject::connect(&ann.room, &BKBroadcastDelegate::didReceiveBroadcastConnectResult, [&] {
            ann->join();
            expectSilence();
        });
        QObject::connect(&ann.room, &BKBroadcastDelegate::didReceiveBroadcastJoinResult, expectSilence);
        ann->connectBroadcastWithConnectInfo(ann.info);
        EXPECT_TRUE(ann.hears("didReceiveOtherUser 1002/*"));
    });
}

TEST_F(Room, IsRejoinedAfterTheServerRestarts)
{
    playAlone([&](Party &ann) {
        ASSERT_TRUE(ann.joins());
        server->restart();
        ASSERT_TRUE(ann.hears("broadcastManagerWillStartReconnect"));
        EXPECT_FALSE(ann->isCanCaptureCameraOut);
        ASSERT_TRUE(ann.hears("didReceiveBroadcastJoinResult 0 1002 *"));
        EXPECT_TRUE(ann->isCanCaptureCameraOut);
    });
}

}
