/*
 * Drives a slide player as its host would: a page built as bytes is opened together with its
 * animation XML, timer ticks are handed in, and the painted pixels are counted. The fixture is
 * also the player's sink, so the callbacks set the flags and the list that its helpers read. A
 * movie may be made only after OpenFile has returned, hence render() has to come before a look at
 * the page or its size. After that runTimer() ticks until the player stops its timer, and the
 * count tells a step that was played from one that was jumped to.
 */
#include "classroom/base/LogWrapper.h"
#include "classroom/ui/slides/SlideAnimation.h"
#include "classroom/ui/slides/SwfPlayerBase.h"
#include "tests/classroom/ui/slides/MovieBytes.h"
#include "tests/support/waitFor.h"

#include <gmock/gmock.h>

#include <QBuffer>
#include <QPainter>
#include <QTemporaryFile>

using namespace movie;
using testing::ElementsAre;

namespace {

constexpr QRgb white = 0xffffffff, red = 0xffff0000, blue = 0xff0000ff, black = 0xff000000;
// In pixels. Movies measure in twips, 20 to a pixel, so a page of side * 20 = 6400 twips fills the
// picture one to one.
constexpr int side = 320;

// An empty trigger begins a step of its own; WithPrevious and AfterPrevious chain the effect to
// the one before it. The strings go in unescaped, so they must not contain markup.
std::string effect(const std::string &clip, const std::string &type, const std::string &direction = {},
                   const std::string &trigger = {}, bool exits = false)
{
    return "<Effect><MovieClip>" + clip + "</MovieClip><Trigger>" + trigger + "</Trigger><Type>" + type
        + "</Type><Direction>" + direction + "</Direction><IsExit>" + (exits ? "true" : "false") + "</IsExit></Effect>";
}

std::string slide(const std::string &effects, const std::string &transition = {})
{
    // Both clips are listed as hidden at load, whether or not the page has them. The list alone
    // does not empty a page: without effects the red clip is still seen, as the test of the
    // transitions expects.
    return "<conf><module><docpage><slide type='" + transition + "'><animations>" + effects
        + "</animations><InvisibleWhenLoad><MovieClip>all</MovieClip><MovieClip>corner</MovieClip></InvisibleWhenLoad>"
          "</slide></docpage></module></conf>";
}

// A white page with a red clip all over it, and a blue one in its top left corner.
class Player : public testing::Test, public SwfPlayerSink
{
protected:
    Player()
    {
        CLogWrapper::Instance().SetLogLevel(LogLevel::Nothing);
        player->SetSink(this);
        player->SetRect(0, 0, side, side);
    }

    int open(const std::string &xml, std::uint32_t id = 0) { return open(page, xml, id); }
    int open(const std::string &bytes, const std::string &xml, std::uint32_t id)
    {
        return player->OpenFile(bytes.data(), int(bytes.size()), xml.data(), int(xml.size()), id);
    }

    QImage paint()
    {
        // The image starts with undefined pixels, so the player itself has to fill whatever a test
        // looks at. Nothing is waited for here, which is what a look at an unfinished opening
        // needs.
        QImage picture(side, side, QImage::Format_RGB32);
        QPainter painter(&picture);
        player->Render(painter);
        return picture;
    }

    // Once the page has been read.
    QImage render()
    {
        // Cleared before painting, because a NeedDraw that comes during or after the painting must
        // still count. A loaded page with a width of 0 has no movie yet; then NeedDraw is awaited
        // and the picture painted again. If it fails to come in time, the first picture is
        // returned.
        needed = false;
        QImage picture = paint();
        if (player->IsLoad() && player->GetWidth() == 0 && waitFor([this] { return needed; }))
            picture = paint();
        return picture;
    }

    int runTimer()
    {
        int ticks = 0;
        // The first painting gets the movie made before the first tick. The bound lies well above
        // the 17 ticks of a played step, so a timer that is never killed shows as a count of 100
        // instead of hanging the run.
        for (render(); ticking && ticks < 100; ++ticks)
            player->OnTimer();
        return ticks;
    }

