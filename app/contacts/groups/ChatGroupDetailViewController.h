#pragma once

#include "messaging/group/GroupEvents.h"
#include "platform/ui/screens/ViewController.h"

class HeadGrid;
class MenuList;

/// One of the student's groups: its members, and what the student may do with them and with the group. Only its owner
/// removes and blocks members and dissolves it; everybody else may leave.
class ChatGroupDetailViewController : public ViewController
{
    Q_OBJECT

public:
    explicit ChatGroupDetailViewController(const QString &groupId);

    void viewDidLoad() override;
    void viewWillAppear() override;

private:
    void fetchGroupInfo();
    void reloadDataSource();
    void showRows(bool isOwner);
    void refreshFooterView(bool isOwner);

    void addContact();
    void addOccupants(const QStringList &usernames);
    void deleteContactBegin(const QString &username);
    void didChangeMembers(const QString &failure);
    void clearAction();
    void endMembership(bool isOwner);

    const QString groupId;
    const CPGroupPtr chatGroup;
    /// When the screen was opened.
    const bool wasMember;
    /// Until then the student's role is not known, and the rows and buttons that depend on it are not there.
    bool isFetched = false;
    MenuList *list = nullptr;
    HeadGrid *grid = nullptr;
};
