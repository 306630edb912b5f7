#pragma once

#include "platform/ui/Theme.h"
#include "platform/ui/lists/ListLayout.h"
#include "platform/ui/scrolling/Scroller.h"

#include <QPointer>

#include <functional>
#include <optional>
#include <type_traits>

class ListLetters;
class ListMark;
class ListRow;
class ListSwipe;
class Label;
class Spinner;

/// A long list that builds only the rows in view: a handful of row widgets is filled anew as they scroll in.
/// Rows may stand in sections, have heights of their own, and be swiped for actions.
///
/// It asks its questions when reload() is called, and what a row shows each time that the row comes into view.
/// For the Tab key it is one stop: the arrows lead to a row, Space or Return taps it, and Delete uncovers its actions.
class ListView : public Scroller
{
    Q_OBJECT

public:
    using Index = ListIndex;

    struct RowAction {
        QString title;
        QColor colour;
        std::function<void(int section, int row)> tapped;
    };

    struct Look {
        QColor ground = theme::white;
        QColor row = theme::white;
        bool lines = true;      // between the rows
        bool highlights = true; // a row under a finger
    };

    explicit ListView(QWidget *parent = nullptr);
    ~ListView() override;

    // One section: set rowCount, rowHeight, showRows and tapped. Several: the forms with a section.
    std::function<int()> rowCount;
    std::function<int(int row)> rowHeight;
    std::function<void(int row)> tapped;

    std::function<int()> sectionCount;
    std::function<int(int section)> rowsIn;
    std::function<int(Index)> heightAt;
    std::function<void(Index)> tappedAt;

    /// How many rows stand side by side, as cards do. Rows in one line have the same height.
    int columns = 1;

    /// A titled section has a header that stays in view; a height without a title is a gap between groups.
    std::function<QString(int section)> sectionTitle;
    std::function<int(int section)> sectionHeight;

    /// The letters beside the list; each stands for the section with the same number. Empty ones are not shown.
    std::function<QStringList()> indexLetters;
    std::function<QList<RowAction>(Index)> rowActions;

    /// Pulling the list down past its start, or reaching its end. endRefresh() and endLoading() stop the spinners.
    std::function<void()> pulled;
    std::function<void()> endReached;
    void endRefresh();
    void endLoading(bool more = true);

    /// Loading has failed: the list's end says so, and reaching it again is another try.
    void failLoading();

    /// Says which widget shows a row and how it is filled: list->showRows<Cell>([](int row, Cell &cell) { … });
    /// A list with several kinds of rows calls it once for each kind, and kindAt says which of them a row is.
    template <typename Cell, typename Fill>
    void showRows(Fill fill)
    {
        kinds.push_back({[](QWidget *row) -> QWidget * { return new Cell(row); },
                         [fill](Index index, QWidget &cell) {
                             if constexpr (std::is_invocable_v<Fill, int, Cell &>)
                                 fill(index.row, static_cast<Cell &>(cell));
                             else
                                 fill(index, static_cast<Cell &>(cell));
                         }});
    }
    std::function<int(Index)> kindAt;

    /// What a row stands for, whatever its number: a press outlives a reload where the same is still under the finger,
    /// and so do the actions of a row. Unset: they never do. Every list needs it that is reloaded by itself, and not by
    /// a tap.
    std::function<QString(Index)> idOf;

    /// Views above the first and below the last row that scroll with them. Their height is their own.
    void setHeader(QWidget *view);
    void setFooter(QWidget *view);

    /// Shown instead of an empty list.
    void setEmptyView(QWidget *view);
    void setLook(const Look &look);

    void reload();

    /// For rows that the owner has just changed, added or taken away within a section. What is seen stays in place,
    /// also under a finger: older messages may come in above it.
    void reloadRow(Index index);
    void insertRows(Index first, int count = 1);
    void removeRows(Index first, int count = 1);

    void scrollTo(Index index, bool animated = true);
    void scrollToEnd(bool animated = true);

    /// The row that is seen at a point of the view, where neither a title nor its own actions cover it.
    std::optional<Index> indexAt(QPoint at) const;
    /// The widget that shows a row; nothing when it is out of view.
    QWidget *cellAt(Index index) const;
    /// The row that stands for something since the last reload.
    std::optional<Index> indexOf(const QString &id) const;
    /// For a widget that goes along with what it shows; false when that is out of view.
    bool moveRow(ListRow &row, Index to);
    /// Where a row of the list begins in its content.
    int topOf(Index index) const { return layout.places()[layout.find(index)].top; }

    bool eventFilter(QObject *view, QEvent *event) override;
    QVariant inputMethodQuery(Qt::InputMethodQuery query) const override;

protected:
    void arrange() override;
    void focusInEvent(QFocusEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;

private:
    enum class Loading { Idle, Running, Finished, Failed };

    struct Kind {
        std::function<QWidget *(QWidget *row)> make;
        std::function<void(Index, QWidget &cell)> fill;
    };

    int rowsOf(int section) const;
    int heightOf(Index index) const;
    void measure();
    void layOut();
    void fitLength(const ListLayout::Place *staying = nullptr);
    void replaceRows(Index first, int removed, int added);
    bool isInView(const ListLayout::Place &place) const;
    void arrangeRows();
    void arrangeTitles();
    void arrangeEnds();
    ListRow *rowFor(int place);
    void fill(ListRow &row);
    void refill(ListRow &row);
    void tap(Index index);

    void beginRefresh();
    void reachEnd();
    void loadMore();
    void showEnd(Loading state);

    std::vector<Kind> kinds;
    Look look;
    ListLayout layout;
    std::vector<ListRow *> rows; // those in view are filled, the others wait for use
    std::vector<Label *> titles;
    QPointer<QWidget> header;
    QPointer<QWidget> footer;
    QPointer<QWidget> emptyView;
    ListSwipe *swipe;
    ListLetters *letters;
    ListMark *mark;
    Spinner *refreshing;
    Spinner *loading;
    Label *endNote;
    Loading loadState = Loading::Idle;
    bool isRefreshing = false;
    bool endSeen = false;
};