    double shareOf(QRgb colour)
    {
        const QImage picture = render();
        // All rows are counted in one run: at four bytes a pixel a row is exactly 320 * 4 = 1280
        // bytes, with no padding before the next. Alpha reads as 0xff in this format, so the
        // colours compared must have it too.
        const auto *pixels = reinterpret_cast<const QRgb *>(picture.constBits());
        return double(std::count(pixels, pixels + side * side, colour)) / (side * side);
    }

    void OnBeginDraw(SwfPlayerBase *) override {}
    void OnEndDraw(SwfPlayerBase *) override {}
    void OnSetTimer(SwfPlayerBase *) override { ticking = true; }
    void OnKillTimer(SwfPlayerBase *) override { ticking = false; }
    void NeedDraw(SwfPlayerBase *) override { needed = true; }
    void OnOpenComplete(SwfPlayerBase *, std::uint32_t id) override { completed.push_back(id); }

    // Shape 1 at depth 1. Tests that need more parts append their tags to this and put the result
    // into page before they open it.
    const std::string whole = shape(1, {solid(red)}, {box(0, 0, side * 20, side * 20)}) + place(1, 1, {}, "all");
    std::string page = file({side * 20, side * 20}, whole);
    std::unique_ptr<SwfPlayerBase, decltype(&ReleaseSwfPlayer)> player{CreateSwfPlayer(), ReleaseSwfPlayer};
    bool ticking = false, needed = false;
    std::vector<std::uint32_t> completed;
};

}

TEST(SlideAnimation, ChainedStepsAreReachedAndLeftTogether)
{
    const auto animation =
        SlideAnimation::read(slide(effect("a", "Fly") + effect("b", "Fly", "", "WithPrevious") + effect("c", "Fly")));
    std::vector<int> next, previous;
    // Effects a, b and c are steps 1 to 3, and b is chained to a. Forward, step 1 therefore moves
    // on to 2; backward, it falls to 0, since nobody may rest in the middle of a chain. Steps
    // outside 0 to 3 give -1.
    for (int step = -1; step <= 4; ++step) {
        next.push_back(animation.nextMap(step));
        previous.push_back(animation.prevMap(step));
    }
    EXPECT_THAT(next, ElementsAre(-1, 0, 2, 2, 3, -1));
    EXPECT_THAT(previous, ElementsAre(-1, 0, 0, 2, 3, -1));
}

TEST_F(Player, AStepIsPlayedInSeventeenTicksAndAChainOrAnExitIsJumpedTo)
{
    // The stamp is shape 1 once more, at depth 3 above the corner. It is not listed as hidden, yet
    // the page is expected to be white at first and the corner blue later, so a clip of this name
    // must not be drawn.
    page = file({side * 20, side * 20},
                whole + shape(2, {solid(blue)}, {box(0, 0, 400, 400)}) + place(2, 2, {}, "corner")
                    + place(1, 3, {}, "converter_stamp"));
    open(slide(effect("all", "Fade") + effect("missing", "Fly") + effect("corner", "Box", "", "AfterPrevious")
               + effect("all", "Fade", "", "", true) + effect("all", "Fade")));
    // Five effects and the state before the first of them: steps 0 to 5.
    EXPECT_EQ(player->GetStepCount(), 6);
    EXPECT_EQ(runTimer(), 1);
    EXPECT_EQ(shareOf(white), 1);

    struct Case {
        int step, ticks;
        QRgb corner, middle;
    };
    // Step 2 names a clip that the page lacks and step 3 is chained to it, so NextAnimation goes
    // from 1 straight to 3 and jumps there in one tick. Step 4 takes the red clip away, also in
    // one tick. Only the single entrances 1 and 5 are played.
    for (const auto &[step, ticks, corner, middle] :
         {Case{1, 17, red, red}, {3, 1, blue, red}, {4, 1, blue, white}, {5, 17, blue, red}}) {
        EXPECT_EQ(player->NextAnimation(), step);
        EXPECT_EQ(runTimer(), ticks);
        EXPECT_EQ(render().pixel(5, 5), corner) << step;
        EXPECT_EQ(render().pixel(100, 100), middle) << step;
    }
    EXPECT_EQ(player->NextAnimation(), -1);
    // Step 6 lies beyond the last one, so no timer starts and the position stays at 5, from where
    // PrevAnimation leads to 4.
    player->GotoAnimation(6, true);
    EXPECT_FALSE(ticking);
    for (const auto &[step, middle] : {std::pair{4, white}, {3, red}}) {
        EXPECT_EQ(player->PrevAnimation(), step);
        EXPECT_EQ(runTimer(), 1);
        EXPECT_EQ(render().pixel(100, 100), middle);
    }
}

