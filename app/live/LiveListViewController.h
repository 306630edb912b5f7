#pragma once

#include "app/live/LiveCollectionViewCell.h"
#include "platform/ui/screens/ViewController.h"

class PagedList;
class XGDropListView;

/// The public classes: on the air, replayed and announced, by the kind of examination.
class LiveListViewController : public ViewController
{
    Q_OBJECT

public:
    LiveListViewController();

    void viewDidLoad() override;
    void viewWillAppear() override;

    /// Turns the loaded list into the way to publishing, which no screen offers: the program's option --publish does.
    void zhibo();
    void publishLive();

private:
    void addList();
    void setFilterTitle(const QString &title);
    void navigtionBarRightDidTap();
    void open(const QVariantMap &item);
    void play(const QString &address, const QVariantMap &item);

    LiveState selectTag = LiveState::living;
    QString selectSubjectID = "0";
    PagedList *list = nullptr;
    QPointer<XGDropListView> xgDropListView;
};
