#pragma once

#include "app/chat/input/DXMessageToolBar.h"
#include "app/chat/input/XHMessageTextView.h"
#include "app/chat/rows/CPChatViewCell.h"
#include "app/chat/screen/ChatHistory.h"
#include "app/chat/screen/ChatViewController.h"
#include "app/shell/CustomViewController.h"
#include "messaging/chat/Addressing.h"
#include "messaging/config/CPUsernameConverter.h"
#include "messaging/xmpp/XMPPManager.h"
#include "platform/base/Texts.h"
#include "platform/device/MediaDevices.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/NavigationController.h"
#include "tests/app/shell/ShellTest.h"

#include <QJsonDocument>

inline void PrintTo(const QString &text, std::ostream *out) { *out << text.toStdString(); }

/// Somebody else at the chat server, who says and hears what is on the wire.
struct Peer : XMPPManager {
    explicit Peer(const QString &name) : name(name)
    {
        connect(this, &XMPPManager::didReceiveMessage, &listener, [this](const XMPPChatdata &chat) {
            sendReceipt(chat);
            if (!isSentFromMyself(chat))
                heard << chat;
        });
        connect(this, &XMPPManager::didReceiveHasReadResponse, &listener,
                [this](const XMPPReceiptResp &receipt) { read << receipt.chatId; });
        // Every link writes its login into the one configuration.
        Shared<CPLoginInfo> &loginInfo = CPConfigManager::shareManager().loginInfo;
        const CPLoginInfo own = loginInfo();
        EXPECT_EQ(loginWithJid(CPUsernameConverter::username2Key(name), "im-" + name.mid(3)), std::nullopt);
        EXPECT_TRUE(waitFor([this] { return isLoggedIn(); }));
        queue().sync([] {});
        loginInfo = own;
    }

    void say(const QJsonObject &body, const QString &to = "stu10001", CPMessageType type = CPMessageType::Chat)
    {
        WireMessage wire;
        wire.id = generateUUID();
        wire.from = name;
        wire.to = to;
        wire.type = type;
        wire.payload = QJsonDocument(QJsonObject{{"from", name}, {"to", to}, {"bodies", QJsonArray{body}}}).toJson();
        EXPECT_TRUE(sendMessage(chatdataOf(wire)));
    }

    /// The body of the next message.
    QJsonObject hear()
    {
        if (!waitFor([this] { return !heard.isEmpty(); }))
            return {};
        last = heard.takeFirst();
        return QJsonDocument::fromJson(last.rawMessage.toUtf8())["bodies"][0].toObject();
    }

    void readLast()
    {
        XMPPReceiptResp receipt;
        receipt.fromJid = last.toJid;
        receipt.toJid = last.fromJid;
        receipt.chatId = last.chatId;
        sendAck(receipt);
    }

    const QString name;
    QList<XMPPChatdata> heard;
    XMPPChatdata last;
    QStringList read;
    QObject listener;
};

inline QJsonObject words(const QString &text) { return {{"type", "txt"}, {"msg", text}}; }

/// The running client of a student who is signed in to the chat server.
class ChatTest : public ShellTest
{
protected:
    static constexpr char me[] = "stu10001", other[] = "stu10008";

    ChatTest()
    {
        device::setMediaDevices(true, true);
        signIn();
        delegate.didFinishLaunchingWithOptions();
        EXPECT_TRUE(waitFor([this] { return settings.boolean(keys::bLoginCX); }));
        chat.conversations.removeConversationsByChatters(
            {other, {"3002", CPMessageType::GroupChat}, {"4001", CPMessageType::ChatRoom}}, true, true);
    }

    NavigationController &stack() const { return *static_cast<NavigationController *>(delegate.customTab->screen(0)); }

    void open(const ChatOpening &opening = {.chatter = other})
    {
        screen = new ChatViewController(opening);
        stack().push(screen);
        table = screen->findChild<ChatTable *>();
        bar = screen->findChild<DXMessageToolBar *>();
        drain();
    }

    /// The screen's queue has done what it was given, and what that made it do.
    static void drain()
    {
        for (int round = 0; round < 3; ++round) {
            bool isDone = false;
            ChatQueue({}, {}).ask([] { return true; }, qApp, [&](bool) { isDone = true; });
            ASSERT_TRUE(waitFor([&] { return isDone; }));
        }
    }

    /// As if it had come or gone earlier.
    CPMessagePtr store(const CPMessageBody &body, bool isOwn = false, qint64 time = 0)
    {
        const auto message = std::make_shared<CPMessage>(isOwn ? other : me, isOwn ? me : other, CPMessageBodies{body});
        message->deliveryState = CPMessageDeliveryState::Delivered;
        message->isRead = true;
        if (time)
            message->timestamp = time;
        message->messageBodies.change([](CPMessageBodies &bodies) {
            for (CPChatFile *file : filesOf(bodies[0]))
                file->attachmentDownloadStatus = CPAttachmentDownloadStatus::Succeeded;
        });
        EXPECT_TRUE(chat.conversations.insertMessageToDB(message, true));
        return message;
    }

    void write(const QString &words)
    {
        type(bar->inputTextView, words);
        QTest::keyClick(bar->inputTextView, Qt::Key_Return);
    }

    QList<CPMessagePtr> messages() const { return table->rows().messages(); }
    [[nodiscard]] bool shows(int count) const
    {
        return waitFor([&] { return messages().size() == count; });
    }
    CPChatViewCell &lastCell() const { return *table->cellOf(messages().last()); }

    static bool tapNamed(const QString &key)
    {
        for (QWidget *view : Window::key()->findChildren<QWidget *>())
            if (view->isVisible() && view->accessibleName() == text(key))
                return tap(view), true;
        return false;
    }

    [[nodiscard]] static bool hinted(const QString &hint)
    {
        return waitFor([&] { return hints::current() == hint; });
    }

    QPointer<ChatViewController> screen;
    ChatTable *table = nullptr;
    DXMessageToolBar *bar = nullptr;
};
