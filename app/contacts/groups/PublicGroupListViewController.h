#pragma once

#include "app/contacts/lists/RoomListViewController.h"

/// The groups that anybody may join or apply to, page by page. One that is not loaded yet is found by its id.
class PublicGroupListViewController : public RoomListViewController
{
    Q_OBJECT

public:
    PublicGroupListViewController();

    void viewDidLoad() override { reloadDataSource(); }

private:
    void reloadDataSource();
    /// The empty cursor is the first page's.
    void fetchPage(const QString &from);
    void searchById(const QString &id);
    void open(const Room &group) override;

    QString cursor;
    /// Only the answer to the latest fetch counts.
    int fetches = 0;
};
