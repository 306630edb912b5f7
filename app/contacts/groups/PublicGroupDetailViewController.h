#pragma once

#include "messaging/people/CPGroup.h"
#include "platform/ui/screens/ViewController.h"

class MenuList;

/// One public group, with the button that joins it or asks its owner to be let in.
class PublicGroupDetailViewController : public ViewController
{
    Q_OBJECT

public:
    explicit PublicGroupDetailViewController(const QString &groupId) : groupId(groupId) {}

    void viewDidLoad() override;

private:
    void fetchGroupInfo();
    void reloadSubviewsInfo();
    void joinAction();
    void joinGroup();
    void applyJoinGroup(const QString &message);

    const QString groupId;
    /// Null until it is fetched.
    CPGroupPtr group;
    MenuList *list = nullptr;
};
