#include "classroom/conference/units/CacheUnits.h"
#include "classroom/conference/units/ConferenceUnits.h"
#include "classroom/room/documents/docPayloads.h"
#include "tests/classroom/room/modules/ModuleTest.h"
#include "tests/classroom/room/modules/TestFile.h"
#include "tests/classroom/support/FakeClock.h"

namespace {

constexpr std::size_t fileSize = 5 * 65536;

class ModuleDays : public ModuleTest
{
protected:
    // Something of everything. The vote is open, and a stroke is half drawn.
    void teach(Party &tess, const TestFile &file)
    {
        const std::uint32_t id = publish(tess, 9);
        CVoteGroup group = quiz();
        EXPECT_TRUE(tess->DocGotoPage(id, 6, true) && tess->DocGotoAnimation(id, 6, 2, true));
        EXPECT_TRUE(tess->DocAddAnno(id, 6, RtAnnoRect{}) && draws(tess, RtAnnoFreepenEx::Begins, 1));
        EXPECT_TRUE(draws(tess, RtAnnoFreepenEx::Continues, 16));
        EXPECT_TRUE(tess->VoteAddGroup(group) && tess->VotePublishGroup("g", false));
        EXPECT_TRUE(tess->CardPublish(CARD_SINGLE, {{1, "A"}}, 30) && tess->LotteryBegin());
        EXPECT_TRUE(tess->ChatSendToPublic("hello", "") && tess->FtSendFile(file.path) && tess->QaAddQuestion("why"));
        ASSERT_TRUE(tess.hears("question 0 why *"));
        EXPECT_TRUE(tess->QaAddAnswer(notes.question.id, "so") && tess.hears("question 2 why *"));
    }

    bool draws(Party &party, RtAnnoFreepenEx::Step step, int points)
    {
        RtAnnoFreepenEx piece{{}, step};
        for (int each = 1; each <= points; ++each)
            piece.points.push_back({10 * each, 10 * step});
        return party->DocAddAnno(notes.doc, 6, piece);
    }

    // She loses her link between the two meetings, and does not come back before the second.
    static bool staysAway(Party &ann)
    {
        const FakeClock stopped;
        return ann.meet() && ann.meet();
    }

    static Party::Result findsTheLesson(Party &ann)
    {
        return ann.hearsAll({"open sums.ppt 1001 9", "page 6 2", "slide 6 1006 title", "anno 6 6",
                             "vote published sums 1001 0", "card 1 1 1 A 30", "lottery 1 ",
                             "chat 1001 Tess 0 <span>hello</span> *", "file notes 327680 1001", "question 2 why 1 0"});
    }

