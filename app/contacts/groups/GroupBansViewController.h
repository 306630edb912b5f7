#pragma once

#include "messaging/people/CPGroup.h"
#include "platform/ui/screens/ViewController.h"

class HeadGrid;
class ListView;

/// Those whom a group's owner has blocked. A long press lets the owner unblock them, one by one.
class GroupBansViewController : public ViewController
{
    Q_OBJECT

public:
    explicit GroupBansViewController(CPGroupPtr group) : group(std::move(group)) {}

    void viewDidLoad() override;

private:
    void fetchGroupBans();
    void refreshScrollView();
    void unblock(const QString &username);

    const CPGroupPtr group;
    ListView *list = nullptr;
    HeadGrid *grid = nullptr;
};
