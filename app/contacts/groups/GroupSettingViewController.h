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
    /// What the student has touched, and so wants to have whatever the servers have.
    struct Choice {
        std::optional<bool> isPushOn = {}, isBlockOn = {};

        bool operator==(const Choice &) const = default;
        bool save(const QString &groupId) const;
        /// The last one that is being saved, for who comes back meanwhile; else nothing is touched.
        static std::shared_ptr<Choice> onItsWay(const CPGroup &group);
    };

    void showRows();
    void saveAction();

    const CPGroupPtr group;
    const bool isOwner;
    Choice choice;
    MenuList *list = nullptr;
};
