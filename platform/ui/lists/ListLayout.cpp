/*
 * Stacks places downwards as they are added and finds them again by binary search, which needs
 * them added in rising order of index.
 */
#include "platform/ui/lists/ListLayout.h"

#include <algorithm>

void ListLayout::clear(int start)
{
    all.clear();
    bottom = start;
    rows = 0;
}

void ListLayout::add(ListIndex index, int height, int column)
{
    // Later columns leave the bottom alone, so their top matches the first column's only when
    // their heights are equal.
    if (column == 0)
        bottom += height;
    all.push_back({index, bottom - height, height, column});
    rows += index.row >= 0;
}

int ListLayout::firstBelow(int y) const
{
    const auto place =
        std::partition_point(all.begin(), all.end(), [y](const Place &each) { return each.top + each.height <= y; });
    return place == all.end() ? -1 : int(place - all.begin());
}

int ListLayout::find(ListIndex index) const
{
    const auto place =
        std::partition_point(all.begin(), all.end(), [index](const Place &each) { return each.index < index; });
    return place == all.end() || place->index != index ? -1 : int(place - all.begin());
}