TEST_F(Player, EachEffectShowsItsOwnPartHalfWayAndLeavesNothingBehind)
{
    struct Case {
        const char *type, *direction;
        double share;
        QPoint seen, hidden;
    };
    // The shares follow from the geometry. Fly is still a fifth of the page, 64 pixels, away from
    // its place, which leaves 0.8 in one direction and 0.8 * 0.8 = 0.64 in two. Box has an opening
    // of half the side, a quarter of the area: Out shows that quarter, In the other three.
    for (const auto &[type, direction, share, seen, hidden] : {
             Case{"Fly", "Up", 0.8, {5, 70}, {5, 60}},
             {"Fly", "UpRight", 0.64, {70, 250}, {60, 250}},
             {"Blinds", "", 0.5, {20, 5}, {5, 20}},
             {"Blinds", "Vertical", 0.5, {5, 20}, {20, 5}},
             {"Box", "In", 0.75, {5, 160}, {160, 160}},
             {"Box", "Out", 0.25, {160, 160}, {5, 160}},
             {"Checkerboard", "", 0.25, {5, 5}, {40, 5}},
             {"Strips", "", 0.824, {315, 315}, {5, 5}},
             {"Split", "", 0.5, {160, 5}, {5, 160}},
             {"Split", "Out", 0.5, {5, 160}, {160, 5}},
             {"Dissolve", "", 0.125, {275, 35}, {55, 85}},
             {"Wedge", "", 0.5625, {5, 190}, {5, 215}},
             {"Plus", "", 0.75, {5, 160}, {5, 5}},
             {"RandomBars", "", 0.557, {4, 5}, {12, 5}},
         }) {
        SCOPED_TRACE(std::string(type) + direction);
        open(slide(effect("all", type, direction)));
        runTimer();
        // The whole part of the number is the step already reached, the fraction is the progress
        // of the next: 0.5 is half of effect 1, and 1.5 below is half of effect 2.
        player->DrawTransition(0.5f);
        EXPECT_NEAR(shareOf(red), share, 0.02);
        EXPECT_EQ(render().pixel(seen), red);
        EXPECT_EQ(render().pixel(hidden), white);
        // The share must be exactly 1 here, so no clipping or shift of the half-way picture may
        // outlast the step.
        player->GotoAnimation(1, false);
        runTimer();
        EXPECT_EQ(shareOf(red), 1);
    }
    open(slide(effect("all", "Dissolve") + effect("all", "Unheard of")));
    runTimer();
    // So early in a Dissolve not one of its cells may show.
    player->DrawTransition(0.01f);
    EXPECT_EQ(shareOf(white), 1);
    player->DrawTransition(1.5f);
    // An unknown type is drawn as a fade. Red at half strength over white has a green of about
    // 128; were the clip also drawn in the usual way beneath its effect, green would be 0.
    EXPECT_NEAR(qGreen(render().pixel(5, 5)), 128, 2);
}

