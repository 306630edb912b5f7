/*
 * Exercises a list view through mouse, wheel and keys, mostly on 10000 rows of 50 in a window of
 * 320 by 600, so that twelve rows fill the view and most expected offsets can be worked out by
 * hand. The list takes its rows from callbacks that read the test's variables; a test changes
 * those first and then tells the list through reload(), insertRows() or removeRows(). Much of it
 * asks what becomes of a press, a mark or uncovered actions when rows change beneath them. A
 * second fixture adds named rows with one action.
 */
#include "platform/ui/lists/ListView.h"
#include "platform/ui/Newcomer.h"
#include "platform/ui/Theme.h"
#include "platform/ui/Touch.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/lists/ListCell.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/ViewController.h"
#include "tests/support/Screen.h"

#include <gmock/gmock.h>

#include <QSet>
#include <QTest>

#include <numeric>

namespace {

class ListViewTest : public testing::Test
{
protected:
    ListViewTest()
    {
        place(list, [this] { return screen->rect(); });
        list->rowCount = [this] { return rows; };
        list->rowHeight = [](int) { return 50; };
        list->showRows<ListCell>([this](int row, ListCell &cell) {
            // Gathers the distinct cells that were ever filled, which shows how many the list has
            // built.
            cells.insert(&cell);
            cell.setTitle(QString("row %1").arg(row));
        });
        list->tapped = [this](int row) { tapped.append(row); };
        // Comes after the callbacks, since the list asks them for its rows.
        list->reload();
        list->show();
    }

    // Asks for the row at the bottom pixel of the view; -1 where no row lies there.
    int lastVisibleRow() const { return list->indexAt({10, list->height() - 1}).value_or(ListView::Index{0, -1}).row; }

