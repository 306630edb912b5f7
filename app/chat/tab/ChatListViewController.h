#pragma once

#include "app/chat/tab/ConversationSummary.h"
#include "app/session/ChatOpening.h"
#include "platform/ui/screens/ViewController.h"

#include <QTimer>

class ListView;
template <typename Item>
class CPSearchDisplayController;

/// The student's conversations, newest first: to open, search and delete. It follows the engine while it is seen.
class ChatListViewController : public ViewController
{
    Q_OBJECT

public:
    using ViewController::ViewController;

    void viewDidLoad() override;
    void viewWillAppear() override;

    void refreshDataSource();
    /// What the chat screen is told of a conversation.
    static ChatOpening openingOf(const QString &chatter, CPMessageType type);

private:
    void setupList();
    void followEngine();
    void showNetworkState();
    void removeEmptyConversationsFromDB();
    void open(const ConversationSummary &summary);
    void remove(const ConversationId &chatter);

    QList<ConversationSummary> dataSource;
    QTimer refreshing; // one refresh for many events
    ListView *tableView = nullptr;
    CPSearchDisplayController<ConversationSummary> *searchController = nullptr;
    QWidget *networkStateView = nullptr;
    bool isTidied = false;
};
