#pragma once

#include "app/contacts/people/IndexedSections.h"
#include "messaging/base/Async.h"
#include "platform/ui/screens/ViewController.h"

class ListView;

/// Those whose messages the student does not get, under their initials. A swipe unblocks one.
class BlackListViewController : public ViewController
{
    Q_OBJECT

public:
    void viewDidLoad() override;

private:
    void reloadDataSource();
    void sortDataArray();
    void unblock(const QString &username);

    CPResult<QStringList> blocked;
    IndexedSections<QString> dataSource;
    ListView *list = nullptr;
};
