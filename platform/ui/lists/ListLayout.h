#pragma once

#include <vector>

/// A row of a list, by its section and its number in it.
struct ListIndex {
    int section = 0;
    int row = 0;

    auto operator<=>(const ListIndex &) const = default;
};

/// Where everything in a list stands: section titles (row -1) and rows, from the top on.
class ListLayout
{
public:
    struct Place {
        ListIndex index;
        int top = 0;
        int height = 0;
        int column = 0;
    };

    void clear(int start);

    /// Below the last place; in a column after the first, beside it.
    void add(ListIndex index, int height, int column = 0);

    int end() const { return bottom; }
    int rowCount() const { return rows; }
    const std::vector<Place> &places() const { return all; }

    /// The first place that reaches below a height, and the number of a row's place; -1 when there is none.
    int firstBelow(int y) const;
    int find(ListIndex index) const;

private:
    std::vector<Place> all;
    int bottom = 0;
    int rows = 0;
};
