#pragma once

#include "platform/ui/screens/ViewController.h"

class ListView;

/// The messages that the service has pushed to this device. A tap on one marks it as read and opens its page.
class CFJpushListViewController : public ViewController
{
    Q_OBJECT

public:
    void viewDidLoad() override;

    /// Coming back from a page, the student finds it marked as read.
    void viewWillAppear() override;

private:
    void load(int page);
    void take(int page, const QVariantList &rows);
    void showEmpty(const QString &reason);
    void open(int row);

    ListView *list = nullptr;
    QVariantList dataSource;
    int pageNum = 0; // the last one that the list has
};
