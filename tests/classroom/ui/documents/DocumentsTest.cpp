/*
 * Drives a document manager with the calls a room would make and reads the outcome from the pixels
 * of its view. A document is opened first, then pages and annotations arrive in varying order, and
 * goToDoc selects what is shown. Annotations are expected at once, while slides are read in the
 * background and have to be waited for. All tests share the coordinates of the fixture, which are
 * units of the page and not pixels.
 */
#include "classroom/base/LogWrapper.h"
#include "classroom/ui/documents/BKDocManager.h"
#include "tests/classroom/ui/slides/MovieBytes.h"
#include "tests/support/Screen.h"

#include <gmock/gmock.h>

#include <QElapsedTimer>

#include <ctime>

using namespace movie;

namespace {

constexpr QRgb white = 0xffffffff, red = 0xffff0000, blue = 0xff0000ff, green = 0xff00ff00;

QByteArray slideOf(QRgb colour)
{
    // One box fills the whole slide, in the same 4:3 shape as the pages. It is placed under the
    // name "all", by which an animation can address it.
    return QByteArray::fromStdString(
        file({4000, 3000}, shape(1, {solid(colour)}, {box(0, 0, 4000, 3000)}) + place(1, 1, {}, "all")));
}

template <class Anno>
std::shared_ptr<Anno> drawn(qint64 id)
{
    auto anno = std::make_shared<Anno>();
    anno->annoID = id;
    anno->lineSize = 4;
    anno->lineColor = red;
    return anno;
}

std::shared_ptr<BKAnnoFreePenEx> piece(qint64 id, quint8 step, const QList<QPointF> &points, bool highlight = false)
{
    auto stroke = drawn<BKAnnoFreePenEx>(id);
    stroke->stepType = step;
    stroke->points = points;
    stroke->isHighlight = highlight;
    return stroke;
}

// Document 7 has the pages 1 and 2 of 200 x 150 units; in the view a unit is two points, and the page starts at y = 50.
class Documents : public testing::Test
{
protected:
    Documents()
    {
        CLogWrapper::Instance().SetLogLevel(LogLevel::Nothing);
        view.resize(400, 400);
        view.show();
        // The view is sized and shown before the document is opened, so that the page is laid out
        // for 400 x 400.
        join();
    }

    void join()
    {
        // Also serves as a reconnection when called again: the join is confirmed, and the document
        // comes anew with empty pages.
        manager.docJoinConfirm(true);
        auto document = std::make_shared<BKDocument>(BKDocument{.docID = 7});
        for (const quint32 id : {1, 2})
            document->pages[id] = std::make_shared<BKDocPage>(BKDocPage{id, 200, 150});
        manager.docOpened(document);
        manager.goToDoc(7, 1, 0);
    }

    void arrive(quint32 page, QRgb colour)
    {
        // The size is left at 0, because the opened document has already told it.
        manager.pageReady(7, std::make_shared<BKDocPage>(BKDocPage{page, 0, 0, slideOf(colour)}));
    }
    void add(const BKAnnoPtr &anno, quint32 page = 1) { manager.receiveAnno(anno, 7, page); }
    // Unit (30, 10) is pixel (60, 70). A negative y reaches the margin above the page: -20 is
    // pixel row 10.
    QRgb at(int x, int y) { return view.grab().toImage().pixel(2 * x, 2 * y + 50); }
    /// A slide comes once it has been read.
    bool comes(int x, int y, QRgb colour)
    {
        return waitFor([=, this] { return at(x, y) == colour; });
    }

    Window window; // for the fonts
    BKDocView view;
    BKDocManager manager{&view};
};

}

TEST_F(Documents, TheViewEndsOnThePresentersPageWhateverTheOrder)
{
    arrive(2, green);
    add(piece(1, BKAnnoFreePenEx::Whole, {{10, 10}, {50, 10}}), 2);
    // Page 1 is shown, so neither the slide nor the stroke of page 2 may appear.
    EXPECT_EQ(at(30, 10), white);
    arrive(1, blue);
    EXPECT_TRUE(comes(30, 10, blue));
    EXPECT_EQ(at(30, -1), white);
    manager.goToDoc(7, 2, 0);
    for (const int y : {10, 20})
        EXPECT_EQ(at(30, y), blue) << "the page before stays until this one has been read, and its strokes wait too";
    EXPECT_TRUE(comes(30, 20, green));
    EXPECT_EQ(at(30, 10), red);
    // Both slides have the same number of bytes, so the length alone cannot tell that the page has
    // changed.
    arrive(2, blue); // as long as the green one
    EXPECT_TRUE(comes(30, 20, blue));
    view.setFullMode(true);
    // This point lies in the margin until full mode lets the page reach it.
    EXPECT_EQ(at(30, -20), blue);
}