    int rows = 10000;
    ViewController *screen = new ViewController;
    std::unique_ptr<Window> window = showScreen(screen, {320, 600});
    // Made on the screen, so it has to be declared after it.
    ListView *list = new ListView(screen);
    QSet<ListCell *> cells;
    QList<int> tapped;
};

TEST_F(ListViewTest, BuildsOnlyTheRowsInView)
{
    // 730 is no multiple of 50, so rows are cut off at the edges at many of the stops.
    for (int offset = 0; offset < list->lastOffset(); offset += 730)
        list->scrollToOffset(offset, false);
    list->scrollToEnd(false);
    EXPECT_TRUE(findText("row 9999"));
    EXPECT_FALSE(findText("row 0"));
    // Twelve rows fit and two more may be needed at the edges: 14 cells serve all 10000 rows
    // because they are used again.
    EXPECT_LE(cells.size(), 600 / 50 + 2);
}

TEST_F(ListViewTest, ATapOpensARowAndADragOnlyMovesThem)
{
    tapText("row 3");
    // The finger goes 200 up and the list follows it exactly; the row beneath is not opened.
    drag(list, {100, 400}, {100, 200});
    EXPECT_EQ(list->offset(), 200);
    tapText("row 7");
    EXPECT_EQ(tapped, (QList{3, 7}));

    fling(list, {100, 500}, {100, 100});
    const int atRelease = list->offset();
    // Makes sure that the list is still flying by itself well after the release, or the tap would
    // have nothing to stop.
    ASSERT_TRUE(waitFor([&] { return list->offset() > atRelease + 200; }));
    tap(list); // stops the flight, and opens nothing
    const int stopped = list->offset();
    EXPECT_FALSE(waitFor([&] { return list->offset() != stopped; }, 100));
    EXPECT_EQ(tapped.size(), 2);
}

TEST_F(ListViewTest, WhatTheWheelHasTurnedTakesATapOnceItHasAlmostCome)
{
    theme::setAnimated(true);
    // Ten notches lead to 800, 80 for each, as the end of the test confirms.
    for (int notch = 0; notch < 10; ++notch)
        turnWheel(list, -120);
    ASSERT_TRUE(waitFor([&] { return list->offset() > 100; }));
    tap(list);
    EXPECT_EQ(tapped, QList<int>()) << "another row lay there when the finger set out";
    // Less than 20 before its goal the list counts as arrived for a tap, though it still moves.
    ASSERT_TRUE(waitFor([&] { return list->offset() > 800 - 20; }));
    tap(list);
    EXPECT_EQ(tapped.size(), 1);
    // That tap has not stopped the list short of its goal.
    EXPECT_TRUE(waitFor([&] { return list->offset() == 800; }));
    theme::setAnimated(false);
}

TEST_F(ListViewTest, APressMeansWhatItBeganOn)
{
    QStringList names{"a", "b"}, opened;
    rows = 2;
    // The names tell the list which row is which across a reload; the row numbers alone cannot.
    list->idOf = [&](ListIndex index) { return names[index.row]; };
    list->tapped = [&](int row) { opened += names[row]; };
    // Rests of 20 ms count as a long press here, which returns what is to be done.
    onLongPress(
        list, [&](QPoint) { return [&] { opened += "rested"; }; }, 20);
    list->reload();
    // Holds the button down on the first row, makes the change, and lets go at the same spot.
    // Returns what was opened and empties the list for the next round.
    const auto tapWhile = [&](const std::function<void()> &change) {
        QTest::mousePress(window->windowHandle(), Qt::LeftButton, {}, {100, 25});
        change();
        QTest::mouseRelease(window->windowHandle(), Qt::LeftButton, {}, {100, 25});
        return std::exchange(opened, {});
    };
    // A reload that leaves the same name under the finger does not spoil the tap.
    EXPECT_EQ(tapWhile([&] { list->reload(); }), QStringList("a"));
    const auto sort = [&] {
        names.swapItemsAt(0, 1);
        list->reload();
    };
    // b now lies where a was pressed, so neither of them may open.
    EXPECT_EQ(tapWhile(sort), QStringList());
    const auto rest = [&] {
        sort();
        // Waits five times as long as a long press takes: it must not go off either once the row
        // under the finger is another.
        EXPECT_FALSE(waitFor([&] { return !opened.isEmpty(); }, 100));
    };
    EXPECT_EQ(tapWhile(rest), QStringList());
    // The two sorts have cancelled each other, so the mark falls on a in the first row; the next
    // sort moves it to the second.
    pressKey(Qt::Key_Tab);
    sort();
    pressKey(Qt::Key_Return);
    EXPECT_EQ(std::exchange(opened, {}), QStringList("a")) << "the mark has moved with it";
    // Without ids a reload cannot show that the row is the same, so the press is given up even
    // though the names have not changed.
    list->idOf = {};
    EXPECT_EQ(tapWhile([&] { list->reload(); }), QStringList()) << "it may be another";
}

TEST_F(ListViewTest, ASwipeUncoversNoActionsOfARowThatHasTakenThePlace)
{
    list->rowActions = [](ListIndex) { return QList<ListView::RowAction>{{"删除", {}, {}}}; };
    const auto swipeAfter = [&](const std::function<void()> &change) {
        QTest::mousePress(window->windowHandle(), Qt::LeftButton, {}, {200, 25});
        change();
        // Moves in small steps with pauses, after the change, so that the swipe itself begins on
        // the changed list.
        for (int x = 190; x >= 100; x -= 10)
            QTest::mouseMove(window->windowHandle(), {x, 25}, 10);
        QTest::mouseRelease(window->windowHandle(), Qt::LeftButton, {}, {100, 25});
        return findText("删除") != nullptr;
    };
    // The swipe that must fail comes first; the one that works leaves its action uncovered. It
    // also shows that the movement is enough for a swipe.
    EXPECT_FALSE(swipeAfter([&] { list->reload(); }));
    EXPECT_TRUE(swipeAfter([] {}));
}

// Rows with a name and one action, in a list that others change.
class ListActionsTest : public ListViewTest
{
protected:
    ListActionsTest()
    {
        list->idOf = [this](ListIndex index) { return names[index.row]; };
        list->rowActions = [this](ListIndex index) {
            // The name is kept from when the actions were made, the row is told when one is
            // tapped. The two must still agree, however the rows have moved in between.
            return QList<ListView::RowAction>{{"删除", {}, [this, name = names[index.row]](int, int row) {
                                                   EXPECT_EQ(names[row], name);
                                                   removed += name;
                                               }}};
        };
        put({"a", "b", "c"});
    }

