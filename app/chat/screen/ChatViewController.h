#pragma once

#include "app/chat/rows/Router.h"
#include "app/session/ChatOpening.h"
#include "messaging/base/ConversationId.h"
#include "platform/ui/screens/ViewController.h"

class ChatComposer;
class ChatHistory;
class ChatTable;
class DXMessageToolBar;
class MessageOpener;

/// The one chat screen: with another student, in a group or in a chat room. ChatHistory fills its table, ChatComposer
/// serves its input bar and MessageOpener the taps in its rows. It closes when its account or its group is lost.
class ChatViewController : public ViewController, public RouterResponder
{
    Q_OBJECT

public:
    explicit ChatViewController(const ChatOpening &opening);

    /// Has the thread that measures rows open its fonts, which would else keep the first chat waiting.
    static void prepare();

    void viewDidLoad() override;
    void viewWillAppear() override;
    void viewDidAppear() override;
    void viewWillDisappear() override;
    void viewRemoved() override;
    void routerEventWithName(const RouterEvent &event) override;

    QString chatter() const { return opening.chatter; }
    ConversationId conversationId() const { return {opening.chatter.toLower(), opening.conversationType}; }
    bool isChatGroup() const { return opening.conversationType != CPMessageType::Chat; }

    /// Takes away the camera, the choice of a picture or a viewer, when a notification leads to a chat.
    void hideImagePicker();

private:
    void takeKeyboard();
    void setUpBar();
    void offerLogin();
    void observeAccount();
    void beginAnew();
    void observeGroup();
    void showMenu(const MessageModelPtr &model);
    void askToRemoveAllMessages();
    void showRoomContact();
    void showHintAboveBar(const QString &hint);
    void leaveStack(bool animated);

    const ChatOpening opening;
    ChatTable *tableView = nullptr;
    DXMessageToolBar *chatToolBar = nullptr;
    ChatHistory *history = nullptr;
    ChatComposer *composer = nullptr;
    MessageOpener *opener = nullptr;
};