TEST_F(Player, AnEffectShowsItsOwnClipAtThePresentSizeAndLeavesNoTrail)
{
    page = file({side * 20, side * 20},
                whole + shape(2, {solid(blue)}, {box(0, 0, 800, 800)}) + place(2, 2, {}, "corner"));
    open(slide(effect("corner", "Fly", "Up") + effect("all", "Box")));
    runTimer();
    player->DrawTransition(0.0625f);
    const double corner = shareOf(blue);
    EXPECT_GT(corner, 0);
    // The clip has moved on since 0.0625. An equal share of blue means that the earlier picture
    // was wiped and not painted over.
    player->DrawTransition(0.5f);
    EXPECT_EQ(shareOf(blue), corner);
    player->SetRect(0, 0, side / 2, side / 2);
    // Half the side gives a quarter of the area, so the effect has to follow the new size without
    // being started again.
    EXPECT_NEAR(shareOf(blue), corner / 4, 0.002);
    player->DrawTransition(1.5f);
    // Pixel 106 lies inside the box from 40 to 120 that is open half way on a page of 160, so Box
    // without a direction opens from the middle.
    EXPECT_EQ(render().pixel(side / 3, side / 3), red);
}

TEST_F(Player, ATransitionUncoversThePageFromItsSecondTickOn)
{
    struct Case {
        const char *name;
        double covered;
        QPoint seen;
    };
    // Here the shares are of what is still covered, half way through. FadeIn already shows the
    // page in full by then, hence its 0.
    for (const auto &[name, covered, seen] : {
             Case{"BlindsHorizontal", 7 / 16., {16, 2}},
             {"BoxIn", 0.25, {5, 160}},
             {"BoxOut", 0.75, {160, 160}},
             {"CheckerboardAcross", 7 / 32., {35, 30}},
             {"CombVertical", 7 / 16., {5, 315}},
             {"CoverLeftDown", 0.25, {5, 5}},
             {"CoverRight", 0.5, {5, 315}},
             {"Dissolve", 0.25, {265, 35}},
             {"FadeIn", 0, {5, 5}},
             {"SplitVerticalOut", 0.5, {160, 5}},
             {"StripsLeftUp", 0.305, {315, 315}},
             {"StripsRightUp", 0.258, {5, 315}},
             {"Wedge", 0.5, {100, 5}},
             {"Wheel1Spoke", 0.5, {315, 160}},
             {"Wheel8Spoke", 0.5, {315, 5}},
         }) {
        SCOPED_TRACE(name);
        open(slide("", name));
        render();
        // One tick that still covers everything, then 16 that uncover: eight to the middle and the
        // eight that runTimer() counts to the end, 17 in all as for an effect.
        player->OnTimer();
        EXPECT_EQ(shareOf(black), 1);
        for (int tick = 1; tick <= 8; ++tick)
            player->OnTimer();
        EXPECT_NEAR(shareOf(black), covered, 0.02);
        EXPECT_EQ(render().pixel(seen), red);
        EXPECT_EQ(runTimer(), 8);
        EXPECT_EQ(shareOf(red), 1);
    }
}

TEST_F(Player, AStepAskedForBeforeTheMovieIsMadeHoldsAlsoAfterAnotherPage)
{
    open("", 1);
    runTimer();
    // This page is replaced before it is ever painted, and still its opening has to be reported,
    // in order, in the list checked below.
    open("", 2);
    open(slide(effect("all", "Fade")), 3);
    player->GotoAnimation(1, false);
    // A tick before the movie exists must neither fail nor use up the step asked for. The width of
    // 0 shows that the movie is indeed not made yet.
    player->OnTimer();
    EXPECT_EQ(player->GetWidth(), 0);
    runTimer();
    EXPECT_THAT(completed, ElementsAre(1, 2, 3));
    EXPECT_EQ(player->GetWidth(), side);
    EXPECT_EQ(shareOf(red), 1);

    // Between FreeRender and InitRender both ways of opening return 0. Afterwards ReOpenFile works
    // without being given any bytes.
    player->FreeRender();
    EXPECT_EQ(player->ReOpenFile(), 0);
    EXPECT_EQ(open(""), 0);
    player->InitRender();
    EXPECT_EQ(player->ReOpenFile(), 1);
    EXPECT_EQ(runTimer(), 1);
    EXPECT_EQ(shareOf(red), 1);

    // Closed right after it was opened again, the page must not turn up later.
    player->ReOpenFile();
    player->CloseFile();
    EXPECT_EQ(shareOf(black), 1);
}

