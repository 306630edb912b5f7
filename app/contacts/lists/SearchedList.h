#pragma once

#include "app/common/search/CPSearchBar.h"
#include "app/common/views/BaseTableViewCell.h"
#include "platform/ui/lists/ListView.h"

/// A list of people or groups that fills its screen below the search bar.
class SearchedList : public ListView
{
public:
    /// So many points at the screen's bottom are left free.
    explicit SearchedList(QWidget *screen, int below = 0);

    /// A sentence after the last row, for a list that has only its fixed rows. The empty one takes it away.
    void setNote(const QString &note);

    CPSearchBar *const searchBar;
};
