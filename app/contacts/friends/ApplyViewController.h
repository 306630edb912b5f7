#pragma once

#include "app/session/ApplyEntity.h"
#include "platform/ui/lists/ListView.h"
#include "platform/ui/screens/ViewController.h"

/// Shows the requests that FriendRequests holds, and answers or deletes them. What the servers make of that reaches the
/// list and its badges also when the student has left the screen by then.
class ApplyViewController : public ViewController
{
    Q_OBJECT

public:
    void viewDidLoad() override;
    void viewWillAppear() override { loadDataSourceFromLocalDB(); }

private:
    void loadDataSourceFromLocalDB();
    void showRequests();
    QList<ListView::RowAction> actionsFor(const ApplyEntity &request);

    void agreeorrefuse(const ApplyEntity &request, ApplyEntity::Answer answer);

    QList<ApplyEntity> dataSource;
    ListView *list = nullptr;
};
