#pragma once

#include "platform/ui/screens/TabBarController.h"

class UnReadBubbleView;

/// The client's three tabs: home, messages, me. A dot on the message tab says that there are unread messages or friend
/// requests.
class CustomViewController : public TabBarController
{
    Q_OBJECT

public:
    explicit CustomViewController(QWidget *parent = nullptr);

    /// Brings the home tab forward and opens a page on it, with the tab bar away.
    void openAtHome(ViewController *page);

private:
    void showUnread();

    UnReadBubbleView *unreadView_message;
};