TEST_F(Player, OnlyMoviesAndPlainJpegsOpen)
{
    QImage photo(64, 48, QImage::Format_RGB32);
    photo.fill(blue);
    QBuffer buffer;
    photo.save(&buffer, "jpeg");
    std::string jpeg = buffer.data().toStdString();
    player->SetTextureLimit(1);

    QTemporaryFile scan;
    // Flushed because the player opens the file by its name and would otherwise miss bytes still
    // held in the buffer.
    ASSERT_TRUE(scan.open() && scan.write(buffer.data()) > 0 && scan.flush());
    ASSERT_EQ(player->OpenFile(scan.fileName().toStdString(), "", 1), 1);
    EXPECT_GT(qBlue(render().pixel(side - 1, side - 1)), 250);
    // Unreadable XML does not keep the page itself from opening.
    EXPECT_EQ(open(page, "<nonsense", 2), 1);

    // Bytes 6 to 9 of a plain JPEG read JFIF. The replacement changes jpeg itself, which does no
    // harm to the piece cut off before it, as a braced list is evaluated from left to right. Each
    // refusal must also drop the page that was shown before.
    for (const std::string &bytes : {jpeg.substr(0, 9), jpeg.replace(6, 4, "Exif"), std::string(),
                                     file({20, 20}, lossless(1, 5, {1, 1}, "1234"))}) {
        EXPECT_EQ(open(bytes, "", 3), 0);
        EXPECT_FALSE(player->IsLoad());
        EXPECT_EQ(shareOf(black), 1);
    }
}

TEST_F(Player, TheLastPageStaysUntilAScannedOneHasBeenRead)
{
    open("", 1);
    render();
    // Large enough that reading it outlasts one painting, on which the checks in the loop depend.
    // At two bytes a pixel it takes about 70 MB.
    QImage page(4961, 7016, QImage::Format_RGB16); // A4 with 600 dots an inch
    page.fill(blue);
    QTemporaryFile scan;
    ASSERT_TRUE(scan.open() && page.save(&scan, "jpeg") && scan.flush());
    for (const std::uint32_t id : {2, 3}) { // faster than they are read
        ASSERT_EQ(player->OpenFile(scan.fileName().toStdString(), "", id), 1);
        // paint() and not render(), which would wait for the new page.
        EXPECT_EQ(paint().pixel(5, 5), red);
    }
    // Opening 3 reports 2 as complete although it was never shown; 3 itself follows only when
    // render() has waited for it.
    EXPECT_THAT(completed, ElementsAre(1, 2));
    EXPECT_GT(qBlue(render().pixel(side - 1, side - 1)), 240);
    EXPECT_THAT(completed, ElementsAre(1, 2, 3));
}

TEST_F(Player, AMovieIsStretchedUnlessItIsToKeepItsProportions)
{
    open("");
    player->SetRect(0, 0, side, side / 2);
    // Stretched, the page fills the upper half of the picture. With its proportions kept it is 160
    // by 160, a quarter, and it does not stick to the left edge, since column 160 is red.
    EXPECT_EQ(shareOf(red), 0.5);
    player->SetGlobalOption(1);
    EXPECT_EQ(shareOf(red), 0.25);
    EXPECT_EQ(render().pixel(side / 2, 5), red);
    player->SetGlobalOption(0);
}
