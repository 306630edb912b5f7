#pragma once

#include "app/live/LiveCollectionViewCell.h"
#include "platform/ui/screens/ViewController.h"

class ListView;
class Reply;
class XGDropListView;
class XGNoDataView;

/// The public classes: on the air, replayed and announced, by the kind of examination.
class LiveListViewController : public ViewController
{
    Q_OBJECT

public:
    LiveListViewController();

    void viewDidLoad() override;

    /// Turns the loaded list into the way to publishing, which no screen offers: the program's option --publish does.
    void zhibo();
    void publishLive();

private:
    void addList();
    void setFilterTitle(const QString &title);
    void navigtionBarRightDidTap();
    void loadAfresh();
    void load(int page, bool isFreshing);
    void take(const Reply &reply, int page, bool isFreshing);
    void open(const QVariantMap &item);
    void play(const QString &address, const QVariantMap &item);

    LiveState selectTag = LiveState::living;
    QString selectSubjectID = "0";
    int pageNum = 1; // the last that has come
    int loads = 0;   // only the latest one's reply counts
    QVariantList resultList;
    ListView *list = nullptr;
    XGNoDataView *noDataView = nullptr;
    QPointer<XGDropListView> xgDropListView;
};
