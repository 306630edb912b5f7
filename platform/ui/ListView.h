#pragma once

#include <QAbstractScrollArea>

#include <functional>

/// A long list that builds only the rows in view: a handful of row widgets is filled anew as they scroll in.
/// Rows may stand in sections, have heights of their own, and be swiped for actions.
class ListView : public QAbstractScrollArea
{
    Q_OBJECT

public:
    struct Index {
        int section = 0;
        int row = 0;
    };

    struct RowAction {
        QString title;
        QColor colour;
        std::function<void(int section, int row)> tapped;
    };

    explicit ListView(QWidget *parent = nullptr);

    // One section: set rowCount, rowHeight, showRows and tapped. Several: the forms with a section.
    std::function<int()> rowCount;
    std::function<int(int row)> rowHeight;
    std::function<void(int row)> tapped;

    std::function<int()> sectionCount;
    std::function<int(int section)> rowsIn;
    std::function<QString(int section)> sectionTitle;
    std::function<int(Index)> heightAt;
    std::function<void(Index)> tappedAt;

    /// The letters beside the list; each stands for the section with the same number.
    std::function<QStringList()> indexLetters;
    std::function<QList<RowAction>(Index)> rowActions;

    /// Pulling the list down past its start, or reaching its end. endRefresh() and endLoading() stop the spinners.
    std::function<void()> pulled;
    std::function<void()> endReached;
    void endRefresh();
    void endLoading(bool more = true);

    /// Says which widget shows a row and how it is filled: list->showRows<Cell>([](int row, Cell &cell) { … });
    template <typename Cell, typename Fill>
    void showRows(Fill fill);

    /// Views above the first and below the last row that scroll with them.
    void setHeader(QWidget *view);
    void setFooter(QWidget *view);

    /// Shown instead of an empty list.
    void setEmptyView(QWidget *view);

    void reload();
    void reloadRow(Index index);
    void scrollTo(Index index, bool animated = true);
};
