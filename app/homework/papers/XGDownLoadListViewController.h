#pragma once

#include "app/homework/papers/PaperDownload.h"
#include "platform/ui/screens/ViewController.h"

class ListView;

/// The papers that the student has downloaded, the newest first. A tap opens one, a swipe takes it off the list.
class XGDownLoadListViewController : public ViewController
{
    Q_OBJECT

public:
    void viewDidLoad() override;

private:
    void headerRefreshing();
    void footerRefreshing();
    void showFirst(qsizetype count);
    void open(const XGFileModel &file);
    void remove(int row);

    DownloadedPapers scheme;
    ListView *list = nullptr;
    QList<XGFileModel> resultList;
};
