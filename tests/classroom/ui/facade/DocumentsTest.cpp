/*
 * Plays lessons between a teacher's and a student's process and compares what the student sees
 * with what the teacher published. The teacher's script publishes a two-page document, then draws,
 * steps and removes, while the student's script waits for the delegates' lines and looks at pixels
 * of her view. In the first two tests the meet calls of both scripts pair up in order, so a
 * meeting added on one side needs its partner on the other. The last test gives up that lockstep:
 * the student invalidates her manager inside one kind of event after another while the teacher
 * goes on publishing.
 */
#include "classroom/room/routine/IRoutine.h"
#include "tests/classroom/ui/facade/LessonTest.h"
#include "tests/classroom/ui/slides/MovieBytes.h"
#include "tests/support/Screen.h"

#include <QBuffer>

using namespace movie;

namespace {

constexpr QRgb white = 0xffffffff, red = 0xffff0000, green = 0xff00ff00, blue = 0xff0000ff, black = 0xff000000;
// Inks keep red in the low byte, the reverse of QRgb: 0x0000ff is drawn red, and the circle's
// 0xff0000 further down comes out blue.
constexpr std::uint32_t redInk = 0x0000ff;

// The pages are 200 x 150 units. The first is green, and its one step brings a blue box; the second is a white JPEG.
quint32 publishLesson(Party &tess)
{
    // Movie sizes are in twips, 20 to a unit: 4000 x 3000 makes the 200 x 150 page, and 1000 x
    // 1000 a box over its first 50 x 50 units. So the tests look at (20,20) for the box and at
    // (100,100) for bare green.
    const std::string first =
        file({4000, 3000},
             shape(1, {solid(green)}, {box(0, 0, 4000, 3000)}) + place(1, 1)
                 + shape(2, {solid(blue)}, {box(0, 0, 1000, 1000)}) + sprite(3, place(2, 1)) + place(3, 2, {}, "box"));
    // The name must match the one given to the placed sprite. The box is hidden when the page
    // loads, and the single effect brings it in at step 1.
    const QString steps =
        "<conf><module><docpage><slide><animations><Effect><MovieClip>box</MovieClip><Type>Fade</Type></Effect></"
        "animations>"
        "<InvisibleWhenLoad><MovieClip>box</MovieClip></InvisibleWhenLoad></slide></docpage></module></conf>";
    QImage photo(200, 150, QImage::Format_RGB32);
    photo.fill(white);
    QBuffer second;
    photo.save(&second, "JPEG");

    quint32 doc = BKBroadcastManager::noDocument;
    // The ID is tested before the call, so that a further turn of the wait does not open a second
    // document.
    EXPECT_TRUE(waitFor([&] { // until the server has sent ids
        return doc != BKBroadcastManager::noDocument
            || (doc = tess->publishDocOpen("几何.ppt")) != BKBroadcastManager::noDocument;
    }));
    EXPECT_TRUE(
        tess->publishDocTranslataData(doc, 0, 200, 150, 24, "One", "", steps, "", QByteArray::fromStdString(first)));
    EXPECT_TRUE(tess->publishDocTranslataData(doc, 1, 200, 150, 24, "Two", "", "", "", second.data()));
    EXPECT_TRUE(tess->publishDocTranslateEnd(doc, true) && tess->publishDocGotoPage(doc, 0, true));
    return doc;
}

// Publishes the annotation and returns the copy that publishing has given its ID. Callers need
// that ID to remove the annotation or to continue a stroke.
RtAnno draw(Party &tess, quint32 doc, quint32 page, RtAnno anno)
{
    EXPECT_TRUE(tess->publishDocAddAnnotation(doc, page, anno));
    return anno;
}

// Makes one part of a stroke that is sent in pieces. ID 0 with step 1 begins a stroke; the pieces
// with steps 2 and 3 carry the ID that the first one was given, and so continue it.
RtAnnoFreepenEx piece(qint64 id, std::uint8_t step, const std::vector<tagPOINT> &points)
{
    return {{{id}, points, redInk, 6}, step};
}

// Waits until the view has these colours at these places of the page.
testing::AssertionResult shows(Party &party, const QList<std::pair<QPoint, QRgb>> &wanted)
{
    QString wrong;
    const bool isShown = waitFor([&] {
        const QImage picture = party.view.grab().toImage();
        wrong.clear();
        // The grabbed picture has two pixels to a page unit: the corner (199,149) is read at
        // (398,298). Colours must match exactly, so a place on a smoothed edge will not do.
        for (const auto &[place, colour] : wanted)
            if (picture.pixel(place * 2) != colour)
                wrong += QString::asprintf(" %08x at %d,%d", picture.pixel(place * 2), place.x(), place.y());
        return wrong.isEmpty();
    });
    return isShown ? testing::AssertionSuccess() : testing::AssertionFailure() << "shows" << qPrintable(wrong);
}

class Documents : public LessonTest
{
    Window window; // for the fonts
};

TEST_F(Documents, AreShownAsThePresenterHasThem)
{
    play(
        [](Party &tess) {
            const quint32 doc = publishLesson(tess);
            EXPECT_EQ(tess->publishDocGetCurrentDoc()->docID, doc);
            ASSERT_TRUE(tess.meet());
            EXPECT_TRUE(tess->publishDocGotoAnimation(doc, 0, 1, true));
            ASSERT_TRUE(tess.meet());

            EXPECT_TRUE(tess->publishDocGotoPage(doc, 1, true));
            // Kept with its ID, because this one is removed by itself later while the others must
            // stay.
            const RtAnno rect = draw(tess, doc, 1, RtAnnoRect{{{}, {10, 10, 50, 40}, redInk, 4}});
            draw(tess, doc, 1, RtAnnoCircle{{{}, {60, 10, 100, 40}, 0xff0000, 4}});
            draw(tess, doc, 1, RtAnnoLine{{{}, {110, 20, 190, 20}, 0x00ff00, 4}});
            draw(tess, doc, 1, RtAnnoLineEx{{{{}, {110, 40, 190, 40}, 0, 4}}, 2});
            draw(tess, doc, 1, RtAnnoFreepen{{}, {{10, 60}, {90, 60}}, redInk, 4});
            draw(tess, doc, 1, RtAnnoText{{}, 0, 16, {10, 70, 90, 90}, "勾股定理"});
            draw(tess, doc, 1, RtAnnoPointerEx{{{}, {150, 80}}, 1});
            // Only the first piece goes out before the meeting, so that the student can see the
            // stroke unfinished, from x 10 to 60.
            const qint64 stroke = HeadOf(draw(tess, doc, 1, piece(0, 1, {{10, 120}, {60, 120}}))).annoID;
            ASSERT_TRUE(tess.meet());
            // A later piece brings just its new point and is joined to the one before: (60,120) to
            // (120,120), then on to (180,120).
            draw(tess, doc, 1, piece(stroke, 2, {{120, 120}}));
            draw(tess, doc, 1, piece(stroke, 3, {{180, 120}}));
            ASSERT_TRUE(tess.meet());

            EXPECT_TRUE(tess->publishDocRemoveAnnotation(doc, 1, rect));
            ASSERT_TRUE(tess.meet());
            EXPECT_TRUE(tess->publishDocRemoveAllAnnotation(doc, 1) && tess->publishDocSaveToServer(doc));
            ASSERT_TRUE(tess.meet());
            EXPECT_TRUE(tess->publishDocClose(doc));
            EXPECT_EQ(tess->publishDocOpenTwo("next.ppt")->docName, "next.ppt");
        },
        [](Party &ann) {
            ASSERT_TRUE(ann.hears(
                {"didOpenDocument 几何.ppt/1001/2", "didFinishLoadingPage 0/200/150 *", "didSlideToPage 0 * 0"}));
            ASSERT_TRUE(shows(ann, {{{20, 20}, green}, {{199, 149}, green}}));
            ASSERT_TRUE(ann.meet());
            // The last number is the step: 0 when the page opened, 1 now that the box has come in.
            ASSERT_TRUE(ann.hears("didSlideToPage 0 * 1"));
            ASSERT_TRUE(shows(ann, {{{20, 20}, blue}, {{100, 100}, green}}));
            ASSERT_TRUE(ann.meet());

            for (const char *type : {"2", "4", "5", "6", "7", "8", "9", "10"})
                ASSERT_TRUE(ann.hears({QString("didReceiveAnno %1 1 *").arg(type)}));
            // Outlines are looked at on their edges: (30,10) is on the rectangle's top side and
            // (80,10) at the top of the circle, while (30,25) inside the rectangle must stay
            // white. (150,120) is white because the stroke has got no further than x 60.
            ASSERT_TRUE(shows(ann,
                              {{{30, 10}, red},
                               {{30, 25}, white},
                               {{80, 10}, blue},
                               {{150, 20}, green},
                               {{150, 40}, black},
                               {{50, 60}, red},
                               {{30, 120}, red},
                               {{150, 120}, white}}));
            savePicture(ann.view, "lesson-annotations");
            ASSERT_TRUE(ann.meet());
            ASSERT_TRUE(shows(ann, {{{30, 120}, red}, {{100, 120}, red}, {{170, 120}, red}}));
            ASSERT_TRUE(ann.meet());

            ASSERT_TRUE(shows(ann, {{{30, 10}, white}, {{80, 10}, blue}}));
            ASSERT_TRUE(ann.meet());
            // The 0 in place of an annotation ID comes from removing all of the page's annotations
            // at once.
            ASSERT_TRUE(ann.hears({"didRemoveAnno 0 1 *", "doc * true false"}));
            ASSERT_TRUE(shows(ann, {{{80, 10}, white}, {{100, 120}, white}}));
            ASSERT_TRUE(ann.meet());
            EXPECT_TRUE(ann.hears("didCloseDocument *"));
        });
}

// The student's link is cut after the first piece of a stroke. What the teacher sends next, a
// second piece, a removal and an animation step, must be there once the student is back, and the
// third piece must still join the same stroke.
TEST_F(Documents, EndOnThePresentersPageAfterAReconnectionWithinAStroke)
{
    play(
        [](Party &tess) {
            const quint32 doc = publishLesson(tess);
            const RtAnno mistake = draw(tess, doc, 0, RtAnnoLine{{{}, {10, 80, 190, 80}, 0, 4}});
            const qint64 stroke = HeadOf(draw(tess, doc, 0, piece(0, 1, {{10, 120}, {60, 120}}))).annoID;
            ASSERT_TRUE(tess.meet());
            draw(tess, doc, 0, piece(stroke, 2, {{120, 120}}));
            EXPECT_TRUE(tess->publishDocRemoveAnnotation(doc, 0, mistake)
                        && tess->publishDocGotoAnimation(doc, 0, 1, true));
            ASSERT_TRUE(tess.meet());
            draw(tess, doc, 0, piece(stroke, 3, {{180, 120}}));
        },
        [&](Party &ann) {
            ASSERT_TRUE(shows(ann, {{{20, 20}, green}, {{100, 80}, black}, {{30, 120}, red}}));
            // The server exists only in the student's process, so the cut has to come from this
            // script.
            server->cut("c1", student, ClassroomServer::CommandLink);
            ASSERT_TRUE(ann.hears("broadcastManagerWillStartReconnect"));
            ASSERT_TRUE(ann.meet());
            ASSERT_TRUE(ann.hears("didReceiveDocModuleInitResult true"));
            // The teacher sends the last piece only after this meeting, when the student's
            // documents are ready again.
            ASSERT_TRUE(ann.meet());
            // (100,120) lies on the piece sent after the cut and (170,120) on the one sent after
            // the return. Green at (100,80) shows that the removed black line is gone.
            EXPECT_TRUE(shows(
                ann, {{{20, 20}, blue}, {{100, 80}, green}, {{30, 120}, red}, {{100, 120}, red}, {{170, 120}, red}}));
        });
}

// The teacher does all at once, again and again. The student comes once for each kind of event, and goes within it.
TEST_F(Documents, AndAllElseMayBeInvalidatedWithinAnyEvent)
{
    play(
        [](Party &tess) {
            const quint32 doc = publishLesson(tess);
            tess.video.broadcastManagerDidStartCaptureVideo = [] {};
            EXPECT_TRUE(tess->setStatus(BKBroadcastStatus::Running) && tess->activateCamera()
                        && tess->activateMicrophone());
            QTimer again;
            // Fires while listen below runs the event loop. The round gives each investigation a
            // fresh ID and alternates the pages: round 3 goes to page 1, round 4 to page 0.
            again.callOnTimeout([&, round = 0]() mutable {
                const QString id = QString::number(++round);
                // Nothing here looks at what was heard, and it would pile up over the whole run.
                tess.heard.clear();
                tess->sendMessageToPublic({"hello", "hello"});
                tess->publishRoomNotifyBroadcastMsg("notice");
                tess->askQuestion("why?");
                tess->addInvestigation({.ID = id, .theme = "vote", .questions = {{.content = "well?"}}});
                tess->deleteInvestigation(id);
                tess->publishDocGotoPage(doc, round % 2, true);
                tess->publishDocRemoveAnnotation(doc, 0, draw(tess, doc, 0, piece(0, 1, {{10, 120}, {60, 120}})));
            });
            again.start(40);
            // Ends when the student's side shuts down its end of the line; what the messages say
            // does not matter.
            while (tess.listen()) {
            }
        },
        [&](Party &ann) {
            // Each entry is the first word of a noted line and must occur in a lesson joined from
            // scratch, or its round times out. didSelfLeaveBroadcastFor has to stay last, because
            // the handler below finds it by events.last().
            const QStringList events{"saveSettingsInfoKeyNumberValue",
                                     "didReceiveBroadcastConnectResult",
                                     "querySettingsInfoKeyNumberValue",
                                     "didReceiveBroadcastJoinResult",
                                     "didReceiveOtherUser",
                                     "didUpdateUserInfo",
                                     "didSetStatus",
                                     "broadcastMessage",
                                     "didReceiveChatModuleInitResult",
                                     "didReceivePublicMessage",
                                     "didReceiveDocModuleInitResult",
                                     "didOpenDocument",
                                     "didSlideToPage",
                                     "didFinishLoadingPage",
                                     "didReceiveAnno",
                                     "didRemoveAnno",
                                     "didReceiveAudioModuleInitResult",
                                     "broadcastManagerDidActivateSpeaker",
                                     "speakerAudioWaveValueOfUser",
                                     "didReceiveVideoModuleInitResult",
                                     "isCameraAvailable",
                                     "didUserJoinVideo",
                                     "didDisplayVideo",
                                     "renderVideoFrame",
                                     "didReceiveDesktopShareModuleInitResult",
                                     "question",
                                     "didAddNewInvestigation",
                                     "didSelfLeaveBroadcastFor"};
            for (const QString &event : events) {
                bool hasGone = false;
                // Starts from nothing: what play's own joining or the round before has left is
                // dropped, and the delegates are set again.
                ann->invalidate();
                ann.attach();
                ann.whenHeard = [&](const QString &line) {
                    EXPECT_FALSE(hasGone) << qPrintable(line) << " after " << qPrintable(event);
                    // Tested before the other branches, so that the connect result can itself be
                    // the event that ends the round, without a join.
                    if (line.section(' ', 0, 0) == event) {
                        ann->invalidate();
                        hasGone = true;
                    } else if (line == "didReceiveBroadcastConnectResult 0") {
                        ann->join();
                    } else if (line.startsWith("didUserJoinVideo")) {
                        ann->displayVideo(teacher);
                    } else if (line.startsWith("didReceivePublicMessage") && event == events.last()) {
                        // The student would not leave by herself, so the last event is brought
                        // about here, at a chat message, by which time she has joined.
                        ann->leaveAndShouldTerminateBroadcast(false);
                    }
                };
                ann->connectBroadcastWithConnectInfo(ann.info);
                // The round is over only when the heartbeats have stopped and the server counts
                // the teacher alone; otherwise the next join would meet the remains of this one.
                EXPECT_TRUE(waitFor([&] {
                    return hasGone && !ann->isHeartBeating() && server->attendees("c1").size() == 1;
                })) << qPrintable(event);
                // The handler refers to hasGone and event, which end with this round.
                ann.whenHeard = nullptr;
                ann.say("next");
            }
        });
}

}