TEST_F(Documents, AnotherDocumentIsShownThoughItsPageAndStepAreTheOldOnes)
{
    const auto open = [&](quint32 id, const QByteArray &slide) {
        const BKDocPagePtr page = std::make_shared<BKDocPage>(BKDocPage{1, 200, 150, slide});
        manager.docOpened(std::make_shared<BKDocument>(BKDocument{.docID = id, .pages = {{1, page}}}));
    };
    arrive(1, blue);
    manager.docClosed(7);
    open(8, {}); // a whiteboard, for which no data will ever come
    manager.goToDoc(8, 1, 0);
    EXPECT_EQ(at(30, 10), white);

    // The room may turn to a document before it is opened; it must appear as soon as it is.
    manager.goToDoc(9, 1, 0);
    open(9, slideOf(green));
    EXPECT_TRUE(comes(30, 10, green));
}

TEST_F(Documents, EveryKindOfAnnotationIsDrawnAndGoesAtOnce)
{
    auto circle = drawn<BKAnnoCircle>(1);
    // A negative height, as when drawn upwards: the circle covers y from 10 to 50 all the same.
    circle->rect = {10, 50, 40, -40};
    auto frame = drawn<BKAnnoRect>(2);
    frame->rect = {60, 50, 40, -40};
    add(circle);
    EXPECT_EQ(at(30, 10), red);
    add(frame);
    for (const quint8 style : {0, 1, 2}) {
        auto line = drawn<BKAnnoLineEx>(3 + style);
        line->startPoint = {10, 70. + 20 * style};
        line->endPoint = {100, 70. + 20 * style};
        line->lineType = style;
        add(line);
    }
    auto text = std::make_shared<BKAnnoText>();
    text->annoID = -5;
    text->text = "■ 勾股\r\n定理";
    text->textColor = blue;
    text->fontSize = 20;
    text->point = {120, 10};
    add(text);
    auto pointer = std::make_shared<BKAnnoPointEx>();
    pointer->pointType = 2;
    for (const int y : {80, 120}) {
        // A new object for each position, since the manager was handed a pointer to the one
        // before.
        pointer = std::make_shared<BKAnnoPointEx>(*pointer);
        pointer->point = {150, 1. * y};
        add(pointer);
    }
    savePicture(view, "document-annotations");

    // The circle's left edge, the frame's corner, the solid line, the start of the broken line,
    // and both barbs of the arrow that ends at (100, 110).
    for (const QPoint inked : {QPoint(10, 30), {60, 10}, {12, 70}, {10, 90}, {96, 106}, {96, 114}})
        EXPECT_EQ(at(inked.x(), inked.y()), red) << inked.x() << " " << inked.y();
    // Beside the circle, inside the frame, in a gap of the broken line, above the end of the plain
    // line, and where the pointer was before it moved.
    for (const QPoint bare : {QPoint(11, 11), {80, 30}, {12, 90}, {96, 66}, {153, 83}})
        EXPECT_EQ(at(bare.x(), bare.y()), white) << bare.x() << " " << bare.y();
    EXPECT_EQ(at(127, 25), blue);
    EXPECT_NE(at(153, 123), white);

    manager.removeAnno(1, 7, 1);
    EXPECT_EQ(at(10, 30), white);
    // An annotation with a known id replaces the old one: the upper edge moves from y = 10 to 15.
    frame = std::make_shared<BKAnnoRect>(*frame);
    frame->rect.translate(0, 5);
    add(frame);
    EXPECT_EQ(at(80, 10), white);
    EXPECT_EQ(at(80, 15), red);
    // No annotation here has the id 0, yet the frame goes: it stands for the whole page.
    manager.removeAnno(0, 7, 1);
    EXPECT_EQ(at(80, 15), white);
}

