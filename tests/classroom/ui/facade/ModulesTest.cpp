#include "classroom/room/routine/IRoutine.h"
#include "classroom/ui/diagnosis/BKDiagnosisInfo.h"
#include "platform/base/UserDefaults.h"
#include "tests/classroom/ui/diagnosis/diagnosisFolder.h"
#include "tests/classroom/ui/facade/LessonTest.h"

#include <QSignalSpy>

using testing::HasSubstr;
using testing::Not;

namespace {

using Chat = LessonTest;

BKChatMessage message(const QString &text) { return {text, "<SPAN>" + text + "</SPAN>"}; }

TEST_F(Chat, ReachesAllThePanelOrOne)
{
    play(
        [](Party &tess) {
            EXPECT_TRUE(tess->sendMessageToPublic(message("大家好"))
                        && tess->sendMessage(message("only you"), student));
            ASSERT_TRUE(
                tess.hears({"didReceivePublicMessage 1/2 & 3 1002/Ann/8/*", "didReceivePanelistMessage help 1002/*"}));
            EXPECT_TRUE(tess->setUser(student, false));
        },
        [](Party &ann) {
            ASSERT_TRUE(ann.hears(
                {"didReceivePublicMessage 大家好 1001/Tess/1/*", "didReceivePrivateMessage only you 1001/*"}));
            EXPECT_TRUE(ann->sendMessageToPublic(message("1&#47;2 &amp; 3"))
                        && ann->sendMessageToPanelist(message("help")));
            EXPECT_TRUE(ann.hears("didSetChattingEnabled false"));
        });
}

TEST_F(Chat, AndPasswordsAreInNoDiagnosis)
{
    play(
        [](Party &tess) {
            ASSERT_TRUE(tess.meet() && tess.hears("didReceivePublicMessage my whisper *"));
            EXPECT_TRUE(tess->sendMessageToPublic(message("her whisper")));
            ASSERT_TRUE(tess.meet());
            const RoomQueryUserLogPdu query{RoomQueryUserLogPdu::ByName, "Ann"};
            EXPECT_TRUE(RoutineInstance()->GetRoom().SendToAll(DATA_CODED, ModulePdu::Encode(query)));
        },
        [&](Party &ann) {
            QSignalSpy results(&BKDiagnosisInfo::shareInstance(), &BKDiagnosisInfo::upLoadResult);
            const auto hasUploaded = [&] {
                const KeptOutput output;
                ann->redirectLogToFile();
                CLogWrapper::Instance().SetLogLevel(LogLevel::Func);
                ann->invalidate();
                ann.attach();
                const bool hasChatted = ann.joins() && ann.meet() && ann->sendMessageToPublic(message("my whisper"))
                    && ann->askQuestion("a whisper?") && ann.hears("didReceivePublicMessage her whisper *")
                    && ann.meet();
                const bool isThrough = hasChatted && waitFor([&] { return !results.isEmpty(); });
                CLogWrapper::Instance().SetLogLevel(LogLevel::Nothing);
                return isThrough;
            };
            ASSERT_TRUE(hasUploaded() && results[0][0].toBool());

            const QString name = QFileInfo(UserDefaults::standard().text("currentUplaodFile")).fileName();
            std::string all;
            for (const auto &[file, content] : unpacked(server->uploaded(name.toStdString()).value_or("")))
                all += content;
            EXPECT_THAT(
                all,
                testing::ContainsRegex(R"(BriskoSDK: -\[BKBroadcastManager sendMessageToPublic\] \[Line [0-9]+\] )"));
            for (const char *secret : {"whisper", "s3cret", "l0gin"})
                EXPECT_THAT(all, Not(HasSubstr(secret)));
        });
}

using Questions = LessonTest;

TEST_F(Questions, AreAskedAnsweredAndPublished)
{
    play(
        [](Party &tess) {
            ASSERT_TRUE(waitFor([&] { return !tess.lines("question */为什么/Ann/false/[] 0").isEmpty(); }));
            const QString id = tess.lines("question *").first().section(' ', 1).section('/', 0, 0);
            EXPECT_TRUE(tess->answerQuestion(id, "because") && tess->setQuestion(id, true));
            ASSERT_TRUE(tess.meet());
            EXPECT_TRUE(tess->setQuestion(id, false) && RoutineInstance()->QaSetState(false, false, true));
        },
        [](Party &ann) {
            EXPECT_TRUE(ann->askQuestion("为什么"));
            ASSERT_TRUE(ann.hears({"question */[because/Tess] 1", "question */Ann/true/* 2"}));
            ASSERT_TRUE(ann.meet());
            EXPECT_TRUE(ann.hears({"question */Ann/false/* 3", "didSetQaEnabled true false false"}));

            for (const int mode : {1, 0}) { // 1 leaves the earlier questions out
                ann->invalidate();
                ann.heard.clear();
                ann.attach();
                ann->setQaHistoryMode(mode);
                ASSERT_TRUE(ann.joins());
                ann->askQuestion("and now?");
                ASSERT_TRUE(ann.hears("question */and now?/* 0"));
                EXPECT_EQ(ann.lines("question */为什么/*").isEmpty(), mode == 1);
            }
        });
}

using Votes = LessonTest;

TEST_F(Votes, ArePublishedAnsweredAndCounted)
{
    play(
        [](Party &tess) {
            const BKInvestigationQuestion question{.ID = "q",
                                                   .content = "Prime?",
                                                   .questionType = BKInvestigationQuestion::MultipleChoice,
                                                   .options = {{"a", "4"}, {"b", "5", true}}};
            EXPECT_TRUE(tess->addInvestigation({.ID = "v", .theme = "Quiz", .questions = {question}}));
            EXPECT_TRUE(tess->publishInvestigation("v", true));
            ASSERT_TRUE(tess.hears("didSubmitInvestigation v/Quiz/true/[Prime?/1/[4/0,5/1]]"));
            EXPECT_TRUE(tess->publishInvestigationResult("v") && tess->investigationDeadLine("v"));
            QString exported;
            EXPECT_TRUE(tess->investigationExport(exported) && tess->deleteInvestigation("v")
                        && tess->investigationImport(exported));
            EXPECT_TRUE(tess->investigationAddThirdUrl("https://a.test/vote"));

            EXPECT_TRUE(RoutineInstance()->CardPublish(CARD_MULTI, {{1, "A"}, {2, "B"}, {3, "C"}}, 0));
            ASSERT_TRUE(tess.hears("didOnCardSubmit 1/3 1002"));
            EXPECT_TRUE(RoutineInstance()->CardPublishResult({3}) && RoutineInstance()->CardEnd());
        },
        [](Party &ann) {
            ASSERT_TRUE(
                ann.hears({"didAddNewInvestigation v/*", "didPublishInvestigation v/Quiz/true/[Prime?/1/[4/0,5/0]]"}));
            EXPECT_TRUE(ann->submitInvestigation("v", {{"q", "b"}}));
            ASSERT_TRUE(ann.hears({"didPublishInvestigationResult v/*5/1]]", "didTerminateInvestigation v/*",
                                   "didRemoveInvestigation v/*", "didAddNewInvestigation */Quiz/*",
                                   "didPostInvestigationURL https://a.test/vote", "didOnCardPublish 1,2,3=A,B,C 2"}));
            EXPECT_TRUE(ann->cardSubmit({1, 3}));
            EXPECT_TRUE(
                ann.hears({"didOnCardResultPublish [1/false,0/false,1/true] 2 1", "broadcastManager_didOnCardEnd"}));
        });
}

using Manager = LessonTest;

TEST_F(Manager, AnswersWithoutALesson)
{
    BKBroadcastManager &manager = BKBroadcastManager::sharedBroadcastManager();
    RtAnno anno;
    QString votes = "untouched";
    manager.setLogLevel(2);
    for (const qint64 ignored : {-1LL, 4LL, 1LL << 32})
        manager.setLogLevel(ignored);
    testing::internal::CaptureStderr();
    EXPECT_FALSE(manager.join());
    EXPECT_THAT(testing::internal::GetCapturedStderr(),
                testing::ContainsRegex(R"(BriskoSDK: -\[BKBroadcastManager join\] \[Line [0-9]+\] mRoutine is nil)"));
    manager.setLogLevel(0);

    EXPECT_FALSE(manager.activateSpeaker() || manager.sendMessageToPublic({}) || manager.cardSubmit({1})
                 || manager.speakerVolume() || manager.queryMyUserInfo() || manager.publishDocGetCurrentDoc()
                 || manager.publishDocOpenTwo("a") || manager.publishDocTranslateBegin(1)
                 || manager.publishDocTranslateEnd(1, true) || manager.investigationExport(votes));
    EXPECT_TRUE(manager.publishDocRemoteOpen("a") && manager.publishDocGotoPage(1, 1, true)
                && manager.publishDocGotoAnimation(1, 1, 1, true) && manager.publishDocSaveToServer(1)
                && manager.publishDocClose(1) && manager.publishDocAddAnnotation(1, 1, anno)
                && manager.publishDocRemoveAnnotation(1, 1, anno) && manager.publishDocRemoveAllAnnotation(1, 1));
    EXPECT_EQ(manager.publishDocOpen("a"), 0xFFFFFFFF);
    EXPECT_EQ(votes, "untouched");
    EXPECT_TRUE(manager.getIDCArray().isEmpty() && manager.createHongbaoRandom(1, 1, 1, true, "").isEmpty());
}

}
