#pragma once

#include "app/homework/classics/Book.h"
#include "platform/ui/screens/ViewController.h"

class PagedList;

/// The classic books of the service, to read at once or to download.
class XGFamousListVC : public ViewController
{
    Q_OBJECT

public:
    void viewDidLoad() override;

    /// A copy that turned out to be unreadable can be downloaded anew.
    void viewWillAppear() override;

private:
    Book bookAt(int row) const;
    void downLoad(int row);
    void showProgress(int row, std::optional<int> percent);

    PagedList *list = nullptr;
    QHash<int, std::optional<int>> percents; // of the downloads that run, by row
};