    // Names and row count change together before the reload, as the callbacks index the names with
    // the rows that the list asks for.
    void put(const QStringList &order)
    {
        names = order;
        rows = int(names.size());
        list->reload();
    }

    // Swipes 150 to the left on the given row and waits until it has moved by 72, the place where
    // a row with this one action comes to rest.
    void uncover(int row)
    {
        drag(list, {250, 50 * row + 25}, {100, 50 * row + 25});
        ASSERT_TRUE(waitFor([&] { return list->cellAt({0, row})->x() == -72; }));
    }

    // At once, whatever has just moved there.
    void click(int row) { QTest::mouseClick(window->windowHandle(), Qt::LeftButton, {}, {300, 50 * row + 25}); }

    // Tests wait for this before a click that is to count after rows have moved, and leave the
    // wait out where the click comes too early and must be ignored.
    bool takesPresses() const { return canHaveBeenSeen(list); }

    QStringList names, removed;
};

TEST_F(ListActionsTest, StayWithTheirRowAndATouchThatMissesThemTapsNothing)
{
    uncover(1);
    // b moves up with its action still uncovered, and a, which is now in its old place, is closed.
    put({"b", "a", "c"});
    EXPECT_EQ(list->cellAt({0, 0})->x(), -72);
    EXPECT_EQ(list->cellAt({0, 1})->x(), 0);
    ASSERT_TRUE(waitFor([&] { return takesPresses(); }));
    click(0);
    EXPECT_EQ(std::exchange(removed, {}), QStringList("b"));

    // Thirteen rows are 650 high, so at the end the list is scrolled by 50 and m lies at the
    // bottom edge.
    put(QString("abcdefghijklm").split("", Qt::SkipEmptyParts));
    list->scrollToEnd(false);
    drag(list, {250, 575}, {100, 575});
    ASSERT_TRUE(waitFor([&] { return list->cellAt({0, 12})->x() == -72; }));
    // With one row less the list fits exactly and scrolls back by 50. m becomes row 11 but stays
    // at the same place in the window, so the click counts without a wait.
    put(names.mid(1));
    click(11);
    EXPECT_EQ(std::exchange(removed, {}), QStringList("m")) << "the last one of a list that has become shorter";

    put({"b", "a", "c"});
    uncover(2);
    put({"c", "b", "a"});
    ASSERT_TRUE(waitFor([&] { return takesPresses(); }));
    // The actions are those of c, now in the first row; a click on a closes them and opens
    // nothing.
    click(2);
    EXPECT_EQ(list->cellAt({0, 0})->x(), 0) << "the touch has put them away";

    // The second row is b. After it has gone, a lies in its place, and the click that follows at
    // once must neither open nor remove a.
    uncover(1);
    put({"c", "a"});
    click(1);
    EXPECT_EQ(tapped, QList<int>()) << "it was meant for who has gone";
    EXPECT_EQ(removed, QStringList());
    tap(list->cellAt({0, 0}));
    EXPECT_EQ(tapped, QList{0});
}

TEST_F(ListActionsTest, TakeNoPressThatWasMeantForTheRowWhosePlaceTheyHaveTaken)
{
    uncover(1);
    // A change below leaves b and its action where they were, so presses are taken without a wait.
    put({"a", "b", "d"});
    EXPECT_TRUE(takesPresses()) << "they lie where they lay";
    // b moves from the second row to the third; a click there right away was aimed at what lay
    // there before.
    put({"c", "a", "b"});
    click(2);
    EXPECT_EQ(removed, QStringList());
    ASSERT_TRUE(waitFor([&] { return takesPresses(); }));
    // Moves the list down by 50, so that b's action, unchanged within the list, now lies at the
    // height that click(3) hits.
    place(list, [this] { return screen->rect().adjusted(0, 50, 0, 0); });
    click(3);
    EXPECT_EQ(removed, QStringList()) << "the list itself has moved";
    ASSERT_TRUE(waitFor([&] { return takesPresses(); }));
    click(3);
    EXPECT_EQ(removed, QStringList("b"));
}

TEST_F(ListActionsTest, AreLetGoOfWhereOneChangeFollowsTheOther)
{
    uncover(0);
    put({"b", "a", "c"});
    // a returns to the first row before the first move has settled. Its action is closed rather
    // than carried along a second time.
    put({"a", "b", "c"});
    EXPECT_EQ(list->cellAt({0, 0})->x(), 0);
    ASSERT_TRUE(waitFor([&] { return takesPresses(); }));
    put({"b", "a", "c"});
    // With nothing uncovered, a tap right after a change opens its row at once.
    click(0);
    EXPECT_EQ(tapped, QList{0});
}

TEST_F(ListViewTest, ARowThatIsUsedAgainForAnotherPlaceIsPressedNoMore)
{
    for (int page = 1; page <= 3; ++page) {
        QTest::mousePress(window->windowHandle(), Qt::LeftButton, {}, {100, 225});
        // A whole page further, row boundaries fall where they were, so the pointer is again in
        // the middle of a row, perhaps in the very cell that was pressed.
        list->scrollToOffset(page * list->height(), false);
        QTest::mouseRelease(window->windowHandle(), Qt::LeftButton, {}, {100, 225});
    }
    EXPECT_TRUE(tapped.isEmpty());
}

TEST_F(ListViewTest, ATappedActionIsNotTappedAgainWhileItsRowCloses)
{
    theme::setAnimated(true);
    int removed = 0;
    list->rowActions = [&](ListIndex) {
        return QList<ListView::RowAction>{{"删除", {}, [&](int, int) {
                                               ++removed;
                                               list->reload();
                                           }}};
    };
    drag(list, {250, 25}, {100, 25});
    ASSERT_TRUE(waitFor([&] { return list->cellAt({0, 0})->x() == -72; }));
    // The first click runs the action, whose reload closes the row slowly. The second meets the
    // row on its way back and must neither run the action again nor open the row.
    for (int click = 0; click < 2; ++click)
        QTest::mouseClick(window->windowHandle(), Qt::LeftButton, {}, {310, 25});
    EXPECT_EQ(removed, 1);
    EXPECT_EQ(tapped, QList<int>());
    theme::setAnimated(false);
}

TEST_F(ListViewTest, TheKeysLeadToARow)
{
    QStringList removed;
    list->rowActions = [&](ListIndex) {
        return QList<ListView::RowAction>{{"remove", {}, [&](int, int row) {
                                               removed += QString::number(row);
                                               // The count has to be right before the list is told,
                                               // since it may ask for it at once.
                                               --rows;
                                               list->removeRows({0, row});
                                           }}};
    };
    const auto press = [](std::initializer_list<int> keys) {
        for (const int key : keys)
            pressKey(key);
    };
    // Return does nothing before Tab has set the mark on row 0. Down and Space open 1, End leads
    // to 9999, PageUp goes back 11 rows, one less than fit, to 9988, and Up at row 0 stays there.
    press({Qt::Key_Return, Qt::Key_Tab, Qt::Key_Return, Qt::Key_Down, Qt::Key_Space, Qt::Key_End, Qt::Key_Return,
           Qt::Key_PageUp, Qt::Key_Return, Qt::Key_Home, Qt::Key_Up, Qt::Key_Return});
    EXPECT_EQ(tapped, (QList{0, 1, 9999, 9988, 0}));

    // Delete leads to the action of row 1 and Escape back, so Space opens the row. The second
    // Delete and Return remove it, and the last Return opens the row that has moved up into its
    // place.
    press(
        {Qt::Key_Down, Qt::Key_Delete, Qt::Key_Escape, Qt::Key_Space, Qt::Key_Delete, Qt::Key_Return, Qt::Key_Return});
    EXPECT_EQ(removed, QStringList("1"));
    EXPECT_EQ(tapped, (QList{0, 1, 9999, 9988, 0, 1, 1})) << "the keys are the list's again";
    rows += 5;
    // Five rows come in above the mark on row 1, which makes it row 6.
    list->insertRows({0, 0}, 5);
    press({Qt::Key_Return});
    EXPECT_EQ(tapped.last(), 6) << "the mark stays with its row";
    savePicture(*window, "list-mark");
}

TEST_F(ListViewTest, TheKeysShowAllOfWhatIsTallerThanTheList)
{
    auto *header = new QWidget(list);
    header->resize(320, 1500);
    list->setHeader(header);
    rows = 3;
    list->rowHeight = [](int row) { return row == 1 ? 1500 : 50; };
    list->reload();
    pressKey(Qt::Key_Tab);
    pressKey(Qt::Key_Return);
    // Header and rows are 3100 high, so the last offset is 2500.
    for (const auto [key, end] : {std::pair{Qt::Key_Up, 0},
                                  {Qt::Key_Down, list->lastOffset()},
                                  {Qt::Key_PageUp, 0},
                                  {Qt::Key_PageDown, list->lastOffset()}}) {
        // Far more presses than the way needs; the surplus must leave the list at its end.
        for (int times = 100; times > 0; --times) {
            const int before = list->offset();
            pressKey(key);
            // Less than a whole view at a time, so no part is skipped.
            EXPECT_LT(std::abs(list->offset() - before), list->height());
        }
        EXPECT_EQ(list->offset(), end) << key;
        // At the upper end the marked row lies below the 1500 of header and out of sight, so
        // Return opens nothing; at the lower end row 2 is in view. That gives one 2 for each way
        // down.
        pressKey(Qt::Key_Return);
    }
    EXPECT_EQ(tapped, (QList{0, 2, 2})) << "only what is seen";
}

TEST_F(ListViewTest, ThePageKeysPassNothingUnseen)
{
    rows = 60;
    // Rows 20 and 45 are each more than two views high, so a page that went from row to row would
    // jump over part of them.
    list->rowHeight = [](int row) { return row % 25 == 20 ? 1500 : 50; };
    list->reload();
    pressKey(Qt::Key_Tab);
    for (const auto [key, end] : {std::pair{Qt::Key_PageDown, list->lastOffset()}, {Qt::Key_PageUp, 0}}) {
        for (int times = 20; times > 0; --times) {
            const int before = list->offset();
            pressKey(key);
            EXPECT_LE(std::abs(list->offset() - before), list->height());
        }
        EXPECT_EQ(list->offset(), end);
    }
}

TEST_F(ListViewTest, TheKeysShowAgainWhatTheWheelHasHiddenBesideTheMark)
{
    // Header and footer are set up alike, through a pointer to the function that takes each.
    for (const auto set : {&ListView::setHeader, &ListView::setFooter}) {
        auto *end = new QWidget(list);
        end->resize(320, 60);
        (list->*set)(end);
    }
    pressKey(Qt::Key_Tab);
    // Hides 50 of the header's 60, while the marked first row stays in view. Up finds no row above
    // it and must bring the header back instead; the footer is tried the same way.
    list->scrollToOffset(50, false);
    pressKey(Qt::Key_Up);
    EXPECT_EQ(list->offset(), 0);
    pressKey(Qt::Key_End);
    list->scrollToOffset(list->lastOffset() - 50, false);
    pressKey(Qt::Key_Down);
    EXPECT_EQ(list->offset(), list->lastOffset());
}

TEST_F(ListViewTest, TheTabKeyPassesTheHeaderBeforeTheRows)
{
    auto *header = new Button("header", filledButton, list);
    header->resize(320, 60);
    QObject::connect(header, &Button::clicked, header, [this] { tapped.append(-1); });
    list->setHeader(header);
    // The first Tab leads to the button in the header, noted as -1, the second into the rows.
    for (const int key : {Qt::Key_Tab, Qt::Key_Return, Qt::Key_Tab, Qt::Key_Return})
        pressKey(key);
    EXPECT_EQ(tapped, (QList{-1, 0}));
}

TEST_F(ListViewTest, TheMarkPassesOnWhenItsSectionGoes)
{
    QList<int> sections{1, 1, 1}, chosen;
    list->sectionCount = [] { return 3; };
    list->rowsIn = [&](int section) { return sections[section]; };
    list->tappedAt = [&](ListIndex index) { chosen += index.section; };
    list->reload();
    pressKey(Qt::Key_Tab);
    pressKey(Qt::Key_Down);
    // The mark stands in section 1. When that is emptied it passes to the next, 2; when that goes
    // too, nothing follows and it falls back to 0.
    for (const int gone : {1, 2}) {
        sections[gone] = 0;
        list->reload();
        pressKey(Qt::Key_Return);
    }
    EXPECT_EQ(chosen, (QList{2, 0}));
}

TEST_F(ListViewTest, KeepsItsPlaceWhenTheRowsChange)
{
    list->scrollTo({0, 5000}, false);
    EXPECT_EQ(list->offset(), 5000 * 50);
    rows = 6000;
    list->reload();
    // Row 5000 still exists among 6000, so the list stays there.
    EXPECT_EQ(list->offset(), 5000 * 50);
    rows = 20;
    list->reload();
    // Twenty rows are 1000 high, so the old offset is cut down to the last possible one, 400.
    EXPECT_EQ(list->offset(), 20 * 50 - 600);
    EXPECT_EQ(lastVisibleRow(), 19);
    rows = 0;
    auto *nothing = new Label("empty", {}, nullptr);
    list->setEmptyView(nothing);
    list->reload();
    EXPECT_TRUE(nothing->isVisible());
    EXPECT_FALSE(findText("row 19"));
}

TEST_F(ListViewTest, AsksForNoRowThatIsGone)
{
    list->scrollToEnd(false);
    // No reload follows: scrolling alone must notice that the count has dropped.
    rows = 2;
    list->scrollToOffset(0, false);
    EXPECT_TRUE(findText("row 1"));
    EXPECT_FALSE(findText("row 2"));
}

TEST_F(ListViewTest, PullingDownRefreshesOnce)
{
    int pulls = 0;
    list->pulled = [&] { ++pulls; };
    // A pull of 50 is too short to refresh.
    drag(list, {100, 100}, {100, 150});
    EXPECT_EQ(pulls, 0);
    drag(list, {100, 100}, {100, 400});
    // A second pull while the first refresh is still running must not ask again; endRefresh()
    // makes the next one count.
    drag(list, {100, 100}, {100, 400});
    EXPECT_EQ(pulls, 1);
    savePicture(*window, "list-refreshing");
    list->endRefresh();
    ASSERT_TRUE(waitFor([&] { return list->offset() == 0; }));
    drag(list, {100, 100}, {100, 400});
    EXPECT_EQ(pulls, 2);
}

TEST_F(ListViewTest, ReachingTheEndLoadsMoreUntilThereIsNone)
{
    int loads = 0;
    rows = 20;
    list->endReached = [&] { ++loads; };
    list->reload();
    EXPECT_EQ(loads, 0);
    fling(list, {100, 500}, {100, 50});
    ASSERT_TRUE(waitFor([&] { return loads > 0; }));
    EXPECT_FALSE(waitFor([&] { return loads > 1; }, 600)); // nor while it springs back
    // More rows arrive and endLoading() reports it; from then on reaching the end asks again.
    rows = 40;
    list->reload();
    list->endLoading();
    list->scrollToEnd(false);
    EXPECT_EQ(loads, 2);
    list->failLoading();
    EXPECT_TRUE(findText("加载失败，请稍后再试"));
    // After a failure, leaving the end and coming back tries once more.
    list->scrollToOffset(0, false);
    list->scrollToEnd(false);
    EXPECT_EQ(loads, 3);
    // False says that nothing is left, so coming back to the end asks no more.
    list->endLoading(false);
    list->scrollToOffset(0, false);
    list->scrollToEnd(false);
    EXPECT_EQ(loads, 3);
    EXPECT_TRUE(findText("没有更多了"));
}

TEST_F(ListViewTest, AShortListLoadsMoreOnlyWhenItIsPulledUp)
{
    int loads = 0;
    rows = 3;
    list->pulled = [this] { list->endRefresh(); };
    list->endReached = [&] { ++loads; };
    list->reload();
    // Three rows leave the end in view from the start. Neither that nor a pull down may load more;
    // a pull up does.
    drag(list, {100, 100}, {100, 300});
    EXPECT_FALSE(waitFor([&] { return loads > 0; }, 600));
    drag(list, {100, 300}, {100, 100});
    EXPECT_EQ(loads, 1);
}

TEST_F(ListViewTest, SectionsHaveTitlesThatStayAndLettersThatLeadToThem)
{
    list->sectionCount = [] { return 27; };
    list->rowsIn = [](int section) { return section == 0 ? 2 : 5; };
    // '@' stands just before 'A', so sections 1 to 26 are called A to Z; section 0 has no title.
    list->sectionTitle = [](int section) { return section == 0 ? QString() : QString(QChar('@' + section)); };
    list->indexLetters = [] {
        // The empty entry is for section 0 and keeps the place in this list equal to the section
        // number.
        QStringList letters{""};
        for (char letter = 'A'; letter <= 'Z'; ++letter)
            letters += QString(letter);
        return letters;
    };
    list->reload();
    // 26 letters of 16 points stand in the middle of the view; the second is B.
    drag(list, {310, 300}, {310, (600 - 26 * 16) / 2 + 36});
    // The letters begin at 92, and 36 further down is the third, C, which is section 3.
    EXPECT_EQ(list->indexAt({10, 30}), (ListView::Index{3, 0}));
    QTest::mouseClick(window->windowHandle(), Qt::LeftButton, {}, {310, (600 - 26 * 16) / 2 + 20});
    QWidget *title = findText("B", list);
    ASSERT_TRUE(title);
    EXPECT_EQ(title->y(), 0);
    list->scrollToOffset(list->offset() + 100, false);
    EXPECT_EQ(title->y(), 0);
    // 100 further are two rows of section 2, while its title stays at the top.
    EXPECT_EQ(list->indexAt({10, 30}), (ListView::Index{2, 2}));
    bool isDeleted = false;
    list->rowActions = [&](ListView::Index) {
        return QList<ListView::RowAction>{{"删除", {}, [&](int, int) { isDeleted = true; }}};
    };
    EXPECT_FALSE(list->indexAt({10, 10})) << "below the title lies a row that nobody sees";
    tap(title);
    drag(list, {250, 10}, {100, 10});
    EXPECT_TRUE(tapped.isEmpty() && !findText("删除"));
    list->scrollTo({3, 1}, false);
    // The row comes to lie just below the title that stays, not underneath it.
    EXPECT_EQ(list->cellAt({3, 1})->mapTo(list, QPoint()).y(), findText("C", list)->height());

    drag(list, {250, 325}, {100, 325});
    ASSERT_TRUE(waitFor([&] { return findText("删除")->geometry().right() == list->width() - 1; }));
    // indexAt() finds no row at this point, yet the click must reach the action that lies there.
    EXPECT_FALSE(list->indexAt({310, 325}));
    QTest::mouseClick(window->windowHandle(), Qt::LeftButton, {}, {310, 325});
    EXPECT_TRUE(isDeleted) << "it reaches the edge, where the letters were";
}

TEST_F(ListViewTest, CardsStandSideBySide)
{
    rows = 5;
    list->columns = 2;
    list->reload();
    // Five cards in two columns take three lines of 50.
    EXPECT_EQ(list->contentLength(), 150);
    // Each column is 160 wide, so the point is in the right one of the second line: 2 + 1 = 3.
    EXPECT_EQ(list->indexAt({200, 60}), (ListView::Index{0, 3}));
    tapText("row 3");
    EXPECT_EQ(tapped, QList{3});
    // An odd count leaves the last card alone in its line, with 9999 at the end of the line
    // before.
    rows = 10001;
    list->reload();
    list->scrollToEnd(false);
    EXPECT_TRUE(findText("row 10000") && findText("row 9999"));
}

TEST_F(ListViewTest, TheKeysLoadMoreFromTheLeftColumnToo)
{
    int loads = 0;
    list->columns = 2;
    list->endReached = [&] { ++loads; };
    pressKey(Qt::Key_Tab);
    for (const int count : {10, 40}) { // shorter and longer than the view
        rows = count;
        list->reload();
        list->endLoading();
        pressKey(Qt::Key_Home);
        // Set back after Home, so that just the loads on the way down are counted.
        loads = 0;
        // One Down less than there are lines leads to the last line in the left column, which
        // holds the last but one card and must still load more.
        for (int line = 1; line < count / 2; ++line)
            pressKey(Qt::Key_Down);
        EXPECT_EQ(loads, 1) << count;
    }
}

TEST_F(ListViewTest, ASwipeOffersTheActionsOfItsRow)
{
    QList<int> deleted;
    // The first row offers nothing, so a swipe on it uncovers nothing.
    list->rowActions = [&](ListView::Index at) {
        return at.row == 0 ? QList<ListView::RowAction>()
                           : QList<ListView::RowAction>{{"删除", {}, [&](int, int row) { deleted.append(row); }}};
    };
    drag(list, {250, 25}, {100, 25});
    EXPECT_FALSE(findText("删除"));
    drag(list, {250, 125}, {100, 125});
    ASSERT_TRUE(findText("删除"));
    // Waits until the action is what lies on top at that point, no longer covered by its row.
    EXPECT_TRUE(waitFor([] { return findText("删除")->parentWidget()->childAt(310, 20) == findText("删除"); }));
    // A touch elsewhere only puts the actions away.
    tapped.clear();
    tapText("row 5");
    EXPECT_TRUE(tapped.isEmpty());
    drag(list, {250, 175}, {100, 175});
    ASSERT_TRUE(waitFor([&] { return list->cellAt({0, 3})->x() == -72; }));
    QTest::mouseClick(window->windowHandle(), Qt::LeftButton, {}, {310, 175});
    EXPECT_EQ(deleted, QList{3});
}

TEST_F(ListViewTest, WhatIsSeenStaysInPlaceWhenRowsChange)
{
    QList<int> items(100);
    std::iota(items.begin(), items.end(), 0);
    int tall = -1;
    auto *chat = new ListView(screen);
    chat->rowCount = [&] { return int(items.size()); };
    // Heights of 40, 50 and 60 take turns, so a place worked out from a wrong row or an average
    // would not match.
    chat->rowHeight = [&](int row) { return items[row] == tall ? 200 : 40 + std::abs(items[row]) % 3 * 10; };
    chat->showRows<ListCell>([&](int row, ListCell &cell) { cell.setTitle(QString("item %1").arg(items[row])); });
    place(chat, [this] { return screen->rect(); });
    chat->reload();
    chat->show();
    // The y of an item's label in the list, or -1000 when it is not shown. The search is kept to
    // this list, as the fixture's own lies on the same screen.
    const auto placeOf = [&](int item) {
        const QWidget *label = findText(QString("item %1").arg(item), chat);
        return label ? label->mapTo(chat, QPoint()).y() : -1000;
    };

    const int first = placeOf(0);
    items = QList{-2, -1} + items;
    chat->insertRows({0, 0}, 2);
    EXPECT_EQ(placeOf(0), first) << "older rows come in above the very first";

    // Two items were put in front, so row 52 is item 50; item 53 lies three rows further down.
    chat->scrollTo({0, 52}, false);
    const int seen = placeOf(53);
    ASSERT_GT(seen, 0);
    tall = 10;
    // Row 12 is item 10, far above the view, which has just become 200 high.
    chat->reloadRow({0, 12});
    EXPECT_EQ(placeOf(53), seen) << "a row above has grown";
    // Rows 40 to 52 are items 38 to 50; the last of them was the first in view.
    items.remove(40, 13);
    chat->removeRows({0, 40}, 13);
    EXPECT_EQ(placeOf(53), seen) << "rows have gone, the first seen among them";
    EXPECT_EQ(placeOf(50), -1000);

    QWindow *handle = window->windowHandle();
    QTest::mousePress(handle, Qt::LeftButton, {}, {100, 100});
    QTest::mouseMove(handle, {100, 150});
    items = QList{-4, -3} + items;
    // Rows come in above in the middle of a drag. The finger moves 60 in all, and what it holds
    // must have moved by just that.
    chat->insertRows({0, 0}, 2);
    QTest::mouseMove(handle, {100, 160});
    EXPECT_EQ(placeOf(53), seen + 60) << "under a finger";
    // The wait of 150 ms before the release lets the finger come to rest, so that the list does
    // not fly on.
    QTest::mouseRelease(handle, Qt::LeftButton, {}, {100, 160}, 150);
    // Its callbacks refer to variables of this test, which end before the fixture's screen does.
    delete chat;
}

}
