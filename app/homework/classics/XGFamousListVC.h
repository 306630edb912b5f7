#pragma once

#include "app/homework/classics/Book.h"
#include "platform/ui/screens/ViewController.h"

class ListView;
class Reply;

/// The classic books of the service, to read at once or to download.
class XGFamousListVC : public ViewController
{
    Q_OBJECT

public:
    void viewDidLoad() override;

private:
    void take(const Reply &reply);
    void downLoad(int row);
    void showProgress(int row, std::optional<int> percent);

    ListView *list = nullptr;
    QList<Book> resultList;
    QHash<int, std::optional<int>> percents; // of the downloads that run, by row
};
