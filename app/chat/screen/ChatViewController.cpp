#include "app/chat/screen/ChatViewController.h"

#include "app/chat/input/DXMessageToolBar.h"
#include "app/chat/input/RecordButton.h"
#include "app/chat/input/XHMessageTextView.h"
#include "app/chat/rows/CPChatViewCell.h"
#include "app/chat/rows/MessageText.h"
#include "app/chat/screen/ChatComposer.h"
#include "app/chat/screen/ChatHistory.h"
#include "app/chat/screen/ChatroomStay.h"
#include "app/chat/screen/MessageMenu.h"
#include "app/chat/screen/MessageOpener.h"
#include "app/session/Destinations.h"
#include "app/session/People.h"
#include "app/session/Session.h"
#include "messaging/Chirpa.h"
#include "platform/base/Texts.h"
#include "platform/ui/Touch.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/NavigationController.h"

#include <QClipboard>
#include <QGuiApplication>

ChatViewController::ChatViewController(const ChatOpening &opening) : opening(opening)
{
    setHidesTabBar(true);
    setTitle(opening.title);
    setBackground(ChatTable::ground);
}

void ChatViewController::prepare()
{
    ChatQueue({}, {}).run([] { messageText::sizeOf(messageText::runsOf("好 www.a.b")); });
}

void ChatViewController::viewDidLoad()
{
    tableView = new ChatTable(this);
    history = new ChatHistory(opening, *tableView);
    chatToolBar = new DXMessageToolBar(isChatGroup(), this);
    composer = new ChatComposer(*this, *chatToolBar, *history);
    opener = new MessageOpener(*this, *tableView, *history);

    const auto aboveBar = [this] { return QRect(0, 0, width(), height() - chatToolBar->height()); };
    place(tableView, aboveBar);
    connect(chatToolBar, &DXMessageToolBar::didChangeFrameToHeight, this, [=, this] {
        tableView->setGeometry(aboveBar());
        tableView->scrollViewToBottom(false);
    });
    connect(chatToolBar, &DXMessageToolBar::didStartRecordingVoiceAction, opener, &MessageOpener::stopVoice);
    const auto closePanel = [this] {
        chatToolBar->endEditing();
        takeKeyboard();
    };
    tableView->tapped = [=](int) { closePanel(); };
    onTap(tableView, closePanel);
    connect(tableView, &ChatTable::menuWanted, this, &ChatViewController::showMenu);
    connect(history, &ChatHistory::firstPageShown, this, [this] { Slide::renew(*this); });
    connect(history, &ChatHistory::refused, this, [this](const CPError &error) {
        if (error.errorCode == errors::MessageContainSensitiveWords.code)
            showHintAboveBar(text("message.forbiddenWords"));
        else if (!isChatGroup() && Chirpa::sharedInstance().contacts.blockedList().contains(chatter()))
            showHintAboveBar(text("message.toBlocked"));
    });

    setUpBar();
    if (!history->queue.hasAccount())
        offerLogin();
    observeAccount();
    if (isChatGroup())
        observeGroup();
    if (opening.conversationType == CPMessageType::ChatRoom) {
        auto *stay = new ChatroomStay(*this, *history);
        connect(stay, &ChatroomStay::answered, history, &ChatHistory::loadAnew);
        connect(stay, &ChatroomStay::noticed, this, &ChatViewController::showHintAboveBar);
        connect(stay, &ChatroomStay::kickedOut, this, [this] { leaveStack(true); });
    }
}

void ChatViewController::setUpBar()
{
    if (isChatGroup())
        return setRightItem({.picture = "group_detail", .tapped = [this] { showRoomContact(); }});
    setRightItem({.picture = "msg_delete", .tapped = [this] { askToRemoveAllMessages(); }});
    const auto name = [this] { setTitle(People::shared().nameOf(chatter())); };
    connect(&People::shared(), &People::changed, this, name);
    People::shared().want({chatter()});
    name();
}

// In place of the input bar, as whatever is written there would be lost.
void ChatViewController::offerLogin()
{
    chatToolBar->setEnabled(false);
    auto *button = new Button(text("setting.loginAgain"), filledButton, this);
    place(button, [this] {
        const int tall = chatToolBar->height();
        return QRect(0, height() - tall, width(), tall).adjusted(8, 5, -8, -5);
    });
    const auto tried = [](const CPOutcome &) {}; // the message tab tells of a failure
    connect(button, &Button::clicked, this, [=, this] {
        session::enterMessaging({this, withHud(text("wait"), tried)});
    });
}

