#pragma once

#include "app/contacts/people/IndexedSections.h"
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
    void sortDataArray(const QStringList &usernames);
    void unblock(const QString &username);

    IndexedSections<QString> dataSource;
    ListView *list = nullptr;
};