    Party::Result fetches(Party &ann)
    {
        const TestFile copy("copy");
        EXPECT_TRUE(ann->FtReceiveFile(notes.file, copy.path));
        return ann.hears("received 1 5") && copy.isWhole(fileSize) ? testing::AssertionSuccess()
                                                                   : testing::AssertionFailure();
    }
};

TEST_F(ModuleDays, ALateJoinerFindsTheRoomAsItIs)
{
    play(
        [&](Party &tess) {
            const TestFile file("notes", fileSize);
            ASSERT_TRUE(enters(tess) && settles(tess));
            CVoteGroup gone{.id = "gone", .theme = "gone"};
            EXPECT_TRUE(tess->DocClose(publish(tess, 1), false) && tess->VoteAddGroup(gone)
                        && tess->VoteDelGroup("gone"));
            EXPECT_TRUE(tess->CardPublish(CARD_MULTI, {{9, "Z"}}, 1) && tess->CardEnd()
                        && tess->ChatSendToPanelist("psst", ""));
            teach(tess, file);
            ASSERT_TRUE(tess.meet() && tess.meet());
            EXPECT_TRUE(draws(tess, RtAnnoFreepenEx::Ends, 1) && tess.hears("vote submitted sums 1002 1"));
        },
        [&](Party &ann) {
            ASSERT_TRUE(ann.meet() && enters(ann));
            ASSERT_TRUE(findsTheLesson(ann));
            EXPECT_TRUE(ann.hearsAll({"stroke 6 1 17", "vote added sums *"}) && fetches(ann));
            EXPECT_EQ(ann.count("open *") + ann.count("vote *") + ann.count("card *") + ann.count("chat *"), 0u);
            EXPECT_TRUE(ann.meet() && ann->VoteSubmit("g", {{"q", "a"}}) && ann.hears("stroke 6 3 1"));
        });
}

TEST_F(ModuleDays, WhoComesBackHearsWhatHeHasMissed)
{
    playReady(
        [&](Party &tess) {
            const TestFile file("notes", fileSize);
            teach(tess, file);
            ASSERT_TRUE(tess.meet());
            server->cut("c1", attendee, ClassroomServer::CommandLink);
            ASSERT_TRUE(tess.hears("gone 1002"));
            EXPECT_TRUE(tess->ChatSendToPublic("missed", "") && tess->VoteDelGroup("g") && tess->CardEnd());
            EXPECT_TRUE(tess->FtNotifyFile(notes.file) && tess->DocRemoveAllAnno(notes.doc, 6)
                        && tess->LotteryEnd("Ann"));
            EXPECT_TRUE(tess->DocGotoPage(notes.doc, 3, true) && tess->QaAddQuestion("new")
                        && tess.hears("question 0 new *"));
            ASSERT_TRUE(tess.meet());
        },
        [&](Party &ann) {
            ASSERT_TRUE(findsTheLesson(ann));
            ann.forget();
            ASSERT_TRUE(staysAway(ann) && comesBack(ann));
            EXPECT_TRUE(ann.hearsAll({"closed", "open sums.ppt 1001 9", "page 3 0", "slide 3 1003 title",
                                      "vote deleted sums *", "card end", "chat 1001 Tess 0 <span>missed</span> *",
                                      "file end", "question 0 why 1 0", "question 0 new *", "lottery 2 Ann"}));
            EXPECT_EQ(ann.count("chat *") + ann.count("anno *") + ann.count("vote *") + ann.count("card *"), 0u);
            EXPECT_EQ(ann.count("lottery *"), 0u);
        });
}

// The server cannot know when her link broke, and sends all that it has.
TEST_F(ModuleDays, WhoComesBackHearsNothingTwice)
{
    playReady(
        [&](Party &tess) {
            teach(tess, TestFile("notes", fileSize));
            ASSERT_TRUE(tess.hears("vote submitted *") && tess.hears("chat 1002 *") && tess.meet());
            server->cut("c1", attendee, ClassroomServer::CommandLink);
            ASSERT_TRUE(tess.hears("gone 1002") && tess->ChatSendToPublic("hello", "") && tess.meet());
            EXPECT_TRUE(tess.meet() && tess->VoteDeadlineGroup("g") && tess->LotteryCancel());
        },
        [&](Party &ann) {
            ASSERT_TRUE(findsTheLesson(ann) && ann->VoteSubmit("g", {{"q", "b"}}) && ann->ChatSendToPublic("hi", ""));
            ann.forget();
            ASSERT_TRUE(staysAway(ann) && comesBack(ann) && ann.hears("chat 1001 Tess 0 <span>hello</span> *"));
            ASSERT_TRUE(settles(ann) && ann.meet() && ann.hearsAll({"vote over sums 1001 1", "lottery 3 "}));
            EXPECT_TRUE(notes.group.questions.at(0).items.at(1).isSelected);
            for (const char *start : {"chat *", "vote *", "card *", "lottery *", "file notes*"})
                EXPECT_EQ(ann.count(start), 0u) << start;
        });
}

// A letter is a message. The first are lost before there is any cache; the others arrive just before the link goes, or
// repeat what was said before. At last the link to a server is lost that has forgotten them all.
TEST_F(ModuleDays, WhatIsSaidOnADeadLinkArrivesOnceAndInOrder)
{
    struct Link {
        bool isDead;
        std::string letters;
    };
    const Link links[]{{true, "ab"}, {false, "bc"}, {true, "ccab"}};
    const auto speak = [](Party &ann, const std::string &letters) {
        for (const char letter : letters)
            ASSERT_TRUE(pumpUntil([&] { return ann->ChatSendToPublic({letter}, ""); }));
    };
    playReady(
        [&](Party &tess) {
            const std::string start = "chat 1002 Ann 0 <span>";
            std::string heard;
            std::size_t said = 0;
            tess.whenHeard = [&](const std::string &line) {
                if (line.starts_with(start))
                    heard += line[start.size()];
            };
            for (const auto &[isDead, letters] : links) {
                if (isDead)
                    server->ignore(CUcSvrSessAppData::type);
                const std::size_t before = server->count(CUcSvrSessAppData::type);
                ASSERT_TRUE(tess.meet());
                ASSERT_TRUE(
                    pumpUntil([&] { return server->count(CUcSvrSessAppData::type) == before + letters.size(); }));
                server->mend();
                server->cut("c1", attendee, ClassroomServer::CommandLink);
                said += letters.size();
                ASSERT_TRUE(tess.meet() && pumpUntil([&] { return heard.size() >= said; }));
            }
            server->restart();
            ASSERT_TRUE(comesBack(tess) && tess.meet());
            server->cut("c1", attendee, ClassroomServer::CommandLink);
            EXPECT_TRUE(pumpUntil([&] { return heard.ends_with('.'); }));
            EXPECT_EQ(heard, "abbcccab.");
            tess.whenHeard = nullptr;
        },
        [&](Party &ann) {
            for (const Link &link : links) {
                ASSERT_TRUE(ann.meet());
                speak(ann, link.letters);
                ASSERT_TRUE(comesBack(ann) && settles(ann));
                Party::skip(5s);
                ASSERT_TRUE(ann.meet());
            }
            ASSERT_TRUE(comesBack(ann) && ann.meet() && comesBack(ann) && settles(ann));
            Party::skip(5s);
            speak(ann, ".");
        });
}

TEST_F(ModuleDays, WhatHasArrivedIsNotSaidAgainWhileTheCacheIsOnItsWay)
{
    const std::string said = "chat 1002 Ann 0 <span>hi</span> *";
    playReady(
        [&](Party &tess) {
            ASSERT_TRUE(tess->ChatSendToPublic("hello", "") && tess.hears(said));
            server->cut("c1", attendee, ClassroomServer::CommandLink);
            ASSERT_TRUE(tess.meet());
            EXPECT_EQ(tess.count(said), 0u);
        },
        [&](Party &ann) {
            ASSERT_TRUE(ann.hears("chat 1001 Tess 0 <span>hello</span> *") && ann->ChatSendToPublic("hi", ""));
            ann.whenHeard = [](const std::string &line) {
                if (line == "ready chat 1")
                    Party::skip(6s);
            };
            ASSERT_TRUE(comesBack(ann) && settles(ann) && ann.meet());
        });
}

TEST_F(ModuleDays, WhatWasOnItsWayInAVoteOrACardIsRepeated)
{
    playReady(
        [&](Party &tess) {
            CVoteGroup open = quiz(), late{.id = "late", .theme = "late"}, over{.id = "over", .theme = "over"};
            EXPECT_TRUE(tess->VoteAddGroup(over) && tess->VoteAddGroup(open) && tess->VotePublishGroup("g", false));
            EXPECT_TRUE(tess->CardPublish(CARD_SINGLE, {{1, "A"}}, 30) && tess.hears("vote submitted *"));
            server->ignore(CUcSvrSessAppData::type);
            const std::size_t before = server->count(CUcSvrSessAppData::type);
            EXPECT_TRUE(tess->VoteAddGroup(late) && tess->VotePublishGroup("late", false));
            EXPECT_TRUE(tess->VoteDeadlineGroup("over") && tess.meet());
            ASSERT_TRUE(pumpUntil([&] { return server->count(CUcSvrSessAppData::type) >= before + 4; }));
            server->mend();
            server->restart();
            ASSERT_TRUE(staysAway(tess) && comesBack(tess) && tess.hears("card of 1002 1"));
            EXPECT_TRUE(tess->CardPublishResult({1}));
        },
        [&](Party &ann) {
            ASSERT_TRUE(ann.hearsAll({"vote published sums *", "card 1 *"}) && ann->VoteSubmit("g", {{"q", "b"}}));
            ASSERT_TRUE(ann.meet() && ann->CardSubmit({1}));
            ann.forget();
            ASSERT_TRUE(ann.meet() && comesBack(ann) && settles(ann) && ann.meet());
            EXPECT_TRUE(
                ann.hearsAll({"vote added late *", "vote published late *", "vote over over *", "card result 1 1 1+"}));
            EXPECT_EQ(ann.count("vote *") + ann.count("card *"), 0u);

            // A newcomer finds the open ones, with the answer that came ahead of them.
            RoutineRelease();
            ann.attach();
            EXPECT_TRUE(enters(ann));
            EXPECT_TRUE(ann.hearsAll({"vote submitted sums 1002 1", "vote published sums *", "card 1 1 1 A 30"}));
        });
}

TEST_F(ModuleDays, ADownloadFailsWhenItsSenderHasGoneWithTheRest)
{
    playReady(
        [&](Party &tess) {
            server->ignore(CUcSvrSessSendCacheData::type);
            EXPECT_TRUE(tess->FtSendFile(TestFile("notes", fileSize).path) && tess.meet());
            EXPECT_TRUE(tess->RoomLeave(false) && tess.hears("left 0"));
        },
        [&](Party &ann) {
            const TestFile copy("copy");
            ASSERT_TRUE(ann.hears("file notes *") && ann->FtReceiveFile(notes.file, copy.path));
            ASSERT_TRUE(ann.meet() && ann.hears("gone 1001"));
            for (int step = 0; step < 30 && ann.count("file end") == 0; ++step) {
                Party::skip(5s);
                ASSERT_TRUE(settles(ann));
            }
            EXPECT_EQ(ann.count("file end"), 1u);
        });
}

// She makes resources whose numbers are a channel's, one of them in the teacher's name.
TEST_F(ModuleDays, AClassmateWithAClientOfHerOwnSilencesNobody)
{
    struct Opened : ModuleBase {
        using ModuleBase::m_defChan4All, ModuleBase::session;
    };
    playReady(
        [&](Party &tess) {
            CVoteGroup group = quiz();
            ASSERT_TRUE(tess.meet());
            EXPECT_TRUE(tess->VoteAddGroup(group) && tess->VotePublishGroup("g", false));
            EXPECT_TRUE(tess.hears("vote submitted sums 1002 1"));
        },
        [](Party &ann) {
            ModuleBase &votes = *ann->GetRoom().FindModule(SESSION_VOTE);
            const std::uint32_t channel = votes.*&Opened::m_defChan4All;
            const MeetingResource camera{5, "VIDEO_", organizer, channel}, mine{6, "mine", attendee, channel};
            EXPECT_EQ((votes.*&Opened::session)->UpdateResource({{UT_ADD, camera}, {UT_ADD, mine}, {UT_REMOVE, mine}}),
                      UC_OK);
            ASSERT_TRUE(settles(ann) && ann.meet());
            ASSERT_TRUE(ann.hears("vote published sums *") && ann->VoteSubmit("g", {{"q", "a"}}));
        });
}

TEST_F(ModuleDays, NothingOfOneLessonGetsIntoTheNext)
{
    playAlone([&](Party &tess) {
        ASSERT_TRUE(enters(tess) && settles(tess));
        teach(tess, TestFile("notes", fileSize));
        ASSERT_TRUE(pumpUntil([&] { return tess->DocOpen("half.ppt"); }));
        ASSERT_TRUE(tess->VoteSubmit("g", {{"q", "b"}}) && tess->RoomLeave(false) && tess.hears("left 0"));
        server->open({.id = "c2", .password = "other"});
        tess.ini = server->invite("c2", {organizer, "Tess", ROLE_ORGANIZER}).ini;
        tess.forget();
        ASSERT_TRUE(enters(tess));
        EXPECT_EQ(tess.count("question *"), 0u);
        EXPECT_THAT(tess->VoteExport(), testing::Not(testing::HasSubstr("sums")));
        EXPECT_FALSE(tess->CardPublishResult({1}) || tess->FtReceiveFile(notes.file, TestFile("copy").path));
        EXPECT_NE(publish(tess, 1), 0u);
    });
}

TEST_F(ModuleDays, AFileADocumentAndAVoteOutliveTheServer)
{
    playReady(
        [&](Party &tess) {
            const TestFile file("notes", fileSize);
            server->ignore(CUcSvrSessSendCacheData::type);
            teach(tess, file);
            server->ignore(CUcSvrSessAppData::type);
            const std::size_t before = server->count(CUcSvrSessAppData::type);
            ASSERT_TRUE(tess.meet() && tess.meet());
            ASSERT_TRUE(pumpUntil([&] { return server->count(CUcSvrSessAppData::type) > before; }));
            server->mend();
            server->restart();
            ASSERT_TRUE(comesBack(tess) && tess.meet());
            EXPECT_TRUE(tess.hearsAll({"sent 1", "vote submitted sums 1002 1"}));
            EXPECT_TRUE(tess->VoteDeadlineGroup("g") && tess->QaAddQuestion("new") && tess.hears("question 0 new *"));
            EXPECT_EQ(notes.question.serialNumber, 2u);
            EXPECT_NE(publish(tess, 1), 0u);
        },
        [&](Party &ann) {
            const TestFile copy("copy");
            ASSERT_TRUE(ann.hearsAll({"open sums.ppt 1001 9", "page 6 2", "vote published *", "file notes *"})
                        && ann.meet());
            EXPECT_TRUE(ann->FtReceiveFile(notes.file, copy.path) && ann->VoteSubmit("g", {{"q", "b"}}));
            ann.forget();
            ASSERT_TRUE(staysAway(ann) && comesBack(ann));
            EXPECT_TRUE(
                ann.hearsAll({"closed", "open sums.ppt 1001 9", "page 6 2", "slide 6 1006 title", "anno 6 6",
                              "stroke 6 0 17", "received 1 5", "vote over sums 1001 1", "open sums.ppt 1001 1"}));
            EXPECT_TRUE(copy.isWhole(fileSize));
        });
}

// She gets the pages only from a server that has them: each time she comes as a newcomer.
TEST_F(ModuleDays, ADocumentOutlivesOneMishapAfterAnother)
{
    const std::vector<std::function<void(Party &)>> mishaps{
        [&](Party &tess) {
            server->cut("c1", organizer, ClassroomServer::CommandLink);
            ASSERT_TRUE(comesBack(tess));
        },
        [&](Party &tess) { // the server takes its time to come up
            server->refuse(CUcSvrJoinConfRqst::type, 1);
            server->restart();
            for (int attempt = 0; attempt < 3; ++attempt) {
                ASSERT_TRUE(tess.hears("reconnecting"));
                Party::skip(2s);
            }
            ASSERT_TRUE(pumpUntil([&] { return tess.count("reconnecting") > 0; }));
            server->mend();
            ASSERT_TRUE(comesBack(tess));
        },
        [&](Party &tess) {
            server->move("c1");
            ASSERT_TRUE(comesBack(tess));
        },
        [&](Party &tess) { // her own program starts anew, and later the server
            RoutineRelease();
            tess.attach();
            tess.forget();
            ASSERT_TRUE(enters(tess) && tess.hearsAll({"slide 0 *", "slide 1 *", "page 1 0", "anno 1 6"}));
            server->restart();
            ASSERT_TRUE(comesBack(tess));
        }};
    play(
        [&](Party &tess) {
            ASSERT_TRUE(enters(tess));
            const std::uint32_t id = publish(tess, 2);
            EXPECT_TRUE(tess->DocGotoPage(id, 1, true) && tess->DocAddAnno(id, 1, RtAnnoRect{}) && settles(tess));
            for (const auto &mishap : mishaps) {
                mishap(tess);
                ASSERT_TRUE(tess.meet() && tess.meet());
            }
        },
        [&](Party &ann) {
            for (std::size_t round = 0; round < mishaps.size(); ++round) {
                ASSERT_TRUE(ann.meet() && enters(ann));
                ASSERT_TRUE(ann.hearsAll({"page 1 0", "slide 0 1000 title", "slide 1 1001 title", "anno 1 6"}))
                    << round;
                RoutineRelease();
                ann.attach();
                ann.forget();
                ASSERT_TRUE(ann.meet());
            }
        });
}

TEST_F(ModuleDays, WhatIsLostWithTheServerAndItsOwnerIsReported)
{
    playReady(
        [&](Party &tess) {
            teach(tess, TestFile("notes", fileSize));
            ASSERT_TRUE(tess.meet());
            server->restart();
            RoutineRelease();
        },
        [&](Party &ann) {
            ASSERT_TRUE(findsTheLesson(ann) && ann.meet() && comesBack(ann));
            Party::skip(2s);
            EXPECT_TRUE(ann.hearsAll({"closed", "file end"}));
        });
}

// Afterwards she comes in anew, to see what the server has kept.
TEST_F(ModuleDays, AnAttendeeGivesNoOrders)
{
    playReady(
        [&](Party &tess) {
            teach(tess, TestFile("notes", fileSize));
            ASSERT_TRUE(tess.hears("sent 1"));
            tess.forget();
            ASSERT_TRUE(tess.meet() && tess.hears("question 0 last *"));
            // Not even when another server passes them on.
            receive(tess, SESSION_FT, ModulePdu::Encode(FtFilePdu{4, "x", "", organizer, 1}), attendee);
            receive(tess, SESSION_VOTE, ModulePdu::Encode(VoteCommandPdu{VOTE_CMD_DEL, "g", attendee}), attendee);
            for (const char *start :
                 {"open", "closed", "page", "anno", "erased", "saved", "vote", "card", "file", "question", "switches"})
                EXPECT_EQ(tess.count(start + std::string("*")), 0u) << start;
        },
        [&](Party &ann) {
            ASSERT_TRUE(findsTheLesson(ann) && ann.meet());
            const std::uint32_t doc = notes.doc, file = notes.file;
            const CQaQuestion question = notes.question;
            ann->DocGotoPage(doc, 1, true);
            ann->DocAddAnno(doc, 6, RtAnnoLine{});
            ann->DocRemoveAllAnno(doc, 6);
            ann->DocSaveToServer(doc);
            ann->DocClose(doc, false);
            publish(ann, 1);
            for (const std::string forged : {"userid='7'>", "userid='1002'><question id='q' total='99'/>"})
                send(ann, SESSION_VOTE,
                     ModulePdu::Encode(VoteCommandPdu{VOTE_CMD_FEEDBACK, "g", 7,
                                                      "<module name='vote' userid='1002'><command type='submit' id='g' "
                                                          + forged + "</command></module>"}));
            ann->VoteDeadlineGroup("g");
            ann->VoteDelGroup("g");
            ann->VoteAddThirdURL("u");
            ann->CardEnd();
            for (const FtFilePdu &offer : {FtFilePdu{1, "../x", "", attendee, 1},
                                           {2, "..", "", attendee, 1},
                                           {3, "x", "", organizer, 1},
                                           {file, "x", "", attendee, 1}})
                send(ann, SESSION_FT, ModulePdu::Encode(offer));
            ann->FtNotifyFile(file);
            struct Cache : ModuleBase {
                using ModuleBase::CancelCacheData, ModuleBase::SendCacheData;
            };
            ModuleBase &module = ann->GetRoom().module<ModuleFt>();
            (module.*&Cache::CancelCacheData)(doc);
            (module.*&Cache::SendCacheData)(file, 0, "spoilt");
            ann->QaPublish(question.id, false);
            ann->QaAddAnswer(question.id, "no");
            ann->QaSetState(true, true, false);
            send(ann, SESSION_QA, ModulePdu::Encode(QaQuestionPdu{{{question.id, "mine", "Ann", attendee}}}));
            send(ann, SESSION_QA, ModulePdu::Encode(QaQuestionPdu{{{"new", "his", "Tess", organizer}}}));
            ASSERT_TRUE(ann->QaAddQuestion("last") && ann.hears("question 0 last *"));

            RoutineRelease();
            ann.attach();
            ann.forget();
            ASSERT_TRUE(enters(ann));
            EXPECT_TRUE(findsTheLesson(ann) && ann.hears("switches 1 0 1") && fetches(ann));
            EXPECT_EQ(ann.count("open *") + ann.count("anno *") + ann.count("file x*") + ann.count("file .*")
                          + ann.count("vote sub*"),
                      0u);
        });
}

// Each lesson is cut short inside one more of its events, and the next must work all the same.
TEST_F(ModuleDays, TheRoomMayBeLeftOrReleasedInsideAnyEvent)
{
    playReady([&](Party &tess) { teach(tess, TestFile("notes", fileSize)); },
              [&](Party &ann) {
                  ASSERT_TRUE(findsTheLesson(ann));
                  const TestFile copy("copy");
                  for (const int way : {0, 1, 2}) {
                      for (const std::string last :
                           {"icons", "ready chat", "ready doc", "ready que", "switches", "ready vote", "file limits",
                            "ready file", "open", "page", "slide", "anno", "chat", "question 0", "vote added", "card",
                            "file notes", "received", "lottery"}) {
                          RoutineRelease();
                          ann.attach();
                          notes.attach(ann);
                          bool isOver = false;
                          ann.whenHeard = [&](const std::string &line) {
                              EXPECT_FALSE(isOver && way == 0) << line;
                              if (isOver)
                                  return;
                              isOver = line.starts_with(last);
                              if (isOver && way == 0)
                                  RoutineRelease();
                              else if (isOver)
                                  ann->RoomLeave(false);
                              else if (line.starts_with("file notes"))
                                  ann->FtReceiveFile(notes.file, copy.path);
                              if (isOver && way == 2) // takes the session from under the module
                                  ann->RoomJoin();
                          };
                          ASSERT_TRUE(ann->LaunchWithINI(ann.ini) && ann->RoomJoin());
                          ASSERT_TRUE(pumpUntil([&] { return isOver; })) << last;
                          RoutineHeartBeat();
                          ann.whenHeard = nullptr;
                      }
                  }
              });
}

} // namespace