void ChatViewController::observeAccount()
{
    const CPChatManager &chat = Chirpa::sharedInstance().chatManager;
    connect(&chat, &CPChatManager::didLoginFromOtherDevice, this, [this] { leaveStack(false); });
    connect(&chat, &CPChatManager::didRemovedFromServer, this, [this] { leaveStack(false); });
    const auto followAccount = [this] {
        if (history->queue.isOfSignedInAccount())
            return;
        if (history->queue.hasAccount())
            leaveStack(false);
        else
            beginAnew();
    };
    connect(&chat, &CPChatManager::didLogoffWithError, this, followAccount);
    connect(&Notifications::instance(), &Notifications::loginStateChange, this, followAccount);
}

// With the account that has come, whoever asked for it.
void ChatViewController::beginAnew()
{
    if (isRemoved())
        return;
    QList<ViewController *> stack = navigation()->screens();
    stack.replace(stack.indexOf(this), new ChatViewController(opening));
    navigation()->setScreens(stack, false);
}

void ChatViewController::observeGroup()
{
    const CPGroupManager &groups = Chirpa::sharedInstance().groups;
    const auto isOurs = [this](const CPGroupResult &group) {
        return !group.error && group.value
            && conversationId() == ConversationId(group.value->groupId, CPMessageType::GroupChat);
    };
    connect(&groups, &GroupEvents::didLeaveGroup, this, [=, this](const CPGroupResult &group, CPGroupLeaveReason why) {
        if (!isOurs(group) || isRemoved())
            return;
        if (why == CPGroupLeaveReason::Destroyed) // of a removal the student is told wherever they are
            showHint(text("group.dissolved").arg(navigationItem().title));
        leaveStack(false);
    });
    connect(&groups, &GroupEvents::groupDidUpdateInfo, this, [=, this](const CPGroupResult &group) {
        if (isOurs(group))
            setTitle(group.value->groupSubject());
    });
    connect(&Notifications::instance(), &Notifications::ExitGroup, this, [this] { leaveStack(true); });
    connect(&Notifications::instance(), &Notifications::RemoveAllMessages, this, [this](const QString &groupId) {
        if (conversationId() != ConversationId(groupId, CPMessageType::GroupChat))
            return;
        history->removeAllMessages();
        showHint(text("message.noMessage"));
    });
}

// What is typed while the screen slides in belongs to it already.
void ChatViewController::viewWillAppear() { takeKeyboard(); }

void ChatViewController::viewDidAppear() { history->setIsInvisible(false); }

// There is no keyboard to cover the chat here, so the student may type at once.
void ChatViewController::takeKeyboard()
{
    if (!chatToolBar->inputTextView->isHidden())
        chatToolBar->inputTextView->setFocus();
}

void ChatViewController::viewWillDisappear()
{
    if (!isRemoved()) // but covered, as by a call: what was said so far is sent
        chatToolBar->recordButton->endTouch();
    history->setIsInvisible(true);
    opener->stopVoice();
}

// With whatever the student has opened from it. A call that covers it goes on.
void ChatViewController::viewRemoved()
{
    hideImagePicker();
    history->close();
}

void ChatViewController::routerEventWithName(const RouterEvent &event) { opener->open(event); }

void ChatViewController::hideImagePicker()
{
    if (!composer)
        return;
    composer->hideImagePicker();
    opener->closeViewer();
}

void ChatViewController::showMenu(const MessageModelPtr &model)
{
    QList<MessageMenu::Item> items;
    if (model->type == CPMessageBodyType::Text)
        items.append({text("copy"), [model] { QGuiApplication::clipboard()->setText(model->content); }});
    items.append({text("delete"), [=, this] {
                      if (model->isPlaying)
                          opener->stopVoice();
                      history->removeMessage(model->message);
                  }});
    auto *menu = MessageMenu::show(items, *tableView->cellOf(model->message)->bubbleView, *tableView, this);
    connect(menu, &QObject::destroyed, chatToolBar, [this] {
        if (isOnScreen())
            takeKeyboard();
    });
}

void ChatViewController::askToRemoveAllMessages()
{
    if (tableView->rows().size() == 0)
        return showHint(text("message.noMessage"));
    const auto chosen = [this](int button, const QStringList &) {
        if (button != 1)
            return;
        opener->stopVoice();
        history->removeAllMessages();
    };
    Alert{text("prompt"), text("sureToDelete"), {text("cancel"), text("ok")}, chosen}.show(this);
}

void ChatViewController::showRoomContact()
{
    chatToolBar->endEditing();
    navigation()->push(opening.conversationType == CPMessageType::ChatRoom ? destinations::chatroomDetail(chatter())
                                                                           : destinations::groupDetail(chatter()));
}

void ChatViewController::showHintAboveBar(const QString &hint) { showHint(hint, 50 - chatToolBar->height()); }

void ChatViewController::leaveStack(bool animated)
{
    if (isRemoved())
        return;
    NavigationController *stack = navigation();
    stack->popTo(stack->screens().value(stack->screens().indexOf(this) - 1), animated);
}