TEST_F(Documents, ALiveStrokeGrowsAndIsInkedOnlyOnce)
{
    using Step = BKAnnoFreePenEx::Step;
    // Red at 30 percent over white leaves 255 * 0.7 = 178 of green. Inked twice it would be about
    // 125, far outside the tolerance of 2.
    const QRgb pale = qRgb(255, 178, 178);
    const auto isPale = [&](int x) { return std::abs(qGreen(at(x, 10)) - qGreen(pale)) <= 2; };
    add(piece(1, Step::First, {{10, 10}, {50, 10}}, true));
    EXPECT_TRUE(isPale(30));
    EXPECT_EQ(at(54, 14), 0xfff5a000) << "the pencil";
    // Another kind of annotation in between must not disturb the unfinished stroke.
    add(std::make_shared<BKAnnoPoint>());
    EXPECT_TRUE(isPale(30));
    add(piece(1, Step::Further, {{90, 10}}));
    add(piece(1, Step::Last, {{130, 10}}));
    // One point from each piece, of which 70 and 110 lie on the joins between two pieces.
    EXPECT_TRUE(isPale(30) && isPale(70) && isPale(110));
    EXPECT_EQ(at(134, 14), white);

    add(drawn<BKAnnoRect>(2));
    // Id 2 belongs to a rectangle and id 3 to nothing, so neither can be continued as a stroke.
    for (const qint64 noStroke : {2, 3})
        add(piece(noStroke, Step::Last, {{10, 50}, {50, 50}}));
    EXPECT_EQ(at(30, 50), white);

    // Left unfinished, this stroke must not follow the view to the next page.
    add(piece(4, Step::First, {{10, 70}, {50, 70}}));
    manager.goToDoc(7, 2, 0);
    EXPECT_EQ(at(30, 70), white);
}

TEST_F(Documents, AScribbleHasNoGapsAndAHighlighterNoDarkPlaces)
{
    for (const bool highlight : {false, true}) {
        QList<QPointF> points;
        // Runs from 20 down to 0 and then up to 200, so the first stretch is covered twice.
        for (int x = -20; x <= 200; x += 5)
            points << QPointF(std::abs(x), 11 + 20 * highlight); // it turns back over itself
        add(piece(1 + highlight, BKAnnoFreePenEx::Whole, points, highlight));
    }
    const QImage picture = view.grab().toImage();
    for (int x = 0; x < 400; ++x) {
        // Rows 72 and 112 are the middles of the strokes: 2 * 11 + 50 and 2 * 31 + 50.
        ASSERT_EQ(picture.pixel(x, 72), red) << x;
        ASSERT_NEAR(qGreen(picture.pixel(x, 112)), 178, 2) << x;
    }
}

TEST_F(Documents, AStrokeAcrossThePageThousandsOfTimesDoesNotHoldTheWindow)
{
    QList<QPointF> points;
    for (int i = 0; i < 16000; ++i)
        points << QPointF(i % 2 ? 199 : 1, i * 7919 % 150);
    add(piece(1, BKAnnoFreePenEx::Whole, points));
    // Measures processor time, so waiting for other programs does not count against the limit.
    const std::clock_t start = std::clock();
    EXPECT_EQ(at(100, 75), red);
    EXPECT_LT(std::clock() - start, CLOCKS_PER_SEC);
}

TEST_F(Documents, AfterAReconnectionOnlyWhatTheRoomTellsAgainIsShown)
{
    arrive(1, blue);
    add(piece(1, BKAnnoFreePenEx::First, {{10, 10}, {50, 10}}));
    join();
    arrive(1, blue);
    // The old stroke must be gone at once, though the slide that has come again is not shown yet.
    EXPECT_EQ(at(30, 10), white);
    EXPECT_TRUE(comes(30, 10, blue));

    join();
    // Once this flag has fallen, pages are no longer held back, which the time below confirms.
    ASSERT_TRUE(waitFor([&] { return !manager.reconnected; }));
    QElapsedTimer wait;
    wait.start();
    arrive(1, green);
    EXPECT_TRUE(comes(30, 10, green));
    EXPECT_LT(wait.elapsed(), 3000) << "a page that comes later does not wait";
}

TEST_F(Documents, StepsArePlayedAndAZoomEndsWithThem)
{
    // Step 1 makes the clip "all" disappear, which leaves the page white. The configuration has to
    // survive the arrival of the slide.
    manager.documents->at(7)->pages[1]->aniCfg =
        "<slide><animations><Effect><MovieClip>all</MovieClip><IsExit>true</IsExit></Effect></animations></slide>";
    arrive(1, blue);
    view.setZoomEnabled(true);
    view.zoomTo(4, {200, 200});
    // Pixel row 10 is margin at normal size; magnified four times around the middle, the page
    // covers it.
    EXPECT_TRUE(comes(30, -20, blue));
    manager.goToDoc(7, 1, 1);
    EXPECT_EQ(view.zoom(), 1);
    EXPECT_TRUE(comes(30, 10, white));
}
