#pragma once

#include "platform/ui/screens/ViewController.h"

class ChatListViewController;
class SegmentedControl;
enum class CPMessageType;

/// The root of the message tab: the conversations or the contacts. From its making on, seen or not, it opens the chat
/// of a tapped notification and takes away the chats of friends who are gone.
class MainViewController : public ViewController
{
    Q_OBJECT

public:
    MainViewController();

    void viewDidLoad() override;
    void viewWillAppear() override;

private:
    QWidget *makeTitleView();
    void showSegment(int index);
    void didReceiveLocalNotification(const QString &chatter, CPMessageType type);
    void removeBuddies(const QStringList &usernames);

    ChatListViewController *const chatListVC;
    ViewController *contactsVC = nullptr; // made when first shown
    SegmentedControl *segment = nullptr;
};
