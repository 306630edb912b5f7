#pragma once

#include "messaging/people/CPGroup.h"
#include "platform/ui/screens/ViewController.h"

class MenuList;

/// Whether a group's messages are announced, and for all but its owner whether they come at all. The owner's switch
/// acts at once; a member saves.
class GroupSettingViewController : public ViewController
{
    Q_OBJECT

public:
    explicit GroupSettingViewController(CPGroupPtr group);

    void viewDidLoad() override;

private:
    void showRows();
    void saveAction();

    const CPGroupPtr group;
    const bool isOwner;
    bool isPushOn;
    bool isBlockOn;
    MenuList *list = nullptr;
};
